#pragma once
#include "battle/level/BattleWidgets.h"
#include "engine/ComponentType.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/widgets/Box.h"

#include <vector>

// Where those who shoot aim: the middle of the screen. While the aim stick is held it finds the body or the wall that
// lies there, and each shot kicks its bars apart.
class CrosshairWidget : public Component, public Crosshair {
 public:
  // From its layout.
  Ref<Image> crosshairAnchor, lockonImage;
  std::vector<Ref<Image>> crosshairImages;
  Ref<Text> targetDistanceText;

  Color lockonDeactivationColor{1, 1, 1, 1}, lockonActivationColor{1, 0.35f, 0.28f, 1};
  Color lockonMaxDistanceColor{1, 0.85f, 0.3f, 1}, lockonMinDistanceColor{1, 0.35f, 0.28f, 1};
  float lockonCheckRadius = 0.1f, lockonCheckDistance = 200;  // metres
  float recoilScale = 2, recoilRecoverySpeed = 3;             // a second
  float lockonImageMaxScaleRatio = 1.5f, _lockonImageScaleRestoreSpeed = 2, _lockonTransitTime = 1;
  std::string strMeter = "m";

  // The player aims, and an enemy's body lies under the crosshair.
  bool IsLockonState() const override { return isLockonState_; }
  bool IsValidLockonPosition() const override;
  Vector3 LockonPosition() const override { return lockonPosition_; }
  bool HasSetLockonPosition() const { return hasSetLockonPosition_; }
  Ref<BodyCollider> LockonBodyCollider() const override { return lockonBodyCollider_; }
  void SetLockonBodyCollider(const Ref<BodyCollider>& body) override;
  const Ref<BodyCollider>& PrevLockonBodyCollider() const { return prevLockonBodyCollider_; }
  float LockonTransitRatio() const { return lockonTransitRatio_; }
  HitInfo crossHairHitInfo() const override { return hitInfo_; }
  Ref<Collider> hitWallCollider() const override { return hitWall_; }
  void Recoil() override { spread_ = recoilScale; }

  std::uint32_t CapsuleCheckLayerMask() const { return LayerMask({"EnemyBody"}); }
  void HideCrosshair();

  void OnStarted() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void UpdateCrosshair();
  void UpdateCrosshairBars();
  void UpdateLockonBodyCollider();
  void FindLockonBody(const Vector3& from, const Vector3& direction);
  void UpdateLockonImage();
  void ShowDistance();
  void Paint(const Color& color);

  std::vector<glm::vec2> restPlaces_;  // of the bars, from the middle
  float spread_ = 1;
  float delay_ = 0.5f;
  bool isShown_ = false, isLockonState_ = false, hasSetLockonPosition_ = false;
  Vector3 lockonPosition_;
  Ref<BodyCollider> lockonBodyCollider_, prevLockonBodyCollider_;
  HitInfo hitInfo_;
  Ref<Collider> hitWall_;
  float lockonTransitRatio_ = 1, lockonImageScale_ = 1;
  int shownDistance_ = -1;
  Color shownColor_;
};
