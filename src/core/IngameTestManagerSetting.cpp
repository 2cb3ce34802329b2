#include "core/IngameTestManagerSetting.h"

static constexpr Member companionMembers[] = {MEMBER(CustomCompanion, id), MEMBER(CustomCompanion, level)};
constinit const Type CustomCompanion::type = StructType<CustomCompanion>(companionMembers);

ComponentParts IngameTestManagerSetting::Parts() {
  static constexpr Member fields[] = {
      MEMBER(IngameTestManagerSetting, IngameTest),       MEMBER(IngameTestManagerSetting, ChrClass),
      MEMBER(IngameTestManagerSetting, ChrLevel),         MEMBER(IngameTestManagerSetting, HundGroup),
      MEMBER(IngameTestManagerSetting, Custom_Companion), MEMBER(IngameTestManagerSetting, Companions),
      MEMBER(IngameTestManagerSetting, SummonMonsterID)};
  return {fields, {}};
}
