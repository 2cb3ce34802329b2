/*
 * Bends spines, heads, eyes and monster joints towards a target on top of the animated pose.
 * HeadLook and HeadLookMonster put their bones back in Update, let the animator pose them, and
 * turn them in LateUpdate; HeadLookHumanoid hands its rotations to the animator in OnAnimatorIK.
 * In each, the way to the target becomes two limited angles within a frame that looks straight
 * ahead, these are followed smoothly, and the resulting turn is blended in by `weight_`. Fade
 * moves that weight towards `lookatWeight` and switches the component off at the end of a
 * fade-out.
 */
#include "battle/animation/HeadLook.h"

#include "engine/Time.h"

static constexpr Vector3 kAhead{0, 0, 1}, kUp{0, 1, 0}, kRight{1, 0, 0};
static constexpr float kAtOnce = 10000;  // seconds: every angle reaches its goal

static constexpr Member heldMembers[] = MEMBERS(NonAffectedJoint, joint, effect);
constinit const Type NonAffectedJoint::type = StructType<NonAffectedJoint>(heldMembers);

// Only the settings are listed. AngleH, AngleV, LookRot and Rotation are working state that the
// look carries from frame to frame.
static constexpr Member jointMembers[] = MEMBERS(LookatJoint, joint, LookVector, UpVector, weight, bendingMultiplier,
                                                 maxBendingAngleH, minBendingAngleV, maxBendingAngleV, vAngleOffset);
constinit const Type LookatJoint::type = StructType<LookatJoint>(jointMembers);

// ---- Bones that are put back or held back

void HeldPose::Hold(const Ref<SceneObject>& bone, bool withPlace) {
  // Local values are kept, so putting a bone back doesn't undo the movement of its parents. A null
  // bone is left out.
  if (bone) kept_.push_back({bone, withPlace, bone->LocalPosition(), bone->LocalRotation()});
}
void HeldPose::Hold(const std::vector<NonAffectedJoint>& joints) {
  for (const NonAffectedJoint& joint : joints) Hold(joint.joint, true);
}
void HeldPose::Restore() const {
  for (const Kept& kept : kept_) {
    if (!kept.bone) continue;
    if (kept.withPlace) kept.bone->SetLocalPosition(kept.position);
    kept.bone->SetLocalRotation(kept.rotation);
  }
}

namespace {

// Those that don't follow the turn wholly: measured before it, brought back after it.
class HeldBack {
 public:
  // The list is held by reference and must stay unchanged until Apply. A null joint still gets an
  // entry, since both lists are walked by the same index.
  explicit HeldBack(const std::vector<NonAffectedJoint>& joints) : joints_(joints) {
    for (const NonAffectedJoint& joint : joints) {
      places_.push_back(joint.joint ? Place{joint.joint->Position(), joint.joint->Rotation()} : Place{});
    }
  }
  void Apply() const {
    for (std::size_t i = 0; i < joints_.size(); ++i) {
      const Ref<SceneObject>& bone = joints_[i].joint;
      if (!bone) continue;
      // World values: a bone at x = 2 before the turn and x = 6 after it, with an effect of 0.25,
      // ends at 3. Bones are handled in list order, so one below an earlier entry is read after
      // that entry was brought back.
      const Vector3 position = Lerp(places_[i].position, bone->Position(), joints_[i].effect);
      const Quaternion rotation = Slerp(places_[i].rotation, bone->Rotation(), joints_[i].effect);
      bone->SetPosition(position);
      bone->SetRotation(rotation);
    }
  }

 private:
  struct Place {
    Vector3 position;
    Quaternion rotation;
  };
  const std::vector<NonAffectedJoint>& joints_;
  std::vector<Place> places_;
};

float AngleAround(const Vector3& from, const Vector3& to, const Vector3& axis) {
  // Taking away the part along the axis leaves the pure turn around it: from (0, 0, 1) to (1, 5,
  // 0) around the up axis is a quarter turn, whatever the height.
  return SignedAngle(from - Project(from, axis), to - Project(to, axis), axis);
}

// What an own axis looks at becomes the forward one.
Quaternion AxesOf(const Vector3& look, const Vector3& up) { return LookRotation(Normalize(look), {}, Normalize(up)); }

}  // namespace

// ---- What all share

ComponentParts HeadLookBase::Parts() {
  static constexpr Member fields[] =
      MEMBERS(HeadLookBase, target, bipNode, bipLookVector, responsiveness, lookatWeight);
  return {fields};
}

// Only sets the goal and a mark. The component must go on updating until Fade finds the weight
// near zero; BeginLook calls the fade-out off.
void HeadLookBase::DisableHeadLook() {
  lookatWeight = 0;
  willBeDisabled_ = true;
}

void HeadLookBase::BeginLook() {
  lookatWeight = 1;
  willBeDisabled_ = false;
  SetEnabled(this, true);
}

void HeadLookBase::Fade(float step) {
  // Each step covers a share of what is left: towards 1 with steps of 0.1 the weight goes 0, 0.1,
  // 0.19. It comes near 0 without reaching it, hence the threshold below.
  if (weight_ != lookatWeight) weight_ += (lookatWeight - weight_) * step;
  if (willBeDisabled_ && weight_ < 0.0001f) SetEnabled(this, false);
}

Vector3 HeadLookBase::UpOf(const Ref<SceneObject>& upTarget) const {
  const Ref<SceneObject> below = upTarget ? upTarget->Parent() : nullptr;
  // Up runs from the parent to the given bone, so it leans with the body. Without a bone or a
  // parent the object's own up axis serves.
  return below ? Normalize(upTarget->Position() - below->Position()) : Host()->Up();
}

Quaternion HeadLookBase::LookingAhead(const Ref<SceneObject>& upTarget, bool alongHost) {
  Vector3 ahead = alongHost ? Host()->Forward() : bipNode->Rotation() * Normalize(bipLookVector);
  // Flattened, so that a skeleton root that tilts doesn't tilt straight ahead. If it faces nearly
  // straight up or down, too little is left and the last usable direction stays. Without
  // `alongHost`, `bipNode` must be set.
  if (!alongHost) ahead.y = 0;
  if (Length(ahead) > 0.001f) ahead_ = ahead;
  return LookRotation(ahead_, Host()->Rotation(), UpOf(upTarget));
}

HeadLookBase::Angles HeadLookBase::AnglesTo(const Vector3& from, const Quaternion& frame) const {
  const Vector3 up = frame * kUp, way = Normalize(target->Position() - from);
  // A target at the very place of the bone gives no direction and counts as straight ahead.
  // `target` itself must be set by now.
  if (way == Vector3{}) return {};
  // The second angle is measured from the level part of the way, around the axis to its right,
  // which makes down positive: a target 1 ahead and 1 below gives 0 and 45 degrees.
  return {AngleAround(frame * kAhead, way, up), AngleAround(way - Project(way, up), way, Cross(up, way))};
}

void HeadLookBase::Angles::Follow(const Angles& goal, float fraction) {
  horizontal = Lerp(horizontal, goal.horizontal, fraction);
  vertical = Lerp(vertical, goal.vertical, fraction);
}

Quaternion HeadLookBase::Angles::Turn(const Quaternion& frame) const {
  // The tilt acts first, around the frame's right axis, and the sideways turn then carries it
  // around. The result is a turn in world space, to be multiplied from the left.
  return FromAngleAxis(horizontal, frame * kUp) * FromAngleAxis(vertical, frame * kRight);
}

// ---- People

ComponentParts PersonLook::Parts() {
  static constexpr Member fields[] =
      MEMBERS(PersonLook, spineweight, neckweight, headweight, headLookVector, headUpVector, headUpTarget,
              vAngleHeadOffset, eyeLookVector, offsetEyeVertical, maxEyeHorizontalDegree, maxEyeVerticalDegree,
              eyelookatWeight, eyeRelativeMode, bendingMultiplier, maxBendingAngle);
  return {fields};
}

void PersonLook::Aim(const Vector3& head, float delta, bool atOnce) {
  frame_ = LookingAhead(headUpTarget, false);
  Angles goal = AnglesTo(head, frame_);
  // With the defaults, a target at 50 degrees asks for 30, and one at 150 asks for 90 and is held
  // at 80.
  goal.horizontal = Clamp(goal.horizontal * bendingMultiplier, -maxBendingAngle, maxBendingAngle);
  // The offset comes after the limit, so the goal can lie beyond `maxBendingAngle` by that much.
  goal.vertical = Clamp(goal.vertical * bendingMultiplier, -maxBendingAngle, maxBendingAngle) - vAngleHeadOffset;
  if (!IsPauseState) angles_.Follow(goal, responsiveness * delta);
  // Smoothed a second time: the angles follow the goal, and the turn follows the angles, which
  // softens the start of a movement too.
  if (!IsPauseState) turn_ = Slerp(turn_, angles_.Turn(frame_), delta * 10);
  if (!atOnce) return;
  // Overrides both smoothing steps, and a pause as well.
  angles_ = goal;
  turn_ = angles_.Turn(frame_);
}

Quaternion PersonLook::Bent(const Quaternion& bone, float share) const {
  // The inner blend takes a share of the turn, the outer one fades it in: at full weight, a turn
  // of 60 degrees with a share of 0.2 bends the bone by 12.
  return Slerp(bone, Slerp({}, turn_, share) * bone, weight_);
}

Quaternion PersonLook::Headed(const Quaternion& head) const {
  // The rotation in which the head looks straight ahead, whatever its clip shows. The turn goes on
  // top of this, so unlike in Bent the bend of spine and neck isn't added: at full weights the
  // head ends at the whole turn.
  const Quaternion ahead = frame_ * Inverse(AxesOf(headLookVector, headUpVector));
  return Slerp(head, Slerp({}, turn_, headweight) * ahead, weight_);
}

// Both eyes follow one pair of angles.
Quaternion PersonLook::Eyed(const Quaternion& eye, const Vector3& betweenEyes, float delta) {
  // Straight ahead is where this eye points now, so the angles are only what the head has left
  // over.
  const Quaternion frame = LookRotation(eye * Normalize(eyeLookVector), eye, UpOf(headUpTarget));
  Angles goal = AnglesTo(betweenEyes, frame);
  goal.horizontal = Clamp(goal.horizontal, -maxEyeHorizontalDegree, maxEyeHorizontalDegree);
  // As with the head, the offset is added after the limit.
  goal.vertical = Clamp(goal.vertical, -maxEyeVerticalDegree, maxEyeVerticalDegree) + offsetEyeVertical;
  constexpr float kEyeResponsiveness = 20;
  if (!IsPauseState) eyes_.Follow(goal, kEyeResponsiveness * delta);
  // In relative mode the turn is laid on the eye as animated; otherwise the eye is first set
  // upright in the frame, which drops its own roll.
  const Quaternion ahead = eyeRelativeMode ? eye : frame * Inverse(AxesOf(eyeLookVector, kUp));
  return Slerp(eye, eyes_.Turn(frame) * ahead, weight_ * eyelookatWeight);
}

ComponentParts HeadLook::Parts() {
  static constexpr Member fields[] =
      MEMBERS(HeadLook, spineNode, neckNode, headNode, leftEyeNode, rightEyeNode, lockEyeLocalPosition,
              nonAffectedJoints, ResetimmediatelyOnInitialize, ResetOnlyOnEnabledFirst);
  return {fields};
}

// However long a frame took, the look doesn't jump.
float HeadLook::FadeStep(float delta) const { return responsiveness * std::min(1 / 30.f, delta) * 0.5f; }

// One that fades out goes on from where it is; else the look begins from nothing.
void HeadLook::EnableHeadLook(bool isimmediateMode) {
  if (!WillbeDisabled()) weight_ = 0;
  isImmediate_ = isimmediateMode;
  BeginLook();
  if (!isimmediateMode) return;
  // FadeStep caps the time at a thirtieth of a second, so even here the weight takes one usual
  // step, about 0.083 at a responsiveness of 5. The angles jump to the target while the weight
  // still fades in.
  Fade(FadeStep(kAtOnce));
  UpdateLookat(kAtOnce);
}

void HeadLook::OnEnabled() {
  if (ResetimmediatelyOnInitialize) UpdateLookat(kAtOnce);
  // Clears the setting itself, so later switch-ons begin without the jump.
  if (ResetOnlyOnEnabledFirst) ResetimmediatelyOnInitialize = false;
}

void HeadLook::OnStarted() {
  // Rotations are enough for these, as the look doesn't move them. The joints that are held back
  // also get their places written, so those are kept with the place.
  for (const Ref<SceneObject>& bone : {headNode, neckNode, spineNode}) pose_.Hold(bone, false);
  pose_.Hold(nonAffectedJoints);
  for (const Ref<SceneObject>& eye : {leftEyeNode, rightEyeNode}) {
    // This `eyes_` is a held pose; PersonLook has a private member of the same name that holds the
    // angles of the eyes.
    eyes_.Hold(eye, false);
    if (eye) eyePlaces_.emplace_back(eye, eye->LocalPosition());
  }
}

void HeadLook::Update() {
  Fade(FadeStep(Time().delta));
  // Has to come before the animator poses the bones. Otherwise a bone that the clip leaves alone
  // would keep the last turn and be turned further in each frame.
  pose_.Restore();
  eyes_.Restore();
}

void HeadLook::LateUpdate() {
  // After EnableHeadLook in immediate mode, the first late update jumps to the goal once more,
  // since the animator may have posed the bones anew in between.
  UpdateLookat(isImmediate_ ? kAtOnce : Time().delta);
  isImmediate_ = false;
}

void HeadLook::OnDisabled() {
  pose_.Restore();
  HeadLookBase::OnDisabled();
}

void HeadLook::UpdateLookat(float delta) {
  if (!target || !headNode || !neckNode || !spineNode) return;
  // Must be made before the first bone turns, as it measures the joints where the clip has them.
  const HeldBack held(nonAffectedJoints);
  if (bipNode) {
    Aim(headNode->Position(), delta, isImmediate_);
    // From parent to child, each reading its rotation after the one before has turned. With a turn
    // of 60 degrees and the default shares, the spine adds 12 and the neck another 30 on top of
    // that.
    spineNode->SetRotation(Bent(spineNode->Rotation(), spineweight));
    neckNode->SetRotation(Bent(neckNode->Rotation(), neckweight));
    headNode->SetRotation(Headed(headNode->Rotation()));
  }
  // The eyes come after the head, whose turn has moved them. They don't need `bipNode`, so they
  // can look even where the body doesn't turn.
  if (leftEyeNode && rightEyeNode) {
    const Vector3 between = (leftEyeNode->Position() + rightEyeNode->Position()) * 0.5f;
    for (const Ref<SceneObject>& eye : {leftEyeNode, rightEyeNode})
      eye->SetRotation(Eyed(eye->Rotation(), between, delta));
  }
  for (const auto& [eye, place] : eyePlaces_) {
    // After the eyes have turned, this puts them back in the places they had at the start, over
    // what a clip gave them.
    if (lockEyeLocalPosition && eye) eye->SetLocalPosition(place);
  }
  held.Apply();
}

ComponentParts HeadLookHumanoid::Parts() { return {}; }

void HeadLookHumanoid::EnableHeadLook() { BeginLook(); }

void HeadLookHumanoid::OnStarted() {
  animator_ = Host()->Get<Animator>();
  // A step of 0 leaves the weight alone, but it lets a fade-out that was asked for before the
  // start end at once if the weight is still 0.
  Fade(0);
}

void HeadLookHumanoid::Update() {
  if (animator_) Fade(Time().delta * responsiveness);
}

// The rotations that are set here show after the pass, so each bone is turned within what its parent will be.
void HeadLookHumanoid::OnAnimatorIK(Animator& animator, int) {
  if (!target || !animator_) return;
  const auto bone = [&animator](HumanBone which) { return animator.Find(which); };
  const Ref<SceneObject> spine = bone(HumanBone::Spine), chest = bone(HumanBone::Chest), neck = bone(HumanBone::Neck),
                         head = bone(HumanBone::Head);
  const float delta = Time().delta;
  if (bipNode && spine && chest && neck && head) {
    Aim(head->Position(), delta, false);
    // Both are worked out from the rotations before the pass, so the neck's share isn't added to
    // the chest's as it is in HeadLook.
    const Quaternion chestTo = Bent(chest->Rotation(), spineweight), neckTo = Bent(neck->Rotation(), neckweight);
    animator.SetBoneRotation(HumanBone::Chest, Inverse(spine->Rotation()) * chestTo);
    // The animator takes rotations relative to the parent. The chest will have turned, so its
    // coming rotation is taken off, not its present one; the spine isn't turned here, so for the
    // chest the present one will do.
    animator.SetBoneRotation(HumanBone::Neck, Inverse(chestTo) * neckTo);
    animator.SetBoneRotation(HumanBone::Head, Inverse(neckTo) * Headed(head->Rotation()));
  }
  const Ref<SceneObject> left = bone(HumanBone::LeftEye), right = bone(HumanBone::RightEye);
  // The eyes are set relative to the head and need no other bone of the body.
  if (!head || !left || !right) return;
  const Vector3 between = (left->Position() + right->Position()) * 0.5f;
  for (const HumanBone eye : {HumanBone::LeftEye, HumanBone::RightEye})
    animator.SetBoneRotation(eye, Inverse(head->Rotation()) * Eyed(bone(eye)->Rotation(), between, delta));
}

// ---- Monsters

ComponentParts HeadLookMonster::Parts() {
  static constexpr Member fields[] =
      MEMBERS(HeadLookMonster, aggroTarget, focusTarget, jointlist, jointUpTarget, useRootForward, nonAffectedJoints);
  return {fields};
}

void HeadLookMonster::EnableHeadLook() {
  // If both are the same, `target` stays as it was set.
  if (aggroTarget != focusTarget) target = aggroTarget;
  BeginLook();
}

void HeadLookMonster::DisableHeadLook() {
  // With something to focus on, the look doesn't fade out but moves over to it at full weight.
  // This method hides the base's and isn't virtual, so a call through HeadLookBase always fades
  // out.
  if (!focusTarget) return HeadLookBase::DisableHeadLook();
  target = focusTarget;
  BeginLook();
}

void HeadLookMonster::OnStarted() {
  if (!jointlist.empty()) Fade(0);
  for (const LookatJoint& joint : jointlist) pose_.Hold(joint.joint, false);
  pose_.Hold(nonAffectedJoints);
}

void HeadLookMonster::Update() {
  if (!jointlist.empty()) Fade(Time().delta * responsiveness);
  // The joints must be back in their starting pose before the clip is applied, for the same reason
  // as in HeadLook.
  pose_.Restore();
}

// All joints are measured before the first one turns.
void HeadLookMonster::LateUpdate() {
  if (!target || jointlist.empty()) return;
  const HeldBack held(nonAffectedJoints);
  if (bipNode) {
    const Quaternion frame = LookingAhead(jointUpTarget, useRootForward);
    for (LookatJoint& joint : jointlist) {
      if (joint.joint) UpdateHeadLook(joint, frame, Time().delta);
    }
    for (const LookatJoint& joint : jointlist) {
      // These are world rotations, and turning a parent carries its children along. A joint keeps
      // the rotation found for it only if its parents stand before it in the list.
      if (joint.joint) joint.joint->SetRotation(joint.Rotation);
    }
  }
  held.Apply();
}

void HeadLookMonster::UpdateHeadLook(LookatJoint& joint, const Quaternion& frame, float delta) {
  // The angles live in the joint, so each one follows the target at its own pace. `joint.joint`
  // must be set, which the caller checks.
  Angles goal = AnglesTo(joint.joint->Position(), frame), now{joint.AngleH, joint.AngleV};
  goal.horizontal = Clamp(goal.horizontal * joint.bendingMultiplier, -joint.maxBendingAngleH, joint.maxBendingAngleH);
  // Up is negative, so `minBendingAngleV` is given as a positive number and limits the upward
  // side: with the defaults a target 75 degrees above asks for -75 and is held at -60.
  goal.vertical = Clamp(goal.vertical * joint.bendingMultiplier, -joint.minBendingAngleV, joint.maxBendingAngleV) -
                  joint.vAngleOffset;
  if (!IsPauseState) now.Follow(goal, responsiveness * delta);
  if (!IsPauseState) joint.LookRot = Slerp(joint.LookRot, now.Turn(frame), delta * 10);
  joint.AngleH = now.horizontal;
  joint.AngleV = now.vertical;
  // Turns the joint's own look and up axes onto the frame, so that differently built bones can
  // share one turn.
  const Quaternion ahead = frame * Inverse(AxesOf(joint.LookVector, joint.UpVector));
  // The two weights multiply: halfway through a fade, a joint with a weight of 0.5 goes a quarter
  // of the way.
  joint.Rotation = Slerp(joint.joint->Rotation(), joint.LookRot * ahead, weight_ * joint.weight);
}

void HeadLookMonster::OnDisabled() {
  // Without this the last turn would stay in bones that no clip moves.
  pose_.Restore();
  HeadLookBase::OnDisabled();
}
