#include "ui/ScreenLinks.h"

#include "base/Entries.h"
#include "core/Global.h"
#include "tables/ContentsManagerTable.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/ArenaData.h"
#include "ui/data/CampaignData.h"
#include "ui/data/DungeonData.h"

#include <algorithm>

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

void OpenContent(int index) {
  const auto campaign = [](HuntType part) { return CampaignData{._huntType = part}; };
  const std::pair<int, Value> parts[] = {
      {1001, campaign(HuntType::Normal)},
      {1002, campaign(HuntType::Hard)},
      {1003, campaign(HuntType::Exploration)},
      {1004, campaign(HuntType::Request)},
      {1006, DungeonData(DungeonContents::Daily)},
      {1007, DungeonData(DungeonContents::MineAttack)},
      {1008, DungeonData(DungeonContents::LowRaid)},
      {1009, ArenaShortcut::kMonsterChallenge},
      {1010, ArenaShortcut::kDualMatch},
      {1031, ArenaShortcut::kCompanionLeague},
  };
  const auto content = TBL::ContentsManagerTable::ContentsManager::Find(index);
  if (!content) return;
  const auto* const part = std::ranges::find(parts, index, &std::pair<int, Value>::first);
  OpenScreen(content->ContentsPath, part == std::end(parts) ? Value() : part->second);
}

void LinkButton(std::vector<CustomButton>& buttons, int index, std::string path, Value data) {
  const CustomButton* const button = EntryOf(buttons, index);
  if (!button || !button->_buttonUIModule) return;
  const ScreenPath* const screen = FindScreenPath(path);
  if (!screen || !screen->IsBuilt()) return button->_buttonUIModule->Lock(NotOpenYet());
  button->Set({button->_buttonUIModule, [path = std::move(path), data = std::move(data)] { OpenScreen(path, data); }});
}
