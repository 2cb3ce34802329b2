#pragma once

// Registers the component types of this folder, but for the settings of the managers: src/app does that for all.
void RegisterUiTypes();
