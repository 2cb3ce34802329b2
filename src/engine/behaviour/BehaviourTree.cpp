/*
 * Turns the text of a behaviour tree into a flat list of nodes linked by index.
 * RegisterBehaviourTasks fills a table of tasks by name, and ReadNode looks up each leaf there, so
 * tasks must be registered before a tree that uses them is built. What goes wrong while reading
 * leaves the constructor as a std::runtime_error with the tree's name.
 */
#include "engine/behaviour/BehaviourTree.h"

#include "base/JsonValues.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace Engine {

namespace {

std::map<std::string_view, const BehaviourTask*>& Tasks() {
  static std::map<std::string_view, const BehaviourTask*> tasks;
  return tasks;
}

// Serves a tree's variables and a task's parameters alike. Whole numbers become floats too; null,
// a list or an object throws.
BehaviourTree::Variables ReadVariables(const Json& json) {
  BehaviourTree::Variables variables;
  for (const auto& [name, value] : json.items()) {
    BehaviourTree::Variable& variable = variables[name];
    if (value.is_boolean()) {
      variable = value.get<bool>();
    } else if (value.is_number()) {
      variable = value.get<float>();
    } else if (value.is_string()) {
      variable = value.get<std::string>();
    } else {
      throw JsonError(fmt::format("'{}' is neither true or false, nor a number or a text", name));
    }
  }
  return variables;
}

void ReadNode(BehaviourTree& tree, const Json& json, int parent) {
  using Kind = BehaviourTree::Kind;
  const bool isObject = json.is_object() && json.size() == 1;
  if (!isObject && !json.is_string()) throw JsonError("a node is a name, or an object with one name");
  const std::string name = isObject ? json.begin().key() : json.get<std::string>();
  const Json& content = isObject ? json.begin().value() : Json::object();

  // An index, not a reference: adding the children can make the vector move its nodes.
  const auto place = tree.nodes.size();
  tree.nodes.push_back({.parent = parent});
  if (name != "Sequence" && name != "Selector" && name != "Not") {
    const auto found = Tasks().find(name);
    if (found == Tasks().end()) throw JsonError(fmt::format("there is no task '{}'", name));
    tree.nodes[place].task = found->second;
    tree.nodes[place].parameters = ReadVariables(content);
    return;
  }
  tree.nodes[place].kind = name == "Sequence" ? Kind::Sequence : name == "Selector" ? Kind::Selector : Kind::Not;
  // The one child of a Not stands without a list, so it gets one here and shares the loop below.
  const Json children = name == "Not" ? Json::array({content}) : content;
  if (!children.is_array() || children.empty()) throw JsonError(fmt::format("a {} has a list of children", name));
  // A child's whole subtree comes before its next sibling. A Sequence of A, Not B and C gives 0
  // Sequence, 1 A, 2 Not, 3 B, 4 C, where next leads from 1 to 2 and from 2 to 4.
  for (std::size_t i = 0, previous = 0; i < children.size(); ++i) {
    const std::size_t child = tree.nodes.size();
    if (i > 0) tree.nodes[previous].next = static_cast<int>(child);
    ReadNode(tree, children[i], static_cast<int>(place));
    previous = child;
  }
}

}  // namespace

void RegisterBehaviourTasks(std::span<const BehaviourTask> tasks) {
  // Keeps pointers, not copies. A later task of the same name takes the place of the earlier one
  // for trees built afterwards.
  for (const BehaviourTask& task : tasks) Tasks()[task.name] = &task;
}

BehaviourTree::BehaviourTree(std::string_view name, std::string_view text) {
  try {
    const Json json = ParseJson(text);
    if (json.contains("variables")) variables = ReadVariables(json["variables"]);
    restart = json.value("restart", "");
    ReadNode(*this, json.at("tree"), -1);
  } catch (const std::exception& error) {  // of the JSON library, or ours
    throw std::runtime_error(fmt::format("The behaviour tree {} can't be read: {}.", name, error.what()));
  }
}

}  // namespace Engine
