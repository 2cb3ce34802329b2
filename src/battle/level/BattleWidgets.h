#pragma once
#include "battle/Forward.h"
#include "battle/hits/HitInfo.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Object.h"
#include "engine/physics/Collider.h"

#include <memory>
#include <string>
#include <vector>

// What a battle shows, as its rules see it. Widgets implement these and register themselves with `IngameSetting`; each
// may be missing, and a battle runs the same without.

// What rises over a character.
enum class TextEffectType : std::int32_t {
  General = 0,
  CriticalDamage = 1,
  Attribute = 2,
  Element = 3,
  Heal = 4,
  Buff = 5
};

class BattlePage {
 public:
  virtual ~BattlePage() = default;

  virtual void ShowIngameUIs(bool show) = 0;
  virtual void UpdateIngameControlWidget(bool show) = 0;
  virtual void AddNoticeMessage(const std::string& text) = 0;
  virtual void SetBattleTimeColor(const Color& color) = 0;
  virtual void PlayCutsceneMessageSequenceAsync(int messageSequenceId) = 0;
  virtual void SetBattleResultData(const std::string& name, int value) = 0;
  // The fixed gauges: the player's, which may be none, and one for each companion.
  virtual void SetGaugeTargets(const Ref<Character>& player, const std::vector<Ref<Character>>& companions) = 0;
  // Those of battles of several players: of allies by their place, of both who fight a duel.
  virtual void SetAllyGauge(int /*place*/, const Ref<Character>& /*player*/) {}
  virtual void SetDuelGauge(bool /*isOwn*/, const Ref<Character>& /*player*/) {}
  // Whoever has one of them or the boss's hands it to another character.
  virtual void ReplaceGaugeTarget(const Ref<Character>& from, const Ref<Character>& to) = 0;
  virtual void SetMonsterHPGauage(const Ref<Character>& monster) = 0;  // unless it shows another who lives
  virtual void ShowCutSceneWidget(int monsterID, int level) = 0;       // introduces a monster

  // The end: settles the battle with the server, and leaves it.
  virtual void SingleGameEnd() = 0;
  virtual void MultiGameEnd() = 0;
  virtual void HideWaitingForResponse() = 0;

  // Whom the camera follows: -1 is the player, others are companions by their gauges.
  virtual int FocusingIndex() const = 0;
  virtual void SetFocusingIndex(int index) = 0;
};

// Gauges, minimap marks and indicators: one for each character, which holds none of them.
class CharacterMarks {
 public:
  virtual ~CharacterMarks() = default;

  virtual void Create(const Ref<Character>& character) = 0;
  virtual void Destroy(const Ref<Character>& character) = 0;
  virtual void Show(const Ref<Character>& /*character*/, bool /*show*/) {}
};

class HpGauges : public CharacterMarks {
 public:
  virtual void SetCurrentBossAggroTarget(const Ref<Character>& target) = 0;  // or none
  virtual void CreateHpGauge(const Ref<BodyCollider>& body) = 0;
  virtual void DestroyHpGauge(const Ref<BodyCollider>& body) = 0;
};

// A cut-scene of the battle, on the object that shows it.
class BattleCutscene {
 public:
  virtual ~BattleCutscene() = default;
  virtual void Play(bool holdsLastFrame) = 0;
  virtual void Stop() = 0;
  virtual void Rewind() = 0;
};

// Whose number it is, and of what: the tens say who sees it, the units what it is.
enum class ImageNumberType : std::int32_t {
  None = 0,
  Damage = 1,
  CriticalDamage = 2,
  Heal = 3,
  ImmuneDamage = 4,
  PlayerGiveDamage = 11,
  PlayerCriticalGiveDamage = 12,
  PlayerGiveHeal = 13,
  PlayerGiveImmuneDamage = 14,
  PlayerTakeDamage = 21,
  PlayerCriticalTakeDamage = 22,
  PlayerTakeHeal = 23,
  PlayerTakeImmuneDamage = 24
};

class ImageNumbers {
 public:
  virtual ~ImageNumbers() = default;
  virtual void AddNumber(ImageNumberType type, int number, const Vector3& worldPosition) = 0;
  virtual void Preload() = 0;  // before the battle begins
};

class WeakPointMarks {
 public:
  virtual ~WeakPointMarks() = default;
  virtual void ShowWeakPointMark(const Ref<BodyCollider>& body, bool isWeakState, bool isGroggyWeakPointState) = 0;
  virtual void DestroyWeakPointMark(const Ref<BodyCollider>& body) = 0;
};

class TextEffects {
 public:
  virtual ~TextEffects() = default;
  virtual void AddTextEffect(TextEffectType type, const std::string& text, const Vector3& position, bool isPlayerAttack,
                             bool isPlayerDamaged) = 0;
  virtual void AddTextBuffEffect(TextEffectType type, const std::string& text, const Ref<Character>& owner,
                                 bool useMainResource) = 0;
  virtual void Preload() {}  // before the battle begins
};

class Crosshair {
 public:
  virtual ~Crosshair() = default;
  virtual bool IsLockonState() const = 0;
  virtual bool IsValidLockonPosition() const = 0;
  virtual Vector3 LockonPosition() const = 0;
  virtual Ref<BodyCollider> LockonBodyCollider() const = 0;
  virtual void SetLockonBodyCollider(const Ref<BodyCollider>& body) = 0;
  virtual void Recoil() = 0;
  // What it points at: a body's place, or a wall's.
  virtual HitInfo crossHairHitInfo() const { return {}; }
  virtual Ref<Collider> hitWallCollider() const { return nullptr; }
};

class ReloadDisplay {
 public:
  virtual ~ReloadDisplay() = default;
  virtual void UpdateBulletCount(int count) = 0;
  virtual void ActiveReload() = 0;
};

// A stick under a finger. Offsets are in pixels of the screen.
struct TouchStick {
  bool IsPressingTouchStick = false;
  bool IsTwoTouchState = false;
  Vector2 StickOffset, StickOffsetDelta;
  Vector2 StickTouchPosition, SecondStickTouchPosition;
  float TwoTouchDistance = 0, TwoTouchDistanceDelta = 0;
};

// A button for a skill, of the player or of a companion. It says for which one: a type, and a place among those.
class SkillButton {
 public:
  virtual ~SkillButton() = default;
  virtual int GetSkillType() const = 0;
  virtual int GetSkillTypeIndex() const = 0;
  virtual void SetSkillInfos(const std::shared_ptr<Skill>& skill) = 0;  // none hides it
  virtual std::shared_ptr<Skill> GetSkill() const = 0;

  double LastUseTime = -1000;  // of the game
  bool IsPressingButton = false;
};

class ItemSkillButton {
 public:
  virtual ~ItemSkillButton() = default;
  virtual void SetUseItem(const std::shared_ptr<UseItem>& item) = 0;  // none hides it
};

// The sticks and buttons of a battle. Events of skill buttons name them by their place.
class BattleControl {
 public:
  virtual ~BattleControl() = default;

  virtual const TouchStick& MovingStick() const = 0;
  virtual const TouchStick& AimingStick() const = 0;
  virtual const TouchStick& FullTouchStick() const = 0;  // the whole screen, which turns the free view
  std::vector<Ref<SkillButton>> skillButtonInfos, companionSkillButtonInfos;
  std::vector<Ref<ItemSkillButton>> itemSkillButtonInfos;
  virtual void SetActiveFullTouchStick(bool /*state*/) {}
  virtual void CenterAimingStick() {}  // its base goes under the finger
  virtual void ShowCompanionSkillCutScene(int /*characterTableId*/) {}

  Event<> OnPressedMovingStickTouchStickEvent, OnReleasedMovingStickTouchStickEvent;
  Event<> OnPressedAimStickTouchStickEvent, OnReleasedAimStickTouchStickEvent;
  Event<> OnPressedFreeViewStickTouchStickEvent, OnReleasedFreeViewStickTouchStickEvent;
  Event<> OnPressMeleeAttackButtonEvent, OnReleaseMeleeAttackButtonEvent;
  Event<> OnPressRangeAttackButtonEvent, OnReleaseRangeAttackButtonEvent;
  Event<int> OnPressSkillButtonEvent, OnReleaseSkillButtonEvent;
  Event<int> OnPressCompanionSkillButtonEvent, OnReleaseCompanionSkillButtonEvent;
  Event<int> OnPressItemSkillButtonEvent;
};
