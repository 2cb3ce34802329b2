#include "screens/ScreenTypes.h"
#include "screens/chat/ChattingFrameWidget.h"

void RegisterChatScreens() { RegisterComponent<ChattingFrameWidget, Widget>(); }
