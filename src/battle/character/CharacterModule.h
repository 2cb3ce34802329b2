#pragma once
#include "battle/Forward.h"
#include "engine/Object.h"

// One of the four parts of a character: movement, battle, animation, appearance. The character owns them and calls
// their hooks, always in this order. What a template may set is in the `type` of each module.
class CharacterModule {
 public:
  CharacterModule() = default;
  CharacterModule(const CharacterModule&) = delete;
  virtual ~CharacterModule() = default;

  // The character, or null once it is destroyed.
  Character* Owner() const { return owner_; }
  Ref<SceneObject> Host() const;
  // A module's tasks end with its character.
  Ref<Component> TaskOwner() const;

  CharacterMovement* Movement() const;
  CharacterBattle* Battle() const;
  CharacterAnimation* Animation() const;
  CharacterRootPart* Part() const;

  virtual void SetOwner(Character* owner) { owner_ = owner; }

  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  virtual void OnStarted() {}
  virtual void Update(float /*delta*/) {}
  virtual void LateUpdate(float /*delta*/) {}
  virtual void FixedUpdate() {}
  virtual void OnDisabled() {}
  virtual void Destroy() { owner_ = nullptr; }

  // When a template is made ready, saved and put together again (`Character::InitializeCharacterBase` and the like).
  virtual void InitializeCharacterBase(int /*layerId*/) {}
  virtual void ApplyTableData(int /*layerId*/) {}
  virtual void PreProcessForSave() {}
  virtual void PostProcessForSave(int /*layerId*/) {}
  virtual void FinalizeCharacterBase() {}
  virtual void UpdateForEditor(float /*deltaTime*/) {}
  virtual void ShowHelper(bool /*show*/) {}

  // Between the screens, where a character is only shown, and a battle.
  virtual void InitializeForOutgame() {}
  virtual void FinalizeForOutgame() {}
  virtual void InitializeForIngame() {}
  virtual void FinalizeForGameOver() {}
  virtual void FinalizeForIngame() {}

 private:
  Character* owner_ = nullptr;
};
