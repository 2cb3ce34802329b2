#pragma once
#include "battle/Forward.h"
#include "core/ManagerBase.h"
#include "engine/Math.h"
#include "engine/Task.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace GameSlice {
enum class eGameResult : std::int32_t;
}

// Also owns the battle's tasks: they end with its scene.
class IngameManagerSetting : public ManagerSetting {};

// A manager that lives as long as one level: `OnLevelStart` and `OnLevelEnd` are its beginning and its end.
template <class T>
class LevelManager : public ManagerBase<T> {
 public:
  using Manager::OnLevelStart;
  virtual void OnLevelStart(const Ref<ManagerSetting>& /*managerSetting*/) {}
};

// The present battle: who takes part and what they are in it, its clock and camera, its start and its end.
// `Level::IngameManager()` is null outside a battle.
class IngameManager : public LevelManager<IngameManagerSetting> {
 public:
  using Characters = std::vector<Ref<Character>>;

  IngameManager();
  ~IngameManager() override;

  // The level.
  Ref<::LevelSetting> LevelSetting;
  Ref<::CharacterSpawnPointManager> CharacterSpawnPointManager;
  Ref<SpawnPoint> BlueTeamSpawnPoint, RedTeamSpawnPoint;
  std::vector<Ref<SpawnPoint>> MonsterSpawnPoint;

  // Who takes part.
  Ref<Character> PlayerCharacter;
  Ref<::PlayerController> PlayerController;
  Ref<::PlayerCamera> PlayerCamera;
  Characters CompanionCharacter;  // made for this level, kept for a second try
  Characters AllyCompanions, AllySummons;
  Ref<Character> ProtectionCharacter;
  Characters EnemyCompanions, EnemySummons;
  Characters MoribundCharacterList;
  const Ref<Character>& EnemyBossCharacter() const { return enemyBossCharacter_; }
  void SetEnemyBossCharacter(const Ref<Character>& boss);
  // All of these, made anew by `UpdateAllCharacters`. Who may change the battle while walking over it walks over a
  // copy.
  const Characters& AllCharacters() const { return allCharacters_; }
  void UpdateAllCharacters();
  bool CheckCharacterInList(const Ref<Character>& character) const;
  Characters GetCharacters(const Ref<Character>& character, bool includeMe, bool sameTeam, bool isActionEnable) const;
  void RemoveCharacterFromList(const Ref<Character>& character);
  void RemoveAllCharacters();
  void KillAllEnemyCharacters();
  void DestroyPlayerCharacter();
  Ref<Character> FindNearMoribundCharacter(const Ref<Character>& reviver, float checkDistance,
                                           bool ignorePreoccupiedTarget) const;
  Ref<SceneObject> FindLevelAnchor(int index) const;

  // Its course.
  bool IsTutorial = false;
  bool IsInBattle() const { return isInBattle_; }
  void SetIsInBattle(bool isInBattle);
  float BattleElapsedTime = 0, BattleTimeExtended = 0;
  int PreloadingCount = 0;
  bool IsPreloading() const { return PreloadingCount > 0; }
  int PlayingCutsceneCount = 0;
  bool IsPlayingCutscene() const { return PlayingCutsceneCount > 0; }
  void OnCutsceneStarted(const Ref<class BattleCutscene>&) {}
  void OnCutsceneEnded(const Ref<class BattleCutscene>&) {}
  bool NeedCutScene() const { return false; }  // no wave has one yet
  bool ShowIngameUIs() const { return showIngameUIs_; }
  void SetShowIngameUIs(bool show);
  bool isTutorialBattleEnd() const { return allCharacters_.size() < 2; }
  void ActivateRandomDodge();
  void SetNeedToSendNetworkInfo();
  void ClearDestructedBodys();
  void OnDead(int monsterID);
  void ResetTriggerAllSpawnPoints() {}
  void SetEnableTriggerAllSpawnPoints(bool /*enable*/) {}

  // Clock and camera. A time of 0 lasts.
  void SlowTime(float timeScale, float sustainTime);
  float RemainSlowTime() const { return remainSlowTime_; }
  bool IsPaused() const { return isPaused_; }
  void SetIsPaused(bool isPaused);
  void SetTimeToNormalSpeed();
  void SetTimeStop(float sustainTime);
  void SetPlayerCameraAnchor(const Ref<SceneObject>& anchor, float sustainTime);
  void SetPlayerCameraViewTarget(const Ref<SceneObject>& viewTarget, float sustainTime);
  float RemainPlayCameraViewTargetTime() const { return remainViewTargetTime_; }
  void SetActiveCharacterAIs(bool isActive);
  void SetActiveIngameControl(bool isActive);

  // Start and end.
  Task StartBattle();
  void GameOver(GameSlice::eGameResult result);
  void GameEnd();
  void RequestGiveup() {}
  int CalculateClearPoint() const { return 0; }
  void OnPlayerDie();
  void CheckIsGameOver();
  void CheckIsGameOverByDeathOrMoribund();

  float MinimapRadius = 50;  // metres
  std::string NotEnoughSpMessage = "Not enough Skill Point!";
  std::string NotEnoughEpMessage = "Not enough Energy Point!";
  std::string CoolTimeMessage = "It is Not yet Available!";
  std::string ExceededSkillCountMessage = "It has Exceeded the Number of Uses!";
  std::string TooFarAttackMessage = "It's Too Far for Attack!";
  std::string TooNearAttackMessage = "It's Too Near for Attack!";
  std::string TargetDisableStateMessage = "You can't select this target!";
  static std::string GetMessageText(int id);

  float GetAccumulatedAVGSamples() const;  // frames a second, of late

  using LevelManager::OnLevelStart;
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override { OnLevelStart(managerSetting); }
  void OnLevelStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnLevelEnd() override;
  void Update() override;

 private:
  void SampleFrameRate();
  void UpdateBattleTime();
  void UpdateSlowTime();
  void UpdatePlayerCameraSettings();
  void UpdateCullingCharacter();
  void InitializeSkillWarningTexts();
  void OnUnlockAllGameContents();

  Ref<Character> enemyBossCharacter_;
  Characters allCharacters_;
  bool isInBattle_ = false, showIngameUIs_ = true, isPaused_ = false;
  float remainSlowTime_ = 0;
  Ref<SceneObject> mainCameraAnchor_;
  float remainAnchorTime_ = 0, remainViewTargetTime_ = 0;

  static constexpr float kSampleTime = 0.5f;
  std::array<float, 50> frameRates_{};
  int frameRateCount_ = 0;
  float rateSum_ = 0, sampleTimeLeft_ = kSampleTime;
  int sampledFrames_ = 0;
};
