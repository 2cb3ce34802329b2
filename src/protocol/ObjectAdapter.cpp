/*
 * Keeps the objects that this process serves, by identity and facet, and the endpoints at which
 * they are reached. Requests come from the connection factories to Serve, which finds the object
 * and has Dispatch decode, call and answer. The lock guards objects, endpoints and the deactivated
 * state, but is not held while an object handles a call. Once deactivated, an adapter can't be
 * activated again or take new objects.
 */
#include "protocol/ObjectAdapter.h"

#include "protocol/Dispatch.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/TextForms.h"
#include "rpc/transport/IncomingConnectionFactory.h"

#include <fmt/format.h>

using RpcInternal::Endpoint;
using RpcInternal::Reference;

std::shared_ptr<const void> ObjectImpl::Call(const Rpc::Current& current, const ::Operation& operation,
                                             const void* in) {
  // Handlers are found by the address of the operation's description, so both sides must use the
  // same one and not a copy.
  const auto handler = handlers_.find(&operation);
  if (handler == handlers_.end()) throw Rpc::OperationNotExistException();
  return handler->second(current, in);
}

static std::pair<std::string, std::string> KeyOf(const Rpc::Identity& identity) {
  return {identity.category, identity.name};
}

std::shared_ptr<ObjectAdapter> ObjectAdapter::create(RpcInternal::Instance& instance, std::string name) {
  const std::shared_ptr<ObjectAdapter> adapter(new ObjectAdapter(instance, std::move(name)));
  // As a proxy would list them.
  const std::string text = instance.properties.getProperty(adapter->name_ + ".Endpoints");
  // Can't move into the constructor: AddEndpoint hands out a weak pointer to the adapter, which is
  // empty until a shared pointer owns it.
  for (const Endpoint& endpoint : Endpoint::ParseAll(text, instance.endpointDefaults)) adapter->AddEndpoint(endpoint);
  instance.Add(adapter);
  return adapter;
}

// The parameter is moved from first, so the later members read name_, which therefore has to be
// declared before them.
ObjectAdapter::ObjectAdapter(RpcInternal::Instance& instance, std::string name)
    : instance_(instance),
      name_(std::move(name)),
      id_(instance.properties.getProperty(name_ + ".AdapterId")),
      acm_(RpcInternal::ReadACM(name_ + ".ACM", instance.settings.serverACM, instance.properties, *instance.logger)) {}

ObjectAdapter::~ObjectAdapter() { deactivate(); }

// One that takes what comes to any address of this device is known by each of them.
static std::vector<Endpoint> Expand(const Endpoint& endpoint, RpcInternal::AddressRules rules) {
  // This form listens on IPv4 only, so IPv6 addresses of the device would lead nowhere.
  if (endpoint.host == "0.0.0.0") rules.support = RpcInternal::AddressRules::IPv4;
  const bool isAny = endpoint.host.empty() || endpoint.host == "0.0.0.0" || endpoint.host == "::";
  std::vector<Endpoint> expanded;
  for (std::string& address : isAny ? RpcInternal::OwnAddresses(rules) : std::vector<std::string>()) {
    expanded.push_back(endpoint);
    expanded.back().host = std::move(address);
  }
  // An endpoint with a host of its own is left as it is, and so is one for which no address was
  // found.
  return expanded.empty() ? std::vector{endpoint} : expanded;
}

void ObjectAdapter::AddEndpoint(Endpoint endpoint, std::shared_ptr<RpcInternal::Acceptor> acceptor) {
  instance_.settings.Override(endpoint);
  auto factory = std::make_unique<RpcInternal::IncomingConnectionFactory>(
      instance_.connections.Shared(), endpoint, name_, acm_,
      [weak = weak_from_this()](RpcInternal::IncomingRequest request) {
        // The adapter owns the factory, so a shared pointer here would keep both alive for good.
        // Requests that arrive once the adapter is gone are dropped.
        if (const auto self = weak.lock()) self->Serve(std::move(request));
      },
      std::move(acceptor));
  const std::vector<Endpoint> published = Expand(factory->endpoint(), instance_.settings.addresses);
  const std::lock_guard lock(mutex_);
  endpoints_.push_back(std::move(factory));
  published_.insert(published_.end(), published.begin(), published.end());
}

void ObjectAdapter::activate() {
  const std::lock_guard lock(mutex_);
  CheckAlive();
  for (const auto& endpoint : endpoints_) endpoint->activate();
}

// Locals are destroyed in reverse order, so the lock is released before the two containers end; an
// object's destructor may then use the adapter. A second call finds both empty, which lets the
// destructor call this again.
void ObjectAdapter::deactivate() {
  std::vector<std::unique_ptr<RpcInternal::IncomingConnectionFactory>> ended;
  decltype(objects_) objects;  // they end outside the lock
  const std::lock_guard lock(mutex_);
  isDeactivated_ = true;
  ended.swap(endpoints_);
  objects.swap(objects_);
}

void ObjectAdapter::updateConnectionObservers() {
  const std::lock_guard lock(mutex_);
  for (const auto& endpoint : endpoints_) endpoint->updateConnectionObservers();
}

void ObjectAdapter::CheckAlive() const {
  if (isDeactivated_) throw Rpc::ObjectAdapterDeactivatedException(name_);
}

Rpc::ObjectPrx ObjectAdapter::addFacet(std::shared_ptr<ObjectImpl> object, const Rpc::Identity& identity,
                                       const std::string& facet) {
  if (identity.name.empty()) throw Rpc::IllegalIdentityException(identity);
  {
    const std::lock_guard lock(mutex_);
    CheckAlive();
    // If the facet is taken, the object already there stays. The entry for a new identity is made
    // on the way.
    if (!objects_[KeyOf(identity)].try_emplace(facet, std::move(object)).second) {
      throw Rpc::AlreadyRegisteredException("servant", Rpc::Util::identityToString(identity));
    }
  }
  // Needs the lock released above, because createProxy takes the same one.
  return createProxy(identity).rpc_facet(facet);
}

std::shared_ptr<ObjectImpl> ObjectAdapter::removeFacet(const Rpc::Identity& identity, const std::string& facet) {
  const std::lock_guard lock(mutex_);
  CheckAlive();
  const auto object = objects_.find(KeyOf(identity));
  if (object != objects_.end()) {
    if (auto removed = object->second.extract(facet)) {
      // An identity without facets must not remain: Find would report a missing facet instead of a
      // missing object, and isLocal would still claim it.
      if (object->second.empty()) objects_.erase(object);
      return std::move(removed.mapped());
    }
  }
  throw Rpc::NotRegisteredException("servant", Rpc::Util::identityToString(identity));
}

Rpc::ObjectPrx ObjectAdapter::createProxy(const Rpc::Identity& identity) const {
  const auto reference = std::make_shared<Reference>(instance_.shared_from_this());
  reference->identity = identity;
  reference->adapterId = id_;
  const std::lock_guard lock(mutex_);
  CheckAlive();
  // With an adapter id the proxy names only that, and callers have to look up the endpoints.
  if (id_.empty()) reference->endpoints = published_;
  return Rpc::ObjectPrx(reference);
}

bool ObjectAdapter::isLocal(const Reference& reference) const {
  const std::lock_guard lock(mutex_);
  if (isDeactivated_) return false;
  // A well-known reference names neither adapter nor endpoints, so only the identity can tell.
  if (reference.IsWellKnown()) return objects_.contains(KeyOf(reference.identity));
  if (reference.IsIndirect()) return reference.adapterId == id_;
  const auto isOwn = [&](const Endpoint& own) {
    return std::ranges::any_of(reference.endpoints, [&](const Endpoint& endpoint) {
      return endpoint.type == own.type && endpoint.host == own.host && endpoint.port == own.port;
    });
  };
  return std::ranges::any_of(published_, isOwn) ||
         std::ranges::any_of(endpoints_, [&](const auto& served) { return isOwn(served->endpoint()); });
}

std::shared_ptr<ObjectImpl> ObjectAdapter::Find(const Rpc::Identity& identity, const std::string& facet) const {
  const std::lock_guard lock(mutex_);
  const auto object = objects_.find(KeyOf(identity));
  if (object == objects_.end()) throw Rpc::ObjectNotExistException();
  const auto found = object->second.find(facet);
  if (found == object->second.end()) throw Rpc::FacetNotExistException();
  // The caller shares ownership, so an object removed during a call lives until that call is done.
  return found->second;
}

// No transport proves who calls, but a connection's other end can't pretend to be this device.
void ObjectAdapter::CheckCaller(const RpcInternal::Connection* connection) const {
  // Requests without a connection pass, and so does everything if the adapter isn't limited to
  // this device.
  if (!connection || !servesOnlyThisDevice_) return;
  const auto info = std::dynamic_pointer_cast<const Rpc::TCPConnectionInfo>(connection->getInfo());
  // The refusal looks like a missing object. A connection that has no TCP details is refused too.
  if (!info || !RpcInternal::IsLoopback(info->remoteAddress)) throw Rpc::ObjectNotExistException();
}

void ObjectAdapter::Serve(RpcInternal::IncomingRequest request) {
  // Set when Dispatch asks for the interface and used when it makes the call, always in this
  // order. It also keeps the object alive in between.
  std::shared_ptr<ObjectImpl> object;
  ServedObjects served;
  served.facetOf = [&](const Rpc::Identity& identity, const std::string& facet) {
    CheckCaller(request.connection.get());
    object = Find(identity, facet);
    return object->interfaceId;
  };
  served.call = [&](const Rpc::Current& current, const ::Operation& operation, const std::shared_ptr<void>& in) {
    return object->Call(current, operation, in.get());
  };
  auto reply = Dispatch(request.stream, request.requestId, served, request.connection);
  // Requests that expect no answer give no reply to send.
  if (reply) request.reply(std::move(*reply));
}
