/*
 * Checks an adapter that serves objects to callers in the same process, over datagrams and over
 * TCP. Locator and Logger are small servants that record what reaches them, and Send reports
 * failures alone, so the shared Events show in which order messages and errors came. Each test
 * creates an adapter, adds a facet and then calls it through a proxy; where calls come from
 * outside, the adapter is activated first. The last test hands over an acceptor of its own,
 * because TCP endpoints from the configuration are refused.
 */
#include "protocol/ObjectAdapter.h"

#include "protocol/Services.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "tests/rpc/invocation/Client.h"
#include "tests/rpc/transport/TcpAcceptor.h"

using namespace RpcInternal;
using namespace Test;
using Rpc::Locator::findAdapterById;
using Rpc::Locator::findObjectById;
using LogLine = Rpc::RemoteLogger::log;

namespace {

// A locator that knows nobody, and a logger that tells.
struct Locator : ObjectImpl {
  Locator() : ObjectImpl(findAdapterById::info.interfaceId) {
    On<findAdapterById>([this](const auto& in, const Rpc::Current& current) -> findAdapterById::Out {
      // Lets the test tell whether the call ran on the caller's own thread.
      thread = std::this_thread::get_id();
      context = current.ctx;
      if (in.id.empty()) return {};
      // Reaches the caller as UnknownUserException, while AdapterNotFoundException arrives as
      // itself.
      if (in.id == "?") throw Rpc::ServerNotFoundException();
      throw Rpc::AdapterNotFoundException();
    });
  }
  std::thread::id thread;
  Rpc::Context context;
};

struct Logger : ObjectImpl {
  explicit Logger(Events& events) : ObjectImpl(LogLine::info.interfaceId) {
    // Holds a reference, so the events must outlive the logger and the adapter that keeps it.
    On<LogLine>([&events](const LogLine::In& in, const Rpc::Current&) { events.Add(in.message.message); });
  }
};

void Send(const Rpc::ObjectPrx& proxy, std::string text, Events& events) {
  LogLine::In in;
  in.message.message = std::move(text);
  BeginCall<LogLine>(proxy, in, [&events](const CallResult& result) {
    // Success adds nothing; the message itself shows up through the logger.
    if (result.failure()) events.Add(NameOf(result.failure()));
  });
}

}  // namespace

TEST(ObjectAdapterTest, CallsWithinTheProcess) {
  Client client;
  // This adapter has no endpoints. Its proxies work as long as the object is registered in the
  // process, which is why the call after removeFacet ends in NoEndpointException.
  const auto adapter = ObjectAdapter::create(client.communicator.getInstance(), "Own");
  const auto locator = std::make_shared<Locator>();
  const Rpc::ObjectPrx proxy = adapter->addFacet(locator, {"locator", ""}, "").rpc_context({{"a", "b"}});

  EXPECT_FALSE(Call<findAdapterById>(proxy, {}).ret);
  EXPECT_EQ(locator->thread, std::this_thread::get_id());  // who waits does the work
  EXPECT_EQ(locator->context, (Rpc::Context{{"a", "b"}}));
  EXPECT_FALSE(Call<findAdapterById>(proxy.rpc_invocationTimeout(10'000), {}).ret);
  EXPECT_NE(locator->thread, std::this_thread::get_id());  // so that it can run out of time

  EXPECT_THROW(Call<findAdapterById>(proxy, {"x"}), Rpc::AdapterNotFoundException);
  EXPECT_THROW(Call<findAdapterById>(proxy, {"?"}), Rpc::UnknownUserException);
  EXPECT_THROW(Call<findObjectById>(proxy, {}), Rpc::OperationNotExistException);  // it has no handler
  EXPECT_THROW(Call<findAdapterById>(proxy.rpc_facet("f"), {}), Rpc::FacetNotExistException);
  // A oneway call brings no answer back, so an operation that returns something is refused.
  EXPECT_THROW(Call<findAdapterById>(client.communicator.stringToProxy("locator -o"), {}), Rpc::TwowayOnlyException);
  EXPECT_THROW(adapter->addFacet(locator, {"locator", ""}, ""), Rpc::AlreadyRegisteredException);

  Events events;
  BeginPing(proxy, [&](CallResult result) { events.Add(result.failure() ? NameOf(result.failure()) : "pong"); });
  EXPECT_EQ(events.Next(), "pong");

  EXPECT_EQ(adapter->removeFacet({"locator", ""}, ""), locator);
  EXPECT_THROW(Call<findAdapterById>(proxy, {}), Rpc::NoEndpointException);
  EXPECT_THROW(adapter->removeFacet({"locator", ""}, ""), Rpc::NotRegisteredException);
}

TEST(ObjectAdapterTest, RequestsInABatch) {
  // Declared before the client and so destroyed after it, as callbacks may still refer to it.
  Events events;
  Client client({{"Rpc.BatchAutoFlushSize", "1"}});
  const auto adapter = ObjectAdapter::create(client.communicator.getInstance(), "Own");
  adapter->addFacet(std::make_shared<Logger>(events), {"log", ""}, "");
  // The option -O makes a batch of oneway requests, which wait until they are flushed or grow too
  // large.
  const auto proxy = client.communicator.stringToProxy("log -O");
  Send(proxy, "1", events);
  Send(proxy, "2", events);
  BeginFlushBatchRequests(proxy, [&](const CallResult&) { events.Add("sent"); });
  for (const char* event : {"1", "2", "sent"}) EXPECT_EQ(events.Next(), event);
  // An empty batch still calls back, so a caller that waits for the flush doesn't hang.
  BeginFlushBatchRequests(proxy, [&](const CallResult&) { events.Add("nothing to send"); });
  EXPECT_EQ(events.Next(), "nothing to send");

  // Three of these fit into a kilobyte.
  for (int i = 0; i < 4; ++i) Send(proxy, std::string(270, static_cast<char>('a' + i)), events);
  for (const char* event : {"aaa", "bbb", "ccc"}) EXPECT_EQ(events.Next().substr(0, 3), event);
  BeginFlushBatchRequests(proxy, [&](const CallResult&) { events.Add("sent"); });
  EXPECT_EQ(events.Next().substr(0, 3), "ddd");
}

TEST(ObjectAdapterTest, DatagramsArriveAndConnectionsAreRefused) {
  Events events;
  Client server({{"Logs.Endpoints", "udp -h 127.0.0.1"}}), client({{"Rpc.UDP.SndSize", "5000"}});
  const auto adapter = ObjectAdapter::create(server.communicator.getInstance(), "Logs");
  const auto proxy = adapter->addFacet(std::make_shared<Logger>(events), {"log", ""}, "");
  adapter->activate();
  // The configuration names no port, so the one in use is read from the proxy.
  const int port = proxy.rpc_getEndpoints().at(0).port;
  for (const char* mode : {"-d", "-D"}) {
    const auto remote = client.communicator.stringToProxy(fmt::format("log {}:udp -h 127.0.0.1 -p {}", mode, port));
    Send(remote, mode, events);
    // Needed for -D, whose request would otherwise stay in the batch.
    BeginFlushBatchRequests(remote, [](const CallResult&) {});
    EXPECT_EQ(events.Next(), mode);
    if (mode[1] == 'D') continue;
    // More than the 5000 bytes set as SndSize, so the failure comes from the sending side and the
    // logger hears nothing.
    Send(remote, std::string(12'000, 'x'), events);
    EXPECT_EQ(events.Next(), "Rpc::DatagramLimitException");
  }
  Client refused({{"Own.Endpoints", "tcp -h *"}});
  EXPECT_EQ(Raised([&] { ObjectAdapter::create(refused.communicator.getInstance(), "Own"); }),
            "Rpc::FeatureNotSupportedException unsupportedFeature = \"server endpoint not supported for `tcp -p 0 -t "
            "60000'\"");
}

TEST(ObjectAdapterTest, ConnectionsOfOthers) {
  Client server, client;
  Instance& instance = server.communicator.getInstance();
  const auto adapter = ObjectAdapter::create(instance, "Own");
  const auto locator = std::make_shared<Locator>();
  adapter->addFacet(locator, {"locator", ""}, "");
  int port = 0;
  // The port is 0 going in, and the endpoint and the proxy text use it afterwards, so the acceptor
  // has to be made before both.
  auto acceptor = MakeTcpAcceptor(*instance.connections.Shared(), port);
  adapter->AddEndpoint({.host = "127.0.0.1", .port = port}, std::move(acceptor));
  adapter->activate();
  const auto proxy = client.communicator.stringToProxy(fmt::format("locator:tcp -h 127.0.0.1 -p {}", port));
  EXPECT_THROW(Call<findAdapterById>(proxy, {"x"}), Rpc::AdapterNotFoundException);
  // Seen from the client, the connection is one that it opened itself.
  EXPECT_FALSE(proxy.rpc_getCachedConnection()->getInfo()->incoming);
  adapter->deactivate();
  // Only the failure counts here, not its kind.
  EXPECT_ANY_THROW(Call<findAdapterById>(proxy, {}));
}
