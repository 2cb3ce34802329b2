#pragma once
#include "engine/SceneObject.h"
#include "engine/Task.h"

#include <string>

// Hears the messages that the platform's SDK sends to this component's object, and hands them to the plug-in manager.
class SdkG3dCallbackMessage : public Component {
 public:
  void OnCreated() override;

  // {"callbackType": "OnLoginDone", "code": 0, "data": ""}. Throws for anything else, without a word of what it holds:
  // there may be secrets in it.
  void OnSdkMsgCallback(const std::string& jsonstr);

  // Asks the account system whether the SDK's session is good, and gives the SDK what that tells of the account.
  Task validateAccessTokenUsingOauthCodeRLM();
};
