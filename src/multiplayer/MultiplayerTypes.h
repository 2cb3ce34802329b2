#pragma once

// The component types of this folder.
void RegisterMultiplayerTypes();
