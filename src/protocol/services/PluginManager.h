#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace RpcInternal {
class Instance;
}

namespace Rpc {

// Adds to a communicator what a property asks for.
class Plugin {
 public:
  virtual ~Plugin() = default;
  virtual void initialize() = 0;  // once all of them are there
  virtual void destroy() = 0;     // only of those that were initialized
};

// The plug-ins that this program has. Properties choose among them; nothing else is ever loaded.
struct PluginFactory {
  std::string_view entryPoint;  // "module:class"
  std::unique_ptr<Plugin> (*create)(RpcInternal::Instance& instance, const std::string& name,
                                    const std::vector<std::string>& args);
};

class PluginManagerI {
 public:
  PluginManagerI(RpcInternal::Instance& instance, std::span<const PluginFactory> factories)
      : instance_(instance), factories_(factories) {}

  // Those that "Rpc.Plugin.NAME" describe: an entry point and arguments. "Rpc.PluginLoadOrder" says which come first.
  // Throws Rpc::PluginInitializationException.
  void loadPlugins();
  // Throws the same, with those that were initialized destroyed again.
  void initializePlugins();
  void destroy();

 private:
  struct PluginInfo {
    std::string name;
    std::unique_ptr<Plugin> plugin;
  };

  void loadPlugin(const std::string& name, const std::string& command);
  const PluginFactory& FindFactory(std::string_view entryPoint) const;

  RpcInternal::Instance& instance_;
  const std::span<const PluginFactory> factories_;
  std::vector<PluginInfo> plugins_;
  bool isInitialized_ = false;
};

}  // namespace Rpc
