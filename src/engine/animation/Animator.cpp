/*
 * Plays layered state machines of animation clips on the bones below an object. A `Run` holds what
 * changes for one animator: parameter values, behaviours and, for each layer, the present state
 * and the one that fades out. A step first moves all layers on and only collects the calls that
 * fall due, then blends the layers' poses onto the bones, and after that makes the calls, moves
 * the model and lets inverse kinematics turn bones. Since a call may reset or replace the `Run`,
 * `GoesOn` must be asked after each one before the step continues.
 */
#include "engine/animation/Animator.h"

#include "base/Numbers.h"
#include "engine/World.h"
#include "engine/graphics/Renderer.h"

#include <bit>
#include <cmath>

// The numbers must follow the order of the enumerators of `HumanBone`.
static constexpr Enumerator humanBoneNames[] = {{"Hips", 0}, {"Spine", 1},   {"Chest", 2},   {"Neck", 3},
                                                {"Head", 4}, {"LeftEye", 5}, {"RightEye", 6}};
constinit const Type TypeFor<HumanBone>::type = EnumType<HumanBone>(humanBoneNames);

namespace Engine {

namespace {

using Node = AnimatorController::Node;

// A state that plays, or that fades out.
struct Playing {
  // -1 stands for no state, as in a layer before its first step or one where nothing fades out.
  int node = -1;
  // 2.25 is a quarter into the third pass. `before` is the time at the start of the latest
  // progress, so the span between the two is what events, exit times and root motion look at.
  double time = 0, before = 0;  // in loops
  explicit operator bool() const { return node >= 0; }
};

// Visits the set bits from the lowest up, since `bones & (bones - 1)` clears the lowest one:
// 0b1010 gives 1, then 3.
template <class Visit>
void ForEachBone(BoneSet bones, const Visit& visit) {
  for (; bones; bones &= bones - 1) visit(static_cast<std::size_t>(std::countr_zero(bones)));
}

// q and -q are the same rotation, so `b` is negated where the dot product is below 0, which takes
// the shorter way round. The result isn't of unit length; `WritePose` scales it once after all
// mixing.
Quaternion Mix(const Quaternion& a, const Quaternion& b, float f) {
  const float other = Dot(a, b) < 0 ? -f : f, own = 1 - f;
  return {a.x * own + b.x * other, a.y * own + b.y * other, a.z * own + b.z * other, a.w * own + b.w * other};
}

}  // namespace

struct Animator::Run {
  struct Layer {
    Playing now, leaving;
    float fade = 0, fadeLength = 0;  // seconds
    bool frozen = false;             // the pose that fades out stands still, since its fade was broken off
    float weight = 1;
    int wanted = -1;  // by `Play`
    float wantedTime = 0;
    Pose last, from;  // what a fading layer showed last, and from where it fades since that was broken off

    // The share of the new state: 0.1 s into a fade of 0.4 s gives 0.25. The check of the length
    // also keeps the division from a 0.
    float Share() const { return !leaving || fadeLength <= 0 ? 1 : Clamp01(fade / fadeLength); }
  };
  enum class Call : std::uint8_t { Enter, Update, Exit, MachineEnter, MachineExit, Event };
  // A call put off until the bones are written. `state` is a copy from the time of collecting,
  // while `event` points into the controller's nodes, so the controller must outlive the list.
  struct Due {
    Call call;
    int layer;
    int node;
    StateInfo state;
    const AnimatorController::Event* event = nullptr;
  };

  // Each animator gets its own behaviours, in the controller's order, because `RunCalls` uses one
  // index for both lists. The walk up `base` also copies the fields that a type inherits.
  explicit Run(const Ref<AnimatorController>& of) : controller(of), values(of->parameters) {
    for (const auto& behaviour : of->behaviours) {
      behaviours.push_back(behaviour.type->make());
      for (const BehaviourType* type = behaviour.type; type; type = type->base) {
        for (const Member& field : type->fields) {
          CopyValue(*field.type, field.In(behaviour.original.get()),
                    reinterpret_cast<char*>(behaviours.back().get()) + field.offset);
        }
      }
    }
    Reset();
  }

  const Node& At(int node) const { return controller->nodes[static_cast<std::size_t>(node)]; }

  // Back to its beginning; what was due is called off.
  void Reset() {
    // A step under way learns of the reset by this flag: `GoesOn` then fails, and the calls still
    // waiting in `RunCalls` are dropped with its local list.
    isReset = true;
    for (std::size_t i = 0; i < values.size(); ++i) values[i] = controller->parameters[i];
    // Fresh layers have no present state, so the next step enters each layer's start again. A
    // `Play` not yet carried out is forgotten too.
    layers.assign(controller->layers.size(), {});
    for (std::size_t i = 0; i < layers.size(); ++i) layers[i].weight = controller->layers[i].weight;
  }

  float Multiplier(const Node& node) const {
    return node.speedBy < 0 ? 1 : values[static_cast<std::size_t>(node.speedBy)].number;
  }

  // The two clips that a state blends, and the share of the second one.
  struct Blend {
    const AnimationClip *a = nullptr, *b = nullptr;
    float share = 0;
  };
  // The clips must be sorted by rising value. Below the first or from the last one on, a single
  // clip plays alone. With clips at 0, 1 and 3, a value of 2 gives the second and third with a
  // share of 0.5.
  Blend BlendOf(const Node& node) const {
    if (node.clips.empty()) return {};
    if (node.blendBy < 0) return {node.clips[0].clip};
    const float value = values[static_cast<std::size_t>(node.blendBy)].number;
    std::size_t next = 0;
    while (next < node.clips.size() && node.clips[next].value <= value) ++next;
    if (next == 0) return {node.clips.front().clip};
    if (next == node.clips.size()) return {node.clips.back().clip};
    const auto &low = node.clips[next - 1], &high = node.clips[next];
    // The search stops at the first clip above the value, so `high.value` is greater than
    // `low.value` here and the divisor isn't 0, even if two clips have equal values.
    return {low.clip, high.clip, (value - low.value) / (high.value - low.value)};
  }
  // In seconds, at normal speed. A state without clips counts as 1 s long, and the lower bound of
  // 0.001 keeps the division in `Progress` finite.
  float ClipLength(const Node& node) const {
    const Blend blend = BlendOf(node);
    if (!blend.a) return 1;
    return std::max(0.001f, blend.b ? Lerp(blend.a->length, blend.b->length, blend.share) : blend.a->length);
  }

  // The reported length is how long a pass takes at the present speed: a clip of 2 s at speed 0.5
  // gives 4 s. The lower bound covers a state that stands still.
  StateInfo InfoOf(const Playing& playing) const {
    const Node& node = At(playing.node);
    const float multiplier = Multiplier(node), rate = std::abs(node.speed * multiplier);
    return {
        node.path, ClipLength(node) / std::max(0.001f, rate), static_cast<float>(playing.time), node.speed, multiplier,
        node.loops};
  }

  // '+' and '-' test flags. The rest compare as floats, with whole numbers converted first, and a
  // test that is neither '>' nor '<' means equality.
  bool Holds(const AnimatorController::Condition& condition) const {
    const Parameter& value = values[static_cast<std::size_t>(condition.parameter)];
    if (condition.test == '+') return value.whole != 0;
    if (condition.test == '-') return value.whole == 0;
    const float number = value.kind == ParameterKind::Float ? value.number : static_cast<float>(value.whole);
    return condition.test == '>'   ? number > condition.value
           : condition.test == '<' ? number < condition.value
                                   : number == condition.value;
  }

  // A transition of an enclosing machine doesn't restart the state that already plays unless
  // `again` is set. Otherwise, for as long as its conditions held, it would enter that state anew
  // with each step.
  bool Holds(const AnimatorController::Transition& transition, const Playing& now, bool inherited) const {
    if (inherited && !transition.again && At(transition.target).start == now.node) return false;
    for (const auto& condition : transition.conditions) {
      if (!Holds(condition)) return false;
    }
    if (transition.at < 0) return true;
    const double at = static_cast<double>(transition.at);
    // A looping state passes `at` once in each loop: with 0.75, going from 1.7 to 1.8 holds, since
    // floor(1.05) > floor(0.95), but going from 1.8 to 1.9 doesn't. A state that doesn't loop
    // holds from `at` onwards. `Choose` runs before `Progress`, so the span is that of the step
    // before.
    return now.time >= at && (!At(now.node).loops || std::floor(now.time - at) > std::floor(now.before - at));
  }

  // The machines around a state hear of its calls as well, in the order of `line`, and all are
  // given the info of the state itself, not of the machine.
  void Tell(Call call, int layer, const Playing& playing) {
    for (const int node : At(playing.node).line) {
      if (!At(node).behaviours.empty()) due.push_back({call, layer, node, InfoOf(playing)});
    }
  }

  // A machine is left only if the new state lies outside it, so moving between two states of one
  // machine gives state exits but no machine exit.
  void Leave(int layer, const Playing& left, const Playing& now) {
    Tell(Call::Exit, layer, left);
    for (const int node : At(left.node).line) {
      const bool stays = std::ranges::find(At(now.node).line, node) != At(now.node).line.end();
      if (At(node).isMachine && !stays && !At(node).behaviours.empty())
        due.push_back({Call::MachineExit, layer, node, {}});
    }
  }

  // Makes the target's start state the present one and lets the former one fade out. The calls are
  // queued with the new state's enter before the old one's exit, which follows when the fade ends,
  // or right here if there is no fade.
  void Enter(int index, int target, float time, float fade) {
    Layer& layer = layers[static_cast<std::size_t>(index)];
    const Playing before = layer.now, cut = layer.leaving;
    layer.now = {At(target).start, static_cast<double>(time), static_cast<double>(time)};
    for (const int node : At(layer.now.node).line) {
      // Machines that the former state was in already count as entered, so they don't clear their
      // flags again. The state itself does so at each entry, even when it follows itself.
      const bool stayed =
          before && At(node).isMachine && std::ranges::find(At(before.node).line, node) != At(before.node).line.end();
      if (stayed) continue;
      for (const int flag : At(node).clears) values[static_cast<std::size_t>(flag)].whole = 0;
    }
    // Only a target that is itself a machine gets this call. Going straight to a state inside a
    // machine doesn't cause it.
    if (At(target).isMachine && !At(target).behaviours.empty()) due.push_back({Call::MachineEnter, index, target, {}});
    Tell(Call::Enter, index, layer.now);
    // A layer keeps only one state that fades out. If a fade is broken off, the older state leaves
    // at once, and the mixed pose shown last takes its place as a still picture, so the bones
    // don't jump.
    if (cut) Leave(index, cut, layer.now);
    layer.frozen = static_cast<bool>(cut);
    if (cut) layer.from = layer.last;
    layer.leaving = before;
    layer.fade = 0, layer.fadeLength = fade;
    if (before && fade <= 0) EndFade(index);
  }

  void EndFade(int index) {
    Layer& layer = layers[static_cast<std::size_t>(index)];
    Leave(index, layer.leaving, layer.now);
    layer.leaving = {};
    layer.frozen = false;
  }

  // Gives whether the layer has changed its state.
  bool Choose(int index) {
    Layer& layer = layers[static_cast<std::size_t>(index)];
    if (layer.wanted >= 0) {
      Enter(index, std::exchange(layer.wanted, -1), layer.wantedTime, 0);
      return true;
    }
    if (!layer.now) {
      Enter(index, controller->layers[static_cast<std::size_t>(index)].node, 0, 0);
      return true;
    }
    // `line` begins with the layer's own node, so transitions of outer machines are tried before
    // those further in, and the first that holds wins.
    for (const int from : At(layer.now.node).line) {
      for (const auto& transition : At(from).transitions) {
        if (!Holds(transition, layer.now, from != layer.now.node)) continue;
        // Triggers are used up only by the transition that is taken; one that fails on a later
        // condition leaves them set. It must happen before `Enter`, whose state may clear further
        // flags.
        for (const auto& condition : transition.conditions) {
          Parameter& value = values[static_cast<std::size_t>(condition.parameter)];
          if (value.kind == ParameterKind::Trigger) value.whole = 0;
        }
        Enter(index, transition.target, 0, transition.fade);
        return true;
      }
    }
    return false;
  }

  // Turns seconds into loops: 0.1 s at speed 2 in a clip of 0.5 s adds 0.4. A negative speed or
  // multiplier runs the time backwards.
  void Progress(Playing& playing, float seconds) const {
    const Node& node = At(playing.node);
    playing.before = playing.time;
    playing.time += static_cast<double>(seconds * node.speed * Multiplier(node) / ClipLength(node));
  }

  // On the step of a change, the old state still moves on, but the new one and the fade stay at
  // their beginning. With steps of 0.1 s, a fade of 0.25 s thus ends in the third step after the
  // change, at 0.3.
  void Step(int index, float seconds) {
    Layer& layer = layers[static_cast<std::size_t>(index)];
    const bool entered = Choose(index);
    if (layer.leaving) {
      Progress(layer.leaving, seconds);
      Tell(Call::Update, index, layer.leaving);
    }
    if (entered) return;  // it is seen from its beginning
    Progress(layer.now, seconds);
    Tell(Call::Update, index, layer.now);
    FindEvents(index, layer.now);
    if (layer.leaving && (layer.fade += seconds) >= layer.fadeLength) EndFade(index);
  }

  // From the earlier time, included, to the present one, excluded. A state that fades out has no more events.
  void FindEvents(int index, const Playing& playing) {
    const Node& node = At(playing.node);
    // Standing still or running backwards gives no events.
    if (node.events.empty() || playing.time <= playing.before) return;
    const double length = static_cast<double>(ClipLength(node));
    // Goes through each loop that the span touches. With a clip of 2 s and an event at 0.5 s,
    // going from 0.9 to 1.3 skips the event at 0.25 and finds it at 1.25.
    for (double loop = node.loops ? std::floor(playing.before) : 0; loop < playing.time; ++loop) {
      for (const auto& event : node.events) {
        const double at = loop + static_cast<double>(event.time) / length;
        if (at >= playing.before && at < playing.time) due.push_back({Call::Event, index, playing.node, {}, &event});
      }
      if (!node.loops) break;
    }
  }

  // A looping state wraps, so a time of exactly 1 shows the beginning again. Others stay at their
  // last moment once they reach 1.
  float SecondsOf(const Playing& playing, const AnimationClip& clip) const {
    const double time = At(playing.node).loops ? playing.time - std::floor(playing.time) : std::min(playing.time, 1.0);
    return static_cast<float>(time) * clip.length;
  }

  // Bones that only one of two poses drives are at rest in the other one.
  static void MixPoses(const Pose& from, const Pose& to, float share, BoneSet among, const std::vector<Bone>& bones,
                       Pose& result) {
    // Only bones in `among` are written and the marks are added to, so the result keeps what it
    // held for the others. `result` may be one of the two inputs, since each value is worked out
    // in full before it is stored.
    const BoneSet turned = (from.rotated | to.rotated) & among, shifted = (from.moved | to.moved) & among;
    ForEachBone(turned, [&](std::size_t i) {
      const Quaternion& a = from.rotated >> i & 1 ? from.rotations[i] : bones[i].rotation;
      const Quaternion& b = to.rotated >> i & 1 ? to.rotations[i] : bones[i].rotation;
      result.rotations[i] = Mix(a, b, share);
    });
    ForEachBone(shifted, [&](std::size_t i) {
      // Offsets are measured from the place at rest, so a bone that a pose doesn't move has an
      // offset of zero.
      const Vector3 a = from.moved >> i & 1 ? from.offsets[i] : Vector3(),
                    b = to.moved >> i & 1 ? to.offsets[i] : Vector3();
      result.offsets[i] = LerpUnclamped(a, b, share);
    });
    result.rotated |= turned, result.moved |= shifted;
  }

  void Show(const Playing& playing, const std::vector<Bone>& bones, Pose& pose) const {
    const Blend blend = BlendOf(At(playing.node));
    // A state without clips leaves both sets empty, by which `WritePose` knows that it shows
    // nothing.
    pose.rotated = pose.moved = 0;
    if (blend.a) blend.a->Sample(SecondsOf(playing, *blend.a), pose);
    if (!blend.b || blend.share <= 0) return;
    static thread_local Pose other;
    blend.b->Sample(SecondsOf(playing, *blend.b), other);
    MixPoses(pose, other, blend.share, ~BoneSet{0}, bones, pose);
  }

  struct Motion {
    Vector3 position;
    Quaternion rotation;
  };
  // How far the clips' root moves over the latest span, as seen from the root's rotation at the
  // start of that span. Both clips of a blend are worked out alone and then mixed by share.
  Motion RootMotionOf(const Playing& playing) const {
    const Node& node = At(playing.node);
    const Blend blend = BlendOf(node);
    const auto of = [&](const AnimationClip* clip) -> Motion {
      if (!clip || (clip->rootPositions.empty() && clip->rootRotations.empty())) return {};
      Playing before = playing;
      before.time = playing.before;
      const float from = SecondsOf(before, *clip), to = SecondsOf(playing, *clip);
      const Quaternion start = clip->RootRotation(from), end = clip->RootRotation(to);
      // A plain difference is wrong once the loop wraps: for a root that goes 1 m per loop, from
      // 0.9 to 1.2 it would be -0.7 m, while the two parts below give 0.1 + 0.2 = 0.3 m.
      if (!node.loops || std::floor(playing.time) <= std::floor(playing.before))
        return {Inverse(start) * (clip->RootPosition(to) - clip->RootPosition(from)), Inverse(start) * end};
      // To the clip's end, and on from its beginning.
      const Quaternion first = Inverse(start) * clip->RootRotation(clip->length);
      // The part after the wrap is first made relative to the clip's initial rotation, then turned
      // by `first`, so it carries on in the direction that the root had at the clip's end.
      const Vector3 rest = Inverse(clip->RootRotation(0)) * (clip->RootPosition(to) - clip->RootPosition(0));
      return {Inverse(start) * (clip->RootPosition(clip->length) - clip->RootPosition(from)) + first * rest,
              first * Inverse(clip->RootRotation(0)) * end};
    };
    const Motion a = of(blend.a);
    if (!blend.b) return a;
    const Motion b = of(blend.b);
    return {Lerp(a.position, b.position, blend.share), Lerp(a.rotation, b.rotation, blend.share)};
  }

  // A clip without a curve for this parameter counts as 0 in the blend.
  float CurveOf(const Playing& playing, std::int32_t parameter) const {
    const Blend blend = BlendOf(At(playing.node));
    const auto of = [&](const AnimationClip* clip) {
      if (!clip) return 0.f;
      for (const auto& curve : clip->curves) {
        if (curve.parameter == parameter) return clip->CurveValue(curve, SecondsOf(playing, *clip));
      }
      return 0.f;
    };
    return blend.b ? Lerp(of(blend.a), of(blend.b), blend.share) : of(blend.a);
  }

  // States and clips' parameters; gives how far the model moves.
  Motion Advance(float seconds) {
    for (std::size_t i = 0; i < layers.size(); ++i) Step(static_cast<int>(i), seconds);
    // The first layer alone drives parameters and root motion, so the controller needs at least
    // one layer.
    const Layer& base = layers.front();
    const float share = base.Share();
    // These values are overwritten in each step, so what `SetFloat` writes into such a parameter
    // lasts only until then. All layers have chosen their transitions by now, so the new value
    // counts from the next step.
    for (const int driven : controller->drivenByClips) {
      Parameter& parameter = values[static_cast<std::size_t>(driven)];
      parameter.number = CurveOf(base.now, parameter.hash);
      if (base.leaving) parameter.number = Lerp(CurveOf(base.leaving, parameter.hash), parameter.number, share);
    }
    const Motion motion = RootMotionOf(base.now);
    if (!base.leaving) return motion;
    const Motion left = RootMotionOf(base.leaving);
    return {Lerp(left.position, motion.position, share), Lerp(left.rotation, motion.rotation, share)};
  }

  // Clip events don't come here, as `RunCalls` sends them to the host's components.
  void Tell(Animator& animator, const Due& due, StateBehaviour& behaviour) const {
    switch (due.call) {
      case Call::Enter:
        return behaviour.OnStateEnter(animator, due.state, due.layer);
      case Call::Update:
        return behaviour.OnStateUpdate(animator, due.state, due.layer);
      case Call::Exit:
        return behaviour.OnStateExit(animator, due.state, due.layer);
      case Call::MachineEnter:
        return behaviour.OnMachineEnter(animator, At(due.node).path);
      case Call::MachineExit:
        return behaviour.OnMachineExit(animator, At(due.node).path);
      case Call::Event:
        return;
    }
  }

  // Holds on to the nodes, clips and events that the lists below refer to by index or pointer.
  Ref<AnimatorController> controller;
  std::vector<std::unique_ptr<StateBehaviour>> behaviours;
  // In the order of the controller's parameters, so one index serves both lists.
  std::vector<Parameter> values;
  std::vector<Layer> layers;
  // Filled while the layers step and taken out by `RunCalls`.
  std::vector<Due> due;
  bool isReset = false;  // since the present step began
};

Animator::Animator() = default;
Animator::~Animator() = default;

static constexpr Member humanBoneMembers[] = MEMBERS(HumanBoneInfo, bone, object);
constinit const Type HumanBoneInfo::type = StructType<HumanBoneInfo>(humanBoneMembers);

ComponentParts Animator::Parts() {
  static constexpr Member fields[] = MEMBERS(Animator, speed, humanBones);
  return {.fields = fields};
}

void Animator::SetController(const Ref<AnimatorController>& controller) {
  if (controller == Controller()) return;
  // A step that is under way in the old `Run` keeps it alive by its own pointer and stops at its
  // next `GoesOn`.
  run_ = controller ? std::make_shared<Run>(controller) : nullptr;
  bonesKnown_ = false;
}

Ref<AnimatorController> Animator::Controller() const { return run_ ? run_->controller : nullptr; }
bool Animator::HasController() const { return run_ && run_->controller && run_->controller->HasClips(); }
bool Animator::IsInitialized() const { return HasController() && wasActive_; }

void Animator::OnDeactivated() {
  if (HasController()) run_->Reset();
}

// Flags of both kinds are one.
const Parameter* Animator::Find(std::int32_t hash, bool isFlag, ParameterKind kind) const {
  if (!HasController()) return nullptr;
  const int found = run_->controller->FindParameter(hash);
  if (found < 0) return nullptr;
  const Parameter& value = run_->values[static_cast<std::size_t>(found)];
  // The test leans on the order of `ParameterKind`: flags must not rank above `Bool`, and numbers
  // must. A wrong kind gives null, so a read falls back to 0 and a write is ignored.
  return (isFlag ? value.kind <= ParameterKind::Bool : value.kind == kind) ? &value : nullptr;
}

void Animator::SetBool(std::int32_t hash, bool value) {
  if (auto* found = const_cast<Parameter*>(Find(hash, true, {}))) found->whole = value;
}
void Animator::SetFloat(std::int32_t hash, float value) {
  if (auto* found = const_cast<Parameter*>(Find(hash, false, ParameterKind::Float))) found->number = value;
}
void Animator::SetInteger(std::int32_t hash, std::int32_t value) {
  if (auto* found = const_cast<Parameter*>(Find(hash, false, ParameterKind::Int))) found->whole = value;
}
bool Animator::GetBool(std::int32_t hash) const {
  const Parameter* found = Find(hash, true, {});
  return found && found->whole;
}
float Animator::GetFloat(std::int32_t hash) const {
  const Parameter* found = Find(hash, false, ParameterKind::Float);
  return found ? found->number : 0;
}
std::int32_t Animator::GetInteger(std::int32_t hash) const {
  const Parameter* found = Find(hash, false, ParameterKind::Int);
  return found ? found->whole : 0;
}
// The span looks into the present `Run`, so it must not be kept past a change of controller.
std::span<const Parameter> Animator::Parameters() const {
  return HasController() ? std::span<const Parameter>(run_->values) : std::span<const Parameter>();
}
std::span<const std::unique_ptr<StateBehaviour>> Animator::AllBehaviours() const {
  return run_ ? std::span<const std::unique_ptr<StateBehaviour>>(run_->behaviours)
              : std::span<const std::unique_ptr<StateBehaviour>>();
}

int Animator::LayerCount() const { return HasController() ? static_cast<int>(run_->layers.size()) : 0; }

StateInfo Animator::CurrentState(int layer) const {
  if (layer < 0 || layer >= LayerCount()) return {};
  const Playing& now = run_->layers[static_cast<std::size_t>(layer)].now;
  return now ? run_->InfoOf(now) : StateInfo();
}

bool Animator::IsInTransition(int layer) const {
  return layer >= 0 && layer < LayerCount() && run_->layers[static_cast<std::size_t>(layer)].leaving;
}

void Animator::Play(std::int32_t state, int layer, float normalizedTime) {
  if (layer < 0 || layer >= LayerCount()) return;
  const int top = run_->controller->layers[static_cast<std::size_t>(layer)].node;
  const auto& nodes = run_->controller->nodes;
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    // Only nodes of this layer count, and the first match wins. A machine may match too; `Enter`
    // then goes to its start. If nothing matches, an earlier wish stays as it was.
    if (nodes[i].line.front() != top || (nodes[i].path != state && nodes[i].nameHash != state)) continue;
    run_->layers[static_cast<std::size_t>(layer)].wanted = static_cast<int>(i);
    run_->layers[static_cast<std::size_t>(layer)].wantedTime = normalizedTime;
    return;
  }
}

void Animator::FindBones() {
  // Set even if nothing is found, so the search isn't repeated with each step. A new controller or
  // a call by hand starts it again.
  bonesKnown_ = true;
  const std::vector<Bone> known = std::exchange(bones_, {});
  const Ref<SceneObject> host = Host();
  if (!HasController() || !run_->controller->motions || !host) return;
  const auto& bones = run_->controller->motions->bones;
  for (const MotionSet::Bone& bone : bones) {
    const Ref<SceneObject> object = host->FindBelow(bone.name, Visit::All);
    Bone found{object, object ? object->LocalPosition() : Vector3(), object ? object->LocalRotation() : Quaternion()};
    // A bone that was moved already is at rest where it was found first.
    for (const Bone& earlier : known) {
      // Otherwise the animated pose would be taken for the rest, and the clips' offsets would be
      // added on top of it.
      if (object && earlier.object == object) found = earlier;
    }
    // A bone that the model lacks still takes its place in the list, because the bits and arrays
    // of a pose use the same index.
    bones_.push_back(std::move(found));
  }
  // Compares the local height of the second bone: 1.2 here against 0.8 in the clips gives 1.5, by
  // which bone offsets and root motion are scaled. Where the clips' height is near 0, the scale
  // stays 1.
  const bool comparable = bones_.size() > 1 && bones_[1].object && bones[1].position.y > 0.01f;
  stature_ = comparable ? bones_[1].position.y / bones[1].position.y : 1;
}

// Stacks the layers from the first up and then writes only bones that some clip drives. The
// buffers are kept between calls, so the bone sets must be emptied or replaced before use.
void Animator::WritePose(Run& run) {
  static thread_local Pose whole, now, before;
  whole.rotated = whole.moved = 0;
  for (std::size_t i = 0; i < run.layers.size(); ++i) {
    Run::Layer& layer = run.layers[i];
    const BoneSet among = run.controller->layers[i].bones;
    if (layer.weight <= 0) continue;
    run.Show(layer.now, bones_, now);
    float weight = layer.weight;
    const float share = layer.Share();
    if (layer.leaving) {
      // After a broken-off fade, the older side is the still picture that `Enter` stored, not a
      // running state.
      if (!layer.frozen) run.Show(layer.leaving, bones_, before);
      const Pose& from = layer.frozen ? layer.from : before;
      // A layer above the first one fades in and out where one of the two states shows nothing.
      if (i > 0 && !from.rotated) {
        // Mixing with an empty pose would pull the bones towards rest. Changing the layer's weight
        // instead lets the layers below show through: weight 1 at share 0.25 covers a quarter.
        weight *= share;
      } else if (i > 0 && !now.rotated) {
        weight *= 1 - share;
        now = from;
      } else {
        Run::MixPoses(from, now, share, ~BoneSet{0}, bones_, now);
      }
      // Kept in case the next `Enter` breaks this fade off.
      layer.last = now;
    }
    if (i == 0) {
      // The first layer is the ground for the others, so it is taken over in full: above 0, its
      // weight makes no difference, and its bone set isn't applied.
      whole = now;
    } else if (now.rotated) {
      now.rotated &= among, now.moved &= among;
      // Limited to bones that this layer drives, so those below keep their pose instead of being
      // mixed with rest.
      Run::MixPoses(whole, now, weight, now.rotated | now.moved, bones_, whole);
    }
  }
  ForEachBone(whole.rotated, [&](std::size_t i) {
    SceneObject* bone = i < bones_.size() ? bones_[i].object.Get() : nullptr;
    if (!bone) return;
    const Quaternion& q = whole.rotations[i];
    // Mixed rotations have to be brought back to unit length. The lower bound avoids dividing by 0
    // when two of them cancel out.
    const float scale = 1 / std::sqrt(std::max(1e-12f, Dot(q, q)));
    bone->SetLocalRotation({q.x * scale, q.y * scale, q.z * scale, q.w * scale});
  });
  ForEachBone(whole.moved, [&](std::size_t i) {
    SceneObject* bone = i < bones_.size() ? bones_[i].object.Get() : nullptr;
    if (bone) bone->SetLocalPosition(bones_[i].position + whole.offsets[i] * stature_);
  });
}

void Animator::Animate() { Advance(Time().delta); }

void Animator::Advance(float seconds) {
  if (!HasController()) return;
  const std::shared_ptr<Run> run = run_;  // a behaviour may change the controller
  if (!bonesKnown_) FindBones();
  run->isReset = false;
  const Run::Motion motion = run->Advance(seconds * speed);
  // The bones come before the calls, so behaviours and events find the model in this step's pose.
  if (ShowsBones()) WritePose(*run);
  RunCalls(*run);
  if (!GoesOn(*run)) return;
  const Ref<SceneObject> host = Host();
  // From the root's own frame into the world: sized by the model's stature and the host's scale,
  // then turned by its rotation. A call may have turned the host, so this is read only now.
  deltaPosition_ = host->Rotation() * Multiply(motion.position * stature_, host->Scale());
  deltaRotation_ = motion.rotation;
  MoveModel();
  if (GoesOn(*run)) RunInverseKinematics(*run);
}

// A call may have destroyed the animator, switched its object off or given it another controller.
bool Animator::GoesOn(const Run& run) const {
  return run_.get() == &run && !run.isReset && HasController() && Exists();
}

bool Animator::ShowsBones() const {
  const auto isVisible = [](const Ref<Renderer>& renderer) { return renderer->IsVisible(); };
  return culling == Culling::AlwaysAnimate || std::ranges::any_of(Host()->GetAllBelow<Renderer>(), isVisible);
}

void Animator::RunCalls(Run& run) {
  // The list is taken out, since a call may advance this animator by hand.
  std::vector<Run::Due> due = std::exchange(run.due, {});
  for (const Run::Due& call : due) {
    if (call.event) {
      CallOnHost(call.event->operation, call.event->argument);
      // The event may have ended this `Run`, in which case the remaining calls no longer apply.
      if (!GoesOn(run)) return;
      continue;
    }
    for (const int index : run.At(call.node).behaviours) {
      const auto at = static_cast<std::size_t>(index);
      RunHook(*this, run.controller->behaviours[at].type->name, [&] { run.Tell(*this, call, *run.behaviours[at]); });
      if (!GoesOn(run)) return;
    }
  }
  due.clear();
  // If something new was queued meanwhile, it must not be overwritten by the empty list.
  if (run.due.empty()) run.due = std::move(due);  // its memory serves the next step
}

// Operations test exact types, so an argument is tried as a text, a whole number and a float.
void Animator::CallOnHost(const std::string& operation, const std::string& argument) {
  std::vector<std::vector<Value>> forms(1);
  if (!argument.empty()) {
    forms[0].emplace_back(argument);
    if (const auto whole = Numbers::Read<int>(argument)) forms.push_back({Value(*whole)});
    if (const auto number = Numbers::Read<float>(argument)) forms.push_back({Value(*number)});
  }
  for (const Ref<Component>& component : Host()->GetAll<Component>()) {
    // The list was made before the first call, and an earlier call may have destroyed a later
    // component.
    if (!component) continue;
    RunHook(*component, operation, [&] {
      std::ranges::any_of(forms, [&](const auto& arguments) { return CallOperation(component, operation, arguments); });
    });
  }
}

// A handler replaces the built-in motion altogether; if it wants that as well, it has to call
// `ApplyBuiltInRootMotion` itself.
void Animator::MoveModel() {
  const Ref<RootMotionHandler> handler = Host()->Get<RootMotionHandler>();
  if (!handler) return ApplyBuiltInRootMotion();
  RunHook(*handler, "OnAnimatorMove", [&] { handler->OnAnimatorMove(*this); });
}

// What a handler turns shows after the last layer's call: until then all of them read what the clips left.
void Animator::RunInverseKinematics(const Run& run) {
  const auto& layers = run.controller->layers;
  if (std::ranges::none_of(layers, &AnimatorController::Layer::ik)) return;
  turned_.clear();
  const auto handlers = Host()->GetAll<InverseKinematicsHandler>();
  for (std::size_t i = 0; i < run.layers.size(); ++i) {
    if (!layers[i].ik) continue;
    for (const Ref<InverseKinematicsHandler>& handler : handlers) {
      if (!handler) continue;
      RunHook(*handler, "OnAnimatorIK", [&] { handler->OnAnimatorIK(*this, static_cast<int>(i)); });
      // If a handler ends the step, none of the rotations gathered so far are applied.
      if (!GoesOn(run)) return;
    }
  }
  // In the order in which they were set, so the last rotation for a bone wins.
  for (const auto& [bone, rotation] : turned_) {
    if (bone) bone->SetLocalRotation(rotation);
  }
}

Ref<SceneObject> Animator::Find(HumanBone bone) const {
  const auto found = std::ranges::find(humanBones, bone, &HumanBoneInfo::bone);
  return found == humanBones.end() ? nullptr : found->object;
}

// Only notes the rotation. Set outside a pass, it has no effect, since the next pass empties the
// list first. A bone that the model doesn't name is ignored.
void Animator::SetBoneRotation(HumanBone bone, const Quaternion& rotation) {
  if (const Ref<SceneObject> object = Find(bone)) turned_.emplace_back(object, rotation);
}

// The position is a step in the world, while the rotation is multiplied on the right and so turns
// the host about its own axes.
void Animator::ApplyBuiltInRootMotion() {
  const Ref<SceneObject> host = Host();
  host->SetPosition(host->Position() + deltaPosition_);
  host->SetLocalRotation(host->LocalRotation() * deltaRotation_);
}

}  // namespace Engine
