#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string_view>
#include <thread>
#include <vector>

namespace asio {
class io_context;
}

namespace Rpc::Instrumentation {
class CommunicatorObserver;
class ThreadObserver;
}  // namespace Rpc::Instrumentation

namespace RpcInternal {

// The thread on which everything happens that waits for a socket or for time, one thing after the other. Whoever may
// outlive its owner shares it.
class NetworkThread : public std::enable_shared_from_this<NetworkThread> {
 public:
  using Action = std::function<void()>;

  // `failed` is told when an action throws. The thread goes on.
  explicit NetworkThread(std::function<void(std::string_view text)> failed);
  ~NetworkThread();

  // May be called from any thread. Once the thread has ended, actions are dropped, and Post answers false.
  bool Post(Action action);
  bool Run(Action action);                                       // at once where the caller is on this thread already
  Action After(std::chrono::milliseconds delay, Action action);  // the result cancels it

  // Runs what was posted, drops what waits for its time, and ends the thread. Not from the thread itself.
  void End();

  bool IsOwnThread() const { return std::this_thread::get_id() == thread_.get_id(); }

  // Who watches the thread is asked anew. On the thread itself.
  void UpdateObserver(Rpc::Instrumentation::CommunicatorObserver& observers);

  asio::io_context& Context();  // for sockets

 private:
  using Clock = std::chrono::steady_clock;
  using Timers = std::map<std::pair<Clock::time_point, std::uint64_t>, Action>;  // the earliest first
  struct Loop;

  void Queue(Action action);
  void RunGuarded(const Action& action);
  void RunPosted();
  void RunDue();
  void SetAlarm();

  std::function<void(std::string_view)> failed_;
  std::unique_ptr<Loop> loop_;
  std::mutex mutex_;  // guards what follows, but not the thread
  bool hasEnded_ = false;
  std::vector<Action> posted_;
  Timers timers_;
  std::uint64_t lastTimer_ = 0;
  std::thread thread_;
  std::shared_ptr<Rpc::Instrumentation::ThreadObserver> observer_;  // mostly none
};

}  // namespace RpcInternal
