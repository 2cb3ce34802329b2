#include "battle/appearance/CharacterRootPart.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "core/util/Utility.h"
#include "engine/graphics/Renderer.h"
#include "tables/ItemTable.h"

#include <algorithm>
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
  const bool isRight = weaponType == WeaponType::Right_Hand_Weapon, isLeft = weaponType == WeaponType::Left_Hand_Weapon;
  weaponName = battleAnchorName = isRight ? "RightHandWeapon" : isLeft ? "LeftHandWeapon" : "";
  battleSubAnchorName = isRight ? "LeftHandWeapon" : isLeft ? "RightHandWeapon" : "";
  sheathAnchorName = isRight ? "RightWeaponSheath" : isLeft ? "LeftWeaponSheath" : "";
  weaponResourcePath = !item.WeaponName.empty() && item.WeaponIndex >= 1
                           ? fmt::format("Weapons/{0}/{0}_{1:03}", item.WeaponName, item.WeaponIndex)
                           : item.Resource_Path;
}

static std::string SmallLetters(std::string_view text) {
  std::string small(text);
  std::ranges::transform(small, small.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return small;
}

CharacterPartInfo* CharacterRootPart::FindPart(std::string_view partName) {
  const std::string wanted = SmallLetters(partName);
  for (CharacterPartInfo& part : characterPartInfos) {
    if (SmallLetters(part.partName) == wanted) return &part;
  }
  return nullptr;
}

Ref<SceneObject> CharacterRootPart::Body() const {
  const Ref<Animator>& animator = Owner()->Animation->BaseAnimator;
  return animator ? animator->Host() : Host();
}

Task CharacterRootPart::SetCharacterPart(std::string partName, std::string partResourcePath, int layerId) {
  CharacterPartInfo* part = FindPart(partName);
  if (part && part->partObject && part->partResourcePath == partResourcePath) co_return;
  if (!part) {
    part = &characterPartInfos.emplace_back();
    part->partName = partName;
  }
  part->partResourcePath = partResourcePath;
  const auto loaded = std::make_shared<Ref<SceneObject>>();
  co_await Global::ResourceManager()->LoadAssetAsync<SceneObject>(
      partResourcePath, {TaskOwner(), [loaded](const Ref<SceneObject>& resource) { *loaded = resource; }}, false);
  part = FindPart(partName);
  if (part && part->partResourcePath == partResourcePath) Place(*part, *loaded, layerId);
}

// A part that can't be loaded leaves the one that is there.
void CharacterRootPart::Place(CharacterPartInfo& part, const Ref<SceneObject>& resource, int layerId) {
  if (!resource) return;
  ::Destroy(part.partObject);
  const Ref<SceneObject> body = Body();
  part.partObject = Instantiate(resource, body);
  part.partObject->SetLocalPosition({});
  part.partObject->SetLocalRotation({});
  part.partObject->SetLocalScale({1, 1, 1});
  if (layerId != 0) Utility::SetLayerRecursive(part.partObject, layerId);
  BindToSkeleton(part.partObject);
  if (const Ref<Animator> animator = body->Get<Animator>()) animator->FindBones();
}

// The part's meshes follow the character's bones from now on. Those that the character lacks, such as the bones of hair
// or a coat, move over with all below them; the rest of the part's own skeleton goes.
void CharacterRootPart::BindToSkeleton(const Ref<SceneObject>& part) const {
  const Ref<SceneObject> body = Body();
  const auto findInBody = [&](std::string_view name) -> Ref<SceneObject> {
    for (const Ref<SceneObject>& child : body->Children()) {
      if (child->IsBelow(*part)) continue;
      if (const Ref<SceneObject> found = child->FindBelow(name, Visit::All)) return found;
    }
    return nullptr;
  };
  std::vector<Ref<SceneObject>> ownSkeleton;
  for (const Ref<SkinnedRenderer>& renderer : part->GetAllBelow<SkinnedRenderer>(Visit::All)) {
    for (Ref<SceneObject>& bone : renderer->bones) {
      if (!bone || !bone->IsBelow(*part)) continue;  // moved over already
      if (const Ref<SceneObject> known = findInBody(bone->Name())) {
        if (bone->Parent() == part) ownSkeleton.push_back(bone);
        bone = known;
        continue;
      }
      const Ref<SceneObject> above = findInBody(bone->Parent()->Name());
      if (above) bone->SetParent(above, Placement::KeepLocal);
    }
  }
  for (const Ref<SceneObject>& root : ownSkeleton) ::Destroy(root);
}

void CharacterRootPart::ClearCharacterParts() {
  for (CharacterPartInfo& part : characterPartInfos) ::Destroy(std::exchange(part.partObject, nullptr));
}

// The colour lies over that of the model.
void CharacterRootPart::SetHairColor(const Color& color) {
  constexpr std::size_t kUsualPlace = 2;
  CharacterPartInfo* hair = FindPart("Hair");
  if (!hair && characterPartInfos.size() > kUsualPlace) hair = &characterPartInfos[kUsualPlace];
  if (!hair) return;
  hair->color = color;
  if (!hair->partObject) return;
  for (const Ref<Renderer>& renderer : hair->partObject->GetAllBelow<Renderer>(Visit::All)) {
    renderer->values.SetColor("color", color);
  }
}

void CharacterRootPart::SetEnabled(bool value) {
  for (const Ref<Renderer>& renderer : Host()->GetAllBelow<Renderer>(Visit::All)) ::SetEnabled(renderer, value);
}

// ---- Weapons

void WeaponInfo::HangOn(const Ref<SceneObject>& anchor) const {
  if (!weaponObject) return;
  const Vector3 scale = weaponObject->LocalScale();
  weaponObject->SetParent(anchor);
  weaponObject->SetLocalPosition({});
  weaponObject->SetLocalRotation({});
  weaponObject->SetLocalScale(scale);
}

void CharacterRootPart::InitializeWeapons(int layerId) {
  weapons_.Stop();
  weapons_ = Global::StartCoroutine(OnInitializeWeapons(layerId), Owner());
}

Task CharacterRootPart::OnInitializeWeapons(int layerId) {
  for (std::size_t i = 0; i < WeaponInfos.size(); ++i) {
    const std::shared_ptr<WeaponInfo> weapon = WeaponInfos[i];
    if (!weapon->weaponResourcePath.empty()) {
      const auto loaded = std::make_shared<Ref<SceneObject>>();
      co_await Global::ResourceManager()->LoadAssetAsync<SceneObject>(
          weapon->weaponResourcePath, {TaskOwner(), [loaded](const Ref<SceneObject>& resource) { *loaded = resource; }},
          false);
      if (*loaded) {
        ::Destroy(weapon->weaponObject);
        weapon->weaponObject = Instantiate(*loaded);
      }
    }
    OnInitializeWeaponInfo(weapon, layerId);
  }
  ChangeWeaponSet("DefaultWeaponSet");
}

// A weapon without its object gets one at once, where its template is there already.
void CharacterRootPart::OnInitializeWeaponInfo(const std::shared_ptr<WeaponInfo>& weapon, int layerId) {
  if (!weapon->weaponObject && !weapon->weaponResourcePath.empty()) {
    const auto resource = Global::ResourceManager()->LoadAsset<SceneObject>(weapon->weaponResourcePath, false);
    if (resource) weapon->weaponObject = Instantiate(resource);
  }
  if (!weapon->weaponObject) return;
  weapon->WeaponAttackCollider = weapon->weaponObject->GetBelow<AttackCollider>(Visit::All);
  Owner()->Battle->UsingWeaponInfos[static_cast<std::size_t>(weapon->weaponType)] = weapon;
  if (layerId != 0) Utility::SetLayerRecursive(weapon->weaponObject, layerId);
  weapon->BattleAnchor = GetWeaponAnchor(weapon->battleAnchorName);
  weapon->BattleSubAnchor = GetWeaponAnchor(weapon->battleSubAnchorName);
  weapon->SheathAnchor = GetWeaponAnchor(weapon->sheathAnchorName);
  weapon->HangOn(weapon->BattleAnchor);
  if (!weapon->WeaponAttackCollider) return;
  weapon->WeaponAttackCollider->SetOwnerCharacter(Owner());
  weapon->WeaponAttackCollider->Initialize();
}

void CharacterRootPart::ChangeWeaponSet(std::string_view weaponSetName) {
  const auto set = std::ranges::find(WeaponSets, weaponSetName, &WeaponSet::weaponSetName);
  if (set == WeaponSets.end()) return;
  for (const auto& weapon : WeaponInfos) {
    SetActive(weapon->weaponObject, std::ranges::count(set->weaponNames, weapon->weaponName) > 0);
  }
}

void CharacterRootPart::SetWeaponVisible(bool isVisible) {
  for (const auto& weapon : WeaponInfos) SetActive(weapon->weaponObject, isVisible);
}

void CharacterRootPart::ClearAllWeaponInfos() {
  for (const auto& weapon : WeaponInfos) ::Destroy(weapon->weaponObject);
  Owner()->Battle->UsingWeaponInfos = {};
  WeaponInfos.clear();
}

void CharacterRootPart::InitializeParts(int) {}
void CharacterRootPart::InitializeMaterialEffectors() {}
void CharacterRootPart::InitializeTrailMufflers() {}
void CharacterRootPart::ResetTrailMufflers() {}
