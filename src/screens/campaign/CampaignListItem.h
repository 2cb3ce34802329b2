#pragma once
#include "tables/HuntTable.h"
#include "ui/controls/ButtonUIModule.h"

// An entry of the list of stages, for one kind of them: what it is, and whether it can be played now.
class CampaignListItem : public Component {
 public:
  using Stage = TBL::HuntTable::MonsterHunt::Handle;

  Ref<Text> TitleText;
  Ref<SceneObject> EntryCount;  // how often it can be played today
  Ref<Text> EntryCountText;
  Ref<SceneObject> StarMarkObj;
  std::vector<Ref<SceneObject>> StarMarks;
  Ref<SceneObject> _battleMark, _ClearedMark, _lockedMark;
  Ref<Text> _stateText;  // the same in words
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> RecommandBattlePowerText;
  Ref<Text> _numText;

  // Whether the stage can be played now. The party's power is for the colour of the recommended one.
  bool Set(int index, const Stage& stage, int partyPower, Callback<const Stage&> action);
  void OnSelect();
  void Mark(bool isPicked);
  static ComponentParts Parts();

 private:
  struct State;
  State StateOf(const Stage& stage) const;
  bool ShowEntries(const Stage& stage);
};

// An entry of the list, in the layout that fits its stage.
class CampaignListItemElement : public Component {
 public:
  using Stage = CampaignListItem::Stage;

  Ref<SceneObject> _newNotifyImage;
  Ref<CampaignListItem> _normalCampaignListItem, _bossCampaignListItem;

  void Set(int index, const Stage& stage, int partyPower, Callback<const Stage&> action);
  void OnSelect();  // as if the player had touched it
  void Mark(bool isPicked);
  float GetSizeDeltaY() const;
  static ComponentParts Parts();

 private:
  void OnMonsterHunt(const Stage& stage);

  Callback<const Stage&> action_;
  Ref<CampaignListItem> shown_;
};
