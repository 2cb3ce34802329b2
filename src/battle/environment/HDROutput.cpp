/*
 * Turns the picture of a camera into one with glow and exposure by a chain of image passes: the
 * bright parts are copied into a small picture, blurred there a number of times, and laid over the
 * source in the last pass, which also applies the exposure. Materials are made by the first pass
 * that needs them. The shader keyword is shared by all instances, so one that goes off has to look
 * for others first.
 */
#include "battle/environment/HDROutput.h"

#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Sky.h"

#include <algorithm>

static constexpr std::string_view kKeyword = "FAKE_HDR_ON";

ComponentParts HDROutput::Parts() {
  static constexpr Member fields[] =
      MEMBERS(HDROutput, brightPassShader, blurPassShader, hdrCompositeShader, secondCamera, glowThreshold,
              glowPreIntensity, glowIntensity, bloomIntensity, outputIntensity, outputRatio, distortRatio, iterations,
              blurSpread, Exposure, isApplyGlow);
  return {fields};
}

Ref<Material> ImageMaterial(Ref<Material>& kept, const std::string& shader) {
  if (!kept) {
    kept = CreateAsset<Material>(shader);
    kept->shader = shader;
    kept->isTwoSided = true;
  }
  return kept;
}

// ---- Life

void HDROutput::SwitchKeyword(bool isOn) const {
  // This instance is left out of the search, since isOn already speaks for it.
  const auto isOther = [this](const Ref<HDROutput>& one) { return one->Id() != Id() && one->IsActiveAndEnabled(); };
  SetKeyword(kKeyword, isOn || std::ranges::any_of(FindAllInScenes<HDROutput>(), isOther));
}

bool HDROutput::UseFakeHDR() { return RenderState().keywords.contains(kKeyword); }

void HDROutput::OnStarted() {
  if (Global::DisableImageEffect || brightPassShader.empty() || hdrCompositeShader.empty()) SetEnabled(this, false);
  initialExposure_ = Exposure;
}

void HDROutput::OnDisabled() {
  SwitchKeyword(false);
  for (const Ref<Material>& material : {brightPass_, blurPass_, composite_}) Destroy(Ref<Asset>(material));
}

void HDROutput::ResetToInitialValues() {
  ExposureRatio = 1;
  BlindRatio = 0;
  Exposure = initialExposure_;
}

void HDROutput::Update() {
  // The cap keeps 1 - ratio above zero for the division below. A ratio of 0.5 doubles the
  // threshold, and the cap of 0.99 makes it a hundredfold.
  const float ratio = std::min(outputRatio, 0.99f);
  RenderState().globals.Set("_OutputRatio", ratio);
  RenderState().globals.Set("_InvGlowThreshold", glowThreshold * (1 / (1 - ratio)));
}

// ---- The picture

void HDROutput::OnRenderImage(ImagePasses& image) {
  if (secondCamera) image.Draw(secondCamera, ImagePasses::kSource);
  int blurred = image.Temporary(image.Width() / 4, image.Height() / 4);
  int other = image.Temporary(image.Width() / 4, image.Height() / 4);

  const Ref<Material> bright = ImageMaterial(brightPass_, brightPassShader);
  // Without glow the passes still run, with values that add nothing, because the exposure is
  // applied in the last of them.
  bright->values.Set("_GlowThreshold", isApplyGlow ? glowThreshold : 2);
  bright->values.Set("_GlowPreIntensity", isApplyGlow ? glowPreIntensity : 0);
  bright->values.Set("_BloomIntensity", isApplyGlow ? bloomIntensity : 0);
  image.Copy(ImagePasses::kSource, blurred, bright);
  for (int i = 0; i < iterations; ++i) {
    FourTapCone(image, blurred, other, i);
    // After the swap the newest result is in blurred again, so the last pass reads the right
    // picture for any number of iterations, even none.
    std::swap(blurred, other);
  }

  const Ref<Material> composite = ImageMaterial(composite_, hdrCompositeShader);
  composite->values.Set("_GlowIntensity", isApplyGlow ? glowIntensity : 0);
  composite->values.Set("_OutputIntensity", isApplyGlow ? outputIntensity : 1);
  // The blindness is added after the multiplication, so ExposureRatio doesn't scale it.
  composite->values.Set("_Exposure", Exposure * ExposureRatio + BlindRatio);
  // A distortRatio of 0.5 gives 1 / 1.25 = 0.8 as the second value; a negative one leaves it at 1.
  composite->values.Set("_distortIntensity",
                        glm::vec4(distortRatio, distortRatio < 0 ? 1 : 1 / (distortRatio * 0.5f + 1), 0, 0));
  image.Copy(ImagePasses::kSource, ImagePasses::kDestination, composite, 0, blurred);
}

void HDROutput::FourTapCone(ImagePasses& image, int source, int dest, int iteration) {
  image.Copy(source, dest, ImageMaterial(blurPass_, blurPassShader), static_cast<float>(iteration) * blurSpread + 0.5f);
}
