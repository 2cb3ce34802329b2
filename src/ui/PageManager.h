#pragma once
#include "core/ManagerBase.h"

class PageManagerSetting : public ManagerSetting {};

// Opens, stacks and closes pages and widgets.
class PageManager : public GlobalManager<PageManagerSetting> {};
