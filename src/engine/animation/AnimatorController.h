#pragma once
#include "engine/Object.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/StateBehaviour.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What an animator plays, kept as text. One file holds a whole character:
//
//   {"like": "Animators/Humanoid",                      all of that controller; what follows is added to it
//    "clips": "Motions/Humanoid",
//    "triggers": ["Hit"], "bools": ["IsMoving"], "floats": {"ForwardSpeed": 0}, "ints": {"RangeAttackCount": 3},
//    "states": {
//      "Idle": {"clip": "BattleIdle", "to": ["Move when IsMoving in 0.15"]},
//      "Move": {"clip": "Walk 0.5, Run 1 by ForwardSpeed", "to": ["Idle when !IsMoving in 0.2"]},
//      "Hurt": {"from": ["any when Hit in 0.05 again"], "to": ["Idle at 0.9"], "states": {      a machine
//        "Light": {"clip": "Hit", "speed": 1.2, "do": ["HitMotionState"],
//                  "events": ["0.1 OnAnimationEvent Groan"]}}}},
//    "layers": {"Arms": {"bones": ["Chest"], "weight": 1, "states": {...}}}}
//
// The file itself is the layer "Base". A layer with `ik` runs the inverse-kinematics pass.
//
// A state has `clip`, `speed`, `speedBy` (a float parameter that multiplies it), `loop` (otherwise the clip's), `do`
// (its behaviours: "Type", or {"Type": {fields}}) and `events` ("SECONDS OPERATION ARGUMENT", in the clip's own time).
// `clears` names flags that are put out when it is entered, since nobody consumes a trigger that came at a wrong time.
// A machine has `states`, `start` (otherwise the first one), `clears`, and `do`, heard for every state inside.
//
// Transitions are written where they start (`to`) or where they end (`from`): "OTHER [when CONDITION...] [at LOOPS]
// [in SECONDS] [again]". All conditions must hold: Flag, !Flag, Number>1, Number<1, Number=1. `at` waits until so much
// of the clip has been played, `in` is the length of the fade (0.1), and `again` also restarts the state that plays.
// What starts at a machine holds for every state inside; `any` is the whole layer. Outer ones go before inner ones.
//
// `like` names one controller or several. Objects are joined by their keys, lists grow by what they lack, null removes.
namespace Engine {

enum class ParameterKind : std::uint8_t { Trigger, Bool, Float, Int };

// Triggers and bools are one stored flag; a transition consumes it where it is declared a trigger.
struct Parameter {
  std::string name;
  std::int32_t hash = 0;
  ParameterKind kind = ParameterKind::Bool;
  float number = 0;        // the first value of a float
  std::int32_t whole = 0;  // of everything else
};

class AnimatorController : public Asset {
 public:
  using ReadText = std::function<std::string(std::string_view path)>;
  using FindMotions = std::function<Ref<MotionSet>(std::string_view path)>;

  // `readText` gives the texts of those that it is like. Throws std::runtime_error that names the file and the place.
  AnimatorController(std::string name, std::string_view text, const ReadText& readText, const FindMotions& findMotions);

  struct Condition {
    int parameter;
    char test;  // '+' set, '-' not set, '>', '<', '='
    float value;
  };
  struct Transition {
    int target = 0;  // as it is written: a state, or a machine
    float at = -1;   // none below 0
    float fade = 0.1f;
    bool again = false;
    std::vector<Condition> conditions;
  };
  struct Event {
    float time;
    std::string operation, argument;
  };
  struct BlendedClip {
    const AnimationClip* clip;
    float value;  // of the parameter at which it plays alone
  };
  // A state, or a machine of states. The first node of a layer is the layer itself.
  struct Node {
    std::string name;
    int parent = -1;
    std::int32_t path = 0, nameHash = 0;
    bool isMachine = false;
    int start = -1;  // the state that it leads to; a state leads to itself
    float speed = 1;
    int speedBy = -1, blendBy = -1;
    bool loops = false;
    std::vector<BlendedClip> clips;  // by value
    std::vector<Event> events;       // by time
    std::vector<Transition> transitions;
    std::vector<int> behaviours;
    std::vector<int> clears;  // parameters
    std::vector<int> line;    // from the layer down to this node
  };
  struct Layer {
    std::string name;
    int node;
    float weight;
    BoneSet bones;
    bool ik = false;  // runs the inverse-kinematics pass
  };
  struct Behaviour {
    const BehaviourType* type;
    std::unique_ptr<StateBehaviour> original;  // with the fields that the text sets
  };

  // The text of a controller and of all those that it is like, in one that needs no others.
  static std::string Join(std::string_view name, std::string_view text, const ReadText& readText);

  int FindParameter(std::int32_t hash) const;  // -1 for none
  // False once its clips have been unloaded: then it can't play.
  bool HasClips() const { return motions || !needsClips_; }

  Ref<MotionSet> motions;
  std::vector<Parameter> parameters;
  std::vector<Node> nodes;
  std::vector<Layer> layers;
  std::vector<Behaviour> behaviours;
  std::vector<int> drivenByClips;  // float parameters

 private:
  bool needsClips_ = false;
  std::vector<std::pair<std::int32_t, int>> byHash_;
};

}  // namespace Engine
