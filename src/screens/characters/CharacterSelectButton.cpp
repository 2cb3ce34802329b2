/*
 * Ties a slot to a character id and its entry in the account, and decides whether a click runs the
 * action at once or asks first.
 */
#include "screens/characters/CharacterSelectButton.h"

#include "core/Global.h"
#include "tables/Messages.h"
#include "ui/UIManager.h"

ComponentParts CharacterSelectButton::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterSelectButton, NotCreatedFlagObj);
  return {fields, {}};
}

void CharacterSelectButton::Set(int characterid, Info entry, bool IsLockAction, Callback<> action) {
  constexpr int kLeaveIt = 11000257;
  characterid_ = characterid;
  displayGameServerInfo_ = std::move(entry);
  SetActive(NotCreatedFlagObj, !displayGameServerInfo_);
  if (!IsLockAction || !displayGameServerInfo_) return SetButtonAction(true, std::move(action));
  // The question keeps its own copy of the action, which runs from the popup and not from the
  // click.
  const auto ask = [action = std::move(action)] {
    Global::UIManager()->OnPopUp(ePopup::TwoBtn, System::Linq::MessageExtentions::SystemMessage(kLeaveIt, "Go on?"),
                                 action);
  };
  SetButtonAction(false, {this, ask});
}
