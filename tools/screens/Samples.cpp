/*
 * Opens screens and battle scenes with made-up content. Small parts are laid out in a panel from a
 * text, while whole pages get their content from the global tables, which are filled before or
 * just after a page change is started. Pages and scenes load over many frames, so whatever has to
 * happen on them waits in a coroutine or a callback, and a function here may return before its
 * picture is complete. Clock, settings and tables are shared, which makes the order matter: first
 * the clock, then GiveParty, then what the sample changes in it.
 */
#include "tools/screens/Samples.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"

#include "app/VisitScene.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "player/ContentsManager.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Mail.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Quests.h"
#include "protocol/Stages.h"
#include "screens/battle/CutSceneWidget.h"
#include "screens/battle/PausePanel.h"
#include "screens/characters/CharacterMakingPanel.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "screens/lobby/HudWidget.h"
#include "screens/lobby/LobbyPage.h"
#include "tables/ArenaChallengeTable.h"
#include "tables/EventSystemTable.h"
#include "tables/HuntTable.h"
#include "tables/LevelTable.h"
#include "tables/MonsterAssaultTable.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"
#include "ui/controls/ItemModules.h"
#include "ui/icons/CharacterIcon.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/icons/ItemIcon.h"
#include "ui/lists/DynamicListGrid.h"
#include "ui/messages/CountSliderPopup.h"
#include "ui/rewards/RewardItemCollection.h"

namespace {

using namespace Database::game;

}  // namespace

// GoToCharacters calls this once for each hero and keeps the resulting tables, so it relies on
// InitGameDataTables giving a new set each time.
void SignInForSamples() {
  Global::DataManager()->InitGameDataTables();
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_character = std::make_shared<t_character>();
  player.m_t_character->character_id = 1;
  player.m_t_character->level = 24;
}

namespace {

// A panel in the middle of the screen, for parts that no screen of their own has.
Ref<SceneObject> MakePanel(std::string_view layout) {
  // The text asset ends with this function, so Make has to be done with the pointer when it
  // returns.
  const auto text = std::make_unique<TextAsset>("sample", std::string(layout));
  return Global::UIManager()->Screens.Make("Sample", text.get(), Global::PageManager()->RootObject());
}

// The id serves as uid too, so two stacks of the same item would share one uid.
std::shared_ptr<t_inventory> Item(int id, int count, int level = 0, std::initializer_list<int> gems = {}) {
  auto item = std::make_shared<t_inventory>();
  item->item_uid = id;
  item->item_id = id;
  item->count = count;
  item->enchant_grade = level;
  std::vector<std::shared_ptr<t_gem>> sockets;
  // Each number makes a socket, even a 0: {301001, 306001, 0, 306001} gives four sockets, the
  // third with item id 0.
  for (const int gem : gems) {
    sockets.push_back(std::make_shared<t_gem>());
    sockets.back()->equip_item_id = gem;
  }
  item->gem_sockets = sockets;
  return item;
}

void ShowRewards() {
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = 12'500, .cash = 30, .exp = 840, .stamina = 5}, {}, eRewardItemType::HuntReward);
  rewards.Additem(10201, 1, eRewardItemType::ClassReward);
  rewards.Additem(200, 3, eRewardItemType::companionMission);
  // The popup gets a shared copy, because `rewards` itself ends with this function.
  Global::UIManager()->ShowRewards("Stage cleared!", std::make_shared<RewardItemCollection>(rewards));
}

void ShowIcons() {
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  panel center middle w=1080 gap=26
    title "Items"
    "Items": row gap=22
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
    title "Companions"
    "Companions": row gap=22
      CompanionIcon
      CompanionIcon
      CompanionIcon
      CompanionIcon
      CompanionIcon)");
  const auto icons = panel->GetAllBelow<ItemIcon>();
  // Eight items for the eight ItemIcon lines above. The loop below indexes the icons without a
  // check, so a new item needs a new line in the layout.
  const std::shared_ptr<t_inventory> items[] = {Item(100, 12'500), Item(10101, 1, 12, {301001, 306001, 0, 306001}),
                                                Item(10201, 1, 3), Item(60201, 1, 7, {302001, 306001}),
                                                Item(10401, 1),    Item(10501, 1, 1),
                                                Item(200, 25),     Item(10601, 4)};
  int i = 0;
  for (const auto& item : items) icons[static_cast<std::size_t>(i++)]->SetIcon(*item);
  i = 0;
  using TBL::CharacterTable::Character;
  const auto companions = panel->GetAllBelow<CompanionIcon>();
  for (const auto& row : Character::All()) {
    // Only characters of division 2 are shown, and once the five icons are filled the remaining
    // rows are passed over. With fewer such rows, the last icons stay as the layout made them.
    if (row->Character_division != 2 || i == std::ssize(companions)) continue;
    // For i from 0 to 4 the second value runs 10, 17, 24, 31, 38, and only the last icon has its
    // flag set.
    companions[static_cast<std::size_t>(i)]->Show({row, 10 + i * 7, i, i + 1, i == 4});
    ++i;
  }
}

void ShowPopup() {
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, "New content has to be downloaded (12.4 MB). Download it now?");
}

void ShowToastOfLock() {
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  row center middle gap=30
    ButtonList: main w=260 icon=sword "Campaign"
    ButtonList: button w=260 icon=castle "Dungeons"
    ButtonList: button w=260 icon=trophy "Arena")");
  const Ref<Page> page = panel->Get<Page>();
  page->SetCustomButton(0, {});
  page->SetCustomButton(1, {});
  const auto locked = page->GetCustomButton(2)->_buttonUIModule;
  // The button is locked first and clicked after, so that the click meets the lock and its
  // message.
  locked->Lock("Opens at level 30.");
  locked->_button->Click();
}

void ShowLoading() {
  const auto field = TBL::HuntTable::FieldInfo::FindIf([](const auto& row) { return row.Area_ID == 30; });
  Global::UIManager()->OnLoadingProgress(true, true, field);
}

void ShowDawn() { Global::UIManager()->OnLoadingProgress(true, false); }

void ShowWaiting() { Global::UIManager()->OnNetworkCommunicationProgress(true, "Connecting..."); }

void ShowCount() {
  const Ref<SceneObject> panel = MakePanel("Page: page\n  CountSliderPopup");
  const auto popup = panel->GetBelow<CountSliderPopup>(Engine::Visit::All);
  // The callback does nothing, so whatever is chosen in the popup has no effect.
  popup->Set(Item(200, 25), 25, {popup, [](bool, int) {}});
  // Moved after Set, so that the popup stands at 9 of the 25 and not at the value it opens with.
  popup->_sliderUIModule->_slider->Set(9);
}

// A room as its host sees it, and a stack of items.
void ShowMembers() {
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  row center middle gap=30
    panel
      title "Party"
      CharacterIcon
      CharacterIcon
      CharacterIcon
      CharacterIcon
    StackItemInfoUIModule middle)");
  // The player's own uid becomes the host's as well, which makes this player the host. The members
  // then have the uids 1, 2 and 3.
  const std::int64_t host = Global::DataManager()->GameDataTable()->uid = 1;
  const char* const names[] = {"Marisol", "Wren", "Aldous the Patient"};
  int i = 0;
  for (const auto& icon : panel->GetAllBelow<CharacterIcon>()) {
    GameSlice::DisplayGameTables member;
    // There are four icons but three names: the fourth turn leaves the name empty and passes a
    // null pointer below, for a place that nobody has taken.
    if (i < std::ssize(names)) member.name = names[i];
    member.uid = host + i;
    member.is_ready = i == 1;
    member.m_t_character = std::make_shared<t_character>();
    member.m_t_character->character_id = i + 1;
    // Levels fall by three from member to member: 24, 21, 18.
    member.m_t_character->level = static_cast<std::int16_t>(24 - 3 * i);
    // `member` lives for one turn of the loop only, so the icon must not keep the pointer.
    icon->SetIconByGuildUserInfo(i, host, i < std::ssize(names) ? &member : nullptr, {});
    // The loop's counter is raised here, after the comparison, so the second icon is the selected
    // one. Anything that needs this turn's `i` has to come before.
    icon->SetSelectedObjectActive(i++ == 1);
  }
  panel->GetBelow<StackItemInfoUIModule>()->SetInfo(Item(72001, 25).get());
}

// The three fields bear the names that kSampleRow gives to the parts of a row, and Parts lists
// them for the component system.
class SampleRow : public DynamicListElement {
 public:
  Ref<ItemIcon> icon;
  Ref<Text> name, count;
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(SampleRow, icon), MEMBER(SampleRow, name), MEMBER(SampleRow, count)};
    return {fields, {}};
  }
};

// Of a thousand rows, on the way down.
void ShowList() {
  // The row type is registered and named before MakePanel runs, as the layout there mentions
  // SampleRow.
  RegisterComponent<SampleRow, DynamicListElement>();
  componentTypeOf<SampleRow>.name = "SampleRow";
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  panel center middle w=760 h=560
    title "Inventory"
    "List": DynamicListGrid tall
      SampleRow)");
  const auto list = panel->FindBelow("List")->Get<DynamicListGrid>();
  const auto items = TBL::ItemTable::Item::All();
  // The list calls this whenever it needs a row, long after ShowList has returned, so `items` is
  // captured by value.
  list->fill = {list, [items](const Ref<DynamicListElement>& element, int index) {
                  const auto row = CastTo<SampleRow>(element);
                  // The rows start over when the items run out: with 300 items, index 437 would
                  // show item 137. The table must have at least one item, or the remainder would
                  // divide by zero.
                  const auto& item = items[static_cast<std::size_t>(index) % items.size()];
                  row->icon->SetIconByTable(item.get());
                  SetText(row->name, item->Name);
                  SetText(row->count, fmt::format("Nr. {}", index + 1));
                }};
  list->SetContents(1000);
  // Index 437 is the row that reads "Nr. 438". The extra 30 stops the list a little past that
  // row's beginning, so it is seen between two rows.
  list->ScrollTo(list->PlaceOf(437) + 30);
}

// ---- Places

// What a character begins with.
void GiveItems() {
  // Needs m_t_character with an id that the character table knows, since the row found for it is
  // used without a check.
  auto& player = *Global::DataManager()->GameDataTable();
  std::vector<std::shared_ptr<t_inventory>> items;
  const auto row = TBL::CharacterTable::Character::Find(player.m_t_character->character_id);
  for (const int id : row->Initialize_ItemID) {
    // Entries of 0 or less stand for no item and are left out.
    if (id > 0) items.push_back(Item(id, 1));
  }
  const auto preset = std::make_shared<t_equip_preset>();
  // The bag and the preset point to the same items, so a change to one of them shows in both.
  preset->item_list = items;
  player.m_t_inventory_List = items;
  player.m_t_equip_preset_List = std::vector{preset};
}

}  // namespace

// Gives the current tables a name, a hero, money, stamina and three companions. The tables for the
// player, the stamina, the limits and the hunt group have to exist already, as they are filled in
// and not created.
void GiveParty(int character) {
  auto& player = *Global::DataManager()->GameDataTable();
  player.nick_name = "Marisol";
  player.m_t_character->character_id = character;
  player.m_t_character->exp = 9'500;
  // Reads the character id, so it comes after the line that sets it.
  GiveItems();
  player.m_t_player->gold = 4'806'250;
  player.m_t_player->cash = 1'280;
  player.m_t_stamina->point = 48;
  player.m_t_limit->stamina_max = 60;
  // Stamina last changed 99 seconds before the network clock's time. Whoever wants another clock
  // sets it before calling GiveParty, as GoToLobby and OpenInLobby do.
  player.m_t_stamina->change_tick = (Global::NetworkManager()->Now() - TimeSpan::Seconds(99)).Ticks();
  std::vector<std::shared_ptr<t_companion>> companions;
  for (const int id : {101, 102, 104}) {
    companions.push_back(std::make_shared<t_companion>());
    companions.back()->character_id = id;
    companions.back()->level = 12;
    const auto level =
        TBL::LevelTable::Character::FindIf([id](const auto& row) { return row.character_id == id && row.Level == 12; });
    // The companion gets the least experience that level 12 asks for, so that level and experience
    // agree. Without a row in the table the experience stays as it was.
    if (level) companions.back()->exp = level->MinExp;
  }
  player.m_t_companion_List = companions;
  // The same three ids as in the loop above, so the group names only companions that the player
  // has.
  player.m_t_companion_hunt_group->selected_character_ids = std::vector{101, 102, 104};
  Global::DataManager()->Init(Global::DataManager()->GameSurveyTable);  // else the server is asked for surveys
}

namespace {

// Day and night differ only in the hour given here, 1:20 against 4:20. The clock is set before the
// page change, so the lobby finds it in place.
void GoToLobby(int hour) {
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, hour, 20).Ticks());
  GiveParty(2);
  Global::PageManager()->Transition("LobbyPage");
}
void ShowLobbyByDay() { GoToLobby(1); }
void ShowLobbyByNight() { GoToLobby(4); }

// With its panels open, and marks on its buttons.
void ShowLobbyMenus() {
  GoToLobby(1);
  const auto mail = std::make_shared<t_mail_box>();
  mail->uid = 1;
  // The mail is in the tables before Notify is called, so the marks can take it into account.
  Global::DataManager()->GameDataTable()->m_t_mail_box_List = std::vector{mail};
  Global::NotificationManager()->Notify({});
  Global::StartCoroutine([]() -> Task {
    // Transition only starts the change. Until it is over, CurrentPage may not be the lobby, and
    // the cast below would go wrong.
    co_await Until([] { return !Global::PageManager()->IsChangingPage(); });
    CastTo<LobbyPage>(Global::PageManager()->CurrentPage())->_eventButtonUIModule->OnClick();
    Global::PageManager()->GetWidget<HudWidget>("Widgets/HudWidget")->SetPageShortCutState(true);
  }());
}

// The player has touched the hero.
void ShowCheer() {
  GoToLobby(4);
  Global::StartCoroutine([]() -> Task {
    co_await Until([] { return !Global::PageManager()->IsChangingPage(); });
    // A fixed wait, on top of the page change, before the hero is touched.
    co_await Seconds(1.7);
    // The click needs a place on the screen, so a point 0.9 above the hero's stand is projected
    // through the main camera. This way it still meets the hero when the camera or the window's
    // size changes.
    const Vector3 hero = Camera::Main()->WorldToScreenPoint(FindObject("Stand0")->Position() + Vector3{0, 0.9f, 0});
    PointerEvent click;
    click.kind = PointerKind::Click;
    click.pressPosition = {hero.x, hero.y};
    CastTo<LobbyPage>(Global::PageManager()->CurrentPage())->OnPointer(click);
  }());
}

// The account's characters come from the settings, as without a game server.
void GoToCharacters(int chosen) {
  DataManager& data = *Global::DataManager();
  Global::GameManager()->Setting()->isNetworkServerVersion = false;
  // Two heroes: Marisol, with id 2 and level 18, and Wren, with id 4 and level 7.
  for (const int id : {2, 4}) {
    SignInForSamples();
    auto& player = *data.GameDataTable();
    player.nick_name = id == 2 ? "Marisol" : "Wren";
    player.m_t_character->character_id = id;
    player.m_t_character->level = id == 2 ? 18 : 7;
    const auto level = TBL::LevelTable::Character::FindIf(
        [&](const auto& row) { return row.character_id == id && row.Level == player.m_t_character->level; });
    // Two thirds of the way through the level: from 900 to 1,200 this gives 900 + 300 * 2 / 3 =
    // 1,100. The multiplication comes first, as 2 / 3 alone is 0 in whole numbers.
    if (level) player.m_t_character->exp = level->MinExp + (level->MaxExp - level->MinExp) * 2 / 3;
    GiveItems();
    // The tables just filled are kept for the selection screen, before the next turn begins with
    // SignInForSamples again.
    data.Setting()->LocalGameDataTables.push_back(data.GameDataTable());
  }
  Global::PageManager()->LoadCharacterSelectScene();
  // `chosen` is a parameter and not a capture. The lambda is gone after this statement, but a
  // coroutine keeps its parameters until it ends.
  Global::StartCoroutine([](int chosen) -> Task {
    co_await Until([] { return FindObjectByTag("CharacterSelectPage") != nullptr; });
    const auto page = FindObjectByTag("CharacterSelectPage")->Get<CharacterSelectPage1>();
    // The page may still be busy with the character it shows first, so the click waits for that.
    co_await Until([page] { return !page->IsChangeCharacterProcessing; });
    // Slots count from 1, so 2 presses the button at index 1.
    page->CharacterSelectButtons[static_cast<std::size_t>(chosen - 1)]->OnClick();
  }(chosen));
}
void ShowCharacters() { GoToCharacters(2); }
void ShowEmptySlot() { GoToCharacters(3); }

// The panel in which a new hero is made, with that tab.
void GoToMaking(int tab) {
  // Chooses the empty slot first. That runs in a coroutine of its own, beside the one started
  // here, which is why the latter has to watch the page for its progress.
  GoToCharacters(3);
  Global::StartCoroutine([](int tab) -> Task {
    co_await Seconds(0.5);
    const auto page = FindObjectByTag("CharacterSelectPage")->Get<CharacterSelectPage1>();
    // The panel for a slot without a hero becomes active once the other coroutine's click has
    // worked. Only then does the create button belong to the empty slot.
    co_await Until([page] { return page->_noneMakedPanel->IsActiveInScene() && !page->IsChangeCharacterProcessing; });
    page->CreateButton->OnClick();
    // Creating sets off another change of character, and the tab is chosen when that is over.
    co_await Until([page] { return !page->IsChangeCharacterProcessing; });
    page->_characterMakingPanel->Get<CharacterMakingPanel>()->SetTabInfo(tab);
  }(tab));
}
void ShowMaking() { GoToMaking(0); }
void ShowLooks() { GoToMaking(1); }

// Opens a widget over the lobby, for a player with potions in the bag and one kind of them set for
// use. ShowCalendar and ShowLevelRewards fill their tables after this call and rely on the widget
// opening later.
void OpenInLobby(const char* widget, const Value& data = {}) {
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, 1, 20).Ticks());
  GiveParty(2);
  auto& player = *Global::DataManager()->GameDataTable();
  std::vector items(player.m_t_inventory_List.begin(), player.m_t_inventory_List.end());
  // Added after GiveParty, which replaces the whole inventory.
  for (const int potion : {72001, 72002}) items.push_back(Item(potion, 12));
  player.m_t_inventory_List = items;
  player.m_t_character->item_use = std::vector{std::make_shared<t_item_use>()};
  player.m_t_character->item_use[0]->item_id = 72001;
  // The callback copies `data` but only the pointer `widget`, so the name has to outlive the page
  // change, as a string literal does.
  Global::PageManager()->Transition("LobbyPage", true,
                                    {Global::PageManager(), [=] { Global::PageManager()->AddWidget(widget, data); }});
}
// On the third day.
void ShowCalendar() {
  OpenInLobby("Widgets/LoginEventWidget", TBL::EventSystemTable::EventScheduler::Find(1100));
  const auto days = std::make_shared<t_event_system_login_reward>();
  days->event_group_id = 10020;
  // Two rewards are already taken, which leaves the third as the next.
  days->reward_count = 2;
  Global::DataManager()->GameDataTable()->m_t_event_system_login_reward_List = std::vector{days};
  Global::ContentsManager()->Event_id_list = std::vector{3};
}
void ShowLevelRewards() {
  OpenInLobby("Widgets/LevelUpEventWidget");
  const auto taken = std::make_shared<t_event_system_level_up_reward>();
  taken->index = 1;
  Global::DataManager()->GameDataTable()->m_t_event_system_level_up_reward_List = std::vector{taken};
}
void ShowLevelUp() { OpenInLobby("Widgets/LevelUpWidget"); }
void ShowOptions() { OpenInLobby("Widgets/AccountOptionWidget"); }
void ShowPotions() { OpenInLobby("Widgets/InGameItemSettingWidget"); }
void ShowWhoIsHere() { OpenInLobby("Widgets/CharaterInfoWindow"); }

void OpenModel() {
  CharacterRequest request;
  request.id = 2;
  request.level = 5;
  // The model arrives in this callback, so the widget that shows it is opened here and not after
  // StartCoroutine, which may return earlier.
  const CharacterManager::Give show{Global::CharacterManager(), [](const Ref<Character>& character) {
                                      SetActive(character, true);
                                      Global::PageManager()->AddWidget("Widgets/DetailViewerWidget", character->Host());
                                    }};
  Global::StartCoroutine(Global::CharacterManager()->GetCharacterObject(request, show));
}
void ShowModel() {
  GiveParty(2);
  Global::PageManager()->Transition("LobbyPage", true, {Global::PageManager(), OpenModel});
}

// ---- Over a battlefield

// With the player's party, which has fought.
void OpenInBattle(const char* widget, Value data, Callback<> prepared = {}) {
  // Visits the battlefield, adds three companions to the hero, and then opens the widget.
  // Everything after GiveParty happens in a coroutine, so settings for the battle have to be made
  // before this call or in `prepared`.
  GiveParty(2);
  // Takes its values as parameters and captures nothing, since `open` ends long before the
  // coroutine does.
  const auto open = [](const char* widget, Value data, Callback<> prepared) -> Task {
    co_await VisitScene("Battle_FishMarket");
    IngameManager& battle = *Level::IngameManager();
    float damage = 4'812;
    battle.PlayerCharacter->tally.GivenDamageSum = damage;
    for (const int id : {101, 102, 104}) {
      const auto take = [&battle](const Ref<Character>& companion) { battle.AllyCompanions.push_back(companion); };
      CharacterRequest request;
      request.id = id;
      request.level = 12;
      co_await Global::CharacterManager()->GetCharacterObject(request, {battle.Setting(), take});
      // `take` has just added this companion at the back. Each one did 0.57 times the damage of
      // the one before: after the hero's 4,812 come about 2,743, 1,563 and 891.
      battle.AllyCompanions.back()->tally.GivenDamageSum = damage *= 0.57f;
    }
    battle.UpdateAllCharacters();
    battle.SetShowIngameUIs(false);
    // Runs when the party is complete and the battle's own displays are hidden, but before the
    // widget opens, so it can still change what the widget will find.
    prepared();
    if (widget) Global::PageManager()->AddWidget(widget, data);
  };
  Global::StartCoroutine(open(widget, std::move(data), std::move(prepared)));
}

// Besides making the result, this writes the stage and its game type into the current settings. As
// an argument of OpenInBattle it is evaluated first, so both are set before the scene is visited.
std::shared_ptr<BattleResultData> Ended(IngameBattleType type, bool isWin) {
  const auto result = std::make_shared<BattleResultData>();
  result->BattleType = type;
  result->GameResult = isWin ? GameSlice::eGameResult::GameResult_Win : GameSlice::eGameResult::GameResult_Lose;
  result->BattleElapsedTime = 83.4f;
  result->Tbl_MonsterHunt = TBL::HuntTable::MonsterHunt::Find(10101);
  CurrentIngameSetting().MonsterHuntItem = result->Tbl_MonsterHunt;
  CurrentIngameSetting().MonterHuntGameType = TBL::HuntTable::GameType::Find(result->Tbl_MonsterHunt->GameType_ID);
  return result;
}
constexpr const char* kResult = "Widgets/IngameSingleResultWidget";
void ShowWin() { OpenInBattle(kResult, Ended(IngameBattleType::SingleNormal, true)); }
void ShowLoss() { OpenInBattle(kResult, Ended(IngameBattleType::SingleNormal, false)); }
void ShowDungeonWin() { OpenInBattle(kResult, Ended(IngameBattleType::DailyDungeon, true)); }

void ShowRoundWon() {
  // Takes the first challenge of the table, whichever it is, so the table must not be empty.
  CurrentIngameSetting().tbl_ArenaChallenge = TBL::ArenaChallengeTable::ArenaChallenge::All().front();
  CurrentIngameSetting().ArenaChallengeRound = 1;
  OpenInBattle("Widgets/IngameMonsterChallengeResultWidget", Ended(IngameBattleType::ArenaChellange_1st, true));
}

void ShowRaidWon() {
  const auto result = Ended(IngameBattleType::LowRaid, true);
  const char* const names[] = {"Marisol", "Wren", "Aldous the Patient", "Ott"};
  for (int i = 0; i < 4; ++i) {
    // Both references are to objects held by shared pointers, so they stay valid when the lists
    // grow.
    auto& player = *result->MatchedPalyers.Items().emplace_back(std::make_shared<GameSlice::DisplayGameTables>());
    auto& tally =
        *result->raid_battle_result_list.Items().emplace_back(std::make_shared<GameSlice::RaidBattleResultInfo>());
    // Player and tally get the same uid, so that a row of one list can be matched with its row in
    // the other.
    player.uid = tally.uid = i + 1;
    player.name = names[i];
    player.m_t_character = std::make_shared<t_character>();
    player.m_t_character->character_id = i + 1;
    tally.is_mvp = i == 1;
    // Damage is 4,000, 8,000, 20,000 and 40,000. The best player is marked separately: Wren has
    // the mark, although Ott did the most damage and healing.
    tally.attack_damage = 4'000.f * static_cast<float>(i * i + 1);
    tally.heal = i == 3 ? 9'000 : 600;
    tally.receive_damage = i == 0 ? 7'000 : 1'500;
  }
  OpenInBattle("Widgets/LowRaidInGameResultWidget", result);
}

void ShowRevival() {
  // Set before OpenInBattle, so the battle already starts as a raid of several players.
  CurrentIngameSetting().IsMultiPlayerGame = true;
  CurrentIngameSetting().IngameBattleType = IngameBattleType::LowRaid;
  OpenInBattle("Widgets/ResurrectionWidget", {});
  Global::DataManager()->GameDataTable()->m_t_monster_den = std::make_shared<t_monster_den>();
}

void ShowCutscene() {
  // The battle's manager is at hand only after the scene has been visited, so the count is set in
  // the callback and not here.
  const auto play = [] { Level::IngameManager()->PlayingCutsceneCount = 1; };
  OpenInBattle("Widgets/CutSceneWidget", CutsceneUIData{1007, 12}, {Global::PageManager(), play});
}

void ShowPause() {
  const auto pause = [] {
    // OpenInBattle has just hidden the battle's displays, and the pause is shown with them.
    Level::IngameManager()->SetShowIngameUIs(true);
    MakePanel("Page: stack\n  PausePanel fill")->GetBelow<PausePanel>()->OnPauseMenu();
  };
  OpenInBattle(nullptr, {}, {Global::PageManager(), pause});
}
void ShowGiveUp() {
  // The same pause panel, but in a game of several players. The flag has to be set before the
  // panel opens.
  CurrentIngameSetting().IsMultiPlayerGame = true;
  ShowPause();
}

// The third value is hasPlace, which is false where it is left out. The names are how a sample is
// told from the others, so they should stay distinct.
constexpr Sample samples[] = {{"battle-won", ShowWin, true},
                              {"battle-lost", ShowLoss, true},
                              {"dungeon-won", ShowDungeonWin, true},
                              {"round-won", ShowRoundWon, true},
                              {"raid-won", ShowRaidWon, true},
                              {"revival", ShowRevival, true},
                              {"cutscene", ShowCutscene, true},
                              {"pause", ShowPause, true},
                              {"give-up", ShowGiveUp, true},
                              {"rewards", ShowRewards},
                              {"icons", ShowIcons},
                              {"popup", ShowPopup},
                              {"lock", ShowToastOfLock},
                              {"loading", ShowLoading, true},
                              {"waiting", ShowWaiting},
                              {"dawn", ShowDawn},
                              {"count", ShowCount},
                              {"members", ShowMembers},
                              {"list", ShowList},
                              {"lobby-day", ShowLobbyByDay, true},
                              {"lobby-night", ShowLobbyByNight, true},
                              {"lobby-menus", ShowLobbyMenus, true},

                              {"cheer", ShowCheer, true},
                              {"characters", ShowCharacters, true},
                              {"empty-slot", ShowEmptySlot, true},
                              {"model", ShowModel, true},
                              {"making", ShowMaking, true},
                              {"looks", ShowLooks, true},
                              {"calendar", ShowCalendar, true},
                              {"level-rewards", ShowLevelRewards, true},
                              {"level-up", ShowLevelUp, true},
                              {"options", ShowOptions, true},
                              {"who", ShowWhoIsHere, true},
                              {"potions", ShowPotions, true},
                              {"fight-sword", ShowSwordFight, true},
                              {"fight-bow", ShowBowFight, true},
                              {"cut-in", ShowCutIn, true}};

}  // namespace

std::vector<Sample> Samples() {
  std::vector<Sample> all(std::begin(samples), std::end(samples));
  for (const auto& more : {LoginSamples(), CampaignSamples(), DungeonSamples(), TutorialSamples()}) {
    all.insert(all.end(), more.begin(), more.end());
  }
  return all;
}
