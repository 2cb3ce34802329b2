/*
 * Finds rows by tag, path or pattern instead of by key, and builds random names from the columns
 * of a table. A miss is no error here: the caller gets null, the fallback or false.
 */
#include "tables/Lookups.h"

#include "base/Random.h"
#include "base/Regex.h"
#include "engine/Log.h"
#include "tables/BannedWords.h"
#include "tables/RandomNickName.h"

#include <fmt/format.h>
#include <vector>

TBL::GlobalWeightTable::GlobalWeightTable::Handle
UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag(std::string_view tag) {
  return TBL::GlobalWeightTable::GlobalWeightTable::FindIf([tag](const auto& row) { return row.Tag == tag; });
}

float UIExtension::Table::GlobalWeight::Function::GetValue(std::string_view tag, float fallback) {
  const auto row = GetGlobalWeightTableWithTag(tag);
  return row ? row->value : fallback;
}

TBL::PageFlowTable::PageFlow::Handle FindPageByPath(std::string_view path) {
  return TBL::PageFlowTable::PageFlow::FindIf([path](const auto& row) { return row.Path == path; });
}

bool HasBannedWord(std::string_view text) {
  const auto rejects = [text](const TBL::BannedWords::regex& row) {
    // A pattern that can't be used is logged and counts as not matching, within the test of its
    // own row, so the other patterns still apply.
    try {
      const Regex regex(row.text);
      const bool isIn = regex.IsIn(text);
      if (regex.GaveUp()) LogWarning(fmt::format("Banned word {} took too many steps: it rejects nothing.", row.index));
      return isIn;
    } catch (const std::invalid_argument& error) {
      LogWarning(fmt::format("Banned word {} rejects nothing: {}", row.index, error.what()));
      return false;
    }
  };
  return TBL::BannedWords::regex::FindIf(rejects) != nullptr;
}

std::string RandomNickName(bool isMen, Random& random) {
  using Row = TBL::RandomNickName::RandomNickName;
  const auto draw = [&random](std::string Row::* part, bool alsoEmpty) -> std::string {
    std::vector<const std::string*> parts;
    const auto rows = Row::All();
    for (const auto& row : rows) {
      // With alsoEmpty the empty cells are drawn like the others, so that a name can go without
      // letters.
      if (alsoEmpty || !((*row).*part).empty()) parts.push_back(&((*row).*part));
    }
    // Relies on Between leaving out its upper bound; an index equal to the size would lie past the
    // end.
    return parts.empty() ? "" : *parts[random.Between(std::size_t{0}, parts.size())];
  };
  // Separate initializers fix the order of the draws, so the same state of random gives the same
  // name.
  const std::string lastName = draw(&Row::last_name, false), letters = draw(&Row::special_letters, true);
  return lastName + letters + draw(isMen ? &Row::men : &Row::women, false);
}
