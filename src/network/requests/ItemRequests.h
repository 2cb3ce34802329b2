#pragma once
#include "network/RequestTypes.h"

namespace ChannelSlice {
enum class eMultiPlayType : std::int32_t;
}
namespace GameSlice {
struct ItemSellInfo;
}

// Items and equipment.
struct ItemRequests {
  void RequestItemGemEquip(std::int64_t item_uid, int socket_color_index, int gem_item_id, Callback<bool> received,
                           RequestFailed exception);
  void RequestRemoveItemSocket(std::int64_t item_uid, int socket_color_index, Callback<bool> received,
                               RequestFailed exception);
  // In the equipment group that the player wears.
  void RequestChangeItem(std::int64_t item_uid, std::int64_t to_item_uid,
                         Callback<std::int64_t, std::int64_t, bool> received, RequestFailed exception);
  void RequestItemEquipGroupChange(std::int16_t equip_uid, Callback<bool> received, RequestFailed exception);
  void RequestSellItem(std::int64_t item_uid, int count, Callback<bool> received, RequestFailed exception);
  void RequestSellAllItem(List<std::shared_ptr<GameSlice::ItemSellInfo>> item_sell_list, Callback<bool> received,
                          RequestFailed exception);
  void RequestItemExpPotionCharacter(int item_id, int item_count, Callback<bool> received, RequestFailed exception);
  void RequestItemExpPotionCompanion(int character_id, int item_id, int item_count, Callback<bool> received,
                                     RequestFailed exception);
  void RequestEnchantItem(std::int64_t item_uid, Callback<std::int64_t, bool> received, RequestFailed exception);
  // Tells what was in the boxes, also what came with a failure.
  void RequestItemRandomBoxOpen(std::int64_t item_uid, int item_count, Callback<bool, const List<int>&> received,
                                RequestFailed exception);
  // In a battle, which doesn't wait for the answer: nobody hears of it.
  void RequestItemUseAsync(int itemid, ChannelSlice::eMultiPlayType type);

  // The game server has none of these operations: they end in `exception`.
  void RequestRuneEquipGroupChange(std::int16_t rune_uid, Callback<bool> received, RequestFailed exception);
  void RequestCharacterSkillRuneUpGrade(int rune_uid, Callback<bool, int> received, RequestFailed exception);
  void RequestRuneEquipChange(std::int16_t group_uid, int skill_id, int rune_id, Callback<bool, int> received,
                              RequestFailed exception);
  void RequestResetItemSubStatus(int item_uid, Callback<int, bool> received, RequestFailed exception);
  void RequestResetItemSocketColor(std::int64_t socket_color_reset_item_uid, Callback<bool> received,
                                   RequestFailed exception);
};
