/*
 * Fills a five-tab weekday list with dungeons from the table and locks what today or the
 * character's level doesn't allow. Setting up the tabs ends in a click on the shown one, and that
 * click builds the list. Choosing an entry goes through `Open`, while `FillPanel` and `ClearMarks`
 * keep the panel and the marks in step through `elements_`. Weekdays count from Sunday as 0
 * throughout, so tab positions are the day less `mon`.
 */
#include "screens/dungeons/DailyDungeon.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;
using Row = TBL::MonsterAssaultTable::DailyDungeon;

// Indexes `Day_type` and is compared with `WeekofDay`, so the clock's day must count from Sunday
// as 0 as well.
static int Today() { return Global::NetworkManager()->Now().DayOfWeek(); }

// What the player hears of another day's dungeons.
static std::string OpensOn(int weekday) {
  // The names of the days follow each other in the text table: `wed` is 3, so it takes 160245 + 3
  // - 1 = 160247.
  constexpr int kOpensOn = 11000272, kMonday = 160245;
  return TextExtension::GetMessageText(kOpensOn, TextExtension::GetText(kMonday + weekday - DailyDungeon::mon));
}

// ---- An entry

ComponentParts DailyDungeonElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DailyDungeonElement, _titleText, _playAbleLevelText, _numText, _buttonUIModule, _newNotifyImage);
  return {fields, {}};
}

void DailyDungeonElement::Set(int indexnum, const Row& row, Callback<int> action) {
  constexpr int kNeedsLevel = 160251;
  id_ = row.DailyDungeon_ID;
  // Needs the new `id_` first: a fresh element still has 0 there and would mark itself as chosen.
  SetPicked(0);
  SetText(_titleText, row.DailyDungeon_Title);
  SetText(_playAbleLevelText, TextExtension::GetText(kNeedsLevel, row.Limit_LV));
  const bool isOpen = SetButtonUIModule(row, std::move(action));
  SetText(_numText, isOpen ? StringUtil::Format("{0:n0}", indexnum) : "");
  SetActive(_newNotifyImage, isOpen && Badges::IsNew(ContentsConditionsAttrib::new_dailyDungeon, row.DailyDungeon_ID));
}

bool DailyDungeonElement::SetButtonUIModule(const Row& row, Callback<int> action) {
  constexpr int kNeedsLevel = 11000273;
  if (!_buttonUIModule) return false;
  // The day is tested before the level, so a dungeon that fails both tells of its day.
  if (!row.Day_type[static_cast<std::size_t>(Today())]) {
    // The search starts at Monday, not at today: a dungeon of Tuesday and Friday names Tuesday,
    // even on a Wednesday.
    const auto monday = row.Day_type.begin() + DailyDungeon::mon;
    _buttonUIModule->Lock(
        OpensOn(static_cast<int>(std::find(monday, row.Day_type.end(), true) - row.Day_type.begin())));
    return false;
  }
  if (Global::DataManager()->GameDataTable()->m_t_character->level < row.Limit_LV) {
    _buttonUIModule->Lock(TextExtension::GetMessageText(kNeedsLevel, row.Limit_LV));
    return false;
  }
  // The id is copied, as the click comes long after `row` was passed in. The badge goes with the
  // first click on an open dungeon, whether or not it is then played.
  const auto open = [this, action = std::move(action), id = row.DailyDungeon_ID] {
    action(id);
    Global::NotificationManager()->SaveNewContentsCondition(ContentsConditionsAttrib::new_dailyDungeon, id);
    SetActive(_newNotifyImage, false);
  };
  _buttonUIModule->SetButtonAction(true, {this, open});
  return true;
}

void DailyDungeonElement::SetPicked(int dungeonId) {
  if (_buttonUIModule) _buttonUIModule->SetChosen(dungeonId == id_);
}

// ---- The list

ComponentParts DailyDungeon::Parts() {
  static constexpr Member fields[] = MEMBERS(DailyDungeon, _dailyStageInfoWidget, DailyDungeonElement);
  return {fields, {}};
}

void DailyDungeon::InitializeWidget() {
  SlideSection::InitializeWidget();
  SetToggles();
}

void DailyDungeon::SetToggles() {
  const int today = Today();
  const bool isWeekend = today == sun || today == sat;
  // At the weekend no tab belongs to today, so the list begins with Monday's.
  const int shown = isWeekend ? mon : today;
  for (int day = mon; day <= fri; ++day) {
    const auto index = static_cast<std::size_t>(day - mon);
    const Ref<ButtonUIModule> tab = index < ButtonList.size() ? ButtonList[index]._buttonUIModule : nullptr;
    if (!tab) continue;
    if (isWeekend || day == today) {
      tab->SetButtonAction(true, {this, [this, day] { SetGrid(day); }});
    } else {
      tab->Lock(OpensOn(day));
    }
    // The click has to follow `SetButtonAction`, since it is the action just set that calls
    // `SetGrid` and fills the list.
    if (day == shown) tab->OnClick();
  }
}

void DailyDungeon::SetGrid(int weekday) {
  for (int i = 0; i < std::ssize(ButtonList); ++i) {
    const Ref<ButtonUIModule>& tab = ButtonList[static_cast<std::size_t>(i)]._buttonUIModule;
    if (tab) tab->SetChosen(i == weekday - mon);
  }
  std::vector<const Row*> rows;
  for (const Row& row : Row::Rows()) {
    if (row.Day_type[static_cast<std::size_t>(weekday)]) rows.push_back(&row);
  }
  // Inside this class the name means the member to be copied, not the type. Elements and `rows`
  // are matched by position, so there may not be more elements than were asked for.
  elements_ = Global::UIManager()->GetListElementArray(DailyDungeonElement, static_cast<int>(rows.size()));
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    elements_[i]->Set(static_cast<int>(i) + 1, *rows[i], {this, [this](int id) { Open(id); }});
  }
}

void DailyDungeon::FillPanel(int dungeonId) {
  const Row::Handle row = Row::Find(dungeonId);
  if (row && _dailyStageInfoWidget) _dailyStageInfoWidget->Set(row);
  // The marks move even if the table has no such row; the panel then keeps what it showed.
  for (const auto& element : elements_) element->SetPicked(dungeonId);
}

void DailyDungeon::ClearMarks() {
  for (const auto& element : elements_) element->SetPicked(0);
}
