/*
 * Keeps the current pattern of the phase and works off the commands written for its events.
 * AnalyzePattern decides: a requested id comes first, then the phase's first pattern if one is
 * needed, then the transition of the present pattern. A switch goes through ApplyPattern, which
 * resets the counters and raises the start and end flags. BuildPatternEventCommands turns an
 * event's text into commands in a shared queue, and UpdatePatternEventCommands runs that queue
 * from the front. Patterns need BuildSeconaryInfo before their start conditions are evaluated,
 * since it sets the check functions.
 */
#include "base/Random.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "core/util/Debug.h"
#include "engine/Math.h"
#include "engine/behaviour/BehaviourTreeOwner.h"

#include <numeric>

// Which pattern of its phase the character follows, and the commands of that pattern's events.

namespace AI {

void AIPattern::BuildSeconaryInfo() {
  SkillTypeWeights.resize(kUseSkillTypes);  // what a short row leaves out isn't wanted
  skillTypeBitFlags_ = 0;
  for (std::size_t i = 0; i < kUseSkillTypes; ++i) {
    // One bit for each wanted skill type: weights 0, 5, 0, 2 set bits 1 and 3, which is 10.
    if (SkillTypeWeights[i] > 0) skillTypeBitFlags_ |= 1u << i;
  }
  std::erase_if(StartConditions, [this](AIPatternCondition& condition) {
    const auto type = static_cast<int>(condition.conditionType);
    condition.CheckFunc = FindStartCheck(condition.conditionType);
    // Numbers outside 1 to 26 are logged and removed. A valid one without a check function stays
    // and counts as met in EvaluateStartConditions.
    const bool isValid = type >= 1 && type <= 26;
    if (!isValid) Debug::LogErrorFormat("_conditionType is invalid. ({0}, pattern {1})", type, id);
    return !isValid;
  });
}

// A pattern without start conditions isn't startable by this test. It is reached by a requested or
// named id, or as the first of its phase.
bool AIPattern::EvaluateStartConditions(const AIController* controller) const {
  return controller && !StartConditions.empty() &&
         std::ranges::all_of(StartConditions, [controller](const AIPatternCondition& condition) {
           return !condition.CheckFunc || condition.CheckFunc(*controller, condition);
         });
}

std::shared_ptr<AIPattern> AIController::GetPattern(int patternId) const {
  if (!CurrentBattlePhase) return nullptr;
  const auto found = std::ranges::find(CurrentBattlePhase->Patterns, patternId, &AIPattern::id);
  return found == CurrentBattlePhase->Patterns.end() ? nullptr : *found;
}

std::string AIController::GetPatternName(int patternId) const {
  const auto pattern = GetPattern(patternId);
  return pattern ? pattern->name : "None";
}

// Returns false only when the pattern asks for the end of its phase; keeping the present pattern
// is true as well.
bool AIController::AnalyzePattern(bool selectFirstPattern) {
  ++CurrentPatternUpdateCount;
  // The request is cleared as it is read, so an id that isn't found is logged once and not tried
  // again.
  const int wanted = std::exchange(PatternIdToBeChanged, -1);
  // A phase without patterns keeps whatever pattern is current. If there is none, an empty one is
  // made, with its weights filled to full length, so that currentPattern_ isn't null afterwards.
  if (!CurrentBattlePhase || CurrentBattlePhase->Patterns.empty()) {
    if (currentPattern_) return true;
    const auto pattern = std::make_shared<AIPattern>();
    pattern->BuildSeconaryInfo();
    ApplyPattern(pattern);
    return true;
  }
  if (wanted != -1) {
    if (const auto pattern = GetPattern(wanted)) {
      ApplyPattern(pattern);
      return true;
    }
    Debug::LogErrorFormat("{0} is invalid pattern id", wanted);
    // A wrong id leaves the present pattern alone, unless the caller wants the first one anyway.
    if (!selectFirstPattern) return true;
  }
  if (selectFirstPattern || !currentPattern_) {
    ApplyPattern(CurrentBattlePhase->Patterns.front());
    return true;
  }
  const AIBattlePhasePatternTransition& transition = currentPattern_->aiBattlePhasePatternTransition;
  if (!transition.checker.Check()) return true;
  if (transition.result.phaseFinished) {
    // The pattern stays as it is; the flag is what WAIT_UNTIL_PHASE_FINISH measures.
    requestCurrentBattlePhaseFinished = true;
    return false;
  }
  ApplyPattern(ChooseNextPattern());
  return true;
}

// The one that the present pattern names, else by the phase's own rule, else the first.
std::shared_ptr<AIPattern> AIController::ChooseNextPattern() const {
  const auto& patterns = CurrentBattlePhase->Patterns;
  if (const int id = currentPattern_->aiBattlePhasePatternTransition.result.nextPatternId; id != -1) {
    const auto current = std::ranges::find(patterns, currentPattern_);
    // The search begins behind the present pattern and wraps round, so patterns that share an id
    // take turns. With ids 7, 5, 7 and the first one current, a wish for 7 finds the third. If
    // only the present pattern has the id, the phase's rule decides.
    const std::size_t start = current == patterns.end() ? 0 : static_cast<std::size_t>(current - patterns.begin()) + 1;
    for (std::size_t i = 0; i < patterns.size(); ++i) {
      const auto& pattern = patterns[(start + i) % patterns.size()];
      if (pattern != currentPattern_ && pattern->id == id) return pattern;
    }
  }
  const auto chosen = getNextBattlePhasePatternBySelectType();
  return chosen ? chosen : patterns.front();
}

std::shared_ptr<AIPattern> AIController::getNextBattlePhasePatternBySelectType() const {
  const auto& patterns = CurrentBattlePhase->Patterns;
  // `order` holds positions in the pattern list. The select type only arranges them, and the first
  // whose start conditions hold wins, which may be the present pattern again.
  std::vector<std::size_t> order(patterns.size());
  std::iota(order.begin(), order.end(), 0);
  switch (CurrentBattlePhase->nextPhasePatternSelectType) {
    case 0:
      break;
    case 1: {
      const auto next = std::ranges::find(patterns, currentPattern_->index + 1, &AIPattern::index);
      // With four patterns and the next at position 2 the order becomes 2, 3, 0, 1. Behind the
      // last index nothing is found, and the order starts from 0 again.
      if (next != patterns.end()) std::ranges::rotate(order, order.begin() + (next - patterns.begin()));
      break;
    }
    case 2:
      // A shuffle from the back, so that the first pattern able to start is a random one.
      for (std::size_t i = order.size(); i > 1; --i) {
        std::swap(order[i - 1], order[SharedRandom().Between<std::size_t>(0, i)]);
      }
      break;
    default:
      Debug::LogError(
          fmt::format("Unknown Phase Pattern Select Type : {}", CurrentBattlePhase->nextPhasePatternSelectType));
      return nullptr;
  }
  for (const std::size_t i : order) {
    if (patterns[i]->EvaluateStartConditions(this)) return patterns[i];
  }
  return nullptr;
}

void AIController::ApplyPattern(const std::shared_ptr<AIPattern>& pattern) {
  // Has to come before the exchange, while currentPattern_ is still the one that ends. The first
  // pattern of all has no predecessor and raises no end event.
  if (currentPattern_) HasEndPatternEvent = true;
  prevPattern_ = std::exchange(currentPattern_, pattern);
  currentPatternAge_ = 0;
  CurrentPatternUpdateCount = PatternSkillCount = 0;
  tracingError_ = AI::TracingError::None;
  if (pattern) {
    SetBaseUpdateInterval(baseUpdateInterval_);
    HasStartPatternEvent = true;
  }
  // Only the reporting controller tells the others. The time since the last report then starts
  // anew.
  if (!IsReporting()) return;
  if (const auto network = Owner->NetworkSceneObject->NetworkSceneCharacter()) network->SendAIPhasePhtternInfo();
  sinceReport_ = 0;
}

// Continues a pattern that runs elsewhere: age and counts come from the network values instead of
// 0, no start or end event is raised, and nothing is sent.
void AIController::ApplyPatternFromNetwork(const std::shared_ptr<AIPattern>& pattern) {
  prevPattern_ = std::exchange(currentPattern_, pattern);
  currentPatternAge_ = NetworkPatternAge;
  CurrentPatternUpdateCount = NetworkPatternUpdateCount;
  PatternSkillCount = NetworkPatternSkillCount;
  tracingError_ = AI::TracingError::None;
  if (pattern) SetBaseUpdateInterval(baseUpdateInterval_);
}

void AIController::BuildPatternEventCommands(AIPatternEventType eventType) {
  // The event's number is the position in this table, so its order has to follow
  // AIPatternEventType.
  static constexpr std::string AIPattern::* texts[] = {&AIPattern::OnStartPattern, &AIPattern::OnEndPattern,
                                                       &AIPattern::OnStartUpdate,  &AIPattern::OnTracingError,
                                                       &AIPattern::OnBeforeSkill,  &AIPattern::OnAfterSkill};
  const auto place = static_cast<std::size_t>(eventType);
  // ApplyPattern has already put the ended pattern into prevPattern_ when its end event is built.
  const auto& pattern = eventType == AIPatternEventType::EndPattern ? prevPattern_ : currentPattern_;
  if (place >= std::size(texts) || !pattern) return;
  for (const std::string& piece : StringUtil::Split((*pattern).*texts[place], ";")) {
    const std::size_t open = piece.find('('), close = piece.find(')');
    // "First(2);Second" gives only First with the parameter 2; a piece without both parentheses is
    // skipped.
    if (open == piece.npos || close == piece.npos) continue;
    const std::string_view parameters = close > open ? std::string_view(piece).substr(open + 1, close - open - 1) : "";
    if (auto command = AICommand::Make(std::string_view(piece).substr(0, open), parameters)) {
      commands_.push_back(std::move(command));
    }
  }
}

// A command may empty the queue that it stands in.
void AIController::UpdatePatternEventCommands() {
  if (IsSkillExecuting()) return;
  while (!commands_.empty()) {
    // A copy of the pointer keeps the command alive if the queue is emptied while it runs.
    const std::shared_ptr<AICommand> command = commands_.front();
    // A fresh command is run twice on its first turn: once to get out of Start and once for its
    // first step.
    if (command->State == AICommand::CommandState::Start) command->Do(*this);
    command->Do(*this);
    // An unfinished command keeps its place and holds up those behind it until the next call.
    // Finished ones are worked off in the same call.
    if (command->StaysForever() || command->State != AICommand::CommandState::End) return;
    command->Finish(*this);
    // Without the comparison, a queue that was emptied and refilled meanwhile would lose a new
    // command.
    if (!commands_.empty() && commands_.front() == command) commands_.pop_front();
  }
}

}  // namespace AI
