#pragma once
#include "base/Value.h"
#include "ui/controls/ButtonUIModule.h"

#include <string>

// A button of a list that leads to a page, or opens a widget. One whose screen doesn't exist yet is locked, and a click
// says so. Does nothing for an index that the layout lacks.
void LinkButton(std::vector<CustomButton>& buttons, int index, std::string path, Value data = {});
