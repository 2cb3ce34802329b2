/*
 * Holds the fixed list of all screens and answers questions about it. FindScreenPath searches the
 * list, and the other checks build on it: IsScreenBuilt asks whether the class of the row found is
 * registered, and CheckScreenData compares the type of a value with the one that the row names.
 * Both write to the page log when the answer is no. The list is constant, so pointers to its rows
 * stay valid as long as the program runs.
 */
#include "ui/ScreenPaths.h"

#include "base/TypeName.h"
#include "core/Global.h"
#include "core/LogManager.h"

#include <algorithm>
#include <memory>
#include <string>

namespace Database::game {
// The types from here on are only declared, since the list needs their names and not their
// members; so it doesn't have to include the headers of so many tables and screens. Each must
// stand in the namespace of its definition: declared elsewhere it would be another type with
// another name, and CheckScreenData would report data that is right.
struct GameTables;
struct t_inventory;
struct t_mail_box;
struct t_quest;
}  // namespace Database::game
namespace GameSlice {
struct CompanionBattleResultInfo;
struct RedisCharacter;
}  // namespace GameSlice
namespace TBL {
namespace CharacterTable {
struct Character;
}
namespace EventSystemTable {
struct EventScheduler;
}
namespace HuntTable {
struct FieldInfo;
}
namespace MonsterTable {
struct Monster;
}
namespace TutorialInfoTable {
struct TutorialStep;
}
}  // namespace TBL
// An enum declared ahead needs its underlying type, which must be the same as in its definition.
enum class ArenaShortcut : std::int32_t;
struct BattleResultData;
struct NotificationEntity;
namespace GeneralClassForUI {
struct DualMatchForUI;
struct MonsterChallengeForUI;
}  // namespace GeneralClassForUI

namespace {

// Records and rows travel in the pointer that holds them, what a screen declares for itself as it is.
template <class T>
constexpr std::string_view record = TypeName<std::shared_ptr<T>>();
// The const belongs to the type's name, so a pointer to a row and a pointer to a record of the
// same struct count as different data.
template <class T>
constexpr std::string_view row = TypeName<std::shared_ptr<const T>>();
// Names made by TypeName follow the type when it is renamed. Those written as plain text in the
// list, such as "CampaignData", don't, and have to be changed by hand; a wrong one shows only as a
// line in the log.
constexpr std::string_view number = TypeName<int>(), text = TypeName<std::string>();
constexpr std::string_view player = record<Database::game::GameTables>, battle = record<BattleResultData>;
constexpr std::string_view duel = TypeName<GeneralClassForUI::DualMatchForUI>(),
                           challenge = TypeName<GeneralClassForUI::MonsterChallengeForUI>();

// Traits are bits and are joined with |. The lobby has 4 | 8 | 16 = 28: top bar, chat and events.
constexpr unsigned kMenu = kTopBar | kChat;
constexpr int kBarOrder = 2;  // like the page's first bar, which in a battle is the chat: beneath all windows
// A higher number lies on top. A toast at 1200 can thus be read over the loading overlay at 1000,
// a message at 1300 covers both, and the waiting overlay at 1400 covers the message. A new fixed
// place has to fit into this order.
constexpr int kTutorialOrder = 900, kLoadingOrder = 1000, kTouchBlockOrder = 1100, kNoticeOrder = 1200,
              kMessageOrder = 1300, kWaitingOrder = 1400;

using enum ScreenKind;

// The values of a row stand in the order of ScreenPath's fields, so a row that sets an order must
// write out its traits and class name as well, even where these are the defaults. The class name
// is otherwise the last part of the path: "Widgets/QuestWidget" needs a registered QuestWidget.
// Three rows name another class: PatchPage, TouchBlockWidget and CashShopWidget. Paths must be
// unique, as a search stops at the first match. A screen may be listed before its class exists; it
// is then refused until the class is registered.
constexpr ScreenPath paths[] = {
    {"LobbyPage", Page, "", kMenu | kTellsOfEvents},
    {"CampaignPage", Page, "CampaignData", kMenu | kTellsOfEvents},
    {"CampaignResultSettlePage", Page, battle, kTellsOfEvents},
    {"DungeonPage", Page, "DungeonData", kMenu},
    {"ElementResultPage", Page, battle},
    {"MineAttackResultPage", Page, battle},
    {"IngameBattlePage", Page, row<TBL::HuntTable::FieldInfo>, kChat},
    {"IngameTesterPage", Page, ""},
    {"CharacterManagementPage", Page, "CharacterManagementDataType", kMenu},
    {"InventoryPage", Page, "", kMenu},
    {"SmithyPage", Page, "", kMenu},
    {"CompanionManagementPage1", Page, "", kMenu | kTellsOfEvents},
    {"QuestPage", Page, "", kMenu},
    {"ContentsMissionPage", Page, "", kMenu},
    {"AchievementPage", Page, "", kMenu},
    {"StorePage", Page, number, kMenu},
    {"RandomShopPage", Page, "", kMenu},
    {"HiddenShopPage", Page, "", kMenu},
    {"ArenaPage", Page, TypeName<ArenaShortcut>(), kMenu},
    {"DualMatchMatchingPage", Page, duel},
    {"DualMatchResultSettlePage", Page, battle},
    {"MonsterChallengeMatchingPage", Page, challenge},
    {"LowRaidRoomSettingPage", Page, "LowRaidRoomSettingData", kMenu},
    {"LowRaidResultPage", Page, battle},
    {"CompanionMatchResultPage", Page, battle},
    {"CharacterCreatePage", Page, row<TBL::CharacterTable::Character>},
    {"TestPage", Page, ""},
    {"PatchPage", Page, "", 0, "Page"},

    {"Widgets/LoadingWidget", Overlay, "LoadingData", 0, "LoadingWidget", kLoadingOrder},
    {"Widgets/TouchBlockWidget", Overlay, number, 0, "Widget", kTouchBlockOrder},
    {"Widgets/NetworkcommunicationWidget", Overlay, "", 0, "NetworkcommunicationWidget", kWaitingOrder},
    {"Widgets/PopupWidget", Message, "PopupData", kStatic, "PopupWidget", kMessageOrder},
    {"Widgets/SellPopupWidget", Message, "PopupData", 0, "SellPopupWidget", kMessageOrder},
    {"Widgets/ToastMessageWidget", Notice, text, kStatic, "ToastMessageWidget", kNoticeOrder},
    {"Widgets/RewardCompleteWidget", Window, TypeName<NotificationEntity>()},
    {"Widgets/DetailViewerWidget", Full, TypeName<Ref<SceneObject>>(), kVolatile},
    {"Widgets/HudWidget", Bar, "", kStatic},
    {"Widgets/CharaterInfoWindow", Window, ""},
    {"Widgets/AccountOptionWidget", Window, ""},
    {"Widgets/IngameSingleResultWidget", Battle, battle, kVolatile},
    {"Widgets/IngameMonsterChallengeResultWidget", Battle, battle, kVolatile},
    {"Widgets/LowRaidInGameResultWidget", Battle, battle, kVolatile},
    {"Widgets/ResurrectionWidget", Battle, ""},
    {"Widgets/DualMatchStartCountWidget", Battle, "", kVolatile},
    {"Widgets/CutSceneWidget", Battle, "CutsceneUIData"},
    {"Widgets/CompanionSkillCutSceneWidget", Battle, row<TBL::CharacterTable::Character>},
    {"Widgets/IngameIntroTutorialWidget", Battle, "", kVolatile},
    {"Widgets/IngameTutorialWidget", Battle, ""},
    {"Widgets/InGameItemSettingWidget", Window, ""},
    {"Widgets/CampaignRankWidget", Part, "CampaignRankInfos"},
    {"Widgets/CampaignRankRewardWidget", Window, ""},
    {"Widgets/CampaignStageRewardWindowWidget", Window, "CampaignStageRewardInfoClass"},
    {"Widgets/FastClearResultWidget", Window, battle},
    {"Widgets/MonsterInfoWindowWidget", Window, row<TBL::MonsterTable::Monster>},
    {"Widgets/CampaignPartySettingWidget", Window, "", kVolatile},
    {"Widgets/ExpeditionPartySettingWidget", Window, "", kVolatile},
    {"Widgets/HPUsePartySettingWidget", Window, "", kVolatile},
    {"Widgets/CharacterStatInfoWidget", Part, number},
    {"Widgets/CharacterEquipmentInfoWidget", Part, player},
    {"Widgets/CharacterEquipmentAttribGemWidget", Part, player},
    {"Widgets/SkillManagementWidget", Part, player},
    {"Widgets/CharacterEquipmentManagementWidget", Window, number},
    {"Widgets/EquipmentChangeWidget", Window, ""},
    {"Widgets/EquippedItemAttribGemWidget", Window, number},
    {"Widgets/ItemReinforcementWidget", Full, "ItemReinforcementTargetInfo"},
    {"Widgets/ItemToolTipWidget", Window, ""},
    {"Widgets/InvenIndividualSalesWidget", Window, record<Database::game::t_inventory>},
    {"Widgets/AcquisitionPathWidget", Window, "AcquisitionPathData"},
    {"Widgets/ItemGetCompleteWidget", Window, "TrackingItemData"},
    {"Widgets/SmithyManufactureWidget", Full, "SmithyManufactureData"},
    {"Widgets/SmithyExtractWidget", Full, "SmithyExtractData"},
    {"Widgets/CompanionStatInfoWidget", Part, number},
    {"Widgets/CompanionLevelPotionWidget", Part, number},
    {"Widgets/CompanionEquipmentWidget", Part, number},
    {"Widgets/CompanionSkillManagementWidget", Part, number},
    {"Widgets/CompanionJewelSettingWidget", Window, number},
    {"Widgets/ComposeCompanionItemWidget", Window, "ComposeCompanionItemData"},
    {"Widgets/CompanionSummonEventWidget", Full, "", kVolatile},
    {"Widgets/QuestWidget", Window, record<Database::game::t_quest>},
    {"Widgets/QuestDetailInfoWidget", Window, ""},
    {"Widgets/TutorialWidget", Bar, row<TBL::TutorialInfoTable::TutorialStep>, 0, "TutorialWidget", kTutorialOrder},
    {"Widgets/CashShopWidget", Window, number, 0, "CashShopWindowWidget"},
    {"Widgets/WealthStoreWidget", Window, number},
    {"Widgets/CashPopupWidget", Window, "CashPopupData"},
    {"Widgets/EventShopWindowWidget", Window, ""},
    {"Widgets/EventNotificationWidget", Window, "EventNotificationData"},
    {"Widgets/LevelUpEventWidget", Window, ""},
    {"Widgets/LevelUpWidget", Window, ""},
    {"Widgets/LoginEventWidget", Window, row<TBL::EventSystemTable::EventScheduler>},
    {"Widgets/HiddenShopNoticeWidget", Bar, "", 0, "HiddenShopNoticeWidget", kBarOrder},
    {"Widgets/ChatWidget", Bar, "", kStatic},
    {"Widgets/ChatAlarmWidget", Notice, "", 0, "ChatAlarmWidget", kBarOrder},
    {"Widgets/SystemNotifyMessageWidget", Notice, "", 0, "SystemNotifyMessageWidget", kNoticeOrder},
    {"Widgets/FriendsWindowWidget", Window, ""},
    {"Widgets/FriendsInviteWidget", Window, ""},
    {"Widgets/MailWindowWidget", Window, ""},
    {"Widgets/MailContentsWidget", Window, record<Database::game::t_mail_box>},
    {"Widgets/NoticePopupWidget", Window, text},
    {"Widgets/UserInfoWidget", Full, record<GameSlice::RedisCharacter>, kVolatile},
    {"Widgets/DualMatchLeagueWidget", Full, ""},
    {"Widgets/MonsterChallengeReadyWidget", Full, challenge},
    {"Widgets/CompanionMatchRoomWidget", Full, record<GameSlice::CompanionBattleResultInfo>},
    {"Widgets/CompanionMatchPartySettingWidget", Window, "", kVolatile},
    {"Widgets/CompanionMatchRecordWidget", Window, ""},
    {"Widgets/CompanionMatchRewardListWidget", Window, ""},
};

// Without a log manager the line is dropped, so the checks can be used before there is one.
void AddLog(const std::string& line) {
  if (Global::LogManager()) Global::LogManager()->AddLog(LOG_TYPE::PAGE, line);
}

}  // namespace

std::span<const ScreenPath> AllScreenPaths() { return paths; }

// The path has to match in full, case included: "Widgets/QuestWidget" is found, "QuestWidget"
// alone is not.
const ScreenPath* FindScreenPath(std::string_view path) {
  const auto* const found = std::ranges::find(paths, path, &ScreenPath::path);
  return found == std::end(paths) ? nullptr : found;
}

// Asks the registry at each call, because the list is fixed at compile time and can't know which
// classes are registered.
bool ScreenPath::IsBuilt() const { return FindComponentType(className) != nullptr; }

bool IsScreenBuilt(std::string_view path) {
  const ScreenPath* const screen = FindScreenPath(path);
  if (screen && screen->IsBuilt()) return true;
  // The ending tells two causes apart: with "yet" the path is listed but its class isn't
  // registered, without it the path isn't in the list at all.
  AddLog(fmt::format("There is no screen \"{}\"{}.", path, screen ? " yet" : ""));
  return false;
}

// Only reports: it returns nothing, so a caller can't learn from it that the type was wrong.
void CheckScreenData(std::string_view path, const Value& data) {
  const ScreenPath* const screen = FindScreenPath(path);
  // Silent where there is nothing to compare: an unlisted path, a screen that names no type, or no
  // data given. The names must be equal, and no conversion counts: a std::int64_t given to a
  // screen that reads an int is logged.
  if (!screen || screen->data.empty() || data.IsEmpty() || data.TypeName() == screen->data) return;
  AddLog(fmt::format("\"{}\" reads a {}, and was given a {}.", path, screen->data, data.TypeName()));
}
