#pragma once
#include "engine/graphics/ImageEffect.h"

// Lets what is bright glow, and exposes the picture of its camera: thunder, blows and blindness turn the exposure.
class HDROutput : public ImageEffect {
 public:
  std::string brightPassShader = "brightpass", blurPassShader = "blur", hdrCompositeShader = "composite";
  Ref<Camera> secondCamera;  // drawn over the picture first
  float glowThreshold = 1, glowPreIntensity = 1, glowIntensity = 1, bloomIntensity = 0;
  float outputIntensity = 1, outputRatio = 0.5f, distortRatio = 0;
  int iterations = 5;
  float blurSpread = 0.5f;
  float Exposure = 1;
  bool isApplyGlow = true;
  float ExposureRatio = 1;  // multiplies the exposure
  float BlindRatio = 0;     // is added to it

  void ResetToInitialValues();
  // The keyword "FAKE_HDR_ON" is on while any of these is enabled.
  static bool UseFakeHDR();

  static ComponentParts Parts();
  void OnEnabled() override { SwitchKeyword(true); }
  void OnStarted() override;
  void OnDisabled() override;
  void Update() override;
  void OnRenderImage(ImagePasses& image) override;

 private:
  void SwitchKeyword(bool isOn) const;
  void FourTapCone(ImagePasses& image, int source, int dest, int iteration);

  float initialExposure_ = 1;
  Ref<Material> brightPass_, blurPass_, composite_;  // made when they are needed first
};

// A material of a camera's own for a shader, as long as the camera uses it.
Ref<Material> ImageMaterial(Ref<Material>& kept, const std::string& shader);
