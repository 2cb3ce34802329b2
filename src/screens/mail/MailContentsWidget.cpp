/*
 * Shows one mail with its rewards and lets the player take them. InitializeWidget keeps the mail
 * and gives the single button one of two meanings: close, or request the items. The answer to the
 * request passes through a check against the mail now open, and only then are the rewards shown
 * and the widget removed.
 */
#include "screens/mail/MailContentsWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Mail.h"
#include "protocol/PlayerState.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/rewards/RewardItemElement.h"
#include "ui/rewards/Rewards.h"

using Database::game::t_mail_box;
using UIExtension::TextExtension;
using MailBox = UIExtension::Table::MailBox::Function;
using Code = GameSlice::eErrorCode;

ComponentParts MailContentsWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(MailContentsWidget, _titleText, _contentsText, _senderText, _confirmText,
                                             _itemAlarmText, _rewardItemUIModule, _confirm_ButtonUIModule);
  return {fields, {}};
}

void SetMailText(const Ref<Text>& label, const Database::game::t_mail_box& mail, std::string text) {
  // Markup is read only in mail whose sender is 0; text from other senders is shown as it was
  // written.
  if (label) label->markup = mail.sender_uid == 0;
  SetText(label, std::move(text));
}

void MailContentsWidget::InitializeWidget(const Value& mail) {
  constexpr int kClose = 140008, kTake = 110163;
  Widget::InitializeWidget(mail);
  const auto* const given = mail.Get<MailRequests::Mail>();
  // Opened without a mail, the widget removes itself, so the code below can rely on mail_.
  if (!given || !*given) return OnRemoveSelf();
  mail_ = *given;
  const RewardItemCollection rewards = MailBox::GetMailBoxItems(*mail_);
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(rewards);
  SetActive(_itemAlarmText, rewards.Count() == 0);
  SetMailText(_titleText, *mail_, MailBox::GetMailTitle(*mail_));
  SetMailText(_contentsText, *mail_, MailBox::GetMailContents(*mail_));
  SetMailText(_senderText, *mail_, MailBox::GetMailSender(*mail_));
  // A mail with two items and item_get false offers to take them; once item_get is true, or with
  // no items at all, the button just closes.
  const bool isDone = mail_->box_items.empty() || mail_->item_get;
  SetText(_confirmText, TextExtension::GetText(isDone ? kClose : kTake));
  if (!_confirm_ButtonUIModule) return;
  _confirm_ButtonUIModule->SetButtonAction(true, isDone ? Callback<>(this, &MailContentsWidget::OnRemoveSelf)
                                                        : Callback<>(this, &MailContentsWidget::RequestMailBoxGet));
}

void MailContentsWidget::RequestMailBoxGet() {
  // Another mail may be open by then. Where only the answer was lost, the mailbox tells what became of it.
  const auto take = [this](std::int64_t uid, bool isDone) {
    const auto mail = FindRow(Global::DataManager()->GameDataTable()->m_t_mail_box_List, &t_mail_box::uid, uid);
    if (uid == mail_->uid && (isDone || (mail && mail->item_get))) ReceivedMailBoxToInventory();
  };
  // The uid is captured at the time of the request, since mail_ may have changed when the failure
  // arrives.
  const auto fail = [take, uid = mail_->uid](Code code, const std::exception_ptr&) {
    // Items already taken count as success, so the player sees the rewards and no error. Other
    // codes leave the mail open for another try.
    if (code == Code::GAME_MAIL_BOX_ITEM_OPEN_ALREADY) return take(uid, true);
    Global::UIManager()->ShowError(code);
  };
  Requests<MailRequests>().RequestMailBoxGetAsync(mail_->uid, {this, take}, {this, fail});
}

void MailContentsWidget::ReceivedMailBoxToInventory() {
  // The rewards are built from mail_ before the widget goes, and are handed over in an object of
  // their own.
  Global::UIManager()->ShowRewards(TextExtension::GetText(kReceived),
                                   std::make_shared<RewardItemCollection>(MailBox::GetMailBoxItems(*mail_)));
  OnRemoveSelf();
}
