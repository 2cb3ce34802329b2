/*
 * Unpacks the AI rows that the game server sends for a battle's monsters. Three tables follow each
 * other in one compressed block, and the counts sent along are what divides them. Adding appends
 * to the rows already there, while replacing swaps them out.
 */
#include "network/BattleData.h"

#include "base/Bzip2.h"
#include "engine/Log.h"
#include "protocol/Battles.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/TableFile.h"

namespace Ai = TBL::AiMonsterInfoTable;

static constexpr std::size_t kLargestData = 16 << 20;

template <class Row>
static void ReadRows(const RowClass& rowClass, int count, ByteReader& reader, MonsterAi::Rows<Row>& rows) {
  for (; count > 0; --count) {
    const auto row = std::make_shared<Row>();
    ReadRow(rowClass, reader, row.get());
    // A row joins the list once it is read in full, so one that breaks off leaves the rows before
    // it.
    rows.push_back(row);
  }
}

void MonsterAi::AddMonsterAi(const GameSlice::waveMonsterAi* sent) {
  // The smallest count decides: 3, 2 and -1 throw, while 0 is valid and reads no rows.
  if (!sent || std::min({sent->ai_count, sent->battle_count, sent->pattern_count}) < 0) {
    throw DataError("The game server sent no AI for the battle's monsters.");
  }
  const auto data = Bzip2::Decompress({sent->data.begin(), sent->data.end()}, kLargestData);
  ByteReader reader(data);
  const auto rowClasses = Ai::file.rowClasses;
  try {
    ReadRows(rowClasses[0], sent->ai_count, reader, ListMobAiInfo);
    ReadRows(rowClasses[1], sent->battle_count, reader, ListMobBattlePhaseInfo);
    ReadRows(rowClasses[2], sent->pattern_count, reader, ListMobPhasePatternInfo);
  } catch (const DataError& error) {  // where the next row begins isn't known
    LogError(fmt::format("The monsters' AI is incomplete: {}", error.what()));
  }
}

void MonsterAi::ReplaceMonsterAi(const GameSlice::waveMonsterAi* sent) {
  MonsterAi next;
  next.AddMonsterAi(sent);
  *this = std::move(next);
}
