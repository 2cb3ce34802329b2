#include "ui/ScreenLinks.h"

#include "core/Global.h"
#include "ui/Display.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"
#include "ui/UIExtension.h"

void LinkButton(std::vector<CustomButton>& buttons, int index, std::string path, Value data) {
  constexpr int kNotOpenYet = 160263;
  const CustomButton* const button = EntryOf(buttons, index);
  if (!button || !button->_buttonUIModule) return;
  const Ref<ButtonUIModule> module = button->_buttonUIModule;
  const ScreenPath* const screen = FindScreenPath(path);
  if (!screen || !screen->IsBuilt()) return module->Lock(UIExtension::TextExtension::GetText(kNotOpenYet));
  const auto open = [path = std::move(path), data = std::move(data), isPage = screen->kind == ScreenKind::Page] {
    PageManager& pages = *Global::PageManager();
    if (!isPage) {
      pages.AddWidget(path, data);
    } else if (data.IsEmpty()) {
      pages.Transition(path);
    } else {
      pages.TransitionWithData(path, data);
    }
  };
  button->Set({module, open});
}
