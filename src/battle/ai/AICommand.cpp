/*
 * Turns the name and parameters of a script command into an AICommand and runs it over one or more
 * calls of Do. Make looks the name up in the kinds table, whose entry supplies the functions that
 * Do calls: start at the first call, then update at each later one until it returns true. What a
 * command must remember between calls, such as its elapsed time or its targets, is held in the
 * AICommand itself, since the table is constant and shared. Finish is a separate step that adds to
 * the controller's count of skills.
 */
#include "battle/ai/AICommand.h"

#include "base/Numbers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/util/StringUtil.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "protocol/Matches.h"

namespace AI {

// A command is over after its start, unless it has an update: then once that says so.
struct AICommandKind {
  std::string_view name;
  void (*start)(AICommand& command, AIController& ai) = nullptr;
  bool (*update)(AICommand& command, AIController& ai) = nullptr;
  bool countsAsSkill = false;  // of the pattern
};

namespace {

using State = AICommand::CommandState;

// What the animator was told shows only after its next step, so the motion is asked from the second update on.
bool IsMotionOver(AICommand& command, AIController& ai) { return command.updateCount > 1 && !ai.IsSkillExecuting(); }

// Only buffs listed in the current phase can be given, and they are found by name. The effect is
// sent over the network only after AddBuff did not fail, and only by the side that has authority.
void GiveBuff(AICommand& command, AIController& ai) {
  const std::string name = command.Text(0);
  if (name.empty() || !ai.CurrentBattlePhase || !ai.Owner->NewBuffManager) return;
  const auto& infos = ai.CurrentBattlePhase->phaseBuffInfos;
  const auto found = std::ranges::find(infos, name, [](const auto& info) { return info->buffName; });
  if (found == infos.end()) return;
  (*found)->caster = ai.Owner;
  if (ai.Owner->NewBuffManager->AddBuff(*found) == Tolvane::NewBuff::Result::Fail) return;
  const Ref<NetworkSceneObject>& network = ai.Owner->NetworkSceneObject;
  if (network && network->HasAuthority() && network->NetworkSceneCharacter()) {
    network->NetworkSceneCharacter()->SendApplySkillEffect(-1, network->NetworkSceneId(), {(*found)->buffID});
  }
}

// "NAME, VALUE, WAIT, WHOM": reading stops at the first parameter that is missing or wrong.
struct AnimatorFlag {
  std::int32_t hash;
  bool value = false, waits = false;
  int whom = 0;  // the character, its team, that without it, the enemies

  explicit AnimatorFlag(const AICommand& command) : hash(NameHash(command.Text(0))) {
    // A text that is neither "true" nor "false" gives back whichever default it is asked with, so
    // the two answers agree only for a real flag. In "Roar, true, x, 2" the third is none, so
    // waits stays false and whom stays 0.
    const auto isFlag = [&command](std::size_t i) { return command.Flag(i, false) == command.Flag(i, true); };
    if (!isFlag(1)) return;
    value = command.Flag(1, false);
    if (!isFlag(2)) return;
    waits = command.Flag(2, false);
    whom = command.Whole(3, 0);
  }
};

// Do has already set the state to Update, so this sets End itself when there is no name or nothing
// to wait for. The targets stay in the command for IsAnimatorFlagReset.
void SetAnimatorFlag(AICommand& command, AIController& ai) {
  const AnimatorFlag flag(command);
  const IngameManager* battle = Level::IngameManager();
  if (command.Text(0).empty()) {
    command.State = State::End;
    return;
  }
  if (flag.whom == 0) command.targets = {ai.Owner};
  if (flag.whom >= 1 && flag.whom <= 3 && battle) {
    // For whom, 1 passes true and true, 2 false and true, 3 false and false: first whether the
    // owner is included, then whether its own team is meant.
    command.targets = battle->GetCharacters(ai.Owner, flag.whom == 1, flag.whom != 3, true);
  }
  for (const Ref<Character>& target : command.targets) {
    if (!target) continue;
    if (flag.value) {
      target->Animation->SetAnimatorTrigger(flag.hash, true);
    } else {
      target->Animation->SetAnimatorBool(flag.hash, false, false);
    }
  }
  if (!flag.waits) command.State = State::End;
}

// A trigger reads as set until the animator has used it.
bool IsAnimatorFlagReset(AICommand& command, AIController&) {
  // The parameters are read afresh at each update, as only the targets are kept. A target that is
  // gone or has no animator doesn't hold the command up.
  const AnimatorFlag flag(command);
  return std::ranges::none_of(command.targets, [&flag](const Ref<Character>& target) {
    return target && target->Animation->BaseAnimator &&
           target->Animation->BaseAnimator->GetBool(flag.hash) == flag.value;
  });
}

void StartWaitingForCutscene(AICommand& command, AIController&) {
  const IngameManager* battle = Level::IngameManager();
  // Only an explicit "true" takes the view target from the camera; IsCutsceneOver reads the same
  // flag to decide whether the owner is moved away.
  if (!command.Flag(0, false) || !battle || !battle->PlayerCamera) return;
  battle->PlayerCamera->UseLastTargetPosition = true;
  battle->PlayerCamera->viewTargetTransform = nullptr;
}

// The character may leave the stage behind the cut-scene.
bool IsCutsceneOver(AICommand& command, AIController& ai) {
  if (const IngameManager* battle = Level::IngameManager(); battle && battle->IsPlayingCutscene()) return false;
  if (command.Flag(0, false)) {
    ai.Owner->Movement->EnableCharacterController(false);
    ai.Owner->Host()->SetPosition({1000, 1000, 1000});
  }
  return true;
}

void ShowWidgets(AICommand& command, AIController&) {
  const bool isShown = command.Flag(0, true);
  if (IngameManager* battle = Level::IngameManager()) battle->SetShowIngameUIs(isShown);
  if (const auto& page = CurrentIngameSetting().IngameBattlePage) page->ShowIngameUIs(isShown);
}

void ChangePhaseBy(AIController& ai, int by) {
  if (!ai.CurrentBattlePhase) return;
  const int index = ai.CurrentBattlePhase->index + by;
  // There is no wrapping round: with three phases, a step of 1 from index 2 gives 3 and is
  // dropped, as is a step of -1 from index 0.
  if (index >= 0 && index < std::ssize(ai.battlePhases)) ai.ForceChangePhase(index);
}

// Names here must be in lower case, since Make lowers the name it looks for.
constexpr AICommandKind kinds[] = {
    {"skill",
     [](AICommand& command, AIController& ai) {
       // A name that finds no skill starts nothing; the command then ends at its second update,
       // unless another skill or attack is running.
       const auto skill = ai.Owner->Battle->FindSkill(command.Text(0));
       if (command.Text(0).empty()) command.State = State::End;
       if (skill) ai.Owner->Battle->UseSkill(skill, ai.TargetDirection(), false);
     },
     IsMotionOver, true},
    {"attack",
     [](AICommand& command, AIController& ai) {
       if (command.Text(0).empty()) {
         command.State = State::End;
       } else {
         ai.Owner->Battle->RunAttack(command.Text(0), true);
       }
     },
     IsMotionOver, true},
    {"buff", GiveBuff, nullptr, true},
    {"clearstats",
     [](AICommand& command, AIController& ai) {
       const auto flags = Numbers::Read<std::uint32_t>(command.Text(0));
       // A mask of 0, or a text that can't be read as one, resets nothing.
       if (flags && *flags != 0) ai.ResetBuffers(*flags);
     }},
    {"wait", nullptr,
     [](AICommand& command, AIController&) {
       // With frames of 0.5 seconds, wait(2) ends at its fourth update; without a readable number
       // it ends at the first.
       command.elapsedTime += Time().delta;
       return command.elapsedTime >= command.Number(0, 0);
     }},
    {"waitcutscene", StartWaitingForCutscene, IsCutsceneOver},
    {"gameend",
     [](AICommand&, AIController&) {
       if (IngameManager* battle = Level::IngameManager()) {
         battle->GameOver(GameSlice::eGameResult::GameResult_Lose);
       }
     }},
    {"animatorbool", SetAnimatorFlag, IsAnimatorFlagReset},
    {"showingameuis", ShowWidgets},
    {"defaulttracingerror", [](AICommand&, AIController& ai) { ai.OnStartDefaultTracingError(); },
     [](AICommand& command, AIController& ai) { return IsMotionOver(command, ai) && !ai.IsRunLoopExecuting(); }},
    {"selectpattern",
     [](AICommand& command, AIController& ai) {
       // Here -1 means no pattern, so a missing or unreadable id leaves the request as it was.
       if (const int id = command.Whole(0, -1); id != -1) ai.PatternIdToBeChanged = id;
     }},
    {"destroy", [](AICommand&, AIController& ai) { ai.Owner->Battle->Die(); }},
    {"resetthreat",
     [](AICommand& command, AIController& ai) {
       const int number = command.Whole(0, 0);
       // The name of an enumerator is tried first, then its number; if neither can be read, the
       // value 0 is used.
       ai.ResetThreat(FindEnumerator<AIThreatType>(command.Text(0)).value_or(static_cast<AIThreatType>(number)));
     }},
    {"clearaggrotargetthreat", [](AICommand&, AIController& ai) { ai.ClearAggroTargetThreat(); }},
    {"changetonextphase", [](AICommand&, AIController& ai) { ChangePhaseBy(ai, 1); }},
    {"changetopreviousphase", [](AICommand&, AIController& ai) { ChangePhaseBy(ai, -1); }},
    {"idle", [](AICommand&, AIController& ai) { ai.StartIdle(); }},
    {"clearallskills",
     [](AICommand&, AIController& ai) {
       if (AISkillDiceTable* dice = ai.SkillDiceTable()) dice->SkillDiceItem.reset();
     }},
};

}  // namespace

std::shared_ptr<AICommand> AICommand::Make(std::string_view name, std::string_view parameters) {
  const auto kind = std::ranges::find(kinds, ToLower(Numbers::Trim(name)), &AICommandKind::name);
  if (kind == std::end(kinds)) return nullptr;
  auto command = std::make_shared<AICommand>();
  // Points into the constant table, which outlives each command, so nothing has to be freed.
  command->kind_ = kind;
  if (!Numbers::Trim(parameters).empty()) {
    for (const std::string& parameter : StringUtil::Split(parameters, ",")) {
      command->parameters_.emplace_back(Numbers::Trim(parameter));
    }
  }
  return command;
}

// Its kind has no update, so its State reaches End right after the start like that of others;
// whoever runs the queue must ask here to tell it apart.
bool AICommand::StaysForever() const { return kind_->name == "gameend"; }

void AICommand::Do(AIController& controller) {
  if (State == CommandState::Start) {
    // Set before start runs, so that a start can still end the command at once by writing End.
    // Without an owner the start is skipped, and a kind with an update ends at the next call.
    State = kind_->update ? CommandState::Update : CommandState::End;
    if (kind_->start && controller.Owner) kind_->start(*this, controller);
  } else if (State == CommandState::Update) {
    // Counted before the update runs, so that its first run sees 1; IsMotionOver depends on this.
    ++updateCount;
    if (!controller.Owner || kind_->update(*this, controller)) State = CommandState::End;
  }
}

void AICommand::Finish(AIController& controller) {
  // Of the table's kinds, skill, attack and buff count, whether or not their start achieved
  // anything.
  if (kind_->countsAsSkill) ++controller.PatternSkillCount;
}

float AICommand::Number(std::size_t index, float otherwise) const { return ReadNumber(Text(index), otherwise); }
int AICommand::Whole(std::size_t index, int otherwise) const {
  return Numbers::Read<int>(Text(index)).value_or(otherwise);
}
bool AICommand::Flag(std::size_t index, bool otherwise) const {
  const std::string text = ToLower(Text(index));
  // Any text but the two words, an empty one included, gives the default.
  return text == "true" || (text != "false" && otherwise);
}

}  // namespace AI
