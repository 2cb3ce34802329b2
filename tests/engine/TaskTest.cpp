/*
 * Checks how coroutine tasks start, wait, stop, fail and end together with their owners. Routines
 * write what happens to them into one global list through Say, and Goodbye adds a line when a
 * routine's local objects go, so a test can compare the exact order of events. TakeLines returns
 * the list and empties it, which has to happen before the step under test if earlier lines should
 * not count. The fixture owns a World with two objects that carry a Worker each, and time passes
 * only when a test runs frames, by default of 10 milliseconds.
 */
#include "engine/World.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

namespace {

using Lines = std::vector<std::string>;

Lines lines;

void Say(std::string line) { lines.push_back(std::move(line)); }
Lines TakeLines() { return std::exchange(lines, {}); }

// Says when the local objects of a routine are destroyed.
struct Goodbye {
  std::string name;
  ~Goodbye() { Say(name + " cleaned up"); }
};

class Worker : public Component {
 public:
  Task inner;

  // Says its number before each wait, so two frames give "x 0" at the start, "x 1" after one frame
  // and the end after the second. With 0 frames it ends without waiting. The name is taken by
  // value, because the routine still reads it after the caller has gone on.
  Task Count(std::string name, int frames) {
    const Goodbye goodbye{name};
    for (int i = 0; i < frames; ++i) {
      Say(name + " " + std::to_string(i));
      co_await NextFrame();
    }
    Say(name + " ends");
  }

  // Holds the awaited task by value in its own frame. A routine that was not started yet begins at
  // the co_await and goes down with this one.
  Task Outer(std::string name, Task awaited) {
    const Goodbye goodbye{name};
    Say(name + " waits");
    co_await awaited;
    Say(name + " goes on");
  }
};

// A part that a component holds.
class Part {
 public:
  explicit Part(Ref<Component> owner) : owner_(owner) {}
  Ref<Component> TaskOwner() const { return owner_; }
  // The condition stays false, so this routine can end only by being cut off, here with the
  // component that TaskOwner names.
  Task Wait() {
    co_await Until([] { return false; });
  }

 private:
  Ref<Component> owner_;
};

// With 0 frames the exception comes before the first wait, while StartTask or the waiter is still
// beginning the routine.
Task Fail(int frames) {
  for (int i = 0; i < frames; ++i) co_await NextFrame();
  throw std::runtime_error("on purpose");
}

class TaskTest : public testing::Test {
 protected:
  TaskTest() {
    RegisterComponent<Worker>();
    a = SceneObject::Create("a")->Add<Worker>();
    b = SceneObject::Create("b")->Add<Worker>();
    // Drops lines that an earlier test left in the global list.
    TakeLines();
  }

  void Frames(int count, double seconds = 0.01) {
    for (int i = 0; i < count; ++i) world.RunFrame(seconds);
  }

  // Declared before the references, so the world is destroyed after them.
  World world;
  Ref<Worker> a, b;
};

TEST_F(TaskTest, ATaskRunsAtOnceToItsFirstWaitAndThenOnceAFrame) {
  const Task task = StartTask(a, a->Count("x", 2));
  EXPECT_TRUE(task.IsRunning());
  EXPECT_EQ(TakeLines(), (Lines{"x 0"}));
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"x 1"}));
  Frames(1);
  EXPECT_FALSE(task.IsRunning());
  EXPECT_EQ(TakeLines(), (Lines{"x ends", "x cleaned up"}));
  EXPECT_FALSE(StartTask(a, a->Count("y", 0)).IsRunning());
}

TEST_F(TaskTest, EveryWaitEndsInItsStep) {
  struct Case {
    const char* name;
    TimedWait wait;
    int framesOfTenMilliseconds;
  };
  // The last number counts frames of 10 milliseconds: 0.035 seconds are over in the fourth frame,
  // at 0.04. A wait of no seconds still takes one frame.
  const Case cases[] = {
      {"next frame", NextFrame(), 1},  {"no seconds", Seconds(0), 1},     {"seconds", Seconds(0.035), 4},
      {"real", RealSeconds(0.035), 4}, {"end of frame", EndOfFrame(), 1}, {"fixed", FixedStep(), 2},
  };
  for (const Case& test : cases) {
    const Task task = StartTask(a, [&test]() -> Task { co_await test.wait; });
    int frames = 0;
    // The limit of 10 turns a wait that doesn't end into a failed comparison instead of an endless
    // loop.
    for (; task.IsRunning() && frames < 10; ++frames) Frames(1);
    EXPECT_EQ(frames, test.framesOfTenMilliseconds) << test.name;
    Frames(frames % 2);  // an even number of frames: the fixed steps fall on the same ones again
  }
  // With the game's time standing still, Seconds makes no progress while RealSeconds goes on.
  Time().scale = 0;
  const Task scaled = StartTask(a, []() -> Task { co_await Seconds(0.01); });
  const Task real = StartTask(a, []() -> Task { co_await RealSeconds(0.01); });
  Frames(3);
  EXPECT_TRUE(scaled.IsRunning());
  EXPECT_FALSE(real.IsRunning());
}

TEST_F(TaskTest, AWaitBegunInItsOwnStepEndsAFrameLater) {
  StartTask(a, []() -> Task {
    for (int i = 0; i < 3; ++i) {
      // Each wait begins inside the step that would fulfil it. If it could end in that same step,
      // all three lines would come in one frame.
      co_await EndOfFrame();
      Say("end " + std::to_string(i));
    }
  });
  bool isOver = true;
  StartTask(a, [&isOver]() -> Task {
    // A condition that is already true is still asked only in the next frame, so nothing has been
    // said before it.
    co_await Until([&isOver] { return isOver; });
    Say("fulfilled");
  });
  EXPECT_EQ(TakeLines(), Lines{});
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"fulfilled", "end 0"}));
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"end 1"}));
}

TEST_F(TaskTest, TasksGoOnInTheOrderInWhichTheirWaitsBegan) {
  // The co_await binds tighter than the comma, so Say runs after the wait. All three routines are
  // due in the second frame, and the third comes last because its second wait began only in the
  // first frame.
  StartTask(a, []() -> Task { co_await Seconds(0.015), Say("first"); });
  StartTask(a, []() -> Task {
    co_await NextFrame();
    co_await NextFrame();
    Say("third");
  });
  StartTask(b, []() -> Task { co_await Seconds(0.015), Say("second"); });
  Frames(2);
  EXPECT_EQ(TakeLines(), (Lines{"first", "second", "third"}));
}

TEST_F(TaskTest, AnUnstartedRoutineBelongsToItsWaiterAndAStartedOneDoesNot) {
  // The inner routine is passed on unstarted, so it runs on behalf of the waiter: stopping the
  // waiter destroys the inner one first and then the waiter itself.
  Task waiter = StartTask(a, a->Outer("waiter", a->Count("inner", 5)));
  waiter.Stop();
  EXPECT_EQ(TakeLines(), (Lines{"waiter waits", "inner 0", "inner cleaned up", "waiter cleaned up"}));
  const Task started = StartTask(b, b->Count("started", 1));
  waiter = StartTask(a, a->Outer("waiter", started));
  const Task other = StartTask(a, a->Outer("other", started));
  // Stopping one waiter leaves a task that was started on its own running, and the other waiter
  // goes on in the frame in which that task ends.
  waiter.Stop();
  TakeLines();
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"started ends", "started cleaned up", "other goes on", "other cleaned up"}));
  // Waiting for a task that is already over doesn't suspend at all: all three lines are there
  // without a frame.
  StartTask(a, a->Outer("late", started));
  EXPECT_EQ(TakeLines(), (Lines{"late waits", "late goes on", "late cleaned up"}));
}

TEST_F(TaskTest, ATaskThatEndsItselfGoesOnToItsNextWait) {
  enum Way { Stop, StopAll, Deactivate, DestroyHost };
  for (const Way way : {Stop, StopAll, Deactivate, DestroyHost}) {
    const Ref<Worker> host = SceneObject::Create("host")->Add<Worker>();
    Task task;
    // The task is captured by reference because it is assigned only after this routine has been
    // made. The captures live in the lambda object, not in the routine's frame, so the lambda has
    // to outlast the routine.
    const auto end = [&task, host, way]() -> Task {
      const Goodbye goodbye{"inner"};
      co_await NextFrame();
      if (way == Stop) task.Stop();
      if (way == StopAll) StopTasks(host);
      if (way == Deactivate) SetActive(host, false);
      if (way == DestroyHost) Destroy(host->Host());
      // IsRunning is false at once, yet the code runs on to its next co_await, since its local
      // objects can't be destroyed while it is still using them. Then the inner routine is cleaned
      // up before the outer one.
      Say(task.IsRunning() ? "runs" : "ended");
      co_await Task();  // would be over at once
      Say("never");
    };
    task = StartTask(host, host->Outer("outer", end()));
    TakeLines();
    Frames(2);
    EXPECT_EQ(TakeLines(), (Lines{"ended", "inner cleaned up", "outer cleaned up"})) << way;
  }
}

TEST_F(TaskTest, ATaskMayEndWhileItStartsAnother) {
  Task first;
  first = StartTask(a, [&]() -> Task {
    const Goodbye goodbye{"first"};
    co_await NextFrame();
    // StartTask runs the second routine up to its first wait, so it stops the first while the
    // first is still inside this call. The first has no further wait and therefore reaches its
    // end, and only then is it cleaned up.
    StartTask(b, [&]() -> Task {
      first.Stop();
      Say("second stops the first");
      co_return;
    });
    Say("first goes on to its end");
  });
  Frames(2);
  EXPECT_EQ(TakeLines(), (Lines{"second stops the first", "first goes on to its end", "first cleaned up"}));
}

TEST_F(TaskTest, AMemberRoutineEndsWithItsComponentAndItsWaiterGoesOn) {
  Part part(b);
  // Four routines wait in a chain, and only "member" belongs to b. Destroying b takes it and the
  // "deep" one that it waits for, although "deep" is a routine of a. "middle" then goes on in the
  // next frame as if its wait were over.
  StartTask(a, a->Outer("outer", a->Outer("middle", b->Outer("member", a->Count("deep", 9)))));
  StartTask(a, a->Outer("waits for part", part.Wait()));
  TakeLines();
  Destroy(b);
  EXPECT_EQ(TakeLines(), (Lines{"deep cleaned up", "member cleaned up"}));
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"middle goes on", "middle cleaned up", "outer goes on", "outer cleaned up",
                                "waits for part goes on", "waits for part cleaned up"}));
}

TEST_F(TaskTest, TasksEndWithTheActivityOfTheirObjectNotWithTheComponent) {
  const Task task = StartTask(a, a->Count("x", 99));
  SetEnabled(a, false);
  Frames(1);
  EXPECT_TRUE(task.IsRunning());
  SetActive(a, false);
  EXPECT_FALSE(task.IsRunning());
  TakeLines();
  // On an inactive object the routine doesn't even begin, so neither Count nor its Goodbye says a
  // word.
  EXPECT_FALSE(StartTask(a, a->Count("y", 1)).IsRunning());
  EXPECT_EQ(TakeLines(), Lines{});
  EXPECT_FALSE(StartTask(Ref<Worker>(), Fail(0)).IsRunning());
}

TEST_F(TaskTest, AWaiterReceivesTheExceptionAlsoFromBeforeItsWait) {
  const auto waitFor = [](Task task) -> Task {
    try {
      co_await task;
      Say("no exception");
    } catch (const std::exception& error) {
      Say(error.what());
    }
  };
  const Task failing = StartTask(a, Fail(1));
  // Fails during StartTask. The exception doesn't leave that call but stays with the task for a
  // later waiter.
  const Task unheard = StartTask(a, Fail(0));
  EXPECT_FALSE(unheard.IsRunning());
  StartTask(a, waitFor(failing));
  StartTask(a, waitFor(Fail(0)));
  StartTask(a, waitFor(unheard));
  StartTask(a, [&]() -> Task {
    // An exception thrown by the condition comes out of the co_await that asked it and passes on
    // to the waiter like any other.
    co_await waitFor(
        []() -> Task { co_await Until([]() -> bool { throw std::runtime_error("the question fails"); }); }());
  });
  // These two come from Fail(0), awaited directly, and from the task that had failed before anyone
  // waited. Fail(1) needs a frame more.
  EXPECT_EQ(TakeLines(), (Lines{"on purpose", "on purpose"}));
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"the question fails", "on purpose"}));
}

TEST_F(TaskTest, AQuestionMayEndTheTaskThatAsksIt) {
  const Task task = StartTask(a, [host = a]() -> Task {
    const Goodbye goodbye{"asker"};
    co_await Until([host] {
      // Destroys the owner while the condition is still being evaluated, so the routine that holds
      // this condition may be destroyed only after the call has returned.
      DestroyNow(host->Host());
      return true;
    });
    Say("never");
  });
  Frames(1);
  EXPECT_FALSE(task.IsRunning());
  EXPECT_EQ(TakeLines(), (Lines{"asker cleaned up"}));
}

// Does something when it is destroyed: as a local object, or as an argument once its routine is over.
struct AtEnd {
  explicit AtEnd(std::function<void()> function) : function(std::move(function)) {}
  // Empties the source explicitly, because a moved std::function may keep its target, and the
  // function would then run once for each object.
  AtEnd(AtEnd&& other) noexcept : function(std::exchange(other.function, nullptr)) {}
  ~AtEnd() {
    if (function) function();
  }
  std::function<void()> function;
};

// Arguments are moved into the routine's frame and destroyed with it, so the function runs when
// the awaited routine is already gone.
Task Keep(AtEnd /*atEnd*/, Task awaited) { co_await awaited; }

TEST_F(TaskTest, ADestructorMayEndTheRestOfItsTask) {
  struct Case {
    const char* name;
    bool destroyMember;  // cuts off the inner routines, otherwise they end by themselves
  };
  for (const Case& test : {Case{"cut off", true}, Case{"over", false}}) {
    const Ref<Worker> member = SceneObject::Create("member")->Add<Worker>();
    Task task;
    const auto stop = [&task] {
      task.Stop();
      Say("stopped");
    };
    // The chain is outer, member, Keep, deep. Destroying Keep's argument calls Stop on the whole
    // task while part of the chain is already being taken down, and still each routine must be
    // cleaned up once, from the inside out.
    task = StartTask(a, a->Outer("outer", member->Outer("member", Keep(AtEnd(stop), b->Count("deep", 1)))));
    TakeLines();
    if (test.destroyMember) Destroy(member);
    Frames(2);
    Lines expected = {"deep cleaned up", "stopped", "member cleaned up", "outer cleaned up"};
    if (!test.destroyMember) expected.insert(expected.begin(), "deep ends");
    EXPECT_EQ(TakeLines(), expected) << test.name;
  }
}

TEST_F(TaskTest, AnExceptionIsLoggedWhenItsOnlyWaiterWasStopped) {
  LogEvent().Add({b, [](const LogEntry& entry) { Say(entry.text); }});
  const Task failing = StartTask(a, Fail(1));
  // The waiter would have received the exception. Once it is stopped nobody is left to hear it, so
  // the text goes to the log.
  StartTask(a, a->Outer("waiter", failing)).Stop();
  TakeLines();
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"on purpose"}));
}

TEST_F(TaskTest, AMemberRoutineOfWhatIsGoneNeverBegins) {
  Part part(b);
  Worker& member = *b;
  Destroy(b);
  // The owner given here is alive, but the component behind the part is gone, and that alone keeps
  // the routine from starting.
  EXPECT_FALSE(StartTask(a, part.Wait()).IsRunning());
  StartTask(a, a->Outer("outer", member.Count("member", 1)));
  EXPECT_EQ(TakeLines(), (Lines{"outer waits", "outer goes on", "outer cleaned up"}));
}

TEST(TaskHandleTest, AHandleMayOutliveTheWorld) {
  // Declared outside the block, so both handles are destroyed after the world: one of a task that
  // ran in it, one of a routine that was not begun.
  Task started, unstarted;
  {
    World world;
    RegisterComponent<Worker>();
    started = StartTask(SceneObject::Create("a")->Add<Worker>(), Fail(9));
    unstarted = Fail(9);
  }
  started.Stop();
  EXPECT_FALSE(started.IsRunning());
}

// What a routine would only refer to may be gone after its first wait.
static_assert(Engine::haveRoutineArguments<Worker&, int, Ref<Worker>>);
static_assert(Engine::haveRoutineArguments<const Part&, std::string>);
static_assert(Engine::haveRoutineArguments<std::function<void()>>);
static_assert(!Engine::haveRoutineArguments<const std::function<void()>&>);
static_assert(!Engine::haveRoutineArguments<const std::function<Task()>&>);
static_assert(!Engine::haveRoutineArguments<const Callback<int>&>);
static_assert(!Engine::haveRoutineArguments<Worker&, const std::string&>);

TEST_F(TaskTest, ASceneChangeEndsTheTasksOfTheOldScene) {
  KeepAcrossScenes(b->Host());
  StartTask(a, a->Count("old", 9));
  // The kept routine waits for one that belongs to the old scene. When that is cut off, the kept
  // one goes on instead of waiting for good.
  StartTask(b, b->Outer("kept", a->Count("member of the old", 9)));
  // Due within the next frame, but the scene changes first and takes the call with its owner.
  CallLater(a, 0.001, [] { Say("never"); });
  world.ChangeScene("next", [] { return std::vector<Ref<SceneObject>>(); });
  TakeLines();
  Frames(1);
  EXPECT_EQ(TakeLines(), (Lines{"old cleaned up", "member of the old cleaned up", "kept goes on", "kept cleaned up"}));
}

}  // namespace
