/*
 * Packs the tables of monster behaviour into one compressed message, and names a run so that its
 * end can be checked against its start.
 */
#include "server/Battles.h"

#include "base/Bzip2.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/TableFile.h"

std::shared_ptr<GameSlice::waveMonsterAi> MonsterAi(const GameData& data) {
  ByteWriter rows;
  // The three kinds of rows follow one another in one buffer, and the counts tell how many there
  // are of each.
  const auto write = [&]<class Row>(const Row&, std::size_t rowClass) {
    int count = 0;
    for (const Row& row : data.All<Row>()) {
      WriteRow(TBL::AiMonsterInfoTable::file.rowClasses[rowClass], rows, &row);
      ++count;
    }
    return count;
  };
  auto ai = std::make_shared<GameSlice::waveMonsterAi>();
  ai->ai_count = write(TBL::AiMonsterInfoTable::AiInfo(), 0);
  ai->battle_count = write(TBL::AiMonsterInfoTable::BattlePhaseInfo(), 1);
  ai->pattern_count = write(TBL::AiMonsterInfoTable::PhasePatternInfo(), 2);
  ai->data = Bzip2::Compress(rows.Bytes());
  return ai;
}

std::string NameOfGame(Player& player) {
  return fmt::format("{:08x}{:08x}", player.random.Next(), player.random.Next());
}

void EndGame(std::string& openGame, const std::string& ended, GameSlice::eErrorCode otherwise) {
  // While no run is open, even an empty name is refused.
  if (openGame.empty() || openGame != ended) throw Refusal{otherwise};
  openGame.clear();
}
