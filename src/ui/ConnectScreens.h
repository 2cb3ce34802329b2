#pragma once

// Tells the managers below this folder who shows the player things: messages, waiting, the ways to other scenes.
void ConnectScreens();
