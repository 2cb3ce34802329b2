/*
 * Fills one entry of the stage list and decides whether its stage can be played.
 * CampaignListItemElement picks the normal or the boss layout by the stage's subtype and leaves
 * the rest to that CampaignListItem. The item works out a single State, from which its marks,
 * words and button follow, and answers whether the stage is playable, which the element needs for
 * its new mark. A touch on an open stage comes back through OnMonsterHunt to the action of the
 * list. Until Set has chosen a layout, OnSelect and Mark of the element do nothing.
 */
#include "screens/campaign/CampaignListItem.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "player/MonsterHunt.h"
#include "player/NotificationManager.h"
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"
#include "screens/campaign/CampaignRewards.h"
#include "ui/Marks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/icons/BattlePower.h"

using UIExtension::TextExtension;
using UIExtension::Table::MonsterHunt::ConditionFunction;
using UIExtension::Table::MonsterHunt::Function;
using UIExtension::Table::MonsterHunt::MessageFunction;

ComponentParts CampaignListItem::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignListItem, TitleText, EntryCount, EntryCountText, StarMarkObj, StarMarks, _battleMark,
              _ClearedMark, _lockedMark, _stateText, _buttonUIModule, _numText, RecommandBattlePowerText);
  return {fields, {}};
}

// The reason is both shown in the entry and used for the toast. Open carries none.
struct CampaignListItem::State {
  enum Kind { Open, Cleared, Locked } kind = Open;
  std::string why;
};

// A general stage is played once; what else was cleared can be played again.
CampaignListItem::State CampaignListItem::StateOf(const Stage& stage) const {
  constexpr int kOnlyOnce = 11000335;
  if (Global::GameManager()->Setting()->buildConfig != BuildConfig::RELEASE) return {};
  // Tested before the limits, so a general stage that was cleared says so, whatever else would
  // hold it back. Other subtypes go on to the limits even when cleared.
  if (stage->Hunt_SubType == 0 && IsStageCleared(stage->HuntGroup)) {
    return {State::Cleared, TextExtension::GetMessageText(kOnlyOnce)};
  }
  // The two checks answer in opposite senses: CheckRelease is true when the stage is released,
  // CheckLevelLimit when the level stands in the way.
  if (!ConditionFunction::CheckRelease(*stage)) return {State::Locked, MessageFunction::GetMessageReleaseLimit(*stage)};
  if (ConditionFunction::CheckLevelLimit(*stage)) return {State::Locked, MessageFunction::GetMessageLevelLimit(*stage)};
  return {};
}

// An open stage with no entries left keeps its battle mark and its action; only the answer is
// false then.
bool CampaignListItem::Set(int index, const Stage& stage, int partyPower, Callback<const Stage&> action) {
  const State state = StateOf(stage);
  SetText(TitleText, stage->Hunt_Title);
  SetText(RecommandBattlePowerText, PartyPower::Text(stage->RecommandPower, partyPower));
  SetActive(StarMarkObj, stage->Hunt_SubType != 0);
  ShowFirst(StarMarks, Function::GetClearPoint(*stage));
  SetText(_numText, state.kind == State::Cleared ? "" : std::to_string(index));
  SetActive(_battleMark, state.kind == State::Open);
  SetActive(_ClearedMark, state.kind == State::Cleared);
  SetActive(_lockedMark, state.kind == State::Locked);
  SetText(_stateText, state.why);
  SetActive(_stateText, !state.why.empty());
  Mark(false);
  if (_buttonUIModule && state.kind == State::Open) {
    // Stage and action are captured by value, as the button keeps them longer than this call's
    // references last.
    _buttonUIModule->SetButtonAction(true, {this, [stage, action] { action(stage); }});
  } else if (_buttonUIModule) {
    const auto explain = [why = state.why] { Global::UIManager()->ShowToast(why); };
    // Cleared and Locked get the same toast and differ only in the flag.
    _buttonUIModule->SetButtonAction(state.kind == State::Cleared, {this, explain});
  }
  // Has to come before ShowEntries, which turns the count on again for a limited stage. A stage
  // that isn't open never gets that far and stays without one.
  SetActive(EntryCount, false);
  return state.kind == State::Open && ShowEntries(stage);
}

// Whether any are left today. Developers have as many as they like.
bool CampaignListItem::ShowEntries(const Stage& stage) {
  const bool isLimited = Global::GameManager()->Setting()->buildConfig == BuildConfig::RELEASE;
  // A limit of zero or less means there is none, and no count is shown.
  if (!isLimited || stage->Entry_limitation <= 0) return true;
  const auto& player = *Global::DataManager()->GameDataTable();
  // A player may have no row for this hunt group; the two functions below then get a null entry
  // and the limit alone.
  const auto entry = FindRow(player.m_t_hunt_entry_List, &Database::game::t_hunt_entry::hunt_group, stage->HuntGroup);
  SetActive(EntryCount, true);
  SetText(EntryCountText, MessageFunction::GetMessageEntryLimit(entry.get(), stage->Entry_limitation));
  // CheckEntryLimit is true when the entries are used up, hence the negation.
  return !ConditionFunction::CheckEntryLimit(entry.get(), stage->Entry_limitation);
}

void CampaignListItem::Mark(bool isPicked) {
  if (_buttonUIModule && _buttonUIModule->_button) _buttonUIModule->_button->on = isPicked;
}

// Takes the button's own way, so a stage that can't be played answers as it would to a touch.
void CampaignListItem::OnSelect() {
  if (_buttonUIModule) _buttonUIModule->OnClick();
}

// ---- The entry

ComponentParts CampaignListItemElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignListItemElement, _newNotifyImage, _normalCampaignListItem, _bossCampaignListItem);
  return {fields, {}};
}

// Needs both layouts, since one is shown and the other hidden. If either is missing, the entry
// stays as it was.
void CampaignListItemElement::Set(int index, const Stage& stage, int partyPower, Callback<const Stage&> action) {
  if (!_normalCampaignListItem || !_bossCampaignListItem) return;
  action_ = std::move(action);
  // Subtype 0 gets the normal layout, any other value the boss one.
  const bool hasBoss = stage->Hunt_SubType != 0;
  shown_ = hasBoss ? _bossCampaignListItem : _normalCampaignListItem;
  SetActive(_normalCampaignListItem, !hasBoss);
  SetActive(_bossCampaignListItem, hasBoss);
  // The item is given this element's own handler instead of the list's action, so that a touch can
  // also put out the new mark.
  const bool isPlayable = shown_->Set(index, stage, partyPower, {this, &CampaignListItemElement::OnMonsterHunt});
  SetActive(_newNotifyImage, isPlayable && Badges::IsNew(ContentsConditionsAttrib::new_campaign, stage->HuntGroup));
}

// The mark is saved by hunt group, the same key that Set asks for.
void CampaignListItemElement::OnMonsterHunt(const Stage& stage) {
  action_(stage);
  Global::NotificationManager()->SaveNewContentsCondition(ContentsConditionsAttrib::new_campaign, stage->HuntGroup);
  SetActive(_newNotifyImage, false);
}

void CampaignListItemElement::OnSelect() {
  if (shown_) shown_->OnSelect();
}
void CampaignListItemElement::Mark(bool isPicked) {
  if (shown_) shown_->Mark(isPicked);
}
// The host must have a Box, whose height this is.
float CampaignListItemElement::GetSizeDeltaY() const { return Host()->Get<Box>()->Size().y; }
