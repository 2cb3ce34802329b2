/*
 * Turns what this client decides for a character into messages to the room, mostly one method per
 * event. Such a method checks MaySend and passes its arguments on with the character's own id.
 * Damage, healing, death and revival ask with Audience::Room and so go out in solo play too. The
 * target is polled instead: Update compares it with the one last told. Authority is checked only
 * in Update and SendAggroTarget; for the rest it is up to the caller.
 */
#include "multiplayer/RoomSceneCharacter.h"

#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "multiplayer/NetworkSceneManager.h"
#include "protocol/BattleRoom.h"

namespace Room = ChannelSlice::GameChannelRoom;

// -1 stands for no character and also for one without a network object, so "no target" can be sent
// like a target.
static int IdOf(const Ref<Character>& character) {
  return character && character->NetworkSceneObject ? character->NetworkSceneObject->NetworkSceneId() : -1;
}

// ---- Its target

void RoomSceneCharacter::Update() {
  if (Global::IsInGame() && HasAuthority()) SendCharacterTarget();
}

void RoomSceneCharacter::SendCharacterTarget() {
  const Ref<Character> owner = Owner();
  // MaySend comes before anything is noted down, so a target chosen while sending isn't allowed
  // still counts as new later. The mark starts true: a first target of none is told as -1,
  // although it equals the empty sentTarget_.
  if (!owner || (!isNeedToSendTarget && owner->TargetCharacter() == sentTarget_) || !MaySend()) return;
  sentTarget_ = owner->TargetCharacter();
  isNeedToSendTarget = false;
  Send<Room::CT>({Id(), IdOf(sentTarget_)}, "CharacterTarget");
}

// ---- Health. By these the room itself decides who has won.

void RoomSceneCharacter::SendCharacterDamage(const Ref<Character>& attacker, int damage, int elementalDamage,
                                             const Vector3& at, bool isCritical, bool useHitMotion, int hp) {
  if (!MaySend(Audience::Room)) return;
  Send<Room::CD>({Id(), IdOf(attacker), damage, elementalDamage, hp, at.x, at.y, at.z, isCritical, useHitMotion},
                 "CharacterDamage");
}
// The unnamed flag is isCritical in the header; the message has no place for it.
void RoomSceneCharacter::SendCharacterHeal(const Ref<Character>& healer, int heal, bool, int hp) {
  if (MaySend(Audience::Room)) Send<Room::CH>({Id(), IdOf(healer), heal, hp}, "CharacterHeal");
}
void RoomSceneCharacter::SendCharacterDeath() {
  if (MaySend(Audience::Room)) Send<Room::CDH>({Id()}, "CharacterDeath");
}
void RoomSceneCharacter::SendCharacterRevive(int hp) {
  if (MaySend(Audience::Room)) Send<Room::CR>({Id(), hp}, "CharacterRevive");
}
// Asks for the default audience, unlike the four above, so it isn't sent in solo play.
void RoomSceneCharacter::SendCharacterMaxHp(int maxHp) {
  if (MaySend()) Send<Room::MH>({Id(), maxHp}, "CharacterMaxHp");
}

void RoomSceneCharacter::SendReaction(int target, std::uint8_t motion, const Vector3& velocity, float powerTimeRemain,
                                      float damping, float downTime) {
  if (!MaySend()) return;
  Send<Room::RA>({Id(), target, motion, velocity.x, velocity.y, velocity.z, powerTimeRemain, damping, downTime},
                 "Reaction");
}

void RoomSceneCharacter::SendPartBodySelfDamage(int partBodyColliderIndex, float damage) {
  if (!MaySend()) return;
  // Written by hand rather than through Send, so whoever reads it must take the fields in just
  // this order and width: two 32-bit integers, then the float. The lambda holds its arguments by
  // reference and therefore has to run before this method returns.
  Global::NetworkSceneManager()->SendNetworkSceneMessage(kPartBodySelfDamage, [&](ByteWriter& body) {
    body.Write(std::int32_t{Id()});
    body.Write(std::int32_t{partBodyColliderIndex});
    body.Write(damage);
  });
}

// ---- Skills and buffs

void RoomSceneCharacter::SendCharacterUseSkill(int index) {
  if (MaySend()) Send<Room::CUS>({Id(), index}, "CharacterUseSkill");
}
void RoomSceneCharacter::SendCharacterActivateSkill(int index) {
  if (MaySend()) Send<Room::CAS>({Id(), index}, "CharacterActivateSkill");
}
void RoomSceneCharacter::SendCharacterDeactivateSkill(int index) {
  if (MaySend()) Send<Room::CDS>({Id(), index}, "CharacterDeactivateSkill");
}
void RoomSceneCharacter::SendCharacterSkillSummon(int index, const std::vector<int>& summons) {
  if (MaySend()) Send<Room::CSS>({Id(), index, summons}, "CharacterSkillSummon");
}
// The character's own id comes third here, after the skill index and the buffs, and not first as
// in most of these messages.
void RoomSceneCharacter::SendApplySkillEffect(int index, int target, const std::vector<int>& buffs) {
  if (MaySend()) Send<Room::AB3>({index, buffs, Id(), target}, "ApplySkillEffect");
}
void RoomSceneCharacter::SendApplySkillEffects(int index, const std::vector<int>& allies,
                                               const std::vector<int>& enemies) {
  // One empty list is fine, two are not worth a message: no allies and enemy 7 goes out, no allies
  // and no enemies doesn't.
  if ((!allies.empty() || !enemies.empty()) && MaySend())
    Send<Room::AB2>({index, Id(), allies, enemies}, "ApplySkillEffects");
}
void RoomSceneCharacter::SendRemoveSkillBuffs(int index, const std::vector<int>& allies,
                                              const std::vector<int>& enemies) {
  // Here the own id precedes the index, while in SendApplySkillEffects it follows. Both are
  // integers, so a swap would be easy to miss.
  if ((!allies.empty() || !enemies.empty()) && MaySend())
    Send<Room::RB2>({Id(), index, allies, enemies}, "RemoveBuffs");
}
void RoomSceneCharacter::SendAddStun(int target, int buff) {
  if (MaySend()) Send<Room::ADST>({Id(), target, buff}, "AddStun");
}
void RoomSceneCharacter::SendRemoveStun(int target) {
  if (MaySend()) Send<Room::RMST>({Id(), target}, "RemoveStun");
}
void RoomSceneCharacter::SendEndCharacterMetamorphosis() {
  if (MaySend()) Send<Room::ECM>({Id()}, "CharacterMetamorphosis");
}

// ---- How far its AI is, for whoever takes it over

void RoomSceneCharacter::SendAIPhaseChanged() {
  const Ref<Character> owner = Owner();
  const Ref<AI::AIController> ai = owner ? owner->AiController : nullptr;
  // Tells the index of the phase alone; SendAIPhasePhtternInfo adds how far phase and pattern have
  // run.
  if (ai && ai->CurrentBattlePhase && MaySend())
    Send<Room::CAC>({Id(), ai->CurrentBattlePhase->index}, "AIPhaseChanged");
}

void RoomSceneCharacter::SendAIPhasePhtternInfo() {
  const Ref<Character> owner = Owner();
  const Ref<AI::AIController> ai = owner ? owner->AiController : nullptr;
  // Phase and pattern are both dereferenced below, so an AI between patterns sends nothing.
  if (!ai || !ai->CurrentBattlePhase || !ai->CurrentPattern() || !MaySend()) return;
  Send<Room::CAP>({Id(), ai->CurrentBattlePhase->index, ai->CurrentBattlePhase->ElapsedTime, ai->CurrentPattern()->id,
                   ai->PatternSkillCount, ai->CurrentPatternUpdateCount, ai->CurrentPatternAge()},
                  "AIPhasePhtternInfo");
}

void RoomSceneCharacter::SendAggroTarget(int target) {
  // HasAuthority() answers true for a share that has no object yet. Owner() is asked first and
  // rules that out.
  if (Owner() && HasAuthority() && MaySend()) Send<Room::GT>({Id(), target}, "AggroTarget");
}

void RoomSceneCharacter::SendCharacterWarningMessage(const std::string& message, bool isForAll) {
  constexpr float kSeconds = 3;
  // Calls Relay directly, because Send has no parameter by which to hand on isForAll.
  if (MaySend()) Relay<Room::CWM>({Id(), message, kSeconds, 0, false}, "CharacterWarningMessage", isForAll);
}
