#pragma once
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Time.h"

#include <concepts>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <vector>

// Tasks: code that goes on over many frames.
//
//   Task Fader::FadeOut(float seconds) {                 // a routine: a coroutine that returns Task
//     for (float left = seconds; left > 0; left -= Time().delta) {
//       SetAlpha(left / seconds);
//       co_await NextFrame();
//     }
//   }
//   Task fading = StartTask(this, FadeOut(2));           // runs at once, up to its first wait
//
// What may be awaited: NextFrame, EndOfFrame, FixedStep, Seconds, RealSeconds, Until(condition), a WaitObject (loads
// and requests), a routine, a started task. In doubt a battle waits in Seconds; requests and retries wait in
// RealSeconds, so that they go on during a pause.
//
// What is wanted comes as the value of the wait, and is none where nothing came:
//
//   const Ref<SceneObject> plane = co_await Load<SceneObject>("environment/ShadowPlane", this);
//
// What owns a task: the component that it was started on. It ends when that component's object is no longer active in
// the scene, or is destroyed. Work that must outlive its starter starts on the root object. A routine that is awaited
// without having been started belongs to its waiter. A routine that is a member of a component also ends when that
// component is gone, whoever started or awaits it, and never begins afterwards; its waiter goes on. A class that isn't
// a component but has routines names the component that it belongs to with a member `Ref<Component> TaskOwner() const`.
// Work that must outlive the component is a free function that takes references.
//
// Rules for authors:
// - A task may be stopped at any wait and isn't told. Clean up in destructors of local objects.
// - Take arguments by value; references are refused by the compiler.
// - Keep a Ref over a wait, never a pointer, and ask it again afterwards.
// - A started task may have ended before its handle is stored: ask IsRunning(), never whether there is a handle.
// - Let no reply write into a routine's locals: it may come after the end.
namespace Engine {

struct Routine;
struct TaskLinks;

class Scheduler;
struct TaskPromise;

// A handle to a routine, started or not. Copies lead to the same one; a routine that nobody starts is dropped.
class Task {
 public:
  using promise_type = TaskPromise;

  Task() = default;
  Task(const Task& other);
  Task(Task&& other) noexcept : routine_(std::exchange(other.routine_, nullptr)) {}
  Task& operator=(Task other) noexcept {
    std::swap(routine_, other.routine_);
    return *this;
  }
  ~Task();

  // Started and not ended.
  bool IsRunning() const;
  // Ends the task; harmless when it has ended. One that stops itself goes on to its next wait.
  void Stop() const;

  friend bool operator==(const Task& a, const Task& b) { return a.routine_ == b.routine_; }

 private:
  friend class Scheduler;
  friend struct TaskPromise;
  friend struct TaskWait;
  friend Task StartTask(const Ref<Component>& owner, Task routine);
  friend Task StartClosure(const Ref<Component>& owner, Task routine, std::shared_ptr<void> closure);

  explicit Task(Routine* routine);

  Routine* routine_ = nullptr;
};

// Something that other code finishes: a load, a request. Asked once a frame whether to wait on.
struct WaitObject {
  virtual ~WaitObject() = default;
  virtual bool keepWaiting() const = 0;
};

struct TimedWait {
  enum Kind : std::uint8_t { Frame, GameTime, RealTime, Condition, Fixed, FrameEnd };
  Kind kind;
  double seconds = 0;
};

template <class Test>
struct ConditionWait {
  Test test;
};

inline TimedWait NextFrame() { return {TimedWait::Frame}; }
inline TimedWait EndOfFrame() { return {TimedWait::FrameEnd}; }
inline TimedWait FixedStep() { return {TimedWait::Fixed}; }
inline TimedWait Seconds(double seconds) { return {TimedWait::GameTime, seconds}; }
inline TimedWait RealSeconds(double seconds) { return {TimedWait::RealTime, seconds}; }
template <std::predicate Test>
ConditionWait<Test> Until(Test test) {
  return {std::move(test)};
}

// A value that a routine hands over by callback.
template <class T>
struct Wanted {
  Task task;
  std::shared_ptr<T> place;
};
// `begin` gets the callback and returns the routine. Nothing comes once the owner is gone.
//   return Want<Ref<Character>>(owner, [&](auto give) { return manager.GetCharacterObject(request, give); });
template <class T, class Owner, class Begin>
Wanted<T> Want(const Owner& owner, const Begin& begin) {
  const auto place = std::make_shared<T>();
  return {begin(Callback<const T&>(owner, [place](const T& given) { *place = given; })), place};
}

// Runs the routine on `owner`, up to its first wait. Where the owner is inactive or gone it doesn't start: the handle
// says that it has ended, and the error log says why.
Task StartTask(const Ref<Component>& owner, Task routine);
void StopTasks(const Ref<Component>& owner);
// Calls `function` later, in scaled seconds, unless the owner's tasks end before.
Task CallLater(const Ref<Component>& owner, double seconds, std::function<void()> function);

// ---- What follows is the machinery.

// A question that the scheduler asks of a sleeping routine, whose frame holds it.
struct Question {
  bool (*isOver)(Question* self);
  std::exception_ptr error;
};

// Which tasks wait for what, and the one place where they go on.
class Scheduler {
 public:
  explicit Scheduler(const Clock& clock) : clock_(clock) {}
  ~Scheduler();

  // The steps of a frame in which tasks go on.
  void RunFrameTasks();
  void RunFixedTasks();
  void RunEndOfFrameTasks();

  // For the life of a component: its object is no longer active; it is gone; its memory is freed.
  void StopOwnedBy(Component& owner);
  void EndRoutinesOf(Component& home);
  void Forget(Component& component);

 private:
  friend class Task;
  friend struct Routine;
  friend struct TaskPromise;
  friend struct TaskWait;
  template <class Test>
  friend struct QuestionWait;
  friend Task StartTask(const Ref<Component>& owner, Task routine);

  // A task that sleeps. Out of date when something else has woken or ended it since: then its number has moved on,
  // and the entry counts as a reference to it. Plain data, since ten thousand of them go through the lists each frame.
  struct Sleeper {
    Routine* task;
    std::uint32_t number;
    std::uint32_t frame;  // in which the wait began
    TimedWait::Kind kind;
    double until;
    Question* question;
  };
  struct WaitList {
    std::vector<Sleeper> asleep;
    std::vector<Sleeper> waking;  // the same memory again each frame
  };

  static void Release(Routine* routine);
  static TaskLinks& LinksOf(Component& component);
  static void LeaveHome(Routine& routine);
  void Start(Routine& task, const Ref<Component>& owner);
  void Run(Routine& task);
  bool GoesOn(Routine& task, Routine& current);
  void Rest(Routine& task);
  void End(Routine& routine);
  void MarkEnded(Routine& routine);
  static void Sleep(Routine& routine, TimedWait wait, Question* question = nullptr);
  void WaitIn(std::vector<Sleeper>& list, Routine& task, TimedWait::Kind kind = TimedWait::Frame, double until = 0,
              Question* question = nullptr);
  void GrowAndWaitIn(std::vector<Sleeper>& list, Routine& task, TimedWait::Kind kind, double until, Question* question);
  bool IsOver(const Sleeper& sleeper) const;
  static bool Ask(Question& question);
  void Wake(WaitList& list);
  void RunReady();
  static bool IsAsleep(const Sleeper& sleeper);

  const Clock& clock_;
  WaitList frame_, fixed_, frameEnd_;
  std::vector<Sleeper> ready_;  // their wait for another task is over
};

template <class Test>
struct QuestionWait : Question {
  QuestionWait(Routine* self, Test condition)
      : Question{[](Question* question) { return static_cast<bool>(static_cast<QuestionWait*>(question)->test()); },
                 {}},
        self(self),
        test(std::move(condition)) {}
  QuestionWait(const QuestionWait&) = delete;

  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<>) { Scheduler::Sleep(*self, {TimedWait::Condition}, this); }
  void await_resume() const {
    if (error) std::rethrow_exception(error);
  }

  Routine* self;
  Test test;
};

struct TaskWait {
  Routine* self;
  Task other;

  bool await_ready() const;
  void await_suspend(std::coroutine_handle<>) const;
  void await_resume() const;
};

template <class T>
struct WantedWait : TaskWait {
  std::shared_ptr<T> place;

  T await_resume() const {
    TaskWait::await_resume();
    return std::move(*place);
  }
};

struct TaskPromise {
  Routine* routine;

  TaskPromise() : TaskPromise(Home{}) {}
  // The first argument of a member routine is the object itself.
  template <class First, class... Rest>
  explicit TaskPromise(First& first, Rest&...) : TaskPromise(Home{HomeOf(first)}) {}

  Task get_return_object() { return Task(routine); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception();

  // Nothing runs between this call and the suspension.
  std::suspend_always await_transform(TimedWait wait) {
    Scheduler::Sleep(*routine, wait);
    return {};
  }
  TaskWait await_transform(Task task) { return {routine, std::move(task)}; }
  template <class T>
  WantedWait<T> await_transform(Wanted<T> wanted) {
    return {{routine, std::move(wanted.task)}, std::move(wanted.place)};
  }
  template <class Test>
  QuestionWait<Test> await_transform(ConditionWait<Test> wait) {
    return {routine, std::move(wait.test)};
  }
  auto await_transform(std::shared_ptr<const WaitObject> object) {
    return await_transform(Until([object = std::move(object)] { return !object || !object->keepWaiting(); }));
  }

 private:
  struct Home {
    Ref<Component> component;
  };
  explicit TaskPromise(Home home);

  template <class First>
  static Ref<Component> HomeOf(First& first) {
    if constexpr (std::derived_from<First, Component>) {
      return const_cast<std::remove_const_t<First>*>(&first);
    } else if constexpr (requires { first.TaskOwner(); }) {
      return first.TaskOwner();
    } else {
      return nullptr;
    }
  }
};

// A closure that is a routine with these arguments. Its type is incomplete here: only its operator can be asked.
template <class T, class... Arguments>
inline constexpr bool isRoutineClosure = requires { static_cast<Task (T::*)(Arguments...) const>(&T::operator()); } ||
                                         requires { static_cast<Task (T::*)(Arguments...)>(&T::operator()); };
template <class Signature, class... Arguments>
inline constexpr bool isRoutineClosure<std::function<Signature>, Arguments...> = false;

template <class T, class... Arguments>
inline constexpr bool mayHoldRoutine =
    std::derived_from<T, Component> || requires(T& t) { t.TaskOwner(); } || isRoutineClosure<T, Arguments...>;

// The compiler passes the object of a member routine as a reference, and all other arguments as they are declared.
template <class... Arguments>
inline constexpr bool haveRoutineArguments = true;
template <class First, class... Rest>
inline constexpr bool haveRoutineArguments<First, Rest...> =
    (!std::is_reference_v<First> || mayHoldRoutine<std::remove_cvref_t<First>, Rest...>) &&
    !(std::is_reference_v<Rest> || ...);

Task StartClosure(const Ref<Component>& owner, Task routine, std::shared_ptr<void> closure);

// Keeps the closure as long as the task needs it.
template <class Closure>
  requires std::is_invocable_r_v<Task, Closure&>
Task StartTask(const Ref<Component>& owner, Closure closure) {
  auto kept = std::make_shared<Closure>(std::move(closure));
  Task routine = (*kept)();
  return StartClosure(owner, std::move(routine), std::move(kept));
}

}  // namespace Engine

template <class... Arguments>
struct std::coroutine_traits<Engine::Task, Arguments...> {
  static_assert(Engine::haveRoutineArguments<Arguments...>,
                "A routine takes its arguments by value. A member routine's class is a component, or names its "
                "component with Ref<Component> TaskOwner() const.");
  using promise_type = Engine::TaskPromise;
};
