/*
 * Tests the engine's physics through its components: characters that walk and are pushed, bodies,
 * triggers and casts. Box and Character build scene objects with colliders, and a Feeler on an
 * object writes down or passes on the contacts it is told of. Characters move as soon as Move is
 * called, whereas bodies move and triggers report in RunFrame, so some tests run frames and others
 * don't. Casts have to see a change of the scene without a frame between.
 */
#include "engine/physics/Physics.h"

#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/physics/CharacterController.h"

#include <gtest/gtest.h>

namespace {

// Writes down what it feels.
class Feeler : public Component, public ContactHandler {
 public:
  // One word for each event in the order they came, so that a missing or a doubled event shows in
  // the comparison.
  std::string felt;
  std::function<void(const ControllerHit&)> onHit;
  void OnTriggerEnter(const Ref<Collider>&) override { felt += "in "; }
  void OnTriggerExit(const Ref<Collider>&) override { felt += "out "; }
  // A normal that points mostly upwards means that the other thing lies below.
  void OnCollisionEnter(const Contact& contact) override { felt += contact.normal.y > 0.5f ? "ground " : "hit "; }
  void OnCollisionExit(const Ref<Collider>&) override { felt += "free "; }
  void OnControllerColliderHit(const ControllerHit& hit) override {
    if (onHit) onHit(hit);
  }
};

class PhysicsTest : public testing::Test {
 protected:
  PhysicsTest() {
    RegisterEngineTypes();
    RegisterComponent<Feeler, Component, ContactHandler>();
    world.files.contentFolder = CONTENT_FOLDER;
  }

  // The size is the full extent and the position the middle, so a box 1 high at -0.5 has its top
  // at 0. The fields are set after the component was added, and Changed makes the collider take
  // them over.
  Ref<BoxCollider> Box(Vector3 size, Vector3 position, std::string_view layer = "Default") {
    const Ref<SceneObject> object = SceneObject::Create("Box");
    object->SetPosition(position);
    object->SetLayer(LayerNumber(layer));
    const Ref<BoxCollider> box = object->Add<BoxCollider>();
    box->size = size;
    box->Changed();
    return box;
  }
  Ref<CharacterController> Character(Vector3 position) {
    const Ref<SceneObject> object = SceneObject::Create("Character");
    object->SetPosition(position);
    object->SetLayer(LayerNumber("Friend"));
    const Ref<CharacterController> character = object->Add<CharacterController>();
    // The centre is half the height above the object, so the object's position is that of the
    // feet.
    character->radius = 0.3f, character->height = 1.8f, character->center = {0, 0.9f, 0};
    character->Changed();
    object->Add<Feeler>();
    return character;
  }
  // Each step also goes down by 0.1, which keeps the character in touch with the ground. No frame
  // is run, so nothing but the character moves.
  void Walk(const Ref<CharacterController>& character, Vector3 by, int steps) {
    for (int i = 0; i < steps; ++i) character->Move(by + Vector3{0, -0.1f, 0});
  }

  World world;
};

TEST_F(PhysicsTest, ACharacterStandsSlidesAndClimbs) {
  Box({100, 1, 100}, {0, -0.5f, 0}, "Ground");
  Box({1, 4, 40}, {3, 2, 0}, "Wall");
  // Three steps with their tops at 0.2, 0.4 and 0.6, each 0.4 deep and adjoining the next.
  for (int i = 0; i < 3; ++i)
    Box({2, 0.2f * float(i + 1), 0.4f}, {-5, 0.1f * float(i + 1), 2 + 0.4f * float(i)}, "Wall");
  const Ref<BoxCollider> gentle = Box({2, 0.2f, 8}, {-10, 1, 0}, "Ground"),
                         steep = Box({2, 0.2f, 8}, {-15, 2, 0}, "Ground");
  gentle->Host()->SetRotation(FromEuler({-30, 0, 0})), steep->Host()->SetRotation(FromEuler({-60, 0, 0}));

  const Ref<CharacterController> walker = Character({0, 1, 0});
  Walk(walker, {}, 20);
  // The feet rest about 0.02 above the ground, the gap that is kept to all that is touched.
  EXPECT_NEAR(walker->Host()->Position().y, 0.02f, 0.01f);
  EXPECT_TRUE(walker->IsGrounded());
  Walk(walker, {0.1f, 0, 0.05f}, 60);  // along the wall
  // The wall's face is at 2.5, less the radius 0.3 and the gap 0.02. The z of 3 is the full 60
  // times 0.05, so the wall takes nothing from the way along it.
  EXPECT_NEAR(walker->Host()->Position().x, 2.18f, 0.01f);
  EXPECT_NEAR(walker->Host()->Position().z, 3, 0.05f);
  EXPECT_TRUE(walker->TouchedSides());

  // Remembers the highest point, as the climber may already have come down behind the obstacle
  // when its 60 steps are over. Each call has a new character, on a lane of its own.
  const auto highest = [&](Vector3 from) {
    const Ref<CharacterController> climber = Character(from);
    float top = 0;
    for (int i = 0; i < 60; ++i) Walk(climber, {0, 0, 0.1f}, 1), top = std::max(top, climber->Host()->Position().y);
    return top;
  };
  EXPECT_NEAR(highest({-5, 0.1f, 0}), 0.62f, 0.03f);  // steps
  EXPECT_GT(highest({-10, 0.1f, -4}), 1.5f);          // a slope
  EXPECT_LT(highest({-15, 0.1f, -2}), 1.1f);          // a cliff
}

TEST_F(PhysicsTest, ACharacterStaysInACorner) {
  Box({100, 1, 100}, {0, -0.5f, 0}, "Ground");
  const Ref<BoxCollider> left = Box({1, 3, 20}, {-2, 1.5f, 0}, "Wall"), right = Box({1, 3, 20}, {2, 1.5f, 0}, "Wall");
  // Turned against each other, the walls form a funnel that narrows in the direction of the walk.
  left->Host()->SetRotation(FromEuler({0, 30, 0})), right->Host()->SetRotation(FromEuler({0, -30, 0}));
  const Ref<CharacterController> walker = Character({0, 0, -2});
  Walk(walker, {0.02f, 0, 0.2f}, 100);
  const Vector3 corner = walker->Host()->Position();
  // Unhindered, 100 steps of 0.2 would lead from -2 to 18.
  EXPECT_LT(corner.z, 4);
  // The same push again must hardly move it: a character thrown from one wall to the other would
  // end elsewhere, and one that gives way a little each time would creep through.
  Walk(walker, {0.02f, 0, 0.2f}, 100);
  EXPECT_LT(Distance(walker->Host()->Position(), corner), 0.05f) << "it trembles or slips through";
}

TEST_F(PhysicsTest, FrozenBodiesFeelEachOther) {
  const auto frozen = [&](Vector3 position) {
    const Ref<SceneObject> object = Box({1, 1, 1}, position, "Default")->Host();
    const Ref<Rigidbody> body = object->Add<Rigidbody>();
    body->useGravity = false;
    // Unlike a box without a Rigidbody, a frozen one is still a body that can feel others of its
    // kind, but isn't moved by them.
    body->freezePositionX = body->freezePositionY = body->freezePositionZ = body->freezeRotation = true;
    return object->Add<Feeler>();
  };
  // The first two are 0.8 apart and 1 wide, so they overlap from the start. The third is far from
  // both and meets just the character.
  const Ref<Feeler> first = frozen({0, 0, 0}), second = frozen({0.8f, 0, 0}), third = frozen({5, 0, 0});
  Character({5, 0.4f, 0});
  for (int i = 0; i < 3; ++i) world.RunFrame(0.02);
  // One word after three frames: entering is told once and not again while the contact lasts.
  EXPECT_EQ(first->felt, "hit ");
  EXPECT_EQ(second->felt, "hit ");
  EXPECT_NE(third->felt, "") << "a character stands in it";
  // A body that is switched off can't report its leaving itself, so the one that remains has to be
  // told in the next frame.
  SetActive(second->Host(), false);
  world.RunFrame(0.02);
  EXPECT_EQ(first->felt, "hit free ");
}

TEST_F(PhysicsTest, AContactMayMoveOthersAndRemoveTheWall) {
  Box({100, 1, 100}, {0, -0.5f, 0}, "Ground");
  const Ref<BoxCollider> door = Box({0.2f, 3, 3}, {3, 1.5f, 0}, "Wall");
  const Ref<CharacterController> walker = Character({0, 0, 0}), pushed = Character({6, 0, 0});
  walker->Host()->Get<Feeler>()->onHit = [&](const ControllerHit& hit) {
    // Destroys the door in the middle of the move that hit it. The move must go on without
    // touching the dead collider, and the Ref to it turns false.
    if (hit.collider == door) Destroy(door->Host());
    // Moves another character from within the walker's own move. With 0.2 for each step of 0.1 it
    // stays ahead.
    if (hit.collider == pushed) pushed->Move(hit.moveDirection * 0.2f);
  };
  Walk(walker, {0.1f, 0, 0}, 90);
  EXPECT_FALSE(door);
  // The door would have stopped the walker at 3 - 0.1 - 0.3 - 0.02 = 2.58.
  EXPECT_GT(walker->Host()->Position().x, 7);
  EXPECT_GT(pushed->Host()->Position().x, walker->Host()->Position().x + 0.5f);

  // Now the character is switched off by its own hit, in the middle of Move. The remaining steps
  // call Move on a disabled controller and have to be harmless.
  walker->Host()->Get<Feeler>()->onHit = [&](const ControllerHit& hit) { SetEnabled(hit.controller, false); };
  Walk(walker, {0.1f, 0, 0}, 20);
  EXPECT_FALSE(walker->IsEnabled());
}

TEST_F(PhysicsTest, AMovingWallPushesAndABodyBelowTheCharacterDoesNot) {
  Box({100, 1, 100}, {0, -0.5f, 0}, "Ground");
  const Ref<CharacterController> walker = Character({0, 0, 0});
  const Ref<SceneObject> own = SceneObject::Create("Own", walker->Host());
  own->SetLayer(LayerNumber("Friend"));
  // This box sits at the feet of the character that carries it. If it counted as an obstacle, the
  // character would be pushed away by its own part.
  own->Add<BoxCollider>();
  const Ref<BoxCollider> wall = Box({1, 3, 3}, {-2, 1.5f, 0}, "Wall");
  for (int i = 0; i < 40; ++i) {
    // The wall is set to its new place and not moved by a velocity, so it may stand in the
    // character before the next Move, which then has to get out of it.
    wall->Host()->SetPosition(wall->Host()->Position() + Vector3{0.1f, 0, 0});
    Walk(walker, {}, 1);
  }
  // The wall goes from -2 to 2, its face is then at 2.5, and the radius adds 0.3.
  EXPECT_NEAR(walker->Host()->Position().x, 2.8f, 0.1f);
  EXPECT_NEAR(own->Position().x, walker->Host()->Position().x, 0.001f);
}

TEST_F(PhysicsTest, WhoIsPushedStaysWithinTheBoundary) {
  Box({100, 1, 100}, {0, -0.5f, 0}, "Ground");
  const Ref<SceneObject> boundary = SceneObject::Create("Boundary");
  boundary->SetLayer(LayerNumber("CharacterBound"));
  const Ref<MeshCollider> sheet = boundary->Add<MeshCollider>();
  // A single sheet at x = 2 without any thickness, made of two triangles.
  sheet->vertices = {{2, 0, -5}, {2, 0, 5}, {2, 5, 5}, {2, 5, -5}};
  sheet->indices = {0, 1, 2, 0, 2, 3};
  sheet->Changed();
  const Ref<CharacterController> walker = Character({0, 0, 0});
  const Ref<BoxCollider> giant = Box({1, 3, 3}, {-1, 1.5f, 0}, "Wall");
  for (int i = 0; i < 20; ++i) {
    giant->Host()->SetPosition(giant->Host()->Position() + Vector3{0.1f, 0, 0});
    Walk(walker, {}, 1);
  }
  // The giant's face ends at 1.5 and would push the walker to 1.8, but the sheet lets it go no
  // further than 2 - 0.3 = 1.7. Where both can't be satisfied, the boundary wins.
  EXPECT_NEAR(walker->Host()->Position().x, 1.7f, 0.05f);
}

TEST_F(PhysicsTest, WhoIsPushedUphillStaysOnTheGround) {
  const Ref<SceneObject> ground = SceneObject::Create("Ground");
  ground->SetLayer(LayerNumber("Ground"));
  const Ref<MeshCollider> slope = ground->Add<MeshCollider>();
  // Rises by 8 over a length of 40, so the height at any place is x / 5.
  slope->vertices = {{-20, -4, -20}, {-20, -4, 20}, {20, 4, 20}, {20, 4, -20}};
  slope->indices = {0, 1, 2, 0, 2, 3};
  slope->Changed();
  const Ref<CharacterController> walker = Character({0, 0.1f, 0});
  const Ref<BoxCollider> giant = Box({1, 8, 3}, {-1, 0, 0}, "Wall");
  for (int i = 0; i < 20; ++i) {
    giant->Host()->SetPosition(giant->Host()->Position() + Vector3{0.1f, 0, 0});
    Walk(walker, {}, 1);
  }
  const Vector3 place = walker->Host()->Position();
  EXPECT_NEAR(place.x, 1.8f, 0.05f);
  // The push is level, but the ground at 1.8 is 0.36 high. The walker must be lifted with it and
  // not be pressed into the slope.
  EXPECT_NEAR(place.y, place.x / 5, 0.05f);
}

TEST_F(PhysicsTest, TriggersTellOfWhoComesAndGoes) {
  const Ref<BoxCollider> zone = Box({2, 2, 2}, {0, 0, 0});
  zone->isTrigger = true;
  // The collider was already set up as a solid box, so it has to be told that it is a trigger now.
  zone->Changed();
  const Ref<Feeler> feeler = zone->Host()->Add<Feeler>();
  const Ref<CharacterController> walker = Character({5, 0, 0});
  const Ref<BoxCollider> stone = Box({0.5f, 0.5f, 0.5f}, {5, 0, 5});
  const Ref<Rigidbody> body = stone->Host()->Add<Rigidbody>();
  body->useGravity = false;
  const auto step = [this] { world.RunFrame(0.02); };
  step();
  // Two frames inside, but one "in": staying isn't told again. The walker has no Rigidbody and
  // must be noticed all the same.
  walker->Host()->SetPosition({0, 0, 0}), step(), step();
  EXPECT_EQ(feeler->felt, "in ");
  SetEnabled(walker, false), step();  // switched off inside
  EXPECT_EQ(feeler->felt, "in out ");
  stone->Host()->SetPosition({0, 0, 0}), step();
  // Destroyed while inside, the stone still has to count as gone. The second frame shows that its
  // leaving is told just once.
  Destroy(stone->Host()), step(), step();
  EXPECT_EQ(feeler->felt, "in out in out ");
}

TEST_F(PhysicsTest, BodiesFallAndFly) {
  Box({100, 1, 100}, {0, -0.5f, 0}, "Ground");
  const Ref<BoxCollider> stone = Box({0.4f, 0.4f, 0.4f}, {0, 3, 0}, "Debris");
  stone->Host()->Add<Rigidbody>()->velocity = {1, 0, 0};
  const Ref<SceneObject> arrow = SceneObject::Create("Arrow");
  const Ref<Rigidbody> flight = arrow->Add<Rigidbody>();
  flight->useGravity = false;
  flight->velocity = {0, -5, 0};
  // Four seconds, long enough for the stone to land, slide and come to rest.
  for (int i = 0; i < 200; ++i) world.RunFrame(0.02);
  // Half of its size of 0.4 above the ground.
  EXPECT_NEAR(stone->Host()->Position().y, 0.2f, 0.05f);
  EXPECT_EQ(SquaredLength(stone->Host()->Get<Rigidbody>()->velocity), 0);
  EXPECT_GT(stone->Host()->Position().x, 0.5f);
  // 5 per second for 4 seconds, straight through the ground.
  EXPECT_NEAR(arrow->Position().y, -20, 0.1f);  // it has nothing that could meet the ground
  Destroy(arrow);
  world.RunFrame(0.02);  // its body no longer flies
}

TEST_F(PhysicsTest, CastsSeeWhereThingsAreNow) {
  const Ref<BoxCollider> near = Box({1, 1, 1}, {0, 0, 5}, "Wall"), far = Box({1, 1, 1}, {0, 0, 9}, "EnemyBody");
  // The direction is 2 long, yet the distance is in units of the world: the near face is at 5 -
  // 0.5.
  EXPECT_NEAR(RayCast({}, {0, 0, 2}, 20)->distance, 4.5f, 0.001f);
  EXPECT_EQ(RayCast({}, {0, 0, 1}, 20, LayerMask({"EnemyBody"}))->collider, far);
  EXPECT_EQ(RayCastAll({}, {0, 0, 1}, 20).size(), 2u);
  // A ray without length hits nothing, and one of 4 ends before the face at 4.5.
  EXPECT_FALSE(RayCast({}, {0, 0, 1}, 0) || RayCast({}, {0, 0, 1}, 4));
  // No frame runs between this and the casts below, so they can't rely on places that were noted
  // in the last one.
  near->Host()->SetPosition({3, 0, 0});
  EXPECT_EQ(RayCast({}, {0, 0, 1}, 20)->collider, far);
  // How far the sphere's centre travels: 3 less half the box and less its own radius.
  EXPECT_NEAR(SphereCast({}, 0.5f, {1, 0, 0}, 20)->distance, 2, 0.05f);
  EXPECT_EQ(SphereCast({3, 0, 0}, 0.1f, {0, 0, 1}, 1)->collider, near);  // it starts inside
  // Both ends of the capsule are outside the box, at -3 and 3, and it's the part between them that
  // touches it from the start.
  EXPECT_EQ(CapsuleCast({0, -3, 9}, {0, 3, 9}, 0.1f, {0, 1, 0}, 1)->collider, far);
  EXPECT_EQ(OverlapSphere({3, 0, 0}, 1), std::vector<Ref<Collider>>{near});
  EXPECT_TRUE(OverlapSphere({3, 0, 0}, 1, LayerMask({"EnemyBody"})).empty());
  Destroy(far->Host());
  // The destroyed box is gone for casts at once, and the other one no longer stands in the way of
  // this ray.
  EXPECT_FALSE(RayCast({}, {0, 0, 1}, 20));
  EXPECT_NEAR(near->WorldBounds().min.x, 2.5f, 0.05f);
}

}  // namespace
