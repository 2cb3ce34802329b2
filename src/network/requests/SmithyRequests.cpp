/*
 * Sends the smith's work to the game server: opening design scrolls, making items and gems, and
 * extracting. Three operations can be reached in two ways, with a callback that gets only the flag
 * or with one that also gets back what was asked for. Both ways send the same request type, so a
 * change to its fields concerns both methods.
 */
#include "network/requests/SmithyRequests.h"

#include "network/Request.h"

using namespace GameSlice::GameServer;

void SmithyRequests::RequestItemDesignScrollOpenAsync(int designScrollId, Callback<bool> received,
                                                      RequestFailed exception) {
  Ask<ItemDesignScrollOpen>({{}, designScrollId}, received, exception);
}

void SmithyRequests::RequestItemManufactureAsync(int manufactureItemID, std::int64_t materialEquipmentUID,
                                                 Callback<bool> received, RequestFailed exception) {
  Ask<ItemManufacture>({{}, manufactureItemID, materialEquipmentUID}, received, exception);
}

void SmithyRequests::ItemGemOrEtcManufactureAsync(int manufactureItemID, int requireCountOfManufactureItem,
                                                  Callback<bool> received, RequestFailed exception) {
  Ask<ItemGemOrEtcManufacture>({{}, manufactureItemID, requireCountOfManufactureItem}, received, exception);
}

// The list holds shared pointers, so a copy of it would still refer to the caller's entries.
void SmithyRequests::RequestItemExtractAsync(List<std::shared_ptr<GameSlice::ItemExtractInfo>> extract_list,
                                             Callback<bool> received, RequestFailed exception) {
  Ask<ItemExtract>({{}, extract_list}, received, exception);
}

void SmithyRequests::RequestItemDesignScrollOpen(int item_id, Callback<int, bool> received, RequestFailed exception) {
  Ask<ItemDesignScrollOpen>({{}, item_id}, [=](bool isDone) { received(item_id, isDone); }, exception);
}

// Sends 0 as the equipment's uid: item 12 makes the same request as
// RequestItemManufactureAsync(12, 0, ...), but the callback gets (12, true) when done. Items that
// use up equipment need the other method.
void SmithyRequests::RequestItemManufacture(int item_id, Callback<int, bool> received, RequestFailed exception) {
  Ask<ItemManufacture>({{}, item_id, 0}, [=](bool isDone) { received(item_id, isDone); }, exception);
}

// The target item isn't sent. The lambda's copy of the pointer keeps it alive until the callback
// has received it.
void SmithyRequests::RequestGemManufacture(int gem_item_id, int next_gem_make_count, Item target_tbl_item,
                                           Callback<const Item&, bool> received, RequestFailed exception) {
  Ask<ItemGemOrEtcManufacture>(
      {{}, gem_item_id, next_gem_make_count}, [=](bool isDone) { received(target_tbl_item, isDone); }, exception);
}

// The callback has no name here and is never called; only `exception` is passed on.
void SmithyRequests::RequestItemNextUpgrade(std::int64_t, Callback<std::int64_t, std::int64_t, bool>,
                                            RequestFailed exception) {
  AskNothing("ItemNextUpgradeAsync", exception);
}
