#pragma once
#include "screens/raids/LowRaidStageInfoWidget.h"
#include "ui/lists/SlideSection.h"

// A den of the list.
class LowRaidElement : public Component {
 public:
  using MonsterDen = LowRaidStageInfoBaseWidget::MonsterDen;

  Ref<Text> _nameText, _recommandPowText;
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const MonsterDen& den, int partyPower, Callback<int> action);
  void SetPicked(int denId);
  static ComponentParts Parts();

 private:
  int id_ = 0;
};

// The party raids: until when they are open, their dens, and what is told of the one that was picked.
class LowRaid : public SlideSection {
 public:
  Ref<LowRaidElement> _lowRaidElement;  // made for each den
  Ref<LowRaidStageInfoWidget> _lowRaidStageInfoWidget;
  Ref<SceneObject> _close_panel, _open_panel;
  Ref<Text> _remaintimeText;

  void InitializeWidget() override;
  using SlideSection::InitializeWidget;
  static ComponentParts Parts();

 protected:
  void FillPanel(int denId) override;
  void ClearMarks() override { Mark(0); }

 private:
  void ShowOpen(bool isOpen);
  void SetList();
  void Mark(int denId);

  std::vector<Ref<LowRaidElement>> elements_;
};
