/*
 * Makes gauges from templates, ties them to a character or a body part and refreshes them each
 * frame. OnStarted enters the widget in the ingame setting, through which others reach it.
 */
#include "screens/battle/marks/HpGaugeManagerWidget.h"

#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameSetting.h"

ComponentParts HpGaugeManagerWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(HpGaugeManagerWidget, _characterHpGauge, _companionHpGauge, _monsterHpGauge, hpGaugeWidgetForPartBody);
  return {fields, {}};
}

void HpGaugeManagerWidget::OnStarted() { CurrentIngameSetting().HpGuageManager = {this, this}; }

void HpGaugeManagerWidget::Create(const Ref<Character>& character) {
  if (!character) return;
  // The tests run in this order, so a monster gets the monster's gauge whatever else it is.
  // Whoever is none of the three has no template.
  const Ref<HpGaugeWidget> source = character->IsMonster()     ? _monsterHpGauge
                                    : character->IsCompanion() ? _companionHpGauge
                                    : character->IsPlayer()    ? _characterHpGauge
                                                               : nullptr;
  if (const Ref<HpGaugeWidget> gauge = gauges_.Make(source, Host(), character, "HpGauge")) {
    gauge->SetTargetCharacter(character);
  }
}

void HpGaugeManagerWidget::CreateHpGauge(const Ref<BodyCollider>& body) {
  if (!body || !body->isDestructableBody) return;
  if (const Ref<HpGaugeWidget> gauge = gauges_.Make(hpGaugeWidgetForPartBody, Host(), body, "HpGauge")) {
    gauge->SetTargetBodyCollider(body);
  }
}

void HpGaugeManagerWidget::Show(const Ref<Character>& character, bool show) {
  const Ref<HpGaugeWidget> gauge = gauges_.Find(character.Id());
  if (!gauge) return;
  // This sets a wish rather than the active state of the gauge, because Refresh sets that state
  // anew each frame from this wish and other conditions.
  gauge->IsWanted = show;
  if (show) gauge->UpdateDisplayNameLabel();  // another body may have another name
}

void HpGaugeManagerWidget::SetCurrentBossAggroTarget(const Ref<Character>& target) {
  const Ref<HpGaugeWidget> next = gauges_.Find(target.Id());
  // With the same gauge as before nothing changes. Otherwise the old one loses its mark even if
  // the new target has no gauge, and then none is marked.
  if (next == currentAggroTargetHpGauge_) return;
  if (currentAggroTargetHpGauge_) currentAggroTargetHpGauge_->IsBossAggroTargetState = false;
  if (next) next->IsBossAggroTargetState = true;
  currentAggroTargetHpGauge_ = next;
}

void HpGaugeManagerWidget::LateUpdate() {
  for (const auto& [target, gauge] : gauges_) {
    // An entry may outlast its gauge, so each one is tested.
    if (gauge) gauge->Refresh();
  }
}
