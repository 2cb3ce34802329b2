#pragma once
#include <initializer_list>
#include <string>
#include <string_view>

// Puts names into the places {0}, {1}... of a text; anything else stays as it is. A name is never read as markup.
std::string NoticeText(std::string_view text, std::initializer_list<std::string_view> names);
