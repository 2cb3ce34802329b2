#include "screens/ScreenTypes.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "screens/characters/CharaterInfoWindow.h"

void RegisterCharactersScreens() {
  RegisterComponent<CharacterSelectButton, ButtonUIModule>();
  RegisterComponent<CharacterSelectPage1, EventHanlder, ScenePage>();
  RegisterComponent<CharaterInfoWindow, Widget>();
}
