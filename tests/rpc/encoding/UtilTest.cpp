/*
 * Checks two small helpers, the lookup of a thread priority by name and the shuffling of a list. A
 * name is found with or without its ThreadPriority prefix, but only in its exact case, and the
 * unknown names tried here give Normal.
 */
#include "rpc/encoding/Util.h"

#include <gtest/gtest.h>
#include <set>

TEST(Util, ThreadPrioritiesHaveNames) {
  using enum RpcInternal::Util::ThreadPriority;
  const std::pair<std::string_view, RpcInternal::Util::ThreadPriority> cases[] = {{"ThreadPriority.Highest", Highest},
                                                                                  {"Highest", Highest},
                                                                                  {"Lowest", Lowest},
                                                                                  {"highest", Normal},
                                                                                  {"Medium", Normal},
                                                                                  {"", Normal}};
  for (const auto& [name, priority] : cases) EXPECT_EQ(RpcInternal::Util::stringToThreadPriority(name), priority);
}

TEST(Util, ShuffledListsReachEveryOrder) {
  std::set<std::vector<int>> orders;
  std::vector<int> list = {1, 2, 3};
  // Three items have six orders. With fair shuffles the chance that 1000 of them miss a given
  // order is (5/6) to the power of 1000, practically nil.
  for (int i = 0; i < 1000; ++i) {
    RpcUtilInternal::Collections::Shuffle(list);
    orders.insert(list);
  }
  EXPECT_EQ(orders.size(), 6);
}
