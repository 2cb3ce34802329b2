/*
 * Tests the merging of a level's meshes, the coordinates in the baked light that belong to it, and
 * some smaller pieces of scenery and looks. Boxes with a chosen number of corners are merged and
 * then recognised by the names and sizes of the meshes that come out. Other tests write files and
 * read them back, including broken ones, or compare an object's behaviour before and after a level
 * exists. The last one bakes a face with bones into a still mesh and gives it its bones back
 * through a file.
 */
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/CharacterKinds.h"
#include "battle/environment/HitMeshData.h"
#include "battle/environment/LightmapUVGenerator.h"
#include "battle/environment/RuntimeMeshBatcher.h"
#include "battle/environment/SceneMarkers.h"
#include "battle/level/LevelSetting.h"
#include "engine/graphics/Mesh.h"
#include "tests/battle/BattleTest.h"
#include "tools/looks/MeshConverter.h"

namespace {

class SceneryTest : public BattleTest {
 protected:
  // A box with so many corners.
  Ref<SceneObject> Box(const Vector3& place, std::size_t corners, std::string material = "Solid",
                       const Ref<SceneObject>& parent = {}) {
    const Ref<SceneObject> object = SceneObject::Create("Box", parent);
    object->SetPosition(place);
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->mesh = CreateAsset<Mesh>("Box");
    renderer->mesh->vertices.resize(corners);
    // With all coordinates at (1, 1), both the scale and the offset of a place in the baked light
    // show in the result.
    renderer->mesh->uvs.resize(corners, {1, 1});
    renderer->mesh->triangles = {0, 1, 2};
    renderer->mesh->Changed();
    renderer->sharedMaterials = {BuiltInMaterial(material)};
    return object;
  }

  // Lists the meshes below an object as a name and a number of corners, such as
  // "CombinedMesh_Solid_0 8000".
  static std::vector<std::string> NamesBelow(const Ref<SceneObject>& parent) {
    std::vector<std::string> names;
    for (const Ref<MeshRenderer>& renderer : parent->GetAllBelow<MeshRenderer>()) {
      names.push_back(fmt::format("{} {}", renderer->Host()->Name(), renderer->mesh->vertices.size()));
    }
    return names;
  }
};

TEST_F(SceneryTest, ManyMeshesBecomeFewAndManyAgain) {
  const Ref<SceneObject> first = Box({1, 0, 0}, 4000), second = Box({2, 0, 0}, 4000), third = Box({3, 0, 0}, 4000);
  const Ref<SceneObject> lit = Box({4, 0, 0}, 10);
  lit->Get<MeshRenderer>()->values.Set("lightmapIndex", 2.f);
  lit->Get<MeshRenderer>()->values.Set("lightmapPlace", glm::vec4(0.5f, 0.5f, 0.25f, 0));
  const Ref<SceneObject> plant = Box({5, 0, 0}, 10, "Plant");
  const RuntimeMeshBatcher::Settings settings{.keepOriginalObjectReferences = true};
  // The empty entry and the second mention of the first box have to be passed over; merged twice,
  // it would add 4000 corners.
  const Ref<SceneObject> merged =
      RuntimeMeshBatcher::CombineMeshes({first, second, third, nullptr, first, lit, plant}, settings);
  // Two boxes share a mesh, but a third would bring it to 12000 corners, so a new one begins. The
  // lit box gets its own although its material is the same, and the numbering starts again with
  // the next material.
  EXPECT_EQ(NamesBelow(merged), (std::vector<std::string>{"CombinedMesh_Solid_0 8000", "CombinedMesh_Solid_1 4000",
                                                          "CombinedMesh_Solid_2 10", "CombinedMesh_Plant_0 10"}));
  const Ref<MeshRenderer> baked = merged->Child(2)->Get<MeshRenderer>();
  EXPECT_FALSE(baked->castsShadows);
  // (1, 1) times the scale of 0.5 plus the offset of (0.25, 0).
  EXPECT_EQ(baked->mesh->lightmapUvs[0], Vector2(0.75f, 0.5f));
  // Corner 4000 is the first one of the second box. The corners are all zero in their own space,
  // so it shows where that box stood.
  EXPECT_EQ(merged->Child(0)->Get<MeshRenderer>()->mesh->vertices[4000], Vector3(2, 0, 0));
  EXPECT_FALSE(first->Get<MeshRenderer>()->IsEnabled());

  // Undoing this needs the originals, which were switched off and kept, not destroyed.
  RuntimeMeshBatcher::UncombineMeshes(merged);
  EXPECT_FALSE(merged);
  EXPECT_TRUE(first->Get<MeshRenderer>()->IsEnabled());
  EXPECT_FALSE(RuntimeMeshBatcher::CombineMeshes({}, settings));
}

TEST_F(SceneryTest, ALevelMergesItsSceneryByCells) {
  // With cells of 10 metres, 5 and 9.5 share a cell and -0.5 lies in the one before. Rounding
  // towards zero would wrongly put all three together.
  for (const float x : {-0.5f, 9.5f, 5.f}) Box({x, 0, 0}, 10)->SetTag("Still");
  const Ref<RuntimeMeshBatcherController> controller =
      SceneObject::Create("Scenery")->Add<RuntimeMeshBatcherController>();
  controller->rmbTag = "Still";
  controller->processObjectsByTag = controller->combineByGrid = controller->destroyOriginalObjects = true;
  controller->gridSize = 10;
  controller->autoRun = true;
  Run(0.04);
  EXPECT_EQ(NamesBelow(controller->Host()),
            (std::vector<std::string>{"CombinedMesh_Solid_0 10", "CombinedMesh_Solid_0 20"}));
  // Here the originals are destroyed, so nothing with the tag is left to be found.
  EXPECT_FALSE(FindObjectByTag("Still"));
}

TEST_F(SceneryTest, CoordinatesInTheBakedLightArePreparedForWhatWillBeMerged) {
  const Ref<SceneObject> scenery = SceneObject::Create("Scenery"), other = SceneObject::Create("Other");
  // A tag with an ending after the batcher's name counts as well.
  scenery->SetTag("RuntimeMeshBatcher_Rocks");
  const Ref<SceneObject> lit = Box({}, 3, "Solid", scenery), unlit = Box({}, 3, "Solid", scenery),
                         single = Box({}, 3, "Solid", other);
  single->SetTag("RuntimeMeshBatcher");  // its parent's tag counts
  // Inactive objects must get their coordinates too.
  SetActive(lit, false);
  // Index 0 is a valid one; a box that isn't lit has no index at all.
  for (const Ref<SceneObject>& box : {lit, single}) box->Get<MeshRenderer>()->values.Set("lightmapIndex", 0.f);
  lit->Get<MeshRenderer>()->values.Set("lightmapPlace", glm::vec4(0.5f, 0.5f, 0.25f, 0));
  for (const Ref<SceneObject>& root : {scenery, other}) LightmapUVGenerator::GenerateLightmapUVInfos(root);
  ASSERT_TRUE(lit->Get<LightmapUVInfo>());
  EXPECT_EQ(lit->Get<LightmapUVInfo>()->LightmapUVs, std::vector<Vector2>(3, {0.75f, 0.5f}));
  EXPECT_FALSE(unlit->Get<LightmapUVInfo>() || single->Get<LightmapUVInfo>());
  LightmapUVGenerator::RemoveLightmapUVInfos(scenery);
  EXPECT_FALSE(lit->Get<LightmapUVInfo>());
}

TEST_F(SceneryTest, CoordinatesInTheBakedLightAreKeptInFiles) {
  const Ref<LightmapUVGenerator> generator = SceneObject::Create("Generator")->Add<LightmapUVGenerator>();
  // The copy is for the comparison after loading. A negative key and an empty list have to survive
  // the file as well.
  const auto uvs = generator->lightmapUVs = {{-7, {{0.5f, 1}, {2, 3}}}, {4, {}}};
  generator->Save("Level.uv");
  generator->lightmapUVs.clear();
  generator->Load("Level.uv");
  EXPECT_EQ(generator->lightmapUVs, uvs);
  EXPECT_THROW(generator->Load("Missing.uv"), std::runtime_error);
  // The failure to open a file comes before the old coordinates are dropped.
  EXPECT_EQ(generator->lightmapUVs, uvs);

  // A file as plain 32-bit numbers: the number of entries, then for each its key, its number of
  // coordinate pairs and the pairs. {2, 7, 0, 7, 0} promises two entries, reads key 7 without
  // pairs and fails at the second 7.
  struct Case {
    std::vector<std::int32_t> numbers;
    bool isSound;
    std::size_t entries;  // that were read
  };
  const Case cases[] = {{{-1, 5}, true, 0},
                        {{2, 7, 0, 7, 0}, false, 1},        // the same key again
                        {{2, 7, 0, 8, 1 << 30}, false, 1},  // more than there is
                        {{1, 7, -1}, false, 0}};
  for (const Case& test : cases) {
    const auto* const bytes = reinterpret_cast<const char*>(test.numbers.data());
    world.files.WriteData("Odd.uv", {bytes, test.numbers.size() * 4});
    if (test.isSound) {
      generator->Load("Odd.uv");
    } else {
      EXPECT_THROW(generator->Load("Odd.uv"), DataError);
    }
    // The entries before the faulty one stay loaded, and a negative number of entries counts as
    // none.
    EXPECT_EQ(generator->lightmapUVs.size(), test.entries);
  }
}

TEST_F(SceneryTest, MarkersActInBattlesOnly) {
  const Ref<SceneObject> object = Box({3, 7, 4}, 3);
  object->Add<HideObjectInGame>();
  const Ref<TrapAnchor> trap = object->Add<TrapAnchor>();
  EXPECT_EQ(trap->GetTrapPosition(), Vector3(3, 7, 4));
  Run(0.04);
  // Without a Level the object stays visible, as in an editor.
  EXPECT_TRUE(object->Get<MeshRenderer>()->IsEnabled());
  SceneObject::Create("Level")->Add<Level>();
  SceneObject::Create("Ground")->Add<LevelSetting>()->groundColliderHeight = 0.5f;
  Run(0.04);
  EXPECT_FALSE(object->Get<MeshRenderer>()->IsEnabled());
  // The trap keeps its x and z but takes its height from the ground of the level, 0.5 instead of
  // 7.
  EXPECT_EQ(trap->GetTrapPosition(), Vector3(3, 0.5f, 4));
}

TEST_F(SceneryTest, AHitKnowsTheBonesThatMoveIt) {
  HitMeshData hit;
  const BoneWeights corner{{7, 3, 0, 0}, {0.4f, 0.6f, 0, 0}};
  hit.SetHitBoneWeight(corner, corner, corner);
  // Three corners with four bones each make 12 entries, the unused ones included.
  EXPECT_EQ(hit.HitBoneDataList.size(), 12u);
  // The heaviest come first: three times bone 3 with 0.6, then three times bone 7 with 0.4. Sorted
  // by index, the empty entries of bone 0 would lead.
  EXPECT_EQ(hit.HitBoneDataList[0].boneIndex, 3);
  EXPECT_EQ(hit.HitBoneDataList[3].boneIndex, 7);
}

TEST_F(SceneryTest, AFrozenFaceGetsItsBonesBack) {
  RegisterComponent<MeshConverter>();
  const Ref<SceneObject> face = SceneObject::Create("Face"), bone = SceneObject::Create("Head");
  const Ref<SkinnedRenderer> renderer = face->Add<SkinnedRenderer>();
  const Ref<Mesh> mesh = renderer->mesh = CreateAsset<Mesh>("Face");
  mesh->vertices = {{0, 0, 0}};
  mesh->bindPoses = {glm::mat4(1)};
  mesh->boneWeights = {{{}, {1, 0, 0, 0}}};
  renderer->bones = {bone};
  const Ref<MeshConverter> converter = SceneObject::Create("Converter")->Add<MeshConverter>();
  converter->face = face;
  converter->LoadMesh(face);  // nothing was frozen yet, so no file is looked for
  // The bone is moved before the baking, so the still mesh must hold the corner where the bone has
  // carried it.
  bone->SetPosition({0, 2, 0});
  converter->processBake();
  // The baking isn't finished when processBake returns; it needs some time to pass.
  Run(1.1);
  ASSERT_TRUE(MeshConverter::_mesh);
  EXPECT_EQ(MeshConverter::_mesh->vertices[0], Vector3(0, 2, 0));
  // Now there is a frozen mesh, but the file with its bones has not been written yet.
  EXPECT_THROW(converter->LoadMesh(face), std::runtime_error);

  const auto before = std::filesystem::current_path();
  // The path of the file depends on the working directory, so the test moves to its own folder and
  // goes back at the end.
  std::filesystem::current_path(folder_);
  // Of another face, with a bone that isn't there, and cut off.
  Mesh other("Other");
  // Two corners don't fit a face that has one. The next case has the right number but names bone
  // 1, where the face has bone 0 alone.
  other.boneWeights = {{{}, {1, 0, 0, 0}}, {{}, {1, 0, 0, 0}}};
  converter->ExportSkinInfo(other);
  EXPECT_THROW(converter->LoadMesh(face), std::runtime_error);
  other.boneWeights = {{{1}, {1, 0, 0, 0}}};
  converter->ExportSkinInfo(other);
  EXPECT_THROW(converter->LoadMesh(face), std::runtime_error);
  std::filesystem::resize_file(converter->SkinInfoPath(), 20);
  EXPECT_THROW(converter->LoadMesh(face), std::runtime_error);
  converter->ExportSkinInfo(*mesh);
  // A number of 4 bytes, then 32 for each corner: four bone indices and four weights of 4 bytes
  // each. The cut at 20 above falls into the middle of a corner.
  EXPECT_EQ(std::filesystem::file_size(converter->SkinInfoPath()), 4u + 32u);
  converter->LoadMesh(face);
  EXPECT_EQ(renderer->mesh, MeshConverter::_mesh);
  std::filesystem::current_path(before);
}

}  // namespace
