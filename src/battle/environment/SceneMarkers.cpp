/*
 * Small components that are put on objects of a scene to hide something, switch it off or mark a
 * place. Apart from their settings they keep no state: whether a battle is running, and who takes
 * part in it, is asked anew on each call. Outside a battle, hiding characters therefore does
 * nothing.
 */
#include "battle/environment/SceneMarkers.h"

#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"

ComponentParts HideIngameCharacters::Parts() {
  static constexpr Member fields[] = MEMBERS(HideIngameCharacters, hideEnemyBoss, hideEnemyCompanions, hideEnemySummons,
                                             hidePlayer, hideAllyCompanions, hideAllySummons);
  return {fields};
}

void HideIngameCharacters::SetVisible(bool isVisible) const {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  if (!battle) return;
  // Built from those present at the moment, so showing can reach characters that weren't there
  // when the others were hidden. The boss and the player become lists of one, which may hold an
  // empty reference.
  const std::pair<bool, IngameManager::Characters> groups[] = {
      {hideEnemyBoss, {battle->EnemyBossCharacter()}}, {hideEnemyCompanions, battle->EnemyCompanions},
      {hideEnemySummons, battle->EnemySummons},        {hidePlayer, {battle->PlayerCharacter}},
      {hideAllyCompanions, battle->AllyCompanions},    {hideAllySummons, battle->AllySummons}};
  for (const auto& [isChosen, characters] : groups) {
    for (const Ref<Character>& character : characters) {
      if (isChosen && character) character->Part->SetVisible(isVisible);
    }
  }
}

void HideObjectInGame::Update() {
  // A skinned renderer is only looked for where there is no plain one. Doing this in every frame
  // lets the mesh follow the start and end of a battle.
  Ref<Renderer> renderer = Host()->Get<MeshRenderer>();
  if (!renderer) renderer = Host()->Get<SkinnedRenderer>();
  SetEnabled(renderer, !Global::IsInGame());
}

Vector3 TrapAnchor::GetTrapPosition() const {
  const Vector3 place = Host()->Position();
  const Ref<LevelSetting> level =
      Global::GameManager() ? Global::GameManager()->GetData<LevelSetting>() : FindInScenes<LevelSetting>();
  // Only the height is replaced: (3, 7, 5) on ground at 1 becomes (3, 1, 5). Without a level's
  // settings the object's own position is used.
  return level ? Vector3{place.x, level->groundColliderHeight, place.z} : place;
}

void DisableRendererWhenStart::OnStarted() { SetEnabled(Host()->Get<Renderer>(), false); }
void MultithreadedRendererCamera::OnCreated() { SetEnabled(Host()->Get<Camera>(), false); }
