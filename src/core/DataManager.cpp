/*
 * Reads the script tables in the chosen language and keeps the player's state. Tables are loaded
 * through the ResourceManager one by one, and an exception from any of them ends the reading with
 * false. InitGameDataTables creates an empty state; MergeGameDataTable then works each delta into
 * it and tells the badges and event handlers what changed. Without a network server a delta
 * replaces the state in the setting instead.
 */
#include "core/DataManager.h"

#include "base/Regex.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/HotFix.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"
#include "core/util/StringUtil.h"
#include "engine/assets/Bundle.h"
#include "protocol/Guild.h"
#include "protocol/Player.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Social.h"
#include "tables/LoginMessageTable.h"
#include "tables/TableFile.h"

#include <algorithm>

using Engine::TextAsset;

ComponentParts DataManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(DataManagerSetting, Language);
  return {.fields = fields};
}

void DataManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  Global::LogManager()->AddLog(LOG_TYPE::DEBUG, "DataManagerSetting.OnAppStart");
  CreateRootObject("DataManger");
}

HOTFIX_SLOT(DataManager, 0, SetLanguage)
void DataManager::SetLanguage(GameSlice::eLangs language) {
  if (slot0SetLanguage) return slot0SetLanguage.Call<void>(this, language);
  if (language == Language()) return;
  setting_->Language = language;
  // Only the login texts follow the language at once. The other tables stay as they are until
  // ReadTables runs again.
  ReadLoginMessageTable();
}

std::string_view DataManager::LanguageFolder() const {
  static constexpr std::string_view folders[] = {"kor", "eng", "chn"};
  // Values out of range take the nearest folder: -1 gives "kor", 7 gives "chn".
  return folders[std::clamp(static_cast<int>(Language()), 0, 2)];
}

void DataManager::ReadTable(const TableFile& file, bool isResourceLoad) {
  const std::string path = fmt::format("ScriptTable/{}/{}", LanguageFolder(), file.name);
  const auto asset = Global::ResourceManager()->LoadAsset<TextAsset>(path, isResourceLoad);
  // A missing file isn't an error: the table is left unread and ReadTables goes on. Damage is
  // reported by an exception, which the callers catch.
  if (!asset) return;
  Global::LogManager()->AddLog(LOG_TYPE::DATA, fmt::format("{} length:{}", file.name, asset->text.size()));
  ReadTableFile(file, ToBytes(asset->text));
}

HOTFIX_SLOT(DataManager, 0, ReadLoginMessageTable)
bool DataManager::ReadLoginMessageTable() {
  if (slot0ReadLoginMessageTable) return slot0ReadLoginMessageTable.Call<bool>(this);
  try {
    ReadTable(TBL::LoginMessageTable::file, true);
    return true;
  } catch (const std::exception& error) {
    Engine::LogError(fmt::format("The login page has no texts: {}", error.what()));
    return false;
  }
}

HOTFIX_SLOT(DataManager, 0, ReadTables)
bool DataManager::ReadTables(bool isResourceLoad) {
  if (slot0ReadTables) return slot0ReadTables.Call<bool>(this, isResourceLoad);
  std::string damaged;
  try {
    for (const TableFile* file : TableFilesInLoadOrder()) {
      // Set before reading, so that the handler below can name the table that threw.
      damaged = file->name;
      ReadTable(*file, isResourceLoad);
    }
    // From here on no table is to blame, and an exception is reported as a consequence of the
    // tables.
    damaged.clear();
    Global::GameManager()->UpdateDeviceLimits();
    TablesRead();
    return true;
  } catch (const std::exception& error) {
    Engine::LogError(damaged.empty() ? fmt::format("What follows from the tables can't be used: {}", error.what())
                                     : fmt::format("{} can't be used: {}", damaged, error.what()));
    constexpr int kMessage = 1001500;
    // The message comes from a table itself. If the login texts couldn't be read either, the log
    // is all there is.
    if (const auto message = TBL::LoginMessageTable::LoginMessage::Find(kMessage)) {
      Global::Screens().ShowMessage(StringUtil::Format(message->Text, damaged.empty() ? error.what() : damaged));
    }
    return false;
  }
}

HOTFIX_SLOT(DataManager, 0, GetAppVersion)
std::string DataManager::GetAppVersion() {
  if (slot0GetAppVersion) return slot0GetAppVersion.Call<std::string>(this);
  if (!appVersion_.empty()) return appVersion_;
  const auto asset = Global::ResourceManager()->LoadAsset<TextAsset>("Version", true);
  // Nothing is remembered in this case, so the next call tries again.
  if (!asset) return "";
  appVersion_ = asset->text;
  // Line breaks must go first, or the one at the end of " 1.2 \n" would keep the blank before it
  // from being trimmed.
  std::erase_if(appVersion_, [](char character) { return character == '\n' || character == '\r'; });
  appVersion_.erase(0, appVersion_.find_first_not_of(" \t"));
  // If the text was all blanks, the line above has emptied it. Then find_last_not_of gives npos,
  // and npos + 1 wraps to 0, which is valid for an empty string.
  appVersion_.erase(appVersion_.find_last_not_of(" \t") + 1);
  return appVersion_;
}

HOTFIX_SLOT(DataManager, 0, IsBannedWordsCheck)
bool DataManager::IsBannedWordsCheck(std::string_view checkString) {
  if (slot0IsBannedWordsCheck) return slot0IsBannedWordsCheck.Call<bool>(checkString);
  // The set is negated, so a single character outside it gives true: "a b" is refused for its
  // space, while an empty string passes.
  static const Regex forbidden("[^a-zA-Z0-9一-龥§￥〒￠※￡♀♂▼う☆♡√へひクテセャサΨΩネβょξ]");
  return forbidden.IsIn(checkString);
}

const std::shared_ptr<DataManager::GameTables>& DataManager::GameDataTable() const {
  return Global::GameManager()->Setting()->isNetworkServerVersion ? gameDataTable_ : setting_->GameDataTable;
}

HOTFIX_SLOT(DataManager, 0, InitGameDataTables)
void DataManager::InitGameDataTables() {
  if (slot0InitGameDataTables) return slot0InitGameDataTables.Call<void>(this);
  gameDataTable_ = CreateContainer<GameTables>();
  // Both pointers share one container, so GameDataTable() gives the new state in either mode.
  setting_->GameDataTable = gameDataTable_;
  Init(SharingStorageTable);  // no server ever sends it
  PlayerChosen();
}

void DataManager::MergeGameDataTable(const std::shared_ptr<GameTables>& delta) {
  if (!delta) return;
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) {  // then it is the whole state
    ArrangeContainer(*delta);
    setting_->GameDataTable = delta;
    return;
  }
  if (!gameDataTable_) return;  // the player has left meanwhile
  // Must be read before the merge, which can overwrite it; the comparison below would find no
  // difference otherwise.
  const std::int64_t guild = gameDataTable_->m_t_guild->guild_uid;
  AffectedTables(*gameDataTable_, *delta);
  // What is held of the guild that the player has left must not mix with the next one.
  if (GameGuildTable.table && gameDataTable_->m_t_guild->guild_uid != guild) Init(GameGuildTable);
  // Taken from the delta, since the merged state no longer shows what was new.
  const ChangedNames changed = ChangedMembers(*delta);
  NotifyBadges(changed);
  // The flag holds back this event for one merge only. Badges and the version number are updated
  // regardless.
  if (!IgnoreChangeGameDataTableEvent) NotifyToEventHandler("OnCSChangeGameDataTable", changed);
  ++GameDataTableVersion;
  IgnoreChangeGameDataTableEvent = false;
}

template <class Container>
void DataManager::Init(Held<Container>& held) {
  held.table = CreateContainer<Container>();
  // The counters differ between the containers, so each is reset only where the type has it.
  if constexpr (requires { held.table->init_increment; }) held.table->init_increment = 0;
  if constexpr (requires { held.table->last_update_increment; }) held.table->last_update_increment = 0;
  if constexpr (requires { held.table->survey_last_update_increment; }) held.table->survey_last_update_increment = 0;
  if constexpr (requires { held.table->guild_last_update_increment; }) held.table->guild_last_update_increment = 0;
}
// The body of the template is visible only here, so other files can call Init just for the
// containers instantiated below.
template void DataManager::Init(Held<Database::game::SharingStorageTables>& held);
template void DataManager::Init(Held<Database::ad::CashShopTables>& held);
template void DataManager::Init(Held<Database::game::SurveyTables>& held);
template void DataManager::Init(Held<Database::guild::Guilds>& held);

HOTFIX_SLOT(DataManager, 0, IsGameContentCount)
bool DataManager::IsGameContentCount(int checkType, int checkKey, int checkLimit) const {
  if (slot0IsGameContentCount) return slot0IsGameContentCount.Call<bool>(this, checkType, checkKey, checkLimit);
  if (!GameDataTable()) return false;
  for (const auto& row : GameDataTable()->m_t_count_check_List) {
    // The first row of the type decides. With key 7 and count 2 in it, asking for key 7 with limit
    // 2 gives false, with limit 3 true, and key 8 gives true under any limit. Without such a row
    // nothing has been counted, and the answer is true.
    if (row->type == checkType) return row->key != checkKey || row->count < checkLimit;
  }
  return true;
}
