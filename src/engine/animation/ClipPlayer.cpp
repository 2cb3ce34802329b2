/*
 * Moves the bones below an object through one clip. Play sets the clock to 0, Update adds the time
 * of the frame and hands the sum to Sample, which writes rotations and positions into the scene
 * objects. The bones are looked up by name at the first sample and kept in bones_.
 */
#include "engine/animation/ClipPlayer.h"

#include "engine/ComponentType.h"
#include "engine/Time.h"

#include <algorithm>
#include <cmath>

namespace Engine {

ComponentParts ClipPlayer::Parts() {
  static constexpr Member fields[] = MEMBERS(ClipPlayer, motions, clip, playOnAwake);
  return {fields, {}};
}

void ClipPlayer::OnEnabled() {
  if (playOnAwake) Play();
}

void ClipPlayer::Play() {
  seconds_ = 0;
  isPlaying_ = Length() > 0;
}

void ClipPlayer::Stop() {
  isPlaying_ = false;
  Sample(0);
}

const AnimationClip* ClipPlayer::Played() const { return motions ? motions->Find(clip) : nullptr; }

float ClipPlayer::Length() const { return Played() ? Played()->length : 0; }

void ClipPlayer::Update() {
  if (!isPlaying_) return;
  seconds_ += Time().delta;
  Sample(seconds_);
  // Asked after sampling, so a clip that doesn't loop still shows its last picture before it
  // stops.
  isPlaying_ = seconds_ < Length() || (Played() && Played()->loops);
}

void ClipPlayer::FindBones() {
  for (const MotionSet::Bone& bone : motions->bones) {
    const Ref<SceneObject> object = Host()->FindBelow(bone.name, Visit::All);
    // A bone that isn't found gets an empty entry, because Sample uses the index in motions->bones
    // for both bones_ and the pose.
    bones_.push_back({object, object ? object->LocalPosition() : Vector3()});
  }
}

void ClipPlayer::Sample(float seconds) {
  const AnimationClip* const played = Played();
  if (!played || played->length <= 0) return;
  if (bones_.empty()) FindBones();
  static thread_local Pose pose;
  pose.rotated = pose.moved = 0;
  played->Sample(played->loops ? std::fmod(seconds, played->length) : std::min(seconds, played->length), pose);
  for (std::size_t i = 0; i < std::min(bones_.size(), kMostBones); ++i) {
    const Bone& bone = bones_[i];
    if (!bone.object) continue;
    const Quaternion& turn = pose.rotations[i];
    // Brings the rotation to length 1. The lower bound keeps a rotation of all zeros from dividing
    // by zero.
    const float scale = 1 / std::sqrt(std::max(1e-12f, Dot(turn, turn)));
    if (pose.rotated >> i & 1) {
      bone.object->SetLocalRotation({turn.x * scale, turn.y * scale, turn.z * scale, turn.w * scale});
    }
    // Added to the position at rest, not to the present one, so offsets don't pile up from frame
    // to frame.
    if (pose.moved >> i & 1) bone.object->SetLocalPosition(bone.position + pose.offsets[i]);
  }
}

}  // namespace Engine
