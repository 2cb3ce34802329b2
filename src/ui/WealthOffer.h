#pragma once
#include "core/Global.h"
#include "ui/UIManager.h"

// By the shelves of the shop that sells them.
enum class Wealth { Gold = 1, Pearls = 2, Stamina = 3 };

// Tells the player that he has too little of it, and leads to the shop if he likes. `leave` runs before that.
inline void OfferWealth(Wealth missing, Callback<> leave = {}) {
  Global::UIManager()->OfferShop("Widgets/WealthStoreWidget", static_cast<int>(missing), std::move(leave));
}
