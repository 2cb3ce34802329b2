#pragma once
#include <cstdint>

// The keys that play a battle, by what they do. Fingers and the mouse play through the widgets of the battle's page.
enum class InputAxis : std::uint8_t { Horizontal, Vertical, HorizontalAim, VerticalAim, Wheel };
enum class InputButton : std::uint8_t {
  MeleeAttack,
  Skill0,
  Skill1,
  Skill2,
  Skill3,
  Skill4,
  CompanionSkill1,
  CompanionSkill2,
  CompanionSkill3,
  AutoBattle
};

// From -1 to 1; the wheel counts its steps in this frame. Nothing is pressed while the player types a text.
float Axis(InputAxis axis);
bool IsHeld(InputButton button);
bool WasReleased(InputButton button);  // in this frame
