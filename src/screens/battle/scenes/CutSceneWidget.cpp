/*
 * Shows the name of a cutscene's monster and closes by itself. Update asks the battle each frame
 * whether a cutscene plays; hasBegun_ tells the wait before it from the time after it.
 */
#include "screens/battle/scenes/CutSceneWidget.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "engine/Time.h"
#include "tables/MonsterTable.h"

ComponentParts CutSceneWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CutSceneWidget, MonsterName, MonsterInfomation, _skipText);
  return {fields, {}};
}

void CutSceneWidget::InitializeWidget(const Value& data) {
  const auto* const monster = data.Get<CutsceneUIData>();
  if (!monster) return OnRemoveSelf();
  const IngameManager* const battle = Level::IngameManager();
  // CutsceneController ignores touches in a tutorial, so the hint would promise what doesn't
  // happen.
  SetActive(_skipText, !battle || !battle->IsTutorial);
  const auto row = TBL::MonsterTable::Monster::Find(monster->monsterID);
  SetText(MonsterName, row ? row->Name : "");
  hasBegun_ = false;
  waited_ = 0;
  Widget::InitializeWidget(data);
}

// Without a cutscene it was opened in vain, and nobody sees it.
void CutSceneWidget::Update() {
  constexpr float kLongestLoad = 3;
  const IngameManager* const battle = Level::IngameManager();
  const bool isPlaying = battle && battle->IsPlayingCutscene();
  Host()->GetOrAdd<CanvasGroup>()->alpha = isPlaying ? 1.f : 0.f;
  hasBegun_ |= isPlaying;
  waited_ += Time().delta;
  // Before the cutscene begins it may wait up to 3 seconds of game time; once begun, the first
  // frame without one closes it.
  if (!isPlaying && (hasBegun_ || !battle || waited_ > kLongestLoad)) OnRemoveSelf();
}
