#include "app/courses/Course.h"
#include "player/DataExtension.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "server/ComeFar.h"
#include "server/Player.h"

#include <algorithm>

static constexpr int kBosk = 101, kPelka = 102, kTorrel = 105, kDinner = 71003, kSalt = 70204;

// One companion is summoned, fed and taught, another one gets what is missing for a promotion, and they go hunting.
static const AddCourse companions({
    .name = "companions",
    .steps =
        {
            {"lobby", "_pageShortCut_ButtonUIModule"},
            {"menu", "Companions"},
            {"roster", "Torrel"},
            {"to-call", "Summon"},
            {"called", "Touch to go on"},
            {"there", "Train"},
            {"about", "Level"},
            {"food", "+10,000 exp"},
            {"dinner", "Give"},
            {"fed", "Skills"},
            {"skills", "Max"},
            {"taught", "UIBackButton"},
            {"roster-again", "Pelka"},
            {"pelka", "Train"},
            {"about-pelka", "Gear"},
            {"gear", "Simple Map"},
            {"map-to-make", "Make and wear", 2},
            {"all-worn", "Promote"},
            {"promoted", "UIBackButton"},
            {"all", "UIBackButton"},
            {"lobby-again", "Campaign"},
            {"campaign", "Crabs for breakfast"},
            {"stage", "EditParty"},
            {"party", "Strongest"},
            {"strongest", "Done"},
            {"ready", "Start"},
            {"battle", "autoBattleToggle", 2},
            {"fight", "focusButton", 6},
            {"result", "Stages"},
        },
    .prepare =
        [](Player& player) {
          player.GiveExperience(15'500);
          for (const auto& [item, count] : {std::pair(kGoldItem, 100'000), {kDinner, 2}, {kSalt, 3}}) {
            player.Give(item, count);
          }
          auto& pelka = *Find(player.tables.m_t_companion_List, &Database::game::t_companion::character_id, kPelka);
          pelka.promotion_equip = std::vector<unsigned char>{true, true, true, true, true, false};
        },
    .check =
        [] {
          const auto pelka = DataExtension::Function::GetCompanionData(State(), kPelka);
          Expect(pelka->promotion_level == 1, "Pelka wasn't promoted.");
          const auto& party = State().m_t_companion_hunt_group->selected_character_ids;
          Expect(std::ranges::count(party, kTorrel) > 0, "Torrel doesn't hunt.");
        },
    .fights = true,
});

// The stones for a new one are gathered where his tile leads.
static const AddCourse summoning({
    .name = "summoning",
    .steps = {{"lobby", "_pageShortCut_ButtonUIModule"},
              {"menu", "Companions"},
              {"roster", "Old Bosk"},
              {"stones-missing", "_summonLinkButtonUIModule"},
              {"places", "Go"},
              {"stage", "Clear x10"},
              {"gathered", "Go back with them"},
              {"roster-again", "Old Bosk"},
              {"to-call", "Summon"},
              {"called", "Touch to go on"},
              {"there", "UIBackButton"}},
    .prepare =
        [](Player& player) {
          constexpr int kFirstStage = 10101, kTicket = 75001, kBosksStone = 50101;
          WinStages(player, kFirstStage);
          for (const auto& [item, count] : {std::pair(kGoldItem, 10'000), {kTicket, 10}, {kBosksStone, 9}}) {
            player.Give(item, count);
          }
        },
    .check =
        [] { Expect(DataExtension::Function::GetCompanionData(State(), kBosk) != nullptr, "Old Bosk hasn't come."); },
});
