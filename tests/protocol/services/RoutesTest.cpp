/*
 * Tests how calls find their object when the proxy alone doesn't lead there: through a locator,
 * which tells the address, or through a router, which takes the calls itself. Servers, locator and
 * router live in the test's process behind loopback ports, and the client reaches them by real
 * connections. Tests change the locator's answers between calls, and its count of questions shows
 * when the client relied on what it had remembered.
 */
#include "protocol/ObjectAdapter.h"
#include "protocol/Services.h"
#include "protocol/services/ProtocolServices.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "tests/rpc/invocation/Client.h"
#include "tests/rpc/transport/TcpAcceptor.h"

using namespace RpcInternal;
using namespace Test;
using Rpc::Locator::findAdapterById;
using Rpc::Locator::findObjectById;
using Rpc::PropertiesAdmin::getProperty;

namespace {

// A server on a port of its own. Its object "shop" answers with its name, and may have moved away.
struct Server {
  explicit Server(std::string name, bool hasShop = true)
      : adapter(ObjectAdapter::create(client.communicator.getInstance(), "Server")) {
    // MakeTcpAcceptor fills this in, so the acceptor has to be made before the endpoint and its
    // text, which both need the port.
    int port = 0;
    auto acceptor = MakeTcpAcceptor(*client.communicator.getInstance().connections.Shared(), port);
    adapter->AddEndpoint({.host = "127.0.0.1", .port = port}, std::move(acceptor));
    adapter->activate();
    endpoint = fmt::format("tcp -h 127.0.0.1 -p {}", port);
    // The adapter is already active, but nobody has been told the port yet, so no call can come
    // too early for the object.
    if (hasShop) adapter->addFacet(std::make_shared<Shop>(std::move(name)), {"shop", ""}, "");
  }

  struct Shop : ObjectImpl {
    explicit Shop(std::string name) : ObjectImpl(getProperty::info.interfaceId) {
      On<getProperty>([name = std::move(name)](const auto&, const Rpc::Current&) { return getProperty::Out{name}; });
    }
  };

  // Stands before the adapter, since the constructor's initializer list takes the communicator
  // from it. It also outlives the adapter for the same reason.
  Client client;
  std::shared_ptr<ObjectAdapter> adapter;
  std::string endpoint;
};

// Says where "shop" and the adapter "A" are, and counts who asks.
struct Locator : ObjectImpl {
  // The handlers keep a reference to this communicator, so it must live as long as they can be
  // called. Located passes the one of the server that hosts the locator.
  explicit Locator(const Rpc::Communicator& own) : ObjectImpl(findObjectById::info.interfaceId) {
    On<findObjectById>([&](const findObjectById::In& in, const Rpc::Current&) -> findObjectById::Out {
      ++questions;
      if (in.id.name != "shop") throw Rpc::ObjectNotFoundException();
      return {own.stringToProxy(place)};
    });
    On<findAdapterById>([&](const findAdapterById::In& in, const Rpc::Current&) -> findAdapterById::Out {
      ++questions;
      if (in.id != "A") throw Rpc::AdapterNotFoundException();
      // The name in this proxy doesn't matter, as the client takes its endpoints: "shop @ A"
      // reaches shop although the answer says dummy.
      return {own.stringToProxy("dummy:" + adapterEndpoint)};
    });
  }
  // Atomic because the handlers need not run on the thread of the test that reads it.
  std::atomic<int> questions = 0;
  std::string place, adapterEndpoint;
};

// A client that finds its objects with that locator.
struct Located {
  explicit Located(PropertyList more = {}) : locator(std::make_shared<Locator>(place.client.communicator)) {
    place.adapter->addFacet(locator, {"locator", ""}, "");
    Rpc::Properties properties;
    properties.setProperty("StringXor", "0");
    properties.setProperty("Rpc.Default.Locator", "locator:" + place.endpoint);
    // Comes after the defaults, so that a test can replace them as well as add to them.
    for (const auto& [key, value] : more) properties.setProperty(key, std::string(value));
    // Made last, when the properties are complete and the locator can already be reached; hence
    // the optional.
    communicator.emplace(Rpc::InitializationData{
        .properties = properties, .logger = log, .classes = ProtocolClasses(), .services = ProtocolServices});
  }
  std::string Ask(std::string_view proxy) {
    std::string text;
    const std::string raised = Raised([&] { text = Call<getProperty>(communicator->stringToProxy(proxy), {}).ret; });
    return raised == "nothing" ? text : raised;
  }

  // Has no shop of its own, so an answer must come from a place that the locator named.
  Server place{"", false};
  std::shared_ptr<Locator> locator;
  std::shared_ptr<Log> log = std::make_shared<Log>();
  std::optional<Rpc::Communicator> communicator;
};

}  // namespace

TEST(LocatorTest, FollowsAnObjectThatMovesWhileItIsCalled) {
  Server first("first"), second("second");
  Located client;
  client.locator->place = "shop:" + first.endpoint;
  EXPECT_EQ(client.Ask("shop"), "first");
  EXPECT_EQ(client.Ask("shop"), "first");
  EXPECT_EQ(client.locator->questions, 1);

  // The client still remembers the first server. Its call fails there, the old place is forgotten,
  // and a second question leads the same call on, without an error for the caller.
  client.locator->place = "shop:" + second.endpoint;
  first.adapter->removeFacet({"shop", ""}, "");
  EXPECT_EQ(client.Ask("shop"), "second");  // the first server says that it isn't there
  EXPECT_EQ(client.locator->questions, 2);

  client.locator->place = "shop @ A";
  client.locator->adapterEndpoint = first.endpoint;
  first.adapter->addFacet(std::make_shared<Server::Shop>("first again"), {"shop", ""}, "");
  second.adapter->deactivate();
  EXPECT_EQ(client.Ask("shop"), "first again");  // nobody answers at the old place
  EXPECT_EQ(client.Ask("shop @ A"), "first again");
  // Two more than before: "shop" now leads to an adapter's name, which takes one question for the
  // object and one for A. The call of "shop @ A" adds none, as A is remembered by then.
  EXPECT_EQ(client.locator->questions, 4);
}

TEST(LocatorTest, WhatItDoesntKnow) {
  Located client({{"Rpc.Trace.Locator", "1"}, {"Rpc.RetryIntervals", "-1"}});
  EXPECT_EQ(client.Ask("bank"), "Rpc::NotRegisteredException kindOfObject = \"object\" id = \"bank\"");
  EXPECT_EQ(client.log->Take(), (std::vector<std::string>{"Locator: searching for object by id\nobject = bank",
                                                          "Locator: object not found\nobject = bank"}));
  // The locator is asked for the adapter here, so the error names B and not the bank.
  EXPECT_EQ(client.Ask("bank @ B"), "Rpc::NotRegisteredException kindOfObject = \"object adapter\" id = \"B\"");
  EXPECT_EQ(client.Ask("shop"), "Rpc::NoEndpointException proxy = \"shop -t -e 1.1\"");  // it answers with nothing
}

TEST(LocatorTest, ManyAskOnce) {
  Server server("shop");
  // With a timeout of zero no answer is kept. That the three calls need one question can then only
  // mean that they share the one still open.
  Located client({{"Rpc.Default.LocatorCacheTimeout", "0"}});
  client.locator->place = "shop:" + server.endpoint;
  Events events;
  const auto shop = client.communicator->stringToProxy("shop");
  // On the network thread, so that no answer comes before the last call.
  client.communicator->getInstance().connections.Post([&] {
    for (int i = 0; i < 3; ++i) {
      BeginCall<getProperty>(shop, {}, [&](CallResult result) { events.Add(EndCall<getProperty>(result).ret); });
    }
  });
  // The count below may be read only after the three answers have arrived.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(events.Next(), "shop");
  EXPECT_EQ(client.locator->questions, 1);
  EXPECT_EQ(client.Ask("shop"), "shop");
  EXPECT_EQ(client.locator->questions, 2);  // nothing is remembered
}

namespace {

// Forwards to no one: its own server has the objects.
struct Router : ObjectImpl {
  explicit Router(Events& events) : ObjectImpl(Rpc::Router::addProxies::info.interfaceId) {
    using Rpc::Router::addProxies, Rpc::Router::getClientProxy;
    // This answer is left at its defaults, and the client then sends its calls to the router's own
    // endpoint, as the test below shows.
    On<getClientProxy>([](const auto&, const Rpc::Current&) { return getClientProxy::Out{}; });
    // Keeps a reference to the events, which are therefore declared before the server that holds
    // the router.
    On<addProxies>([&events](const addProxies::In& in, const Rpc::Current&) {
      events.Add("knows " + in.proxies[0].rpc_getIdentity().name);
      return addProxies::Out{};
    });
  }
};

}  // namespace

TEST(RouterTest, HearsOfEachObjectOnce) {
  Events events;
  Server server("by way of the router");
  server.adapter->addFacet(std::make_shared<Router>(events), {"router", ""}, "");
  Rpc::Properties properties;
  properties.setProperty("StringXor", "0");
  properties.setProperty("Rpc.Default.Router", "router:" + server.endpoint);
  Rpc::Communicator client(
      {.properties = properties, .logger = {}, .classes = ProtocolClasses(), .services = ProtocolServices});
  const auto shop = client.stringToProxy("shop:tcp -h 10.255.255.1 -p 1 -t 100");  // where the client can't go
  EXPECT_EQ(Call<getProperty>(shop, {}).ret, "by way of the router");
  // Nothing new may reach the router here. If it did, a second "knows shop" would come out below
  // where "knows bank" is expected.
  EXPECT_EQ(Call<getProperty>(shop, {}).ret, "by way of the router");
  EXPECT_EQ(events.Next(), "knows shop");
  // The server doesn't have this object and says so itself. A client that tried the proxy's own
  // endpoint would fail to connect instead.
  EXPECT_THROW(Call<getProperty>(client.stringToProxy("bank:tcp -h a -p 1"), {}), Rpc::ObjectNotExistException);
  EXPECT_EQ(events.Next(), "knows bank");
}
