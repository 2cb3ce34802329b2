#pragma once
#include "engine/Task.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace Engine {

// Whether each load ends within the frame that asks for it, so that a fight goes the same way twice. No player wants
// it.
inline bool loadsHoldTheFrame = false;

struct HttpQuery {
  std::string url = {};
  std::vector<std::pair<std::string, std::string>> form = {};  // posted when there is any
  // Where the answer goes. What is there already is kept, and the server is asked for the rest: `accept` has to check
  // the whole.
  std::string file = {};
  int silence = 30;  // seconds without a byte until the request fails
  // Bytes; more are no answer to anything that the game asks. Answers that are kept in memory must also be there within
  // two minutes.
  std::uintmax_t largest = 16 << 20;

  // Both are called before anybody hears of the end, and not on the game thread. The request fails where they throw.
  std::function<bool()> isThere = {};                        // asked first: true ends the request, as a success
  std::function<void(const std::string& body)> accept = {};  // checks, reads or moves what came
};

// An HTTP request on its way. A task waits for it; its result may be read afterwards. Dropping it ends it.
// Without encryption it reaches only this machine: what comes decides which content and code the client uses.
//
//   const auto request = std::make_shared<HttpRequest>(HttpQuery{url});
//   co_await request;
class HttpRequest : public WaitObject {
 public:
  explicit HttpRequest(HttpQuery query);
  ~HttpRequest() override;

  bool keepWaiting() const override {
    if (loadsHoldTheFrame) isDone_.wait(false, std::memory_order_acquire);
    return !isDone_.load(std::memory_order_acquire);
  }
  float Progress() const { return progress_.load(std::memory_order_relaxed); }  // 0 to 1; 0 while the size is unknown

  const std::string& Error() const { return error_; }  // empty for an answer of status 200 to 299
  int Status() const { return status_; }               // 0 without an answer
  const std::string& Body() const { return body_; }

 private:
  struct Transfer;
  void Run(const std::stop_token& stop);

  HttpQuery query_;
  std::atomic<bool> isDone_ = false;
  std::atomic<float> progress_ = 0;
  std::string error_;
  std::string body_;
  int status_ = 0;
  std::jthread thread_;  // last: it uses the others
};

}  // namespace Engine
