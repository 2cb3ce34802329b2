#pragma once
#include "tables/HuntTable.h"
#include "ui/Widget.h"

struct LoadingData {
  bool showsImage = false;
  TBL::HuntTable::FieldInfo::Handle field;  // the battle that is loaded
};

// A picture of a field, or one of the two general ones.
struct LoadingImageInfoSet {
  std::string LevelPath;
  Ref<SceneObject> picture;
  static const Type type;
};

// Covers the screen while a page or scene is loaded. It tells of the battle field that is to come, and fades out.
class LoadingWidget : public Widget {
 public:
  Ref<Text> FieldNameText, FieldInformationText, FieldTipText;
  std::vector<LoadingImageInfoSet> LoadingImageInfos;  // 0 and 1 are the general ones
  Ref<RawImage> AreaPicture;                           // takes that of any other field, if the content has it
  float _Maxdelaytime = 0.3f;
  int FadeoutTicks = 5;

  void InitializeWidget() override {}
  void InitializeWidget(const Value& data) override;
  void FinalizeWidget() override { Hide(); }
  void Hide();
  void Update() override;
  static ComponentParts Parts();

 private:
  void ShowTip();
  void ShowPicture(const std::string& area, int general);
  void Clear();
  void Fade(float alpha);

  bool isHiding_ = false;
  float hidingTime_ = 0;
  int hidingSteps_ = 0;
};

// Shows which of two kinds of waiting goes on.
class LoadingProgress : public Component {
 public:
  Ref<SceneObject> LoadingProgressImg, NetworkCommunicationImg;

  void OnLoadingProgress(bool ison);
  void OnNetworkCommunication(bool ison);
  static ComponentParts Parts();

 private:
  void Show();
  bool isLoading_ = false, isCommunicating_ = false;
};
