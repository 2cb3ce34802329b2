/*
 * Checks the smithy's requests: the calls they send and the lines their callers hear, including
 * one request that never reaches the server.
 */
#include "protocol/ItemRequests.h"
#include "tables/ItemTable.h"
#include "tests/network/RequestTable.h"

using SmithyRequestsTest = RequestTableTest;

TEST_F(SmithyRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const auto extracted = std::make_shared<GameSlice::ItemExtractInfo>();
  extracted->item_id = 7;
  extracted->count = 2;
  // Expected after success and failure alike, for the request whose call is empty: with nothing
  // sent, the server's answer cannot matter.
  const char* const none = "FAILURE, no failure";
  // Several operations can be asked for in two ways. The Async form reports only true or false,
  // the other also hands back the 7. Without a second number, RequestItemManufacture sends 0 in
  // its place.
  Check({
      {[](auto& network, auto hear) { network.RequestItemDesignScrollOpenAsync(7, hear, hear); },
       "ItemDesignScrollOpen 7", "true", "false"},
      {[](auto& network, auto hear) { network.RequestItemManufactureAsync(7, 8, hear, hear); }, "ItemManufacture 7 8",
       "true", "false"},
      {[](auto& network, auto hear) { network.ItemGemOrEtcManufactureAsync(7, 2, hear, hear); },
       "ItemGemOrEtcManufacture 7 2", "true", "false"},
      {[=](auto& network, auto hear) { network.RequestItemExtractAsync({extracted}, hear, hear); },
       "ItemExtract [{7,2}]", "true", "false"},
      {[](auto& network, auto hear) { network.RequestItemDesignScrollOpen(7, hear, hear); }, "ItemDesignScrollOpen 7",
       "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestItemManufacture(7, hear, hear); }, "ItemManufacture 7 0",
       "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestGemManufacture(7, 2, nullptr, hear, hear); },
       "ItemGemOrEtcManufacture 7 2", "..., true", "..., false"},
      {[](auto& network, auto hear) { network.RequestItemNextUpgrade(7, hear, hear); }, "", none, none},
  });
}
