#include "ui/controls/AccumulateRewardButtonUIModule.h"

#include "ui/Marks.h"

ComponentParts AccumulateRewardButtonUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(AccumulateRewardButtonUIModule, _needText, _accumulateRewardStateObject);
  return {fields, {}};
}

void AccumulateRewardButtonUIModule::SetText(std::string text) { Engine::SetText(_needText, std::move(text)); }

void AccumulateRewardButtonUIModule::SetButtonAction(bool isrelaese, Callback<> action) {
  ButtonUIModule::SetButtonAction(isrelaese, std::move(action));
  ShowOnly(_accumulateRewardStateObject, static_cast<int>(state_));
}
