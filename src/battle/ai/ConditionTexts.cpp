/*
 * Turns the text of table cells into conditions and into the results that follow from them. A
 * condition cell is a row of comparisons in parentheses with and/or between them: the checker
 * parser cuts it at the parentheses, hands each pair to the condition parser and the text between
 * two pairs to the connective parser. Result cells are lists of commands split at semicolons,
 * which ReadResults passes one by one to the phase or pattern parser. Parsing only fills the
 * structures given to it; nothing is measured here.
 */
#include "base/Numbers.h"
#include "battle/ai/AIController.h"
#include "battle/animation/AnimatorHash.h"
#include "core/util/Debug.h"

#include <cmath>

// How the AI's tables write conditions and what follows from them.

static constexpr Enumerator conditionTypes[] = {{"ALWAYS", 0},
                                                {"NEVER", 1},
                                                {"HP", 2},
                                                {"HP_RATIO", 3},
                                                {"EP", 4},
                                                {"EP_RATIO", 5},
                                                {"TARGET_HP", 6},
                                                {"TARGET_HP_RATIO", 7},
                                                {"TARGET_EP", 8},
                                                {"TARGET_EP_RATIO", 9},
                                                {"TARGET_DISTANCE", 10},
                                                {"TARGET_LOOK_AT_ME", 11},
                                                {"GAMETIME", 12},
                                                {"PHASETIME", 13},
                                                {"PATTERNTIME", 14},
                                                {"USESKILL", 15},
                                                {"WAIT_UNTIL_PHASE_FINISH", 16},
                                                {"WAIT_UNTIL_PATTERN_FINISH", 17}};
constinit const Type TypeFor<AI::AIConditionType>::type = EnumType<AI::AIConditionType>(conditionTypes);

// These numbers are also positions in ComparisonToken, because ParseStringToAICondition casts a
// token's position to this type. Renumbering one means reordering the other.
static constexpr Enumerator compareTypes[] = {{"EQUAL", 0}, {"LESS_EQUAL", 1}, {"NOT_EQUAL", 2}, {"GREATER_EQUAL", 3},
                                              {"LESS", 4},  {"GREATER", 5},    {"NEVER", 6},     {"ALWAYS", 7}};
constinit const Type TypeFor<AI::AIConditionCompareType>::type = EnumType<AI::AIConditionCompareType>(compareTypes);

namespace AI {

// Infinity and NaN count as unreadable too and give `otherwise`. A NaN in a condition would make
// EQUAL, LESS and GREATER fail alike.
float ReadNumber(std::string_view text, float otherwise) {
  const auto number = Numbers::Read<float>(text);
  return number && std::isfinite(*number) ? *number : otherwise;
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  // The unsigned char matters: std::tolower is undefined for the negative values that a plain char
  // may have.
  std::ranges::transform(lower, lower.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return lower;
}

// `removed` is a set of characters, not a word: "( HP 5 )" without "() " gives "HP5".
static std::string Without(std::string_view text, std::string_view removed) {
  std::string rest(text);
  std::erase_if(rest, [removed](char letter) { return removed.find(letter) != removed.npos; });
  return rest;
}

// Compares the counts alone, not the order: ")(" passes, and the caller's loop then stops because
// no closing one follows.
bool AIController::checkSyntax(std::string_view commandLine) {
  const auto opened = std::ranges::count(commandLine, '('), closed = std::ranges::count(commandLine, ')');
  if (opened == closed) return true;
  Debug::LogErrorFormat("Syntax error! Bracers count mismatch (:{0}, ):{1}, {2}", opened, closed, commandLine);
  return false;
}

// Returns whether the parentheses matched, not whether a condition was found: text without any
// gives true and leaves the checker as it was. Conditions are appended to those the checker
// already holds.
bool AIController::ParseStringToAIConditionChecker(std::string_view commandLine, AIConditionChecker& checker) {
  if (!checkSyntax(commandLine)) return false;
  for (std::size_t open = commandLine.find('('); open != commandLine.npos;) {
    const std::size_t close = commandLine.find(')', open);
    if (close == commandLine.npos) break;
    AICondition condition;
    // An unreadable condition is left out while its neighbours and the connective still count, so
    // "(bad) and (good)" checks the good one alone.
    if (ParseStringToAICondition(commandLine.substr(open, close + 1 - open), condition)) {
      checker.aiConditions.push_back(condition);
    }
    open = commandLine.find('(', close);
    if (open != commandLine.npos) {
      ParseStringToAICheckConditionType(commandLine.substr(close + 1, open - close - 1), checker);
    }
  }
  return true;
}

bool AIController::ParseStringToAICondition(std::string_view commandLine, AICondition& condition) {
  // The enumerator names are capitals without spaces, so the text is brought to that form before a
  // name is cut from it.
  std::string text = Without(commandLine, "() ");
  std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::toupper(letter); });
  // The first token found anywhere in the text decides, and its position becomes the compare type.
  // A token that is part of a longer one therefore has to stand behind it in ComparisonToken.
  for (std::size_t i = 0; i < ComparisonToken.size(); ++i) {
    const std::size_t at = text.find(ComparisonToken[i]);
    if (at == text.npos) continue;
    const std::string name = text.substr(0, at);
    auto type = FindEnumerator<AIConditionType>(name);
    // A number may stand in the name's place: 3 gives HP_RATIO. Its range isn't checked here;
    // CheckCondition answers false for a number it has no case for.
    if (const auto number = Numbers::Read<std::int32_t>(name)) type = static_cast<AIConditionType>(*number);
    if (!type) {
      Debug::LogErrorFormat("An AI condition can't be measured: {0}", commandLine);
      return false;
    }
    condition.conditionType = *type;
    condition.compareType = static_cast<AIConditionCompareType>(i);
    const std::string value = text.substr(at + ComparisonToken[i].size());
    condition.value = ReadNumber(Without(value, "%"));
    // HP with 50% becomes HP_RATIO with 0.5, which fits the fractions that RatioOf measures.
    // HP_RATIO with 50% ends up the same, as only its value changes.
    if (value.find('%') != value.npos) {
      changeConditionTypeToRatioType(condition);
      condition.value /= 100;
    }
    return true;
  }
  // Text without a comparison is dropped without a log entry.
  return false;
}

bool AIController::ParseStringToAICheckConditionType(std::string_view command, AIConditionChecker& checker) {
  using Connective = AIConditionChecker::CheckConditionType;
  // The first connective found holds for the whole checker: "(A) and (B) or (C)" demands all
  // three.
  if (checker.checkConditionType != Connective::NONE) return true;
  const std::string text = ToLower(command);
  // Found as a part of the text, so spaces around it don't matter. Without either word the type
  // stays NONE, which Check treats like OR.
  if (text.find("and") != text.npos) {
    checker.checkConditionType = Connective::AND;
  } else if (text.find("or") != text.npos) {
    checker.checkConditionType = Connective::OR;
  }
  return checker.checkConditionType != Connective::NONE;
}

// Each ratio stands behind its absolute value.
void AIController::changeConditionTypeToRatioType(AICondition& condition) {
  switch (condition.conditionType) {
    case AIConditionType::HP:
    case AIConditionType::EP:
    case AIConditionType::TARGET_HP:
    case AIConditionType::TARGET_EP:
      condition.conditionType = static_cast<AIConditionType>(static_cast<int>(condition.conditionType) + 1);
      break;
    // Types that are ratios already, or have none, stay as they are, but the caller still divides
    // their value by 100.
    default:
      break;
  }
}

// Calls `apply` with the name and the argument of each command. Names aren't trimmed.
template <class Apply>
static void ReadResults(std::string_view commandLine, const Apply& apply) {
  // "SetPhase(Two);SetTrigger(Go)" calls `apply` with setphase and Two, then with settrigger and
  // Go. Names are lowered for the comparison, while arguments keep their case because
  // FindBattlePhase matches names exactly.
  for (const std::string& piece : StringUtil::Split(commandLine, ";", StringUtil::SplitOption::RemoveEmptyEntries)) {
    const std::size_t open = piece.find('(');
    if (open == piece.npos) {
      Debug::LogErrorFormat("An AI result has no parentheses: {0}", piece);
      continue;
    }
    const std::string_view behind = std::string_view(piece).substr(open + 1);
    // A second opening parenthesis ends the argument, and closing ones and spaces are taken out
    // wherever they stand, so "(a b)" gives "ab".
    apply(ToLower(piece.substr(0, open)), Without(behind.substr(0, behind.find('(')), "() "));
  }
}

bool AIController::ParseStringToAIConditionBattlePhaseResult(std::string_view commandLine,
                                                             AIConditionBattlePhaseResult& result) {
  ReadResults(commandLine, [&result](const std::string& name, const std::string& argument) {
    // Other command names are passed over, a repeated one overwrites the earlier, and a field
    // whose command is missing keeps its value. The method returns true in each case.
    if (name == "setphase") result.nextPhaseName = argument;
    if (name == "settrigger") {
      // Name and hash come from the same TriggerData because both are used: UpdateBattlePhase
      // tests the name for emptiness but fires the hash.
      const TriggerData trigger(argument);
      result.transitionTriggerName = trigger.name;
      result.transitionTriggerNameHash = trigger.hash;
    }
  });
  return true;
}

bool AIController::ParseStringToAIConditionBattlePhasePatternResult(std::string_view commandLine,
                                                                    AIConditionBattlePhasePatternResult& result) {
  ReadResults(commandLine, [&result](const std::string& name, const std::string& argument) {
    // Only the name is stored. ChooseNextPattern goes by nextPatternId, which has to be filled in
    // separately.
    if (name == "setpattern") result.nextPatternName = argument;
    // The argument is ignored, but the parentheses are needed, or ReadResults drops the command.
    if (name == "setphasefinished") result.phaseFinished = true;
  });
  return true;
}

}  // namespace AI
