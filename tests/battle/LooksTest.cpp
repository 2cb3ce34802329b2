/*
 * Checks what a dressed character shows and lets hear in a battle: weapons with their trails, body
 * parts and colours, a lamp that breaks off, footsteps, and the events that clips send. The cases
 * share the fixture's hero and crab and reach the models through the character's Part, Battle,
 * Animation and Movement. Characters and parts arrive only after some frames, so a case asks
 * first, then runs frames until the answer is there, and only then looks. Bodies that are given
 * back can be used again, which is why several checks look for traces of the former use.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/MotionStates.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/DestructableBody.h"
#include "battle/movement/CharacterMovement.h"
#include "core/SoundObject.h"
#include "engine/graphics/Renderer.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "tests/battle/BeachTest.h"

namespace {

class LooksTest : public BeachTest {
 protected:
  LooksTest() : BeachTest(true) {}
};

TEST_F(LooksTest, ABladeLeavesATrailWhileItsBlowFalls) {
  const Ref<AttackCollider> sabre = hero->Battle->UsingWeaponInfos[2]->WeaponAttackCollider;
  hero->Battle->RunAttack("MeleeAttack", true);
  // Starting the attack isn't enough: the trail waits for the part of the motion in which the blow
  // falls, and ends within the 1.5 seconds run below.
  EXPECT_FALSE(sabre->trailEffect->IsActive());
  RunUntil([&] { return sabre->trailEffect->IsActive(); });
  EXPECT_TRUE(sabre->trailEffect->Host()->Get<AudioSource>()->IsPlaying());
  Run(1.5);
  EXPECT_FALSE(sabre->trailEffect->IsActive());
}

TEST_F(LooksTest, OnlyTheWeaponsOfItsSetAreShownAndInUse) {
  const auto& inUse = hero->Battle->UsingWeaponInfos;
  // These are copies, because inUse refers to the live slots and slot 2 is emptied by the change
  // of set.
  const std::shared_ptr<WeaponInfo> right = inUse[2], left = inUse[1];
  ASSERT_TRUE(right && left);
  // The new set names the left weapon only. The right one leaves its slot and is hidden but not
  // destroyed, so going back to set 0 brings the very same WeaponInfo.
  hero->Part->WeaponSets.push_back({"OneHand", {"LeftHandWeapon"}});
  hero->Part->ChangeWeaponSet("OneHand");
  EXPECT_FALSE(inUse[2]);
  EXPECT_FALSE(right->weaponObject->IsActiveSelf());
  EXPECT_EQ(inUse[1], left);
  hero->Part->ChangeWeaponSet(0);
  EXPECT_EQ(inUse[2], right);
  EXPECT_TRUE(right->weaponObject->IsActiveSelf());
  hero->Part->ChangeWeaponSet(7);  // there is none
  EXPECT_EQ(inUse[2], right);
}

TEST_F(LooksTest, InACrowdOnlyThePlayerAndHisEnemiesAreFine) {
  CharacterRequest request;
  request.id = 2;
  const auto asked = Ask(request);
  RunUntil([&] { return asked->count > 0; });
  const Ref<Character> companion = asked->character;
  Level::IngameManager()->AllyCompanions = {companion};
  Level::IngameManager()->UpdateAllCharacters();
  const auto isCoarse = [](const Ref<Character>& one) {
    // The check for an empty list matters: all_of holds for no renderers at all, and a body
    // without any would pass as coarse.
    const auto renderers = one->Host()->GetAllBelow<Renderer>(Visit::All);
    return !renderers.empty() && std::ranges::all_of(renderers, [](const auto& each) { return each->isAlwaysCoarse; });
  };
  characters().SetCharacterLodLow();
  EXPECT_TRUE(isCoarse(companion));
  EXPECT_FALSE(isCoarse(hero));
  EXPECT_FALSE(isCoarse(crab));
  characters().ReleaseCharacter(companion);
  EXPECT_FALSE(isCoarse(companion)) << "the next screen shows it from near";
}

TEST_F(LooksTest, ANewerPartOvertakesOneThatStillLoads) {
  // Both changes of the same slot start with no frame between them, so they load side by side. The
  // later request has to win, whichever is ready first; if both bodies were put on, the set below
  // would hold four names.
  for (const char* part : {"Characters/Melee/Melee_Body_002", "Characters/Melee/Melee_Body_003"})
    Global::StartCoroutine(hero->Part->SetCharacterPart("Body", part, 0));
  Run(0.5);
  std::set<std::string> worn;
  for (const CharacterPartInfo& part : hero->Part->characterPartInfos) worn.insert(part.partObject->Name());
  EXPECT_TRUE(worn.contains("Melee_Body_003(Clone)"));
  EXPECT_EQ(worn.size(), 3u) << "a face, hair and one body";
}

TEST_F(LooksTest, TheLampOfTheLampEaterFallsOffAndGrowsBack) {
  AddContent("Monsters/LampEater", true);
  const auto given = AskMonster(1008, 310);
  RunUntil([&] { return given->count > 0; });
  const Ref<Character> eater = given->character;
  Enter(eater, CharacterTeam::RedTeam, Level::IngameManager()->RedTeamSpawnPoint);
  const Ref<BodyCollider> lamp = eater->Battle->partBodyColliders.at(0);
  ASSERT_EQ(lamp->DestructableBodies.size(), 1u);
  const Ref<Renderer> shown = lamp->DestructableBodies[0]->Host()->Get<Renderer>();
  eater->Battle->SetWeakPoints("Lamp");
  // Damage of the full health breaks the lamp in one blow. Its own renderer is only switched off,
  // while the piece that falls is a separate DestructedBody; thus the lamp can be shown again.
  lamp->SelfDamage(hero, lamp->MaxHealthPoint());
  RunUntil([&] { return !shown->IsEnabled(); });
  const Ref<DestructedBody> debris = FindInScenes<DestructedBody>();
  ASSERT_TRUE(debris);
  const float height = debris->Host()->Position().y;
  Run(1);
  EXPECT_LT(debris->Host()->Position().y, height - 1);
  // At this speed the health is back well within the half second, and the renderer is switched on
  // with it.
  lamp->healthPointRestoreRatioSpeed = 10;
  Run(0.5);
  EXPECT_TRUE(shown->IsEnabled());
}

// Neither what the player has chosen for himself, nor the colour of whoever had the model before.
TEST_F(LooksTest, WhoeverTellsNothingOfHisLooksHasThoseOfHisRow) {
  CharacterRequest request;
  request.id = 2;
  // Asks for a character, writes down his parts in order and gives him back, so that the next call
  // may get the same body. Fourteen letters of a name reach to the end of its number, as in
  // "Melee_Face_002", and cut off what follows. A part counts as red if its red is more than one
  // and a half times its green.
  const auto look = [&] {
    const auto given = Ask(request);
    RunUntil([&] { return given->count > 0; });
    std::string seen;
    for (const CharacterPartInfo& part : given->character->Part->characterPartInfos) {
      const Color colour = part.partObject->GetBelow<Renderer>(Visit::All)->values.GetColor("_SkinColor");
      seen += part.partObject->Name().substr(0, 14) + (colour.r > 1.5f * colour.g ? " red, " : ", ");
    }
    characters().ReleaseCharacter(given->character);
    return seen;
  };
  const auto chosen = std::make_shared<Database::game::t_character>();
  chosen->character_id = 2;
  // 1002 leads to face 002 and 2001 to hair 001; the third value is the colour, which turns up on
  // the hair alone.
  chosen->customize_data = {1002, 2001, 0xff0000ff};
  Global::DataManager()->InitGameDataTables();
  Global::DataManager()->GameDataTable()->m_t_character = chosen;
  request.characterInfoForMulti = std::make_shared<GameSlice::DisplayGameTables>();
  request.characterInfoForMulti->m_t_character = chosen;
  EXPECT_EQ(look(), "Melee_Face_002, Melee_Hair_001 red, Melee_Body_001, ");
  // The player's own table still holds the chosen looks, so this finds out whether a request
  // without looks wrongly falls back to them, or keeps the red of the call before.
  request.characterInfoForMulti = nullptr;
  EXPECT_EQ(look(), "Melee_Face_001, Melee_Hair_001, Melee_Body_001, ");
}

// As viewers do that show a model by itself.
TEST_F(LooksTest, ACopyOfADressedCharacterWearsTheSame) {
  // Counts the renderers that could really draw this character: active, with a mesh, and with
  // every bone below his own object. A copy whose bones still pointed to the original's would
  // follow the wrong skeleton and isn't counted.
  const auto count = [](const Ref<Character>& character) {
    int seen = 0;
    for (const auto& renderer : character->Host()->GetAllBelow<SkinnedRenderer>()) {
      const bool hasBones = std::ranges::all_of(
          renderer->bones, [&](const Ref<SceneObject>& bone) { return bone && bone->IsBelow(*character->Host()); });
      seen += renderer->IsActiveAndEnabled() && renderer->mesh && hasBones ? 1 : 0;
    }
    return seen;
  };
  ASSERT_GE(count(hero), 3);
  const Ref<SceneObject> copy = Instantiate(hero->Host());
  EXPECT_EQ(copy->Get<Character>()->characterTableIDX, 2) << "screens place it by its row";
  EXPECT_EQ(count(copy->Get<Character>()), count(hero));
  // The copy's own start runs in these frames and must neither drop parts nor put them on twice.
  Run(0.5);
  EXPECT_EQ(count(copy->Get<Character>()), count(hero));
}

TEST_F(LooksTest, ATemplateIsSavedWithoutItsPartsAndWeaponsAndGetsThemAgain) {
  const auto count = [&] {
    std::ptrdiff_t found = 0;
    for (const CharacterPartInfo& part : hero->Part->characterPartInfos) found += part.partObject ? 1 : 0;
    for (const auto& weapon : hero->Part->WeaponInfos) found += weapon->weaponObject ? 1 : 0;
    return found;
  };
  const auto before = count();
  ASSERT_GE(before, 5);
  hero->PreProcessForSave(false);
  EXPECT_EQ(count(), 0);
  // The parts and weapons are loaded anew, so they come back some frames later and not within this
  // call.
  hero->PostProcessForSave(hero->Host()->Layer());
  RunUntil([&] { return count() == before; });
  // Handlers are called by name with a list of values: the first takes this one number, the second
  // refuses it.
  const Value delta = 0.02f;
  EXPECT_EQ(hero->NotifyToModuleHandler("UpdateForEditor", {&delta, 1}), "");
  EXPECT_NE(hero->NotifyToModuleHandler("PreProcessForSave", {&delta, 1}), "") << "it takes nothing";
}

// Enters and leaves states as an animator does: the new one comes first.
class Inside : public StateMachineBehaviorBase {
 public:
  int entered = 0, left = 0;

 private:
  void OnStateMachineEnterQH(Animator&, int) override { ++entered; }
  void OnStateMachineExitQH(Animator&, int) override { ++left; }
};

TEST_F(LooksTest, AMachineIsEnteredAndLeftOnceForAllItsStates) {
  Animator& animator = *hero->Animation->BaseAnimator;
  Inside machine;
  // A change from one state to another inside the machine: two entries stand against one exit, so
  // a state is still open and the machine isn't left. Only the second exit closes the last one.
  machine.OnStateEnter(animator, {}, 0);
  machine.OnStateEnter(animator, {}, 0);
  machine.OnStateExit(animator, {}, 0);
  EXPECT_EQ(machine.entered, 1);
  EXPECT_EQ(machine.left, 0);
  machine.OnStateExit(animator, {}, 0);
  EXPECT_EQ(machine.left, 1);
}

TEST_F(LooksTest, FeetAreHeard) {
  const auto isHeard = [] {
    return std::ranges::any_of(FindAllInScenes<RandomSound>(),
                               [](const auto& step) { return step->Host()->template Get<AudioSource>()->IsPlaying(); });
  };
  Run(1);
  EXPECT_FALSE(isHeard());
  // The order to walk is given again at each check, since one step must fall before anything is
  // heard.
  RunUntil([&] {
    hero->Movement->Move(hero->Host()->Forward());
    return isHeard();
  });
}

TEST_F(LooksTest, EventsOfClipsActByTheirNames) {
  hero->Animation->OnAnimationEvent("Die,1");  // no event has this name
  // This event comes without the string it could carry, and the hero has to bear it.
  hero->Animation->OnAnimationEvent1String("ActivateTrail");
  hero->Animation->OnAnimationEvent1Float("SetProvokeRotatingTime,2.5");
  EXPECT_FALSE(hero->IsDead());
  EXPECT_FLOAT_EQ(hero->Battle->ProvokeRotatingRemainTime, 2.5f);
  // Text that is no number is read as 0 and replaces the 2.5 set before.
  hero->Animation->OnAnimationEvent1Float("SetProvokeRotatingTime,soon");
  EXPECT_FLOAT_EQ(hero->Battle->ProvokeRotatingRemainTime, 0);
  hero->Animation->OnAnimationEvent("Die");
  EXPECT_TRUE(hero->IsDead());
}

}  // namespace
