#include "ui/ScreenLinks.h"

#include "base/Entries.h"
#include "core/Global.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

std::string NotOpenYet() { return UIExtension::TextExtension::GetText(160263); }

void OpenScreen(const std::string& path, const Value& data) {
  PageManager& pages = *Global::PageManager();
  if (!IsScreenBuilt(path)) {
    Global::UIManager()->ShowToast(NotOpenYet());
  } else if (FindScreenPath(path)->kind != ScreenKind::Page) {
    pages.AddWidget(path, data);
  } else if (data.IsEmpty()) {
    pages.Transition(path);
  } else {
    pages.TransitionWithData(path, data);
  }
}

void LinkButton(std::vector<CustomButton>& buttons, int index, std::string path, Value data) {
  const CustomButton* const button = EntryOf(buttons, index);
  if (!button || !button->_buttonUIModule) return;
  const ScreenPath* const screen = FindScreenPath(path);
  if (!screen || !screen->IsBuilt()) return button->_buttonUIModule->Lock(NotOpenYet());
  button->Set({button->_buttonUIModule, [path = std::move(path), data = std::move(data)] { OpenScreen(path, data); }});
}
