#pragma once
#include "core/EventHanlder.h"
#include "tables/CharacterTable.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/controls/PriceTag.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/icons/DisplayModel.h"

// One companion, as the roster and the panel of the companions' page show him: his model and signs, and what his stones
// are good for. It takes no touches while a model loads.
class CompanionView : public EventHanlder {
 public:
  Ref<CanvasGroup> _CanvasGroup;  // its own, unless the layout has another
  Ref<CharacterUISlot> _characterUISlot;
  Ref<ButtonUIModule> _summonButtonUIModule;
  Ref<PriceTag> _summonCostText;
  Ref<ButtonUIModule> _evolutionButtonUIModule;
  Ref<PriceTag> _evolutionCostText;
  std::vector<std::string> _classiconResources;  // of the classes 1 to 4
  Ref<Image> _classiconImage;
  Ref<CompanionElementImage> _companionElementImage;

  using Row = TBL::CharacterTable::Character::Handle;
  void RequestcompanionSummon(int characterid);
  void RequestCompanionEvolutionGrade(int characterid);
  virtual bool IsReady() const { return loading_ < 0; }  // shows what was asked for
  static ComponentParts Parts();

 protected:
  // All that both views have in common. The model stays until another companion or grade is shown.
  void ShowCompanion(int characterid);
  // Hides the button for none; a price that the player can't pay locks it.
  void SetSummonButton(int characterid, bool isShown);
  void ReleaseCharacter();
  const Ref<::Character>& Model() const { return model_.Character(); }
  virtual void OnModelShown() {}
  virtual void OnSummonRefused() {}

 private:
  Task OnSetCharacter(int characterid);
  void Set_CanvasGroupBlocksRaycasts(bool isblock);
  void ReceivedCompanionSummon(bool result);

  DisplayModel model_{this};
  int loading_ = -1;
  int grade_ = 0;  // of the model: some grades bring new looks
};
