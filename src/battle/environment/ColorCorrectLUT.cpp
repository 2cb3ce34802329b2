/*
 * Both effects copy the source picture to the destination through a material that holds the colour
 * table. One hands over the flat row as it is; the other turns the row into a VolumeTexture at its
 * start and adds a scale and an offset for reading it. Either switches itself off at the start
 * when image effects are disabled globally or no shader is named.
 */
#include "battle/environment/ColorCorrectLUT.h"

#include "battle/environment/HDROutput.h"
#include "core/Global.h"
#include "engine/Log.h"

ComponentParts ColorCorrectLUT::Parts() {
  static constexpr Member fields[] = MEMBERS(ColorCorrectLUT, colorcorrectionShader, colorcorrectionLUT);
  return {fields};
}

void ColorCorrectLUT::OnStarted() {
  if (Global::DisableImageEffect || colorcorrectionShader.empty()) SetEnabled(this, false);
}

void ColorCorrectLUT::OnDisabled() { Destroy(Ref<Asset>(material_)); }

void ColorCorrectLUT::OnRenderImage(ImagePasses& image) {
  const Ref<Material> material = ImageMaterial(material_, colorcorrectionShader);
  material->values.Set("_ColorCorrectionLUT", colorcorrectionLUT);
  image.Copy(ImagePasses::kSource, ImagePasses::kDestination, material);
}

ComponentParts ColorCorrectLUT3D::Parts() {
  static constexpr Member fields[] = MEMBERS(ColorCorrectLUT3D, colorcorrectionShader, colorcorrectionLUT);
  return {fields};
}

void ColorCorrectLUT3D::OnStarted() {
  if (Global::DisableImageEffect || colorcorrectionShader.empty()) return SetEnabled(this, false);
  // Colours already made by an earlier call to CreateColorCorrectionLUT3dTexture() are kept.
  if (!colors_) CreateColorCorrectionLUT3dTexture();
}

void ColorCorrectLUT3D::OnDisabled() { Destroy(Ref<Asset>(material_)); }
// The colours outlive a mere disabling, unlike the material.
void ColorCorrectLUT3D::OnDestroyed() { Destroy(Ref<Asset>(colors_)); }

void ColorCorrectLUT3D::CreateColorCorrectionLUT3dTexture() {
  if (!colorcorrectionLUT) return;
  const auto [width, height] = SizeOf(*colorcorrectionLUT);
  // The height gives the edge of a square and also their number: 32 high needs 32 * 32 = 1024
  // wide. A refused row leaves the earlier colours in use.
  if (height < 1 || width != height * height) {
    return LogError(fmt::format("{} is no row of squares with a step of blue each.", colorcorrectionLUT->Name()));
  }
  Destroy(Ref<Asset>(colors_));
  colors_ = CreateAsset<VolumeTexture>(colorcorrectionLUT->Name());
  colors_->png = colorcorrectionLUT->png;
  colors_->pixels = colorcorrectionLUT->pixels;
  colors_->width = width;
  colors_->height = height;
  colors_->layers = height;
}

// The outermost colours lie in the middle of the outermost pixels.
void ColorCorrectLUT3D::OnRenderImage(ImagePasses& image) {
  const Ref<Material> material = ImageMaterial(material_, colorcorrectionShader);
  if (colors_) {
    const auto steps = static_cast<float>(colors_->layers);
    // With 32 steps the scale is 31/32 and the offset 1/64, so 0 reads at 1/64 and 1 at 63/64.
    material->values.Set("_Scale", (steps - 1) / steps);
    material->values.Set("_Offset", 1 / (2 * steps));
    material->values.Set("_ColorCorrectionLUT3D", Ref<Texture>(colors_));
  }
  image.Copy(ImagePasses::kSource, ImagePasses::kDestination, material);
}
