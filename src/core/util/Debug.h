/*
 * Writes errors to the engine's log as a plain message, with the name of the object concerned, or
 * built from a format. A null context only leaves the name out.
 */
#pragma once
#include "core/util/StringUtil.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

// Forwards to the error log.
struct Debug {
  static void LogError(std::string_view message) { Engine::LogError(message); }
  static void LogError(std::string_view message, const Ref<SceneObject>& context) {
    Engine::Log(LogKind::Error, message, context ? "  on '" + context->Name() + "'" : "");
  }
  template <class... Arguments>
  static void LogErrorFormat(std::string_view format, const Arguments&... args) {
    Engine::LogError(StringUtil::Format(format, args...));
  }
};
