#pragma once
#include "engine/SceneObject.h"
#include "engine/animation/AnimationClip.h"

#include <string>
#include <vector>

namespace Engine {

// Plays one clip on the bones below its object, without a controller: for effects and things that only ever move in one
// way. What moves the model itself is left out.
class ClipPlayer : public Component {
 public:
  Ref<MotionSet> motions;
  std::string clip;
  bool playOnAwake = true;

  void Play();
  void Stop();                 // in the clip's first picture
  void Sample(float seconds);  // as it is then; a clip that loops begins again behind its end
  bool IsPlaying() const { return isPlaying_; }
  float Length() const;  // 0 without a clip

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  struct Bone {
    Ref<SceneObject> object;
    Vector3 position;  // at rest
  };
  const AnimationClip* Played() const;
  void FindBones();

  std::vector<Bone> bones_;
  float seconds_ = 0;
  bool isPlaying_ = false;
};

}  // namespace Engine
