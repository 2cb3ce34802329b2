#pragma once

// Registers the component types of this folder, but for the managers' settings.
void RegisterUITypes();
