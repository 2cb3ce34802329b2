/*
 * Declares the page that a won campaign battle leads to. OnEnterPage() must have stored a result
 * before the other methods run, since they read the stage from it.
 */
#pragma once
#include "network/BattleResultData.h"
#include "screens/campaign/CampaignStartButtonUIModule.h"
#include "ui/Page.h"
#include "ui/controls/Backdrop.h"
#include "ui/icons/CharacterExpGauge.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"
#include "ui/rewards/RewardItemElement.h"

// After a battle of the campaign that was won: what it has brought, and where to go now.
class CampaignResultSettlePage : public Page {
 public:
  using Stage = TBL::HuntTable::MonsterHunt::Handle;

  Ref<Text> _titleText, _stageText, _huntRankText;
  Ref<Backdrop> _backdrop;
  Ref<SceneObject> _starsObject;
  std::vector<Ref<SceneObject>> _starMarks;
  std::vector<Ref<CharacterExpGauge>> _characterExpGauges;
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<SceneObject> _gamebuttonModuleUIs;  // not after a hunt mission
  // Both are start buttons of the same type, but one opens the campaign page and the other asks
  // for the same battle again.
  Ref<CampaignStartButtonUIModule> _nextbuttonModuleUI, _retrybuttonUIModule;
  Ref<DetailViewerButton> _detailViewerButton;
  Ref<CharacterUISlot> _npcSlot;
  Ref<SceneObject> _hottimeEvent_Exp_Obj;
  Ref<Text> _hottimeEvent_Exp_Text;

  Task OnEnterPage(Value battleResultData) override;
  void OnExitPage() override;
  void OnConfirm();
  void OnLobbyButton();
  static ComponentParts Parts();

 private:
  void Set();
  void SetTitleText();
  void SetReward(float goldRatio, float dropRatio);
  void SetRetryStartButton();
  void SetNextButton();
  void StartIngame();
  void ReceivedInGameStart(bool isAllowed);
  static void OpenCampaign(const Stage& stage);

  // Set on entering, and used without a check after that.
  std::shared_ptr<BattleResultData> _battleResultData;
  // Bound to this page: OnEnterPage() shows it and OnExitPage() releases it.
  NpcStand npc_{this};
};
