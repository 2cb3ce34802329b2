/*
 * Carries an animator's parameters between the clients of a room. Sets made under authority go out
 * one by one, while flags go out packed in words: the periodic ones when asked for, all of them
 * from Update while a layer is in transition. At the receiving end the Handle methods and
 * UnserializeAnimatorParams write into the local animator, and two flags also reach the
 * character's movement. Packing and unpacking walk the same list from Flags(), so both ends must
 * build it alike. InitializeState has to find the animator before flags can be packed or applied.
 */
#include "multiplayer/RoomSceneAnimator.h"

#include "battle/actions/RemoteActions.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "engine/SceneObject.h"
#include "protocol/BattleRoom.h"

#include <algorithm>

namespace Room = ChannelSlice::GameChannelRoom;
using ChannelSlice::AnimatorParams;

void RoomSceneAnimator::InitializeState() {
  const Ref<CharacterBaseAnimator> base = Host()->GetBelow<CharacterBaseAnimator>(Visit::All);
  animator_ = base ? base->Host()->Get<Engine::Animator>() : nullptr;
  if (!animator_) animator_ = Host()->GetBelow<Engine::Animator>(Visit::All);
  // Makes Flags() build its list anew for the controller of the animator just found.
  flagsOf_ = nullptr;
}

// ---- Flags as bits

const std::vector<RoomSceneAnimator::Flag>& RoomSceneAnimator::Flags() {
  // The list is kept per controller. While the animator has the same one, the list of last time is
  // returned and no parameter is looked at.
  const void* const controller = animator_->Controller().Get();
  if (controller == flagsOf_) return flags_;
  flagsOf_ = controller;
  flags_.clear();
  const auto isIn = [](const auto& names, std::int32_t hash) { return std::ranges::count(names, hash) > 0; };
  for (const Parameter& parameter : animator_->Parameters()) {
    if (parameter.kind != ParameterKind::Bool || isIn(AnimatorHash::NoSyncParams, parameter.hash)) continue;
    flags_.push_back({parameter.hash, isIn(AnimatorHash::PeriodicSyncParams, parameter.hash)});
  }
  // Periodic flags come first, as `!isPeriodic` is false for them and false sorts before true;
  // within each group the hash decides. Hash 9 periodic, 3 and 5 not, gives 9, 3, 5, whatever
  // order the animator lists them in.
  std::ranges::sort(flags_, {}, [](const Flag& flag) { return std::pair(!flag.isPeriodic, flag.hash); });
  return flags_;
}

AnimatorParams RoomSceneAnimator::SerializeAnimatorParams(bool isPeriodic) {
  AnimatorParams packed;
  if (!IsReady()) return packed;
  std::size_t count = 0;
  for (const Flag& flag : Flags()) {
    if (isPeriodic && !flag.isPeriodic) continue;
    // Each 32nd flag counted opens a new word: flag 0 opens word 0, flag 32 opens word 1, and flag
    // 33 is bit 1 of that. 40 flags take two words.
    if (count % 32 == 0) packed.bits.Items().emplace_back();
    const std::uint32_t bit = animator_->GetBool(flag.hash) ? 1u << count % 32 : 0;
    auto& word = packed.bits.Items().back().value;
    word = static_cast<std::int32_t>(static_cast<std::uint32_t>(word) | bit);
    ++count;
  }
  return packed;
}

void RoomSceneAnimator::UnserializeAnimatorParams(const AnimatorParams& flags, bool isPeriodic) {
  if (!IsReady()) return;
  std::size_t count = 0;
  for (const Flag& flag : Flags()) {
    // Must skip by the same rule as the packing, or the bits after it land on the wrong flags.
    if (isPeriodic && !flag.isPeriodic) continue;
    // Flags beyond the last word received keep the value they have.
    if (count / 32 >= flags.bits.size()) return;
    HandleBool(flag.hash, (static_cast<std::uint32_t>(flags.bits[count / 32].value) >> count % 32 & 1) != 0);
    ++count;
  }
}

// ---- To the others

static bool IsCutscenePlaying() {
  const IngameManager* const battle = Level::IngameManager();
  return battle && battle->IsPlayingCutscene();
}

// Triggers and integers also go out during a cutscene; flags and floats don't.
void RoomSceneAnimator::SetTrigger(std::int32_t hash) {
  if (HasAuthority() && MaySend()) Send<Room::AT>({Id(), hash}, "AnimTrigger");
}
void RoomSceneAnimator::SetBool(std::int32_t hash, bool value) {
  if (!IsCutscenePlaying() && HasAuthority() && MaySend()) Send<Room::AB>({Id(), hash, value}, "AnimBool");
}
void RoomSceneAnimator::SetFloat(std::int32_t hash, float value) {
  if (!IsCutscenePlaying() && HasAuthority() && MaySend()) Send<Room::AF>({Id(), hash, value}, "AnimFloat");
}
void RoomSceneAnimator::SetInteger(std::int32_t hash, std::int32_t value) {
  if (HasAuthority() && MaySend()) Send<Room::AI>({Id(), hash, value}, "AnimInteger");
}

void RoomSceneAnimator::SendPeriodicParams() const {
  if (animator_ && MaySend()) {
    // Packing may rebuild the cached list of flags, hence the const_cast in a const method.
    Send<Room::AP>({Id(), const_cast<RoomSceneAnimator*>(this)->SerializeAnimatorParams(true)}, "AnimPeriodicParam");
  }
}

// Weapons only tell single changes. What a transition has told already isn't told again.
void RoomSceneAnimator::Update() {
  if (!Global::IsInGame() || !HasAuthority() || !MaySend() || !IsReady() || IsCutscenePlaying()) return;
  const bool isWeapon = Id() > NetworkScene::weaponIdDigit && Id() < NetworkScene::summonIdDigit;
  if (isWeapon) return;
  bool isChanging = false;
  for (int layer = 0; layer < animator_->LayerCount(); ++layer) isChanging |= animator_->IsInTransition(layer);
  // Between transitions the memory is cleared, so the next one tells its flags even if they equal
  // those of the last.
  if (!isChanging) return told_.reset();
  const auto flags = std::make_shared<const AnimatorParams>(SerializeAnimatorParams(false));
  if (told_ && *told_ == *flags) return;
  told_ = flags;
  // State hash 0 makes HandleAnimState leave the playing state alone and take the flags only.
  Send<Room::AS>({Id(), 0, 0, *flags}, "AnimState");
}

// ---- From others

void RoomSceneAnimator::HandleTrigger(std::int32_t hash) {
  if (IsReady()) animator_->SetTrigger(hash);
}

void RoomSceneAnimator::HandleBool(std::int32_t hash, bool value) {
  if (!IsReady()) return;
  animator_->SetBool(hash, value);
  const Ref<Character> owner = object_ ? object_->OwnerCharacter() : nullptr;
  if (!owner || !owner->Movement) return;
  // These two flags steer the character's movement as well, and so do they when they arrive
  // packed, since unpacking comes through here.
  if (hash == AnimatorHash::IsMoving) owner->Movement->IsMoving = value;
  if (hash == AnimatorHash::IsOnGround) owner->Movement->IsOnGroundForNetworkMoving = value;
}

void RoomSceneAnimator::HandleFloat(std::int32_t hash, float value) {
  if (RemoteActions::AreSound({value})) Engine::SetFloat(animator_, hash, value);
}
void RoomSceneAnimator::HandleInteger(std::int32_t hash, std::int32_t value) {
  Engine::SetInteger(animator_, hash, value);
}

// A hash of 0 or an unsound time only skips the jump to a state; the flags are applied either way.
void RoomSceneAnimator::HandleAnimState(std::int32_t stateHash, float normalizedTime, const AnimatorParams& flags) {
  if (stateHash != 0 && animator_ && RemoteActions::AreSound({normalizedTime}))
    animator_->Play(stateHash, 0, normalizedTime);
  UnserializeAnimatorParams(flags, false);
}
