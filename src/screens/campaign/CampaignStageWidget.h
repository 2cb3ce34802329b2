#pragma once
#include "engine/widgets/ScrollView.h"
#include "screens/campaign/CampaignChapterButton.h"
#include "screens/campaign/CampaignListItem.h"
#include "screens/campaign/CampaignStageInfoWidget.h"
#include "screens/campaign/CampaignStageRewardWidget.h"
#include "screens/shops/EventMarks.h"
#include "ui/controls/Backdrop.h"
#include "ui/data/CampaignData.h"
#include "ui/lists/SlideSection.h"

// The stages of a chapter, normal or hard, and the panel of the one that was picked.
class CampaignStageWidget : public SlideSection {
 public:
  using Stage = CampaignListItem::Stage;

  Ref<CampaignListItemElement> _campaignListItemElement;  // made for each stage
  Ref<ScrollView> _listGrid;
  Ref<Backdrop> _backdrop;  // the page's: where the chapter begins
  Ref<Text> _chapternameText;
  std::vector<Ref<CampaignChapterButton>> _campaignChapterButtons;
  Ref<CampaignStageRewardWidget> _campaignStageRewardWidget;
  Ref<CampaignStageInfoWidget> _campaignStageInfoWidget;
  Ref<HotTimeEventModule> _hotTimeEventModule;  // while the chapter brings more
  Ref<Text> _hotTimeText;                       // how much

  // With the campaign's data: which kind of stages, and a chapter and a stage to point at. A stage that can be fought
  // opens by itself.
  void InitializeWidget(const Value& campaignData) override;
  void FinalizeWidget() override;
  using SlideSection::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;

  void OnChapterChange(int chapterId);
  int ChapterId() const { return _chapterid; }
  static ComponentParts Parts();

 protected:
  void FillPanel(int index) override;
  void ClearMarks() override { Mark(-1); }

 private:
  void OnSetList(int targetGroup);
  void FillList();
  void ShowHotTime();
  void Mark(int index);

  HuntType _huntType = HuntType::Normal;
  int _chapterid = CampaignData::kNone;
  std::vector<Stage> stages_;  // of the chapter
  int picked_ = -1;
  std::vector<Ref<CampaignListItemElement>> _campaignListItemElementArray;
};
