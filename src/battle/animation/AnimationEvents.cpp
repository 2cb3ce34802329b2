/*
 * Carries out the events that animation clips send as one comma-separated text, with the event's
 * name in front. The OnAnimationEvent variants split the text according to the arguments they
 * take, and Run looks the name up in the table for that signature and calls the function there
 * with the owner. The tables are separate, so ActivateSkill and ActivateBuff can stand both among
 * the events with one text and among those with two. Texts are passed on as views into the event's
 * own string, so a handler that keeps one needs a copy.
 */
#include "base/Numbers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"

#include <algorithm>
#include <vector>

// What events of animation clips bring about, by the name that they begin with. Names that aren't here do nothing.
namespace {

using Text = std::string_view;

// The functions are plain pointers, so a lambda in a table may capture nothing.
template <class... Arguments>
struct Row {
  Text name;
  void (*run)(Character& owner, Arguments... arguments);
};

template <class Table, class... Arguments>
void Run(const Table& table, Text name, Character& owner, Arguments... arguments) {
  // Takes the first row that matches, so a second row of the same name in one table would not be
  // reached.
  const auto row = std::ranges::find(table, name, [](const auto& one) { return one.name; });
  if (row != std::end(table)) row->run(owner, arguments...);
}

// ---- The name alone

constexpr Row<> plainEvents[] = {
    {"UpdateAttackDirection", [](Character& owner) { owner.Battle->UpdateAttackDirection(0); }},
    {"ActivateRandomDodge", [](Character& owner) { owner.Movement->ActivateRandomDodge(); }},
    {"ClearHitAttachedCharacters", [](Character& owner) { owner.Battle->ClearHitAttachedCharacters(); }},
    {"Die", [](Character& owner) { owner.Battle->Die(); }}};

// ---- A name and a number

void LookAt(Character& owner, float seconds) {
  if (!Global::IsInGame() || !Level::IngameManager()) return;
  Level::IngameManager()->SetPlayerCameraViewTarget(owner.Battle->GetViewTargetTransform(CharacterClass::Melee),
                                                    seconds);
}

constexpr Row<float> numberEvents[] = {
    {"SetPlayerCameraAnchor",
     [](Character& owner, float seconds) {
       if (Global::IsInGame() && Level::IngameManager())
         Level::IngameManager()->SetPlayerCameraAnchor(owner.Host(), seconds);
     }},
    {"SetPlayerCameraViewTarget", LookAt},
    {"SetPlyaerCameraViewTarget", LookAt},  // as some clips have it
    {"SetTimeStopOthers", [](Character& owner, float seconds) { owner.SetTimeStopOthers(seconds); }},
    {"SetProvokeRotatingTime",
     [](Character& owner, float seconds) { owner.Battle->ProvokeRotatingRemainTime = seconds; }},
    {"SetForceRotatingToTargetRemainTime",
     [](Character& owner, float seconds) { owner.Movement->SetForceRotatingToTargetRemainTime(seconds); }},
    {"SetUpVelocity", [](Character& owner, float speed) { owner.Movement->SetUpVelocity(speed); }},
    {"ToggleLight", [](Character&, float seconds) {
       // Unlike the camera events above, this one does not ask IsInGame.
       if (Level::IngameManager()) Level::IngameManager()->ToggleLight(false, seconds);
     }}};

// ---- A name and a text

void Explode(Character& owner, Text trigger) {
  const std::shared_ptr<Attack> attack = owner.Battle->FindAttack(trigger);
  const Ref<AttackCollider> collider = attack ? attack->GetAttackCollider() : nullptr;
  if (!collider) return;
  // Set before the explosion, so that the collider explodes with this attack and not with one it
  // held before.
  collider->SetCurrentAttack(attack);
  collider->Explosion(true);
}

// Companions and common monsters don't shake the camera: only a boss or the battle's
// PlayerCharacter does.
bool ShakesCamera(const Character& owner) {
  const IngameManager* battle = Level::IngameManager();
  return owner.IsBoss() || (battle && battle->PlayerCharacter.Get() == &owner);
}

constexpr Row<Text> textEvents[] = {
    {"ActivateSkill", [](Character& owner, Text trigger) { owner.Battle->ActivateSkill(trigger, 0); }},
    {"ActivateAttack", [](Character& owner, Text trigger) { owner.Battle->ActivateAttack(trigger); }},
    {"FindAttackTargets",
     [](Character& owner, Text trigger) {
       if (const auto attack = owner.Battle->FindAttack(trigger)) attack->FindAttackTargets();
     }},
    {"ActivateExplosion", Explode},
    {"ActivateGroundExplosion", Explode},
    {"ActivateTrail", [](Character& owner, Text trigger) { owner.ActivateTrail(std::string(trigger)); }},
    {"SlowTime", [](Character& owner, Text how) { owner.SlowTime(std::string(how)); }},
    {"CameraShakePosRotTimeDist",
     [](Character& owner, Text how) {
       if (ShakesCamera(owner)) owner.CameraShakePosRotTimeDist(std::string(how));
     }},
    {"ActivateBuff", [](Character& owner, Text trigger) { owner.Battle->ActivateBuff(trigger); }},
    {"MotionBlur", [](Character& owner, Text how) { owner.Part->SetMotionBlur(how); }},
    {"BuffEffect", [](Character& owner, Text index) {
       // An index that isn't a number drops the event; otherwise both the text and the number are
       // passed on.
       if (const auto number = Numbers::Read<int>(index)) owner.ActivateBuffEffect(std::string(index), *number);
     }}};

// ---- A name and two texts

constexpr Row<Text, Text> pairEvents[] = {{"ActivateSkill",
                                           [](Character& owner, Text trigger, Text attackIndex) {
                                             // An unreadable index drops the event, whereas the
                                             // form with one text uses index 0.
                                             if (const auto index = Numbers::Read<int>(attackIndex))
                                               owner.Battle->ActivateSkill(trigger, *index);
                                           }},
                                          {"ActivateBuff", [](Character& owner, Text levelOf, Text trigger) {
                                             // Here the trigger comes second, unlike in
                                             // ActivateSkill.
                                             owner.Battle->ActivateBuff(levelOf, trigger);
                                           }}};

}  // namespace

// The whole text is the name here, so one with a comma matches nothing.
void CharacterAnimation::OnAnimationEvent(const std::string& parameters) { Run(plainEvents, parameters, *Owner()); }

// No event has a whole number yet.
void CharacterAnimation::OnAnimationEvent1Int(const std::string&) {}

// A number that can't be read is 0.
void CharacterAnimation::OnAnimationEvent1Float(const std::string& parameters) {
  // SetUpVelocity,3.5 calls that event with 3.5. Without a comma nothing is run, not even with 0.
  const std::size_t comma = parameters.find(',');
  if (comma == std::string::npos) return;
  const auto value = Numbers::Read<float>(Text(parameters).substr(comma + 1));
  Run(numberEvents, Text(parameters).substr(0, comma), *Owner(), value.value_or(0));
}

void CharacterAnimation::OnAnimationEvent1String(const std::string& parameters) {
  const Text text = parameters;
  const std::size_t first = text.find(',');
  if (first == Text::npos) return;
  const std::size_t second = text.find(',', first + 1);
  // ActivateSkill,Slash,2 has commas at 13 and 19, so the value is the 5 letters from 14 on.
  // Without a second comma the length becomes huge, and substr cuts it at the end of the text.
  const Text name = text.substr(0, first), value = text.substr(first + 1, second - first - 1);
  // One comma makes an event with one text, two make one with two texts; with three or more
  // nothing is run.
  if (second == Text::npos) {
    Run(textEvents, name, *Owner(), value);
  } else if (const Text last = text.substr(second + 1); last.find(',') == Text::npos) {
    Run(pairEvents, name, *Owner(), value, last);
  }
}
