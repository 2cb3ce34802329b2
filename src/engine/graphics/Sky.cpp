/*
 * Reads and writes what the whole scene shares in the render state: its sky material, with the
 * built-in one as a fallback, and the keywords switched on.
 */
#include "engine/graphics/Sky.h"

#include "engine/World.h"

namespace Engine {

Ref<Material> SkyMaterial() {
  const Ref<Material>& own = RenderState().sky;
  return own ? own : BuiltInMaterial("Sky");
}

void SetSkyMaterial(const Ref<Material>& sky) { RenderState().sky = sky; }

void SetKeyword(std::string_view keyword, bool on) {
  std::set<std::string, std::less<>>& keywords = RenderState().keywords;
  if (on) {
    keywords.emplace(keyword);
  } else if (const auto found = keywords.find(keyword); found != keywords.end()) {
    // Switching off a keyword that isn't on changes nothing.
    keywords.erase(found);
  }
}

}  // namespace Engine
