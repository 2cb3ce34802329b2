#pragma once
#include "battle/Forward.h"
#include "engine/Task.h"
#include "engine/graphics/Camera.h"
#include "engine/widgets/Pointers.h"

#include <map>

// Which placement of its table row a model gets.
enum class CharacterUISlotDataPosition : std::int32_t { standing = 0, center = 1, head = 2, lobby = 3 };
template <>
struct TypeFor<CharacterUISlotDataPosition> {
  static const Type type;
};

// What a touch of a shown character sets off.
struct CharacterReaction {
  virtual ~CharacterReaction() = default;
  virtual void SetCharacter(const Ref<Character>& character) = 0;  // none for a model that is no character
  virtual void OnPointerClick(const Ref<Camera>& camera, const PointerEvent& event) = 0;
};

// Where a model stands. It belongs to whoever asked the character manager for it.
class CharacterUISlotData : public Component {
 public:
  bool _ignorePositionTableData = false;
  bool IsInitializingQuaternion = true;  // faces the camera again whenever it is shown
  CharacterUISlotDataPosition _characterUISlotDataPosition = CharacterUISlotDataPosition::standing;

  void SetCharacterObject(const Ref<SceneObject>& model);
  const Ref<SceneObject>& CharacterObj() const { return model_; }
  const Ref<::Character>& Character() const { return character_; }  // none for a plain model
  Ref<SceneObject> GetPivotHead() const;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  Ref<SceneObject> model_;
  Ref<::Character> character_;
  Vector3 startPosition_;
  Quaternion startRotation_;
};

// Shows a 3D model within a screen: the player turns it, looks up and down it, and comes nearer with two fingers. A
// slot without a camera and a stand of its own gets them, far from everything else.
//
//   _slot->Init(character->Host());     and with none the slot is empty
class CharacterUISlot : public Component, public PointerHandler {
 public:
  Ref<Camera> _Camera;
  Ref<::CharacterUISlotData> CharacterUISlotData;
  CharacterUISlotDataPosition position = CharacterUISlotDataPosition::standing;  // of the stand that it makes
  std::string stand;  // an object of the scene, seen by its main camera: the model stands there, not on the screen
  bool PeaceIdleState = true;
  int PeaceIdleIndex = 0;
  std::string StartAnimationState = "Select";
  bool UseRolling = true, UsePitchZooming = false;
  bool Is_axis_X = true;
  float RollingTime = 250;  // degrees for the width of the screen
  float ZoomingCameraDistance = 1, FocusingSpeed = 3;
  Ref<SceneObject> canvas;  // hidden once the player drags
  Ref<Component> CharacterTouchReaction;

  void Init(const Ref<SceneObject>& CharacterObject, int characterindex = 0);
  // To the page of heroes or companions, by the character's row. Without one nothing happens.
  static void TransitionPage(int characterindex);

  PointerKinds Handles() const override;
  void OnPointer(const PointerEvent& event) override;
  void OnStarted() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  void Initialize();
  void StandInScene();
  void MakeStage();
  void PlaceWaiting();
  Task Place(Ref<SceneObject> model);
  void Turn(const PointerEvent& event);
  void Pan(const PointerEvent& event);
  void Zoom(const PointerEvent& event);
  float LookDistance() const;

  Ref<SceneObject> stage_;    // the one that it has made
  Ref<SceneObject> waiting_;  // a model that came while the slot was hidden
  Vector3 cameraStart_;
  bool isInitialized_ = false, isDragging_ = false;
  std::map<std::int64_t, Vector2> fingers_;
};
