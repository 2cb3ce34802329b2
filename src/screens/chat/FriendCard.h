#pragma once
#include "multiplayer/ChatMessage.h"
#include "ui/controls/ButtonUIModule.h"

// Somebody who was touched in the chat, and what one can do about him.
class FriendCard : public Component {
 public:
  std::vector<std::string> _classiconResources;
  Ref<Image> _classiconImage;
  Ref<Text> _usernameText, _levelText;
  Ref<ButtonUIModule> _userInfo_ButtonUIModule, _friend_Apply_ButtonUIModule, _whisper_ButtonUIModule,
      _close_ButtonUIModule;

  void Set(const ChatLine& line);
  static ComponentParts Parts();

 private:
  void Close();
};
