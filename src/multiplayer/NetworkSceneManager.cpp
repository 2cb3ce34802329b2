/*
 * Keeps the objects that the clients of a battle share, by id, and settles which client plays each
 * of them. A join fills players_ and resets the state, SetNetworkSceneObject enters the objects,
 * and ClearScene empties both. When the host changes, or a player drops out or returns, authority
 * over characters moves and their AI is switched to match. Small binary messages leave through
 * SendNetworkSceneMessage and arrive in OnChannelPlayBytes, which finds a handler by type.
 * SyncStep uses them to bring the clients to the same step before the fight.
 */
#include "multiplayer/NetworkSceneManager.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/RemoteActions.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/LogManager.h"
#include "engine/SceneObject.h"
#include "engine/Time.h"
#include "multiplayer/RepeatRoomCall.h"
#include "multiplayer/RoomSceneAnimator.h"
#include "multiplayer/RoomSceneCharacter.h"
#include "multiplayer/RoomSceneTransform.h"
#include "multiplayer/RoomSession.h"
#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"

using namespace ChannelSlice;

// It travels as the type of the message, so clients have to agree on it, and it has to differ from
// the other keys in MessageHandlers.
static constexpr std::int16_t kSyncStep = 700;

static void AddLog(const std::string& text) { Global::LogManager()->AddLog(LOG_TYPE::NETWORK, text); }

ComponentParts NetworkSceneManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(NetworkSceneManagerSetting, useDebugLog);
  return {.fields = fields};
}

void NetworkSceneManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  MessageHandlers[kPartBodySelfDamage] = HandlePartBodySelfDamage;
  MessageHandlers[kSyncStep] = [this](ByteReader& body) { HandleSyncStep(body); };
}

// ---- Who takes part

void NetworkSceneManager::OnJoinCompleteForMultiPVE(std::int64_t room_index, Players players) {
  Join(NetworkGameType::MULTI_PVE, room_index, std::move(players));
}
void NetworkSceneManager::OnJoinCompleteForMultiPVP(std::int64_t room_index, Players players) {
  Join(NetworkGameType::MULTI_PVP, room_index, std::move(players));
}

// Starts from a clean state, so nothing of an earlier battle decides who is host or who has
// loaded. The objects aren't touched here; they go in ClearScene.
void NetworkSceneManager::Join(NetworkGameType type, std::int64_t room_index, Players players) {
  type_ = type;
  roomIndex_ = room_index;
  players_ = std::move(players);
  isLoaded_ = hasStarted_ = isHost_ = false;
  step_ = NetworkSyncStep::None;
  hostId_ = -1;
  self_ = nullptr;
  // Bots don't count: one person with three bots gives 1, which is solo, and two people give 2,
  // which isn't.
  isSoloPlaying_ = std::ranges::count_if(players_, [](const auto& each) { return !each.second->is_bot; }) < 2;
  for (const auto& [id, player] : players_) {
    if (player->is_host) hostId_ = id;
    if (!IsOwn(player)) continue;
    // This is the same player object as in players_, so a later change of its is_host or sync_step
    // shows in both.
    self_ = player;
    isHost_ = player->is_host;
  }
  // The setting learns of the scene last, when players, host and own player are known.
  CurrentIngameSetting().NetworkScene = this;
}

bool NetworkSceneManager::IsOwn(const Player& player) const {
  return player->uid == Global::DataManager()->GameDataTable()->uid;
}

List<NetworkSceneManager::Player> NetworkSceneManager::MatchedPlayers() const {
  List<Player> all;
  for (const auto& [id, player] : players_) all.Items().push_back(player);
  return all;
}

void NetworkSceneManager::OnLevelEnd() {
  // The exchange makes a second call harmless: the earlier setting is restored once per joined
  // battle.
  if (std::exchange(type_, NetworkGameType::NONE) != NetworkGameType::NONE) Global::GameManager()->SetPrevGameSetting();
}

void NetworkSceneManager::ClearScene() {
  // The table is emptied before the objects are told, so whatever Leave sets off finds no entries
  // and can't disturb this loop.
  for (const auto& [id, object] : std::exchange(objects_, {})) {
    if (object) object->Leave();
  }
  players_.clear();
  isLoaded_ = hasStarted_ = false;
  CurrentIngameSetting().NetworkScene = nullptr;
}

// ---- The objects

Ref<RoomSceneObject> NetworkSceneManager::GetNetworkSceneObject(int networkSceneId) const {
  const auto found = objects_.find(networkSceneId);
  return found == objects_.end() ? nullptr : found->second;
}

Ref<Character> NetworkSceneManager::CharacterOf(int networkSceneId) const {
  const Ref<RoomSceneObject> object = GetNetworkSceneObject(networkSceneId);
  return object ? object->OwnerCharacter() : nullptr;
}

// Gives the character only if another client plays it; one under this client's authority gives
// null, as does an unknown id.
Ref<Character> NetworkSceneManager::CopyOf(int networkSceneId) const {
  const Ref<RoomSceneObject> object = GetNetworkSceneObject(networkSceneId);
  return object && !object->HasAuthority() ? object->OwnerCharacter() : nullptr;
}

// What a character needs to be the same everywhere; of a weapon only its animator.
Ref<NetworkSceneObject> NetworkSceneManager::AddNetworkSceneObject(const Ref<SceneObject>& object) {
  if (!object) return nullptr;
  // GetOrAdd lets an object be prepared twice without doubling its components. It has no place in
  // the table until SetNetworkSceneObject gives it an id.
  const Ref<RoomSceneObject> joined = object->GetOrAdd<RoomSceneObject>();
  if (object->Get<Character>()) {
    object->GetOrAdd<RoomSceneTransform>();
    object->GetOrAdd<RoomSceneCharacter>();
  }
  object->GetOrAdd<RoomSceneAnimator>();
  return {joined.Get(), joined.Get()};
}

void NetworkSceneManager::SetNetworkSceneObject(int networkSceneId, const Ref<NetworkSceneObject>& object) {
  if (!object) return;
  // The cast isn't checked: whatever is handed in has to be a RoomSceneObject, as
  // AddNetworkSceneObject makes it.
  const Ref<RoomSceneObject> joined = static_cast<RoomSceneObject*>(object.Get());
  joined->id = networkSceneId;
  joined->InitializeState();
  const Ref<RoomSceneObject> former = std::exchange(objects_[networkSceneId], joined);
  // Another object under this id has to leave. Entering the same object again must not make it
  // leave, hence the comparison.
  if (former && former != joined) former->Leave();
}

int NetworkSceneManager::AddNetworkSceneObject(const Ref<NetworkSceneObject>& object) {
  if (!object) return -1;
  // The search begins at weaponIdDigit and takes the first free id; if that one and the next are
  // taken, the result is weaponIdDigit + 2. Ids of removed objects are used again.
  int id = weaponIdDigit;
  while (Contains(id)) ++id;
  SetNetworkSceneObject(id, object);
  return id;
}

void NetworkSceneManager::ReplaceNetworkSceneObject(int networkSceneId, const Ref<NetworkSceneObject>& object) {
  if (!object) return;
  const Ref<RoomSceneObject> joined = static_cast<RoomSceneObject*>(object.Get());
  joined->id = networkSceneId;
  // An id without an object gets no entry here, and unlike in SetNetworkSceneObject the former
  // object isn't told to leave.
  if (GetNetworkSceneObject(networkSceneId)) objects_[networkSceneId] = joined;
}

bool NetworkSceneManager::RemoveNetworkSceneObject(const Ref<NetworkSceneObject>& object) {
  if (!object) return false;
  const Ref<RoomSceneObject> wanted = static_cast<RoomSceneObject*>(object.Get());
  // The search goes by object and not by id. Leave is called only if the object was in the table.
  if (std::erase_if(objects_, [&](const auto& entry) { return entry.second == wanted; }) == 0) return false;
  wanted->Leave();
  return true;
}

void NetworkSceneManager::TellEverythingAgain() {
  for (const auto& [id, object] : objects_) {
    if (object) object->SetNeedToSendNetworkInfo();
  }
}

// ---- Who plays whom

int NetworkSceneManager::OwnNetworkSceneId() const {
  const IngameManager* const battle = Level::IngameManager();
  const Ref<Character> player = battle ? battle->PlayerCharacter : nullptr;
  // Without a battle, a character or its network object the id is -1, so callers can compare it
  // without further tests.
  return player && player->NetworkSceneObject ? player->NetworkSceneObject->NetworkSceneId() : -1;
}

void NetworkSceneManager::UpdateHostNetworkSceneId(int networkSceneId) {
  AddLog(fmt::format("UpdateHostNetworkSceneId( {} )", networkSceneId));
  hostId_ = networkSceneId;
  // Setting the flag for everyone takes it from the former host as well. An id that no player has
  // leaves nobody as host.
  for (const auto& [id, player] : players_) player->is_host = id == networkSceneId;
}

// A host who comes or goes while others still load is known to all once they have loaded.
void NetworkSceneManager::OnChangedHost(int hostNetworkSceneId) {
  UpdateHostNetworkSceneId(hostNetworkSceneId);
  const bool isHost = self_ && self_->is_host;
  // The exchange stores the new role even when the function returns here, so a change during
  // loading isn't lost. Only a change of this client's own role goes further.
  if (std::exchange(isHost_, isHost) == isHost || !Global::IsInGame()) return;
  AddLog(fmt::format("OnChangedHost( host_network_scene_id:{})", hostNetworkSceneId));
  // The loop runs over a copy, because handing over authority could change the table meanwhile.
  for (const auto& [id, object] : std::map(objects_)) {
    const Ref<Character> character = object ? object->OwnerCharacter() : nullptr;
    // The host plays monsters and bots; characters of people and summoned ones don't change hands
    // here.
    if (!character || character->IsSummonedCharacter || (!character->IsMonster() && !character->isBot)) continue;
    object->SetHasAuthority(isHost_);
    if (!character->AiController) continue;
    const IngameManager* const battle = Level::IngameManager();
    // The AI runs only where the character is played, and only during the battle. OnHostChanged
    // follows in both directions, when the role is gained and when it is lost.
    SetEnabled(character->AiController, isHost_ && battle && battle->IsInBattle());
    character->AiController->OnHostChanged();
  }
}

void NetworkSceneManager::SetConnected(int networkSceneId, bool isConnected) {
  if (const auto player = players_.find(networkSceneId); player != players_.end()) {
    player->second->is_connected = isConnected;
  }
}

// Takes over a player's character and his companions as bots, or hands them back to him.
void NetworkSceneManager::Play(int networkSceneId, bool isOurs) {
  const Ref<RoomSceneObject> player = GetNetworkSceneObject(networkSceneId);
  // If authority already lies where it should, nothing happens, so repeated news of a leave
  // doesn't interrupt the bot. It also makes handing back do nothing on clients that had not taken
  // over.
  if (!player || player->HasAuthority() == isOurs) return;
  std::vector<int> ids{networkSceneId};
  if (const auto owner = players_.find(networkSceneId); owner != players_.end()) {
    for (const auto& companion : owner->second->m_companion_info_List) {
      if (companion) ids.push_back(companion->network_scene_id);
    }
  }
  for (const int id : ids) {
    const Ref<RoomSceneObject> object = GetNetworkSceneObject(id);
    const Ref<Character> character = object ? object->OwnerCharacter() : nullptr;
    if (!character || !character->Battle) continue;
    character->isBot = isOurs;
    // Actions begun under the former control end before authority changes hands. The target goes
    // too, so the AI doesn't start with one that the player had.
    character->Battle->StopAllActions();
    object->SetHasAuthority(isOurs);
    if (isOurs) character->SetTargetCharacter(nullptr);
    if (!character->AiController) continue;
    const IngameManager* const battle = Level::IngameManager();
    SetEnabled(character->AiController, isOurs && battle && battle->IsInBattle());
    if (isOurs) character->AiController->OnHostChanged();
  }
}

void NetworkSceneManager::OnChannelLeave(int networkSceneId) {
  SetConnected(networkSceneId, false);
  // Only the host takes over, so that one client plays the character. The disconnected mark is set
  // on the others as well, and SyncStep then doesn't wait for him.
  if (isHost_ && networkSceneId != OwnNetworkSceneId()) Play(networkSceneId, true);
}

void NetworkSceneManager::OnLeave(std::int64_t player_uid) {
  const auto player = std::ranges::find(players_, player_uid, [](const auto& each) { return each.second->uid; });
  if (player == players_.end()) return;
  const IngameManager* const battle = Level::IngameManager();
  // Losing the host in the middle of a battle is left to the network manager, and nobody is turned
  // into a bot here.
  if (player->second->is_host && battle && battle->IsInBattle()) return Global::NetworkManager()->OnLeaveHost();
  OnChannelLeave(player->first);
}

void NetworkSceneManager::OnReconnected(int networkSceneId) {
  SetConnected(networkSceneId, true);
  const auto player = players_.find(networkSceneId);
  // A bot from the list of players has no person to hand it back to.
  const bool isRival = player != players_.end() && player->second->is_bot;
  if (isRival || networkSceneId == OwnNetworkSceneId()) return;
  Play(networkSceneId, false);
  if (step_ != NetworkSyncStep::None) SendSyncStep(networkSceneId);  // or he would wait for it
}

// ---- What the room decides

void NetworkSceneManager::OnPlayerInfo(int networkSceneId, int cur_hp, int max_hp, const Vector3& position) {
  const Ref<RoomSceneObject> object = GetNetworkSceneObject(networkSceneId);
  const Ref<Character> character = object ? object->OwnerCharacter() : nullptr;
  if (!character || !character->Battle) return;
  // The maximum comes first, so that the health below is applied against the new one.
  RemoteActions::MaxHp(character, max_hp);
  // With 0 the character dies; with 50 a dead one is revived at 50, and a living one just gets 50.
  if (cur_hp <= 0) {
    RemoteActions::Death(character);
  } else if (character->Battle->IsDeathState) {
    RemoteActions::Revive(character, cur_hp);
  } else {
    character->Battle->SetHealthPoint(cur_hp);
  }
  // An unusable position leaves the character where it stands, while the health above still
  // counts.
  const bool isSound = RemoteActions::AreSound({position.x, position.y, position.z});
  if (isSound && object->Transform()) object->Transform()->Place(position);
}

void NetworkSceneManager::OnRevive(int networkSceneId, int cur_hp, int max_hp) {
  if (isLoaded_) RemoteActions::Revive(CharacterOf(networkSceneId), cur_hp, max_hp);
}

bool NetworkSceneManager::OnChannelSessionClosed(std::int64_t room_index, bool duplicated) {
  // A close that belongs to an earlier room has another index and is ignored; false tells the
  // caller that it wasn't for this battle.
  if (roomIndex_ <= 0 || room_index != roomIndex_) return false;
  AddLog(fmt::format("{}:{}", duplicated ? "duplicated ChannelSessionClosed" : "ChannelSessionClosed", room_index));
  NetworkManager& network = *Global::NetworkManager();
  if (const auto room = CastTo<RoomSession>(network.NetworkGameSessionProxy())) room->SetSessionLive(false);
  duplicated ? network.OnDuplicatedLogin() : network.OnConnectionClosedLogin();
  return true;
}

void NetworkSceneManager::OnCondition() {
  const IngameManager* const battle = Level::IngameManager();
  if (battle) Relay<GameChannelRoom::CC>({static_cast<int>(battle->GetAccumulatedAVGSamples())}, "OnCondition");
}

// ---- Messages in a form of their own: the length of the body, the type, the body

void NetworkSceneManager::SendNetworkSceneMessage(std::int16_t type, const std::function<void(ByteWriter&)>& write,
                                                  int targetNetworkSceneId) {
  ByteWriter message;
  // The length isn't known until the body is written, so its place is held by 0 and filled in
  // afterwards. The 4 bytes taken off are the two fields of the header. A sync step has two
  // numbers of 4 bytes: the message has 12 bytes and the length says 8. A body has to fit into 16
  // bits.
  message.Write(std::uint16_t{0});
  message.Write(type);
  write(message);
  message.Rewrite(0, static_cast<std::uint16_t>(message.Size() - 4));
  const std::vector<std::uint8_t> bytes(message.Bytes().begin(), message.Bytes().end());
  // A negative target means that the message isn't addressed to a single client.
  if (targetNetworkSceneId >= 0) {
    Relay<GameChannelRoom::NB>({targetNetworkSceneId, bytes}, "WriterToTarget");
  } else {
    Relay<GameChannelRoom::B>({bytes}, "Writer");
  }
}

// A room may leave out the length.
void NetworkSceneManager::OnChannelPlayBytes(const List<std::uint8_t>& bytes) {
  const std::vector<std::uint8_t> message(bytes.begin(), bytes.end());
  if (message.size() < 2) return;
  ByteReader reader(message);
  auto type = reader.Read<std::int16_t>();
  // The first number is the length only if it fits the size. In 12 bytes that begin with 8 it
  // does, and the type follows. In 10 bytes that begin with 700 it doesn't, since 700 isn't 6, so
  // 700 is the type itself.
  if (message.size() >= 4 && static_cast<std::uint16_t>(type) == message.size() - 4) type = reader.Read<std::int16_t>();
  const auto handler = MessageHandlers.find(type);
  if (handler != MessageHandlers.end()) handler->second(reader);
}

void NetworkSceneManager::HandlePartBodySelfDamage(ByteReader& body) {
  // The fields are read in the order of the message. Arguments have no fixed order of evaluation,
  // so only the last read may stand inside the call.
  const auto id = body.Read<std::int32_t>();
  const auto part = body.Read<std::int32_t>();
  RemoteActions::PartBodySelfDamage(Global::NetworkSceneManager()->CharacterOf(id), part, body.Read<float>());
}

// ---- The start of a battle

Task NetworkSceneManager::SendLoadingProgressComplete(float progress) {
  co_await EndOfFrame();
  // Partial progress isn't sent; only a finished load is reported, and only while there is a
  // session.
  if (progress < 1 || !Global::NetworkManager()->NetworkGameSessionProxy()) co_return;
  AddLog(fmt::format("ImplSendLoadingProgress:{}", progress));
  std::string text;
  try {
    co_await RepeatRoomCall<GameChannelRoom::LoadingProgressCompleted>(
        {progress}, {.outlivesFailures = true, .tellsRefusal = true});
    // Set once the room has taken the report; until then OnRevive ignores what it is told.
    isLoaded_ = true;
    co_return;
  } catch (const std::exception&) {
    text = TextForPlayer(std::current_exception());
  }
  Global::Screens().ShowMessage(text, [] { Global::Screens().GoToPage("LobbyPage", {}); });
  // The session ends at once, without waiting for the player to close the message that leads to
  // the lobby.
  if (const auto& session = Global::NetworkManager()->NetworkGameSessionProxy()) session->EndSession();
}

void NetworkSceneManager::SendSyncStep(int targetNetworkSceneId) {
  SendNetworkSceneMessage(
      kSyncStep,
      [this](ByteWriter& body) {
        // HandleSyncStep reads the id and then the step, so the order and width of both have to
        // stay the same there.
        body.Write(std::int32_t{OwnNetworkSceneId()});
        body.Write(static_cast<std::int32_t>(step_));
      },
      targetNetworkSceneId);
}

// Whoever is behind may have missed what the others have told.
void NetworkSceneManager::HandleSyncStep(ByteReader& body) {
  const auto id = body.Read<std::int32_t>();
  const auto step = body.Read<std::int32_t>();
  AddLog(fmt::format("HandleSyncStep {} from {}", step, id));
  if (const auto player = players_.find(id); player != players_.end()) player->second->sync_step = step;
  // Only a sender who is behind gets an answer. At step 2, a message with 1 is answered with 2;
  // the other side, at 1, sees a higher step and stays silent, so the exchange ends.
  if (step < static_cast<std::int32_t>(step_)) SendSyncStep(id);
}

// All begin to fight together; but nobody waits for longer than 12 seconds.
Task NetworkSceneManager::SyncStep(NetworkSyncStep step) {
  constexpr double kRepeat = 3;
  constexpr int kTries = 4;
  step_ = step;
  const auto isBehind = [this](const auto& each) {
    // Players who are disconnected aren't waited for; if one drops out during the wait, the next
    // frame goes on without him.
    return each.second->is_connected && each.second->sync_step < static_cast<std::int32_t>(step_);
  };
  // This client is in players_ too and would otherwise wait for itself.
  if (self_) self_->sync_step = static_cast<std::int32_t>(step);
  // Four rounds of three seconds make the limit. The step is sent again in each round, in case
  // somebody wasn't ready to hear it before.
  for (int tries = 0; tries < kTries; ++tries) {
    SendSyncStep(-1);
    for (const double end = Time().sinceStart + kRepeat; Time().sinceStart < end; co_await EndOfFrame()) {
      if (std::ranges::none_of(players_, isBehind)) co_return;
    }
  }
  // Running out of time is only logged; the task ends as usual and its caller goes on.
  Global::LogManager()->AddLog(LOG_TYPE::ERROR, "Failed SyncStep");
}
