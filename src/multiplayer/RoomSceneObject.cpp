/*
 * Binds a battle object to the shares beside it on the same host. InitializeState finds them,
 * points each back to this object and starts it; before that they have no object and may not send.
 * A change of authority is passed to the shares and on to weapons and summons. Leave removes the
 * shares and then this component from the host.
 */
#include "multiplayer/RoomSceneObject.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/hits/AttackCollider.h"
#include "multiplayer/NetworkSceneManager.h"
#include "multiplayer/RoomSceneAnimator.h"
#include "multiplayer/RoomSceneCharacter.h"
#include "multiplayer/RoomSceneTransform.h"

Ref<Character> RoomSceneObject::OwnerCharacter() const { return Host()->Get<Character>(); }

Ref<::NetworkSceneCharacter> RoomSceneObject::NetworkSceneCharacter() const {
  return {character_.Get(), character_.Get()};
}
Ref<::NetworkSceneAnimator> RoomSceneObject::NetworkSceneAnimator() const { return {animator_.Get(), animator_.Get()}; }

void RoomSceneObject::SetHasAuthority(bool hasAuthority) {
  // The new value is stored before the shares are told, so HasAuthority() already gives the new
  // answer inside OnAuthorityChanged. Going from false to false tells none of them.
  const bool hasChanged = std::exchange(hasAuthority_, hasAuthority) != hasAuthority;
  const auto tell = [&](const auto& share) {
    if (share && hasChanged) share->OnAuthorityChanged();
  };
  tell(transform_);
  tell(localTransform_);
  tell(animator_);
  tell(character_);
  const Ref<Character> owner = OwnerCharacter();
  if (!owner || !owner->Battle) return;
  // Weapons and summons are visited even if nothing has changed here, which brings one added since
  // the last call in line.
  for (const auto& weapon : owner->Part->WeaponInfos) {
    const auto& striker = weapon->WeaponAttackCollider;
    if (striker && striker->NetworkSceneObject) striker->NetworkSceneObject->SetHasAuthority(hasAuthority);
  }
  for (const auto& skill : owner->Battle->Skills) {
    for (const Ref<Character>& summon : skill->SummonCharacters()) {
      if (summon && summon->NetworkSceneObject) summon->NetworkSceneObject->SetHasAuthority(hasAuthority);
    }
  }
}

void RoomSceneObject::InitializeState() {
  const auto find = [this]<class Share>(Ref<Share>& share) {
    share = Host()->Get<Share>();
    if (!share) return;
    // Comes before InitializeState, so that a share can use its object there.
    share->object_ = this;
    share->InitializeState();
  };
  find(transform_);
  find(localTransform_);
  find(animator_);
  find(character_);
  SetNeedToSendNetworkInfo();
}

// Only sets marks; each share sends at its own next turn, even if it stands still. The animator
// has no such mark.
void RoomSceneObject::SetNeedToSendNetworkInfo() {
  if (!hasAuthority_) return;
  if (transform_) transform_->isNeedToSend = true;
  if (localTransform_) localTransform_->isNeedToSend = true;
  if (character_) character_->isNeedToSendTarget = true;
}

// Characters are kept for later battles, which may have no room.
void RoomSceneObject::Leave() {
  // Both are read before anything is destroyed, so the release at the end needs neither this
  // component nor its host.
  const Ref<Character> owner = OwnerCharacter();
  const bool isReleased = isReleased_;
  Destroy(transform_);
  Destroy(localTransform_);
  Destroy(animator_);
  Destroy(character_);
  Destroy(Ref(this));
  if (isReleased && owner) Global::CharacterManager()->ReleaseCharacter(owner);
}

bool RoomSceneShare::MaySend(Audience audience) const {
  const NetworkSceneManager& scene = *Global::NetworkSceneManager();
  // Loading must be complete for either audience; solo play only holds back what is for players.
  // Alone in a loaded room, SendCharacterDamage goes out and SendReaction doesn't.
  return object_ && scene.IsChannelLoadingComplete() && (audience == Audience::Room || !scene.IsSoloPlaying());
}
