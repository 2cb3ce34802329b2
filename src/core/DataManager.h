#pragma once
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "protocol/Accounts.h"
#include "protocol/Containers.h"

struct TableFile;
namespace Database::guild {
struct Guilds;
}
namespace Database::ad {
struct CashShopTables;
}

class DataManagerSetting : public ManagerSetting {
 public:
  GameSlice::eLangs Language = GameSlice::eLangs::CHN;
  // The player's state without a game server, and what the character selection chooses it from.
  std::shared_ptr<Database::game::GameTables> GameDataTable;
  std::vector<std::shared_ptr<Database::game::GameTables>> LocalGameDataTables;

  static ComponentParts Parts();
};

// Reads the data tables, and holds what the game server says of the player. Screens read that state and hear of its
// changes; they never change it.
class DataManager : public GlobalManager<DataManagerSetting> {
 public:
  using GameTables = Database::game::GameTables;
  using ChangedNames = std::vector<std::string_view>;  // of the containers' members

  // Who shows failures of the tables, who derives values from them, and who passes changes on.
  Event<> TablesRead;    // an exception of a listener counts as a failed reading
  Event<> PlayerChosen;  // the state begins anew, for whichever character
  Callback<const ChangedNames&> NotifyBadges;
  Callback<std::string_view, const ChangedNames&> NotifyToEventHandler;  // an event's name, and what changed

  // Who is signed in on the platform, as requests tell it.
  int Market_aid = 0;
  int Market_server = 1;
  std::string Market_username, Market_old_username, Market_device_model, Market_device_id, Market_osname, Market_os_ver,
      Market_mac_addr, Market_udid, Market_app_channel;
  int nation = 86;
  std::vector<std::shared_ptr<GameSlice::DisplayGameServerInfo>> DisplayGameServerInfos;

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override { DestroyRootObject(); }

  GameSlice::eLangs Language() const { return setting_->Language; }
  std::string_view LanguageFolder() const;       // "eng"
  void SetLanguage(GameSlice::eLangs language);  // reads the login page's texts anew

  // From what is part of the program, or from the downloaded content. False when a file can't be read: `ShowError`
  // names it, those before it have their new rows and the others keep their old ones. Nobody may go on with the game
  // then.
  bool ReadTables(bool isResourceLoad);
  bool ReadLoginMessageTable();
  // Where there is no such file, its tables keep their rows.
  void ReadTable(const TableFile& file, bool isResourceLoad);

  std::string GetAppVersion();  // empty where the program has none
  // Whether a name holds characters that none may have. The table of banned words is asked apart.
  static bool IsBannedWordsCheck(std::string_view checkString);

  // The state of the player who is signed in; none before a character is chosen. Merging a delta tells the badges and
  // the event "OnCSChangeGameDataTable" which members changed.
  const std::shared_ptr<GameTables>& GameDataTable() const;
  void MergeGameDataTable(const std::shared_ptr<GameTables>& delta);
  void InitGameDataTables();
  void ReleaseGameDataTables() { gameDataTable_.reset(); }
  int GameDataTableVersion = 0;                 // counts the merges
  bool IgnoreChangeGameDataTableEvent = false;  // for the next merge

  // The smaller containers: none until a server is asked for them, but for the storage, which is there with the
  // player's state.
  template <class Container>
  struct Held {
    std::shared_ptr<Container> table;
    std::string_view event;  // raised by a merge; none for empty
  };
  Held<Database::game::SharingStorageTables> SharingStorageTable{{}, "OnCSChangeSharingStorageDataTable"};
  Held<Database::ad::CashShopTables> GameCashShopTable{{}, "OnCSChangeCashShopDataTable"};
  Held<Database::game::SurveyTables> GameSurveyTable{{}, ""};
  Held<Database::guild::Guilds> GameGuildTable{{}, "OnCSChangeGuildDataTable"};

  // An empty one, which asks the server for everything.
  template <class Container>
  void Init(Held<Container>& held);
  // Takes a delta, or all of it. Rows that a delta doesn't name stay the same objects. Without one nothing happens.
  template <class Container>
  void Merge(Held<Container>& held, const std::shared_ptr<Container>& delta) {
    if (!delta) return;
    if (!held.table) Init(held);
    AffectedTables(*held.table, *delta);
    if (!held.event.empty()) NotifyToEventHandler(held.event, {});
  }
  template <class Container>
  void Replace(Held<Container>& held, const std::shared_ptr<Container>& whole) {
    if (!whole) return;
    ArrangeContainer(*whole);  // servers send it in an order of their own
    held.table = whole;
    if (!held.event.empty()) NotifyToEventHandler(held.event, {});
  }

  // Whether the player may do something once more that is counted; a count for another key doesn't matter.
  bool IsGameContentCount(int checkType, int checkKey, int checkLimit) const;

 private:
  std::shared_ptr<GameTables> gameDataTable_;
  std::string appVersion_;
};
