/*
 * Shows whether a party raid was won, fills the players' rows after a win and then moves on to
 * another page. InitializeWidget has to take the result first, since IsWin, SetPlayers and
 * ShowResultPage read it from _battleResultData. The way on is the confirm button or the coroutine
 * that is started last.
 */
#include "screens/battle/end/LowRaidInGameResultWidget.h"

#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "ui/UIManager.h"

#include <algorithm>

ComponentParts LowRaidInGameResultWidget::Parts() {
  using Widget = LowRaidInGameResultWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, _lowRaidInGameListElement, _winPanel, _losePanel, _confirmButtonUIModule);
  return {fields, {}};
}

void LowRaidInGameResultWidget::InitializeWidget(const Value& battleResultData) {
  _battleResultData = ResultIn(battleResultData);
  // Without a result the widget goes before IsWin can follow an empty pointer.
  if (!_battleResultData) return OnRemoveSelf();
  if (_confirmButtonUIModule) {
    _confirmButtonUIModule->SetButtonAction(true, {this, &LowRaidInGameResultWidget::ShowResultPage});
  }
  SetActive(_winPanel, IsWin());
  SetActive(_losePanel, !IsWin());
  if (IsWin()) SetPlayers();
  Widget::InitializeWidget(battleResultData);
  StartCustomCoroutine(WaitForEndGame());
}

bool LowRaidInGameResultWidget::IsWin() const {
  return _battleResultData->GameResult == GameSlice::eGameResult::GameResult_Win;
}

// The server tells what each has done. Whoever it doesn't tell of, and whoever wasn't in the room, has no row.
void LowRaidInGameResultWidget::SetPlayers() {
  using Tally = GameSlice::RaidBattleResultInfo;
  const auto& tallies = _battleResultData->raid_battle_result_list;
  // One player's amount in per cent of the sum over the tallies: 300 beside 500 and 200 gives 30.
  // The total also counts tallies that get no row, so the rows may add up to less than 100. If
  // nobody healed, the total is 0 and the share is 0 instead of a division by zero.
  const auto share = [&](const Tally& tally, float Tally::* amount) {
    float total = 0;
    for (const auto& other : tallies) total += (*other).*amount;
    return total > 0 && tally.*amount > 0 ? tally.*amount / total * 100 : 0;
  };
  // The pairs hold plain pointers into the result, which _battleResultData keeps alive while the
  // rows are filled.
  std::vector<std::pair<const GameSlice::DisplayGameTables*, const Tally*>> players;
  for (const auto& player : _battleResultData->MatchedPalyers) {
    const auto tally = std::ranges::find(tallies, player->uid, [](const auto& each) { return each->uid; });
    if (tally != tallies.end() && player->m_t_character) players.emplace_back(player.get(), tally->get());
  }
  const auto rows =
      Global::UIManager()->GetListElementArray(_lowRaidInGameListElement, static_cast<int>(players.size()));
  // Row and player share an index, so there must not be more rows than were asked for.
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const auto& [player, tally] = players[i];
    const RaidShares shares{share(*tally, &Tally::attack_damage), share(*tally, &Tally::heal),
                            share(*tally, &Tally::receive_damage)};
    rows[i]->Set(player->m_t_character->character_id, player->name, shares, tally->is_mvp);
  }
}

void LowRaidInGameResultWidget::ShowResultPage() { OnPageTransition("LowRaidResultPage", _battleResultData); }

Task LowRaidInGameResultWidget::WaitForEndGame() {
  co_await Seconds(3);
  if (IsWin()) {
    ShowResultPage();
  } else {
    OnPageTransition("LowRaidRoomSettingPage");
  }
}
