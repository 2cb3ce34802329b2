#pragma once
#include "core/Singleton.h"
#include "engine/Event.h"

#include <string>

// The phone's native keyboard for an input field. The phone sends the text to the object of this name at each change.
class AndroidKeyboard : public TempSingletonComponent<AndroidKeyboard> {
 public:
  using StringValueChange = Callback<const std::string&>;

  Event<const std::string&> OnStringValueChange;

  // Opens the keyboard with the field's present text; from now on `callback` alone hears of changes.
  void Open(StringValueChange callback, const std::string& msg, bool ispasswordtype);
  void OnValueChange(const std::string& msg) { OnStringValueChange(msg); }

  void OnCreated() override;
};
