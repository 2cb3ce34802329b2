/*
 * Runs one thread around an asio loop, for posted actions and for timed ones. Post gathers actions
 * in a list that a single loop handler empties, and After keeps timed actions in a sorted map for
 * which one alarm is set to the earliest. The mutex guards both containers and hasEnded_, and
 * actions run outside it, so they may call Post or After themselves. End refuses new work, lets
 * the posted actions finish, and joins the thread.
 */
#include "rpc/transport/NetworkThread.h"

#include "rpc/transport/Instrumentation.h"

#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>

#include <fmt/format.h>

namespace RpcInternal {

using Rpc::Instrumentation::ThreadState;

// The context comes first because the other two are built from it. The work guard keeps run() from
// returning while there is nothing to do.
struct NetworkThread::Loop {
  asio::io_context context{1};
  asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
  asio::steady_timer alarm{context};
};

NetworkThread::NetworkThread(std::function<void(std::string_view)> failed)
    : failed_(std::move(failed)), loop_(std::make_unique<Loop>()) {
  thread_ = std::thread([this] {
    while (!loop_->context.stopped()) RunGuarded([this] { loop_->context.run(); });
  });
}

NetworkThread::~NetworkThread() { End(); }

asio::io_context& NetworkThread::Context() { return loop_->context; }

void NetworkThread::RunGuarded(const Action& action) {
  try {
    action();
  } catch (const std::exception& exception) {
    if (failed_) failed_(fmt::format("exception in the network thread:\n{}", exception.what()));
  }
}

bool NetworkThread::Post(Action action) {
  const std::lock_guard lock(mutex_);
  if (!hasEnded_) Queue(std::move(action));
  return !hasEnded_;
}

// The caller holds the mutex. Only the first action of a batch posts a handler: three quick calls
// give one RunPosted with three actions, in their order.
void NetworkThread::Queue(Action action) {
  if (posted_.empty()) asio::post(loop_->context, [this] { RunPosted(); });
  posted_.push_back(std::move(action));
}

bool NetworkThread::Run(Action action) {
  if (!IsOwnThread()) return Post(std::move(action));
  RunGuarded(action);
  return true;
}

void NetworkThread::RunPosted() {
  std::vector<Action> actions;
  {
    const std::lock_guard lock(mutex_);
    actions.swap(posted_);
  }
  if (observer_) observer_->stateChanged(ThreadState::Idle, ThreadState::InUseForOther);
  for (const Action& action : actions) RunGuarded(action);
  if (observer_) observer_->stateChanged(ThreadState::InUseForOther, ThreadState::Idle);
}

void NetworkThread::UpdateObserver(Rpc::Instrumentation::CommunicatorObserver& observers) {
  const auto next =
      observers.getThreadObserver("Communicator", "Rpc.ThreadPool.Client-0", ThreadState::InUseForOther, observer_);
  if (next && next != observer_) next->attach();
  observer_ = next;
}

NetworkThread::Action NetworkThread::After(std::chrono::milliseconds delay, Action action) {
  const std::lock_guard lock(mutex_);
  if (hasEnded_) return [] {};
  // The number makes keys differ where two deadlines are equal, and keeps such actions in the
  // order they were asked for.
  const Timers::key_type key{Clock::now() + delay, ++lastTimer_};
  const auto timer = timers_.emplace(key, std::move(action)).first;
  // The alarm is only touched on the network thread, so a new earliest deadline is passed there
  // instead of being set here.
  if (timer == timers_.begin()) asio::post(loop_->context, [this] { SetAlarm(); });
  return [weak = weak_from_this(), key] {
    const auto self = weak.lock();
    if (!self) return;
    Timers::node_type cancelled;  // its action ends outside the lock
    const std::lock_guard lock(self->mutex_);
    cancelled = self->timers_.extract(key);
  };
}

void NetworkThread::SetAlarm() {
  const std::lock_guard lock(mutex_);
  if (timers_.empty()) return;
  // Moving the expiry cancels the wait before it, whose handler then gets an error and does
  // nothing.
  loop_->alarm.expires_at(timers_.begin()->first.first);
  loop_->alarm.async_wait([this](const std::error_code& error) {
    if (!error) RunDue();
  });
}

void NetworkThread::RunDue() {
  const Clock::time_point now = Clock::now();  // what is added meanwhile waits for the next round
  for (;;) {
    Timers::node_type due;
    {
      const std::lock_guard lock(mutex_);
      if (timers_.empty() || timers_.begin()->first.first > now) break;
      due = timers_.extract(timers_.begin());
    }
    RunGuarded(due.mapped());
  }
  SetAlarm();
}

void NetworkThread::End() {
  Timers dropped;  // their actions end outside the lock
  {
    const std::lock_guard lock(mutex_);
    if (hasEnded_) return;
    hasEnded_ = true;
    dropped.swap(timers_);
    // With hasEnded_ set under the same lock, Post can add nothing behind this action, so what was
    // posted earlier still runs before the loop stops.
    Queue([this] { loop_->context.stop(); });
  }
  thread_.join();
  // The observer is used by the network thread without a lock, so it is detached only after the
  // join.
  if (const auto observer = std::exchange(observer_, {})) observer->detach();
}

}  // namespace RpcInternal
