/*
 * Dresses a character and arms it. Body parts and weapons arrive as loaded templates, are
 * instantiated, and pass through InitializePartObject or OnInitializeWeaponInfo, which hang them
 * in place, enter their renderers in the owner's list and hand their colliders on. Parts also have
 * their meshes tied to the character's own bones. Because both steps may add material effectors,
 * the effectors are collected again afterwards. Which weapons are in use is kept in the Battle
 * module's UsingWeaponInfos, one slot for each weapon type, and weapon sets decide who gets a
 * slot. Loading runs in coroutines, so pointers into the lists are looked up again after a wait.
 */
#include "battle/appearance/CharacterRootPart.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/Constraints.h"
#include "battle/appearance/CharacterPartAnimator.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/appearance/TrailMuffler.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "core/util/Utility.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"
#include "tables/ItemTable.h"

#include <algorithm>
#include <fmt/format.h>

static constexpr Member anchorMembers[] = MEMBERS(WeaponAnchorInfo, anchorName, anchorTransform);
constinit const Type WeaponAnchorInfo::type = StructType<WeaponAnchorInfo>(anchorMembers);

static constexpr Member setMembers[] = MEMBERS(WeaponSet, weaponSetName, weaponNames);
constinit const Type WeaponSet::type = StructType<WeaponSet>(setMembers);

static constexpr Member partMembers[] =
    MEMBERS(CharacterPartInfo, partName, partResourcePath, partObject, partAnchorName);
constinit const Type CharacterPartInfo::type = StructType<CharacterPartInfo>(partMembers);

static constexpr Member partAnchorMembers[] = MEMBERS(CharacterPartAnchorInfo, anchorName, anchorTransform);
constinit const Type CharacterPartAnchorInfo::type = StructType<CharacterPartAnchorInfo>(partAnchorMembers);

// WeaponInfos, the variation colour and IsInitializeParts are public too but stand outside this
// list, so the type doesn't describe them.
static constexpr Member members[] = MEMBERS(CharacterRootPart, characterPartInfos, characterPartAnchorInfos,
                                            weaponAnchorInfos, defaultWeaponSetName, WeaponSets, brakingTrailEffects);
constinit const Type CharacterRootPart::type = StructType<CharacterRootPart>(members);

ComponentParts CharacterPartAnimator::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterPartAnimator, bareHandAttackColliderInfos);
  return {fields};
}

ComponentParts WeaponSheathOffset::Parts() {
  static constexpr Member fields[] = MEMBERS(WeaponSheathOffset, offsetPosition, offsetRotation);
  return {fields};
}

// ---- Its life

void CharacterRootPart::OnStarted() {
  // Layer 0 means that the objects keep the layers they have.
  InitializeParts(0);
  InitializeMaterialEffectors();
}

void CharacterRootPart::InitializeForIngame() {
  for (const auto& weapon : WeaponInfos) {
    if (weapon->WeaponAttackCollider) weapon->WeaponAttackCollider->Initialize();
  }
  AnchorWeapons();
  SetTrailMufflersDeathMode(false);
  InitializeMaterialEffectors();
  ResetTrailMufflers();
}

// The weapon coroutine stops before the base class is torn down, since it goes through Owner()
// whenever it resumes.
void CharacterRootPart::Destroy() {
  ClearMaterialEffectors();
  weapons_.Stop();
  CharacterRenderPart::Destroy();
}

// ---- Parts

static std::string SmallLetters(std::string_view text) {
  // The letters go through unsigned char because tolower is undefined for negative values, which a
  // plain char may hold.
  std::string small(text);
  std::ranges::transform(small, small.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return small;
}

// Upper and lower case count as the same, and the first match wins. The pointer leads into
// characterPartInfos, so it is good only until that list grows.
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

void CharacterRootPart::InitializeParts(int layerId) {
  // Without an animator the flag stays false, so a later call can still do the work. Once done it
  // must not run again, for InitializePartObject would enter the same animators and colliders
  // twice.
  if (IsInitializeParts || !Owner()->Animation->BaseAnimator) return;
  for (const CharacterPartInfo& part : characterPartInfos) InitializePartObject(part, layerId);
  IsInitializeParts = true;
}

// The wanted path is written into the entry before the wait and serves as the mark of the latest
// call. If A still loads when B is asked for, the entry says B, so A's call finds another path on
// waking and leaves. The strings come by value because the coroutine outlives the caller's
// arguments.
Task CharacterRootPart::SetCharacterPart(std::string partName, std::string partResourcePath, int layerId) {
  CharacterPartInfo* part = FindPart(partName);
  if (part && part->partObject && part->partResourcePath == partResourcePath) co_return;
  if (!part) {
    part = &characterPartInfos.emplace_back();
    part->partName = partName;
  }
  part->partResourcePath = partResourcePath;
  const Ref<SceneObject> loaded = co_await Load<SceneObject>(partResourcePath, TaskOwner());
  // The wait may have seen the character go or the list grow, so the old pointer is not used
  // again.
  part = Owner() ? FindPart(partName) : nullptr;
  if (!part || part->partResourcePath != partResourcePath) co_return;
  if (!loaded) part->partResourcePath.clear();  // so that the next call tries again
  Place(*part, loaded, layerId);
}

// A part that can't be loaded leaves the one that is there.
void CharacterRootPart::Place(CharacterPartInfo& part, const Ref<SceneObject>& resource, int layerId) {
  if (!resource) return;
  // This has to come before the object goes, as it reads from the object which colliders to take
  // back.
  FinalizePartObject(part.partObject);
  ::Destroy(part.partObject);
  part.partObject = Instantiate(resource, Body());
  InitializePartObject(part, layerId);
  InitializeMaterialEffectors();
}

// Hangs a part in its place, ties it to the skeleton and enters what it brings in the owner's
// modules. It doesn't check for colliders or animators that are entered already, so it may run
// just once for each object.
void CharacterRootPart::InitializePartObject(const CharacterPartInfo& part, int layerId) {
  const Ref<SceneObject>& object = part.partObject;
  if (!object) return;
  if (layerId != 0) Utility::SetLayerRecursive(object, layerId);
  const auto anchor =
      std::ranges::find(characterPartAnchorInfos, part.partAnchorName, &CharacterPartAnchorInfo::anchorName);
  // A part without an anchor name, or with one that isn't listed, simply stays at the origin of
  // its parent.
  if (!part.partAnchorName.empty() && anchor != characterPartAnchorInfos.end()) {
    object->Add<TransformConstraint>()->Target = anchor->anchorTransform;
  }
  Utility::InitLocalTransform(object);
  BindToSkeleton(object);
  // Comes after BindToSkeleton, which may just have moved new bones below the body.
  if (const Ref<Animator> animator = Body()->Get<Animator>()) animator->FindBones();
  for (const Ref<CharacterPartAnimator>& striking : object->GetAllBelow<CharacterPartAnimator>()) {
    const Ref<Animator> animator = striking->Host()->Get<Animator>();
    if (animator && animator->Controller()) Owner()->Animation->characterPartAnimators.push_back(animator);
    auto& colliders = Owner()->Battle->bareHandAttackColliderInfos;
    for (const BareHandAttackColliderInfo& info : striking->bareHandAttackColliderInfos) {
      // New ones go to the front, ahead of those already there: if the list holds a and the part
      // brings b and c, it ends as c, b, a.
      if (info.attackCollider) colliders.insert(colliders.begin(), info);
    }
  }
  AddRenderers(object);
}

// The counterpart of the collider step in InitializePartObject. Entries are matched by the
// collider itself, and one entry is erased for each that the part brought, so those of other parts
// stay.
void CharacterRootPart::FinalizePartObject(const Ref<SceneObject>& object) {
  if (!object) return;
  for (const Ref<CharacterPartAnimator>& striking : object->GetAllBelow<CharacterPartAnimator>()) {
    auto& colliders = Owner()->Battle->bareHandAttackColliderInfos;
    for (const BareHandAttackColliderInfo& info : striking->bareHandAttackColliderInfos) {
      const auto found = std::ranges::find(colliders, info.attackCollider, &BareHandAttackColliderInfo::attackCollider);
      if (info.attackCollider && found != colliders.end()) colliders.erase(found);
    }
  }
}

// Those that the characters' shader draws show the character's state.
void CharacterRootPart::AddRenderers(const Ref<SceneObject>& object) {
  auto& renderers = Owner()->Renderers;
  // Replaced parts and weapons leave entries here whose renderer is gone.
  std::erase_if(renderers, [](const Ref<Component>& renderer) { return !renderer; });
  for (const Ref<Renderer>& renderer : object->GetAllBelow<Renderer>(Visit::All)) {
    const auto& materials = renderer->sharedMaterials;
    // The first material alone decides; a renderer that uses the shader only in a later one gets
    // no effector.
    if (!materials.empty() && materials.front() && materials.front()->shader == "toon")
      renderer->Host()->GetOrAdd<MaterialEffector>();
    // The same weapon object can come through here more than once, so a renderer that is listed
    // already isn't added again.
    if (std::ranges::find(renderers, Ref<Component>(renderer)) == renderers.end()) renderers.push_back(renderer);
  }
}

// The part's meshes follow the character's bones from now on. Those that the character lacks, such as the bones of hair
// or a coat, move over with all below them; the rest of the part's own skeleton goes.
void CharacterRootPart::BindToSkeleton(const Ref<SceneObject>& part) const {
  // Say a coat has the chain Spine, CoatA, CoatB and the body knows only Spine. The meshes then
  // use the body's Spine, and CoatA moves below it and takes CoatB along. When CoatB's turn comes
  // it no longer lies below the part and is skipped, while the mesh's reference to it still holds.
  const Ref<SceneObject> body = Body();
  const auto findInBody = [&](std::string_view name) -> Ref<SceneObject> {
    for (const Ref<SceneObject>& child : body->Children()) {
      // The part hangs below the body itself, so without this a bone would find itself and count
      // as known.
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
        // Only remembered for now: bones below it may still be waiting to move over, and other
        // meshes may still refer to it.
        if (bone->Parent() == part) ownSkeleton.push_back(bone);
        bone = known;
        continue;
      }
      // With it goes what lies between it and the first bone that the character knows.
      for (Ref<SceneObject> own = bone; own != part; own = own->Parent()) {
        const Ref<SceneObject> above = findInBody(own->Parent()->Name());
        // Climbs until the parent's name is known to the body. If CoatB comes first, its parent
        // CoatA is unknown, so the next round moves CoatA with CoatB below it. If no parent is
        // known, the bone stays in the part.
        if (!above) continue;
        // Keeping the local placement lets the bone lie to the body's bone as it lay to its own
        // parent.
        own->SetParent(above, Placement::KeepLocal);
        break;
      }
    }
  }
  for (const Ref<SceneObject>& root : ownSkeleton) ::Destroy(root);
}

// The entries keep their names and paths and lose only their objects. SetCharacterPart with the
// same path therefore loads again, since it leaves early only if an object is there.
void CharacterRootPart::ClearCharacterParts() {
  for (CharacterPartInfo& part : characterPartInfos) {
    FinalizePartObject(part.partObject);
    ::Destroy(std::exchange(part.partObject, nullptr));
  }
}

// What a model is painted with where it can be dyed: one of its lighter corners, which no shade has changed.
static Color OwnColor(const Mesh& mesh) {
  std::vector<Color> dyed;
  for (std::size_t i = 0; i < mesh.colors.size(); ++i) {
    // Corners whose u is 0.5 or more are left out; one without a texture coordinate counts as
    // dyed.
    if (i >= mesh.uvs.size() || mesh.uvs[i].x < 0.5f) dyed.push_back(mesh.colors[i]);
  }
  if (dyed.empty()) return {1, 1, 1, 1};
  const auto lightness = [](const Color& color) { return 0.3f * color.r + 0.6f * color.g + 0.1f * color.b; };
  // The corner at nine tenths of the order by lightness: of 200 it is index 180, and of a single
  // one index 0, so it never runs past the end.
  const auto light = dyed.begin() + std::ssize(dyed) * 9 / 10;
  std::ranges::nth_element(dyed, light, {}, lightness);
  // The lower bound keeps SetHairColor, which divides by these values, from dividing by zero.
  return {std::max(light->r, 0.02f), std::max(light->g, 0.02f), std::max(light->b, 0.02f), 1};
}

// Of the part of that name, or else of the one at its usual place. Light and shade of the model's own colour stay.
void CharacterRootPart::SetHairColor(std::optional<Color> color) {
  constexpr std::size_t kUsualPlace = 2;
  CharacterPartInfo* hair = FindPart("Hair");
  if (!hair && characterPartInfos.size() > kUsualPlace) hair = &characterPartInfos[kUsualPlace];
  if (!hair || !hair->partObject) return;
  for (const auto& effector : hair->partObject->GetAllBelow<MaterialEffector>(Visit::All)) {
    if (!color) {
      effector->SetSkinColor(std::nullopt);
      continue;
    }
    const Ref<Renderer> renderer = effector->Host()->Get<Renderer>();
    const Ref<Mesh> mesh = renderer ? renderer->ShownMesh() : nullptr;
    const Color own = mesh ? OwnColor(*mesh) : Color{1, 1, 1, 1};
    // The quotient is the factor that leads from the model's colour to the wanted one: 0.25 wanted
    // over 0.5 painted gives 0.5. Without a mesh the model counts as white and the wanted colour
    // passes unchanged.
    effector->SetSkinColor(Color{color->r / own.r, color->g / own.g, color->b / own.b, color->a});
  }
}

// ---- Trails and scarves

void CharacterRootPart::SetIsBraking(bool isBraking) {
  if (std::exchange(isBraking_, isBraking) != isBraking) UpdateBrakingTrailEffects();
}

void CharacterRootPart::UpdateBrakingTrailEffects() {
  for (const Ref<TrailEffect>& trail : brakingTrailEffects) {
    // The flag alone isn't enough, the motion must count as braking too. SetIsBraking skips this
    // method when its value stays the same, so a change of motion alone doesn't get here through
    // it.
    if (trail) trail->SetIsActive(isBraking_ && Owner()->Is(MotionCount::Braking));
  }
}

void CharacterRootPart::InitializeTrailMufflers() {
  // Searches once and keeps the list until ResetTrailMufflers drops the mark. Entries may die in
  // the meantime, hence the check in SetTrailMufflersDeathMode.
  if (!std::exchange(knowsMufflers_, true)) mufflers_ = Host()->GetAllBelow<TrailMuffler>();
}

void CharacterRootPart::SetTrailMufflersDeathMode(bool isDeathMode) {
  for (const Ref<TrailMuffler>& muffler : mufflers_) {
    if (muffler) muffler->SetDeathMode(isDeathMode);
  }
}

// Parts that were put on lately may have brought one.
void CharacterRootPart::ResetTrailMufflers() {
  knowsMufflers_ = false;
  InitializeTrailMufflers();
  for (const Ref<TrailMuffler>& muffler : mufflers_) muffler->ResetTrail();
}

// ---- Weapons

Ref<SceneObject> CharacterRootPart::GetWeaponAnchor(std::string_view anchorName) const {
  for (const WeaponAnchorInfo& info : weaponAnchorInfos) {
    // An entry with the right name but no object is passed over, and the search goes on. An empty
    // name, as weapons of neither hand have, normally ends at the character itself.
    if (info.anchorName == anchorName && info.anchorTransform) return info.anchorTransform;
  }
  return Host();
}

void WeaponInfo::SetWeaponInfoStat(const TBL::CharacterTable::Character& /*character*/,
                                   const TBL::ItemTable::Item& item) {
  // The item's id, not item.WeaponIndex, which only numbers the resource below.
  weaponIndex = item.Item_ID;
  weaponType = static_cast<WeaponType>(item.WeaponType);
  const bool isRight = weaponType == WeaponType::Right_Hand_Weapon, isLeft = weaponType == WeaponType::Left_Hand_Weapon;
  // Weapon sets know a weapon by this name, so one that belongs to neither hand has an empty name.
  // The sub anchor is the opposite hand.
  weaponName = battleAnchorName = isRight ? "RightHandWeapon" : isLeft ? "LeftHandWeapon" : "";
  battleSubAnchorName = isRight ? "LeftHandWeapon" : isLeft ? "RightHandWeapon" : "";
  sheathAnchorName = isRight ? "RightWeaponSheath" : isLeft ? "LeftWeaponSheath" : "";
  // The name "Sword" with index 7 gives "Weapons/Sword/Sword_007". Without a name, or with an
  // index below 1, the item's own path is taken.
  weaponResourcePath = !item.WeaponName.empty() && item.WeaponIndex >= 1
                           ? fmt::format("Weapons/{0}/{0}_{1:03}", item.WeaponName, item.WeaponIndex)
                           : item.Resource_Path;
}

void WeaponInfo::SetWeaponAnchor(WeaponAnchorType type) const {
  if (!weaponObject) return;
  const bool isWorn = type == WeaponAnchorType::Sheath_Anchor;
  // Read before the parent changes and put back afterwards, so that the weapon keeps its local
  // scale at whichever anchor it hangs.
  const Vector3 scale = weaponObject->LocalScale();
  weaponObject->SetParent(isWorn                                        ? SheathAnchor
                          : type == WeaponAnchorType::Battle_Anchor     ? BattleAnchor
                          : type == WeaponAnchorType::Battle_Sub_Anchor ? BattleSubAnchor
                                                                        : nullptr);
  const Ref<WeaponSheathOffset> lies = isWorn ? weaponObject->Get<WeaponSheathOffset>() : nullptr;
  Utility::SetLocalTransform(weaponObject, lies ? lies->offsetPosition : Vector3{},
                             lies ? FromEuler(lies->offsetRotation) : Quaternion{}, scale);
}

WeaponAnchorType CharacterRootPart::PresentAnchor() const {
  const Character& owner = *Owner();
  // The sheath wins if the motion asks for both.
  if (owner.Is(MotionCount::WeaponSheath)) return WeaponAnchorType::Sheath_Anchor;
  return owner.Is(MotionCount::WeaponSubAnchor) ? WeaponAnchorType::Battle_Sub_Anchor : WeaponAnchorType::Battle_Anchor;
}

// Moves only the weapons in use. Hidden ones are put in place by ChangeWeaponSet when their turn
// comes.
void CharacterRootPart::AnchorWeapons() const {
  for (const auto& weapon : Owner()->Battle->UsingWeaponInfos) {
    if (weapon) weapon->SetWeaponAnchor(PresentAnchor());
  }
}

void CharacterRootPart::InitializeWeapons(int layerId) {
  // An earlier run that still loads is stopped first, so that two runs don't work on the same
  // weapons.
  weapons_.Stop();
  weapons_ = Global::StartCoroutine(OnInitializeWeapons(layerId), Owner());
}

Task CharacterRootPart::OnInitializeWeapons(int layerId) {
  if (WeaponSets.empty()) {
    defaultWeaponSetName = "DefaultWeaponSet";
    WeaponSets.push_back({defaultWeaponSetName, {"RightHandWeapon", "LeftHandWeapon", "LeftHandShield"}});
  }
  // Chosen before the loop because OnInitializeWeaponInfo asks for the current set. If the default
  // name isn't among the sets, the earlier choice stays.
  if (FindWeaponSet(defaultWeaponSetName)) currentWeaponSet_ = defaultWeaponSetName;
  for (std::size_t i = 0; i < WeaponInfos.size(); ++i) {
    // The list may change during the wait below. The copied pointer keeps this weapon alive, and
    // the loop reads the size anew each round.
    const std::shared_ptr<WeaponInfo> weapon = WeaponInfos[i];
    if (!weapon->weaponResourcePath.empty()) {
      const Ref<SceneObject> loaded = co_await Load<SceneObject>(weapon->weaponResourcePath, TaskOwner());
      // The old object goes only once its successor is there, so a failed load leaves the weapon
      // as it was.
      if (loaded) {
        ::Destroy(weapon->weaponObject);
        weapon->weaponObject = Instantiate(loaded);
      }
    }
    OnInitializeWeaponInfo(weapon, layerId);
  }
  if (const WeaponSet* set = CurrentWeaponSet()) ChangeWeaponSet(*set);
}

static bool Shows(const WeaponSet& set, const WeaponInfo& weapon) {
  return std::ranges::count(set.weaponNames, weapon.weaponName) > 0;
}

// A weapon without its object gets one at once, where its template is there already.
void CharacterRootPart::OnInitializeWeaponInfo(const std::shared_ptr<WeaponInfo>& weapon, int layerId) {
  if (!weapon->weaponObject && !weapon->weaponResourcePath.empty()) {
    const auto resource = Global::ResourceManager()->LoadAsset<SceneObject>(weapon->weaponResourcePath, false);
    if (resource) weapon->weaponObject = Instantiate(resource);
  }
  auto& inUse = Owner()->Battle->UsingWeaponInfos;
  const auto slot = static_cast<std::size_t>(weapon->weaponType);
  // The type comes from a table. A negative one turns into a huge number in the cast, so this
  // single check covers both ends.
  if (slot >= inUse.size()) return;
  const WeaponSet* set = CurrentWeaponSet();
  const bool isShown = weapon->weaponObject && (!set || Shows(*set, *weapon));
  if (isShown) {
    inUse[slot] = weapon;
  } else if (inUse[slot] == weapon) {
    // Clears the slot only if this very weapon held it; another of the same type keeps its place.
    inUse[slot] = nullptr;
  }
  if (!weapon->weaponObject) return;
  if (set) SetActive(weapon->weaponObject, isShown);
  weapon->WeaponAttackCollider = weapon->weaponObject->GetBelow<AttackCollider>(Visit::All);
  if (layerId != 0) Utility::SetLayerRecursive(weapon->weaponObject, layerId);
  weapon->BattleAnchor = GetWeaponAnchor(weapon->battleAnchorName);
  weapon->BattleSubAnchor = GetWeaponAnchor(weapon->battleSubAnchorName);
  weapon->SheathAnchor = GetWeaponAnchor(weapon->sheathAnchorName);
  // The anchors must be known by now. The weapon also has to hang on the character before the
  // effectors are collected, because that search goes through what lies below the character.
  weapon->SetWeaponAnchor(PresentAnchor());
  AddRenderers(weapon->weaponObject);
  InitializeMaterialEffectors();
  Owner()->Animation->UpdateWeaponIKHandleInfos();
  if (!weapon->WeaponAttackCollider) return;
  weapon->WeaponAttackCollider->SetOwnerCharacter(Owner());
  weapon->WeaponAttackCollider->Initialize();
}

void CharacterRootPart::InitializeWeaponAnimators(bool isIngame) const {
  for (const auto& weapon : WeaponInfos) {
    if (weapon->WeaponAttackCollider) weapon->WeaponAttackCollider->InitializeWeaponAnimator(isIngame);
  }
}

// The pointer leads into WeaponSets and is good only until that list changes.
const WeaponSet* CharacterRootPart::FindWeaponSet(std::string_view weaponSetName) const {
  const auto set = std::ranges::find(WeaponSets, weaponSetName, &WeaponSet::weaponSetName);
  return set == WeaponSets.end() ? nullptr : &*set;
}

void CharacterRootPart::ChangeWeaponSet(std::string_view weaponSetName) {
  if (const WeaponSet* set = FindWeaponSet(weaponSetName)) ChangeWeaponSet(*set);
}

void CharacterRootPart::ChangeWeaponSet(int index) {
  if (index >= 0 && index < std::ssize(WeaponSets)) ChangeWeaponSet(WeaponSets[static_cast<std::size_t>(index)]);
}

// Leaves currentWeaponSet_ as it is, so a weapon initialised later still goes by the set chosen at
// loading.
void CharacterRootPart::ChangeWeaponSet(const WeaponSet& weaponSet) {
  auto& inUse = Owner()->Battle->UsingWeaponInfos;
  inUse = {};
  for (const auto& weapon : WeaponInfos) {
    if (!weapon->weaponObject) continue;
    const bool isShown = Shows(weaponSet, *weapon);
    if (isShown && weapon->WeaponAttackCollider) weapon->WeaponAttackCollider->Deactivate();
    SetActive(weapon->weaponObject, isShown);
    weapon->SetWeaponAnchor(PresentAnchor());
    const auto slot = static_cast<std::size_t>(weapon->weaponType);
    // If two shown weapons share a type, the later one in the list takes the slot.
    if (isShown && slot < inUse.size()) inUse[slot] = weapon;
  }
}

void CharacterRootPart::SetWeaponVisible(bool isVisible) {
  // Goes through all weapons, not just those of the set: true also shows those that
  // ChangeWeaponSet hid, and the slots in use don't change.
  for (const auto& weapon : WeaponInfos) SetActive(weapon->weaponObject, isVisible);
}

void CharacterRootPart::ClearAllWeaponInfos() {
  for (const auto& weapon : WeaponInfos) ::Destroy(weapon->weaponObject);
  // The slots share ownership of the weapon infos and would otherwise keep them alive after their
  // objects were destroyed.
  Owner()->Battle->UsingWeaponInfos = {};
  WeaponInfos.clear();
}
