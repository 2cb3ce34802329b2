#pragma once
#include "screens/companions/CompanionManagement.h"
#include "screens/companions/CompanionThumnailList.h"
#include "ui/Page.h"

// The companions: all of them, or one and what can be done for him.
class CompanionManagementPage1 : public Page {
 public:
  Ref<CompanionThumnailList> _companionThumnailList;
  Ref<CompanionManagement> _companionManagement;

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  void OnCompanionThumnailList(int characterid);  // -1 for the first one
  void OnCompanionStatusInfo(int chatacterid);
  static ComponentParts Parts();
};
