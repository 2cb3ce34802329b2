/*
 * Records a short battle with two characters, reads the written file back as text and looks for
 * the parts that must be in it. A second test turns a character's state into text and back. The
 * file is complete only after `EndMonitoring`, so it is read after that.
 */
#include "battle/ai/BattleStatistics.h"

#include <gtest/gtest.h>

#include <fstream>
#include <unistd.h>

namespace {

using namespace BattleStatistics;

TEST(BattleStatisticsTest, ABattleIsWrittenAsItWent) {
  // The process id keeps test runs at the same time out of each other's folder.
  const auto folder = std::filesystem::temp_directory_path() / ("battle-log-" + std::to_string(getpid()));
  BSMonitor monitor("run1", folder);
  EXPECT_EQ(monitor.BeginEvent(EventType::Heal, 2, 2, "", ""), 0xFFFFFFFFu) << "nothing has begun";
  monitor.BeginMonitoring({1, "beach"}, {.Name = "Battle_FishMarket"}, {2, 1001});
  monitor.GetCharacterInfo(2)->Name = "Yssa <& co>";
  monitor.BeginEndEvent(EventType::Dead, 2, 0, "too early", "");  // in no phase yet
  monitor.SetPhase(2, "First");
  monitor.SetPattern(2, "Attack");
  // `BeginEvent` gives the id by which `EndEvent` finds its beginning; in the file it is the
  // BeginEventId, 1.
  monitor.EndEvent(monitor.BeginEvent(EventType::NormalAttack, 2, 1001, "MeleeAttack", "12"), 2);
  monitor.EndMonitoring();
  std::ifstream file(monitor.FilePath());
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  std::filesystem::remove_all(folder);
  for (const char* part : {"<NumberOfCharacters>2</NumberOfCharacters>", "<Name>Yssa &lt;&amp; co&gt;</Name>",
                           "<item><key><int>1001</int></key><value>", "<Name>MeleeAttack</Name><Value>12</Value>",
                           "<RawEndEvent><BeginEventId>1</BeginEventId>"}) {
    EXPECT_NE(text.find(part), std::string::npos) << part;
  }
  EXPECT_EQ(text.find("too early"), std::string::npos);
}

TEST(BattleStatisticsTest, AStateIsSixNumbers) {
  EXPECT_EQ(RawCharacterState::FromString("100|80|20|1.5|2.5|90").ToString(), "100|80|20|1.5|2.5|90");
  // Five numbers are refused, not filled up with a zero.
  EXPECT_THROW(RawCharacterState::FromString("100|80|20|1.5|2.5"), std::invalid_argument);
}

}  // namespace
