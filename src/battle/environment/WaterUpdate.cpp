/*
 * Plays two lists of textures as films and sends the picture that is due to the global shader
 * values. `OnEnabled` shows the first picture of each list through `Film::Begin`, and `Update`
 * then moves both on by the frame time. The caustics also need `causticLight`: without it their
 * axes, settings and film all stand still.
 */
#include "battle/environment/WaterUpdate.h"

#include "engine/SceneObject.h"
#include "engine/Time.h"
#include "engine/graphics/Graphics.h"

#include <algorithm>

ComponentParts WaterUpdate::Parts() {
  static constexpr Member fields[] =
      MEMBERS(WaterUpdate, WaterBump, WaterFoam, WaterSpeed, causticLight, causticTextures, causticSpeed, causticSize,
              causticIntensity, causticPower, causticMinHight, causticMaxHight);
  return {fields};
}

Ref<Texture> WaterUpdate::Film::Begin(const std::vector<Ref<Texture>>& pictures) {
  elapsed = 0;
  if (pictures.empty() || !pictures[0]) return nullptr;
  next = 1;
  return pictures[0];
}

// A null result means that nothing new is due, and the callers then leave the shown texture alone.
Ref<Texture> WaterUpdate::Film::Advance(const std::vector<Ref<Texture>>& pictures, float speed) {
  elapsed += Time().delta;
  if (pictures.empty()) return nullptr;
  // Checked before the index is used, so it closes the circle and also covers a list that has
  // become shorter.
  if (next >= pictures.size()) next = 0;
  // Speed 2 waits 1/60 of a second. The speed is tested first so that 0 never reaches the
  // division.
  if (!pictures[next] || speed <= 0 || elapsed < 1 / (speed * 30)) return nullptr;
  elapsed = 0;
  return pictures[next++];
}

void WaterUpdate::OnEnabled() {
  OnInitWaterEnable();
  OnInitCausticEnable();
}

void WaterUpdate::OnInitWaterEnable() {
  const Ref<Texture> first = water_.Begin(WaterBump);
  if (!first) return;
  RenderState().globals.Set("_WaterBumpMap", first);
  RenderState().globals.Set("_WaterFoamTex", WaterFoam);
}

void WaterUpdate::OnInitCausticEnable() {
  if (const Ref<Texture> first = caustics_.Begin(causticTextures)) RenderState().globals.Set("_causticTex", first);
}

void WaterUpdate::Update() {
  DoWaterUpdate();
  DoCausticUpadate();
}

void WaterUpdate::DoWaterUpdate() {
  if (const auto picture = water_.Advance(WaterBump, WaterSpeed)) RenderState().globals.Set("_WaterBumpMap", picture);
}

// The pictures lie across the light as the water throws it back.
void WaterUpdate::DoCausticUpadate() {
  if (!causticLight) return;
  ShaderValues& globals = RenderState().globals;
  // Mirrors the light's direction on a level surface: (0.6, -0.8, 0) becomes (0.6, 0.8, 0). The
  // cross products then make y square to z, and x square to both.
  const Vector3 z = Normalize(Reflect(causticLight->Forward(), {0, 1, 0}));
  const Vector3 y = Cross(z, causticLight->Right()), x = Cross(z, y);
  const auto axis = [&globals](const char* name, const Vector3& v) { globals.Set(name, glm::vec4(v.x, v.y, v.z, 0)); };
  axis("_castReflectDirX", x);
  axis("_castReflectDirY", y);
  axis("_castReflectDirZ", z);
  // Written back to the field, so the lower bound never passes the upper: 60 and 50 become 50 and
  // 50.
  causticMinHight = std::min(causticMinHight, causticMaxHight);
  globals.Set("_causticIntensity", causticIntensity);
  globals.Set("_causticPower", causticPower);
  globals.Set("_causticMinHight", causticMinHight);
  globals.Set("_causticMaxHight", causticMaxHight);
  const Ref<Texture> picture = caustics_.Advance(causticTextures, causticSpeed);
  if (!picture) return;
  globals.Set("_causticTex", picture);
  // Sent only with a new picture. Size 1 gives 0.025, and a negative size counts as 0 and gives
  // 0.05.
  globals.Set("_causticSize", 0.05f / (std::max(causticSize, 0.0f) + 1));
}
