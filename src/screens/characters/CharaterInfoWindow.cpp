/*
 * Shows the nickname from the player's table when the window is set up, and hands a log-out to the
 * page manager.
 */
#include "screens/characters/CharaterInfoWindow.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"

ComponentParts CharaterInfoWindow::Parts() {
  static constexpr Member fields[] = MEMBERS(CharaterInfoWindow, CharacterInfoText);
  static constexpr NamedOperation operations[] = {OPERATION(CharaterInfoWindow, OnLogout)};
  return {fields, operations};
}

void CharaterInfoWindow::InitializeWidget() {
  // Without a player the text keeps what the layout gave it.
  if (const auto& player = Global::DataManager()->GameDataTable()) {
    UIExtension::SetPlayerText(CharacterInfoText, player->nick_name);
  }
  Widget::InitializeWidget();
}

void CharaterInfoWindow::OnLogout() { Global::PageManager()->OnLogout(); }
