#pragma once
#include "battle/character/NetworkSceneObject.h"
#include "engine/Component.h"
#include "multiplayer/Relay.h"

#include <vector>

class RoomSceneAnimator;
class RoomSceneCharacter;
class RoomSceneLocalTransform;
class RoomSceneTransform;

// An object of a battle that all clients of the room have: a character, its weapon, a summon. One client has authority
// over it, simulates it and tells the others, who show what they are told. Beside it stand the components that do so,
// each for its share.
class RoomSceneObject final : public Component, public NetworkSceneObject {
 public:
  int id = -1;  // in the room's scene

  bool HasAuthority() const override { return hasAuthority_; }
  // Together with its weapons and summons, whose client is always that of their owner.
  void SetHasAuthority(bool hasAuthority) override;
  int NetworkSceneId() const override { return id; }
  Ref<::NetworkSceneCharacter> NetworkSceneCharacter() const override;
  Ref<::NetworkSceneAnimator> NetworkSceneAnimator() const override;
  void SetIsNeedToDestroyGameObjectOnRemove(bool destroy) override { isReleased_ = destroy; }
  void InitializeState() override;
  void SetNeedToSendNetworkInfo() override;

  Ref<Character> OwnerCharacter() const;
  const Ref<RoomSceneTransform>& Transform() const { return transform_; }
  const Ref<RoomSceneLocalTransform>& LocalTransform() const { return localTransform_; }
  const Ref<RoomSceneAnimator>& Animator() const { return animator_; }

  // It is no longer of the room, and its character is released where it only was there for that.
  void Leave();

 private:
  bool hasAuthority_ = false, isReleased_ = true;
  Ref<RoomSceneTransform> transform_;
  Ref<RoomSceneLocalTransform> localTransform_;
  Ref<RoomSceneAnimator> animator_;
  Ref<RoomSceneCharacter> character_;
};

// One share of such an object's state.
class RoomSceneShare : public Component {
 public:
  bool HasAuthority() const { return !object_ || object_->HasAuthority(); }
  virtual void InitializeState() {}
  virtual void OnAuthorityChanged() {}

 protected:
  // Sends wait until the room has taken this client's loading, and a player without company spares them; the room
  // itself decides by some, which go out always.
  enum class Audience { Players, Room };
  bool MaySend(Audience audience = Audience::Players) const;
  template <class Op>
  void Send(typename Op::In in, std::string_view label) const {
    Relay<Op>(std::move(in), label);
  }
  int Id() const { return object_->id; }

  Ref<RoomSceneObject> object_;

 private:
  friend RoomSceneObject;
};
