/*
 * Checks how packed table files become rows: the place of each column in the bytes, lookup by key,
 * damaged input, and the lookups and the text packer built on top. Many tests write a file's
 * content as hex text, which Bytes turns into bytes, PackTableFile wraps and ReadTableFile loads.
 * Loaded rows are shared by the whole program and stay until that file is read again, so a test
 * first loads what it looks up.
 */
#include "tables/TableFile.h"

#include "base/Encoding.h"
#include "base/JsonValues.h"
#include "base/Random.h"
#include "tables/AchievementTable.h"
#include "tables/BannedWords.h"
#include "tables/DeviceSpecInfoTable.h"
#include "tables/EventSystemTable.h"
#include "tables/GuildCompetitionTable.h"
#include "tables/LevelTable.h"
#include "tables/Lookups.h"
#include "tables/MessageTable.h"
#include "tables/Messages.h"
#include "tables/MonsterTable.h"
#include "tables/PathInfoTable.h"
#include "tables/TableText.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include <string>
#include <vector>

namespace {

using TBL::PathInfoTable::PathInfo;

// Bytes written as text: "01 00" and 'texts'.
std::vector<std::uint8_t> Bytes(std::string_view text) {
  std::vector<std::uint8_t> bytes;
  // Two hex digits make a byte, a quoted text is taken as it stands, and spaces between them are
  // skipped: 01'a' gives 01 61. Quotes must come in pairs, as the inner loop runs to the closing
  // one.
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == ' ') continue;
    if (text[i] == '\'') {
      for (++i; text[i] != '\''; ++i) bytes.push_back(static_cast<std::uint8_t>(text[i]));
    } else {
      // i++ moves to the second digit, and the loop's own step goes past it.
      bytes.push_back(static_cast<std::uint8_t>(std::stoi(std::string(text.substr(i++, 2)), nullptr, 16)));
    }
  }
  return bytes;
}

void Read(const TableFile& file, std::string_view blocks) { ReadTableFile(file, PackTableFile(Bytes(blocks))); }

std::string ErrorOf(const TableFile& file, ByteSpan bytes) {
  try {
    ReadTableFile(file, bytes);
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST(TableFileTest, RowsComeByKeyWhateverTheirOrder) {
  // Three rows, 30, 10 and 20, with Path_ID, Desc and Path each. The FF behind the last row is
  // left unread without an error.
  Read(TBL::PathInfoTable::file, "03000000 1E000000 00 01'a' 0A000000 01'x' 03'a/b' 14000000 00 00 FF");
  std::vector<int> keys;
  for (const auto& row : PathInfo::All()) keys.push_back(row->Path_ID);
  EXPECT_EQ(keys, (std::vector{10, 20, 30}));
  EXPECT_EQ(PathInfo::Find(10)->Path, "a/b");
  EXPECT_FALSE(PathInfo::Find(11));
  // The lower 32 bits are 10, so a key cut to an int would find the row.
  EXPECT_FALSE(PathInfo::Find(std::int64_t{1} << 32 | 10));
}

TEST(TableFileTest, EveryTypeAndGroupHasItsPlaceInTheBytes) {
  // int16 and int64; a row is 96 bytes.
  Read(TBL::LevelTable::file,
       "01000000 01000000 02000000 FEFF 0000000000000000 6400000000000080" + std::string(140, '0'));
  const auto level = TBL::LevelTable::Character::Find(1);
  EXPECT_EQ(level->Level, -2);
  // The eight bytes are 0x8000000000000064, the lowest int64 plus 100; the sum starts from 100 and
  // subtracts, so that no step overflows.
  EXPECT_EQ(level->MaxExp, std::int64_t{100} - std::numeric_limits<std::int64_t>::max() - 1);
  // Seven groups of (float, int, float, float) behind seven empty blocks.
  std::string sequence = "00000000 00000000 01000000 05000000";
  // 1.0, then i, then 2.0, then 0. messageID takes the second of each group and messageTime the
  // third.
  for (int i = 0; i < 7; ++i) sequence += "0000803F 0" + std::to_string(i) + "000000 00000040 00000000";
  Read(TBL::MessageTable::file, sequence + std::string(40, '0'));
  const auto messages = TBL::MessageTable::MessageSequence::Find(5);
  EXPECT_EQ(messages->messageID, (std::array{0, 1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(messages->messageTime[6], 2);
  // Lists that take turns with texts and bools: the monster's part bodies stand 90 bytes before the end of the row.
  ByteWriter writer;
  TBL::MonsterTable::Monster monster;
  monster.Monster_ID = 7;
  monster.PartBodyMaxHp = {1, 2};
  monster.PartBodyIsOneTime = {true, false};
  monster.DestructedEventParameters = {"ab", "c"};
  // Written by the row's own description, so that the turns can be searched for in the bytes:
  // three floats, a bool and a text, first with 1, true and "ab", then with 2, false and "c".
  WriteRow(TBL::MonsterTable::file.rowClasses[0], writer, &monster);
  const std::string hex = ToHex(writer.Bytes());
  // The row takes 386 bytes with empty texts, their length bytes included; the letters of "ab" and
  // "c" add 3.
  EXPECT_EQ(writer.Size(), 386u + 3);
  EXPECT_NE(hex.find("0000803f"
                     "00000000"
                     "00000000"
                     "01"
                     "026162"
                     "00000040"
                     "00000000"
                     "00000000"
                     "00"
                     "0163"),
            std::string::npos);
  // Times: a plain one, and one of the device's own time, which is stored as world time.
  Read(TBL::EventSystemTable::file, "01000000 01000000 00" + std::string(40, '0') +
                                        "0080F77F7BC09F08 0080F77F7BC09F88" + std::string(8 + 96 + 56 + 8, '0') + "00" +
                                        std::string(8, '0') + "00" + std::string(8 + 32, '0'));
  const auto event = TBL::EventSystemTable::EventScheduler::Find(1);
  // The stored times differ only in the last byte, 08 and 88. Its top bit marks the device's own
  // time, and such a value comes out as ToLocal would give it.
  EXPECT_EQ(event->EventStartDay.Ticks(), 0x089FC07B7FF78000);
  EXPECT_EQ(event->EventEndDay, event->EventStartDay.ToLocal());
}

// A row's values in the order of the file: a letter is a column (b)ool, b(y)te, s(h)ort, (i)nt, (f)loat, (s)tring or
// (d)ate, "3i" a list of three, and "3(if)" three turns of two lists.
struct RowLayout {
  const char* file;
  const char* row;
  const char* columns;
};

// 1s is a list with one text, whereas s is a plain text: the first is compared as a JSON array,
// the second as a value.
constexpr RowLayout rowsWithTurns[] = {
    {"AchievementTable", "Achievement", "iishiiiihiii 2(ii) i"},
    {"AiInfoTable", "AiInfo", "i 7(iss) 2i ffffffffffs"},
    {"AiInfoTable", "BattlePhaseInfo", "ish 11(iss) ssss 6(sf) 18(sf) ssssssshi 2i 2i 3s hbiffsbffbfffhs"},
    {"AiInfoTable", "PhasePatternInfo", "is 2(hff) 8f bhhhbb 4f 5f fbbbfbfssssss"},
    {"ArenaChallengeTable", "ArenaChallenge", "ihhbh 5i 5(iiiii)"},
    {"CharacterCostomizeTable", "CostomizeTable", "is 3(shs) 3(shs) 3(shs) 6s"},
    {"CharacterTable", "Character",
     "ishbhhhhhiffffffiifiiii 7f 7(ish) 7i i 3(shb) ssssiii 7i 10i 30i 2(sf) bsbbbbbbbsssss 1(fffbs) ssiisb"},
    {"CompanionBattle", "WeeklyReward", "iii 3(ii)"},
    {"CompanionBattle", "CompanionBattleBot", "i 3(iiii)"},
    {"CompanionMissionTable", "LocalMissionTime", "isssihiii 6i 6(iiii)"},
    {"ConsignmentShopTable", "ConsignmentShopTable", "hsfiiii 5(ii)"},
    {"EventSystemTable", "EventScheduler", "isiiiiiddi 3(dd) 7i isisi"},
    {"GuildCompetitionTable", "SeasonRewardTable", "ihhi 4(ii)"},
    {"GuildRaidTable", "GuildRaidTable", "hshhiiihhhii 2(ii) i"},
    {"HuntTable", "HuntRank", "ishiiiii 5(ii)"},
    {"ItemTable", "Item", "isiiihihhbhihhiiiisssssiiiiiiiii 3i 3i ssh 1s 1h siiiiiisii 5i 10(hi)"},
    {"ItemTable", "ItemEnchant", "iiiiiiiffiiiiiiiiiiiiiiiiiiiiiiiiiii 5(ii) ii"},
    {"MessageTable", "MessageSequence", "i 7(fiff)"},
    {"MonsterTable", "Monster", "ishsihiiffffffffffbssbbbbbbbbbyyyfi 2(sh) si 21i 36i 2(fffbs) ssff 5f ssss"},
    {"PvPTable", "LeagueInfo", "issiiiiiii 3(iii)"},
    {"QuestTable", "QuestTable", "ishhhi 3i b 6(iii) iiiii 3(ii) iishii"},
    {"ShopEventCharacterTable", "CharacterEventShop", "i 5(ii) iiss"},
    {"ShopEventItemTable", "ItemEventShop", "i 5(ii) iiss"},
    {"ShopEventLevelupTable", "LevelupEventShop", "iii 5(ii) ss"},
    {"ShopEventQuestTable", "QuestEventShop", "i 5(ii) iiss"},
    {"ShopHiddenTable", "HiddenShopManager", "ib 10(fi)"},
    {"SkillInfoTable", "SkillInfo", "isibiiiii 3(iff) hfffhffffbhffffihiiibbibbbbbbbbbbhhhhhibfffffiifsiiibssiiffs"},
    {"SkillInfoTable", "ChargeSkill", "i 3(fffi)"},
    {"SkillInfoTable", "SkillDescription", "ii 3h 3(hhh) i"},
    {"TutorialInfoTable", "Tutorial", "iiiisiibii 3(ii) i"},
    {"WaveTable", "WaveTable", "iisif 3(iiii) ifbi"},
};

// Gives each value its number in the file, and says what each column must hold.
std::vector<Json> Write(std::string_view columns, ByteWriter& writer) {
  // The number goes up with every value, so neighbouring columns hold different values and a
  // mix-up shows.
  std::vector<Json> expected;
  int number = 0;
  const auto write = [&](auto value) -> Json {
    writer.Write(value);
    return value;
  };
  const auto value = [&](char type) -> Json {
    ++number;
    if (type == 'b') return write(number % 2 == 1);
    if (type == 'y') return write(static_cast<std::uint8_t>(number));
    if (type == 'h') return write(static_cast<std::int16_t>(number));
    if (type == 'i') return write(number);
    if (type == 'f') return write(static_cast<float>(number));
    if (type == 'd') {
      writer.Write(number * TimeSpan::kTicksPerSecond);
      return DateTime(number * TimeSpan::kTicksPerSecond).ToText();
    }
    const std::string text = std::to_string(number);
    writer.Write(static_cast<std::uint8_t>(text.size()));
    writer.WriteText(text);
    return text;
  };
  for (std::size_t i = 0; i < columns.size(); ++i) {
    if (columns[i] == ' ') continue;
    int times = 0;
    // A number before a column is how many turns there are; without one, times stays 0 and the
    // column is a plain value.
    for (; std::isdigit(columns[i]); ++i) times = times * 10 + columns[i] - '0';
    if (times == 0) {
      expected.push_back(value(columns[i]));
      continue;
    }
    std::string_view turn = columns.substr(i, 1);
    if (turn == "(") {
      turn = columns.substr(i + 1, columns.find(')', i) - i - 1);
      // Leaves i on the closing bracket, and the loop steps over it: in "3(if)" turn is "if" and i
      // goes from 1 to 4.
      i += turn.size() + 1;
    }
    const std::size_t first = expected.size();
    // One array for each column of the turn: "2(if)" writes 1, 2, 3, 4 and expects [1, 3] and [2,
    // 4].
    expected.resize(first + turn.size(), Json::array());
    for (; times > 0; --times) {
      for (std::size_t column = 0; column < turn.size(); ++column) {
        expected[first + column].push_back(value(turn[column]));
      }
    }
  }
  return expected;
}

TEST(TableFileTest, ListsThatTakeTurnsFindTheirValues) {
  for (const auto& [file, name, columns] : rowsWithTurns) {
    ByteWriter writer;
    const std::vector<Json> expected = Write(columns, writer);
    const RowClass& row = *std::ranges::find(FindTableFile(file)->rowClasses, name, &RowClass::name);
    void* read = nullptr;
    const std::shared_ptr<void> memory = row.make(1, read);
    ByteReader reader(writer.Bytes());
    ReadRow(row, reader, read);
    EXPECT_EQ(reader.Remaining(), 0u) << name;
    // An ASSERT, because the loop below indexes the members up to expected.size().
    ASSERT_EQ(row.type->members.size(), expected.size()) << name;
    for (std::size_t i = 0; i < expected.size(); ++i) {
      const Member& column = row.type->members[i];
      EXPECT_EQ(ToJson(*column.type, static_cast<const char*>(read) + column.offset), expected[i])
          << name << '.' << column.name;
    }
  }
}

TEST(TableFileTest, TextsMayBeKeysAndLong) {
  Read(TBL::DeviceSpecInfoTable::file, "02000000 02'b2' 02 00 01'a' 00 01");
  // The stored byte is 02 and not 01, and still counts as true.
  EXPECT_TRUE(TBL::DeviceSpecInfoTable::DeviceSpecInfo::Find("b2")->DisableHighGraphicQuality);
  EXPECT_FALSE(TBL::DeviceSpecInfoTable::DeviceSpecInfo::Find("B2"));
  // C8 01 is the length in groups of seven bits, lowest first: 0x48 + (1 << 7) = 72 + 128 = 200.
  Read(TBL::PathInfoTable::file, "01000000 01000000 C801'" + std::string(200, 'x') + "' 00");
  EXPECT_EQ(PathInfo::Find(1)->Desc.size(), 200u);
}

TEST(TableFileTest, DamagedFilesSayWhatIsWrongAndDoNoHarm) {
  const std::vector<std::uint8_t> good = PackTableFile(Bytes("01000000 01000000 00 01'a'"));
  ReadTableFile(TBL::PathInfoTable::file, good);
  auto damaged = good;
  damaged.back() ^= 1;
  auto shortDigest = good;
  shortDigest[0] = 15;
  for (const auto& bytes : {damaged, shortDigest}) {
    EXPECT_EQ(ErrorOf(TBL::PathInfoTable::file, bytes), "PathInfoTable verify failure...");
  }
  EXPECT_NE(ErrorOf(TBL::PathInfoTable::file, {}), "");
  EXPECT_NE(ErrorOf(TBL::PathInfoTable::file, ByteSpan(good).first(5)), "");
  // All four attempts failed before the table was touched, so the row read first is still there.
  EXPECT_TRUE(PathInfo::Find(1));
  struct Case {
    const char* blocks;
    const char* error;
  };
  // PackTableFile gives these a fitting digest, so they fail only while the rows are read. In the
  // third, count and key take 8 bytes, the length 5 and the text 3, hence the end at 16; in the
  // second, 6 bytes are left after the count.
  const Case cases[] = {
      {"02000000 07000000 00 00 07000000 00 00", "7 An element with the same key already exists in the dictionary."},
      {"FFFFFF7F 07000000 00 00", "2147483647 rows of PathInfo can't stand in 6 bytes."},
      {"01000000 07000000 FFFFFFFF0F'abc'", "The data ends at byte 16"},
      {"01000000 07000000 FFFFFFFFFF0F", "A text has a length of more than five bytes."},
      {"0100", "The data ends at byte 2"},
  };
  for (const Case& test : cases) {
    // Fills the table again, so that the count of 0 shows that the failed reading emptied it.
    ReadTableFile(TBL::PathInfoTable::file, good);
    EXPECT_TRUE(ErrorOf(TBL::PathInfoTable::file, PackTableFile(Bytes(test.blocks))).starts_with(test.error))
        << test.error;
    EXPECT_EQ(PathInfo::Count(), 0u);
  }
  // A count of -1 is no error and means no rows.
  Read(TBL::PathInfoTable::file, "FFFFFFFF");
  EXPECT_EQ(PathInfo::Count(), 0u);
}

TEST(TableFileTest, AFailureLeavesTheBlocksBeforeItNewAndThoseBehindItOld) {
  using namespace TBL::GuildCompetitionTable;
  // Each block has a count of 1, a key and zeros for the rest of the row: 64 bytes a row here and
  // 44 in the next.
  const std::string first = "01000000 01000000" + std::string(120, '0');
  const std::string second = "01000000 02000000" + std::string(80, '0');
  Read(file, first + second);
  EXPECT_TRUE(SeasonRewardTable::Find(2));
  // The first block is empty and the second promises a row without bytes, so the reading fails
  // there with both already cleared.
  EXPECT_THROW(Read(file, "00000000 01000000"), DataError);
  EXPECT_EQ(GuildCompetitionTable::Count(), 0u);
  EXPECT_EQ(SeasonRewardTable::Count(), 0u);
  Read(file, first + second);
  // Now it fails in the first block and never reaches the second, which keeps its row 2.
  EXPECT_THROW(Read(file, "01000000"), DataError);
  EXPECT_EQ(GuildCompetitionTable::Count(), 0u);
  EXPECT_TRUE(SeasonRewardTable::Find(2));
}

TEST(TableFileTest, AHeldRowOutlivesTheNextReading) {
  Read(TBL::PathInfoTable::file, "01000000 01000000 00 03'old'");
  // Keeps the row alive by itself: a reading makes new rows instead of overwriting the old.
  const auto held = PathInfo::Find(1);
  Read(TBL::PathInfoTable::file, "01000000 01000000 00 03'new'");
  EXPECT_EQ(held->Path, "old");
  EXPECT_EQ(PathInfo::Find(1)->Path, "new");
}

TEST(TableLookupsTest, TextsHaveTheirFallbacks) {
  using System::Linq::EnumExtensions;
  using System::Linq::MessageExtentions;
  const auto pack = [](const char* name, const char* text) {
    ReadTableFile(*FindTableFile(name), PackTableText(*FindTableFile(name), text, "eng"));
  };
  pack("MessageTable", R"({"Message": [{"ID": 5, "Text": {"eng": "five", "kor": "x", "chn": "y"}}, {"ID": 6}],
                           "ErrorMessage": [{"ID": "ERROR", "Text": "It failed."}]})");
  pack("LoginMessageTable", R"({"LoginMessage": [{"ID": 1000500, "Text": "Something failed."}]})");
  // Row 5 has a text, row 6 has none and gives an empty one, and only the missing row 7 falls back
  // on the second argument.
  EXPECT_EQ(MessageExtentions::SystemMessage(5, "x"), "five");
  EXPECT_EQ(MessageExtentions::SystemMessage(6, "x"), "");
  EXPECT_EQ(MessageExtentions::SystemMessage(7, "x"), "x");
  EXPECT_EQ(MessageExtentions::UITextMessage(5), "");
  EXPECT_EQ(EnumExtensions::GetErrorMessage("ERROR"), "It failed.");
  // Keys are compared by case, and an unknown one gets login message 1000500.
  EXPECT_EQ(EnumExtensions::GetErrorMessage("error"), "Something failed.");
}

TEST(TableLookupsTest, RowsAreFoundByTheirValues) {
  const auto pack = [](const char* name, const char* text) {
    ReadTableFile(*FindTableFile(name), PackTableText(*FindTableFile(name), text, "eng"));
  };
  pack("GlobalWeightTable",
       R"({"GlobalWeightTable": [{"ID": 9, "Tag": "a", "value": 9}, {"ID": -1, "Tag": "a", "value": 1}]})");
  // Both rows have the tag; the one with ID -1 is found, as rows stand in the order of their keys.
  const auto weight = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag("a");
  EXPECT_EQ(weight->value, 1);
  EXPECT_FALSE(UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag("A"));
  // The first pattern is no valid regex, and it must not keep the second from being used.
  pack("BannedWords", R"({"regex": [{"index": 1, "text": "("}, {"index": 2, "text": "ba+d"}]})");
  EXPECT_TRUE(HasBannedWord("so baaad"));
  EXPECT_FALSE(HasBannedWord("so BAD"));
  pack("RandomNickName", R"({"RandomNickName": [{"index": 1, "last_name": "Sand", "special_letters": "-"},
                                                {"index": 2, "men": "Ulf", "special_letters": "-"}]})");
  Random random(1);
  // Each name stands in one row only and both rows have the same letters, so the result doesn't
  // hang on the seed. For false the rows hold no first name, hence the bare "Sand-".
  EXPECT_EQ(RandomNickName(true, random), "Sand-Ulf");
  EXPECT_EQ(RandomNickName(false, random), "Sand-");
}

TEST(TableTextTest, MistakesInTheTextAreNamed) {
  const TableFile& file = *FindTableFile("MissionTable");
  const std::pair<const char*, const char*> cases[] = {
      {R"({"Mission": [{"Mission_ID": 1, "Titel": "x"}]})",
       "Mission: {\"Mission_ID\":1,\"Titel\":\"x\"}: a TBL::MissionTable::Mission has no 'Titel'"},
      {R"({"Mission": [{"Mission_ID": "x"}]})", "Mission: {\"Mission_ID\":\"x\"}: Mission_ID: \"x\" is no int"},
      {R"({"Misson": []})", "MissionTable has no rows called Misson"},
  };
  // A message names the rows, shows the row as JSON and then tells the mistake; a text that is
  // accepted counts as a failure.
  for (const auto& [text, error] : cases) {
    try {
      PackTableText(file, text, "eng");
      ADD_FAILURE() << text;
    } catch (const DataError& actual) {
      EXPECT_STREQ(actual.what(), error);
    }
  }
}

}  // namespace
