#pragma once
#include "network/requests/MailRequests.h"
#include "ui/Widget.h"
#include "ui/lists/EntryGrid.h"

// A mail of the list: whether it was read, and whether its attachments were taken. A touch opens it.
class MailListElement : public DynamicListElement {
 public:
  Ref<Text> _titleText, _senderText;
  Ref<SceneObject> _receiveObj, _notReceiveObj, _readObj, _unReadObj;
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const MailRequests::Mail& mail);
  void OnClickMailDetail();
  static ComponentParts Parts();

 private:
  MailRequests::Mail mail_;
};

class MailWindowGrid : public EntryGrid<MailListElement, MailRequests::Mail> {};

// The mailbox. It follows the player's state.
class MailWindowWidget : public Widget {
 public:
  Ref<ButtonUIModule> _getAllButton, _removeAllButton;
  Ref<Text> _mailCountText, _blankMailText;
  Ref<MailWindowGrid> _mailWindowGrid;

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames& names) override;
  void OnClickGetAllMail();
  void OnRemoveAllConfirm();
  static ComponentParts Parts();

 private:
  void Init();
};

// The mark on a button that leads to the mails, as long as there are any.
class MailButton : public EventHanlder {
 public:
  Ref<SceneObject> NotifyImage;

  void SetNotify();
  void OnEnabled() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override { SetNotify(); }
  static ComponentParts Parts();
};
