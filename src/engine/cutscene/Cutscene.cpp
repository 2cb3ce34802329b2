/*
 * Moves a group of clips along one clock. Play collects them, and LateUpdate, Skip and SkipAll all
 * go through GoTo, which sets the time and takes each clip from Waiting through Running to Over.
 * Clips and listeners may stop the cutscene from inside their calls, so isActive_ is asked again
 * after them. CameraShot is a clip that moves a camera.
 */
#include "engine/cutscene/Cutscene.h"

#include "engine/SceneObject.h"
#include "engine/Time.h"
#include "engine/graphics/Camera.h"

#include <algorithm>

namespace Engine {

ComponentParts CutsceneClip::Parts() {
  static constexpr Member fields[] = MEMBERS(CutsceneClip, start, length);
  return {fields, {}};
}

ComponentParts Cutscene::Parts() {
  static constexpr Member fields[] = MEMBERS(Cutscene, length, sections);
  return {fields, {}};
}

void Cutscene::Play(bool holdsLastFrame) {
  // Running clips must leave before Rewind lets them put things back and forgets them.
  Stop();
  Rewind();
  for (const Ref<CutsceneClip>& clip : Host()->GetAllBelow<CutsceneClip>()) runs_.push_back({clip});
  holdsLastFrame_ = holdsLastFrame;
  isActive_ = true;
  onMessage("OnCutsceneStarted");
  if (isActive_) GoTo(0);
}

void Cutscene::LateUpdate() {
  if (isActive_) GoTo(time_ + Time().delta);
}

void Cutscene::Skip() {
  // Strictly later ones only: with sections 5 and 12, a skip at 5 leads to 12. The search needs
  // them in ascending order.
  const auto next = std::ranges::upper_bound(sections, time_);
  if (isActive_) GoTo(next == sections.end() ? length : *next);
}

void Cutscene::SkipAll() {
  if (isActive_) GoTo(length);
}

void Cutscene::Stop() {
  if (!isActive_) return;
  // Cleared first, so that a Stop from within OnLeave returns at once.
  isActive_ = false;
  for (Run& run : runs_) {
    if (run.state == State::Running) Leave(run);
  }
  onMessage("OnCutsceneStopped");
}

void Cutscene::Rewind() {
  for (const Run& run : std::exchange(runs_, {})) {
    // Clips that never entered have nothing to put back.
    if (run.clip && run.state != State::Waiting) run.clip->OnRewind();
  }
  time_ = 0;
}

// Who reaches to the end is part of the last frame.
bool Cutscene::IsOver(const CutsceneClip& clip) const {
  const float end = clip.start + clip.length;
  // With a length of 10 and the last frame held, a clip from 8 to 10 stays on, while one that ends
  // at 6 leaves.
  return time_ >= end && !(holdsLastFrame_ && end >= length);
}

void Cutscene::Leave(Run& run) {
  run.state = State::Over;
  if (run.clip) run.clip->OnLeave();
}

// Whoever ends makes room before the next one begins. A clip may stop the cutscene.
void Cutscene::GoTo(float time) {
  time_ = std::min(time, length);
  const auto run = [this](Run& each) {
    // A clip from 2 with length 4 is at 0.25 when the time is 3. A length of 0 counts as complete,
    // which avoids dividing by it.
    const float way = each.clip->length > 0 ? (time_ - each.clip->start) / each.clip->length : 1;
    each.clip->OnRun(std::min(way, 1.f));
    // If OnRun stopped the cutscene, Stop has already made this clip leave.
    if (isActive_ && IsOver(*each.clip)) Leave(each);
  };
  for (const State state : {State::Running, State::Waiting}) {
    for (std::size_t i = 0; i < runs_.size() && isActive_; ++i) {
      Run& each = runs_[i];
      if (!each.clip || each.state != state || time_ < each.clip->start) continue;
      // A clip that a skip has passed enters, runs with 1 and leaves within this one call.
      if (state == State::Waiting) {
        each.state = State::Running;
        each.clip->OnEnter();
      }
      if (isActive_) run(each);
    }
  }
  if (time_ >= length && !holdsLastFrame_) Stop();
}

// ---- The camera

ComponentParts CameraShot::Parts() {
  static constexpr Member fields[] = MEMBERS(CameraShot, from, to, lookFrom, lookTo, fieldOfViewFrom, fieldOfViewTo);
  return {fields, {}};
}

// It lies above the scene's own camera and below all canvases.
void CameraShot::OnEnter() {
  const Ref<Camera> camera = Host()->GetOrAdd<Camera>();
  camera->order = 0;
  SetEnabled(camera, true);
}

void CameraShot::OnRun(float way) {
  // Starts and stops gently: 0.25 becomes about 0.16, 0.5 stays 0.5.
  const float eased = way * way * (3 - 2 * way);
  const Ref<Cutscene> cutscene = Host()->GetAbove<Cutscene>();
  const Ref<SceneObject> origin = cutscene ? cutscene->Host() : Host();
  const auto place = [&](const Vector3& a, const Vector3& b) { return origin->ToWorld(Lerp(a, b, eased)); };
  const Vector3 eye = place(from, to);
  Host()->SetPosition(eye);
  Host()->SetRotation(LookRotation(place(lookFrom, lookTo) - eye, Host()->Rotation()));
  if (const auto camera = Host()->Get<Camera>()) {
    camera->fieldOfView = fieldOfViewFrom + (fieldOfViewTo - fieldOfViewFrom) * eased;
  }
}

void CameraShot::OnLeave() { SetEnabled(Host()->Get<Camera>(), false); }

}  // namespace Engine
