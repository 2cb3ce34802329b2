/*
 * Shows one companion's model, class, element and evolution price, and sends the requests to
 * summon or evolve him. A derived view calls ShowCompanion whenever its choice or the player's
 * data changes; this sets the signs at once and starts OnSetCharacter for the model. loading_
 * holds the id of the latest model asked for, or -1, and tells a load that finishes late whether
 * it still counts.
 */
#include "screens/companions/CompanionView.h"

#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "engine/widgets/Canvas.h"
#include "network/requests/CompanionRequests.h"
#include "player/CompanionMangementUtility.h"
#include "player/HeldItems.h"
#include "tables/CompanionGrowthTable.h"
#include "ui/CompanionGrowth.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::CompanionGrowthTable::StoneQuantity;

ComponentParts CompanionView::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionView, _CanvasGroup, _characterUISlot, _summonButtonUIModule,
                                             _summonCostText, _evolutionButtonUIModule, _evolutionCostText,
                                             _classiconResources, _classiconImage, _companionElementImage);
  return {fields, {}};
}

void CompanionView::ShowCompanion(int characterid) {
  const auto row = TBL::CharacterTable::Character::Find(characterid);
  UIExtension::SetClassIcon(_classiconImage, _classiconResources, row->class_type);
  if (_companionElementImage) _companionElementImage->Set(characterid);

  CompanionMangementUtility::SetEvolutionButtonUIModule(
      _evolutionButtonUIModule, characterid,
      {this, [this, characterid] { RequestCompanionEvolutionGrade(characterid); }});
  const auto owned = CompanionMangementUtility::Owned(characterid);
  // Empty for a companion who isn't owned and for a grade without a following row, and then the
  // price is hidden. An owned one at grade 2 shows the gold of row 3.
  const auto next = owned ? StoneQuantity::Find(owned->evolution_grade + 1) : nullptr;
  SetActive(_evolutionCostText, next != nullptr);
  if (next && _evolutionCostText) _evolutionCostText->Show(kGold, next->Evolution_Gold);

  // ShowCompanion runs again at each refresh; without this check a refresh during a load would
  // start the same load twice.
  if (loading_ != characterid) StartTask(this, OnSetCharacter(characterid));
}

// ---- The model

void CompanionView::Set_CanvasGroupBlocksRaycasts(bool isblock) {
  // Fetched at first use, so a layout without a canvas group gets one here.
  if (!_CanvasGroup) _CanvasGroup = Host()->GetOrAdd<CanvasGroup>();
  _CanvasGroup->blocksRaycasts = !isblock;
}

Task CompanionView::OnSetCharacter(int characterid) {
  const auto owned = CompanionMangementUtility::Owned(characterid);
  const int grade =
      owned ? owned->evolution_grade : TBL::CharacterTable::Character::Find(characterid)->StartEvolutionGrade;
  const int before = std::exchange(grade_, grade);
  // Has to be settled before Load, which replaces the model it looks at.
  const bool isSame = Model() && Model()->characterTableIDX == characterid;
  // Same companion and same grade: the model on show is still right, and a refresh doesn't make it
  // flicker.
  if (isSame && grade == before) co_return;
  CharacterRequest request;
  request.id = characterid;
  request.level = owned ? owned->level : 1;
  request.isPlayerOwnedCharacter = true;
  Set_CanvasGroupBlocksRaycasts(true);
  loading_ = characterid;
  co_await model_.Load(std::move(request), {});
  // While this waited, another companion may have been asked for or the view closed; both change
  // loading_, and then the model isn't shown.
  if (Model() && loading_ == characterid) {
    co_await EndOfFrame();
    // The model is checked again, because it may have been released while the frame ended.
    if (_characterUISlot && Model()) _characterUISlot->Init(Model()->Host(), characterid);
    // Plays for a companion who was already here and comes back with another grade, such as 2
    // turned 3, but not when the player merely looks at someone else.
    if (isSame && Model() && Model()->Animation) Model()->Animation->SetAnimatorTrigger(NameHash("Summon"), false);
    OnModelShown();
  }
  // Touches stay blocked for the newer load, which frees them itself. A load that brought no model
  // goes on below, so the view doesn't stay locked.
  if (loading_ != characterid) co_return;  // another one is on the way
  loading_ = -1;
  Set_CanvasGroupBlocksRaycasts(false);
}

void CompanionView::ReleaseCharacter() {
  model_.Release();
  // Makes a load that is still running give up at its checks; as it then leaves the touches
  // blocked, they are freed here.
  loading_ = -1;
  Set_CanvasGroupBlocksRaycasts(false);
}

// ---- Stones

void CompanionView::SetSummonButton(int characterid, bool isShown) {
  constexpr int kTooPoor = 110310;
  // Row 1 holds the gold for a summon. Hidden on request and missing in the table come to the
  // same: no price, no button.
  const auto price = isShown ? StoneQuantity::Find(1) : nullptr;
  SetActive(_summonButtonUIModule, price != nullptr);
  if (!price || !_summonButtonUIModule) return;
  if (_summonCostText) _summonCostText->Show(kGold, price->Evolution_Gold);
  if (!HeldItems().CanPay(kGold, price->Evolution_Gold)) {
    return _summonButtonUIModule->Lock(UIExtension::TextExtension::GetText(kTooPoor));
  }
  _summonButtonUIModule->SetButtonAction(true, {this, [this, characterid] { RequestcompanionSummon(characterid); }});
}

void CompanionView::RequestcompanionSummon(int characterid) {
  const auto refused = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code);
    OnSummonRefused();
  };
  Requests<CompanionRequests>().RequestCompanionSummon(characterid, {this, &CompanionView::ReceivedCompanionSummon},
                                                       {this, refused});
}

void CompanionView::ReceivedCompanionSummon(bool result) {
  // The event widget gets the model on show, so without one there is no scene, though the summon
  // has taken place.
  if (result && Model()) Global::PageManager()->AddWidget("Widgets/CompanionSummonEventWidget", Model());
}

// The answer's new state shows the new grade.
void CompanionView::RequestCompanionEvolutionGrade(int characterid) {
  Requests<CompanionRequests>().RequestCompanionEvolutionGrade(characterid, {}, ShowFailure());
}
