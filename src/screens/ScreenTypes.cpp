/*
 * Runs the registration function of each listed folder, in list order.
 */
#include "screens/ScreenTypes.h"

void RegisterScreenTypes() {
#define REGISTER(Folder) Register##Folder##Screens();
  FOR_EACH_SCREENS_FOLDER(REGISTER)
#undef REGISTER
}
