#pragma once
#include "engine/ComponentType.h"
#include "engine/graphics/Material.h"

#include <vector>

namespace Engine {

class Camera;

struct PictureSize {
  int width, height;
};
PictureSize SizeOf(const Texture& texture);

// What becomes of a camera's picture before it is shown: copies through materials, from picture to picture. The back
// end carries them out; nothing else needs one.
class ImagePasses {
 public:
  // Pictures have numbers: this one is what the effect gets, that one what it leaves behind.
  static constexpr int kSource = 0, kDestination = 1;

  struct Step {
    int from, to;
    Ref<Material> material;  // sees `from` as "mainTexture"
    float taps;              // how far in pixels each of the four lies whose mean is taken; 0 is one in the middle
    int blurred;             // and this one, unless it is below 0, as "_BlurTex"
    Ref<Camera> camera;      // draws into `to` instead
  };

  ImagePasses(int width, int height) : pictures{{width, height}, {width, height}} {}
  int Width() const { return pictures[kSource].width; }
  int Height() const { return pictures[kSource].height; }

  int Temporary(int width, int height);
  void Copy(int from, int to, const Ref<Material>& material, float taps = 0, int blurred = -1) {
    steps.push_back({from, to, material, taps, blurred, nullptr});
  }
  void Draw(const Ref<Camera>& camera, int to) { steps.push_back({to, to, nullptr, 0, -1, camera}); }

  std::vector<PictureSize> pictures;
  std::vector<Step> steps;
};

// A picture with depth, whose layers are squares that lie in a row in its file.
class VolumeTexture : public Texture {
 public:
  using Texture::Texture;
  int layers = 1;
};

// Changes the picture of the camera on its object. Several follow each other in the order of the components.
class ImageEffect : public Component {
 public:
  virtual void OnRenderImage(ImagePasses& image) = 0;
};

}  // namespace Engine
