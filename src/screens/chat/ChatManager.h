#pragma once
#include "core/ManagerBase.h"

class ChatManagerSetting : public ManagerSetting {};

// Keeps the chat channels.
class ChatManager : public GlobalManager<ChatManagerSetting> {};
