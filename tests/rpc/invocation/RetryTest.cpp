#include "rpc/invocation/Retry.h"

#include "rpc/encoding/Exceptions.h"

#include <gtest/gtest.h>

using enum Rpc::OperationMode;
using RpcInternal::Fate;

TEST(Retry, WhichFailuresEarnHowManyTries) {
  const auto lost = std::make_exception_ptr(Rpc::ConnectionLostException());
  const auto closed = std::make_exception_ptr(Rpc::CloseConnectionException());
  struct Row {
    const char* name;
    std::exception_ptr failure;
    Fate fate;
    Rpc::OperationMode mode;
    std::vector<std::int32_t> intervals;
    std::vector<std::int32_t> waits;  // until it gives up
  };
  const Row rows[] = {
      {"not sent", lost, Fate::NotSent, Normal, {0, 100}, {0, 100}},
      {"it may have been done", lost, Fate::Unknown, Normal, {0, 100}, {}},
      {"it may be done twice", lost, Fate::Unknown, Nonmutating, {0, 100}, {0, 100}},
      {"closed in order", closed, Fate::Unserved, Normal, {}, {0}},
      {"closed in order, after others", closed, Fate::Unserved, Normal, {5, 7}, {5, 7, 0}},
      {"this side closed, and the answer was lost", closed, Fate::Unknown, Normal, {}, {}},
      {"no time left", std::make_exception_ptr(Rpc::InvocationTimeoutException()), Fate::NotSent, Idempotent, {0}, {}},
      {"no such object", std::make_exception_ptr(Rpc::ObjectNotExistException()), Fate::NotSent, Idempotent, {0}, {}},
      {"can't be read", std::make_exception_ptr(Rpc::ProxyUnmarshalException()), Fate::NotSent, Idempotent, {0}, {}},
      {"not the run time's", std::make_exception_ptr(std::runtime_error("x")), Fate::NotSent, Idempotent, {0}, {}},
  };
  for (const Row& row : rows) {
    std::vector<std::int32_t> waits;
    std::int32_t retries = 0;
    while (const auto wait = RpcInternal::DecideRetry(row.failure, row.fate, row.mode, row.intervals, retries).wait) {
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
    EXPECT_EQ(RpcInternal::DecideRetry(lost, Fate::NotSent, Normal, intervals, retries).trace, text);
  }
}
