/*
 * Takes the player from the end of one character's session to the start of the next. Enabling the
 * page signs out a character that is still in, clears its tables and gets the account's entries
 * from the server or, without one, from the settings. The entries fill the slots, and one slot is
 * then clicked from code, so the first display takes the same path as a player's click. A filled
 * slot puts its entry into the shared DataManager tables, which entering the game relies on; an
 * empty one offers creation. IsChangeCharacterProcessing holds off other choices until the model's
 * coroutine ends or fails.
 */
#include "screens/characters/CharacterSelectPage1.h"

#include "battle/character/Character.h"
#include "battle/level/IngameSetting.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/LogManager.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "network/requests/GuildRequests.h"
#include "platform/Log.h"
#include "player/ContentsManager.h"
#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "protocol/Guild.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Social.h"
#include "screens/characters/CharacterMaking.h"
#include "screens/characters/LastCharacter.h"
#include "screens/quests/TutorialManager.h"
#include "tables/Messages.h"
#include "ui/CoroutineExtension.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <set>

using Code = GameSlice::eErrorCode;
using GameSlice::DisplayGameServerInfo;
using System::Linq::MessageExtentions;

namespace {

// The account's character of that kind, or null.
std::shared_ptr<DisplayGameServerInfo> FindCharacter(int characterid) {
  // Entries without a character record are passed over. The null result is what makes a slot count
  // as empty further on.
  const auto& all = Global::DataManager()->DisplayGameServerInfos;
  const auto found = std::ranges::find_if(all, [characterid](const auto& entry) {
    return entry->m_t_character && entry->m_t_character->character_id == characterid;
  });
  return found == all.end() ? nullptr : *found;
}

// Without a game server: those of the settings.
void TakeLocalCharacters() {
  DataManager& data = *Global::DataManager();
  data.DisplayGameServerInfos.clear();
  for (const auto& player : data.Setting()->LocalGameDataTables) {
    const auto entry = std::make_shared<DisplayGameServerInfo>();
    entry->uid = player->uid;
    entry->nick_name = player->nick_name;
    // Counts the tutorial as played, or OnOutGameScene would take a local character for a new one.
    entry->tutorial_play = true;
    entry->m_t_character = player->m_t_character;
    entry->m_t_equip_List = player->m_t_equip_preset_List;
    data.DisplayGameServerInfos.push_back(entry);
  }
}
void ChooseLocalCharacter(int characterid) {
  DataManager& data = *Global::DataManager();
  const auto& all = data.Setting()->LocalGameDataTables;
  const auto found = std::ranges::find_if(all, [characterid](const auto& player) {
    return player->m_t_character && player->m_t_character->character_id == characterid;
  });
  // With no match the tables stay as TakeCharacter filled them.
  if (found != all.end()) data.MergeGameDataTable(*found);
}

void ReleaseGuild() { Global::DataManager()->GameGuildTable.table.reset(); }
void BeginWithoutGuild() {
  // The old table goes first, so that Init doesn't start from the guild of a character chosen
  // before.
  ReleaseGuild();
  Global::DataManager()->Init(Global::DataManager()->GameGuildTable);
}

void ShowErrorAndLeave(Component* page, Code code) {
  Global::UIManager()->ShowError(code, {page, [] { Global::PageManager()->LoadLoginScene(); }});
}
// Where the player is: characters are remembered for each server.
std::string HostName() {
  const auto& servers = Global::NetworkManager()->_server_group.GameServerList;
  const auto server = std::ranges::find(servers, Global::GameManager()->RecentServerID(), &GameServer::index);
  // A server that isn't in the list gives an empty name, and the character is then remembered
  // under that.
  return server == servers.end() ? "" : server->ip;
}

// Whose slot the page opens on: the character that was played last on this device. One that is new to the account only
// knows the first slot: where that is empty, the character that has come furthest.
int FirstShown() {
  const int last = LoadLastCharacter(HostName(), Global::DataManager()->Market_aid);
  if (FindCharacter(last)) return last;
  const Database::game::t_character* furthest = nullptr;
  for (const auto& entry : Global::DataManager()->DisplayGameServerInfos) {
    const auto& character = entry->m_t_character;
    // Only a higher level replaces the one found, so of equals the earlier entry stays. With
    // character 2 at level 10 and character 3 at level 25, and nothing in slot 1, a new device
    // opens on 3. An account without characters falls back to the remembered slot, which shows as
    // empty.
    if (character && (!furthest || character->level > furthest->level)) furthest = character.get();
  }
  return furthest ? furthest->character_id : last;
}

RequestFailed LeaveOnFailure(Component* page) {
  return {page, [page](Code code, const std::exception_ptr&) { ShowErrorAndLeave(page, code); }};
}

}  // namespace

// ---- The account

ComponentParts CharacterSelectPage1::Parts() {
  using Page = CharacterSelectPage1;
  static constexpr Member fields[] = MEMBERS(
      Page, CreateButton, SelectCharacterButton, _loginButtonUIModule, DescText, _characterUISlot,
      _characterSelectGroup, _SelectButtonGroups, CharacterSelectButtons, Loadingimg, _CanvasGroup, _noneMakedPanel,
      _MakedPanel, _noneMakedGraphs, _characterMakingPanel, _characterNameText, _characterLevelText, _characterExpText,
      _characterExpImage, _characterCombatPowerText, _characterStatInfoElement);
  return {fields, {}};
}

void CharacterSelectPage1::OnEnabled() {
  EventHanlder::OnEnabled();
  Host()->SetTag("CharacterSelectPage");
  Global::NetworkManager()->ResetDateTime();
  // A block left over from an earlier visit would make OnChangeCharacter ignore the click that
  // opens the first slot.
  IsChangeCharacterProcessing = false;
  if (Global::TutorialManager()) Global::TutorialManager()->Clear();
  Init();
}

void CharacterSelectPage1::Init() {
  constexpr int kBackToLogin = 20029;
  // Zero tells SetCharacterSelectButtons to pick the slot itself by FirstShown.
  curr_character_index = 0;
  SetText(DescText, "");
  if (_loginButtonUIModule) {
    const auto ask = [this] {
      Global::UIManager()->OnPopUp(ePopup::TwoBtn, MessageExtentions::SystemMessage(kBackToLogin, "Back to the login?"),
                                   {this, [] { Global::PageManager()->LoadLoginScene(); }});
    };
    _loginButtonUIModule->SetButtonAction(true, {this, ask});
  }
  // With nobody signed in there is nothing to ask of the server, but the tables still have to be
  // cleared, so the answer's handler is called directly.
  if (!Global::NetworkManager()->HasLoginCharacter) return ReceivedLogoutCharacter("", true);
  Requests<CharacterRequests>().RequestLogoutCharacter(
      "LOGOUT_CHARACTER", {this, &CharacterSelectPage1::ReceivedLogoutCharacter}, LeaveOnFailure(this));
}

// Neither argument is looked at: the tables are cleared and the account is read again whatever the
// answer says.
void CharacterSelectPage1::ReceivedLogoutCharacter(const std::string&, bool) {
  DataManager& data = *Global::DataManager();
  data.ReleaseGameDataTables();
  ReleaseGuild();
  data.GameCashShopTable.table.reset();
  data.SharingStorageTable.table.reset();
  data.GameSurveyTable.table.reset();
  GetServerInfo();
}

void CharacterSelectPage1::GetServerInfo() {
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) {
    TakeLocalCharacters();
    return SetCharacterSelectButtons();
  }
  const auto received = [this](bool result) {
    if (!result) return ShowErrorAndLeave(this, Code::FAILURE);
    SetCharacterSelectButtons();
  };
  Requests<CharacterRequests>().RequestGameServerInfo({this, received}, LeaveOnFailure(this));
}

void CharacterSelectPage1::GetCharacterInfo(int character_uid) {
  Requests<CharacterRequests>().RequestCharacterInfo(character_uid, Callback<bool>(), LeaveOnFailure(this));
}

void CharacterSelectPage1::SetCharacterSelectButtons() {
  int characterid = 0;
  for (const Ref<CharacterSelectButton>& button : CharacterSelectButtons) {
    ++characterid;
    // A null entry makes the slot an empty place. No slot is locked here, so a click goes straight
    // to OnChangeCharacter.
    button->Set(characterid, FindCharacter(characterid), false, {this, [this, button] { OnChangeCharacter(button); }});
  }
  // After a creation the index already holds the new character's id, and that slot is opened
  // instead.
  if (curr_character_index == 0) curr_character_index = FirstShown();
  // Ids count from 1 and the vector from 0. After the loop `characterid` equals the number of
  // slots, so with four of them an id of 4 clicks the last and an id of 5 clicks nothing.
  if (curr_character_index >= 1 && curr_character_index <= characterid) {
    CharacterSelectButtons[static_cast<std::size_t>(curr_character_index - 1)]->OnClick();
  }
  if (ThisDevice().platform == Platform::Desktop) return;
  constexpr int kSeconds = 3;  // that the login took, as far as the report is concerned
  DataManager& data = *Global::DataManager();
  KqHubSdk::Log::Load(data.GetAppVersion(), kSeconds, data.Market_username, data.Market_old_username);
}

// ---- The chosen slot

void CharacterSelectPage1::OnChangeCharacter(const Ref<CharacterSelectButton>& button) {
  // One model loads at a time; a click that comes meanwhile is dropped, not kept for later.
  if (IsChangeCharacterProcessing) return;
  // Cleared before the slot is looked at, so that an empty slot doesn't leave the data of the
  // character shown before.
  Global::DataManager()->ReleaseGameDataTables();
  ReleaseGuild();
  SetActive(_SelectButtonGroups, true);
  const int characterid = button->GetCharacterId();
  for (const Ref<CharacterSelectButton>& each : CharacterSelectButtons) {
    if (each->_button) each->_button->on = each == button;
  }
  // Nothing is loaded for an empty slot, so what ImplChangeCharacter does at its end, lifting the
  // block and taking down the progress displays, has to happen here.
  if (!button->GetDisplayGameServerInfo()) {
    model_.Release();
    SetBlock(false);
    SetNoneMakedPanel(true, characterid);
    Global::UIManager()->OnLoadingProgress(false, false);
    return Global::UIManager()->OnNetworkCommunicationProgress(false);
  }
  // The block stays on past the end of this method; the coroutine started by SetCharacterObject
  // lifts it.
  SetBlock(true);
  SetNoneMakedPanel(false, characterid);
  TakeCharacter(*button->GetDisplayGameServerInfo());
  ShowSummary(*button->GetDisplayGameServerInfo());
  if (SelectCharacterButton) {
    SetActive(SelectCharacterButton, true);
    // The handler keeps this row. An id without one is let through here and refused in
    // OnSelectCharacter.
    const Row row = TBL::CharacterTable::Character::Find(characterid);
    SelectCharacterButton->SetButtonAction(true, {this, [this, row] { OnSelectCharacter(row); }});
  }
  SetCharacterObject(characterid);
}

// The login sends its uid; the summary and the model read its record and what it wears.
void CharacterSelectPage1::TakeCharacter(const DisplayGameServerInfo& entry) {
  Global::DataManager()->InitGameDataTables();
  BeginWithoutGuild();
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_character = entry.m_t_character;
  player.nick_name = entry.nick_name;
  player.uid = entry.uid;
  player.m_t_equip_preset_List = entry.m_t_equip_List;
  std::set<std::int64_t> taken;
  std::vector<std::shared_ptr<Database::game::t_inventory>> items;
  for (const auto& preset : entry.m_t_equip_List) {
    for (const auto& item : preset->item_list) {
      // Presets may share an item, and the inventory must hold it once: presets with the items 11,
      // 12 and 12, 13 give 11, 12, 13.
      if (taken.insert(item->item_uid).second) items.push_back(item);
    }
  }
  player.m_t_inventory_List = items;
  // Comes last, since it works on the lists filled above.
  ArrangeContainer(player);
}

// The flag stops OnChangeCharacter, also for clicks made from code, while the canvas group stops
// the player's input. Both change together, and whoever sets the block must see that each way out
// lifts it, or the page stays dead.
void CharacterSelectPage1::SetBlock(bool ison) {
  SetActive(Loadingimg, ison);
  IsChangeCharacterProcessing = ison;
  if (_CanvasGroup) _CanvasGroup->interactable = _CanvasGroup->blocksRaycasts = !ison;
}

// Closes the making panel as well, so any choice of a slot leads back from there to the selection.
void CharacterSelectPage1::SetNoneMakedPanel(bool ison, int characterid) {
  SetActive(_characterSelectGroup, true);
  SetActive(_characterMakingPanel, false);
  SetActive(_noneMakedPanel, ison);
  SetActive(_MakedPanel, !ison);
  const Row row = TBL::CharacterTable::Character::Find(characterid);
  if (ison) {
    int id = 0;
    for (const Ref<SceneObject>& graph : _noneMakedGraphs) {
      // The pictures lie in the order of the ids from 1, so just the one of this character is
      // shown, and only that one gets its sprite.
      SetActive(graph, ++id == characterid);
      if (row && id == characterid) {
        UIExtension::ImageExtension::SetSpriteResource(graph->GetBelow<RawImage>(), row->Display_Skill_Image);
      }
    }
    if (CreateButton) CreateButton->SetButtonAction(true, {this, [=, this] { CreateCharacter(characterid); }});
  }
  SetText(DescText, row ? row->Description : "");
}

void CharacterSelectPage1::SetCharacterObject(int characterid) {
  // Runs when the coroutine throws. Without it a failed load would leave the page blocked and the
  // progress displays up.
  const auto unblock = [this](const std::exception&) {
    SetBlock(false);
    Global::UIManager()->OnLoadingProgress(false, false);
    Global::UIManager()->OnNetworkCommunicationProgress(false);
  };
  StartTask(this, CoroutineExtension::Function::SetCoroutine(this, ImplChangeCharacter(characterid), unblock));
}

Task CharacterSelectPage1::ImplChangeCharacter(int characterid) {
  // Choosing the character whose model already stands there skips the load but still goes on to
  // lift the block.
  if (!model_.Character() || model_.Character()->characterTableIDX != characterid) {
    // The making panel calls SetCharacterObject without passing through OnChangeCharacter, so the
    // block has to be set here too.
    SetBlock(true);
    if (TBL::CharacterTable::Character::Find(characterid)) {
      CharacterRequest request;
      request.id = characterid;
      request.isPlayerOwnedCharacter = true;
      co_await model_.Load(request, {});
      // Leaves by the exception, so the handler in SetCharacterObject lifts the block and the
      // index keeps its former value.
      if (!model_.Character()) throw std::runtime_error("GetCharacterObject Fail");
      co_await EndOfFrame();
      curr_character_index = characterid;
      if (_characterUISlot) _characterUISlot->Init(model_.Character()->Host(), characterid);
    }
  }
  SetBlock(false);
  Global::UIManager()->OnLoadingProgress(false, false);
  // The making panel works on the model, so it is set up only now that the load is over.
  if (_characterMakingPanel && _characterMakingPanel->IsActiveInScene()) {
    _characterMakingPanel->Get<CharacterMaking>()->Init();
  }
}

void CharacterSelectPage1::CreateCharacter(int characterid) {
  // Choosing a slot brings these back: OnChangeCharacter shows the slot buttons, SetNoneMakedPanel
  // the group and the panel that fits.
  for (const auto& group : {_characterSelectGroup, _noneMakedPanel, _MakedPanel, _SelectButtonGroups}) {
    SetActive(group, false);
  }
  if (_characterMakingPanel) {
    // The panel gets two ways back: one to change the model while the player is choosing, one to
    // report the character that was made.
    _characterMakingPanel->Get<CharacterMaking>()->Set(characterid, {this, &CharacterSelectPage1::SetCharacterObject},
                                                       {this, &CharacterSelectPage1::ReceiveCreateCharacter});
  }
}

void CharacterSelectPage1::ReceiveCreateCharacter(int characterid) {
  // Set before the account is read again, so that the refreshed slots open on the new character
  // and not on FirstShown's choice.
  curr_character_index = characterid;
  GetServerInfo();
}

// ---- Into the game

void CharacterSelectPage1::OnSelectCharacter(const Row& row) {
  const auto& player = Global::DataManager()->GameDataTable();
  // The tables are filled by TakeCharacter when a filled slot is chosen; without that there is
  // nobody to enter with.
  if (!row || !player || !player->m_t_character) {
    return Global::LogManager()->AddLog(LOG_TYPE::ERROR, "No character is chosen.");
  }
  const auto entry = FindCharacter(row->character_id);
  // A locked character is turned away before any login is asked for, and the page stays as it is.
  if (entry && entry->login_lock) return Global::UIManager()->OnPopUp(ePopup::OneBtn, LockText(*entry->m_t_user_state));
  if (Global::GameManager()->Setting()->isNetworkServerVersion) {
    return Requests<CharacterRequests>().RequestLoginCharacter({this, &CharacterSelectPage1::ReceivedLoginCharacter},
                                                               LeaveOnFailure(this));
  }
  // A local game has no login to wait for: the settings' data is merged into the tables and the
  // game begins at once.
  ChooseLocalCharacter(row->character_id);
  OnOutGameScene();
}

std::string CharacterSelectPage1::LockText(const Database::game::t_user_state& state) {
  constexpr int kForever = 1001600, kForATime = 1001700;
  constexpr DateTime kLargest(3'155'378'975'999'999'999);
  // The largest date stands for a lock without an end. Such a text gets no clock; any other is
  // followed by the time that is left. A reason that came with the lock goes before the general
  // message in both cases.
  const bool isForever = state.login_expire_date == kLargest;
  const std::string reason = !state.login_content.empty()
                                 ? state.login_content
                                 : MessageExtentions::LoginTextMessage(isForever ? kForever : kForATime);
  if (isForever) return reason;
  return reason + " " + UIExtension::ClockText(state.login_expire_date - Global::NetworkManager()->Now(), false);
}

void CharacterSelectPage1::ReceivedLoginCharacter(bool result, std::int64_t) {
  if (!result) return ShowErrorAndLeave(this, Code::GAME_DATA_RELOAD);
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, "The character is signed in.");
  const auto& guild = Global::DataManager()->GameDataTable()->m_t_guild;
  // A guild uid of zero or less counts as no guild. With a guild, the way into the game waits for
  // its data.
  if (!guild || guild->guild_uid <= 0) {
    BeginWithoutGuild();
    return OnOutGameScene();
  }
  Requests<GuildRequests>().RequestGetGuildInfo({this, &CharacterSelectPage1::ReceivedGetGuildInfo}, ShowFailure());
}

// Who was sent out of the guild meanwhile plays on without one.
void CharacterSelectPage1::ReceivedGetGuildInfo(bool result) {
  // Read anew, because the uid decides what a failure means: while it is still set the player goes
  // back to the selection, otherwise the game begins with an empty guild.
  const auto& guild = Global::DataManager()->GameDataTable()->m_t_guild;
  if (!result && guild && guild->guild_uid > 0) {
    return Global::UIManager()->ShowError(Code::GAME_DATA_RELOAD,
                                          {this, [] { Global::PageManager()->LoadCharacterSelectScene(); }});
  }
  if (!result) BeginWithoutGuild();
  OnOutGameScene();
}

// Needs a player with a character record in the tables, which OnSelectCharacter has checked before
// either way here.
void CharacterSelectPage1::OnOutGameScene() {
  constexpr int kTutorialArea = 90;
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto entry = FindCharacter(player.m_t_character->character_id);
  // FirstShown reads this on the next visit, under the same host and account.
  SaveLastCharacter(HostName(), Global::DataManager()->Market_aid, player.m_t_character->character_id);
  Global::ContentsManager()->IsShowLoginEventWidget = false;
  BattleDescription tutorial;
  tutorial.IngameBattleType = IngameBattleType::Tutorial;
  const bool isNew = entry && !entry->tutorial_play && !Global::GameManager()->Setting()->_tutorialSkip;
  // StartBattle is tried only for a new character. If it returns false, the player gets to the
  // lobby like everybody else.
  if (isNew && StartBattle(tutorial, kTutorialArea)) {
    Global::IsTutorial_Ing = true;
  } else {
    Global::PageManager()->LoadOutGameScene("LobbyPage");
  }
  model_.Release();  // before its place is gone
}
