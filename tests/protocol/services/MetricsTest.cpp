/*
 * Checks how things are sorted into groups and counted, first on a single map and then in a whole
 * communicator. A map asks a helper for attributes by name, builds a group id from them and gives
 * back the entry for that group, or none if a rule keeps the thing out. In the large test the far
 * end of the connection is played by hand, so that one call succeeds and one fails, and the
 * resulting numbers are then read through the Metrics facet. Those questions are calls themselves
 * and are counted too.
 */
#include "protocol/ObjectAdapter.h"
#include "protocol/Services.h"
#include "protocol/services/MetricsMap.h"
#include "protocol/services/ProtocolServices.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Invocation.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;
using RpcInternal::Call;
using namespace RpcMX;
using namespace RpcMX::MetricsAdmin;

namespace {

using Settings = std::vector<std::pair<std::string_view, std::string_view>>;

// Offers attributes from a table, and nothing for a name that isn't in it, which is how the
// unknown colour below is tested.
struct Thing : MetricsHelper {
  // Inside the move, attributes means the parameter, which hides the member of the same name.
  explicit Thing(std::map<std::string, std::string, std::less<>> attributes) : attributes(std::move(attributes)) {}
  std::optional<std::string> Find(std::string_view name) const override {
    const auto found = attributes.find(name);
    return found == attributes.end() ? std::nullopt : std::optional(found->second);
  }
  const std::map<std::string, std::string, std::less<>> attributes;
};

constexpr MetricsKind things{"Thing", Rpc::MakeObject<Metrics>};

}  // namespace

// Without GroupBy the id is the group. Characters between attribute names are kept, so host:port
// gives a:1 and [id] gives [7]. An attribute the thing doesn't have keeps it from being counted
// when it is used for grouping, but is passed over in Accept and Reject. A thing must match what
// Accept asks for and nothing that Reject names.
TEST(MetricsMapTest, GroupsAndRules) {
  const std::pair<Settings, std::string_view> rows[] = {
      {{}, "7"},
      {{{"V.GroupBy", " "}}, ""},
      {{{"V.GroupBy", "id:"}}, "7"},
      {{{"V.GroupBy", "host:port"}}, "a:1"},
      {{{"V.GroupBy", "[id]"}}, "[7]"},
      {{{"V.GroupBy", "colour"}}, "not counted"},
      {{{"V.Accept.host", "^a"}, {"V.Accept.colour", "red"}}, "7"},
      {{{"V.Accept.host", "b"}}, "not counted"},
      {{{"V.Reject.host", "a|b"}}, "not counted"},
      {{{"V.Reject.colour", "red"}}, "7"},
  };
  const Thing thing({{"id", "7"}, {"host", "a"}, {"port", "1"}});
  for (const auto& [list, group] : rows) {
    Rpc::Properties properties;
    for (const auto& [key, value] : list) properties.setProperty(key, std::string(value));
    const auto entry = MetricsMap::create("V.", properties, things)->getMatching(thing);
    EXPECT_EQ(entry ? entry->getId() : "not counted", group);
  }
  Rpc::Properties broken;
  broken.setProperty("V.Accept.id", "(");
  // An expression that can't be parsed already fails when the map is created, not at the first
  // match.
  EXPECT_THROW(MetricsMap::create("V.", broken, things), std::invalid_argument);
}

// Three groups become empty one after another, but only two such groups may stay, so the oldest,
// 1, is dropped. Each had a lifetime of 5 added when it was detached.
TEST(MetricsMapTest, KeepsTheLastGroupsThatAreEmpty) {
  Rpc::Properties properties;
  properties.setProperty("V.RetainDetached", "2");
  const auto map = MetricsMap::create("V.", properties, things);
  std::vector<std::shared_ptr<MetricsMap::Entry>> entries;
  for (const char* id : {"1", "2", "3"}) entries.push_back(map->getMatching(Thing({{"id", id}})));
  EXPECT_EQ(map->getMatching(Thing({{"id", "1"}}), entries[0]), entries[0]);  // the same one again
  // Only the group that will be dropped has a failure, so the empty list at the end shows that its
  // failures went with it.
  entries[0]->failed("Rpc::X");
  for (const auto& entry : entries) entry->detach(5);
  std::vector<std::string> left;
  for (const auto& record : map->getMetrics()) left.push_back(fmt::format("{}:{}", record->id, record->totalLifetime));
  EXPECT_EQ(left, (std::vector<std::string>{"2:5", "3:5"}));
  EXPECT_TRUE(map->getFailures().empty());
}

// Three views are set up: All puts everything of a kind into one group, Calls looks only at
// invocations and sorts them by operation, and Off is disabled. RetryIntervals of -1 prevents a
// second attempt, which would otherwise blur the count of failures.
TEST(MetricsTest, CountWhatACommunicatorDoes) {
  Listener listener;
  const auto log = std::make_shared<Log>();
  Rpc::Properties properties(log);
  const std::pair<const char*, const char*> settings[] = {
      {"StringXor", "0"},
      {"Rpc.Admin.Endpoints", " "},
      {"RpcMX.Metrics.All.GroupBy", "none"},
      {"Rpc.RetryIntervals", "-1"},
      {"RpcMX.Metrics.Off.Disabled", "1"},
      {"RpcMX.Metrics.Calls.Map.Invocation.GroupBy", "operation"},
      {"RpcMX.Metrics.Calls.Map.Invocation.Map.Remote.GroupBy", "none"},
      {"RpcMX.Metrics.Calls.Map.Invocation.Map.Remote.Foo", "1"},
      {"RpcMX.Metrics.All.Foo", "1"}};
  for (const auto& [key, value] : settings) properties.setProperty(key, value);
  Rpc::Communicator communicator(
      {.properties = properties, .logger = log, .classes = ProtocolClasses(), .services = ProtocolServices});
  // The warnings name only the two Foo entries; the known settings beside them raise none.
  EXPECT_EQ(log->Take(),
            (std::vector<std::string>{
                "warning: found unknown RpcMX properties for `RpcMX.Metrics.All':\n    RpcMX.Metrics.All.Foo",
                "warning: found unknown RpcMX properties for `RpcMX.Metrics.Calls.Map.Invocation.Map.Remote':\n"
                "    RpcMX.Metrics.Calls.Map.Invocation.Map.Remote.Foo"}));

  // One call is answered, the other meets its end.
  const auto room = communicator.stringToProxy("room:" + listener.Endpoint().ToString());
  std::optional<Peer> peer;
  for (const bool isAnswered : {true, false}) {
    // Lives for one round only, which is enough because Next waits for the callback that refers to
    // it.
    Events events;
    RpcInternal::BeginPing(room, [&](const RpcInternal::CallResult& result) {
      events.Add(result.failure() ? NameOf(result.failure()) : "pong");
    });
    // Only the first round accepts a connection. The second ping uses the same one, which is why a
    // single Connection is counted below.
    if (!peer) {
      peer.emplace(listener.Accept());
      peer->Validate();
    }
    // The call must have been read before it is answered or cut off, and the reply needs its id.
    const int id = peer->Read().Id();
    if (isAnswered) peer->Reply(id, ToText(Bytes("00 06 00 00 00 01 01")));
    if (!isAnswered) peer.reset();
    EXPECT_EQ(events.Next(), isAnswered ? "pong" : "Rpc::ConnectionLostException");
  }

  const auto metrics = communicator.getAdmin().rpc_facet("Metrics");
  const auto names = Call<getMetricsViewNames>(metrics, {});
  EXPECT_EQ(std::vector(names.ret.begin(), names.ret.end()), (std::vector<std::string>{"All", "Calls"}));
  EXPECT_EQ(std::vector(names.disabledViews.begin(), names.disabledViews.end()), std::vector<std::string>{"Off"});

  const auto calls = Call<getMetricsView>(metrics, {"Calls"}).ret;
  ASSERT_EQ(calls.size(), 1u);
  std::shared_ptr<InvocationMetrics> pings;
  // Searched by name, since other operations, such as the questions to the facet, may have groups
  // here as well.
  for (const auto& record : *calls.Find("Invocation")) {
    if (record->id == "rpc_ping") pings = std::dynamic_pointer_cast<InvocationMetrics>(record);
  }
  ASSERT_TRUE(pings);
  // Both calls count in the total, none is still running, and the one that lost its connection is
  // the failure.
  EXPECT_EQ(pings->total, 2);
  EXPECT_EQ(pings->current, 0);
  EXPECT_EQ(pings->failures, 1);
  ASSERT_EQ(pings->remotes.size(), 1u);
  EXPECT_EQ(pings->remotes[0]->total, 2);
  const auto failures = Call<getMetricsFailures>(metrics, {"Calls", "Invocation", "rpc_ping"}).ret.failures;
  ASSERT_TRUE(failures.Find("Rpc::ConnectionLostException"));

  const auto all = Call<getMetricsView>(metrics, {"All"}).ret;
  // Takes the first record of a kind, which is enough because this view has just one group for
  // each.
  const auto one = [&](const char* kind) { return (*all.Find(kind))[0]; };
  EXPECT_EQ(one("Connection")->total, 1);
  EXPECT_GT(std::dynamic_pointer_cast<ConnectionMetrics>(one("Connection"))->receivedBytes, 14);
  EXPECT_EQ(one("ConnectionEstablishment")->total, 1);
  EXPECT_GT(one("Dispatch")->total, 0);  // the questions above
  EXPECT_EQ(one("Thread")->current, 1);

  EXPECT_THROW(Call<getMetricsView>(metrics, {"Nope"}), UnknownMetricsView);
  // A disabled view stays known: asking for it gives an empty result, while an unknown name
  // throws.
  Call<disableMetricsView>(metrics, {"All"});
  EXPECT_TRUE(Call<getMetricsView>(metrics, {"All"}).ret.empty());
}
