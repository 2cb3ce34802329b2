#pragma once
#include "battle/animation/AnimatorHash.h"
#include "engine/animation/Animator.h"
#include "multiplayer/RoomSceneObject.h"

namespace ChannelSlice {
struct AnimatorParams;
}

// Parameters of an object's animator. Whoever decides tells each change at once, and all flags together while states
// change into each other. Flags travel as bits, in an order that all clients work out alike.
class RoomSceneAnimator final : public RoomSceneShare, public NetworkSceneAnimator {
 public:
  // Tell the others. The caller sets its own animator.
  void SetTrigger(std::int32_t hash) override;
  void SetBool(std::int32_t hash, bool value) override;
  void SetFloat(std::int32_t hash, float value) override;
  void SetInteger(std::int32_t hash, std::int32_t value) override;
  void SendPeriodicParams() const;

  // What others have told. Names that this animator doesn't know change nothing.
  void HandleTrigger(std::int32_t hash);
  void HandleBool(std::int32_t hash, bool value);
  void HandleFloat(std::int32_t hash, float value);
  void HandleInteger(std::int32_t hash, std::int32_t value);
  void HandleAnimState(std::int32_t stateHash, float normalizedTime, const ChannelSlice::AnimatorParams& flags);
  void UnserializeAnimatorParams(const ChannelSlice::AnimatorParams& flags, bool isPeriodic);

  void InitializeState() override;
  void Update() override;

 private:
  struct Flag {
    std::int32_t hash;
    bool isPeriodic;
  };
  // Of the animator, once it has its controller.
  const std::vector<Flag>& Flags();
  ChannelSlice::AnimatorParams SerializeAnimatorParams(bool isPeriodic);
  bool IsReady() const { return animator_ && animator_->IsInitialized(); }

  Ref<Engine::Animator> animator_;
  std::vector<Flag> flags_;
  const void* flagsOf_ = nullptr;                             // the controller
  std::shared_ptr<const ChannelSlice::AnimatorParams> told_;  // by the present transition
};
