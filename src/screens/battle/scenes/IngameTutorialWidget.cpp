/*
 * Turns text pages one by one while the battle's characters stand idle. Opening the widget stops
 * their AIs, marks the battle as a tutorial and remembers the auto-battle switch, which is then
 * held off in each frame. Disabling the widget undoes this, and clicking past the last page
 * removes it.
 */
#include "screens/battle/scenes/IngameTutorialWidget.h"

#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "ui/UIExtension.h"

#include <array>

using UIExtension::TextExtension;

// The messages of the pages from the second one on.
struct TutorialPage {
  int title, text;
};
// The order here is the order of reading; the numbers are looked up as messages when a page is
// turned.
static constexpr std::array<TutorialPage, 11> pages = {{{11000233, 11000234},
                                                        {11000235, 11000236},
                                                        {11000237, 11000238},
                                                        {11000239, 11000240},
                                                        {11000241, 11000242},
                                                        {11000243, 11000244},
                                                        {11000245, 11000246},
                                                        {11000247, 11000248},
                                                        {11000249, 11000250},
                                                        {11000251, 11000252},
                                                        {11000274, 11000253}}};

ComponentParts IngameTutorialWidget::Parts() {
  using Widget = IngameTutorialWidget;
  static constexpr Member fields[] = MEMBERS(Widget, _titleText, _contentText, _skipText);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnClickTutorialStep)};
  return {fields, operations};
}

void IngameTutorialWidget::InitializeWidget() {
  Widget::InitializeWidget();
  _curStep = 0;
  IngameManager* const battle = Level::IngameManager();
  if (!battle) return;
  // Must be read before the first Update, which clears the switch. OnDisabled writes this value
  // back.
  if (battle->PlayerController) _originBattleMode = battle->PlayerController->IsAutoBattleMode;
  battle->SetActiveCharacterAIs(false);
  battle->IsTutorial = true;
}

// The switch for it has no lasting effect meanwhile.
void IngameTutorialWidget::Update() {
  const IngameManager* const battle = Level::IngameManager();
  if (battle && battle->PlayerController) battle->PlayerController->IsAutoBattleMode = false;
}

void IngameTutorialWidget::OnDisabled() {
  if (IngameManager* const battle = Level::IngameManager()) {
    if (battle->PlayerController) battle->PlayerController->IsAutoBattleMode = _originBattleMode;
    battle->SetActiveCharacterAIs(true);
    battle->IsTutorial = false;
  }
  Widget::OnDisabled();
}

void IngameTutorialWidget::OnClickTutorialStep() {
  // _curStep counts the pages turned so far, so the first click shows pages[0], which is the
  // second page. After eleven clicks it equals the size, and the twelfth closes the widget instead
  // of reading past the array.
  if (_curStep == std::ssize(pages)) return OnRemoveSelf();
  const TutorialPage& page = pages[static_cast<std::size_t>(_curStep++)];
  SetText(_titleText, TextExtension::GetMessageText(page.title));
  SetText(_contentText, TextExtension::GetMessageText(page.text));
  // The layout's skip text belongs to the first page alone.
  SetText(_skipText, "");
}
