#pragma once
#include "engine/SceneObject.h"
#include "tables/HuntTable.h"
#include "ui/rewards/RewardItemCollection.h"

#include <optional>

struct BattleResultData;

// What the screens of stages and of their results list alike.

// What the first clear of a stage brings to the player's class.
std::optional<RewardItemEntity> FindClassReward(const TBL::HuntTable::MonsterHunt& stage);
// A tier of a chapter.
RewardItemCollection GetRewardCollection(const TBL::HuntTable::ChapterInfo& tier);
// Tells of the hunt missions that a battle or a ticket has completed, if there are any.
void ShowCompletedMissions(const BattleResultData& result, eRewardItemType itemKind);
