#pragma once
#include "base/List.h"
#include "core/ManagerBase.h"

class ContentsManagerSetting : public ManagerSetting {};

// Knows which contents are open to the player.
class ContentsManager : public GlobalManager<ContentsManagerSetting> {
 public:
  List<int> Event_id_list;  // the events whose rewards the player can take today, as told at the sign-in

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
};
