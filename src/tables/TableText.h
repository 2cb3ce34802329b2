#pragma once
#include "tables/TableFile.h"

#include <string>
#include <string_view>
#include <vector>

// Data files as text, for the people who make them. The source of a file is a JSON object with a list of rows for each
// of its row classes; a column that a row doesn't name is empty. A text may be given by language:
//
//   {"Message": [
//     {"ID": 1, "Text": {"eng": "Welcome!", "kor": "환영합니다!", "chn": "欢迎！"}}]}

// The languages in which data files are made; each has its own folder of them.
inline constexpr std::string_view kLanguages[] = {"kor", "eng", "chn"};

// The data file that the text describes. Throws with the row and column of what is wrong.
std::vector<std::uint8_t> PackTableText(const TableFile& file, std::string_view text, std::string_view language);

// The rows of the file's tables as they are in memory, one line of JSON for each, by ascending key; only those of one
// row class where it is named.
std::vector<std::string> TableRowsAsText(const TableFile& file, std::string_view rowClass = "");

// A line for each id in the tables in memory that leads to nothing.
std::vector<std::string> FindBrokenReferences();
