/*
 * Draws the world's renderers, shadows, sky and particles as a camera sees them. BeginFrame has to
 * come first in a frame: it frees what is gone, empties the frame's caches and sets the global
 * values. Draw then gathers the renderers, uploads meshes and textures that are new or have
 * changed, sorts the draws into solid and clear ones and hands them to the renderer, by way of the
 * ImageDrawer where the camera has image effects. Draws hold addresses of meshes, converted
 * materials and own values, so those caches mustn't move their entries while a frame is drawn.
 */
#include "render/SceneDrawer.h"

#include "engine/animation/Animator.h"
#include "engine/graphics/ParticleRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Sky.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <glm/gtc/matrix_transform.hpp>
#include <sstream>
#include <utility>

namespace Render {

using Engine::World;

namespace {

std::string ReadFile(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in) throw std::runtime_error("There is no " + path);
  return (std::stringstream() << in.rdbuf()).str();
}

glm::vec3 Glm(const Engine::Vector3& v) { return {v.x, v.y, v.z}; }

constexpr int kDetailOfLines = 300;  // weak devices draw no outlines

// What hides much comes first: bodies, their lines, the ground, the sky, and then what shines through.
int PlaceOf(const Material& material) {
  // Draw takes places below 3 as solid and draws this one after them.
  if (material.blend != Blend::Opaque) return 3;
  return material.keywords.contains("LAND") ? 2 : material.backs ? 1 : 0;
}

// How much is drawn of whoever would hide the one whom the camera follows: in quarters, for the samples of a pixel.
float OpacityOf(const Engine::Renderer& part, const glm::vec3& eye) {
  // `w` switches the fading: at 0 or less everything stays whole.
  const auto followed = World::Current().renderState.globals.Get("_Followed", glm::vec4(0));
  if (followed.w <= 0) return 1;
  const glm::vec3 sight = glm::vec3(followed) - eye;
  // `along` runs from 0 at the eye to 1 at the one who is followed, and `aside` is the distance
  // from that line. Something halfway along and 0.65 aside hides by half; from 0.97 along or 0.9
  // aside it hides nothing. `more` widens both limits.
  const auto hides = [&](const glm::vec3& place, float more) {
    const glm::vec3 way = place - eye;
    const float along = glm::dot(way, sight) / glm::dot(sight, sight), aside = glm::length(way - sight * along);
    return (1 - glm::smoothstep(0.90f, 0.97f, along - more)) * (1 - glm::smoothstep(0.4f, 0.9f, aside - more));
  };
  // A rough test with a wide margin, which spares parts far from the line of sight the search for
  // their Animator.
  if (hides(Glm(part.WorldBounds().Center()), 1) <= 0) return 1;
  const Ref<Engine::Animator> body = part.Host()->GetAbove<Engine::Animator>();  // one value for all parts of somebody
  if (!body) return 1;
  // Hiding by half gives 1 - 1 / 4 = 0.75 and hiding wholly gives 0.5, so nobody fades further
  // than that.
  return 1 - std::round(2 * hides(Glm(body->Host()->Position()) + glm::vec3(0, 0.9f, 0), 0)) / 4;
}

}  // namespace

// `images_` holds `screen_` by reference, so the mesh that is made below still reaches it.
SceneDrawer::SceneDrawer(Renderer& renderer, const std::string& contentFolder)
    : renderer_(renderer),
      effects_(renderer, ReadFile(contentFolder + "/effects.json"),
               ReadPng(ReadFile(contentFolder + "/resources/Effects/Particles.png"), "Particles.png")),
      images_(renderer, screen_) {
  const auto corner = [](float x, float y) {
    return Vertex{{x, y, 0}, {0, 1, 0}, {0, 0}, {}, {255, 0, 0, 0}, {255, 255, 255, 255}};
  };
  // A single triangle covers the whole clip square from -1 to 1: its long side, from (-1, 3) to
  // (3, -1), passes through the corner (1, 1).
  screen_ =
      renderer.MakeMesh(std::vector{corner(-1, -1), corner(-1, 3), corner(3, -1)}, std::vector<uint32_t>{0, 1, 2});
}

void SceneDrawer::BeginFrame() {
  pixels = {World::Current().thisDevice.screenWidth, World::Current().thisDevice.screenHeight};
  // An entry goes once its source is null. `made` picks the member to delete, so that one function
  // serves meshes and textures.
  const auto dropGone = [](auto& known, auto made) {
    for (auto entry = known.begin(); entry != known.end();) {
      const bool isGone = !entry->second.source;
      if (isGone) (entry->second.*made).Delete();
      entry = isGone ? known.erase(entry) : std::next(entry);
    }
  };
  dropGone(meshes_, &UploadedMesh::mesh);
  // Has to stand before the clean-up of textures: it only lets go of their sources, and the next
  // line deletes them.
  DropUnseen();
  dropGone(textures_, &UploadedTexture::texture);
  // Materials are converted afresh in each frame, so changes to their values arrive without a
  // version to compare.
  for (auto& materials : materials_) materials.clear();
  own_.clear();
  images_.BeginFrame();
  if (!later_.empty()) {
    preparing_ = std::move(later_.front());
    later_.pop_front();
    renderer_.Prepare(preparing_.material, preparing_.isSkinned);
  }
  // Starting from the usual values drops those that the world has ceased to set.
  renderer_.globals = renderer_.usualGlobals;
  Fill(renderer_.globals, World::Current().renderState.globals);
  renderer_.globals.Set("time", static_cast<float>(World::Current().time.now));
}

// The version decides: as long as it is the same, the mesh made earlier is returned, and an edit
// that leaves it alone isn't seen. Otherwise the old mesh is deleted and a new one made.
const Mesh& SceneDrawer::Upload(const Ref<Engine::Mesh>& mesh) {
  UploadedMesh& known = meshes_[mesh.Id()];
  if (known.source && known.version == mesh->Version()) return known.mesh;
  if (known.source) known.mesh.Delete();
  known.source = mesh;
  known.version = mesh->Version();
  std::vector<Vertex> vertices(mesh->vertices.size());
  // Rounds to the nearest and stays within a byte: 0.5 becomes 128, and 1.2 becomes 255.
  const auto byte = [](float part) { return static_cast<std::uint8_t>(std::clamp(part * 255 + 0.5f, 0.f, 255.f)); };
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    Vertex& vertex = vertices[i];
    // The mesh's lists may be shorter than its vertices. A vertex without entries there points up,
    // is white and hangs wholly on bone 0.
    vertex = {Glm(mesh->vertices[i]), {0, 1, 0}, {0, 0}, {}, {255, 0, 0, 0}, {255, 255, 255, 255}};
    if (i < mesh->normals.size()) vertex.normal = Glm(mesh->normals[i]);
    if (i < mesh->uvs.size()) vertex.uv = {mesh->uvs[i].x, mesh->uvs[i].y};
    if (i < mesh->colors.size()) {
      const Engine::Color& color = mesh->colors[i];
      const std::uint8_t bytes[] = {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
      std::ranges::copy(bytes, vertex.color);
    }
    if (i >= mesh->boneWeights.size()) continue;
    for (std::size_t k = 0; k < 4; ++k) {
      vertex.bones[k] = mesh->boneWeights[i].bones[k];
      vertex.weights[k] = byte(mesh->boneWeights[i].weights[k]);
    }
  }
  return known.mesh = renderer_.MakeMesh(vertices, mesh->triangles);
}

Texture SceneDrawer::Upload(const Ref<Engine::Texture>& texture) {
  if (!texture) return {};
  UploadedTexture& known = textures_[texture.Id()];
  if (known.source && known.version == texture->version) return known.texture;
  if (known.source) known.texture.Delete();
  // Noted before the data is looked at, so a texture that has none yet is not tried again until
  // its version changes.
  known = {texture, texture->version, {}};
  if (texture->png.empty() && texture->width <= 0) return {};
  const Picture picture = texture->png.empty() ? Picture{texture->width, texture->height, texture->pixels}
                                               : ReadPng(texture->png, texture->Name());
  const auto* volume = dynamic_cast<const Engine::VolumeTexture*>(texture.Get());
  known.texture = volume ? renderer_.MakeVolume(picture, volume->layers) : renderer_.MakeTexture(picture);
  // DropUnseen weighs textures by this.
  known.pixels = picture.width * picture.height;
  return known.texture;
}

// Those that were seen last stay as long as there is room: the next page may show them again.
void SceneDrawer::DropUnseen() {
  constexpr int kKept = 120, kRoom = 2'000'000;  // frames, pixels
  std::vector<UploadedTexture*> unseen;
  for (auto& [id, known] : textures_) {
    // A negative count marks a texture that UploadForScreen hasn't handed out, such as a model's:
    // it isn't counted and stays as long as its source.
    if (known.framesUnseen >= 0 && ++known.framesUnseen > kKept) unseen.push_back(&known);
  }
  // The fewest frames unseen come first, so the room goes to them. Of three textures with
  // 1,000,000 pixels each, the sums are 1, 2 and 3 million, and only the last, unseen for longest,
  // has to go.
  std::ranges::sort(unseen, {}, &UploadedTexture::framesUnseen);
  int pixels = 0;
  for (UploadedTexture* const known : unseen) {
    if ((pixels += known->pixels) > kRoom) known->source = nullptr;
  }
}

Texture SceneDrawer::UploadForScreen(const Ref<Engine::Texture>& texture) {
  const Texture made = Upload(texture);
  if (!made.id) return made;
  // Each use sets the count back to 0, which keeps the texture from DropUnseen. Below 0 it is new
  // to the screen, and only then does its wrapping need to be set.
  if (std::exchange(textures_[texture.Id()].framesUnseen, 0) < 0) {  // it doesn't repeat, as those of models do
    glBindTexture(GL_TEXTURE_2D, made.id);
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
      glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  }
  return made;
}

// Textures are replaced by their uploaded counterparts, other values go over as they are. So
// filling in values may itself upload something.
void SceneDrawer::Fill(Values& values, const Engine::ShaderValues& from) {
  for (const auto& [name, value] : from.Entries()) {
    const std::string& text = Engine::ShaderValues::NameOf(name);
    std::visit(
        [&](const auto& its) {
          if constexpr (std::is_same_v<std::remove_cvref_t<decltype(its)>, Ref<Engine::Texture>>) {
            values.Set(text, Upload(its));
          } else {
            values.Set(text, its);
          }
        },
        value);
  }
}

// Each source is converted once for each cover in a frame; what changes in it after that waits for
// the next frame. One address for one material also lets Draw sort by it.
const Material& SceneDrawer::Convert(const Ref<Engine::Material>& source, Cover cover) {
  const auto [entry, isNew] = materials_[static_cast<int>(cover)].try_emplace(source.Id());
  Material& material = entry->second;
  if (!isNew) return material;
  material.shader = source->shader;
  material.keywords = source->keywords;
  const Engine::Graphics& state = World::Current().renderState;
  material.keywords.insert(state.keywords.begin(), state.keywords.end());
  if (state.maximumShaderDetail < 1000) material.keywords.insert("LOW_SPEC");
  // Cast by number, so both enumerations have to list their values in the same order.
  material.blend = static_cast<Blend>(source->blend);
  material.twoSided = source->isTwoSided;
  material.backs = source->showsBacks;
  material.coversSamples = cover == Cover::Samples;
  // Covering by samples takes both the flag and a keyword, covering by pixels the keyword alone.
  if (cover != Cover::Whole) material.keywords.insert(cover == Cover::Samples ? "COVERS_SAMPLES" : "COVERS_PIXELS");
  Fill(material.values, source->values);
  return material;
}

// Null where the renderer sets nothing of its own. Otherwise the result points into `own_` and
// lasts until the next BeginFrame.
const Values* SceneDrawer::OwnValues(const Engine::Renderer& renderer) {
  if (renderer.values.Entries().empty()) return nullptr;
  Fill(own_.emplace_back(), renderer.values);
  return &own_.back();
}

// With bones, `world` stays the identity, since their matrices already lead into the world.
SceneDrawer::Seen SceneDrawer::See(const Engine::Renderer& renderer, const Ref<Engine::Mesh>& mesh) {
  Seen seen{&renderer, &Upload(mesh), glm::mat4(1), {}};
  const auto* skinned = dynamic_cast<const Engine::SkinnedRenderer*>(&renderer);
  if (!skinned || skinned->bones.empty()) {
    seen.world = Engine::WorldMatrix(*renderer.Host());
    return seen;
  }
  seen.bones.reserve(skinned->bones.size());
  for (std::size_t i = 0; i < skinned->bones.size(); ++i) {
    const Ref<Engine::SceneObject>& bone = skinned->bones[i];
    // A missing bone is replaced by the renderer's own object, so its vertices stay with the body.
    const glm::mat4 place = bone ? Engine::WorldMatrix(*bone) : Engine::WorldMatrix(*renderer.Host());
    // Transposed to keep the three rows that matter, as in Worn::Palette. A bone without a bind
    // pose counts with its place alone.
    seen.bones.emplace_back(glm::transpose(i < mesh->bindPoses.size() ? place * mesh->bindPoses[i] : place));
  }
  return seen;
}

// Bodies, blades, whoever stands in the way and rain are first seen in the middle of a fight, which mustn't wait for
// their programs. So they are made from the place's first picture on, one a frame.
void SceneDrawer::PrepareFight(std::span<const Render::Draw> place) {
  const auto& keywords = World::Current().renderState.keywords;
  // The keywords go into the programs, so a new set of them throws away what still waits and fills
  // the queue again. With the same set the call ends here, so it may be made for each picture.
  if (std::exchange(prepared_, keywords) == keywords) return;
  later_.clear();
  const auto add = [&](Material material, bool isSkinned) {
    // An entry may wait for many frames. Without values it holds no texture that could be deleted
    // before its turn.
    material.values = {};
    material.keywords.insert(keywords.begin(), keywords.end());
    later_.push_back({material, isSkinned});
    material.keywords.insert({"WEATHERED", "WEATHER_RAIN"});
    later_.push_back({std::move(material), isSkinned});
  };
  // Three parts with two covers, each with and without the weather, make 12 entries; the blade
  // adds 2, and each draw of the place 2 more. With 20 draws the queue lasts for 54 frames.
  for (const char* const part : {"", "FACE", "OUTLINE"}) {
    for (const char* const cover : {"", "COVERS_SAMPLES"}) {
      Material body;
      body.keywords = {part, cover};
      body.keywords.erase("");
      add(std::move(body), true);
    }
  }
  Material blade;
  blade.shader = "trail";
  add(std::move(blade), false);
  for (const Render::Draw& draw : place) add(*draw.material, !draw.bones.empty());
}

// Shadows lie around the place on the ground that the camera looks at.
void SceneDrawer::DrawShadows(const Engine::Camera& camera, std::span<const Render::Draw> casting) {
  const glm::vec3 eye = Glm(camera.Host()->Position()), ahead = Glm(camera.Host()->Forward());
  // How far ahead the view meets height 0: from 5 up, with `ahead.y` at -0.5, it is 10. A level or
  // rising view doesn't meet it, and the huge number is cut by the clamp below.
  const float down = ahead.y < -0.05f ? eye.y / -ahead.y : 1e6f;
  // With a shadow distance of 30 the center lies between 2 and 36 ahead. std::clamp needs the
  // upper limit to be no less than the lower one.
  const glm::vec3 center = eye + ahead * std::clamp(down, 2.f, camera.shadowDistance * 1.2f);
  const auto sun = renderer_.globals.Find(NameOf("sunDirection"));
  // Null if the value is absent or of another type; the light then falls straight down.
  const glm::vec4* way = sun ? std::get_if<glm::vec4>(sun) : nullptr;
  renderer_.DrawShadows({center.x, 0, center.z}, camera.shadowDistance,
                        way ? glm::normalize(glm::vec3(*way)) : glm::vec3(0, -1, 0), casting);
}

void SceneDrawer::DrawParticles(const Engine::Camera& camera, const Camera& view) {
  std::vector<Effects::Playing> playing;
  for (const Ref<Engine::ParticleSystem>& system : World::Current().renderState.particles) {
    // The layer's number, from 0 to 31, picks one bit of the camera's mask.
    if (!system || !system->IsPlaying() || !(camera.layers >> (system->Host()->Layer() & 31) & 1)) continue;
    // These are drawn at once, and so before those that are gathered in `playing`.
    if (effects_.FillsSpace(system->effect)) {
      DrawVolume(*system, view);
      continue;
    }
    const Engine::Vector3 at = system->Host()->Position();
    float ground = 0;
    if (effects_.LiesOnGround(system->effect)) {
      // The ray starts half a unit above and goes down 8: from a height of 2 it covers 2.5 to
      // -5.5. Without a hit the ground is taken to be at 0.
      const auto below =
          Engine::RayCast(at + Engine::Vector3{0, 0.5f, 0}, {0, -1, 0}, 8, Engine::LayerMask({"Ground"}));
      if (below) ground = below->point.y;
    }
    playing.push_back(
        {system->effect, system->Seconds(), Glm(at), system->startSize * system->Host()->Scale().x, ground});
  }
  effects_.Draw(view, playing);
}

void SceneDrawer::DrawVolume(const Engine::ParticleSystem& system, const Camera& view) {
  const Ref<Engine::Renderer> looks = system.Host()->Get<Engine::ParticleRenderer>();
  Values own;
  // The color comes from the first material, which has to exist wherever there is a
  // ParticleRenderer. If it names none, white is used.
  if (looks) own.Set("_MainColor", looks->sharedMaterials.at(0)->values.Get("_MainColor", glm::vec4(1)));
  own.Set("center", glm::vec4(Glm(system.Host()->Position()), 1));
  effects_.DrawSpace(view, system.effect, own, system.maxParticles);
}

void SceneDrawer::Draw(const Engine::Camera& camera, const std::function<void()>& drawMore) {
  // A deque doesn't move its elements as it grows, so `seen` and what draws take from it stay good
  // until the end of Draw.
  std::deque<Seen> all;
  struct Entry {
    int place;
    Render::Draw draw;
  };
  std::vector<Entry> entries;
  std::vector<Render::Draw> casting;
  std::vector<Ref<Engine::ImageEffect>> effects;
  if (camera.hasBackdrop) effects = camera.Host()->GetAll<Engine::ImageEffect>();
  std::erase_if(effects, [](const Ref<Engine::ImageEffect>& effect) { return !effect->IsActiveAndEnabled(); });
  for (const Ref<Engine::Renderer>& renderer : World::Current().renderState.renderers) {
    if (!renderer || !renderer->ShownMesh() || !(camera.layers >> (renderer->Host()->Layer() & 31) & 1)) continue;
    const bool isSeen = camera.Sees(renderer->WorldBounds(), renderer->Host()->Layer());
    // What is out of sight may still throw its shadow into view. Only cameras with a backdrop draw
    // shadows, so for others it can be left out.
    if (!isSeen && !(camera.hasBackdrop && renderer->castsShadows)) continue;
    const Seen& seen = all.emplace_back(See(*renderer, renderer->MeshFor(camera)));
    const Values* own = OwnValues(*renderer);
    const int device = Engine::RenderState().maximumShaderDetail;
    // A negative limit means none. With 600 for the device and 200 for the renderer the result is
    // 200, too little for lines.
    const int detail = renderer->maximumDetail < 0 ? device : std::min(device, renderer->maximumDetail);
    const float opacity = OpacityOf(*renderer, Glm(camera.Host()->Position()));
    // Only the picture that goes through image effects has samples to leave out. Without effects
    // the fading has to skip whole pixels.
    const bool hasSamples = !effects.empty() && ImageDrawer::Samples() > 0;
    const Cover cover = opacity == 1 ? Cover::Whole : hasSamples ? Cover::Samples : Cover::Pixels;
    // The opacity goes into a copy, which leaves the values from OwnValues as they are.
    if (opacity < 1) own_.emplace_back(own ? *own : Values()).Set("_Opacity", opacity), own = &own_.back();
    bool isFirst = true;
    for (const Ref<Engine::Material>& material : renderer->sharedMaterials) {
      if (!material || (material->showsBacks && detail < kDetailOfLines)) continue;
      const Material& converted = Convert(material, cover);
      const Render::Draw draw{seen.mesh, &converted, own, seen.world, seen.bones};
      if (isSeen) entries.push_back({PlaceOf(converted), draw});
      // The exchange comes first, so only the first material that isn't skipped can cast, whatever
      // the others are: a body with an outline throws one shadow, not two.
      if (std::exchange(isFirst, false) && renderer->castsShadows && converted.blend == Blend::Opaque &&
          !converted.keywords.contains("LAND")) {
        casting.push_back(draw);
        // The shadow may come from a simpler mesh, but with the same place, bones and material.
        if (renderer->coarseMesh) casting.back().mesh = &Upload(renderer->coarseMesh);
      }
    }
  }
  // Within a place, draws with the same material come to lie side by side. The sort is stable, so
  // among these the order of the renderers remains.
  std::ranges::stable_sort(entries, {}, [](const Entry& entry) { return std::pair(entry.place, entry.draw.material); });
  std::vector<Render::Draw> solid, clear;
  for (const Entry& entry : entries) (entry.place < 3 ? solid : clear).push_back(entry.draw);

  const Camera view{camera.View(), camera.Projection(), Glm(camera.Host()->Position())};
  // Leads from clip space back into the world. It differs between cameras, so it is set here and
  // not in BeginFrame.
  renderer_.globals.Set("fromClip", glm::inverse(view.projection * view.view));
  // Cut, not rounded: half of 1125 pixels is 562.
  const auto part = [](float share, int whole) { return static_cast<int>(share * static_cast<float>(whole)); };
  const int x = part(camera.viewport.x, pixels.x), y = part(camera.viewport.y, pixels.y),
            wide = part(camera.viewport.width, pixels.x), high = part(camera.viewport.height, pixels.y);
  const bool fillsScreen = x == 0 && y == 0 && wide == pixels.x && high == pixels.y;
  // Only where nothing has been drawn yet and the picture will cover everything. It asks for the
  // bound framebuffer, so it has to come before the shadows and Begin.
  if (!effects.empty() && fillsScreen && renderer_.drawCalls == 0) images_.ForgetScreen();
  if (camera.hasBackdrop) {
    DrawShadows(camera, casting);
    // The sky belongs to no renderer. It joins after the sorting, so it fills what the bodies and
    // the ground have left open.
    solid.push_back({&screen_, &Convert(Engine::SkyMaterial())});
    // Called once the sky is in the list, so that its programs are queued too.
    PrepareFight(solid);
  }
  if (effects.empty()) {
    renderer_.BeginCamera(x, y, wide, high);
  } else {
    images_.Begin(wide, high);
  }
  renderer_.DrawScene(view, solid);
  renderer_.DrawScene(view, clear);
  DrawParticles(camera, view);
  // Drawn before Show, so it goes through the image effects with the rest.
  if (drawMore) drawMore();
  if (!effects.empty()) {
    const auto convert = [this](const Ref<Engine::Material>& material) -> const Material& { return Convert(material); };
    // For a step that asks for a camera, Draw calls itself, with the step's target already bound.
    images_.Show(x, y, effects, convert, [this](const Engine::Camera& other) { Draw(other); });
  }
}

}  // namespace Render
