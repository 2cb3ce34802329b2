/*
 * Judges the hidden shop by the player's record and the network manager's clock. A closed shop is
 * reported before an empty one, and only an open shop with items counts as open.
 */
#include "player/HiddenShop.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/PlayerState.h"
#include "protocol/Shops.h"

GameSlice::eErrorCode HiddenShopState(const Database::game::GameTables& player) {
  using enum GameSlice::eErrorCode;
  const auto& shop = player.m_t_hidden_shop;
  // A shop whose expiry equals the present moment is still open.
  const bool hasClosed = !shop || shop->expire_date == HiddenShopCommon::HiddenShopUtil::initExpireDate ||
                         shop->expire_date < Global::NetworkManager()->Now();
  return hasClosed ? GAME_HIDDEN_SHOP_CLOSED : shop->item_list.empty() ? GAME_HIDDEN_SHOP_NO_ACTIVATE : SUCCESS;
}

bool IsHiddenShopOpen() {
  const auto& player = Global::DataManager()->GameDataTable();
  // Without player data the shop counts as closed.
  return player && HiddenShopState(*player) == GameSlice::eErrorCode::SUCCESS;
}
