#pragma once
#include "battle/character/CharacterModule.h"
#include "engine/Math.h"
#include "engine/Task.h"

#include <memory>
#include <string>
#include <vector>

namespace TBL {
namespace CharacterTable {
struct Character;
}
namespace ItemTable {
struct Item;
}
}  // namespace TBL

enum class WeaponType : std::int32_t { Bare_Hand_Weapon = 0, Left_Hand_Weapon = 1, Right_Hand_Weapon = 2 };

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
  void HangOn(const Ref<SceneObject>& anchor) const;  // none lets it lie in the scene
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

// A part of a body: a face, hair, armour.
struct CharacterPartInfo {
  std::string partName = "PartName";
  std::string partResourcePath;
  Ref<SceneObject> partObject;
  std::string partAnchorName;
  Color color{1, 1, 1, 1};
};

// What a character looks like: parts, weapons, colours.
class CharacterRootPart : public CharacterModule {
 public:
  std::vector<CharacterPartInfo> characterPartInfos;
  std::vector<std::shared_ptr<WeaponInfo>> WeaponInfos;
  bool IsBraking = false;  // it slows down after a push: shows its trail
  Color VariationColor{1, 1, 1, 1};
  float VariationColorRatio = 0;
  std::vector<WeaponAnchorInfo> weaponAnchorInfos;
  std::vector<WeaponSet> WeaponSets;
  static const Type type;

  Ref<SceneObject> GetWeaponAnchor(std::string_view anchorName) const;  // the character's own place without one

  // Loads the part in place of that of the same name; a later call overtakes one that still loads.
  Task SetCharacterPart(std::string partName, std::string partResourcePath, int layerId);
  void SetHairColor(const Color& color);
  void ClearCharacterParts();
  void InitializeParts(int layerId);
  void ChangeWeaponSet(std::string_view weaponSetName);  // shows its weapons and hides the others
  void SetWeaponVisible(bool isVisible);
  void InitializeMaterialEffectors();
  void InitializeWeapons(int layerId);
  void ClearAllWeaponInfos();
  void OnInitializeWeaponInfo(const std::shared_ptr<WeaponInfo>& weapon, int layerId);
  void InitializeTrailMufflers();
  void ResetTrailMufflers();
  void SetEnabled(bool value);  // of its renderers

 private:
  CharacterPartInfo* FindPart(std::string_view partName);
  Ref<SceneObject> Body() const;  // below which its parts lie
  void Place(CharacterPartInfo& part, const Ref<SceneObject>& resource, int layerId);
  void BindToSkeleton(const Ref<SceneObject>& part) const;
  Task OnInitializeWeapons(int layerId);

  Task weapons_;
};
