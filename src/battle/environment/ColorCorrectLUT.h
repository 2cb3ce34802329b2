#pragma once
#include "engine/graphics/ImageEffect.h"

// Gives a camera's picture other colours, looked up in a table.
class ColorCorrectLUT : public ImageEffect {
 public:
  std::string colorcorrectionShader = "lookup";
  Ref<Texture> colorcorrectionLUT;  // a row of squares, one for each step of blue

  static ComponentParts Parts();
  void OnStarted() override;
  void OnDisabled() override;
  void OnRenderImage(ImagePasses& image) override;

 private:
  Ref<Material> material_;
};

// The same through a picture with depth, which it makes of such a row at its start.
class ColorCorrectLUT3D : public ImageEffect {
 public:
  std::string colorcorrectionShader = "lookup3d";
  Ref<Texture> colorcorrectionLUT;

  void CreateColorCorrectionLUT3dTexture();  // again, after a change of the row
  const Ref<VolumeTexture>& Colors() const { return colors_; }

  static ComponentParts Parts();
  void OnStarted() override;
  void OnDisabled() override;
  void OnDestroyed() override;
  void OnRenderImage(ImagePasses& image) override;

 private:
  Ref<Material> material_;
  Ref<VolumeTexture> colors_;
};
