/*
 * Lets callers of two objects shut the communicator down, print a message, and read or change
 * properties. The handlers registered in the constructors do the simple requests themselves;
 * changes go through `SetProperties`, which sorts them, traces them, stores them and then tells
 * the callbacks. Values of passwords are masked on the way out, both in replies and in traces.
 */
#include "protocol/services/AdminFacets.h"

#include "protocol/Services.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"

#include <cstdio>
#include <fmt/format.h>

namespace RpcInternal {

using Changes = PropertiesAdminI::Changes;

static constexpr std::string_view kMask = "*****";

// The match is by the end of the key and case-sensitive. An empty password stays empty, so a
// reader can tell that none is set.
static std::string Masked(std::string_view key, const std::string& value) {
  return key.ends_with("Password") && !value.empty() ? std::string(kMask) : value;
}

ProcessI::ProcessI(Instance& instance) : ObjectImpl(Rpc::Process::shutdown::info.interfaceId) {
  // The handlers keep a reference to the instance, which therefore has to outlive this object.
  On<Rpc::Process::shutdown>([&instance](const auto&, const Rpc::Current&) { instance.shutdown(); });
  On<Rpc::Process::writeMessage>([](const Rpc::Process::writeMessage::In& in, const Rpc::Current&) {
    // Messages for descriptors other than 1 and 2 are dropped without an error.
    std::FILE* const output = in.fd == 1 ? stdout : in.fd == 2 ? stderr : nullptr;
    if (!output) return;
    // Escaped before the line end is added, so one message takes up one line whatever it contains.
    const std::string line = RpcUtilInternal::StringUtil::escapeControls(in.message) + '\n';
    std::fwrite(line.data(), 1, line.size(), output);
    std::fflush(output);
  });
}

PropertiesAdminI::PropertiesAdminI(Instance& instance)
    : ObjectImpl(Rpc::PropertiesAdmin::getProperty::info.interfaceId), instance_(instance) {
  using Rpc::PropertiesAdmin::getPropertiesForPrefix, Rpc::PropertiesAdmin::getProperty,
      Rpc::PropertiesAdmin::setProperties;
  On<getProperty>([&instance](const getProperty::In& in, const Rpc::Current&) {
    return getProperty::Out{Masked(in.key, instance.properties.getProperty(in.key))};
  });
  On<getPropertiesForPrefix>([&instance](const getPropertiesForPrefix::In& in, const Rpc::Current&) {
    getPropertiesForPrefix::Out out;
    for (const auto& [key, value] : instance.properties.getPropertiesForPrefix(in.prefix)) {
      out.ret.Items()[key] = Masked(key, value);
    }
    return out;
  });
  On<setProperties>([this](const setProperties::In& in, const Rpc::Current&) {
    SetProperties({in.newProperties.begin(), in.newProperties.end()});
  });
}

// Callbacks can't be taken out again, so what they capture must live as long as this object.
void PropertiesAdminI::addUpdateCallback(std::function<void(const Changes&)> updated) {
  const std::lock_guard lock(mutex_);
  updateCallbacks_.push_back(std::move(updated));
}

// The lock is held from the snapshot to the last callback, so changes by different threads don't
// mix.
void PropertiesAdminI::SetProperties(const Changes& newProperties) {
  const std::lock_guard lock(mutex_);
  const auto old = instance_.properties.getPropertiesForPrefix("");
  Changes added, changed, removed;
  // With A=1 and B=2 stored, the input A=1, B="", C=3 skips A, puts B among the removed and C
  // among the added. An empty value for an unknown key is skipped too.
  for (const auto& [key, value] : newProperties) {
    const auto known = old.find(key);
    const bool isKnown = known != old.end();
    // Whoever reads a password and writes everything back means the one that there is.
    if (isKnown ? known->second == value || Masked(key, known->second) == value : value.empty()) continue;
    (!isKnown ? added : value.empty() ? removed : changed)[key] = value;
  }
  // Has to come before the properties are set, because it reads the old values from the instance.
  Trace(added, changed, removed);
  // Each key is in just one of the three maps, so merging loses nothing.
  Changes all = added;
  all.merge(changed);
  all.merge(removed);
  for (const auto& [key, value] : all) instance_.properties.setProperty(key, value);
  // Goes through a copy, since a callback may add another one on this thread and so reallocate the
  // vector. The callbacks also run, with an empty map, when nothing differed.
  for (const auto& updated : std::vector(updateCallbacks_)) {
    try {
      updated(all);
    } catch (...) {  // the change has been made all the same
    }
  }
}

void PropertiesAdminI::Trace(const Changes& added, const Changes& changed, const Changes& removed) const {
  // Level 1 lists only the keys; from level 2 on, values are shown for new and changed ones.
  const int level = instance_.properties.getPropertyAsInt("Rpc.Trace.Admin.Properties");
  if (level <= 0 || (added.empty() && changed.empty() && removed.empty())) return;
  std::string text = "Summary of property changes";
  const auto add = [&](std::string_view heading, const Changes& changes, auto describe) {
    if (!changes.empty()) text += heading;
    for (const auto& [key, value] : changes) text += "\n  " + key + (level > 1 ? describe(key, value) : "");
  };
  add("\nNew properties:", added, [](const auto& key, const auto& value) { return " = " + Masked(key, value); });
  add("\nChanged properties:", changed, [this](const auto& key, const auto& value) {
    return fmt::format(" = {} (old value = {})", Masked(key, value),
                       Masked(key, instance_.properties.getProperty(key)));
  });
  add("\nRemoved properties:", removed, [](const auto&, const auto&) { return std::string(); });
  instance_.logger->trace("Admin.Properties", text);
}

}  // namespace RpcInternal
