/*
 * Sends what a player does with items to the game server: gems, equipment, sales, potions,
 * enchanting and boxes. Most calls pass their arguments straight to `Ask`. Exchanging an item
 * builds its own `Request`, because one value comes from the player's current state, and using an
 * item does so to go without callbacks. The operations at the end go through `AskNothing`, which
 * gets an operation name and `exception`, so their `received` is never called.
 */
#include "network/requests/ItemRequests.h"

#include "network/Request.h"
#include "protocol/Characters.h"

using namespace GameSlice::GameServer;

void ItemRequests::RequestItemGemEquip(std::int64_t item_uid, int socket_color_index, int gem_item_id,
                                       Callback<bool> received, RequestFailed exception) {
  // Index and gem id are both ints and are placed by position, so keep this order.
  Ask<ItemGemEquip>({{}, item_uid, socket_color_index, gem_item_id}, received, exception);
}

void ItemRequests::RequestRemoveItemSocket(std::int64_t item_uid, int socket_color_index, Callback<bool> received,
                                           RequestFailed exception) {
  Ask<ItemGemRemove>({{}, item_uid, socket_color_index}, received, exception);
}

void ItemRequests::RequestChangeItem(std::int64_t item_uid, std::int64_t to_item_uid,
                                     Callback<std::int64_t, std::int64_t, bool> received, RequestFailed exception) {
  const auto answer = [=](bool isDone) { received(item_uid, to_item_uid, isDone); };
  // The 0 holds the place of `group_id` until `refresh` sets it.
  Start(Request<ItemChange>{.in = {{}, 0, item_uid, to_item_uid},
                            .results = CommonResults<ItemChange>(answer),
                            .exception = exception,
                            .refresh = [](auto& in) {
                              // Read when the hook runs, not when the exchange is asked for, so it
                              // is the group in use at that time. The player's data and character
                              // must exist by then.
                              in.group_id = Global::DataManager()->GameDataTable()->m_t_character->equip_group_uid;
                            }});
}

void ItemRequests::RequestItemEquipGroupChange(std::int16_t equip_uid, Callback<bool> received,
                                               RequestFailed exception) {
  Ask<ItemEquipGroupChange>({{}, equip_uid}, received, exception);
}

void ItemRequests::RequestSellItem(std::int64_t item_uid, int count, Callback<bool> received, RequestFailed exception) {
  Ask<ItemSell>({{}, item_uid, count}, received, exception);
}

void ItemRequests::RequestSellAllItem(List<std::shared_ptr<GameSlice::ItemSellInfo>> item_sell_list,
                                      Callback<bool> received, RequestFailed exception) {
  // One message carries the whole list, so there is one answer for all of it and none for single
  // items.
  Ask<ItemSellAll>({{}, item_sell_list}, received, exception);
}

void ItemRequests::RequestItemExpPotionCharacter(int item_id, int item_count, Callback<bool> received,
                                                 RequestFailed exception) {
  Ask<ItemExpPotionCharacter>({{}, item_id, item_count}, received, exception);
}

void ItemRequests::RequestItemExpPotionCompanion(int character_id, int item_id, int item_count, Callback<bool> received,
                                                 RequestFailed exception) {
  // Unlike the potion for the player's character, this one has to say which companion gets it.
  Ask<ItemExpPotionCompanion>({{}, character_id, item_id, item_count}, received, exception);
}

void ItemRequests::RequestEnchantItem(std::int64_t item_uid, Callback<std::int64_t, bool> received,
                                      RequestFailed exception) {
  // The uid goes back with the result, so the caller can find the item that was enchanted.
  Ask<ItemEnchant>({{}, item_uid}, [=](bool isDone) { received(item_uid, isDone); }, exception);
}

void ItemRequests::RequestItemRandomBoxOpen(std::int64_t item_uid, int item_count,
                                            Callback<bool, const List<int>&> received, RequestFailed exception) {
  // The last lambda fills this list and the answer reads it, through copies that must share their
  // elements.
  List<int> drops = std::vector<int>();  // of all tries
  // The drops are passed on even with a failure: if one try brought 4 and 9 and a later one fails,
  // the callback gets false with 4 and 9.
  Ask<ItemRandomBoxOpen>(
      {{}, item_uid, item_count}, [=](bool isDone) { received(isDone, drops); }, exception,
      [drops](const auto& out) mutable { drops.Append(out.random_group_index_list); });
}

void ItemRequests::RequestItemUseAsync(int itemid, ChannelSlice::eMultiPlayType type) {
  // With neither results nor exception set, the caller learns nothing of the outcome. Both flags
  // are switched off here, while the item exchange above leaves them at their defaults.
  Start(Request<ItemUse>{.in = {{}, type, itemid, 1}, .IsNeedCommunication_rtn = false, .ControlLoadingWidget = false});
}

void ItemRequests::RequestRuneEquipGroupChange(std::int16_t, Callback<bool>, RequestFailed exception) {
  // No group id is sent; the caller hears through `exception`.
  AskNothing("CharacterSkillRuneGroupChangeAsync", exception);
}

void ItemRequests::RequestCharacterSkillRuneUpGrade(int, Callback<bool, int>, RequestFailed exception) {
  // Callers must not count on the bool and int of the callback, as it isn't passed on.
  AskNothing("CharacterSkillRuneUpGradeAsync", exception);
}

void ItemRequests::RequestRuneEquipChange(std::int16_t, int, int, Callback<bool, int>, RequestFailed exception) {
  // All three numbers are dropped, so their values make no difference.
  AskNothing("CharacterSkillRuneChangeAsync", exception);
}

void ItemRequests::RequestResetItemSubStatus(int, Callback<int, bool>, RequestFailed exception) {
  // Ends like the rune calls: nothing about the item reaches the server.
  AskNothing("ItemSubStatusResetAsync", exception);
}

void ItemRequests::RequestResetItemSocketColor(std::int64_t, Callback<bool>, RequestFailed exception) {
  // The item's uid is not looked at, so even an unknown one gives the same outcome.
  AskNothing("ItemSocketColorResetAsync", exception);
}
