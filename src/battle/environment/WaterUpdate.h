#pragma once
#include "engine/ComponentType.h"
#include "engine/graphics/Material.h"

// Moves the ripples of a level's water and the light that falls through it: each is a list of pictures that follow one
// another in a circle.
class WaterUpdate : public Component {
 public:
  std::vector<Ref<Texture>> WaterBump;
  Ref<Texture> WaterFoam;
  float WaterSpeed = 1;  // 30 pictures a second
  Ref<SceneObject> causticLight;
  std::vector<Ref<Texture>> causticTextures;
  float causticSpeed = 1, causticSize = 1, causticIntensity = 1, causticPower = 1;
  float causticMinHight = 20, causticMaxHight = 50;  // in the world

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  // The place in a list, and the time since its last picture.
  struct Film {
    std::size_t next = 0;
    float elapsed = 0;
    // The picture that is due now, or none.
    Ref<Texture> Advance(const std::vector<Ref<Texture>>& pictures, float speed);
    Ref<Texture> Begin(const std::vector<Ref<Texture>>& pictures);
  };

  void OnInitWaterEnable();
  void OnInitCausticEnable();
  void DoWaterUpdate();
  void DoCausticUpadate();

  Film water_, caustics_;
};
