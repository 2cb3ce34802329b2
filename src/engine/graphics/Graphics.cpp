/*
 * Turns shader keywords on and off in the shared render state, and falls back to the built-in sky
 * where none is set.
 */
#include "engine/graphics/Graphics.h"

namespace Engine {

void SetKeyword(std::string_view keyword, bool on) {
  std::set<std::string, std::less<>>& keywords = RenderState().keywords;
  if (on) {
    keywords.emplace(keyword);
  } else if (const auto found = keywords.find(keyword); found != keywords.end()) {
    keywords.erase(found);
  }
}

Ref<Material> SkyMaterial() { return RenderState().sky ? RenderState().sky : BuiltInMaterial("Sky"); }

}  // namespace Engine
