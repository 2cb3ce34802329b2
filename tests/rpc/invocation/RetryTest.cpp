#include "rpc/invocation/Retry.h"

#include "rpc/encoding/Exceptions.h"

#include <gtest/gtest.h>

using enum Rpc::OperationMode;

TEST(Retry, WhichFailuresEarnHowManyTries) {
  const auto lost = std::make_exception_ptr(Rpc::ConnectionLostException());
  const auto closed = std::make_exception_ptr(Rpc::CloseConnectionException());
  struct Row {
    const char* name;
    std::exception_ptr failure;
    bool wasSent;
    Rpc::OperationMode mode;
    std::vector<std::int32_t> intervals;
    std::vector<std::int32_t> waits;  // until it gives up
  };
  const Row rows[] = {
      {"not sent", lost, false, Normal, {0, 100}, {0, 100}},
      {"it may have been done", lost, true, Normal, {0, 100}, {}},
      {"it may be done twice", lost, true, Nonmutating, {0, 100}, {0, 100}},
      {"closed in order", closed, true, Normal, {}, {0}},
      {"closed in order, after others", closed, true, Normal, {5, 7}, {5, 7, 0}},
      {"no time left", std::make_exception_ptr(Rpc::InvocationTimeoutException()), false, Idempotent, {0}, {}},
      {"no such object", std::make_exception_ptr(Rpc::ObjectNotExistException()), false, Idempotent, {0}, {}},
      {"can't be read", std::make_exception_ptr(Rpc::ProxyUnmarshalException()), false, Idempotent, {0}, {}},
      {"not the run time's", std::make_exception_ptr(std::runtime_error("x")), false, Idempotent, {0}, {}},
  };
  for (const Row& row : rows) {
    std::vector<std::int32_t> waits;
    std::int32_t retries = 0;
    while (const auto wait =
               RpcInternal::DecideRetry(row.failure, row.wasSent, row.mode, row.intervals, retries).wait) {
      waits.push_back(*wait);
    }
    EXPECT_EQ(waits, row.waits) << row.name;
  }
}

TEST(Retry, IsTraced) {
  const auto lost = std::make_exception_ptr(Rpc::TimeoutException());
  std::int32_t retries = 0;
  const std::int32_t intervals[] = {0, 100};
  for (const char* text :
       {"retrying operation call because of exception\nRpc.TimeoutException\n",
        "retrying operation call in 100ms because of exception\nRpc.TimeoutException\n",
        "cannot retry operation call because retry limit has been exceeded\nRpc.TimeoutException\n"}) {
    EXPECT_EQ(RpcInternal::DecideRetry(lost, false, Normal, intervals, retries).trace, text);
  }
}
