/*
 * Runs a scene in which a character's face is reshaped by touch, and turns the result into text
 * and back. CreateScene loads the asset for the character's class and builds a tree of constraint
 * objects for the face bones, whose controllers share their data with the asset's table. From then
 * on OnUpdate reads the fingers: a touch on the face selects bones, a drag hands changes to the
 * first of them, and a drag elsewhere turns the character. Between OnBeginSimulation and
 * OnEndSimulation a finished drag of a bone goes into a history. DestroyScene takes the scene
 * apart, also after a CreateScene that failed halfway.
 */
#include "battle/appearance/customiser/CharacterCustomizer.h"

#include "base/Bytes.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/customiser/CustomCharacterInfo.h"
#include "battle/appearance/customiser/QHMesh.h"
#include "battle/character/Character.h"
#include "core/ResourceManager.h"
#include "core/util/StringUtil.h"
#include "core/util/Utility.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/device/Device.h"
#include "engine/graphics/ImageEffect.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

using EditMode = BoneController::EditMode;
using Axis = BoneController::EditModeAxis;

static constexpr float kPinch = 100;  // pixels by which the fingers' distance changes before it counts

static bool Contains(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

// Returns false so that a step can log its reason and give up in one statement.
static bool Fail(std::string_view why) {
  LogError(why);
  return false;
}

// ---- The scene

bool CharacterCustomizer::CreateScene(const Ref<SceneObject>& character) {
  // One scene at a time: a former one is taken down while `character_` still names its character,
  // so that this one gets its weapon back.
  if (CustomizerRootObject) DestroyScene();
  character_ = character;
  if (MakeScene()) return true;
  // MakeScene may stop after the weapon is hidden or the root object exists, so a failure goes
  // through the full teardown.
  DestroyScene();
  return false;
}

bool CharacterCustomizer::MakeScene() {
  if (!character_) return Fail(" _characterObject is null.");
  const Ref<Character> character = character_->Get<Character>();
  if (!character) return Fail(character_->Name() + " object has not a CompositeCharacter component.");
  // Hidden for as long as the scene stands; DestroyScene shows it again.
  character->Part->SetWeaponVisible(false);
  characterClass_ = character->characterClass;
  // The animator beside the CharacterBaseAnimator is preferred, since the character may carry
  // others below it.
  const Ref<CharacterBaseAnimator> base = character_->GetBelow<CharacterBaseAnimator>(Visit::All);
  Ref<Animator> animator = base ? base->Host()->Get<Animator>() : nullptr;
  if (!animator) animator = character_->GetBelow<Animator>(Visit::All);
  if (!animator) return Fail(character_->Name() + " has not a Animator component.");
  animator->SetTrigger(NameHash("CustomIdle"));
  animator->culling = Animator::Culling::AlwaysAnimate;
  // Needs the class that was read above, and has to come before LoadAsset, which uses the path.
  BuildAssetPath();
  CustomizerRootObject = SceneObject::Create("Customizer Scene Root");
  camera_ = FindInScenes<Camera>();
  if (!camera_) return false;
  if (!LoadAsset()) return Fail("Failed to load a CharacterCustomizerAsset.");
  customInfo_ = character_->GetOrAdd<CustomCharacterInfo>();
  customInfo_->Initialize();
  // A position of the whole period is the far end of the zoom, 0 the near one.
  zoomingPosition_ = asset_->CameraData.ZoomingPeriod;
  return CreateBoneConstraintObjects();
}

void CharacterCustomizer::DestroyScene() {
  // Must come first: it resets the bones through the controllers, which are destroyed two steps
  // further down.
  if (isPlaying_) OnEndSimulation();
  DeselectBones();
  DestroyNow(boneConstraints_);
  if (customInfo_) customInfo_->Deinitialize();
  Destroy(customInfo_);
  if (const Ref<Character> character = character_ ? character_->Get<Character>() : nullptr) {
    const WeaponSet* set = character->Part->CurrentWeaponSet();
    // Choosing the current set anew brings its weapons back; without a set they are just made
    // visible.
    set ? character->Part->ChangeWeaponSet(*set) : character->Part->SetWeaponVisible(true);
  }
  character_ = nullptr;
  characterClass_ = ::CharacterClass::Monster;
  camera_ = nullptr;
  Destroy(CustomizerRootObject);
  UnloadAsset();
}

// Monsters have no customiser. For others the class name is used twice: a class X gives
// "Custom/X/XCustomizer".
bool CharacterCustomizer::BuildAssetPath() {
  if (characterClass_ == ::CharacterClass::Monster) return false;
  assetPath_ = StringUtil::Format("Custom/{0}/{0}Customizer", characterClass_);
  return true;
}

bool CharacterCustomizer::LoadAsset() {
  const auto loaded = Global::ResourceManager()->LoadAsset<SceneObject>(assetPath_, false);
  asset_ = loaded ? loaded->Get<CharacterCustomizerAsset>() : nullptr;
  if (!asset_) return Fail(fmt::format("Failed to load {}", assetPath_));
  asset_->ConstraintData.OnAfterLoading();
  return true;
}

bool CharacterCustomizer::CreateBoneConstraintObjects() {
  // Checked before the tree is built, so that a character without this animator gets no constraint
  // objects.
  if (!character_->GetBelow<CharacterBaseAnimator>())
    return Fail(character_->Name() + " has not a CharacterBaseAnimator component.");
  Ref<SceneObject> rig = character_->FindBelow("Bip001");
  if (!rig) rig = character_->FindBelow("Bip000");
  if (!rig) return Fail(character_->Name() + " has not a Bip001 or Bip000 object.");
  boneConstraints_ = SceneObject::Create("Bone Constraints", CustomizerRootObject);
  boneConstraints_->SetLayer(HierarchyViewLayer);
  Walk(boneConstraints_, rig);
  // A second pass, after Walk has finished: InitData looks for the mirror bone by name, and that
  // object may come later in the tree than its partner.
  for (const Ref<BoneController>& controller : Controllers()) controller->InitData(boneConstraints_);
  return true;
}

// Bones of the face hang below nodes whose names end in "_Dummy", or in pairs below a "_DummyGroup".
void CharacterCustomizer::Walk(const Ref<SceneObject>& parent, const Ref<SceneObject>& bone) {
  // Takes the bones right below a dummy; what hangs deeper isn't visited.
  const auto addAll = [this](const Ref<SceneObject>& dummy, const Ref<SceneObject>& to) {
    for (const Ref<SceneObject>& child : dummy->Children()) BuildBoneConstraintObject(child, to, false);
  };
  if (bone->Name().ends_with("_DummyGroup")) {
    // A group needs exactly one child, which becomes the group's own constraint object. With
    // another number the whole branch is left out.
    if (bone->ChildCount() != 1) return;
    const Ref<SceneObject> group = BuildBoneConstraintObject(bone->Child(0), parent, true);
    for (const Ref<SceneObject>& dummy : bone->Child(0)->Children()) {
      if (Contains(dummy->Name(), "_Dummy")) addAll(dummy, group);
    }
  } else if (bone->Name().ends_with("_Dummy")) {
    addAll(bone, parent);
  } else {
    for (const Ref<SceneObject>& child : bone->Children()) {
      // Ordinary bones on the way down lose their entry in the asset's table, so that SelectBones
      // can't find them there. Bones below a dummy aren't reached by this loop and keep theirs.
      if (!Contains(child->Name(), "_DummyGroup")) asset_->ConstraintData.Constraints.erase(child->Name());
      Walk(parent, child);
    }
  }
}

Ref<SceneObject> CharacterCustomizer::BuildBoneConstraintObject(const Ref<SceneObject>& bone,
                                                                const Ref<SceneObject>& parent, bool isGroup) {
  const Ref<SceneObject> object = SceneObject::Create(bone->Name(), parent);
  object->SetLayer(HierarchyViewLayer);
  const Ref<BoneController> controller = object->Add<BoneController>();
  // An entry that exists is kept and `isNew` is false; otherwise the controller's fresh data goes
  // into the table. Either way both then hold the same object, so a change through one shows in
  // the other.
  const auto [known, isNew] = asset_->ConstraintData.Constraints.emplace(bone->Name(), controller->Data);
  controller->Data = known->second;
  controller->Data->IsGroup = isGroup;
  return object;
}

// Empty before the tree is built, so loops over it need no test.
std::vector<Ref<BoneController>> CharacterCustomizer::Controllers() const {
  return boneConstraints_ ? boneConstraints_->GetAllBelow<BoneController>() : std::vector<Ref<BoneController>>();
}

void CharacterCustomizer::OnBeginSimulation() {
  // The history lives just while the customiser plays, hence the tests of `isPlaying_` and
  // `history_` before it is used.
  history_ = std::make_unique<CustomizerHistory>(50, true, CustomizerOperation());
  isPlaying_ = true;
  PlaceCamera(1);
}

void CharacterCustomizer::OnEndSimulation() {
  zoomingPosition_ = asset_ ? asset_->CameraData.ZoomingPeriod : 0;
  zoomingSign_ = 0;
  isZoomedIn_ = isPlaying_ = false;
  // Clears the history as well, so it goes before the history is dropped.
  ResetAllBoneTrasnforms();
  history_.reset();
}

void CharacterCustomizer::OnUpdate() {
  if (!camera_ || !character_ || !asset_) return;
  // Input goes first, so a zoom that begins now already moves the camera in this frame.
  HandleInput();
  HandleCamera();
}

// ---- The camera

void CharacterCustomizer::PlaceCamera(float fromNearToFar) const {
  if (!camera_ || !character_ || !asset_) return;
  const CharacterCustomizerCameraPivotData& pivot = asset_->CameraData;
  const Vector3 offset = Lerp(pivot.NearPivotPosition, pivot.FarPivotPosition, fromNearToFar);
  // The offset isn't turned with the character, so when a drag turns the character, the camera
  // stays and sees another side.
  camera_->Host()->SetPosition(character_->Position() + offset);
  camera_->Host()->SetRotation(FromEuler(Lerp(pivot.NearPivotEuler, pivot.FarPivotEuler, fromNearToFar)));
  camera_->fieldOfView = Lerp(pivot.NearPivotFOV, pivot.FarPivotFOV, fromNearToFar);
}

void CharacterCustomizer::BeginZoom(bool isIn) {
  // A running zoom is finished before another can begin, whichever way it goes.
  if (zoomingSign_ != 0) return;
  zoomingSign_ = isIn ? -1 : 1;
  PlaceCamera(isIn ? 0 : 1);
}

void CharacterCustomizer::HandleZooming(float elapsed) {
  if (zoomingSign_ == 0) return;
  // Keeps the division below valid for a period of 0.
  const float period = std::max(asset_->CameraData.ZoomingPeriod, 0.001f);
  zoomingPosition_ = Clamp(zoomingPosition_ + static_cast<float>(zoomingSign_) * elapsed, 0, period);
  const float t = zoomingPosition_ / period, cube = t * t * t;
  // Both curves give 0 at the near end and 1 at the far end, but differ between them. Halfway in
  // time, t = 0.5, the cube is 0.125: zooming out uses that, zooming in uses 1 - 0.875³, about
  // 0.33.
  PlaceCamera(zoomingSign_ > 0 ? cube : 1 - std::pow(1 - cube, 3.f));
  // Clamping makes t reach 0 or 1 exactly. A zoom towards the end where the camera already is
  // stops here at once.
  if (t > 0 && t < 1) return;
  zoomingSign_ = 0;
  isZoomedIn_ = t <= 0;
}

void CharacterCustomizer::HandleCamera() {
  HandleZooming(Time().delta);
  // While playing, the camera is set anew in each still frame, so it follows a character that
  // moves. Otherwise it is left where it is.
  if (isPlaying_ && zoomingSign_ == 0) PlaceCamera(isZoomedIn_ ? 0 : 1);
}

// ---- Touches

void CharacterCustomizer::HandleInput() {
  const std::vector<Fingers::Finger>& fingers = fingers_.Read();
  HandlePinch(fingers);
  // The wheel counts just while no finger is down; turned to positive values it zooms in.
  if (fingers.empty() && Inputs().wheel != 0) BeginZoom(Inputs().wheel > 0);
  // A second finger makes it a pinch, so neither selection nor dragging goes on. A cancelled touch
  // returns before OnTouchUp and leaves no entry in the history.
  if (fingers.size() != 1 || fingers[0].phase == Touch::Phase::Cancelled) return;
  if (fingers[0].phase == Touch::Phase::Down) {
    OnTouchDown(fingers[0].position);
  } else if (fingers[0].phase == Touch::Phase::Up) {
    OnTouchUp();
  } else {
    OnTouchDrag(fingers[0].moved);
  }
}

void CharacterCustomizer::HandlePinch(const std::vector<Fingers::Finger>& fingers) {
  const bool isPinch = fingers.size() == 2;
  const bool hasMoved = isPinch && fingers[0].phase == Touch::Phase::Moved && fingers[1].phase == Touch::Phase::Moved;
  if (isPinch) pinchEnd_ = Distance(fingers[0].position, fingers[1].position);
  // The start distance is taken anew when a pinch begins and whenever one of the two fingers
  // rests. The exchange stands on the left so that it runs in each call; behind the `||` it could
  // be skipped and `wasPinch_` would go stale.
  if (!std::exchange(wasPinch_, isPinch) || !hasMoved) pinchStart_ = pinchEnd_;
  const float spread = pinchEnd_ - pinchStart_;
  // Fingers that go from 200 to 310 pixels apart spread by 110 and zoom in; drawn together as far,
  // they zoom out. Without a pinch the spread is 0.
  if (std::abs(spread) > kPinch) BeginZoom(spread > 0);
}

void CharacterCustomizer::OnTouchDown(Vector2 position) {
  SelectBones(camera_->ScreenPointToRay(position));
  // Forgets what a cancelled drag may have left, so that it isn't added to this one.
  accumulatedDelta_ = {};
}

void CharacterCustomizer::OnTouchDrag(Vector2 moved) {
  const auto width = static_cast<float>(ThisDevice().screenWidth);
  const auto height = static_cast<float>(ThisDevice().screenHeight);
  // The selection outlasts a touch beside the face, therefore the touch itself must have hit it.
  // The first entry can be null where an object had no controller.
  if (isFaceTouched_ && !selected_.empty() && selected_[0]) {
    const BoneController::ConstraintData& bone = *selected_[0]->Data;
    const Controller &x = bone.GetController(editMode_, Axis::X), &y = bone.GetController(editMode_, Axis::Y);
    // A drag over the whole screen covers the whole range: with limits of -0.02 and 0.02, 250 of
    // 1000 pixels give 0.01. An empty range gives 0, which TryUpdateTransform ignores.
    const Vector2 delta{multiplierX_ * moved.x / width * (x.rangeMax - x.rangeMin),
                        moved.y / height * (y.rangeMax - y.rangeMin)};
    accumulatedDelta_ += delta;
    selected_[0]->TryUpdateBoth(editMode_, x.controllType, delta);
  } else if (isPlaying_) {
    const float yaw = ToEuler(character_->Rotation()).y;
    // Half the screen's width is a quarter turn: 100 of 1000 pixels turn the character by 18
    // degrees.
    character_->SetRotation(FromEuler({0, yaw - moved.x * 90 / (width * 0.5f), 0}));
  }
}

// Makes one entry of a whole drag, however many frames it took. A tap that moved nothing adds
// none.
void CharacterCustomizer::OnTouchUp() {
  const Vector2 delta = std::exchange(accumulatedDelta_, {});
  if (!isPlaying_ || selected_.empty() || !selected_[0] || (delta.x == 0 && delta.y == 0)) return;
  const Controller& x = selected_[0]->Data->GetController(editMode_, Axis::X);
  history_->Push({editMode_, x.controllType, delta, selected_[0]});
}

// ---- What is touched

bool CharacterCustomizer::SelectBones(const Ray& ray) {
  // Drops the height, so that the camera's angle is measured on the ground and looking down on the
  // face doesn't change the mode.
  const auto level = [](Vector3 direction) {
    direction.y = 0;
    return Normalize(direction);
  };
  const Vector3 ahead = level(character_->Forward());
  const float angle = Angle(ahead, level(camera_->Host()->Position() - character_->Position()));
  const float switching = asset_->CameraData.ModeSwitchingAngle;
  // With a switching angle of 45, less than 45 or more than 135 degrees is the front mode, so a
  // view from behind counts as front too.
  editMode_ = angle < switching || angle > 180 - switching ? EditMode::Front : EditMode::Side;
  // Seen from the side where the character looks to the left of the screen, the horizontal part is
  // turned round, so that the bone goes the way of the finger.
  multiplierX_ = editMode_ == EditMode::Side && Dot(camera_->Host()->Right(), ahead) < 0 ? -1 : 1;

  const Ref<SkinnedRenderer> face = customInfo_ ? customInfo_->FaceMeshRenderer() : nullptr;
  HitMeshData hit;
  isFaceTouched_ = face && QHMesh::Raycast(ray, *face, hit);
  // A miss keeps the former selection, but the mode above has already changed with the camera.
  if (!isFaceTouched_) return false;
  selected_.clear();
  const auto& constraints = asset_->ConstraintData.Constraints;
  for (const HitMeshData::BoneData& bone : hit.HitBoneDataList) {
    // A negative index becomes a huge number here and fails the range test below.
    const auto index = static_cast<std::size_t>(bone.boneIndex);
    if (index >= face->bones.size() || !face->bones[index]) continue;
    const auto found = constraints.find(face->bones[index]->Name());
    if (found != constraints.end()) Select(*found->second);
  }
  ShowMask();
  return true;
}

void CharacterCustomizer::SelectBone(const BoneController::ConstraintData& constraint) {
  DeselectBones();
  Select(constraint);
  ShowMask();
}

// Adds a bone just if the current mode allows it, so one touch may select none. The order of the
// calls matters: the first bone is the one that drags, the mask and the history use.
void CharacterCustomizer::Select(const BoneController::ConstraintData& constraint) {
  if (!(customMode_ == CustomMode::Emotion ? constraint.IsEmotional : constraint.IsCustomizable)) return;
  const Ref<SceneObject> object = boneConstraints_ ? boneConstraints_->FindBelow(constraint.BoneName) : nullptr;
  if (object) selected_.push_back(object->Get<BoneController>());
}

void CharacterCustomizer::ShowMask() {
  if (selected_.empty() || !customInfo_) return;
  customInfo_->SetFaceMaskRenderingEnable(true);
  // One mask for the whole selection, that of its first bone.
  UpdateFaceMaskConstants(*selected_[0]->Data);
}

void CharacterCustomizer::DeselectBones() {
  selected_.clear();
  if (customInfo_) customInfo_->SetFaceMaskRenderingEnable(false);
}

void CharacterCustomizer::UpdateFaceMaskConstants(const BoneController::ConstraintData& constraint) const {
  const CharacterCustomizerRenderingData& rendering = asset_->RenderingData;
  const Ref<Material> material = customInfo_ ? customInfo_->FaceMaskMaterial() : nullptr;
  if (!material || !rendering.ConstraintMaskTexture || !rendering.ConstraintMaskAtlasTexture) return;
  const PictureSize mask = SizeOf(*rendering.ConstraintMaskTexture);
  const PictureSize atlas = SizeOf(*rendering.ConstraintMaskAtlasTexture);
  const auto wide = static_cast<float>(atlas.width), high = static_cast<float>(atlas.height);
  // The first two are an offset in pixels of the mask picture, the last two the scale that is
  // divided by.
  const auto& [x, y, z, w] = constraint.MaskUVOffsetAndScale;
  const auto& [left, top, right, bottom] = constraint.MaskUVStartAndEnd;
  // Each of these is a divisor below; the former values stay if one can't be used.
  if (z == 0 || w == 0 || std::min({mask.width, mask.height, atlas.width, atlas.height}) <= 0) return;
  // A scale of 2 is written as 0.5, and an offset of 64 in a mask 256 pixels wide as 0.25.
  material->values.Set(
      "_MainTex_ST", glm::vec4(1 / z, 1 / w, x / static_cast<float>(mask.width), y / static_cast<float>(mask.height)));
  // The corners are fractions of the atlas, not of the mask: 128 of 512 pixels is 0.25.
  material->values.Set("_MaskStartAndEnd", glm::vec4(left / wide, top / high, right / wide, bottom / high));
}

// ---- The face as text

struct CharacterCustomizer::Pose {
  Ref<BoneController> controller;
  Vector3 position, angles, scale;
};

// Nearly 0 and nearly a whole unit are written as such.
static std::string ShortNumber(float number, float unit, bool isWhole) {
  if (std::abs(number) < 0.001f) return "0";
  return isWhole ? fmt::format("{}", std::copysign(unit, number)) : fmt::format("{:.7g}", number);
}

// Puts a bar behind each number, the last one too, so that parts can be joined as they are:
// (0.0004, 0.25, -0.9996) becomes "0|0.25|-1|".
static std::string ToText(const Vector3& parts, bool isAngle) {
  std::string text;
  for (const float part : {parts.x, parts.y, parts.z}) {
    const bool isWhole = isAngle ? std::abs(part) > 359.999f : std::abs(std::abs(part) - 1) < 0.001f;
    text += ShortNumber(part, isAngle ? 360.f : 1.f, isWhole) + "|";
  }
  return text;
}

std::string CharacterCustomizer::SaveBoneTMs() const {
  std::string text;
  for (const Ref<BoneController>& controller : Controllers()) {
    const std::string& name = controller->Host()->Name();
    const Ref<SceneObject>& bone = controller->TargetBoneObject();
    // The right side isn't written, since ApplyBoneTMs derives it from the left.
    if (Contains(name, "_R_") || name.ends_with("_Group") || !bone) continue;
    const std::string pose = ToText(bone->LocalPosition(), false) + ToText(ToEuler(bone->LocalRotation()), true) +
                             ToText(bone->LocalScale(), false);
    // A bone at rest is left out, because reading starts by resetting all bones. The rounding in
    // ShortNumber lets nearly resting ones match this text.
    if (pose != "0|0|0|0|0|0|1|1|1|") text += controller->Data->BoneName + "|" + pose + "\n";
  }
  return text;
}

std::vector<CharacterCustomizer::Pose> CharacterCustomizer::ReadBoneTMs(std::string_view text) const {
  std::vector<Pose> poses;
  for (const std::string& line : StringUtil::Split(text, "\n", StringUtil::SplitOption::RemoveEmptyEntries)) {
    const std::vector<std::string> fields = StringUtil::Split(line, "|");
    const Ref<SceneObject> object = boneConstraints_->FindBelow(fields[0]);
    if (!object) {
      if (!fields[0].empty()) LogError(fields[0] + " constraint object does not exist.");
      continue;
    }
    // A name and nine numbers. This throws while the face is still as it was, since ApplyBoneTMs
    // changes nothing before all lines are read.
    if (fields.size() < 10) throw DataError(fields[0] + " lacks a part of its place.");
    const auto read = [&](std::size_t at) {
      return Vector3{ReadStoredNumber(fields[at]), ReadStoredNumber(fields[at + 1]), ReadStoredNumber(fields[at + 2])};
    };
    // The order in which SaveBoneTMs writes them: place from field 1, angles from 4, scale from 7.
    const Pose pose{object->Get<BoneController>(), read(1), read(4), read(7)};
    if (!pose.controller) {
      LogError(fields[0] + " object has not BoneController component.");
    } else if (!pose.controller->TargetBoneObject()) {
      LogError(fields[0] + " controller has not TargetBoneObject.");
    } else {
      poses.push_back(pose);
    }
  }
  return poses;
}

void CharacterCustomizer::ApplyBoneTMs(std::string_view text) {
  if (!boneConstraints_) return;
  const std::vector<Pose> poses = ReadBoneTMs(text);
  // Bones that the text doesn't name thereby go back to rest, and the history is emptied.
  ResetAllBoneTrasnforms();
  // Copies on purpose: the values are changed for the mirror below.
  for (auto [controller, position, angles, scale] : poses) {
    Utility::SetLocalTransform(controller->TargetBoneObject(), position, FromEuler(angles), scale);
    const Ref<BoneController>& mirror = controller->TweenBoneController();
    if (!mirror) continue;
    if (!mirror->TargetBoneObject()) {
      LogError(controller->Host()->Name() + " controller has not TargetBoneObject for tween-bone.");
      continue;
    }
    // The type of the front view's horizontal control tells which part is mirrored, for the same
    // three types as in TryUpdateBoth. With ROTATION_Z an angle of 12 about Z becomes -12 on the
    // other side; the other parts are taken over.
    const CONTROLL_TYPE type = controller->Data->GetController(EditMode::Front, Axis::X).controllType;
    if (type == CONTROLL_TYPE::ROTATION_Z) angles.z = -angles.z;
    if (type == CONTROLL_TYPE::ROTATION_Y) angles.y = -angles.y;
    if (type == CONTROLL_TYPE::MOVE_Z) position.z = -position.z;
    Utility::SetLocalTransform(mirror->TargetBoneObject(), position, FromEuler(angles), scale);
  }
}

void CharacterCustomizer::ApplyPreset(const Ref<TextAsset>& preset) {
  if (preset) ApplyBoneTMs(preset->text);
}

void CharacterCustomizer::ResetAllBoneTrasnforms() {
  for (const Ref<BoneController>& controller : Controllers()) controller->ResetTransform();
  // The noted drags were made from poses that no longer hold. Outside of play there is no history
  // to clear.
  if (history_) history_->Clear(true);
}
