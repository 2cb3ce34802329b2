/*
 * Loads the beach, starts a battle and builds plain characters by hand, without asking for any
 * from the tables. The constructor makes one skeleton with two clips and one animator controller,
 * which all characters from `Make` share. `Make` puts the parts of a character together,
 * initializes it and enters it in the battle's lists, so it is ready to act when it is returned.
 */
#pragma once
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/CharacterKinds.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "engine/Template.h"
#include "engine/animation/Animator.h"
#include "engine/behaviour/BehaviourTreeOwner.h"
#include "engine/physics/CharacterController.h"
#include "tests/battle/BattleTest.h"

// A battle on the sample game's beach. Its characters are plain: a capsule, a body to hit, and one clip, which runs 5
// metres a second at a "ForwardSpeed" of 1.
class BattlefieldTest : public BattleTest {
 protected:
  BattlefieldTest() {
    // Without this the load of the scene would take the managers away with the old one.
    KeepAcrossScenes(Global::SceneObject());
    // The lambda captures nothing, and has to stay so: the closure is gone after this statement,
    // while its coroutine still runs.
    Global::StartCoroutine([]() -> Task { co_await std::make_shared<SceneLoad>("Battle_FishMarket"); }());
    RunUntil([] { return Level::IngameManager() != nullptr; });
    Global::IsGameStart = true;
    battle().SetIsInBattle(true);

    AnimationClip stand{.name = "Stand", .length = 1, .loops = true};
    AnimationClip run{.name = "Run", .length = 1, .loops = true};
    // 31 positions make 30 steps over one second, and the last lies at 30 / 6 = 5 m.
    for (int i = 0; i <= 30; ++i) {
      stand.rootPositions.push_back({});
      run.rootPositions.push_back({0, 0, static_cast<float>(i) / 6});
    }
    motions_ =
        std::make_unique<MotionSet>("Test", std::vector<MotionSet::Bone>{{"Root", -1, {}}, {"Hips", 0, {0, 1, 0}}},
                                    std::vector<AnimationClip>{stand, run});
    controller_ = std::make_unique<AnimatorController>(
        "Test",
        R"({"clips": "", "triggers": ["Jump", "Dodge"], "bools": ["IsMoving", "IsOnGround", "IsDashSkip"],
            "floats": {"ForwardSpeed": 0, "RightwardSpeed": 0, "TargetAngle": 0, "UpVelocity": 0},
            "states": {"Move": {"clip": "Stand 0, Run 1 by ForwardSpeed"}}})",
        [](std::string_view) { return "{}"; }, [this](std::string_view) { return Ref(motions_.get()); });
  }

  static IngameManager& battle() { return *Level::IngameManager(); }

  // The AI, the animator and the body are added before the character itself, and the health is set
  // before `InitializeForIngame`, so that it finds them. The team decides which list the character
  // joins: blue goes to the companions, any other to the enemy's summons.
  template <class Kind = PlayerMeleeCharacter>
  Ref<Character> Make(const Vector3& place, CharacterTeam team = CharacterTeam::BlueTeam) {
    const Ref<SceneObject> host = SceneObject::Create("Somebody");
    host->SetPosition(place);
    host->Add<BehaviourTreeOwner>();
    host->Add<AI::AIController>();
    const Ref<SceneObject> model = SceneObject::Create("Model", host), root = SceneObject::Create("Root", model);
    SceneObject::Create("Hips", root)->SetLocalPosition({0, 1, 0});
    model->Add<Animator>();
    const Ref<SceneObject> body = SceneObject::Create("Body", host);
    body->Add<BodyCollider>();
    body->Add<CapsuleCollider>();
    body->SetLocalPosition({0, 1, 0});
    const Ref<Character> character = host->Add<Kind>();
    character->characterTeam = team;
    // No table gives this character its health, so it gets 100 here.
    character->StatusManager->HPControl.Init(100);
    character->InitializeForIngame();
    character->IsCheckingGroundBound = true;
    character->Animation->InitializeBaseAnimator();
    model->Get<Animator>()->SetController(Ref(controller_.get()));
    (team == CharacterTeam::BlueTeam ? battle().AllyCompanions : battle().EnemySummons).push_back(character);
    // The lists were changed directly, so the battle has to gather its characters anew.
    battle().UpdateAllCharacters();
    return character;
  }

 private:
  // Both are owned here and only referred to elsewhere. The controller reaches the motions through
  // its callback, so it is declared after them and destroyed first.
  std::unique_ptr<MotionSet> motions_;
  std::unique_ptr<AnimatorController> controller_;
};
