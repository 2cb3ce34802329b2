#include "rpc/invocation/Settings.h"

#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;
using RpcInternal::Settings;

TEST(Settings, WhatIsSetAndWhatIsntAllowed) {
  struct Row {
    std::string_view name, value;
    std::int32_t Settings::* member;
    std::int32_t expected;
    std::string_view warning = "";
  };
  const Row rows[] = {
      {"Rpc.Default.Timeout", "", &Settings::defaultTimeout, 60'000},
      {"Rpc.Default.Timeout", " 200000 ", &Settings::defaultTimeout, 200'000},
      {"Rpc.Default.Timeout", "-1", &Settings::defaultTimeout, -1},
      {"Rpc.Default.Timeout", "0", &Settings::defaultTimeout, 60'000,
       "warning: invalid value for Rpc.Default.Timeout `0': defaulting to 60000"},
      {"Rpc.Default.InvocationTimeout", "-2", &Settings::defaultInvocationTimeout, -2},
      {"Rpc.Default.InvocationTimeout", "-3", &Settings::defaultInvocationTimeout, -1,
       "warning: invalid value for Rpc.Default.InvocationTimeout `-3': defaulting to -1"},
      {"Rpc.Override.Timeout", "", &Settings::overrideTimeout, Settings::kOwn},
      {"Rpc.Override.Timeout", "0", &Settings::overrideTimeout, -1,
       "warning: invalid value for Rpc.Override.Timeout `0': defaulting to -1"},
      {"Rpc.MessageSizeMax", "1", &Settings::messageSizeMax, 1024},
      {"Rpc.MessageSizeMax", "0", &Settings::messageSizeMax, 2'147'483'647},
      {"Rpc.MessageSizeMax", "99999999999", &Settings::messageSizeMax, 1024 * 1024,
       "warning: numeric property Rpc.MessageSizeMax set to non-numeric value, defaulting to 1024"},
      {"Rpc.Override.ConnectTimeout", "7", &Settings::overrideConnectTimeout, 7},
      {"Rpc.BatchAutoFlushSize", "0", &Settings::batchAutoFlushSize, 0},
      {"Rpc.BatchAutoFlush", "1", &Settings::batchAutoFlushSize, 1024 * 1024,
       "warning: deprecated property: Rpc.BatchAutoFlush"},
  };
  for (const Row& row : rows) {
    const auto log = std::make_shared<Log>();
    Rpc::Properties properties(log);
    properties.setProperty(row.name, std::string(row.value));
    const Settings settings(properties, *log);
    EXPECT_EQ(settings.*row.member, row.expected) << row.name << " = " << row.value;
    EXPECT_EQ(fmt::format("{}", fmt::join(log->Take(), "|")), row.warning);
  }
}

TEST(Settings, ConnectionsOfEachSideHaveTheirOwn) {
  const auto log = std::make_shared<Log>();
  Rpc::Properties properties(log);
  for (const auto& [key, value] : {std::pair("Rpc.ACM.Timeout", "10"), std::pair("Rpc.ACM.Client.Heartbeat", "3"),
                                   std::pair("Rpc.ACM.Client.Close", "5"), std::pair("Rpc.ACM.Server.Timeout", "20")}) {
    properties.setProperty(key, value);
  }
  const Settings settings(properties, *log);
  using RpcInternal::ACM;
  EXPECT_EQ(settings.clientACM, (ACM{10, ACM::CloseOnInvocationAndIdle, ACM::HeartbeatAlways}));
  EXPECT_EQ(settings.serverACM, (ACM{20, ACM::CloseOnInvocation, ACM::HeartbeatOnInvocation}));
  EXPECT_EQ(log->Take(),
            std::vector<std::string>{"warning: invalid value for property `Rpc.ACM.Client.Close', default value will "
                                     "be used instead"});
}

TEST(Settings, SomeValuesEndTheStart) {
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"Rpc.Default.EndpointSelection", "illegal value `x'; expected `Random' or `Ordered'"},
      {"Rpc.Default.EncodingVersion", "malformed version value `x'"},
      {"Rpc.Default.SourceAddress", "invalid IP address set for Rpc.Default.SourceAddress: `x'"},
  };
  for (const auto& [name, text] : rows) {
    const auto start = [&] { Client{{name, "x"}}; };
    EXPECT_NE(Raised(start).find(text), std::string::npos) << Raised(start);
  }
  EXPECT_THROW(Client({{" ", "x"}}), Rpc::InitializationException);
}

TEST(Settings, RetryIntervals) {
  const std::pair<std::string, std::vector<std::int32_t>> rows[] = {
      {"", {0}}, {"-1", {}}, {"-1 5", {}}, {"100, -1 x 500", {100, 0, 0, 500}}, {", ,", {0}}};
  for (const auto& [text, intervals] : rows) {
    Log log;
    Rpc::Properties properties;
    properties.setProperty("Rpc.RetryIntervals", text);
    EXPECT_EQ(Settings(properties, log).retryIntervals, intervals) << text;
  }
}
