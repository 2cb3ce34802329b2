/*
 * Routes calls to rooms by the ticket that a client puts into the category of the object it calls.
 * Admit ties a ticket to a player, AddressOf builds addresses that carry it, and Answer turns it
 * back into his uid before the chats or the battles answer. Dismiss drops the ticket, so later
 * calls under it find no object.
 */
#include "server/Rooms.h"

#include "rpc/encoding/Exceptions.h"
#include "server/Rows.h"

Rooms::Rooms(StandInServer& server, People& people, const GameData& data, std::function<DateTime()> clock)
    : chats(server, people, data, clock), battles(server, people, data, clock), server_(server) {}

void Rooms::Admit(std::int64_t uid, std::string ticket) { tickets_[std::move(ticket)] = uid; }

void Rooms::Dismiss(std::int64_t uid, bool isForAnother) {
  std::erase_if(tickets_, [uid](const auto& ticket) { return ticket.second == uid; });
  chats.Dismiss(uid, isForAnother);
  battles.Dismiss(uid, isForAnother);
}

std::string Rooms::AddressOf(std::int64_t uid, const std::string& room) const {
  const auto ticket = std::ranges::find(tickets_, uid, [](const auto& each) { return each.second; });
  if (ticket == tickets_.end()) throw Refusal{GameSlice::eErrorCode::FAILURE};
  return fmt::format("{}/{} -t:tcp -h 127.0.0.1 -p {}", ticket->first, room, server_.port());
}

std::shared_ptr<const void> Rooms::Answer(const ReceivedCall& call) {
  const auto ticket = tickets_.find(call.current.id.category);
  if (ticket == tickets_.end()) throw Rpc::ObjectNotExistException();
  if (call.current.id.name == "battle") return battles.Answer(ticket->second, call);
  // Any name other than battle goes to the chats.
  return chats.Answer(ticket->second, call);
}

void Rooms::Replied(int connection, int push) { battles.Replied(connection, push); }
void Rooms::Left(int connection) {
  chats.Left(connection);
  battles.Left(connection);
}
void Rooms::Pass() {
  chats.Pass();
  battles.Pass();
}
