/*
 * Turns a short text of states into an animator controller whose states move and fade a widget.
 * Set has ControllerOf write the controller's text and gives the result to the host's Animator. On
 * entering a state, WidgetState notes where the box is and where it belongs, moves it there over
 * the given seconds and then calls the state's operation, if it has one, on the host or the
 * nearest parent that knows it.
 */
#include "engine/widgets/WidgetStates.h"

#include "base/Numbers.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/widgets/Box.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <sstream>

namespace Engine {

namespace {

// Target has to know each of these; one that it doesn't know counts as "here".
constexpr std::string_view kPlaces[] = {"here", "gone", "left", "right", "up", "down"};

void CallAbove(Ref<SceneObject> object, std::string_view operation) {
  for (; object; object = object->Parent()) {
    for (const Ref<Component>& component : object->GetAll<Component>()) {
      // The first component that has the operation ends the search. If none has it, nothing
      // happens.
      if (FindNamedOperation(component->Type(), operation)) return void(CallOperation(component, operation));
    }
  }
}

glm::vec2 ScreenSize(const Box& box) {
  Ref<Box> top = box.Host()->Get<Box>();
  // Climbs as long as each parent has a box, and takes the size of the last one.
  for (Ref<SceneObject> above = box.Host()->Parent(); above && above->Get<Box>(); above = above->Parent()) {
    top = above->Get<Box>();
  }
  return top->Size();
}

// Brings the widget to the place of its state. Menus go on moving during a pause.
class WidgetState : public StateBehaviour {
 public:
  std::string place, operation;
  float seconds = 0;

  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(WidgetState, place, operation, seconds);
    return fields;
  }

  void OnStateEnter(Animator& animator, const StateInfo&, int layer) override {
    Box& box = *animator.Host()->Get<Box>();
    passed_ = 0;
    isOver_ = false;
    // Starts from wherever the box is now, so a movement that is interrupted goes on without a
    // jump.
    from_ = {box.offset, box.look.alpha};
    to_ = Target(box);
    // What has just appeared is there already.
    if (!animator.IsInTransition(layer)) from_ = to_;
    // A widget that is there already still lets its seconds pass before the operation is called.
    Show(box, 0);
  }

  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override {
    // Keeps a state that isn't the layer's current one from moving the box too.
    if (state.path != animator.CurrentState(layer).path) return;
    if (isOver_) return KeepAway(*animator.Host()->Get<Box>());
    passed_ += Time().unscaledDelta;
    const float way = seconds > 0 ? std::min(1.f, passed_ / seconds) : 1;
    Show(*animator.Host()->Get<Box>(), way);
    if (way < 1) return;
    // Set first, so that the operation is called once for each time the state is entered. The call
    // comes last, and nothing here touches the box after it.
    isOver_ = true;
    if (!operation.empty()) CallAbove(animator.Host(), operation);
  }

 private:
  struct Pose {
    glm::vec2 offset{0};
    float alpha = 1;
  };

  Pose Target(Box& box) const {
    // The offset is taken off to get the place at rest, or a box that is already away would be
    // measured from there. On a screen 800 wide, a box from 300 to 500 goes left by -500 and right
    // by 800 - 300 = 500, just out of sight.
    const glm::vec2 corner = box.ScreenPosition() - box.offset, end = corner + box.Size(), screen = ScreenSize(box);
    if (place == "gone") return {{0, 0}, 0};
    if (place == "left") return {{-end.x, 0}};
    if (place == "right") return {{screen.x - corner.x, 0}};
    if (place == "up") return {{0, -end.y}};
    if (place == "down") return {{0, screen.y - corner.y}};
    return {};
  }

  // The screen may have been turned.
  void KeepAway(Box& box) {
    // Measures anew in each frame after the movement. A widget whose target has no offset is left
    // alone.
    if (to_.offset != glm::vec2(0)) box.offset = Target(box).offset;
  }

  void Show(Box& box, float way) const {
    // After half the time 0.5 cubed, an eighth of the way, is left. At 1 nothing is left, so it
    // arrives exactly.
    const float left = std::pow(1 - way, 3.f);  // starts fast
    box.offset = glm::mix(to_.offset, from_.offset, left);
    box.look.alpha = std::lerp(to_.alpha, from_.alpha, left);
  }

  Pose from_, to_;
  float passed_ = 0;
  bool isOver_ = false;
};

// The controller's text. Transitions are kept short: the widget moves by itself.
std::string ControllerOf(std::string_view text) {
  using Json = nlohmann::json;
  Json controller = {{"triggers", Json::array()}, {"bools", Json::array()}, {"states", Json::object()}};
  std::istringstream steps{std::string(text)};
  // Steps are split at commas, words at blanks. "shown here 0.3, !shown gone 0.2" makes two states
  // that follow one bool, "shown"; the first is the start.
  for (std::string step; std::getline(steps, step, ',');) {
    std::istringstream words(step);
    std::string name, place, seconds, operation;
    words >> name >> place >> seconds >> operation;
    // Missing seconds count as 0. An empty step has no place and therefore throws.
    const std::optional<float> time = seconds.empty() ? 0 : Numbers::Read<float>(seconds);
    if (std::ranges::find(kPlaces, place) == std::end(kPlaces) || !time) {
      throw std::runtime_error(fmt::format("'{}' is no \"STATE PLACE SECONDS OPERATION\"", step));
    }
    // Cuts off the leading "!", as true counts as 1 here.
    const std::string flag = name.substr(name.starts_with('!'));
    // A name follows a bool if it has the "!" itself or the text holds it with one; otherwise it
    // becomes a trigger.
    const bool followsFlag = flag != name || text.find('!' + flag) != text.npos;
    Json& state = controller["states"][name];
    state["do"] = {
        {{behaviourTypeOf<WidgetState>.name, {{"place", place}, {"seconds", *time}, {"operation", operation}}}}};
    state["from"] = {fmt::format("any when {} in 0.01{}", name, followsFlag ? "" : " again")};
    if (!controller.contains("start")) controller["start"] = name;
    controller[followsFlag ? "bools" : "triggers"].push_back(flag);
  }
  return controller.dump();
}

}  // namespace

ComponentParts WidgetStates::Parts() {
  static constexpr Member fields[] = MEMBERS(WidgetStates, states);
  return {fields, {}};
}

void WidgetStates::Set(std::string text) {
  states = std::move(text);
  controller_ = std::make_unique<AnimatorController>(
      states, ControllerOf(states), [](std::string_view) { return ""; }, [](std::string_view) { return nullptr; });
  Host()->GetOrAdd<Animator>()->SetController(controller_.get());
}

void WidgetStates::OnCreated() {
  // Only the text is among the fields in Parts, so the controller is built from it here unless Set
  // has already done so.
  if (!controller_) Set(states);  // the copy of a template
}

void RegisterWidgetStates() {
  // The controller's text refers to this behaviour by its registered name.
  RegisterBehaviour<WidgetState>();
  RegisterComponent<WidgetStates>();
}

}  // namespace Engine
