#pragma once
#include "screens/campaign/CampaignExplorationSettingWidget.h"
#include "ui/lists/SlideSection.h"

// An area that companions can explore: locked, ready, with companions under way, or with some that are back.
class CampaignExplorationListElement : public EventHanlder {
 public:
  Ref<Image> _areaImage;
  Ref<Text> _areaTitleText;
  std::vector<Ref<Text>> _explorationStateText;  // for each state
  Ref<SceneObject> _explorationProgressingObj;
  Ref<Text> _explorationProgressingTimeText;
  Ref<SceneObject> _newNotifyImage, _NotifyImage;  // not looked at yet; companions are back
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const ExplorationArea& row, Callback<int> action);
  void SetPicked(int areaId);  // marks it if it is this one
  const ExplorationArea& Area() const { return row_; }

  void OnCSChangeGameDataTable(const ChangedNames&) override;
  void Update() override;
  static ComponentParts Parts();

 private:
  enum class State { Locked, Ready, Running, Finished };
  bool GetIsAreaOpen();
  void SetExplorationStateText(State state);
  void ShowTime(std::string time);
  void OnExplorationInfo();

  ExplorationArea row_;
  Callback<int> action_;
  std::shared_ptr<Database::game::t_companion_local_mission> mission_;
  State state_ = State::Locked;
  bool isPicked_ = false;
};

// The areas, and what can be done in the one that was picked.
class CampaignExplorationWidget : public SlideSection {
 public:
  Ref<CampaignExplorationListElement> _campaignExplorationListElement;  // made for each area
  Ref<CampaignExplorationSettingWidget> _campaignExplorationSettingWidget;

  // A `CampaignData` may point at an area, which is opened then.
  void InitializeWidget(const Value& campaignData) override;
  using SlideSection::InitializeWidget;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 protected:
  void FillPanel(int areaId) override;
  void ClearMarks() override;

 private:
  std::vector<Ref<CampaignExplorationListElement>> elements_;
};
