/*
 * Adapts the general party editor to the league: it marks the saved leader among the members being
 * edited and sends a changed party to the server.
 */
#include "screens/arena/CompanionMatchPartySettingWidget.h"

#include "network/requests/CompanionBattleRequests.h"
#include "screens/arena/CompanionLeague.h"

#include <algorithm>

ComponentParts CompanionMatchPartySettingWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionMatchPartySettingWidget, _leaderToggle);
  return {fields, {}};
}

void CompanionMatchPartySettingWidget::Set() {
  PartySettingWidget::Set();
  ShowLeader();
}

void CompanionMatchPartySettingWidget::ShowLeader() {
  const int leader = CompanionLeague::Record().reader_companion;
  for (std::size_t i = 0; i < _leaderToggle.size(); ++i) {
    // With leader 12 and members 5, 12 and 9, the second toggle is marked.
    if (_leaderToggle[i]) _leaderToggle[i]->SetChosen(i < _groupMemberids.size() && _groupMemberids[i] == leader);
  }
}

// A party that isn't full or has nobody new is left as it is. The room hears of a new one by itself.
void CompanionMatchPartySettingWidget::OnSelectCompleteButtonUIModule() {
  const std::vector<int> saved = CompanionLeague::Party();
  const bool isFull = std::ranges::all_of(_groupMemberids, [](int id) { return id > 0; });
  // Order doesn't count: 3, 2, 1 instead of 1, 2, 3 has nobody new. An empty list passes isFull
  // but not isNew, so there is a first member to send as the leader below.
  const bool isNew = std::ranges::any_of(_groupMemberids, [&](int id) { return std::ranges::count(saved, id) == 0; });
  if (!isFull || !isNew) return;
  Requests<CompanionBattleRequests>().RequestCompanionBattleGroupAsync(
      _groupMemberids[0], _groupMemberids, {this, [this](bool) { OnRemoveSelf(); }}, ShowFailure());
}
