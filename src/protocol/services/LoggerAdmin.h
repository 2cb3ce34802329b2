#pragma once
#include "protocol/ObjectAdapter.h"
#include "rpc/encoding/LogMessage.h"
#include "rpc/invocation/Logger.h"

#include <list>
#include <set>

namespace Rpc {
class Communicator;
}

namespace RpcInternal {

// Keeps the last lines of a log, and hands new ones to whoever has asked for them.
class LoggerAdminI : public ObjectImpl {
 public:
  LoggerAdminI(Instance& instance, std::shared_ptr<Rpc::Logger> localLogger);

  void log(const Rpc::LogMessage& message);
  void destroy();

 private:
  struct Filters {
    Filters(const List<Rpc::LogMessageType>& types, const List<std::string>& categories);
    bool Accept(const Rpc::LogMessage& message) const;

    std::set<Rpc::LogMessageType> messageTypes;  // all where it is empty
    std::set<std::string> traceCategories;       // of traces
  };
  struct RemoteLogger {
    Rpc::ObjectPrx proxy;  // of the communicator that sends
    Filters filters;
  };

  void Attach(const Rpc::ObjectPrx& proxy, const Filters& filters, std::int32_t messageMax);
  bool Detach(const Rpc::ObjectPrx& proxy);
  void Completed(Rpc::Logger& logger, const Rpc::ObjectPrx& proxy, std::string_view operation,
                 const std::exception_ptr& failure);
  std::vector<Rpc::LogMessage> Last(const Filters& filters, std::int32_t messageMax) const;
  std::shared_ptr<Rpc::Communicator> MakeSender() const;
  // What concerns a line on its way goes to the local logger, or it would be a line to send itself.
  void Trace(Rpc::Logger& logger, int level, const std::string& text) const;

  Instance& instance_;
  const std::shared_ptr<Rpc::Logger> localLogger_;
  const std::array<int, 2> most_;  // lines that are kept: traces, and others
  mutable std::mutex mutex_;       // guards what follows
  std::list<Rpc::LogMessage> queue_;
  std::map<std::string, RemoteLogger> remoteLoggers_;  // by identity
  std::shared_ptr<Rpc::Communicator> sender_;
  bool isDestroyed_ = false;
};

// Takes the place of a communicator's logger.
class LoggerAdminLoggerI : public Rpc::Logger {
 public:
  LoggerAdminLoggerI(Instance& instance, std::shared_ptr<Rpc::Logger> localLogger)
      : localLogger_(localLogger), facet_(std::make_shared<LoggerAdminI>(instance, std::move(localLogger))) {}

  void trace(std::string_view category, std::string_view message) override;
  void warning(std::string_view message) override;
  void error(std::string_view message) override;
  std::string getPrefix() const override { return localLogger_->getPrefix(); }

  const std::shared_ptr<LoggerAdminI>& getFacet() const { return facet_; }

 private:
  const std::shared_ptr<Rpc::Logger> localLogger_;
  const std::shared_ptr<LoggerAdminI> facet_;
};

}  // namespace RpcInternal
