/*
 * Runs a buff from start to end: its texts and effects, its lifetime and cycles, and the amount it
 * contributes. The row that kind points to says what the type changes, and subclasses add to it
 * through the virtual hooks. Start sets flag and amount, Update counts down and asks the manager
 * for removal, and Withdraw takes both back before End shows the closing effects. Info, kind and
 * manager have to be set before Start.
 */
#include "battle/buffs/Buff.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffEffectLoader.h"
#include "battle/buffs/BuffKinds.h"
#include "battle/character/Character.h"
#include "battle/character/NoticeText.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "core/RecycleObject.h"

#include <algorithm>

namespace Tolvane::NewBuff {

float WithSkillLevel(const BuffInfo& info, float value, float increase) {
  const int level = SkillLevelOf(info);
  // Level 1 gives the plain value: with 10 and an increase of 2, level 3 gives 10 + 6 - 2 = 14.
  return level == 0 ? value : value + static_cast<float>(level) * increase - increase;
}

void Buff::Start() {
  const std::int32_t endTrigger = Info->EndTriggerOnDestroyHash;
  if (endTrigger != 0) Owner()->Animation->SetAnimatorBool(endTrigger, false, false);
  remainTime = Info->lifeTime;
  isInfiniteLifeTime = Info->lifeTime == -1;
  ShowText(Info->startMessage, Info->startMessageTime, Info->startText);
  ShowStartEffects();
  if (kind->flag) kind->flag(*Owner()->Battle, true);
  SetAmount(kind->amount ? kind->amount(*this) : 0);
  OnStart();
}

void Buff::SetAmount(float amount) {
  const float before = std::exchange(deltaValue, amount);
  // deltaValue is already the new amount when the hook runs, so the old one is passed along.
  if (before != amount) OnAmountChanged(before);
  manager->Recount();
}

void Buff::Update(float delta) {
  const IngameManager* battle = Level::IngameManager();
  // Timers stand still outside a battle, while OnUpdate goes on, even after Run has asked for
  // removal.
  if (battle && battle->IsInBattle()) Run(delta);
  OnUpdate();
}

void Buff::Run(float delta) {
  if (!isInfiniteLifeTime) remainTime -= delta;
  const bool isOver = !isInfiniteLifeTime && remainTime <= 0;
  const bool isUsedUp = Info->maxInvokeCount >= 1 && curInvokeCount >= Info->maxInvokeCount;
  if (isOver || isUsedUp) return RemoveSelf();
  if (Info->tickCycleTime <= 0) return;
  tickRemainTime -= delta;
  if (tickRemainTime > 0) return;
  // The timer starts at 0 by default, so the first cycle comes with the first update in battle. It
  // is set anew without carrying over the excess, which allows at most one cycle per update.
  tickRemainTime = Info->tickCycleTime;
  ShowEffects(Info->buffCycleEffects);
  DoCycleAction();
}

void Buff::Overlap(const BuffInfo& added) {
  // The longer time wins: 3 seconds left and 5 added give 5, but 8 left stay 8. This happens even
  // when the stacks are full.
  remainTime = std::max(remainTime, added.lifeTime);
  if (stackCount >= added.maxStackCount) return;
  ++stackCount;
  // By the number of stacks each time: 1, 2, 6, 24 times the first amount.
  if (kind->stacks) SetAmount(deltaValue * static_cast<float>(stackCount));
}

void Buff::Withdraw() {
  // End calls this again after an earlier Withdraw, so the flag lets the changes be taken back
  // just once.
  if (std::exchange(isWithdrawn_, true) || !Owner()) return;
  if (kind->flag) kind->flag(*Owner()->Battle, false);
  OnWithdraw();
  SetAmount(0);
}

void Buff::End() {
  Withdraw();
  if (Owner() && !Global::DestroyRecycleObjectImmediately) {
    if (isBreak) {
      ShowEffects(Info->buffBreakEffects);
    } else if (Info->EndTriggerOnDestroyHash != 0) {
      Owner()->Animation->SetAnimatorTrigger(Info->EndTriggerOnDestroyHash, true);
    }
    OnEnd();
  }
  DestroySustainEffects();
}

float Buff::CalcDamage(float damage, const Hit& hit) {
  return kind->changeHit ? kind->changeHit(*this, damage, hit) : damage;
}

void Buff::CountUse(bool showMessage) {
  ++curInvokeCount;
  if (showMessage) ShowRunMessage();
}

// Texts.

void Buff::ShowRunMessage() const { ShowText(Info->runMessage, Info->runMessageTime, Info->runText); }

void Buff::ShowText(const std::string& message, float messageTime, const std::string& text) const {
  const Ref<Character>& owner = Owner();
  const IngameManager* battle = Level::IngameManager();
  const bool concernsPlayer = (battle && battle->PlayerCharacter == owner) || owner->IsBoss();
  if (concernsPlayer && !message.empty() && messageTime > 0) {
    const std::string from = Info->Owner ? Info->Owner->displayName : "?";
    owner->AddNoticeMessageText(NoticeText(message, {owner->displayName, from}));
  }
  const Ref<TextEffects>& effects = CurrentIngameSetting().TextEffectManager;
  if (!text.empty() && effects) effects->AddTextBuffEffect(TextEffectType::Buff, text, owner, false);
}

// Effects.

void Buff::ShowStartEffects() {
  ShowEffects(Info->buffStartEffects);
  // The callback shares this state instead of pointing to the buff, so an effect that loads after
  // the end still finds hasEnded and is given back.
  const std::shared_ptr<SustainEffects> sustained = sustainEffects_;
  ShowEffects(Info->buffSustainEffects, [sustained](const Ref<SceneObject>& effect) {
    if (sustained->hasEnded) return GiveBack(effect);
    sustained->objects.push_back(effect);
  });
}

void Buff::ShowEffects(const EffectInfos& effects, const BuffEffectCallBack& callback) const {
  for (const auto& effect : effects) BuffEffectLoader::Load(Owner(), Info, effect, callback);
}

void Buff::DestroySustainEffects() {
  sustainEffects_->hasEnded = true;
  for (const Ref<SceneObject>& effect : std::exchange(sustainEffects_->objects, {})) GiveBack(effect);
}

}  // namespace Tolvane::NewBuff
