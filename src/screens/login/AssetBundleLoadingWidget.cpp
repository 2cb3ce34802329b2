/*
 * Runs the download of content in two steps and shows its progress. InitializeBundleDonwLoad
 * connects the widget to the AssetBundleManager, prepares the content and reports the size;
 * DownloadAssetBundle then does the work, while the manager's callbacks move the sliders and write
 * the texts. Speed and counts come in separate calls but share one line of text, so the last of
 * each is kept in a field and UpdateSliderText writes them together. DeinitializeBundleDownload
 * makes the next round prepare anew.
 */
#include "screens/login/AssetBundleLoadingWidget.h"

#include "base/Numbers.h"
#include "core/AssetBundleManager.h"
#include "core/ContentPass.h"
#include "core/Global.h"
#include "tables/Messages.h"

using System::Linq::MessageExtentions;

ComponentParts AssetBundleLoadingWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(AssetBundleLoadingWidget, mainText, lowDownloadSpeedText, slider_loding,
                                             text_fileName, slider_counting, text_fileCount);
  return {fields, {}};
}

// Also called by LoginPage::Leave, to clear what a failed login has left on the screen. It doesn't
// touch isPrepared_, for which DeinitializeBundleDownload is needed.
void AssetBundleLoadingWidget::InitializeWidget() {
  constexpr int kSlow = 1000410;
  Widget::InitializeWidget();
  for (const Ref<Slider>& slider : {slider_loding, slider_counting}) {
    if (!slider) continue;
    slider->interactable = false;
    slider->SetSilently(0);
  }
  for (const Ref<Text>& text : {text_fileName, text_fileCount}) SetText(text, "");
  SetVisibleSlider_Count(false);
  SetVisibleSlider_Loading(false);
  SetMainText(false);
  SetActive(lowDownloadSpeedText, false);
  // If there is no text for this message, the one from the layout stays.
  if (const std::string hint = MessageExtentions::LoginTextMessage(kSlow); !hint.empty()) {
    SetText(lowDownloadSpeedText, hint);
  }
}

Task AssetBundleLoadingWidget::InitializeBundleDonwLoad(Callback<float> action) {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  if (!isPrepared_) {
    bundles.Update_Slider_Counting = {this, &AssetBundleLoadingWidget::UpdateSlider_Counting};
    bundles.Update_Slider_Loading = {this, &AssetBundleLoadingWidget::UpdateSlider_Loading};
    bundles.Update_DownLoadSpeedInfo = {this, &AssetBundleLoadingWidget::Update_DownloadSpeedInfo};
    co_await PrepareContent();
    // Set only when the preparation is through, so one that ends with an exception is done again
    // at the next call.
    isPrepared_ = true;
  }
  action(bundles.GetDownloadFileSize());
}

Task AssetBundleLoadingWidget::DeinitializeBundleDownload() {
  Global::AssetBundleManager()->DeinitializeManifest();
  co_await EndOfFrame();
  // Falls only after the end of the frame. A caller has to wait for this task before it prepares
  // again, or the preparation would be skipped.
  isPrepared_ = false;
}

Task AssetBundleLoadingWidget::DownloadAssetBundle(bool hideprogress) {
  SetVisibleSlider_Loading(!hideprogress);
  SetVisibleSlider_Count(!hideprogress);
  co_await Global::AssetBundleManager()->DownloadAssetBundle();
  // After the last report of the speed nothing else would hide the hint.
  SetActive(lowDownloadSpeedText, false);
}

void AssetBundleLoadingWidget::SetMainText(bool isVisible, int messageID) {
  SetActive(mainText, isVisible);
  if (isVisible) SetText(mainText, MessageExtentions::LoginTextMessage(messageID));
}

void AssetBundleLoadingWidget::SetVisibleSlider_Count(bool visible) {
  SetActive(slider_counting, visible);
  SetActive(text_fileCount, visible);
}

void AssetBundleLoadingWidget::SetVisibleSlider_Loading(bool visible) {
  SetActive(slider_loding, visible);
  SetActive(text_fileName, visible);
}

void AssetBundleLoadingWidget::Update_DownloadSpeedInfo(float averageDownloadSpeed) {
  constexpr float kSlow = 100;
  averageDownloadSpeed_ = averageDownloadSpeed;
  // A speed of 0 counts as slow, an unknown one doesn't: the hint shows at 0 and at 100, but not
  // at -1 or 101.
  SetActive(lowDownloadSpeedText, averageDownloadSpeed >= 0 && averageDownloadSpeed <= kSlow);
  UpdateSliderText();
}

void AssetBundleLoadingWidget::UpdateSlider_Counting(float curr_count, float all_count) {
  currCount_ = curr_count;
  allCount_ = all_count;
  UpdateSliderText();
  // Where there is nothing to load, the slider is full, which also avoids a division by zero.
  if (slider_counting) slider_counting->Set(all_count > 0 ? curr_count / all_count : 1);
}

void AssetBundleLoadingWidget::UpdateSlider_Loading(const std::string& bundleName, float progress) {
  // Progress runs from 0 to 1: at 0.256 the text ends in "(25.6%)".
  SetText(text_fileName, fmt::format("{}({}%)", bundleName, Numbers::Format(progress * 100, "F1")));
  if (slider_loding) slider_loding->Set(progress);
}

void AssetBundleLoadingWidget::UpdateSliderText() {
  constexpr float kKilobytesInMegabyte = 1024;
  // 2048 is written as 2.0 MBytes/s and 512 as 512.0 KBytes/s. Exactly 1024 still counts as
  // kilobytes.
  const bool isFast = averageDownloadSpeed_ > kKilobytesInMegabyte;
  const float speed = averageDownloadSpeed_ / (isFast ? kKilobytesInMegabyte : 1);
  const float percentage = allCount_ > 0 ? currCount_ / allCount_ * 100 : 100;
  std::string text = fmt::format("{} / {} Bundles({}%)", Numbers::Write(currCount_), Numbers::Write(allCount_),
                                 Numbers::Format(percentage, "F1"));
  // A negative speed isn't known yet, as before the first report, and is left out of the line.
  if (speed >= 0) {
    text += fmt::format(" - {}{}", Numbers::Format(speed, "F1"), isFast ? " MBytes/s" : " KBytes/s");
  }
  SetText(text_fileCount, text);
}
