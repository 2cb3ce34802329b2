#include "battle/BattleTypes.h"
#include "battle/appearance/FxRoot.h"
#include "battle/appearance/TrailEffect.h"

void RegisterAppearanceTypes() {
  RegisterComponent<FxRoot>();
  RegisterComponent<TrailEffect>();
  RegisterComponent<TrailPoint>();
}
