#pragma once
#include "rpc/invocation/Services.h"

// For a communicator's InitializationData: what properties can ask for beyond calls. "Rpc.Default.Locator" and
// "Rpc.Default.Router" say how objects are found, "Rpc.Plugin.NAME" what is added, and with "Rpc.Admin.Endpoints" the
// communicator can be looked after: its properties, its log, and what "RpcMX.Metrics.VIEW" counts.
std::unique_ptr<RpcInternal::Services> ProtocolServices(RpcInternal::Instance& instance);
