#include "tables/TableText.h"

#include <gtest/gtest.h>

#include <fstream>

// The sample game's files, as the client reads them.
TEST(SampleGame, EveryFileLoadsInEveryLanguageAndNoIdLeadsNowhere) {
  for (const std::string_view language : kLanguages) {
    for (const TableFile* file : TableFilesInLoadOrder()) {
      std::ifstream text(fmt::format("{}/tables/{}.json", CONTENT_FOLDER, file->name));
      const std::string json{std::istreambuf_iterator<char>(text), {}};
      ReadTableFile(*file, PackTableText(*file, json, language));
      for (const RowClass& rowClass : file->rowClasses) {
        EXPECT_FALSE(TableRowsAsText(*file, rowClass.name).empty()) << file->name << '.' << rowClass.name;
      }
    }
    EXPECT_EQ(FindBrokenReferences(), std::vector<std::string>()) << language;
  }
}
