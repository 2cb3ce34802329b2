/*
 * Turns packed table files into sorted rows in memory, and rows back into the form of the file. A
 * file is a length byte, an MD4 digest and a bzip2 body; the body has a block for each row class,
 * a count and then the rows, in the order of file.rowClasses. Nothing in a block names its class,
 * so reading has to keep that order. MakeLayout derives the order of the values from the class's
 * members, for reading and writing alike. SortByKey then puts the rows in the order that the
 * binary searches of TableData::Find depend on.
 */
#include "tables/TableFile.h"

#include "base/Bzip2.h"
#include "base/Encoding.h"

#include <algorithm>
#include <cstring>
#include <fmt/format.h>
#include <numeric>

namespace {

constexpr std::size_t kLargestBody = 256 << 20;

// One value of a row: where it lies in memory, in the order of the file.
struct Step {
  std::uint32_t offset;
  Kind kind;
  std::uint8_t size;
};

struct Layout {
  std::vector<Step> steps;
  std::size_t smallestRow = 0;  // in the file, with every text empty
};

std::size_t SizeInFile(const Type& type) { return type.kind == Kind::Text ? 1 : type.size; }

void AddStep(Layout& layout, const Type& type, std::size_t offset) {
  layout.steps.push_back({static_cast<std::uint32_t>(offset), type.kind, static_cast<std::uint8_t>(type.size)});
  layout.smallestRow += SizeInFile(type);
}

// The elements lie inside the row itself: a list at offset 16 with elements of 4 bytes has its
// element 2 at 16 + 2 * 4 = 24.
void AddElement(Layout& layout, const Member& list, std::size_t index) {
  AddStep(layout, *list.type->element, list.offset + index * list.type->element->size);
}

// Lists in a group are stored by turns, element by element: A and B with two elements each give
// A0, B0, A1, B1. A list without a group has turns 1 and gives A0, A1. The first list's count
// applies to its whole group.
Layout MakeLayout(const RowClass& rowClass) {
  Layout layout;
  const std::span<const Member> members = rowClass.type->members;
  for (std::size_t i = 0; i < members.size(); ++i) {
    const auto group = std::ranges::find(rowClass.groups, i, &ColumnGroup::first);
    const std::size_t turns = group == rowClass.groups.end() ? 1 : group->count;
    const Type& type = *members[i].type;
    if (type.kind != Kind::List) {
      AddStep(layout, type, members[i].offset);
      continue;
    }
    for (std::size_t element = 0; element < type.list->count(nullptr); ++element) {
      for (std::size_t column = i; column < i + turns; ++column) AddElement(layout, members[column], element);
    }
    // Skips the group's other members, with the loop's own step as the last: from i = 3 with 2
    // turns on to 5.
    i += turns - 1;
  }
  return layout;
}

// Seven bits a byte, the lowest first; a set top bit says that more follow. The bytes AC 02 give
// 0x2C + (2 << 7) = 44 + 256 = 300.
std::uint32_t ReadTextLength(ByteReader& reader) {
  std::uint32_t length = 0;
  for (int shift = 0; shift < 35; shift += 7) {
    const auto byte = reader.Read<std::uint8_t>();
    length |= static_cast<std::uint32_t>(byte & 0x7F) << shift;
    if (byte < 0x80) return length;
  }
  throw DataError("A text has a length of more than five bytes.");
}

void WriteTextLength(ByteWriter& writer, std::size_t length) {
  for (; length >= 0x80; length >>= 7) writer.Write(static_cast<std::uint8_t>(length | 0x80));
  writer.Write(static_cast<std::uint8_t>(length));
}

// The top two bits tell the kind of time; local times are stored as world time.
DateTime FromStored(std::uint64_t bits) {
  const DateTime time(static_cast<std::int64_t>(bits & 0x3FFF'FFFF'FFFF'FFFF));
  // The topmost bit alone decides: kinds 2 and 3 are turned into local time, 0 and 1 stay as
  // stored.
  return bits >> 63 ? time.ToLocal() : time;
}

template <class Value>
Value& At(void* row, const Step& step) {
  return *reinterpret_cast<Value*>(static_cast<char*>(row) + step.offset);
}
template <class Value>
const Value& At(const void* row, const Step& step) {
  return *reinterpret_cast<const Value*>(static_cast<const char*>(row) + step.offset);
}

void Read(const Layout& layout, ByteReader& reader, void* row) {
  for (const Step& step : layout.steps) {
    switch (step.kind) {
      case Kind::Text:
        At<std::string>(row, step) = reader.ReadText(ReadTextLength(reader));
        break;
      case Kind::Bool:
        At<bool>(row, step) = reader.Read<std::uint8_t>() != 0;
        break;
      case Kind::DateTime:
        At<DateTime>(row, step) = FromStored(reader.Read<std::uint64_t>());
        break;
      default:
        if (step.size == 4) {
          At<std::uint32_t>(row, step) = reader.Read<std::uint32_t>();
        } else {
          std::memcpy(&At<char>(row, step), reader.ReadBytes(step.size).data(), step.size);
        }
    }
  }
}

// The key is the first member and lies at offset 0, which is why a row's address can be read as
// its key, here and where keys are compared.
std::string KeyText(const RowClass& rowClass, const void* row, std::int64_t key) {
  return rowClass.type->members[0].type->kind == Kind::Text ? *static_cast<const std::string*>(row)
                                                            : fmt::format("{}", key);
}

std::int64_t WholeKey(const Type& type, const void* row) {
  std::int64_t key = 0;
  if (type.size == 2) key = *static_cast<const std::int16_t*>(row);
  if (type.size == 4) key = *static_cast<const std::int32_t*>(row);
  if (type.size == 8) key = *static_cast<const std::int64_t*>(row);
  return key;
}

// Sorts the rows by their keys. Files mostly come in that order already.
void SortByKey(const RowClass& rowClass, TableData& data) {
  const Type& keyType = *rowClass.type->members[0].type;
  if (keyType.kind == Kind::Text) {
    std::ranges::sort(data.rows, {},
                      [](const void* row) { return std::string_view(*static_cast<const std::string*>(row)); });
  } else {
    const auto key = [&keyType](const void* row) { return WholeKey(keyType, row); };
    if (!std::ranges::is_sorted(data.rows, {}, key)) std::ranges::sort(data.rows, {}, key);
    // Made after the sort, so that keys[i] belongs to rows[i]. A table with text keys leaves keys
    // empty, and the check below tells the two kinds apart by that.
    data.keys.resize(data.rows.size());
    std::ranges::transform(data.rows, data.keys.begin(), key);
  }
  for (std::size_t i = 1; i < data.rows.size(); ++i) {
    const bool isSame = data.keys.empty() ? *static_cast<const std::string*>(data.rows[i]) ==
                                                *static_cast<const std::string*>(data.rows[i - 1])
                                          : data.keys[i] == data.keys[i - 1];
    if (isSame) {
      throw DataError(fmt::format("{} An element with the same key already exists in the dictionary.",
                                  KeyText(rowClass, data.rows[i], data.keys.empty() ? 0 : data.keys[i])));
    }
  }
}

TableData ReadBlock(const RowClass& rowClass, ByteReader& reader) {
  const Layout layout = MakeLayout(rowClass);
  const auto count = static_cast<std::size_t>(std::max(reader.Read<std::int32_t>(), 0));
  // Checked before memory is made for the rows, and by division, so that a huge count can't
  // overflow a product. With 100 bytes left and rows of at least 9, up to 11 pass.
  if (count > reader.Remaining() / layout.smallestRow) {
    throw DataError(fmt::format("{} rows of {} can't stand in {} bytes.", count, rowClass.name, reader.Remaining()));
  }
  TableData data;
  void* first = nullptr;
  // The rows stand side by side in this memory and data.rows points into it, so sorting moves
  // pointers alone.
  data.memory = rowClass.make(count, first);
  data.rows.resize(count);
  for (std::size_t i = 0; i < count; ++i) {
    void* row = static_cast<char*>(first) + i * rowClass.type->size;
    Read(layout, reader, row);
    data.rows[i] = row;
  }
  SortByKey(rowClass, data);
  return data;
}

// The blocks of a data file.
std::vector<std::uint8_t> Unpack(const TableFile& file, ByteSpan bytes) {
  ByteReader header(bytes);
  const ByteSpan digest = header.ReadBytes(header.Read<std::uint8_t>());
  const ByteSpan packed = header.ReadBytes(header.Remaining());
  // Compared before decompressing, as the digest is of the packed bytes. A digest of another
  // length fails too.
  if (!std::ranges::equal(digest, Md4(packed))) throw DataError(fmt::format("{} verify failure...", file.name));
  return Bzip2::Decompress(packed, kLargestBody);
}

}  // namespace

const void* TableData::Find(std::int64_t key) const {
  const auto found = std::ranges::lower_bound(keys, key);
  return found != keys.end() && *found == key ? rows[static_cast<std::size_t>(found - keys.begin())] : nullptr;
}

// For tables with text keys alone: it reads the start of a row as a string.
const void* TableData::Find(std::string_view key) const {
  const auto keyOf = [](const void* row) { return std::string_view(*static_cast<const std::string*>(row)); };
  const auto found = std::ranges::lower_bound(rows, key, {}, keyOf);
  return found != rows.end() && keyOf(*found) == key ? *found : nullptr;
}

const TableFile* FindTableFile(std::string_view name) {
  const auto files = AllTableFiles();
  const auto found = std::ranges::find(files, name, &TableFile::name);
  return found == files.end() ? nullptr : *found;
}

void ReadTableFile(const TableFile& file, ByteSpan bytes) {
  // A failure here leaves the tables as they were. After it they are emptied one by one before
  // being read, so a failing block leaves its own table empty, those before it new and those after
  // it old.
  const std::vector<std::uint8_t> body = Unpack(file, bytes);
  ByteReader reader(body);
  for (const RowClass& rowClass : file.rowClasses) {
    *rowClass.data = {};
    *rowClass.data = ReadBlock(rowClass, reader);
  }
}

std::vector<TableData> ReadTableRows(const TableFile& file, ByteSpan bytes) {
  const std::vector<std::uint8_t> body = Unpack(file, bytes);
  ByteReader reader(body);
  std::vector<TableData> tables;
  for (const RowClass& rowClass : file.rowClasses) tables.push_back(ReadBlock(rowClass, reader));
  return tables;
}

// The row must already be constructed, since texts are assigned to existing strings.
void ReadRow(const RowClass& rowClass, ByteReader& reader, void* row) { Read(MakeLayout(rowClass), reader, row); }

void WriteRow(const RowClass& rowClass, ByteWriter& writer, const void* row) {
  for (const Step& step : MakeLayout(rowClass).steps) {
    if (step.kind == Kind::Text) {
      const std::string& text = At<std::string>(row, step);
      WriteTextLength(writer, text.size());
      writer.WriteText(text);
    } else {
      writer.WriteBytes({&At<std::uint8_t>(row, step), step.size});
    }
  }
}

std::vector<std::uint8_t> PackTableFile(ByteSpan blocks) {
  const std::vector<std::uint8_t> packed = Bzip2::Compress(blocks);
  // Taken of the packed bytes, as Unpack checks it. An MD4 digest has 16 bytes, so the file begins
  // with the byte 16.
  const auto digest = Md4(packed);
  std::vector<std::uint8_t> bytes{static_cast<std::uint8_t>(digest.size())};
  bytes.insert(bytes.end(), digest.begin(), digest.end());
  bytes.insert(bytes.end(), packed.begin(), packed.end());
  return bytes;
}
