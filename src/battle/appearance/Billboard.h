#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Camera.h"

// Turns a flat effect to the camera.
class Billboard : public Component {
 public:
  enum class BillboardType : std::int32_t {
    Full_Billboard = 0,         // as the camera is turned
    Vertical_Billboard = 1,     // only to the left and right
    Directional_Billboard = 2,  // up is where it goes
    Chain_Billboard = 3         // from its place to its target, with the picture repeated between them
  };
  enum class ChainBillboardType : std::int32_t { U_Direction = 0, V_Direction = 1 };

  BillboardType billboardType = BillboardType::Full_Billboard;
  ChainBillboardType chainBillboardType = ChainBillboardType::U_Direction;  // the picture's axis along the chain
  Vector2 chainBillboardTilingScale{1, 1};                                  // pictures for each metre
  Ref<SceneObject> chainBillboardTarget;
  bool isStaticChainBillboardTarget = false;  // whoever shows the effect leaves the target alone

  void Simulate(const Ref<Camera>& camera);

  static ComponentParts Parts();
  void LateUpdate() override { Simulate(Camera::Main()); }

 private:
  void UpdateChain(const Vector3& toCamera);

  Vector3 movingDirection_{0, 0, 1}, before_;
};
template <>
struct TypeFor<Billboard::BillboardType> {
  static const Type type;
};
template <>
struct TypeFor<Billboard::ChainBillboardType> {
  static const Type type;
};
