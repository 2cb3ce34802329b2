#pragma once
#include "battle/Forward.h"
#include "battle/animation/CharacterRoot.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"

#include <optional>

// How thick a character is; its effectors read it.
class SetShrinkofCharacter : public Component {
 public:
  float minShirink = -1, maxShirink = 1, shirink = 0;
  static ComponentParts Parts();
};

// On each renderer of a character: what the character's state does to its look. A hit flashes, blood reddens it, a
// variant of a monster has another colour, and somebody unknown is a dark shape.
class MaterialEffector : public Component {
 public:
  Ref<Renderer> GetRenderer();

  void ActivateDamageEffect();  // a second hit begins anew; flashes don't add up
  void SetBloodEffect(bool isBlood);
  void SetSkinColor(std::optional<Color> color);  // none: as the character's variant has it
  void ResetCharacterRoot();                      // looks up whose it is

  void OnEnabled() override { ShowColors(); }
  void OnStarted() override;
  void Update() override;

 private:
  void ShowColors();
  void ShowState();
  void ShowBlow(Renderer& renderer) const;
  void ShowKnownState(bool isForced);
  float Shrink() const;
  void ShowEyes();

  Ref<Renderer> renderer_;
  Ref<CharacterRoot> root_;
  Ref<Character> character_;
  Ref<SetShrinkofCharacter> shrink_;
  CharacterKnownState knownState_ = CharacterKnownState::Known;
  float flash_ = 0;
  bool isBlood_ = false, isDead_ = false;
  std::optional<Color> skinColor_;
};

// The outgame visual on screens, the other one in battles.
class VisualController : public Component {
 public:
  Ref<SceneObject> outgameVisual, ingameVisual;
  static ComponentParts Parts();
  void Update() override;
};

// For tools: gives the two renderers materials of their own, to be compared and changed alone.
class MaterialTester : public Component {
 public:
  Ref<Renderer> meshRenderer1, meshRenderer2;
  static ComponentParts Parts();
  void Update() override;

 private:
  std::pair<Ref<Renderer>, Ref<Renderer>> seen_;
};

// Binds a mesh that was hung on a character to the bones of that character, by their names.
class ApplyCurrentSkin : public Component {
 public:
  void OnStarted() override;
};
