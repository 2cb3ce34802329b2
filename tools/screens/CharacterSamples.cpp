/*
 * Opens the character selection with two characters already made, or the panel where a new one is
 * made. GoToCharacters fills the list of local tables, loads the scene and starts a coroutine that
 * waits for the page and presses a slot. GoToMaking adds a second coroutine beside the first, and
 * the two keep in step through the page's own state.
 */
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "screens/characters/CharacterMakingPanel.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "tables/LevelTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

namespace {

// The account's characters come from the settings, as without a game server.
void GoToCharacters(int chosen) {
  DataManager& data = *Global::DataManager();
  Global::GameManager()->Setting()->isNetworkServerVersion = false;
  for (const int id : {2, 4}) {
    SignInForSamples();
    auto& player = *data.GameDataTable();
    player.nick_name = id == 2 ? "Marisol" : "Wren";
    player.m_t_character->character_id = id;
    player.m_t_character->level = id == 2 ? 18 : 7;
    const auto level = TBL::LevelTable::Character::FindIf(
        [&](const auto& row) { return row.character_id == id && row.Level == player.m_t_character->level; });
    // Two thirds of the way through the level: with bounds of 100 and 400 the exp would be 300.
    // Multiplying first keeps whole numbers from losing the fraction too early. Without a matching
    // row the exp stays as it was.
    if (level) player.m_t_character->exp = level->MinExp + (level->MaxExp - level->MinExp) * 2 / 3;
    GiveItems();
    data.Setting()->LocalGameDataTables.push_back(data.GameDataTable());
  }
  Global::PageManager()->LoadCharacterSelectScene();
  // The slot is a parameter and not a capture. A coroutine keeps its parameters in its own frame,
  // while captures would vanish with the lambda at the end of this statement.
  Global::StartCoroutine([](int chosen) -> Task {
    co_await Until([] { return FindObjectByTag("CharacterSelectPage") != nullptr; });
    const auto page = FindObjectByTag("CharacterSelectPage")->Get<CharacterSelectPage1>();
    co_await Until([page] { return !page->IsChangeCharacterProcessing; });
    // Slots count from 1 and buttons from 0. Slot 3 is index 2, the first one after the two
    // characters.
    page->CharacterSelectButtons[static_cast<std::size_t>(chosen - 1)]->OnClick();
  }(chosen));
}
void ShowCharacters() { GoToCharacters(2); }
void ShowEmptySlot() { GoToCharacters(3); }

// The panel in which a new hero is made, with that tab.
void GoToMaking(int tab) {
  GoToCharacters(3);
  Global::StartCoroutine([](int tab) -> Task {
    co_await Seconds(0.5);
    const auto page = FindObjectByTag("CharacterSelectPage")->Get<CharacterSelectPage1>();
    // Both must hold: the empty slot's panel is shown, and the change to it is over. Otherwise the
    // button could be pressed while the page still moves.
    co_await Until([page] { return page->_noneMakedPanel->IsActiveInScene() && !page->IsChangeCharacterProcessing; });
    page->CreateButton->OnClick();
    // Pressing the button may start another change, so the tab is set only when that has ended
    // too.
    co_await Until([page] { return !page->IsChangeCharacterProcessing; });
    page->_characterMakingPanel->Get<CharacterMakingPanel>()->SetTabInfo(tab);
  }(tab));
}
void ShowMaking() { GoToMaking(0); }
void ShowLooks() { GoToMaking(1); }

const AddSamples samples{{"characters", ShowCharacters, true},
                         {"empty-slot", ShowEmptySlot, true},
                         {"making", ShowMaking, true},
                         {"looks", ShowLooks, true}};

}  // namespace
