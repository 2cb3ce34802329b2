#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct DisplayRaidInfo;
struct RaidBattleResultInfo;
struct RewardItem;
struct waveMonsterAi;
enum class eGameResult : std::int32_t;
}  // namespace GameSlice

// Party raids. Whoever is told of a room gets its index and the address of its channel, and has to connect to it.
struct PartyRaidRequests {
  using RoomReceived = Callback<bool, std::int64_t, const std::string&>;
  void RequestMonsterAssaultDenCreateParty(int monsterdenId, RoomReceived received, RequestFailed exception);
  // Asked again and again while the player waits, so no progress is shown. Without an address there is no room yet.
  void RequestMonsterAssaultDenQuickJoinPart(int monsterdenId, RoomReceived received, RequestFailed exception);
  // Den and room are those of the invitation. Tells the address of the room's channel.
  void RequestMonsterAssaultDenInviteJoinParty(int monsterdenId, std::int64_t room_index,
                                               Callback<bool, const std::string&> received, RequestFailed exception);
  // Closes the player's connection to the room, whatever the server says.
  void RequestMonsterAssaultDenPartyLeave();
  void RequestMonsterAssaultDenPartyBanAsync(std::int64_t uid, Callback<bool, std::int64_t> received,
                                             RequestFailed exception);
  using Players = List<std::shared_ptr<GameSlice::DisplayRaidInfo>>;
  void RequestMonsterAssaultDenSearch(std::string nick_name, Callback<bool, const Players&> received,
                                      RequestFailed exception);

  void RequestMonsterAssaultDenEntryReset(Callback<bool> received, RequestFailed exception);
  void RequestMonsterAssaultDenStartLoding(int monster_den_id,
                                           Callback<bool, const std::shared_ptr<GameSlice::waveMonsterAi>&> received,
                                           RequestFailed exception);
  // The server decides who has won.
  using Results = List<std::shared_ptr<GameSlice::RaidBattleResultInfo>>;
  void RequestMonsterAssaultDenEnd(
      Callback<bool, GameSlice::eGameResult, const Results&, const std::shared_ptr<GameSlice::RewardItem>&> received,
      RequestFailed exception);
  // Paid in cash or with an item.
  void RequestMonsterAssaultDenRevival(bool usecash, Callback<bool> received, RequestFailed exception);
  void RequestMonsterAssaultDenSetPreset(int equip_preset_uid, int skill_preset_uid, Callback<bool> received,
                                         RequestFailed exception);
};
