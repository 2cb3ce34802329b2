/*
 * Supplies behaviour trees with the tasks and conditions by which a character picks a phase,
 * pattern, target and skill, moves and fights. Each fetches the AIController beside its tree; what
 * passes from one task to the next lives there, as target, chosen skill, event flags and script
 * commands, or in the tree's variables. Typically an execute step sets something going, an update
 * step polls the controller until it is over, and a stop step cleans up. A table at the end ties
 * the functions to task names and is handed to the behaviour system.
 */
#include "base/Numbers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/StateManager.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/behaviour/BehaviourTreeOwner.h"
#include "protocol/CharacterTypes.h"

// What the behaviour trees of characters are made of: content/behaviours. Each task is a thin step of the controller
// beside the tree.

namespace AI {

namespace {

using Run = BehaviourRun;
using Event = AIController::AIPatternEventType;

// Dereferenced without a check: a tree with these tasks needs an AIController on the same object.
AIController& Mind(Run& run) { return *run.Owner().Host()->Get<AIController>(); }

// A controller without an owner counts as dead. That lets the combined conditions below ask IsDead
// first and then read Owner freely.
bool IsDead(const AIController& ai) { return !ai.Owner || ai.Owner->IsDead(); }
// Reads Owner unchecked, so it stands behind IsDead wherever the two are combined.
bool IsStun(const AIController& ai) { return ai.Owner->Battle->IsStunState(); }
bool IsBusy(const AIController& ai) { return ai.IsSkillExecuting() || !ai.IsPatternEventCommandsFinished(); }

bool IsTargetLost(AIController& ai) {
  const Ref<Character> target = ai.TargetCharacter();
  const IngameManager* battle = Level::IngameManager();
  // Being alive isn't enough: the target also has to be in the list of the current battle, and
  // without a battle it is lost.
  if (!target || target->IsDead() || !battle || !battle->CheckCharacterInList(target)) return true;
  if (ai.TargetBodyCollider()) return false;
  // More than a question: a target without a body to aim at is dropped from the controller. Where
  // this stands in a condition therefore decides whether the dropping happens.
  ai.SetTargetCharacter(nullptr);
  return true;
}

// False while an attack is chosen, as ChosenSkill is null then.
bool IsPhaseSkillSelected(AIController& ai) { return ai.SkillDiceTable() && ai.SkillDiceTable()->ChosenSkill(); }

bool IsCompanionSkillReady(AIController& ai) {
  // Any chosen item will do here, an attack too; what has to be ready is one of the phase's
  // skills.
  return ai.Owner->characterDivision == GameSlice::eCharacterDivisionType::COMPANION && ai.SkillDiceTable() &&
         ai.SkillDiceTable()->SkillDiceItem && ai.IsAnyCurrentPhaseSkillReadyToUse();
}

// Whoever shoots stops for a better place, or for a skill.
bool InterruptNormalAttackIfSkillIsReadyRangerOnly(AIController& ai) {
  const CharacterClass kind = ai.Owner->characterClass;
  // Goes on only for shooters and supporters whose choice isn't a skill, so a skill under way is
  // never broken off here.
  if ((kind != CharacterClass::Range && kind != CharacterClass::Supporter) || IsPhaseSkillSelected(ai)) return false;
  // A good distance keeps the attack going, unless a companion has a skill ready. True tells the
  // caller to end its task.
  if (ai.CheckTargetDistance() == TracingError::None && !IsCompanionSkillReady(ai)) return false;
  ai.StopAllAttacks();
  return true;
}

// While a skill goes on, or the scripts around it.
void WaitForSkill(Run& run, bool mayAbort) {
  AIController& ai = Mind(run);
  // These come before the test for being finished, so losing the target in the same frame counts
  // as failure and not as success.
  if (IsTargetLost(ai) || IsDead(ai) || IsStun(ai)) {
    ai.StopAllAttacks();
    return run.Fail();
  }
  if (InterruptNormalAttackIfSkillIsReadyRangerOnly(ai)) return run.Fail();
  // If neither holds, no result is given and the task goes on. An abort request ends the skill
  // itself early, but not the scripts before and after it.
  if (!IsBusy(ai) || (mayAbort && ai.RequestAIAbort)) run.Succeed();
}
void UpdateSkill(Run& run) { WaitForSkill(run, true); }
void UpdateSkillEvent(Run& run) { WaitForSkill(run, false); }

void DropCommands(Run& run) { Mind(run).ClearPatternEventCommands(); }

void AnalyzePattern(Run& run) {
  AIController& ai = Mind(run);
  // Defaults for the tree's variables, in case there is no phase or pattern.
  run.Set("OutPhaseName", std::string("None"));
  run.Set("OutPatternName", std::string("None"));
  // The result is put aside until the scripts have finished; the task's update step then ends with
  // it.
  run.Note() = ai.AnalyzePattern(false);
  // The flags are read after the analysis, and exchanging them for false lets each event build its
  // script once. The end of the old pattern goes before the start of the new one.
  if (std::exchange(ai.HasEndPatternEvent, false)) ai.BuildPatternEventCommands(Event::EndPattern);
  if (std::exchange(ai.HasStartPatternEvent, false)) ai.BuildPatternEventCommands(Event::StartPattern);
  if (ai.CurrentBattlePhase) run.Set("OutPhaseName", ai.CurrentBattlePhase->phaseName);
  if (ai.CurrentPattern()) run.Set("OutPatternName", ai.CurrentPattern()->name);
}

void UpdatePhase(Run& run) {
  AIController& ai = Mind(run);
  if (run.IsFirstUpdate()) {
    ai.UpdateBattlePhase();
    // The execute step has built the end script already, so an end event still flagged after the
    // change of phase is dropped instead of playing later.
    ai.HasEndPatternEvent = false;
    if (std::exchange(ai.HasStartPatternEvent, false)) ai.BuildPatternEventCommands(Event::StartPattern);
  } else if (ai.IsPatternEventCommandsFinished()) {
    // From the second update on there is just the waiting for the scripts.
    run.Succeed();
  }
}

void HandleTracingError(Run& run) {
  AIController& ai = Mind(run);
  if (IsDead(ai)) run.Fail();
  // Nothing went wrong, or the pattern doesn't mind: success without a script.
  if ((ai.CurrentPattern() && ai.CurrentPattern()->IgnoreTracingError) || ai.TracingError() == TracingError::None) {
    return run.Succeed();
  }
  ai.BuildPatternEventCommands(Event::TracingError);
}

void Navigate(Run& run) {
  AIController& ai = Mind(run);
  const auto id = static_cast<std::size_t>(ai.NavigationTargetId);
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  // Having nowhere to go is a success. The sign is tested before id is used, as a negative number
  // would turn into a huge index.
  if (ai.NavigationTargetId < 0 || !level || id >= level->navigationTargets.size()) return run.Succeed();
  const Ref<SceneObject>& place = level->navigationTargets[id];
  const Ref<AINavigationTarget> target = place ? place->Get<AINavigationTarget>() : nullptr;
  if (!target) return run.Succeed();
  // The ring lies right at the object's blocked radius. Once the walk starts, NavigationTargetId
  // is back at -1, so the same order isn't carried out twice.
  ai.BTStartNavigation(target->Agent, place, target->BlockedRadius, target->CheckingRadius);
}

void UpdateTrace(Run& run) {
  constexpr float kStartDelay = 0.2f;
  AIController& ai = Mind(run);
  // On the way to the leader no target is needed, so losing it doesn't end the trace.
  if (IsDead(ai) || IsStun(ai) || (!ai.IsForceMoveToLeader && IsTargetLost(ai))) return run.Fail();
  // In the first 0.2 of its time a task that isn't tracing yet is not taken for one that has
  // arrived. Afterwards the end of tracing is a success only without a tracing error.
  if (run.ElapsedTime() >= kStartDelay && !ai.IsTracing()) run.End(ai.TracingError() == TracingError::None);
}

void Wait(Run& run) {
  AIController& ai = Mind(run);
  if (IsTargetLost(ai) || IsDead(ai)) return run.Fail();
  // Serves as execute and update step alike, so an AI that is free already is done at once.
  if (!IsBusy(ai) && ai.Owner->Battle->IsActionEnableState()) run.Succeed();
}

// A companion keeps near its leader until there is something to do.
void FollowLeader(Run& run) {
  AIController& ai = Mind(run);
  if (IsDead(ai) || ai.CheckInValidDodge()) return run.Fail();
  ai.Owner->StateManager->Transition(Tolvane::FSM::StateType::Follow);
}

bool CheckCharacterType(Run& run) {
  const Ref<Character>& owner = Mind(run).Owner;
  const auto type = run.Get<std::string>("selectedType");
  // An unknown selectedType matches nobody.
  return owner && ((type == "Character" && owner->IsPlayer()) || (type == "Companion" && owner->IsCompanion()) ||
                   (type == "Monster" && owner->IsMonster()));
}
std::string DescribeCharacterType(Run& run) {
  if (!Mind(run).Owner) return "(Please setup AI controller before use)";
  return CheckCharacterType(run) ? "Match" : "NOT match";
}

float LeaderDistance(const AIController& ai) {
  // Needs a leader; both callers check for one beforehand.
  return Distance(ai.Host()->Position(), ai.LeaderCharacter()->Host()->Position());
}
bool CheckLeaderRecall(Run& run) {
  const AIController& ai = Mind(run);
  // True while the leader is within the distance, and false without a leader.
  return ai.LeaderCharacter() && LeaderDistance(ai) <= ai.CompanionCombat_Distance();
}
std::string DescribeLeaderRecall(Run& run) {
  const AIController& ai = Mind(run);
  if (!ai.LeaderCharacter()) return "(Leader not found)";
  return fmt::format("Leader {} Distance:{} < Now:{}", ai.LeaderCharacter()->Host()->Name(),
                     Numbers::Write(ai.CompanionCombat_Distance()), Numbers::Write(LeaderDistance(ai)));
}

// It compares the text that its description has stored, or the tree's own.
bool CheckVariable(Run& run) {
  const auto type = FindEnumerator<AIConditionCompareType>(run.Get<std::string>("compareType", "EQUAL"));
  const auto result = run.Get<std::string>("resultValue"), wanted = run.Get<std::string>("toCompareValue");
  // A comparison that has no enumerator of that name is false, whatever the values.
  if (!type) return false;
  if (*type == AIConditionCompareType::EQUAL || *type == AIConditionCompareType::NOT_EQUAL) {
    // Equality is one of texts, so "1" and "1.0" differ. For NOT_EQUAL the right side is false,
    // and equal texts therefore give false.
    return (result == wanted) == (*type == AIConditionCompareType::EQUAL);
  }
  // Rests on the order of the enumerators: those from NEVER on compare nothing, and of them only
  // ALWAYS holds.
  if (*type >= AIConditionCompareType::NEVER) return *type == AIConditionCompareType::ALWAYS;
  const auto a = Numbers::Read<float>(result), b = Numbers::Read<float>(wanted);
  // Both texts must read as numbers. "True" doesn't, so a bool can only be tested for being equal
  // or not.
  return a && b && AIController::CheckConditionType(*a, *b, *type);
}
std::string DescribeVariable(Run& run) {
  const AIController& ai = Mind(run);
  const auto name = run.Get<std::string>("variableName");
  if (name.empty()) return "(Please setup before use)";
  const Member* field = FindField(ai.Type(), name);
  if (field) {
    // The field's offset counts in bytes from the controller's address, hence the detour over
    // char.
    const auto* value = reinterpret_cast<const char*>(&ai) + field->offset;
    // The kind has to match the cast exactly. A field of another kind leaves resultValue at its
    // former text.
    if (field->type->kind == Kind::Bool) {
      run.Set("resultValue", std::string(*reinterpret_cast<const bool*>(value) ? "True" : "False"));
    } else if (field->type->kind == Kind::Float) {
      run.Set("resultValue", Numbers::Write(*reinterpret_cast<const float*>(value)));
    } else if (field->type->kind == Kind::Int32) {
      run.Set("resultValue", Numbers::Write(*reinterpret_cast<const std::int32_t*>(value)));
    }
  }
  const auto type = FindEnumerator<AIConditionCompareType>(run.Get<std::string>("compareType", "EQUAL"));
  // An unknown comparison is shown like NEVER, and one without a token prints nothing.
  const auto token = static_cast<std::size_t>(type.value_or(AIConditionCompareType::NEVER));
  return fmt::format("{}, {} {} {}", name, field ? "" : "null",
                     token < AIController::ComparisonToken.size() ? AIController::ComparisonToken[token] : "",
                     run.Get<std::string>("resultValue"));
}

// The event is a template argument because the table takes plain functions;
// Raise<Event::BeforeSkill> is one.
template <Event event>
void Raise(Run& run) {
  Mind(run).BuildPatternEventCommands(event);
}

// Designated initializers must keep the order in which BehaviourTask declares its members. Steps
// that are left out stay at their defaults.
constexpr BehaviourTask tasks[] = {
    // May it act?
    {.name = "AICheckReady",
     .update =
         [](Run& run) {
           const AIController& ai = Mind(run);
           // Ends at once either way. Most tasks here read Owner unchecked, so this question
           // belongs before them.
           run.End(ai.IsInitialized && ai.Owner && ai.Owner->IsInitialized);
         }},
    {.name = "AICheckOnHold",
     .update =
         [](Run& run) {
           // Doesn't fail: the task simply lasts as long as the owner is dead.
           if (!IsDead(Mind(run))) run.Succeed();
         }},
    {.name = "AICheckOnStun",
     .update =
         [](Run& run) {
           if (!IsStun(Mind(run))) run.Succeed();
         }},
    {.name = "AIWaitUntilActionEnabled",
     .update =
         [](Run& run) {
           const AIController& ai = Mind(run);
           if (ai.Owner && !ai.IsSkillExecuting() && ai.Owner->Battle->IsActionEnableState()) run.Succeed();
         }},
    {.name = "AIWait", .execute = Wait, .update = Wait},
    {.name = "AIForceAbort", .update = [](Run& run) { run.Fail(); }},

    // What is it up to?
    {.name = "AIUpdatePhase",
     .execute =
         [](Run& run) {
           AIController& ai = Mind(run);
           // Built while the old phase is still the current one; UpdatePhase changes it with its
           // first update.
           if (std::exchange(ai.HasEndPatternEvent, false)) ai.BuildPatternEventCommands(Event::EndPattern);
         },
     .update = UpdatePhase,
     .stop = DropCommands},
    {.name = "AIAnalyzePattern",
     .execute = AnalyzePattern,
     .update =
         [](Run& run) {
           // Hands on what AnalyzePattern noted before the scripts began.
           if (Mind(run).IsPatternEventCommandsFinished()) run.End(run.Note());
         },
     .stop = DropCommands},
    {.name = "AIOnStartUpdate",
     .execute =
         [](Run& run) {
           Mind(run).BuildPatternEventCommands(Event::StartUpdate);
           // An abort asked for earlier must not cut short the skill that is about to be chosen.
           Mind(run).RequestAIAbort = false;
         },
     .update =
         [](Run& run) {
           AIController& ai = Mind(run);
           if (IsBusy(ai)) return;
           // AIExecuteSkill adds another one when it stops, so a round with a skill raises the
           // count by two.
           ++ai.CurrentPatternUpdateCount;
           run.Succeed();
         },
     .stop = DropCommands},

    // Against whom?
    {.name = "AISelectTarget",
     .execute = [](Run& run) { Mind(run).FindTarget(false); },
     .update = [](Run& run) { run.Succeed(); }},
    {.name = "AISelectTargetFailed",
     .execute =
         [](Run& run) {
           // With a target there is nothing to wait for. Otherwise the update step lets the wait
           // time pass and then fails.
           if (Mind(run).TargetCharacter()) run.Succeed();
         },
     .update =
         [](Run& run) {
           if (run.ElapsedTime() >= run.Get<float>("SelectNextTargetWaitTime")) run.Fail();
         }},

    // Nobody is there.
    {.name = "AIDoMoveToLeader",
     .execute =
         [](Run& run) {
           AIController& ai = Mind(run);
           // This only sets the movement going; the update step reports success without waiting
           // for the arrival.
           if (!IsDead(ai) && ai.CheckNeedRecallFromTeamLeader()) ai.SetMoveToLeader();
         },
     .update = [](Run& run) { run.End(!IsDead(Mind(run))); }},
    {.name = "AIFollowLeader",
     .execute = FollowLeader,
     .update =
         [](Run& run) {
           // Follows for half a second by default, after which the tree can look for something
           // else to do.
           if (run.ElapsedTime() >= run.Get<float>("Seconds", 0.5f)) run.Succeed();
         }},
    {.name = "AIDoIdle",
     .execute =
         [](Run& run) {
           AIController& ai = Mind(run);
           if (ai.Owner->Movement->IsFlying()) run.Fail();
           if (!IsDead(ai)) ai.StartIdle();
         },
     .update = [](Run& run) { run.End(!IsDead(Mind(run))); }},
    {.name = "AIWaitIdle",
     .update =
         [](Run& run) {
           if (IsDead(Mind(run))) return run.Fail();
           if (!Mind(run).IsIdle()) run.Succeed();
         }},
    {.name = "AINavigate",
     .execute = Navigate,
     .update =
         [](Run& run) {
           // A walk that has begun ends in failure even on arrival; success is left to Navigate
           // finding nowhere to go.
           if (!Mind(run).IsTracing()) run.Fail();
         },
     .stop = [](Run& run) { Mind(run).BTStopNavigation(); }},

    // The fight.
    {.name = "AISelectSkill",
     .execute =
         [](Run& run) {
           AIController& ai = Mind(run);
           ai.SelectSkill();
           run.Set("OutTriggerName", ai.SkillDiceTable() ? ai.SkillDiceTable()->ChosenTrigger() : "None");
         },
     .update = [](Run& run) { run.Succeed(); }},
    {.name = "AITrace",
     .execute =
         [](Run& run) {
           Mind(run).OnTraceStart();
           // If OnTraceStart set no movement going, there is nothing to wait for.
           if (!Mind(run).IsTracing()) run.Succeed();
         },
     .update = UpdateTrace,
     .stop = [](Run& run) { Mind(run).OnTraceEnd(); }},
    {.name = "AIHandleTracingError",
     .execute = HandleTracingError,
     .update =
         [](Run& run) {
           AIController& ai = Mind(run);
           // Failure is the only end here, also when the script has run through: the target wasn't
           // reached, so the tree shouldn't go on to the skill. Success comes from the execute
           // step alone.
           if (!IsBusy(ai) || IsDead(ai) || IsTargetLost(ai) || IsStun(ai)) run.Fail();
         },
     .stop =
         [](Run& run) {
           const AIController& ai = Mind(run);
           // A pattern that ignores tracing errors had no script built by this task, so commands
           // that are there stay.
           if (!ai.CurrentPattern() || !ai.CurrentPattern()->IgnoreTracingError) DropCommands(run);
         }},
    {.name = "AIOnBeforeSkill", .execute = Raise<Event::BeforeSkill>, .update = UpdateSkillEvent, .stop = DropCommands},
    {.name = "AIExecuteSkill",
     .execute =
         [](Run& run) {
           Mind(run).OnSkillStart(false);
           // OnSkillStart has run by now even if the skill is refused; OnSkillEnd in the stop step
           // is its counterpart.
           if (!Mind(run).ExecuteSkill()) run.Fail();
         },
     .update = UpdateSkill,
     .stop =
         [](Run& run) {
           Mind(run).OnSkillEnd(false);
           // Counted in the stop step, so it doesn't depend on the skill having succeeded.
           ++Mind(run).CurrentPatternUpdateCount;
         }},
    {.name = "AIExecuteNextSkill",
     .execute =
         [](Run& run) {
           const std::string next = Mind(run).ExecuteNextSkill();
           run.Set("OutNextSkillTriggerName", next);
           // "None" says that no further skill follows, so the task is over before its first wait.
           if (next == "None") run.Succeed();
         },
     .update =
         [](Run& run) {
           // Unlike UpdateSkill, this looks neither at the target nor at stuns, and an abort
           // counts as success.
           if (!Mind(run).IsSkillExecuting() || Mind(run).RequestAIAbort) run.Succeed();
         }},
    {.name = "AIOnAfterSkill", .execute = Raise<Event::AfterSkill>, .update = UpdateSkillEvent, .stop = DropCommands},

    // Conditions.
    {.name = "AICheckCharacterType", .check = CheckCharacterType, .info = DescribeCharacterType},
    {.name = "AIConditionCheckLeaderRecall", .check = CheckLeaderRecall, .info = DescribeLeaderRecall},
    {.name = "AIConditionCheckVariable", .check = CheckVariable, .info = DescribeVariable},
};

}  // namespace

// The table lives as long as the program, so references to its entries stay valid after this call.
void RegisterTasks() { RegisterBehaviourTasks(tasks); }

}  // namespace AI
