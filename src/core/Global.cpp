#include "core/Global.h"

#include "core/GameManager.h"
#include "core/IngameTestManagerSetting.h"
#include "core/LogManager.h"
#include "engine/Log.h"
#include "engine/World.h"

#include <utility>

ComponentParts Global::Parts() {
  static constexpr Member fields[] = MEMBERS(Global, UseCustomRandomSeed, CustomRandomSeed);
  return {.fields = fields};
}

void* Global::Self(ManagerId id) {
  return Instance() ? Instance()->managers_[static_cast<std::size_t>(id)].self : nullptr;
}

::Screens& Global::Screens() {
  static ::Screens silent;
  return screens_ && Instance() ? *screens_ : silent;
}

void Global::OnCreated() {
  MainThread = std::this_thread::get_id();
  if (Instance()) {
    Destroy(Host());
    return;
  }
  instance_ = this;
  KeepAcrossScenes(Host());
  CreateManagers();
  SharedRandom().Seed(UseCustomRandomSeed ? static_cast<std::uint64_t>(CustomRandomSeed)
                                          : static_cast<std::uint64_t>(DateTime::Now().TimeOfDay().Milliseconds()));
  // The comparison that outlines draw with: not-equal, or never where there is no stencil buffer.
  RenderState().globals.Set("_OutlineStencilComp", float(ThisDevice().stencilBits >= 1 ? 6 : 1));
  Time().targetFrameRate = GameManager()->FrameRate();
}

void Global::CreateManagers() {
  for (const ManagerMaker& maker : ManagerMakers) {
    CreateManager(maker);
    if (maker.id == ManagerId::LogManager) {
      LogManager()->Setting()->OnDrawExtraMenuGUI.Add({GameManager(), &::GameManager::OnDrawLogMenuGUI});
    }
    if (maker.id == ManagerId::NotificationManager) Host()->GetOrAdd<IngameTestManagerSetting>();
  }
  GameManager()->LoadGameSettingInfo();
  isInitialised_ = true;
}

// The first scene may hold the settings on the root object or below it. The slot is filled before the start hook runs.
void Global::CreateManager(const ManagerMaker& maker) {
  const ComponentType& type = maker.settingType();
  Ref<ManagerSetting> setting;
  for (const Ref<ManagerSetting>& candidate : Host()->GetAllBelow<ManagerSetting>(Visit::All)) {
    if (!setting && candidate->Type().Is(type)) setting = candidate;
  }
  if (!setting) setting = CastTo<ManagerSetting>(Host()->Add(type));
  auto& slot = managers_[static_cast<std::size_t>(maker.id)];
  slot = maker.make();
  try {
    slot.manager->OnAppStart(setting);
  } catch (const std::exception& failure) {
    throw std::runtime_error(fmt::format("{} doesn't start: {}", maker.name, failure.what()));
  }
}

template <class... Parameters, class... Arguments>
void Global::Tell(std::span<const ManagerId> order, void (Manager::*hook)(Parameters...), Arguments... arguments) {
  for (const ManagerId id : order) {
    Manager* manager = managers_[static_cast<std::size_t>(id)].manager.get();
    if (!manager) continue;
    try {
      (manager->*hook)(arguments...);
    } catch (...) {
      ReportHookError(*this, ManagerMakers[static_cast<std::size_t>(id)].name);
    }
  }
}

void Global::Update() {
  if (isInitialised_) Tell(ManagerOrder::Frame, &Manager::Update);
}
void Global::LateUpdate() {
  if (isInitialised_) Tell(ManagerOrder::Frame, &Manager::LateUpdate);
}
void Global::FixedUpdate() {
  if (isInitialised_) Tell(ManagerOrder::Frame, &Manager::FixedUpdate);
}
void Global::OnApplicationFocus(bool focused) {
  if (isInitialised_) Tell(ManagerOrder::Frame, &Manager::OnAppFocus, focused);
}
void Global::OnApplicationPause(bool paused) {
  if (isInitialised_) Tell(ManagerOrder::Frame, &Manager::OnAppPause, paused);
}

void Global::OnApplicationQuit() {
  Tell({{ManagerId::PluginManager}}, &Manager::OnAppQuit);
  Tell({{ManagerId::AssetBundleManager, ManagerId::NetworkManager}}, &Manager::OnAppEnd);
}

void Global::OnLevelStart() {
  if (!Instance()) return;
  Instance()->isInGame_ = true;
  Instance()->Tell(ManagerOrder::LevelStart, &Manager::OnLevelStart);
}

// The managers still see the client in the game.
void Global::OnLevelEnd() {
  if (!Instance()) return;
  Instance()->Tell(ManagerOrder::LevelEnd, &Manager::OnLevelEnd);
  Instance()->isInGame_ = false;
}

void Global::DeinitializeManagers() {
  if (!Instance()) return;
  Global& global = *Instance();
  const auto forget = [&global](ManagerId id) {
    auto& slot = global.managers_[static_cast<std::size_t>(id)];
    global.ended_.push_back(std::exchange(slot, {}).manager);
  };
  for (const ManagerId id : ManagerOrder::End) {
    if (id == ManagerId::LogManager && LogManager() && LogManager()->Setting()) {
      LogManager()->Setting()->OnDrawExtraMenuGUI.Remove({GameManager(), &::GameManager::OnDrawLogMenuGUI});
    }
    global.Tell({{id}}, &Manager::OnAppEnd);
    forget(id);
  }
  forget(ManagerId::TutorialManager);
  global.isInitialised_ = false;
}

Task Global::StartCoroutine(Task routine, Ref<Component> owner) {
  if (routine == Task()) throw std::invalid_argument("coroutineFunc is null.");
  if (!owner && GameManager()) owner = GameManager()->Setting();
  return StartTask(owner, std::move(routine));
}

void Global::StopCoroutine(const Task& coroutine) {
  if (coroutine == Task()) throw std::invalid_argument("coroutine is null.");
  coroutine.Stop();
}
