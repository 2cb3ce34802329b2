#include "rpc/transport/HttpParser.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"

namespace RpcInternal {

namespace {

[[noreturn]] void Fail(const char* reason) { throw Rpc::ProtocolException(reason); }

std::string ToLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c | 0x20) : c;
  return lower;
}

std::string_view WithoutLeading(std::string_view text, std::string_view unwanted) {
  return text.substr(std::min(text.find_first_not_of(unwanted), text.size()));
}

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\v\f";
  text = WithoutLeading(text, kBlanks);
  return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

std::string_view TakeDigits(std::string_view& text) {
  const std::string_view digits = text.substr(0, text.find_first_not_of("0123456789"));
  text.remove_prefix(digits.size());
  return digits;
}

}  // namespace

std::optional<std::size_t> HttpParser::isCompleteMessage(ByteSpan bytes) {
  bool isLineEmpty = false, hasBegun = false;
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    if (bytes[i] == '\r') continue;
    if (bytes[i] == '\n' && isLineEmpty) return i + 1;
    hasBegun = hasBegun || bytes[i] != '\n';
    isLineEmpty = hasBegun && bytes[i] == '\n';
  }
  return {};
}

HttpParser::HttpParser(std::string_view head) {
  head = WithoutLeading(head, "\r\n");
  const auto takeLine = [&](const char* failure) {
    std::string_view line = head.substr(0, head.find('\n'));
    head.remove_prefix(std::min(line.size() + 1, head.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.find('\r') != line.npos) Fail(failure);
    return line;
  };
  if (head.starts_with('H') && !head.starts_with("HE") && !head.starts_with("HT")) {
    Fail("malformed request or response");
  }
  if (head.starts_with("HT")) {
    ReadStatusLine(takeLine("malformed status line"));
  } else {
    ReadRequestLine(takeLine("malformed request"));
  }
  for (;;) {
    const std::string_view line = takeLine("malformed header");
    if (WithoutLeading(line, " ").empty()) return;
    ReadHeader(line);
  }
}

// Leaves what follows it.
void HttpParser::ReadVersion(std::string_view& line) {
  if (!line.starts_with("HTTP/")) Fail("malformed version");
  line.remove_prefix(5);
  const std::string_view whole = line, major = TakeDigits(line);
  if (major.empty() || !line.starts_with('.')) Fail("malformed version");
  line.remove_prefix(1);
  if (TakeDigits(line).empty()) Fail("malformed version");
  version_ = whole.substr(0, whole.size() - line.size());
}

void HttpParser::ReadRequestLine(std::string_view line) {
  for (std::string* const word : {&method_, &uri_}) {
    *word = line.substr(0, line.find(' '));
    line = WithoutLeading(line.substr(word->size()), " ");
    if (line.empty()) Fail("malformed request");
  }
  ReadVersion(line);
  if (!line.empty()) Fail("malformed version");
}

void HttpParser::ReadStatusLine(std::string_view line) {
  ReadVersion(line);
  if (!line.starts_with(' ')) Fail("malformed version");
  line = WithoutLeading(line, " ");
  const auto status = Numbers::Read<int>(TakeDigits(line));
  if (!status || (!line.empty() && line[0] != ' ')) Fail("malformed response status");
  status_ = *status;
  reason_ = WithoutLeading(line, " ");
}

void HttpParser::ReadHeader(std::string_view line) {
  if (line[0] == ' ') {
    if (!last_) Fail("malformed header");
    last_->append(" ").append(WithoutLeading(line, " "));
    return;
  }
  const std::string_view name = line.substr(0, line.find_first_of(" :"));
  line = WithoutLeading(line.substr(name.size()), " ");
  if (name.empty() || !line.starts_with(':')) Fail("malformed header");
  const std::string_view value = WithoutLeading(line.substr(1), " ");
  last_ = &headers_[ToLower(name)];
  if (!last_->empty() && !value.empty()) *last_ += ", ";
  *last_ += value;
}

std::optional<std::string> HttpParser::getHeader(std::string_view name, bool toLower) const {
  const auto header = headers_.find(ToLower(name));
  if (header == headers_.end()) return {};
  const std::string_view value = Trimmed(header->second);
  return toLower ? ToLower(value) : std::string(value);
}

}  // namespace RpcInternal
