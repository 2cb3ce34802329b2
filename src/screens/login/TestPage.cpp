/*
 * On a click, requests the login reward of one fixed event, with an empty success callback and
 * failures shown; WaitForRequest just awaits the given download.
 */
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
  Requests<ShopRequests>().RequestEventSystemDaysLoginReward(kEvent, {}, ShowFailure());
}

Task TestPage::WaitForRequest(std::shared_ptr<HttpRequest> download) { co_await download; }
