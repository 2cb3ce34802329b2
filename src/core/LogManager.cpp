#include "core/LogManager.h"

#include "base/DateTime.h"
#include "base/Numbers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/World.h"

#include <algorithm>
#include <chrono>

namespace {

constexpr Enumerator logTypes[] = {
    {"HIDE", 0}, {"DEBUG", 1},         {"WARNING", 2}, {"ERROR", 3},    {"EXCEPTION", 4},    {"NETWORK", 5},
    {"PAGE", 6}, {"WIDGET", 7},        {"INGAME", 8},  {"DATA", 9},     {"RESOURCE", 10},    {"CHARACTER", 11},
    {"AI", 12},  {"NOTIFICATION", 13}, {"PLUGIN", 14}, {"PROFILE", 15}, {"NETWORK_DLL", 16}, {"MAX_INDEX", 17},
};

constexpr Color kWhite{1, 1, 1, 1}, kGray{0.5f, 0.5f, 0.5f, 1}, kYellow{1, 0.9215686f, 0.0156863f, 1}, kRed{1, 0, 0, 1},
    kGreen{0, 1, 0, 1}, kCyan{0, 1, 1, 1}, kMagenta{1, 0, 1, 1};
constexpr Color logColors[] = {kGray,  kWhite,  kYellow, kRed,     kRed,   kGreen, kYellow, kCyan,  kMagenta,
                               kGreen, kYellow, kCyan,   kMagenta, kWhite, kWhite, kWhite,  kWhite, kWhite};

constexpr float kFpsUpdateCycleTime = 0.5f;

std::int64_t TickCount() {
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

}  // namespace

constinit const Type TypeFor<LOG_TYPE>::type = EnumType<LOG_TYPE>(logTypes);

ComponentParts LogManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(LogManagerSetting, initialLogType, showBasicInfo, showLogInfo, showLogTime,
                                             showMenuButton, showDetailBattleInfo, printedLogs);
  return {.fields = fields};
}

void LogManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (setting_->showLogInfo) {
    ClearLogs();
    LogEvent().Add({this, &LogManager::OnLogCallback});
    SetLogDisplayType(setting_->initialLogType);
  }
  CreateRootObject("LogManager");
}

// Errors take the way through the engine's error log, which brings them back with the place where they arose.
void LogManager::AddLog(LOG_TYPE logType, std::string_view logText) {
  if (!setting_->showLogInfo || logType == LOG_TYPE::DEBUG || logType == LOG_TYPE::WARNING) return;
  if (logType == LOG_TYPE::ERROR) {
    LogError(logText);
    return;
  }
  if (logType <= LOG_TYPE::HIDE || logType > LOG_TYPE::MAX_INDEX) return;
  if (std::ranges::count(setting_->printedLogs, logType) > 0) {
    WriteLogLine(fmt::format("{}: {}", logTypes[static_cast<int>(logType)].name, logText));
  }
  Append(logType, logText);
}

void LogManager::OnLogCallback(const LogEntry& entry) {
  if (!setting_->showLogInfo) return;
  switch (entry.kind) {
    case LogKind::Message:
      Append(LOG_TYPE::DEBUG, entry.text);
      break;
    case LogKind::Warning:
      Append(LOG_TYPE::WARNING, entry.text, entry.stack + "\n");
      break;
    case LogKind::Error:
      Append(LOG_TYPE::ERROR, entry.text, entry.stack + "\n");
      break;
    case LogKind::Exception:
      Append(LOG_TYPE::EXCEPTION, entry.text, entry.stack + "\n");
      break;
  }
}

void LogManager::Append(LOG_TYPE logType, std::string_view text, std::string_view stackTrace) {
  TypeLog& log = texts_[static_cast<std::size_t>(logType)];
  const std::size_t before = log.text.size();
  if (setting_->showLogTime) log.text += DateTime::Now().ToText("[HH:mm:ss]");
  log.text.append(text).append("\n").append(stackTrace);
  log.lines +=
      static_cast<int>(std::count(log.text.begin() + static_cast<std::ptrdiff_t>(before), log.text.end(), '\n'));
}

Color LogManager::LogColor(LOG_TYPE logType) { return logColors[static_cast<std::size_t>(logType)]; }

void LogManager::ClearLogs() {
  for (std::size_t i = 0; i < texts_.size(); ++i) texts_[i] = {fmt::format("{} LOG START!\n", logTypes[i].name), 1};
}

void LogManager::Update() {
  if (setting_->showBasicInfo) MeasureFrameRate();
  if (setting_->showLogInfo) TrimLogs();
}

void LogManager::MeasureFrameRate() {
  fpsUpdateRemainTime_ -= Time().unscaledDelta;
  if (fpsUpdateRemainTime_ >= 0) return;
  fpsUpdateRemainTime_ = kFpsUpdateCycleTime;
  const float seconds = Time().FrameSeconds();
  deltaTimeAsMiliSeconds_ = seconds * 1000;
  fps_ = seconds > 0 ? ToWhole<int>(1 / seconds) : 0;
}

// Once a frame; between two frames a text may be longer.
void LogManager::TrimLogs() {
  const int limit = (ThisDevice().screenHeight - 100) / 20 + 5;
  for (TypeLog& log : texts_) {
    if (log.lines <= limit) continue;
    std::size_t cut = 0;
    for (; log.lines >= limit; --log.lines) cut = log.text.find('\n', cut) + 1;
    log.text.erase(0, cut);
  }
}

std::string LogManager::InfoLine() const {
  const Ref<GameManagerSetting>& game = Global::GameManager()->Setting();
  constexpr std::string_view stages[] = {"DEV", "ALPHA", "BETA", "REAL"}, configs[] = {"DEBUG", "RELEASE"};
  std::string line =
      fmt::format("{:04} FPS({} ms), {} x {}, {}, {}", fps_, Numbers::Format(deltaTimeAsMiliSeconds_, "F2"),
                  ThisDevice().screenWidth, ThisDevice().screenHeight, stages[static_cast<int>(game->buildStage)],
                  configs[static_cast<int>(game->buildConfig)]);
  if (!Global::HubSdkVersion.empty()) line += fmt::format(", HubSdk[{}]", Global::HubSdkVersion);
  if (Global::IsDeviceSpecInfoTableRegistered) {
    line += fmt::format(", <{}{}>", Global::DisableHighGraphicQuality ? "DisableHighGraphicQuality" : "",
                        Global::DisableImageEffect ? ", DisableImageEffect" : "");
  }
  return line;
}

LogMenu LogManager::Menu() {
  GameManager& game = *Global::GameManager();
  LogMenu menu;
  if (game.Setting()->buildConfig == BuildConfig::RELEASE) return menu;
  const bool isLow = game.GraphicQuality() == 0;
  menu.push_back({isLow ? "Set High\nGraphic Quality" : "Set Low\nGraphic Quality", [&game, isLow] {
                    Global::DisableHighGraphicQuality = false;
                    game.SetGraphicQuality(isLow ? 1 : 0);
                  }});
  int& verticalSync = RenderState().verticalSync;
  menu.push_back({verticalSync == 2   ? "Every Second\nV Blank"
                  : verticalSync == 1 ? "Every\nV Blank"
                                      : "Don't Sync",
                  [&verticalSync] { verticalSync = (verticalSync + 1) % 3; }});
  if (ThisDevice().platform != Platform::Desktop) {
    menu.push_back({fmt::format("Frame Rate_{}", game.FrameRate()), [&game] {
                      const int slower = ThisDevice().platform == Platform::Android ? 40 : 30;
                      game.SetFrameRate(game.FrameRate() == 60 ? slower : 60);
                      Time().targetFrameRate = game.FrameRate();
                    }});
  }
  menu.push_back({"Time Scale\nx" + Numbers::Format(Time().scale, "F1"), [this] {
                    constexpr float scales[] = {0.5f, 0.1f, 1.0f};
                    const int step = static_cast<int>(timeScaleType_);
                    Time().scale = scales[step];
                    timeScaleType_ = static_cast<TIME_SCALE_TYPE>((step + 1) % 3);
                  }});
  bool& detail = setting_->showDetailBattleInfo;
  menu.push_back({detail ? "Hide Detail\nBattle Info." : "Show Detail\nBattle Info.", [&detail] { detail = !detail; }});
  setting_->OnDrawExtraMenuGUI(menu);
  if (setting_->showLogInfo) menu.push_back({"CLEAR LOG", [this] { ClearLogs(); }});
  return menu;
}

std::vector<std::string> LogManager::LogTypeItems() {
  std::vector<std::string> items;
  for (const Enumerator& type : logTypes) {
    if (type.name != "MAX_INDEX") items.push_back(fmt::format("{} LOG", type.name));
  }
  return items;
}

void LogManager::SetLogDisplayType(LOG_TYPE type) {
  logTypeComboBox_.SetSelectedItemIndex(type == LOG_TYPE::MAX_INDEX ? 0 : static_cast<int>(type));
}

// ---- Profiles

void LogManager::ElaspsedProfileInfo::Start() { startTime_ = TickCount(); }

std::string LogManager::ElaspsedProfileInfo::End(std::string_view keyword, bool hasColor) {
  endTime_ = TickCount();
  std::string report = fmt::format("{} {} : [Elaspsed {}ms]", keyword, key_, GetElaspsedMS());
  if (!data_.empty()) report = fmt::format("{}, [{}]", report, data_);
  return hasColor ? GetColorElaspsedProfile(GetElaspsedMS(), std::move(report)) : report;
}

std::string LogManager::ElaspsedProfileInfo::GetColorElaspsedProfile(std::int64_t elaspsedMS, std::string message) {
  constexpr std::pair<int, std::string_view> colors[] = {
      {5000, "#ff0000ff"}, {1000, "#ff00ffff"}, {500, "#ffff00ff"}, {100, "#00ff00ff"}};
  for (const auto& [above, color] : colors) {
    if (elaspsedMS > above) return fmt::format("<color={}>{}</color>", color, message);
  }
  return message;
}

LogManager::LocalElaspsedProfile::LocalElaspsedProfile(std::string key, std::string data)
    : ElaspsedProfileInfo(std::move(key), std::move(data)) {
  Start();
}

LogManager::LocalElaspsedProfile::~LocalElaspsedProfile() {
  if (Global::LogManager()) Global::LogManager()->AddLog(LOG_TYPE::PROFILE, End("Local", true));
}

void LogManager::StartGlobalElaspsedProfile(std::string key, std::string data) {
  if (!setting_->showLogInfo) return;
  const auto [profile, isNew] = timeProfileInfos_.try_emplace(key, key, std::move(data));
  if (isNew) profile->second.Start();
}

void LogManager::EndGlobalElaspsedProfile(std::string_view key, bool remove, bool showLog) {
  const auto profile = timeProfileInfos_.find(key);
  if (!setting_->showLogInfo || profile == timeProfileInfos_.end()) return;
  const std::string report = profile->second.End("Global", true);
  if (showLog) AddLog(LOG_TYPE::PROFILE, report);
  if (remove) timeProfileInfos_.erase(profile);
}
