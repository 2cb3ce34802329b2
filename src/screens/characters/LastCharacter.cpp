/*
 * Remembers in a small XML file which character was played last, for each host and account.
 * Loading and saving both build a Document, which reads the file, adds missing elements and marks
 * where the account's number lies. Elements are found by plain text, so a tag must be spelled just
 * as FindPart builds it.
 */
#include "screens/characters/LastCharacter.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/World.h"

#include <algorithm>
#include <fmt/format.h>
#include <optional>

namespace {

constexpr std::string_view kFile = "ServerInfoPath.xml";

// A piece of the text: what lies between an element's tags. All else in the file stays as it is.
struct Part {
  std::size_t begin, end;
};

std::optional<Part> FindPart(std::string_view xml, Part in, std::string_view name, std::string_view attribute) {
  const std::string open = fmt::format("<{} {}>", name, attribute), close = fmt::format("</{}>", name);
  // Searches backwards, so the last match before the end of `in` counts.
  const std::size_t begin = xml.substr(0, in.end).rfind(open);
  if (begin == xml.npos || begin < in.begin) return std::nullopt;
  const std::size_t end = xml.find(close, begin);
  return end == xml.npos || end > in.end ? std::nullopt : std::optional(Part{begin + open.size(), end});
}

std::string Attribute(std::string_view name, std::string_view value) {
  std::string text = fmt::format("{}=\"", name);
  // These letters would break the tag. Searching and inserting both go through here, so a changed
  // value is still found again.
  for (const char letter : value) text += letter == '"' || letter == '<' || letter == '&' ? '_' : letter;
  return text + '"';
}

void Write(const std::string& xml) {
  try {
    Files().WriteData(kFile, xml);
  } catch (const std::exception& failure) {
    // A failed write costs only the memory of the slot, so it is logged and play goes on.
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, failure.what());
  }
}

// The text with a place for the account, which it may not have had.
struct Document {
  std::string xml;
  Part account;
  bool isChanged = false;

  Document(std::string_view host, int accountId) : xml(Files().ReadData(kFile).value_or("")) {
    // A file that is missing or has no closing tag is replaced by an empty root.
    if (xml.rfind("</") == xml.npos) {
      if (!xml.empty()) LogError(fmt::format("{} is damaged, so it begins anew.", kFile));
      xml = R"(<?xml version="1.0" encoding="utf-8"?><root></root>)";
    }
    const std::string hostAttribute = Attribute("ip", host), idAttribute = Attribute("id", std::to_string(accountId));
    auto server = FindPart(xml, {0, xml.size()}, "Host", hostAttribute);
    if (!server) {
      Insert(xml.rfind("</"), fmt::format("<Host {}></Host>", hostAttribute));
      server = FindPart(xml, {0, xml.size()}, "Host", hostAttribute);
    }
    auto found = FindPart(xml, *server, "Account", idAttribute);
    if (!found) {
      Insert(server->end, fmt::format("<Account {}>1</Account>", idAttribute));
      // The insertion moved the text, so the old positions no longer hold.
      server = FindPart(xml, {0, xml.size()}, "Host", hostAttribute);
      found = FindPart(xml, *server, "Account", idAttribute);
    }
    account = *found;
  }
  void Insert(std::size_t at, const std::string& text) {
    xml.insert(at, text);
    isChanged = true;
  }
};

}  // namespace

int LoadLastCharacter(std::string_view host, int account) {
  const Document document(host, account);
  if (document.isChanged) Write(document.xml);
  const auto [begin, end] = document.account;
  // Unreadable text gives 1, and a number outside the range goes to its nearer end: 7 becomes 4.
  return std::clamp(Numbers::Read<int>(std::string_view(document.xml).substr(begin, end - begin)).value_or(1), 1, 4);
}

void SaveLastCharacter(std::string_view host, int account, int characterId) {
  Document document(host, account);
  const auto [begin, end] = document.account;
  Write(document.xml.replace(begin, end - begin, std::to_string(characterId)));
}
