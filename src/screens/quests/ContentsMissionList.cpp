/*
 * Turns mission and achievement records into rows with progress, rewards and a button. Show sorts
 * the records, and InfoOf joins each with its table row into a ContentsMissionInfo, kept in
 * infos_. OnAddItem then hands the entry at an index to the row that shows it. Each entry carries
 * its own claim, which sends the right request for its kind, so the row needs to know nothing of
 * missions or achievements. Received makes the callback that shows the rewards after a successful
 * claim.
 */
#include "screens/quests/ContentsMissionList.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/QuestRequests.h"
#include "player/ContentsMission.h"
#include "protocol/Characters.h"
#include "protocol/ContentTypes.h"
#include "tables/ContentsManagerTable.h"
#include "tables/MissionTable.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/rewards/Rewards.h"

#include <algorithm>

using namespace UIExtension::Table::ContentsMission;

// ---- A row

ComponentParts ContentsMissionElement::Parts() {
  using Element = ContentsMissionElement;
  static constexpr Member fields[] =
      MEMBERS(Element, MsgText, ProgressText, ProgressSlider, _progress, _rewardElementUIModule, _missionButtonUIModule,
              RewardButton, CompleteMark, CanCompleteMark);
  static constexpr NamedOperation operations[] = {OPERATION(Element, OnReward)};
  return {fields, operations};
}

void ContentsMissionElement::Set(const ContentsMissionInfo& info) {
  // OnReward calls this later, so the row has to take the claim of the entry that it shows now; a
  // reused row would otherwise claim for the previous one.
  claim_ = info.claim;
  SetText(MsgText, info.title);
  SetActive(_progress, !info.hidesProgress);
  if (ProgressSlider) {
    // A target of 0 gives an empty bar instead of a division by zero. Progress beyond the target
    // is cut for the bar only: 30 of 20 is 1.5, which fills it to 1, while the text below still
    // says 30/20.
    const double part = info.target > 0 ? static_cast<double>(info.reached) / static_cast<double>(info.target) : 0;
    ProgressSlider->fillAmount = static_cast<float>(std::clamp(part, 0.0, 1.0));
  }
  SetText(ProgressText, StringUtil::Format("{0:n0}/{1:n0}", info.reached, info.target));
  if (_rewardElementUIModule) _rewardElementUIModule->SetInfo(info.rewards);
  SetCondition(info);
}

void ContentsMissionElement::SetCondition(const ContentsMissionInfo& info) {
  constexpr int kNeedsLevel = 11000225;
  // An ID that the table doesn't know counts as leading nowhere, just like 0.
  const bool leadsSomewhere = TBL::ContentsManagerTable::ContentsManager::Find(info.contentsManagerID) != nullptr;
  // The lock is the way's. What leads nowhere can be taken as soon as the server has counted it.
  const bool isLocked = leadsSomewhere && Global::DataManager()->GameDataTable()->m_t_character->level < info.needLevel;
  // A lock hides both marks and the reward button, even if the mission is complete. With a way,
  // level 10 and a needed level of 20, only the locked button is left. At level 20 it leads to the
  // content until the mission can be claimed or is complete, and then goes away. Without a way
  // there is no lock, and this button never shows.
  SetActive(CompleteMark, !isLocked && info.isComplete);
  SetActive(CanCompleteMark, !isLocked && info.canComplete);
  SetActive(RewardButton, !isLocked && info.canComplete);
  SetActive(_missionButtonUIModule, leadsSomewhere && (isLocked || !(info.isComplete || info.canComplete)));
  if (!_missionButtonUIModule || !leadsSomewhere) return;
  // While locked, the button is given index 0 in place of the content's ID.
  _missionButtonUIModule->_contentsManagerIndex = isLocked ? 0 : info.contentsManagerID;
  if (isLocked) {
    const std::string text = UIExtension::TextExtension::GetMessageText(kNeedsLevel);
    return _missionButtonUIModule->Lock(StringUtil::Format(text, info.needLevel));
  }
  _missionButtonUIModule->SetButtonAction(true, {this, [index = info.contentsManagerID] { OpenContent(index); }});
}

// ---- The list

Callback<int, bool> ContentsMissionList::Received(RewardItemCollection rewards) {
  constexpr int kTaken = 130236;
  // The rewards move into the callback, because the answer comes after the caller's own are gone.
  // A refused claim shows no popup here.
  return {this, [rewards = std::move(rewards)](int, bool result) {
            if (!result) return;
            Global::UIManager()->ShowRewards(UIExtension::TextExtension::GetText(kTaken),
                                             std::make_shared<RewardItemCollection>(rewards));
          }};
}

// The experience is listed here, but not in the popup of what was taken.
std::optional<ContentsMissionInfo> ContentsMissionList::InfoOf(const auto& mission) {
  const auto row = TBL::MissionTable::Mission::Find(mission.id);
  // A mission that the tables don't know gets no row: Show leaves out an empty result.
  if (!row) return std::nullopt;
  ContentsMissionInfo info{.title = row->MissionTitle,
                           .needLevel = row->Need_lv,
                           .contentsManagerID = row->ContentsManagerID,
                           .reached = mission.next_quantity,
                           .target = mission.objective_quantity,
                           .isComplete = ConditionFunction::CheckCompleteMission(mission),
                           .canComplete = ConditionFunction::CheckCanCompleteMission(mission)};
  // The table names a single item, which is passed on as a list of one.
  const RewardItemCollection::Item item{row->RewardItem, row->RewardQuntity};
  info.rewards.AddRewards(
      {.gold = row->RewardGold, .cash = row->RewardCash, .exp = row->Reward_EXP, .stamina = row->RewardStamina},
      {&item, 1});
  // The claim holds the list by its plain pointer, for Received and the request, so it may run
  // only while the list exists. The popup's rewards are read from the table at the time of the
  // claim.
  info.claim = [this, row] {
    const auto type = static_cast<GameSlice::eMissionCategoryType>(row->Mission_Type);
    Requests<QuestRequests>().RequestMissionRewardAsync(type, row->Mission_ID, Received(GetRewardCollection(*row)),
                                                        ShowFailure());
  };
  return info;
}

// For an Achievement this overload wins over the template, as a plain function does on an equal
// match. The target comes from the step's table row, whereas a mission brings its own in the
// record.
std::optional<ContentsMissionInfo> ContentsMissionList::InfoOf(const Achievement& achievement) {
  const auto* const step = Function::GetAchievement(achievement);
  if (!step) return std::nullopt;
  const bool isComplete = ConditionFunction::CheckCompleteAchievement(achievement);
  return ContentsMissionInfo{.title = step->AchievementTitle,
                             .needLevel = step->Need_lv,
                             .contentsManagerID = step->ContentsManagerID,
                             .reached = achievement.next_quantity,
                             .target = step->Achievement_quantity,
                             .isComplete = isComplete,
                             .canComplete = ConditionFunction::CheckCanCompleteAchievement(achievement),
                             .hidesProgress = isComplete,
                             .rewards = GetRewardCollection(*step),
                             .claim = [this, id = step->Achievement_ID, rewards = GetRewardCollection(*step)] {
                               // The ID and the rewards are copied from the step on show, so that
                               // the popup tells what was claimed even if the achievement has
                               // moved on by then.
                               Requests<QuestRequests>().RequestAchievementReward(id, Received(rewards), ShowFailure());
                             }};
}

template <class Record>
void ContentsMissionList::Show(const List<std::shared_ptr<Record>>& records) {
  // The player's own list is constant and keeps its order; only this copy of its pointers is
  // sorted.
  std::vector<std::shared_ptr<Record>> sorted(records.begin(), records.end());
  std::ranges::sort(sorted, [](const auto& a, const auto& b) { return Function::IsBefore(*a, *b); });
  infos_.clear();
  for (const auto& record : sorted) {
    // Skipped records leave no gaps, so infos_ and not the records sets the number of rows. It
    // must be filled before SetContents, since OnAddItem reads it by index.
    if (auto info = InfoOf(*record)) infos_.push_back(std::move(*info));
  }
  ResetPosition();
  SetContents(static_cast<int>(infos_.size()));
}

// OnSet calls Show from the header, but its body is only here, so other sources could not link
// without these. A new kind of record needs a line of its own.
template void ContentsMissionList::Show(const List<std::shared_ptr<Daily>>&);
template void ContentsMissionList::Show(const List<std::shared_ptr<Weekly>>&);
template void ContentsMissionList::Show(const List<std::shared_ptr<Achievement>>&);

void ContentsMissionList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  // The index must be below infos_.size(), which is the number given to SetContents. An element of
  // another type is left alone.
  if (const auto row = CastTo<ContentsMissionElement>(element)) row->Set(infos_[static_cast<std::size_t>(index)]);
}
