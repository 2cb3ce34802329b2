#pragma once
#include "base/DateTime.h"
#include "base/List.h"
#include "base/Value.h"
#include "core/ManagerBase.h"
#include "tables/KnownRows.h"

#include <map>
#include <set>
#include <string>

class ContentsManagerSetting : public ManagerSetting {};

// Knows which contents are open to the player, and what screens remember over page changes.
class ContentsManager : public GlobalManager<ContentsManagerSetting> {
 public:
  List<int> Event_id_list;  // the events whose rewards the player can take today, as told at the sign-in

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;

  // Whether the player may use a content, by its row of the contents table: pages, buttons and links ask this alone.
  // Developers may use all of them.
  static bool IsOpen(int index);
  static std::string LockText(int index);  // what opens it

  bool IsShowLoginEventWidget = false;        // it was shown since the character entered
  int _Companion_promotion_equip_index = -1;  // the slot to highlight, once its item was made
  int _Companion_promotion_character_id = 0;  // and whose it is
  Value CampaignData;                         // where the campaign's page was left

  // The same player isn't asked again too soon: for friendship once in a run, for a party after some seconds.
  bool Is_friend_apply_Able(std::int64_t uid) const { return !friendApplied_.contains(uid); }
  void Add_Friend_Apply_Data(std::int64_t uid) { friendApplied_.insert(uid); }
  void Clear_friend_apply_date() { friendApplied_.clear(); }  // when another account signs in
  bool IsInviteAble(std::int64_t uid) const;
  void AddInviteData(std::int64_t uid);
  void ClearInvitedate() { invited_.clear(); }

 private:
  std::set<std::int64_t> friendApplied_;
  std::map<std::int64_t, DateTime> invited_;  // by the server's clock
};
