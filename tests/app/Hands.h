/*
 * Turns a fighter's intentions into touch events, which it queues in the player's world before it
 * lets him look, so that a frame runs. WalkTo and Fight both move the left thumb through Steer,
 * while Fight and UseSkill take turns with the right one. The map of resting fingers is shared by
 * them all and decides whether a touch goes out as Down, Moved or Up. The current page must be the
 * battle page whenever the controls are asked for.
 */
#pragma once
#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/Flat.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/IngameBattlePage.h"
#include "tests/app/Player.h"
#include "ui/PageManager.h"

// How a player fights: the left thumb on the stick, the right one on the attack and now and then on a skill. Each
// operation lasts a frame or two.
class Hands {
 public:
  explicit Hands(Player& player) : player_(player) {}

  void WalkTo(const Vector3& goal) {
    Steer(goal, 0.3f);
    player_.Look();
  }
  // Goes to his target and strikes.
  void Fight() {
    const Ref<Character> target = Hero()->TargetCharacter();
    // Without a target the goal is where the hero stands, which brings a pushed stick back to its
    // middle.
    Steer(target ? target->Host()->Position() : Hero()->Host()->Position(), 1.5f);
    const auto& attacks = Control()->MeleeAttackButtons;
    const auto attack = std::ranges::find_if(attacks, CanTouch);
    // The thumb stays down afterwards, so the next Fight sends Moved on the button, not a second
    // Down.
    if (attack != attacks.end()) Hold(kRightThumb, MiddleOf(*attack));
    player_.Look();
  }
  // Taps the greatest skill that is ready.
  void UseSkill() {
    for (const auto& skill : Control()->skillButtons | std::views::reverse) {
      if (!skill->IsSkillEnableState || !CanTouch(skill)) continue;
      // The thumb may still rest on an attack button. Unless it is lifted first, Hold would send
      // Moved instead of the Down that begins a tap.
      Lift(kRightThumb);
      player_.Look();
      Hold(kRightThumb, MiddleOf(skill));
      player_.Look();
      return Lift(kRightThumb);
    }
  }
  void Lift() {
    for (const std::int64_t finger : {kLeftThumb, kRightThumb}) Lift(finger);
    player_.Look();
  }

  // What the device does to touches when the player is called away.
  void Cancel() {
    // Emptying the map makes the next Steer or Hold begin with a new Down. No frame runs here, so
    // the caller decides when the events are seen.
    for (const auto& [finger, place] : std::exchange(places_, {})) {
      player_.world->inputs.touches.push_back({finger, Engine::Touch::Phase::Cancelled, place});
    }
  }

  static Ref<Character> Hero() { return Level::IngameManager()->PlayerCharacter; }
  static Ref<IngameControlWidget> Control() {
    return CastTo<IngameBattlePage>(Global::PageManager()->CurrentPage())->_ingameControlWidget;
  }

 private:
  static constexpr std::int64_t kLeftThumb = 1, kRightThumb = 2;

  // Nothing lies over it.
  static bool CanTouch(const Ref<Component>& widget) {
    const Ref<SceneObject> touched = WidgetAt(MiddleOf(widget));
    return touched && touched->IsBelow(*widget->Host());
  }
  static Vector2 MiddleOf(const Ref<Component>& widget) {
    const Ref<Box> box = widget->Host()->Get<Box>();
    const glm::vec2 middle = box->ScreenPosition() + box->Size() / 2.f;
    return ToPixels({middle.x, middle.y});
  }

  void Steer(const Vector3& goal, float near) {
    const Ref<TouchStickWidget> stick = Control()->movingStick;
    // The first call only puts the thumb on the middle of the stick and keeps that place as the
    // origin. Pushing starts with the next call.
    if (!places_.contains(kLeftThumb)) {
      if (CanTouch(stick)) Hold(kLeftThumb, stickAt_ = MiddleOf(stick));
      return;
    }
    const Vector3 way = Flat(goal - Hero()->Host()->Position());
    // Within `near` the push is zero, which also keeps Normalize from a vector without length.
    const Vector3 push = Length(way) > near ? Normalize(way) : Vector3{};
    const Ref<SceneObject> eye = Level::IngameManager()->PlayerCamera->Host();
    // Splits the push along the camera's level axes: a goal straight ahead of the camera gives (0,
    // 1), so the thumb goes to (0, 100) from the middle.
    Hold(kLeftThumb,
         stickAt_ + Vector2{Dot(push, FlatDirection(eye->Right())), Dot(push, FlatDirection(eye->Forward()))} * 100);
  }
  void Hold(std::int64_t finger, Vector2 place) {
    using enum Engine::Touch::Phase;
    // The phase depends on whether the finger is already in the map, so this must come before the
    // place is stored.
    player_.world->inputs.touches.push_back({finger, places_.contains(finger) ? Moved : Down, place});
    places_[finger] = place;
  }
  void Lift(std::int64_t finger) {
    const auto held = places_.find(finger);
    if (held == places_.end()) return;
    player_.world->inputs.touches.push_back({finger, Engine::Touch::Phase::Up, held->second});
    places_.erase(held);
  }

  Player& player_;
  Vector2 stickAt_;
  std::map<std::int64_t, Vector2> places_;  // of the fingers that are down
};
