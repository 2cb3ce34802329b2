/*
 * Fills a multiplayer battle with its fighters. `CreateCharacters` runs through the players one
 * after another, making each one's character and then the companions; outside of PvP the monsters
 * follow. Players' characters go through `Enter`, which gives place, team and owner, and then
 * `Register`, which puts them into the network scene under the room's ids and sets whether this
 * client has authority; monsters go straight to `Register`. `Places` carries the counters from one
 * creation to the next, so the creations mustn't run side by side.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterKinds.h"
#include "battle/character/CharacterManager.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"
#include "battle/stats/ConstValues.h"
#include "core/GameManager.h"
#include "core/LogManager.h"
#include "engine/SceneObject.h"
#include "engine/widgets/Box.h"
#include "multiplayer/NetworkSceneManager.h"
#include "multiplayer/RepeatRoomCall.h"
#include "multiplayer/RoomSceneCharacter.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "tables/WaveTable.h"

// Who fights in a battle of several players: everybody's characters, and the monsters of a raid. Each client makes all
// of them, in the same order and under the same ids.

using ChannelSlice::eTeamType;

struct NetworkSceneManager::Places {
  // `allies` rises with every character of our side that enters, the player's own and the
  // companions included, and gives its place on the field. `friends` rises only for other players'
  // main characters, so that their gauges are numbered from 0 without gaps.
  int allies = 0, friends = 0;                  // other players of our side, for their gauges
  std::vector<Ref<Character>> companions = {};  // the player's own
};

bool NetworkSceneManager::IsAlly(const Player& player) const {
  // Before `self_` is set, only players without a team count as allies.
  return player->team_type == (self_ ? self_->team_type : eTeamType::eTeamType_NONE);
}

Task NetworkSceneManager::CreateCharacters() {
  IngameManager& battle = *Level::IngameManager();
  // `Enter` appends to the companion lists and takes CompanionIndex from their size, so entries
  // left from before would shift the indexes.
  battle.AllyCompanions.clear();
  battle.EnemyCompanions.clear();
  battle.EnemySummons.clear();
  Places places;
  for (const auto& [id, player] : Players(players_)) {
    if (!player->m_t_character) continue;
    // The pointer stays good across the waits, as `places` lives in this coroutine until the last
    // creation has ended.
    co_await CreatePlayer(id, player, &places);
    for (const auto& companion : player->m_companion_info_List) {
      if (!companion || !companion->m_t_companion) continue;
      co_await CreateCompanion(player, companion->network_scene_id, companion->m_t_companion, &places);
    }
  }
  if (const auto page = CurrentIngameSetting().IngameBattlePage) {
    page->SetGaugeTargets(battle.PlayerCharacter, places.companions);
  }
  if (type_ == NetworkGameType::MULTI_PVP) {
    Tolvane::Status::CurrentConstValues().InitFactorDataForPVP();
    co_return battle.UpdateAllCharacters();
  }
  Tolvane::Status::CurrentConstValues().InitFactorData();
  co_await CreateMonsters();
  battle.UpdateAllCharacters();
  Global::CharacterManager()->SetCharacterLodLow();
}

// ---- Players and their companions

// Until the battle begins: the level's own view is that of the blue side. Who stands ahead is seen beside the player.
static void LookOverShoulder(const Ref<PlayerCamera>& camera, const SceneObject& player) {
  constexpr float kBehind = 6, kBeside = 3.5f, kAbove = 2, kTurned = -21;
  if (!camera) return;
  // In the player's own axes: with the player at the origin, facing along z with x to the right,
  // the camera stands at (3.5, 2, -6).
  const Vector3 back = player.Forward() * -kBehind + player.Right() * kBeside + player.Up() * kAbove;
  camera->Host()->SetPosition(player.Position() + back);
  camera->Host()->SetRotation(player.Rotation() * FromEuler({0, kTurned, 0}));
}

Task NetworkSceneManager::CreatePlayer(int networkSceneId, Player player, Places* places) {
  constexpr int kChangesItsBody = 1, kItsOtherBody = 11;
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK,
                               fmt::format("CreatePlayerCharacter networkSceneId:{}", networkSceneId));
  CharacterRequest request;
  request.id = player->m_t_character->character_id;
  request.level = player->m_t_character->level;
  request.isPlayerOwnedCharacter = IsOwn(player);
  if (!request.isPlayerOwnedCharacter) request.characterInfoForMulti = player;
  const Ref<Character> character = co_await GetCharacter(request, Setting());
  // Without a character this player is left out and the battle goes on. The next ally to enter
  // gets the place that this one would have had, since `Enter` does the counting.
  if (!character) co_return;
  IngameManager& battle = *Level::IngameManager();
  character->displayName = Plain(player->name);
  Enter(character, networkSceneId, player, *places);
  const auto page = CurrentIngameSetting().IngameBattlePage;
  if (IsOwn(player)) {
    battle.PlayerCharacter = character;
    LookOverShoulder(battle.PlayerCamera, *character->Host());
    battle.PlayerController = GivePlayerController(*character);
    // Loaded first, because the next line copies the setting into the controller.
    CurrentIngameSetting().LoadAutoBattleMode();
    battle.PlayerController->IsAutoBattleMode = CurrentIngameSetting().NetworkAutoBattleMode;
  } else if (IsAlly(player) && page) {
    page->SetAllyGauge(places->friends++, character);
  }
  if (type_ == NetworkGameType::MULTI_PVP && page) page->SetDuelGauge(IsOwn(player), character);
  // Character 11 is loaded ahead, at the same level, as soon as a character 1 has entered, whoever
  // owns it.
  if (character->characterTableIDX == kChangesItsBody) {
    Global::CharacterManager()->PreloadCharacter(kItsOtherBody, character->Level);
  }
}

Task NetworkSceneManager::CreateCompanion(Player owner, int networkSceneId,
                                          std::shared_ptr<Database::game::t_companion> record, Places* places) {
  CharacterRequest request;
  request.id = record->character_id;
  request.level = record->level;
  request.isPlayerOwnedCharacter = IsOwn(owner);
  if (!request.isPlayerOwnedCharacter) {
    request.characterInfoForMulti = owner;
    request.companion = record;
  }
  const Ref<Character> companion = co_await GetCharacter(request, Setting());
  if (!companion) co_return;
  Enter(companion, networkSceneId, owner, *places);
  if (IsOwn(owner)) places->companions.push_back(companion);
}

// How far apart a raid's party stands: closer on a small field, or some would stand outside.
static constexpr float kInterval = 5;
static float Spread() {
  constexpr float kWidest = 46;
  const auto level = Global::GameManager()->GetData<LevelSetting>();
  // A radius of 23 gives 0.5, so the party stands 2.5 apart instead of 5. From 46 on, or without a
  // usable radius, it is 1.
  return level && level->groundBoundRadius > 0 ? std::min(1.f, level->groundBoundRadius / kWidest) : 1;
}

// Teams are as this player sees them, but they stand where the room has put them. A raid's party stands in a line.
void NetworkSceneManager::Enter(const Ref<Character>& character, int networkSceneId, const Player& owner,
                                Places& places) {
  constexpr int kInLine = 8;
  constexpr float kBehind = -10;
  IngameManager& battle = *Level::IngameManager();
  const bool isAlly = IsAlly(owner), isRaid = type_ == NetworkGameType::MULTI_PVE;
  const int place = isAlly ? places.allies++ : 0;
  const auto& point =
      owner->team_type == eTeamType::eTeamType_Red ? battle.RedTeamSpawnPoint : battle.BlueTeamSpawnPoint;
  character->Host()->SetParent(nullptr);
  const float spread = isRaid ? Spread() : 0;
  // On a wide field, raid places 0 to 7 are -7.5, -2.5, 2.5 and so on to 27.5; place 8 starts
  // again at -7.5, 10 behind. Outside of raids the spread is 0 and both offsets vanish. Those who
  // aren't allies all count as place 0.
  Stand(*character, point, place >= kInLine ? kBehind * spread : 0,
        kInterval * spread * (static_cast<float>(place % kInLine) - 1.5f));
  character->characterTeam = isAlly ? CharacterTeam::BlueTeam : CharacterTeam::RedTeam;
  character->ParentCharacter = nullptr;
  character->AiController = character->Host()->Get<AI::AIController>();
  character->IsMyPlayerOwnedCharacterForMulti = IsOwn(owner);
  character->isBot = owner->is_bot || !owner->is_connected;
  const bool isPlayed = isHost_ && character->isBot;  // by this client, since nobody else does
  // An absent player's character counts as a bot, and the host plays it: there it has authority,
  // on the other clients not. The player's own characters aren't marked for destruction on
  // removal, those of others are.
  Register(character, networkSceneId, IsOwn(owner) || isPlayed, !IsOwn(owner));
  // The player's own main character stays out of the companion lists; other players' main
  // characters do go in. `m_t_character` must be set, which CreateCharacters has checked before.
  if (IsOwn(owner) && character->characterTableIDX == owner->m_t_character->character_id) return;
  auto& companions = isAlly ? battle.AllyCompanions : battle.EnemyCompanions;
  character->CompanionIndex = static_cast<int>(companions.size());
  companions.push_back(character);
}

Task NetworkSceneManager::CreateProtectionCharacter() {
  IngameManager& battle = *Level::IngameManager();
  co_await battle.CreateProtectionCharacters();
  // Registered under id 0 and, as the monsters are, with authority on the host alone.
  if (battle.ProtectionCharacter) Register(battle.ProtectionCharacter, 0, isHost_, true);
}

void NetworkSceneManager::SetupTestCharacter(const Ref<Character>& character, int networkSceneId, int teamIndex,
                                             bool isMyCharacter) {
  if (!character) return;
  character->Host()->SetParent(nullptr);
  Stand(*character, Level::IngameManager()->RedTeamSpawnPoint, 0, kInterval * (static_cast<float>(teamIndex) - 1.5f));
  character->characterTeam = CharacterTeam::RedTeam;
  Register(character, networkSceneId, isMyCharacter, !isMyCharacter);
}

// Its weapons follow under ids of their own.
void NetworkSceneManager::Register(const Ref<Character>& character, int networkSceneId, bool isOurs, bool isDestroyed) {
  const auto join = [&](const Ref<SceneObject>& object, int id) {
    const Ref<NetworkSceneObject> joined = AddNetworkSceneObject(object);
    joined->SetHasAuthority(isOurs);
    joined->SetIsNeedToDestroyGameObjectOnRemove(isDestroyed);
    SetNetworkSceneObject(id, joined);
    return joined;
  };
  character->NetworkSceneObject = join(character->Host(), networkSceneId);
  if (character->IsMonster()) return;
  for (const auto& weapon : character->Battle->UsingWeaponInfos) {
    const Ref<AttackCollider> striker = weapon ? weapon->WeaponAttackCollider : nullptr;
    if (!striker || !striker->weaponRootTransform) continue;
    // The id grows from weapon to weapon: the first striker gets the character's id plus
    // `weaponIdDigit`, the second plus twice that. Skipped weapons use up no number, so the
    // clients agree only if they find the same weapons in the same order.
    striker->NetworkSceneObject = join(striker->weaponRootTransform, networkSceneId += weaponIdDigit);
  }
}

// ---- Monsters

namespace {

struct Summoned {
  int id, stats, place;
};

std::vector<Summoned> MonstersOf(int waveGroup) {
  std::vector<Summoned> all;
  for (const auto& wave : TBL::WaveTable::WaveTable::All()) {
    if (wave->WaveGroup != waveGroup) continue;
    for (std::size_t i = 0; i < std::size(wave->SummonMonster_ID); ++i) {
      // An id of 0 or less is an empty slot. It must not take an entry, since CreateMonsters
      // matches this list with the room's by position.
      if (wave->SummonMonster_ID[i] <= 0) continue;
      all.push_back({wave->SummonMonster_ID[i], wave->SummonMonster_Status[i], wave->SummonLocation[i]});
    }
  }
  return all;
}

}  // namespace

// The room has numbered them in the order of the table. Without them nobody could win.
Task NetworkSceneManager::CreateMonsters() {
  const IngameSetting& setting = CurrentIngameSetting();
  const auto numbered = setting.MonsterInfoList;
  const std::vector<Summoned> monsters = MonstersOf(setting.WaveGroupID);
  // The two lists are paired by index, so a difference in length refuses them all: the player gets
  // a message and the session is closed.
  if (monsters.empty() || monsters.size() != numbered.size()) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, "wave monster table record count is wrong");
    Global::Screens().ShowMessage(RoomRefusal(GameSlice::eErrorCode::FAILURE).what());
    if (const auto& session = Global::NetworkManager()->NetworkGameSessionProxy()) session->CloseSession();
    co_return;
  }
  IngameManager& battle = *Level::IngameManager();
  for (std::size_t i = 0; i < monsters.size(); ++i) {
    const auto [id, stats, place] = monsters[i];
    // A single entry that doesn't match costs only that monster; the others keep their index and
    // thus their id.
    if (!numbered[i] || numbered[i]->mon_id != id) continue;
    const Ref<Character> monster = co_await Engine::Want<Ref<Character>>(
        Setting(), [&](auto give) { return battle.CreateMonster(id, stats, place, give); });
    if (!monster) continue;
    monster->isMinion = static_cast<MonsterCharacter&>(*monster).monsterType < MonsterType::Boss;
    Register(monster, numbered[i]->net_id, isHost_, true);
    if (id != setting.BossMonsterID) continue;
    // The boss is held as enemy boss and target, and not among the summons as well.
    std::erase(battle.EnemySummons, monster);
    battle.SetEnemyBossCharacter(monster);
    battle.SetTarget(monster);
    if (const auto page = setting.IngameBattlePage) page->SetMonsterHPGauage(monster);
  }
}
