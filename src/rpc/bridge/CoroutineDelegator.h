#pragma once
#include "base/Guid.h"
#include "engine/Component.h"

#include <exception>
#include <functional>
#include <memory>
#include <string_view>
#include <thread>

// Joins the game thread with those of the network. Work that is queued for the game thread runs in the next frame;
// calls begin on a thread of their own, one after the other.
class CoroutineDelegator : public Component {
 public:
  using Action = std::function<void()>;
  using ErrorHandler = std::function<void(std::string_view source, std::exception_ptr failure)>;

  // The one bridge. It lives on an object of its own, over all scenes, and is made where there is none.
  static Ref<CoroutineDelegator> Instance();
  ~CoroutineDelegator() override { Stop(); }

  // Starts it. `exceptionAction` hears what queued work throws, on the thread of that work. Does nothing while it runs.
  void Init(ErrorHandler exceptionAction);

  // From any thread. They drop the action and answer false while the bridge isn't running.
  static bool AddGameThread(Action action);
  static bool AddNetworkThread(Action action);
  // Reports a failure as if queued work had thrown it.
  static void ExceptionAction(std::string_view source, const std::exception_ptr& failure);
  // Switched off while a player signs in or out, when screens and objects that queued work belongs to come and go.
  static void SetReporting(bool isOn);

  // Told of each call of an operation, on the game thread, where they are set. The texts hold no secrets.
  using TraceHook = std::function<void(const Guid& call, std::string_view operation, std::string_view text)>;
  TraceHook BeginAction;
  TraceHook EndAction;
  std::function<void(const Guid& call, std::string_view operation, const std::exception_ptr& failure)> EndException;

  void Update() override;
  void OnDestroyed() override { Stop(); }

 private:
  struct Queues;
  void Stop();

  std::shared_ptr<Queues> queues_;  // of the present run
  std::thread networkThread_;
};
