/*
 * Sends one call to the room's channel without making the caller wait. The operation is chosen at
 * once, the network thread sends it, and a failure returns to the game thread for the log.
 */
#include "multiplayer/Relay.h"

#include "core/LogManager.h"
#include "multiplayer/NetworkSceneManager.h"
#include "network/NetworkManager.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/invocation/Invocation.h"

static void AddLog(const std::string& text) {
  if (LogManager* const log = Global::LogManager()) log->AddLog(LOG_TYPE::NETWORK, text);
}

void Relay(const ::Operation& operation, std::shared_ptr<const void> in, std::string_view label, bool toAll) {
  const auto& session = Global::NetworkManager()->NetworkGameSessionProxy();
  if (!session) return;
  const Rpc::ObjectPrx room = session->GameChannelRoomPrx();
  // Shared by the relays of all operations: the first without a room writes a line, later ones
  // stay silent until a relay has found a room again.
  static bool isCutOff = false;
  const bool wasCutOff = std::exchange(isCutOff, !room);
  if (!room) {
    if (wasCutOff) return;  // one line for all that can't be told
    return AddLog(
        fmt::format("SendNetwork{}() Global.NetworkManager.NetworkGameSessionProxy.GameChannelRoomPrx == null", label));
  }
  if (Global::NetworkSceneManager()->Setting()->useDebugLog) {
    AddLog(fmt::format("Send{}({} )", label, operation.BeginText(in.get())));
  }
  // With toAll off, an operation named CDH is looked up as PCDH in the same interface; without
  // such a twin, CDH itself goes out.
  const ::Operation* const twin =
      toAll ? nullptr : FindOperation(operation.interfaceId, "P" + std::string(operation.name));
  const ::Operation& called = twin ? *twin : operation;
  const auto completed = [label = std::string(label)](RpcInternal::CallResult result) {
    if (!result.failure()) return;
    CoroutineDelegator::AddGameThread(
        [text = NameOf(result.failure()) + "\n at SendNetwork" + label] { AddLog(text); });
  };
  // The copy of in keeps the arguments alive until they are written, but called is held by
  // reference, so an Operation must outlive the queue.
  CoroutineDelegator::AddNetworkThread([=, &called] {
    const auto write = [&](RpcInternal::BasicStream& stream) { called.in.Write(stream, in.get()); };
    RpcInternal::BeginCall(room, {.operation = called.name, .hasResults = false}, write, completed);
  });
}
