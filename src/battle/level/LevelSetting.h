#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/Sound.h"

#include <vector>

enum class LevelType : std::int32_t { Soil = 0, Swamp = 1, Snow = 2, Grass = 3 };
enum class GroundBoundErrorType : std::int32_t {
  None = 0,
  BelowMinHeight = 1,
  UpperMaxHeight = 2,
  OuterBoundRadius = 3
};

template <>
struct TypeFor<LevelType> {
  static const Type type;
};

// On the ground of a battle's scene: how high and how wide it is, and its named places. The game manager hands out the
// present one: `Global::GameManager()->GetData<LevelSetting>()`.
class LevelSetting : public Component {
 public:
  ::LevelType levelType = ::LevelType::Soil;
  float groundBoundRadius = 50;
  float groundEffectHeight = 0.1f;  // of shadows and marks on the ground
  float groundColliderHeight = 0;
  std::vector<Ref<SceneObject>> levelAnchors, trapAnchors, navigationTargets;
  std::string minimapSprite;
  float minimapScale = 0.015f;
  Ref<AudioMixer> levelAudioMixer;
  std::vector<Ref<AudioClip>> stepSounds;  // none: as on stone
  float CharacterfresnelIntensity = 1;
  Ref<SceneObject> BlankObj;

  float CharacterSpawnHeight() const { return groundColliderHeight + 0.5f; }
  float GroundMaxHeight() const { return groundColliderHeight + 50; }
  float GroundMinHeight() const { return groundColliderHeight - 0.1f; }
  bool IsInitializedGroundCollider() const { return isInitializedGroundCollider_; }

  // Both put a place that lies outside back inside.
  GroundBoundErrorType CheckGroundBound(Vector3& checkPosition, Vector3& velocity) const;
  bool CheckCharacterBound(Vector3& checkPosition, float margin) const;
  void SetActiveBlankObj(bool state) { SetActive(BlankObj, state); }

  static ComponentParts Parts();
  void OnCreated() override;
  void OnStarted() override;
  void OnDestroyed() override;

 private:
  void InitializeGroundCollider();

  bool isInitializedGroundCollider_ = false;
};
