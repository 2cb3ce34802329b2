#pragma once
#include "network/RequestTypes.h"

// Friends.
struct FriendRequests {};
