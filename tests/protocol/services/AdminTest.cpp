/*
 * Looks after a communicator through its admin object, whose facets give access to properties, log
 * lines and shutdown. Administered sets up such a communicator, and the tests call its facets
 * either directly or from a second communicator over TCP. For log lines the direction also turns
 * round: the administered side calls a logger object that the tool offers. Both logs and events
 * are kept outside the communicators, so that a test can read what happened.
 */
#include "protocol/ObjectAdapter.h"
#include "protocol/Services.h"
#include "protocol/services/ProtocolServices.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Invocation.h"
#include "rpc/invocation/LocalObjects.h"
#include "tests/rpc/invocation/Client.h"
#include "tests/rpc/transport/TcpAcceptor.h"

using namespace RpcInternal;
using namespace Test;
using namespace Rpc::PropertiesAdmin;
using Rpc::LogMessageType;
using Rpc::LoggerAdmin::attachRemoteLogger;
using Rpc::LoggerAdmin::detachRemoteLogger;
using Rpc::LoggerAdmin::getLog;

namespace {

// A communicator that can be looked after, from within and from outside.
struct Administered {
  // The entries in more are set last and so win over the defaults. The properties have to be
  // complete before the communicator is created, which is why it is an optional filled in here.
  explicit Administered(PropertyList more = {}) {
    Rpc::Properties properties(log);
    properties.setProperty("StringXor", "0");
    // A single blank is enough for an admin object to exist, without an address to listen on. A
    // test that needs one adds an endpoint itself.
    properties.setProperty("Rpc.Admin.Endpoints", " ");
    properties.setProperty("Rpc.Admin.InstanceName", "game");
    for (const auto& [key, value] : more) properties.setProperty(key, std::string(value));
    communicator.emplace(Rpc::InitializationData{
        .properties = properties, .logger = log, .classes = ProtocolClasses(), .services = ProtocolServices});
    admin = communicator->getAdmin();
  }

  std::shared_ptr<Log> log = std::make_shared<Log>();
  std::optional<Rpc::Communicator> communicator;
  Rpc::ObjectPrx admin;
};

// Turns incoming calls into events: init tells how many lines it was given, log passes on the
// text. Both handlers hold a reference, so the events must outlive this object.
struct RemoteLogger : ObjectImpl {
  explicit RemoteLogger(Events& events) : ObjectImpl(Rpc::RemoteLogger::log::info.interfaceId) {
    On<Rpc::RemoteLogger::init>(
        [&events](const auto& in, const Rpc::Current&) { events.Add(fmt::format("{} lines", in.logMessages.size())); });
    On<Rpc::RemoteLogger::log>([&events](const auto& in, const Rpc::Current&) { events.Add(in.message.message); });
  }
};

std::string Texts(const List<Rpc::LogMessage>& messages) {
  std::vector<std::string> texts;
  for (const Rpc::LogMessage& message : messages) texts.push_back(message.message);
  return fmt::format("{}", fmt::join(texts, " "));
}

}  // namespace

// Without properties there is no admin object. When the facets are filtered, only the named one
// answers, and the instance has no observer either.
TEST(Admin, IsntThereUnlessAPropertyWantsIt) {
  Client client;
  EXPECT_FALSE(client.communicator.getAdmin());
  Administered filtered({{"Rpc.Admin.Facets", "Properties"}});
  EXPECT_NO_THROW(Call<getProperty>(filtered.admin.rpc_facet("Properties"), {"a"}));
  EXPECT_THROW(Call<getLog>(filtered.admin.rpc_facet("Logger"), {}), Rpc::FacetNotExistException);
  EXPECT_FALSE(filtered.communicator->getInstance().context.observer);
}

TEST(Admin, PropertiesAreReadAndChangedFromOutside) {
  Administered game({{"RpcSSL.Password", "secret"}, {"a", "1"}, {"b", "2"}, {"Rpc.Trace.Admin.Properties", "2"}});
  Instance& instance = game.communicator->getInstance();
  int port = 0;
  // Port 0 lets the system choose a free one. It comes back through the variable, and both the
  // endpoint and the proxy below need it.
  auto acceptor = MakeTcpAcceptor(*instance.connections.Shared(), port);
  const auto adapter = std::dynamic_pointer_cast<ObjectAdapter>(instance.AllLocal().at(0));
  adapter->AddEndpoint({.host = "127.0.0.1", .port = port}, std::move(acceptor));
  adapter->activate();

  // A communicator of its own makes the calls pass through the connection instead of staying
  // within the process.
  Client tool;
  const auto properties =
      tool.communicator.stringToProxy(fmt::format("game/admin -f Properties:tcp -h 127.0.0.1 -p {}", port));
  EXPECT_EQ(Call<getProperty>(properties, {"a"}).ret, "1");
  EXPECT_EQ(Call<getProperty>(properties, {"RpcSSL.Password"}).ret, "*****");
  // The reply has the password masked, and it is sent back that way with three entries added. The
  // real password must survive this, which is checked below.
  auto all = Call<getPropertiesForPrefix>(properties, {"RpcSSL."}).ret;
  all.Items()["a"] = "7";
  all.Items()["b"] = "";
  all.Items()["c"] = "3";
  Call<setProperties>(properties, {all});
  const Rpc::Properties& changed = game.communicator->getProperties();
  // Setting a to 7 and c to 3 while the empty value removes b gives "7", "" and "3" joined, hence
  // 73.
  EXPECT_EQ(changed.getProperty("a") + changed.getProperty("b") + changed.getProperty("c"), "73");
  EXPECT_EQ(changed.getProperty("RpcSSL.Password"), "secret");
  // The summary sorts the changes into new, changed and removed. The password isn't among them,
  // although it was part of the call.
  EXPECT_EQ(game.log->Take(),
            std::vector<std::string>{"Admin.Properties: Summary of property changes\nNew properties:\n  c = 3\nChanged "
                                     "properties:\n  a = 7 (old value = 1)\nRemoved properties:\n  b"});

  Call<Rpc::Process::shutdown>(properties.rpc_facet("Process"), {});
  // Any exception will do, since the test doesn't fix how a call fails once the other side has
  // shut down.
  EXPECT_ANY_THROW(Call<getProperty>(properties, {"a"}));
}

// Traces are limited separately from the other lines. Of t1, t2 and t3 only the last two stay,
// while w and e are just two and both remain, in the order in which they were written.
TEST(Admin, KeepsTheLastLinesOfEachKind) {
  Administered game({{"Rpc.Admin.Logger.KeepLogs", "2"}, {"Rpc.Admin.Logger.KeepTraces", "2"}});
  // Lines must go through the communicator's logger in order to be kept; it hands them on to
  // game.log.
  const auto& log = game.communicator->getLogger();
  log->warning("w");
  // The text serves as category and message at once, so a trace can be picked by its own name.
  for (const char* text : {"t1", "t2", "t3"}) log->trace(text, text);
  log->error("e");
  const auto logger = game.admin.rpc_facet("Logger");
  const auto last = [&](std::vector<LogMessageType> types, std::vector<std::string> categories, int most) {
    return Texts(Call<getLog>(logger, {types, categories, most}).ret);
  };
  // Empty lists don't restrict anything, and -1 sets no limit, whereas 0 gives no lines at all. A
  // limit counts from the end, so 2 leaves t3 and e.
  EXPECT_EQ(last({}, {}, -1), "w t2 t3 e");
  EXPECT_EQ(last({}, {}, 2), "t3 e");
  // Categories apply to traces only, so the warning and the error pass as well.
  EXPECT_EQ(last({}, {"t2"}, -1), "w t2 e");
  EXPECT_EQ(last({LogMessageType::ErrorMessage}, {}, -1), "e");
  EXPECT_EQ(last({}, {}, 0), "");
  EXPECT_EQ(game.log->Take().size(), 5u);  // and they are still written
}

TEST(Admin, HandsNewLinesToThoseWhoAskForThem) {
  // Declared first, so that it is destroyed after the tool whose logger writes to it.
  Events events;
  Client tool;
  Instance& instance = tool.communicator.getInstance();
  const auto adapter = ObjectAdapter::create(instance, "Tool");
  adapter->addFacet(std::make_shared<RemoteLogger>(events), {"log", ""}, "");
  int port = 0;
  auto acceptor = MakeTcpAcceptor(*instance.connections.Shared(), port);
  adapter->AddEndpoint({.host = "127.0.0.1", .port = port}, std::move(acceptor));
  adapter->activate();

  Administered game;
  const auto& log = game.communicator->getLogger();
  log->warning("before");
  const auto logger = game.admin.rpc_facet("Logger");
  const auto remote = game.communicator->stringToProxy(fmt::format("log:tcp -h 127.0.0.1 -p {}", port));
  const attachRemoteLogger::In attach{remote, {LogMessageType::WarningMessage}, {}, -1};
  Call<attachRemoteLogger>(logger, attach);
  // The line written before the attachment is handed over at once through init, as the -1 sets no
  // limit.
  EXPECT_EQ(events.Next(), "1 lines");
  EXPECT_THROW(Call<attachRemoteLogger>(logger, attach), Rpc::RemoteLoggerAlreadyAttachedException);
  // This error must not arrive, as only warnings were asked for. That the next event is already
  // "after" proves it without waiting for silence.
  log->error("not wanted");
  log->warning("after");
  EXPECT_EQ(events.Next(), "after");
  EXPECT_TRUE(Call<detachRemoteLogger>(logger, {remote}).ret);
  // Detaching twice is no failure: the second call only tells that nothing was attached.
  EXPECT_FALSE(Call<detachRemoteLogger>(logger, {remote}).ret);
  const auto elsewhere = game.communicator->stringToProxy("log:tcp -h 10.0.0.1 -p 1");
  EXPECT_THROW(Call<attachRemoteLogger>(logger, {elsewhere, {}, {}, 0}), Rpc::UnknownLocalException);
}
