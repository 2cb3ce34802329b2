#pragma once
#include "battle/appearance/customiser/BoneController.h"
#include "engine/graphics/Mesh.h"

#include <map>

struct CharacterCustomizerCameraPivotData {
  float ZoomingPeriod = 0.5f;                                         // seconds
  Vector3 NearPivotPosition{0, 1.6f, 1}, NearPivotEuler{0, -180, 0};  // from the character's place, never turned
  float NearPivotFOV = 60;
  Vector3 FarPivotPosition{0, 1.6f, 3}, FarPivotEuler{0, -180, 0};
  float FarPivotFOV = 60;
  float ModeSwitchingAngle = 30;  // from there on a face is shaped from the side
  static const Type type;
};

struct CharacterCustomizerWidgetData {
  static constexpr int NUMBER_OF_COLORS = 11;
  Ref<Texture> SkinSprite0, SkinSprite1, SkinSprite2, PresetSprite0, PresetSprite1, PresetSprite2;
  std::array<Color, NUMBER_OF_COLORS> SkinColors{};
  float MaxBodyVolume = 2;
  static const Type type;
};

struct CharacterCustomizerConstraintData {
  // By the name of the bone. Controllers share these with the asset.
  std::map<std::string, std::shared_ptr<BoneController::ConstraintData>> Constraints;
  std::vector<std::string> keys;  // what the content has in place of the map
  std::vector<BoneController::ConstraintData> values;
  static const Type type;

  void OnAfterLoading();  // fills the map
};

struct CharacterCustomizerRenderingData {
  Ref<Texture> SkinTexture0, SkinTexture1, SkinTexture2;
  std::string ConstraintMaskMaterial;  // by its shader; none without one
  Ref<Texture> ConstraintMaskTexture, ConstraintMaskAtlasTexture;
  Ref<TextAsset> Preset0, Preset1, Preset2;
  Ref<Mesh> SkinningReferenceMesh;
  static const Type type;
};

// What faces of a class can become: the component of the template "Custom/Melee/MeleeCustomizer" and the like.
class CharacterCustomizerAsset : public Component {
 public:
  CharacterCustomizerCameraPivotData CameraData;
  CharacterCustomizerWidgetData WidgetData;
  CharacterCustomizerConstraintData ConstraintData;
  CharacterCustomizerRenderingData RenderingData;
  static ComponentParts Parts();

  const Ref<Texture>& GetPresetSprite(int index) const;
  const Ref<Texture>& GetSkinSprite(int index) const;
  Color GetSkinColor(int index) const;  // white for one that isn't there
  // None where the asset lacks it, and plain white for any other index.
  Ref<Texture> GetSkinTexture(int index) const;
};
