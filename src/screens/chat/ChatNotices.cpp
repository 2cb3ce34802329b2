/*
 * Shows single chat lines over the other screens and takes them away after a time. Each widget is
 * opened with a `ChatLine` and removes itself at once if it gets none. Update adds up the time
 * while the widget is active. The two differ when one is opened again: the alarm starts its time
 * anew, while the notice goes on with the time it has left.
 */
#include "screens/chat/ChatNotices.h"

#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "engine/Time.h"
#include "screens/chat/ChatWidget.h"
#include "tables/Messages.h"
#include "ui/Marks.h"

using ChannelSlice::eChannelType;

// ---- The alarm

ComponentParts ChatAlarmWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ChatAlarmWidget, _panelObj, _titleObjs, _msgText, _lifeTime);
  return {fields, {}};
}

void ChatAlarmWidget::InitializeWidget(const Value& line) {
  const auto* const given = line.Get<ChatLine>();
  if (!given || !*given) return OnRemoveSelf();
  ShowOnly(_titleObjs, static_cast<int>((*given)->eChannelType));
  SetText(_msgText, TextOf(**given));
  Widget::InitializeWidget(line);
  SetActive(_panelObj, true);
  LeaveRoomToSteer(_panelObj ? _panelObj->Get<Box>() : nullptr);
  shownFor_ = 0;
}

void ChatAlarmWidget::LeaveRoomToSteer(const Ref<Component>& corner) {
  constexpr float kThumb = 222;
  const Ref<Box> box = corner ? corner->Host()->Get<Box>() : nullptr;
  if (!box) return;
  // The offset is set outright and not added to, so repeated calls don't pile up, and a call on
  // another page puts the box back to 0.
  box->offset.y = Global::Screens().CurrentPageResourcePath() == "IngameBattlePage" ? -kThumb : 0;
}

std::string ChatAlarmWidget::TextOf(const ChatMessage& line) {
  constexpr int kInvites = 11000172;
  const bool hasMarks = line.eChannelType == eChannelType::System;
  // A system line keeps its marks and is returned as it is by the default case below. What players
  // write goes through Plain.
  const std::string name = Plain(line.player_name), text = Shorten(line.message, 25, 24, hasMarks);
  const auto said = [&](std::string_view color) {
    return fmt::format("<color={}>{}</color> {}", color, name, Plain(text));
  };
  switch (line.eChannelType) {
    case eChannelType::Public:
      return said("#FFCB66");
    case eChannelType::Game:
      return said("#62AAFF");
    case eChannelType::Guild:
      return said("#93EC8F");
    case eChannelType::Whisper:
      return said("#F08CFF");
    case eChannelType::Invite:
      return StringUtil::Format(System::Linq::MessageExtentions::SystemMessage(kInvites, "{0}"), name);
    default:
      return text;
  }
}

void ChatAlarmWidget::Update() {
  if (IsActive && ((shownFor_ += Time().delta) > _lifeTime || ChatWidget::IsOpen())) OnRemoveSelf();
}

// ---- The notice

ComponentParts SystemNotifyMessageWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SystemNotifyMessageWidget, _panelObj, NotifyText, _removetime, textCount, termCount);
  return {fields, {}};
}

// Another notice takes the place of the one that is shown, for the rest of its time.
void SystemNotifyMessageWidget::InitializeWidget(const Value& line) {
  const auto* const given = line.Get<ChatLine>();
  if (!given || !*given || (*given)->eChannelType != eChannelType::System) return OnRemoveSelf();
  std::string text;
  for (int i = 0; i < textCount; ++i) {
    // Each copy is followed by its tabs, so the copies stay apart on one long line. The lower
    // bound of 0 matters: a negative count would turn into a huge size in the cast.
    text += (*given)->message + std::string(static_cast<std::size_t>(std::max(0, termCount)), '\t');
  }
  SetText(NotifyText, text);
  Widget::InitializeWidget(line);
}

void SystemNotifyMessageWidget::FinalizeWidget() {
  // Cleared here and not in InitializeWidget, which is why a notice that replaces another after 15
  // of 20 seconds stays for the other 5.
  shownFor_ = 0;
  Widget::FinalizeWidget();
}

void SystemNotifyMessageWidget::Update() {
  // Only the panel is hidden while the chat is open; the time below runs on.
  SetActive(_panelObj, !ChatWidget::IsOpen());
  if (IsActive && (shownFor_ += Time().delta) > _removetime) OnRemoveSelf();
}
