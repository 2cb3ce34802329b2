/*
 * Makes a character template ready, takes it apart for saving, puts it together again and drives
 * it in an editor. The lifecycle steps tell the modules first and then do the work that touches
 * several modules at once. PreProcessForSave removes weapons and parts, and PostProcessForSave
 * loads them again from the paths that stay in the part list. NotifyToModuleHandler lets a tool
 * reach the module hooks by name.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/UseItem.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/TrailMuffler.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterInfoHelper.h"
#include "battle/hits/Boomerang.h"
#include "battle/movement/CharacterMovement.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/RecycleObject.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"

#include <fmt/format.h>

#include <variant>

// For tools that make templates. Nothing in the running game comes here.

namespace {

template <class... Parameters>
using Hook = void (CharacterModule::*)(Parameters...);

// The variant has an alternative for each parameter list in use. A hook with other parameters
// needs a new alternative before it can be named in the table.
struct NamedHook {
  std::string_view name;
  std::variant<Hook<>, Hook<int>, Hook<float>, Hook<bool>> hook;
};

constexpr NamedHook hooks[] = {
    {"InitializeCharacterBase", &CharacterModule::InitializeCharacterBase},
    {"ApplyTableData", &CharacterModule::ApplyTableData},
    {"PreProcessForSave", &CharacterModule::PreProcessForSave},
    {"PostProcessForSave", &CharacterModule::PostProcessForSave},
    {"FinalizeCharacterBase", &CharacterModule::FinalizeCharacterBase},
    {"UpdateForEditor", &CharacterModule::UpdateForEditor},
    {"ShowHelper", &CharacterModule::ShowHelper},
};

}  // namespace

// Returns an empty string on success. An unknown name and arguments that don't fit give the same
// message, so "ShowHelper" without an argument is reported as not found.
std::string Character::NotifyToModuleHandler(std::string_view methodName, std::span<const Value> arguments) {
  const auto call = [&]<class... Parameters>(Hook<Parameters...> hook) {
    // The count is compared first, so an empty span is not indexed. Index 0 is enough because the
    // listed hooks take at most one parameter; a second one would need its own index.
    if (arguments.size() != sizeof...(Parameters) || !(arguments[0].Is<Parameters>() && ...)) return false;
    TellModules(hook, arguments[0].As<Parameters>()...);
    return true;
  };
  const auto named = std::ranges::find(hooks, methodName, &NamedHook::name);
  if (named != std::end(hooks) && std::visit(call, named->hook)) return {};
  return fmt::format("not find method. handler name : CharacterRootPart, method name : {}", methodName);
}

void Character::InitializeCharacterBase(int layerId) {
  // Owners come first, because modules find each other through the owner and would get null in the
  // hook that follows.
  TellModules(&CharacterModule::SetOwner, this);
  TellModules(&CharacterModule::InitializeCharacterBase, layerId);
  for (const auto& attack : Battle->Attacks) attack->ApplyActionTask(this);
  for (const auto& skill : Battle->Skills) skill->ApplyActionTask(this);
  for (const auto& item : Battle->useItems) item->ApplyActionTask(this);
  Animation->InitializeBaseAnimator();
  Part->InitializeTrailMufflers();
  Part->InitializeParts(layerId);
  Part->InitializeWeapons(layerId);
}

void Character::ApplyTableData(int layerId) {
  TellModules(&CharacterModule::ApplyTableData, layerId);
  // The coroutine may still be at work when this returns, so the caller can't count on the table
  // data being in place.
  Global::StartCoroutine(CharacterInfoHelper::ApplyTableData(this, layerId));
}

void Character::PreProcessForSave(bool forTesting) {
  TellModules(&CharacterModule::PreProcessForSave);
  if (Animation->BaseAnimator) SetEnabled(Animation->BaseAnimator, false);
  // The pointer is emptied as the object is handed to DestroyNow, so no weapon info goes on
  // pointing to a destroyed weapon.
  for (const auto& weapon : Part->WeaponInfos) DestroyNow(std::exchange(weapon->weaponObject, nullptr));
  if (!forTesting) Part->ClearCharacterParts();
  Battle->ShowPersistentEffects(false);
  Movement->InitializeCharacterController();
}

void Character::PostProcessForSave(int layerId) {
  TellModules(&CharacterModule::PostProcessForSave, layerId);
  // The loop runs over a copy, so a part task that changes the list can't upset the iteration.
  // Parts that still have their object, as after a save for testing, are not loaded twice.
  for (const CharacterPartInfo& part : std::vector(Part->characterPartInfos)) {
    if (part.partObject || part.partResourcePath.empty()) continue;
    Global::StartCoroutine(Part->SetCharacterPart(part.partName, part.partResourcePath, layerId), this);
  }
  Part->InitializeWeapons(layerId);
}

void Character::FinalizeCharacterBase() {
  TellModules(&CharacterModule::FinalizeCharacterBase);
  // This covers all scenes and not only what lies below this character.
  for (const Ref<RecycleObject>& pooled : FindAllInScenes<RecycleObject>()) ::Destroy(pooled->Host());
}

void Character::UpdateForEditor(float deltaTime) {
  TellModules(&CharacterModule::UpdateForEditor, deltaTime);
  Battle->Update(deltaTime);
  // Trails, mufflers and boomerangs get the same time step as the modules, so a preview stays in
  // step with them.
  for (const auto& trail : Host()->GetAllBelow<TrailEffect>()) trail->UpdateForEditor(deltaTime);
  for (const auto& muffler : Host()->GetAllBelow<TrailMuffler>()) muffler->UpdateForEditor(deltaTime);
  for (const auto& boomerang : Host()->GetAllBelow<Boomerang>()) boomerang->UpdateBoomerangAction(deltaTime);
}

void Character::ShowHelper(bool show) {
  TellModules(&CharacterModule::ShowHelper, show);
  for (const Ref<TrailPoint>& point : Host()->GetAllBelow<TrailPoint>()) point->Show(show);
}

// A companion's parts take the numbers of its row: "Companions/Bosk/Bosk_Body_001" becomes "..._002".
void Character::ApplyBasicInfo() {
  Global::DataManager()->SetLanguage(GameSlice::eLangs::ENG);
  Global::DataManager()->ReadTable(IsMonster() ? TBL::MonsterTable::file : TBL::CharacterTable::file, false);
  // The row stays null for anything but a companion, so for the others only the language and the
  // table are dealt with.
  const auto row = IsCompanion() ? TBL::CharacterTable::Character::Find(characterTableIDX) : nullptr;
  if (!row) return;
  for (CharacterPartInfo& part : Part->characterPartInfos) {
    for (std::size_t i = 0; i < row->PartName.size(); ++i) {
      if (part.partName != row->PartName[i]) continue;
      // Keeps the path up to and including its last underscore, which it must have. The index is
      // padded to three digits: with index 12, "Bosk_Body_001" becomes "Bosk_Body_012". PartIndex
      // needs an entry for each name in PartName.
      part.partResourcePath.erase(part.partResourcePath.rfind('_') + 1);
      part.partResourcePath += fmt::format("{:03}", row->PartIndex[i]);
    }
  }
}

// The lambda is generic because monsters and other characters have different row types. An unknown
// id gives an empty path.
std::string Character::GetCharacterAnimatorControllerPath(bool isIngame) const {
  const auto path = [isIngame](const auto& row) -> std::string {
    if (!row) return {};
    return isIngame ? row->InGameAnimator_Path : row->OutGameAnimator_Path;
  };
  return IsMonster() ? path(TBL::MonsterTable::Monster::Find(monsterTableIDX))
                     : path(TBL::CharacterTable::Character::Find(characterTableIDX));
}
