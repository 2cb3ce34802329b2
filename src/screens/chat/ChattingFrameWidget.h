#pragma once
#include "ui/Widget.h"

// What stands around a chat: all that it does is in its layout.
class ChattingFrameWidget : public Widget {};
