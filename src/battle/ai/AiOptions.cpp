/*
 * Reads option text and writes the settings that it names into an AI controller or a battle phase.
 * The text is a list of commands with semicolons between them, such as "Set(DoNotMove, true)".
 * Apply takes one command apart, looks its name up in the options table and calls the setter for
 * the kind of target at hand. A setter returns false for a value that it can't use, which Apply
 * logs; a bad command doesn't stop those after it.
 */
#include "base/Numbers.h"
#include "battle/ai/AIController.h"
#include "battle/ai/AiTables.h"
#include "core/util/Debug.h"

#include <cmath>

namespace CharacterInfoHelper {

namespace {

using AI::AIController;
using AI::BattlePhase;

// False for a value that it can't use.
template <class Target>
using Setter = bool (*)(Target& target, const std::string& value);

// On failure the target keeps its old value. A bool takes only "true" or "false", in upper or
// lower case, so "1" fails. Other types are read as a float, and infinity and NaN are refused.
template <class Target>
bool Assign(Target& to, const std::string& text) {
  if constexpr (std::same_as<Target, bool>) {
    const std::string value = AI::ToLower(text);
    if (value != "true" && value != "false") return false;
    to = value == "true";
  } else {
    const auto value = Numbers::Read<float>(text);
    if (!value || !std::isfinite(*value)) return false;
    to = *value;
  }
  return true;
}

// The field is a template argument, so each one yields a plain function that fits the table's
// Setter pointer.
template <auto field, class Target>
bool SetField(Target& target, const std::string& value) {
  return Assign(target.*field, value);
}

bool SetInterval(AIController& controller, const std::string& value) {
  float interval = 0;
  if (!Assign(interval, value)) return false;
  controller.SetBaseUpdateInterval(interval);
  return true;
}

// Returns true even for an unknown colour: it has logged that itself, and false would make Apply
// log a second message.
bool SetTimeColor(BattlePhase& phase, const std::string& value) {
  const auto color = FindEnumerator<AI::BattleTimeColor>(value);
  if (color) {
    phase.battleTimeColor = *color;
  } else {
    Debug::LogError("Parmater syntax error. Unsupported battle time color : " + value);
  }
  return true;
}

// Takes a name or a number. The number is tried second and replaces what the name gave; text that
// is neither leaves the phase unchanged.
bool SetForceMoveTarget(BattlePhase& phase, const std::string& value) {
  auto target = FindEnumerator<ForceMoveTargetType>(value);
  if (const auto number = Numbers::Read<int>(value)) target = static_cast<ForceMoveTargetType>(*number);
  if (target) phase.forceMoveTargetType = *target;
  return target.has_value();
}

// Each belongs to the controller or to a phase; in the other's text it changes nothing.
struct Option {
  std::string_view name;
  Setter<AIController> ofController = nullptr;
  Setter<BattlePhase> ofPhase = nullptr;
};
// Names must be in upper case, because Apply converts the text before it searches. An entry
// without a setter, such as NONE, is accepted and does nothing, while a name that isn't here is
// logged.
constexpr Option options[] = {
    {"NONE"},
    {"BASEUPDATEINTERVAL", SetInterval},
    {"IDLEPROBABILITY", SetField<&AIController::CeremonyProbability, AIController>},
    {"RECOGNIZEANGLE", SetField<&AIController::recognizeAngle, AIController>},
    {"RECOGNIZEMAXDISTANCE", SetField<&AIController::recognizeMaxDistance, AIController>},
    {"USEDEBUGLOG", SetField<&AIController::useDebugLog, AIController>},
    {"BATTLETIMECOLOR", nullptr, SetTimeColor},
    {"BATTLETIMESCALEEFFECT"},
    {"DONOTMOVE", nullptr, SetField<&BattlePhase::doNotMove, BattlePhase>},
    {"STARTGROGGYTIME", nullptr, SetField<&BattlePhase::startGroggyTime, BattlePhase>},
    {"STARTGROGGYRELEASEDAMAGEHPRATIO", nullptr, SetField<&BattlePhase::startGroggyReleaseDamageHpRatio, BattlePhase>},
    {"ISTARGETDISABLE", nullptr, SetField<&BattlePhase::isTargetDisable, BattlePhase>},
    {"FORCEMOVESTARTSPEED", nullptr, SetField<&BattlePhase::forceMoveStartSpeed, BattlePhase>},
    {"FORCEMOVEMAXSPEED", nullptr, SetField<&BattlePhase::forceMoveMaxSpeed, BattlePhase>},
    {"FORCEMOVEACCELTIME", nullptr, SetField<&BattlePhase::forceMoveAccelTime, BattlePhase>},
    {"FORCEMOVETARGETTYPE", nullptr, SetForceMoveTarget},
};

std::string ToUpper(std::string_view text) {
  std::string upper(text);
  // std::toupper is undefined for negative values other than EOF, hence the unsigned char.
  std::ranges::transform(upper, upper.begin(), [](unsigned char letter) { return std::toupper(letter); });
  return upper;
}

// The last argument picks the table's controller or phase setter. "Set(StartGroggyTime, 2.5)"
// loses its space, then splits into the function "Set" and the parameters "StartGroggyTime" and
// "2.5". Parameters after the second are ignored.
template <class Target>
void Apply(Target& target, std::string command, Setter<Target> Option::* setter) {
  std::erase(command, ' ');
  const std::size_t open = command.find('(');
  // Text without both parentheses or without a function name is dropped with no message, and so is
  // an empty command.
  if (open == command.npos || open == 0 || command.find(')') == command.npos) return;
  const std::string function = command.substr(0, open);
  std::string arguments = command.substr(open);
  std::erase_if(arguments, [](char letter) { return letter == '(' || letter == ')'; });
  const auto parameters = StringUtil::Split(arguments, ",");
  if (ToUpper(function) == "NONE") return;
  if (ToUpper(function) != "SET") {
    return Debug::LogError("Parmater syntax error. Unsupported function : " + function);
  }
  if (parameters.size() < 2) {
    return Debug::LogError(fmt::format("Parmater syntax error. count mismatch. func : {}, param count : {}", function,
                                       std::max<std::size_t>(1, parameters.size())));
  }
  const auto option = std::ranges::find(options, ToUpper(parameters[0]), &Option::name);
  if (option == std::end(options)) {
    return Debug::LogError("Parmater syntax error. Unsupported command  : " + parameters[0]);
  }
  const auto set = (*option).*setter;
  if (set && !set(target, parameters[1])) {
    Debug::LogErrorFormat("The AI option {0} can't be {1}.", option->name, parameters[1]);
  }
}

}  // namespace

void SetAiInfoExtraOptions(AIController& aiController, std::string_view ExtraOptions) {
  for (const std::string& command : StringUtil::Split(ExtraOptions, ";")) {
    Apply(aiController, command, &Option::ofController);
  }
}

void SetBattlePhaseExtraOptions(BattlePhase& battlePhase, std::string_view ExtraOptions) {
  for (const std::string& command : StringUtil::Split(ExtraOptions, ";")) {
    Apply(battlePhase, command, &Option::ofPhase);
  }
}

}  // namespace CharacterInfoHelper
