/*
 * Turns text into placed glyphs, breaks it into lines, and draws the glyphs' pictures. Shape cuts
 * a text into runs that one font can draw and lets HarfBuzz place their glyphs; Wrap shapes pieces
 * of a text to find where its lines end. A placed glyph's font index and glyph number are what
 * PictureOf takes: it gives a distance field for a scalable font and plain colours for a bitmap
 * font. Drawing uses static buffers and the face's one glyph slot, so two drawings must not run at
 * once.
 */
#include "engine/widgets/Letters.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <harfbuzz/hb-ft.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <stdexcept>

namespace Engine {
namespace {

// Scalable glyphs are drawn at 48 pixels to the em, with 7 pixels around them for the field to
// fade out in. With that margin, a picture's sides must stay within the 256 numbers that Distances
// has room for.
constexpr int kPixels = 48, kSpread = 7;

FT_Library Library() {
  static FT_Library library = [] {
    FT_Library made;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

uint32_t NextCharacter(std::string_view text, size_t& at) {
  unsigned char first = text[at++];
  int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
  // The longer the sequence, the fewer bits the first byte has left. E2 82 AC has two more bytes,
  // so E2 & 0F gives 2, which grows to 82 and then to 20AC.
  uint32_t c = more ? first & (0x3F >> more) : first;
  for (; more && at < text.size(); --more) c = c << 6 | (text[at++] & 0x3F);
  return c;
}

// Squared distances to the nearest zero along one line of numbers (the lower envelope of parabolas).
void Distances(float* values, int count, int stride) {
  // The values are copied since they are overwritten at the end; z also holds the end of the last
  // range.
  static float f[256], z[257];
  static int v[256];
  int k = 0;
  v[0] = 0, z[0] = -1e20f, z[1] = 1e20f;
  for (int q = 0; q < count; ++q) f[q] = values[q * stride];
  for (int q = 1; q < count; ++q) {
    float s;
    do {
      int r = v[k];
      // Where the parabola at q crosses the last one kept. If that isn't beyond the start of the
      // last one's range, the last one is hidden and dropped. For the values 4, 0 the crossing is
      // at -1.5, so the second parabola rules both places and the result is 1, 0.
      s = (f[q] - f[r] + q * q - r * r) / (q - r) * 0.5f;
    } while (s <= z[k] && --k > -1);
    ++k;
    v[k] = q, z[k] = s, z[k + 1] = 1e20f;
  }
  for (int q = 0, i = 0; q < count; ++q) {
    while (z[i + 1] < q) ++i;
    values[q * stride] = f[v[i]] + float(q - v[i]) * (q - v[i]);
  }
}

// A glyph's distance field, from its smooth picture: FreeType's own takes 2 to 4 milliseconds for a Korean or Chinese
// one.
std::vector<uint8_t> DistanceField(const FT_Bitmap& bitmap, int width, int height) {
  static std::vector<float> outside, inside;
  outside.assign(width * height, 1e10f);
  inside.assign(width * height, 0);
  for (int y = 0; y < int(bitmap.rows); ++y)
    for (int x = 0; x < int(bitmap.width); ++x) {
      // Half covered counts as the edge: a pixel covered by 0.8 lies 0.3 inside, one covered by
      // 0.2 lies 0.3 outside.
      float covered = bitmap.buffer[y * bitmap.pitch + x] / 255.f, edge = 0.5f - covered;
      int at = (y + kSpread) * width + x + kSpread;
      if (covered == 0) continue;
      outside[at] = covered == 1 ? 0 : std::max(0.f, edge) * std::max(0.f, edge);
      inside[at] = covered == 1 ? 1e10f : std::max(0.f, -edge) * std::max(0.f, -edge);
    }
  for (auto* field : {&outside, &inside}) {
    for (int x = 0; x < width; ++x) Distances(field->data() + x, height, width);
    for (int y = 0; y < height; ++y) Distances(field->data() + y * width, width, 1);
  }
  std::vector<uint8_t> out(width * height);
  for (size_t i = 0; i < out.size(); ++i) {
    float distance = std::sqrt(inside[i]) - std::sqrt(outside[i]);
    // The edge is at 127.5, and 7 pixels inside or outside reach 255 or 0; 3.5 pixels inside give
    // 191.
    out[i] = std::clamp(127.5f + distance * 127.5f / kSpread, 0.f, 255.f);
  }
  return out;
}

// It only tells how the character before it looks, or joins two into one picture.
bool IsJoined(uint32_t c) { return c == 0x200D || c == 0xFE0E || c == 0xFE0F; }

bool IsWide(uint32_t c) { return (c >= 0x3000 && c < 0xA000) || (c >= 0xFF00 && c < 0xFFF0) || c >= 0x20000; }

// Among characters that stand without blanks, some belong to what is before them, and some to what follows.
bool CanBreakBetween(uint32_t c, uint32_t next) {
  constexpr std::u32string_view kEnding = U"。，、．！？；：）】》〉」』”’…～ー％.,!?;:)%",
                                kOpening = U"（【《〈「『“‘(";
  const auto isIn = [](std::u32string_view some, uint32_t one) { return some.find(char32_t(one)) != some.npos; };
  return (IsWide(c) || IsWide(next)) && !isIn(kEnding, next) && !isIn(kOpening, c);
}

}  // namespace

// The order is the precedence: Shape takes the first font that has a character. The first two are
// listed even if missing, so that Letters throws for them.
std::vector<FontFile> GameFonts(const std::string& contentFolder) {
  const std::string folder = contentFolder + "/fonts/";
  std::vector<FontFile> fonts{{folder + "Latin.otf"}, {folder + "Icons.ttf"}};
  for (const char* more : {"Korean.otf", "EastAsian.otf", "Pictures.ttf"}) {
    if (std::filesystem::exists(folder + more)) fonts.push_back({folder + more});
  }
  return fonts;
}

Letters::Letters(const std::vector<FontFile>& fonts) {
  for (auto& file : fonts) {
    FT_Face face;
    if (FT_New_Face(Library(), file.path.c_str(), file.index, &face)) throw std::runtime_error("no font " + file.path);
    const bool isColored = !FT_IS_SCALABLE(face);
    // A bitmap font can't be scaled and takes its first fixed size. The size has to be set before
    // the HarfBuzz font is made, which takes its scale from the face.
    isColored ? FT_Select_Size(face, 0) : FT_Set_Pixel_Sizes(face, 0, kPixels);
    auto* shaper = hb_ft_font_create_referenced(face);
    hb_ft_font_set_load_flags(shaper, isColored ? FT_LOAD_COLOR : FT_LOAD_NO_HINTING);
    fonts_.push_back({face, shaper, isColored, float(face->size->metrics.y_ppem)});
  }
}

Letters::~Letters() {
  for (auto& font : fonts_) {
    // The shaper holds a reference of its own to the face, so both have to be given back.
    hb_font_destroy(font.shaper);
    FT_Done_Face(font.face);
  }
}

TextLine Letters::Shape(std::string_view text, float size) const {
  TextLine line;
  for (size_t start = 0; start < text.size();) {
    // A run is what one font can draw.
    size_t end = start;
    int font = -1;
    while (end < text.size()) {
      size_t next = end;
      uint32_t c = NextCharacter(text, next);
      // A joiner stays with the run's font even where that font lacks it, so that a joined picture
      // isn't torn into two runs.
      int its = font >= 0 && IsJoined(c) ? font : 0;
      while (!IsJoined(c) && its < int(fonts_.size()) && !FT_Get_Char_Index(fonts_[its].face, c)) ++its;
      if (its == int(fonts_.size())) its = 0;
      if (font >= 0 && its != font && c != ' ') break;
      if (font < 0) font = its;
      end = next;
    }
    auto* buffer = hb_buffer_create();
    hb_buffer_add_utf8(buffer, text.data() + start, end - start, 0, end - start);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(fonts_[font].shaper, buffer, nullptr, 0);
    unsigned count;
    auto* info = hb_buffer_get_glyph_infos(buffer, &count);
    auto* place = hb_buffer_get_glyph_positions(buffer, &count);
    // Positions come in 64ths of a pixel at the font's own size: at size 24 with a font of 48, an
    // advance of 1536 becomes 12.
    const float scale = size / fonts_[font].pixels / 64;
    for (unsigned i = 0; i < count; ++i) {
      line.glyphs.push_back({font, info[i].codepoint, line.width + place[i].x_offset * scale, place[i].y_offset * scale,
                             static_cast<std::uint32_t>(start) + info[i].cluster});
      line.width += place[i].x_advance * scale;
    }
    hb_buffer_destroy(buffer);
    start = end;
  }
  return line;
}

static bool IsWithinCharacter(char byte) { return (byte & 0xC0) == 0x80; }

// Where a line has to end that begins at `start` and is too long; `start` itself if it isn't.
static size_t EndOfLine(const TextLine& line, size_t start, float width) {
  if (line.width <= width) return start;
  size_t end = start;
  for (const PlacedGlyph& glyph : line.glyphs) {
    // The glyph that crosses the width goes to the next line: with glyphs 10 wide and a width of
    // 25, the one at 30 stops the loop and the cut is before the one at 20. The first cluster
    // stays however narrow the line is, so that Wrap gets on.
    if (end > start && glyph.x > width) break;
    end = glyph.from;
  }
  return end;
}

// Blanks at a line's end don't count: so a text breaks in the same way again at the width that it was found to need.
std::vector<TextLine> Letters::Wrap(std::string_view text, float size, float width, bool cutsWords) const {
  const auto shape = [&](size_t from, size_t to) {
    while (to > from && (text[to - 1] == ' ' || text[to - 1] == '\n')) --to;
    TextLine line = Shape(text.substr(from, to - from), size);
    for (PlacedGlyph& glyph : line.glyphs) glyph.from += static_cast<std::uint32_t>(from);
    return line;
  };
  // As much of it as is too long for a line: the rest of an endless word isn't shaped again for each of its lines.
  const auto beginning = [&](size_t from, size_t to) {
    for (size_t length = 256;; length *= 2) {
      size_t end = from + length;
      while (end < to && IsWithinCharacter(text[end])) ++end;
      if (end >= to) return shape(from, to);
      TextLine line = shape(from, end);
      // The two sizes to spare keep the piece's own end, which may be shaped differently, away
      // from the cut.
      if (line.width > width + 2 * size) return line;
    }
  };
  std::vector<TextLine> lines;
  size_t start = 0, fits = 0, at = 0;
  while (at < text.size()) {
    const uint32_t c = NextCharacter(text, at);
    size_t ahead = at;
    const bool canBreak = c == ' ' || c == '\n' || at == text.size() || CanBreakBetween(c, NextCharacter(text, ahead));
    if (!canBreak) continue;
    // Without cutsWords, a line that has no earlier break can't be made shorter, so it isn't even
    // measured.
    if ((fits > start || cutsWords) && shape(start, at).width > width) {
      if (fits > start) lines.push_back(shape(start, fits));
      start = std::max(start, fits);
      // What didn't fit begins the next line, and pieces are cut off it until the rest fits or
      // can't be cut.
      for (size_t cut; cutsWords && (cut = EndOfLine(beginning(start, at), start, width)) > start; start = cut) {
        lines.push_back(shape(start, cut));
      }
    }
    fits = at;
    if (c == '\n') {
      // Two line feeds in a row give an empty line, while one at the text's end adds none.
      lines.push_back(shape(start, at));
      start = fits;
    }
  }
  if (start < text.size()) lines.push_back(shape(start, text.size()));
  return lines;
}

static GlyphPicture ColoredPicture(FT_Face face, std::uint32_t glyph) {
  if (FT_Load_Glyph(face, glyph, FT_LOAD_COLOR) || face->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  const float unit = face->size->metrics.y_ppem;
  GlyphPicture picture{
      int(bitmap.width),   int(bitmap.rows),  {}, face->glyph->bitmap_left / unit, face->glyph->bitmap_top / unit,
      bitmap.width / unit, bitmap.rows / unit};
  for (unsigned y = 0; y < bitmap.rows; ++y) {
    for (unsigned x = 0; x < bitmap.width; ++x) {
      const std::uint8_t* from = bitmap.buffer + y * unsigned(bitmap.pitch) + x * 4;
      // Blue, green, red become red, green, blue, and alpha is divided out: 64 at alpha 128 gives
      // 127.
      for (int c : {2, 1, 0})  // they come multiplied with alpha
        picture.pixels.push_back(from[3] ? std::uint8_t(std::min(255, from[c] * 255 / from[3])) : 0);
      picture.pixels.push_back(from[3]);
    }
  }
  return picture;
}

GlyphPicture Letters::PictureOf(int font, std::uint32_t glyph) const {
  FT_Face face = fonts_[font].face;
  if (IsColored(font)) return ColoredPicture(face, glyph);
  FT_GlyphSlot slot = face->glyph;
  // A glyph without an outline, such as a blank, gets an empty picture.
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING) || !slot->outline.n_points ||
      FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL))
    return {};
  const int width = int(slot->bitmap.width) + 2 * kSpread, height = int(slot->bitmap.rows) + 2 * kSpread;
  constexpr float kUnit = kPixels;
  return {width,
          height,
          DistanceField(slot->bitmap, width, height),
          (slot->bitmap_left - kSpread) / kUnit,
          (slot->bitmap_top + kSpread) / kUnit,
          width / kUnit,
          height / kUnit};
}

uint32_t Letters::GlyphFor(int font, uint32_t character) const {
  return FT_Get_Char_Index(fonts_[font].face, character);
}

}  // namespace Engine
