/*
 * Loads the sample game's JSON tables and checks their content. Read packs one file's text for one
 * language and loads it. The first test goes through all the files in load order and then looks
 * for references without a target; the second weighs what the tables promise against what a player
 * can reach.
 */
#include "tables/HuntTable.h"
#include "tables/MonsterAssaultTable.h"
#include "tables/TableText.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

static void Read(const TableFile& file, std::string_view language) {
  std::ifstream text(fmt::format("{}/tables/{}.json", CONTENT_FOLDER, file.name));
  const std::string json{std::istreambuf_iterator<char>(text), {}};
  ReadTableFile(file, PackTableText(file, json, language));
}

// The sample game's files, as the client reads them.
TEST(SampleGame, EveryFileLoadsInEveryLanguageAndNoIdLeadsNowhere) {
  for (const std::string_view language : kLanguages) {
    for (const TableFile* file : TableFilesInLoadOrder()) {
      Read(*file, language);
      for (const RowClass& rowClass : file->rowClasses) {
        EXPECT_FALSE(TableRowsAsText(*file, rowClass.name).empty()) << file->name << '.' << rowClass.name;
      }
    }
    // Checked only when all the files are in, since a reference may lead from one into another.
    EXPECT_EQ(FindBrokenReferences(), std::vector<std::string>()) << language;
  }
}

TEST(SampleGame, WhatItPromisesCanBeReached) {
  using namespace TBL::HuntTable;
  using TBL::MonsterAssaultTable::DailyDungeon;
  constexpr int kStarsOfStage = 3;
  Read(TBL::HuntTable::file, "eng");
  Read(TBL::MonsterAssaultTable::file, "eng");
  for (const ChapterInfo& tier : ChapterInfo::Rows()) {
    const auto stages = std::ranges::count_if(MonsterHunt::Rows(), [&](const MonsterHunt& stage) {
      return stage.ChapterID == tier.ChapterID && stage.Hunt_SubType != 0;  // the others have no stars
    });
    // With 10 such stages, a tier may ask for 30 stars at most.
    EXPECT_LE(tier.StarReward_NeedStar, kStarsOfStage * stages) << tier.StarReward_ID;
  }
  for (const DailyDungeon& dungeon : DailyDungeon::Rows()) {
    // Counts the five entries behind the first, Monday to Friday; one open day is enough.
    const auto monday = dungeon.Day_type.begin() + 1;  // the weekend lists those of the other days
    EXPECT_GT(std::count(monday, monday + 5, true), 0) << dungeon.DailyDungeon_ID;
  }
}
