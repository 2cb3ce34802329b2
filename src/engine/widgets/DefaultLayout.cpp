#include "engine/widgets/Layouts.h"
#include "engine/widgets/LongList.h"

#include <fmt/format.h>

namespace Engine::Ui {
namespace {

FieldNote Note(std::string_view type, std::string_view field) { return noteOf ? noteOf(type, field) : FieldNote{}; }

// "_salesCosttext" is "Sales cost": no underscores, no word for what it is.
std::string InWords(std::string_view name) {
  std::string words;
  for (char c : name) {
    if (c == '_')
      words += ' ';
    else if (c >= 'A' && c <= 'Z' && !words.empty() && words.back() != ' ' &&
             !(words.back() >= 'A' && words.back() <= 'Z'))
      words += ' ', words += char(c + 32);
    else
      words += c;
  }
  for (std::string_view kind : {" u i module", " uimodule", " uIModule", "Widget", " widget", " page", " text", "text",
                                " button", " image", " object", " icon", " list"}) {
    if (words.size() > kind.size() && words.ends_with(kind)) words.resize(words.size() - kind.size());
  }
  while (!words.empty() && words[0] == ' ') words.erase(0, 1);
  if (!words.empty() && words[0] >= 'a' && words[0] <= 'z') words[0] = char(words[0] - 32);
  return words;
}

bool IsButton(std::string_view type) { return type.find("Button") != type.npos || type == "CustomButton"; }

std::vector<std::string> Words(std::string_view text) {
  std::vector<std::string> parts;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find(", ", at), text.size());
    parts.emplace_back(text.substr(at, end - at));
    at = end + 2;
  }
  return parts;
}

}  // namespace

// Top to bottom: title, then the long list beside everything else, then the buttons.
std::string DefaultLayout(const ComponentType& type) {
  const bool isPage = type.name.ends_with("Page"), isScreen = isPage || FindNamedOperation(type, "OnRemoveSelf");
  std::vector<std::string> parts, texts, facts, lists, tabs, buttons;
  std::vector<const ComponentType*> line;
  for (const ComponentType* owner = &type; owner; owner = owner->base) line.insert(line.begin(), owner);
  for (const ComponentType* owner : line) {
    for (const Member& field : owner->parts.fields) {
      const FieldNote note = Note(type.name, field.name);
      const bool isList = field.type->kind == Kind::List;
      const Type& entry = isList ? *field.type->element : *field.type;
      if (entry.kind != Kind::Reference && entry.kind != Kind::Struct) continue;
      if (entry.name == "Engine::Canvas" || entry.name == "Engine::RawImage") continue;  // of the screen as a whole
      const std::vector<std::string> labels = note.label.empty() ? std::vector{InWords(field.name)} : Words(note.label);
      const ComponentType* its = FindComponentType(entry.name);
      const bool isLong = field.name.find("esc") != field.name.npos || field.name.find("ontents") != field.name.npos;
      if (IsButton(entry.name)) {
        if (isList && note.label.empty()) continue;  // nothing says how many there are, and what for
        for (size_t i = 0; i < labels.size(); ++i) {
          const std::string_view kind = !its || its->name == "Button" || its->name == "ButtonUIModule"
                                            ? isScreen && buttons.empty() ? "main" : "quiet"
                                            : its->name;
          if (labels[i] != "-")
            (isList && its && kind == its->name ? tabs : buttons)
                .push_back(fmt::format("{}{}: {}{} \"{}\"", field.name, isList ? fmt::format("[{}]", i) : "", kind,
                                       isList && its && kind == its->name ? "" : " wide", labels[i]));
        }
      } else if (entry.name == "Engine::Text") {
        if (isLong)
          texts.push_back(fmt::format("{}: text", field.name));
        else
          facts.insert(facts.end(), {"row", fmt::format("  small wide \"{}\"", labels[0]),
                                     fmt::format("  {}: number right", field.name)});
      } else if (entry.name == "Engine::Image") {
        parts.push_back(fmt::format("{}: icon 64x64 icon-size=56", field.name));
      } else if (its && its->Is(componentTypeOf<LongList>)) {
        if (!note.element.empty())
          lists.insert(lists.end(), {fmt::format("{}: tiles fill", field.name), fmt::format("  {}", note.element)});
      } else if (its && its != &type) {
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
  const auto addAll = [&](std::string_view above, const std::vector<std::string>& lines) {
    if (lines.empty()) return;
    if (!above.empty()) add(above), ++depth;
    for (const std::string& words : lines) add(words);
    if (!above.empty()) --depth;
  };
  if (isScreen) {
    if (isPage) add("UIBackButton left top at=0,-76");
    add(isPage ? "panel fill" : "window w=560"), ++depth;
    const std::string_view title = Note(type.name, "").label;
    add("row"), add(fmt::format("  title wide \"{}\"", title.empty() ? InWords(type.name) : title));
    if (!isPage) add("  close click=OnRemoveSelf");
  }
  addAll("row gap=10", tabs);
  if (!lists.empty())
    add("row tall gap=18"), ++depth, addAll("", lists), add("column scroll w=400"), ++depth;
  else if (isPage)
    add("column scroll"), ++depth;
  addAll("row gap=12", parts);
  addAll("", texts);
  addAll("card", facts);
  if (!lists.empty())
    depth -= 2;
  else if (isPage)
    --depth;
  addAll(isPage ? "grid gap=10 columns=4" : "grid gap=10 columns=2", buttons);
  return text;
}

}  // namespace Engine::Ui
