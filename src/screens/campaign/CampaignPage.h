#pragma once
#include "screens/campaign/CampaignStageWidget.h"
#include "ui/Page.h"
#include "ui/controls/TabButtons.h"
#include "ui/data/CampaignData.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"

// All that a player does alone: stages, normal and hard, hunt missions, explorations, and the ranking of those who do.
// It opens where the player left it, or where its data points.
class CampaignPage : public Page {
 public:
  Ref<CampaignStageWidget> _campaignStageWidget;
  Ref<SlideSection> _campaignRequestWidget, _campaignExplorationWidget;
  Ref<Backdrop> _backdrop;
  Ref<SceneObject> _listAside;    // beside the lists of them all, until something is picked
  Ref<SceneObject> _partyObject;  // in it: explorations have parties of their own
  Ref<ButtonUIModule> _normalButtonUIModule, _hardButtonUIModule, _requestButtonUIModule, _explorationButtonUIModule,
      _rankButtonUIModule;
  Ref<DetailViewerButton> _detailViewerButton;
  Ref<CharacterUISlot> _npcSlot;

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  const CampaignData& Data() const { return _campaignData; }
  static ComponentParts Parts();

 private:
  struct Mode;
  static const Mode modes[];

  void SetButtons();
  void Choose(int mode);
  void SetContents();
  std::array<Ref<SlideSection>, 3> Sections() const;
  void ClearAllContents();
  void RequestRank();
  void ReceivedCampaignRankInfos(const CampaignRankBasicInfo& basicInfo, const CharacterRequests::Rankers& rankList,
                                 bool isDone);

  CampaignData _campaignData;
  TabButtons tabs_;
  Ref<Widget> _campaignRankWidget;
  NpcStand npc_{this};
};
