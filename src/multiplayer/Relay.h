#pragma once
#include "protocol/Operation.h"

// Tells the other players of the room what has happened here. Nobody waits for it, and a failure only stands in the
// log: what was told once is never told again. Relays arrive in the order in which they were made.
//
//   Relay<GameChannelRoom::CDH>({id}, "CharacterDeath");
//
// `toAll`: off for the operation's twin, which is meant for fewer.
void Relay(const ::Operation& operation, std::shared_ptr<const void> in, std::string_view label, bool toAll);

template <class Op>
void Relay(typename Op::In in, std::string_view label, bool toAll = true) {
  Relay(Op::info, std::make_shared<const typename Op::In>(std::move(in)), label, toAll);
}
