/*
 * Keeps a switch, the look of its Button and the other switches of its group in step. Active
 * toggles enter themselves in the group's list, and Set and SetSilently walk it to switch off the
 * rest.
 */
#include "engine/widgets/Toggle.h"

namespace Engine {

ComponentParts Toggle::Parts() {
  static constexpr Member fields[] = MEMBERS(Toggle, isOn, group);
  return {fields, {}};
}

ComponentParts ToggleGroup::Parts() {
  static constexpr Member fields[] = MEMBERS(ToggleGroup, allowSwitchOff);
  return {fields, {}};
}

void Toggle::OnEnabled() {
  // Changes no value, but brings the button's look in line with it.
  Change(isOn);
  if (!group) group = Host()->GetAbove<ToggleGroup>();
  if (group) group->toggles_.push_back(this);
}

void Toggle::OnDisabled() {
  if (group) std::erase(group->toggles_, Ref<Toggle>(this));
}

bool Toggle::Change(bool on) {
  if (const Ref<Button> button = Host()->Get<Button>()) button->on = on;  // how it looks
  return std::exchange(isOn, on) != on;
}

void Toggle::SwitchOffOthers(void (Toggle::*set)(bool)) {
  if (!isOn || !group) return;
  // A copy, since listeners may enable or disable toggles and so change the list. Each call
  // switches off, so it returns above and doesn't go round in circles.
  for (const Ref<Toggle>& other : std::vector(group->toggles_)) {
    if (other && other != Ref<Toggle>(this)) ((*other).*set)(false);
  }
}

void Toggle::SetSilently(bool on) {
  if (Change(on)) SwitchOffOthers(&Toggle::SetSilently);
}

void Toggle::Set(bool on) {
  if (!Change(on)) return;
  // The others report that they are off before this one reports that it is on.
  SwitchOffOthers(&Toggle::Set);
  onValueChanged(on);
}

void Toggle::Click() {
  if (!isOn || !group || group->allowSwitchOff) Set(!isOn);
}

void SetToggle(const Ref<Toggle>& toggle, bool on) {
  if (toggle) toggle->Set(on);
}

}  // namespace Engine
