/*
 * Passes events that carry their arguments as text on to the character's animation, battle, buffs
 * and camera, and enters or removes the character in the managers of the battle display. Handlers
 * that need several arguments split the text at commas and do nothing when the leading part is
 * missing or unknown. The battle and the display managers may be absent, so each is tested before
 * use.
 */
#include "base/Numbers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/util/StringUtil.h"

// What animation events and broken parts bring about, and the character's marks in the battle's display.

void Character::OnAnimationEvent(std::string parameters) { Animation->OnAnimationEvent(parameters); }
void Character::OnAnimationEvent1Int(std::string parameters) { Animation->OnAnimationEvent1Int(parameters); }
void Character::OnAnimationEvent1Float(std::string parameters) { Animation->OnAnimationEvent1Float(parameters); }
void Character::OnAnimationEvent1String(std::string parameters) { Animation->OnAnimationEvent1String(parameters); }

void Character::SlowTime(std::string parameter) {
  if (IngameManager* battle = Level::IngameManager()) battle->SlowTime(parameter);
}

void Character::CameraShakePosRotTimeDist(std::string parameters) {
  const IngameManager* battle = Level::IngameManager();
  if (battle && battle->PlayerCamera) battle->PlayerCamera->CameraShakePosRotTimeDist(parameters);
}

void Character::ActivateTrail(std::string parameters) {
  const std::vector<std::string> parts = StringUtil::Split(parameters, ",");
  const std::shared_ptr<Attack> attack = parts.empty() ? nullptr : Battle->FindAttack(parts[0]);
  const Ref<AttackCollider> collider = attack ? attack->GetAttackCollider() : nullptr;
  if (!collider || !collider->trailEffect) return;
  // The second part is the time: "Slash,0.8" gives 0.8 and "Slash" alone 0.5, while a second part
  // that isn't a number gives 0.
  collider->trailEffect->SetRemainActiveTime(parts.size() > 1 ? Numbers::Read<float>(parts[1]).value_or(0) : 0.5f);
}

void Character::ActivateBuffEffect(std::string /*triggerName*/, int /*index*/) {
  // Both arguments are ignored; only the character's state decides whether the buff effects show.
  if (IsDead() || Battle->IsMoribundState || Is(MotionCount::KnockBack) || Battle->IsAutoReviveState) return;
  NewBuffManager->ActiveAnimationEventBuffEffect();
}

void Character::InvokeEvent(const std::string& args) {
  const std::vector<std::string> parts = StringUtil::Split(args, ",");
  // The text needs exactly five parts. "Groggy,3,0.5,Stun,2" calls Groggy with 3, 0.5, "Stun" and
  // 2; if one of the three numbers can't be read, nothing happens.
  if (parts.size() != 5 || Numbers::Trim(parts[0]) != "Groggy") return;
  const auto seconds = Numbers::Read<float>(parts[1]), ratio = Numbers::Read<float>(parts[2]);
  const auto level = Numbers::Read<int>(parts[4]);
  if (seconds && ratio && level) Battle->Groggy(*seconds, *ratio, std::string(Numbers::Trim(parts[3])), *level);
}

void Character::CreateUI() {
  const IngameSetting& setting = CurrentIngameSetting();
  // A boss gets no gauge here, but it does get its marks on the minimap and the indicator.
  if (setting.HpGuageManager && !IsBoss()) setting.HpGuageManager->Create(this);
  if (setting.MinimapManager) setting.MinimapManager->Create(this);
  if (setting.CharacterIndicatorManager) setting.CharacterIndicatorManager->Create(this);
}

void Character::ShowHpGaugeUI(bool show) {
  if (const auto gauges = CurrentIngameSetting().HpGuageManager) gauges->Show(this, show);
}

void Character::DestroyUI() {
  const IngameSetting& setting = CurrentIngameSetting();
  // Bosses aren't excepted here as they are in CreateUI, so the manager can be asked to remove a
  // character for which CreateUI made no gauge.
  if (setting.HpGuageManager) setting.HpGuageManager->Destroy(this);
  if (setting.MinimapManager) setting.MinimapManager->Destroy(this);
  if (setting.CharacterIndicatorManager) setting.CharacterIndicatorManager->Destroy(this);
}

void Character::AddNoticeMessageText(const std::string& text) {
  if (const auto page = CurrentIngameSetting().IngameBattlePage) page->AddNoticeMessage(text);
}
