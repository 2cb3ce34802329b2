/*
 * Shows a breakable part of a body as whole, broken or growing back, and handles the piece that
 * falls off. A DestructableBody finds its BodyCollider by key name and enters itself there, which
 * needs the owner's list of parts to be filled first. DestroyBody swaps it for pooled debris,
 * which copies its shape, tumbles, comes to rest and sinks away; RestoreBody shows it again and
 * lets it grow in LateUpdate.
 */
#include "battle/hits/DestructableBody.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

ComponentParts DestructableBody::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DestructableBody, linkedPartBodyColliderKeyName, destructedBodyResourcePath, restoreSpeed);
  return {.fields = fields};
}

void DestructableBody::SetOwnerCharacter(const Ref<Character>& owner) {
  owner_ = owner;
  if (!owner || linkedPartBodyColliderKeyName.empty()) return;
  for (const Ref<BodyCollider>& body : owner->Battle->partBodyColliders) {
    if (!body || body->keyName != linkedPartBodyColliderKeyName) continue;
    linkedPartBodyCollider = body;
    auto& pieces = body->DestructableBodies;
    // A second call with the same owner must not enter the piece twice. The search ends at the
    // first part with the name.
    if (std::ranges::find(pieces, Ref(this)) == pieces.end()) pieces.push_back(this);
    return;
  }
}

void DestructableBody::Show(bool show) {
  for (const Ref<Renderer>& renderer : Host()->GetAll<Renderer>()) SetEnabled(renderer, show);
  if (!owner_ || linkedPartBodyColliderKeyName.empty()) return;
  const CharacterAnimation& animation = *owner_->Animation;
  (show ? animation.OnRestorePartBodyCallback : animation.OnDestroyPartBodyCallback)(linkedPartBodyColliderKeyName);
}

void DestructableBody::DestroyBody() {
  // A part broken again while it is still growing stops growing.
  isRestoreState_ = false;
  Global::StartCoroutine(DropDebris());
}

Task DestructableBody::DropDebris() {
  co_await LoadPooled(*this, debrisResource_, destructedBodyResourcePath);
  if (linkedPartBodyCollider && !linkedPartBodyCollider->IsDestructionState()) co_return;  // whole again meanwhile
  if (const Ref<SceneObject> debris = GetPooled(debrisResource_, Host()->Position(), Host()->Rotation())) {
    debris->SetLocalScale(Host()->Scale());
    if (const auto body = debris->Get<DestructedBody>()) body->Initialize(Host()->Get<SkinnedRenderer>());
  }
  // Hidden only after loading, so the part stays visible until its debris can take its place.
  // Without debris it disappears all the same.
  Show(false);
}

void DestructableBody::RestoreBody() {
  isRestoreState_ = true;
  // It starts from a small size rather than 0. With a restoreSpeed of 0.5 the growth takes about
  // two seconds, and the last hundredth is skipped.
  destructedScale_ = 0.01f;
  Show(true);
}

void DestructableBody::LateUpdate() {
  if (!isRestoreState_) return;
  destructedScale_ += restoreSpeed * Time().delta;
  if (destructedScale_ > 0.99f) {
    destructedScale_ = 1;
    isRestoreState_ = false;
  }
  // The scale goes to the linked part's object, not to this one.
  if (linkedPartBodyCollider)
    linkedPartBodyCollider->Host()->SetLocalScale({destructedScale_, destructedScale_, destructedScale_});
}

void DestructableBody::UpdateRimPower() {
  static constexpr float kMaxRimPower = 3;  // without any hit points
  const Ref<Renderer> renderer = Host()->Get<Renderer>();
  if (!renderer || !linkedPartBodyCollider) return;
  const float most = linkedPartBodyCollider->MaxHealthPoint(), now = linkedPartBodyCollider->HealthPoint();
  // With 25 of 100 points left the rim has 3 * 75 / 100 = 2.25. A broken part reports 0 points and
  // so gets the full 3.
  renderer->values.Set("_RimPower", most > 0 ? kMaxRimPower * (most - now) / most : 0.f);
}

ComponentParts DestructedBody::Parts() {
  static constexpr Member fields[] = MEMBERS(DestructedBody, fallingFadeOutTime, fallingLength);
  return {.fields = fields};
}

void DestructedBody::Initialize(const Ref<SkinnedRenderer>& renderer) {
  isFallingFadeOut_ = false;
  fallingTime_ = 0;
  if (!renderer || !renderer->mesh) return;
  // Debris reused from the pool bakes into the mesh it made the first time.
  if (!mesh_) mesh_ = CreateAsset<Mesh>(Host()->Name());
  Bake(*renderer->mesh, renderer->bones, *Host(), *mesh_);
  // It turns around its own middle.
  const Vector3 middle = mesh_->bounds.Center();
  // Corners move back by the middle and the object forward by it, so the piece stays where it was
  // on screen while its pivot is now in its centre.
  for (Vector3& corner : mesh_->vertices) corner -= middle;
  mesh_->Changed();
  Host()->SetPosition(Host()->ToWorld(middle));
  if (const auto shown = Host()->Get<MeshRenderer>()) {
    shown->mesh = mesh_;
    shown->sharedMaterials = renderer->sharedMaterials;
  }
  // It rolls as the box around it.
  if (const auto box = Host()->Get<BoxCollider>()) {
    box->center = mesh_->bounds.Center();
    box->size = mesh_->bounds.Size();
    box->Changed();
  }
  // Torn off, it flies a little way and tumbles.
  if (const auto body = Host()->Get<Rigidbody>()) {
    body->velocity = Host()->Forward() * 1.5f + Vector3{0, 2, 0};
    body->angularVelocity = {4, 1, 2};
  }
}

void DestructedBody::LateUpdate() {
  if (fallingFadeOutTime <= 0) return;
  if (!isFallingFadeOut_) {
    const Ref<Rigidbody> body = Host()->Get<Rigidbody>();
    // Squares are compared, so it waits until both speeds are below 0.1. Debris without a rigid
    // body begins to sink at once.
    if (body && std::max(SquaredLength(body->velocity), SquaredLength(body->angularVelocity)) >= 0.01f) return;
    isFallingFadeOut_ = true;
    fallingStartPosition_ = Host()->Position();
    fallingStartRotation_ = Host()->Rotation();
  }
  fallingTime_ += Time().delta;
  const float part = fallingTime_ / fallingFadeOutTime;
  // Place and rotation are written anew from the start values each frame, so whatever physics did
  // in between is overruled. With a time of 2 and a length of 1, it is 0.5 lower after one second.
  Host()->SetRotation(fallingStartRotation_);
  Host()->SetPosition(fallingStartPosition_ - Vector3{0, fallingLength * part, 0});
  if (part > 1) ReturnPooled(Host());
}
