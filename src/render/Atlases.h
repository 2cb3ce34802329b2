#pragma once
#include "engine/Forward.h"
#include "engine/widgets/Letters.h"
#include "render/Renderer.h"

#include <unordered_map>

// The pictures that widgets are drawn with. Each is put in when it is first drawn.
namespace Render {

class GlyphAtlas {
 public:
  GlyphAtlas(Renderer& renderer, const Letters& letters) : renderer_(renderer), letters_(letters) {}
  // A glyph's place in the texture, and its picture's place from the pen at size 1.
  struct Cell {
    float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
    float left = 0, top = 0, width = 0, height = 0;
  };
  const Cell& CellOf(int font, std::uint32_t glyph);
  // Between two frames: begins anew when it has become full. True then: all places have changed.
  bool MakeRoom();
  const Letters& Font() const { return letters_; }
  Texture Where() const { return texture_; }

 private:
  Renderer& renderer_;
  const Letters& letters_;
  std::unordered_map<std::uint64_t, Cell> cells_;
  Texture texture_;
  int x_ = 1, y_ = 1, rowHeight_ = 0;
  bool isFull_ = false;
};

// Icons by name: from an icon font, as distances like letters, or pictures of the content, whose names begin with a
// capital. And coloured letters.
class Icons {
 public:
  Icons(const std::string& names, std::string pictures);
  Icons(const Icons&) = delete;
  struct Cell {
    float u0 = 0, v0 = 0, u1 = 0, v1 = 0, width = 0, height = 0;
    float left = 0, top = 0, across = 0, down = 0;  // of a letter, as in GlyphAtlas
  };
  std::uint32_t CharacterOf(std::string_view name) const;  // 0: none of that name
  const Cell& Colored(const std::string& icon);
  const Cell& Colored(const Letters& letters, int font, std::uint32_t glyph);
  bool MakeRoom();  // as above
  Texture Where() const { return texture_; }

 private:
  Picture Load(const std::string& name) const;
  void Put(const Picture& picture, Cell& cell);
  void Upload(Picture cell) const;  // to the place of the next one, with its smaller copies

  std::unordered_map<std::string, std::uint32_t> names_;
  std::unordered_map<std::string, std::string> sames_;  // icons that show another one's picture
  std::unordered_map<std::string, Cell> cells_;
  Texture texture_;
  std::string pictures_;  // their folder
  int x_ = 0, y_ = 0, rowHeight_ = 0;
  bool isFull_ = false;
};

}  // namespace Render
