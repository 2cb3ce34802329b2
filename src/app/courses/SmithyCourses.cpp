#include "app/courses/Course.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "player/HeldItems.h"
#include "protocol/Collection.h"
#include "server/ComeFar.h"

// A weapon is made of what was gathered, and three other things are taken apart.
static const AddCourse smithy({
    .name = "smithy",
    .steps =
        {
            {"lobby", "_pageShortCut_ButtonUIModule"},
            {"menu", "Smithy"},
            {"smithy", "Weapons"},
            {"forge", "Dock Hammer"},
            {"hammer", "_manufactureBtn"},
            {"forged", "OnRemoveSelf", 2},
            {"smith", "Extract"},
            {"essences", "All"},
            {"extraction", "Rope Necklace"},
            {"necklace", "Copper Studs"},
            {"earrings", "Signet Ring"},
            {"kettle", "_extractBtn"},
            {"extracted", "OnRemoveSelf", 2},
        },
    .prepare =
        [](Player& player) {
          for (const int stage : {10101, 10102}) {
            Add(player.tables.m_t_dictionary_hunt_List, &Database::game::t_dictionary_hunt::hunt_group, stage);
          }
          for (const int item : {70203, 70201}) player.Give(item, 20);
          for (const int item : {10301, 10401, 10501}) player.Give(item, 1);
        },
    .check =
        [] {
          const HeldItems held;
          Expect(held[10101] == 2, "The smith has made no hammer.");
          Expect(held[10301] == 1 && held[10401] == 1 && held[10501] == 1, "Not all three are taken apart.");
        },
});

// A raised skill and another choice of its group count in the next battle.
static const AddCourse skills({
    .name = "skills",
    .steps =
        {
            {"lobby", "_pageShortCut_ButtonUIModule"},
            {"menu", "Hero"},
            {"hero", "Skills"},
            {"skills", "Upgrade"},
            {"raised", "War Cry", 1.5},
            {"variant", "Use this one"},
            {"chosen", "UIBackButton", 1.5},
            {"lobby-again", "Campaign"},
            {"map", "Feathers of steel"},
            {"stage", "Start"},
            {"battle", "_pauseMenuButton", 3},
        },
    .prepare = ComeFar,
    .check =
        [] {
          constexpr int kWarCry = 106;
          const auto& skills = Level::IngameManager()->PlayerCharacter->Battle->Skills;
          const auto found =
              std::ranges::find_if(skills, [](const auto& skill) { return skill->Info->TableIDX == kWarCry; });
          Expect(found != skills.end(), "The hero fights without the skill that was chosen.");
          Expect((*found)->SkillLevel == 2, "The skill's new level doesn't count.");
        },
    .fights = true,
});
