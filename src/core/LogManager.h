#pragma once
#include "core/ComboBox.h"
#include "core/LogMenu.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Log.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

enum class LOG_TYPE {
  HIDE,
  DEBUG,
  WARNING,
  ERROR,
  EXCEPTION,
  NETWORK,
  PAGE,
  WIDGET,
  INGAME,
  DATA,
  RESOURCE,
  CHARACTER,
  AI,
  NOTIFICATION,
  PLUGIN,
  PROFILE,
  NETWORK_DLL,
  MAX_INDEX
};
template <>
struct TypeFor<LOG_TYPE> {
  static const Type type;
};

enum class TIME_SCALE_TYPE { SINGLE_SPEED, HALF_SPEED, TENTH_SPEED, MAX_INDEX };

class LogManagerSetting : public ManagerSetting {
 public:
  LOG_TYPE initialLogType = LOG_TYPE::HIDE;  // the texts that the overlay shows first
  bool showBasicInfo = true;                 // measure the frame rate
  bool showLogInfo = true;                   // without it no text is held and every line is dropped
  bool showLogTime = true;
  bool showMenuButton = true;
  bool showDetailBattleInfo = false;
  std::vector<LOG_TYPE> printedLogs{LOG_TYPE::EXCEPTION, LOG_TYPE::NETWORK};  // that go to standard error too
  Event<LogMenu&> OnDrawExtraMenuGUI;                                         // adds buttons to the debug menu

  static ComponentParts Parts();
};

// The client's one logging service: a text for each category, in memory, cut to the lines that fit the screen. Most
// categories tell each step of what they are about; they are there for the debug overlay, and standard error shows only
// those that the settings name. What stands behind the overlay is data here: texts, colours, the info line and the
// menu.
class LogManager : public GlobalManager<LogManagerSetting> {
 public:
  // A measurement of elapsed time, and its report.
  class ElaspsedProfileInfo {
   public:
    ElaspsedProfileInfo(std::string key, std::string data) : key_(std::move(key)), data_(std::move(data)) {}
    void Start();
    std::string End(std::string_view keyword, bool hasColor);
    std::int64_t GetElaspsedMS() const { return endTime_ - startTime_; }
    static std::string GetColorElaspsedProfile(std::int64_t elaspsedMS, std::string message);

   private:
    std::string key_, data_;
    std::int64_t startTime_ = 0, endTime_ = 0;  // milliseconds
  };

  // Measures its own scope.
  class LocalElaspsedProfile : public ElaspsedProfileInfo {
   public:
    LocalElaspsedProfile(std::string key, std::string data);
    LocalElaspsedProfile(const LocalElaspsedProfile&) = delete;
    ~LocalElaspsedProfile();
  };

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void Update() override;

  void AddLog(LOG_TYPE logType, std::string_view logText);
  const std::string& LogText(LOG_TYPE logType) const { return texts_[static_cast<std::size_t>(logType)].text; }
  static Color LogColor(LOG_TYPE logType);
  void ClearLogs();

  // A second start of a running key changes nothing.
  void StartGlobalElaspsedProfile(std::string key, std::string data);
  void EndGlobalElaspsedProfile(std::string_view key, bool remove, bool showLog);

  // The category whose text the overlay shows; its list chooses it.
  LOG_TYPE LogDisplayType() const { return static_cast<LOG_TYPE>(logTypeComboBox_.SelectedItemIndex()); }
  void SetLogDisplayType(LOG_TYPE type);
  GUIExtension::ComboBox& LogTypeComboBox() { return logTypeComboBox_; }

  std::string InfoLine() const;
  LogMenu Menu();  // empty for players
  // Shows all that above the present frame. Whoever wants to see it calls this in each frame.
  void DrawGUI();
  bool IsShowingMenuButtons = false;

 private:
  struct TypeLog {
    std::string text;
    int lines = 0;
  };

  static std::vector<std::string> LogTypeItems();
  void OnLogCallback(const LogEntry& entry);
  void Append(LOG_TYPE logType, std::string_view text, std::string_view stackTrace = {});
  void MeasureFrameRate();
  void TrimLogs();

  std::array<TypeLog, static_cast<std::size_t>(LOG_TYPE::MAX_INDEX) + 1> texts_;
  std::map<std::string, ElaspsedProfileInfo, std::less<>> timeProfileInfos_;
  GUIExtension::ComboBox logTypeComboBox_{LogTypeItems()};
  TIME_SCALE_TYPE timeScaleType_ = TIME_SCALE_TYPE::SINGLE_SPEED;
  int fps_ = 0;
  float deltaTimeAsMiliSeconds_ = 0;
  float fpsUpdateRemainTime_ = 0;
};
