#include "rpc/bridge/CoroutineDelegator.h"

#include "engine/SceneObject.h"

#include <condition_variable>
#include <mutex>

namespace {

using Action = CoroutineDelegator::Action;

// Once closed it takes no more actions. They always end outside its lock.
class ActionQueue {
 public:
  void Close() {
    std::vector<Action> dropped;
    const std::lock_guard lock(mutex_);
    isOpen_ = false;
    dropped.swap(actions_);
    changed_.notify_all();
  }
  bool Add(Action action) {
    const std::lock_guard lock(mutex_);
    if (!isOpen_) return false;
    actions_.push_back(std::move(action));
    changed_.notify_one();
    return true;
  }
  std::vector<Action> Take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(actions_, {});
  }
  // Waits until there are any; none when it was closed.
  std::vector<Action> Wait() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return !isOpen_ || !actions_.empty(); });
    return std::exchange(actions_, {});
  }

 private:
  std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<Action> actions_;
  bool isOpen_ = true;
};

Ref<CoroutineDelegator> bridge;

}  // namespace

// Those of one run, from its start to its stop. Threads of the network know no scene objects, so they find the present
// ones in here.
struct CoroutineDelegator::Queues {
  explicit Queues(ErrorHandler report) : report(std::move(report)) {}

  const ErrorHandler report;
  std::atomic<bool> isReporting = true;
  ActionQueue game, network;

  static std::shared_ptr<Queues> Present(std::shared_ptr<Queues> next = {}) {
    static std::mutex mutex;
    static std::shared_ptr<Queues> present;
    const std::lock_guard lock(mutex);
    if (next) present = std::move(next);
    return present;
  }

  void Report(std::string_view source, const std::exception_ptr& failure) const noexcept {
    try {
      if (report && isReporting) report(source, failure);
    } catch (...) {  // there is nobody left to tell
    }
  }

  void RunAll(std::vector<Action> actions, std::string_view source) const {
    for (Action& action : actions) {
      try {
        std::exchange(action, {})();  // what it holds ends here, on this thread
      } catch (...) {
        Report(source, std::current_exception());
      }
    }
  }
};

Ref<CoroutineDelegator> CoroutineDelegator::Instance() {
  if (bridge) return bridge;
  const Ref<SceneObject> object = SceneObject::Create("CoroutineDelegator");
  KeepAcrossScenes(object);
  return bridge = object->Add<CoroutineDelegator>();
}

void CoroutineDelegator::Init(ErrorHandler exceptionAction) {
  if (queues_) return;
  queues_ = Queues::Present(std::make_shared<Queues>(std::move(exceptionAction)));
  networkThread_ = std::thread([queues = queues_] {
    for (auto actions = queues->network.Wait(); !actions.empty(); actions = queues->network.Wait()) {
      queues->RunAll(std::move(actions), "CoroutineDelegator.NetworkThread");
    }
  });
}

void CoroutineDelegator::Stop() {
  const auto queues = std::exchange(queues_, {});
  if (!queues) return;
  queues->network.Close();
  networkThread_.join();  // it finishes the action that it is at
  queues->game.Close();
}

bool CoroutineDelegator::AddGameThread(Action action) {
  const auto queues = Queues::Present();
  return queues && queues->game.Add(std::move(action));
}

bool CoroutineDelegator::AddNetworkThread(Action action) {
  const auto queues = Queues::Present();
  return queues && queues->network.Add(std::move(action));
}

void CoroutineDelegator::ExceptionAction(std::string_view source, const std::exception_ptr& failure) {
  if (const auto queues = Queues::Present()) queues->Report(source, failure);
}

void CoroutineDelegator::SetReporting(bool isOn) {
  if (const auto queues = Queues::Present()) queues->isReporting = isOn;
}

void CoroutineDelegator::Update() {
  if (const auto queues = queues_) queues->RunAll(queues->game.Take(), "CoroutineDelegator.Update");
}
