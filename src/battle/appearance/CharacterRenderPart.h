#pragma once
#include "battle/appearance/MaterialEffector.h"
#include "battle/character/CharacterModule.h"

#include <string_view>
#include <vector>

// A value of a shader, by its name or the number that stands for it.
struct ShaderProperty {
  ShaderProperty(const char* text) : name(text) {}
  ShaderProperty(std::string_view text) : name(text) {}
  ShaderProperty(int number) : name(ShaderValues::NameOf(number)) {}
  std::string_view name;
};

// All renderers of a character as one. Those that are gone are skipped.
class CharacterRenderPart : public CharacterModule {
 public:
  using Effectors = std::vector<Ref<MaterialEffector>>;

  void SetEnabled(bool value);      // draws it or not
  void SetVisible(bool isVisible);  // switches its objects on or off
  void ActivateDamageEffect();
  void SetBloodEffectEffect(bool isbloodstate);

  void SetFloat(ShaderProperty property, float value) { SetValue(property, value); }
  void SetVector(ShaderProperty property, const glm::vec4& value) { SetValue(property, value); }
  void SetMatrix(ShaderProperty property, const glm::mat4& value) { SetValue(property, value); }
  void SetColor(ShaderProperty property, const Color& c) { SetValue(property, glm::vec4(c.r, c.g, c.b, c.a)); }
  void SetTexture(ShaderProperty property, const Ref<Texture>& value) { SetValue(property, value); }
  // How often a picture repeats, and where it begins: the values NAMEScale and NAMEOffset.
  void SetTextureScale(std::string_view name, const Vector2& scale) { SetPlace(name, "Scale", scale); }
  void SetTextureOffset(std::string_view name, const Vector2& offset) { SetPlace(name, "Offset", offset); }

  // Collects those below the object whose shader's name contains the text.
  void AddMaterialEffector(const Ref<SceneObject>& below, bool includeInactive, std::string_view onlyThe);
  void ClearMaterialEffectors() { effectors_.clear(); }
  const Effectors& MaterialEffectors() const { return effectors_; }
  std::size_t GetMaterialEffectorCount() const { return effectors_.size(); }
  bool IsNullMaterialEffector() const;  // there is none, or one is gone
  Effectors FindMaterialEffectors(std::string_view name) const;
  Effectors FindMaterialEffectorsWithShaderName(std::string_view shaderName) const;
  bool IsShader(std::string_view shaderName) const;
  Bounds GetBoundBox() const;  // with the world's middle

 private:
  void SetValue(ShaderProperty property, const ShaderValues::Value& value);
  void SetPlace(std::string_view name, std::string_view of, const Vector2& value);

  Effectors effectors_;
};
