#pragma once
#include "battle/appearance/TrailEffect.h"
#include "engine/Math.h"
#include "engine/graphics/Renderer.h"

#include <vector>

// A scarf or another long piece of cloth: a row of points where it hangs on the body, and behind it where they were
// lately. While its wearer runs it streams; when he stands it shrinks back, hangs down and sways.
class TrailMuffler : public Component {
 public:
  std::vector<Ref<TrailPoint>> trailPoints;  // across it; at least two
  Ref<SkinnedRenderer> mufflerSkinRenderer;  // hangs as this mesh does, if there is one
  bool inversedVerticalOrder = false, inversedHorizontalOrder = false,
       fixInversedHorizontalEnd = true;  // of its corners
  int pointPairCount = 100;              // cross-sections
  float pointPairDivisionLength = 0.05f, curveCorrectionPower = 2.5f;
  bool inversedTriangleWinding = false;
  float trailModeBaseVelocity = 2;                          // above it the cloth streams
  float trailModeBlendPower = 0, motionModeBlendPower = 2;  // how strongly it is drawn to how it hangs
  float shrinkTime = 1, shrinkSpeed = 3, shrinkStopLengthRatio = 1.5f;
  float mufflerWidth = 0.6f, mufflerLength = 1.5f;
  float sinWidthFrequency = 1, sinWidthHeightRatio = 0, sinWidthIntensity = 1;

  void ResetTrail();                    // after its wearer was moved to another place
  void SetDeathMode(bool isDeathMode);  // it comes to rest, and stays so
  bool IsTrailMode() const { return isTrailMode_; }
  void UpdateForEditor(float deltaTime);  // a frame where no game runs

  static ComponentParts Parts();
  void OnStarted() override { ResetTrail(); }
  void OnDestroyed() override { Destroy(mesh_); }
  void Update() override;
  void LateUpdate() override;

 private:
  using Section = std::vector<Vector3>;  // a place for each trail point
  void UpdateTrailMuffler(float delta);
  void LateUpdateTrailMuffler(float delta);
  Section Now() const;
  float Size() const;
  void AddSections();
  void Add(Section section);
  void Shrink(float delta);
  float Pull(float blend, std::size_t section) const;
  void Hang(float blend);
  void HangAsSkin(float blend);
  void UpdateMesh();

  std::vector<Section> sections_;  // the oldest first
  Section before_, last_;          // that were measured
  Vector3 place_;
  bool isTrailMode_ = false, isDeathMode_ = false;
  float deathSeconds_ = 0, shrinkSeconds_ = 0, sinceSection_ = 0, swayTime_ = 0;
  Ref<Mesh> mesh_, skin_;
};
