#include "screens/campaign/CampaignChapterButton.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "player/MonsterHunt.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/Messages.h"

#include <algorithm>

using TBL::HuntTable::ChapterInfo;

// What keeps the player out of a chapter; nothing for an open one.
static std::string LockOf(int chapterId) {
  constexpr int kOpensAtLevel = 11000205, kClearFirst = 11000183;
  const auto find = [](int id) { return ChapterInfo::FindIf([id](const auto& row) { return row.ChapterID == id; }); };
  const auto message = [](int id, const auto& what) {
    return StringUtil::Format(System::Linq::MessageExtentions::SystemMessage(id, "{0}"), what);
  };
  const auto chapter = find(chapterId);
  if (!chapter || Global::GameManager()->Setting()->buildConfig != BuildConfig::RELEASE) return "";
  if (Global::DataManager()->GameDataTable()->m_t_character->level < chapter->OpenConditionLV) {
    return message(kOpensAtLevel, chapter->OpenConditionLV);
  }
  const auto before = find(chapter->Clear_ChapterID);
  const bool isOpen = !FindChapterBoss(chapter->Clear_ChapterID) || IsChapterCleared(chapter->Clear_ChapterID);
  return isOpen ? "" : message(kClearFirst, before ? before->ChapterName : "");
}

ComponentParts CampaignChapterButton::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignChapterButton, _buttonUIModule, _prevObject, _nextObject, _isPrevButton);
  return {fields, {}};
}

void CampaignChapterButton::Set(const std::vector<int>& chapterIds, int chapterId, Callback<int> action) {
  const auto place = std::ranges::find(chapterIds, chapterId) - chapterIds.begin() + (_isPrevButton ? -1 : 1);
  const bool exists = place >= 0 && place < std::ssize(chapterIds);
  SetActive(Host(), exists);
  SetActive(_prevObject, _isPrevButton);
  SetActive(_nextObject, !_isPrevButton);
  if (!exists || !_buttonUIModule) return;
  const int target = chapterIds[static_cast<std::size_t>(place)];
  const std::string lock = _isPrevButton ? "" : LockOf(target);
  if (!lock.empty()) return _buttonUIModule->Lock(lock);
  _buttonUIModule->SetButtonAction(true, {this, [action, target] { action(target); }});
}
