/*
 * Checks how events call their listeners: in which order, for how long, and what happens when a
 * listener changes the event, fails or replaces itself. A listener is tied to an owner in the
 * world and is skipped once that owner is destroyed. The listeners write into the fixture's list,
 * and Take empties it, so each check sees only what came since the last one.
 */
#include "engine/World.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace {

class Listener : public Component {
 public:
  std::vector<std::string>* heard = nullptr;
  void Hear(const std::string& text) { heard->push_back(Host()->Name() + " " + text); }
  void HearAgain(const std::string& text) { heard->push_back(Host()->Name() + " again " + text); }
};

class EventTest : public testing::Test {
 protected:
  using Lines = std::vector<std::string>;

  // The world is a member and exists by now, so the type can be registered in it.
  EventTest() { RegisterComponent<Listener>(); }

  Ref<Listener> Make(const char* name) {
    const Ref<Listener> listener = SceneObject::Create(name)->Add<Listener>();
    listener->heard = &heard;
    return listener;
  }
  Lines Take() { return std::exchange(heard, {}); }

  World world;
  Lines heard;
  Event<const std::string&> event;
};

TEST_F(EventTest, ListenersAreCalledInOrderWhileTheirOwnersExist) {
  const Ref<Listener> a = Make("a"), b = Make("b"), c = Make("c");
  event.Add({a, &Listener::Hear});
  event.Add({b, &Listener::Hear});
  event.Add({b, &Listener::HearAgain});
  event.Add({b, &Listener::Hear});
  event.Bind({c, &Listener::Hear});
  event("1");
  // The bound listener comes first although it was set last, and the same listener may be added
  // more than once.
  EXPECT_EQ(Take(), (Lines{"c 1", "a 1", "b 1", "b again 1", "b 1"}));
  event.Remove({b, &Listener::Hear});
  event.Remove({c, &Listener::Hear});
  SetActive(a, false);
  event("2");
  // Remove takes away the last of the equal listeners and leaves the bound one alone. An inactive
  // owner still hears.
  EXPECT_EQ(Take(), (Lines{"c 2", "a 2", "b 2", "b again 2"}));
  Destroy(b);
  // No frame is needed: the destroyed owner is skipped at once.
  event("3");
  EXPECT_EQ(Take(), (Lines{"c 3", "a 3"}));
  event.RemoveAll();
  event("4");
  EXPECT_EQ(Take(), (Lines{"c 4"}));
}

TEST_F(EventTest, TheListIsTheOneFromBeforeTheCall) {
  const Ref<Listener> a = Make("a"), b = Make("b");
  event.Add({a, [&](const std::string&) {
               event.Add({a, &Listener::HearAgain});
               event.Remove({b, &Listener::Hear});
             }});
  event.Add({b, &Listener::Hear});
  event("1");
  // The removed listener is still called and the added one isn't yet; both changes count from the
  // next call.
  EXPECT_EQ(Take(), (Lines{"b 1"}));
  event("2");
  EXPECT_EQ(Take(), (Lines{"a again 2"}));
}

TEST_F(EventTest, AnExceptionEndsTheEventAndReachesTheRaiser) {
  const Ref<Listener> a = Make("a");
  event.Add({a, [](const std::string&) { throw std::runtime_error("on purpose"); }});
  event.Add({a, &Listener::Hear});
  EXPECT_THROW(event("1"), std::runtime_error);
  EXPECT_EQ(Take(), Lines{});
}

TEST_F(EventTest, ACallbackMayReplaceItself) {
  const Ref<Listener> a = Make("a");
  Callback<> callback;
  // The assignment inside drops the running function, yet its captured text is used afterwards, so
  // the call has to keep the function alive. The text is long enough to lie on the heap. Calling
  // the empty callback does nothing.
  callback = Callback<>(a, [&, text = std::string("a text that is too long to lie in place")] {
    callback = nullptr;
    heard.push_back(text.substr(0, 6));
  });
  callback();
  callback();
  EXPECT_EQ(Take(), (Lines{"a text"}));
}

TEST_F(EventTest, LogEntriesReachTheListenersOnTheGameThreadAlone) {
  const Ref<Listener> a = Make("a");
  LogEvent().Add({a, [&](const LogEntry& entry) {
                    heard.push_back(entry.text);
                    // What a listener logs isn't told to the listeners, or this one would call
                    // itself without end.
                    LogError("from the listener");
                  }});
  LogWarning("direct");
  std::thread([] { LogError("from a thread"); }).join();
  EXPECT_EQ(Take(), (Lines{"direct"}));
  // Entries from other threads wait for the next frame.
  world.RunFrame(0);
  EXPECT_EQ(Take(), (Lines{"from a thread"}));
}

}  // namespace
