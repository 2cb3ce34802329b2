/*
 * Keeps a list of a character's material effectors and passes orders on to them and their
 * renderers. AddMaterialEffector fills the list from the objects below a given one; the setters,
 * searches and bounds then go through ForEach, which skips effectors that are gone or have no
 * renderer. Until the list is filled, the setters do nothing and the searches find nothing.
 */
#include "battle/appearance/CharacterRenderPart.h"

#include <algorithm>

namespace {

// Of each effector that is there, with its renderer.
template <class Do>
void ForEach(const CharacterRenderPart::Effectors& effectors, const Do& run) {
  // Goes through a copy, so the list may change while run is at work.
  for (const Ref<MaterialEffector>& effector : CharacterRenderPart::Effectors(effectors)) {
    if (const Ref<Renderer> renderer = effector ? effector->GetRenderer() : nullptr) run(*effector, renderer);
  }
}

std::string_view FirstShader(const Renderer& renderer) {
  const auto& materials = renderer.sharedMaterials;
  return !materials.empty() && materials.front() ? materials.front()->shader : std::string_view();
}

}  // namespace

void CharacterRenderPart::SetEnabled(bool value) {
  // The colons are needed, as this method's own name hides the free function. Only the renderer is
  // switched here, while SetVisible switches the whole object.
  ForEach(effectors_, [value](auto&, const Ref<Renderer>& renderer) { ::SetEnabled(renderer, value); });
}
void CharacterRenderPart::SetVisible(bool isVisible) {
  ForEach(effectors_, [isVisible](MaterialEffector& effector, auto&) { SetActive(effector.Host(), isVisible); });
}
void CharacterRenderPart::ActivateDamageEffect() {
  ForEach(effectors_, [](MaterialEffector& effector, auto&) { effector.ActivateDamageEffect(); });
}
void CharacterRenderPart::SetBloodEffectEffect(bool isbloodstate) {
  ForEach(effectors_, [isbloodstate](MaterialEffector& effector, auto&) { effector.SetBloodEffect(isbloodstate); });
}
void CharacterRenderPart::SetValue(ShaderProperty property, const ShaderValues::Value& value) {
  ForEach(effectors_, [&](auto&, const Ref<Renderer>& renderer) { renderer->values.Set(property.name, value); });
}
void CharacterRenderPart::SetPlace(std::string_view name, std::string_view of, const Vector2& value) {
  // The joined name is a temporary that lives until this call ends. The last two numbers are
  // unused and stay 0.
  SetValue(std::string_view(std::string(name).append(of)), glm::vec4(value.x, value.y, 0, 0));
}

void CharacterRenderPart::AddMaterialEffector(const Ref<SceneObject>& below, bool includeInactive,
                                              std::string_view onlyThe) {
  if (!below) return;
  // The new effectors replace the old ones rather than join them. Without an object to search, the
  // old list stays.
  effectors_.clear();
  for (const Ref<MaterialEffector>& effector :
       below->GetAllBelow<MaterialEffector>(includeInactive ? Visit::All : Visit::Active)) {
    effector->ResetCharacterRoot();
    const Ref<Renderer> renderer = effector->GetRenderer();
    // Part of the first material's shader name is enough, and an empty text fits them all. Those
    // left out have still had their character root reset above.
    if (renderer && FirstShader(*renderer).find(onlyThe) != std::string_view::npos) effectors_.push_back(effector);
  }
}

bool CharacterRenderPart::IsNullMaterialEffector() const {
  // One lost effector is enough for true, though ForEach would merely skip it.
  return effectors_.empty() || std::ranges::any_of(effectors_, [](const auto& effector) { return !effector; });
}

CharacterRenderPart::Effectors CharacterRenderPart::FindMaterialEffectors(std::string_view name) const {
  Effectors found;
  ForEach(effectors_, [&](MaterialEffector& effector, auto&) {
    // The name must match in full, and several effectors may share it.
    if (effector.Host()->Name() == name) found.push_back(&effector);
  });
  return found;
}

CharacterRenderPart::Effectors CharacterRenderPart::FindMaterialEffectorsWithShaderName(
    std::string_view shaderName) const {
  Effectors found;
  ForEach(effectors_, [&](MaterialEffector& effector, const Ref<Renderer>& renderer) {
    // Any of the materials may have the shader here, whereas IsShader looks at the first one
    // alone.
    const auto has = [&](const Ref<Material>& material) { return material && material->shader == shaderName; };
    if (std::ranges::any_of(renderer->sharedMaterials, has)) found.push_back(&effector);
  });
  return found;
}

bool CharacterRenderPart::IsShader(std::string_view shaderName) const {
  bool is = false;
  ForEach(effectors_, [&](auto&, const Ref<Renderer>& renderer) { is |= FirstShader(*renderer) == shaderName; });
  return is;
}

Bounds CharacterRenderPart::GetBoundBox() const {
  Bounds box;
  // The box grows around the world bounds of each renderer, hidden or not; with none it stays as a
  // new Bounds is.
  ForEach(effectors_, [&box](auto&, const Ref<Renderer>& renderer) { box.Enclose(renderer->WorldBounds()); });
  return box;
}
