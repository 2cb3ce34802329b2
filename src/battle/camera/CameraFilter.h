#pragma once
#include "battle/environment/HDROutput.h"

// Shows the whole picture of its camera through a shader. Battles switch these on and off.
class CameraFilter : public ImageEffect {
 public:
  void OnDisabled() override { Destroy(Ref<Asset>(material_)); }
  void OnRenderImage(ImagePasses& image) override {
    image.Copy(ImagePasses::kSource, ImagePasses::kDestination, ImageMaterial(material_, shader_));
  }

 protected:
  explicit CameraFilter(const char* shader) : shader_(shader) {}

 private:
  const char* shader_;
  Ref<Material> material_;
};

// Without colours: the battle is lost.
class GrayScale : public CameraFilter {
 public:
  GrayScale() : CameraFilter("gray") {}
};

// Drawn out towards the middle, as by a rush ahead.
class MotionBlur : public CameraFilter {
 public:
  MotionBlur() : CameraFilter("rush") {}
};
