#pragma once
#include "battle/Forward.h"
#include "engine/Object.h"

#include <string>
#include <string_view>
#include <vector>

// The short scripts of an AI's patterns: "wait(2);attack(Attack1)". A pattern has one for each event of its life; the
// commands of an event queue up, and the controller runs them one after another.
namespace AI {

struct AICommandKind;

class AICommand {
 public:
  enum class CommandState : std::int32_t { Start = 0, Update = 1, End = 2 };

  // None for a name that isn't in the table, in any case.
  static std::shared_ptr<AICommand> Make(std::string_view name, std::string_view parameters);

  CommandState State = CommandState::Start;
  bool StaysForever() const;  // nothing behind it runs
  void Do(AIController& controller);
  void Finish(AIController& controller);

  // Its parameters; what is missing or can't be read gives `otherwise`.
  std::string Text(std::size_t index) const { return index < parameters_.size() ? parameters_[index] : std::string(); }
  float Number(std::size_t index, float otherwise) const;
  int Whole(std::size_t index, int otherwise) const;
  bool Flag(std::size_t index, bool otherwise) const;

  // For its kind.
  int updateCount = 0;
  float elapsedTime = 0;
  std::vector<Ref<Character>> targets;

 private:
  const AICommandKind* kind_ = nullptr;
  std::vector<std::string> parameters_;
};

}  // namespace AI
