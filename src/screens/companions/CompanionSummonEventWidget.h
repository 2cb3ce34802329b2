#pragma once
#include "battle/Forward.h"
#include "ui/Widget.h"
#include "ui/icons/CharacterUISlot.h"

// The moment in which a new companion arrives: light gathers, and a copy of his model steps out of it on a stage of its
// own. A touch shortens the waiting, and closes the widget once he is there.
class CompanionSummonEventWidget : public Widget {
 public:
  Ref<CharacterUISlot> _slotTransform;
  Ref<Image> _evolutionImage;
  Ref<Text> _nameText;
  Ref<SceneObject> _rays, _arrived, _endText, _flash;

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& character) override;
  void FinalizeWidget() override;
  void OnTouch();
  static ComponentParts Parts();

 private:
  Task Present(int characterid);
  Task Greet(int characterid);
  Task ShowEffect(std::string path);
  Task Flash();

  Ref<SceneObject> copy_, effect_;
  bool isHurried_ = false, isOver_ = false;
};
