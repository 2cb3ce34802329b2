/*
 * Reads the skeleton and the clips of a GLB model and gives the pose of a clip at any time. The
 * MotionSet constructor numbers the bones and resamples each bone's track into pictures at the
 * even rate kRate. Sampling then needs no search: PlaceOf turns a time into two neighbouring
 * pictures and a fraction, and the other methods blend between them. Sample depends on the layout
 * that the constructor writes, picture by picture with the bones in the order of their lists. Bone
 * 0 is kept apart as the root's movement.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/assets/Glb.h"

#include <stdexcept>

namespace Engine {

namespace {

// Blends the four numbers one by one and doesn't normalise: between two different unit rotations
// the result is shorter than 1.
Quaternion Mix(const Quaternion& a, const Quaternion& b, float f) {
  return {a.x + (b.x - a.x) * f, a.y + (b.y - a.y) * f, a.z + (b.z - a.z) * f, a.w + (b.w - a.w) * f};
}

// The values of a track at the even times of a clip.
template <class T>
std::vector<T> Resample(const std::vector<float>& times, std::vector<T> values, std::size_t pictures) {
  if (times.empty() || values.size() != times.size()) throw std::runtime_error("A track has no value for each time.");
  if constexpr (std::is_same_v<T, Quaternion>) {
    for (std::size_t i = 1; i < values.size(); ++i) {
      // A quaternion and its negative are the same rotation. Turning the sign where neighbours
      // point apart makes the blend take the short way; mixing from zero by -1 is the negation.
      if (Dot(values[i - 1], values[i]) < 0) values[i] = Mix(Quaternion{0, 0, 0, 0}, values[i], -1);
    }
  }
  std::vector<T> even;
  // Moves forward only, so the times have to ascend.
  std::size_t next = 0;
  for (std::size_t i = 0; i < pictures; ++i) {
    const float time = static_cast<float>(i) / AnimationClip::kRate;
    while (next < times.size() && times[next] <= time + 1e-4f) ++next;
    // For times 0 and 1, a picture at 0.25 lies between values 0 and 1 with f = 0.25. Before the
    // first time and after the last, a equals b and the end value holds; the test below then
    // avoids dividing by zero.
    const std::size_t a = next ? next - 1 : 0, b = std::min(next, times.size() - 1);
    const float f = a == b ? 0 : Clamp01((time - times[a]) / (times[b] - times[a]));
    if constexpr (std::is_same_v<T, Quaternion>) {
      even.push_back(Mix(values[a], values[b], f));
    } else {
      even.push_back(values[a] + (values[b] - values[a]) * f);
    }
  }
  return even;
}

}  // namespace

// Times outside the clip hold its first or last picture; looping is up to the caller. If kRate
// were 30, a clip of one second would have 30 as its last picture, and time 0.55 would give
// pictures 16 and 17 with a fraction of 0.5.
AnimationClip::Place AnimationClip::PlaceOf(float time) const {
  const std::size_t last = ToWhole<std::size_t>(length * kRate + 0.5f);
  const float at = Clamp(time * kRate, 0, static_cast<float>(last));
  const std::size_t a = std::min(ToWhole<std::size_t>(at), last);
  return {a, std::min(a + 1, last), at - static_cast<float>(a)};
}

// Writes the entries of the clip's own bones and sets their bits. Other entries keep their old
// values, so the bits tell which ones count.
void AnimationClip::Sample(float time, Pose& pose) const {
  const auto [a, b, f] = PlaceOf(time);
  const std::size_t turned = rotatedBones.size(), shifted = movedBones.size();
  pose.rotated = pose.moved = 0;
  for (std::size_t i = 0; i < turned; ++i) {
    // Each picture takes `turned` values in a row: with three turned bones, the second bone in
    // picture 2 is at 2 * 3 + 1 = 7.
    pose.rotations[rotatedBones[i]] = Mix(rotations[a * turned + i], rotations[b * turned + i], f);
    pose.rotated |= BoneSet{1} << rotatedBones[i];
  }
  for (std::size_t i = 0; i < shifted; ++i) {
    pose.offsets[movedBones[i]] = LerpUnclamped(offsets[a * shifted + i], offsets[b * shifted + i], f);
    pose.moved |= BoneSet{1} << movedBones[i];
  }
}

Vector3 AnimationClip::RootPosition(float time) const {
  if (rootPositions.empty()) return {};
  const auto [a, b, f] = PlaceOf(time);
  return LerpUnclamped(rootPositions[a], rootPositions[b], f);
}

Quaternion AnimationClip::RootRotation(float time) const {
  if (rootRotations.empty()) return {};
  const auto [a, b, f] = PlaceOf(time);
  return Lerp(rootRotations[a], rootRotations[b], f);
}

float AnimationClip::CurveValue(const Curve& curve, float time) const {
  if (curve.values.empty()) return 0;
  const auto [a, b, f] = PlaceOf(time);
  // A curve may have fewer values than the clip has pictures; its last value then holds to the
  // end.
  const std::size_t last = curve.values.size() - 1;
  return LerpUnclamped(curve.values[std::min(a, last)], curve.values[std::min(b, last)], f);
}

MotionSet::MotionSet(std::string name, std::string_view glb) : Asset(std::move(name)) {
  const GlbFile file(glb);
  const Json& nodes = file.document.at("nodes");
  const Json& joints = file.document.at("skins").at(0).at("joints");
  // Sets of bones keep one bit for each bone, and the clips store bone numbers in a byte.
  if (joints.size() > kMostBones) throw std::runtime_error("A model has more bones than the animator can move.");
  // From node number to bone number; -1 marks a node that is no joint of the first skin.
  std::vector<int> boneOf(nodes.size(), -1);
  for (const Json& joint : joints) {
    const Json& node = nodes.at(joint.get<std::size_t>());
    boneOf[joint.get<std::size_t>()] = static_cast<int>(bones.size());
    bones.push_back({node.value("name", ""), -1, GlbFile::PointOf(node, "translation")});
  }
  // After all bones have their numbers, since a child may be listed before its parent. A bone
  // whose parent node is no joint keeps -1.
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    if (boneOf[i] < 0 || !nodes[i].contains("children")) continue;
    for (const Json& child : nodes[i]["children"]) {
      if (const int bone = boneOf.at(child.get<std::size_t>()); bone >= 0)
        bones[static_cast<std::size_t>(bone)].parent = boneOf[i];
    }
  }
  for (const Json& animation : file.document.value("animations", Json::array())) {
    AnimationClip clip;
    clip.name = animation.value("name", "");
    const Json& samplers = animation.at("samplers");
    for (const Json& sampler : samplers) {
      const auto times = file.Numbers(sampler.at("input").get<std::size_t>());
      // Written as a negation so that a time that is not a number fails too.
      if (times.empty() || !(times.back() < 600)) throw std::runtime_error("A clip has no length, or too much of it.");
      clip.length = std::max(clip.length, times.back());
    }
    // One more than the steps, because both ends have a picture; the highest index is the `last`
    // of PlaceOf.
    const std::size_t pictures = ToWhole<std::size_t>(clip.length * AnimationClip::kRate + 0.5f) + 1;
    std::vector<std::vector<Quaternion>> turns;
    std::vector<std::vector<Vector3>> moves;
    for (const Json& channel : animation.at("channels")) {
      const Json& sampler = samplers.at(channel.at("sampler").get<std::size_t>());
      const auto times = file.Numbers(sampler.at("input").get<std::size_t>());
      const auto output = sampler.at("output").get<std::size_t>();
      const int bone = boneOf.at(channel.at("target").at("node").get<std::size_t>());
      const auto path = channel.at("target").at("path").get<std::string>();
      if (bone < 0) continue;
      if (path == "rotation") {
        auto even = Resample(times, file.Rotations(output), pictures);
        // The root's track goes to RootPosition and RootRotation and stays out of the poses.
        if (bone == 0) {
          clip.rootRotations = std::move(even);
        } else {
          clip.rotatedBones.push_back(static_cast<std::uint8_t>(bone));
          turns.push_back(std::move(even));
        }
      } else if (path == "translation") {
        auto even = Resample(times, file.Points(output), pictures);
        if (bone == 0) {
          clip.rootPositions = std::move(even);
        } else {
          clip.movedBones.push_back(static_cast<std::uint8_t>(bone));
          // Kept as the distance from the bone's resting position, whereas the root's track above
          // stays as it was read.
          for (Vector3& position : even) position = position - bones[static_cast<std::size_t>(bone)].position;
          moves.push_back(std::move(even));
        }
      }
    }
    // Turns the tracks around, from one list for each bone to one block for each picture, as
    // Sample reads them.
    for (std::size_t i = 0; i < pictures; ++i) {
      for (const auto& turn : turns) clip.rotations.push_back(turn[i]);
      for (const auto& move : moves) clip.offsets.push_back(move[i]);
    }
    const Json extras = animation.value("extras", Json::object()), curves = extras.value("curves", Json::object());
    clip.loops = extras.value("loop", false);
    for (const auto& [parameter, values] : curves.items()) {
      // Not resampled: CurveValue takes these as one value for each picture.
      clip.curves.push_back({NameHash(parameter), values.get<std::vector<float>>()});
    }
    clips.push_back(std::move(clip));
  }
}

// The first clip of that name, or null. The pointer holds as long as `clips` isn't changed.
const AnimationClip* MotionSet::Find(std::string_view clip) const {
  for (const AnimationClip& candidate : clips) {
    if (candidate.name == clip) return &candidate;
  }
  return nullptr;
}

BoneSet MotionSet::BonesBelow(std::string_view bone) const {
  BoneSet found = 0;
  for (std::size_t i = 0; i < bones.size(); ++i) {
    const int parent = bones[i].parent;
    // One pass is enough where parents stand before their children in `bones`. With Hip, Spine and
    // Arm in a chain, "Spine" sets bits 1 and 2, which is 6. An unknown name gives the empty set.
    if (bones[i].name == bone || (parent >= 0 && found >> parent & 1)) found |= BoneSet{1} << i;
  }
  return found;
}

}  // namespace Engine
