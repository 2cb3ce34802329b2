#include "server/GameData.h"

#include "engine/Storage.h"
#include "tables/AchievementTable.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/ArenaChallengeTable.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionBattle.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/CompanionMissionTable.h"
#include "tables/ContentsManagerTable.h"
#include "tables/DropgroupTable.h"
#include "tables/EventSystemTable.h"
#include "tables/GlobalWeightTable.h"
#include "tables/HuntMissionTable.h"
#include "tables/HuntTable.h"
#include "tables/InitializeCreateGamesTable.h"
#include "tables/ItemTable.h"
#include "tables/LevelTable.h"
#include "tables/MissionTable.h"
#include "tables/MonsterAssaultTable.h"
#include "tables/PvPTable.h"
#include "tables/QuestTable.h"
#include "tables/RandomNickName.h"
#include "tables/ShopCashTable.h"
#include "tables/ShopEventCharacterTable.h"
#include "tables/ShopEventItemTable.h"
#include "tables/ShopEventLevelupTable.h"
#include "tables/ShopEventQuestTable.h"
#include "tables/ShopHiddenTable.h"
#include "tables/ShopRandomTable.h"
#include "tables/SkillInfoTable.h"
#include "tables/SkillLevelTable.h"
#include "tables/StaminaTable.h"
#include "tables/TableText.h"
#include "tables/TutorialInfoTable.h"
#include "tables/WaveTable.h"

#include <fmt/format.h>

static constexpr const TableFile* files[] = {&TBL::AchievementTable::file,
                                             &TBL::AiMonsterInfoTable::file,
                                             &TBL::ArenaChallengeTable::file,
                                             &TBL::CharacterTable::file,
                                             &TBL::CompanionBattle::file,
                                             &TBL::CompanionGrowthTable::file,
                                             &TBL::CompanionMissionTable::file,
                                             &TBL::ContentsManagerTable::file,
                                             &TBL::DropgroupTable::file,
                                             &TBL::EventSystemTable::file,
                                             &TBL::GlobalWeightTable::file,
                                             &TBL::HuntMissionTable::file,
                                             &TBL::HuntTable::file,
                                             &TBL::InitializeCreateGamesTable::file,
                                             &TBL::ItemTable::file,
                                             &TBL::LevelTable::file,
                                             &TBL::MissionTable::file,
                                             &TBL::MonsterAssaultTable::file,
                                             &TBL::PvPTable::file,
                                             &TBL::QuestTable::file,
                                             &TBL::RandomNickName::file,
                                             &TBL::ShopCashTable::file,
                                             &TBL::ShopEventCharacterTable::file,
                                             &TBL::ShopEventItemTable::file,
                                             &TBL::ShopEventLevelupTable::file,
                                             &TBL::ShopEventQuestTable::file,
                                             &TBL::ShopHiddenTable::file,
                                             &TBL::ShopRandomTable::file,
                                             &TBL::SkillInfoTable::file,
                                             &TBL::SkillLevelTable::file,
                                             &TBL::StaminaTable::file,
                                             &TBL::TutorialInfoTable::file,
                                             &TBL::WaveTable::file};

GameData::GameData(const std::string& folder) {
  const Engine::Storage texts{.contentFolder = folder, .dataFolder = {}};
  for (const TableFile* file : files) {
    const std::string name = fmt::format("{}.json", file->name);
    const auto text = texts.ReadContent(name);
    if (!text) throw std::runtime_error(fmt::format("The server needs {}/{}.", folder, name));
    try {
      std::vector<TableData> tables = ReadTableRows(*file, PackTableText(*file, *text, "eng"));
      for (std::size_t i = 0; i < tables.size(); ++i) tables_[file->rowClasses[i].data] = std::move(tables[i]);
    } catch (const DataError& error) {
      throw std::runtime_error(fmt::format("{}/{}: {}", folder, name, error.what()));
    }
  }
}

int GameData::Weight(std::string_view tag) const {
  for (const auto& weight : All<TBL::GlobalWeightTable::GlobalWeightTable>()) {
    if (weight.Tag == tag) return static_cast<int>(weight.value);
  }
  return 0;
}
