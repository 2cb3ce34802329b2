#include "battle/buffs/BuffColliderLauncher.h"

static constexpr Member infoMembers[] = {MEMBER(BuffColliderLauncherInfo, keyName),
                                         MEMBER(BuffColliderLauncherInfo, buffColliderLauncher)};
constinit const Type BuffColliderLauncherInfo::type = StructType<BuffColliderLauncherInfo>(infoMembers);

namespace Tolvane::NewBuff {

ComponentParts BuffColliderLauncher::Parts() {
  static constexpr Member fields[] = {MEMBER(BuffColliderLauncher, randomPositionRadius),
                                      MEMBER(BuffColliderLauncher, launchSpeed)};
  return {.fields = fields};
}
void BuffColliderLauncher::OnStarted() {
  if (!hasIntialized_) Initialize();
}
void BuffColliderLauncher::Initialize() { hasIntialized_ = true; }
void BuffColliderLauncher::Launch() {}

}  // namespace Tolvane::NewBuff
