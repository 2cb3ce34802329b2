#pragma once

namespace Engine {

// In pixels, as the game draws it. What a notch takes of it stays the same part.
void SetScreenSize(int width, int height);

}  // namespace Engine
