/*
 * Registers the chat's components, each under its type and, where one is named, the base it builds
 * on, so that screens can be put together from them.
 */
#include "screens/ScreenTypes.h"
#include "screens/chat/ChatNotices.h"
#include "screens/chat/ChatWidget.h"
#include "screens/chat/ChattingFrameWidget.h"

void RegisterChatScreens() {
  RegisterComponent<ChattingFrameWidget, Widget>();
  RegisterComponent<ChatMessageElement>();
  RegisterComponent<ChatRow, DynamicListElement>();
  RegisterComponent<ChatListElement, ChatRow>();
  RegisterComponent<NoticeListElement, ChatRow>();
  RegisterComponent<InviteChatListElement, ChatRow>();
  // The grids name DynamicListGrid here and not EntryGrid, the template they derive from directly.
  RegisterComponent<ChatGrid, DynamicListGrid>();
  RegisterComponent<ChatPanel>();
  RegisterComponent<WhisperUserElement, DynamicListElement>();
  RegisterComponent<WhisperUserGrid, DynamicListGrid>();
  RegisterComponent<WhisperChatPanel, ChatPanel>();
  RegisterComponent<FriendCard>();
  RegisterComponent<ChatWidget, Widget>();
  RegisterComponent<ChatAlarmWidget, Widget>();
  RegisterComponent<SystemNotifyMessageWidget, Widget>();
}
