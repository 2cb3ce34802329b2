/*
 * Checks how properties are named, stored, read and parsed. Setting a property checks its name,
 * and reading it as a number or a list may fall back to a default; both tell of trouble through
 * the Log handed to the Properties. Results are joined into one text with | between the parts, so
 * that a whole set compares in one step.
 */
#include "rpc/invocation/Properties.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/PropertyNames.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;
using Rpc::Properties;

namespace {

std::string Texts(const std::vector<std::string>& texts) { return fmt::format("{}", fmt::join(texts, "|")); }

// "key=value|key=value"
std::string All(const Properties& properties) {
  std::vector<std::string> texts;
  for (const auto& [key, value] : properties.getPropertiesForPrefix("")) texts.push_back(key + "=" + value);
  return Texts(texts);
}

}  // namespace

TEST(Properties, NamesAreCheckedWhenTheyAreSet) {
  struct Row {
    std::string_view key, stored, warning = "";
  };
  // An unknown name is stored all the same, only with a warning, while a name such as Foo passes
  // without one. A deprecated name with a successor is stored under the new one:
  // RpcSSL.CertAuthFile becomes RpcSSL.CAs. Blanks around the key are cut off, so a key of blanks
  // alone is empty and refused below.
  const Row rows[] = {
      {" Rpc.Trace.Network ", "Rpc.Trace.Network"},
      {"Foo", "Foo"},
      {"Device.isMobileNet", "Device.isMobileNet"},
      {"Rpc.Plugin.a.b", "Rpc.Plugin.a.b"},
      {"Rpc.Admin.ThreadPool.Size", "Rpc.Admin.ThreadPool.Size"},
      {"Rpc.Default.Locator.Context.xy", "Rpc.Default.Locator.Context.xy"},
      {"Rpc.Default.Locator.Context.x y", "Rpc.Default.Locator.Context.x y",
       "unknown property: Rpc.Default.Locator.Context.x y"},
      {"Rpc.Foo", "Rpc.Foo", "unknown property: Rpc.Foo"},
      {"RPC.IPV6", "RPC.IPV6", "unknown property: `RPC.IPV6'; did you mean `Rpc.IPv6'"},
      {"rpcmx.metrics.v", "rpcmx.metrics.v", "unknown property: rpcmx.metrics.v"},
      {"Peer.Modulus", "Peer.Modulus", "unknown property: Peer.Modulus"},
      {"Rpc.ACM.Client", "Rpc.ACM.Client", "deprecated property: Rpc.ACM.Client"},
      {"RpcSSL.CertAuthFile", "RpcSSL.CAs", "deprecated property: RpcSSL.CertAuthFile"},
      {"RpcSSL.FindCert.Local.My", "RpcSSL.FindCert", "deprecated property: RpcSSL.FindCert.Local.My"},
      {"Gateway2CryptPermissionsVerifier.x.PermissionsVerifier",
       "Gateway2CryptPermissionsVerifier.x.PermissionsVerifier"},
  };
  for (const Row& row : rows) {
    const auto log = std::make_shared<Log>();
    Properties properties(log);
    properties.setProperty(row.key, "1");
    EXPECT_EQ(All(properties), fmt::format("{}=1", row.stored));
    EXPECT_EQ(Texts(log->Take()), row.warning.empty() ? "" : fmt::format("warning: {}", row.warning));
  }
  EXPECT_THROW(Properties().setProperty(" ", "x"), Rpc::InitializationException);
}

TEST(Properties, TheTableOfNamesIsWhole) {
  const std::pair<std::string_view, int> scopes[] = {
      {"Rpc", 173}, {"RpcMX", 6}, {"RpcSSL", 45}, {"Gateway2", 142}, {"Gateway2CryptPermissionsVerifier", 2}};
  for (const auto& [scope, expected] : scopes) {
    int count = 0;
    // The callback returns true to go on; count is above 0 from the first entry, so no entry ends
    // the walk.
    RpcInternal::PropertyNames::ForEach(scope, [&](const auto&) { return ++count > 0; });
    EXPECT_EQ(count, expected) << scope;
  }
}

TEST(Properties, NumbersAndLists) {
  const auto log = std::make_shared<Log>();
  Properties properties(log);
  const std::pair<std::string, std::int32_t> numbers[] = {{" 42 ", 42}, {"+7", 7},    {"-3", -3},         {"0x10", 5},
                                                          {"4.0", 5},   {"1,000", 5}, {"99999999999", 5}, {"", 5}};
  for (const auto& [text, number] : numbers) {
    properties.setProperty("n", text);
    EXPECT_EQ(properties.getPropertyAsIntWithDefault("n", 5), number) << text;
  }
  const auto warnings = log->Take();
  // 0x10, 4.0, 1,000 and the number too large for 32 bits each warn; the empty text gives the
  // default silently.
  ASSERT_EQ(warnings.size(), 4u);
  EXPECT_EQ(warnings[0], "warning: numeric property n set to non-numeric value, defaulting to 5");

  const std::pair<std::string, std::string_view> lists[] = {
      {"a, b  c", "a|b|c"}, {"'a b' \"c,d\"", "a b|c,d"}, {", ,", ""}, {"'a", "default"}, {"", "default"}};
  // Separators alone give an empty list and not the default, which is for an empty value or an
  // open quote. Only the open quote brings a warning.
  for (const auto& [text, list] : lists) {
    properties.setProperty("l", text);
    EXPECT_EQ(Texts(properties.getPropertyAsListWithDefault("l", {"default"})), list) << text;
  }
  EXPECT_EQ(Texts(log->Take()), "warning: mismatched quotes in property l's value, returning default value");
}

TEST(Properties, LinesAndOptions) {
  // A backslash protects = and blanks, but stays in place before other characters, as in c:\dir\.
  // Blanks at the end of a value are cut off unless escaped.
  const std::pair<std::string_view, std::string_view> lines[] = {
      {"a = b", "a=b"},
      {R"(a\=b=c)", "a=b=c"},
      {"a=b # note", "a=b"},
      {R"(a=\ \ b)", "a=  b"},
      {R"(a=b\ )", "a=b "},
      {R"(a=b  c )", "a=b  c"},
      {R"(a=c:\dir\)", R"(a=c:\dir\)"},
      {"a=x=y", "a=x=y"},
      {"a=", ""},
      {"# note", ""},
      {"=b", "warning: invalid config file entry: \"=b\""},
  };
  for (const auto& [line, expected] : lines) {
    const auto log = std::make_shared<Log>();
    Properties properties(log);
    // The empty prefix accepts every option. A line without = gets one added, since an option
    // without it would be set to 1, as --Rpc.IPv6 is below.
    properties.parseCommandLineOptions(
        "", std::vector{fmt::format("--{}{}", line, line.find('=') == line.npos ? "=" : "")});
    EXPECT_EQ(All(properties) + Texts(log->Take()), expected) << line;
  }

  Properties properties;
  const std::vector<std::string> options{"--Rpc.Config=x", "-v", "--Rpc.IPv6", "--RpcMX.Metrics.V=1"};
  // RpcMX isn't under Rpc: the prefix has to be followed by a dot. Options that aren't taken come
  // back in their order.
  EXPECT_EQ(Texts(properties.parseCommandLineOptions("Rpc", options)), "-v|--RpcMX.Metrics.V=1");
  EXPECT_EQ(All(properties), "Rpc.Config=x|Rpc.IPv6=1");
}

TEST(Properties, WhatNobodyReadIsToldAndACopyGoesItsOwnWay) {
  Properties properties;
  for (const std::string_view key : {"a", "b", "p.c"}) properties.setProperty(key, "1");
  properties.getProperty("a");
  // A new value keeps the mark of having been read. Asking for a prefix marks what it finds, here
  // p.c, so only b is left.
  properties.setProperty("a", "2");
  properties.getPropertiesForPrefix("p.");
  EXPECT_EQ(Texts(properties.getUnusedProperties()), "b");

  Properties copy = properties;
  // The copy shares no later changes: emptying a here must leave the original's 2 in place.
  copy.setProperty("a", "");
  EXPECT_EQ(copy.getProperty("a"), "");
  EXPECT_EQ(properties.getProperty("a"), "2");
}
