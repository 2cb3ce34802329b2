/*
 * Places a model on a stand before a camera and lets fingers turn, pan and zoom the view.
 * Initialize settles once which stand and camera are used: given ones, an object of the scene, or
 * a stage made here. Init stores the model in waiting_, and PlaceWaiting hands it to the Place
 * task at once or when the slot is next enabled. CharacterUISlotData holds the model and computes
 * its placement; turning rotates that stand, while panning and zooming move the camera. LateUpdate
 * fits the camera of a made stage to the slot's box.
 */
#include "ui/icons/CharacterUISlot.h"

#include "base/Numbers.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "core/util/Extension.h"
#include "core/util/StringUtil.h"
#include "engine/World.h"
#include "engine/physics/CharacterController.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"
#include "protocol/CharacterTypes.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"
#include "ui/PageManager.h"
#include "ui/icons/CharacterTouchReaction.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Enumerator positions[] = {{"standing", 0}, {"center", 1}, {"head", 2}, {"lobby", 3}};

// "0,-1.2,0"; fewer than three parts give zero, and a part that is no number too.
Vector3 ReadVector(std::string_view text) {
  const std::vector<std::string> parts = StringUtil::Split(text, ",");
  if (parts.size() < 3) return {};
  const auto part = [&](std::size_t index) { return Numbers::Read<float>(parts[index]).value_or(0); };
  return {part(0), part(1), part(2)};
}

// The defaults leave a model at the stand's origin in its own size.
struct Placed {
  Vector3 position, scale{1, 1, 1};
};

// As the tables have it. What stands in neither table can't be seen.
Placed PlaceOf(const Character& character, CharacterUISlotDataPosition position) {
  const int id = character.characterTableIDX;
  std::string scale, standing, focusing, lobby, lobbyScale;
  // Monsters are looked up first and have only a scale and a standing position; the texts for head
  // and lobby come from the character table alone.
  if (const auto monster = TBL::MonsterTable::Monster::Find(id)) {
    scale = monster->OutGameScale;
    standing = monster->OutGameStandingPosition;
  } else if (const auto row = TBL::CharacterTable::Character::Find(id)) {
    scale = row->OutGameScale;
    standing = row->OutGameStandingPosition;
    focusing = row->OutGameFocusingPosition;
    lobby = row->LobbyStandingPosition;
    lobbyScale = row->LobbyStandingScale;
  }
  switch (position) {
    case CharacterUISlotDataPosition::standing:
      return {ReadVector(standing), ReadVector(scale)};
    case CharacterUISlotDataPosition::center: {
      const auto body = character.Movement ? character.Movement->CharacterController() : nullptr;
      // Lowers the model by the height of its body's centre, which brings that centre to the
      // stand: a centre at 0.9 gives y -0.9. Without a body it stays at 0.
      return {{0, body ? -body->center.y : 0, 0}, ReadVector(scale)};
    }
    case CharacterUISlotDataPosition::head:
      return {ReadVector(focusing), ReadVector(scale)};
    case CharacterUISlotDataPosition::lobby:
      return {ReadVector(lobby), ReadVector(lobbyScale)};
  }
  return {};
}

}  // namespace

constinit const Type TypeFor<CharacterUISlotDataPosition>::type = EnumType<CharacterUISlotDataPosition>(positions);

// ---- Where it stands

ComponentParts CharacterUISlotData::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterUISlotData, _ignorePositionTableData, IsInitializingQuaternion, _characterUISlotDataPosition);
  return {fields, {}};
}

void CharacterUISlotData::OnCreated() {
  // The pose before any use. SetCharacterObject returns to this position, and OnEnabled to this
  // rotation.
  startPosition_ = Host()->LocalPosition();
  startRotation_ = Host()->LocalRotation();
}

void CharacterUISlotData::OnEnabled() {
  // Takes back the turning that the player did when the stand was last shown.
  if (IsInitializingQuaternion) Host()->SetLocalRotation(startRotation_);
}

void CharacterUISlotData::OnDisabled() {
  // Only the references are dropped; the model is neither destroyed nor taken off the stand here.
  model_ = nullptr;
  character_ = nullptr;
}

void CharacterUISlotData::SetCharacterObject(const Ref<SceneObject>& model) {
  if (!model) throw std::invalid_argument("characterGameObject == null");
  Host()->SetLocalPosition(startPosition_);
  model_ = model;
  character_ = model->Get<::Character>();
  // Keeping the local pose is enough, as rotation, position and scale are all set anew below.
  model->SetParent(Host(), Placement::KeepLocal);
  model->SetLocalRotation({});
  Placed placed;
  if (!character_) {  // a plain model stands around its hips
    const Ref<SceneObject> root = Extension::GetCustomRootBone(model);
    const Ref<SceneObject> hips = root ? root->FindBelow("Bip001") : nullptr;
    // Hips at 0.95 put the model at -0.95, so that they meet the stand. Without that bone it stays
    // at 0.
    placed.position = {0, hips ? -hips->LocalPosition().y : 0, 0};
  } else if (!_ignorePositionTableData) {
    placed = PlaceOf(*character_, _characterUISlotDataPosition);
    if (character_->Movement) character_->Movement->IsRootRotationDisableState = true;  // its animations don't turn it
  }
  model->SetLocalPosition(placed.position);
  model->SetLocalScale(placed.scale);
}

Ref<SceneObject> CharacterUISlotData::GetPivotHead() const {
  // Null without a model, a root bone or a head; Pan copes with that.
  const Ref<SceneObject> root = model_ ? Extension::GetCustomRootBone(model_) : nullptr;
  return root ? root->FindBelow("Bip001 Head", Visit::All) : nullptr;
}

// ---- How it is seen

ComponentParts CharacterUISlot::Parts() {
  static constexpr Member fields[] = MEMBERS(
      CharacterUISlot, _Camera, CharacterUISlotData, position, PeaceIdleState, PeaceIdleIndex, StartAnimationState,
      UseRolling, UsePitchZooming, Is_axis_X, RollingTime, FocusingSpeed, ZoomingCameraDistance, canvas, stand);
  return {fields, {}};
}

void CharacterUISlot::OnStarted() { Initialize(); }
void CharacterUISlot::OnEnabled() {
  SetActive(stage_, true);
  // Places a model that Init received while the slot was hidden.
  PlaceWaiting();
}
void CharacterUISlot::OnDisabled() {
  // A finger whose Up never arrives would otherwise count as a second one, and the next drag would
  // zoom instead of turning.
  fingers_.clear();
  isDragging_ = false;
  SetActive(stage_, false);
}

void CharacterUISlot::Initialize() {
  // Both OnStarted and Init come here, and whichever is first does the work.
  if (std::exchange(isInitialized_, true)) return;
  if (!stand.empty()) StandInScene();
  // Comes after StandInScene, which may supply both. If either is still missing, MakeStage
  // replaces the two together.
  if (!_Camera || !CharacterUISlotData) MakeStage();
  // Read once the camera is settled: Init returns to this position, and Zoom takes its limits from
  // it.
  cameraStart_ = _Camera->Host()->LocalPosition();
}

void CharacterUISlot::StandInScene() {
  const Ref<SceneObject> place = FindObject(stand);
  // With no such object, Initialize goes on with what the slot already has, or makes a stage.
  if (!place) return;
  CharacterUISlotData = place->GetOrAdd<::CharacterUISlotData>();
  CharacterUISlotData->_characterUISlotDataPosition = position;
  _Camera = Camera::Main();
  if (!CharacterTouchReaction) CharacterTouchReaction = place->Get<::CharacterTouchReaction>();
}

// Each stage is a place of its own, far below the scenes and from the other ones.
void CharacterUISlot::MakeStage() {
  constexpr int kRow = 40;
  constexpr float kApart = 30, kBelow = -1000;
  struct View {
    float height, distance, lens;
  };
  // One view for each value of CharacterUISlotDataPosition, in its order; a new value needs a row
  // here too.
  constexpr View views[] = {{1, 6, 23}, {0, 6, 23}, {0.12f, 6, 7}, {1, 6, 23}};
  // Spreads the stages over a grid of 40 by 40 by the object's id: id 85 gives column 5 and row 2,
  // so x 150 and z 60.
  const auto place = static_cast<int>(Host()->Id() % (kRow * kRow));
  const View& view = views[static_cast<std::size_t>(position)];

  stage_ = SceneObject::Create("Stage", Host());
  stage_->SetPosition({kApart * static_cast<float>(place % kRow), kBelow, kApart * static_cast<float>(place / kRow)});
  const Ref<SceneObject> stand = SceneObject::Create("Stand", stage_);
  // Turned half round, towards the camera on the negative z side.
  stand->SetLocalRotation(FromEuler({0, 180, 0}));
  CharacterUISlotData = stand->Add<::CharacterUISlotData>();
  CharacterUISlotData->_characterUISlotDataPosition = position;
  const Ref<SceneObject> eye = SceneObject::Create("Camera", stage_);
  eye->SetLocalPosition({0, view.height, -view.distance});
  _Camera = eye->Add<Camera>();
  _Camera->fieldOfView = view.lens;
  // Half the distance between stages, so that the next one along the view stays out of the
  // picture.
  _Camera->farthest = kApart / 2;
  _Camera->hasBackdrop = false;
  _Camera->isInBox = true;
  if (const Ref<Box> box = Host()->Get<Box>()) box->view = _Camera;
}

// The camera draws into the slot's place on the screen, in the slot's turn.
void CharacterUISlot::LateUpdate() {
  const Ref<Box> box = Host()->Get<Box>();
  // Only a made stage is fitted to the box; the viewport of a given or a scene camera is left
  // alone.
  if (!stage_ || !box) return;
  const glm::vec2 corner = box->ScreenPosition(), size = box->Size();
  const Vector2 low = ToPixels({corner.x, corner.y + size.y}), high = ToPixels({corner.x + size.x, corner.y});
  const auto width = static_cast<float>(ThisDevice().screenWidth),
             height = static_cast<float>(ThisDevice().screenHeight);
  // The viewport is in fractions of the screen: a box from pixel 480 to 1440 on a width of 1920
  // gives x 0.25 and width 0.5.
  _Camera->viewport = {low.x / width, low.y / height, (high.x - low.x) / width, (high.y - low.y) / height};
}

void CharacterUISlot::Init(const Ref<SceneObject>& CharacterObject, int) {
  SetActive(Host(), true);
  // Init may come before OnStarted, and the camera is needed on the next line.
  Initialize();
  _Camera->Host()->SetLocalPosition(cameraStart_);
  SetActive(canvas, true);
  // Ends an earlier Place that still waits for its frame, so that it can't go on with the older
  // model.
  StopTasks(this);
  waiting_ = CharacterObject;
  // In a hidden slot the model stays in waiting_ until OnEnabled.
  if (Host()->IsActiveInScene()) PlaceWaiting();
}

void CharacterUISlot::PlaceWaiting() {
  // Emptying waiting_ here keeps Init and OnEnabled from placing the same model twice.
  if (const Ref<SceneObject> model = std::exchange(waiting_, nullptr)) StartTask(this, Place(model));
}

// Takes its own reference, since the task goes on after its caller has returned.
Task CharacterUISlot::Place(Ref<SceneObject> model) {
  if (!CharacterUISlotData) co_return;
  CharacterUISlotData->SetCharacterObject(model);
  const Ref<Character> character = CharacterUISlotData->Character();
  if (character) {
    co_await EndOfFrame();
    // The character may be gone after the wait, hence the second check.
    if (!character) co_return;
    SetActive(character->Host(), true);
    if (CharacterAnimation* animation = character->Animation) {
      animation->SetLookAtTarget(_Camera->Host());
      // Either the index selects an idle motion through a float of the animator, or a trigger
      // starts the named state.
      if (PeaceIdleState) {
        const Ref<Animator>& animator = animation->BaseAnimator;
        if (animator) animator->SetFloat(NameHash("PeaceIdleIndex"), static_cast<float>(PeaceIdleIndex));
      } else {
        animation->SetAnimatorTrigger(NameHash(StartAnimationState), true);
      }
    }
  } else {
    SetActive(model, true);
  }
  // For a plain model this passes null, which also makes the reaction forget the character before
  // it.
  if (const auto reaction = CastTo<CharacterReaction>(CharacterTouchReaction)) reaction->SetCharacter(character);
}

// ---- Fingers

void CharacterUISlot::TransitionPage(int characterindex) {
  const auto row = TBL::CharacterTable::Character::Find(characterindex);
  if (!row) return;
  const bool isHero = row->Character_division == static_cast<int>(GameSlice::eCharacterDivisionType::CHARACTER);
  Global::PageManager()->Transition(isHero ? "CharacterManagementPage" : "CompanionManagementPage1");
}

PointerKinds CharacterUISlot::Handles() const {
  using enum PointerKind;
  return Down | Up | Click | DragBegin | Drag | DragEnd;
}

void CharacterUISlot::OnPointer(const PointerEvent& event) {
  switch (event.kind) {
    case PointerKind::Down:
      fingers_[event.finger] = event.position;
      break;
    case PointerKind::Up:
      fingers_.erase(event.finger);
      break;
    case PointerKind::Click:
      // A click that arrives while a drag is still going on is no touch.
      if (const auto reaction = CastTo<CharacterReaction>(CharacterTouchReaction); reaction && !isDragging_) {
        reaction->OnPointerClick(_Camera, event);
      }
      break;
    case PointerKind::DragBegin:
      isDragging_ = true;
      // Stays hidden after the drag; the next Init shows it again.
      SetActive(canvas, false);
      break;
    case PointerKind::DragEnd:
      isDragging_ = false;
      break;
    case PointerKind::Drag:
      // One finger turns and pans, and two or more zoom.
      if (fingers_.size() < 2) {
        if (UseRolling) Turn(event);
        if (UsePitchZooming) Pan(event);
      } else if (UsePitchZooming) {
        Zoom(event);
      }
      // Comes after the gesture, and keeps the place current for when another finger's Zoom
      // measures against it.
      fingers_[event.finger] = event.position;
      break;
  }
}

void CharacterUISlot::Turn(const PointerEvent& event) {
  if (!CharacterUISlotData) return;
  const Device& device = ThisDevice();
  // A share of the screen: a drag to the right over half its width gives 0.5, and with a
  // RollingTime of 250 a turn of -125 degrees. A vertical drag turns the model about the same
  // axis.
  const float way = Is_axis_X ? event.delta.x / static_cast<float>(device.screenWidth)
                              : event.delta.y / static_cast<float>(device.screenHeight);
  const Ref<SceneObject> stand = CharacterUISlotData->Host();
  stand->SetLocalRotation(stand->LocalRotation() * FromEuler({0, -RollingTime * way, 0}));
}

float CharacterUISlot::LookDistance() const {
  const Vector3 between = CharacterUISlotData->Host()->Position() - _Camera->Host()->Position();
  // The lower limit keeps the depth in front of the camera, even when the stand is level with it
  // or behind.
  return std::max(between.z, 0.5f);
}

// Up and down the model, between its feet and its head.
void CharacterUISlot::Pan(const PointerEvent& event) {
  const Ref<SceneObject> model = CharacterUISlotData ? CharacterUISlotData->CharacterObj() : nullptr;
  if (!model) return;
  const Vector2 before = event.position - event.delta;
  const float depth = LookDistance();
  // Measured at the model's depth, so that the model keeps pace with the finger; the camera moves
  // the opposite way.
  const float way = _Camera->ScreenToWorldPoint({event.position.x, event.position.y, depth}).y -
                    _Camera->ScreenToWorldPoint({before.x, before.y, depth}).y;
  const Ref<SceneObject> eye = _Camera->Host(), head = CharacterUISlotData->GetPivotHead();
  Vector3 place = eye->Position();
  const float feet = model->Position().y;
  // The inner max keeps the upper limit from falling below the feet, as clamp requires. Without a
  // head the present height is the limit, so the camera can't rise above it.
  place.y = std::clamp(place.y - way, feet, std::max(feet, head ? head->Position().y : place.y));
  eye->SetPosition(place);
}

void CharacterUISlot::Zoom(const PointerEvent& event) {
  // OnPointer calls this only with two or more fingers down, so another one is found.
  const auto other = std::ranges::find_if(fingers_, [&](const auto& each) { return each.first != event.finger; });
  const Device& device = ThisDevice();
  const auto apart = [&](Vector2 place) {
    const Vector2 way = place - other->second;
    return std::hypot(way.x / static_cast<float>(device.screenWidth), way.y / static_cast<float>(device.screenHeight));
  };
  const Ref<SceneObject> eye = _Camera->Host();
  Vector3 place = eye->LocalPosition();
  // Fingers that spread from 0.2 to 0.3 of the screen bring the camera 0.3 nearer at a
  // FocusingSpeed of 3.
  const float nearer = (apart(event.position) - apart(event.position - event.delta)) * FocusingSpeed;
  // Never farther back than the start: from z -6 with a distance of 1, the camera stays between -6
  // and -5.
  place.z = std::clamp(place.z + nearer, cameraStart_.z, cameraStart_.z + ZoomingCameraDistance);
  eye->SetLocalPosition(place);
}
