#include "ui/controls/AccumulateRewardButtonUIModule.h"

ComponentParts AccumulateRewardButtonUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(AccumulateRewardButtonUIModule, _needText, _accumulateRewardStateObject);
  return {fields, {}};
}

void AccumulateRewardButtonUIModule::SetText(std::string text) { Engine::SetText(_needText, std::move(text)); }

void AccumulateRewardButtonUIModule::SetButtonAction(bool isrelaese, Callback<> action) {
  ButtonUIModule::SetButtonAction(isrelaese, std::move(action));
  for (std::size_t i = 0; i < _accumulateRewardStateObject.size(); ++i) {
    SetActive(_accumulateRewardStateObject[i], i == static_cast<std::size_t>(state_));
  }
}
