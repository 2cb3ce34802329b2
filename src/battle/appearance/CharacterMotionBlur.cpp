/*
 * Leaves fading pictures of a character behind it. SetMotionBlur either reads a text and leaves
 * one set of pictures at once, or starts a task that leaves a set at intervals. Both go through
 * MotionBlurFX, which makes a separate object for each fitting renderer and hands it to
 * SetBlurInfo. From then on the picture ages by itself in Update, and at the end destroys its
 * object with the mesh and material made for it.
 */
#include "battle/appearance/CharacterMotionBlur.h"

#include "base/Numbers.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/Time.h"

#include <algorithm>
#include <cctype>
#include <fmt/format.h>

void CharacterMotionBlur::SetBlurInfo(const Renderer& renderer, const Color& color, float duration) {
  duration_ = duration;
  Ref<Mesh> shown = renderer.ShownMesh();
  if (const auto* skinned = dynamic_cast<const SkinnedRenderer*>(&renderer)) {
    // A skinned mesh would go on moving with its bones, so its present pose is baked into a mesh
    // of its own. Other meshes are shared, and ownMesh_ stays empty.
    ownMesh_ = CreateAsset<Mesh>(fmt::format("{}_BakedFrame", renderer.Host()->Name()));
    Bake(*shown, skinned->bones, *renderer.Host(), *ownMesh_);
    shown = ownMesh_;
  }
  Host()->SetLayer(renderer.Host()->Layer());
  // The changes below must go to a copy, as the body still uses the shared material. The renderer
  // needs at least one material, which MotionBlurFX checks.
  material_ = CopyMaterial(renderer.sharedMaterials.front());
  material_->shader = "afterimage";
  material_->keywords.clear();
  material_->blend = Blend::Alpha;
  material_->values.SetColor("_FresnelColor", color);
  material_->values.Set("_Opacity", 1.f);
  const Ref<MeshRenderer> picture = Host()->GetOrAdd<MeshRenderer>();
  picture->mesh = shown;
  picture->sharedMaterials = {material_};
  picture->castsShadows = picture->receivesShadows = false;
}

void CharacterMotionBlur::Update() {
  age_ += Time().delta;
  // Leaving here also keeps a duration of zero from being divided by. With a duration of 0.5, an
  // age of 0.2 gives saturation 0.4 and opacity 0.6.
  if (age_ >= duration_ || !material_) return Destroy(Host());
  material_->values.Set("_Saturate", age_ / duration_);
  material_->values.Set("_Opacity", 1 - age_ / duration_);
}

void CharacterMotionBlur::OnDestroyed() {
  // Holds only a baked mesh, so one shared with the body is not destroyed.
  Destroy(ownMesh_);
  Destroy(material_);
}

// ---- Who leaves them

namespace {

// "RED_GREEN_BLUE", each up to 255.
std::optional<Color> ReadColor(std::string_view text) {
  float parts[3];
  for (int i = 0; i < 3; ++i) {
    const std::size_t end = text.find('_');
    // The first two numbers must end in an underscore and the third must not, so text with more or
    // fewer than three parts is no colour. A part that isn't a number counts as 0.
    if ((end == std::string_view::npos) != (i == 2)) return std::nullopt;
    parts[i] = Numbers::Read<float>(text.substr(0, end)).value_or(0) / 255;
    text.remove_prefix(i == 2 ? text.size() : end + 1);
  }
  return Color{parts[0], parts[1], parts[2], 1};
}

bool ContainsText(std::string_view text, std::string_view part) {
  const auto same = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  // An empty part is found as an empty range, just like no match, so it needs its own test: it
  // fits any text.
  return !std::ranges::search(text, part, same).empty() || part.empty();
}

}  // namespace

// "COLOR/SECONDS/NAME": any of the three may be missing.
void CharacterRootPart::SetMotionBlur(std::string_view parameter) {
  constexpr float kUsual = 0.5f;
  Color color{1, 0.9f, 0.4f, 1};
  std::vector<std::string_view> parts;
  for (std::size_t end = 0; end != std::string_view::npos; parameter.remove_prefix(end + 1)) {
    end = parameter.find('/');
    parts.push_back(parameter.substr(0, end));
    if (end == std::string_view::npos) break;
  }
  // With three parts the first is the colour's place and is dropped even if unreadable; with
  // fewer, it is dropped only if it reads as a colour. So "0.8/Arm" means 0.8 seconds for names
  // with "Arm" in them, in the usual colour. More than three parts leave the usual values for
  // everything.
  if (parts.size() <= 3) {
    if (const auto given = ReadColor(parts.front())) {
      color = *given;
      parts.erase(parts.begin());
    } else if (parts.size() == 3) {
      parts.erase(parts.begin());
    }
  } else {
    parts.clear();
  }
  const float seconds = parts.empty() ? 0 : Numbers::Read<float>(parts[0]).value_or(0);
  MotionBlurFX(Owner()->displayName, color, seconds > 0 ? seconds : kUsual, parts.size() > 1 ? parts[1] : "");
}

void CharacterRootPart::MotionBlurFX(std::string_view name, const Color& color, float duration,
                                     std::string_view objectNameCompare) {
  if (duration <= 0) return;
  const CharacterMovement& movement = *Owner()->Movement;
  for (const Ref<MaterialEffector>& effector : MaterialEffectors()) {
    if (!effector || !effector->Host()->IsActiveInScene()) continue;
    const Ref<Renderer> renderer = effector->GetRenderer();
    if (!renderer || !renderer->ShownMesh() || renderer->sharedMaterials.empty()) continue;
    if (!ContainsText(effector->Host()->Name(), objectNameCompare)) continue;
    const Ref<SceneObject> picture = SceneObject::Create(fmt::format("MotionBlur_Frame{}", name));
    picture->SetPosition(renderer->Host()->Position());
    picture->SetRotation(renderer->Host()->Rotation());
    // The picture isn't made below the body, so it must be given the character's scale itself.
    picture->SetLocalScale(movement.BaseLocalScale * movement.CurrentScaleRatio);
    picture->Add<CharacterMotionBlur>()->SetBlurInfo(*renderer, color, duration);
  }
}

void CharacterRootPart::SetMotionBlur(const Color& color, float duration, float blurInterval, float blurduration,
                                      std::string objectNameCompare) {
  // A duration of zero leaves a running trail alone. Any other stops it first, so there is one
  // trail at a time.
  if (duration == 0) return;
  motionBlur_.Stop();
  motionBlur_ = StartTask(Owner(), MotionBlurTask(color, duration, blurInterval, blurduration, objectNameCompare));
}

// The colour and the text are taken by value because the task runs on after its caller has
// returned.
Task CharacterRootPart::MotionBlurTask(Color color, float duration, float blurInterval, float blurDuration,
                                       std::string objectNameCompare) {
  float since = 0;
  for (float passed = 0; passed < duration;) {
    co_await EndOfFrame();
    passed += Time().delta;
    since += Time().delta;
    if (since < blurInterval) continue;
    // Time beyond the interval is dropped, so gaps are whole frames: with frames of 0.03 seconds
    // and an interval of 0.05, a set comes every 0.06.
    since = 0;
    MotionBlurFX(fmt::format("{}_{}", Owner()->displayName, passed / duration), color, blurDuration, objectNameCompare);
  }
}
