/*
 * Lets the player feed experience potions to a companion and shows beforehand what they would
 * bring. InitializeWidget looks up the companion and fills the potions, and choosing one sets up
 * the slider, whose value becomes the count that is sent. CalcUsePotion limits that count by what
 * is held and by the player's own level. The experience before a request is kept in expBefore_
 * until the widget is initialized again, where it yields the gain for the gauge.
 */
#include "screens/companions/CompanionLevelPotionWidget.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/ItemRequests.h"
#include "player/CompanionMangementUtility.h"
#include "player/HeldItems.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/ItemTypes.h"
#include "tables/LevelTable.h"
#include "tables/TableIndex.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/AcquisitionPathData.h"

using LevelRow = TBL::LevelTable::Character;
using UIExtension::TextExtension;

ComponentParts LevelPotionItem::Parts() {
  static constexpr Member fields[] = MEMBERS(LevelPotionItem, _itemIcon, _expText, _holidingCountText, _buttonUIModule);
  return {fields, {}};
}

void LevelPotionItem::Set(const Item& tbl_item, std::int64_t held, Callback<const Ref<LevelPotionItem>&> action) {
  constexpr int kExperience = 10000046;
  // Looks the row up by its id to keep a handle of its own, as the argument is only a reference.
  item_ = Item::Find(tbl_item.Item_ID);
  held_ = held;
  if (_itemIcon) _itemIcon->SetIconByTable(&tbl_item);
  SetText(_expText, StringUtil::Format(TextExtension::GetMessageText(kExperience), tbl_item.EXP));
  SetText(_holidingCountText, Numbers::Format(held, "n0"));
  const auto choose = [this, action = std::move(action)] { action(this); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, choose});
}

void LevelPotionItem::SetChosen(bool isChosen) const {
  if (_buttonUIModule) _buttonUIModule->SetChosen(isChosen);
}

ComponentParts CompanionLevelPotionWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionLevelPotionWidget, _characterExpGauge, _levelPotionItem, _stateText, _potionSliderPanel,
              _currLevelValueText, _sliderUIModule, _sliderExpValueText, _sliderLevelValueText, _potionItemNameText,
              _button_groups, _potionButtonUIModule, _linkButtonUIModule, _uisound);
  return {fields, {}};
}

void CompanionLevelPotionWidget::InitializeWidget(const Value& characterId) {
  const int* const id = characterId.Get<int>();
  // Has to run before row_ is replaced, as it compares the former character with the new one.
  // Otherwise the gauge would show the difference between two companions.
  if (row_ && id && row_->character_id != *id) expBefore_ = -1;  // that was somebody else's
  row_ = id ? TBL::CharacterTable::Character::Find(*id) : nullptr;
  if (!row_) return OnRemoveSelf();
  companion_ = CompanionMangementUtility::Owned(*id);
  // Taken and reset in one step, so a gain is shown once: with 500 before and 800 now the gauge
  // gets 300, and at the next call 0.
  const std::int64_t before = std::exchange(expBefore_, -1);
  if (_characterExpGauge) _characterExpGauge->Set(*id, companion_ && before >= 0 ? companion_->exp - before : 0);
  SetExpPotionList();
  Widget::InitializeWidget(characterId);
}

void CompanionLevelPotionWidget::FinalizeWidget() {
  // A value left over from a request must not turn up as a gain when the widget is opened again.
  expBefore_ = -1;
  Widget::FinalizeWidget();
}

// What was chosen stays so.
void CompanionLevelPotionWidget::SetExpPotionList() {
  using TBL::ItemTable::Item;
  const auto rows = TableIndex<&Item::ItemType>::Find(static_cast<int>(GameSlice::eItemType::ITEM_TYPE_EXP_POTION));
  if (rows.empty()) return;
  // Kept as an item id and read before the loop, because Set gives the elements their items anew.
  const int before = chosen_ ? chosen_->GetTableData().Item_ID : 0;
  const HeldItems held;
  potions_ = Global::UIManager()->GetListElementArray(_levelPotionItem, static_cast<int>(rows.size()));
  Ref<LevelPotionItem> chosen;
  for (std::size_t i = 0; i < potions_.size(); ++i) {
    potions_[i]->Set(*rows[i], held[rows[i]->Item_ID], {this, &CompanionLevelPotionWidget::OnSelect});
    // The first potion is the fallback, and a later match replaces it: if the third was chosen
    // before, the choice goes from index 0 to index 2.
    if (i == 0 || rows[i]->Item_ID == before) chosen = potions_[i];
  }
  if (chosen) OnSelect(chosen);
}

// Expects an element and not null, since its table data is read at once. Choosing again after a
// refresh is also what brings the slider and the button up to date.
void CompanionLevelPotionWidget::OnSelect(const Ref<LevelPotionItem>& levelPotionItem) {
  chosen_ = levelPotionItem;
  for (const auto& potion : potions_) potion->SetChosen(potion == chosen_);
  SetText(_potionItemNameText, chosen_->GetTableData().Name);
  SetPotionSlider();
  SetActive(_button_groups, true);
  const auto find = [id = chosen_->GetTableData().Item_ID] {
    OpenScreen("Widgets/AcquisitionPathWidget",
               AcquisitionPathData(id, AcquisitionPathData::kNoTarget, AcquisitionLinkState::Companion));
  };
  if (_linkButtonUIModule) _linkButtonUIModule->SetButtonAction(true, {this, find});
}

void CompanionLevelPotionWidget::SetPotionSlider() {
  constexpr int kNone = 160172, kNotSummoned = 110289, kSummonFirst = 130166, kIsHighest = 11000203, kForNow = 160213,
                kIsAtYours = 11000259;
  const std::int64_t held = chosen_->GetInvenCount();
  const int most = CalcUsePotion(chosen_->GetTableData().EXP, held);
  struct State {
    bool applies;
    std::string text, toast;
  };
  const auto text = [](int id) { return TextExtension::GetText(id); };
  const auto message = [](int id) { return TextExtension::GetMessageText(id); };
  const int own = Global::DataManager()->GameDataTable()->m_t_character->level;
  // The first state that applies wins, so the order carries meaning. Having none of the potion
  // comes before all else for an owned companion, and a usable amount comes before the two level
  // limits, which then explain why nothing can be used. The last one applies at all times, so the
  // search always finds a state.
  const State states[] = {{companion_ && held == 0, text(kNone), text(kNone)},
                          {!companion_, text(kNotSummoned), text(kSummonFirst)},
                          {most > 0, "", ""},
                          {companion_ && companion_->level >= row_->MaxLevel, message(kIsHighest), message(kIsHighest)},
                          {companion_ && companion_->level >= own, text(kForNow), message(kIsAtYours)},
                          {true, "", ""}};
  const State& state = *std::ranges::find(states, true, &State::applies);
  SetText(_stateText, state.text);
  SetActive(_stateText, !state.text.empty());
  SetActive(_potionSliderPanel, most > 0);
  if (most > 0) {
    if (_sliderUIModule) _sliderUIModule->Set(most, {this, &CompanionLevelPotionWidget::OnSetValueChange});
    // Sets the count and the texts to one potion directly, without relying on the slider to report
    // its first value.
    OnSetValueChange(1);
  }
  if (!_potionButtonUIModule) return;
  if (most > 0) {
    _potionButtonUIModule->SetButtonAction(true, {this, &CompanionLevelPotionWidget::RequestItemExpPotionCharacter});
  } else {
    // Nothing can be used, so a touch gets the reason found above in place of a request.
    _potionButtonUIModule->Lock(state.toast);
  }
}

// As many as it takes to the top of the player's own level; the last one may be worth more than is missing.
int CompanionLevelPotionWidget::CalcUsePotion(std::int64_t itemexp, std::int64_t invencount) const {
  const int own = Global::DataManager()->GameDataTable()->m_t_character->level;
  if (!companion_ || itemexp < 1 || invencount < 1) return 0;
  // A companion at the player's own level may still be fed, up to the end of that level; only one
  // above it, or at his highest level, gets none.
  if (own < companion_->level || companion_->level >= row_->MaxLevel) return 0;
  const auto levels = TableIndex<&LevelRow::character_id>::Find(row_->character_id);
  const auto top = std::ranges::find(levels, own, &LevelRow::Level);
  // The limit is the MaxExp of the row for the player's level. Without such a row, or with that
  // much experience already, the answer is 0, so the difference below is always positive.
  if (top == levels.end() || companion_->exp >= (*top)->MaxExp) return 0;
  const std::int64_t missing = (*top)->MaxExp - companion_->exp;
  // Rounds up: with 250 missing and 100 per potion, (250 + 99) / 100 gives 3, and with only 2 held
  // the result is 2. The check for itemexp above keeps this from dividing by zero.
  return static_cast<int>(std::min((missing + itemexp - 1) / itemexp, invencount));
}

void CompanionLevelPotionWidget::OnSetValueChange(float value) {
  constexpr int kLevel = 130002;
  // The fraction is cut off, so 2.9 on the slider counts as 2 potions.
  count_ = static_cast<int>(value);
  if (!chosen_) return;
  // Widened before multiplying, so that a large count can't overflow an int.
  const std::int64_t gain = std::int64_t{chosen_->GetTableData().EXP} * count_;
  SetText(_sliderExpValueText, StringUtil::Format("+{0:n0}", gain));
  if (!companion_) return;
  const std::int64_t expected = companion_->exp + gain;
  const auto levels = TableIndex<&LevelRow::character_id>::Find(row_->character_id);
  // Both ends belong to a level. If no row holds the expected experience, the gain above is
  // updated but the level texts stay as they were.
  const auto found = std::ranges::find_if(
      levels, [expected](const LevelRow* row) { return row->MinExp <= expected && expected <= row->MaxExp; });
  if (found == levels.end()) return;
  const int own = Global::DataManager()->GameDataTable()->m_t_character->level;
  // The last potion may carry the sum past the player's level: at own level 30, a sum that falls
  // into level 31 still shows 30.
  const int reached = std::clamp<int>((*found)->Level, 1, own);
  const std::string word = TextExtension::GetText(kLevel);
  SetText(_currLevelValueText, word + std::to_string(companion_->level));
  SetText(_sliderLevelValueText,
          StringUtil::Format(reached > companion_->level ? "<color=#89FF42FF>{0}</color>" : "{0}",
                             word + std::to_string(reached)));
}

void CompanionLevelPotionWidget::RequestItemExpPotionCharacter() {
  // The count is 0 or less only if nothing usable was set, and then no request goes out.
  if (!companion_ || !chosen_ || count_ < 1) return;
  // Noted before the request, while companion_ still holds the old experience.
  expBefore_ = companion_->exp;
  Requests<ItemRequests>().RequestItemExpPotionCompanion(
      row_->character_id, chosen_->GetTableData().Item_ID, count_,
      {this, &CompanionLevelPotionWidget::ReceivedItemExpPotionCharacter}, ShowFailure());
}

void CompanionLevelPotionWidget::ReceivedItemExpPotionCharacter(bool result) {
  if (!result) return;
  // Switched on and off again at once, so that the next success finds it off and can switch it on
  // anew.
  SetActive(_uisound, true);
  SetActive(_uisound, false);
}
