/*
 * Checks steps between two bounds and the geometry of triangles in space: whether a point is
 * inside, where a line meets the plane, and which side the camera sees. The triangles share three
 * corners in the plane z = 0, whose order gives the normal its direction.
 */
#include "core/util/MathEquation.h"

#include "core/util/MathDS.h"
#include "engine/World.h"

#include <gtest/gtest.h>

namespace {

constexpr Vector3 kCorner{0, 0, 0}, kRight{1, 0, 0}, kUp{0, 1, 0};

TEST(MathDSTest, StepsRiseFromTheLowerBound) {
  struct Case {
    float a, b, x, linear, smooth;
  };
  // Swapped bounds count as if sorted: 2.5 between 10 and 0 is a quarter of the way up from 0, and
  // smoothed 0.25² * (3 - 2 * 0.25) = 0.15625. Equal bounds leave no width to divide by, so the
  // result jumps from 0 to 1.
  for (const Case& c : {Case{0, 10, 5, 0.5f, 0.5f},
                        {10, 0, 2.5f, 0.25f, 0.15625f},
                        {0, 10, -3, 0, 0},
                        {0, 10, 12, 1, 1},
                        {4, 4, 5, 1, 1},
                        {4, 4, 3, 0, 0}}) {
    EXPECT_EQ(MathDS::LinearStep(c.a, c.b, c.x), c.linear);
    EXPECT_EQ(MathDS::Smoothstep(c.a, c.b, c.x), c.smooth);
  }
}

TEST(MathEquationTest, OnlyTheInsideOfATriangleIsInside) {
  struct Case {
    Vector3 point;
    bool isInside;
  };
  // Points on an edge or a corner are outside.
  for (const Case& c : {Case{{0.25f, 0.25f, 0}, true},
                        {{0.5f, 0.5f, 0}, false},
                        {kCorner, false},
                        {{-0.1f, 0.5f, 0}, false},
                        {{0.6f, 0.6f, 0}, false}}) {
    EXPECT_EQ(MathEquation::IsInnerTriangle(kCorner, kRight, kUp, c.point), c.isInside)
        << c.point.x << " " << c.point.y;
  }
  // Three corners on one line enclose nothing.
  EXPECT_FALSE(MathEquation::IsInnerTriangle(kCorner, kRight, kRight * 2, kRight * 0.5f));
}

TEST(MathEquationTest, ALineMeetsThePlane) {
  EXPECT_TRUE(
      (MathEquation::GetIntersection(kCorner, kRight, kUp, {0.2f, 0.2f, 5}, {0, 0, -1}) == Vector3{0.2f, 0.2f, 0}));
  // A longer direction, and a triangle that isn't at the origin.
  EXPECT_TRUE(
      (MathEquation::GetIntersection({0, 0, 2}, {3, 0, 2}, {0, 3, 2}, {1, 0, 0}, {2, 0, 4}) == Vector3{2, 0, 2}));
}

TEST(MathEquationTest, TheWindingDecidesWhichSideFacesTheCamera) {
  World world;
  EXPECT_FALSE(MathEquation::DivisionSurface(kCorner, kUp, kRight));  // no camera
  const Ref<SceneObject> camera = SceneObject::Create("eye");
  camera->SetTag("MainCamera");
  EXPECT_FALSE(MathEquation::DivisionSurface(kCorner, kRight, kUp));
  EXPECT_TRUE(MathEquation::DivisionSurface(kCorner, kUp, kRight));
  // Half a turn about y reverses the view, so the other winding is the true one now.
  camera->SetRotation(FromEuler({0, 180, 0}));
  EXPECT_TRUE(MathEquation::DivisionSurface(kCorner, kRight, kUp));
}

}  // namespace
