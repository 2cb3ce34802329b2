/*
 * Points an arrow button at the neighbour of the chapter that is shown. Set finds the target in
 * the list, hides the button if there is none, and either locks it with a text or binds the action
 * to the target's id.
 */
#include "screens/campaign/CampaignChapterButton.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "player/LockTexts.h"
#include "player/MonsterHunt.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"

#include <algorithm>

using TBL::HuntTable::ChapterInfo;

// What keeps the player out of a chapter; nothing for an open one.
static std::string LockOf(int chapterId) {
  const auto find = [](int id) { return ChapterInfo::FindIf([id](const auto& row) { return row.ChapterID == id; }); };
  const auto chapter = find(chapterId);
  // Builds other than RELEASE keep no chapter locked.
  if (!chapter || Global::GameManager()->Setting()->buildConfig != BuildConfig::RELEASE) return "";
  // Comes before the check of the earlier chapter, so a player who lacks both is told of the
  // level.
  if (Global::DataManager()->GameDataTable()->m_t_character->level < chapter->OpenConditionLV) {
    return OpensAtLevel(chapter->OpenConditionLV);
  }
  const auto before = find(chapter->Clear_ChapterID);
  // An earlier chapter without a boss cannot be asked for, and so does not hold this one back.
  const bool isOpen = !FindChapterBoss(chapter->Clear_ChapterID) || IsChapterCleared(chapter->Clear_ChapterID);
  return isOpen ? "" : ClearFirst(before ? before->ChapterName : "");
}

ComponentParts CampaignChapterButton::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignChapterButton, _buttonUIModule, _prevObject, _nextObject, _isPrevButton);
  return {fields, {}};
}

void CampaignChapterButton::Set(const std::vector<int>& chapterIds, int chapterId, Callback<int> action) {
  // With chapters 3, 5, 8 and 5 on show, place is 0 for the previous button and 2 for the next.
  const auto place = std::ranges::find(chapterIds, chapterId) - chapterIds.begin() + (_isPrevButton ? -1 : 1);
  const bool exists = place >= 0 && place < std::ssize(chapterIds);
  SetActive(Host(), exists);
  SetActive(_prevObject, _isPrevButton);
  SetActive(_nextObject, !_isPrevButton);
  if (!exists || !_buttonUIModule) return;
  const int target = chapterIds[static_cast<std::size_t>(place)];
  // The way back is not tested for locks.
  const std::string lock = _isPrevButton ? "" : LockOf(target);
  if (!lock.empty()) return _buttonUIModule->Lock(lock);
  _buttonUIModule->SetButtonAction(true, {this, [action, target] { action(target); }});
}
