#pragma once
#include "core/EventScheduler.h"
#include "core/LogMenu.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/graphics/Graphics.h"

#include <map>
#include <memory>
#include <string>

class CharacterCustomizer;

enum class GraphicQulityLevel { Low = 0, Medium = 1, High = 2 };
enum class ShaderLOD { High = 0, Low = 1, Profiler = 2 };
enum class BuildStage { DEV = 0, ALPHA = 1, BETA = 2, REAL = 3 };
enum class BuildConfig { DEBUG = 0, RELEASE = 1 };

#ifdef NDEBUG
inline constexpr BuildConfig kThisBuild = BuildConfig::RELEASE;
#else
inline constexpr BuildConfig kThisBuild = BuildConfig::DEBUG;
#endif

class GameManagerSetting : public ManagerSetting {
 public:
  Event<> OnUnlockAllGameContents;  // the debug menu unlocks what the present battle locks

  BuildStage buildStage = BuildStage::DEV;
  BuildConfig buildConfig = kThisBuild;  // screens show developer controls unless it is RELEASE
  bool isNetworkServerVersion = true;    // plays against the game server, not offline
  int FrameRate = 60;
  bool _forceUseLocalMonsterAITable = false;  // not the rows that the server sends
  bool _companionBattle = false;              // developer mode of the companion battle
  bool _tutorialSkip = false;
  bool _disableQuest = false;    // changes of the quest list raise no notifications
  bool _UnlockContents = false;  // buttons ignore the contents switch table
  bool _initShaderLOD = false;   // characters go into their cache with their low shader level
  bool DisableBtnClick = false;
  std::int64_t CompanionBattleUID = 0;  // the opponent of the companion battle that is being started

  bool ForceUseLocalAITable() const { return _forceUseLocalMonsterAITable; }
  static ComponentParts Parts();
};

// The device's graphic quality and what follows from it, the small settings file, shared data by type, and timed jobs.
class GameManager : public GlobalManager<GameManagerSetting> {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void Update() override;
  void OnAppEnd() override;

  int FrameRate() const { return setting_->FrameRate; }
  void SetFrameRate(int framesPerSecond) { setting_->FrameRate = framesPerSecond; }  // applies nothing by itself

  // A GraphicQulityLevel, or -1 before the first one is set.
  int GraphicQuality() const { return graphicQuality_; }
  void SetGraphicQuality(int quality);
  bool IsHighQulityLevel() const { return graphicQuality_ == static_cast<int>(GraphicQulityLevel::High); }
  GraphicQulityLevel GetDeviceQualityInfo() const;
  void SetResoultion();
  void UpdateShaderLOD();
  void SetShaderLOD(ShaderLOD level);
  bool IsProfileMode() const { return isProfileMode_; }
  void SetProfileMode(bool isProfileMode);

  // For the length of a cooperative battle the device's memory decides the quality, not the player.
  void SetGameSettingByMemory(bool isCooperativeBattle);
  void SetPrevGameSetting();

  // Applies what is known of the device's model and memory, also to the present quality. To be called again when the
  // device table has been read.
  void UpdateDeviceLimits();

  void LoadGameSettingInfo();
  void SaveGameSettingInfo();
  int RecentServerID() const { return recentServerID_; }
  void SetRecentServer(int serverid, bool save);

  // Data that parts of the game share by its type: a plain object is made at the first request, a component is there
  // while one is registered.
  template <class T>
  auto GetData() {
    if constexpr (std::derived_from<T, Component>) {
      return CastTo<T>(components_[&typeKey<T>]);
    } else {
      auto& data = data_[&typeKey<T>];
      if (!data) data = std::make_shared<T>();
      return std::static_pointer_cast<T>(data);
    }
  }
  template <std::derived_from<Component> T>
  void SetData(const Ref<T>& variable) {
    components_[&typeKey<T>] = variable;
  }

  ::CharacterCustomizer* CharacterCustomizer = nullptr;  // the one in use
  float ShadowDistance() const { return 15; }
  EventScheduler& Scheduler() { return eventScheduler_; }

  void DelayedUnloadUnusedAssets(float delayTime);
  void OnDrawLogMenuGUI(LogMenu& menu);

 private:
  template <class T>
  static inline constexpr char typeKey = 0;

  void PublishLookUpTextures();

  EventScheduler eventScheduler_;
  std::map<const void*, std::shared_ptr<void>> data_;
  std::map<const void*, Ref<Component>> components_;
  int originalScreenWidth_ = 0;  // 0 until the first change of the resolution
  int originalScreenHeight_ = 0;
  int graphicQuality_ = -1;
  int prevGraphicQuality_ = -1;  // to restore after a cooperative battle; -1 when there is nothing to restore
  int recentServerID_ = 0;
  bool isProfileMode_ = false;
  bool hasLoadedGameSettingInfo_ = false;
};
