/*
 * Makes the component types of the character screens known to the engine, each with the bases
 * listed after it; CharacterMaking, for one, is what the selection page asks its making panel for.
 */
#include "screens/ScreenTypes.h"
#include "screens/characters/CharacterCreatePage.h"
#include "screens/characters/CharacterMakingPanel.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "screens/characters/CharaterInfoWindow.h"

void RegisterCharactersScreens() {
  RegisterComponent<CharacterSelectButton, ButtonUIModule>();
  RegisterComponent<CharacterCustomizeElement>();
  RegisterComponent<CharacterMakingPanel, Widget, CharacterMaking>();
  RegisterComponent<CharacterCreatePage, Page>();
  RegisterComponent<AccountCreationWidget, EventHanlder>();
  RegisterComponent<CharacterSelectPage1, EventHanlder, ScenePage>();
  RegisterComponent<CharaterInfoWindow, Widget>();
}
