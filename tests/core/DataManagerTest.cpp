/*
 * Checks how the data manager reads packed tables, merges changes sent by the server and judges
 * names. The fixture boots a client with recorded managers and collects both change events and
 * screen calls in one list, so a test can compare what was heard and in which order. Tables reach
 * the manager through a built-in bundle that a test packs itself, or as objects passed straight to
 * Merge and Replace.
 */
#include "core/DataManager.h"

#include "engine/assets/Bundle.h"
#include "protocol/Guild.h"
#include "protocol/Player.h"
#include "protocol/ShopCatalogues.h"
#include "tables/LoginMessageTable.h"
#include "tables/PathInfoTable.h"
#include "tables/TableText.h"
#include "tests/core/Boot.h"
#include "tests/core/HeardScreens.h"

class DataManagerTest : public BootTest {
 protected:
  DataManagerTest() {
    root_ = Boot();
    data().TablesRead.RemoveAll();  // these tables have no combat
    Global::SetScreens(&screens_);
    // An event becomes its name, a colon and the changed tables joined by commas; with no changed
    // table the colon comes last.
    data().NotifyToEventHandler = {root_, [this](std::string_view event, const DataManager::ChangedNames& names) {
                                     heard.push_back(fmt::format("{}:{}", event, fmt::join(names, ",")));
                                   }};
  }

  static DataManager& data() { return *Global::DataManager(); }
  void SetBuiltIn(std::vector<Bundle::Entry> entries) {
    world.builtIn = std::make_unique<Bundle>(Bundle::Pack(entries));
  }
  static std::string Packed(const TableFile& file, std::string_view text) {
    return std::string(ToText(PackTableText(file, text, "chn")));
  }

  Lines heard;
  HeardScreens screens_{[this](const std::string& what) { heard.push_back(what); }};
  Ref<SceneObject> root_;
};

TEST_F(DataManagerTest, ADamagedTableIsNamedAndTheOthersAreRead) {
  const std::string texts =
      Packed(TBL::LoginMessageTable::file, R"({"LoginMessage": [{"ID": 1001500, "Text": "{0} is damaged"}]})");
  const std::string paths = Packed(TBL::PathInfoTable::file, R"({"PathInfo": [{"Path_ID": 3, "Path": "a"}]})");
  SetBuiltIn({{"ScriptTable/chn/LoginMessageTable", Bundle::Text, texts},
              {"ScriptTable/chn/PathInfoTable", Bundle::Text, paths},
              {"Version", Bundle::Text, "  1.0.3\r\n"}});
  // The messages are read first, because the report of a damaged table takes its text from them.
  // The second bundle below no longer holds them, so the text read here has to stay in memory.
  EXPECT_TRUE(data().ReadLoginMessageTable());
  EXPECT_TRUE(data().ReadTables(true));
  EXPECT_EQ(TBL::PathInfoTable::PathInfo::Find(3)->Path, "a");
  // The spaces in front and the line end behind the version are cut off.
  EXPECT_EQ(data().GetAppVersion(), "1.0.3");

  // One extra character in front is enough to spoil the packed text. The table's name then fills
  // the {0} of the message.
  SetBuiltIn({{"ScriptTable/chn/PathInfoTable", Bundle::Text, "x" + paths}});
  EXPECT_FALSE(data().ReadTables(true));
  EXPECT_EQ(heard, Lines{"message"});
  EXPECT_EQ(screens_.message, "PathInfoTable is damaged");
}

TEST_F(DataManagerTest, ScreensHearWhatADeltaChanged) {
  data().InitGameDataTables();
  const auto delta = std::make_shared<DataManager::GameTables>();
  delta->nick_name = "Mina";
  delta->m_t_player = std::make_shared<Database::game::t_player>();
  delta->m_t_player->eflag = InternalBase::eDirtyFlag::CHANGE;
  const auto count = std::make_shared<Database::game::t_count_check>();
  count->eflag = InternalBase::eDirtyFlag::CHANGE;
  count->type = 4, count->key = 3, count->count = 5;
  delta->m_t_count_check_List.Items().push_back(count);
  data().MergeGameDataTable(delta);
  // Silences the event but not the merge: one event is heard, yet the version has gone up to 2.
  data().IgnoreChangeGameDataTableEvent = true;
  data().MergeGameDataTable(delta);
  EXPECT_EQ(heard, (Lines{"OnCSChangeGameDataTable:m_t_player,m_t_count_check_List"}));
  EXPECT_EQ(data().GameDataTableVersion, 2);
  EXPECT_EQ(data().GameDataTable()->nick_name, "Mina");
  // The answer is whether the stored count is below the given limit: 5 is not below 5 but is below
  // 6. Key 2 has no row and counts as 0.
  EXPECT_FALSE(data().IsGameContentCount(4, 3, 5));
  EXPECT_TRUE(data().IsGameContentCount(4, 3, 6));
  EXPECT_TRUE(data().IsGameContentCount(4, 2, 5));

  data().Init(data().GameGuildTable);
  data().Merge(data().GameGuildTable, std::make_shared<Database::guild::Guilds>());
  EXPECT_EQ(heard.back(), "OnCSChangeGuildDataTable:");
}

TEST_F(DataManagerTest, AShopSentWholeInAnyOrderTakesChanges) {
  using Database::ad::t_cash_shop;
  const auto product = [](int id, int price) {
    auto row = std::make_shared<t_cash_shop>();
    row->id = id;
    row->price = price;
    return row;
  };
  const auto whole = std::make_shared<Database::ad::CashShopTables>();
  // The rows arrive as 3, 2, 1 and have to end up sorted by id, so that the change to 3 finds its
  // row at index 2. Row 2 must stay the same object, not an equal copy.
  whole->m_t_cash_shop_List = {product(3, 1), product(2, 1), product(1, 1)};
  data().Replace(data().GameCashShopTable, whole);
  const auto untouched = data().GameCashShopTable.table->m_t_cash_shop_List[1];
  const auto delta = std::make_shared<Database::ad::CashShopTables>();
  delta->m_t_cash_shop_List = {product(3, 5)};
  data().Merge(data().GameCashShopTable, delta);
  const auto& products = data().GameCashShopTable.table->m_t_cash_shop_List;
  ASSERT_EQ(products.size(), 3u);
  EXPECT_EQ(products[0]->id, 1);
  EXPECT_EQ(products[2]->price, 5);
  EXPECT_EQ(products[1], untouched);
}

TEST_F(DataManagerTest, NamesHoldOnlySomeCharacters) {
  // False means that the name is accepted. The check goes by single characters, so one space or
  // exclamation mark is enough for a refusal, and an empty name has nothing to refuse.
  for (const char* name : {"Mina7", "你好", "ネ", ""}) EXPECT_FALSE(data().IsBannedWordsCheck(name)) << name;
  for (const char* name : {"Mina 7", "미나", "ゴ", "a!"}) EXPECT_TRUE(data().IsBannedWordsCheck(name)) << name;
}
