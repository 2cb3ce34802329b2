#include "platform/SdkG3dProxy.h"

#include "platform/ConstProp.h"

void SdkG3dProxy::AddEventDelegate(std::string_view uri, EventDelegate callback, float timeoutDuration,
                                   std::string parameters) {
  events_.try_emplace(std::string(uri), std::move(callback), timeoutDuration, 0.0f, std::move(parameters));
}

void SdkG3dProxy::RemoveEventDelegate(std::string_view uri) {
  if (const auto found = events_.find(uri); found != events_.end()) events_.erase(found);
}

SdkG3dProxy::EventDelegate SdkG3dProxy::FindEventDelegateWithURI(std::string_view uri) const {
  const auto found = events_.find(uri);
  return found == events_.end() ? EventDelegate() : found->second.eventDelegate;
}

void SdkG3dProxy::CallBackEventDelegate(std::string_view uri, int code, const std::string& data) const {
  FindEventDelegateWithURI(uri)(code, data);
}

void SdkG3dProxy::Update(float delta) {
  for (auto& [uri, info] : events_) {
    if (info.timeoutDuration <= 0) continue;
    info.currentTime += delta;
    if (info.currentTime < info.timeoutDuration) continue;
    info.timeoutDuration = 0;
    const std::string name = uri, parameters = info.parameters;  // the receiver may end the wait
    return CallBackEventDelegate(name, KqHubSdk::Stage3d::ConstProp::HUBSDK_TIMEOUT, parameters);
  }
}
