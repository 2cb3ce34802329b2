/*
 * Tests what is drawn over a battle: health gauges, arrows towards enemies out of view, and
 * floating numbers. The fixture shows the three managers on one page and fixes the camera behind
 * the hero, so a place in the world always falls on the same spot of the screen. Enemies are
 * registered with the managers as they are made, and their widgets are then looked up by the
 * character's id.
 */
#include "battle/camera/PlayerCamera.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameSetting.h"
#include "screens/battle/marks/CharacterIndicatorManagerWidget.h"
#include "screens/battle/marks/HpGaugeManagerWidget.h"
#include "screens/battle/marks/ImageNumberWidget.h"
#include "screens/battle/marks/TextEffectManager.h"
#include "tests/screens/BattleDisplay.h"

#include <numbers>

namespace {

// The player at the origin, seen from behind.
class BattleMarksTest : public BattleDisplayTest {
 protected:
  // The page comes first, because MakeEnemy finds the managers through CurrentIngameSetting once
  // they are up.
  BattleMarksTest() {
    display = Show("  HpGaugeManagerWidget bleed\n  CharacterIndicatorManagerWidget bleed\n  TextEffectManager bleed");
    hero = Make({0, 0.05f, 0});
    battle().PlayerCharacter = hero;
    hero->Host()->Add<PlayerController>();
    // Switched off so that it doesn't move the camera away from the place set below.
    SetEnabled(battle().PlayerCamera, false);
    const Ref<SceneObject> eye = battle().PlayerCamera->Host();
    eye->SetPosition({0, 3, -8});
    eye->SetRotation(FromEuler({10, 0, 0}));
  }
  // Registers the enemy with the gauges and the arrows by hand, then runs on so that both have
  // placed their widgets before a test looks.
  Ref<Character> MakeEnemy(const Vector3& place) {
    const Ref<Character> enemy = Make<MonsterCharacter>(place, CharacterTeam::RedTeam);
    if (const auto gauges = CurrentIngameSetting().HpGuageManager) gauges->Create(enemy);
    if (const auto marks = CurrentIngameSetting().CharacterIndicatorManager) marks->Create(enemy);
    Run(0.04);
    return enemy;
  }
  // False both when there is no gauge for the id and when it is there but hidden.
  bool HasGauge(const Ref<Character>& character) const {
    const auto gauge = display->GetBelow<HpGaugeManagerWidget>()->GetWidget(character.Id());
    return gauge && gauge->Host()->IsActiveInScene();
  }
  bool HasArrow(const Ref<Character>& character) const {
    const auto mark = display->GetBelow<CharacterIndicatorManagerWidget>()->GetWidget(character.Id());
    return mark && mark->indicatorGameObject->IsActiveInScene();
  }

  Ref<SceneObject> display;
  Ref<Character> hero;
};

TEST_F(BattleMarksTest, GaugesFloatOverEnemiesThatAreSeenAndNotAimedAt) {
  const Ref<Character> nearest = MakeEnemy({0, 0.05f, 3});
  // The camera stands at z = -8 and looks towards positive z, so the crab at z = 6 is in view and
  // the enemy at z = -9 is behind the camera.
  const Ref<Character> crab = MakeEnemy({2, 0.05f, 6}), behind = MakeEnemy({0, 0.05f, -9});
  EXPECT_EQ(hero->TargetCharacter(), nearest);
  EXPECT_FALSE(HasGauge(nearest));  // the page shows that one's health
  EXPECT_TRUE(HasGauge(crab) && !HasArrow(crab));
  EXPECT_TRUE(!HasGauge(behind) && HasArrow(behind));
  const auto gauge = display->GetBelow<HpGaugeManagerWidget>()->GetWidget(crab.Id());
  const Vector2 place = MiddleOf(gauge->Host());
  EXPECT_GT(place.x, 640);  // over its head, to the right of the middle
  crab->StatusManager->HPControl.Init(200);
  crab->Battle->SetHealthPoint(50);
  Run(0.02);
  // 50 of 200 health is 0.25. The main bar jumps there at once, while the delayed one is still
  // above half after 0.02 seconds.
  EXPECT_EQ(gauge->hpGaugeSprite->fillAmount, 0.25f);
  EXPECT_GT(gauge->hpGaugeDelaySprite->fillAmount, 0.5f);  // follows
  hero->SetTargetCharacter(crab);
  Run(0.04);
  EXPECT_TRUE(HasGauge(nearest) && !HasGauge(crab));
  // It isn't aimed at any more, so only its death can hide the gauge.
  nearest->Battle->IsDeathState = true;
  Run(0.04);
  EXPECT_FALSE(HasGauge(nearest));
}

TEST_F(BattleMarksTest, ArrowsPointOutwards) {
  // Neither stands exactly to the side or behind. Seen from the camera, the first is 9 to the left
  // and 4.3 ahead, the second 1.3 to the right and 2 behind, yet their arrows have to give a clean
  // 90 and 180 degrees.
  const Ref<Character> left = MakeEnemy({-9, 0.05f, -3.7f}), behind = MakeEnemy({1.3f, 0.05f, -10});
  const auto angleOf = [this](const Ref<Character>& character) {
    const auto mark = display->GetBelow<CharacterIndicatorManagerWidget>()->GetWidget(character.Id());
    // For a turn about z alone, z and w are the sine and cosine of half the angle, hence the
    // factor 2. An arrow at 0 points up and turns to the left.
    return std::lround(
        2 *
        std::atan2(mark->indicatorImage->Host()->LocalRotation().z, mark->indicatorImage->Host()->LocalRotation().w) *
        180 / std::numbers::pi);
  };
  EXPECT_EQ(angleOf(left), 90);
  EXPECT_EQ(angleOf(behind), 180);
}

TEST_F(BattleMarksTest, NumbersOfOneMomentStandClearOfEachOther) {
  const auto texts = CurrentIngameSetting().TextEffectManager;
  ASSERT_TRUE(texts);
  for (int i = 0; i < 3; ++i) texts->AddTextEffect(TextEffectType::General, "1,204", {0, 1, 4}, true, false);
  world.RunFrame(0.001);
  std::vector<Box*> shown;
  // These pointers hold only as long as the effects live, so they aren't used after the Run below.
  for (const auto& text : display->GetAllBelow<TextEffectWidget>()) shown.push_back(text->Host()->Get<Box>().Get());
  ASSERT_EQ(shown.size(), 3u);
  for (std::size_t i = 1; i < 3; ++i) {
    EXPECT_GT(std::abs(shown[i]->ScreenPosition().y - shown[i - 1]->ScreenPosition().y), 12);
  }
  Run(1);
  EXPECT_TRUE(display->GetAllBelow<TextEffectWidget>().empty());
}

TEST_F(BattleMarksTest, APrefixStandsRightBeforeTheNumber) {
  const auto number = Show("  ImageNumberWidget shown\n    prefixImageInfos: shown")->GetBelow<ImageNumberWidget>();
  const Ref<Box> prefix = number->prefixImageInfos[0]->Host()->Get<Box>();
  for (const int value : {7, 1204}) {
    number->SetNumber(value);
    // Digits are stored from the right: 7 starts at index 0 and 1204 at index 3. The prefix has to
    // move along with the length of the number.
    const Ref<Image> first = number->numberImages[std::to_string(value).size() - 1];
    EXPECT_EQ(prefix->ScreenPosition().x + prefix->Size().x, first->Host()->Get<Box>()->ScreenPosition().x) << value;
  }
}

}  // namespace
