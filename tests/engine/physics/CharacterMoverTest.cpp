/*
 * Moves capsules through a bare Bullet world, without the engine's scene, and checks where they
 * end up. The fixture owns shapes and static objects and starts with a floor whose top is at
 * height 0. Tests add obstacles, set a mover's position and call Move once per step, with a
 * constant pull downwards added to each. The last test uses no mover and looks at how Bullet
 * itself treats bodies that can't move.
 */
#include "engine/Forward.h"
#include "engine/physics/CharacterMover.h"

#include <btBulletDynamicsCommon.h>
#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace {

constexpr float kStep = 1 / 30.f;
// A way per step and not a speed: 0.2 in each 1/30 second.
const btVector3 kFall(0, -.2f, 0);

class CharacterMoverTest : public testing::Test {
 protected:
  CharacterMoverTest() { Add(new btBoxShape({50, .5, 50}), {0, -.5, 0}); }

  // Takes ownership of the shape. The pitch is in degrees around the x axis, and a negative one
  // makes the far end, towards +z, rise. Bullet's boxes are given by half their size.
  btCollisionObject* Add(btCollisionShape* shape, btVector3 at, float pitch = 0) {
    shapes_.emplace_back(shape);
    btCollisionObject* object = objects_.emplace_back(std::make_unique<btCollisionObject>()).get();
    object->setCollisionShape(shape);
    object->setWorldTransform(btTransform(btQuaternion({1, 0, 0}, pitch * SIMD_RADS_PER_DEG), at));
    object->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT);
    world.addCollisionObject(object, 1, -1);
    return object;
  }
  void Walk(CharacterMover& mover, btVector3 by, int steps) {
    for (int i = 0; i < steps; ++i) mover.Move(by + kFall, kStep);
  }

 private:
  btDefaultCollisionConfiguration configuration_;
  btCollisionDispatcher dispatcher_{&configuration_};
  btDbvtBroadphase pairs_;
  btSequentialImpulseConstraintSolver solver_;
  std::vector<std::unique_ptr<btCollisionShape>> shapes_;
  std::vector<std::unique_ptr<btCollisionObject>> objects_;

 public:
  // Declared last so that it is destroyed first, while the objects, shapes and helpers it points
  // to still exist.
  btDiscreteDynamicsWorld world{&dispatcher_, &pairs_, &solver_, &configuration_};
};

TEST_F(CharacterMoverTest, FallsAndSlidesAlongWalls) {
  Add(new btBoxShape({.5, 2, 20}), {3, 2, 0});
  CharacterMover mover(world, .3f, 1.8f, 2, -1);
  mover.position = {0, 1.5f, 0};
  Walk(mover, {0, 0, 0}, 20);
  // Half the height of 1.8 is 0.9, and the mover keeps a gap of about 0.02 to what it touches.
  EXPECT_NEAR(mover.position.y(), .92f, .01f);
  EXPECT_EQ(mover.sides, kBelow);
  Walk(mover, {.1f, 0, .05f}, 60);
  // The wall's face is at 3 - 0.5 = 2.5; less the radius of 0.3 and the gap that makes 2.18. Along
  // the wall nothing is lost: 60 steps of 0.05 give 3.
  EXPECT_NEAR(mover.position.x(), 2.18f, .01f);
  EXPECT_NEAR(mover.position.z(), 3, .05f);
  EXPECT_EQ(mover.sides, kBelow | kSides);
  // The velocity is what was really covered: 0.05 in 1/30 second is 1.5, without the part the wall
  // and the floor held back.
  EXPECT_NEAR(mover.velocity.length(), 1.5f, .05f);
}

TEST_F(CharacterMoverTest, ClimbsStepsAndGentleSlopes) {
  // The tops are at 0.2, 0.4 and so on up to 1.0, and each step begins where the one before ends.
  // On the last one the middle of the mover is at 1 + 0.92 = 1.92.
  for (int i = 0; i < 5; ++i)
    Add(new btBoxShape({1, .1f * float(i + 1), .2f}), {-5, .1f * float(i + 1), 2 + .4f * float(i)});
  Add(new btBoxShape({2, .1f, 4}), {-10, 1, 0}, -30);
  Add(new btBoxShape({2, .1f, 4}), {-15, 2, 0}, -60);
  CharacterMover mover(world, .3f, 1.8f, 2, -1);
  const auto highest = [&](float x, float z, int steps) {
    mover.position = {x, .92f, z};
    // A first move straight down lets the mover find the ground at its new place before it walks.
    mover.Move(kFall, kStep);
    float top = 0;
    for (int i = 0; i < steps; ++i)
      mover.Move(btVector3(0, 0, .1f) + kFall, kStep), top = std::max(top, mover.position.y());
    return top;
  };
  EXPECT_NEAR(highest(-5, .5f, 33), 1.92f, .02f);
  EXPECT_GT(highest(-10, -7, 90), 2.5f);
  EXPECT_LT(highest(-15, -7, 90), 1.3f);
}

TEST_F(CharacterMoverTest, HandlersMayChangeTheWorldDuringAMove) {
  btCollisionObject* wall = Add(new btBoxShape({.5, 2, 5}), {3, 2, 0});
  CharacterMover pushed(world, .3f, 1.8f, 2, -1), mover(world, .3f, 1.8f, 2, -1);
  pushed.position = {6, .92f, 0}, mover.position = {0, .92f, 0};
  Walk(pushed, {0, 0, 0}, 1);
  int told = 0;
  // Both branches change the world while Move is still running: one takes out the wall that was
  // just hit, the other moves a second mover from within. The wall's object stays owned by the
  // fixture, so comparing with its pointer remains valid.
  mover.onContact = [&](const ControllerContact& contact) {
    if (contact.other == wall) world.removeCollisionObject(wall), ++told;
    if (contact.other == &pushed.body) pushed.Move(contact.direction * .2f, kStep);
  };
  Walk(mover, {.1f, 0, 0}, 90);
  EXPECT_EQ(told, 1);
  // With the wall in place the mover would stop at 2.18.
  EXPECT_GT(mover.position.x(), 7);
  EXPECT_GT(pushed.position.x(), mover.position.x() + .5f);
}

// What a "frozen" body must be for Bullet, so that it reports contacts with others of its kind.
TEST_F(CharacterMoverTest, FrozenBodiesReportContacts) {
  btBoxShape box({.5, .5, .5});
  std::vector<std::unique_ptr<btRigidBody>> bodies;
  for (const float x : {0.f, .8f}) {
    btRigidBody& body = *bodies.emplace_back(std::make_unique<btRigidBody>(1, nullptr, &box, btVector3(1, 1, 1)));
    body.setWorldTransform(btTransform(btQuaternion::getIdentity(), {x, 5, 0}));
    // Zero factors hold the body although it has a mass. A static body wouldn't do, as Bullet
    // looks for no contacts between two of those, and neither would sleeping ones, hence the
    // activation state.
    body.setLinearFactor({0, 0, 0}), body.setAngularFactor(0), body.setActivationState(DISABLE_DEACTIVATION);
    world.addRigidBody(&body, 1, -1);
  }
  for (int i = 0; i < 200; ++i) world.stepSimulation(kStep, 1, kStep);
  int contacts = 0;
  for (int i = 0; i < world.getDispatcher()->getNumManifolds(); ++i)
    contacts += world.getDispatcher()->getManifoldByIndexInternal(i)->getNumContacts();
  EXPECT_GT(contacts, 0);
  // The boxes are 1 wide and 0.8 apart, so they overlap by 0.2, and still the solver mustn't push
  // them.
  EXPECT_EQ(bodies[0]->getWorldTransform().getOrigin().x(), 0);
  // The world outlives these local bodies and mustn't be left with pointers to them.
  for (const auto& body : bodies) world.removeRigidBody(body.get());
}

}  // namespace
