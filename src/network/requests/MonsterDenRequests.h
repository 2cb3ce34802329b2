#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct MonsterDenRoomInfo;
}

// Monster dens: rooms on a channel, each told with the channel's address.
struct MonsterDenRequests {
  using Room = std::shared_ptr<GameSlice::MonsterDenRoomInfo>;

  // A page of rooms, from the room with this index on; -1 is the beginning.
  void RequestMonsterDenChannelList(std::int64_t start_room_index, bool next_navigable, int max_count,
                                    List<std::int16_t> monster_den_ids, std::string title,
                                    Callback<const List<Room>&, bool> received, RequestFailed exception);
  void RequestMonsterDenCreateChannel(std::int16_t mosterDen_id, bool publicChannel, std::string title,
                                      Callback<const std::string&, bool> received, RequestFailed exception);
  // Tells the room as it is now, in place of what was known of it.
  void RequestMonsterDenJoinChannel(std::int64_t room_index, const Room& channel_room_info,
                                    Callback<const std::string&, const Room&, bool> received, RequestFailed exception);
};
