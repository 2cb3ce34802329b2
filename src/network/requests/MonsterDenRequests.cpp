/*
 * Lists, creates and joins monster den rooms, with one request for each. The reply supplies the
 * rooms and the channel address, and a lambda turns it into the caller's arguments, with the bool
 * last. Listing and joining put empty values in place of the reply on a failure; creating does
 * not.
 */
#include "network/requests/MonsterDenRequests.h"

#include "network/Request.h"
#include "protocol/Matches.h"

using namespace GameSlice::GameServer;

void MonsterDenRequests::RequestMonsterDenChannelList(std::int64_t start_room_index, bool next_navigable, int max_count,
                                                      List<std::int16_t> monster_den_ids, std::string title,
                                                      Callback<const List<Room>&, bool> received,
                                                      RequestFailed exception) {
  Ask<MonsterDenChannelList>(
      {{}, start_room_index, next_navigable, max_count, monster_den_ids, title},
      [=](bool isDone, const auto& out) { received(isDone ? out.channel_list : List<Room>(), isDone); }, exception);
}

void MonsterDenRequests::RequestMonsterDenCreateChannel(std::int16_t mosterDen_id, bool publicChannel,
                                                        std::string title, Callback<const std::string&, bool> received,
                                                        RequestFailed exception) {
  // The address is forwarded as the reply has it, even on a failure, so check the bool before
  // connecting.
  Ask<MonsterDenCreateChannel>(
      {{}, mosterDen_id, publicChannel, title},
      [=](bool isDone, const auto& out) { received(out.channel_room, isDone); }, exception);
}

// The caller's room is left unnamed and unused: the callback gets room_info from the reply, or
// null on a failure.
void MonsterDenRequests::RequestMonsterDenJoinChannel(std::int64_t room_index, const Room&,
                                                      Callback<const std::string&, const Room&, bool> received,
                                                      RequestFailed exception) {
  const auto answer = [received](bool isDone, const auto& out) {
    isDone ? received(out.channel_room, out.room_info, true) : received("", nullptr, false);
  };
  Ask<MonsterDenJoinChannel>({{}, room_index}, answer, exception);
}
