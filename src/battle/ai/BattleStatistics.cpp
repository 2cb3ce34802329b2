/*
 * Collects what characters do in a battle as a tree in memory and writes it out as one XML file at
 * the end. The order of calls matters: BeginMonitoring enters the characters, SetPhase opens a
 * phase, SetPattern opens a pattern within it, and events join the latest pattern of their
 * character. BSMonitor guards the tree, root_, with one lock and leaves the changes to RawXmlRoot.
 * ToXml then builds the text from nested Element and Content calls, which follow the member tables
 * for plain records.
 */
#include "battle/ai/BattleStatistics.h"

#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <fstream>
#include <limits>
#include <stdexcept>

namespace BattleStatistics {

// ---- What the records hold

static constexpr Member fileHeaderMembers[] = MEMBERS(RawFileHeader, Version, Desc);
// The order of a member table is the order of the elements in the file, and the members' names
// become the element names, so renaming or moving one changes the format.
constinit const ::Type RawFileHeader::type = StructType<RawFileHeader>(fileHeaderMembers);
static constexpr Member levelInfoMembers[] =
    MEMBERS(RawLevelInfo, Name, StartTime, CenterX, CenterY, Radius, NumberOfCharacters);
constinit const ::Type RawLevelInfo::type = StructType<RawLevelInfo>(levelInfoMembers);
static constexpr Member characterBattleMembers[] =
    MEMBERS(RawCharacterBattle, PhyscialAttackPower, PhysicalDefence, MagicalAttackPower, MagicalDefence,
            CriticalAttackPossibility, OriginalBaseMaxHealthPoint, MaxGroggyHealthPoint, MaxEnergyPoint);
constinit const ::Type RawCharacterBattle::type = StructType<RawCharacterBattle>(characterBattleMembers);
static constexpr Member characterMoveMembers[] = MEMBERS(RawCharacterMove, BaseMovingSpeed);
constinit const ::Type RawCharacterMove::type = StructType<RawCharacterMove>(characterMoveMembers);
static constexpr Member aiControllerMembers[] = MEMBERS(RawAiController, BaseUpdateInterval);
constinit const ::Type RawAiController::type = StructType<RawAiController>(aiControllerMembers);
static constexpr Member characterStateMembers[] =
    MEMBERS(RawCharacterState, MaxHP, HP, EP, PositionX, PositionY, ForwardAngle);
constinit const ::Type RawCharacterState::type = StructType<RawCharacterState>(characterStateMembers);
static constexpr Member beginEventMembers[] =
    MEMBERS(RawBeginEvent, EventId, Type, Time, Name, Value, TargetCharacterId);
constinit const ::Type RawBeginEvent::type = StructType<RawBeginEvent>(beginEventMembers);
static constexpr Member endEventMembers[] = MEMBERS(RawEndEvent, BeginEventId, Time);
constinit const ::Type RawEndEvent::type = StructType<RawEndEvent>(endEventMembers);
static constexpr Member characterInfoMembers[] = MEMBERS(RawCharacterInfo, Id, Level, KoCount, KoedCount, Team, Class,
                                                         Name, Radius, Battle, Move, AiController, State);
// Phases is absent from the table: its nested vectors and variants go through Content functions of
// their own, and ToXml appends the result.
constinit const ::Type RawCharacterInfo::type = StructType<RawCharacterInfo>(characterInfoMembers);

// FromString expects the same six values in this order.
std::string RawCharacterState::ToString() const {
  return fmt::format("{}|{}|{}|{}|{}|{}", MaxHP, HP, EP, PositionX, PositionY, ForwardAngle);
}

RawCharacterState RawCharacterState::FromString(std::string_view data) {
  std::vector<double> numbers;
  // For "1.5|90" the first round finds the bar at 3, reads "1.5" and drops 4 letters; the second
  // finds no bar, reads "90" and stops. A bar at the very end leaves an empty last piece, which
  // still counts as an element.
  for (std::size_t end = 0; end != std::string_view::npos; data.remove_prefix(std::min(data.size(), end + 1))) {
    end = data.find('|');
    numbers.push_back(Numbers::Read<double>(data.substr(0, end)).value_or(std::numeric_limits<double>::quiet_NaN()));
    if (end == std::string_view::npos) break;
  }
  if (numbers.size() != 6) throw std::invalid_argument("State data must have 6 elements.");
  for (const double number : numbers) {
    // Written as a negation so that NaN, which stands for an unreadable piece, fails as well. The
    // limit also keeps the casts to 32-bit integers below within range.
    if (!(std::abs(number) < 1e9)) throw std::invalid_argument("State data must have 6 numbers.");
  }
  // The first three values lose any fraction: "99.9" becomes 99.
  const auto whole = [&](std::size_t i) { return static_cast<std::int32_t>(numbers[i]); };
  return {whole(0), whole(1), whole(2), numbers[3], numbers[4], numbers[5]};
}

// ---- XML

namespace {

// Quotes stay as they are, because the text only ever stands between tags, not in attributes. The
// unsigned cast lets the bytes of UTF-8 letters through; as negative chars they would count as
// control characters and be dropped.
std::string Escaped(std::string_view text) {
  std::string safe;
  for (const char letter : text) {
    constexpr std::pair<char, const char*> kMarks[] = {{'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}};
    const auto mark = std::ranges::find(kMarks, letter, &std::pair<char, const char*>::first);
    if (mark != std::end(kMarks)) {
      safe += mark->second;
    } else if (static_cast<unsigned char>(letter) >= 0x20 || letter == '\n' || letter == '\t') {
      safe += letter;  // the others can't stand in such a file
    }
  }
  return safe;
}

// The content goes in unchanged, so text must have passed through Escaped before; otherwise nested
// elements would be escaped too.
std::string Element(std::string_view name, std::string_view content) {
  return fmt::format("<{0}>{1}</{0}>", name, content);
}

template <class Number>
std::string Text(const void* value) {
  return Numbers::Write(*static_cast<const Number*>(value));
}

std::string Content(const ::Type& type, const void* value) {
  switch (type.kind) {
    case Kind::Int32:
    // Enums are read as 32-bit integers, so an enum in a recorded struct needs std::int32_t as its
    // underlying type.
    case Kind::Enum:
      return Text<std::int32_t>(value);
    case Kind::UInt32:
      return Text<std::uint32_t>(value);
    case Kind::Float:
      return Text<float>(value);
    case Kind::Double:
      return Text<double>(value);
    case Kind::Text:
      return Escaped(*static_cast<const std::string*>(value));
    default:
      break;
  }
  std::string all;
  // A record is written by calling this function again for each member, at that member's address,
  // until a plain value is reached.
  for (const Member& member : type.members) all += Element(member.name, Content(*member.type, member.In(value)));
  return all;
}

// Takes records that have a static `type`. Patterns and phases have none and use the overloads
// below.
template <class Record>
std::string Content(const Record& record) {
  return Content(Record::type, &record);
}

std::string Content(const RawPatternInfo& pattern) {
  std::string events;
  for (const auto& event : pattern.Events) {
    events += std::visit(
        [](const auto& one) {
          // The element's name is what tells a beginning from an end in the file, where both kinds
          // share one list in the order they were added.
          const bool isBegin = std::is_same_v<std::remove_cvref_t<decltype(one)>, RawBeginEvent>;
          return Element(isBegin ? "RawBeginEvent" : "RawEndEvent", Content(one));
        },
        event);
  }
  return Element("Name", Escaped(pattern.Name)) + Element("Events", events);
}

std::string Content(const RawPhaseInfo& phase) {
  std::string patterns;
  for (const RawPatternInfo& pattern : phase.Patterns) patterns += Element("RawPatternInfo", Content(pattern));
  return Element("Name", Escaped(phase.Name)) + Element("Patterns", patterns);
}

}  // namespace

std::string RawXmlRoot::ToXml() const {
  std::string characters;
  // The map yields the characters by ascending id, whatever order they were added in.
  for (const auto& [id, info] : Characters) {
    std::string phases;
    for (const RawPhaseInfo& phase : info.Phases) phases += Element("RawPhaseInfo", Content(phase));
    const std::string value = Element("RawCharacterInfo", Content(info) + Element("Phases", phases));
    characters += Element("item", Element("key", Element("int", Numbers::Write(id))) + Element("value", value)) + "\n";
  }
  return "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n" +
         Element("RawXmlRoot", Element("FileHeader", Content(FileHeader)) + Element("LevelInfo", Content(LevelInfo)) +
                                   "\n" + Element("Characters", characters)) +
         "\n";
}

// ---- Who did what

void RawXmlRoot::AddCharacterInfo(const RawCharacterInfo& info) {
  // A second entry with the same id leaves the first untouched and throws.
  if (!Characters.emplace(info.Id, info).second)
    throw std::invalid_argument(fmt::format("{} already exists.", info.Id));
}

// The pointer stays valid when more characters are added, since a std::map doesn't move its
// elements.
RawCharacterInfo* RawXmlRoot::GetCharacterInfo(int id) {
  const auto found = Characters.find(id);
  return found == Characters.end() ? nullptr : &found->second;
}

void RawXmlRoot::SetPhase(int characterId, const std::string& name) {
  // The new phase has no pattern yet, so events are dropped until SetPattern is called again.
  if (RawCharacterInfo* info = GetCharacterInfo(characterId)) info->Phases.push_back({name, {}});
}
void RawXmlRoot::SetPattern(int characterId, const std::string& name) {
  RawCharacterInfo* info = GetCharacterInfo(characterId);
  if (info && !info->Phases.empty()) info->Phases.back().Patterns.push_back({name, {}});
}
void RawXmlRoot::AddEvent(int characterId, const std::variant<RawBeginEvent, RawEndEvent>& event) {
  RawCharacterInfo* info = GetCharacterInfo(characterId);
  if (!info || info->Phases.empty() || info->Phases.back().Patterns.empty()) return;
  info->Phases.back().Patterns.back().Events.push_back(event);
}

// ---- The monitor

BSMonitor::BSMonitor(const std::string& gameName, const std::filesystem::path& dirPath)
    : file_(dirPath / (gameName + ".q24.xml")) {
  // An existing folder is no error. The file itself is opened only in EndMonitoring.
  std::filesystem::create_directories(dirPath);
}

// Counts from the monitor's construction, not from BeginMonitoring, and the steady clock ignores
// changes of the system time.
double BSMonitor::Seconds() const {
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count();
}

void BSMonitor::BeginMonitoring(const RawFileHeader& fileHeader, const RawLevelInfo& levelInfo,
                                const std::vector<int>& characterIdList) {
  const std::scoped_lock guard(lock_);
  root_.FileHeader = fileHeader;
  root_.LevelInfo = levelInfo;
  // Replaces whatever number the caller put into levelInfo.
  root_.LevelInfo.NumberOfCharacters = static_cast<std::int32_t>(characterIdList.size());
  for (const int id : characterIdList) {
    RawCharacterInfo info;
    info.Id = id;
    root_.AddCharacterInfo(info);
  }
  // Set last, so a repeated id, which throws above, leaves recording off.
  hasBegun_ = true;
}

std::uint32_t BSMonitor::BeginEvent(EventType type, int characterId, int targetCharacterId, const std::string& name,
                                    const std::string& value) {
  const std::scoped_lock guard(lock_);
  if (!hasBegun_) return std::numeric_limits<std::uint32_t>::max();
  // The number is used up even if the character has no pattern to hold the event. Numbers start at
  // 0 and are shared by all characters.
  root_.AddEvent(characterId, RawBeginEvent{nextEvent_, type, Seconds(), name, value, targetCharacterId});
  return nextEvent_++;
}

void BSMonitor::EndEvent(std::uint32_t eventId, int characterId) {
  const std::scoped_lock guard(lock_);
  // The end joins the pattern that is the latest now, which may be a later one than holds the
  // beginning; only the number links the two.
  if (hasBegun_) root_.AddEvent(characterId, RawEndEvent{eventId, Seconds()});
}

void BSMonitor::BeginEndEvent(EventType type, int characterId, int targetCharacterId, const std::string& name,
                              const std::string& value) {
  // Takes no lock itself: each of the two calls takes it in turn, and std::mutex can't be locked
  // twice by one thread. Events from other threads may therefore fall between the two.
  EndEvent(BeginEvent(type, characterId, targetCharacterId, name, value), characterId);
}

void BSMonitor::SetPhase(int characterId, const std::string& phaseName) {
  const std::scoped_lock guard(lock_);
  if (hasBegun_) root_.SetPhase(characterId, phaseName);
}
void BSMonitor::SetPattern(int characterId, const std::string& patternName) {
  const std::scoped_lock guard(lock_);
  if (hasBegun_) root_.SetPattern(characterId, patternName);
}

RawCharacterInfo* BSMonitor::GetCharacterInfo(int characterId) {
  const std::scoped_lock guard(lock_);
  // The pointer leads into root_, so what the caller fills in ends up in the file.
  return hasBegun_ ? root_.GetCharacterInfo(characterId) : nullptr;
}

void BSMonitor::EndMonitoring() {
  const std::scoped_lock guard(lock_);
  if (!hasBegun_) return;
  std::ofstream file(file_, std::ios::binary);
  file << root_.ToXml();
  // Closing before the check flushes the stream, so a failure to write the last bytes is noticed
  // too. Recording stays on, and a further call writes the whole file anew.
  file.close();
  if (!file) throw std::runtime_error("Can't write " + file_.string());
}

}  // namespace BattleStatistics
