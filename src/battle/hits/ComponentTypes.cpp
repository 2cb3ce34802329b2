/*
 * Makes the component types of this folder known to the component system through one call to
 * RegisterHitsTypes. The further template arguments name the bases of a type: BodyCollider, for
 * one, derives from both Component and ContactHandler. A new component needs its own line here,
 * and one that handles contacts has to list ContactHandler as well.
 */
#include "battle/BattleTypes.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/Boomerang.h"
#include "battle/hits/DestructableBody.h"
#include "battle/hits/FirePoint.h"
#include "battle/hits/FractureObject.h"
#include "battle/hits/GuidedProjectile.h"
#include "battle/hits/Markers.h"

void RegisterHitsTypes() {
  RegisterComponent<AttackCollider, Component, ContactHandler>();
  RegisterComponent<AttackColliderChildPart, Component, ContactHandler>();
  RegisterComponent<AttackSweepPoint>();
  RegisterComponent<BodyCollider, Component, ContactHandler>();
  RegisterComponent<Boomerang>();
  RegisterComponent<DestructableBody>();
  RegisterComponent<DestructedBody>();
  RegisterComponent<FirePoint>();
  RegisterComponent<FractureObject, Component, ContactHandler>();
  RegisterComponent<GuidedProjectileLauncher>();
  RegisterComponent<GuidedProjectile, Component, ContactHandler>();

  RegisterComponent<DummyBase>();
  RegisterComponent<EffectAnchor, DummyBase>();
  RegisterComponent<PersistentEffect, DummyBase>();
  RegisterComponent<TransformAnchor, DummyBase>();
  RegisterComponent<WeaponAnchor, DummyBase>();
  RegisterComponent<BrakingTrailEffect, DummyBase>();
}
