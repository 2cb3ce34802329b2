/*
 * Registers the component types of characters' looks, of effects and of the customiser in one
 * unconditional pass. A type that builds on another registered component names it as a second
 * template argument, and that base stands earlier in the list. Nothing is returned or kept here.
 */
#include "battle/BattleTypes.h"
#include "battle/appearance/Billboard.h"
#include "battle/appearance/CharacterMotionBlur.h"
#include "battle/appearance/CharacterPartAnimator.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/EffectHelpers.h"
#include "battle/appearance/FxRoot.h"
#include "battle/appearance/GroundPlacement.h"
#include "battle/appearance/MaterialEffector.h"
#include "battle/appearance/Pulses.h"
#include "battle/appearance/TimeStopObject.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/appearance/TrailMuffler.h"
#include "battle/appearance/customiser/CharacterCustomizerAsset.h"
#include "battle/appearance/customiser/CustomCharacterInfo.h"
#include "battle/appearance/customiser/CustomDefines.h"
#include "battle/appearance/customiser/OrbitCamera.h"

// A new component of this folder needs its line here, below that of its base if it has one.
void RegisterAppearanceTypes() {
  RegisterComponent<FxRoot>();
  RegisterComponent<TrailEffect>();
  RegisterComponent<TrailPoint>();
  RegisterComponent<TrailMuffler>();
  RegisterComponent<MaterialEffector>();
  RegisterComponent<MaterialTester>();
  RegisterComponent<SetShrinkofCharacter>();
  RegisterComponent<ApplyCurrentSkin>();
  RegisterComponent<VisualController>();
  RegisterComponent<CharacterMotionBlur>();
  RegisterComponent<CharacterPartAnimator>();
  // SetWeaponAnchor asks a weapon's object for this one when the weapon goes to its sheath.
  RegisterComponent<WeaponSheathOffset>();
  RegisterComponent<TimeStopObject>();
  RegisterComponent<Billboard>();
  RegisterComponent<fxBone>();
  RegisterComponent<ParticleSystemController>();
  RegisterComponent<lightningEffect>();
  RegisterComponent<SetEffectHeight>();
  // Names SetEffectHeight as its base, which is why that one is registered just before.
  RegisterComponent<GroundProjectionEffect, SetEffectHeight>();
  RegisterComponent<SetShadowPosition>();
  RegisterComponent<GoLocalCenterWhenStart>();
  RegisterComponent<AlphaFadeInFadeOutEffect>();
  // Comes ahead of the three vibration effects, which name it as their base.
  RegisterComponent<SwitchedPulse>();
  RegisterComponent<AlphaVibrationEffect, SwitchedPulse>();
  RegisterComponent<ScaleVibrationEffect, SwitchedPulse>();
  RegisterComponent<PositionVibrationEffect, SwitchedPulse>();
  RegisterComponent<RotationEffect>();
  RegisterComponent<Rotator>();
  RegisterComponent<BoneController>();
  RegisterComponent<CharacterCustomizerAsset>();
  RegisterComponent<CustomCharacterInfo>();
  RegisterComponent<CustomResources>();
  RegisterComponent<OrbitCamera>();
}
