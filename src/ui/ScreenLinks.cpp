/*
 * Leads from buttons and rows of the contents table to screens. OpenContent and a click on a
 * linked button both end in OpenScreen, which refuses a screen without code and otherwise goes by
 * its kind: a page replaces the current one, anything else is added as a widget.
 */
#include "ui/ScreenLinks.h"

#include "base/Entries.h"
#include "core/Global.h"
#include "player/ContentsManager.h"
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
  // Has to come first: it is false for an unlisted path too, so the result of FindScreenPath below
  // is never null.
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
  // Only the data is chosen here; the path comes from the content's row. A content that isn't
  // among these opens its screen with an empty value.
  const std::pair<int, Value> parts[] = {
      {Contents::Campaign, campaign(HuntType::Normal)},
      {Contents::HardMode, campaign(HuntType::Hard)},
      {Contents::Exploration, campaign(HuntType::Exploration)},
      {Contents::Requests, campaign(HuntType::Request)},
      {Contents::DailyDungeon, DungeonData(DungeonContents::Daily)},
      {Contents::MineAttack, DungeonData(DungeonContents::MineAttack)},
      {Contents::PartyRaid, DungeonData(DungeonContents::LowRaid)},
      {Contents::Challenge, ArenaShortcut::kMonsterChallenge},
      {Contents::Duel, ArenaShortcut::kDualMatch},
      {Contents::CompanionLeague, ArenaShortcut::kCompanionLeague},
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
  // Decided once, when the button is linked. A path that isn't listed locks it just like a screen
  // without code.
  if (!screen || !screen->IsBuilt()) return button->_buttonUIModule->Lock(NotOpenYet());
  button->Set({button->_buttonUIModule, [path = std::move(path), data = std::move(data)] { OpenScreen(path, data); }});
}
