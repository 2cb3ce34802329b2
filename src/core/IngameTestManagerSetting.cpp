#include "core/IngameTestManagerSetting.h"

static constexpr Member companionMembers[] = MEMBERS(CustomCompanion, id, level);
constinit const Type CustomCompanion::type = StructType<CustomCompanion>(companionMembers);

ComponentParts IngameTestManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(IngameTestManagerSetting, IngameTest, ChrClass, ChrLevel, HundGroup,
                                             Custom_Companion, Companions, SummonMonsterID);
  return {fields, {}};
}
