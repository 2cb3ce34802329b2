#pragma once
#include "base/Bytes.h"
#include "tables/TableRow.h"

#include <span>
#include <string_view>
#include <vector>

// Neighbouring columns of equal length that take turns in the file.
struct ColumnGroup {
  std::uint16_t first;
  std::uint16_t count;
};

// The values of a column are keys of a table, or stand in some column of it; 0 and below is none.
struct ColumnReference {
  std::uint16_t column;
  std::string_view file;
  std::string_view row;
  std::string_view inColumn;  // empty for the key
};

struct RowClass {
  std::string_view name;
  const Type* type;
  std::span<const ColumnGroup> groups;
  std::span<const ColumnReference> references;
  TableData* data;
  // New rows with every value empty; gives their memory and the first of them.
  std::shared_ptr<void> (*make)(std::size_t count, void*& first);
};

template <class Row>
constexpr RowClass RowClassOf(std::string_view name, std::span<const ColumnGroup> groups,
                              std::span<const ColumnReference> references) {
  return {name,
          &TypeFor<Row>::type,
          groups,
          references,
          &Row::data,
          [](std::size_t count, void*& first) -> std::shared_ptr<void> {
            auto rows = std::make_shared<std::vector<Row>>(count);
            first = rows->data();
            return rows;
          }};
}

// A data file: a digest of what follows, and a bzip2 stream with a block of rows for each of its row classes.
struct TableFile {
  std::string_view name;
  std::span<const RowClass> rowClasses;
};

std::span<const TableFile* const> AllTableFiles();
std::span<const TableFile* const> TableFilesInLoadOrder();
const TableFile* FindTableFile(std::string_view name);

// Replaces the rows of all tables of the file. Where a block can't be read its table is empty, those before it have
// their new rows and those behind it keep their old ones; the exception says why.
void ReadTableFile(const TableFile& file, ByteSpan bytes);

// The rows of each row class, for whoever keeps its own: the tables stay as they are.
std::vector<TableData> ReadTableRows(const TableFile& file, ByteSpan bytes);

// Reads or writes one row. Reading throws DataError where the bytes end too early.
void ReadRow(const RowClass& rowClass, ByteReader& reader, void* row);
void WriteRow(const RowClass& rowClass, ByteWriter& writer, const void* row);

// The bytes of a data file with these blocks, each a row count and its rows.
std::vector<std::uint8_t> PackTableFile(ByteSpan blocks);
