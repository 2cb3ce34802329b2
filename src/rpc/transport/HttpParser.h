#pragma once
#include "base/Bytes.h"

#include <map>
#include <optional>
#include <string>

namespace RpcInternal {

// The head of an HTTP/1.x message: a request, or a server's answer. All failures are Rpc::ProtocolException.
class HttpParser {
 public:
  // Where the head at the begin of these bytes ends; none while it isn't complete.
  static std::optional<std::size_t> isCompleteMessage(ByteSpan bytes);

  explicit HttpParser(std::string_view head);

  std::string_view version() const { return version_; }  // "1.1"
  const std::string& method() const { return method_; }  // of a request, else empty
  const std::string& uri() const { return uri_; }
  int status() const { return status_; }  // of an answer, else 0
  const std::string& reason() const { return reason_; }
  // Names are found in any case. One that came several times has its values joined with ", ".
  std::optional<std::string> getHeader(std::string_view name, bool toLower) const;
  std::map<std::string, std::string> getHeaders() const { return {headers_.begin(), headers_.end()}; }

 private:
  void ReadVersion(std::string_view& line);
  void ReadRequestLine(std::string_view line);
  void ReadStatusLine(std::string_view line);
  void ReadHeader(std::string_view line);

  std::string version_, method_, uri_;
  int status_ = 0;
  std::string reason_;
  std::map<std::string, std::string, std::less<>> headers_;  // by names in lower case
  std::string* last_ = nullptr;                              // the value that a continuation line goes on with
};

}  // namespace RpcInternal
