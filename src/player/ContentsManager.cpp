/*
 * Decides which contents are open, words what opens a locked one, and keeps the invitations sent
 * in this run. IsOpen and LockText work from a row index of the contents table and keep no state.
 * IsInviteAble and AddInviteData share the map of last invitations by player uid, so a sender has
 * to record each one for the wait to apply.
 */
#include "player/ContentsManager.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "player/LockTexts.h"
#include "player/NotificationManager.h"
#include "player/badges/Rules.h"
#include "tables/ContentsManagerTable.h"
#include "tables/HuntTable.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"

void ContentsManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (!Global::NetworkManager()) return;
  Requests<CharacterRequests>().TakeEventIds = {this, [this](const List<int>& ids) {
                                                  // The new list replaces the old one, and does so
                                                  // before the refresh, so that whatever reads it from
                                                  // there on sees the new ids.
                                                  Event_id_list = ids;
                                                  Global::NotificationManager()->Refresh(LogInEventNotify);
                                                  Global::NotificationManager()->OnNotify();
                                                }};
}

bool ContentsManager::IsOpen(int index) {
  const GameManagerSetting& game = *Global::GameManager()->Setting();
  if (game._UnlockContents || game.buildConfig == BuildConfig::DEBUG) return true;
  // An empty contents table locks nothing; otherwise the badge rules decide.
  return TBL::ContentsManagerTable::ContentsManager::Count() == 0 || Badges::CheckContentsManager(index);
}

std::string ContentsManager::LockText(int index) {
  enum OpenCondition { kStage = 1, kLevel = 2, kChapter = 3 };
  constexpr int kInDevelopment = 11000227;
  const auto content = TBL::ContentsManagerTable::ContentsManager::Find(index);
  if (!content) return "";
  // The developers' lock comes before any open condition of the row.
  if (content->DevLock) return System::Linq::MessageExtentions::SystemMessage(kInDevelopment, "");
  const int value = content->OpenCondtionValue;
  const std::string number = std::to_string(value);
  if (content->OpenCondtionType == kStage) {
    const auto stage = TBL::HuntTable::MonsterHunt::Find(value);
    // Without a row the bare number stands in for the title, so a value of 12 still gives a
    // readable text.
    return ClearFirst(stage ? stage->Hunt_Title : number);
  }
  if (content->OpenCondtionType == kChapter) {
    const auto chapter =
        TBL::HuntTable::ChapterInfo::FindIf([value](const auto& row) { return row.ChapterID == value; });
    return ClearFirst(chapter ? chapter->ChapterName : number);
  }
  // A condition type other than these three gives an empty text.
  return content->OpenCondtionType == kLevel ? OpensAtLevel(value) : "";
}

bool ContentsManager::IsInviteAble(std::int64_t uid) const {
  using UIExtension::Table::GlobalWeight::Function;
  const auto wait = Function::GetGlobalWeightTableWithTag("MonsterDen_InviteWatingTime");
  const auto last = invited_.find(uid);
  // Without the wait's row nobody can be invited; with it, a player who wasn't invited before can
  // be.
  if (!wait || last == invited_.end()) return wait != nullptr;
  // The wait is in seconds and its end counts: with a value of 30, an invitation sent 29 seconds
  // ago still blocks, one sent 30 seconds ago doesn't.
  return (Global::NetworkManager()->Now() - last->second).TotalSeconds() >= wait->value;
}

// A later invitation overwrites the time of the earlier one, so the wait starts anew.
void ContentsManager::AddInviteData(std::int64_t uid) { invited_[uid] = Global::NetworkManager()->Now(); }
