/*
 * Makes an arrow widget for a character and refreshes those it holds each frame. OnStarted enters
 * it in the ingame setting, through which others reach it.
 */
#include "screens/battle/marks/CharacterIndicatorManagerWidget.h"

#include "battle/character/Character.h"
#include "battle/level/IngameSetting.h"

ComponentParts CharacterIndicatorManagerWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterIndicatorManagerWidget, friendcharacterIndicatorWidgetsObj, enemycharacterIndicatorWidgetsObj);
  return {fields, {}};
}

void CharacterIndicatorManagerWidget::OnStarted() { CurrentIngameSetting().CharacterIndicatorManager = {this, this}; }

void CharacterIndicatorManagerWidget::Create(const Ref<Character>& character) {
  if (!character) return;
  // Whoever isn't on the blue team gets the enemy's template.
  const bool isFriend = character->characterTeam == CharacterTeam::BlueTeam;
  const auto& source = isFriend ? friendcharacterIndicatorWidgetsObj : enemycharacterIndicatorWidgetsObj;
  const Ref<CharacterIndicatorWidget> made = indicators_.Make(source, Host(), character, "Indicator");
  if (!made) return;
  made->SetTargetCharacter(character);
  // The widget is active from the start but its arrow is not: Refresh shows the arrow once it
  // knows where it belongs.
  SetActive(made->indicatorGameObject, false);
  SetActive(made, true);
}

void CharacterIndicatorManagerWidget::LateUpdate() {
  // The arrows stand on the border of this widget's own box.
  Box& area = *Host()->Get<Box>();
  for (const auto& [target, indicator] : indicators_) {
    if (indicator) indicator->Refresh(area);
  }
}
