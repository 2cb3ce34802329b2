#pragma once
#include "rpc/invocation/Services.h"

#include <map>
#include <mutex>
#include <set>

namespace RpcInternal {

// What locators have answered, for all proxies that lead to the same one. On the network thread.
struct LocatorTable {
  struct Entry {
    std::int64_t time = 0;            // when it came
    std::vector<Endpoint> endpoints;  // of an adapter
    Rpc::ObjectPrx proxy;             // of an object; it may only lead to an adapter
  };
  using Entries = std::map<std::string, Entry, std::less<>>;

  Entries adapters;  // by id
  Entries objects;   // by identity
};

// Asks one locator where the objects of indirect proxies are. Whoever asks for the same at once shares the question.
class LocatorInfo final : public Route, public std::enable_shared_from_this<LocatorInfo> {
 public:
  LocatorInfo(Rpc::ObjectPrx locator, std::shared_ptr<LocatorTable> table, bool isBackground);

  const Rpc::ObjectPrx& getProxy() const override { return locator_; }
  void getEndpoints(const Rpc::ObjectPrx& proxy, std::function<void(Found)> answer) override;
  void addProxy(const Rpc::ObjectPrx&, std::function<void(std::exception_ptr)> answer) override { answer(nullptr); }
  void clearCache(const Reference& reference) override;

  // Where adapters register; none where the locator has no such place. Waits for it, so not on the network thread.
  Rpc::ObjectPrx getLocatorRegistry();
  void destroy();  // forgets all answers, and keeps no new ones

 private:
  struct Waiting {
    Rpc::ObjectPrx proxy;
    std::function<void(Found)> answer;  // none for who only wants the table refreshed
  };
  struct Request {
    std::vector<Waiting> waiting;
    std::vector<std::string> wellKnown;  // objects that are said to be at this adapter
  };

  void Resolve(const Rpc::ObjectPrx& proxy, const Rpc::ObjectPrx& wellKnown, const std::function<void(Found)>& answer);
  void Ask(const Rpc::ObjectPrx& proxy, const Rpc::ObjectPrx& wellKnown, std::function<void(Found)> answer);
  void Answered(const std::string& key, const Rpc::ObjectPrx& asked, const Rpc::ObjectPrx& proxy,
                const std::exception_ptr& failure);
  void Remember(const Rpc::ObjectPrx& asked, const Rpc::ObjectPrx& proxy, bool isUnknown, const Request& request);
  void Tell(const Waiting& waiting, const Rpc::ObjectPrx& proxy);
  void Trace(std::string_view message, const Reference& reference, const std::vector<Endpoint>& endpoints) const;
  bool IsFresh(const LocatorTable::Entry& entry, std::int32_t timeout) const;

  const Rpc::ObjectPrx locator_;
  const std::shared_ptr<LocatorTable> table_;
  const bool isBackground_;  // old answers are used while new ones are on their way
  bool isDestroyed_ = false;
  std::map<std::string, Request> requests_;  // by what is asked
  std::mutex registryMutex_;
  Rpc::ObjectPrx registry_;
};

}  // namespace RpcInternal
