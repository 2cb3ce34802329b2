#pragma once
#include "battle/Forward.h"
#include "core/LogMenu.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Task.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class BattleCutscene;
struct BattleOutcome;
namespace GameSlice {
enum class eGameResult : std::int32_t;
}
namespace TBL::WaveTable {
struct WaveTable;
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
  bool ShowIngameUIs() const { return showIngameUIs_; }
  void SetShowIngameUIs(bool show);
  bool isTutorialBattleEnd() const { return allCharacters_.size() < 2; }
  void ActivateRandomDodge();
  void SetNeedToSendNetworkInfo();
  void ClearDestructedBodys();
  void ResetTriggerAllSpawnPoints() {}
  void SetEnableTriggerAllSpawnPoints(bool /*enable*/) {}

  // Clock and camera. A time of 0 lasts.
  void SlowTime(float timeScale, float sustainTime);
  void SlowTime(const std::string& parameter);  // "SCALE, SECONDS", as events of clips have it
  float RemainSlowTime() const { return remainSlowTime_; }
  bool IsPaused() const { return isPaused_; }
  void SetIsPaused(bool isPaused);
  void SetTimeToNormalSpeed();
  void SetTimeStop(float sustainTime);
  void SetPlayerCameraAnchor(const Ref<SceneObject>& anchor, float sustainTime);
  void SetPlayerCameraAnchorWithPlayerTranform();
  void SetPlayerCameraViewTarget(const Ref<SceneObject>& viewTarget, float sustainTime);
  float RemainPlayCameraViewTargetTime() const { return remainViewTargetTime_; }
  void SetMotionBlur(bool state);
  void SetActiveIngameControl(bool isActive);
  void InitializeRippleEffect();
  void SetRippleEffect(const Ref<SceneObject>& target, float sustainTime, float intensity, float frequency,
                       float speed);
  void ToggleLight(bool state, float lighteffectTime);  // off only for a time

  // Cut-scenes. Each counts itself while it plays; one that begins stops the one before.
  int PlayingCutsceneCount = 0;
  bool IsPlayingCutscene() const { return PlayingCutsceneCount > 0; }
  void OnCutsceneStarted(const Ref<BattleCutscene>& cutscene);
  void OnCutsceneEnded(const Ref<BattleCutscene>& cutscene);
  void StopPreviousCutScene();

  // The start, in the order in which the battle's page calls it.
  Task OnGameStart();  // makes everybody and waits until they stand on the ground
  void SetActiveCharacterAIs(bool isActive);
  void InitializeCharacterAI();
  Task SelectFirstBattlePhaseInCharacterAI();
  void ActivateCharacterAnimators();
  void PlayAllCharacterReviveEffects();
  // Beside it, for who wants them.
  void ExecuteIntroSkills();
  Task CreateShadowPlane(Ref<Character> character);
  void TestCompanion();  // looks on from where companion battles are seen

  // Monsters.
  using Give = Callback<const Ref<Character>&>;
  Task CreateMonster(int id, int statID, int spawnIndex, Give onFinish);  // calls it with a monster, or never
  // Prepares one that comes while the battle runs. One that is introduced comes with a cut-scene, and all wait for it.
  Task InitWaveMonster(Ref<Character> monster, int statID, bool isIntroduced);
  Task ShowWaveMessage(int id);
  void SetTarget(const Ref<Character>& monster);  // for a player who has none
  void OnDead(int monsterID);
  bool NeedCutScene() const;
  std::shared_ptr<const TBL::WaveTable::WaveTable> CurrentWaveData() const;  // or none
  // Waves that wait to be called, as a tutorial wants them.
  void InitManualWave(int groupID, Callback<> onFinishWave);
  void StartManualWave();

  // The end. Whoever asks for it after the first one is ignored.
  void GameOver(GameSlice::eGameResult result);
  void GameEnd();  // takes the battle down; may be called again
  void RequestGiveup();
  Task CreateProtectionCharacters();  // whom a hunt may ask to defend
  void OnPlayerDie();
  void CheckIsGameOver();
  void CheckIsGameOverByDeathOrMoribund();
  int CalculateClearPoint() const;  // 0 to 3

  void LogBattleStatistics() const;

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
  void UpdateRippleEffect();
  void UpdateLightEffectTime();
  void UpdatePlayerCameraSettings();
  void UpdateCullingCharacter();
  void UpdateCompanionBattle();
  void InitializeSkillWarningTexts();

  Task CreateCharacters();
  Task CreatePlayer();
  Task CreateCompanions();
  Task CreateMonsters();
  Task ClearMonsters();
  Task CharacterWaitForLanding();
  void InitCharacter(Character& character);
  static void InitAI(const Ref<Character>& character);
  static void InitAnimation(Character& character);

  Task OnGameOver(GameSlice::eGameResult result);
  Task OnGameOverProcessiongEnd(GameSlice::eGameResult result);
  Task EndMultiPlayerGame(GameSlice::eGameResult result);
  void SettleGuildBattle(GameSlice::eGameResult result);
  void FinalizeCharactersForGameOver(GameSlice::eGameResult result);
  void FinalizeCharacters();
  void DescribeOutcome(BattleOutcome& outcome);
  void LoseBattle();

  void OnDrawLogMenuGUI(LogMenu& menu);
  void OnUnlockAllGameContents();

  Ref<Character> enemyBossCharacter_;
  Characters allCharacters_;
  bool isInBattle_ = false, showIngameUIs_ = true, isPaused_ = false;
  float remainSlowTime_ = 0;
  struct Ripple {
    Ref<SceneObject> target;
    float lifeTime = 0, remainTime = 0, intensity = 0, frequency = 0, speed = 0;
  } ripple_;
  float lightEffectTime_ = 0;
  Ref<SceneObject> lightEffectObj_;
  Ref<BattleCutscene> prevCutScene_;
  std::unique_ptr<Tolvane::Systems::WaveManager> waveManager_;
  Ref<SceneObject> mainCameraAnchor_;
  float remainAnchorTime_ = 0, remainViewTargetTime_ = 0;

  static constexpr float kSampleTime = 0.5f;
  std::array<float, 50> frameRates_{};
  int frameRateCount_ = 0;
  float rateSum_ = 0, sampleTimeLeft_ = kSampleTime;
  int sampledFrames_ = 0;
};
