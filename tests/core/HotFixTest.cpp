/*
 * Replaces C++ methods by Lua functions while the program runs, and checks that a bad script does
 * no more than fail. A method first asks its slot and calls the script's function if there is one,
 * otherwise it runs its own body. Init runs the scripts, which fill or empty the slots through
 * hotfix, and returns false if one fails.
 */
#include "core/HotFix.h"

#include <gtest/gtest.h>

using Tolvane::HotFix::HotFixManager;
using Tolvane::HotFix::Script;

namespace {

struct Shop {
  float Price(int count, std::string_view name) const;
  std::string Label(std::int64_t uid, float weight) const;
};

// The number and the method name return in slot0Price and in the script's "__HotFix0_Price", so
// they have to be changed together.
HOTFIX_SLOT(Shop, 0, Price)
float Shop::Price(int count, std::string_view name) const {
  if (slot0Price) return slot0Price.Call<float>(this, count, name);
  return 10;
}

HOTFIX_SLOT(Shop, 0, Label)
std::string Shop::Label(std::int64_t uid, float weight) const {
  if (slot0Label) return slot0Label.Call<std::string>(this, uid, weight);
  return "";
}

}  // namespace

TEST(HotFix, AScriptReplacesAMethodUntilItEmptiesItsSlot) {
  const Shop shop;
  HotFixManager manager;
  const auto run = [&](std::string text) { return manager.Init(std::vector<Script>{{"fix", std::move(text)}}); };
  EXPECT_TRUE(run(R"(price = 3; hotfix("Shop", "__HotFix0_Price", function(self, count, name)
      return price * count + #name end))"));
  // 3 times the count of 2, plus the length of "ab", gives 8.
  EXPECT_EQ(shop.Price(2, "ab"), 8);
  EXPECT_TRUE(run("price = 4"));  // the environment lasts
  EXPECT_EQ(shop.Price(2, "ab"), 10);
  // Init succeeds because the function is only stored; it fails when called, and the caller gets 0
  // instead of the 10 of the C++ body.
  EXPECT_TRUE(run(R"(hotfix("Shop", "__HotFix0_Price", function() return nothing.here end))"));
  EXPECT_EQ(shop.Price(2, "ab"), 0);  // and the log tells why
  EXPECT_TRUE(run(R"(hotfix("Shop", "__HotFix0_Price"))"));
  EXPECT_EQ(shop.Price(2, "ab"), 10);

  for (const char* text :
       {"x =", "io.open('/etc/passwd')", "os.exit()", "require('os')", "load('x = 1')()", "dofile('x')"}) {
    EXPECT_FALSE(run(text)) << text;
  }
}

TEST(HotFix, AMistakeInAScriptNeitherFreezesNorFillsTheClient) {
  HotFixManager manager;
  // An ordinary error would be caught by pcall and the loop would go on, so the stop has to get
  // past it. The third text hides its loop in a finalizer, and the last two use up memory instead
  // of time.
  for (const char* text :
       {"while true do end", "while true do pcall(function() while true do end end) end",
        "setmetatable({}, {__gc = function() while true do end end}) collectgarbage()",
        "local t = {} for i = 1, 1e9 do t[i] = ('x'):rep(1e6) .. i end", "x = {} while true do x[#x + 1] = #x end"}) {
    EXPECT_FALSE(manager.Init(std::vector<Script>{{"fix", text}})) << text;
  }
  // With hardly any memory left a replaced method fails, and that is all.
  EXPECT_TRUE(
      manager.Init(std::vector<Script>{{"fix", R"(hotfix("Shop", "__HotFix0_Price", function() return 7 end))"}}));
  // Passing 100 MiB to the script fails and gives 0, but the slot stays filled, so the next short
  // call gets its 7.
  EXPECT_EQ(Shop().Price(1, std::string(100 << 20, 'x')), 0);
  EXPECT_EQ(Shop().Price(1, "x"), 7);
}

TEST(HotFix, WholeNumbersStayWholeAndAnUnknownMethodStopsNothing) {
  HotFixManager manager;
  EXPECT_TRUE(manager.Init(std::vector<Script>{{"fix", R"(
      hotfix("Shop", "Cost", print)
      hotfix("Shop", "__HotFix0_Label", function(self, uid, weight) return uid .. " " .. weight end))"}}));
  // This is 2^53 + 1, the first whole number a double can't hold; passed as one it would end in
  // 992. The weight arrives as a float, hence 2.0.
  EXPECT_EQ(Shop().Label(9'007'199'254'740'993, 2), "9007199254740993 2.0");
}
