/*
 * Translates the axes and buttons of a battle into the keys held or released in the current input.
 */
#include "battle/control/GameInput.h"

#include "engine/Input.h"
#include "engine/World.h"

#include <array>

// In the order of the enumerations.
static constexpr std::array<std::array<int, 2>, 4> axisKeys{{{'a', 'd'}, {'s', 'w'}, {'q', 'e'}, {'g', 't'}}};
// Skill0 has place 1 and so key '1'; CompanionSkill1 has place 6 and key '7'.
static constexpr std::array<int, 10> buttonKeys{' ', '1', '2', '3', '4', '5', '7', '8', '9', 'b'};

static bool IsTyping() { return World::Current().typing.isOn; }

float Axis(InputAxis axis) {
  const Input& input = Inputs();
  // Comes before the lookup, as the wheel has no pair of keys, and before the typing test, so it
  // turns while typing too.
  if (axis == InputAxis::Wheel) return input.wheel;
  if (IsTyping()) return 0;
  const auto [less, more] = axisKeys[static_cast<std::size_t>(axis)];
  // Both keys together give 0.
  return static_cast<float>(input.keysHeld.contains(more)) - static_cast<float>(input.keysHeld.contains(less));
}

bool IsHeld(InputButton button) {
  return !IsTyping() && Inputs().keysHeld.contains(buttonKeys[static_cast<std::size_t>(button)]);
}

bool WasReleased(InputButton button) {
  return !IsTyping() && Inputs().keysUp.contains(buttonKeys[static_cast<std::size_t>(button)]);
}
