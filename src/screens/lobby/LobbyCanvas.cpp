/*
 * Sets the scene of the lobby: objects for day or night, the music of a page, and the player's
 * party in its slots. LobbyCanvas::Set shows the canvas and its scenery, forgets the former party
 * and then waits for one character after the other; DeActive takes all this back. PageMusic
 * settles its usual tune on creation, and at each page change a page's own entry goes before it.
 */
#include "screens/lobby/LobbyCanvas.h"

#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "player/OpeningHours.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"

#include <algorithm>

// Switches one child on and leaves the other as it is, so both have to be off beforehand.
void DayOrNight::OnCreated() { SetActive(Host()->Child(GameIsDayTime().isDay ? 0 : 1), true); }

static constexpr Member tuneMembers[] = MEMBERS(PageTune, page, music);
constinit const Type PageTune::type = StructType<PageTune>(tuneMembers);

ComponentParts PageMusic::Parts() {
  static constexpr Member fields[] = MEMBERS(PageMusic, byDay, byNight, ofPages);
  return {fields, {}};
}

// The page that the scene was loaded for opens later.
void PageMusic::OnCreated() {
  usual_ = GameIsDayTime().isDay ? byDay : byNight;
  OnPageTransitionNotify(Global::PageManager()->TargetPageResourcePath());
}

void PageMusic::OnPageTransitionNotify(const std::string& page) {
  const auto own = std::ranges::find(ofPages, page, &PageTune::page);
  // The copy is switched on, while the pattern itself stays off for the next use.
  SetActive(Instantiate(own == ofPages.end() ? usual_ : own->music), true);
}

ComponentParts LobbyCanvas::Parts() {
  static constexpr Member fields[] = MEMBERS(LobbyCanvas, CharacterUISlots, scenery);
  return {fields, {}};
}

void LobbyCanvas::ShowScenery(bool isShown) const {
  const Ref<SceneObject> lobby = FindObject("Lobby");
  if (lobby) SetActive(lobby->FindBelow(scenery, Visit::All), isShown);
}

Task LobbyCanvas::Set() {
  SetActive(Host(), true);
  ShowScenery(true);
  ClearCharacters();
  const auto player = Global::DataManager()->GameDataTable();
  if (!player || !player->m_t_character) co_return;
  co_await Place(0, player->m_t_character->character_id, player->m_t_character->level);
  if (!player->m_t_companion_hunt_group) co_return;
  // A copy of the ids, so that a change to the group during a co_await can't disturb the loop.
  const std::vector<int> party(player->m_t_companion_hunt_group->selected_character_ids.begin(),
                               player->m_t_companion_hunt_group->selected_character_ids.end());
  // Place 0 is the player's character's, so companion i stands at i + 1 and three fit into the
  // four places. An id without companion data leaves its place empty; the others don't move up.
  for (std::size_t i = 0; i < party.size() && i + 1 < characters.size(); ++i) {
    if (DataExtension::Function::GetCompanionData(*player, party[i])) co_await Place(i + 1, party[i], 1);
  }
}

// Who can't be made leaves a gap.
Task LobbyCanvas::Place(std::size_t place, int characterId, int level) {
  CharacterRequest request;
  request.id = characterId;
  request.level = level;
  request.isPlayerOwnedCharacter = true;
  const auto take = [this, place](const Ref<Character>& character) { characters[place] = character; };
  co_await Global::CharacterManager()->GetCharacterObject(request, {this, take});
  // Both callers keep the place within characters, but the layout may have fewer slots. The
  // character is then kept without being shown in one.
  if (!characters[place] || place >= CharacterUISlots.size() || !CharacterUISlots[place]) co_return;
  CharacterUISlots[place]->Init(characters[place]->Host(), characterId);
}

void LobbyCanvas::DeActive() {
  ClearCharacters();
  ShowScenery(false);
  SetActive(Host(), false);
}
