#pragma once
#include "network/requests/MailRequests.h"
#include "ui/Widget.h"

class RewardItemUIModule;

// A mail, and what came with it. It shows the mail that it was given, and closes once its attachments are taken.
class MailContentsWidget : public Widget {
 public:
  Ref<Text> _titleText, _contentsText, _senderText, _confirmText;
  Ref<Text> _itemAlarmText;  // says that there is nothing in it
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<ButtonUIModule> _confirm_ButtonUIModule;

  void InitializeWidget(const Value& mail) override;
  using Widget::InitializeWidget;
  void RequestMailBoxGet();
  static ComponentParts Parts();

 private:
  void ReceivedMailBoxToInventory();

  MailRequests::Mail mail_;
};

// What a player wrote has no colours of its own; the game's mails may.
void SetMailText(const Ref<Text>& label, const Database::game::t_mail_box& mail, std::string text);

inline constexpr int kReceived = 130131;  // the title of what was taken
