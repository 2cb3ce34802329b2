#pragma once
#include "protocol/ResultCodes.h"
#include "rpc/bridge/Call.h"

#include <map>

// One request to the game server, as the request engine sees it. It is used for one run.
struct NetworkCommunicator {
  using Code = GameSlice::eErrorCode;

  std::string packet;  // its name in the log
  // Begins one try. The reply sets the result and the failure below before the wait ends.
  std::function<Rpc::CallWait(const Rpc::ObjectPrx& session, const std::shared_ptr<NetworkCommunicator>& self)>
      networkAction;
  std::map<Code, std::function<void()>> conditions;  // what the results lead to
  std::function<void()> forcedAction;                // in their place
  bool IsNeedCommunication_rtn = true;               // without it no result leads to anything
  std::function<void(Code, const std::exception_ptr&)> exceptionAction;
  bool ControlLoadingWidget = true;

  Code Communication_rtn = Code::FAILURE;
  std::exception_ptr Communication_excb;
  bool isOver = false;  // replies that come now are ignored
};
