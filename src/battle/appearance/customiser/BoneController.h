#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class BoneController;

// What a drag changes: the place, size or turn of a bone, along its own axes.
enum class CONTROLL_TYPE { MOVE_X, MOVE_Y, MOVE_Z, SCALE_X, SCALE_Y, SCALE_Z, ROTATION_X, ROTATION_Y, ROTATION_Z };
template <>
struct TypeFor<CONTROLL_TYPE> {
  static const Type type;
};

// A bone that is to follow another. It is looked up by its name; nothing moves it yet.
struct LinkedBoneInfo {
  Ref<BoneController> LinkedBoneController;
  std::string BoneName;
  float Weight = 0;
  static const Type type;

  void RelinkBoneController(const Ref<SceneObject>& root);
  void Reset() { Weight = 0.5f; }
};

struct Controller {
  Controller(CONTROLL_TYPE type = CONTROLL_TYPE::MOVE_X) : controllType(type) {}

  CONTROLL_TYPE controllType;
  float rangeMin = 0, rangeMax = 0;
  std::vector<LinkedBoneInfo> LinkedBones;
  static const Type type;

  void Init(const Ref<SceneObject>& root);
  void Reset();  // to the usual range of its type, without linked bones
};

// Changes one bone of a face, held within its limits while the customiser plays. It lies on a constraint object that is
// named like the bone. Changes wait for the late update, after the animators.
class BoneController : public Component {
 public:
  enum class EditMode { Front = 0, Side = 1 };
  enum class EditModeAxis { X = 0, Y = 1 };  // of the screen

  struct ConstraintData {
    bool IsCustomizable = false, IsEmotional = false, IsGroup = false;
    std::array<float, 4> MaskUVOffsetAndScale{}, MaskUVStartAndEnd{};  // in pixels of the two pictures
    std::string BoneName, targetBoneName;                              // the second only where it differs
    // Front X, front Y, side X, side Y.
    std::array<Controller, 4> controllers{
        {{CONTROLL_TYPE::MOVE_Z}, {CONTROLL_TYPE::MOVE_X}, {CONTROLL_TYPE::MOVE_Y}, {CONTROLL_TYPE::MOVE_X}}};
    static const struct Type type;

    const std::string& TargetBoneName() const { return targetBoneName.empty() ? BoneName : targetBoneName; }
    const Controller& GetController(EditMode mode, EditModeAxis axis) const {
      return controllers[static_cast<std::size_t>(mode) * 2 + static_cast<std::size_t>(axis)];
    }
  };

  std::shared_ptr<ConstraintData> Data = std::make_shared<ConstraintData>();  // the asset's own, where it has one

  // Once all constraint objects are there: finds the bone and the controller of the face's other side.
  void InitData(const Ref<SceneObject>& root);
  void SetTargetBoneName(std::string name);
  void CheckTween();
  const Ref<SceneObject>& TargetBoneObject() const { return target_; }
  const Ref<BoneController>& TweenBoneController() const { return tween_; }
  bool IsLeftTween() const { return isLeftTween_; }

  void TryUpdateTransform(EditMode mode, Vector2 delta);
  // On both sides of the face. `xType` is what the drag's horizontal part changes.
  void TryUpdateBoth(EditMode mode, CONTROLL_TYPE xType, Vector2 delta);
  void ConfirmTransform(const Controller& controller, float delta) const;
  void ResetTransform() const;
  void LateUpdate() override;

 private:
  Ref<SceneObject> target_;
  Ref<BoneController> tween_;
  bool isLeftTween_ = false;
  const Controller* currentX_ = nullptr;
  const Controller* currentY_ = nullptr;
  Vector2 delta_;
};
