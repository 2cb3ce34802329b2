/*
 * Describes the content of a customiser to the engine and hands it out by index. Each struct has a
 * table of its members, and the component's table joins the four structs. Constraints arrive as
 * two parallel lists, which OnAfterLoading turns into a map, so it has to run before a bone is
 * looked up there. The getters differ in what they give for an unknown index: the first sprite,
 * the colour white or a plain white texture.
 */
#include "battle/appearance/customiser/CharacterCustomizerAsset.h"

static constexpr Member cameraMembers[] =
    MEMBERS(CharacterCustomizerCameraPivotData, ZoomingPeriod, NearPivotPosition, NearPivotEuler, NearPivotFOV,
            FarPivotPosition, FarPivotEuler, FarPivotFOV, ModeSwitchingAngle);
constinit const Type CharacterCustomizerCameraPivotData::type =
    StructType<CharacterCustomizerCameraPivotData>(cameraMembers);

static constexpr Member widgetMembers[] =
    MEMBERS(CharacterCustomizerWidgetData, SkinSprite0, SkinSprite1, SkinSprite2, PresetSprite0, PresetSprite1,
            PresetSprite2, SkinColors, MaxBodyVolume);
constinit const Type CharacterCustomizerWidgetData::type = StructType<CharacterCustomizerWidgetData>(widgetMembers);

// The map isn't listed, since it is made from these two lists.
static constexpr Member constraintMembers[] = MEMBERS(CharacterCustomizerConstraintData, keys, values);
constinit const Type CharacterCustomizerConstraintData::type =
    StructType<CharacterCustomizerConstraintData>(constraintMembers);

static constexpr Member renderingMembers[] =
    MEMBERS(CharacterCustomizerRenderingData, SkinTexture0, SkinTexture1, SkinTexture2, ConstraintMaskMaterial,
            ConstraintMaskTexture, ConstraintMaskAtlasTexture, Preset0, Preset1, Preset2, SkinningReferenceMesh);
constinit const Type CharacterCustomizerRenderingData::type =
    StructType<CharacterCustomizerRenderingData>(renderingMembers);

void CharacterCustomizerConstraintData::OnAfterLoading() {
  // A second call finds the lists already cleared and must not empty the map.
  if (keys.empty()) return;
  Constraints.clear();
  // Surplus entries of the longer list are dropped. Of two equal names the last value stays.
  for (std::size_t i = 0; i < std::min(keys.size(), values.size()); ++i)
    Constraints[keys[i]] = std::make_shared<BoneController::ConstraintData>(values[i]);
  keys.clear(), values.clear();
}

ComponentParts CharacterCustomizerAsset::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterCustomizerAsset, CameraData, WidgetData, ConstraintData, RenderingData);
  return {fields};
}

const Ref<Texture>& CharacterCustomizerAsset::GetPresetSprite(int index) const {
  return index == 1 ? WidgetData.PresetSprite1 : index == 2 ? WidgetData.PresetSprite2 : WidgetData.PresetSprite0;
}

const Ref<Texture>& CharacterCustomizerAsset::GetSkinSprite(int index) const {
  return index == 1 ? WidgetData.SkinSprite1 : index == 2 ? WidgetData.SkinSprite2 : WidgetData.SkinSprite0;
}

Color CharacterCustomizerAsset::GetSkinColor(int index) const {
  const bool isKnown = index >= 0 && index < CharacterCustomizerWidgetData::NUMBER_OF_COLORS;
  return isKnown ? WidgetData.SkinColors[static_cast<std::size_t>(index)] : Color{1, 1, 1, 1};
}

Ref<Texture> CharacterCustomizerAsset::GetSkinTexture(int index) const {
  const Ref<Texture> own[] = {RenderingData.SkinTexture0, RenderingData.SkinTexture1, RenderingData.SkinTexture2};
  // A known index returns its slot even if that is empty, so the caller has to check for null.
  if (index >= 0 && index < std::ssize(own)) return own[index];
  // Made at the first need and then shared by all assets.
  static Ref<Texture> white;
  if (!white) {
    white = CreateAsset<Texture>("White");
    white->width = white->height = 1;
    white->pixels = {255, 255, 255, 255};
  }
  return white;
}
