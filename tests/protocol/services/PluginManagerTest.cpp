/*
 * Runs a plug-in manager over sets of properties and compares either the order of what its
 * plug-ins did or the error text that stopped it. Factories and plug-ins write into one global
 * list, which Load clears at its start and joins into one string at its end. An error takes the
 * place of that string, but the list can still be read until the next Load.
 */
#include "protocol/services/PluginManager.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Instance.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;

namespace {

using Settings = std::vector<std::pair<std::string_view, std::string_view>>;

std::vector<std::string> events;

struct Recorder : Rpc::Plugin {
  explicit Recorder(std::string name) : name(std::move(name)) {}
  void initialize() override {
    if (name == "Bad") throw std::runtime_error("no");
    events.push_back(name);
  }
  void destroy() override { events.push_back("no " + name); }
  const std::string name;
};

// The first factory notes its call with brackets and arguments, so "B()" for creation can be told
// from "B" for initialization and "no B" for destruction.
constexpr Rpc::PluginFactory factories[] = {
    {"tests:Recorder",
     [](RpcInternal::Instance&, const std::string& name, const std::vector<std::string>& args) {
       events.push_back(fmt::format("{}({})", name, fmt::join(args, ",")));
       return std::unique_ptr<Rpc::Plugin>(new Recorder(name));
     }},
    {"tests:Nothing", [](RpcInternal::Instance&, const std::string&, const std::vector<std::string>&) {
       return std::unique_ptr<Rpc::Plugin>();
     }}};

// What happened, or why it couldn't.
std::string Load(const Settings& properties) {
  events.clear();
  Client client;
  auto& instance = client.communicator.getInstance();
  for (const auto& [key, value] : properties) instance.properties.setProperty(key, std::string(value));
  Rpc::PluginManagerI manager(instance, factories);
  const std::string raised = Raised([&] {
    manager.loadPlugins();
    manager.initializePlugins();
    manager.destroy();
  });
  const std::string text = fmt::format("{}", fmt::join(events, " "));
  return raised == "nothing" ? text : raised;
}

}  // namespace

TEST(Plugins, OnlyThoseOfTheProgram) {
  const std::string unable = "Rpc::PluginInitializationException reason = \"unable to load plug-in ";
  // In the second row the load order puts B first. Its .cpp entry wins over the plain one, whose
  // library isn't there, and the .java entry is passed over. The argument --A.x=1 doesn't reach
  // the factory, so A is made with "other" alone. Destruction runs backwards.
  const std::pair<Settings, std::string> rows[] = {
      {{}, ""},
      {{{"Rpc.Plugin.A", "tests:Recorder --A.x=1 other"},
        {"Rpc.Plugin.B.cpp", "tests:Recorder"},
        {"Rpc.Plugin.B", "lib:B"},
        {"Rpc.Plugin.C.java", "C"},
        {"Rpc.PluginLoadOrder", "B"}},
       "B() A(other) B A no A no B"},
      {{{"Rpc.PluginLoadOrder", "X"}}, "Rpc::PluginInitializationException reason = \"plug-in `X' not defined\""},
      {{{"Rpc.Plugin.A", "A"}}, unable + "`A': invalid entry point format\""},
      {{{"Rpc.Plugin.A", "/tmp/evil.so:A"}},
       unable + "`/tmp/evil.so:A': unable to load assembly: `/tmp/evil.so': this program has no such module\""},
      {{{"Rpc.Plugin.A", "tests:A"}}, unable + "`tests:A': GetType failed for `A'\""},
      {{{"Rpc.Plugin.A", "tests:Nothing"}}, unable + "`tests:Nothing': factory.create returned null plug-in\""},
  };
  for (const auto& [properties, expected] : rows) EXPECT_EQ(Load(properties), expected);
  EXPECT_EQ(Load({{"Rpc.Plugin.A", "tests:Recorder"}, {"Rpc.Plugin.Bad", "tests:Recorder"}}),
            "Rpc::PluginInitializationException reason = \"plugin `Bad' initialization failed\"");
  // Bad throws before it is noted. The throw also skips Load's own call of destroy, so it is the
  // manager that takes back A.
  EXPECT_EQ(events.back(), "no A");
}
