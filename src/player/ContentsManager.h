#pragma once
#include "base/List.h"
#include "core/ManagerBase.h"

#include <string>

class ContentsManagerSetting : public ManagerSetting {};

// Knows which contents are open to the player.
class ContentsManager : public GlobalManager<ContentsManagerSetting> {
 public:
  List<int> Event_id_list;  // the events whose rewards the player can take today, as told at the sign-in

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;

  // Whether the player may use a content, by its row of the contents table: pages, buttons and links ask this alone.
  // Developers may use all of them.
  static bool IsOpen(int index);
  static std::string LockText(int index);  // what opens it
};
