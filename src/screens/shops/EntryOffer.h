#pragma once
#include "engine/Event.h"

#include <string_view>

// Offers the day's entries of a content once more, for pearls. The tag names the tuning value that is the price;
// without one nothing is sold.
void OfferEntries(std::string_view priceTag, int messageId, Callback<> buy);
