/*
 * Binds one action at a time to a button and, where there is a toggle, makes the button a tab. A
 * click goes through OnClick, which turns the toggle on before it runs the stored action, while
 * the toggle's own listener shows or hides its image. Binding first passes the content lock, which
 * may put a toast in place of the action. The small types further down wrap buttons and toggles
 * for lists, find toggles by id and swap pictures with a toggle's state.
 */
#include "ui/controls/ButtonUIModule.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "player/ContentsManager.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"
#include "ui/controls/UISound.h"

ComponentParts ButtonUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(ButtonUIModule, _button, _toggle, _toggleImage, _isrelease, _lockMark,
                                             _animatorSetting, _animator, _audioClip, _contentsManagerIndex);
  static constexpr NamedOperation operations[] = {OPERATION(ButtonUIModule, OnClick),
                                                  OPERATION(ButtonUIModule, OnSound)};
  return {fields, operations};
}

void ButtonUIModule::FindButton() {
  if (!_button) _button = Host()->Get<Button>();
}

void ButtonUIModule::OnStarted() { FindButton(); }

void ButtonUIModule::SetButtonAction(bool isrelaese, Callback<> action) {
  FindButton();
  _animator = Host()->Get<Animator>();
  SetEnabled(_animator, _animatorSetting);
  if (_toggle) {
    _toggle->onValueChanged.RemoveAll();
    _toggle->onValueChanged.Add({this, &ButtonUIModule::SetToggleImage});
    _toggle->Set(false);
  }
  // Called directly as well, since without a toggle there is no listener that would hide the
  // image.
  SetToggleImage(false);
  // While the content is locked, the toast has just been bound and the new action is dropped:
  // action_ and _isrelease keep their earlier values. Once the content opens, the action has to be
  // bound again.
  if (!CheckContentsManager()) return;
  action_ = std::move(action);
  _isrelease = isrelaese;
  OnSetButtonAction(isrelaese, {this, &ButtonUIModule::OnClick});
}

void ButtonUIModule::OnSetButtonAction(bool isrelaese, Callback<> action) {
  SetActive(_lockMark, !isrelaese);
  if (!_button) return;
  // Not released and with a _lockMark, locked stays false and only the mark shows; without a mark,
  // locked becomes true.
  _button->locked = !isrelaese && !_lockMark;  // without a mark of its own it wears the usual one
  // Removes every listener of the button, also those added elsewhere, so that one click never runs
  // two actions.
  _button->onClick.RemoveAll();
  _button->onClick.Add(std::move(action));
}

void ButtonUIModule::Lock(std::string toastText) {
  // The toggle has to be off before the toast is bound, because OnClick ignores clicks while it is
  // on and the text would never show.
  SetChosen(false);
  _isrelease = false;
  action_ = {this, [text = std::move(toastText)] { Global::UIManager()->ShowToast(text); }};
  OnSetButtonAction(false, {this, &ButtonUIModule::OnClick});
}

void ButtonUIModule::SetChosen(bool isChosen) {
  FindButton();
  SetToggle(_toggle, isChosen);
  if (_button) _button->on = isChosen;
}

// Rules count in the order given, so an earlier one hides those after it. If the conditions are
// false, true, true, the second rule is bound, even when it is not released and the third is.
void ButtonUIModule::BindFirst(std::initializer_list<Rule> rules) {
  for (const Rule& rule : rules) {
    if (rule.condition) return SetButtonAction(rule.released, rule.action);
  }
  SetButtonAction(false, {});
}

// The text is looked up at the click, since what it names may have changed by then.
bool ButtonUIModule::CheckContentsManager() {
  if (ContentsManager::IsOpen(_contentsManagerIndex)) return true;
  OnSetButtonAction(false, {this, [index = _contentsManagerIndex] {
                              Global::UIManager()->ShowToast(ContentsManager::LockText(index));
                            }});
  return false;
}

void ButtonUIModule::OnClick() {
  if (Global::GameManager()->Setting()->DisableBtnClick || (_toggle && _toggle->isOn)) return;
  // The tab is turned on before the action runs, so the action already finds it chosen. A button
  // that isn't released runs its action, such as the toast of Lock, without being chosen.
  if (_isrelease) SetToggle(_toggle, true);
  const Callback<> action = action_;  // it may bind another one
  action();
}

void ButtonUIModule::SetToggleImage(bool ison) { SetActive(_toggleImage, ison); }

void ButtonUIModule::OnSound() { PlayUISound(_audioClip, Host()->Name()); }

void ButtonUIModule::ClearListeners() {
  if (_button) _button->onClick.RemoveAll();
}

// ---- The entries of lists

static constexpr Member buttonMembers[] = MEMBERS(CustomButton, _buttonUIModule);
constinit const Type CustomButton::type = StructType<CustomButton>(buttonMembers);

static constexpr Member toggleMembers[] = MEMBERS(CustomToggle, toggle);
constinit const Type CustomToggle::type = StructType<CustomToggle>(toggleMembers);

void CustomButton::Set(Callback<> action) const {
  if (!_buttonUIModule) return;
  // The flag lives on the heap because the callback may be copied; all copies then share one flag.
  const auto isRunning = std::make_shared<bool>(false);
  const auto once = [isRunning, action = std::move(action)] {
    if (*isRunning) return;
    *isRunning = true;
    const auto end = [](bool* running) { *running = false; };
    // The guard frees no memory. Its deleter only resets the flag, whichever way the action ends,
    // so an early return or an exception can't leave the button dead.
    const std::unique_ptr<bool, decltype(end)> guard(isRunning.get(), end);
    action();
  };
  _buttonUIModule->SetButtonAction(true, {_buttonUIModule, once});
}

void CustomButton::SetActive(bool active) const { Engine::SetActive(_buttonUIModule, active); }

void CustomButton::ClearListener() const {
  if (_buttonUIModule) _buttonUIModule->ClearListeners();
}

void CustomToggle::Set(Callback<bool> callback) {
  if (IsSetListener || !toggle) return;
  IsSetListener = true;
  toggle->onValueChanged.Add(std::move(callback));
}

// Takes every listener off the toggle, not only the one that Set added. After that, Set accepts a
// callback again.
void CustomToggle::ClearListener() {
  if (!toggle) return;
  IsSetListener = false;
  toggle->onValueChanged.RemoveAll();
}

// ---- Companions of buttons and toggles

static constexpr Member controllerMembers[] = MEMBERS(ToggleController, toggleGroup);
constinit const Type ToggleController::type = StructType<ToggleController>(controllerMembers);

void ToggleController::MatchToggle(const std::vector<int>& groupID) {
  if (groupID.size() == toggleGroup.size()) ids_ = groupID;
}

bool ToggleController::CheckToggle(int toggleID) const {
  if (ids_.empty()) return true;
  const auto found = std::ranges::find(ids_, toggleID);
  if (found == ids_.end()) return false;
  // An id and its toggle share an index: with ids 10, 20, 30, the id 20 is found at 1 and reads
  // toggleGroup[1]. MatchToggle accepts only lists of equal size, which keeps the index in range.
  const Ref<Toggle>& toggle = toggleGroup[static_cast<std::size_t>(found - ids_.begin())];
  return toggle && toggle->isOn;
}

static constexpr Member entityMembers[] = MEMBERS(ImageToggleEntity, _image, _spriteOn, _spriteOff);
constinit const Type ImageToggleEntity::type = StructType<ImageToggleEntity>(entityMembers);

ComponentParts UIImageToggle::Parts() {
  static constexpr Member fields[] = MEMBERS(UIImageToggle, entityList);
  return {fields, {}};
}

void UIImageToggle::OnStarted() {
  const Ref<Toggle> toggle = Host()->Get<Toggle>();
  if (!toggle) return LogError("Toggle not found.");
  toggle->onValueChanged.Add({this, &UIImageToggle::ImageToggle});
  // The listener hears only later changes, so the state at the start is applied by hand.
  ImageToggle(toggle->isOn);
}

void UIImageToggle::ImageToggle(bool isOn) {
  for (const ImageToggleEntity& entity : entityList) {
    if (!entity._image) continue;
    const std::string& sprite = isOn ? entity._spriteOn : entity._spriteOff;
    // An image on an object named "Star" with no sprites set gets "Star_On" or "Star_Off".
    SetIcon(entity._image, sprite.empty() ? entity._image->Host()->Name() + (isOn ? "_On" : "_Off") : sprite);
  }
}

ComponentParts UIBackButton::Parts() {
  static constexpr NamedOperation operations[] = {OPERATION(UIBackButton, OnClick)};
  return {{}, operations};
}

void UIBackButton::OnClick() { Global::PageManager()->OnBackButtonAction(); }
