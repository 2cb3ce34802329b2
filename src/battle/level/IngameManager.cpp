/*
 * Carries the battle's manager from level start to level end and keeps track of who takes part.
 * OnLevelStart finds the level's objects and hooks into the game's events, Update drives the
 * clock, the effects and the end checks each frame, and OnLevelEnd unhooks and cleans up.
 * Characters are held in single members and in lists by role; allCharacters_ is a flat copy of
 * these. Whoever changes them must call UpdateAllCharacters before the searches and team counts
 * can see it.
 */
#include "battle/level/IngameManager.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/DestructableBody.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"
#include "battle/level/WaveManager.h"
#include "battle/movement/CharacterMovement.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "network/requests/SingleGameRequests.h"
#include "tables/Messages.h"

#include <algorithm>
#include <stdexcept>

IngameManager::IngameManager() : waveManager_(std::make_unique<Tolvane::Systems::WaveManager>(*this)) {}
// Defined here, where WaveManager.h is included, because unique_ptr needs the complete type to
// destroy it.
IngameManager::~IngameManager() = default;

void IngameManager::OnLevelStart(const Ref<ManagerSetting>& managerSetting) {
  setting_ = CastTo<IngameManagerSetting>(managerSetting);
  // Thrown before anything is created or hooked up, so a failed start leaves no handlers behind.
  if (!setting_) throw std::invalid_argument("IngameManagerSetting is null.");
  CreateRootObject("IngameManager");
  InitializeRippleEffect();
  InitializeSkillWarningTexts();
  // The leading :: names the type, which the member of the same name hides inside this class.
  PlayerCamera = FindInScenes<::PlayerCamera>();
  LevelSetting = FindInScenes<::LevelSetting>();
  CharacterSpawnPointManager = FindInScenes<::CharacterSpawnPointManager>();
  if (Global::GameManager()) {
    Global::GameManager()->Setting()->OnUnlockAllGameContents.Add({this, &IngameManager::OnUnlockAllGameContents});
  }
  if (Global::LogManager()) {
    Global::LogManager()->Setting()->OnDrawExtraMenuGUI.Add({this, &IngameManager::OnDrawLogMenuGUI});
  }
  if (NetworkManager* const network = Global::NetworkManager()) {
    // Assigned and not added: each is a single slot, and the manager of a later level takes it
    // over.
    Requests<SingleGameRequests>().DescribeOutcome = {this, &IngameManager::DescribeOutcome};
    network->LoseBattle = {this, &IngameManager::LoseBattle};
  }
}

void IngameManager::OnLevelEnd() {
  if (Global::GameManager()) {
    // Must name the same object and method as the Add in OnLevelStart to match it.
    Global::GameManager()->Setting()->OnUnlockAllGameContents.Remove({this, &IngameManager::OnUnlockAllGameContents});
  }
  if (Global::LogManager()) {
    Global::LogManager()->Setting()->OnDrawExtraMenuGUI.Remove({this, &IngameManager::OnDrawLogMenuGUI});
  }
  StopPreviousCutScene();
  waveManager_->ClearWave();
  DestroyRootObject();
  // The end of a battle hides the interface, so it is shown again for whatever comes next.
  SetShowIngameUIs(true);
}

// A missing text is an empty warning.
void IngameManager::InitializeSkillWarningTexts() {
  // Replaces the English defaults that the header gives these members.
  NotEnoughSpMessage = GetMessageText(140010);
  ExceededSkillCountMessage = GetMessageText(140011);
  CoolTimeMessage = GetMessageText(140012);
  NotEnoughEpMessage = GetMessageText(140013);
  TooFarAttackMessage = GetMessageText(140017);
  TooNearAttackMessage = GetMessageText(140018);
  TargetDisableStateMessage = GetMessageText(140019);
}

std::string IngameManager::GetMessageText(int id) { return System::Linq::MessageExtentions::UITextMessage(id); }

void IngameManager::Update() {
  SampleFrameRate();
  UpdateBattleTime();
  UpdateSlowTime();
  UpdateRippleEffect();
  UpdatePlayerCameraSettings();
  // Comes after UpdateBattleTime because it compares BattleElapsedTime with the limit.
  CheckIsGameOver();
  UpdateLightEffectTime();
  UpdateCullingCharacter();
  // Companion battles are decided by counting both teams each frame, not by a boss or by waves.
  if (CurrentIngameSetting().Mode().allies == BattleMode::Companions) UpdateCompanionBattle();
}

// ---- How fast the device is

void IngameManager::SampleFrameRate() {
  const Clock& clock = Time();
  if (clock.delta <= 0) return;  // a pause says nothing
  sampleTimeLeft_ -= clock.delta;
  // The delta is scaled time, so the scale is divided out: at half speed and 60 frames a second,
  // delta is 1/120 and 0.5 / (1/120) gives 60 again.
  rateSum_ += clock.scale / clock.delta;
  ++sampledFrames_;
  if (sampleTimeLeft_ > 0) return;
  // A ring: the 51st average goes to slot 50 % 50 = 0 and overwrites the oldest.
  frameRates_[static_cast<std::size_t>(frameRateCount_++) % frameRates_.size()] =
      rateSum_ / static_cast<float>(sampledFrames_);
  sampleTimeLeft_ = kSampleTime;
  rateSum_ = 0;
  sampledFrames_ = 0;
}

float IngameManager::GetAccumulatedAVGSamples() const {
  // Until the ring is full, only the slots written so far are averaged; before the first sample is
  // complete the answer is 0.
  const std::size_t count = std::min(static_cast<std::size_t>(frameRateCount_), frameRates_.size());
  float sum = 0;
  for (std::size_t i = 0; i < count; ++i) sum += frameRates_[i];
  return count == 0 ? 0 : sum / static_cast<float>(count);
}

// ---- Who takes part

void IngameManager::UpdateAllCharacters() {
  allCharacters_.clear();
  // Leaves out null but not duplicates: a character in two lists appears twice. An entry can still
  // become null later, so those who walk the list test for it.
  const auto add = [this](const Ref<Character>& character) {
    if (character) allCharacters_.push_back(character);
  };
  add(PlayerCharacter);
  add(ProtectionCharacter);
  std::ranges::for_each(AllyCompanions, add);
  std::ranges::for_each(AllySummons, add);
  // Only the boss is left out when dead. Other dead stay until removed, and UpdateCompanionBattle
  // relies on that for its kill count.
  if (enemyBossCharacter_ && !enemyBossCharacter_->Battle->IsDeathState) add(enemyBossCharacter_);
  std::ranges::for_each(EnemyCompanions, add);
  std::ranges::for_each(EnemySummons, add);
}

void IngameManager::SetEnemyBossCharacter(const Ref<Character>& boss) {
  if (boss == enemyBossCharacter_) return;
  // allCharacters_ keeps the earlier boss until the next UpdateAllCharacters.
  enemyBossCharacter_ = boss;
  SetPlayerCameraViewTarget(nullptr, 0);
}

void IngameManager::SetIsInBattle(bool isInBattle) {
  // Setting the same value again must not reset the clock of a running battle.
  if (isInBattle == isInBattle_) return;
  isInBattle_ = isInBattle;
  if (!isInBattle) return;
  BattleElapsedTime = 0;
  UpdateAllCharacters();
}

void IngameManager::SetShowIngameUIs(bool show) {
  // Kept even when there is no game manager or page to tell, so ShowIngameUIs still answers with
  // the last wish.
  showIngameUIs_ = show;
  if (!Global::GameManager()) return;
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->ShowIngameUIs(show);
}

bool IngameManager::CheckCharacterInList(const Ref<Character>& character) const {
  return std::ranges::find(allCharacters_, character) != allCharacters_.end();
}

// The character must not be null, as its team is read. isActionEnable has to match exactly: false
// finds those who cannot act, not everybody. With sameTeam false the character itself is never
// found, whatever includeMe says.
IngameManager::Characters IngameManager::GetCharacters(const Ref<Character>& character, bool includeMe, bool sameTeam,
                                                       bool isActionEnable) const {
  Characters found;
  for (const Ref<Character>& other : allCharacters_) {
    if (!other || (!includeMe && other == character)) continue;
    if ((other->characterTeam == character->characterTeam) == sameTeam &&
        other->Battle->IsActionEnableState() == isActionEnable) {
      found.push_back(other);
    }
  }
  return found;
}

// Clears the lists only. The player, the boss and the ProtectionCharacter are single members, and
// the rebuild adds them again while they are set.
void IngameManager::RemoveCharacterFromList(const Ref<Character>& character) {
  for (Characters* list : {&MoribundCharacterList, &AllyCompanions, &AllySummons, &EnemyCompanions, &EnemySummons}) {
    // Those that are gone go too: a character in its last hook is equal to none of them later.
    std::erase_if(*list, [&](const Ref<Character>& other) { return !other || other == character; });
  }
  UpdateAllCharacters();
}

void IngameManager::RemoveAllCharacters() {
  // Walks over a copy, since destroying a character can lead to RemoveCharacterFromList, which
  // rebuilds allCharacters_.
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (character) DestroyNow(character->Host());
  }
  // Emptied last, in case the list was rebuilt on the way.
  allCharacters_.clear();
}

void IngameManager::KillAllEnemyCharacters() {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    // Every team other than BlueTeam is an enemy here.
    if (character && character->characterTeam != CharacterTeam::BlueTeam) character->Battle->Die();
  }
}

void IngameManager::DestroyPlayerCharacter() {
  if (PlayerCharacter) DestroyNow(PlayerCharacter->Host());
  PlayerCharacter = nullptr;
}

// The gap between two bodies, on the ground; what lies inside the reviver's body has one too.
static float Gap(const Character& a, const Character& b) {
  Vector3 offset = b.Battle->CenterTransform()->Position() - a.Battle->CenterTransform()->Position();
  offset.y = 0;
  const float distance = Length(offset), radii = a.Boundary() + b.Boundary();
  // With radii 1 for a and 0.5 for b, a distance of 3 gives 3 - 1.5 = 1.5. At 0.7 they overlap,
  // and it gives |0.7 - (1 - 0.5)| = 0.2. The order matters: a is the reviver.
  return std::abs(distance - (distance < radii ? a.Boundary() - b.Boundary() : radii));
}

// Returns the first in list order who is near enough, not the nearest. checkDistance is measured
// between the bodies, not their centres.
Ref<Character> IngameManager::FindNearMoribundCharacter(const Ref<Character>& reviver, float checkDistance,
                                                        bool ignorePreoccupiedTarget) const {
  if (!reviver) return nullptr;
  for (const Ref<Character>& fallen : MoribundCharacterList) {
    if (!fallen || fallen == reviver || fallen->characterTeam != reviver->characterTeam) continue;
    const CharacterBattle& battle = *fallen->Battle;
    // Being in the list is not enough: an entry may have been revived or have died since.
    if (!battle.IsMoribundState || battle.IsDeathState) continue;
    if (ignorePreoccupiedTarget && battle.IsSelectedAsAutoReviveTarget) continue;
    if (Gap(*reviver, *fallen) <= checkDistance) return fallen;
  }
  return nullptr;
}

void IngameManager::ActivateRandomDodge() {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (!character || character->characterTeam != CharacterTeam::BlueTeam) continue;
    const bool isPlayers = character == PlayerCharacter;
    // The player's own character dodges only in auto battle while the user is not steering.
    // Without a PlayerController it does not dodge; the rest of the blue team does in any case.
    const bool isLeftAlone =
        PlayerController && PlayerController->IsAutoBattleMode && !PlayerController->IsControllingByUser();
    if (!isPlayers || isLeftAlone) character->Movement->RandomDodge();
  }
}

// Summons and the ProtectionCharacter are not asked, and characters without a NetworkSceneObject
// are passed over.
void IngameManager::SetNeedToSendNetworkInfo() {
  const auto ask = [](const Ref<Character>& character) {
    if (character && character->NetworkSceneObject) character->NetworkSceneObject->SetNeedToSendNetworkInfo();
  };
  ask(enemyBossCharacter_);
  std::ranges::for_each(EnemyCompanions, ask);
  ask(PlayerCharacter);
  std::ranges::for_each(AllyCompanions, ask);
}

Ref<SceneObject> IngameManager::FindLevelAnchor(int index) const {
  const Ref<::LevelSetting> level = Global::GameManager() ? Global::GameManager()->GetData<::LevelSetting>() : nullptr;
  // The sign is tested before the cast, which would turn a negative index into a huge one.
  if (!level || index < 0 || static_cast<std::size_t>(index) >= level->levelAnchors.size()) return nullptr;
  return level->levelAnchors[static_cast<std::size_t>(index)];
}

void IngameManager::ClearDestructedBodys() {
  // No list of these bodies is kept, so the scenes are searched on each call.
  for (const Ref<DestructedBody>& body : FindAllInScenes<DestructedBody>()) Destroy(body->Host());
}
