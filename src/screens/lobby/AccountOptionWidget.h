#pragma once
#include "ui/Widget.h"
#include "ui/controls/SliderUIModule.h"
#include "ui/controls/TabButtons.h"
#include "ui/icons/CharacterExpGauge.h"

// The options: how good the picture is and how loud the sound. Each change counts at once; closing the window writes
// them down. Above them the experience of the party.
class AccountOptionWidget : public Widget {
 public:
  std::vector<Ref<CharacterExpGauge>> _characterExpGauge;  // the player's character, then its companions
  Ref<SliderUIModule> _bgmSliderUIModule, _effectVolumeSliderUIModule;
  Ref<ButtonUIModule> _highOptBUM, _mediumOptBUM, _lowOptBUM;
  Ref<SceneObject> _soundSettingPanel, _graphicQulityPanel;
  Ref<ButtonUIModule> _soundSettingbuttonUIModule, _graphicQulitybuttonUIModule, _noticebuttonUIModule;

  void InitializeWidget(const Value& data) override;
  void OnClickUpdateHDROutPut();
  void OnSettingPanel(int idx);  // 0 for the sound, 1 for the picture
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  void SetIcons();
  void InitGraphic();
  void InitSoundSlider();
  void InitTabs();
  Task OnCheckNotice();

  TabButtons qualities_, tabs_;
};
