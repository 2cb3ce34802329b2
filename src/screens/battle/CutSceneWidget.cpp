/*
 * Shows the name of a monster for as long as its cut-scene plays. InitializeWidget takes the
 * monster's id from the data it is opened with, and Update polls the battle and removes the widget
 * once no cut-scene is playing, so nobody has to close it.
 */
#include "screens/battle/CutSceneWidget.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "tables/MonsterTable.h"

ComponentParts CutSceneWidget::Parts() {
  static constexpr Member fields[] = {MEMBER(CutSceneWidget, MonsterName), MEMBER(CutSceneWidget, MonsterInfomation),
                                      MEMBER(CutSceneWidget, _skipText)};
  return {fields, {}};
}

void CutSceneWidget::InitializeWidget(const Value& data) {
  const auto* const monster = data.Get<CutsceneUIData>();
  // Data of another type closes the widget at once, before the base class is initialized.
  if (!monster) return OnRemoveSelf();
  const IngameManager* const battle = Level::IngameManager();
  // The skip text is hidden in a tutorial battle; without a battle it is shown.
  SetActive(_skipText, !battle || !battle->IsTutorial);
  const auto row = TBL::MonsterTable::Monster::Find(monster->monsterID);
  // A monster without a row gets an empty name, which also clears whatever text the layout had.
  SetText(MonsterName, row ? row->Name : "");
  Widget::InitializeWidget(data);
}

void CutSceneWidget::Update() {
  const IngameManager* const battle = Level::IngameManager();
  // A battle that has gone counts as the end too, so the widget can't outlive it.
  if (!battle || !battle->IsPlayingCutscene()) OnRemoveSelf();
}
