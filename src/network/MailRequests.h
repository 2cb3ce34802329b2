#pragma once
#include "network/RequestTypes.h"

// Mail and surveys.
struct MailRequests {};
