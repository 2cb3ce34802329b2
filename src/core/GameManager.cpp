/*
 * Runs the scheduled jobs each frame and applies the graphic quality to the size of the picture
 * and the detail of the shaders. LoadGameSettingInfo first settles the device's limits, then takes
 * the quality from the settings file or from the screen's width, and passes it to
 * SetGraphicQuality, which brings the resolution and shader detail into line. Update watches for a
 * screen that no longer has the size set there. A method with a HOTFIX_SLOT hands the whole call
 * to its slot when that is filled, and nothing else in it runs.
 */
#include "core/GameManager.h"

#include "core/Global.h"
#include "core/HotFix.h"
#include "core/LogManager.h"
#include "core/SettingsFile.h"
#include "engine/World.h"
#include "engine/device/Screen.h"
#include "tables/DeviceSpecInfoTable.h"

#include <algorithm>

namespace {

constexpr SettingsFile kSettingsFile{"GameSettingInfo", 16041701};

constexpr int kHighMaxResolutionWidth = 1280;
constexpr int kLowMaxResolutionWidth = 960;

// The size at which a display's picture is drawn: no wider than the quality allows, and of the same proportions.
std::pair<int, int> DrawnSize(int width, int height, int quality) {
  // Only the width is capped, and the height follows. 1920x1080 becomes 1280x720 at quality 1 or 2
  // and 960x540 at quality 0, while 800x480 stays as it is because the ratio never exceeds 1.
  const int cap = quality < 1 ? kLowMaxResolutionWidth : kHighMaxResolutionWidth;
  const float ratio = std::min(1.0f, static_cast<float>(cap) / static_cast<float>(width));
  return {std::min(width, cap), ToWhole<int>(static_cast<float>(height) * ratio)};
}

constexpr Enumerator buildStages[] = {{"DEV", 0}, {"ALPHA", 1}, {"BETA", 2}, {"REAL", 3}};
constexpr Enumerator buildConfigs[] = {{"DEBUG", 0}, {"RELEASE", 1}};

void AddLog(LOG_TYPE type, const std::string& text) {
  if (Global::LogManager()) Global::LogManager()->AddLog(type, text);
}

}  // namespace

template <>
struct TypeFor<BuildStage> {
  static constexpr Type type = EnumType<BuildStage>(buildStages);
};
template <>
struct TypeFor<BuildConfig> {
  static constexpr Type type = EnumType<BuildConfig>(buildConfigs);
};

ComponentParts GameManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(GameManagerSetting, buildStage, buildConfig, isNetworkServerVersion,
                                             FrameRate, _forceUseLocalMonsterAITable, _companionBattle, _tutorialSkip,
                                             _disableQuest, _UnlockContents, _initShaderLOD, DisableBtnClick);
  return {.fields = fields};
}

void GameManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (ThisDevice().platform != Platform::Desktop) ThisDevice().staysAwake = true;
  RenderState().globals.Set("_RippleIntensity", 0.f);
  eventScheduler_.InitializeEventScheduler();
  DelayedUnloadUnusedAssets(1);
}

HOTFIX_SLOT(GameManager, 0, Update)
void GameManager::Update() {
  if (slot0Update) return slot0Update.Call<void>(this);
  PublishLookUpTextures();
  const std::pair screen(ThisDevice().screenWidth, ThisDevice().screenHeight);
  // An original width of 0 means that nothing was measured yet. Otherwise the screen should have
  // the size that SetResoultion gave it. A 1920x1080 screen drawn at 1280x720 that turns to
  // 720x1280 no longer matches, so the width is cleared and SetResoultion measures anew.
  if (originalScreenWidth_ != 0 && screen != DrawnSize(originalScreenWidth_, originalScreenHeight_, graphicQuality_)) {
    originalScreenWidth_ = 0;  // the window was resized, or the phone turned
    SetResoultion();
  }
  eventScheduler_.ExecuteAllJob(Time().delta);
}

HOTFIX_SLOT(GameManager, 0, OnAppEnd)
void GameManager::OnAppEnd() {
  if (slot0OnAppEnd) return slot0OnAppEnd.Call<void>(this);
  // Jobs still scheduled get their end command here, so whatever their callbacks use must still
  // exist at this point.
  eventScheduler_.FinalizeEventScheduler();
}

// One that is missing is looked for again in the next frame.
void GameManager::PublishLookUpTextures() {
  constexpr std::pair<std::string_view, std::string_view> textures[] = {
      {"_GGXLookUpTex", "LookUpTables/GGXTexture"},
      {"_GGXSimpleLookUpTex", "LookUpTables/GGXSimpleTexture"},
      {"_SinTex", "LookUpTables/sintable"}};
  for (const auto& [name, path] : textures) {
    // A texture that is already published is not loaded again, which keeps this cheap enough to
    // run each frame.
    if (RenderState().globals.Get<Ref<Texture>>(name)) continue;
    if (const auto texture = AssetAs<Texture>(FindBuiltIn(path))) {
      RenderState().globals.Set(name, texture);
    }
  }
}

// ---- Graphic quality

HOTFIX_SLOT(GameManager, 0, GetDeviceQualityInfo)
GraphicQulityLevel GameManager::GetDeviceQualityInfo() const {
  if (slot0GetDeviceQualityInfo) return slot0GetDeviceQualityInfo.Call<GraphicQulityLevel>(this);
  const Device& device = ThisDevice();
  const int medium = device.platform == Platform::IPhone ? 1136 : 1280;
  // A desktop gets 1 and so is High at any width. On Android a width of 1920 gives 640 and High,
  // 1280 gives 0 and Medium, 960 gives -320 and Low. The width is the present one, which
  // SetResoultion may already have reduced.
  const int difference = device.platform == Platform::Desktop ? 1 : device.screenWidth - medium;
  const GraphicQulityLevel level = difference > 0    ? GraphicQulityLevel::High
                                   : difference == 0 ? GraphicQulityLevel::Medium
                                                     : GraphicQulityLevel::Low;
  // Indexed by the level's number, so the names must keep the order of GraphicQulityLevel.
  constexpr std::string_view names[] = {"Low", "Medium", "High"};
  AddLog(LOG_TYPE::PROFILE, fmt::format("GetDeviceQualityInfo ------------- Width:{}Quality{}", device.screenWidth,
                                        names[static_cast<int>(level)]));
  return level;
}

HOTFIX_SLOT(GameManager, 0, SetGraphicQuality)
void GameManager::SetGraphicQuality(int quality) {
  if (slot0SetGraphicQuality) return slot0SetGraphicQuality.Call<void>(this, quality);
  // The request is compared before the limit is applied. While high quality is disabled, asking
  // for 2 at quality 0 passes this test, runs the steps below and ends at 0 again.
  if (quality == graphicQuality_) return;
  // Must be stored before SetResoultion and UpdateShaderLOD, which both read it.
  graphicQuality_ = Global::DisableHighGraphicQuality ? 0 : quality;
  RenderState().qualityLevel = graphicQuality_;
  SetResoultion();
  UpdateShaderLOD();
  AddLog(LOG_TYPE::PROFILE, fmt::format("GraphicQuality ------------- :{}", graphicQuality_));
}

HOTFIX_SLOT(GameManager, 0, SetResoultion)
void GameManager::SetResoultion() {
  if (slot0SetResoultion) return slot0SetResoultion.Call<void>(this);
  Device& device = ThisDevice();
  // Measured only while it is unknown, because the device later reports the reduced size. Without
  // the stored 1920, going from quality 0 to 1 would start from 960 and could never get back to
  // 1280.
  if (originalScreenWidth_ == 0) {
    originalScreenWidth_ = device.screenWidth;
    originalScreenHeight_ = device.screenHeight;
  }
  const auto [width, height] = DrawnSize(originalScreenWidth_, originalScreenHeight_, graphicQuality_);
  SetScreenSize(width, height);
}

HOTFIX_SLOT(GameManager, 0, UpdateShaderLOD)
void GameManager::UpdateShaderLOD() {
  if (slot0UpdateShaderLOD) return slot0UpdateShaderLOD.Call<void>(this);
  // Profiling wins over the quality. Qualities 1 and 2 share the same shader detail, as they share
  // the same maximum width.
  SetShaderLOD(isProfileMode_ ? ShaderLOD::Profiler : graphicQuality_ < 1 ? ShaderLOD::Low : ShaderLOD::High);
}

HOTFIX_SLOT(GameManager, 0, SetShaderLOD)
void GameManager::SetShaderLOD(ShaderLOD level) {
  if (slot0SetShaderLOD) return slot0SetShaderLOD.Call<void>(this, level);
  // Indexed by the number of the ShaderLOD, so a new level needs its entry at the matching place.
  constexpr int details[] = {2000, 200, 100};  // High, Low, Profiler
  RenderState().maximumShaderDetail = details[static_cast<int>(level)];
  AddLog(LOG_TYPE::PROFILE, fmt::format("SetShaderLOD ------------- :{}", RenderState().maximumShaderDetail));
}

HOTFIX_SLOT(GameManager, 0, SetProfileMode)
void GameManager::SetProfileMode(bool isProfileMode) {
  if (slot0SetProfileMode) return slot0SetProfileMode.Call<void>(this, isProfileMode);
  if (isProfileMode == isProfileMode_) return;
  isProfileMode_ = isProfileMode;
  UpdateShaderLOD();
}

HOTFIX_SLOT(GameManager, 0, SetGameSettingByMemory)
void GameManager::SetGameSettingByMemory(bool isCooperativeBattle) {
  if (slot0SetGameSettingByMemory) return slot0SetGameSettingByMemory.Call<void>(this, isCooperativeBattle);
  if (!isCooperativeBattle) return;
  // Kept for SetPrevGameSetting, which should follow before the next call here; a second call in a
  // row would remember the quality chosen by memory instead.
  prevGraphicQuality_ = graphicQuality_;
  const int memory = ThisDevice().memoryMegabytes;
  // The bounds themselves belong to the lower step: 2048 gives 2, 1500 gives 1 and 1000 gives 0.
  // This may raise the quality as well as lower it, but SetGraphicQuality still applies the
  // device's limit.
  SetGraphicQuality(memory > 1500 ? 2 : memory > 1000 ? 1 : 0);
}

HOTFIX_SLOT(GameManager, 0, SetPrevGameSetting)
void GameManager::SetPrevGameSetting() {
  if (slot0SetPrevGameSetting) return slot0SetPrevGameSetting.Call<void>(this);
  // -1 stands for nothing remembered. Taking the value out makes a second call do nothing.
  const int quality = std::exchange(prevGraphicQuality_, -1);
  if (quality >= 0) SetGraphicQuality(quality);
}

HOTFIX_SLOT(GameManager, 0, UpdateDeviceLimits)
void GameManager::UpdateDeviceLimits() {
  if (slot0UpdateDeviceLimits) return slot0UpdateDeviceLimits.Call<void>(this);
  const Device& device = ThisDevice();
  // A model without a row leaves the three flags as they were.
  if (const auto spec = TBL::DeviceSpecInfoTable::DeviceSpecInfo::Find(device.model)) {
    Global::IsDeviceSpecInfoTableRegistered = true;
    Global::DisableHighGraphicQuality = spec->DisableHighGraphicQuality;
    Global::DisableImageEffect = spec->DisableImageEffect;
  }
  const int smallMemory = device.platform == Platform::Android ? 1024 : device.platform == Platform::IPhone ? 768 : 0;
  // This can only add the limit, never lift one that the table has set. An Android device with
  // 1024 MB is limited, an iPhone with 1024 MB is not, and on other platforms the bound of 0
  // spares any device that reports some memory.
  if (device.memoryMegabytes <= smallMemory) Global::DisableHighGraphicQuality = true;
  // Lowers a quality that was already in force before the limit was known.
  if (Global::DisableHighGraphicQuality && graphicQuality_ > 0) SetGraphicQuality(0);
}

// ---- The settings file: the quality and the server

HOTFIX_SLOT(GameManager, 0, LoadGameSettingInfo)
void GameManager::LoadGameSettingInfo() {
  if (slot0LoadGameSettingInfo) return slot0LoadGameSettingInfo.Call<void>(this);
  // The flag is set before the work, so later calls, such as the one from each save, don't read
  // the file again and undo changes made since.
  if (std::exchange(hasLoadedGameSettingInfo_, true)) return;
  // Comes before the quality is set, since SetGraphicQuality reads the limit found here.
  UpdateDeviceLimits();
  const auto stored = kSettingsFile.Read();
  const int quality = stored.At(0, -1), server = stored.At(1, 0);
  // A stored 5 is cut to 2, and a missing or negative value leaves the choice to the device.
  // Levels and qualities share their numbers.
  SetGraphicQuality(quality >= 0 ? std::min(quality, 2) : static_cast<int>(GetDeviceQualityInfo()));
  // Not saved, as the value has just come from the file.
  if (server >= 1) SetRecentServer(server, false);
}

HOTFIX_SLOT(GameManager, 0, SaveGameSettingInfo)
void GameManager::SaveGameSettingInfo() {
  if (slot0SaveGameSettingInfo) return slot0SaveGameSettingInfo.Call<void>(this);
  // Without this, a save before the first load would write a quality that never took the stored
  // one into account.
  LoadGameSettingInfo();
  // The order matters: LoadGameSettingInfo reads the quality at place 0 and the server at place 1.
  kSettingsFile.Write(graphicQuality_, recentServerID_);
}

HOTFIX_SLOT(GameManager, 0, SetRecentServer)
void GameManager::SetRecentServer(int serverid, bool save) {
  if (slot0SetRecentServer) return slot0SetRecentServer.Call<void>(this, serverid, save);
  recentServerID_ = serverid;
  if (save) SaveGameSettingInfo();
}

// ---- Developer aids

// Nobody can tell whether an asset is still in use, so none is unloaded; the log shows that the start has settled.
static Task LogUnloadUnusedAssets(float delayTime) {
  co_await Seconds(delayTime);
  // Fetched after the wait, because the log manager may have come or gone in the meantime.
  LogManager* log = Global::LogManager();
  if (!log) co_return;
  log->StartGlobalElaspsedProfile("GameManager.UnloadUnusedAssets", "");
  log->AddLog(LOG_TYPE::RESOURCE, "UnloadUnusedAssets");
  log->EndGlobalElaspsedProfile("GameManager.UnloadUnusedAssets", true, true);
}

HOTFIX_SLOT(GameManager, 0, DelayedUnloadUnusedAssets)
void GameManager::DelayedUnloadUnusedAssets(float delayTime) {
  if (slot0DelayedUnloadUnusedAssets) return slot0DelayedUnloadUnusedAssets.Call<void>(this, delayTime);
  // Returns at once; the coroutine does the waiting.
  Global::StartCoroutine(LogUnloadUnusedAssets(delayTime));
}

void GameManager::OnDrawLogMenuGUI(LogMenu& menu) {
  // The entry captures this manager, so it must not be chosen after the manager is gone.
  menu.push_back({"Unlock All\nGame Contents", [this] { setting_->OnUnlockAllGameContents(); }});
}
