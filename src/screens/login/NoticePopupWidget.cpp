/*
 * Shows a downloaded notice and remembers the day on which the player hid it. DownloadNotice hands
 * the text to its action, and the widget is then opened with that text. The toggle stores the
 * current day number, which IsHiddenToday compares with today's, so the hiding ends by itself when
 * the day changes.
 */
#include "screens/login/NoticePopupWidget.h"

#include "base/DateTime.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Http.h"
#include "engine/Storage.h"
#include "network/NetworkManager.h"

static constexpr const char* kNoticeDate = "NoticeDate";

ComponentParts NoticePopupWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(NoticePopupWidget, _text, _toggle, _emptyNotice);
  return {fields, {}};
}

void NoticePopupWidget::InitializeWidget(const Value& text) {
  const std::string notice = text.Is<std::string>() ? text.As<std::string>() : "";
  SetText(_text, notice);
  SetActive(_emptyNotice, notice.empty());
  SetToggle();
  Widget::InitializeWidget(text);
}

void NoticePopupWidget::SetToggle() {
  if (!_toggle) return;
  // The listener is off while the stored state is set, so that showing it can't save it, and
  // reopening doesn't add a second one.
  _toggle->onValueChanged.RemoveAll();
  _toggle->Set(IsHiddenToday());
  _toggle->onValueChanged.Add({this, [](bool ison) { SaveDate(ison); }});
}

bool NoticePopupWidget::IsHiddenToday() { return Preferences().Get<std::string>(kNoticeDate) == GetNowDateString(); }

std::string NoticePopupWidget::GetNowDateString() { return std::to_string(DateTime::Now().DayNumber()); }

// Switching it off again doesn't bring the notice back before tomorrow.
void NoticePopupWidget::SaveDate(bool ison) {
  if (!ison) return;
  Preferences().Set(kNoticeDate, GetNowDateString());
  Preferences().Flush();
}

Task DownloadNotice(Callback<const std::string&> action) {
  const std::string& server = Global::NetworkManager()->GetServerListURL();
  const std::size_t host = server.find("://");
  // With "https" the separator is at 5, so the search for the path starts at 8, behind the
  // slashes. Without a scheme or a path the result is npos, and substr keeps the whole address.
  const std::size_t root = host == server.npos ? server.npos : server.find('/', host + 3);
  const auto request = std::make_shared<HttpRequest>(HttpQuery{.url = server.substr(0, root) + "/notice.txt"});
  co_await request;
  if (!request->Error().empty()) {
    Global::LogManager()->AddLog(LOG_TYPE::NETWORK, "The notice can't be had: " + request->Error());
    co_return;
  }
  action(request->Body());
}
