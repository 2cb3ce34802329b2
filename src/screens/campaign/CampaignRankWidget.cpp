/*
 * Shows the player's own standing above a list of the other rankers. InitializeWidget() unpacks
 * the data it was opened with, keeps the basic part in info_, works out openTime_, and then prints
 * both and passes the rankers to the list. The list stores them and fills its rows by index when
 * it is asked to. Update() prints the time again from openTime_, while the rest is printed once.
 */
#include "screens/campaign/CampaignRankWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Math.h"
#include "network/NetworkManager.h"
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/Lookups.h"
#include "ui/PageManager.h"
#include "ui/PlayerProfile.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;

// ---- The list

ComponentParts CampaignRankElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CampaignRankElement, _topRankIconImageList, _ratingText, _levelText,
                                             _nickText, _scoreText, _meMarkImage, _meBackgroundImage, _buttonUIModule);
  return {fields, {}};
}

void CampaignRankElement::Set(const GameSlice::SinglegameRanker& ranker, Callback<std::int64_t> action) {
  for (int i = 0; i < std::ssize(_topRankIconImageList); ++i) {
    // Icon 0 belongs to rank 1, so rank 3 lights icon 2 and rank 4 lights none.
    SetActive(_topRankIconImageList[static_cast<std::size_t>(i)], i + 1 == ranker.rank);
  }
  SetText(_ratingText, StringUtil::Format("{0:n0}", ranker.rank));
  SetText(_levelText, UIManager::ChangeLevelToString(ranker.level));
  UIExtension::SetPlayerText(_nickText, ranker.nick_name);
  SetText(_scoreText, std::to_string(ranker.score));
  // The player's own row is found by nickname, not by uid. Both marks are set on or off, so that
  // an element filled before for someone else doesn't keep them.
  const bool isMe = ranker.nick_name == Global::DataManager()->GameDataTable()->nick_name;
  SetActive(_meMarkImage, isMe);
  SetActive(_meBackgroundImage, isMe);
  if (!_buttonUIModule) return;
  // The uid is copied into the action because the click comes later, when the ranker behind the
  // reference may be gone.
  _buttonUIModule->SetButtonAction(true, {this, [action = std::move(action), uid = ranker.uid] { action(uid); }});
}

void CampaignRankListUI::OnSet(CharacterRequests::Rankers rankList) {
  // Without an answer the list is neither filled nor turned on.
  if (rankList.IsAbsent()) return;
  SetActive(Host(), true);
  // The rankers must be stored before SetContents(), since OnAddItem() reads them from here.
  rankList_ = std::move(rankList);
  SetContents(static_cast<int>(rankList_.size()));
}

void CampaignRankListUI::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  const auto row = CastTo<CampaignRankElement>(element);
  if (row)
    row->Set(*rankList_[static_cast<std::size_t>(index)], {this, [](std::int64_t uid) { PlayerProfile::Open(uid); }});
}

// ---- The whole

ComponentParts CampaignRankWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignRankWidget, _myLevelText, _myNickText, _myHighScoreText, _myScoreText, _myRatingText,
              _myCharacterIcon, _remainTimeText, _rankListUI);
  return {fields, {}};
}

void CampaignRankWidget::InitializeWidget(const Value& campaignRankInfos) {
  Widget::InitializeWidget(campaignRankInfos);
  SetCustomButton(0, {this, &CampaignRankWidget::OnRankRewardPopup});
  const auto* const infos = campaignRankInfos.Get<CampaignRankInfos>();
  // Data of another type closes the widget, as everything below reads from it.
  if (!infos) return OnRemoveSelf();
  // A copy, because the reward pop-up needs it after this call has ended.
  info_ = infos->_basicInfo;
  const auto checkTime = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag("HuntRank_CheckTime");
  // A missing row and a value that LastCheckTime() can't read both end as nullopt, so openTime_
  // gets a value either way.
  const auto settled =
      checkTime ? LastCheckTime(ToWhole<int>(checkTime->value), Global::NetworkManager()->Now()) : std::nullopt;
  openTime_ = settled.value_or(DateTime::Now() + TimeSpan(info_._remainTime));
  PrintBasicInfo();
  PrintRemainTime();
  if (_rankListUI) _rankListUI->OnSet(infos->_rankLists);
}

void CampaignRankWidget::PrintBasicInfo() {
  constexpr int kRank = 130364, kNotRanked = 160070;
  const auto& player = *Global::DataManager()->GameDataTable();
  SetText(_myLevelText, UIManager::ChangeLevelToString(player.m_t_character->level));
  UIExtension::SetPlayerText(_myNickText, player.nick_name);
  SetText(_myHighScoreText, std::to_string(info_._myHighScore));
  SetText(_myScoreText, std::to_string(info_._myScore));
  const std::string rate = ChangeRatingRateToString(static_cast<float>(info_._myRatingRate));
  // A rating of 0 means that the player has no rank yet, and then the rate is left out.
  SetText(_myRatingText, info_._myRating == 0 ? TextExtension::GetText(kNotRanked)
                                              : TextExtension::GetText(kRank, info_._myRating, rate));
  const auto character = TBL::CharacterTable::Character::Find(player.m_t_character->character_id);
  if (_myCharacterIcon && character) _myCharacterIcon->SetIcon(character);
}

void CampaignRankWidget::PrintRemainTime() {
  constexpr int kTime = 160011;
  // Held at zero, so that an openTime_ still ahead doesn't print negative numbers.
  const TimeSpan passed = std::max(Global::NetworkManager()->Now() - openTime_, TimeSpan());
  // The hours are passed last, after the seconds, so the placeholders of the text have to follow
  // this order.
  SetText(_remainTimeText,
          TextExtension::GetText(kTime, passed.Days(), passed.Minutes(), passed.Seconds(), passed.Hours()));
}

void CampaignRankWidget::OnRankRewardPopup() {
  Global::PageManager()->AddWidget("Widgets/CampaignRankRewardWidget", info_);
}

std::string ChangeRatingRateToString(float ratingRate) {
  Global::LogManager()->AddLog(LOG_TYPE::WIDGET, StringUtil::Format("Rating Rate Original value : {0:f}", ratingRate));
  const int whole = ToWhole<int>(std::floor(ratingRate));
  // The tenths are cut, not rounded: 3.47 gives floor(34.7) - 30 = 4 and so "3.4", while 5.02
  // gives 0 tenths and prints as "5".
  const int tenth = ToWhole<int>(std::floor(ratingRate * 10)) - 10 * whole;
  // A rate of 0.04 would read as 0 after the cut, so it is lifted to the smallest step.
  if (whole == 0 && tenth == 0) return "0.1";
  return tenth == 0 ? std::to_string(whole) : fmt::format("{}.{}", whole, tenth);
}

std::optional<DateTime> LastCheckTime(int ddhhmm, DateTime now) {
  constexpr int kSunday = 11, kBefore = 5;  // how the value counts its days
  // 120930 splits into day 12, hour 9 and minute 30. An hour written as 24 wraps to 0.
  const int day = ddhhmm / 10'000, hour = ddhhmm / 100 % 100 % 24, minute = ddhhmm % 100;
  // Below 100,000 the day would have fewer than two digits. Such a value, or a minute past 59,
  // counts as no time.
  if (ddhhmm < 100'000 || minute > 59) return std::nullopt;
  const int weekday = now.DayOfWeek();
  const int daysAgo = day - kSunday == weekday ? 0 : day - kBefore - weekday;
  return now.Date() + TimeSpan(hour * TimeSpan::kTicksPerHour + minute * TimeSpan::kTicksPerMinute -
                               daysAgo * TimeSpan::kTicksPerDay);
}
