#pragma once
#include "battle/character/CharacterBase.h"
#include "battle/character/CharacterModule.h"
#include "battle/character/CharacterTypes.h"
#include "battle/character/MotionCount.h"
#include "engine/Math.h"
#include "engine/Task.h"
#include "engine/physics/Collider.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace GameSlice {
enum class eCharacterDivisionType : std::int32_t;
}
namespace TBL::CharacterTable {
struct Character;
}
class NetworkSceneObject;

// A death's cut-scene, drawn by its weight.
struct CutsceneInfo {
  std::string cutscenePath;
  float choiceWeight = 1;
};

// Everybody who stands in a battle or on a screen: players, companions, monsters. The class of the component in its
// template is its kind (CharacterKinds.h); `CharacterManager` alone creates and releases characters.
//
// It has two modes: out of game it is only shown; in a battle its modules, states and buffs run.
class Character : public CharacterBase, public ContactHandler {
 public:
  Character();
  ~Character() override;

  // The modules. None after its end.
  CharacterMovement* Movement = nullptr;
  CharacterBattle* Battle = nullptr;
  CharacterAnimation* Animation = nullptr;
  CharacterRootPart* Part = nullptr;

  // There from its creation on. While a character has another body, both bodies share these two.
  std::shared_ptr<Tolvane::Status::StatusManager> StatusManager;
  std::shared_ptr<Tolvane::NewBuff::BuffManager> NewBuffManager;
  std::unique_ptr<Tolvane::FSM::StateManager> StateManager;

  // Who it is.
  int Level = 1;
  CharacterTeam characterTeam = CharacterTeam::BlueTeam;
  CharacterClass characterClass = CharacterClass::Monster;
  GameSlice::eCharacterDivisionType characterDivision{};
  ::HitEffectScale hitEffectScale{};
  std::string ResourcePath;  // of its template
  std::string displayNameSprite, displayIconSprite;
  std::vector<CutsceneInfo> deathCutscenes;

  // What it is in this battle.
  bool isBot = false;     // another player's, played by the machine
  bool isMinion = false;  // of another monster
  bool isWaveMonster = false;
  bool isWaveMonsterInitOk = false;  // before that a wave's monster can be neither aimed at nor hurt
  bool IsNetworkDummy = false;
  bool IsProtectionCharacter = false;
  bool IsSummonedCharacter = false;
  bool IsReleasedCharacter = false;  // it rests in a cache
  bool IsCheckingGroundBound = false;
  bool IsMyPlayerOwnedCharacterForMulti = false;
  bool IsInitialized = false;
  int CompanionIndex = -1;
  int AccumulatedSummonCount = 0;
  Ref<Character> ParentCharacter;  // whom it follows or who summoned it
  Ref<::NetworkSceneObject> NetworkSceneObject;
  Ref<AI::AIController> AiController;

  // Another body for a while: the first one knows the second, and the other way round.
  Ref<Character> OriginalCharacter, MetamorphicCharacter;

  // What the battle counts.
  struct Tally {
    float GivenDamageSum = 0, ValidGivenDamageSum = 0, TakenDamageSum = 0, ValidTakenDamageSum = 0;
    float GivenHealSum = 0, ValidGivenHealSum = 0, TakenHealSum = 0, ValidTakenHealSum = 0;
    int KoCount = 0, KoedCount = 0;
  } tally;
  int HitCount = 0;

  // How it looks from afar and moves.
  float CullDistance = 0;  // beyond it the battle hides the character; 0 is never
  float DeadCullDistance = 0;
  float baseAttackMotionSpeed = 1, baseMovingMotionSpeed = 1;
  bool isShow = true;
  Ref<SceneObject> circleShadow;
  std::vector<Ref<Component>> Renderers;
  Task DeathCutscenePlayCoroutine;

  virtual bool IsMonster() const { return false; }
  virtual bool IsBoss() const { return false; }
  virtual bool IsRaidBoss() const { return false; }
  virtual bool IsPlayer() const { return false; }
  virtual bool IsMelee() const { return false; }
  virtual bool IsRanger() const { return false; }
  virtual bool IsCompanion() const { return false; }

  // What its animation says at this moment.
  bool Is(MotionCount count) const { return CountOf(count) > 0; }
  int CountOf(MotionCount count) const { return motionCounts_[static_cast<std::size_t>(count)]; }
  void Set(MotionCount count, int value);
  void Change(MotionCount count, int by) { Set(count, CountOf(count) + by); }
  void ResetMotionStates();

  bool HasAuthority() const;  // this client decides about it
  // By which this client tells the others what it decides here; none if it doesn't decide, or nobody else is there.
  Ref<::NetworkSceneCharacter> Sender() const;
  bool IsDead() const;
  bool IsAbleTargetting() const;
  bool IsResistStun(const Ref<Character>& attacker) const;
  float Boundary() const;  // the radius of its body
  float ScaleFactor() const { return scaleFactor_; }
  const std::string& OriginalDisplayName() const;

  const Ref<Character>& TargetCharacter() const { return targetCharacter_; }
  void SetTargetCharacter(const Ref<Character>& target);  // not while a skill holds the target
  const Ref<Character>& CameraTargetCharacter() const { return cameraTargetCharacter_; }
  void SetCameraTargetCharacter(const Ref<Character>& target);
  Ref<Character> AggroTarget() const;
  void SetAggroTarget(const Ref<Character>& target);

  void Show(bool show);

  // Modes.
  virtual void InitializeForOutgame();
  void FinalizeForOutgame();
  virtual void InitializeForIngame();
  void FinalizeForGameOver();
  void FinalizeForIngame();
  void OnGameOver() {}
  // Hides a dead body after a while, unless it lives again before.
  virtual void InvokeDisableCharacter();
  void CancelDisableCharacter() { disabling_.Stop(); }
  void InitAnimatorControllerPath(const TBL::CharacterTable::Character& row);

  // Hits that are felt. The longest stop wins.
  void SetTimeStop(float sustainTime);
  void SetTimeStopOthers(float sustainTime);
  bool IsTimeStopState() const { return remainTimeStopTime_ > 0; }
  float RemainTimeStopTime() const { return remainTimeStopTime_; }
  void StiffenEffect(float sustainTime, float stiffenAnimationSpeed);
  bool IsStiffenState() const { return RemainStiffenEffectTime > 0; }
  float RemainStiffenEffectTime = 0;
  void SettingBoneShake(const std::string& boneName);
  bool IsAnimatorPauseState() const { return isAnimatorPauseState_; }
  void SetIsAnimatorPauseState(bool isPaused);
  float AnimatorSpeed() const;
  void SetAnimatorSpeed(float speed);
  float AttackMotionSpeed() const;
  float MovingMotionSpeed() const;

  // Effects.
  float EffectLocalScale() const;
  Ref<SceneObject> GetEffectAnchor(const EffectInfo& effectInfo, bool isTarget) const;
  // A pooled instance of the template, placed as `effectInfo` says, or none.
  Ref<SceneObject> CreateEffectObject(const Ref<SceneObject>& effectResource, const EffectInfo& effectInfo,
                                      const Ref<SceneObject>& effectAnchor, Ref<SceneObject> effectTargetAnchor);

  // What animation events call, with their text.
  void OnAnimationEvent(std::string parameters);
  void OnAnimationEvent1Int(std::string parameters);
  void OnAnimationEvent1Float(std::string parameters);
  void OnAnimationEvent1String(std::string parameters);
  void SlowTime(std::string parameter);
  void CameraShakePosRotTimeDist(std::string parameters);
  void ActivateTrail(std::string parameters);
  void ActivateBuffEffect(std::string triggerName, int index);
  // "Groggy, SECONDS, RATIO, TRIGGER, LEVEL": what a destroyed part of the body brings about.
  void InvokeEvent(const std::string& args);

  // Its gauge and marks in the battle's display.
  void CreateUI();
  void ShowHpGaugeUI(bool show);
  void DestroyUI();
  void AddNoticeMessageText(const std::string& text);

  // Another body takes over all that makes this character one of the battle, until the change ends.
  void StartMetamorphosis(int characterId);
  void EndMetamorphosis();
  // Stats and buffs of its own again, and nothing in them.
  void ResetStatus();

  // For tools that make templates: ready for use, filled from the tables, without what was loaded, and with it again.
  void InitializeCharacterBase(int layerId);
  void ApplyTableData(int layerId);
  void PreProcessForSave(bool forTesting);
  void PostProcessForSave(int layerId);
  void FinalizeCharacterBase();
  void UpdateForEditor(float deltaTime);  // plays its attacks, skills and trails where no game runs
  void ShowHelper(bool show);             // the edges of its trails
  void ApplyBasicInfo();                  // reads the table that the character is in
  std::string GetCharacterAnimatorControllerPath(bool isIngame) const;
  // Calls a module operation of the first seven by name. Says which module lacks it, or nothing.
  std::string NotifyToModuleHandler(std::string_view methodName, std::span<const Value> arguments);

  static ComponentParts Parts();
  void OnCreated() override;
  void OnEnabled() override;
  void OnStarted() override;
  void OnDisabled() override;
  void OnDestroyed() override;
  void Update() override;
  void LateUpdate() override;
  void FixedUpdate() override;
  void OnControllerColliderHit(const ControllerHit& hit) override;

 protected:
  virtual std::shared_ptr<Tolvane::Status::StatusManager> MakeStatusManager() const;
  Task disabling_;

 private:
  template <class... Parameters, class... Arguments>
  void TellModules(void (CharacterModule::*hook)(Parameters...), Arguments... arguments) {
    for (const auto& module : modules_) (module.get()->*hook)(arguments...);
  }
  void LogStep(std::string_view step) const;
  void Preload();
  void FindAiController();
  void StartMana();

  void UpdateAnimatorSpeed();
  void UpdateTimeStop();
  void UpdateStiffenEffect();
  void UpdateScaleFactor();
  void UpdateBoneShake();
  void EndBoneShake();

  Task ImplStartMetamorphosis(int characterId);
  void InheritCharacterState(Character& target);

  std::vector<std::unique_ptr<CharacterModule>> modules_;  // movement, battle, animation, part
  std::array<int, static_cast<std::size_t>(MotionCount::Count)> motionCounts_{};
  Ref<Character> targetCharacter_, cameraTargetCharacter_;
  Task startMetamorphosis_, mana_;

  float remainTimeStopTime_ = 0;
  float stiffenAnimationSpeed_ = 0.02f;
  bool isAnimatorPauseState_ = false;
  float remainShakeTime_ = 0;
  Ref<SceneObject> shakeBone_;
  Vector3 shakeOriginPos_;
  Vector3 prevLossyScale_{1, 1, 1};
  float scaleFactor_ = 1;
};
