/*
 * Registers the skill screens' components by type; only the management widget is registered
 * together with a base, Widget.
 */
#include "screens/ScreenTypes.h"
#include "screens/skills/RuneElement.h"
#include "screens/skills/SkillManagementWidget.h"

void RegisterSkillsScreens() {
  RegisterComponent<SkillManagementWidget, Widget>();
  RegisterComponent<SkillListElement>();
  RegisterComponent<SkillStateInformation>();
  RegisterComponent<SubSkillButton>();
  RegisterComponent<RuneElement>();
}
