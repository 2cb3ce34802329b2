#include "battle/appearance/CharacterRootPart.h"

#include "battle/character/Character.h"
#include "tables/ItemTable.h"

#include <fmt/format.h>

static constexpr Member anchorMembers[] = {MEMBER(WeaponAnchorInfo, anchorName),
                                           MEMBER(WeaponAnchorInfo, anchorTransform)};
constinit const Type WeaponAnchorInfo::type = StructType<WeaponAnchorInfo>(anchorMembers);

static constexpr Member setMembers[] = {MEMBER(WeaponSet, weaponSetName), MEMBER(WeaponSet, weaponNames)};
constinit const Type WeaponSet::type = StructType<WeaponSet>(setMembers);

static constexpr Member members[] = {MEMBER(CharacterRootPart, weaponAnchorInfos),
                                     MEMBER(CharacterRootPart, WeaponSets)};
constinit const Type CharacterRootPart::type = StructType<CharacterRootPart>(members);

Ref<SceneObject> CharacterRootPart::GetWeaponAnchor(std::string_view anchorName) const {
  for (const WeaponAnchorInfo& info : weaponAnchorInfos) {
    if (info.anchorName == anchorName && info.anchorTransform) return info.anchorTransform;
  }
  return Host();
}

void WeaponInfo::SetWeaponInfoStat(const TBL::CharacterTable::Character& /*character*/,
                                   const TBL::ItemTable::Item& item) {
  weaponIndex = item.Item_ID;
  weaponType = static_cast<WeaponType>(item.WeaponType);
  weaponName = item.WeaponName;
  weaponResourcePath = !item.WeaponName.empty() && item.WeaponIndex >= 1
                           ? fmt::format("Weapons/{0}/{0}_{1:03}", item.WeaponName, item.WeaponIndex)
                           : item.Resource_Path;
}

// Only remembers which parts there are, as late as a load would: nothing is loaded yet.
Task CharacterRootPart::SetCharacterPart(std::string partName, std::string partResourcePath, int /*layerId*/) {
  co_await NextFrame();
  for (CharacterPartInfo& part : characterPartInfos) {
    if (part.partName == partName) {
      part.partResourcePath = partResourcePath;
      co_return;
    }
  }
  CharacterPartInfo part;
  part.partName = partName;
  part.partResourcePath = partResourcePath;
  characterPartInfos.push_back(part);
}

void CharacterRootPart::ClearAllWeaponInfos() {
  for (const auto& weapon : WeaponInfos) ::Destroy(weapon->weaponObject);
  WeaponInfos.clear();
}

void CharacterRootPart::SetHairColor(const Color&) {}
void CharacterRootPart::ClearCharacterParts() {}
void CharacterRootPart::InitializeParts(int) {}
void CharacterRootPart::InitializeMaterialEffectors() {}
void CharacterRootPart::InitializeWeapons(int) {}
void CharacterRootPart::OnInitializeWeaponInfo(const std::shared_ptr<WeaponInfo>&, int) {}
void CharacterRootPart::InitializeTrailMufflers() {}
void CharacterRootPart::ResetTrailMufflers() {}
void CharacterRootPart::SetEnabled(bool) {}
