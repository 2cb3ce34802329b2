/*
 * Shows the party raids as open or closed and, while they are open, lists one element for each den
 * row. InitializeWidget checks the hours once, fills the list and counts down to the closing time,
 * when the panels are swapped. A pressed element passes its den id to Open; FillPanel then gives
 * the picked den to the info widget and has Mark compare that id with the one kept in each
 * element.
 */
#include "screens/raids/LowRaid.h"

#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/LockTexts.h"
#include "player/OpeningHours.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "ui/UIManager.h"
#include "ui/controls/Countdown.h"
#include "ui/icons/BattlePower.h"

// ---- A den

ComponentParts LowRaidElement::Parts() {
  static constexpr Member fields[] = MEMBERS(LowRaidElement, _nameText, _recommandPowText, _buttonUIModule);
  return {fields, {}};
}

void LowRaidElement::Set(const MonsterDen& den, int partyPower, Callback<int> action) {
  id_ = den.MonsterDenRaid_ID;
  // No den is picked yet. This relies on 0 not being the id of a den.
  SetPicked(0);
  SetText(_nameText, den.MonsterDen_Title);
  SetText(_recommandPowText, PartyPower::Text(den.RecommandPower, partyPower));
  if (!_buttonUIModule) return;
  // A den that opens at level 30 is locked for a player of level 29 and gets its action at level
  // 30. A locked one returns before the action is bound.
  if (Global::DataManager()->GameDataTable()->m_t_character->level < den.StageOpen_Level) {
    return _buttonUIModule->Lock(OpensAtLevel(den.StageOpen_Level));
  }
  _buttonUIModule->SetButtonAction(true, {this, [action = std::move(action), id = id_] { action(id); }});
}

void LowRaidElement::SetPicked(int denId) {
  if (_buttonUIModule) _buttonUIModule->SetChosen(denId == id_);
}

// ---- All of them

ComponentParts LowRaid::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LowRaid, _lowRaidElement, _lowRaidStageInfoWidget, _close_panel, _open_panel, _remaintimeText);
  return {fields, {}};
}

void LowRaid::InitializeWidget() {
  SlideSection::InitializeWidget();
  const auto window = IsLowRaidOpen();
  ShowOpen(window.has_value());
  if (!window) return;
  SetList();
  if (window->close == DateTime()) return;  // developers have no hours
  CountDown(_remaintimeText, window->close, {this, [this] {
                                               Close();
                                               ShowOpen(false);
                                             }});
}

void LowRaid::ShowOpen(bool isOpen) {
  SetActive(_open_panel, isOpen);
  SetActive(_close_panel, !isOpen);
}

void LowRaid::SetList() {
  const auto dens = LowRaidElement::MonsterDen::Rows();
  const int power = DataExtension::GetPartyCombatPower();
  elements_ = Global::UIManager()->GetListElementArray(_lowRaidElement, static_cast<int>(dens.size()));
  // The index pairs elements with rows, so the array must not be longer than the count asked for.
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    elements_[i]->Set(dens[i], power, {this, [this](int id) { Open(id); }});
  }
}

void LowRaid::FillPanel(int denId) {
  if (_lowRaidStageInfoWidget) _lowRaidStageInfoWidget->Set(LowRaidElement::MonsterDen::Find(denId));
  Mark(denId);
}

void LowRaid::Mark(int denId) {
  // Goes through the whole list, so the element marked before loses its mark; 0 clears them all.
  for (const auto& element : elements_) {
    if (element) element->SetPicked(denId);
  }
}
