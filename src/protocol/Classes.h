#pragma once
#include "rpc/encoding/Object.h"

#include <span>

// Every record and class of the schema: all that a message may name.
std::span<const Rpc::ObjectClass* const> ProtocolClasses();
