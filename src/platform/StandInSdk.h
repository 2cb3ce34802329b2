#pragma once
#include "base/Members.h"
#include "engine/NativeBridge.h"

#include <map>
#include <string>
#include <vector>

enum class StandInMood {
  Answering,
  Failing,   // the answers say that it didn't work
  Silent,    // it takes requests and never answers
  Throwing,  // it doesn't even take them
};

// Who can sign in on the stand-in for the platform's SDK, and what that SDK has.
struct StandInAccount {
  std::string uid = "10001";
  std::string userName = "player";
  std::string session = "stand-in-session";
  std::string originGuestUid;
  int authType = 1;  // as ConstProp has them
  std::string deviceId = "stand-in-device";
  std::string udid = "stand-in-udid";
  std::string channel = "tolvane";
  std::string appChannel = "tolvane";
  std::vector<std::string> features = {"FEATURE_HAS_LOGOUT", "FEATURE_HAS_MANAGER"};
  StandInMood mood = StandInMood::Answering;

  static const Type type;
};

// Plays the platform's SDK where there is none: takes the calls for it, and answers with the messages that the real one
// sends, over the same bridge. A desktop only asks it for facts. Calls of other classes go on to whom they went before.
class StandInSdk {
 public:
  // The account is looked at in each call, and has to live as long.
  explicit StandInSdk(const StandInAccount& account);
  ~StandInSdk();
  StandInSdk(const StandInSdk&) = delete;

 private:
  NativeValue Call(const NativeCall& call);
  void SignIn(bool isSignedIn);
  NativeValue Property(const std::string& name) const;

  const StandInAccount& account_;
  std::function<NativeValue(const NativeCall&)> others_;
  std::string receiver_;  // the name of the object that hears the messages
  bool isSignedIn_ = false;
  std::map<std::string, NativeValue> properties_;  // as the client has set them
};
