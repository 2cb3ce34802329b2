/*
 * Times the reading of a large packed table file and sets it beside the digest and bzip2
 * decompression that work on the same bytes. BigFile makes the file once, from random rows with a
 * fixed seed, and both benchmarks share it. The reading benchmark also reports how much heap the
 * loaded rows take for each byte of their structs.
 */
#include "base/Encoding.h"
#include "base/Random.h"
#include "tables/ItemTable.h"
#include "tables/TableFile.h"

#include <benchmark/benchmark.h>

#include <bzlib.h>
#include <malloc.h>

#include <vector>

// A data file with 50 MB of mixed rows, against the digest and the bare decompression of the same bytes.
namespace {

constexpr std::size_t kBody = 50 << 20;

void FillRow(const RowClass& rowClass, void* row, int key, Random& random) {
  for (const Member& member : rowClass.type->members) {
    char* value = static_cast<char*>(row) + member.offset;
    // The first member is recognised by its address and gets the key. It is written as an int
    // without a look at its kind, so it has to be one.
    if (&member == rowClass.type->members.data()) {
      *reinterpret_cast<int*>(value) = key;
    } else if (member.type->kind == Kind::Text) {
      auto& text = *reinterpret_cast<std::string*>(value);
      for (int words = random.Between(0, 6); words > 0; --words)
        text += "word " + std::to_string(random.Between(0, 5000)) + " ";
    } else if (member.type->kind == Kind::Int32 && random.Between(0, 3) == 0) {
      *reinterpret_cast<int*>(value) = random.Between(0, 300000);
    }
  }
}

const std::vector<std::uint8_t>& BigFile() {
  static const std::vector<std::uint8_t> file = [] {
    ByteWriter writer;
    Random random(1);
    const auto& classes = TBL::ItemTable::file.rowClasses;
    for (const RowClass& rowClass : classes) {
      const std::size_t start = writer.Size();
      // Holds the place of the row count, which is known only when the rows are written and is
      // then put in at start.
      writer.Write(std::int32_t{0});
      std::int32_t count = 0;
      // Items get 80 percent, 41,943,040 bytes, and each other class 5 percent. The last row may
      // go beyond its share.
      const std::size_t share = rowClass.name == "Item" ? kBody * 8 / 10 : kBody / 20;
      for (; writer.Size() - start < share; ++count) {
        void* row = nullptr;
        const auto memory = rowClass.make(1, row);
        // Keys are 1, 2, 3 and so on, unique within a class.
        FillRow(rowClass, row, count + 1, random);
        WriteRow(rowClass, writer, row);
      }
      writer.Rewrite(start, count);
    }
    return PackTableFile(writer.Bytes());
  }();
  return file;
}

void ReadFileOf50Megabytes(benchmark::State& state) {
  const auto& file = BigFile();
  for (auto _ : state) ReadTableFile(TBL::ItemTable::file, file);
  state.counters["rows"] = static_cast<double>(TBL::ItemTable::Item::Count());
  // What a row takes in memory, all in all, against the struct alone.
  for (const RowClass& rowClass : TBL::ItemTable::file.rowClasses) *rowClass.data = {};
  const auto before = mallinfo2();
  ReadTableFile(TBL::ItemTable::file, file);
  const auto after = mallinfo2();
  double structs = 0;
  for (const RowClass& rowClass : TBL::ItemTable::file.rowClasses) {
    structs += static_cast<double>(rowClass.data->rows.size() * rowClass.type->size);
  }
  // Large blocks are mapped outside the heap and counted in hblkhd, so both numbers are needed. A
  // result of 2 would mean two bytes for each byte of struct.
  state.counters["memory/structs"] =
      static_cast<double>(after.uordblks + after.hblkhd - before.uordblks - before.hblkhd) / structs;
}
BENCHMARK(ReadFileOf50Megabytes)->Unit(benchmark::kMillisecond);

void BareDigestAndDecompression(benchmark::State& state) {
  const auto& file = BigFile();
  std::vector<char> body(kBody * 2);
  for (auto _ : state) {
    const ByteSpan packed = ByteSpan(file).subspan(17);
    benchmark::DoNotOptimize(Md4(packed));
    // Goes in as the room in body and comes out as the length written, so it is set anew each
    // round.
    auto size = static_cast<unsigned>(body.size());
    BZ2_bzBuffToBuffDecompress(body.data(), &size, reinterpret_cast<char*>(const_cast<std::uint8_t*>(packed.data())),
                               static_cast<unsigned>(packed.size()), 0, 0);
    benchmark::DoNotOptimize(size);
  }
}
BENCHMARK(BareDigestAndDecompression)->Unit(benchmark::kMillisecond);

}  // namespace
