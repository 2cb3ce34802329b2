/*
 * Gives tests a fixture that boots the client with five managers swapped for recorders, whose
 * calls can be read back as lines of text. The constructor prepares the data folder, the types and
 * the table of managers; Boot then adds Global to a root object, and TakeTold hands over what was
 * noted since it was last called.
 */
#pragma once
#include "app/Managers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/World.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <unistd.h>
#include <vector>

// A booted client: the game and log managers are real, all others only write down what they are told.
class BootTest : public testing::Test {
 protected:
  using Lines = std::vector<std::string>;

  class Recorder : public Manager {
   public:
    explicit Recorder(std::string_view name) : name_(name) {}
    void OnAppStart(const Ref<ManagerSetting>& setting) override {
      Note(std::string("start with ") + std::string(setting->Type().name));
    }
    void Update() override { Note("update"); }
    void OnAppFocus(bool) override { Note("focus"); }
    void OnAppQuit() override { Note("quit"); }
    void OnAppEnd() override { Note("end"); }
    void OnLevelStart() override { Note(Global::IsInGame() ? "level start" : "level start too early"); }
    void OnLevelEnd() override { Note(Global::IsInGame() ? "level end" : "level end too late"); }

   private:
    // The line is stored before the throw, so a test also finds the call that failed. The text in
    // failing has to match the whole line, manager name included.
    void Note(const std::string& what) {
      told.push_back(std::string(name_) + " " + what);
      if (told.back() == failing) throw std::runtime_error("on purpose");
    }
    std::string_view name_;
  };

  BootTest() : folder_(std::filesystem::temp_directory_path() / ("client-test-" + std::to_string(getpid()))) {
    std::filesystem::remove_all(folder_);
    world.files.dataFolder = folder_.string();
    RegisterAllTypes();
    SetUpdateOrder();
    for (const ManagerMaker& maker : AllManagers()) makers_.push_back(maker);
    Replace<ManagerId::AssetBundleManager, ManagerId::PluginManager, ManagerId::UIManager, ManagerId::NetworkManager,
            ManagerId::ContentsManager>();
    Global::ManagerMakers = makers_;
    // Static state outlives a test within one process, so it is put back before the next boot.
    Global::DisableHighGraphicQuality = Global::IsDeviceSpecInfoTableRegistered = false;
    told.clear();
    failing = "";
  }
  ~BootTest() override { std::filesystem::remove_all(folder_); }

  // The root object may hold settings already.
  Ref<SceneObject> Boot(const Ref<SceneObject>& root = SceneObject::Create("Global")) {
    root->Add<Global>();
    return root;
  }
  static Lines TakeTold() { return std::exchange(told, {}); }

  static inline Lines told;
  static inline std::string_view failing;  // what a manager throws at when it is told
  World world;

 private:
  template <ManagerId... ids>
  void Replace() {
    (
        [this] {
          ManagerMaker& maker = makers_[static_cast<std::size_t>(ids)];
          // Each id expands to a lambda of its own and so to its own static. The maker can read it
          // without a capture, and it outlives the Recorder.
          static std::string_view name;
          name = maker.name;
          maker.make = [] { return ManagerMaker::Made{std::make_unique<Recorder>(name), nullptr}; };
        }(),
        ...);
  }

  std::filesystem::path folder_;
  std::vector<ManagerMaker> makers_;
};
