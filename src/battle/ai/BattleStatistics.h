#pragma once
#include "base/Members.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <variant>
#include <vector>

// A battle as a file, to look into it afterwards: who took part, and in which phase and pattern of his AI he did what.
// The client itself writes none.
//
//   BSMonitor monitor("run1", folder);
//   monitor.BeginMonitoring({1, "beach"}, {"Battle_FishMarket"}, {2, 1001});
//   monitor.SetPhase(1001, "Prowl"), monitor.SetPattern(1001, "Attack");
//   const unsigned blow = monitor.BeginEvent(EventType::NormalAttack, 1001, 2, "Attack1", "");
//   monitor.EndEvent(blow, 1001);
//   monitor.EndMonitoring();
namespace BattleStatistics {

enum class CharacterTeam : std::int32_t { Blue, Red };
enum class CharacterClass : std::int32_t { Monster, Tanker, Melee, Range, Supporter };
enum class EventType : std::int32_t {
  None,
  Moribund,
  Dead,
  CutScene,
  NormalAttack,
  SkillAttack,
  Heal,
  Buff,
  Debuff,
  NormalAttackDamageTaken,
  NormalAttackDamageDone,
  SkillAttackDamageTaken,
  SkillAttackDamageDone,
  ExtraDamageTaken,
  HealTaken,
  HealDone,
  State,
  AnimatorState,
  Trace,
  HighSpeedTrace,
  Taunt,
  Revive,
  Taunted
};

struct RawFileHeader {
  std::int32_t Version = 0;
  std::string Desc;
  static const Type type;
};

struct RawLevelInfo {
  std::string Name;
  double StartTime = 0, CenterX = 0, CenterY = 0, Radius = 0;
  std::int32_t NumberOfCharacters = 0;
  static const Type type;
};

struct RawCharacterBattle {
  std::int32_t PhyscialAttackPower = 0, PhysicalDefence = 0, MagicalAttackPower = 0, MagicalDefence = 0;
  float CriticalAttackPossibility = 0;
  std::int32_t OriginalBaseMaxHealthPoint = 0, MaxGroggyHealthPoint = 0, MaxEnergyPoint = 0;
  static const Type type;
};

struct RawCharacterMove {
  double BaseMovingSpeed = 0;
  static const Type type;
};

struct RawAiController {
  double BaseUpdateInterval = 0;
  static const Type type;
};

struct RawCharacterState {
  std::int32_t MaxHP = 0, HP = 0, EP = 0;
  double PositionX = 0, PositionY = 0, ForwardAngle = 0;
  static const Type type;

  // "100|80|20|1.5|2.5|90". Anything but six numbers raises an exception.
  std::string ToString() const;
  static RawCharacterState FromString(std::string_view data);
};

// Times in seconds since the monitor was made.
struct RawBeginEvent {
  std::uint32_t EventId = 0;
  EventType Type{};
  double Time = 0;
  std::string Name, Value;
  std::int32_t TargetCharacterId = 0;
  static const ::Type type;
};
struct RawEndEvent {
  std::uint32_t BeginEventId = 0;
  double Time = 0;
  static const Type type;
};

struct RawPatternInfo {
  std::string Name;
  std::vector<std::variant<RawBeginEvent, RawEndEvent>> Events;
};
struct RawPhaseInfo {
  std::string Name;
  std::vector<RawPatternInfo> Patterns;
};

struct RawCharacterInfo {
  std::int32_t Id = 0, Level = 0, KoCount = 0, KoedCount = 0;
  CharacterTeam Team{};
  CharacterClass Class{};
  std::string Name;
  double Radius = 0;
  RawCharacterBattle Battle;
  RawCharacterMove Move;
  RawAiController AiController;
  RawCharacterState State;
  static const Type type;

  std::vector<RawPhaseInfo> Phases;
};

struct RawXmlRoot {
  RawFileHeader FileHeader;
  RawLevelInfo LevelInfo;
  std::map<int, RawCharacterInfo> Characters;

  void AddCharacterInfo(const RawCharacterInfo& info);
  RawCharacterInfo* GetCharacterInfo(int id);
  // Whoever isn't in the battle, or in no phase and pattern yet, has no place for these.
  void AddEvent(int characterId, const std::variant<RawBeginEvent, RawEndEvent>& event);
  void SetPhase(int characterId, const std::string& name);
  void SetPattern(int characterId, const std::string& name);
  std::string ToXml() const;
};

// Its operations may be called from any thread. What comes before the beginning is dropped.
class BSMonitor {
 public:
  BSMonitor(const std::string& gameName, const std::filesystem::path& dirPath);

  void BeginMonitoring(const RawFileHeader& fileHeader, const RawLevelInfo& levelInfo,
                       const std::vector<int>& characterIdList);
  // The event's number; the greatest one where nothing is recorded.
  std::uint32_t BeginEvent(EventType type, int characterId, int targetCharacterId, const std::string& name,
                           const std::string& value);
  void EndEvent(std::uint32_t eventId, int characterId);
  void BeginEndEvent(EventType type, int characterId, int targetCharacterId, const std::string& name,
                     const std::string& value);
  void SetPhase(int characterId, const std::string& phaseName);
  void SetPattern(int characterId, const std::string& patternName);
  RawCharacterInfo* GetCharacterInfo(int characterId);  // to fill in what is known of the character
  void EndMonitoring();                                 // writes the file

  const std::filesystem::path& FilePath() const { return file_; }

 private:
  double Seconds() const;

  std::filesystem::path file_;
  RawXmlRoot root_;
  std::mutex lock_;
  std::uint32_t nextEvent_ = 0;
  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
  bool hasBegun_ = false;
};

}  // namespace BattleStatistics
