#pragma once
#include "battle/buffs/BuffManager.h"
#include "engine/SceneObject.h"

#include <functional>

namespace Tolvane::NewBuff {

struct BuffKind;

using BuffEffectCallBack = std::function<void(const Ref<SceneObject>& effect)>;

// A running buff. What its type does is a row of the table in BuffKinds.cpp: while the buff is in its manager's list it
// changes what that row says, and when it leaves nothing of that is left. Only the types that do something of their own
// have a class.
class Buff {
 public:
  virtual ~Buff() = default;

  std::shared_ptr<BuffInfo> Info;
  const BuffKind* kind = nullptr;
  BuffManager* manager = nullptr;
  const Ref<Character>& Owner() const { return manager->Owner(); }

  int stackCount = 1;
  int curInvokeCount = 0;  // how often it has acted
  bool isInfiniteLifeTime = false;
  float remainTime = 0, tickRemainTime = 0;  // seconds
  float deltaValue = 0;                      // by how much it changes its number
  bool isDeleted = false;                    // it ends at the next update
  bool isBreak = false;                      // it is broken off: it then shows other effects at its end
  bool isAbandoned = false;                  // its manager was reset: it only cleans up

  void Start();
  void Update(float delta);
  void Overlap(const BuffInfo& added);
  // Takes back what it has changed. Its end does the rest.
  void Withdraw();
  void End();
  void RemoveSelf() { manager->RemoveBuff(Info); }

  virtual void OnDamage(const Ref<Character>& /*attacker*/, float /*damage*/) { ShowEffects(Info->buffHitEffects); }
  virtual void OnAttack(const Ref<Character>& /*victim*/, float /*damage*/) {}
  virtual float CalcDamage(float damage, const Hit& hit);
  virtual void OnDie() { RemoveSelf(); }
  virtual void OnActivateSkill(const SkillInfo& /*info*/) {}
  virtual void OnStartMetamorphosis() {}

  void CountUse(bool showMessage = true);  // it has acted once more
  void ShowRunMessage() const;
  void ShowEffects(const EffectInfos& effects, const BuffEffectCallBack& callback = {}) const;

 protected:
  // What a type does of its own.
  virtual void ShowStartEffects();
  virtual void OnStart() {}
  virtual void OnUpdate() {}  // each frame, also outside a battle
  virtual void DoCycleAction() {}
  virtual void OnAmountChanged(float /*before*/) {}  // to `deltaValue`
  virtual void OnWithdraw() {}
  virtual void OnEnd() {}  // not while a level is torn down

 private:
  friend class BuffManager;

  // Loads may bring some after the buff's end.
  struct SustainEffects {
    bool hasEnded = false;
    std::vector<Ref<SceneObject>> objects;
  };

  void Run(float delta);
  void SetAmount(float amount);
  void ShowText(const std::string& message, float messageTime, const std::string& text) const;
  void DestroySustainEffects();

  std::uint64_t number_ = 0;  // later buffs have higher ones
  bool isWithdrawn_ = false;
  std::shared_ptr<SustainEffects> sustainEffects_ = std::make_shared<SustainEffects>();
};

// The level of the skill that gives the buff; 0 without a skill.
int SkillLevelOf(const BuffInfo& info);
// `value`, and `increase` for each of the skill's levels above the first.
float WithSkillLevel(const BuffInfo& info, float value, float increase);

}  // namespace Tolvane::NewBuff
