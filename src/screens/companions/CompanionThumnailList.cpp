/*
 * Fills the roster of companions and shows the details of one of them. A chosen tab leads to
 * SetCompanionList, which gathers that tab's rows, hands each to a list entry and then goes
 * through OnCompanionInfo, the same way that a touch on an entry takes. That method sets the
 * texts, stones and buttons and leaves the model and evolution to the base view. type_ and target_
 * carry the choice from one refresh to the next, so a change of the player's data can rebuild
 * everything without asking again.
 */
#include "screens/companions/CompanionThumnailList.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/CompanionMangementUtility.h"
#include "player/DataExtension.h"
#include "player/NotificationManager.h"
#include "protocol/CharacterTypes.h"
#include "tables/ItemTable.h"
#include "tables/TableIndex.h"
#include "ui/CompanionGrowth.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIManager.h"
#include "ui/data/AcquisitionPathData.h"

using CharacterRow = TBL::CharacterTable::Character;
using namespace CompanionMangementUtility;

// Names just the fields that this class adds; those of CompanionView are in the base's own Parts.
ComponentParts CompanionThumnailList::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionThumnailList, _listGrid, _companionThumbnailListElement, _characterLevelText, _characterNameText,
              _evolutionImage, _evolutionbackgroudImage, _combatPowerText, _summonLinkPanel, _summonStoneImage,
              _summonStoneSlider, _summonStoneSliderText, _summonLinkButtonUIModule, _InfoStateButtonUIModule,
              _tapButtonUIModule, _notifyImage, _companionPromotionGradeText);
  return {fields, {}};
}

// The target and the callback are stored before the tabs are touched, because choosing a tab fills
// the list and that needs both.
void CompanionThumnailList::SetInfo(int target_character_id, Callback<int> OnCompanionInfosAction) {
  SetActive(Host(), true);
  target_ = target_character_id;
  train_ = std::move(OnCompanionInfosAction);
  const auto choose = [this](int tab) {
    type_ = static_cast<eCompanionWindowType>(tab);
    SetCompanionList();
  };
  tabs_.Bind(_tapButtonUIModule, {this, choose});
  tabs_.Select(static_cast<int>(type_));
}

// type_ is left alone, so the next SetInfo opens the same tab, while -1 makes it forget who was
// shown.
void CompanionThumnailList::OnClose() {
  target_ = -1;
  ReleaseCharacter();
  SetActive(Host(), false);
}

// Whatever table changed, the whole list is built again: a summon or a rise in power can move a
// companion to another place.
void CompanionThumnailList::OnCSChangeGameDataTable(const ChangedNames&) { SetCompanionList(); }

// ---- The list

std::vector<CompanionView::Row> CompanionThumnailList::GetCharacterList(eCompanionWindowType eType) {
  // Owned companions come first, the strongest at the top, then the rest in table order. The sort
  // is stable and looks at the power alone: owned rows with powers 300, 500, 300 become 500, then
  // the two 300s in the order they had.
  constexpr auto kCompanion = static_cast<int>(GameSlice::eCharacterDivisionType::COMPANION);
  const auto& player = *Global::DataManager()->GameDataTable();
  std::vector<std::pair<int, Row>> owned;
  std::vector<Row> others;
  for (const auto& row : CharacterRow::All()) {
    // All is 0 and lets every class through; another tab takes the rows whose class_type equals
    // its number, so Melee takes class 2.
    const bool isOfTab = eType == eCompanionWindowType::All || row->class_type == static_cast<int>(eType);
    if (row->Character_division != kCompanion || !isOfTab) continue;
    if (DataExtension::Function::GetCompanionData(player, row->character_id)) {
      owned.emplace_back(GetCombatPower(row->character_id), row);
    } else {
      others.push_back(row);
    }
  }
  std::ranges::stable_sort(owned, std::greater(), &std::pair<int, Row>::first);
  std::vector<Row> all;
  for (auto& [power, row] : owned) all.push_back(std::move(row));
  all.insert(all.end(), others.begin(), others.end());
  return all;
}

void CompanionThumnailList::SetCompanionList() {
  const std::vector<Row> rows = GetCharacterList(type_);
  if (_listGrid) _listGrid->scroll = {};
  entries_ = Global::UIManager()->GetListElementArray(_companionThumbnailListElement, static_cast<int>(rows.size()));
  // Without rows there is no first companion to fall back on, and rows[0] below would be out of
  // range.
  if (rows.empty()) return;
  // One HeldItems serves the whole loop, so all entries judge by the same stock.
  const HeldItems held;
  for (std::size_t i = 0; i < entries_.size(); ++i) {
    entries_[i]->Set(rows[i], {this, &CompanionThumnailList::OnCompanionInfo}, held);
  }
  // Keeps the chosen companion if the tab has him. With target 12 and a tab of 7 and 9, 7 is shown
  // and becomes the new target.
  const bool isListed = std::ranges::count(rows, target_, &CharacterRow::character_id) > 0;
  OnCompanionInfo(isListed ? target_ : rows[0]->character_id);
}

// ---- The one that was touched

void CompanionThumnailList::OnCompanionInfo(int characterid) {
  const auto row = CharacterRow::Find(characterid);
  // An unknown id leaves the former companion on show and target_ as it was; the calls below count
  // on a row that exists.
  if (!row) return;
  target_ = characterid;
  for (const auto& entry : entries_) entry->SetChosen(entry->CharacterId() == characterid);
  SetText(_characterNameText, row->Name);
  SetText(_characterLevelText, GetLevelText(characterid));
  SetText(_combatPowerText, GetCombatPowerText(characterid));
  Set_evolutionImage(characterid, _evolutionbackgroudImage, _evolutionImage);
  SetPromotionGradeText(_companionPromotionGradeText, characterid);
  SetStones(characterid);
  if (_InfoStateButtonUIModule) {
    _InfoStateButtonUIModule->SetButtonAction(true, {this, [this, characterid] { train_(characterid); }});
  }
  const auto* const found = Global::NotificationManager()->GetCompanionNotify(characterid);
  SetActive(_notifyImage, found && found->Any());
  ShowCompanion(characterid);
}

// Of the summon button and the link panel at most one is shown, and neither for a companion who is
// owned or whose useCharacter is off. With a need of 30, holding 20 shows the panel and holding 30
// the button.
void CompanionThumnailList::SetStones(int characterid) {
  const auto row = CharacterRow::Find(characterid);
  const bool isOwned = CompanionMangementUtility::Owned(characterid) != nullptr;
  const int need = Function::GetNeedStonecost(characterid);
  const bool isEnough = HeldItems()[row->StoneID] >= need;
  const auto item = TBL::ItemTable::Item::Find(row->StoneID);
  SetActive(_summonStoneImage, item != nullptr);  // else it would be the stone of the one before
  if (item) SetIcon(_summonStoneImage, item->Icon_path);
  SetText(_summonStoneSliderText, SetSummonStoneSlider(_summonStoneSlider, characterid));
  SetActive(_summonLinkPanel, !isOwned && !isEnough && row->useCharacter);
  SetSummonButton(characterid, !isOwned && isEnough && row->useCharacter);
  // Takes the stone and the amount by value, since it runs at a later press, when these locals are
  // gone.
  const auto find = [stone = row->StoneID, need] {
    OpenScreen("Widgets/AcquisitionPathWidget", AcquisitionPathData(stone, need, AcquisitionLinkState::Companion));
  };
  if (_summonLinkButtonUIModule) _summonLinkButtonUIModule->SetButtonAction(true, {this, find});
}

// The base view calls this after it has shown the error.
void CompanionThumnailList::OnSummonRefused() { Global::PageManager()->OnBackPage(); }
