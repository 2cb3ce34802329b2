/*
 * Groups the stages of a hunt type into chapters, filtering the table afresh on each call and
 * keeping its order. That order matters: chapters are listed as their first stages appear, and
 * progress is read from the cleared stage furthest down.
 */
#include "screens/campaign/CampaignChapters.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "player/MonsterHunt.h"

#include <algorithm>

using TBL::HuntTable::ChapterInfo;
using TBL::HuntTable::MonsterHunt;

namespace CampaignChapters {

static std::vector<Stage> StagesOf(HuntType type) {
  const bool showsTests = Global::GameManager()->Setting()->buildConfig != BuildConfig::RELEASE;
  std::vector<Stage> stages = MonsterHunt::All();
  std::erase_if(stages, [=](const Stage& stage) {
    return stage->Hunt_Type != static_cast<int>(type) || (stage->bTest && !showsTests);
  });
  return stages;
}

std::vector<int> Of(HuntType type) {
  std::vector<int> chapters;
  for (const Stage& stage : StagesOf(type)) {
    if (std::ranges::count(chapters, stage->ChapterID) == 0) chapters.push_back(stage->ChapterID);
  }
  return chapters;
}

std::vector<Stage> StagesOf(HuntType type, int chapterId) {
  std::vector<Stage> stages = StagesOf(type);
  std::erase_if(stages, [=](const Stage& stage) { return stage->ChapterID != chapterId; });
  return stages;
}

int LastPlayed(HuntType type) {
  const std::vector<Stage> stages = StagesOf(type);
  if (stages.empty()) return 0;
  const auto isCleared = [](const Stage& stage) { return IsStageCleared(stage->HuntGroup); };
  const auto last = std::find_if(stages.rbegin(), stages.rend(), isCleared);
  if (last == stages.rend()) return stages.front()->ChapterID;
  // The very last stage is cleared, so there is no following one to look at.
  if (last == stages.rbegin()) return (*last)->ChapterID;
  // The iterator runs backwards, so last - 1 is the stage that follows. If stages lie in chapters
  // 1, 1, 2 and the first two are cleared, next is 2; it is returned if the chapter it depends on
  // is cleared, otherwise the answer stays 1.
  const int next = (*(last - 1))->ChapterID;
  const auto chapter = ChapterInfo::FindIf([=](const auto& row) { return row.ChapterID == next; });
  return chapter && IsChapterCleared(chapter->Clear_ChapterID) ? next : (*last)->ChapterID;
}

}  // namespace CampaignChapters
