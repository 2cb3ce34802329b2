/*
 * Reads the indented text of layouts and themes into trees of lines, and turns their words into
 * settings of a Look. ReadLines makes the tree; a Theme sorts its top lines into colours and
 * styles. Apply then takes one word at a time and tries the fixed words, the styles, keys with
 * values, sizes and colours, in this order. Words are applied as they come, so a later one
 * overrides an earlier one. An unknown word gives false, while a value that can't be read throws.
 */
#include "engine/widgets/Look.h"

#include <charconv>
#include <fmt/format.h>
#include <functional>
#include <stdexcept>

namespace Engine::Ui {
namespace {

// The whole text has to be a number: an empty one, a leading plus or anything behind the digits
// throws.
float ReadNumber(std::string_view text) {
  float number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size())
    throw std::runtime_error(fmt::format("'{}' is no number", text));
  return number;
}

// The first part is in units, the second a share: \"640\" gives {640, 0} and \"50%\" gives {0,
// 0.5}.
Length ReadLength(std::string_view text) {
  if (text.empty()) return {};
  if (text.back() == '%') return {0, ReadNumber(text.substr(0, text.size() - 1)) / 100};
  return {ReadNumber(text), 0};
}

// The parts point into the text, which has to outlive them. Empty parts count: \"a,\" gives two,
// and an empty text gives one.
std::vector<std::string_view> Split(std::string_view text, char by) {
  std::vector<std::string_view> parts;
  for (size_t at = 0; at <= text.size();) {
    const size_t end = std::min(text.find(by, at), text.size());
    parts.push_back(text.substr(at, end - at));
    at = end + 1;
  }
  return parts;
}

// These come before the theme's styles, so a style with one of these names is out of reach. A word
// is not the key of the same name: `fill` stretches the box, `fill=` sets its colours.
const std::map<std::string_view, std::function<void(Look&)>, std::less<>> kWords = {
    {"left", [](Look& l) { l.x = Place::Start; }},
    {"right", [](Look& l) { l.x = Place::End; }},
    {"top", [](Look& l) { l.y = Place::Start; }},
    {"bottom", [](Look& l) { l.y = Place::End; }},
    {"center", [](Look& l) { l.x = Place::Center; }},
    {"middle", [](Look& l) { l.y = Place::Center; }},
    {"wide", [](Look& l) { l.x = Place::Fill; }},
    {"tall", [](Look& l) { l.y = Place::Fill; }},
    {"fill", [](Look& l) { l.x = l.y = Place::Fill; }},
    {"stack", [](Look& l) { l.flow = Flow::Stack; }},
    {"row", [](Look& l) { l.flow = Flow::Row; }},
    {"column", [](Look& l) { l.flow = Flow::Column; }},
    {"grid", [](Look& l) { l.flow = Flow::Grid; }},
    {"scroll", [](Look& l) { l.scroll = l.clip = true; }},
    {"upward", [](Look& l) { l.upward = true; }},
    {"clip", [](Look& l) { l.clip = true; }},
    {"bleed", [](Look& l) { l.bleed = true; }},
    {"cover", [](Look& l) { l.cover = true; }},
    {"hidden", [](Look& l) { l.hidden = true; }},
    {"shown", [](Look& l) { l.hidden = false; }},
    {"touch", [](Look& l) { l.touch = true; }},
    {"solid", [](Look& l) { l.solid = true; }},
    {"radial", [](Look& l) { l.radial = true; }},
    {"round", [](Look& l) { l.circle = true; }},
    {"repeat", [](Look& l) { l.repeat = true; }},
    {"bold", [](Look& l) { l.weight = .05f; }},
    {"lines-left", [](Look& l) { l.lines = Place::Start; }},
    {"lines-center", [](Look& l) { l.lines = Place::Center; }},
    {"lines-right", [](Look& l) { l.lines = Place::End; }},
};

// Here left and right are values of `enter=`, apart from the words that place a box.
const std::map<std::string_view, Entrance, std::less<>> kEntrances = {
    {"none", Entrance::None}, {"pop", Entrance::Pop},   {"rise", Entrance::Rise},
    {"drop", Entrance::Drop}, {"left", Entrance::Left}, {"right", Entrance::Right}};

using Set = std::function<void(Look&, std::string_view, const Theme&)>;
Set Number(float PlainLook::* to) {
  return [to](Look& l, std::string_view v, const Theme&) { l.*to = ReadNumber(v); };
}
Set Colors(Fill PlainLook::* to) {
  return [to](Look& l, std::string_view v, const Theme& t) { l.*to = t.ReadFill(v); };
}
const std::map<std::string_view, Set, std::less<>> kKeys = {
    {"w", [](Look& l, std::string_view v, const Theme&) { l.width = ReadLength(v); }},
    {"h", [](Look& l, std::string_view v, const Theme&) { l.height = ReadLength(v); }},
    {"at",
     [](Look& l, std::string_view v, const Theme&) {
       // Both numbers are needed: with one, at(1) throws.
       const auto parts = Split(v, ',');
       l.at = {ReadNumber(parts.at(0)), ReadNumber(parts.at(1))};
     }},
    {"pad",
     [](Look& l, std::string_view v, const Theme&) {  // all | sides,ends | left,top,right,bottom
       const auto parts = Split(v, ',');
       // Missing sides repeat from the front: \"8\" sets all four, and \"16,8\" gives left 16, top
       // 8, right 16, bottom 8.
       for (size_t i = 0; i < 4; ++i) l.pad[i] = ReadNumber(parts[i % parts.size()]);
     }},
    {"columns", [](Look& l, std::string_view v, const Theme&) { l.columns = int(ReadNumber(v)); }},
    {"icon", [](Look& l, std::string_view v, const Theme&) { l.icon = v; }},
    {"sound", [](Look& l, std::string_view v, const Theme&) { l.sound = v; }},
    {"enter", [](Look& l, std::string_view v, const Theme&) { l.enter = kEntrances.at(v); }},
    {"shadow-color", [](Look& l, std::string_view v, const Theme& t) { l.shadowColor = t.ReadFill(v).top; }},
    {"outline-color", [](Look& l, std::string_view v, const Theme& t) { l.outlineColor = t.ReadFill(v).top; }},
    {"gap", Number(&Look::gap)},
    {"radius", Number(&Look::radius)},
    {"edge-width", Number(&Look::edgeWidth)},
    {"shine", Number(&Look::shine)},
    {"shadow", Number(&Look::shadow)},
    {"alpha", Number(&Look::alpha)},
    {"size", Number(&Look::size)},
    {"outline", Number(&Look::outline)},
    {"icon-size", Number(&Look::iconSize)},
    {"fill", Colors(&Look::fill)},
    {"edge", Colors(&Look::edge)},
    {"color", Colors(&Look::color)},
    {"on", Colors(&Look::on)},
    {"knob", Colors(&Look::knob)},
    {"icon-color", Colors(&Look::iconColor)},
};

Color ReadHex(std::string_view text) {
  uint32_t value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value, 16);
  // Six digits get a full alpha behind them: ff8000 becomes ff8000ff.
  if (text.size() == 6)
    value = value << 8 | 0xff;
  else if (text.size() != 8)
    throw std::runtime_error(fmt::format("'#{}' is no colour", text));
  return {value >> 24, value >> 16, value >> 8, value};
}

}  // namespace

std::vector<Line> ReadLines(std::string_view text, std::string_view source) {
  Line top;
  // The chain of lines that can still take others, outermost first. No indent is as low as -1, so
  // the top is never popped.
  std::vector<std::pair<int, Line*>> open{{-1, &top}};
  int number = 0;
  for (std::string_view line : Split(text, '\n')) {
    ++number;
    const size_t indent = line.find_first_not_of(' ');
    // Skipped lines are counted too, so the numbers in errors match the text.
    if (indent == line.npos || line[indent] == '#') continue;
    std::vector<std::string> words;
    for (size_t at = indent; at < line.size();) {
      if (line[at] == ' ') {
        ++at;
        continue;
      }
      // A comment within a line needs a blank after its sign, so that a colour such as #ff8000
      // remains a word.
      if (line.substr(at).starts_with("# ")) break;
      size_t end = at;
      // Blanks between quotes don't end a word, and the quotes stay in it.
      for (bool quoted = false; end < line.size() && (quoted || line[end] != ' '); ++end) quoted ^= line[end] == '"';
      words.emplace_back(line.substr(at, end - at));
      at = end;
    }
    while (open.back().first >= int(indent)) open.pop_back();
    // Adding to `below` may move the lines in it, but none of them is in `open` any more: the loop
    // above has popped those indented as much or more. With indents 0, 2, 4, 2, the last line
    // drops the 4 and the first 2 and goes below the 0.
    Line& made = open.back().second->below.emplace_back();
    made.number = number;
    if (words[0].back() == ':') {
      made.name = words[0].substr(0, words[0].size() - 1);
      words.erase(words.begin());
    }
    if (words.empty()) throw std::runtime_error(fmt::format("{}:{}: '{}' needs a kind.", source, number, made.name));
    made.kind = words[0];
    made.words.assign(words.begin() + 1, words.end());
    open.emplace_back(indent, &made);
  }
  return std::move(top.below);
}

Theme::Theme(std::string_view text) {
  for (Line& line : ReadLines(text, "theme")) {
    // A colour may blend into a named one, as in `#112233..night`, but that one has to stand above
    // it, as it is looked up now. Styles are looked up when they are applied, so their order is
    // free.
    if (line.kind[0] == '#')
      colors_[line.name] = ReadFill(line.kind);
    else
      styles_[line.name] = std::move(line);
  }
}

// Null if there is no such style. The pointer stays good while the theme lives and the style isn't
// removed.
const Line* Theme::Find(std::string_view style) const {
  const auto found = styles_.find(style);
  return found == styles_.end() ? nullptr : &found->second;
}

Fill Theme::ReadFill(std::string_view text) const {
  const auto one = [this](std::string_view part) -> Fill {
    if (part.starts_with('#')) return {ReadHex(part.substr(1)), ReadHex(part.substr(1))};
    const auto found = colors_.find(part);
    if (found == colors_.end()) throw std::runtime_error(fmt::format("no colour '{}'", part));
    return found->second;
  };
  const size_t to = text.find("..");
  // A blend takes the top of its first colour and the bottom of its second, even if either is a
  // blend itself.
  return to == text.npos ? one(text) : Fill{one(text.substr(0, to)).top, one(text.substr(to + 2)).bottom};
}

bool Theme::Apply(Look& look, std::string_view word) const {
  if (const auto found = kWords.find(word); found != kWords.end()) return found->second(look), true;
  if (const Line* style = Find(word)) {
    // The kind is simply a style's first word. Its words may be other styles, but none that leads
    // back to this one, as the calls would then not end.
    bool good = Apply(look, style->kind);
    for (const std::string& part : style->words) good &= Apply(look, part);
    if (!good) throw std::runtime_error(fmt::format("theme:{}: a word of '{}' is unknown.", style->number, word));
    return true;
  }
  if (const size_t by = word.find('='); by != word.npos) {
    const auto found = kKeys.find(word.substr(0, by));
    if (found == kKeys.end()) return false;
    found->second(look, word.substr(by + 1), *this);
    return true;
  }
  // Either side may be left out: \"640x\" sets just the width, \"x50%\" just the height. The check
  // of the characters lets names with an x in them go on to the colours.
  if (const size_t by = word.find('x'); by != word.npos && word.find_first_not_of("0123456789.%x") == word.npos) {
    if (by > 0) look.width = ReadLength(word.substr(0, by));
    if (by + 1 < word.size()) look.height = ReadLength(word.substr(by + 1));
    return true;
  }
  // A bare colour name sets `color`; a style of the same name would have been taken before.
  if (const auto found = colors_.find(word); found != colors_.end()) return look.color = found->second, true;
  return false;
}

}  // namespace Engine::Ui
