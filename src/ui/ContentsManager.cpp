/*
 * Registers at app start for the event ids from the network manager, and keeps the latest list.
 */
#include "ui/ContentsManager.h"

#include "core/Global.h"
#include "network/NetworkManager.h"

void ContentsManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (!Global::NetworkManager()) return;
  Global::NetworkManager()->TakeEventIds = {this, [this](const List<int>& ids) { Event_id_list = ids; }};
}
