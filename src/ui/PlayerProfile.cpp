/*
 * Ties the request for a profile to the page that was current when it was sent: the answer opens
 * the window only while that page still stands.
 */
#include "ui/PlayerProfile.h"

#include "core/Global.h"
#include "network/requests/CharacterRequests.h"
#include "protocol/Profiles.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"

void PlayerProfile::Open(std::int64_t uid, Callback<> opened) {
  constexpr std::string_view kWindow = "Widgets/UserInfoWidget";
  UIManager& ui = *Global::UIManager();
  if (!IsScreenBuilt(kWindow)) return ui.ShowToast(NotOpenYet());
  const auto show = [=, page = Global::PageManager()->CurrentPage()](
                        std::int64_t, const CharacterRequests::Profile& profile, bool isDone) {
    PageManager& pages = *Global::PageManager();
    // An answer that comes after a page change, or during one, is dropped, and `opened` isn't
    // called.
    const bool hasLeft = pages.CurrentPage() != page || pages.IsChangingPage();
    if (!isDone || !profile || hasLeft) return;
    pages.AddWidget(std::string(kWindow), profile, {&pages, [opened](const Ref<Widget>&) { opened(); }});
  };
  Requests<CharacterRequests>().RequestCharacterInfo(uid, {&ui, show}, ShowFailure());
}
