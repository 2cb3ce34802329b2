#include "base/Bzip2.h"
#include "tables/TableFile.h"

#include <cstddef>
#include <cstdint>

// Any bytes as a whole data file, and as a compressed stream behind a digest that is right.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  try {
    ReadTableFile(*AllTableFiles()[0], {data, size});
  } catch (const DataError&) {
  }
  try {
    Bzip2::Decompress({data, size}, 1 << 20);
  } catch (const DataError&) {
  }
  return 0;
}
