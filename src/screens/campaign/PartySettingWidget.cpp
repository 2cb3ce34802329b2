/*
 * Edits a party as a list of ids, _groupMemberids, from which the places, the marks on the tiles
 * and the summed power are drawn. A touch of a tile changes one id and then redraws these three;
 * automatic selection overwrites the whole list and runs Set again. The tabs filter which
 * companions are listed and leave the party alone. Complete passes the ids to the end action.
 */
#include "screens/campaign/PartySettingWidget.h"

#include "base/Entries.h"
#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <numeric>
#include <tuple>

using UIExtension::TextExtension;

static constexpr int kNobody = -1;

ComponentParts PartySettingWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(PartySettingWidget, _partyBattlePowText, _selected_partySettingElements, _partySettingElement,
              _CompanionTypeToggles, _autoSelectButtonUIModule, _selectCompleteButtonUIModule);
  return {fields, {}};
}

void PartySettingWidget::InitializeWidget(const Value& memberIds) {
  constexpr std::size_t kMembers = 3;
  const auto* const ids = memberIds.Get<std::vector<int>>();
  _groupMemberids = ids ? *ids : std::vector<int>(kMembers, kNobody);
  Widget::InitializeWidget(memberIds);
  Set();
}

void PartySettingWidget::Set() {
  SetSelectedPartySettingElements();
  SetPartyBattlePowerText();
  if (_autoSelectButtonUIModule) {
    _autoSelectButtonUIModule->SetButtonAction(true, {this, [this] { OnSetAutoSelectButtonUIModule(); }});
  }
  if (_selectCompleteButtonUIModule) {
    _selectCompleteButtonUIModule->SetButtonAction(true, {this, [this] { OnSelectCompleteButtonUIModule(); }});
  }
  // Read before the tabs are bound and selected again afterwards, so that a redraw, such as the
  // one after AutoSelect, stays on the chosen tab. A negative value becomes 0, which is All.
  const int type = std::max(types_.Selected(), 0);
  types_.Bind(_CompanionTypeToggles, {this, [this](int chosen) {
                                        SetCompanionList(GetCharacterList(static_cast<eCompanionWindowType>(chosen)));
                                      }});
  types_.Select(type);
}

// ---- The party

PartySettingElement* PartySettingWidget::PlaceOf(std::size_t index) {
  const auto* const place = EntryOf(_selected_partySettingElements, static_cast<int>(index));
  return place ? place->Get() : nullptr;
}

void PartySettingWidget::SetSelectedPartySettingElements() {
  const auto& player = *Global::DataManager()->GameDataTable();
  for (std::size_t i = 0; i < _selected_partySettingElements.size(); ++i) {
    PartySettingElement* const place = PlaceOf(i);
    if (!place) continue;
    SetActive(place->Host(), i < _groupMemberids.size());
    if (i >= _groupMemberids.size()) continue;
    const Companion companion = DataExtension::Function::GetCompanionData(player, _groupMemberids[i]);
    // An id without a companion frees its place, so that the next pick can take it.
    if (!companion) _groupMemberids[i] = kNobody;
    place->Set(companion, _groupMemberids, {this, [this](const auto& tile) { BroadCastSelectCompanion(tile); }});
  }
}

int PartySettingWidget::GetPartyBattlePoint() const {
  int power = 0;
  // The power is read from the tiles of the places, not from the ids, so
  // SetSelectedPartySettingElements has to run first.
  for (const auto& place : _selected_partySettingElements) power += place ? place->Power() : 0;
  return power;
}

void PartySettingWidget::SetPartyBattlePowerText() {
  constexpr int kPower = 130383;
  const int power = GetPartyBattlePoint();
  SetText(_partyBattlePowText,
          power < 1 ? ""
                    : fmt::format("{} {}", TextExtension::GetText(kPower), Numbers::Format(std::int64_t{power}, "n0")));
}

void PartySettingWidget::BroadCastSelectCompanion(const Ref<PartySettingElement>& tile) {
  const Companion companion = tile->GetCompanionInfo();
  if (!companion) return;
  // With the party {7, -1, 9}, a touch of 9 finds it at the third place and gives {7, -1, -1}; a
  // touch of 4 finds no such member, takes the first free place and gives {7, 4, 9}. In a full
  // party a newcomer changes nothing.
  const auto member = std::ranges::find(_groupMemberids, companion->character_id);
  const auto place = member != _groupMemberids.end() ? member : std::ranges::find(_groupMemberids, kNobody);
  if (place == _groupMemberids.end()) return;
  *place = member != _groupMemberids.end() ? kNobody : companion->character_id;
  SetSelectedPartySettingElements();
  TellTiles();
  SetPartyBattlePowerText();
}

void PartySettingWidget::TellTiles() {
  for (const auto& tile : tiles_) {
    if (tile) tile->OnBroadCastMemberSetting(_groupMemberids);
  }
}

// ---- The companions

PartySettingWidget::Companions PartySettingWidget::OwnedCompanions() {
  const auto& list = Global::DataManager()->GameDataTable()->m_t_companion_List;
  return {list.begin(), list.end()};
}

PartySettingWidget::Companions PartySettingWidget::GetCharacterList(eCompanionWindowType type) const {
  Companions companions = OwnedCompanions();
  if (type == eCompanionWindowType::All) return companions;
  std::erase_if(companions, [type](const Companion& companion) {
    const auto row = TBL::CharacterTable::Character::Find(companion->character_id);
    // The enum's numbers are compared with the table's, so Melee keeps class_type 2. A companion
    // without a table row shows under All alone.
    return !row || row->class_type != static_cast<int>(type);
  });
  return companions;
}

void PartySettingWidget::SortByPower(Companions& companions) {
  std::map<int, int> powers;  // each asks for all of a companion's stats
  for (const Companion& companion : companions) {
    powers[companion->character_id] = DataExtension::GetCombatPower(companion);
  }
  // Compared from left to right: at equal power the higher level comes first, then grade and
  // promotion. The id comes last and settles full ties. The powers are gathered beforehand because
  // the sort calls this many times.
  const auto rank = [&](const Companion& companion) {
    return std::tuple(powers[companion->character_id], companion->level, companion->evolution_grade,
                      companion->promotion_level, companion->character_id);
  };
  std::ranges::sort(companions, std::ranges::greater(), rank);
}

std::vector<Ref<PartySettingElement>> PartySettingWidget::SetCompanionList(Companions companions) {
  SortByPower(companions);
  tiles_ = Global::UIManager()->GetListElementArray(_partySettingElement, static_cast<int>(companions.size()));
  for (std::size_t i = 0; i < tiles_.size(); ++i) {
    tiles_[i]->Set(companions[i], _groupMemberids,
                   {this, [this](const auto& tile) { BroadCastSelectCompanion(tile); }});
  }
  return tiles_;
}

void PartySettingWidget::AutoSelect(Companions companions) {
  constexpr int kNobodyIsThere = 11000255;
  if (companions.empty()) return Global::UIManager()->ShowToast(TextExtension::GetMessageText(kNobodyIsThere));
  SortByPower(companions);
  for (std::size_t i = 0; i < _groupMemberids.size(); ++i) {
    // With three places and two companions, 5 stronger than 8, the ids become {5, 8, -1}; former
    // members stay only if they are among these.
    _groupMemberids[i] = i < companions.size() ? companions[i]->character_id : kNobody;
  }
  Set();
}

void PartySettingWidget::Complete() {
  // The ids are handed over by reference to this widget's own member, so this comes before it
  // closes.
  endAction_(_groupMemberids);
  OnRemoveSelf();
}
