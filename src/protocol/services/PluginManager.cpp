/*
 * Turns properties into plug-in objects and takes them through their life. loadPlugins() gathers
 * one command for each name and hands it to loadPlugin(), which splits it, finds the factory and
 * appends what that creates to plugins_. The order of appending is the order of initialization,
 * and destruction goes backwards through it. isInitialized_ is set only when all initialize()
 * calls have returned; until then destroy() does nothing.
 */
#include "protocol/services/PluginManager.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Options.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Retry.h"

#include <fmt/format.h>
#include <ranges>

namespace Rpc {

static constexpr std::string_view kPrefix = "Rpc.Plugin.";
// Properties may be shared with programs in other languages, whose entries end so.
static constexpr std::string_view kOwnLanguage = ".cpp", kOtherLanguages[] = {".java", ".py"};

// Within a catch block the exception being handled goes along as the cause; elsewhere
// std::current_exception() is null and there is none.
static PluginInitializationException Failure(std::string_view entryPoint, std::string_view text) {
  return PluginInitializationException(fmt::format("unable to load plug-in `{}': {}", entryPoint, text),
                                       std::current_exception());
}

void PluginManagerI::loadPlugins() {
  std::map<std::string, std::string> commands;  // by name; an own entry counts more than a common one
  for (const auto& [key, value] : instance_.properties.getPropertiesForPrefix(kPrefix)) {
    const std::string name = key.substr(kPrefix.size());
    if (std::ranges::any_of(kOtherLanguages, [&](auto suffix) { return name.ends_with(suffix); })) continue;
    if (name.ends_with(kOwnLanguage)) {
      // Assignment overwrites and try_emplace doesn't, so the order of the properties doesn't
      // matter: of "Rpc.Plugin.Log" and "Rpc.Plugin.Log.cpp" the second one's value stands under
      // "Log", whichever is met first.
      commands[name.substr(0, name.size() - kOwnLanguage.size())] = value;
    } else {
      commands.try_emplace(name, value);
    }
  }
  for (const std::string& name : instance_.properties.getPropertyAsList("Rpc.PluginLoadOrder")) {
    if (std::ranges::count(plugins_, name, &PluginInfo::name) > 0) {
      throw PluginInitializationException(fmt::format("plug-in `{}' already loaded", name));
    }
    // Taken out rather than looked up, so that the loop below doesn't load it a second time.
    const auto command = commands.extract(name);
    if (!command) throw PluginInitializationException(fmt::format("plug-in `{}' not defined", name));
    loadPlugin(name, command.mapped());
  }
  for (const auto& [name, command] : commands) loadPlugin(name, command);
}

void PluginManagerI::loadPlugin(const std::string& name, const std::string& command) {
  std::vector<std::string> words;
  try {
    words = RpcUtilInternal::Options::split(command);
  } catch (const RpcUtilInternal::Options::BadQuote& error) {
    throw PluginInitializationException(fmt::format("invalid arguments for plug-in `{}':\n{}", name, error.what()));
  }
  const std::string entryPoint = words.empty() ? "" : words.front();
  // The entry point is dropped from the arguments. With an empty command the offset is 0, as a
  // span without elements has no position 1; FindFactory() then rejects the empty entry point for
  // its lack of a colon.
  const auto args = instance_.properties.parseCommandLineOptions(name, std::span(words).subspan(!words.empty()));
  const PluginFactory& factory = FindFactory(entryPoint);
  std::unique_ptr<Plugin> plugin;
  try {
    plugin = factory.create(instance_, name, args);
  } catch (const PluginInitializationException& exception) {
    throw Failure(entryPoint, exception.reason);
  } catch (...) {
    throw Failure(entryPoint, "exception in factory.create: " + RpcInternal::TextOf(std::current_exception()));
  }
  if (!plugin) throw Failure(entryPoint, "factory.create returned null plug-in");
  plugins_.push_back({name, std::move(plugin)});
}

const PluginFactory& PluginManagerI::FindFactory(std::string_view entryPoint) const {
  const std::size_t colon = entryPoint.find(':');
  if (colon == entryPoint.npos) throw Failure(entryPoint, "invalid entry point format");
  const auto found = std::ranges::find(factories_, entryPoint, &PluginFactory::entryPoint);
  if (found != factories_.end()) return *found;
  // The colon stays in the prefix, so that "log:File" isn't taken to be of a module "logger". The
  // module only decides which message is given.
  const std::string_view module = entryPoint.substr(0, colon + 1);
  const auto isOfModule = [&](const PluginFactory& factory) { return factory.entryPoint.starts_with(module); };
  throw Failure(entryPoint, std::ranges::any_of(factories_, isOfModule)
                                ? fmt::format("GetType failed for `{}'", entryPoint.substr(colon + 1))
                                : fmt::format("unable to load assembly: `{}': this program has no such module",
                                              entryPoint.substr(0, colon)));
}

void PluginManagerI::initializePlugins() {
  if (isInitialized_) throw InitializationException("plug-ins already initialized");
  std::size_t count = 0;
  try {
    // The counter is declared outside the try block because the handler needs it: there it is the
    // index of the plug-in that threw.
    for (; count < plugins_.size(); ++count) plugins_[count].plugin->initialize();
  } catch (const std::exception& exception) {
    const std::string name = plugins_[count].name;
    // The decrement comes before the body, which leaves out the one that failed: after a failure
    // at index 2, those at 1 and 0 are destroyed.
    while (count-- > 0) {
      try {
        plugins_[count].plugin->destroy();
      } catch (...) {  // the first failure is the one to tell
      }
    }
    // Rethrown as it is, while other exceptions are wrapped with the plug-in's name.
    if (dynamic_cast<const PluginInitializationException*>(&exception)) throw;
    throw PluginInitializationException(fmt::format("plugin `{}' initialization failed", name),
                                        std::current_exception());
  }
  isInitialized_ = true;
}

void PluginManagerI::destroy() {
  // The flag is cleared before the first plug-in is destroyed, so a second call returns here.
  if (!std::exchange(isInitialized_, false)) return;
  for (const PluginInfo& info : std::views::reverse(plugins_)) {
    try {
      info.plugin->destroy();
    } catch (...) {
      Util::getProcessLogger()->warning(fmt::format("unexpected exception raised by plug-in `{}' destruction:\n{}",
                                                    info.name, RpcInternal::TextOf(std::current_exception())));
    }
  }
}

}  // namespace Rpc
