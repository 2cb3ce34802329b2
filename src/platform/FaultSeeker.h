/*
 * Passes project, version, user and fault data to the platform's crash reporter, one static SDK
 * call per method. CallStatic finds its target by the class and method names given as text, so the
 * compiler can't check them or the order of the strings. Seeker4CS feeds the reporter from the log
 * through postScriptDump.
 */
#pragma once
#include "engine/Log.h"
#include "platform/SdkG3d.h"

namespace KqHubSdk::Stage3d {

// The platform's crash reporter. It throws as SdkG3d does; what it gives back are its own notes.
struct FaultSeeker {
  static constexpr std::string_view CH_JAVA_CLASS = "com.tolvane.hubsdk.FaultSeeker";
  static constexpr std::string_view CH_INIT_CLASS = SdkG3d::SDK_INIT_CLASS;

  // Starting goes to the SDK's init class, unlike the other calls, which go to the reporter's own
  // class.
  static void startSeeker4CS() { CallStatic(CH_INIT_CLASS, "startSeeker4CS"); }
  static void setProjectInfo(const std::string& projectID, const std::string& appKey) {
    CallStatic(CH_JAVA_CLASS, "setProjectInfo", projectID, appKey);
  }
  static void setVersion(const std::string& engineVersion, const std::string& resVersion) {
    CallStatic(CH_JAVA_CLASS, "setVersion", engineVersion, resVersion);
  }
  // The server's name comes first here, but last in postUserInfo.
  static void setUserInfo(const std::string& server_name, const std::string& uid, const std::string& username) {
    CallStatic(CH_JAVA_CLASS, "setUserInfo", server_name, uid, username);
  }
  static std::string postScriptDump(const std::string& identify, const std::string& content) {
    return CallStatic<std::string>(CH_JAVA_CLASS, "postScriptDump", identify, content);
  }
  static std::string postMessage(const std::string& title, const std::string& msg) {
    return CallStatic<std::string>(CH_JAVA_CLASS, "postMessage", title, msg);
  }
  static std::string postUserInfo(const std::string& urs, const std::string& uid, const std::string& user_name,
                                  const std::string& server_name) {
    return CallStatic<std::string>(CH_JAVA_CLASS, "postUserInfo", urs, uid, user_name, server_name);
  }
  // The number of strings picks the overload: three leave out urs, four begin with it.
  static std::string postUserInfo(const std::string& uid, const std::string& user_name,
                                  const std::string& server_name) {
    return CallStatic<std::string>(CH_JAVA_CLASS, "postUserInfo", uid, user_name, server_name);
  }
};

// Sends errors of the log to the crash reporter, where somebody listens with it:
//   LogEvent().Add({owner, &Seeker4CS::HandleLog});
struct Seeker4CS {
  // Ignores entries other than errors and exceptions. The identity is the MD5 of the trimmed text
  // as 32 uppercase hex digits, without the stack, so the same message from two places counts as
  // one fault; the stack goes only into the content.
  static void HandleLog(const LogEntry& entry);
};

}  // namespace KqHubSdk::Stage3d
