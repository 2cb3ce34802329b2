#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct ItemExtractInfo;
}
namespace TBL::ItemTable {
struct Item;
}

// What the smith makes and takes apart.
struct SmithyRequests {
  void RequestItemDesignScrollOpenAsync(int designScrollId, Callback<bool> received, RequestFailed exception);
  // The uid is 0 where no equipment is among the materials.
  void RequestItemManufactureAsync(int manufactureItemID, std::int64_t materialEquipmentUID, Callback<bool> received,
                                   RequestFailed exception);
  void ItemGemOrEtcManufactureAsync(int manufactureItemID, int requireCountOfManufactureItem, Callback<bool> received,
                                    RequestFailed exception);
  void RequestItemExtractAsync(List<std::shared_ptr<GameSlice::ItemExtractInfo>> extract_list, Callback<bool> received,
                               RequestFailed exception);

  // The same, but they hand back what was asked for.
  void RequestItemDesignScrollOpen(int item_id, Callback<int, bool> received, RequestFailed exception);
  void RequestItemManufacture(int item_id, Callback<int, bool> received, RequestFailed exception);
  using Item = std::shared_ptr<const TBL::ItemTable::Item>;
  void RequestGemManufacture(int gem_item_id, int next_gem_make_count, Item target_tbl_item,
                             Callback<const Item&, bool> received, RequestFailed exception);

  // The game server has no such operation: ends in `exception`.
  void RequestItemNextUpgrade(std::int64_t item_uid, Callback<std::int64_t, std::int64_t, bool> received,
                              RequestFailed exception);
};
