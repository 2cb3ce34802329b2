/*
 * Ties the sticks and buttons of a battle to events that others listen to, and chooses which of
 * them show. OnCreated joins the sticks to their events, while the buttons reach theirs through
 * the operations in Parts. Initialize then sets the display by the player's class, and Update
 * refreshes the rows of skill and item buttons. Losing the focus, pausing and being disabled end
 * in ImplReleaseAllButtons, so that nothing stays held once the player is away. The reload display
 * is handed over through CurrentIngameSetting, which must be in place before Initialize.
 */
#include "screens/battle/control/IngameControlWidget.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "protocol/Room.h"
#include "tables/CharacterTable.h"
#include "ui/PageManager.h"
#include "ui/PlayerLookups.h"

#include <algorithm>

// A field under the name that layouts use.
static constexpr Member Named(std::string_view name, Member member) {
  member.name = name;
  return member;
}

ComponentParts IngameControlWidget::Parts() {
  using Self = IngameControlWidget;
  // Named serves the fields that are called otherwise in a layout, so such a string may change
  // only together with the layouts.
  static constexpr Member fields[] = {Named("MovingStick", MEMBER(Self, movingStick)),
                                      Named("AimingStick", MEMBER(Self, aimingStick)),
                                      MEMBER(Self, fullTouchStick),
                                      MEMBER(Self, chargeSkillGauge),
                                      MEMBER(Self, reloadUI),
                                      MEMBER(Self, MeleeAttackButtons),
                                      Named("skillButtonInfos", MEMBER(Self, skillButtons)),
                                      Named("companionSkillButtonInfos", MEMBER(Self, companionSkillButtons)),
                                      Named("itemSkillButtonInfos", MEMBER(Self, itemSkillButtons)),
                                      MEMBER(Self, CrosshairWidget),
                                      MEMBER(Self, noneItemSkillButtonInfos),
                                      MEMBER(Self, _tutorialHiddenObj)};
  static constexpr NamedOperation operations[] = {
      OPERATION(Self, OnPressMeleeAttackButton),    OPERATION(Self, OnReleaseMeleeAttackButton),
      OPERATION(Self, OnPressSkillButton),          OPERATION(Self, OnReleaseSkillButton),
      OPERATION(Self, OnPressCompanionSkillButton), OPERATION(Self, OnReleaseCompanionSkillButton),
      OPERATION(Self, OnPressItemSkillButton)};
  return {fields, operations};
}

const TouchStick& IngameControlWidget::StickOf(const Ref<TouchStickWidget>& stick) {
  // Callers get a reference, so a missing stick needs an object that outlives the call: one shared
  // stick in its default state.
  static const TouchStick none{};
  return stick ? static_cast<const TouchStick&>(*stick) : none;
}

// Whoever shoots has no button: holding the aim stick is the attack, too.
void IngameControlWidget::OnCreated() {
  // These three inherited lists are filled once, here. A button that is added to a row later
  // doesn't get into them.
  skillButtonInfos.assign(skillButtons.begin(), skillButtons.end());
  companionSkillButtonInfos.assign(companionSkillButtons.begin(), companionSkillButtons.end());
  itemSkillButtonInfos.assign(itemSkillButtons.begin(), itemSkillButtons.end());
  // The rows are used without a test for null, here and in RefreshAll, so a layout has to fill
  // each place in them.
  for (const auto& button : skillButtons) button->_chargeSkillGauge = chargeSkillGauge;
  // The lambdas keep references to the two events, so what is passed here must live as long as the
  // stick may call back. An event local to this method would dangle.
  const auto bind = [this](const Ref<TouchStickWidget>& stick, Event<>& pressed, Event<>& released) {
    if (!stick) return;
    stick->onPressed.Add({this, [&pressed] { pressed(); }});
    stick->onReleased.Add({this, [&released] { released(); }});
  };
  bind(movingStick, OnPressedMovingStickTouchStickEvent, OnReleasedMovingStickTouchStickEvent);
  bind(aimingStick, OnPressedAimStickTouchStickEvent, OnReleasedAimStickTouchStickEvent);
  bind(aimingStick, OnPressRangeAttackButtonEvent, OnReleaseRangeAttackButtonEvent);
  bind(fullTouchStick, OnPressedFreeViewStickTouchStickEvent, OnReleasedFreeViewStickTouchStickEvent);
}

// While the game is in the background, the lifting of a finger may go unreported, and a button
// would stay held. Getting the focus back does nothing: the player has to press again.
void IngameControlWidget::OnApplicationFocus(bool focused) {
  if (!focused) ReleaseAllButtons();
}
void IngameControlWidget::OnApplicationPause(bool paused) {
  if (paused) ReleaseAllButtons();
}

void IngameControlWidget::CenterAimingStick() {
  // A ratio of 1 moves the pivot all the way to the finger, so a held stick has no offset of its
  // own from the next Update on, until the finger moves.
  if (aimingStick) aimingStick->ResetStickBasePositionToStick(1);
}

void IngameControlWidget::ShowCompanionSkillCutScene(int characterTableId) {
  const auto row = TBL::CharacterTable::Character::Find(characterTableId);
  // An id without a row in the table shows nothing.
  if (row) Global::PageManager()->AddWidget("Widgets/CompanionSkillCutSceneWidget", row);
}

// ---- What shows

void IngameControlWidget::Initialize() {
  SetSkillButtons();
  SetAttackControlButtons();
  SetReloadUI();
}

void IngameControlWidget::SetSkillButtons() {
  // This only blanks the cost on buttons that have no skill yet. Those that are bound already keep
  // theirs, so the order of binding and initializing doesn't matter.
  for (const auto* row : {&skillButtons, &companionSkillButtons}) {
    for (const auto& button : *row) button->Initialize();
  }
  const bool hasItems = CurrentIngameSetting().Mode().hasItems;
  for (const Ref<SceneObject>& object : noneItemSkillButtonInfos) SetActive(object, hasItems);
}

// That of the character who fights or, before he has come, of the one who is signed in.
static CharacterClass ClassOfPlayer() {
  const IngameManager* battle = Level::IngameManager();
  if (battle && battle->PlayerCharacter) return battle->PlayerCharacter->characterClass;
  const auto& player = Global::DataManager()->GameDataTable();
  // With neither a fighter nor an account the class is Tanker, which shows the first melee button.
  if (!player || !player->m_t_character) return CharacterClass::Tanker;
  return UIExtension::Table::Character::Function::GetCharacterType(*player->m_t_character);
}

void IngameControlWidget::SetAttackControlButtons() {
  // All is hidden first because SetActiveAttackBtn only shows things. Without this, a second call
  // after a change from Tanker to Range would leave the melee button beside the aim stick.
  SetActive(CrosshairWidget, false);
  for (const Ref<Button>& button : MeleeAttackButtons) SetActive(button, false);
  SetActive(aimingStick, false);
  SetActive(reloadUI, false);
  SetActiveAttackBtn(ClassOfPlayer());
}

void IngameControlWidget::SetActiveAttackBtn(CharacterClass type) {
  // Range and Supporter both get the crosshair and the aim stick, but only Range has a magazine
  // and thus the reload display. The other classes get a single button.
  const bool shoots = type == CharacterClass::Range || type == CharacterClass::Supporter;
  if (!shoots) return SetActive(GetActiveAttackBtn(type), true);
  SetActive(CrosshairWidget, true);
  SetActive(aimingStick, true);
  if (type != CharacterClass::Range || !reloadUI) return;
  SetActive(reloadUI, true);
  reloadUI->Initialize();
}

// The place in MeleeAttackButtons decides: 0 belongs to Tanker, 1 to Melee. For those who shoot it
// is the knob of the aim stick, not the whole stick. The result is null where the layout lacks the
// part or the class has none.
Ref<SceneObject> IngameControlWidget::GetActiveAttackBtn(CharacterClass type) const {
  const auto hostOf = [](const auto& part) { return part ? part->Host() : nullptr; };
  const auto melee = [&](std::size_t index) {
    return index < MeleeAttackButtons.size() ? hostOf(MeleeAttackButtons[index]) : nullptr;
  };
  if (type == CharacterClass::Tanker) return melee(0);
  if (type == CharacterClass::Melee) return melee(1);
  const bool shoots = type == CharacterClass::Range || type == CharacterClass::Supporter;
  return shoots && aimingStick ? hostOf(aimingStick->touchStick) : nullptr;
}

void IngameControlWidget::SetReloadUI() { CurrentIngameSetting().ReloadUI = reloadUI; }

void IngameControlWidget::HiddenTutorialMode() {
  SetActive(movingStick, false);
  SetActive(aimingStick, false);
  SetActive(fullTouchStick, false);
  // Hidden skill buttons stay so, since their Refresh brings back only what it has hidden itself.
  // Item buttons decide anew on each Refresh.
  for (const Ref<Button>& button : MeleeAttackButtons) SetActive(button, false);
  for (const auto& button : skillButtons) SetActive(button, false);
  for (const Ref<SceneObject>& object : _tutorialHiddenObj) SetActive(object, false);
}

// The index comes from the layout or a caller and may be out of range: a row of 4 takes 0 to 3,
// and -1 is refused before any cast to an unsigned type.
static bool IsIn(const auto& row, int index) { return index >= 0 && index < std::ssize(row); }

Ref<SceneObject> IngameControlWidget::GetActiveSkillBtn(int index) const {
  // The button is returned whether it shows or not; SetActiveSkillBtn relies on that to show a
  // hidden one.
  return IsIn(skillButtons, index) ? skillButtons[static_cast<std::size_t>(index)]->Host() : nullptr;
}

void IngameControlWidget::SetActiveSkillBtn(int index) { SetActive(GetActiveSkillBtn(index), true); }

void IngameControlWidget::SetSkill(int index, const std::shared_ptr<Skill>& skill) {
  if (IsIn(skillButtons, index)) skillButtons[static_cast<std::size_t>(index)]->SetSkillInfos(skill);
}

// ---- What is pressed

void IngameControlWidget::ImplReleaseAllButtons() {
  for (const auto& stick : {fullTouchStick, movingStick, aimingStick}) {
    if (stick) stick->OnReleasedTouchStick();
  }
  // These go out even if nothing was held, and a held aim stick has already raised the range event
  // through its own release above. Listeners must therefore bear a release without a press, and
  // two in a row.
  OnReleaseMeleeAttackButtonEvent();
  OnReleaseRangeAttackButtonEvent();
  for (int i = 0; i < std::ssize(skillButtons); ++i) OnReleaseSkillButton(i);
}

static void SetPressed(const auto& row, int index, bool isPressed) {
  if (IsIn(row, index)) row[static_cast<std::size_t>(index)]->IsPressingButton = isPressed;
}

void IngameControlWidget::OnPressSkillButton(int index) {
  // The flag changes before the event goes out, so a listener that reads it finds the new state.
  // An index outside the row sets no flag, yet still reaches the listeners.
  SetPressed(skillButtons, index, true);
  OnPressSkillButtonEvent(index);
}
void IngameControlWidget::OnReleaseSkillButton(int index) {
  SetPressed(skillButtons, index, false);
  OnReleaseSkillButtonEvent(index);
}
void IngameControlWidget::OnPressCompanionSkillButton(int index) {
  SetPressed(companionSkillButtons, index, true);
  OnPressCompanionSkillButtonEvent(index);
}
void IngameControlWidget::OnReleaseCompanionSkillButton(int index) {
  SetPressed(companionSkillButtons, index, false);
  OnReleaseCompanionSkillButtonEvent(index);
}

// ---- Each frame

static void RefreshAll(const auto& row) {
  for (const auto& button : row) button->Refresh();
}

void IngameControlWidget::UpdateSkillButtonInfos() { RefreshAll(skillButtons); }
void IngameControlWidget::UpdateCompanionSkillButtonInfos() { RefreshAll(companionSkillButtons); }
void IngameControlWidget::UpdateItemSkillButtonInfos() { RefreshAll(itemSkillButtons); }

void IngameControlWidget::Update() {
  // Buttons are refreshed from here even while their hosts are hidden, which is how one can show
  // itself again, such as when its owner is back to life.
  UpdateSkillButtonInfos();
  UpdateCompanionSkillButtonInfos();
  UpdateItemSkillButtonInfos();
}
