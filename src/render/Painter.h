#pragma once
#include "engine/widgets/Box.h"
#include "engine/widgets/Overlay.h"
#include "render/Atlases.h"

#include <functional>
#include <optional>

namespace Render {

using Ui::Color;
using Ui::Entrance;
using Ui::Fill;
using Ui::Flow;
using Ui::Look;

// Turns boxes into quads, and draws those of a screen at once. A frame is: Begin, then for each canvas Collect, then
// End, with Draw whenever something else has to be drawn above what was collected.
class Painter {
 public:
  using Upload = std::function<Texture(const Ref<Engine::Texture>&)>;  // for pictures that are no icons

  Painter(Renderer& renderer, GlyphAtlas& glyphs, Icons& icons, Upload upload)
      : renderer_(renderer), glyphs_(glyphs), icons_(icons), upload_(std::move(upload)) {}
  void Begin(double time);
  // `showView` draws what a camera sees in its box (Box::view).
  using ShowView = std::function<void(const Engine::Camera&)>;
  void Collect(Box& top, float alpha = 1, const ShowView& showView = {});
  void Collect(const Engine::Overlay& overlay);
  void End();  // with what has just closed and still moves away
  // Into a surface of so many units, whose upper left corner is there. With a depth from -1 to 1 it lies in a scene
  // that was drawn before, behind what is nearer.
  struct Surface {
    glm::vec2 units, corner{0};
    std::optional<float> depth = {};
  };
  void Draw(const Surface& surface);

 private:
  struct Quad {
    glm::vec4 rect, area;
    Color top, bottom, edge, edgeBottom;
    glm::vec4 shape, more, clip;
    glm::vec4 turn{0, 0, 1, 0};
    GLuint picture = 0;  // 0: the icons'
  };
  struct Place {
    glm::vec2 origin{0};
    float scale = 1, alpha = 1;
    glm::vec4 clip{-1e6, -1e6, 1e6, 1e6};
    glm::vec4 turn{0, 0, 1, 0};
    glm::vec2 room{0};  // the size of the box above
  };
  // A box that comes with a movement goes with it too: its last picture stays for a moment, nothing else of it.
  struct Shown {
    ObjectId box;
    Entrance enter;
    size_t from, to;  // of its quads
  };
  struct Gone {
    std::vector<Quad> quads;
    Entrance enter;
    double since;
  };
  void AddGone();
  bool WasCovered(const Shown& last) const;
  void DrawQuads(size_t first, size_t end);
  void Visit(Box& box, Place place);
  void VisitBelow(Box& box, const Place& place, glm::vec2 at, glm::vec2 size);
  void AddBox(glm::vec2 at, glm::vec2 size, const Look& look, const Fill& fill, const Place& place, float turn = 1);
  void AddContent(Box& box, glm::vec2 at, const Place& place);
  // A part of that texture; 0 is the icons'.
  void AddPicture(GLuint texture, glm::vec4 part, glm::vec2 at, glm::vec2 size, const Place& place);
  void AddScrollBar(Box& box, glm::vec2 at, glm::vec2 size, const Place& place);
  void AddIcon(const std::string& icon, glm::vec2 at, float size, const Look& look, const Fill& color,
               const Place& place);
  void AddGlyph(int font, uint32_t glyph, glm::vec2 pen, float size, const Look& look, const Fill& color,
                const Place& place);

  Renderer& renderer_;
  GlyphAtlas& glyphs_;
  Icons& icons_;
  Upload upload_;
  const ShowView* showView_ = nullptr;           // of the canvas that is being collected
  std::vector<Quad> quads_, frame_, lastFrame_;  // to be drawn, and all of this and the last frame
  double time_ = 0;
  std::vector<Shown> shown_, lastShown_;
  std::vector<Gone> gone_;
  GLuint program_ = 0, array_ = 0, buffer_ = 0;
  GLint toClip_ = 0;
};

}  // namespace Render
