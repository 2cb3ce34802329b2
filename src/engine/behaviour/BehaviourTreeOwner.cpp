/*
 * Runs a behaviour tree one task at a time. Update passes time on to Tick, which gives the running
 * task its step. End only marks that task as ended and calls its stop; the caller then hands the
 * result to Go, which climbs the parents until one wants a sibling, and Begin descends to the
 * first task there. A running_ of -1 means that the tree rests and the next tick starts at node 0.
 */
#include "engine/behaviour/BehaviourTreeOwner.h"

#include "engine/World.h"

#include <fmt/format.h>

namespace Engine {

ComponentParts BehaviourTreeOwner::Parts() {
  static constexpr Member fields[] = MEMBERS(BehaviourTreeOwner, tree, updateInterval);
  return {fields};
}

const BehaviourTree& BehaviourTreeOwner::Tree() {
  // Read at the first call and kept, so a later change of `tree` has no effect. The variables are
  // copied, which gives each owner a blackboard of its own.
  if (!read_) {
    const auto text = World::Current().files.ReadContent("behaviours/" + tree + ".json");
    if (!text) throw std::runtime_error(fmt::format("The content has no behaviour tree {}.", tree));
    read_ = std::make_shared<BehaviourTree>(tree, *text);
    variables_ = read_->variables;
  }
  return *read_;
}

bool BehaviourTreeOwner::Set(std::string_view name, BehaviourTree::Variable value) {
  const auto found = variables_.find(name);
  if (found == variables_.end() || found->second.index() != value.index()) return false;
  found->second = std::move(value);
  return true;
}

void BehaviourTreeOwner::Update() {
  sinceTick_ += Time().delta;
  if (sinceTick_ < updateInterval) return;
  // What exceeds the interval is dropped: at 0.5 with frames of 0.2 a tick comes in every third
  // frame.
  sinceTick_ = 0;
  Tick();
}

void BehaviourTreeOwner::Tick() {
  const BehaviourTree& tree = Tree();
  if (const bool* restarts = Get<bool>(tree.restart); restarts && *restarts) {
    // Cleared first, so that one request restarts once. Interrupt leaves running_ at -1, and the
    // root begins in this same tick.
    Set(tree.restart, false);
    Interrupt();
  }
  if (running_ < 0) return Begin(0);
  const int node = running_;
  ++updateCount_;
  BehaviourRun run(*this, node);
  if (const auto update = tree.nodes[node].task->update) update(run);
  // The step may have interrupted the tree, and then its result must not lead on.
  if (running_ == node && isEnded_) Go(node, hasSucceeded_);
}

// Starts the first task at or below the node, and those that follow while each ends at once.
void BehaviourTreeOwner::Begin(int node) {
  // Needs read_, which Tick has loaded. Children follow their parent in the array, so counting up
  // reaches the first task below.
  const BehaviourTree& tree = *read_;
  while (tree.nodes[node].kind != BehaviourTree::Kind::Task) ++node;
  BehaviourRun run(*this, node);
  const BehaviourTask& task = *tree.nodes[node].task;
  // A check is answered on the spot and never becomes the running node, so neither execute nor
  // stop is called for it.
  if (task.check) return Go(node, task.check(run));
  running_ = node;
  // Reset before execute, which may already end the task.
  isEnded_ = hasSucceeded_ = note_ = false;
  updateCount_ = 0;
  startTime_ = Time().now;
  if (task.execute) task.execute(run);
  if (running_ == node && isEnded_) Go(node, hasSucceeded_);
}

// From a node that has ended to the one that its parents want next. Behind the last one the tree rests until the next
// tick, so that a tree whose tasks all end at once can't run forever.
void BehaviourTreeOwner::Go(int node, bool hasSucceeded) {
  running_ = -1;
  const auto& nodes = read_->nodes;
  for (; nodes[node].parent >= 0; node = nodes[node].parent) {
    const BehaviourTree::Kind kind = nodes[nodes[node].parent].kind;
    // A failed check below a Not in a Sequence: the Not turns false into true, and the Sequence
    // then begins the Not's next sibling. Other parents go on after a failure.
    if (kind == BehaviourTree::Kind::Not) {
      hasSucceeded = !hasSucceeded;
    } else if (nodes[node].next >= 0 && hasSucceeded == (kind == BehaviourTree::Kind::Sequence)) {
      return Begin(nodes[node].next);
    }
  }
}

void BehaviourTreeOwner::End(bool hasSucceeded) {
  if (running_ < 0 || isEnded_) return;
  // Set before stop runs, so that an End from within it does nothing.
  isEnded_ = true;
  hasSucceeded_ = hasSucceeded;
  BehaviourRun run(*this, running_);
  if (const auto stop = read_->nodes[running_].task->stop) stop(run);
}

void BehaviourTreeOwner::Interrupt() {
  // End needs running_ to find the task, so it comes first.
  End(false);
  running_ = -1;
}

float BehaviourRun::ElapsedTime() const { return static_cast<float>(Time().now - owner_.startTime_); }

static const std::string* BoundTo(const BehaviourTree::Variable& parameter) {
  const auto* text = std::get_if<std::string>(&parameter);
  return text && text->starts_with('$') ? text : nullptr;
}

const BehaviourTree::Variable* BehaviourRun::Find(std::string_view parameter) const {
  const auto found = node_.parameters.find(parameter);
  if (found == node_.parameters.end()) return nullptr;
  const std::string* bound = BoundTo(found->second);
  if (!bound) return &found->second;
  // "$speed" reads the variable "speed".
  const auto variable = owner_.variables_.find(std::string_view(*bound).substr(1));
  return variable == owner_.variables_.end() ? nullptr : &variable->second;
}

void BehaviourRun::Set(std::string_view parameter, BehaviourTree::Variable value) {
  const auto found = node_.parameters.find(parameter);
  if (found == node_.parameters.end()) return;
  if (const std::string* bound = BoundTo(found->second))
    owner_.Set(std::string_view(*bound).substr(1), std::move(value));
}

}  // namespace Engine
