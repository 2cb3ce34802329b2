/*
 * Shows a model from a screen in a separate widget. The button keeps the model in _obj and passes
 * it as the opening value of the widget, which instantiates a copy, fills its slot with that and
 * destroys it at the end. The weapon toggle works on the copy, so the screen's own model keeps its
 * weapons.
 */
#include "ui/icons/DetailViewer.h"

#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "ui/PageManager.h"

ComponentParts DetailViewerButton::Parts() {
  static constexpr Member fields[] = MEMBERS(DetailViewerButton, IsStatic, _buttonUIModule, _obj);
  return {fields, {}};
}

void DetailViewerButton::OnStarted() {
  if (IsStatic) Init();
}

void DetailViewerButton::Init() {
  if (!_buttonUIModule) _buttonUIModule = Host()->Get<ButtonUIModule>();
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &DetailViewerButton::OnViewer});
}

void DetailViewerButton::Init(const Ref<SceneObject>& obj) {
  _obj = obj;
  Init();
}

void DetailViewerButton::OnViewer() {
  if (_obj) Global::PageManager()->AddWidget("Widgets/DetailViewerWidget", _obj);
}

// A button that isn't static needs Init(obj) or ShowViewer again after a hide; until then OnViewer
// does nothing.
void DetailViewerButton::OnDeactivated() {
  if (!IsStatic) _obj = nullptr;
}

void ShowViewer(const Ref<DetailViewerButton>& button, const Ref<SceneObject>& model) {
  SetActive(button, model != nullptr);
  if (button) button->Init(model);
}

ComponentParts DetailViewerWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(DetailViewerWidget, _characterUISlot, _weaponOffToggle);
  return {fields, {}};
}

void DetailViewerWidget::InitializeWidget(const Value& sceneObject) {
  const auto* const model = sceneObject.Get<Ref<SceneObject>>();
  if (!model || !*model) return OnRemoveSelf();
  Destroy(copy_);
  copy_ = Instantiate(*model);
  const Ref<Character> character = copy_->Get<Character>();
  SetActive(_weaponOffToggle, character != nullptr);
  if (_weaponOffToggle) {
    // Old listeners go before the reset, so it can't call them and SetWeaponDeactive is registered
    // once.
    _weaponOffToggle->onValueChanged.RemoveAll();
    _weaponOffToggle->Set(true);
    _weaponOffToggle->onValueChanged.Add({this, &DetailViewerWidget::SetWeaponDeactive});
  }
  Widget::InitializeWidget(sceneObject);
  if (_characterUISlot) _characterUISlot->Init(copy_);
}

// Takes the toggle's state: true shows the weapons, false hides them.
void DetailViewerWidget::SetWeaponDeactive(bool ison) {
  if (!copy_) return;
  for (const auto& weapon : copy_->GetAllBelow<WeaponSheathOffset>(Visit::All)) SetActive(weapon->Host(), ison);
}

void DetailViewerWidget::OnDestroyed() { Destroy(copy_); }
