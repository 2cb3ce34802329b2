/*
 * Reads the JSON text of each table file into the server's own rows when it is built, and looks up
 * tuning values by their tag.
 */
#include "server/GameData.h"

#include "engine/Storage.h"
#include "tables/GlobalWeightTable.h"
#include "tables/TableText.h"

GameData::GameData(const std::string& folder) {
  const Engine::Storage texts{.contentFolder = folder, .dataFolder = {}};
  for (const TableFile* file : AllTableFiles()) {
    const std::string name = fmt::format("{}.json", file->name);
    const auto text = texts.ReadContent(name);
    if (!text) throw std::runtime_error(fmt::format("The server needs {}/{}.", folder, name));
    try {
      std::vector<TableData> tables = ReadTableRows(*file, PackTableText(*file, *text, "eng"));
      // Table i belongs to row class i. The key is the address of that class's data, the same one
      // that Find and All use.
      for (std::size_t i = 0; i < tables.size(); ++i) tables_[file->rowClasses[i].data] = std::move(tables[i]);
    } catch (const DataError& error) {
      throw std::runtime_error(fmt::format("{}/{}: {}", folder, name, error.what()));
    }
  }
}

int GameData::Weight(std::string_view tag) const {
  for (const auto& weight : All<TBL::GlobalWeightTable::GlobalWeightTable>()) {
    // The first row with the tag counts; the cast cuts 2.9 to 2.
    if (weight.Tag == tag) return static_cast<int>(weight.value);
  }
  return 0;
}
