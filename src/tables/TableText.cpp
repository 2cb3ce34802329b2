/*
 * Turns JSON source into the bytes of a data file, prints the rows in memory as lines of JSON, and
 * lists ids that lead to no row. Packing makes a fresh row for each JSON object, fills it and
 * writes it to one buffer, which is wrapped at the end. The other two functions read the tables in
 * memory, so their answers depend on which files were read before.
 */
#include "tables/TableText.h"

#include "base/JsonValues.h"

#include <algorithm>
#include <fmt/format.h>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

namespace {

bool IsLanguage(std::string_view key) { return std::ranges::find(kLanguages, key) != std::end(kLanguages); }

// Replaces every text that is given by language.
void ChooseLanguage(Json& json, std::string_view language) {
  // Only the first key is tested: {"eng": "Welcome!"} is taken for a text by language, {"ID": 1}
  // for an ordinary object.
  if (json.is_object() && !json.empty() && IsLanguage(json.begin().key())) {
    if (!json.contains(language)) throw JsonError(fmt::format("{} has no text for '{}'", json.dump(), language));
    // The chosen text lies inside the object that is being replaced, so it is copied out before
    // the assignment.
    json = Json(json.at(std::string(language)));
    return;
  }
  // The library walks a number or a string as one element that is the value itself; without this
  // return the recursion would never end.
  if (!json.is_structured()) return;
  for (Json& part : json) ChooseLanguage(part, language);
}

// Every kind but Int16 and Int64 is read as 32 bits, so the column must hold whole numbers.
std::int64_t ReadWhole(const Type& type, const void* value) {
  if (type.kind == Kind::Int16) return *static_cast<const std::int16_t*>(value);
  if (type.kind == Kind::Int64) return *static_cast<const std::int64_t*>(value);
  return *static_cast<const std::int32_t*>(value);
}

// Calls `visit` with each whole number of a column, which may be a list.
template <class Visit>
void ForEachValue(const Member& column, const void* row, const Visit& visit) {
  const void* value = column.In(row);
  if (column.type->kind != Kind::List) return visit(ReadWhole(*column.type, value));
  for (std::size_t i = 0; i < column.type->list->count(value); ++i) {
    // Elements lie one after another from the column's own address on: with 4-byte elements, the
    // third starts at byte 8.
    visit(ReadWhole(*column.type->element, static_cast<const char*>(value) + i * column.type->element->size));
  }
}

const RowClass& FindRowClass(std::string_view file, std::string_view row) {
  return *std::ranges::find(FindTableFile(file)->rowClasses, row, &RowClass::name);
}

// An empty column name stands for the key, which is the first member of the row.
std::set<std::int64_t> ValuesOf(const RowClass& rowClass, std::string_view column) {
  const Member& member = column.empty() ? rowClass.type->members[0] : *FindMember(*rowClass.type, column);
  std::set<std::int64_t> values;
  for (const void* row : rowClass.data->rows)
    ForEachValue(member, row, [&](std::int64_t value) { values.insert(value); });
  return values;
}

}  // namespace

std::vector<std::uint8_t> PackTableText(const TableFile& file, std::string_view text, std::string_view language) {
  Json json;
  try {
    json = Json::parse(text);
  } catch (const Json::exception& error) {
    throw DataError(error.what());
  }
  ByteWriter writer;
  for (const RowClass& rowClass : file.rowClasses) {
    const std::string name(rowClass.name);
    // A row class that the text leaves out still gets its block, with a count of 0. Taking each
    // list out of the object leaves just the names that no row class has, for the test after the
    // loop.
    Json rows = json.value(name, Json::array());
    json.erase(name);
    writer.Write(static_cast<std::int32_t>(rows.size()));
    for (Json& source : rows) {
      void* row = nullptr;
      // A column that the source doesn't name keeps the empty value of the new row. `memory` owns
      // that row and has to live until it is written.
      const auto memory = rowClass.make(1, row);
      try {
        ChooseLanguage(source, language);
        FromJson(*rowClass.type, row, source);
      } catch (const JsonError& error) {
        throw DataError(fmt::format("{}: {}: {}", name, source.dump().substr(0, 60), error.what()));
      }
      WriteRow(rowClass, writer, row);
    }
  }
  if (!json.empty()) throw DataError(fmt::format("{} has no rows called {}", file.name, json.begin().key()));
  return PackTableFile(writer.Bytes());
}

std::vector<std::string> TableRowsAsText(const TableFile& file, std::string_view rowClass) {
  std::vector<std::string> lines;
  for (const RowClass& each : file.rowClasses) {
    if (!rowClass.empty() && each.name != rowClass) continue;
    for (const void* row : each.data->rows) {
      // Bytes that aren't valid UTF-8 are replaced, where dump would otherwise throw and end the
      // whole listing.
      lines.push_back(ToJson(*each.type, row).dump(-1, ' ', false, Json::error_handler_t::replace));
    }
  }
  return lines;
}

std::vector<std::string> FindBrokenReferences() {
  std::map<std::pair<const RowClass*, std::string_view>, std::set<std::int64_t>> known;
  std::vector<std::string> broken;
  for (const TableFile* file : AllTableFiles()) {
    for (const RowClass& rowClass : file->rowClasses) {
      for (const ColumnReference& reference : rowClass.references) {
        const RowClass& target = FindRowClass(reference.file, reference.row);
        // References to the same row class and column share one set of values, gathered at the
        // first of them.
        const auto [values, isNew] = known.try_emplace({&target, reference.inColumn});
        if (isNew) values->second = ValuesOf(target, reference.inColumn);
        const Member& column = rowClass.type->members[reference.column];
        for (const void* row : rowClass.data->rows) {
          ForEachValue(column, row, [&](std::int64_t id) {
            // If the target table has no rows, its set is empty and every positive id is reported.
            if (id <= 0 || values->second.contains(id)) return;
            broken.push_back(fmt::format("{}.{}: {} {} leads to no {}.{}", file->name, rowClass.name, column.name, id,
                                         reference.file, reference.row));
          });
        }
      }
    }
  }
  return broken;
}
