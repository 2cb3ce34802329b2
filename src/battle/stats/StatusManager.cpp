#include "battle/stats/StatusManager.h"

#include "battle/stats/ItemStat.h"

namespace Tolvane::Item {
PromotionItemStat::PromotionItemStat() = default;
PromotionItemStat::~PromotionItemStat() = default;
}  // namespace Tolvane::Item

namespace Tolvane::Status {
// Nothing regenerates yet.
static Task DoNothing(Ref<Component> /*owner*/) { co_return; }
Task StatusManager::UpdateMana(Ref<Component> owner) { return DoNothing(owner); }
}  // namespace Tolvane::Status
