/*
 * Turns the settings of collider components into Bullet shapes, and tells the world's physics when
 * colliders and bodies come, go or change. The enabled hooks enter a component in the present
 * world's PhysicsWorld and the disabled hooks take it out. The physics calls MakeShape itself,
 * when it first places a collider and again when its object's scale differs. The scale is worked
 * into the numbers of each shape, so a shape fits one scale only.
 */
#include "engine/physics/Collider.h"

#include "engine/World.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Space.h"

#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>

namespace Engine {

ComponentParts Collider::Parts() {
  static constexpr Member fields[] = MEMBERS(Collider, isTrigger, center);
  return {fields, {}};
}
ComponentParts BoxCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(BoxCollider, size);
  return {fields, {}};
}
ComponentParts SphereCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(SphereCollider, radius);
  return {fields, {}};
}
ComponentParts CapsuleCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(CapsuleCollider, radius, height, direction);
  return {fields, {}};
}
ComponentParts MeshCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(MeshCollider, vertices, indices);
  return {fields, {}};
}
ComponentParts Rigidbody::Parts() {
  static constexpr Member fields[] = MEMBERS(Rigidbody, isKinematic, useGravity, drag, freezePositionX, freezePositionY,
                                             freezePositionZ, freezeRotation, velocity, angularVelocity);
  return {fields, {}};
}

void Collider::OnEnabled() { World::Current().Physics().Add(*this); }
void Collider::OnDisabled() { World::Current().Physics().Remove(*this); }

Bounds Collider::WorldBounds() const { return World::Current().Physics().BoundsOf(*this); }

// Taking it out and putting it in again forces a new shape; a mere move renews the shape only
// where the scale differs, and would miss a new radius or size. A collider that is off needs
// nothing, as enabling it reads the fields afresh.
void Collider::Changed() {
  if (!IsActiveAndEnabled()) return;
  OnDisabled();
  OnEnabled();
}

// The colliders below it belong to it, or no longer do.
void Rigidbody::OnEnabled() {
  World::Current().Physics().Add(*this);
  // Queues the object, so that the colliders on and below it are placed anew before the next
  // question; that is when each looks up its body.
  World::Current().Physics().Moved(*Host());
}
void Rigidbody::OnDisabled() {
  World::Current().Physics().Remove(*this);
  World::Current().Physics().Moved(*Host());
}

// By magnitude, as a mirrored scale is negative: -3 and 2 give 3.
static float Thickest(float a, float b) { return std::max(std::abs(a), std::abs(b)); }

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(const Vector3& scale) const {
  // Bullet wants half the edges, and none negative: size (1, 2, 1) at scale (-2, 1, 1) gives (1,
  // 1, 0.5).
  const Vector3 half = Multiply(size, scale) * 0.5f;
  return std::make_unique<btBoxShape>(btVector3(std::abs(half.x), std::abs(half.y), std::abs(half.z)));
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(const Vector3& scale) const {
  // A ball can't be stretched, so the greatest scale counts: radius 0.5 at scale (1, 3, 2) becomes
  // 1.5.
  return std::make_unique<btSphereShape>(radius * std::max(Thickest(scale.x, scale.y), std::abs(scale.z)));
}

std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape(const Vector3& scale) const {
  const float along = std::abs(direction == 0 ? scale.x : direction == 2 ? scale.z : scale.y);
  const float across = direction == 0   ? Thickest(scale.y, scale.z)
                       : direction == 2 ? Thickest(scale.x, scale.y)
                                        : Thickest(scale.x, scale.z);
  // Bullet counts only the straight part between the round ends, while height includes them:
  // radius 0.5 and height 2 leave 1. Where the ends take up all the height, 0 remains and the
  // capsule is a ball.
  const float wide = radius * across, straight = std::max(0.f, height * along - 2 * wide);
  if (direction == 0) return std::make_unique<btCapsuleShapeX>(wide, straight);
  if (direction == 2) return std::make_unique<btCapsuleShapeZ>(wide, straight);
  return std::make_unique<btCapsuleShape>(wide, straight);
}

namespace {

// Keeps the numbers that Bullet's mesh refers to.
struct MeshShape {
  std::vector<float> points;
  std::vector<int> corners;
  btTriangleIndexVertexArray triangles;
};
// The order of the bases matters. The numbers are in their final place before Bullet's shape is
// built from them, and outlive it, since Bullet keeps pointers to them and copies nothing.
struct OwningMeshShape : private MeshShape, public btBvhTriangleMeshShape {
  explicit OwningMeshShape(MeshShape made) : MeshShape(std::move(made)), btBvhTriangleMeshShape(&Fill(), true) {}

 private:
  btStridingMeshInterface& Fill() {
    btIndexedMesh part;
    part.m_numTriangles = static_cast<int>(corners.size() / 3);
    part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(corners.data());
    part.m_triangleIndexStride = 3 * sizeof(int);
    part.m_numVertices = static_cast<int>(points.size() / 3);
    part.m_vertexBase = reinterpret_cast<const unsigned char*>(points.data());
    part.m_vertexStride = 3 * sizeof(float);
    triangles.addIndexedMesh(part);
    return triangles;
  }
};

}  // namespace

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(const Vector3& scale) const {
  // Without one whole triangle there is nothing to build a tree from.
  if (indices.size() < 3) return std::make_unique<btEmptyShape>();
  MeshShape made;
  for (const Vector3& vertex : vertices) {
    const Vector3 point = Multiply(vertex, scale);
    made.points.insert(made.points.end(), {point.x, point.y, point.z});
  }
  // Drops an unfinished last triangle: 8 indices leave 6.
  made.corners.assign(indices.begin(), indices.begin() + static_cast<std::ptrdiff_t>(indices.size() / 3 * 3));
  // Bullet reads the points by raw pointer without checking, so a wrong index must be stopped
  // here. One too large for an int turns negative and is caught too.
  for (const int corner : made.corners) {
    if (corner < 0 || corner >= std::ssize(vertices)) throw std::runtime_error("A mesh collider lacks vertices.");
  }
  return std::make_unique<OwningMeshShape>(std::move(made));
}

}  // namespace Engine
