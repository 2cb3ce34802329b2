#pragma once
#include "battle/appearance/customiser/CharacterCustomizerAsset.h"
#include "battle/appearance/customiser/CustomDefines.h"
#include "battle/appearance/customiser/CustomizerHistory.h"
#include "battle/appearance/customiser/Fingers.h"
#include "battle/character/CharacterTypes.h"
#include "core/Singleton.h"
#include "engine/graphics/Camera.h"

#include <memory>
#include <string>
#include <string_view>

class CustomCharacterInfo;

// Shapes the face of a character by touches: a drag on the face moves its bones, one beside it turns the character, two
// fingers zoom. Whoever shows it makes it the game manager's, and then calls CreateScene, OnBeginSimulation, OnUpdate
// once a frame, OnEndSimulation, DestroyScene.
class CharacterCustomizer : public Singleton<CharacterCustomizer> {
 public:
  enum class CustomMode { Customizing = 0, Emotion = 1 };

  static inline int HierarchyViewLayer = 0, SceneViewLayer = 0;  // of the constraint objects, and of the face's mask
  Ref<SceneObject> CustomizerRootObject;

  // False where something is missing; the log says what, and nothing is left of the scene.
  bool CreateScene(const Ref<SceneObject>& character);
  void DestroyScene();
  void OnBeginSimulation();
  void OnEndSimulation();  // the face is as before; `SaveBoneTMs` must come first
  void OnUpdate();

  bool BuildAssetPath();
  bool LoadAsset();
  void UnloadAsset() { asset_ = nullptr; }

  void BeginZoomIn() { BeginZoom(true); }
  void BeginZoomOut() { BeginZoom(false); }

  void SelectBone(const BoneController::ConstraintData& constraint);
  bool SelectBones(const Ray& ray);  // false where it misses the face, and then the selection stays
  void DeselectBones();
  void UpdateFaceMaskConstants(const BoneController::ConstraintData& constraint) const;

  // The shape of the face as text: a line for each bone that isn't at rest, with its name, place, angles and size.
  std::string SaveBoneTMs() const;
  // Throws DataError for damaged text, and then the face stays as it is. Both forget the history.
  void ApplyBoneTMs(std::string_view text);
  void ApplyPreset(const Ref<TextAsset>& preset);
  void ResetAllBoneTrasnforms();

  const Ref<CharacterCustomizerAsset>& Asset() const { return asset_; }
  const Ref<Camera>& CustomizerCamera() const { return camera_; }
  const Ref<CustomCharacterInfo>& CustomInfo() const { return customInfo_; }
  ::CharacterClass CharacterClass() const { return characterClass_; }
  const Ref<SceneObject>& BoneConstraintsObject() const { return boneConstraints_; }
  CustomizerHistory* History() const { return history_.get(); }  // none outside the simulation
  bool IsPlaying() const { return isPlaying_; }
  const Ref<SceneObject>& GetCharacterObject() const { return character_; }

 private:
  struct Pose;

  bool MakeScene();
  bool CreateBoneConstraintObjects();
  void Walk(const Ref<SceneObject>& parent, const Ref<SceneObject>& bone);
  Ref<SceneObject> BuildBoneConstraintObject(const Ref<SceneObject>& bone, const Ref<SceneObject>& parent,
                                             bool isGroup);
  std::vector<Ref<BoneController>> Controllers() const;
  std::vector<Pose> ReadBoneTMs(std::string_view text) const;
  void Select(const BoneController::ConstraintData& constraint);
  void ShowMask();

  void PlaceCamera(float fromNearToFar) const;
  void BeginZoom(bool isIn);
  void HandleZooming(float elapsed);
  void HandleCamera();

  void HandleInput();
  void HandlePinch(const std::vector<Fingers::Finger>& fingers);
  void OnTouchDown(Vector2 position);
  void OnTouchDrag(Vector2 moved);
  void OnTouchUp();

  std::string assetPath_;
  Ref<CharacterCustomizerAsset> asset_;
  Ref<Camera> camera_;
  Ref<SceneObject> character_, boneConstraints_;
  Ref<CustomCharacterInfo> customInfo_;
  ::CharacterClass characterClass_ = ::CharacterClass::Monster;  // none
  CustomMode customMode_ = CustomMode::Customizing;

  bool isZoomedIn_ = false;
  int zoomingSign_ = 0;        // 1 away from the face, -1 towards it
  float zoomingPosition_ = 0;  // seconds from the near place

  Fingers fingers_;
  bool wasPinch_ = false;
  float pinchStart_ = 0, pinchEnd_ = 0;  // between the two fingers, in pixels

  std::vector<Ref<BoneController>> selected_;  // drags move the first one
  bool isFaceTouched_ = false;
  Vector2 accumulatedDelta_;  // since the finger went down
  BoneController::EditMode editMode_{};
  float multiplierX_ = 1;
  std::unique_ptr<CustomizerHistory> history_;
  bool isPlaying_ = false;
};
