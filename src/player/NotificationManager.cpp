/*
 * Joins the event hub to the data manager at the start of the app: it subscribes to the choice of
 * a player and offers callbacks for badges and events. Without a data manager none of this is
 * connected.
 */
#include "player/NotificationManager.h"

#include "core/DataManager.h"
#include "core/Global.h"

ComponentParts NotificationManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(NotificationManagerSetting, useDebugLog);
  return {.fields = fields};
}

void NotificationManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  CreateRootObject("NotificationManager");
  if (!Global::DataManager()) return;
  Global::DataManager()->PlayerChosen.Add({this, &NotificationManager::ForgetPlayer});
  if (Global::NetworkManager()) Global::DataManager()->NotifyBadges = {this, &NotificationManager::Notify};
  Global::DataManager()->NotifyToEventHandler = {
      this, [this](std::string_view event, const ChangedNames& names) { NotifyToEventHandler(event, {names}); }};
}

// What was gathered for one player must not carry over to the next; seen items left in the list
// would be reported for the wrong one.
void NotificationManager::ForgetPlayer() {
  ForgetLevel();
  ClearTrackingItemEvent();
  notifiedItemUIDList_.clear();
}
