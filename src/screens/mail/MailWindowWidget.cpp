/*
 * Draws the mailbox from the player's state and sends the requests that open, take and remove
 * mails. The window hands m_t_mail_box_List to its grid, and each row keeps its own mail for a
 * later touch. The callbacks of the requests only show the opened mail, a popup or a toast; the
 * window is drawn again when OnCSChangeGameDataTable names the mail list. MailButton reads the
 * same list for its mark.
 */
#include "screens/mail/MailWindowWidget.h"

#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "screens/mail/MailContentsWidget.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/rewards/Rewards.h"

using UIExtension::TextExtension;
using MailBox = UIExtension::Table::MailBox::Function;
using Code = GameSlice::eErrorCode;

// ---- A mail

ComponentParts MailListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(MailListElement, _titleText, _senderText, _receiveObj, _notReceiveObj,
                                             _readObj, _unReadObj, _buttonUIModule);
  return {fields, {}};
}

void MailListElement::Set(const MailRequests::Mail& mail) {
  mail_ = mail;
  SetMailText(_titleText, *mail, MailBox::GetMailTitle(*mail));
  SetMailText(_senderText, *mail, MailBox::GetMailSender(*mail));
  // A mail without attachments shows neither the taken nor the untaken mark, whatever item_get
  // says. Of the read and unread marks, exactly one is on.
  const bool hasItems = !mail->box_items.empty();
  SetActive(_receiveObj, hasItems && mail->item_get);
  SetActive(_notReceiveObj, hasItems && !mail->item_get);
  SetActive(_readObj, mail->is_open);
  SetActive(_unReadObj, !mail->is_open);
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &MailListElement::OnClickMailDetail});
}

void MailListElement::OnClickMailDetail() {
  const auto show = [](bool isOpen, const MailRequests::Mail& mail) {
    if (isOpen) Global::PageManager()->AddWidget("Widgets/MailContentsWidget", mail);
  };
  // A mail that is open already needs no request; any other is shown only once the server has
  // answered.
  if (mail_->is_open) return show(true, mail_);
  // That the mail was open already is as good as success, so it is shown all the same. The mail is
  // captured by value, because the row may be given another one before the answer comes.
  const auto fail = [show, mail = mail_](Code code, const std::exception_ptr&) {
    if (code == Code::GAME_MAIL_BOX_ITEM_OPEN_ALREADY) return show(true, mail);
    Global::UIManager()->ShowError(code);
  };
  Requests<MailRequests>().RequestMailBoxOpen(mail_, {this, show}, {this, fail});
}

// ---- All of them

ComponentParts MailWindowWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MailWindowWidget, _getAllButton, _removeAllButton, _mailCountText, _blankMailText, _mailWindowGrid);
  return {fields, {}};
}

void MailWindowWidget::InitializeWidget() {
  // Draws what is known now; what AskForNews brings is drawn later, through
  // OnCSChangeGameDataTable.
  Init();
  Widget::InitializeWidget();
  Global::NetworkManager()->AskForNews();  // others may have sent some meanwhile
}

void MailWindowWidget::OnCSChangeGameDataTable(const ChangedNames& names) {
  if (HasAny(names, {"m_t_mail_box_List"})) Init();
}

void MailWindowWidget::Init() {
  constexpr int kMails = 130224, kNothingThere = 160258, kDeleteAll = 15000020;
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto& mails = player.m_t_mail_box_List;
  // Without m_t_limit the maximum is written as 0. With a maximum of 50, three mails give "3/50"
  // after the label.
  SetText(_mailCountText, StringUtil::Format("{0} : {1}/{2}", TextExtension::GetText(kMails), mails.size(),
                                             player.m_t_limit ? player.m_t_limit->mail_box_max : 0));
  if (_getAllButton) {
    const bool hasItems = MailBox::GetMailBoxItems(mails).Count() > 0;
    hasItems ? _getAllButton->SetButtonAction(true, {this, &MailWindowWidget::OnClickGetAllMail})
             : _getAllButton->Lock(TextExtension::GetText(kNothingThere));
  }
  if (_removeAllButton) {
    // Nothing is removed yet: the request goes out from OnRemoveAllConfirm, once the popup is
    // confirmed.
    const auto ask = [this] {
      Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetMessageText(kDeleteAll),
                                   {this, &MailWindowWidget::OnRemoveAllConfirm});
    };
    mails.empty() ? _removeAllButton->Lock(TextExtension::GetText(kNothingThere))
                  : _removeAllButton->SetButtonAction(true, {this, ask});
  }
  SetActive(_blankMailText, mails.empty());
  if (_mailWindowGrid) _mailWindowGrid->Set(mails);
}

// The rewards are those of the mails that the answer has marked as taken, or has removed.
void MailWindowWidget::OnClickGetAllMail() {
  const auto& list = Global::DataManager()->GameDataTable()->m_t_mail_box_List;
  std::vector<MailRequests::Mail> full;
  // The untaken mails are noted before the request, since afterwards the list no longer tells
  // which they were. Say 1, 2 and 3 are untaken; if the answer marks 1 as taken, removes 2 and
  // leaves 3, then isLeft holds for 3 alone and the rewards of 1 and 2 are shown.
  std::ranges::copy_if(list, std::back_inserter(full), [](const auto& mail) { return !mail->item_get; });
  const auto tell = [full = std::move(full)](bool isDone) {
    if (!isDone) return;
    const auto isLeft = [](const MailRequests::Mail& mail) {
      return std::ranges::any_of(Global::DataManager()->GameDataTable()->m_t_mail_box_List,
                                 [&](const auto& now) { return now->uid == mail->uid && !now->item_get; });
    };
    const auto rewards = std::make_shared<RewardItemCollection>();
    for (const auto& mail : full) {
      if (!isLeft(mail)) rewards->AddCollection(MailBox::GetMailBoxItems(*mail));
    }
    // No popup when nothing was taken, even though the request succeeded.
    if (rewards->Count() > 0) Global::UIManager()->ShowRewards(TextExtension::GetText(kReceived), rewards);
  };
  Requests<MailRequests>().RequestMailBoxGetAllAsync({this, tell}, ShowFailure());
}

void MailWindowWidget::OnRemoveAllConfirm() {
  constexpr int kDeleted = 15000030, kSomeHaveStayed = 440101;
  const auto tell = [](bool isDone) {
    if (!isDone) return;
    // The list is read when the answer arrives, not when the request is sent, so the toast tells
    // what is really left.
    const bool isEmpty = Global::DataManager()->GameDataTable()->m_t_mail_box_List.empty();
    Global::UIManager()->ShowToast(isEmpty ? TextExtension::GetMessageText(kDeleted)
                                           : TextExtension::GetText(kSomeHaveStayed));
  };
  Requests<MailRequests>().RequestMailBoxRemoveAll({this, tell}, ShowFailure());
}

// ---- The way to them

ComponentParts MailButton::Parts() {
  static constexpr Member fields[] = MEMBERS(MailButton, NotifyImage);
  return {fields, {}};
}

void MailButton::OnEnabled() {
  EventHanlder::OnEnabled();
  SetNotify();
}

void MailButton::SetNotify() {
  const auto player = Global::DataManager()->GameDataTable();
  // Without any player state the mark stays hidden.
  SetActive(NotifyImage, player && !player->m_t_mail_box_List.empty());
}
