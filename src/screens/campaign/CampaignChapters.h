#pragma once
#include "tables/HuntTable.h"
#include "ui/data/CampaignData.h"

#include <vector>

// How the stages of the campaign lie in chapters. Those for tests are left out where players play.
namespace CampaignChapters {

using Stage = TBL::HuntTable::MonsterHunt::Handle;

std::vector<int> Of(HuntType type);  // in the order of their first stages
std::vector<Stage> StagesOf(HuntType type, int chapterId);
// Where the player is: the chapter of the last stage that was cleared, or the next one once it is open.
int LastPlayed(HuntType type);

}  // namespace CampaignChapters
