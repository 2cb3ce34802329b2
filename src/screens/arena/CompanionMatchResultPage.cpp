/*
 * Shows the outcome of a league battle and the party that fought it. OnEnterPage prints the result
 * first and then loads the companions one after another, keeping them in companions_ until
 * OnExitPage releases them. Confirming goes back to the arena and straight on into the league's
 * room.
 */
#include "screens/arena/CompanionMatchResultPage.h"

#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "core/Global.h"
#include "protocol/Battles.h"
#include "protocol/Matches.h"
#include "screens/arena/CompanionLeague.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/data/ArenaData.h"

ComponentParts CompanionMatchResultPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionMatchResultPage, _gameResult, _rank, _score, _record, _winHonor, _killHonor, CharacterUISlots);
  static constexpr NamedOperation operations[] = {OPERATION(CompanionMatchResultPage, OnClickConfirm)};
  return {fields, operations};
}

Task CompanionMatchResultPage::OnEnterPage(Value battleResultData) {
  const auto result = ResultIn(battleResultData);
  if (result && result->resultInfo) {
    Init(*result);
    co_await InitCompanionCharacter();
  } else {
    // Without a result there is nothing to print, so the arena is opened with no shortcut.
    OnPageTransition("ArenaPage");
  }
  co_await Page::OnEnterPage(battleResultData);
}

void CompanionMatchResultPage::Init(const BattleResultData& result) {
  constexpr int kRecord = 160381;
  const auto& record = CompanionLeague::Record();
  SetText(_rank, std::to_string(result.resultInfo->ranking));
  SetText(_score, std::to_string(result.resultInfo->point));
  SetText(_record, UIExtension::TextExtension::GetText(kRecord, record.win, record.lose, record.draw));
  // The honour received includes one for each kill. With 3 honour and 2 kills, one mark is shown
  // for the win and two for the kills.
  ShowFirst(_winHonor, result.resultInfo->honor - result._killCount);
  ShowFirst(_killHonor, result._killCount);
  ShowOnly(_gameResult, static_cast<int>(result.GameResult));
}

Task CompanionMatchResultPage::InitCompanionCharacter() {
  const std::vector<int> party = CompanionLeague::Party();
  for (std::size_t i = 0; i < std::min(party.size(), CharacterUISlots.size()); ++i) {
    // An empty place is skipped but keeps its slot: a party of 12, 0, 9 fills the first and third.
    if (party[i] <= 0) continue;
    CharacterRequest request;
    request.id = party[i];
    request.isPlayerOwnedCharacter = true;
    const Ref<Character> companion = co_await GetCharacter(request, this);
    if (!companion) continue;
    // Kept before the slot is looked at, so that a companion without a slot is released too.
    companions_.push_back(companion);
    if (CharacterUISlots[i]) CharacterUISlots[i]->Init(companion->Host(), party[i]);
  }
}

void CompanionMatchResultPage::OnExitPage() {
  // The list is emptied before anything is released, so a second call finds nothing to release
  // again.
  for (const Ref<Character>& companion : std::exchange(companions_, {})) {
    if (companion) Global::CharacterManager()->ReleaseCharacter(companion);
  }
  Page::OnExitPage();
}

void CompanionMatchResultPage::OnClickConfirm() {
  // ArenaPage answers this shortcut by calling OnClickShortCut on the league's entrance, which
  // asks for the standing anew and opens the room.
  OnPageTransitions("ArenaPage", ArenaShortcut::kCompanionBattle_Ready);
}
