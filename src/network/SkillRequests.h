#pragma once
#include "network/RequestTypes.h"

// The character's skills.
struct SkillRequests {};
