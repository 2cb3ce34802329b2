#pragma once
#include "network/RequestTypes.h"

// Guild membership and administration.
struct GuildRequests {};
