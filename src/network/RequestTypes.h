#pragma once
#include "base/List.h"
#include "engine/Event.h"
#include "protocol/ResultCodes.h"

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// Told when a request ends in a result that it doesn't know: the code, and the failure of the connection if there was
// one.
using RequestFailed = Callback<GameSlice::eErrorCode, const std::exception_ptr&>;
// Tells the player the reason, and does at once what follows. For who has nothing better to do about a failure.
RequestFailed ShowFailure(std::function<void()> then = {});

// A family of requests to the game server, for who includes no more than its header:
// `Requests<ItemRequests>().RequestSellItem(...)`.
template <class Family>
Family& Requests();
