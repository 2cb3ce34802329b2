/*
 * Shows the page's name, the currencies and the stamina, and links the bar's buttons to their
 * screens. Set fills the texts at the start and again when one of the tables it depends on
 * changes. In between, Update counts the frame time and calls UpdateStamina about once a second,
 * which adds the points that have grown to the player's shared state. ShowStamina then rewrites
 * just the texts whose values have changed.
 */
#include "screens/lobby/HudWidget.h"

#include "base/Numbers.h"
#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "network/NetworkManager.h"
#include "player/NotificationManager.h"
#include "player/badges/Rules.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"

#include <algorithm>

ComponentParts HudWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(HudWidget, _pageNameText, _userInfomationObject, CashText, GoldText, StaminaText, StaminaRemainTimeText,
              _pageShortCut_ButtonUIModule, _pageShortcutAnimator);
  return {fields, {}};
}

void HudWidget::InitializeWidget() {
  Widget::InitializeWidget();
  SetButtons();
  SetPageShortCutState(false);
  Set();
}

void HudWidget::SetButtons() {
  // The equal values don't clash: StorePage gets Goods or Hidden, WealthStoreWidget gets Gold or
  // Stamina.
  enum Category { Goods = 1, Hidden = 3, Gold = 1, Stamina = 3 };  // of the shop, and of the window for what is spent
  const auto link = [this](int index, const char* path, Value data = {}) {
    LinkButton(ButtonList, index, path, std::move(data));
  };
  link(0, "Widgets/CharaterInfoWindow");
  link(1, "Widgets/WealthStoreWidget", int{Stamina});
  link(2, "StorePage", int{Hidden});
  link(4, "CharacterManagementPage");
  link(5, "CompanionManagementPage1");
  link(6, "InventoryPage");
  link(7, "SmithyPage");
  link(8, "QuestPage");
  link(9, "AchievementPage");
  link(10, "Widgets/WealthStoreWidget", int{Gold});
  link(11, "StorePage", int{Goods});
  if (!_pageShortCut_ButtonUIModule) return;
  _pageShortCut_ButtonUIModule->SetButtonAction(true,
                                                {this, [this] { SetPageShortCutState(!_pageShortcutOpenstate); }});
}

void HudWidget::SetPageShortCutState(bool isopen) {
  Global::NotificationManager()->Refresh(Set_new_hiddenStore);
  // The flag and the animator must change together, since the button's callback reads the flag to
  // know which way to turn the panel.
  _pageShortcutOpenstate = isopen;
  SetBool(_pageShortcutAnimator, NameHash("openstate"), isopen);
}

void HudWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (HasAny(modifiedDataTypes, {"m_t_player", "m_t_stamina", "m_t_limit"})) Set();
}

// The page's name and the first row of the stamina table are set even while the player's data is
// unknown. Both kinds of cash appear as one sum: a bonus_cash of 30 and a cash of 70 show as 100.
void HudWidget::Set() {
  const auto page = FindPageByPath(Global::PageManager()->CurrentPageResourcePath());
  SetText(_pageNameText, page ? page->Text : "");
  SetActive(_userInfomationObject, false);
  tbl_Stamina = TBL::StaminaTable::Stamina::FindIf([](const auto&) { return true; });
  const auto& player = Global::DataManager()->GameDataTable();
  if (!player || !player->m_t_player) return;
  SetText(CashText, Numbers::Format(player->m_t_player->bonus_cash + player->m_t_player->cash, "n0"));
  SetText(GoldText, Numbers::Format(player->m_t_player->gold, "n0"));
  UpdateStamina();
}

// ---- Stamina

void HudWidget::Update() {
  _progresstime += Time().delta;
  if (_progresstime >= 1) UpdateStamina();
}

// What has grown since the last change goes into the player's state, so that all screens see it.
void HudWidget::UpdateStamina() {
  // Reset here and not in Update, so that a call from Set starts a new second as well.
  _progresstime = 0;
  const auto& player = Global::DataManager()->GameDataTable();
  if (!player || !player->m_t_stamina || !player->m_t_limit) return;
  auto& stamina = *player->m_t_stamina;
  const int max = player->m_t_limit->stamina_max;
  const std::int64_t step = tbl_Stamina ? tbl_Stamina->Restore_Time * TimeSpan::kTicksPerSecond : 0;
  // Without a row, or with a restore time of zero, there is no step to divide by; the points are
  // shown as they stand.
  if (step <= 0) return ShowStamina(stamina.point, max, 0);
  const std::int64_t now = Global::NetworkManager()->Now().Ticks();
  // Counts whole steps. With a step of 300 seconds and 750 passed, steps is 2 and change_tick
  // moves on by 600; the other 150 seconds count towards the next step, which is then 150 seconds
  // away.
  const std::int64_t steps = (now - stamina.change_tick) / step;
  if (stamina.point < max && steps > 0) {
    // Reckoned in 64 bits and capped at max before it is narrowed, so that a long absence doesn't
    // overflow the int.
    const std::int64_t point = stamina.point + steps * tbl_Stamina->Restore_Quantity;
    stamina.point = static_cast<int>(std::min<std::int64_t>(point, max));
    stamina.change_tick += steps * step;
  }
  // This can be negative when the stamina is full, but ShowStamina doesn't use it then.
  ShowStamina(stamina.point, max, stamina.change_tick + step - now);
}

void HudWidget::ShowStamina(int point, int max, std::int64_t ticksToNext) {
  constexpr int kIsFull = 10000022;
  if (point != shownPoint_ || max != shownMax_) {
    SetText(StaminaText, StringUtil::Format("{0:n0}/{1:n0}", shownPoint_ = point, shownMax_ = max));
  }
  const TimeSpan left(ticksToNext);
  // Two and a half minutes become 150 and read (02:30).
  const int time = point < max ? left.Minutes() * 60 + left.Seconds() : kFull;
  // The exchange stores the new time and returns the old one, so an unchanged text isn't set
  // again. kNothing at the start lets the first one through.
  if (std::exchange(shownTime_, time) == time) return;
  SetText(StaminaRemainTimeText, time == kFull ? System::Linq::MessageExtentions::SystemMessage(kIsFull, "(Max)")
                                               : fmt::format("({:02}:{:02})", time / 60, time % 60));
}
