#pragma once
#include "base/Entries.h"
#include "engine/SceneObject.h"

// Shows or hides a page's or widget's content. As a group it stays active and is merely not seen; its own code goes on.
void Display(const Ref<SceneObject>& content, bool asGroup, bool shown);
