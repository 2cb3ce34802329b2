#pragma once
#include "screens/campaign/PartySettingElement.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// Base of the party editors. It is opened with the members' ids, a `std::vector<int>` with a place for each, and hands
// the new ones to its end action; it never talks to the server. An empty place has -1.
//
//   AddWidget("Widgets/CampaignPartySettingWidget", ids, {this, [this](const Ref<Widget>& widget) {
//     CastTo<PartySettingWidget>(widget)->SetRegEndAction({this, &PartyMemberEdit::OnPartyGroupSetting});
//   }});
class PartySettingWidget : public Widget {
 public:
  using Companion = PartySettingElement::Companion;
  using Companions = std::vector<Companion>;
  enum class eCompanionWindowType { All, Tanker, Melee, Ranger, Supporter };  // the last four are classes

  Ref<Text> _partyBattlePowText;
  std::vector<Ref<PartySettingElement>> _selected_partySettingElements;  // the places of the party
  Ref<PartySettingElement> _partySettingElement;                         // made for each companion
  std::vector<Ref<ButtonUIModule>> _CompanionTypeToggles;
  Ref<ButtonUIModule> _autoSelectButtonUIModule, _selectCompleteButtonUIModule;

  void InitializeWidget(const Value& memberIds) override;
  using Widget::InitializeWidget;
  void SetRegEndAction(Callback<const std::vector<int>&> action) { endAction_ = std::move(action); }
  static ComponentParts Parts();

 protected:
  virtual void Set();  // draws everything
  virtual void SetPartyBattlePowerText();
  virtual void SetSelectedPartySettingElements();
  // Shows them, the strongest first, and gives their tiles in this order.
  virtual std::vector<Ref<PartySettingElement>> SetCompanionList(Companions companions);
  // A touch of any tile: into the party, or out of it.
  virtual void BroadCastSelectCompanion(const Ref<PartySettingElement>& tile);
  virtual void OnSetAutoSelectButtonUIModule() { AutoSelect(OwnedCompanions()); }
  virtual void OnSelectCompleteButtonUIModule() { Complete(); }

  static Companions OwnedCompanions();
  void AutoSelect(Companions companions);  // the strongest of them; a toast where there is none
  void Complete();                         // hands the party over, and closes
  int GetPartyBattlePoint() const;         // of the companions in the places

  std::vector<int> _groupMemberids;

 private:
  static void SortByPower(Companions& companions);
  Companions GetCharacterList(eCompanionWindowType type) const;
  PartySettingElement* PlaceOf(std::size_t index);
  void TellTiles();

  Callback<const std::vector<int>&> endAction_;
  std::vector<Ref<PartySettingElement>> tiles_;
  TabButtons types_;
};
