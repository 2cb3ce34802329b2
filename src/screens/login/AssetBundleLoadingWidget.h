#pragma once
#include "engine/widgets/Slider.h"
#include "ui/Widget.h"

// Prepares the download of the content and shows how it goes on. Its host asks the player in between:
//
//   co_await widget->DeinitializeBundleDownload();
//   co_await widget->InitializeBundleDonwLoad({this, [](float kilobytes) { ... }});
//   co_await widget->DownloadAssetBundle(false);    // then AssetBundleManager::AssetBundleDownloadFail()
class AssetBundleLoadingWidget : public Widget {
 public:
  Ref<Text> mainText, lowDownloadSpeedText;
  Ref<Slider> slider_loding;  // of the present bundle
  Ref<Text> text_fileName;
  Ref<Slider> slider_counting;  // of all bundles
  Ref<Text> text_fileCount;

  void InitializeWidget() override;
  // Tells how many kilobytes are missing; once prepared, only that.
  Task InitializeBundleDonwLoad(Callback<float> action);
  Task DeinitializeBundleDownload();
  Task DownloadAssetBundle(bool hideprogress);

  void SetMainText(bool isVisible, int messageID = 0);
  void SetVisibleSlider_Count(bool visible);
  void SetVisibleSlider_Loading(bool visible);

  // How the download goes on.
  void Update_DownloadSpeedInfo(float averageDownloadSpeed);  // kilobytes a second; negative while it isn't known
  void UpdateSlider_Counting(float curr_count, float all_count);
  void UpdateSlider_Loading(const std::string& bundleName, float progress);
  static ComponentParts Parts();

 private:
  void UpdateSliderText();

  bool isPrepared_ = false;
  float averageDownloadSpeed_ = -1;
  float currCount_ = 0, allCount_ = 0;
};
