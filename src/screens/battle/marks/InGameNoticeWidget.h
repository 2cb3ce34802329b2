#pragma once
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// A line across the screen that says what happens, and goes by itself.
class InGameNoticeWidget : public Component {
 public:
  Ref<Text> _text;
  float lifeTime = 2.2f;  // seconds

  void Set(const std::string& msg);  // without a text it goes at once
  void SetText(const std::string& msg) { Engine::SetText(_text, msg); }
  void OnFinish();
  void Update() override;
  static ComponentParts Parts();

 private:
  float age_ = 0;
};
