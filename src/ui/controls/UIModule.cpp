/*
 * Enters and leaves the two kinds of module that have a panel, with a flag that makes a second
 * enter do nothing until the module has been left.
 */
#include "ui/controls/UIModule.h"

#include "ui/Display.h"

static constexpr Member moduleMembers[] = MEMBERS(SimpleUIModule, panel);
constinit const Type SimpleUIModule::type = StructType<SimpleUIModule>(moduleMembers);

void SimpleUIModule::OnEnterModule() {
  if (std::exchange(enter_, true)) return;
  ConnectEventsListener();
  SetActive(panel, true);
}

void SimpleUIModule::OnExitModule() {
  // Leaving doesn't look at the flag, so the hooks of derived classes must bear a call without an
  // enter before it.
  DisconnectEventsListener();
  OnDispose();
  SetActive(panel, false);
  enter_ = false;
}

ComponentParts MonoUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(MonoUIModule, panel);
  return {fields, {}};
}

void MonoUIModule::OnEnterModule() {
  if (std::exchange(enter_, true)) return;
  // Goes first because it sets a missing panel to the module's own object, which the next line
  // needs.
  ActivatePanel(true);
  SetActive(panel, true);
}

void MonoUIModule::OnExitModule() {
  OnDispose();
  ActivatePanel(false);
  enter_ = false;
}

void MonoUIModule::ActivatePanel(bool isActive) {
  if (!panel) panel = Host();
  Display(panel, true, isActive);
}
