/*
 * Draws small scenes into an offscreen window and reads single pixels back, to check what lies
 * above what and whether textures and other resources return after they were dropped. Tests build
 * a scene with Surface and Wall, call Draw on the back end and ask At for the colour at a point.
 * They run no frames of the world, so a change must show in the very next Draw.
 */
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ImageEffect.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"
#include "engine/widgets/Box.h"
#include "render/BackEnd.h"
#include "render/Window.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include <cstdlib>
#include <filesystem>

// The processor draws here, with a library that is gone at the end and leaves memory behind.
extern "C" const char* __lsan_default_suppressions() { return "leak:<unknown module>"; }

namespace {

constexpr int kWide = 320, kHigh = 180;
constexpr Ui::Color kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};

// Leaves the picture as it is.
class PlainEffect : public Engine::ImageEffect {
 public:
  void OnRenderImage(Engine::ImagePasses& image) override {
    image.Copy(Engine::ImagePasses::kSource, Engine::ImagePasses::kDestination, material);
  }
  static ComponentParts Parts() { return {}; }
  Ref<Material> material;
};

class PictureTest : public testing::Test {
 protected:
  // Called while the fixture's members are still being initialized, so it may use the world but
  // neither the window nor the back end.
  bool Prepare() {
    RegisterEngineTypes();
    RegisterComponent<PlainEffect>();
    world.files.contentFolder = CONTENT_FOLDER;
    return setenv("SDL_VIDEODRIVER", "offscreen", 1) == 0;
  }

  // A surface that is filled with one colour, or half of it.
  Ref<Canvas> Surface(Ui::Color color, int order, Ui::Length width = {}) {
    const Ref<SceneObject> object = SceneObject::Create("Surface");
    const Ref<Canvas> canvas = object->Add<Canvas>();
    canvas->sortingOrder = order;
    object->Add<Box>();
    const Ref<SceneObject> panel = SceneObject::Create("Panel", object);
    Ui::Look& look = panel->Add<Box>()->look;
    look.fill = {color, color};
    look.width = width;
    // A panel with a width keeps to the left: {0, 0.6f} covers the left 60 percent. Without one it
    // fills the screen.
    if (width.IsSet()) look.x = Ui::Place::Start;
    return canvas;
  }

  // White, across the view or a part of it.
  Ref<SceneObject> Wall(float distance, float left, float right) {
    const Ref<SceneObject> object = SceneObject::Create("Wall");
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    const Ref<Mesh> mesh = renderer->mesh = CreateAsset<Mesh>("Wall");
    // The size grows with the distance, so a wall takes up the same part of the view wherever it
    // stands. Wall(5, -1, 0) reaches from -10 to 0 across and from -10 to 10 upwards, which fills
    // the left half for a camera at the origin.
    for (const Vector2& corner : {Vector2(left, -1), Vector2(left, 1), Vector2(right, 1), Vector2(right, -1)}) {
      mesh->vertices.push_back({corner.x * 2 * distance, corner.y * 2 * distance, distance});
      mesh->normals.push_back({0, 0, -1});
    }
    // The corners run from lower left over upper left and upper right to lower right. Both
    // triangles turn the same way round and share a diagonal.
    mesh->triangles = {0, 1, 2, 0, 2, 3};
    // Needed after an edit of the mesh; the test that adds uvs later calls it again.
    mesh->Changed();
    renderer->sharedMaterials = {BuiltInMaterial("Character")};
    return object;
  }

  // What is seen there, from the upper left corner: white, red, green or blue.
  char At(float x, float y) {
    const Render::Picture picture = window.Shot();
    // Both numbers are cut to whole pixels before they are combined. In a picture of 320 by 180,
    // At(0.25f, 0.5f) is row 90 and column 80, so pixel 28880 and byte 115520. Both x and y must
    // stay below 1, or the index runs into the next row or past the end.
    const auto pixel =
        static_cast<std::size_t>(y * static_cast<float>(picture.height)) * static_cast<std::size_t>(picture.width) +
        static_cast<std::size_t>(x * static_cast<float>(picture.width));
    const std::uint8_t* parts = &picture.pixels[pixel * 4];
    // The darkest channel decides about white, so a shaded wall still counts as long as it stays
    // above 128. Otherwise the strongest channel wins, and the first one in a tie, which makes
    // black an 'r'.
    if (*std::min_element(parts, parts + 3) > 128) return 'w';
    return "rgb"[std::max_element(parts, parts + 3) - parts];
  }

  World world;
  // The place of this member counts: the types and the video driver must be ready before the
  // window below it opens, and the window before the back end.
  const bool isPrepared = Prepare();
  Render::Window window{"Test", kWide, kHigh, true};
  Render::BackEnd backEnd{CONTENT_FOLDER};
};

// The phone takes the context away, and SDL makes a new one.
TEST_F(PictureTest, ALostContextLeavesNoTrace) {
  // A mesh, a text, an icon and a plain texture are in the scene together, so the comparison at
  // the end fails if one of them isn't brought to the new context.
  SceneObject::Create("Eye")->Add<Camera>();
  Wall(5, -1, 0);
  const Ref<Canvas> canvas = Surface(kRed, 1, {40, 0});
  const Ref<SceneObject> label = SceneObject::Create("Label", canvas->Host());
  label->Add<Text>()->text = "Lost";
  label->Add<Box>()->look.icon = "Item_72001";
  const Ref<Texture> texture = CreateAsset<Texture>("Blue");
  texture->width = texture->height = 1;
  texture->pixels = {0, 0, 255, 255};
  const Ref<SceneObject> picture = SceneObject::Create("Picture", canvas->Host());
  picture->Add<RawImage>()->texture = texture;
  Ui::Look& look = picture->Add<Box>()->look;
  look.width.units = look.height.units = 100;
  backEnd.Draw();
  const Render::Picture before = window.Shot();

  // Asked while the old context is still current, because the new one has to belong to the same
  // window.
  SDL_Window* const shown = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  ASSERT_TRUE(SDL_GL_CreateContext(shown)) << SDL_GetError();
  // Sent by hand, as the context was exchanged behind the window's back. TakeEvents turns it into
  // hasLostContext.
  SDL_Event lost{.type = SDL_RENDER_DEVICE_RESET};
  SDL_PushEvent(&lost);
  EXPECT_TRUE(window.TakeEvents());
  ASSERT_TRUE(window.hasLostContext);
  // Must come before the next Draw: what the back end holds still belongs to the context that was
  // deleted.
  backEnd.Renew();
  backEnd.Draw();
  EXPECT_EQ(window.Shot().pixels, before.pixels);
}

// Meanwhile its texture has left the graphics processor.
TEST_F(PictureTest, APictureCoversItsScreenAgainAfterALongTime) {
  const Ref<SceneObject> picture = SceneObject::Create("Picture", Surface(kRed, 0)->Host());
  const Ref<Texture> texture = picture->Add<RawImage>()->texture = CreateAsset<Texture>("Blue");
  texture->width = texture->height = 1500;  // smaller ones stay
  for (int pixel = 0; pixel < 1500 * 1500; ++pixel) texture->pixels.insert(texture->pixels.end(), {0, 0, 255, 255});
  Ui::Look& look = picture->Add<Box>()->look;
  look.width.units = look.height.units = 40;
  look.x = look.y = Ui::Place::Center;
  // The box itself measures 40 units and sits in the centre. Blue in the corners therefore comes
  // from covering the screen.
  look.cover = true;
  const auto corners = [this] { return std::string{At(0.02f, 0.04f), At(0.98f, 0.96f)}; };
  backEnd.Draw();
  EXPECT_EQ(corners(), "bb");
  SetActive(picture, false);
  // These draws go without the texture, until the back end lets go of it. Red shows that the
  // picture is hidden, and blue afterwards that the texture was loaded anew.
  for (int frame = 0; frame < 200; ++frame) backEnd.Draw();
  EXPECT_EQ(corners(), "rr");
  SetActive(picture, true);
  backEnd.Draw();
  EXPECT_EQ(corners(), "bb");
}

// Beneath it nothing is drawn.
TEST_F(PictureTest, ABackdropHidesTheSceneOnlyWhileItIsSeen) {
  SceneObject::Create("Eye")->Add<Camera>();
  Wall(5, -1, 1);
  const Ref<Canvas> page = Surface({}, 0);
  const Ref<SceneObject> picture = SceneObject::Create("Picture", page->Host());
  picture->Add<Box>();
  // Three states in which a backdrop can't be seen are tried: without a texture, with its group at
  // alpha 0, and inactive. In each the white wall has to show, so the scene may not be skipped
  // merely because a backdrop is set.
  page->backdrop = picture->Add<RawImage>();
  backEnd.Draw();
  EXPECT_EQ(At(0.5f, 0.5f), 'w');
  const Ref<Texture> texture = page->backdrop->texture = CreateAsset<Texture>("Blue");
  texture->width = texture->height = 1;
  texture->pixels = {0, 0, 255, 255};
  backEnd.Draw();
  EXPECT_EQ(At(0.5f, 0.5f), 'b');
  const Ref<CanvasGroup> group = page->Host()->Add<CanvasGroup>();
  group->alpha = 0;
  backEnd.Draw();
  EXPECT_EQ(At(0.5f, 0.5f), 'w');
  group->alpha = 1;
  SetActive(picture, false);
  backEnd.Draw();
  EXPECT_EQ(At(0.5f, 0.5f), 'w');
}

// The camera draws into the right half with order 3, above the red canvas of the same order and
// below the blue one of order 4. Its wall fills the left half of that view, from 0.5 to 0.75 of
// the screen. So blue covers the wall at 0.55, the wall shows at 0.7, and at 0.9 the red canvas is
// seen through the part of the view that stays empty.
TEST_F(PictureTest, AModelLiesBetweenTheCanvases) {
  const Ref<Camera> camera = SceneObject::Create("Eye")->Add<Camera>();
  camera->hasBackdrop = false;
  camera->viewport = {0.5f, 0, 0.5f, 1};
  camera->order = 3;
  Wall(5, -1, 0);
  Surface(kRed, 3);
  const Ref<Canvas> popup = Surface(kBlue, 4, {0, 0.6f});
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'b');
  EXPECT_EQ(At(0.55f, 0.5f), 'b');
  EXPECT_EQ(At(0.7f, 0.5f), 'w');
  EXPECT_EQ(At(0.9f, 0.5f), 'r');
  SetActive(popup->Host(), false);
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'r');
}

TEST_F(PictureTest, WhatFollowsAModelInItsLayoutLiesAboveIt) {
  const Ref<Camera> camera = SceneObject::Create("Eye")->Add<Camera>();
  camera->hasBackdrop = false;
  camera->isInBox = true;
  Wall(5, -1, 1);
  const Ref<Canvas> canvas = Surface(kRed, 3);
  // The camera's picture takes the place of this box among its siblings: above the canvas's own
  // red panel, but below the blue one created next.
  SceneObject::Create("Model", canvas->Host())->Add<Box>()->view = camera;
  Ui::Look& panel = SceneObject::Create("Panel", canvas->Host())->Add<Box>()->look;
  panel.fill = {kBlue, kBlue};
  panel.width = {0, 0.5f};
  panel.x = Ui::Place::Start;
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'b');
  EXPECT_EQ(At(0.75f, 0.5f), 'w');
}

// Only what was seen moves away when it closes.
TEST_F(PictureTest, WhatClosesBeneathAWindowStaysThere) {
  const Ref<SceneObject> notice = SceneObject::Create("Notice", Surface(kRed, 0)->Host());
  Ui::Look& look = notice->Add<Box>()->look;
  look.fill = {kRed, kRed};
  look.enter = Ui::Entrance::Left;
  // Covers the notice completely before the first draw. Red in the centre after the notice has
  // closed would be the notice sliding away above this window.
  Surface(kBlue, 1);
  backEnd.Draw();
  SetActive(notice, false);
  backEnd.Draw();
  EXPECT_EQ(At(0.5f, 0.5f), 'b');
}

TEST_F(PictureTest, AButtonThatCantBePressedIsFaint) {
  const Ref<Canvas> canvas = Surface(kRed, 0);
  const Ref<SceneObject> button = SceneObject::Create("Button", canvas->Host());
  button->Add<Box>()->look.fill = {kBlue, kBlue};
  const Ref<Button> press = button->Add<Button>();
  backEnd.Draw();
  EXPECT_EQ(At(0.5f, 0.5f), 'b');
  press->interactable = false;
  backEnd.Draw();
  // The red behind now outweighs the button's blue. How faint the button is exactly isn't checked.
  EXPECT_EQ(At(0.5f, 0.5f), 'r');
}

TEST_F(PictureTest, ACanvasThroughACameraLiesInItsScene) {
  const Ref<Camera> camera = SceneObject::Create("Eye")->Add<Camera>();
  // With walls at 5 and 20, a canvas at 10 lies behind the near one, which keeps the left half
  // white, and before the far one, so the right half is red. At 30 it lies behind both.
  Wall(5, -1, 0);
  Wall(20, -1, 1);
  const Ref<Canvas> canvas = Surface(kRed, 0);
  canvas->renderMode = CanvasMode::ThroughCamera;
  canvas->worldCamera = camera;
  canvas->planeDistance = 10;
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'w');
  EXPECT_EQ(At(0.75f, 0.5f), 'r');
  canvas->planeDistance = 30;
  backEnd.Draw();
  EXPECT_EQ(At(0.75f, 0.5f), 'w');

  // With an effect the scene goes through an image before it reaches the window. The canvas must
  // keep its depth between the walls on that way too.
  const Ref<PlainEffect> effect = camera->Host()->Add<PlainEffect>();
  effect->material = CreateAsset<Material>("Plain");
  effect->material->shader = "blur";
  effect->material->isTwoSided = true;
  canvas->planeDistance = 10;
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'w');
  EXPECT_EQ(At(0.75f, 0.5f), 'r');
}

// As a chain between two places has it.
TEST_F(PictureTest, APictureRepeatsOnItsModel) {
  SceneObject::Create("Eye")->Add<Camera>();
  const Ref<MeshRenderer> wall = Wall(5, -1, 1)->Get<MeshRenderer>();
  // Runs from -1 at the left edge to 1 at the right one, with 0 in the middle. A place at -0.25
  // repeats as 0.75 and meets the green pixel, while 0.25 meets the red one.
  for (const float left : {-1.f, -1.f, 1.f, 1.f}) wall->mesh->uvs.push_back({left, 0});
  wall->mesh->Changed();
  const Ref<Texture> texture = CreateAsset<Texture>("RedGreen");
  texture->width = 2, texture->height = 1;
  texture->pixels = {255, 0, 0, 255, 0, 255, 0, 255};
  wall->values.Set("mainTexture", texture);
  world.renderState.globals.Set("fogRange", glm::vec4(100, 200, 0, 0));
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'g');
  EXPECT_EQ(At(0.75f, 0.5f), 'r');
  // Three times as many repeats exchange the two sides: -0.25 becomes -0.75, which repeats as 0.25
  // and is red.
  wall->values.Set("mainTextureScale", glm::vec4(3, 1, 0, 0));
  backEnd.Draw();
  EXPECT_EQ(At(0.25f, 0.5f), 'r');
  EXPECT_EQ(At(0.75f, 0.5f), 'g');
}

TEST_F(PictureTest, ThereIsAlwaysRoomForOneMoreIcon) {
  const std::string folder = CONTENT_FOLDER "/resources/Icons/";
  Render::Icons icons(CONTENT_FOLDER "/fonts/icons.txt", folder);
  int times = 0;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    if (file.path().extension() != ".png") continue;
    const std::string name = file.path().stem();
    for (const std::string& shown : {name, name + "_Gray", name + "_ingame"}) {
      // A width of 0 says that the icon has no place yet. After MakeRoom the same request must
      // succeed. The sum of its results is checked at the end, since a folder that fits without it
      // would prove nothing.
      if (icons.Colored(shown).width == 0) times += icons.MakeRoom();
      EXPECT_GT(icons.Colored(shown).width, 0) << shown;
    }
  }
  EXPECT_GT(times, 0);
}

// Weak devices draw fewer pixels than their display has.
TEST_F(PictureTest, ASmallerScreenFillsTheDisplay) {
  Surface(kRed, 0);
  Surface(kGreen, 1, {0, 0.5f});
  // The picture is drawn at 160 by 90 and stretched to 320 by 180. Without that the green half
  // would end at column 80, a quarter of the width, and not reach 0.45.
  world.thisDevice.screenWidth = kWide / 2;
  world.thisDevice.screenHeight = kHigh / 2;
  backEnd.Draw(kWide, kHigh);
  EXPECT_EQ(At(0.45f, 0.05f), 'g');
  EXPECT_EQ(At(0.55f, 0.95f), 'r');
  EXPECT_EQ(At(0.95f, 0.05f), 'r');
}

}  // namespace
