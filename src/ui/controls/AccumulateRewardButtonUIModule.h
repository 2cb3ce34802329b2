#pragma once
#include "ui/controls/ButtonUIModule.h"

enum class AccumulateRewardState { able, disable, clear };

// A chest on the way to a whole, such as all missions of a day: it can be opened, is still shut, or was emptied.
class AccumulateRewardButtonUIModule : public ButtonUIModule {
 public:
  Ref<Text> _needText;
  std::vector<Ref<SceneObject>> _accumulateRewardStateObject;  // one for each state

  void SetText(std::string text);
  // Seen from the next SetButtonAction on.
  void SetAccumulateRewardState(AccumulateRewardState state) { state_ = state; }
  void SetButtonAction(bool isrelaese, Callback<> action) override;
  static ComponentParts Parts();

 private:
  AccumulateRewardState state_ = AccumulateRewardState::disable;
};
