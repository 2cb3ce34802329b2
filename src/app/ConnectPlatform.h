#pragma once

class PluginManager;

// Gives the platform layer what it needs of the layers above it. Whoever shows screens adds the rest.
void ConnectPlatform(PluginManager& plugin);
