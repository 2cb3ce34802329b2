#pragma once
#include "core/EventHanlder.h"

#include <cstdint>

// The kind of screen that the player needs an item for, and goes back to with it.
enum class AcquisitionLinkState { None, CharacterSkill, CharacterEquipment, Companion, Smithy };

// An item that the player collects.
struct TrackingItemData {
  int itemid = 0;
  int targetcount = 0;         // to hold in the end
  std::int64_t invenuid = -1;  // the item of the player's that it is for
  int dropLocationType = 0;    // the kind of place where the player looks for it
  AcquisitionLinkState acquisitionLinkState = AcquisitionLinkState::None;

  bool IsSatisfy() const;
};

// Stands for the tracking while the player is on pages where the item can be got. Any other page ends it.
class TrackingItemEvent : public EventHanlder {
 public:
  TrackingItemData data;

  void OnPageTransitionNotify(const std::string& path) override;
};

// Tracks one item at a time.
class ItemTracking {
 public:
  void RegTrackingItemEvent(const TrackingItemData& trackingItemData);  // ends the one before
  void ClearTrackingItemEvent();
  // Null when none is tracked. Good until the tracking ends.
  const TrackingItemData* TrackedItem() const { return trackingItemEvent_ ? &trackingItemEvent_->data : nullptr; }
  bool IsTrackingItemEventSatisfy() const { return trackingItemEvent_ && trackingItemEvent_->data.IsSatisfy(); }

 private:
  Ref<TrackingItemEvent> trackingItemEvent_;
};
