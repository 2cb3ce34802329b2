#pragma once
#include "engine/SceneObject.h"
#include "engine/animation/AnimatorController.h"

#include <memory>
#include <vector>

namespace Engine {

// On a component of the animated object: takes the place of the built-in root motion. It is called after each step.
class RootMotionHandler {
 public:
  virtual ~RootMotionHandler() = default;
  virtual void OnAnimatorMove(Animator& animator) = 0;
};

// On a component of the animated object: turns bones of people after all else in a step, once for each layer whose
// `ik` is on. It reads them as the clips have left them: what it turns shows after the last call.
class InverseKinematicsHandler {
 public:
  virtual ~InverseKinematicsHandler() = default;
  virtual void OnAnimatorIK(Animator& animator, int layer) = 0;
};

// What a model of a person calls its bones differs; these names don't.
enum class HumanBone : std::uint8_t { Hips, Spine, Chest, Neck, Head, LeftEye, RightEye };

}  // namespace Engine

template <>
struct TypeFor<HumanBone> {
  static const Type type;
};

namespace Engine {

struct HumanBoneInfo {
  HumanBone bone = HumanBone::Hips;
  Ref<SceneObject> object;
  static const Type type;
};

// Moves the bones below its object as its controller says, which in turn drives the game: its state behaviours and clip
// events are where a battle's rules meet the pictures.
//
// Each step does, in this order: transitions and time; the bones; state behaviours; clip events; root motion; inverse
// kinematics. So what a behaviour or an event writes into a parameter counts in the next step.
//
// Parameters that the controller doesn't have read as false or 0, and writing them does nothing.
class Animator : public Component {
 public:
  // Bones may stand still while no camera sees a renderer of the model. States, events and root motion never stop.
  enum class Culling : std::uint8_t { AlwaysAnimate, NoBonesWhileInvisible };

  Animator();
  ~Animator() override;
  static ComponentParts Parts();

  float speed = 1;
  Culling culling = Culling::AlwaysAnimate;

  // The controller's start, with new behaviours. The same one again changes nothing.
  void SetController(const Ref<AnimatorController>& controller);
  Ref<AnimatorController> Controller() const;
  // It has a controller, and its object has been active.
  bool IsInitialized() const;

  void SetTrigger(std::int32_t hash) { SetBool(hash, true); }
  void SetBool(std::int32_t hash, bool value);
  void SetFloat(std::int32_t hash, float value);
  void SetInteger(std::int32_t hash, std::int32_t value);
  bool GetBool(std::int32_t hash) const;
  float GetFloat(std::int32_t hash) const;
  std::int32_t GetInteger(std::int32_t hash) const;
  std::span<const Parameter> Parameters() const;

  // The state that was entered last, also while the one before it still fades.
  StateInfo CurrentState(int layer = 0) const;
  bool IsInTransition(int layer = 0) const;
  int LayerCount() const;

  // With the next step, at once and without a fade: the state of this path or name hash.
  void Play(std::int32_t state, int layer = 0, float normalizedTime = 0);
  // A step by hand, also while the animator is switched off. 0 seconds let new values take effect.
  void Advance(float seconds);

  template <class T>
  std::vector<T*> Behaviours() const;

  // Of the last step, in the world.
  const Vector3& DeltaPosition() const { return deltaPosition_; }
  const Quaternion& DeltaRotation() const { return deltaRotation_; }
  void ApplyBuiltInRootMotion();

  // Of the bones that the template names. None where it doesn't.
  std::vector<HumanBoneInfo> humanBones;
  Ref<SceneObject> Find(HumanBone bone) const;
  // For an inverse-kinematics handler: the local rotation that the bone gets after this pass.
  void SetBoneRotation(HumanBone bone, const Quaternion& rotation);

  // Looks for the bones again, after parts of the model have been replaced.
  void FindBones();

  void Animate();
  void OnCreated() override { wasActive_ = true; }
  void OnDeactivated() override;

 private:
  struct Run;  // what it keeps of a controller
  struct Bone {
    Ref<SceneObject> object;
    Vector3 position;  // at rest
    Quaternion rotation;
  };

  const Parameter* Find(std::int32_t hash, bool isFlag, ParameterKind kind) const;
  std::span<const std::unique_ptr<StateBehaviour>> AllBehaviours() const;
  bool HasController() const;  // which is still loaded, and its clips too
  bool ShowsBones() const;
  bool GoesOn(const Run& run) const;  // with the step that it is in
  void WritePose(Run& run);
  void RunCalls(Run& run);
  void CallOnHost(const std::string& operation, const std::string& argument);
  void MoveModel();
  void RunInverseKinematics(const Run& run);

  std::shared_ptr<Run> run_;
  std::vector<Bone> bones_;
  float stature_ = 1;  // how much taller this model is than that of the clips
  bool wasActive_ = false;
  bool bonesKnown_ = false;
  std::vector<std::pair<Ref<SceneObject>, Quaternion>> turned_;  // by the present inverse-kinematics pass
  Vector3 deltaPosition_;
  Quaternion deltaRotation_;
};

// The same for an animator that may be missing: it reads as false or 0, and writes do nothing.
inline void SetTrigger(const Ref<Animator>& animator, std::int32_t hash) {
  if (animator) animator->SetTrigger(hash);
}
inline void SetBool(const Ref<Animator>& animator, std::int32_t hash, bool value) {
  if (animator) animator->SetBool(hash, value);
}
inline void SetFloat(const Ref<Animator>& animator, std::int32_t hash, float value) {
  if (animator) animator->SetFloat(hash, value);
}
inline void SetInteger(const Ref<Animator>& animator, std::int32_t hash, std::int32_t value) {
  if (animator) animator->SetInteger(hash, value);
}
inline bool GetBool(const Ref<Animator>& animator, std::int32_t hash) { return animator && animator->GetBool(hash); }
inline float GetFloat(const Ref<Animator>& animator, std::int32_t hash) {
  return animator ? animator->GetFloat(hash) : 0;
}
inline std::int32_t GetInteger(const Ref<Animator>& animator, std::int32_t hash) {
  return animator ? animator->GetInteger(hash) : 0;
}

template <class T>
std::vector<T*> Animator::Behaviours() const {
  std::vector<T*> found;
  for (const auto& behaviour : AllBehaviours()) {
    if (T* as = dynamic_cast<T*>(behaviour.get())) found.push_back(as);
  }
  return found;
}

}  // namespace Engine
