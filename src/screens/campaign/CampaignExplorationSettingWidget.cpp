/*
 * Runs the panel from which companions are sent to explore an area. Set fills it from the area and
 * from the mission the player has there: with a mission the party is away, without one it can
 * still be chosen. The places of the party hold the characters and their power, and the total, the
 * reached rewards, the start button and the requests are all derived from them. The clock then
 * decides whether the panel offers to start, to call the party back or to finish.
 */
#include "screens/campaign/CampaignExplorationSettingWidget.h"

#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Math.h"
#include "network/NetworkManager.h"
#include "network/requests/CompanionRequests.h"
#include "player/DataExtension.h"
#include "player/HeldItems.h"
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"
#include "protocol/Rewards.h"
#include "screens/campaign/ExpeditionPartySettingWidget.h"
#include "tables/DropgroupTable.h"
#include "tables/Lookups.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"

using UIExtension::TextExtension;
using UIExtension::Table::GlobalWeight::Function;

// Missions are found by the number of their area. The panel reads null as nobody being away.
std::shared_ptr<Database::game::t_companion_local_mission> FindExploration(int areaId) {
  return FindRow(Global::DataManager()->GameDataTable()->m_t_companion_local_mission_List,
                 &Database::game::t_companion_local_mission::mission_id, areaId);
}

// ---- A place in the party

ComponentParts CompanionExplorationData::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionExplorationData, _companionIcon, _lockObject, _emptySlotObject);
  return {fields, {}};
}

// Null makes an empty place: its power and id become 0, so it adds nothing to the party's total
// and is left out of the ids to send.
void CompanionExplorationData::Set(const std::shared_ptr<Database::game::t_companion>& companion) {
  // Has to come first: unlocking shows both the empty slot and the icon, and the lines below hide
  // the one that does not apply.
  SetLock(false);
  power_ = companion ? DataExtension::GetCombatPower(companion) : 0;
  characterId_ = companion ? companion->character_id : 0;
  SetActive(_emptySlotObject, !companion);
  SetActive(_companionIcon, companion != nullptr);
  const auto row = TBL::CharacterTable::Character::Find(characterId_);
  if (_companionIcon && row) _companionIcon->SetIcon(row);
}

void CompanionExplorationData::SetLock(bool isLock) {
  isLock_ = isLock;
  SetActive(_lockObject, isLock);
  SetActive(_emptySlotObject, !isLock);
  SetActive(_companionIcon, !isLock);
  // The party's total and ids are read from locked places too, so nothing of an earlier companion
  // may remain here.
  if (isLock) power_ = characterId_ = 0;
}

// ---- A reward for power

ComponentParts CampaignExplorationPowerRewardElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CampaignExplorationPowerRewardElement, _toggle, _powText);
  return {fields, {}};
}

void CampaignExplorationPowerRewardElement::SetPowerRewardElement(int itemid, int pow) {
  // Kept for CheckOverPowerValue, which runs again whenever the party changes.
  power_ = pow;
  const RewardItemEntity entity{TBL::ItemTable::Item::Find(itemid), 0, eRewardItemType::CompanionPowerReward};
  Set(&entity);
}

void CampaignExplorationPowerRewardElement::CheckOverPowerValue(int companionPow) {
  // Meeting the threshold exactly counts: a party of 5000 turns a reward for 5000 green.
  const bool isReached = companionPow >= power_;
  SetActive(_toggle, isReached);
  SetText(_powText, StringUtil::Format("<color={0}>{1:n0}</color>", isReached ? "green" : "red", power_));
}

// ---- The panel

ComponentParts CampaignExplorationSettingWidget::Parts() {
  using Widget = CampaignExplorationSettingWidget;
  static constexpr Member fields[] = MEMBERS(
      Widget, _areaTitleText, _areaDescriptionText, _basicrewardItemUIModule, _campaignExplorationPowerRewardElement,
      _companionExplorationDataArray, _partyBattlePowerText, _partyEditButtonUIModule, _explorationStartButtonUIModule,
      _explorationCompleteButtonUIModule, _explorationSummonButtonUIModule, _remainTimeObject, _remainTimeSliderImage,
      _remainTimeText, _cashDecreaseValueText);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, ExpeditionPartySetting)};
  return {fields, operations};
}

void CampaignExplorationSettingWidget::InitializeWidget(const Value& area) {
  // A value of another kind leaves area_ as it is, and Set does nothing while that is empty.
  if (const auto* const given = area.Get<ExplorationArea>()) area_ = *given;
  Set();
  Widget::InitializeWidget(area);
}

// An area without companions begins with an empty party.
void CampaignExplorationSettingWidget::Set() {
  if (!area_) return;
  SetText(_areaTitleText, area_->LocalMissionName);
  SetText(_areaDescriptionText, area_->LocalMissionDescription);
  // Looked up anew on each call, because Set also runs after a successful start, when the panel
  // has to change from choosing to waiting.
  mission_ = FindExploration(area_->LocalMissionID);
  SetBasicrewardItemUIModule();
  // Has to come before SetCompanions, which ends by judging these rewards against the party's
  // power.
  SetPowerrewardItemUIModule();
  SetCompanions(mission_
                    ? std::vector<int>(mission_->selected_character_ids.begin(), mission_->selected_character_ids.end())
                    : std::vector<int>());
  if (_partyEditButtonUIModule) {
    // A party that is away cannot be changed, so the button is then given false and an empty
    // callback.
    _partyEditButtonUIModule->SetButtonAction(
        !mission_, mission_ ? Callback<>() : Callback<>(this, [this] { ExpeditionPartySetting(); }));
  }
  if (_explorationCompleteButtonUIModule) {
    _explorationCompleteButtonUIModule->SetButtonAction(true, {this, [this] { OnExplorationSummon(false); }});
  }
  // PriceOfReturn never gives less than 0, so -1 differs from any price and the next SetPrice is
  // sure to fill in the text and bind the button. This must precede the update below, which may
  // set the price at once.
  price_ = -1;
  UpdateRemainTimeSlider();
}

void CampaignExplorationSettingWidget::SetCompanions(std::vector<int> ids) {
  const auto& player = *Global::DataManager()->GameDataTable();
  for (int i = 0; i < std::ssize(_companionExplorationDataArray); ++i) {
    const Ref<CompanionExplorationData>& place = _companionExplorationDataArray[static_cast<std::size_t>(i)];
    if (!place) continue;
    // With five places, a maximum of 3 and the ids 7 and 9, the first two places are filled, the
    // third is open but empty, and the last two are locked. Ids beyond the maximum are not shown.
    if (i >= area_->Companion_max) {
      place->SetLock(true);
    } else {
      const int id = i < std::ssize(ids) ? ids[static_cast<std::size_t>(i)] : 0;
      place->Set(DataExtension::Function::GetCompanionData(player, id));
    }
  }
  // Waits for the whole loop, as the total is summed up from the places.
  ShowParty();
}

void CampaignExplorationSettingWidget::ShowParty() {
  constexpr int kPower = 130383, kNobodyIsChosen = 11000215;
  const int power = GetPartyBattlePower();
  const std::string label = TextExtension::GetText(kPower);
  // A party without power shows a blank text rather than a zero.
  SetText(_partyBattlePowerText, power < 1 ? "" : StringUtil::Format("{0} {1:n0}", label, power));
  for (const auto& reward : powerRewards_) reward->CheckOverPowerValue(power);
  if (!_explorationStartButtonUIModule) return;
  // Runs on each change of the party, so the button goes back and forth between a lock that tells
  // the reason and the action.
  if (GetExplorationIds().empty()) {
    _explorationStartButtonUIModule->Lock(TextExtension::GetMessageText(kNobodyIsChosen));
  } else {
    _explorationStartButtonUIModule->SetButtonAction(true, {this, [this] { OnExplorationStart(); }});
  }
}

int CampaignExplorationSettingWidget::GetPartyBattlePower() const {
  int power = 0;
  for (const auto& place : _companionExplorationDataArray) power += place ? place->GetBattlePower() : 0;
  return power;
}

std::vector<int> CampaignExplorationSettingWidget::GetExplorationIds() const {
  std::vector<int> ids;
  for (const auto& place : _companionExplorationDataArray) {
    // Empty and locked places carry 0 and drop out, so the result may be shorter than the array;
    // the order of the places is kept.
    if (place && place->GetCharacterId() > 0) ids.push_back(place->GetCharacterId());
  }
  return ids;
}

// ---- Rewards

void CampaignExplorationSettingWidget::SetBasicrewardItemUIModule() {
  using TBL::DropgroupTable::Dropgroup;
  if (!_basicrewardItemUIModule) return;
  RewardItemCollection rewards;
  // The amounts are 0 here, for gold as for drops. ShowSpoils lists the real ones once the party
  // is back.
  if (area_->Reward_Gold_max != 0) rewards.Additem(kGoldItem, 0);
  for (const int group : area_->Reward_DropGroupID) {
    if (group == 0) continue;
    for (const Dropgroup& drop : Dropgroup::Rows()) {
      // A group may span several rows, and each of them adds its item.
      if (drop.Dropgroup_number == group) rewards.Additem(drop.Item_ID, 0, eRewardItemType::DropGroupReward);
    }
  }
  _basicrewardItemUIModule->SetInfo(rewards);
}

void CampaignExplorationSettingWidget::SetPowerrewardItemUIModule() {
  // Holds indexes rather than items, because the items and their thresholds lie in two parallel
  // arrays. If the first of three items is not in the table, known is {1, 2}, and the first
  // element takes both its item and its threshold from index 1.
  std::vector<std::size_t> known;
  for (std::size_t i = 0; i < area_->PowerReward_ItemID.size(); ++i) {
    if (TBL::ItemTable::Item::Find(area_->PowerReward_ItemID[i])) known.push_back(i);
  }
  powerRewards_ =
      Global::UIManager()->GetListElementArray(_campaignExplorationPowerRewardElement, static_cast<int>(known.size()));
  for (std::size_t i = 0; i < powerRewards_.size(); ++i) {
    powerRewards_[i]->SetPowerRewardElement(area_->PowerReward_ItemID[known[i]],
                                            area_->PowerReward_ConditionPower[known[i]]);
  }
}

// ---- Time

void CampaignExplorationSettingWidget::UpdateRemainTimeSlider() {
  constexpr int kFinished = 130386;
  if (!area_) return;
  const TimeSpan total(area_->Default_time * TimeSpan::kTicksPerSecond);
  // With nobody away the whole duration is left, so the text shows the full time and the slider
  // stands at 0.
  const TimeSpan left = mission_ ? mission_->expire_date - Global::NetworkManager()->Now() : total;
  // Exactly zero time left already counts as finished.
  const State state = !mission_ ? State::Idle : left.Ticks() > 0 ? State::Running : State::Finished;
  SetActive(_explorationStartButtonUIModule, state == State::Idle);
  SetActive(_explorationCompleteButtonUIModule, state == State::Finished);
  SetActive(_explorationSummonButtonUIModule, state == State::Running);
  SetActive(_remainTimeObject, state != State::Finished);
  if (_remainTimeSliderImage) {
    // The slider fills with the time that has passed: of 3600 seconds with 900 left, it stands at
    // 0.75. A finished mission is set to 1 outright, since its time left may be negative and would
    // push the fraction beyond 1.
    _remainTimeSliderImage->fillAmount = state == State::Finished ? 1
                                                                  : static_cast<float>((total - left).TotalSeconds()) /
                                                                        static_cast<float>(total.TotalSeconds());
  }
  SetText(_remainTimeText, state == State::Finished ? TextExtension::GetText(kFinished) : UIExtension::ClockText(left));
  // Calling the party back early is offered only while it is away, so no other state needs a
  // price.
  if (state == State::Running) SetPrice(left);
}

std::int64_t PriceOfReturn(TimeSpan left, float interval, float cashForEach) {
  // Keeps the division below from a zero interval, and the price from turning negative with a
  // negative one.
  if (interval <= 0) return 0;
  // Parts of an interval are charged in proportion. With 1500 seconds left, an interval of 600 and
  // 5 for each, the price is 5 * 2.5 = 12.5, which lrint turns into 12: in the default rounding
  // mode, halves go to the even number.
  const float price = cashForEach * (static_cast<float>(left.TotalSeconds()) / interval);
  return std::max<std::int64_t>(0, std::lrint(price));
}

// Bound anew only with another price: this runs in every frame.
void CampaignExplorationSettingWidget::SetPrice(TimeSpan left) {
  const std::int64_t price = PriceOfReturn(left, Function::GetValue("CompanianMission_CashDecreaseInterval_Value", 0),
                                           Function::GetValue("CompanianMission_CashDecreaseCount_Value", 0));
  // Stores the new price and compares the old one in a single step, so an unchanged price ends
  // here.
  if (std::exchange(price_, price) == price) return;
  SetText(_cashDecreaseValueText, StringUtil::Format("{0:n0}", price));
  if (!_explorationSummonButtonUIModule) return;
  const bool canPay = HeldItems().CanPay(kCash, price);
  // The action is bound in both cases and keeps its own copy of canPay: a click either asks for
  // the early return or opens the offer of pearls.
  _explorationSummonButtonUIModule->SetButtonAction(canPay, {this, [this, canPay] {
                                                               if (canPay) return OnExplorationSummon(true);
                                                               OfferWealth(Wealth::Pearls);
                                                             }});
}

// ---- What the player does

void CampaignExplorationSettingWidget::ExpeditionPartySetting() {
  if (mission_) return;  // they are away
  std::vector<int> places;
  for (const auto& place : _companionExplorationDataArray) {
    // Locked places are left out, but empty ones stay in as 0, so the list is as long as the
    // number of open places. One companion in three open places gives {7, 0, 0}.
    if (place && !place->GetLockState()) places.push_back(place->GetCharacterId());
  }
  // The editor takes its callback only once it exists, so this listener is handed to AddWidget and
  // attaches it then.
  const auto listen = [this](const Ref<Widget>& editor) {
    const auto party = CastTo<ExpeditionPartySettingWidget>(editor);
    if (party) party->SetRegEndAction({this, &CampaignExplorationSettingWidget::OnExpeditionPartySetting});
  };
  Global::PageManager()->AddWidget("Widgets/ExpeditionPartySettingWidget", places, {this, listen});
}

void CampaignExplorationSettingWidget::OnExpeditionPartySetting(const std::vector<int>& groupMemberids) {
  // An empty choice leaves the party as it was.
  if (!groupMemberids.empty()) SetCompanions(groupMemberids);
}

// The requests tell areas by numbers of 16 bits: others would name another area.
std::optional<std::int16_t> CampaignExplorationSettingWidget::AreaToAskFor() const {
  // An area that is not set or a party of nobody gives nothing as well, and both senders of
  // requests then stop without asking.
  if (!area_ || GetExplorationIds().empty() || !std::in_range<std::int16_t>(area_->LocalMissionID)) return std::nullopt;
  return static_cast<std::int16_t>(area_->LocalMissionID);
}

void CampaignExplorationSettingWidget::OnExplorationStart() {
  const auto area = AreaToAskFor();
  if (!area) return;
  const auto refresh = [this](bool isDone) {
    // Set finds the new mission and moves the panel on; after a refusal it stays as it was, with
    // the party still chosen.
    if (isDone) Set();
  };
  Requests<CompanionRequests>().RequestCompanionLocalMissionStart(*area, GetExplorationIds(), {this, refresh},
                                                                  ShowFailure());
}

// Gathers gold, drops and power rewards into one list for a single popup. It uses nothing of the
// panel.
static void ShowSpoils(bool isDone, int gold, const List<int>& drops, const CompanionRequests::RewardItems& items) {
  constexpr int kBroughtBack = 120131;
  if (!isDone) return;
  const auto rewards = std::make_shared<RewardItemCollection>();
  rewards->AddRewards({.gold = gold});
  for (const int id : drops) {
    // Drops arrive as ids of rows in the drop table, which tell the item and its quantity. Ids
    // without a row are passed over.
    const auto drop = TBL::DropgroupTable::Dropgroup::Find(id);
    if (drop) rewards->Additem(drop->Item_ID, drop->Item_quantity, eRewardItemType::DropGroupReward);
  }
  for (const auto& item : items) {
    rewards->Additem(item->item_id, item->item_count, eRewardItemType::CompanionPowerReward);
  }
  Global::UIManager()->ShowRewards(TextExtension::GetText(kBroughtBack), rewards);
}

// Serves both ways home: false comes from the button of a finished mission, true from the paid
// early return. The ids are read from the places, which Set filled from the mission.
void CampaignExplorationSettingWidget::OnExplorationSummon(bool completedImmediately) {
  const auto area = AreaToAskFor();
  if (!area) return;
  Requests<CompanionRequests>().RequestCompanionLocalMissionDone(*area, GetExplorationIds(), completedImmediately,
                                                                 {this, ShowSpoils}, ShowFailure());
}
