/*
 * Answers each request with a toast and ignores its arguments.
 */
#include "screens/chat/Whisper.h"

#include "core/Global.h"
#include "ui/ScreenLinks.h"
#include "ui/UIManager.h"

void Whisper::Open(std::int64_t, const std::string&, int, int) { Global::UIManager()->ShowToast(NotOpenYet()); }
