#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/Flat.h"
#include "core/GameManager.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/IngameBattlePage.h"
#include "tables/HuntTable.h"
#include "tests/app/Player.h"
#include "ui/PageManager.h"

#include <gtest/gtest.h>

namespace {

using enum Engine::Touch::Phase;

// The left thumb on the stick, the right one on the attack, another finger on what is ready.
struct Hands {
  Player& player;

  static Vector2 MiddleOf(const Ref<Component>& widget) {
    const Ref<Box> box = widget->Host()->Get<Box>();
    const glm::vec2 middle = box->ScreenPosition() + box->Size() / 2.f;
    return ToPixels({middle.x, middle.y});
  }
  void Touch(std::int64_t finger, Engine::Touch::Phase phase, Vector2 place) const {
    player.world->inputs.touches.push_back({finger, phase, place});
  }
};

TEST(TouchFight, APlayerKillsMonstersWithHisFingersAlone) {
  Player player;
  for (const char* step : {"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK", "Set sail"}) {
    ASSERT_TRUE(player.Touches(step)) << step;
  }
  ASSERT_TRUE(player.WaitsFor("Campaign"));
  BattleDescription description;
  description.IngameBattleType = IngameBattleType::SingleNormal;
  description.MonsterHuntItem = TBL::HuntTable::MonsterHunt::Find(10101);
  ASSERT_TRUE(StartBattle(description, description.MonsterHuntItem->Area_ID));
  for (int i = 0; i < 20000 && !Global::IsGameStart; ++i) player.Look();
  ASSERT_TRUE(Global::IsGameStart);

  const IngameManager& battle = *Level::IngameManager();
  const auto page = CastTo<IngameBattlePage>(Global::PageManager()->CurrentPage());
  const Ref<IngameControlWidget> control = page->_ingameControlWidget;
  const Ref<Character> hero = battle.PlayerCharacter;
  ASSERT_FALSE(battle.PlayerController->IsAutoBattleMode);
  for (const Ref<Character>& companion : battle.AllyCompanions) SetEnabled(companion->AiController, false);

  const Hands hands{player};
  const auto& attacks = control->MeleeAttackButtons;
  const auto attack =
      std::ranges::find_if(attacks, [](const auto& button) { return button->Host()->IsActiveInScene(); });
  ASSERT_NE(attack, attacks.end());
  const Vector2 stick = Hands::MiddleOf(control->movingStick), blow = Hands::MiddleOf(*attack);
  hands.Touch(1, Down, stick);
  hands.Touch(2, Down, blow);
  player.Look();
  const auto hasKilled = [&hero] { return hero->tally.KoCount > 0; };
  for (int frame = 0; frame < 6000 && !hasKilled() && !Global::IsGameOver; ++frame) {
    const Ref<Character> target = hero->TargetCharacter();
    Vector2 push;
    if (target) {
      const Vector3 way = Flat(target->Host()->Position() - hero->Host()->Position());
      const Ref<SceneObject> eye = battle.PlayerCamera->Host();
      const Vector3 goal = Length(way) > 1.5f ? Normalize(way) : Vector3{};
      push = Vector2{Dot(goal, FlatDirection(eye->Right())), Dot(goal, FlatDirection(eye->Forward()))} * 100;
    }
    hands.Touch(1, Moved, stick + push);
    if (frame % 100 == 0) {
      for (const auto& skill : control->skillButtons) {
        if (!skill->Host()->IsActiveInScene() || !skill->IsSkillEnableState) continue;
        const Vector2 place = Hands::MiddleOf(skill);
        hands.Touch(2, Up, blow);
        hands.Touch(3, Down, place);
        player.Look();
        hands.Touch(3, Up, place);
        hands.Touch(2, Down, blow);
        break;
      }
    }
    player.Look();
  }
  EXPECT_TRUE(hasKilled()) << hero->tally.GivenDamageSum << " damage given, " << hero->Battle->HealthPoint() << " left";
}

}  // namespace
