#pragma once
#include "engine/Forward.h"

#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// What decides the order of somebody's activities, kept as text in the content's folder "behaviours":
//
//   {"restart": "NeedResetUpdate",                             begins again when this variable is set, and takes it
//   back
//    "variables": {"NeedResetUpdate": false, "Skill": "None"},
//    "tree": {"Sequence": [
//      "LookAround",                                           a task
//      {"Selector": [{"Choose": {"Out": "$Skill", "Seconds": 2}}, "GiveUp"]},
//      {"Not": "IsTired"}]}}
//
// A sequence goes on until one of its children fails, a selector until one succeeds. A task takes its parameters from
// the text, or from the variable that stands there after a $; what it gives out goes into that variable.
namespace Engine {

class BehaviourRun;

// A leaf of the trees: an action, or a condition, which only has `check`. An action goes on until it ends itself. It is
// first updated in the tick after its start; `stop` runs at its end, whatever brought that about.
struct BehaviourTask {
  std::string_view name;
  void (*execute)(BehaviourRun& run) = nullptr;
  void (*update)(BehaviourRun& run) = nullptr;
  void (*stop)(BehaviourRun& run) = nullptr;
  bool (*check)(BehaviourRun& run) = nullptr;
  std::string (*info)(BehaviourRun& run) = nullptr;  // of a condition, for people
};

// The tasks must outlive the program's trees.
void RegisterBehaviourTasks(std::span<const BehaviourTask> tasks);

class BehaviourTree {
 public:
  using Variable = std::variant<bool, float, std::string>;
  using Variables = std::map<std::string, Variable, std::less<>>;

  // Throws std::runtime_error that names the text and what is wrong.
  BehaviourTree(std::string_view name, std::string_view text);

  enum class Kind : std::uint8_t { Sequence, Selector, Not, Task };
  struct Node {
    Kind kind = Kind::Task;
    int parent = -1, next = -1;  // -1 for none
    const BehaviourTask* task = nullptr;
    Variables parameters = {};
  };
  std::vector<Node> nodes;  // parents before their children; the first child follows its parent at once
  Variables variables;
  std::string restart;
};

}  // namespace Engine
