#pragma once
#include "tables/HuntTable.h"
#include "ui/controls/ButtonUIModule.h"

// Starts a stage, or says what is in its way and offers what helps: more entries for today, or stamina.
class CampaignStartButtonUIModule : public ButtonUIModule {
 public:
  using Stage = TBL::HuntTable::MonsterHunt::Handle;

  Ref<Text> _entryCount, _staminaCount;

  // Does nothing without a stage.
  void SetHuntPlayButton(const Stage& stage, Callback<const Stage&> action);
  void SetMissionLock(const Stage& stage);  // all of today's missions are done
  void SetStaminaCountText(int count);
  void SetEntryCountText(const Stage& stage);
  void RequestHuntMissionRefresh(int huntGroup);
  static ComponentParts Parts();

 private:
  void OfferEntries(const Stage& stage);
};

// Wins a stage with tickets, without a battle.
struct moppingUpButton {
  int _needcount = 1;
  Ref<SceneObject> _obj;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> _text;

  // The action hears of every click, also while it is locked: it says what is missing.
  void Set(const CampaignStartButtonUIModule::Stage& stage, Callback<int> action) const;
  void SetLock(std::string why) const;
  void SetHardModeLock() const;

  static const Type type;

 private:
  void SetLabel() const;
};

// How many such tickets the player has.
std::int64_t GetMoppingUpItemCount();
