#pragma once
#include "base/Value.h"
#include "ui/controls/ButtonUIModule.h"

#include <string>

// What is said of a screen that doesn't exist yet.
std::string NotOpenYet();

// Goes to a page, or opens a widget. Where there is none yet, a toast says so.
void OpenScreen(const std::string& path, const Value& data = {});
// Goes to a content by its row of the contents table, such as the explorations in the campaign.
void OpenContent(int index);

// A button of a list that leads to a page, or opens a widget. One whose screen doesn't exist yet is locked, and a click
// says so. Does nothing for an index that the layout lacks.
void LinkButton(std::vector<CustomButton>& buttons, int index, std::string path, Value data = {});
