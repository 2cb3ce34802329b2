/*
 * Registers the gallery page as a component when it is called.
 */
#include "screens/ScreenTypes.h"
#include "screens/common/GalleryPage.h"

void RegisterCommonScreens() { RegisterComponent<GalleryPage>(); }
