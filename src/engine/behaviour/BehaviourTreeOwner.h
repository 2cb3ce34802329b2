#pragma once
#include "engine/ComponentType.h"
#include "engine/behaviour/BehaviourTree.h"

#include <memory>

namespace Engine {

// Runs a behaviour tree while it is on. Switched off, it ends what is going on, and begins anew when it is on again.
class BehaviourTreeOwner : public Component {
 public:
  std::string tree = "Fight";  // the name of its text
  float updateInterval = 0;    // seconds between two ticks; 0 is every frame

  // Throws where its text is missing or can't be read.
  const BehaviourTree& Tree();
  void Tick();
  void Restart() { Interrupt(); }  // with the next tick

  // The blackboard. A variable keeps the type that it has in the tree's text: nothing else can be set, nor unknown
  // ones.
  template <class T>
  const T* Get(std::string_view name) const {
    const auto found = variables_.find(name);
    return found == variables_.end() ? nullptr : std::get_if<T>(&found->second);
  }
  bool Set(std::string_view name, BehaviourTree::Variable value);

  static ComponentParts Parts();
  void OnDisabled() override { Interrupt(); }
  void Update() override;

 private:
  friend class BehaviourRun;

  void Begin(int node);
  void Go(int node, bool hasSucceeded);
  void End(bool hasSucceeded);
  void Interrupt();

  std::shared_ptr<const BehaviourTree> read_;
  BehaviourTree::Variables variables_;
  float sinceTick_ = 0;
  int running_ = -1;  // the node of the action that goes on
  bool isEnded_ = false, hasSucceeded_ = false, note_ = false;
  int updateCount_ = 0;
  double startTime_ = 0;
};

// One task at work, as its steps see it.
class BehaviourRun {
 public:
  BehaviourRun(BehaviourTreeOwner& owner, int node) : owner_(owner), node_(owner.read_->nodes[node]) {}

  BehaviourTreeOwner& Owner() const { return owner_; }
  // The first end of a run counts. `stop` runs inside the call, and then the rest of the present step.
  void End(bool hasSucceeded) { owner_.End(hasSucceeded); }
  void Succeed() { End(true); }
  void Fail() { End(false); }
  float ElapsedTime() const;             // seconds since its start
  bool& Note() { return owner_.note_; }  // what the task wants to remember; false at its start
  bool IsFirstUpdate() const { return owner_.updateCount_ == 1; }

  template <class T>
  T Get(std::string_view parameter, T otherwise = {}) const {
    const BehaviourTree::Variable* found = Find(parameter);
    const T* value = found ? std::get_if<T>(found) : nullptr;
    return value ? *value : otherwise;
  }
  void Set(std::string_view parameter, BehaviourTree::Variable value);

 private:
  const BehaviourTree::Variable* Find(std::string_view parameter) const;

  BehaviourTreeOwner& owner_;
  const BehaviourTree::Node& node_;
};

}  // namespace Engine
