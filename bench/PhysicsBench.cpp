/*
 * Times character movement, a physics step and cloth. Battlefield builds the ground and the
 * fighters and lets them settle in its constructor; Walk then moves the controllers and Breathe
 * the bones. One benchmark times Walk itself, while the step benchmark moves everything with the
 * clock paused and times only what physics does about it. The cloak needs no battlefield and is
 * updated directly.
 */
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Cloth.h"
#include "engine/physics/Physics.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

// A battlefield of 20,000 triangles, 100 m wide, with hills; and 100 fighters on it, each with 5 body colliders on
// bones.
class Battlefield {
 public:
  explicit Battlefield(int bodies) {
    world.files.contentFolder = CONTENT_FOLDER;
    RegisterEngineTypes();
    const Ref<SceneObject> ground = SceneObject::Create("Ground");
    ground->SetLayer(LayerNumber("Ground"));
    const auto mesh = ground->Add<MeshCollider>();
    for (int z = 0; z <= 100; ++z) {
      for (int x = 0; x <= 100; ++x) {
        const auto fx = static_cast<float>(x - 50), fz = static_cast<float>(z - 50);
        mesh->vertices.push_back({fx, 0.5f * std::sin(fx * 0.4f) * std::cos(fz * 0.3f), fz});
        // The last row and column have vertices but start no cell: 101 x 101 vertices make 100 x
        // 100 cells of two triangles.
        if (x == 100 || z == 100) continue;
        const auto at = static_cast<std::uint32_t>(z * 101 + x);
        // With x = 2 and z = 1, at is 103, and the cell gets the triangles 103, 204, 104 and 104,
        // 204, 205. The 101 is the number of vertices in a row and must match the loops above.
        for (const std::uint32_t corner : {0u, 101u, 1u, 1u, 101u, 102u}) mesh->indices.push_back(at + corner);
      }
    }
    mesh->Changed();
    for (int i = 0; i < 100; ++i) {
      const Ref<SceneObject> fighter = SceneObject::Create("Fighter");
      fighter->SetLayer(LayerNumber(i % 2 ? "Friend" : "Enemy"));
      // A grid of 10 by 10, 4 m apart: fighter 37 stands at x = 8, z = -8. A height of 2 is above
      // the hills, which reach 0.5 at most.
      fighter->SetPosition({static_cast<float>(i % 10 * 4 - 20), 2, static_cast<float>(i / 10 * 4 - 20)});
      const auto controller = fighter->Add<CharacterController>();
      controller->radius = 0.3f, controller->height = 1.8f, controller->center = {0, 0.9f, 0};
      controller->Changed();
      controllers.push_back(controller);
      for (int k = 0; k < bodies; ++k) {
        const Ref<SceneObject> bone = SceneObject::Create("Bone", fighter);
        bone->SetLayer(LayerNumber(i % 2 ? "FriendBody" : "EnemyBody"));
        bone->SetLocalPosition({0, 0.3f * static_cast<float>(k), 0});
        const auto body = bone->Add<SphereCollider>();
        body->radius = 0.2f, body->isTrigger = true;
        body->Changed();
        bones.push_back(bone);
      }
    }
    // Each walk goes down by up to 0.1, so 60 of them are more than enough to bring the fighters
    // from 2 to the ground before anything is timed.
    for (int i = 0; i < 60; ++i) Walk(i);
  }

  void Walk(int frame) {
    // The direction turns by 0.02 rad a frame, a full circle in about 314 frames. With steps of
    // 0.08 that circle has a radius of about 4 m, so nobody leaves the field in a long run.
    const float angle = static_cast<float>(frame) * 0.02f;
    for (const auto& controller : controllers)
      controller->Move({0.08f * std::cos(angle), -0.1f, 0.08f * std::sin(angle)});
  }
  void Breathe(int frame) {
    // Odd frames undo what even frames did, so each bone moves every time but does not drift away.
    for (const auto& bone : bones)
      bone->SetLocalPosition(bone->LocalPosition() + Vector3{0, frame % 2 ? 0.01f : -0.01f, 0});
  }

  World world;
  std::vector<Ref<CharacterController>> controllers;
  std::vector<Ref<SceneObject>> bones;
};

void MoveCharacters(benchmark::State& state) {
  Battlefield field(0);
  int frame = 0;
  for (auto _ : state) field.Walk(frame++);
  if (!field.controllers[0]->IsGrounded()) state.SkipWithError("they fell through the ground");
}
BENCHMARK(MoveCharacters)->Unit(benchmark::kMicrosecond);

// What one fixed step costs: their places are brought up to date, then pairs are found and contacts told.
void StepPhysics(benchmark::State& state) {
  Battlefield field(5);
  int frame = 0;
  for (auto _ : state) {
    state.PauseTiming();
    field.Walk(frame);
    field.Breathe(frame++);
    state.ResumeTiming();
    // Argument 1 times only Ready, argument 0 the whole Step; the difference is roughly the cost
    // of pairs and contacts.
    if (state.range(0)) field.world.Physics().Ready();
    if (!state.range(0)) field.world.Physics().Step(0.02f);
  }
  state.SetLabel(state.range(0) ? "places only" : "whole step");
}
BENCHMARK(StepPhysics)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace

// A frame of a cloak that flies behind somebody who turns.
static void Cloak(benchmark::State& state) {
  World world;
  RegisterEngineTypes();
  const Ref<Cloth> cloth = SceneObject::Create("Cloak")->Add<Cloth>();
  float turned = 0;
  for (auto _ : state) {
    // Set by hand, since LateUpdate is called here without RunFrame.
    world.time.delta = 1 / 60.f;
    cloth->Host()->SetRotation(FromEuler({0, turned += 3, 0}));
    cloth->LateUpdate();
  }
}
BENCHMARK(Cloak);
