/*
 * Lets every hero and monster of the tables strike from nearly the end of its stated range and
 * expects each blow to cost the victim health. `TryAll` goes through one character's attacks and
 * skills; for each of them `Face` sets both in place with the victim unhurt, and `ExpectHit` waits
 * for the loss. Heroes strike the crab, monsters strike the hero. Looks are loaded, since blows
 * depend on motions and weapons.
 */
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/stats/StatusManager.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"
#include "tests/battle/BeachTest.h"

#include <filesystem>

namespace {

// Who decides for a character trusts the ranges of the tables: if one is too long, the character strikes
// the air before its enemy's feet, again and again.
class BlowsTest : public BeachTest {
 protected:
  // So much that the victim should outlive a blow, and any loss shows as a difference from it.
  static constexpr int kHealth = 1000000;

  BlowsTest() : BeachTest(true) {
    namespace fs = std::filesystem;
    for (const char* const kind : {"Characters", "Companions", "Monsters", "Weapons"}) {
      for (const auto& folder : fs::directory_iterator(fs::path(CONTENT_FOLDER) / "resources" / kind))
        AddContent(kind / folder.path().filename(), true);
    }
    AddContent("Bullets", true);
  }

  // Sets `victim` before `one`, so that `range` is between their bodies.
  void Face(const Ref<Character>& one, const Ref<Character>& victim, float range) {
    const Vector3 place = Level::IngameManager()->BlueTeamSpawnPoint->GetSpawnPosition();
    one->Host()->SetPosition(place);
    one->Host()->SetRotation({});
    // Ranges count from body to body, so both boundaries are added: with 0.5 and 1 a range of 2
    // puts the origins 3.5 m apart.
    victim->Host()->SetPosition(place + Vector3{0, 0, one->Boundary() + victim->Boundary() + range});
    victim->Host()->SetRotation(FromEuler({0, 180, 0}));
    // The maximum is raised first, so that the health set next fits under it.
    victim->StatusManager->HPControl.SetMaxHP(kHealth);
    victim->Battle->SetHealthPoint(kHealth);
    one->StatusManager->Damage().weapon = {80, 90, 110};
    one->SetTargetCharacter(victim);
    one->Battle->SetTargetBodyCollider(victim->Battle->TargetEnableBodyColliders().front());
    Run(0.3);
  }

  void ExpectHit(const Ref<Character>& victim, const std::string& what) {
    // Waits up to 6 s and stops at the first loss. The 3 s at the end give the blow time to finish
    // before the next one is set up.
    for (int i = 0; i < 60 && victim->Battle->HealthPoint() == kHealth; ++i) Run(0.1);
    EXPECT_LT(victim->Battle->HealthPoint(), kHealth) << what;
    Run(3);
  }

  // From nearly as far as the tables allow; the beach is 14 m deep.
  void TryAll(const Ref<Character>& one, const Ref<Character>& victim) {
    // A range of 3 at a scale of 1.5 gives 0.95 * 4.5 = 4.275 m, and one of 20 is held to 0.95 *
    // 14 = 13.3 m.
    const auto far = [&](float most) { return 0.95f * std::min(most * one->ScaleFactor(), 14.f); };
    // Goes over a copy, because the battle runs inside the loop and may change the list.
    for (const auto& attack : std::vector(one->Battle->Attacks)) {
      if (!attack->Info->isAttackTrigger) continue;
      Face(one, victim, far(attack->Info->validMaxDistance()));
      one->Battle->RunAttack(attack, true);
      ExpectHit(victim, one->displayName + ": " + attack->Info->Trigger.name);
    }
    for (const auto& skill : std::vector(one->Battle->Skills)) {
      // A skill without attacks costs nobody health, so there is nothing to measure.
      if (skill->Attacks.empty()) continue;
      Face(one, victim, far(skill->Info->validMaxDistance));
      // Filled up before each skill, so that what the last one cost doesn't keep this one from
      // starting.
      one->Battle->SetMana(1000);
      one->Battle->SetSkillPoint(100);
      one->Battle->UseSkill(skill, one->Host()->Forward(), true);
      ExpectHit(victim, one->displayName + ": skill " + std::to_string(skill->Info->skill_Id));
    }
  }
};

TEST_F(BlowsTest, EachReachesAsFarAsItsRangeSays) {
  for (const auto& row : TBL::CharacterTable::Character::Rows()) {
    CharacterRequest request;
    request.id = row.character_id;
    request.level = 5;
    const auto given = Ask(request);
    RunUntil([&] { return given->count > 0; });
    const Ref<Character> one = given->character;
    Enter(one, CharacterTeam::BlueTeam, Level::IngameManager()->BlueTeamSpawnPoint);
    Run(1);
    one->Battle->Skills.clear();
    // Replaces the skills from the request with all of the row's, so that each is tried; the
    // battle state is then set up again for the new list.
    SkillInfoHelper::Create(*one, std::vector<int>(row.Skill_Info.begin(), row.Skill_Info.end()));
    one->Battle->InitializeBattleState();
    TryAll(one, crab);
    SetActive(one, false);
  }
  for (const auto& row : TBL::MonsterTable::Monster::Rows()) {
    const auto given = AskMonster(row.Monster_ID, 105);
    RunUntil([&] { return given->count > 0; });
    const Ref<Character> one = given->character;
    Enter(one, CharacterTeam::RedTeam, Level::IngameManager()->RedTeamSpawnPoint);
    Run(1);
    TryAll(one, hero);
    // Takes it out of the battle before the next one enters, so that it can't strike or be struck.
    SetActive(one, false);
  }
}

}  // namespace
