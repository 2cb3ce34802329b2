#include "platform/FaultSeeker.h"

#include "base/Encoding.h"
#include "base/Numbers.h"

namespace KqHubSdk::Stage3d {

void Seeker4CS::HandleLog(const LogEntry& entry) {
  if (entry.kind != LogKind::Error && entry.kind != LogKind::Exception) return;
  // The same text is the same fault to the reporter.
  const std::string identity = fmt::format("{:02X}", fmt::join(Md5(ToBytes(Numbers::Trim(entry.text))), ""));
  FaultSeeker::postScriptDump(identity, entry.text + "\n" + entry.stack);
}

}  // namespace KqHubSdk::Stage3d
