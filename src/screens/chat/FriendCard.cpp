/*
 * Fills a small card with the sender of one chat line and ties its buttons to what can be done
 * with that player. Set does the work anew for each line: it writes the texts, binds the buttons,
 * and only at the end shows the card, which Close merely hides.
 */
#include "screens/chat/FriendCard.h"

#include "screens/chat/ChatWidget.h"
#include "screens/friends/Friendship.h"
#include "ui/PlayerProfile.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

ComponentParts FriendCard::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FriendCard, _classiconResources, _classiconImage, _usernameText, _levelText, _userInfo_ButtonUIModule,
              _friend_Apply_ButtonUIModule, _whisper_ButtonUIModule, _close_ButtonUIModule);
  return {fields, {}};
}

void FriendCard::Close() { SetActive(this, false); }

void FriendCard::Set(const ChatLine& line) {
  UIExtension::SetClassIcon(_classiconImage, _classiconResources, static_cast<int>(line->class_type));
  UIExtension::SetPlayerText(_usernameText, line->player_name);
  SetText(_levelText, UIManager::ChangeLevelToString(line->player_Level));
  const auto bind = [this](const Ref<ButtonUIModule>& button, auto action) {
    if (button) button->SetButtonAction(true, {this, std::move(action)});
  };
  bind(_close_ButtonUIModule, [this] { Close(); });
  const Ref<ChatWidget> chat = Host()->GetAbove<ChatWidget>();
  bind(_userInfo_ButtonUIModule, [this, chat, uid = line->player_uid] {
    // The card and the chat are put away from the callback handed to the profile, not by the touch
    // itself; without a chat above, only the card closes.
    PlayerProfile::Open(uid, {this, [this, chat] {
                                Close();
                                if (chat) chat->OnChattingFrame(false);
                              }});
  });
  bind(_whisper_ButtonUIModule,
       [line] { ChatWidget::Whisper(line->player_uid, line->player_name, line->player_Level, line->class_type); });
  // Where one whispers with him already.
  if (_whisper_ButtonUIModule && line->eChannelType == ChannelSlice::eChannelType::Whisper) {
    // Takes back the binding made just above, so it has to come after it.
    _whisper_ButtonUIModule->SetButtonAction(false, {});
  }
  Friendship::BindRequest(_friend_Apply_ButtonUIModule, line->player_uid, line->player_name);
  SetActive(this, true);
}
