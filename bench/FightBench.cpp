/*
 * Times frames in which pairs of characters strike each other on a fixed beat, to find the cost of
 * collision checks and hits. The argument picks the run: 0 only stands, 1 strikes, 2 also shoots.
 * The loop itself drives each claw through Activate, SimpleHitCheck and Deactivate, and one Attack
 * is shared by all claws and arrows.
 */
#include "battle/actions/Attack.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/stats/StatusManager.h"
#include "bench/Field.h"
#include "core/RecycleObject.h"

#include <benchmark/benchmark.h>

// Takes an arrow from the pool and gives it the attack of the claw. It starts 5 behind the shooter
// and flies at 20, so it passes the shooter after 0.25 seconds and reaches a partner 1 ahead after
// 0.3. Velocity and lifetime are set each time, since a pooled arrow may have flown before.
// Initialize comes last, when the attack has been handed over.
static void Shoot(AttackCollider& claw, const Ref<SceneObject>& arrow, const std::shared_ptr<Attack>& attack) {
  const SceneObject& shooter = *claw.OwnerCharacter()->Host();
  const Ref<SceneObject> bullet =
      GetPooled(arrow, shooter.Position() + Vector3{0, 0.8f, 0} - shooter.Forward() * 5, shooter.Rotation());
  const auto striker = bullet->Get<AttackCollider>();
  claw.TransitionAttackInfo(attack, *striker, nullptr);
  bullet->Get<Rigidbody>()->velocity = shooter.Forward() * 20;
  bullet->Get<RecycleObject>()->lifeTime = 1;
  striker->Initialize();
}

// 100 crabs in pairs, with 5 volumes each. While they fight, each strikes twice a second with a claw that is on for
// 0.2 seconds and also tests the space ahead; in the last run each blow comes with an arrow. What fighting costs a
// frame is the difference to those who only stand.
static void Fighters(benchmark::State& state) {
  Field field;
  const Ref<SceneObject> crab = field.Template("Monsters/ReefCrab/ReefCrab");
  const Ref<SceneObject> arrow = SceneObject::CreateOutside("Arrow");
  arrow->Add<SphereCollider>()->radius = 0.1f;
  arrow->Add<Rigidbody>()->useGravity = false;
  arrow->Add<AttackCollider>()->isRangeAttackAutoDestroyOnCollision = true;
  struct Fighter {
    Ref<Character> character;
    Ref<AttackCollider> claw;
  };
  std::vector<Fighter> fighters;
  const auto attack = std::make_shared<Attack>();
  // Without a knock back the blows don't push the pairs out of each other's reach.
  attack->Info->knockBackMotionType = KnockBackMotionType::None;
  attack->Info->knockBackUpPower = 0;
  for (int i = 0; i < 100; ++i) {
    // Both of a pair get the same place here: 46 and 47 give x = 23 % 10 * 5 = 15 and z = 2 * 5 =
    // 10. The odd one then stands 1 further along z and is turned by 180 degrees to face its
    // partner.
    const auto x = static_cast<float>(i / 2 % 10 * 5), z = static_cast<float>(i / 20 * 5);
    const Ref<SceneObject> object =
        Instantiate(crab, {x, 0.5f, z + (i % 2 ? 1.f : 0.f)}, FromEuler({0, i % 2 ? 180.f : 0.f, 0}));
    const auto character = object->Get<Character>();
    character->characterTeam = i % 2 ? CharacterTeam::RedTeam : CharacterTeam::BlueTeam;
    for (int k = 0; k < 4; ++k) {
      const auto part = SceneObject::Create("Part", object);
      part->SetLocalPosition({0, 0.3f, 0.1f * static_cast<float>(k)});
      part->Add<SphereCollider>()->radius = 0.2f;
      part->Add<BodyCollider>();
    }
    character->InitializeForIngame();
    character->StatusManager->HPControl.Init(1'000'000'000);
    const auto claw = character->Battle->FindBareHandAttackCollider("Claw");
    claw->SetCurrentAttack(attack);
    fighters.push_back({character, claw});
  }
  Level::IngameManager()->SetIsInBattle(true);
  const bool fights = state.range(0) != 0, shoots = state.range(0) == 2;
  std::int64_t frame = 0;
  std::size_t hits = 0;
  for (auto _ : state) {
    if (fights) {
      for (std::size_t i = 0; i < fighters.size(); ++i) {
        // A beat has 30 frames of 0.016 seconds, 0.48 in all, and i shifts it: fighter 29 first
        // strikes in frame 1. This spreads the blows, so that 3 or 4 of the 100 begin in each
        // frame.
        const auto beat = (frame + static_cast<std::int64_t>(i)) % 30;
        if (beat == 0) fighters[i].claw->Activate();
        if (beat == 0 && shoots) Shoot(*fighters[i].claw, arrow, attack);
        if (beat == 6) fighters[i].claw->SimpleHitCheck();
        if (beat != 12) continue;
        // Counted once per blow, at its end and before Deactivate. Only the lists of the claws are
        // added up.
        hits += fighters[i].claw->AlreadyHitCharacters().size();
        fighters[i].claw->Deactivate();
      }
    }
    field.world.RunFrame(0.016);
    ++frame;
  }
  state.counters["hits"] = benchmark::Counter(static_cast<double>(hits) / static_cast<double>(frame));
}
BENCHMARK(Fighters)->ArgName("fight")->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);
