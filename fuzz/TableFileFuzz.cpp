#include "tables/TableFile.h"

#include <cstddef>
#include <cstdint>

// Reads any bytes as the blocks of any data file: the first byte chooses the file. They are packed before, so that the
// digest doesn't keep the fuzzer out.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size == 0) return 0;
  const auto files = AllTableFiles();
  try {
    ReadTableFile(*files[data[0] % files.size()], PackTableFile({data + 1, size - 1}));
  } catch (const DataError&) {
  }
  return 0;
}
