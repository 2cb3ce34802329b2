#include "player/ContentsManager.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/NotificationManager.h"
#include "player/badges/Rules.h"

void ContentsManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (!Global::NetworkManager()) return;
  Global::NetworkManager()->TakeEventIds = {this, [this](const List<int>& ids) {
                                              Event_id_list = ids;
                                              Global::NotificationManager()->Refresh(LogInEventNotify);
                                              Global::NotificationManager()->OnNotify();
                                            }};
}
