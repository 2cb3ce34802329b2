/*
 * Checks a ring buffer both from outside, by its elements from oldest to newest, and from inside,
 * by its raw slots. The raw view shows where the next element goes and whether removed slots were
 * overwritten with the filler. Most cases start from FullRing(), which has already wrapped around,
 * so that order and slots differ.
 */
#include "battle/ai/CircularBuffer.h"

#include "engine/World.h"

#include <gtest/gtest.h>

namespace {

using Letters = std::vector<char>;

Letters Elements(const CircularBuffer<char>& ring) {
  Letters elements;
  for (int i = 0; i < ring.Count(); ++i) elements.push_back(ring[i]);
  return elements;
}

// A ring of three that has dropped `a`: the raw slots are d, b, c.
CircularBuffer<char> FullRing() {
  CircularBuffer<char> ring(3, true, '-');
  // The fourth letter finds the ring full and goes into slot 0, in place of the oldest.
  for (const char letter : {'a', 'b', 'c', 'd'}) ring.Push(letter);
  return ring;
}

TEST(CircularBufferTest, KeepsTheNewestAndGivesThemBackFromTheNewestEnd) {
  CircularBuffer<char> ring = FullRing();
  EXPECT_EQ(Elements(ring), (Letters{'b', 'c', 'd'}));
  EXPECT_EQ(ring.RawBuffer(), (Letters{'d', 'b', 'c'}));
  // Turns a raw slot into a place in the order: slot 0 holds d, which is the third element.
  EXPECT_EQ(ring.GetOffset(0), 2);
  EXPECT_TRUE(ring.Pop(false));
  EXPECT_EQ(Elements(ring), (Letters{'b', 'c'}));
  ring.Push('e');
  // After the pop, e reuses slot 0, and f drops b from slot 1. The slots are then e, f, c.
  ring.Push('f');
  EXPECT_EQ(Elements(ring), (Letters{'c', 'e', 'f'}));
  ring.Clear(false);
  EXPECT_EQ(ring.Count(), 0);
  // Clearing starts again at slot 0 and leaves the old letters in the others.
  ring.Push('g');
  EXPECT_EQ(ring.RawBuffer(), (Letters{'g', 'f', 'c'}));
}

TEST(CircularBufferTest, RemovesATailAndResetsItsSlotsOnDemand) {
  struct Case {
    int offset;
    bool reset;
    Letters elements, raw;
  };
  for (const Case& c : {Case{0, true, {}, {'-', '-', '-'}},
                        {1, true, {'b'}, {'-', 'b', '-'}},
                        {1, false, {'b'}, {'d', 'b', 'c'}},
                        {2, true, {'b', 'c'}, {'-', 'b', 'c'}}}) {
    CircularBuffer<char> ring = FullRing();
    // Drops the element at the offset and everything newer. With offset 1 only b stays; the slots
    // of c and d get the filler only if asked.
    EXPECT_TRUE(ring.Pop(c.offset, c.reset));
    EXPECT_EQ(Elements(ring), c.elements);
    EXPECT_EQ(ring.RawBuffer(), c.raw);
  }
}

TEST(CircularBufferTest, ReportsWhatItDoesNotHold) {
  World world;
  struct Owner : Component {};
  RegisterComponent<Owner>();
  std::vector<std::string> errors;
  // The listener needs a component as its owner, hence the world and the little type above.
  LogEvent().Add({SceneObject::Create("listener")->Add<Owner>(),
                  [&errors](const LogEntry& entry) { errors.push_back(entry.text); }});

  CircularBuffer<char> ring = FullRing();
  // Three elements have the offsets 0 to 2, so 3 is already one too many. A refused pop changes
  // nothing.
  EXPECT_FALSE(ring.Pop(3, true));
  EXPECT_FALSE(ring.Pop(-1, true));
  EXPECT_EQ(Elements(ring), (Letters{'b', 'c', 'd'}));
  EXPECT_TRUE(ring.Pop(1, false));
  EXPECT_EQ(ring.GetOffset(2), 1);  // behind the newest, yet not in front of the oldest
  ring.Clear(false);
  EXPECT_FALSE(ring.Pop(false));
  // The texts are compared letter by letter, and there must be no others: neither the successful
  // pop nor GetOffset() may log anything.
  EXPECT_EQ(errors, (std::vector<std::string>{"3 is out of range.", "-1 is out of range.",
                                              "You can not pop for an empty cicular buffer."}));
  EXPECT_THROW(CircularBuffer<char>(0, false, '-'), std::invalid_argument);
}

}  // namespace
