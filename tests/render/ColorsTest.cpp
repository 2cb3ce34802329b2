/*
 * Checks that two effects replace the colour of each pixel by the one in their table. Chart paints
 * a field of colours over what the camera sees, the effect under test works on that, and the
 * pictures read back before and after are compared pixel by pixel. This needs a scene that looks
 * the same in each frame, so it holds nothing but the camera.
 */
#include "app/Managers.h"
#include "battle/environment/ColorCorrectLUT.h"
#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "render/BackEnd.h"
#include "render/Window.h"
#include "tools/looks/ColorTable.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

// What the graphics driver keeps until the end isn't ours.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

namespace {

constexpr int kSize = 64;

// Shows thousands of colours beside each other in place of what its camera sees.
class Chart : public ImageEffect {
 public:
  void OnCreated() override {
    const Ref<Texture> colors = CreateAsset<Texture>("Chart");
    colors->width = colors->height = kSize;
    // The cast wraps the products at 256, and as the factors are odd each channel passes through
    // every byte value. Pixel 7 gets 3, 195 and 157.
    for (int i = 0; i < kSize * kSize; ++i) {
      for (const int channel : {i * 37, i * 101, i * 59}) colors->pixels.push_back(static_cast<std::uint8_t>(channel));
      colors->pixels.push_back(255);
    }
    material_->shader = "composite";
    material_->isTwoSided = true;
    material_->values.Set("_BlurTex", colors);
    material_->values.Set("_GlowIntensity", 1.f);
    material_->values.Set("_Exposure", 1.f);
    material_->values.Set("_distortIntensity", glm::vec4(0, 1, 0, 0));
  }
  void OnRenderImage(ImagePasses& image) override {
    image.Copy(ImagePasses::kSource, ImagePasses::kDestination, material_);
  }

 private:
  Ref<Material> material_ = CreateAsset<Material>("Chart");
};

struct ColorsTest : testing::Test {
  World world;
  std::unique_ptr<Render::Window> window;
  std::unique_ptr<Render::BackEnd> backEnd;
  Ref<SceneObject> camera;

  ColorsTest() {
    // Has to be set before the window is made. The last argument keeps a driver that was already
    // chosen outside.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    world.files.contentFolder = CONTENT_FOLDER;
    RegisterAllTypes();
    RegisterComponent<Chart, ImageEffect>();
    window = std::make_unique<Render::Window>("colours", kSize, kSize, true);
    backEnd = std::make_unique<Render::BackEnd>(CONTENT_FOLDER);
    camera = SceneObject::Create("Camera");
    camera->Add<Camera>();
    // Added before the effect under test, which so receives the chart as its source.
    camera->Add<Chart>();
  }

  std::vector<std::uint8_t> Draw() {
    world.RunFrame(0.02);
    backEnd->Draw();
    return window->Shot().pixels;
  }

  // Whether each pixel has the colour that the table gives for the one before.
  template <class Effect>
  void ExpectLookUp() {
    const auto before = Draw();
    // Counts different byte values, of which there can be 256. An empty picture would pass the
    // comparison below without proving anything.
    EXPECT_GT(std::set(before.begin(), before.end()).size(), 200u);
    const Ref<Effect> effect = camera->Add<Effect>();
    EXPECT_TRUE(Draw() == before) << "without a table";
    // Must be gone before the next picture, or two effects would work one after the other.
    Destroy(effect);

    // Swaps, inverts and mixes the channels, so that exchanged axes of the table show up: (0.2,
    // 0.6, 1) becomes (1, 0.8, 0.4).
    const auto change = [](const Vector3& from) { return Vector3{from.z, 1 - from.x, (from.x + from.y) / 2}; };
    const Ref<Effect> other = camera->Add<Effect>();
    other->colorcorrectionLUT = MakeColorTable(change);
    const auto after = Draw();
    int wrong = 0;
    for (std::size_t i = 0; i < before.size(); i += 4) {
      const auto at = [i](const auto& pixels) { return Vector3(pixels[i], pixels[i + 1], pixels[i + 2]) / 255.f; };
      // Leaves about five of 255 steps for rounding, measured over the three channels together.
      wrong += Distance(at(after), change(at(before))) > 0.02f;
    }
    EXPECT_EQ(wrong, 0);
  }
};

TEST_F(ColorsTest, ColoursAreLookedUpInATable) { ExpectLookUp<ColorCorrectLUT>(); }
TEST_F(ColorsTest, ColoursAreLookedUpInATableWithDepth) { ExpectLookUp<ColorCorrectLUT3D>(); }

}  // namespace
