/*
 * Turns the state of a character into values and keywords on its renderers' materials, and holds
 * some small components for visuals and skins. MaterialEffector keeps the state in its fields, and
 * its Show methods write that state to the renderer. Setters call the matching Show method at
 * once, while Update polls what nobody reports: the fading flash, the known state and death. Every
 * Show method does nothing while there is no renderer.
 */
#include "battle/appearance/MaterialEffector.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "engine/Time.h"

#include <algorithm>
#include <cmath>

// A flash starts at 1.8 and loses one unit in 0.125 seconds, so it lasts 0.225 seconds.
static constexpr float kFlash = 1.8f, kSecondsOfFlash = 0.125f;  // for each unit of it
static constexpr std::string_view kUnknown = "UNKNOWNSTATE";

ComponentParts SetShrinkofCharacter::Parts() {
  static constexpr Member fields[] = MEMBERS(SetShrinkofCharacter, minShirink, maxShirink, shirink);
  return {fields};
}

Ref<Renderer> MaterialEffector::GetRenderer() {
  // Kept once found; as long as there is none, each call looks again.
  if (!renderer_) renderer_ = Host()->Get<Renderer>();
  return renderer_;
}

void MaterialEffector::OnStarted() {
  // The lookups come first, because the Show calls below read shrink_, root_ and character_.
  shrink_ = Host()->GetAbove<SetShrinkofCharacter>();
  ResetCharacterRoot();
  ShowState();
  ShowEyes();
  ShowKnownState(true);
}

void MaterialEffector::ResetCharacterRoot() {
  root_ = Host()->GetAbove<CharacterRoot>();
  // root_ is replaced even by nothing, but character_ keeps its old value when no character is
  // found above.
  if (const Ref<Character> character = Host()->GetAbove<Character>()) character_ = character;
  ShowColors();
}

void MaterialEffector::ActivateDamageEffect() {
  flash_ = kFlash;
  ShowState();
}

void MaterialEffector::SetBloodEffect(bool isBlood) {
  isBlood_ = isBlood;
  ShowState();
}

void MaterialEffector::SetSkinColor(std::optional<Color> color) {
  skinColor_ = color;
  ShowColors();
}

// An own colour of skin or hair lies over that of the variant.
void MaterialEffector::ShowColors() {
  const Ref<Renderer> renderer = GetRenderer();
  if (!renderer) return;
  if (character_ && character_->Part) {
    const CharacterRootPart& part = *character_->Part;
    renderer->values.SetColor("_VariationColor", part.VariationColor);
    renderer->values.Set("_VariationColorRatio", part.VariationColorRatio);
    renderer->values.SetColor("_SkinColor", part.VariationColor);
  }
  // Has to follow the block above, which writes the same value from the variant.
  if (skinColor_) renderer->values.SetColor("_SkinColor", *skinColor_);
}

float MaterialEffector::Shrink() const {
  if (!shrink_) return 0;
  float by = shrink_->shirink;
  // With minShirink at -1 a negative value is halved, so -0.8 becomes -0.4. A positive one is
  // scaled by maxShirink instead: 0.5 with a maximum of 2 gives 1.
  if (by < 0) by *= shrink_->minShirink * -0.5f;
  return by > 0 ? by * shrink_->maxShirink : by;
}

// Everybody blinks at moments of his own; the dead keep their eyes closed.
void MaterialEffector::ShowEyes() {
  // The remainder is at most 30, so a living character stays at 30/32 or below and 1 is left to
  // the dead. An Id of 40 gives 9/32.
  const float moment = static_cast<float>(Host()->Id() % 31) / 32;
  if (const Ref<Renderer> renderer = GetRenderer()) renderer->values.Set("_Blink", isDead_ ? 1.f : moment);
}

// Whoever is struck leans backwards. Enemies flash white, the player's side red.
void MaterialEffector::ShowBlow(Renderer& renderer) const {
  // Needs character_; ShowState checks it before the call.
  const Vector3 feet = character_->Host()->Position(), ahead = character_->Host()->Forward();
  const bool isOurs = character_->characterTeam == CharacterTeam::BlueTeam;
  // One vector carries the feet in x, y and z and, in w, the angle of the direction opposite to
  // where the character faces. Facing along +x gives minus a quarter turn.
  renderer.values.Set("_Struck", glm::vec4(feet.x, feet.y, feet.z, std::atan2(-ahead.x, -ahead.z)));
  renderer.values.SetColor("_DamageColor", isOurs ? Color{1, 0.36f, 0.28f, 0.65f} : Color{1, 1, 0.94f, 1});
}

void MaterialEffector::ShowState() {
  const Ref<Renderer> renderer = GetRenderer();
  if (!renderer) return;
  renderer->values.Set("_DamageIntensity", flash_);
  // Written again on each frame of a flash, so the place and angle follow a character that moves
  // meanwhile.
  if (flash_ > 0 && character_) ShowBlow(*renderer);
  renderer->values.Set("_Shrink", Shrink());
  renderer->values.SetColor("_BloodColor", isBlood_ ? Color{1, 0, 0, 1} : Color{0, 0, 0, 1});
}

void MaterialEffector::ShowKnownState(bool isForced) {
  const Ref<Renderer> renderer = GetRenderer();
  if (!root_ || !renderer) return;
  // The new state is stored before the tests, so Update doesn't come back for the same change.
  const bool wasUnknown = std::exchange(knownState_, root_->KnownState()) == CharacterKnownState::Unknown;
  const bool isUnknown = knownState_ == CharacterKnownState::Unknown;
  // Only entering or leaving Unknown matters; a change between two other states leaves the
  // materials alone. isForced sets the keyword again for somebody who was already Unknown.
  if (isUnknown == wasUnknown && !(isForced && isUnknown)) return;
  for (std::size_t i = 0; i < renderer->sharedMaterials.size(); ++i) {
    // The keyword goes on the renderer's own material, so others that share the original don't
    // change with it.
    auto& keywords = renderer->OwnMaterial(i)->keywords;
    isUnknown ? void(keywords.emplace(kUnknown)) : void(keywords.erase(std::string(kUnknown)));
  }
}

void MaterialEffector::Update() {
  if (flash_ > 0) {
    // Clamped to 0, and the frame that reaches it still calls ShowState, which writes the final 0
    // to the renderer.
    flash_ = std::max(0.f, flash_ - Time().delta / kSecondsOfFlash);
    ShowState();
  }
  if (root_ && root_->KnownState() != knownState_) ShowKnownState(false);
  const bool isDead = character_ && character_->Battle && character_->Battle->IsDeathState;
  // Eyes are written only when death begins or ends, not on every frame.
  if (std::exchange(isDead_, isDead) != isDead) ShowEyes();
}

ComponentParts VisualController::Parts() {
  static constexpr Member fields[] = MEMBERS(VisualController, outgameVisual, ingameVisual);
  return {fields};
}

void VisualController::Update() {
  SetActive(outgameVisual, !Global::IsInGame());
  SetActive(ingameVisual, Global::IsInGame());
}

ComponentParts MaterialTester::Parts() {
  static constexpr Member fields[] = MEMBERS(MaterialTester, meshRenderer1, meshRenderer2);
  return {fields};
}

void MaterialTester::Update() {
  const std::pair now{meshRenderer1, meshRenderer2};
  // The pair is remembered even when one of the two is missing, so the work is done once for each
  // new pair.
  if (std::exchange(seen_, now) == now || !meshRenderer1 || !meshRenderer2) return;
  meshRenderer1->OwnMaterial();
  meshRenderer2->OwnMaterial();
}

// A bone that the character lacks leaves its corners at rest.
void ApplyCurrentSkin::OnStarted() {
  const Ref<SkinnedRenderer> skin = Host()->Get<SkinnedRenderer>();
  const Ref<Animator> animator = Host()->GetAbove<Animator>();
  if (!skin || !animator) return;
  for (Ref<SceneObject>& bone : skin->bones) {
    // Bones already below this animator are right as they are; empty entries stay empty.
    if (!bone || bone->GetAbove<Animator>() == animator) continue;
    // The entry is replaced in place, because the mesh's corners refer to bones by their position
    // in the list.
    bone = animator->Host()->FindUnder(bone->Name(), Visit::All);
  }
}
