/*
 * Fills the options window and passes each change straight on to the game and sound managers.
 * InitializeWidget sets up the party's gauges, the quality buttons, the sliders and the tabs
 * before it hands over to the base class. A choice of quality also reaches the lobby, if that is
 * the current page. The managers are told to save when the widget is disabled.
 */
#include "screens/lobby/AccountOptionWidget.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/SoundManager.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "screens/lobby/LobbyPage.h"
#include "screens/login/NoticePopupWidget.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

ComponentParts AccountOptionWidget::Parts() {
  using Widget = AccountOptionWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, _characterExpGauge, _bgmSliderUIModule, _effectVolumeSliderUIModule, _highOptBUM, _mediumOptBUM,
              _lowOptBUM, _soundSettingPanel, _graphicQulityPanel, _soundSettingbuttonUIModule,
              _graphicQulitybuttonUIModule, _noticebuttonUIModule);
  return {fields, {}};
}

void AccountOptionWidget::InitializeWidget(const Value& data) {
  SetIcons();
  InitGraphic();
  InitSoundSlider();
  InitTabs();
  Widget::InitializeWidget(data);
}

void AccountOptionWidget::SetIcons() {
  const auto& player = *Global::DataManager()->GameDataTable();
  std::vector<int> party = {player.m_t_character->character_id};
  if (player.m_t_companion_hunt_group) {
    const auto& companions = player.m_t_companion_hunt_group->selected_character_ids;
    party.insert(party.end(), companions.begin(), companions.end());
  }
  // Gauges are filled by position: with two companions, gauges 0 to 2 are set and the rest
  // disabled. Party members beyond the last gauge are left out.
  for (std::size_t i = 0; i < _characterExpGauge.size(); ++i) {
    if (!_characterExpGauge[i]) continue;
    if (i < party.size()) {
      _characterExpGauge[i]->Set(party[i], 0);
    } else {
      _characterExpGauge[i]->Disable();
    }
  }
}

void AccountOptionWidget::InitGraphic() {
  const auto choose = [this](int quality) {
    Global::GameManager()->SetGraphicQuality(quality);
    OnClickUpdateHDROutPut();
  };
  // The order of the buttons gives the quality's number, so low must stay first: LobbyPage turns
  // the glow off at 0.
  qualities_.Bind({_lowOptBUM, _mediumOptBUM, _highOptBUM}, {this, choose});
  qualities_.Select(Global::GameManager()->GraphicQuality());
}

void AccountOptionWidget::OnClickUpdateHDROutPut() {
  // The lobby reads the quality from the game manager itself, so the new value must be set before
  // this call. On other pages nothing happens.
  if (const auto lobby = CastTo<LobbyPage>(Global::PageManager()->CurrentPage())) lobby->UpdateHDROption();
}

// The effects' slider also moves the sounds of the interface.
void AccountOptionWidget::InitSoundSlider() {
  constexpr int kLoudest = 100;
  SoundManager& sound = *Global::SoundManager();
  if (_bgmSliderUIModule) {
    _bgmSliderUIModule->Set(kLoudest, {this, [&sound](float value) { sound.SetBgmVolume(value); }}, sound.BgmVolume());
  }
  // The capture refers to the sound manager itself and not to the local name, so it holds after
  // this method has returned.
  const auto setEffects = [&sound](float value) {
    sound.SetEffectVolume(value);
    sound.SetUiVolume(value);
  };
  if (_effectVolumeSliderUIModule) {
    // The slider starts from the effects' volume alone; a different volume of the interface is
    // overwritten at the next move.
    _effectVolumeSliderUIModule->Set(kLoudest, {this, setEffects}, sound.EffectVolume());
  }
}

void AccountOptionWidget::InitTabs() {
  tabs_.Bind({_soundSettingbuttonUIModule, _graphicQulitybuttonUIModule}, {this, &AccountOptionWidget::OnSettingPanel});
  // The numbers follow the order of the buttons bound above, which OnSettingPanel relies on too:
  // the window opens on the picture.
  tabs_.Select(1);
  if (_noticebuttonUIModule) {
    _noticebuttonUIModule->SetButtonAction(true, {this, [this] { StartCustomCoroutine(OnCheckNotice()); }});
  }
}

void AccountOptionWidget::OnSettingPanel(int idx) {
  SetActive(_soundSettingPanel, idx == 0);
  SetActive(_graphicQulityPanel, idx == 1);
}

Task AccountOptionWidget::OnCheckNotice() {
  // Lives in the coroutine's frame, so it lasts until the download has ended.
  const WaitingOverlay waiting;
  const auto show = [](const std::string& text) {
    Global::PageManager()->AddWidget("Widgets/NoticePopupWidget", text);
  };
  co_await DownloadNotice({this, show});
}

void AccountOptionWidget::OnDisabled() {
  Global::GameManager()->SaveGameSettingInfo();
  Global::SoundManager()->SaveSoundSettingInfo();
  Widget::OnDisabled();
}
