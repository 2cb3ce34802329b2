#include "ui/controls/AndroidKeyboard.h"

#include "engine/NativeBridge.h"

void AndroidKeyboard::OnCreated() {
  Native().Receive("AndroidKeyboard", "OnValueChange", {this, &AndroidKeyboard::OnValueChange});
}

void AndroidKeyboard::Open(StringValueChange callback, const std::string& msg, bool ispasswordtype) {
  OnStringValueChange.RemoveAll();
  OnStringValueChange.Add(std::move(callback));
  Native().call({"com.tolvane.quillharbour.CustomActivity", "OnKeyboard", {msg, ispasswordtype ? 1 : 0}});
}
