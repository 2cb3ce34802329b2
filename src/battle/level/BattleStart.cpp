/*
 * Builds up a battle in steps that wait for one another. OnGameStart clears what is left, has the
 * characters made, initializes them with their animators paused and waits until they have landed.
 * The creation steps give each character a team and put it in its place through Stand. AI, first
 * phases and animators are started by separate methods, while InitWaveMonster runs the whole
 * sequence for a single monster. The methods share allCharacters_ and the members for the roles:
 * PlayerCharacter, AllyCompanions, ProtectionCharacter, EnemySummons and enemyBossCharacter_.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/GuidedProjectile.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"
#include "battle/level/WaveManager.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/ConstValues.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/Utility.h"
#include "engine/Time.h"
#include "player/DataExtension.h"
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "tables/HuntTable.h"
#include "tables/MessageTable.h"
#include "tables/MonsterStatusInfo.h"

#include <algorithm>
#include <fmt/format.h>

// The start of a battle: who takes part, where they stand, and how they are made ready.

using Database::game::t_companion;
using Profile = LogManager::LocalElaspsedProfile;

// The GameMode of a hunt in which CreateProtectionCharacters adds somebody to protect.
static constexpr int kBaseDefense = 2;

// What is left of a battle that was fought in this level before goes first.
Task IngameManager::OnGameStart() {
  const Profile profile("IngameManager.OnGameStart", "");
  Global::LogManager()->AddLog(LOG_TYPE::INGAME, "InGlobal.Global.GameManager.OnGameStart()");
  FinalizeCharacters();
  if (PlayerCamera) {
    PlayerCamera->Detach();
    PlayerCamera->SetGrayScale(false);
  }
  // Launchers that hang under a character are left alone here; those that stand free in the scenes
  // go after their own fade-out time.
  for (const auto& launcher : FindAllInScenes<GuidedProjectileLauncher>()) {
    if (!launcher->Host()->GetAbove<Character>()) launcher->DestroyDelay(launcher->fadeOutTime);
  }
  SetTimeToNormalSpeed();
  ClearDestructedBodys();
  // Comes before CreateCharacters, whose steps place the characters at spawn points.
  if (CharacterSpawnPointManager) CharacterSpawnPointManager->SetSpawnPoints();
  co_await CreateCharacters();
  // Other players' characters are as strong against each other as the room says.
  if (!CurrentIngameSetting().NetworkScene) Tolvane::Status::CurrentConstValues().InitFactorData();
  SetPlayerCameraViewTarget(nullptr, 0);
  UpdateAllCharacters();
  {
    const Profile preparing("IngameManager.OnGameStart.InitializeForIngame", "");
    // Walks a copy, so that the loop stays valid if initializing a character changes
    // allCharacters_.
    for (const Ref<Character>& character : Characters(allCharacters_)) InitCharacter(*character);
  }
  const IngameSetting& setting = CurrentIngameSetting();
  // The guild's saved health goes in after InitCharacter has run, so that nothing done there can
  // replace it.
  if (setting.Mode().isBossOfGuild && enemyBossCharacter_) {
    enemyBossCharacter_->Battle->SetHealthPoint(setting.GuildRaidBossStartHp);
  }
  InitializeRippleEffect();
  co_await CharacterWaitForLanding();
}

Task IngameManager::CreateCharacters() {
  // In a battle of several players the room makes the characters. The steps below are skipped even
  // if there is no room.
  if (CurrentIngameSetting().IsMultiPlayerGame()) {
    if (NetworkScene* const room = CurrentIngameSetting().NetworkScene) co_await room->CreateCharacters();
    co_return;
  }
  // The player comes first, because CreateCompanions makes PlayerCharacter the parent of each
  // companion and hands it to the gauges.
  co_await CreatePlayer();
  co_await CreateCompanions();
  co_await CreateProtectionCharacters();
  co_await CreateMonsters();
}

// ---- Who takes part

void Stand(Character& character, const Ref<SpawnPoint>& point, float ahead, float right) {
  // The shifts `ahead` and `right` follow the directions in which the point faces, not those of
  // the world. Without a point the character stays where it is, but is still reset and switched on
  // below.
  const Ref<SceneObject> host = character.Host();
  if (point) {
    const Ref<SceneObject> mark = point->Host();
    Vector3 place = point->GetSpawnPosition() + mark->Forward() * ahead + mark->Right() * right;
    // The level's ground height replaces the height of the point: with ground at 3 the character
    // starts at 3.02.
    const Ref<LevelSetting> level = Level::IngameManager()->LevelSetting;
    if (level) place.y = level->groundColliderHeight + 0.02f;  // the battle waits for whoever falls
    host->SetPosition(place);
    host->SetRotation(LookRotation(mark->Forward(), host->Rotation()));
    host->SetLocalScale({1, 1, 1});
  }
  // Read after the move above, so that it is the new place and not the one where the character
  // stood before.
  character.Movement->TargetDeathPosition = host->Position();
  character.Movement->Initalize();  // it was put there: the way from where it was is no speed
  character.Battle->IsAutoDestroyAfterDeathFall = false;
  character.Part->ResetTrailMufflers();
  SetActive(host, true);
}

namespace {

const Database::game::GameTables* Tables() { return Global::DataManager()->GameDataTable().get(); }

auto Allies() { return CurrentIngameSetting().Mode().allies; }

// The share is a part of 1, and the cast drops fractions: 0.25 of a maximum of 1001 sets 250
// points.
void SetHealthShare(Character& character, float share) {
  character.Battle->SetHealthPoint(static_cast<int>(static_cast<float>(character.Battle->MaxHealthPoint()) * share));
}

using Companions = std::vector<std::shared_ptr<t_companion>>;

// Ids of 0 or less and ids without a companion record are passed over, so the list can be shorter
// than the selection it came from.
void AddOwned(Companions& companions, int id) {
  if (id <= 0) return;
  if (const auto companion = DataExtension::Function::GetCompanionData(*Tables(), id)) companions.push_back(companion);
}

// The player's first, then the opponent's.
Companions CompanionsOfBattle() {
  Companions companions;
  const auto& tables = *Tables();
  // Members of the party with no health left are not put on the list, so they are not created for
  // this fight.
  if (Allies() == BattleMode::Challenge) {
    if (!tables.m_t_arena_challenge) return companions;
    for (const auto& member : tables.m_t_arena_challenge->companion_info) {
      if (member && member->is_party && member->hp > 0) AddOwned(companions, member->character_id);
    }
  } else if (Allies() == BattleMode::Companions) {
    if (!tables.m_t_companion_battle) return companions;
    for (const int id : tables.m_t_companion_battle->selected_character_ids) AddOwned(companions, id);
    // The opponent's records come straight from the user who was chosen as opponent, as they are
    // not looked up among the player's own companions. The search ends at the first user with that
    // uid.
    for (const auto& user : tables.m_t_companion_battle->battle_user_list) {
      if (!user || user->uid != CurrentIngameSetting().CompanionBattleUID) continue;
      std::ranges::copy_if(user->companion_list, std::back_inserter(companions),
                           [](const auto& companion) { return companion != nullptr; });
      break;
    }
  } else if (Allies() == BattleMode::Group && tables.m_t_companion_hunt_group) {
    for (const int id : tables.m_t_companion_hunt_group->selected_character_ids) AddOwned(companions, id);
  }
  // Stays empty for a mode whose allies are Nobody, such as the tutorial, and where the mode's
  // record is absent.
  return companions;
}

}  // namespace

Task IngameManager::CreatePlayer() {
  // A companion battle makes no player character here, so code that uses PlayerCharacter has to
  // test it first.
  if (!Tables() || !Tables()->m_t_character || Allies() == BattleMode::Companions) co_return;
  const auto record = Tables()->m_t_character;
  CharacterRequest request;
  request.id = record->character_id;
  request.level = record->level;
  request.isPlayerOwnedCharacter = true;
  PlayerCharacter = co_await GetCharacter(request, Setting());
  if (!PlayerCharacter) co_return;
  Character& player = *PlayerCharacter;
  player.characterTeam = CharacterTeam::BlueTeam;
  Stand(player, BlueTeamSpawnPoint);
  if (Allies() == BattleMode::Challenge && Tables()->m_t_arena_challenge) {
    SetHealthShare(player, Tables()->m_t_arena_challenge->character_hp);
  }
  PlayerController = GivePlayerController(player);
  // The mode is loaded before it is read for the controller. SetActiveCharacterAIs later looks at
  // the controller's copy to decide whether the player's AI runs.
  CurrentIngameSetting().LoadAutoBattleMode();
  PlayerController->IsAutoBattleMode = CurrentIngameSetting().LocalAutoBattleMode();
  // This character can change into another body, which is preloaded at the same level so that the
  // change needn't wait for it in the middle of the battle.
  constexpr int kChangesItsBody = 1, kItsOtherBody = 11;
  if (player.characterTableIDX == kChangesItsBody) {
    Global::CharacterManager()->PreloadCharacter(kItsOtherBody, record->level);
  }
}

Task IngameManager::CreateCompanions() {
  constexpr float kAhead = 7, kInterval = 5;
  // Both lists are built anew and receive the same characters in the same order.
  AllyCompanions.clear();
  CompanionCharacter.clear();
  const Companions records = Tables() ? CompanionsOfBattle() : Companions();
  const bool isCompanionBattle = Allies() == BattleMode::Companions;
  for (std::size_t i = 0; i < records.size(); ++i) {
    // Relies on CompanionsOfBattle putting the player's companions first, and on both sides
    // bringing equally many: of six records, 0 to 2 are ours and 3 to 5 the opponent's.
    const bool isOurs = !isCompanionBattle || i < records.size() / 2;
    CharacterRequest request;
    request.id = records[i]->character_id;
    request.level = records[i]->level;
    request.isPlayerOwnedCharacter = isOurs;
    if (!isOurs) request.companion = records[i];
    const Ref<Character> made = co_await GetCharacter(request, Setting());
    if (!made) continue;
    Character& companion = *made;
    companion.characterTeam = isOurs ? CharacterTeam::BlueTeam : CharacterTeam::RedTeam;
    // Centres the row: three records give -1, 0 and 1, which the interval turns into shifts of -5,
    // 0 and 5. The place comes from the record's number, so a companion who couldn't be made
    // leaves a gap.
    const float place = static_cast<float>(i) - static_cast<float>(records.size() - 1) / 2;
    Stand(companion, isOurs ? BlueTeamSpawnPoint : RedTeamSpawnPoint, kAhead, kInterval * place);
    companion.ParentCharacter = PlayerCharacter;
    companion.AiController = companion.Host()->Get<AI::AIController>();
    // Counts only those who were made, unlike `i`: if the first of three fails, the second gets 0,
    // which is also its position in AllyCompanions.
    companion.CompanionIndex = static_cast<int>(AllyCompanions.size());
    // The hp of a challenge's record is a share of the maximum and not a number of points, hence
    // SetHealthShare.
    if (Allies() == BattleMode::Challenge) {
      const auto& party = Tables()->m_t_arena_challenge->companion_info;
      const auto member = std::ranges::find_if(
          party, [&](const auto& info) { return info && info->character_id == companion.characterTableIDX; });
      if (member != party.end()) SetHealthShare(companion, (*member)->hp);
    }
    AllyCompanions.push_back(made);
    CompanionCharacter.push_back(made);
  }
  // Runs after the loop, when the list is complete, and also with no companions, so that the page
  // then gets an empty list.
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->SetGaugeTargets(PlayerCharacter, AllyCompanions);
}

Task IngameManager::CreateProtectionCharacters() {
  constexpr float kAhead = 15;
  // The member is emptied before the release, so that nobody reaches the old character through it
  // while a new one loads, or when this battle has nobody to protect.
  if (const Ref<Character> old = std::exchange(ProtectionCharacter, nullptr)) {
    Global::CharacterManager()->ReleaseCharacter(old);
  }
  const auto rules = CurrentIngameSetting().MonterHuntGameType;
  if (!rules || rules->GameMode != kBaseDefense || rules->ProtectionCharacterID <= 0) co_return;
  CharacterRequest request;
  request.id = rules->ProtectionCharacterID;
  request.level = rules->ProtectionCharacterLevel;
  ProtectionCharacter = co_await GetCharacter(request, Setting());
  if (!ProtectionCharacter) co_return;
  ProtectionCharacter->characterTeam = CharacterTeam::BlueTeam;
  ProtectionCharacter->IsProtectionCharacter = true;
  Stand(*ProtectionCharacter, BlueTeamSpawnPoint, kAhead);
}

// ---- Monsters

Task IngameManager::ClearMonsters() {
  // The members are emptied before their monsters are destroyed, so that nothing finds a destroyed
  // one through them.
  Characters monsters = std::exchange(EnemySummons, {});
  monsters.push_back(std::exchange(enemyBossCharacter_, nullptr));
  for (const Ref<Character>& monster : monsters) Global::CharacterManager()->DestroyMonster(monster);
  UpdateAllCharacters();
  co_await EndOfFrame();
}

Task IngameManager::CreateMonsters() {
  // A group below 1 starts no wave. Otherwise the old monsters are cleared first, the manager
  // learns its group before it starts, and OnGameStart goes on only after WaitWave has finished.
  if (const int group = CurrentIngameSetting().WaveGroupID; group >= 1) {
    co_await ClearMonsters();
    waveManager_->Init(group, nullptr);
    waveManager_->StartWave();
    co_await waveManager_->WaitWave();
  }
  if (Global::GameManager()->Setting()->_companionBattle) co_await ClearMonsters();
}

Task IngameManager::CreateMonster(int id, int statID, int spawnIndex, Give onFinish) {
  const Ref<Character> made = co_await GetMonster(id, statID, Setting());
  if (!made) {
    LogError(
        fmt::format("InGlobal.Global.GameManager.OnCreateCharacters() - monsterTableData.Resource_path is NULL or "
                    "EMPTY! [id : {} statId : {}",
                    id, statID));
    co_return;
  }
  Character& monster = *made;
  // An index that the level doesn't have is logged and replaced by 0. If the level has no monster
  // points at all, the call of Stand below takes the red team's point instead.
  if (spawnIndex < 0 || spawnIndex >= std::ssize(MonsterSpawnPoint)) {
    LogError(fmt::format("Monster {} is to appear at point {}, which this level doesn't have.", id, spawnIndex));
    spawnIndex = 0;
  }
  monster.characterTeam = CharacterTeam::RedTeam;
  // InitWaveMonster sets the first flag when it begins and the second when the monster is ready to
  // fight.
  monster.isWaveMonster = monster.isWaveMonsterInitOk = false;
  Stand(monster,
        MonsterSpawnPoint.empty() ? RedTeamSpawnPoint : MonsterSpawnPoint[static_cast<std::size_t>(spawnIndex)]);
  // The boss is kept apart from the others because OnGameStart looks for it there to give it the
  // guild's saved health.
  if (monster.IsBoss()) {
    enemyBossCharacter_ = made;
  } else {
    EnemySummons.push_back(made);
  }
  // Reached only for a monster that has been made, placed and entered above.
  onFinish(made);
}

// Takes one monster through the whole preparation: initializing, landing, AI, first phase and
// animator. The Ref is passed by value because a coroutine's reference parameter could dangle
// while it waits. It is tested again after the waits, as the monster may be gone by then.
Task IngameManager::InitWaveMonster(Ref<Character> monster, int statID, bool isIntroduced) {
  monster->isWaveMonster = true;
  const auto page = CurrentIngameSetting().IngameBattlePage;
  if (isIntroduced) {
    SetShowIngameUIs(false);
    const auto stats = TBL::MonsterStatusInfo::MonsterStatusInfo::Find(statID);
    if (page && stats) page->ShowCutSceneWidget(monster->characterTableIDX, stats->Level);
  }
  InitCharacter(*monster);
  UpdateAllCharacters();
  // With an introduction this wait is left out, and the loop on the cut-scene below holds the
  // monster back instead.
  if (!isIntroduced) co_await CharacterWaitForLanding();
  InitAI(monster);
  if (monster && monster->AiController) co_await monster->AiController->SelectFirstBattlePhase(true);
  if (monster) InitAnimation(*monster);
  while (IsPlayingCutscene()) co_await EndOfFrame();
  // Set only after the cut-scene has ended, so that whoever reads the flag finds AI, phase and
  // animator already begun.
  if (monster) monster->isWaveMonsterInitOk = true;
  // The interface comes back only while the battle is running; SetActiveCharacterAIs tests the
  // same flag by itself.
  if (isInBattle_) SetShowIngameUIs(true);
  SetActiveCharacterAIs(true);
}

Task IngameManager::ShowWaveMessage(int id) {
  using namespace TBL::MessageTable;
  // Only the first message of a sequence is used, together with the first start time. If either
  // record is absent, nothing is shown.
  const auto sequence = MessageSequence::Find(id);
  const auto message = sequence ? Message::Find(sequence->messageID[0]) : nullptr;
  if (!message) co_return;
  co_await Seconds(sequence->startTime[0]);
  // The page is asked for after the delay, because it may have changed or gone in the meantime.
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->AddNoticeMessage(message->Text);
}

void IngameManager::SetTarget(const Ref<Character>& monster) {
  // A target that the player already has is kept. Otherwise the AI and the camera are given the
  // same monster, so that they don't part ways.
  if (!PlayerCharacter || PlayerCharacter->TargetCharacter()) return;
  if (PlayerCharacter->AiController) PlayerCharacter->AiController->SetTargetCharacter(monster);
  PlayerCharacter->SetCameraTargetCharacter(monster);
}

void IngameManager::OnDead(int monsterID) { waveManager_->OnDead(monsterID); }
bool IngameManager::NeedCutScene() const { return waveManager_->NeedCutScene(); }
TBL::WaveTable::WaveTable::Handle IngameManager::CurrentWaveData() const { return waveManager_->CurrentWaveData(); }

// Only prepares the wave: StartManualWave sets it going and has to be called afterwards.
void IngameManager::InitManualWave(int groupID, Callback<> onFinishWave) {
  waveManager_->Init(groupID, std::move(onFinishWave));
}
void IngameManager::StartManualWave() { waveManager_->StartMaunalWave(); }

// ---- How they are made ready

// Its animator stands still until `InitAnimation`.
void IngameManager::InitCharacter(Character& character) {
  const auto prepare = [](Character& body) {
    SetEnabled(Ref<Component>(&body), true);
    body.SetIsAnimatorPauseState(true);
    body.InitializeForIngame();
    body.Battle->InitializeBattleState();
    body.IsCheckingGroundBound = true;
  };
  prepare(character);
  // A character that stands in for another has its original prepared too, and InitAnimation later
  // wakes both in the same way.
  if (character.OriginalCharacter) prepare(*character.OriginalCharacter);
  if (Global::GameManager()->IsHighQulityLevel()) SetActive(character.circleShadow, false);
}

void IngameManager::InitAI(const Ref<Character>& character) {
  if (!character || !character->AiController) return;
  // The owner is set first, so that Initialize can already rely on it.
  character->AiController->Owner = character;
  character->AiController->Initialize();
}

// Ends the pause that InitCharacter began, so it belongs after that call.
void IngameManager::InitAnimation(Character& character) {
  const auto begin = [](Character& body) {
    body.SetIsAnimatorPauseState(false);
    body.Animation->InitializeAnimator(true);
  };
  begin(character);
  if (character.OriginalCharacter) begin(*character.OriginalCharacter);
}

// Whoever is still in the air after five seconds doesn't hold up the battle.
Task IngameManager::CharacterWaitForLanding() {
  constexpr double kLongestWait = 5;
  const Profile profile("IngameManager.OnGameStart.CharacterSetting", "");
  const double start = Time().now;
  // Missing, released and dead characters count as landed, or they would hold up the others.
  // Asking also switches on the character controller of whoever is left.
  const auto isLanded = [](const Ref<Character>& character) {
    if (!character || character->IsReleasedCharacter || character->IsDead()) return true;
    character->Movement->EnableCharacterController(true);
    return character->Movement->IsOnGround();
  };
  for (bool isWaiting = true; isWaiting;) {
    isWaiting = false;
    // The operator doesn't stop at the first one in the air, so isLanded runs for everybody in
    // each round and switches on all the controllers it should.
    for (const Ref<Character>& character : allCharacters_) isWaiting |= !isLanded(character);
    isWaiting &= Time().now - start <= kLongestWait;
    // At least one frame passes here, even if everybody is on the ground from the start.
    co_await EndOfFrame();
  }
  // Applies also to those who were still in the air when the time ran out.
  for (const Ref<Character>& character : allCharacters_) {
    if (character) character->Movement->IsNoAuthorityMovingState = false;
  }
}

void IngameManager::InitializeCharacterAI() {
  for (const Ref<Character>& character : Characters(allCharacters_)) InitAI(character);
}

// One after another: a phase may bring a cut-scene, or somebody new.
Task IngameManager::SelectFirstBattlePhaseInCharacterAI() {
  // Goes by index and reads the size anew each time, since the list may grow during the wait and a
  // growing vector would invalidate iterators.
  for (std::size_t i = 0; i < allCharacters_.size(); ++i) {
    const Ref<Character> character = allCharacters_[i];
    if (!character || !character->AiController) continue;
    character->AiController->Owner = character;
    co_await character->AiController->SelectFirstBattlePhase(true);
  }
}

void IngameManager::ActivateCharacterAnimators() {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (character) InitAnimation(*character);
  }
}

// The player's own only in auto battle, the others only where this client decides about them.
void IngameManager::SetActiveCharacterAIs(bool isActive) {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (!character) continue;
    const bool isOurs = character == PlayerCharacter ? PlayerController && PlayerController->IsAutoBattleMode
                                                     : character->HasAuthority();
    // A call sets each AI on or off, so it also stops those that no longer qualify. Until
    // isInBattle_ is true they stay off, even when isActive is true.
    SetEnabled(character->AiController, isActive && isInBattle_ && isOurs);
  }
}

void IngameManager::PlayAllCharacterReviveEffects() {
  for (const Ref<Character>& character : allCharacters_) {
    if (character && character->Battle->reviveEffect) Utility::ResetActiveSelfDelay(character->Battle->reviveEffect);
  }
}
