#pragma once
#include "protocol/Companions.h"
#include "tables/CompanionMissionTable.h"
#include "ui/Widget.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/rewards/RewardItemElement.h"

using ExplorationArea = TBL::CompanionMissionTable::LocalMissionTime::Handle;

// The player's companions in an area, under way or back; or none.
std::shared_ptr<Database::game::t_companion_local_mission> FindExploration(int areaId);

// A place in an exploration's party.
class CompanionExplorationData : public Component {
 public:
  Ref<CompanionIcon> _companionIcon;
  Ref<SceneObject> _lockObject, _emptySlotObject;

  void Set(const std::shared_ptr<Database::game::t_companion>& companion);  // none leaves it empty
  void SetLock(bool isLock);                                                // the area has no such place
  bool GetLockState() const { return isLock_; }
  int GetBattlePower() const { return power_; }
  int GetCharacterId() const { return characterId_; }  // 0 for nobody
  static ComponentParts Parts();

 private:
  bool isLock_ = false;
  int power_ = 0, characterId_ = 0;
};

// A reward for a party that is strong enough.
class CampaignExplorationPowerRewardElement : public RewardItemElement {
 public:
  Ref<SceneObject> _toggle;  // shown once the party is
  Ref<Text> _powText;

  void SetPowerRewardElement(int itemid, int pow);
  void CheckOverPowerValue(int companionPow);
  static ComponentParts Parts();

 private:
  int power_ = 0;
};

// An area: who is sent there, what they may bring, and how long it takes. They can be called back for cash.
class CampaignExplorationSettingWidget : public Widget {
 public:
  Ref<Text> _areaTitleText, _areaDescriptionText;
  Ref<RewardItemUIModule> _basicrewardItemUIModule;
  Ref<CampaignExplorationPowerRewardElement> _campaignExplorationPowerRewardElement;  // made for each
  std::vector<Ref<CompanionExplorationData>> _companionExplorationDataArray;
  Ref<Text> _partyBattlePowerText;
  Ref<ButtonUIModule> _partyEditButtonUIModule, _explorationStartButtonUIModule, _explorationCompleteButtonUIModule,
      _explorationSummonButtonUIModule;
  Ref<SceneObject> _remainTimeObject;
  Ref<Image> _remainTimeSliderImage;
  Ref<Text> _remainTimeText, _cashDecreaseValueText;

  void InitializeWidget(const Value& area) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  void Update() override { UpdateRemainTimeSlider(); }
  void OnExpeditionPartySetting(const std::vector<int>& groupMemberids);  // the party that was chosen
  static ComponentParts Parts();

 private:
  enum class State { Idle, Finished, Running };
  void Set();
  void SetCompanions(std::vector<int> ids);
  void ShowParty();  // its power, and what follows from it
  void SetBasicrewardItemUIModule();
  void SetPowerrewardItemUIModule();
  void UpdateRemainTimeSlider();
  void SetPrice(TimeSpan left);
  int GetPartyBattlePower() const;
  std::vector<int> GetExplorationIds() const;

  std::optional<std::int16_t> AreaToAskFor() const;
  void ExpeditionPartySetting();
  void OnExplorationStart();
  void OnExplorationSummon(bool completedImmediately);

  ExplorationArea area_;
  std::shared_ptr<Database::game::t_companion_local_mission> mission_;
  std::vector<Ref<CampaignExplorationPowerRewardElement>> powerRewards_;
  std::int64_t price_ = -1;  // for which the button is bound
};

// What it costs to call companions back who have this time left.
std::int64_t PriceOfReturn(TimeSpan left, float interval, float cashForEach);
