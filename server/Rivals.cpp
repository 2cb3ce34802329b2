#include "server/Rivals.h"

#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "tables/LevelTable.h"
#include "tables/RandomNickName.h"

static constexpr int kCount = 40, kBestScore = 96'000;

std::vector<Rival> AllRivals(const GameData& data) {
  std::vector<std::string> first, last;
  for (const auto& row : data.All<TBL::RandomNickName::RandomNickName>()) {
    for (const std::string& name : {row.men, row.women}) {
      if (!name.empty()) first.push_back(name);
    }
    if (!row.last_name.empty()) last.push_back(row.last_name);
  }
  std::vector<Rival> rivals;
  if (first.empty() || last.empty()) return rivals;
  float score = kBestScore;
  for (std::size_t i = 0; i < kCount; ++i, score *= 0.87f) {
    // Each first name once before they begin again, with another last name.
    const std::string name = first[i % first.size()] + last[(i * 5 + i / first.size()) % last.size()];
    rivals.push_back({kFirstRival + static_cast<int>(i), name, static_cast<int>(i * 7 % 4) + 1,
                      std::max(1, 20 - static_cast<int>(i) / 2), static_cast<int>(score)});
  }
  return rivals;
}

std::shared_ptr<Database::game::GameTables> StateOf(const Rival& rival, const GameData& data) {
  const auto tables = CreateContainer<Database::game::GameTables>();
  tables->uid = rival.uid;
  tables->nick_name = rival.name;
  Random random(static_cast<std::uint64_t>(rival.uid));
  Player player(data, random, *tables);
  player.Begin(rival.characterId, {});
  for (const auto& level : data.All<TBL::LevelTable::Character>()) {
    if (level.character_id != rival.characterId || level.Level != rival.level) continue;
    player.GiveExperience(level.MinExp);
  }
  return tables;
}
