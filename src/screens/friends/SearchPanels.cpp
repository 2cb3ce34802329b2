/*
 * Looks up players by name and lists them, for friendship or for a party raid. SearchFriend checks
 * the name and hands it to RequestFriendSearch, which each panel overrides with its own request.
 * The answer comes back through Show, which has MakeElements provide one row per player and calls
 * the Set that fits the record.
 */
#include "screens/friends/SearchPanels.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Friends.h"
#include "protocol/Matches.h"
#include "screens/friends/FriendsInviteWidget.h"
#include "tables/Messages.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;

// ---- Who was found

ComponentParts SearchFriendElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SearchFriendElement, _combatPowerText, _friend_Apply_ButtonUIModule, _invite_ButtonUIModule);
  return {fields, {}};
}

void SearchFriendElement::Set(const FriendRequests::Player& displayGameFriendInfo) {
  SetPlayer(*displayGameFriendInfo);
  SetActive(_combatPowerText, false);
  // Passes `friendFirst`, so somebody who is a friend already is shown as one even when the list
  // is full.
  Friendship::BindRequest(_friend_Apply_ButtonUIModule, displayGameFriendInfo->uid, displayGameFriendInfo->nick_name,
                          true);
}

void SearchFriendElement::Set(const Raider& displayRaidInfo) {
  SetPlayer(*displayRaidInfo);
  SetText(_combatPowerText, Numbers::Format(std::int64_t{displayRaidInfo->battle_power}, "n0"));
  SetActive(_friend_Apply_ButtonUIModule, false);
  BindInvite(_invite_ButtonUIModule, displayRaidInfo->uid, displayRaidInfo->nick_name);
}

// ---- The search

ComponentParts SearchPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(SearchPanel, _InputField, _confirm_ButtonUIModule, _searchFriendElement);
  return {fields, {}};
}

void SearchPanel::Init() {
  if (_InputField) {
    _InputField->Set("");
    // Init runs each time the panel is enabled. Without this, a third opening would leave three
    // handlers, and one submit would search three times.
    _InputField->onSubmit.RemoveAll();
    _InputField->onSubmit.Add({this, [this](const std::string&) { SearchFriend(); }});
  }
  SetActive(_searchFriendElement, false);
  UIExtension::GenericExtension::DeepClear(searchFriendElements_);
  if (_confirm_ButtonUIModule) _confirm_ButtonUIModule->SetButtonAction(true, {this, &SearchPanel::SearchFriend});
}

void SearchPanel::SearchFriend() {
  constexpr int kNoName = 11000137, kBanned = 10000029;
  const std::string name = _InputField ? _InputField->text : "";
  if (name.empty()) return Global::UIManager()->ShowToast(TextExtension::GetMessageText(kNoName));
  if (!DataManager::IsBannedWordsCheck(name)) return RequestFriendSearch(name);
  Global::UIManager()->OnPopUp(ePopup::OneBtn, System::Linq::MessageExtentions::SystemMessage(kBanned, "Banned Words"));
  // Needs no check of the field: without one the name is empty, and the method has returned above.
  _InputField->Set("");
}

// Goes on after the toast at a count of 0 too, so that `searchFriendElements_` is replaced and
// does not keep the rows of the search before.
const std::vector<Ref<SearchFriendElement>>& SearchPanel::MakeElements(std::size_t count) {
  constexpr int kNobody = 11000155;
  if (count == 0) Global::UIManager()->ShowToast(TextExtension::GetMessageText(kNobody));
  return searchFriendElements_ =
             Global::UIManager()->GetListElementArray(_searchFriendElement, static_cast<int>(count));
}

// Static, so it has no panel to bind to and names the UIManager as the owner of the callback.
RequestFailed SearchPanel::ShowToast() {
  return {Global::UIManager(), [](GameSlice::eErrorCode code, const std::exception_ptr&) {
            Global::UIManager()->ShowToast(System::Linq::EnumExtensions::GetErrorMessage(code));
          }};
}

// A failure lists those whom it brought, which are none.
void SearchFriendPanel::RequestFriendSearch(const std::string& nickname) {
  const auto show = [this](bool, const List<FriendRequests::Player>& players) { Show(players); };
  Requests<FriendRequests>().RequestFriendSearch(nickname, {this, show}, ShowToast());
}

// Unlike the search for friends, a failed one does not call Show: the rows stay as they were, and
// no toast says that nobody was found.
void SearchInvitePanel::RequestFriendSearch(const std::string& nickname) {
  const auto show = [this](bool isDone, const PartyRaidRequests::Players& players) {
    if (isDone) Show(players);
  };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenSearch(nickname, {this, show}, ShowToast());
}
