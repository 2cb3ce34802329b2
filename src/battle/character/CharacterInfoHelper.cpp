/*
 * Fills a character from its table row: ids, display, controls, attacks, skills, AI, part bodies
 * and the visible parts. SetCharacterInfo serves characters and companions, SetMonsterInfo serves
 * monsters, and ApplyTableData picks between them by the ids the character bears. Parts come late
 * because each load suspends the routine, and the character may be gone afterwards.
 * SetCharacterInfo doesn't apply the movement and battle columns; ApplyCharacterRow does, and
 * SetCharacterInstanceInfo calls it as the second step. Monsters get theirs at once through
 * ApplyMonsterRow.
 */
#include "battle/character/CharacterInfoHelper.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AiTables.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "tables/CharacterTable.h"
#include "tables/EffectInfoTable.h"
#include "tables/MonsterTable.h"
#include "tables/PathInfoTable.h"
#include "tables/PlayerControlInfoTable.h"

#include <fmt/format.h>

namespace CharacterInfoHelper {

std::string GetCharacterPartResourcePathBase(int characterResourcePathId) {
  const auto row = TBL::PathInfoTable::PathInfo::Find(characterResourcePathId);
  // A missing row and a path without a slash share one exit: both give an empty base, which
  // callers take as a sign to load no parts.
  const std::size_t end = row ? row->Path.rfind('/') : std::string::npos;
  if (end == std::string::npos) return {};
  const std::string folder = row->Path.substr(0, end);
  const std::size_t name = folder.rfind('/');
  // With a single folder there is no name to repeat, so "A/C" gives just "A". The second test
  // covers a folder that ends in a slash, as in "A//C", which gives "A/".
  if (name == std::string::npos || name + 1 == folder.size()) return folder;
  return folder + folder.substr(name) + "_";
}

std::string PartPath(const std::string& base, const std::string& partName, int number) {
  // The number is padded to three digits: "A/B/B_", "Hair" and 7 give "A/B/B_Hair_007". A longer
  // number isn't cut.
  return fmt::format("{}{}_{:03}", base, partName, number);
}

namespace {

// The part bodies of the template, in the order of the row's lists.
template <class Row>
void SetPartBodies(Character& owner, const Row& row) {
  const auto& bodies = owner.Battle->partBodyColliders;
  // The shorter of the two lists sets the end. The row's other lists are read at the same index,
  // so they must reach as far as PartBodyMaxHp.
  for (std::size_t i = 0; i < std::min(bodies.size(), row.PartBodyMaxHp.size()); ++i) {
    const Ref<BodyCollider>& body = bodies[i];
    // An empty place is skipped but still counts, so the later bodies keep their columns.
    if (!body) continue;
    body->IsPartBodyCollider = body->isDestructableBody = true;
    body->SetMaxHealthPoint(static_cast<float>(row.PartBodyMaxHp[i]));
    body->healthPointRestoreRatioSpeed = row.PartBodyHpRestoreRatioSpeed[i];
    body->isOneTimeDestructableBody = row.PartBodyIsOneTime[i];
    body->destructedEventParameters = row.DestructedEventParameters[i];
  }
}

// An empty path leaves the picture that the character had.
void SetDisplayInfo(Character& owner, const std::string& name, const std::string& icon, const std::string& nameSprite) {
  owner.displayName = name;
  // The suffix is added to the icon only; the name's picture is used as the row gives it. The
  // display name is replaced even by an empty one.
  if (!icon.empty()) owner.displayIconSprite = icon + "_ingame";
  if (!nameSprite.empty()) owner.displayNameSprite = nameSprite;
}

// The player's choices are 1000 + a face, 2000 + a hair, and the colour of the hair.
constexpr std::size_t kChosenParts = 2, kHairColor = 2;
constexpr int kFixedLooks = 11;  // this character always looks as its row says

int PartNumber(const Character& owner, const Database::game::t_character* record, std::size_t slot, int number) {
  // Only the first two slots can be chosen. Other slots, and characters without a record, take the
  // row's number.
  if (!record || slot >= kChosenParts || slot >= record->customize_data.size()) return number;
  const std::int64_t choice = record->customize_data[slot];
  // The remainder drops the thousands that mark the kind of choice: 2015 gives hair 15 and 1003
  // gives face 3. A choice of 0 or less counts as none.
  return choice > 0 && owner.characterTableIDX != kFixedLooks ? static_cast<int>(choice % 1000) : number;
}

// A model that somebody else had before may still have his.
void SetHairColor(Character& owner, const Database::game::t_character* record) {
  // Passing no colour takes back one that was set earlier, which simply returning would leave in
  // place.
  if (!record || record->customize_data.size() <= kHairColor) return owner.Part->SetHairColor(std::nullopt);
  // The cast keeps the low 32 bits, so a colour stored as a negative number still gives its four
  // bytes.
  const auto bits = static_cast<std::uint32_t>(record->customize_data[kHairColor]);
  // The shift binds before the mask. 0xFF8000FF gives 1, about 0.5, 0 and 1, from the highest byte
  // down.
  const auto channel = [bits](int shift) { return static_cast<float>(bits >> shift & 0xff) / 255; };
  owner.Part->SetHairColor(Color{channel(24), channel(16), channel(8), channel(0)});
}

}  // namespace

Task SetCharacterInfo(Ref<Character> owner, CharacterRow row, Records records, int layerId) {
  // The division is read from the character, not from the row, so it must have been set before
  // this call.
  const bool isCompanion = owner->characterDivision == GameSlice::eCharacterDivisionType::COMPANION;
  const auto& multi = records.characterInfoForMulti;
  // PartNumber tests characterTableIDX further down, so the ids have to be in place before the
  // parts are chosen.
  owner->characterTableIDX = owner->monsterTableIDX = row->character_id;
  SetDisplayInfo(*owner, row->Name, row->DisplayIconSprite_path, row->DisplayNameSprite_path);
  SetPlayerControlInfoFromDataTable(*owner, row->PlayerControlInfo_ID);
  AttackInfoHelper::Create(*owner, row->Attack_Info);
  // Only another player's tables bring presets along. In other cases a null pointer is passed,
  // which differs from an empty list of presets.
  SkillInfoHelper::Presets presets;
  if (multi) presets.assign(multi->m_t_skill_preset_item_List.begin(), multi->m_t_skill_preset_item_List.end());
  SkillInfoHelper::Create(*owner, records.character, records.companion, multi ? &presets : nullptr);
  PreloadSummonMonsters(*owner);
  // A bot gets the row's full AI. Only another player's tables can mark a character as one.
  SetAiInfosFromDataTable(*owner, multi && multi->is_bot ? row->FullAi_ID : row->Ai_ID,
                          isCompanion ? AiTableType::Companion : AiTableType::Character);
  SetPartBodies(*owner, *row);
  // Clearing first keeps a second run on the same character from listing its cutscenes twice.
  owner->deathCutscenes.clear();
  for (std::size_t i = 0; i < row->deathCutscenePath.size(); ++i) {
    // Path and weight belong together by index. An entry without a path or with a weight of 0 or
    // less never enters the choice.
    if (!row->deathCutscenePath[i].empty() && row->deathCutsceneChoiceWeight[i] > 0) {
      owner->deathCutscenes.push_back({row->deathCutscenePath[i], row->deathCutsceneChoiceWeight[i]});
    }
  }

  const std::string base = GetCharacterPartResourcePathBase(row->Resource_Path_ID);
  // Without a base path the routine ends here, so the hair colour isn't touched either.
  if (base.empty()) co_return;
  if (isCompanion) {
    const int grade = records.companion ? records.companion->evolution_grade : 0;
    // A companion shows a single part, chosen by its evolution grade. Name and number are read at
    // the same index, so the two lists must match; without a record the grade is 0.
    const std::size_t index = EvolutionIndex(grade, row->Evolution_PartName.size());
    const std::string& name = row->Evolution_PartName[index];
    if (name.empty()) co_return;
    co_await owner->Part->SetCharacterPart(name, PartPath(base, name, row->Evolution_PartIndex[index]), layerId);
    co_return;
  }
  for (std::size_t slot = 0; slot < row->PartName.size(); ++slot) {
    const std::string& name = row->PartName[slot];
    // The row decides whether a slot is dressed at all. A player's choice can only change the
    // number of a slot that the row fills.
    if (name.empty() || row->PartIndex[slot] < 1) continue;
    const int number = PartNumber(*owner, records.character.get(), slot, row->PartIndex[slot]);
    co_await owner->Part->SetCharacterPart(name, PartPath(base, name, number), layerId);
    // Another routine may have removed the character during the load. Row and records are held by
    // this routine, so only the owner needs the test.
    if (!owner) co_return;
  }
  // Companions have left before this point, so only the branch with the player's choices sets a
  // hair colour.
  SetHairColor(*owner, records.character.get());
}

namespace {

// What the rows of characters and of monsters have in common.
template <class Row>
void ApplyCommonColumns(Character& owner, const Row& row) {
  // One template serves both kinds of row, which works as long as the two tables name these
  // columns alike.
  CharacterMovement& movement = *owner.Movement;
  movement.useAniRotation = row.useAniRotation;
  movement.useAniRotationForwardBlending = row.useAniRotationForwardBlending;
  movement.useWalkMotion = row.useWalkMotion;
  movement.IsFixture = row.isFixture;
  movement.collisionHitBackPower = 3;
  CharacterBattle& battle = *owner.Battle;
  battle.useKnockBackRotating = row.useKnockBackRotating;
  battle.isEnableFractureAction = row.isEnableFractureAction;
  battle.FractureActionTrigger = TriggerData(row.fractureActionTriggerName);
  battle.isKnockBackImmune = row.isKnockBackImmune;
  battle.isHitMotionImmune = row.isHitMotionImmune;
}

// A monster's motion speeds and control powers stand in its own row, while a character's come from
// the row of its level in ApplyLevel.
void ApplyMonsterRow(Character& owner, const TBL::MonsterTable::Monster& row) {
  owner.characterTableIDX = owner.monsterTableIDX = row.Monster_ID;
  owner.characterClass = CharacterClass::Monster;
  owner.baseAttackMotionSpeed = row.AttackMotionSpeed;
  owner.baseMovingMotionSpeed = row.MovingMotionSpeed;
  ApplyCommonColumns(owner, row);

  CharacterMovement& movement = *owner.Movement;
  movement.BaseLocalScale = {row.Scale, row.Scale, row.Scale};
  movement.movingControlPower = row.movingControlPower;
  movement.rotationControlPower = row.rotationControlPower;
  movement.movingParamControlSpeed = 5;

  CharacterBattle& battle = *owner.Battle;
  battle.MonsterType = static_cast<MonsterType>(row.MonsterType);
  battle.SetMaxGroggyHealthPoint(row.GroggyHP);
  battle.groggyHpRegenDelayByHit = row.GroggyHPRegenDelayByHit;
  battle.groggyHpRegenPerCycle = row.GroggyHPRegenPerTick;
  battle.groggyHpRegenCycleTime = row.GroggyHPRegenTick;
  battle.WallActionTrigger = TriggerData(row.wallActionTriggerName);
  battle.IsVoidCharacter = row.isVoid;
  battle.KillSummonsWhenDie = row.killSummonsWhenDie;
  // ApplyCharacterRow fills these two from columns; a monster gets 0 for both, whatever the object
  // held before.
  battle.reviveDistance = battle.reviveCastingTime = 0;

  // Colours in the table run from 0 to 255 and are brought to 0 to 1: 51 becomes 0.2. The fourth
  // value is always 1.
  const auto channel = [](int value) { return static_cast<float>(value) / 255; };
  owner.Part->VariationColor = {channel(row.VariationColorR), channel(row.VariationColorG),
                                channel(row.VariationColorB), 1};
  owner.Part->VariationColorRatio = row.VariationColorRatio;
}

}  // namespace

void ApplyCharacterRow(Character& owner, const TBL::CharacterTable::Character& row) {
  owner.characterTableIDX = row.character_id;
  owner.characterClass = static_cast<CharacterClass>(row.class_type);
  ApplyCommonColumns(owner, row);
  CharacterBattle& battle = *owner.Battle;
  // These two are set from the row for monsters. Here they are reset, so that nothing remains from
  // an earlier use of the object.
  battle.IsVoidCharacter = battle.KillSummonsWhenDie = false;
  battle.reviveDistance = row.ReviveDistance;
  battle.reviveCastingTime = row.ReviveCastingTime;
  battle.aggroGainAmount = static_cast<float>(row.AggroGainAmount);
  battle.aggroGainCycleTime = row.AggroGainCycleTime;
}

Task SetMonsterInfo(Ref<Character> owner, MonsterRow row, int monsterLevel) {
  ApplyMonsterRow(*owner, *row);
  if (monsterLevel >= 1) owner->Level = monsterLevel;
  // The empty name picture leaves the one the character had.
  SetDisplayInfo(*owner, row->Name, row->DisplayIconSprite_path, "");
  // An id of 0 finds no row: the call only makes sure that the component exists and leaves its
  // settings as they are.
  SetPlayerControlInfoFromDataTable(*owner, 0);
  if (Global::IsInGame()) {  // one that a screen shows neither fights nor thinks
    AttackInfoHelper::Create(*owner, row->Attack_Info);
    SkillInfoHelper::Create(*owner, row->Skill_Info);
    SetAiInfosFromDataTable(*owner, row->Ai_ID, AiTableType::Monster);
  }
  PreloadSummonMonsters(*owner);
  owner->deathCutscenes.clear();
  // A monster has one cutscene at most, so its weight of 1 decides nothing.
  if (!row->DeathCutScenePath.empty()) owner->deathCutscenes.push_back({row->DeathCutScenePath, 1});

  const std::string base = GetCharacterPartResourcePathBase(row->Resource_Path_ID);
  for (std::size_t slot = 0; !base.empty() && slot < row->PartName.size(); ++slot) {
    const std::string& name = row->PartName[slot];
    if (name.empty() || row->PartIndex[slot] < 1) continue;
    co_await owner->Part->SetCharacterPart(name, PartPath(base, name, row->PartIndex[slot]), 0);
    if (!owner) co_return;
  }
  // This comes after the parts, unlike in SetCharacterInfo, so it isn't reached when the character
  // goes during a load.
  SetPartBodies(*owner, *row);
}

Task ApplyTableData(Ref<Character> owner, int layerId) {
  Global::DataManager()->SetLanguage(GameSlice::eLangs::ENG);
  // If the tables can't be read, the character stays as it was placed.
  if (!Global::DataManager()->ReadTables(false)) co_return;
  Global::DataManager()->InitGameDataTables();
  // A character's row comes first; the monster's id is tried only when none is found.
  if (const auto row = TBL::CharacterTable::Character::Find(owner->characterTableIDX)) {
    // Empty records mean that the row's own looks apply and, in the next step, its starting items
    // at level 1.
    co_await SetCharacterInfo(owner, row, {}, layerId);
    // The first routine also ends when the character is gone, so it has to be tested before the
    // second starts.
    if (owner) co_await SetCharacterInstanceInfo(owner, row, {}, 1, layerId, true);
  } else if (const auto monster = TBL::MonsterTable::Monster::Find(owner->monsterTableIDX)) {
    co_await SetMonsterInfo(owner, monster, 1);
  }
}

namespace {

using ControlRow = TBL::PlayerControlInfoTable::PlayerControlInfo;

// Which column gives which of the camera's settings.
constexpr struct {
  // The pairs are pointers to members, which lets a single loop copy all the settings. A new
  // setting needs one more pair, and both sides must be float.
  float ControlRow::* column;
  float CameraControlInfo::* setting;
} cameraSettings[] = {
    {&ControlRow::targetView_baseCamDistance, &CameraControlInfo::TargetView_BaseCamDistance},
    {&ControlRow::targetView_MinTargetDist, &CameraControlInfo::TargetView_MinTargetDistance},
    {&ControlRow::targetView_MaxTargetDist, &CameraControlInfo::TargetView_MaxTargetDistance},
    {&ControlRow::targetView_NearCamDist, &CameraControlInfo::TargetView_Near_CamDistance},
    {&ControlRow::targetView_FarCamDist, &CameraControlInfo::TargetView_Far_CamDistance},
    {&ControlRow::targetView_DefaultOffsetX, &CameraControlInfo::TargetView_Default_OffsetX},
    {&ControlRow::targetView_DefaultOffsetY, &CameraControlInfo::TargetView_Default_OffsetY},
    {&ControlRow::targetView_NearOffsetX, &CameraControlInfo::TargetView_Near_OffsetX},
    {&ControlRow::targetView_NearOffsetY, &CameraControlInfo::TargetView_Near_OffsetY},
    {&ControlRow::targetView_FarOffsetX, &CameraControlInfo::TargetView_Far_OffsetX},
    {&ControlRow::targetView_FarOffsetY, &CameraControlInfo::TargetView_Far_OffsetY},
    {&ControlRow::targetView_NearAimFov, &CameraControlInfo::TargetView_Near_AimFov},
    {&ControlRow::targetView_FarAimFov, &CameraControlInfo::TargetView_Far_AimFov},
    {&ControlRow::targetView_NearFov, &CameraControlInfo::TargetView_Near_Fov},
    {&ControlRow::targetView_FarFov, &CameraControlInfo::TargetView_Far_Fov},
    {&ControlRow::targetView_AimingSensitivity, &CameraControlInfo::TargetView_AimingSensitivity},
    {&ControlRow::targetView_PositionSensitivity, &CameraControlInfo::TargetView_PositionSensitivity},
    {&ControlRow::freeView_MinCamDist, &CameraControlInfo::FreeView_MinCamDistance},
    {&ControlRow::freeView_MaxCamDist, &CameraControlInfo::FreeView_MaxCamDistance},
    {&ControlRow::freeView_RotationSensitivity, &CameraControlInfo::FreeView_RotationSensitivity},
    {&ControlRow::freeView_CamDistSensitivity, &CameraControlInfo::FreeView_CamDistanceSensitivity},
    {&ControlRow::snipermode_dist, &CameraControlInfo::SniperMode_Dist},
    {&ControlRow::snipermode_offsetX, &CameraControlInfo::SniperMode_OffsetX},
    {&ControlRow::snipermode_offsetY, &CameraControlInfo::SniperMode_OffsetY},
    {&ControlRow::snipermode_fov, &CameraControlInfo::SniperMode_Fov},
    {&ControlRow::snipermode_sensitivity, &CameraControlInfo::SniperMode_Sensitivity},
    {&ControlRow::snipermode_aimZoomFovTerm, &CameraControlInfo::SniperMode_AimZoomFovTerm},
};

}  // namespace

void SetPlayerControlInfoFromDataTable(Character& owner, int playerControlInfoId) {
  // The component is added even when the id leads to no row, so callers can count on finding it.
  PlayerControlInfo& info = *owner.Host()->GetOrAdd<PlayerControlInfo>();
  const auto row = playerControlInfoId < 1 ? nullptr : ControlRow::Find(playerControlInfoId);
  if (!row) return;
  info.meleeAttackTriggerName = row->meleeAttackTriggerName;
  // The hash is made from the same text as the name beside it; a change to one must go with a
  // change to the other.
  info.MeleeAttackTriggerNameHash = TriggerData(row->meleeAttackTriggerName).hash;
  info.rangeAttackTriggerName = row->rangeAttackTriggerName;
  info.RangeAttackTriggerNameHash = TriggerData(row->rangeAttackTriggerName).hash;
  info.recognizeMaxDistance = row->recognizeMaxDistance;
  info.recognizeDistanceIgnoreAngle = row->recognizeDistanceIgnoreAngle;
  info.recognizeAngle = row->recognizeAngle;
  info.recognizeMinHeight = row->recognizeMinHeight;
  info.recognizeMaxHeight = row->recognizeMaxHeight;
  info.reviveEnableUpdateCycleTime = row->reviveEnableUpdateCycleTime;
  info.isRangeFreeTargetMode = row->isRangeFreeTargetMode;
  // Each pair copies one column into the setting of the camera that belongs to it.
  for (const auto& [column, setting] : cameraSettings) info.cameraControlInfo.*setting = (*row).*column;
  info.OwnerCharacter = &owner;
  // The battle object keeps its own copy of both names, so they are set here together with those
  // of the component.
  owner.Battle->MeleeAttackTriggerName = info.meleeAttackTriggerName;
  owner.Battle->RangeAttackTriggerName = info.rangeAttackTriggerName;
}

void ApplyEffectInfo(EffectInfo& effectInfo, const TBL::EffectInfoTable::EffectInfo& row) {
  effectInfo.isTargetBased = row.isTargetBased;
  effectInfo.effectAnchorType = static_cast<EffectAnchorType>(row.effectAnchorType);
  effectInfo.isPersistentParentAnchor = row.isPersistentParentAnchor;
  effectInfo.effectTargetAnchorType = static_cast<EffectAnchorType>(row.effectTargetAnchorType);
  effectInfo.isPersistentParentTargetAnchor = row.isPersistentParentTargetAnchor;
  effectInfo.effectResourcePath = row.effectResourcePath;
}

std::vector<std::shared_ptr<EffectInfo>> MakeEffectInfos(std::span<const int> ids) {
  std::vector<std::shared_ptr<EffectInfo>> effects;
  for (const int id : ids) {
    // Ids below 1 aren't looked up. As gaps are dropped, a result can't be matched to its id by
    // index, though the order stays.
    const auto row = id > 0 ? TBL::EffectInfoTable::EffectInfo::Find(id) : nullptr;
    if (!row) continue;
    // An id that occurs twice gives two separate objects, so changing one doesn't affect the
    // other.
    effects.push_back(std::make_shared<EffectInfo>());
    ApplyEffectInfo(*effects.back(), *row);
  }
  return effects;
}

}  // namespace CharacterInfoHelper
