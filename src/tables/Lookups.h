#pragma once
#include "tables/GlobalWeightTable.h"
#include "tables/PageFlowTable.h"

#include <string>
#include <string_view>

class Random;

// Look-ups that aren't by key. Where several rows fit, the one with the smallest key counts.

namespace UIExtension::Table::GlobalWeight {
struct Function {
  // A tuning constant by its name; null where the table has none.
  static TBL::GlobalWeightTable::GlobalWeightTable::Handle GetGlobalWeightTableWithTag(std::string_view tag);
  static float GetValue(std::string_view tag, float fallback);
};
}  // namespace UIExtension::Table::GlobalWeight

// The page that the page manager opens under this path, or null.
TBL::PageFlowTable::PageFlow::Handle FindPageByPath(std::string_view path);

// Whether a pattern of the banned words rejects the text.
bool HasBannedWord(std::string_view text);

// A last name, some letters and a given name, each drawn on its own; a part that no row has is left out.
std::string RandomNickName(bool isMen, Random& random);
