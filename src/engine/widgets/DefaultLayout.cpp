/*
 * Writes a layout text for a class out of the names and types of its fields. Fields of the class
 * and its bases are sorted into parts, long texts, rows of facts and buttons, and these groups are
 * then written in that order, two spaces deeper for each level. Layouts::Read hands the result to
 * the same parser as a written layout, so it has to keep to that form.
 */
#include "engine/widgets/Layouts.h"
#include "engine/widgets/LongList.h"

#include <fmt/format.h>

namespace Engine::Ui {
namespace {

// "_salesCosttext" is "Sales cost": no underscores, no word for what it is.
std::string InWords(std::string_view name) {
  std::string words;
  // A capital that starts a new word is made small, so the next capital starts a word again:
  // "shopUIModule" becomes "shop u i module", which the first ending below cuts to "shop".
  for (char c : name) {
    if (c == '_')
      words += ' ';
    else if (c >= 'A' && c <= 'Z' && !words.empty() && words.back() != ' ' &&
             !(words.back() >= 'A' && words.back() <= 'Z'))
      words += ' ', words += char(c + 32);
    else
      words += c;
  }
  // Each ending is tried once, in this order, so several can go in turn, but a name is never cut
  // to nothing: " icon image text" loses " text", then " image", and keeps " icon".
  for (std::string_view kind : {" u i module", " uimodule", " uIModule", "Widget", " widget", " page", " text", "text",
                                " button", " image", " object", " icon", " list"}) {
    if (words.size() > kind.size() && words.ends_with(kind)) words.resize(words.size() - kind.size());
  }
  while (!words.empty() && words[0] == ' ') words.erase(0, 1);
  if (!words.empty() && words[0] >= 'a' && words[0] <= 'z') words[0] = char(words[0] - 32);
  return words;
}

bool IsButton(std::string_view type) { return type.find("Button") != type.npos; }

}  // namespace

// Top to bottom: title, everything else, then the buttons. Lists of buttons and long lists are left to the author:
// nothing here says what they repeat.
std::string DefaultLayout(const ComponentType& type) {
  const bool isPage = type.name.ends_with("Page"), isScreen = isPage || FindNamedOperation(type, "OnRemoveSelf");
  std::vector<std::string> parts, texts, facts, buttons;
  std::vector<const ComponentType*> line;
  // Each base goes to the front, so that inherited fields come before the class's own.
  for (const ComponentType* owner = &type; owner; owner = owner->base) line.insert(line.begin(), owner);
  for (const ComponentType* owner : line) {
    for (const Member& field : owner->parts.fields) {
      const bool isList = field.type->kind == Kind::List;
      const Type& entry = isList ? *field.type->element : *field.type;
      if (entry.kind != Kind::Reference && entry.kind != Kind::Struct) continue;
      if (entry.name == "Engine::Canvas" || entry.name == "Engine::RawImage") continue;  // of the screen as a whole
      const ComponentType* its = FindComponentType(entry.name);
      // Without their first letters these match "desc" and "Desc" alike.
      const bool isLong = field.name.find("esc") != field.name.npos || field.name.find("ontents") != field.name.npos;
      if (IsButton(entry.name)) {
        if (isList) continue;
        // Only the first button of a screen stands out; the others are quiet. A button class of
        // its own is named as the kind, so that its own layout is used.
        const std::string_view kind = !its || its->name == "Button" || its->name == "ButtonUIModule"
                                          ? isScreen && buttons.empty() ? "main" : "quiet"
                                          : its->name;
        buttons.push_back(fmt::format("{}: {} wide \"{}\"", field.name, kind, InWords(field.name)));
      } else if (entry.name == "Engine::Text") {
        if (isLong)
          texts.push_back(fmt::format("{}: text", field.name));
        else
          facts.insert(facts.end(), {"row", fmt::format("  small wide \"{}\"", InWords(field.name)),
                                     fmt::format("  {}: number right", field.name)});
      } else if (entry.name == "Engine::Image") {
        parts.push_back(fmt::format("{}: icon 64x64 icon-size=56", field.name));
      } else if (its && its != &type && !its->Is(componentTypeOf<LongList>)) {
        parts.push_back(fmt::format("{}: {}", field.name, entry.name));
      }
    }
  }
  std::string text = fmt::format("{}: {}\n", type.name,
                                 isPage     ? "page pad=28,84,28,16"
                                 : isScreen ? "veil"
                                            : "column gap=10");
  int depth = 1;
  const auto add = [&](std::string_view words) {
    text += fmt::format("{}{}\n", std::string(size_t(depth) * 2, ' '), words);
  };
  // A heading is written only when something follows below it, and the depth is the same
  // afterwards as before.
  const auto addAll = [&](std::string_view above, const std::vector<std::string>& lines) {
    if (lines.empty()) return;
    if (!above.empty()) add(above), ++depth;
    for (const std::string& words : lines) add(words);
    if (!above.empty()) --depth;
  };
  if (isScreen) {
    if (isPage) add("UIBackButton left top at=0,-76");
    // The depth is not lowered again, so everything that follows lies within the panel or window.
    add(isPage ? "panel fill" : "window w=560"), ++depth;
    // The lines of this row bring their two extra spaces along, so the depth need not change for
    // them.
    add("row"), add(fmt::format("  title wide \"{}\"", InWords(type.name)));
    if (!isPage) add("  close click=OnRemoveSelf");
  }
  if (isPage) add("column scroll"), ++depth;
  addAll("row gap=12", parts);
  addAll("", texts);
  addAll("card", facts);
  // Back out of the scrolling column, so that a page's buttons stay in place beneath it.
  if (isPage) --depth;
  addAll(isPage ? "grid gap=10 columns=4" : "grid gap=10 columns=2", buttons);
  return text;
}

}  // namespace Engine::Ui
