#include "ui/UiTypes.h"

void RegisterUiTypes() {}
