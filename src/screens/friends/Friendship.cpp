/*
 * Reads the player's friend list, binds the button that asks for friendship, and fills the row
 * that names another player. Count and Has look into the game data table at each call, so no copy
 * can grow stale. BindRequest builds on them: it locks the button with a reason, or gives it a
 * request whose successful answer locks it.
 */
#include "screens/friends/Friendship.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Math.h"
#include "network/NetworkManager.h"
#include "network/requests/FriendRequests.h"
#include "player/ContentsManager.h"
#include "protocol/PlayerState.h"
#include "protocol/Social.h"
#include "tables/CharacterTable.h"
#include "tables/Lookups.h"
#include "ui/PlayerProfile.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;

static constexpr int kIsFull = 11000132, kIsAsked = 11000135, kIsFriend = 11000136;

std::string MessageAbout(int messageId, const std::string& name) {
  return StringUtil::Format(TextExtension::GetMessageText(messageId), Plain(name));
}

// ---- Friends

int Friendship::Limit() {
  return ToWhole<int>(UIExtension::Table::GlobalWeight::Function::GetValue("Friend_MaxCount", 50));
}

int Friendship::Count() { return static_cast<int>(Global::DataManager()->GameDataTable()->m_t_friend_List.size()); }

bool Friendship::Has(std::int64_t uid) {
  return std::ranges::any_of(Global::DataManager()->GameDataTable()->m_t_friend_List,
                             [uid](const auto& each) { return each->uid == uid; });
}

void Friendship::BindRequest(const Ref<ButtonUIModule>& button, std::int64_t uid, const std::string& name,
                             bool friendFirst) {
  if (!button) return;
  const bool isFriend = Has(uid);
  // With 50 friends at a limit of 50, a button for one of them says that the list is full; with
  // `friendFirst` it goes on to the next line and says that he is a friend.
  if (IsFull() && !(friendFirst && isFriend)) return button->Lock(TextExtension::GetMessageText(kIsFull));
  if (isFriend) return button->Lock(MessageAbout(kIsFriend, name));
  if (!Global::ContentsManager()->Is_friend_apply_Able(uid)) return button->Lock(MessageAbout(kIsAsked, name));
  const auto ask = [button, uid, name] {
    constexpr int kAsked = 11000310;
    // Runs after this call has returned, so it holds its own button, uid and name, and checks the
    // button again. A refusal leaves the button unlocked.
    const auto answer = [button, uid, name](bool isDone) {
      if (!isDone) return;
      if (button) button->Lock(MessageAbout(kIsAsked, name));
      Global::UIManager()->ShowToast(MessageAbout(kAsked, name));
      Global::ContentsManager()->Add_Friend_Apply_Data(uid);
    };
    Requests<FriendRequests>().RequestFriendApply(uid, {Global::UIManager(), answer}, ShowFailure());
  };
  button->SetButtonAction(true, {button, ask});
}

std::string Friendship::LastSeen(DateTime last_api_date) {
  constexpr int kNever = 160070, kDays = 130262, kHours = 130254, kMinutes = 130260;
  if (last_api_date == DateTime()) return TextExtension::GetText(kNever);
  // A date ahead of `Now()` counts as no time at all, which gives 0 minutes.
  const TimeSpan since = std::max(Global::NetworkManager()->Now() - last_api_date, TimeSpan());
  // Only the largest unit is told: 1 day 5 hours gives 1 day, 3 hours 40 minutes gives 3 hours.
  if (since.Days() > 0) return TextExtension::GetText(kDays, since.Days());
  return since.Hours() > 0 ? TextExtension::GetText(kHours, since.Hours())
                           : TextExtension::GetText(kMinutes, since.Minutes());
}

// ---- A row

ComponentParts PlayerElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(PlayerElement, _nameText, _levelText, _last_api_dateText, _iconImage, _userInfo_ButtonUIModule);
  return {fields, {}};
}

// An id without a table row hides the portrait, but the rest is still filled. `_last_api_dateText`
// is left as it is.
void PlayerElement::SetPlayer(std::int64_t uid, const std::string& name, int characterId, int level) {
  const auto character = TBL::CharacterTable::Character::Find(characterId);
  SetActive(_iconImage, character != nullptr);
  if (character) UIExtension::ImageExtension::SetSprite(_iconImage, character->DisplayIconSprite_path);
  UIExtension::SetPlayerText(_nameText, name);
  SetText(_levelText, Numbers::Format(std::int64_t{level}, "n0"));
  if (!_userInfo_ButtonUIModule) return;
  SetActive(_userInfo_ButtonUIModule, uid > 0);
  _userInfo_ButtonUIModule->SetButtonAction(true, {this, [uid] { PlayerProfile::Open(uid); }});
}
