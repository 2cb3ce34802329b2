#pragma once
#include "engine/Event.h"

#include <map>
#include <string>
#include <string_view>

// Who waits for which answer of the platform's SDK. An answer that nobody waits for is dropped.
class SdkG3dProxy {
 public:
  using EventDelegate = Callback<int /*code*/, const std::string& /*data*/>;

  // Waits until it is removed; with a duration, in seconds, no answer until then is one too: HUBSDK_TIMEOUT with these
  // parameters. Where somebody waits under that name already, nothing changes.
  void AddEventDelegate(std::string_view uri, EventDelegate callback, float timeoutDuration = 0,
                        std::string parameters = {});
  void RemoveEventDelegate(std::string_view uri);
  EventDelegate FindEventDelegateWithURI(std::string_view uri) const;
  void CallBackEventDelegate(std::string_view uri, int code, const std::string& data) const;

  // Once a frame. One wait at most runs out in it.
  void Update(float delta);

 private:
  struct EventDelegateInfo {
    EventDelegate eventDelegate;
    float timeoutDuration;  // 0 for no limit
    float currentTime;      // since its beginning
    std::string parameters;
  };
  std::map<std::string, EventDelegateInfo, std::less<>> events_;
};
