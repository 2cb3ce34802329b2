/*
 * Keeps the tracked item in a component on a scene object of its own, below the root of the
 * notification manager. Registering an item replaces the one before, and the component has the
 * tracking cleared when a page opens that doesn't suit the item's kind of place.
 */
#include "player/ItemTracking.h"

#include "core/Global.h"
#include "player/Item.h"
#include "player/NotificationManager.h"

#include <algorithm>

namespace {

// The pages that belong to a range of places.
struct Source {
  int firstType;
  int lastType;
  std::vector<std::string_view> pages;
};

// A kind outside these ranges, such as the default 0, has no pages, so the next page change ends
// its tracking.
const Source sources[] = {
    {2, 9, {"CampaignPage", "CampaignResultSettlePage", "IngameBattlePage"}},
    {15, 15, {"SmithyPage"}},
};

bool IsPageOf(int dropLocationType, std::string_view path) {
  return std::ranges::any_of(sources, [=](const Source& source) {
    return dropLocationType >= source.firstType && dropLocationType <= source.lastType &&
           std::ranges::count(source.pages, path);
  });
}

}  // namespace

bool TrackingItemData::IsSatisfy() const {
  const auto item = TBL::ItemTable::Item::Find(itemid);
  return item && UIExtension::Table::Item::Function::GetConditionSatisfy(*item, targetcount);
}

void TrackingItemEvent::OnPageTransitionNotify(const std::string& path) {
  // This destroys the host of the tracking component, so nothing that uses its members should
  // follow.
  if (!IsPageOf(data.dropLocationType, path)) Global::NotificationManager()->ClearTrackingItemEvent();
}

void ItemTracking::RegTrackingItemEvent(const TrackingItemData& trackingItemData) {
  // This has to come before the reference is overwritten, or the old object would stay in the
  // scene with nothing here to destroy it.
  ClearTrackingItemEvent();
  const std::string name = fmt::format("TrackingItemEvent({})", trackingItemData.itemid);
  trackingItemEvent_ = SceneObject::Create(name, Global::NotificationManager()->RootObject())->Add<TrackingItemEvent>();
  trackingItemEvent_->data = trackingItemData;
}

void ItemTracking::ClearTrackingItemEvent() {
  if (trackingItemEvent_) Destroy(trackingItemEvent_->Host());
}
