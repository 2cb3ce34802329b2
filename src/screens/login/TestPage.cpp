#include "screens/login/TestPage.h"

#include "core/Global.h"
#include "network/requests/ShopRequests.h"
#include "ui/UIManager.h"

ComponentParts TestPage::Parts() {
  static constexpr NamedOperation operations[] = {OPERATION(TestPage, OnClick)};
  return {{}, operations};
}

void TestPage::OnClick() {
  constexpr int kEvent = 1107;
  const auto failed = [](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code);
  };
  Requests<ShopRequests>().RequestEventSystemDaysLoginReward(kEvent, {}, {this, failed});
}

Task TestPage::WaitForRequest(std::shared_ptr<HttpRequest> download) { co_await download; }
