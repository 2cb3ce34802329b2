#pragma once
#include "player/ItemTracking.h"

// What "Widgets/AcquisitionPathWidget" is opened with: an item that the player looks for, how many he needs, and the
// kind of screen that he needs them for.
class AcquisitionPathData {
 public:
  static constexpr int kNoTarget = -1;

  AcquisitionPathData(int targetItemid, int targetcount, AcquisitionLinkState acquisitionLinkState)
      : AcquisitionPathData(targetItemid, targetcount, -1, acquisitionLinkState) {}
  // For one of the player's own pieces of equipment.
  AcquisitionPathData(int targetItemid, int targetcount, std::int64_t invenuid,
                      AcquisitionLinkState acquisitionLinkState)
      : targetCount_(targetcount),
        targetItemId_(targetItemid),
        targetInvenUid_(invenuid),
        acquisitionLinkState_(acquisitionLinkState) {}

  int GetItemId() const { return targetItemId_; }
  int GetCount() const { return targetCount_; }
  std::int64_t Getinvenuid() const { return targetInvenUid_; }
  AcquisitionLinkState GetAcquisitionLinkState() const { return acquisitionLinkState_; }
  bool IsTargetingCount() const { return targetCount_ > 0; }

 private:
  int targetCount_;
  int targetItemId_;
  std::int64_t targetInvenUid_;
  AcquisitionLinkState acquisitionLinkState_;
};
