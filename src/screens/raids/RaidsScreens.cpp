#include "screens/ScreenTypes.h"
#include "screens/raids/LowRaid.h"

void RegisterRaidsScreens() {
  RegisterComponent<LowRaidElement>();
  RegisterComponent<LowRaidStageInfoBaseWidget, StageInfoWidget>();
  RegisterComponent<LowRaidStageInfoWidget, LowRaidStageInfoBaseWidget>();
  RegisterComponent<LowRaidSettingInfoWidget, LowRaidStageInfoBaseWidget>();
  RegisterComponent<LowRaid, SlideSection>();
}
