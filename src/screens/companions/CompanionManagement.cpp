/*
 * Shows one companion at a time, with the chosen tab loaded as a separate widget. SetInfo wires
 * the tab buttons and leads into OnCompanionInfo, which changes the target, refreshes buttons and
 * name, opens or refills the tab and shows the companion. A tab opens in a task, so target_ and
 * type_ may change before its widget arrives; OpenTab's callback compares both with what was asked
 * for. While the panel is closed target_ is -1, and late widgets and data changes are turned away
 * by that.
 */
#include "screens/companions/CompanionManagement.h"

#include "battle/character/Character.h"
#include "core/Global.h"
#include "player/CompanionMangementUtility.h"
#include "player/NotificationManager.h"
#include "ui/PageManager.h"

using enum CompanionManagementType;

// Indexed by the value of CompanionManagementType, so the order must follow the enum: LevelPotion
// is 2 and opens the third entry.
static constexpr const char* kTabs[] = {"", "Widgets/CompanionStatInfoWidget", "Widgets/CompanionLevelPotionWidget",
                                        "Widgets/CompanionEquipmentWidget", "Widgets/CompanionSkillManagementWidget"};

ComponentParts CompanionManagement::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionManagement, _toggleButtonUIModules, _deTailButtonUIModule,
                                             _DevAlarm, _changeButtonUIModules, _notifyImages, _companionNameText);
  return {fields, {}};
}

void CompanionManagement::SetInfo(int characterid, std::vector<Row> tbl_characters) {
  SetActive(Host(), true);
  type_ = Status;
  others_ = std::move(tbl_characters);
  for (int i = 0; i < std::ssize(_toggleButtonUIModules); ++i) {
    // Types start at 1 because 0 is none, so button 0 chooses Status.
    const auto choose = [this, i] { OnCompanionManagementType(i + 1); };
    _toggleButtonUIModules[static_cast<std::size_t>(i)]->SetButtonAction(true, {this, choose});
  }
  ShowChosen();
  OnCompanionInfo(characterid);
}

void CompanionManagement::OnClose() {
  target_ = -1;
  others_.clear();
  ClearWidgets();
  ReleaseCharacter();
  SetActive(Host(), false);
}

void CompanionManagement::OnCompanionInfo(int characterid) {
  const auto row = TBL::CharacterTable::Character::Find(characterid);
  if (!row) return;
  // The exchange hands back the former target, so a refresh of the same companion leaves the
  // detail button as it is.
  const bool isAnother = std::exchange(target_, characterid) != characterid;
  SetChangeButtons();
  ShowButtons();
  SetText(_companionNameText, row->Name);
  if (isAnother) SetActive(_deTailButtonUIModule, false);
  OpenTab();
  ShowCompanion(characterid);
}

void CompanionManagement::ShowButtons() {
  const bool isOwned = CompanionMangementUtility::Owned(target_) != nullptr;
  const bool isInUse = TBL::CharacterTable::Character::Find(target_)->useCharacter;
  SetSummonButton(target_, !isOwned && isInUse && CompanionMangementUtility::Function::GetSummonPossable(target_));
  SetNotify();
}

// Skills refresh themselves: their list keeps its place, and what was touched stays open.
void CompanionManagement::OnCSChangeGameDataTable(const ChangedNames&) {
  // ShowButtons dereferences the table row of target_ unchecked, so a closed panel has to stop
  // here.
  if (target_ < 0) return;
  if (type_ != Skill) return OnCompanionInfo(target_);
  ShowButtons();
  ShowCompanion(target_);
}

void CompanionManagement::SetChangeButtons() {
  const auto here = std::ranges::find(others_, target_, &TBL::CharacterTable::Character::character_id);
  if (others_.empty() || _changeButtonUIModules.size() < 2) return;
  const auto count = std::ssize(others_), place = here == others_.end() ? -1 : here - others_.begin();
  // Both ends wrap round. With three rows, place 0 leads to 2 and 1, and place 2 leads to 1 and 0.
  // A companion outside the list has place -1 and gets the last and the first row.
  const std::ptrdiff_t places[] = {place < 1 ? count - 1 : place - 1, place < count - 1 ? place + 1 : 0};
  for (std::size_t side = 0; side < std::size(places); ++side) {
    const int id = others_[static_cast<std::size_t>(places[side])]->character_id;
    _changeButtonUIModules[side]->SetButtonAction(true, {this, [this, id] { OnCompanionInfo(id); }});
  }
}

void CompanionManagement::SetNotify() {
  if (_notifyImages.size() < 3) return;
  const auto* const found = Global::NotificationManager()->GetCompanionNotify(target_);
  SetActive(_notifyImages[0], found && (found->Manufacture || found->Promotion));
  SetActive(_notifyImages[1], found && found->Skill);
  SetActive(_notifyImages[2], found && (found->Evolution || found->Summon));
}

// ---- Tabs

void CompanionManagement::ShowChosen() {
  for (int i = 0; i < std::ssize(_toggleButtonUIModules); ++i) {
    _toggleButtonUIModules[static_cast<std::size_t>(i)]->SetChosen(i + 1 == static_cast<int>(type_));
  }
}

void CompanionManagement::OnCompanionManagementType(int etype) {
  if (opening_.IsRunning() || static_cast<int>(type_) == etype) return;
  type_ = static_cast<CompanionManagementType>(etype);
  ShowChosen();
  ClearWidgets();
  OpenTab();
  SetDeTailButtonUIModule();
}

void CompanionManagement::ClearWidgets() {
  if (tab_) tab_->OnRemoveSelf();
  tab_ = nullptr;
}

// Opens the tab, or fills it anew.
void CompanionManagement::OpenTab() {
  const auto row = TBL::CharacterTable::Character::Find(target_);
  SetActive(_DevAlarm, row && !row->useCharacter);
  if (!row || !row->useCharacter) return ClearWidgets();
  // The running request isn't repeated; its callback notices a changed target and opens the tab
  // again.
  if (opening_.IsRunning()) return;
  // id and type are copies from the moment of the request. If the panel was closed since, the
  // widget is removed and nothing follows. If only the companion changed, the widget stays and is
  // filled again; if the type changed, it is removed first.
  const auto arrived = [this, id = target_, type = type_](const Ref<Widget>& widget) {
    tab_ = widget;
    // The panel may have closed meanwhile, and opened again.
    if (target_ < 0 || type_ != type) ClearWidgets();
    // OpenTab returns early while opening_ is running, so the second request waits a frame instead
    // of being made inside the callback.
    if (target_ >= 0 && (target_ != id || type_ != type)) StartTask(this, OpenTabAgain());
  };
  opening_ = Global::PageManager()->AddWidget(kTabs[static_cast<std::size_t>(type_)], target_, {this, arrived});
}

Task CompanionManagement::OpenTabAgain() {
  co_await NextFrame();
  OpenTab();
}

void CompanionManagement::SetDeTailButtonUIModule() {
  const bool isShown = type_ == Status && Model();
  SetActive(_deTailButtonUIModule, isShown);
  if (isShown && _deTailButtonUIModule) _deTailButtonUIModule->Init(Model()->Host());
}
