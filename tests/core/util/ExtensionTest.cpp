/*
 * Checks small helpers for running averages, bounds, and the search and placing of bones in a
 * model. The first two tests need only plain values. The last builds a small tree of scene
 * objects, in which an inactive branch holds tempting but wrong matches, and then copies and
 * resets the transform of the face it found.
 */
#include "core/util/Extension.h"

#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/animation/Animator.h"

#include <gtest/gtest.h>

namespace {

TEST(ExtensionTest, AnAverageRunsOverTheLastSamples) {
  std::vector<Vector2> samples;
  EXPECT_TRUE(Extension::Average(samples) == Vector2());
  // The limit is 3, so the fourth sample pushes out the 9, and 1, 2 and 6 average 3.
  for (const float x : {9.0f, 1.0f, 2.0f, 6.0f}) Extension::AddAverage(samples, {x, -x}, 3);
  EXPECT_EQ(samples.size(), 3u);
  EXPECT_TRUE((Extension::Average(samples) == Vector2{3, -3}));
  Extension::AddAverage(samples, {}, 1);  // drops only one
  EXPECT_EQ(samples.size(), 3u);
}

TEST(ExtensionTest, BoundsAreChecked) {
  const int array[] = {1, 2};
  EXPECT_TRUE(Extension::IsAbleArrayBounds(array, 1));
  EXPECT_FALSE(Extension::IsAbleArrayBounds(array, 2));
  EXPECT_FALSE(Extension::IsAbleListBounds(std::vector<int>{1}, -1));
  // The bounds are the middle plus and minus the range, 0.5 to 1.5 here, and both ends count.
  EXPECT_TRUE(Extension::IsAbleFloatBound(1.5f, 1, 0.5f));
  EXPECT_TRUE(Extension::IsAbleFloatBound(0.5f, 1, 0.5f));
  EXPECT_FALSE(Extension::IsAbleFloatBound(1.6f, 1, 0.5f));
}

TEST(ExtensionTest, BonesAreFoundAndTakenDown) {
  World world;
  RegisterEngineTypes();
  const Ref<SceneObject> model = SceneObject::Create("model");
  EXPECT_FALSE(Extension::GetCustomRootBone(model));
  EXPECT_FALSE(Extension::GetCustomFaceObject(model));

  const Ref<SceneObject> hidden = SceneObject::Create("hidden", model);
  // This has an animator and a fitting name, but its parent is switched off, so neither search may
  // return it.
  SceneObject::Create("old_face_000", hidden)->Add<Animator>();
  SetActive(hidden, false);
  const Ref<SceneObject> body = SceneObject::Create("body", model);
  // Part of the name is enough for a match, and this one is preferred to the face_000 directly
  // below the model.
  const Ref<SceneObject> face = SceneObject::Create("f_face_000_a", body);
  SceneObject::Create("face_000", model);
  body->Add<Animator>();
  EXPECT_EQ(Extension::GetCustomRootBone(model), body);
  // The object asked about may itself be the answer.
  EXPECT_EQ(Extension::GetCustomRootBone(body), body);
  EXPECT_EQ(Extension::GetCustomFaceObject(model), face);

  face->SetTag("Nose");
  face->SetLocalPosition({1, 2, 3});
  face->SetLocalScale({4, 5, 6});
  face->SetLocalRotation(FromEuler({10, 350, 30}));
  Custom::TransformData data;
  Extension::Set(data, face);
  EXPECT_EQ(data.boneName + " " + data.tag, "f_face_000_a Nose");
  EXPECT_TRUE((Vector3{data.localPosX, data.localPosY, data.localPosZ} == Vector3{1, 2, 3}));
  EXPECT_TRUE((Vector3{data.localScaleX, data.localScaleY, data.localScaleZ} == Vector3{4, 5, 6}));
  // The angles pass through a rotation and back, so they are compared with a tolerance, and 350
  // must not return as -10.
  EXPECT_LT(Distance(Vector3{data.localEulerX, data.localEulerY, data.localEulerZ}, Vector3{10, 350, 30}), 0.001f);

  Extension::InitializeTransform(face);
  EXPECT_TRUE(face->LocalPosition() == Vector3());
  EXPECT_EQ(Angle(face->LocalRotation(), {}), 0);
  EXPECT_TRUE((face->LocalScale() == Vector3{1, 1, 1}));
}

}  // namespace
