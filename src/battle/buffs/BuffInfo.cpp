#include "battle/buffs/BuffInfo.h"

namespace Tolvane::NewBuff {

std::shared_ptr<BuffInfo> BuffInfoHelper::Create(const Ref<Character>&, int) { return nullptr; }
void BuffInfoHelper::CreateBuffInfos(const Ref<Character>&, const std::vector<int>&, BuffInfos&) {}
std::shared_ptr<BuffGroupInfo> BuffGroupHelper::Create(int) { return nullptr; }

}  // namespace Tolvane::NewBuff
