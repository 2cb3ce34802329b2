#include "protocol/services/LoggerAdmin.h"

#include "base/DateTime.h"
#include "protocol/Services.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "rpc/invocation/Retry.h"
#include "rpc/invocation/TextForms.h"

#include <fmt/format.h>

namespace RpcInternal {

using Rpc::LogMessage;
using Rpc::LogMessageType;
using Rpc::Util::identityToString;

static constexpr std::string_view kCategory = "Admin.Logger";

static std::size_t KindOf(const LogMessage& message) { return message.type == LogMessageType::TraceMessage ? 0 : 1; }

// The log doesn't leave this device.
static void CheckTarget(const Rpc::ObjectPrx& proxy) {
  for (const Endpoint& endpoint : proxy.rpc_getEndpoints()) {
    if (endpoint.host.empty() || endpoint.host == "localhost" || IsLoopback(endpoint.host)) continue;
    throw Rpc::SecurityException(fmt::format("`{}' is on another device", endpoint.ToString()));
  }
}

LoggerAdminI::Filters::Filters(const List<LogMessageType>& types, const List<std::string>& categories)
    : messageTypes(types.begin(), types.end()), traceCategories(categories.begin(), categories.end()) {}

bool LoggerAdminI::Filters::Accept(const LogMessage& message) const {
  if (!messageTypes.empty() && !messageTypes.contains(message.type)) return false;
  return message.type != LogMessageType::TraceMessage || traceCategories.empty() ||
         traceCategories.contains(message.traceCategory);
}

LoggerAdminI::LoggerAdminI(Instance& instance, std::shared_ptr<Rpc::Logger> localLogger)
    : ObjectImpl(Rpc::LoggerAdmin::getLog::info.interfaceId),
      instance_(instance),
      localLogger_(std::move(localLogger)),
      most_{instance.properties.getPropertyAsIntWithDefault("Rpc.Admin.Logger.KeepTraces", 100),
            instance.properties.getPropertyAsIntWithDefault("Rpc.Admin.Logger.KeepLogs", 100)} {
  using Rpc::LoggerAdmin::attachRemoteLogger, Rpc::LoggerAdmin::detachRemoteLogger, Rpc::LoggerAdmin::getLog;
  On<attachRemoteLogger>([this](const attachRemoteLogger::In& in, const Rpc::Current&) {
    if (in.prx) Attach(in.prx.rpc_twoway(), {in.messageTypes, in.traceCategories}, in.messageMax);
  });
  On<detachRemoteLogger>([this](const detachRemoteLogger::In& in, const Rpc::Current&) {
    return detachRemoteLogger::Out{in.prx && Detach(in.prx)};
  });
  On<getLog>([this](const getLog::In& in, const Rpc::Current&) {
    return getLog::Out{localLogger_->getPrefix(), Last({in.messageTypes, in.traceCategories}, in.messageMax)};
  });
}

void LoggerAdminI::log(const LogMessage& message) {
  std::vector<Rpc::ObjectPrx> recipients;
  {
    const std::lock_guard lock(mutex_);
    const std::size_t kind = KindOf(message);
    if (most_[kind] > 0) {
      // Those of one kind only push out each other.
      const auto isSame = [&](const LogMessage& other) { return KindOf(other) == kind; };
      if (std::ranges::count_if(queue_, isSame) >= most_[kind]) queue_.erase(std::ranges::find_if(queue_, isSame));
      queue_.push_back(message);
    }
    for (const auto& [identity, remote] : remoteLoggers_) {
      if (!isDestroyed_ && remote.filters.Accept(message)) recipients.push_back(remote.proxy);
    }
  }
  for (const Rpc::ObjectPrx& proxy : recipients) {
    Trace(*localLogger_, 2, fmt::format("sending log message to `{}'", proxy.ToString()));
    BeginCall<Rpc::RemoteLogger::log>(proxy, {message}, [this, proxy](const CallResult& result) {
      Completed(*localLogger_, proxy, "log", result.failure());
    });
  }
}

void LoggerAdminI::Attach(const Rpc::ObjectPrx& proxy, const Filters& filters, std::int32_t messageMax) {
  CheckTarget(proxy);
  const std::string identity = identityToString(proxy.rpc_getIdentity());
  bool isNew = false;
  {
    const std::lock_guard lock(mutex_);
    if (isDestroyed_) throw Rpc::ObjectNotExistException();
    if (!sender_) sender_ = MakeSender();
    const Rpc::ObjectPrx own =
        sender_->stringToProxy(proxy.ToString()).rpc_invocationTimeout(proxy.rpc_getInvocationTimeout());
    isNew = remoteLoggers_.try_emplace(identity, RemoteLogger{own, filters}).second;
  }
  if (!isNew) {
    Trace(*instance_.logger, 1,
          fmt::format("rejecting `{}' with RemoteLoggerAlreadyAttachedException", proxy.ToString()));
    throw Rpc::RemoteLoggerAlreadyAttachedException();
  }
  Trace(*instance_.logger, 1, fmt::format("attached `{}'", proxy.ToString()));
  BeginCall<Rpc::RemoteLogger::init>(
      proxy, {localLogger_->getPrefix(), Last(filters, messageMax)},
      [this, proxy](const CallResult& result) { Completed(*instance_.logger, proxy, "init", result.failure()); });
}

bool LoggerAdminI::Detach(const Rpc::ObjectPrx& proxy) {
  bool isFound = false;
  {
    const std::lock_guard lock(mutex_);
    isFound = remoteLoggers_.erase(identityToString(proxy.rpc_getIdentity())) > 0;
  }
  Trace(*instance_.logger, 1,
        fmt::format(fmt::runtime(isFound ? "detached `{}'" : "cannot detach `{}': not found"), proxy.ToString()));
  return isFound;
}

// One that fails hears nothing more.
void LoggerAdminI::Completed(Rpc::Logger& logger, const Rpc::ObjectPrx& proxy, std::string_view operation,
                             const std::exception_ptr& failure) {
  if (!failure) {
    return Trace(logger, 2, fmt::format("{} on `{}' completed successfully", operation, proxy.ToString()));
  }
  if (NameOf(failure) == "Rpc::CommunicatorDestroyedException") return;
  {
    const std::lock_guard lock(mutex_);
    if (remoteLoggers_.erase(identityToString(proxy.rpc_getIdentity())) == 0) return;
  }
  Trace(logger, 1, fmt::format("detached `{}' because {} raised:\n{}", proxy.ToString(), operation, TextOf(failure)));
}

// The newest that pass, the oldest of them first; below 0 there may be any number.
std::vector<LogMessage> LoggerAdminI::Last(const Filters& filters, std::int32_t messageMax) const {
  std::vector<LogMessage> messages;
  const std::lock_guard lock(mutex_);
  for (auto at = queue_.rbegin(); at != queue_.rend() && std::ssize(messages) != messageMax; ++at) {
    if (filters.Accept(*at)) messages.push_back(*at);
  }
  std::ranges::reverse(messages);
  return messages;
}

// A communicator of its own, so that what that one logs doesn't come back here.
std::shared_ptr<Rpc::Communicator> LoggerAdminI::MakeSender() const {
  Rpc::Properties properties(localLogger_);
  // What it needs to speak with the same peers, and what "Rpc.Admin.Logger.Properties" may say.
  constexpr std::string_view kShared[] = {"Rpc.Default.Locator", "RpcSSL.", "Peer.", "StringXor"};
  constexpr std::string_view kAllowed[] = {"Rpc.Default.", "Rpc.Override.", "Rpc.ACM.", "Rpc.Trace.",
                                           "Rpc.Warn.",    "RpcSSL.",       "Peer."};
  for (const std::string_view prefix : kShared) {
    for (const auto& [key, value] : instance_.properties.getPropertiesForPrefix(prefix)) {
      properties.setProperty(key, value);
    }
  }
  std::vector<std::string> options;
  for (const std::string& option : instance_.properties.getPropertyAsList("Rpc.Admin.Logger.Properties")) {
    const std::string_view key = std::string_view(option).substr(option.starts_with("--") ? 2 : 0);
    if (std::ranges::any_of(kAllowed, [&](auto prefix) { return key.starts_with(prefix); })) {
      options.push_back(fmt::format("--{}", key));
    } else {
      localLogger_->warning(fmt::format("Rpc.Admin.Logger.Properties can't set `{}'", key));
    }
  }
  properties.parseCommandLineOptions("", options);
  return std::make_shared<Rpc::Communicator>(
      Rpc::InitializationData{.properties = properties, .logger = localLogger_, .classes = {}});
}

void LoggerAdminI::Trace(Rpc::Logger& logger, int level, const std::string& text) const {
  if (instance_.properties.getPropertyAsInt("Rpc.Trace.Admin.Logger") >= level) logger.trace(kCategory, text);
}

void LoggerAdminI::destroy() {
  std::shared_ptr<Rpc::Communicator> sender;
  {
    const std::lock_guard lock(mutex_);
    isDestroyed_ = true;
    remoteLoggers_.clear();
    sender.swap(sender_);
  }
  if (sender) sender->destroy();
}

static LogMessage Message(LogMessageType type, std::string_view category, std::string_view message) {
  constexpr std::int64_t kTicks = 10;  // in a microsecond
  return {type, (DateTime::UtcNow() - DateTime(1970, 1, 1)).Ticks() / kTicks, std::string(category),
          std::string(message)};
}

void LoggerAdminLoggerI::trace(std::string_view category, std::string_view message) {
  localLogger_->trace(category, message);
  facet_->log(Message(LogMessageType::TraceMessage, category, message));
}
void LoggerAdminLoggerI::warning(std::string_view message) {
  localLogger_->warning(message);
  facet_->log(Message(LogMessageType::WarningMessage, "", message));
}
void LoggerAdminLoggerI::error(std::string_view message) {
  localLogger_->error(message);
  facet_->log(Message(LogMessageType::ErrorMessage, "", message));
}

}  // namespace RpcInternal
