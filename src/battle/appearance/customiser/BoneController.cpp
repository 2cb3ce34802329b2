/*
 * Turns drags on the screen into moves, scalings or turns of one bone and of its counterpart on
 * the other side of the face. InitData binds a controller to its bone and its mirror by name.
 * TryUpdateTransform merely notes a wanted change; LateUpdate applies it through ConfirmTransform
 * and forgets it. The number of a CONTROLL_TYPE carries two things that Reset and ConfirmTransform
 * take apart: divided by 3 it tells place, scale or rotation, and the remainder tells the axis.
 */
#include "battle/appearance/customiser/BoneController.h"

#include "battle/appearance/customiser/CharacterCustomizer.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/util/Utility.h"
#include "engine/Log.h"

#include <cmath>
#include <tuple>

static constexpr Enumerator controlTypes[] = {{"MOVE_X", 0},     {"MOVE_Y", 1},     {"MOVE_Z", 2},
                                              {"SCALE_X", 3},    {"SCALE_Y", 4},    {"SCALE_Z", 5},
                                              {"ROTATION_X", 6}, {"ROTATION_Y", 7}, {"ROTATION_Z", 8}};
constinit const Type TypeFor<CONTROLL_TYPE>::type = EnumType<CONTROLL_TYPE>(controlTypes);

// The link to the controller isn't listed here; RelinkBoneController finds it again from the name.
static constexpr Member linkedMembers[] = MEMBERS(LinkedBoneInfo, BoneName, Weight);
constinit const Type LinkedBoneInfo::type = StructType<LinkedBoneInfo>(linkedMembers);

static constexpr Member controllerMembers[] = MEMBERS(Controller, controllType, rangeMin, rangeMax, LinkedBones);
constinit const Type Controller::type = StructType<Controller>(controllerMembers);

static constexpr Member constraintMembers[] =
    MEMBERS(BoneController::ConstraintData, IsCustomizable, IsEmotional, IsGroup, MaskUVOffsetAndScale,
            MaskUVStartAndEnd, BoneName, targetBoneName, controllers);
constinit const Type BoneController::ConstraintData::type =
    StructType<BoneController::ConstraintData>(constraintMembers);

namespace {

// May be null, which the callers test before they use it.
const CharacterCustomizer* Customizer() { return Global::GameManager()->CharacterCustomizer; }

std::string Replaced(std::string text, std::string_view from, std::string_view to) {
  // Goes on behind the inserted text, so a replacement that contains `from` isn't replaced again.
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

float& Axis(Vector3& of, int axis) { return axis == 0 ? of.x : axis == 1 ? of.y : of.z; }

}  // namespace

void LinkedBoneInfo::RelinkBoneController(const Ref<SceneObject>& root) {
  // A link that was found once is kept, even if the name has changed since.
  if (LinkedBoneController) return;
  const Ref<SceneObject> object = root->FindBelow(BoneName);
  if (!object) return LogError(BoneName + " object does not exist.");
  LinkedBoneController = object->Get<BoneController>();
}

void Controller::Init(const Ref<SceneObject>& root) {
  for (LinkedBoneInfo& linked : LinkedBones) linked.RelinkBoneController(root);
}

void Controller::Reset() {
  using namespace CustomDefines;
  constexpr std::pair<float, float> ranges[] = {{Default_MoveRangeMin, Default_MoveRangeMax},
                                                {Default_ScaleRangeMin, Default_ScaleRangeMax},
                                                {Default_RotRangeMin, Default_RotRangeMax}};
  // SCALE_Y is 4, and 4 / 3 picks the second pair, the one for scales.
  std::tie(rangeMin, rangeMax) = ranges[static_cast<int>(controllType) / 3];
  LinkedBones.clear();
}

// Needs the whole tree of constraint objects, because CheckTween looks up the mirror in it. The
// bone's name has to be set before the target is sought, as it stands in for an empty target name.
void BoneController::InitData(const Ref<SceneObject>& root) {
  Data->BoneName = Host()->Name();
  SetTargetBoneName(Data->targetBoneName);
  for (Controller& controller : Data->controllers) controller.Init(root);
  CheckTween();
}

void BoneController::SetTargetBoneName(std::string name) {
  Data->targetBoneName = std::move(name);
  const Ref<SceneObject> model = Customizer() ? Customizer()->GetCharacterObject() : nullptr;
  // Stays null without a customiser, a model or such a bone; ConfirmTransform and ResetTransform
  // then do nothing.
  target_ = model ? model->FindBelow(Data->TargetBoneName()) : nullptr;
}

// The side is read from the target bone's name, but the mirror is sought by this object's own name
// with the side exchanged. A bone of neither side gets no mirror.
void BoneController::CheckTween() {
  const std::string &bone = Data->TargetBoneName(), &own = Host()->Name();
  isLeftTween_ = bone.find("L_") != std::string::npos;
  if (!Customizer() || (!isLeftTween_ && bone.find("R_") == std::string::npos)) return;
  const std::string_view from = isLeftTween_ ? "L_" : "R_", to = isLeftTween_ ? "R_" : "L_";
  const Ref<SceneObject>& root = Customizer()->BoneConstraintsObject();
  Ref<SceneObject> mirror = root->FindBelow(Replaced(own, from, to));
  // Older rigs may have changed every capital of the side.
  const std::string old = Replaced(own, from.substr(0, 1), to.substr(0, 1));
  // For "Eye_L_Lid" the first try is "Eye_R_Lid" and this one "Eye_R_Rid".
  if (!mirror) mirror = root->FindBelow(old);
  if (!mirror) return LogError(old + " constraint object does not exist.");
  tween_ = mirror->Get<BoneController>();
  if (!tween_) LogError(old + " bone controller does not exist.");
}

// Replaces the delta of an earlier call in the same frame instead of adding to it. The pointers
// lead into `Data`, which therefore must not be exchanged before LateUpdate has used them.
void BoneController::TryUpdateTransform(EditMode mode, Vector2 delta) {
  constexpr float kLeast = 9e-7f;
  delta_ = {delta.x, -delta.y};
  if (std::abs(delta.x) > kLeast) currentX_ = &Data->GetController(mode, EditModeAxis::X);
  if (std::abs(delta.y) > kLeast) currentY_ = &Data->GetController(mode, EditModeAxis::Y);
}

void BoneController::TryUpdateBoth(EditMode mode, CONTROLL_TYPE xType, Vector2 delta) {
  TryUpdateTransform(mode, delta);
  const bool isOpposite =
      xType == CONTROLL_TYPE::MOVE_Z || xType == CONTROLL_TYPE::ROTATION_Y || xType == CONTROLL_TYPE::ROTATION_Z;
  // These types change their sign across the face: a drag of (0.02, 0.01) with MOVE_Z reaches the
  // mirror as (-0.02, 0.01). The mirror applies it in its own LateUpdate.
  if (tween_) tween_->TryUpdateTransform(mode, {isOpposite ? -delta.x : delta.x, delta.y});
}

void BoneController::LateUpdate() {
  if (currentX_) ConfirmTransform(*currentX_, delta_.x);
  if (currentY_) ConfirmTransform(*currentY_, delta_.y);
  // Without this the last drag would be applied again in each later frame.
  currentX_ = currentY_ = nullptr;
  delta_ = {};
}

void BoneController::ConfirmTransform(const Controller& controller, float delta) const {
  if (!target_) return;
  const bool isLimited = Customizer() && Customizer()->IsPlaying();
  // While the customiser plays, a control with an empty range is locked. Otherwise neither this
  // nor the clamping below applies.
  if (isLimited && std::abs(controller.rangeMax - controller.rangeMin) < 1e-6f) return;
  const int axis = static_cast<int>(controller.controllType) % 3;
  const auto changed = [&](Vector3 value, float by) {
    float& part = Axis(value, axis);
    part = isLimited ? Clamp(part + by, controller.rangeMin, controller.rangeMax) : part + by;
    return value;
  };
  switch (static_cast<int>(controller.controllType) / 3) {
    case 0:
      return target_->SetLocalPosition(changed(target_->LocalPosition(), delta));
    case 1:
      return target_->SetLocalScale(changed(target_->LocalScale(), delta));
    default:
      Vector3 angles = ToEuler(target_->LocalRotation());
      // Brings the angle to where limits around 0 work: 350 becomes -10. Clamped to a range of -30
      // to 30 as it was, it would jump to 30.
      if (Axis(angles, axis) >= 180) Axis(angles, axis) -= 360;
      // Turns about X and Z go against the drag, those about Y with it.
      const bool isYaw = controller.controllType == CONTROLL_TYPE::ROTATION_Y;
      target_->SetLocalRotation(FromEuler(changed(angles, isYaw ? delta : -delta)));
  }
}

// Touches this controller's bone alone; the mirror has to be reset through its own controller.
void BoneController::ResetTransform() const {
  if (target_) Utility::InitLocalTransform(target_);
}
