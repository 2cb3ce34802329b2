#include "engine/Task.h"

#include "engine/Log.h"
#include "engine/World.h"

#include <algorithm>
#include <fmt/format.h>
#include <utility>

namespace Engine {

// One coroutine. A started task is a chain of them: the started one, what it awaits, what that awaits.
struct Routine {
  struct Links {
    Routine* previous = nullptr;
    Routine* next = nullptr;
  };

  // First what every step reads.
  std::coroutine_handle<> frame;
  Routine* task = nullptr;   // the started one that it runs in, which may be itself
  Routine* outer = nullptr;  // what awaits it there
  int references = 0;
  bool ended = false;

  // Of a started one:
  bool executing = false;    // its frames must not be freed now; falling asleep ends it
  std::uint32_t number = 0;  // of its present sleep
  Routine* innermost = nullptr;
  Component* owner = nullptr;

  Component* home = nullptr;
  Links homeLinks;
  std::vector<Scheduler::Sleeper> waiters;  // other tasks that wait for its end
  std::exception_ptr error;
  std::shared_ptr<void> closure;
  Links ownerLinks;

  void FreeFrame() {
    if (const auto old = std::exchange(frame, nullptr)) old.destroy();
    closure.reset();
  }
};

namespace {

template <Routine::Links Routine::* links>
struct RoutineList {
  Routine* first = nullptr;
  Routine* last = nullptr;

  void Add(Routine& routine) {
    (routine.*links).previous = last;
    (last ? (last->*links).next : first) = &routine;
    last = &routine;
  }
  void Remove(Routine& routine) {
    const Routine::Links old = std::exchange(routine.*links, {});
    (old.previous ? (old.previous->*links).next : first) = old.next;
    (old.next ? (old.next->*links).previous : last) = old.previous;
  }
};

}  // namespace

// What a component owns, and the running routines that are its members.
struct TaskLinks {
  RoutineList<&Routine::ownerLinks> owned;
  RoutineList<&Routine::homeLinks> members;
};

// ---- Handles

Task::Task(Routine* routine) : routine_(routine) {
  if (routine_) ++routine_->references;
}

Task::Task(const Task& other) : Task(other.routine_) {}

Task::~Task() {
  if (routine_) Scheduler::Release(routine_);
}

bool Task::IsRunning() const { return routine_ && routine_->task && !routine_->ended; }

void Task::Stop() const {
  if (routine_ && !routine_->ended) World::Current().tasks.End(*routine_);
}

Task StartTask(const Ref<Component>& owner, Task routine) {
  if (!routine.routine_) throw std::logic_error("There is no routine to start.");
  World::Current().tasks.Start(*routine.routine_, owner);
  return routine;
}

Task StartClosure(const Ref<Component>& owner, Task routine, std::shared_ptr<void> closure) {
  routine.routine_->closure = std::move(closure);
  return StartTask(owner, std::move(routine));
}

void StopTasks(const Ref<Component>& owner) {
  if (owner) World::Current().tasks.StopOwnedBy(*owner);
}

Task CallLater(const Ref<Component>& owner, double seconds, std::function<void()> function) {
  return StartTask(owner, [=]() -> Task {
    co_await Seconds(seconds);
    function();
  });
}

// ---- What a coroutine calls

TaskPromise::TaskPromise(Home home) : routine(new Routine) {
  routine->frame = std::coroutine_handle<TaskPromise>::from_promise(*this);
  if (Component* component = home.component.Get()) {
    routine->home = component;
    Scheduler::LinksOf(*component).members.Add(*routine);
  } else {
    routine->ended = home.component.Id() != 0;  // a member of what is gone never begins
  }
}

void TaskPromise::unhandled_exception() { routine->error = std::current_exception(); }

// A routine that was ended while it ran stops at its next wait, also at one that would be over at once.
bool TaskWait::await_ready() const { return !self->ended && (!other.routine_ || other.routine_->ended); }

void TaskWait::await_suspend(std::coroutine_handle<>) const {
  if (self->ended) return;
  Routine& awaited = *other.routine_;
  Routine* task = self->task;
  if (awaited.task) {
    World::Current().tasks.WaitIn(awaited.waiters, *task);
  } else {
    awaited.task = task;
    awaited.outer = self;
    task->innermost = &awaited;
  }
}

void TaskWait::await_resume() const {
  if (other.routine_ && other.routine_->error) std::rethrow_exception(other.routine_->error);
}

// ---- Running

TaskLinks& Scheduler::LinksOf(Component& component) {
  if (!component.tasks_) component.tasks_ = new TaskLinks;
  return *component.tasks_;
}

void Scheduler::LeaveHome(Routine& routine) {
  if (Component* home = std::exchange(routine.home, nullptr)) home->tasks_->members.Remove(routine);
}

void Scheduler::Start(Routine& task, const Ref<Component>& owner) {
  if (task.task || task.ended) return;
  if (!owner || owner->doomed_ || !owner->Host()->IsActiveInScene()) {
    LogError(fmt::format("A task of {} was not started: its owner is {}.", owner ? owner->Type().name : "a component",
                         owner ? "inactive" : "gone"));
    End(task);
    return;
  }
  task.task = task.innermost = &task;
  task.owner = owner.Get();
  LinksOf(*owner).owned.Add(task);
  ++task.references;  // until its last frame is freed
  Run(task);
}

void Scheduler::Release(Routine* routine) {
  if (--routine->references > 0) return;
  // Nobody can start it any more. What its frame holds may lead back here, so it goes first.
  ++routine->references;
  routine->ended = true;
  LeaveHome(*routine);
  routine->FreeFrame();
  delete routine;
}

// Lets the task go on to its next wait, through the ends of the routines that it awaited.
void Scheduler::Run(Routine& task) {
  Routine* current = nullptr;
  task.executing = true;
  do {
    current = task.innermost;
    current->frame.resume();
  } while (task.executing && GoesOn(task, *current));
}

// Whether more of the task runs now: `current` has ended, was ended, or awaits another routine. It doesn't sleep.
bool Scheduler::GoesOn(Routine& task, Routine& current) {
  const bool isDone = current.frame.done();
  if (isDone && current.error) {
    const bool isHeard = !current.ended && (current.outer || std::ranges::any_of(current.waiters, IsAsleep));
    if (!isHeard) ReportTaskError(*task.owner, current.error);
  }
  if (isDone && !current.ended) {
    MarkEnded(current);
    task.innermost = current.outer;
    current.FreeFrame();  // the destructor of an argument may end the task
  }
  if (task.innermost && !task.innermost->ended) return true;
  Rest(task);
  return false;
}

// Frees what was ended while the task ran. Where only an inner routine was, the one that awaits it goes on later.
void Scheduler::Rest(Routine& task) {
  task.executing = true;  // destructors may end more of it, which this loop then frees in its turn
  while (task.innermost && task.innermost->ended) {
    Routine* inner = std::exchange(task.innermost, task.innermost->outer);
    inner->FreeFrame();
  }
  task.executing = false;
  if (task.innermost) {
    WaitIn(ready_, task);
  } else {
    Release(&task);
  }
}

// Ends a routine and all that it awaits within its task, whoever asks for it.
void Scheduler::End(Routine& routine) {
  if (routine.ended) return;
  const Task keep(&routine);
  Routine* task = routine.task;
  if (!task) {
    MarkEnded(routine);
    routine.FreeFrame();
    return;
  }
  for (Routine* inner = task->innermost; !routine.ended; inner = inner->outer) MarkEnded(*inner);
  ++task->number;
  if (task->executing) return;
  ++task->references;  // for the list in which it sleeps
  Rest(*task);
}

void Scheduler::MarkEnded(Routine& routine) {
  routine.ended = true;
  LeaveHome(routine);
  if (routine.task == &routine) routine.owner->tasks_->owned.Remove(routine);
  for (const Sleeper& waiter : std::exchange(routine.waiters, {})) ready_.push_back(waiter);
}

// The task's present sleep begins. Ten thousand do so each frame: the list grows in a call of its own, and the entry is
// built in place, since copies stall where they follow the writes.
void Scheduler::WaitIn(std::vector<Sleeper>& list, Routine& task, TimedWait::Kind kind, double until,
                       Question* question) {
  if (list.size() == list.capacity()) [[unlikely]]
    return GrowAndWaitIn(list, task, kind, until, question);
  if (list.size() == list.capacity()) __builtin_unreachable();  // says so to the compiler
  task.executing = false;
  list.emplace_back(&task, ++task.number, static_cast<std::uint32_t>(clock_.frame), kind, until, question);
}

[[gnu::noinline]] void Scheduler::GrowAndWaitIn(std::vector<Sleeper>& list, Routine& task, TimedWait::Kind kind,
                                                double until, Question* question) {
  list.reserve(list.size() * 2 + 16);
  WaitIn(list, task, kind, until, question);
}

// The routine's task sleeps from now on. One that was ended while it ran is only suspended.
void Scheduler::Sleep(Routine& routine, TimedWait wait, Question* question) {
  if (routine.ended) return;
  Scheduler& self = World::Current().tasks;
  WaitList& list = wait.kind == TimedWait::Fixed      ? self.fixed_
                   : wait.kind == TimedWait::FrameEnd ? self.frameEnd_
                                                      : self.frame_;
  const double start = wait.kind == TimedWait::GameTime ? self.clock_.now : self.clock_.sinceStart;
  self.WaitIn(list.asleep, *routine.task, wait.kind, start + wait.seconds, question);
}

bool Scheduler::IsAsleep(const Sleeper& sleeper) { return sleeper.task->number == sleeper.number; }

inline bool Scheduler::IsOver(const Sleeper& sleeper) const {
  if (sleeper.kind >= TimedWait::Fixed) return true;
  if (sleeper.frame == static_cast<std::uint32_t>(clock_.frame)) return false;
  if (sleeper.kind == TimedWait::Frame) return true;
  if (sleeper.kind == TimedWait::GameTime) return clock_.now >= sleeper.until;
  if (sleeper.kind == TimedWait::RealTime) return clock_.sinceStart >= sleeper.until;
  return Ask(*sleeper.question);
}

bool Scheduler::Ask(Question& question) {
  try {
    return question.isOver(&question);
  } catch (...) {
    question.error = std::current_exception();
    return true;
  }
}

// Those that begin to wait meanwhile stand behind the others, for the next time.
void Scheduler::Wake(WaitList& list) {
  std::swap(list.asleep, list.waking);
  std::size_t kept = 0;
  for (const Sleeper& sleeper : list.waking) {
    Routine& task = *sleeper.task;
    if (!IsAsleep(sleeper)) {
      Release(&task);
      continue;
    }
    task.executing = true;  // a question lies in its frame, and may end it
    const bool isOver = IsOver(sleeper);
    if (!IsAsleep(sleeper)) {
      Rest(task);
    } else if (isOver) {
      Run(task);
    } else {
      task.executing = false;
      list.waking[kept++] = sleeper;
    }
  }
  list.waking.resize(kept);
  if (kept > 0) {
    list.waking.insert(list.waking.end(), list.asleep.begin(), list.asleep.end());
    std::swap(list.asleep, list.waking);
    list.waking.clear();
  }
  RunReady();
}

void Scheduler::RunReady() {
  for (std::size_t i = 0; i < ready_.size(); ++i) {
    Routine& task = *ready_[i].task;
    if (IsAsleep(ready_[i])) {
      Run(task);
    } else {
      Release(&task);
    }
  }
  ready_.clear();
}

Scheduler::~Scheduler() {
  for (const WaitList* list : {&frame_, &fixed_, &frameEnd_}) {
    for (const Sleeper& sleeper : list->asleep) Release(sleeper.task);
  }
  for (const Sleeper& sleeper : ready_) Release(sleeper.task);
}

void Scheduler::RunFrameTasks() { Wake(frame_); }
void Scheduler::RunFixedTasks() { Wake(fixed_); }
void Scheduler::RunEndOfFrameTasks() { Wake(frameEnd_); }

// ---- The life of components

void Scheduler::StopOwnedBy(Component& owner) {
  while (owner.tasks_ && owner.tasks_->owned.first) End(*owner.tasks_->owned.first);
}

void Scheduler::EndRoutinesOf(Component& home) {
  while (home.tasks_ && home.tasks_->members.first) End(*home.tasks_->members.first);
}

void Scheduler::Forget(Component& component) {
  StopOwnedBy(component);
  EndRoutinesOf(component);
  delete std::exchange(component.tasks_, nullptr);
}

}  // namespace Engine
