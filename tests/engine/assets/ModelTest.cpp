/*
 * Loads models and templates from the game's real content folder and checks what becomes of them
 * in a living world. Files are read as bytes, packed into a Bundle in memory and loaded by name,
 * and the objects that come out are baked, looked at by a camera or searched for their parts. One
 * test goes over the whole folder instead and calls ReadModel directly. The fixture registers the
 * engine types before any test loads something, and its World lives as long as the test.
 */
#include "engine/EngineTypes.h"
#include "engine/Sound.h"
#include "engine/World.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/Model.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

class ModelTest : public testing::Test {
 protected:
  ModelTest() {
    RegisterEngineTypes();
    world_.files.contentFolder = CONTENT_FOLDER;  // for the grain of the ground
  }

  // Reads in binary mode, since a .glb must arrive byte for byte. A file that can't be opened
  // gives an empty string and no error here, so a wrong name shows up later, when the model is
  // read.
  static std::string ReadFile(const std::string& name) {
    std::ifstream in(std::string(CONTENT_FOLDER) + "/resources/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }

  World world_;
};

TEST_F(ModelTest, AModelIsATemplateOfBonesAndRenderers) {
  Bundle bundle(Bundle::Pack({{"Face", Bundle::Model, ReadFile("Characters/Melee/Melee_Face_001.glb")},
                              {"Shore", Bundle::Model, ReadFile("Scenes/Shore.glb")}}));
  // Load gives the template and Instantiate a copy of it. The copy's renderer must point to the
  // bones of the copy, or moving its head below would leave the skin behind.
  const Ref<SceneObject> face = Instantiate(AssetAs<SceneObject>(bundle.Load("Face")));
  ASSERT_TRUE(face);
  const Ref<SkinnedRenderer> renderer = face->GetBelow<SkinnedRenderer>();
  ASSERT_TRUE(renderer);
  const Ref<SceneObject> head = face->FindBelow("Bip001 Head");
  EXPECT_EQ(renderer->bones.size(), renderer->mesh->bindPoses.size());
  EXPECT_NE(std::ranges::find(renderer->bones, head), renderer->bones.end()) << "its own bones, not the template's";
  ASSERT_EQ(renderer->sharedMaterials.size(), 2u);
  EXPECT_FALSE(renderer->sharedMaterials[0]->values.Get<Ref<Texture>>("mainTexture")->png.empty());

  // At rest the pose is the mesh itself, and it follows the head.
  Mesh baked("Baked");
  const Mesh& mesh = *renderer->mesh;
  Bake(mesh, renderer->bones, *face, baked);
  // An ASSERT, because the loop indexes both lists with the same i and would read past the end of
  // a shorter one.
  ASSERT_EQ(baked.vertices.size(), mesh.vertices.size());
  for (std::size_t i = 0; i < mesh.vertices.size(); ++i)
    EXPECT_LT(Distance(baked.vertices[i], mesh.vertices[i]), 1e-4f);
  // The highest vertices hang on the head, so raising it by 1 must raise the top of the baked
  // bounds by 1. The second Bake goes into the same Mesh and has to replace what the first one
  // left.
  head->SetPosition(head->Position() + Vector3{0, 1, 0});
  Bake(mesh, renderer->bones, *face, baked);
  EXPECT_NEAR(baked.bounds.max.y, mesh.bounds.max.y + 1, 0.001);

  const Ref<SceneObject> camera = SceneObject::Create("Camera");
  camera->Add<Camera>();
  camera->SetPosition({0, 1, -3});
  EXPECT_TRUE(renderer->IsVisible());
  // Half a turn on the spot puts the model behind the camera, which stands 3 in front of it.
  camera->SetRotation(FromEuler({0, 180, 0}));
  EXPECT_FALSE(renderer->IsVisible());

  // From afar fewer triangles are enough, and the same bones move them.
  const Ref<Mesh> coarse = renderer->coarseMesh;
  ASSERT_TRUE(coarse);
  // Triangles are counted by their indices: the coarse mesh must have less than 70 % of them. It
  // needs one entry of bone weights for each of its own vertices, as the same bones move it.
  EXPECT_LT(coarse->triangles.size(), mesh.triangles.size() * 0.7);
  EXPECT_EQ(coarse->boneWeights.size(), coarse->vertices.size());
  EXPECT_EQ(renderer->MeshFor(*camera->Get<Camera>()), renderer->mesh);
  camera->SetPosition({0, 1, -30});
  EXPECT_EQ(renderer->MeshFor(*camera->Get<Camera>()), coarse);
  camera->SetPosition({0, 1, -3});
  // From 3 away the fine mesh was chosen above, so getting the coarse one here shows that the flag
  // outweighs the distance.
  renderer->isAlwaysCoarse = true;
  EXPECT_EQ(renderer->MeshFor(*camera->Get<Camera>()), coarse);

  const Ref<SceneObject> shore = AssetAs<SceneObject>(bundle.Load("Shore"));
  EXPECT_EQ(shore->FindPath("Ground")->Get<MeshRenderer>()->sharedMaterials[0], BuiltInMaterial("Ground"));
  const Ref<Mesh> ground = shore->FindPath("Ground")->Get<MeshRenderer>()->mesh;
  // A Ref doesn't keep an asset alive: once the bundle's assets are destroyed, the Ref to the
  // ground's mesh turns false. The frame after it must get by without them.
  DestroyAssets(bundle.loaded);
  EXPECT_FALSE(ground);
  world_.RunFrame(0.02);
}

TEST_F(ModelTest, EveryModelOfTheContentCanBeShown) {
  int count = 0;
  const std::filesystem::path folder = std::string(CONTENT_FOLDER) + "/resources";
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
    const std::string path = file.path().lexically_relative(folder);
    if (file.path().extension() != ".glb" || path.starts_with("Motions/")) continue;
    // Owns what ReadModel makes for this one file and lets go of it at the end of the turn, so
    // nothing of the model may be kept for the next one.
    std::vector<std::unique_ptr<Asset>> assets;
    const Ref<SceneObject> model = ReadModel(path, ReadFile(path), assets);
    EXPECT_TRUE(model->GetBelow<Engine::Renderer>()) << path;
    for (const Ref<SkinnedRenderer>& renderer : model->GetAllBelow<SkinnedRenderer>()) {
      Mesh baked("Baked");
      Bake(*renderer->mesh, renderer->bones, *model, baked);
      // Compares just the upper corner of the bounds, which is quicker over the whole folder than
      // going through the vertices as the first test does.
      EXPECT_LT(Distance(baked.bounds.max, renderer->mesh->bounds.max), 1e-3f) << path << " isn't at rest";
    }
    ++count;
  }
  // Without this the test would also pass on a folder where the loop finds nothing to check.
  EXPECT_GT(count, 60);
}

TEST_F(ModelTest, ATemplateBuildsOnAModelOfTheContent) {
  Bundle bundle(Bundle::Pack({{"Sword_Model", Bundle::Model, ReadFile("Weapons/MeleeWeapon/MeleeWeapon_001_Model.glb")},
                              {"Sword", Bundle::Template,
                               R"({"name": "Sword", "like": "Sword_Model", "layer": 3, "children": [
                                 {"name": "Weapon", "components": ["Engine::AudioSource"]}, {"name": "Weapon"}]})"},
                              {"Wrong", Bundle::Template, R"({"name": "Wrong", "like": "Nothing"})"}}));
  // "like" is resolved through the content source and not within the bundle itself, so it fails
  // while no source is set. The failure mustn't stick, as the same name is loaded again below.
  EXPECT_THROW(bundle.Load("Sword"), std::runtime_error) << "nobody keeps any content";
  // The source leads back to the same bundle, so loading Sword calls Load for Sword_Model while
  // the first Load is still running.
  SetContentSource([&](std::string_view path) { return bundle.Load(path); });
  const Ref<SceneObject> sword = AssetAs<SceneObject>(bundle.Load("Sword"));
  EXPECT_EQ(sword->Layer(), 3);
  // Two children are called Weapon, and the path must lead to the one with the AudioSource.
  EXPECT_TRUE(sword->FindPath("Weapon")->Get<AudioSource>());
  const Ref<SkinnedRenderer> renderer = sword->GetBelow<SkinnedRenderer>();
  ASSERT_TRUE(renderer);
  EXPECT_TRUE(renderer->bones.at(0)->IsBelow(*sword));
  // Here a source is set, but it knows nothing called "Nothing", and that has to throw as well.
  EXPECT_THROW(bundle.Load("Wrong"), std::runtime_error);
}

}  // namespace
