#pragma once
#include "battle/appearance/CharacterRenderPart.h"
#include "engine/Task.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class TrailEffect;
class TrailMuffler;

namespace TBL {
namespace CharacterTable {
struct Character;
}
namespace ItemTable {
struct Item;
}
}  // namespace TBL

enum class WeaponType : std::int32_t { Bare_Hand_Weapon = 0, Left_Hand_Weapon = 1, Right_Hand_Weapon = 2 };
enum class WeaponAnchorType : std::int32_t { None = 0, Battle_Anchor = 1, Battle_Sub_Anchor = 2, Sheath_Anchor = 3 };

// On a weapon's template: how it lies where it is worn.
class WeaponSheathOffset : public Component {
 public:
  Vector3 offsetPosition, offsetRotation;
  static ComponentParts Parts();
};

// A weapon that a character wears.
struct WeaponInfo {
  int weaponIndex = 0;  // the item's id
  std::string weaponName;
  WeaponType weaponType{};
  std::string weaponResourcePath;
  Ref<SceneObject> weaponObject;
  Ref<AttackCollider> WeaponAttackCollider;
  std::string battleAnchorName, battleSubAnchorName, sheathAnchorName;
  Ref<SceneObject> BattleAnchor, BattleSubAnchor, SheathAnchor;
  float VerticalAimingOffset = 0;

  void SetWeaponInfoStat(const TBL::CharacterTable::Character& character, const TBL::ItemTable::Item& item);
  void SetWeaponAnchor(WeaponAnchorType type) const;  // None lets it lie in the scene
};

// Where weapons hang, by the names that `WeaponInfo` uses.
struct WeaponAnchorInfo {
  std::string anchorName = "RightHand";
  Ref<SceneObject> anchorTransform;
  static const Type type;
};

// The weapons that are shown together.
struct WeaponSet {
  std::string weaponSetName;
  std::vector<std::string> weaponNames;
  static const Type type;
};

// A part of a body: a face, hair, armour. A template may bring some along; the others come from rows and records.
struct CharacterPartInfo {
  std::string partName = "PartName";
  std::string partResourcePath;
  Ref<SceneObject> partObject;
  std::string partAnchorName;  // it lies there, if it is no part of the skeleton
  static const Type type;
};
struct CharacterPartAnchorInfo {
  std::string anchorName = "PartAnchorName";
  Ref<SceneObject> anchorTransform;
  static const Type type;
};

// An object's tag, for tools.
struct TagData {
  std::string objName, tagName;
};

// What a character looks like: parts, weapons, colours.
class CharacterRootPart : public CharacterRenderPart {
 public:
  std::vector<CharacterPartInfo> characterPartInfos;
  std::vector<CharacterPartAnchorInfo> characterPartAnchorInfos;
  std::vector<std::shared_ptr<WeaponInfo>> WeaponInfos;
  Color VariationColor{1, 1, 1, 1};
  float VariationColorRatio = 1;
  std::vector<WeaponAnchorInfo> weaponAnchorInfos;
  std::string defaultWeaponSetName = "DefaultWeaponSet";
  std::vector<WeaponSet> WeaponSets;
  std::vector<Ref<TrailEffect>> brakingTrailEffects;  // while it slows down after a push
  bool IsInitializeParts = false;
  static const Type type;

  // Loads the part in place of that of the same name; a later call overtakes one that still loads.
  Task SetCharacterPart(std::string partName, std::string partResourcePath, int layerId);
  void SetHairColor(std::optional<Color> color);  // none: the model's own
  void ClearCharacterParts();
  void InitializeParts(int layerId);  // once: binds those of the template
  void InitializeMaterialEffectors() { AddMaterialEffector(Host(), true, ""); }

  bool IsBraking() const { return isBraking_; }
  void SetIsBraking(bool isBraking);
  void UpdateBrakingTrailEffects();
  void InitializeTrailMufflers();
  void SetTrailMufflersDeathMode(bool isDeathMode);
  void ResetTrailMufflers();  // after the character was moved to another place

  Ref<SceneObject> GetWeaponAnchor(std::string_view anchorName) const;  // the character's own place without one
  // The set that was chosen when the weapons were loaded, or none.
  const WeaponSet* CurrentWeaponSet() const { return FindWeaponSet(currentWeaponSet_); }
  // Shows its weapons, which are in use from now on, and hides the others. A set that isn't there changes nothing.
  void ChangeWeaponSet(const WeaponSet& weaponSet);
  void ChangeWeaponSet(std::string_view weaponSetName);
  void ChangeWeaponSet(int index);
  void SetWeaponVisible(bool isVisible);
  void InitializeWeapons(int layerId);
  void InitializeWeaponAnimators(bool isIngame) const;
  void ClearAllWeaponInfos();
  void OnInitializeWeaponInfo(const std::shared_ptr<WeaponInfo>& weapon, int layerId);
  // In its hands or where it is worn, as the motion wants it.
  void AnchorWeapons() const;

  // Leaves pictures of the body that glow and fade: "RED_GREEN_BLUE/SECONDS/NAME", where each of the three may be
  // missing, and only parts with such a name count.
  void SetMotionBlur(std::string_view parameter);
  // One every `blurInterval` seconds, each for `blurduration`.
  void SetMotionBlur(const Color& color, float duration, float blurInterval, float blurduration,
                     std::string objectNameCompare);

  void OnStarted() override;
  void InitializeForOutgame() override { ResetTrailMufflers(); }
  void InitializeForIngame() override;
  void FinalizeForIngame() override { SetTrailMufflersDeathMode(false); }
  void Destroy() override;

 private:
  CharacterPartInfo* FindPart(std::string_view partName);
  Ref<SceneObject> Body() const;  // below which its parts lie
  void Place(CharacterPartInfo& part, const Ref<SceneObject>& resource, int layerId);
  void InitializePartObject(const CharacterPartInfo& part, int layerId);
  void FinalizePartObject(const Ref<SceneObject>& object);
  void BindToSkeleton(const Ref<SceneObject>& part) const;
  void AddRenderers(const Ref<SceneObject>& object);
  Task OnInitializeWeapons(int layerId);
  WeaponAnchorType PresentAnchor() const;
  const WeaponSet* FindWeaponSet(std::string_view weaponSetName) const;

  void MotionBlurFX(std::string_view name, const Color& color, float duration, std::string_view objectNameCompare);
  Task MotionBlurTask(Color color, float duration, float blurInterval, float blurDuration,
                      std::string objectNameCompare);

  std::string currentWeaponSet_;
  bool isBraking_ = false, knowsMufflers_ = false;
  std::vector<Ref<TrailMuffler>> mufflers_;
  Task weapons_, motionBlur_;
};
