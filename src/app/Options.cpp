/*
 * Turns the command line into an Options value and later carries its --set entries to where they
 * belong. ReadOptions looks each argument up in programOptions, whose entries read their own
 * values, and then refuses combinations that don't fit. The --set pairs are merely collected
 * there. ApplyDeviceSettings takes those whose key is in deviceSettings, and ApplyManagerSettings
 * takes the rest, which is where an unknown key is noticed. Usage prints the same two tables, so
 * the help follows what is accepted.
 */
#include "app/Options.h"

#include "app/courses/Course.h"
#include "base/Numbers.h"
#include "core/Global.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "network/NetworkManager.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

// As this can't return, callers may go on as if the value were good: WholeNumber dereferences its
// number right after the check.
[[noreturn]] void Refuse(std::string_view key, std::string_view value, std::string_view wanted) {
  throw std::invalid_argument(fmt::format("--set {}={}: {} is wanted.", key, value, wanted));
}

// Zero passes. A negative number is refused just like a text that isn't a number.
int WholeNumber(std::string_view key, std::string_view value) {
  const auto number = Numbers::Read<int>(value);
  if (!number || *number < 0) Refuse(key, value, "a whole number");
  return *number;
}

// apply is a plain function pointer, so the lambdas in the table capture nothing and are handed
// the world and the key. The key is there for the message of a refusal.
struct DeviceSetting {
  std::string_view key;
  std::string_view help;
  void (*apply)(World& world, std::string_view key, const std::string& value);
};

constexpr DeviceSetting deviceSettings[] = {
    {"data", "the folder for the client's own files",
     [](World& world, std::string_view, const std::string& value) { world.files.dataFolder = value; }},
    {"content", "the folder of the game's content",
     [](World& world, std::string_view, const std::string& value) { world.files.contentFolder = value; }},
    {"platform", "the device to behave like: desktop, android or iphone",
     [](World& world, std::string_view key, const std::string& value) {
       // The order must be that of the enumerators of Platform, because the position becomes the
       // value: android is found at 1 and gives static_cast<Platform>(1).
       constexpr std::string_view names[] = {"desktop", "android", "iphone"};
       const auto found = std::ranges::find(names, value);
       if (found == std::end(names)) Refuse(key, value, "desktop, android or iphone");
       world.thisDevice.platform = static_cast<Platform>(found - names);
     }},
    {"model", "the device's model name",
     [](World& world, std::string_view, const std::string& value) { world.thisDevice.model = value; }},
    {"memory", "the device's memory in megabytes",
     [](World& world, std::string_view key, const std::string& value) {
       world.thisDevice.memoryMegabytes = WholeNumber(key, value);
     }},
    {"notch", "pixels that a notch takes of the screen, on the left and on the right",
     [](World& world, std::string_view key, const std::string& value) {
       // One number sets both sides: 60 takes 60 pixels on the left and 60 on the right. The other
       // elements of notch stay as they are.
       world.thisDevice.notch[0] = world.thisDevice.notch[2] = static_cast<float>(WholeNumber(key, value));
     }},
    {"screen", "the screen's size in pixels, as 1280x720",
     [](World& world, std::string_view key, const std::string& value) {
       // For 1280x720 the x is at 4, so substr(0, 4) gives the width 1280 and substr(5) the height
       // 720.
       const std::size_t times = value.find('x');
       if (times == std::string::npos) Refuse(key, value, "a size such as 1280x720");
       world.thisDevice.screenWidth = WholeNumber(key, value.substr(0, times));
       world.thisDevice.screenHeight = WholeNumber(key, value.substr(times + 1));
     }},
};

// Returns null for a key that is no device setting. Both functions that apply settings use this to
// tell their own keys from the other's.
const DeviceSetting* FindDeviceSetting(std::string_view key) {
  const auto found = std::ranges::find(deviceSettings, key, &DeviceSetting::key);
  return found == std::end(deviceSettings) ? nullptr : found;
}

struct Option {
  std::string_view form;  // its name, and what stands for its value: in brackets where that may be left out
  std::string_view help;
  void (*read)(Options& options, std::string_view name, std::string_view value);

  // Without a space find returns npos, and substr then takes the whole form. So "--scene NAME"
  // gives --scene, and "--headless" stays as it is.
  std::string_view Name() const { return form.substr(0, form.find(' ')); }
};

// For a value that is kept as it is, and for an option without one.
template <auto Field>
void Keep(Options& options, std::string_view name, std::string_view value) {
  // The field's type picks the branch at compile time. field is a reference, so decltype yields
  // bool& and the comparisons must name the reference too. Numbers go through int even where the
  // field is a long, as frames is. In an optional field zero still counts as given: --seed 0 isn't
  // the same as no --seed.
  auto& field = options.*Field;
  if constexpr (std::same_as<decltype(field), bool&>) {
    field = true;
  } else if constexpr (std::same_as<decltype(field), std::string&>) {
    field = value;
  } else if (const auto number = Numbers::Read<int>(value); number && *number >= 0) {
    field = *number;
  } else {
    throw std::invalid_argument(fmt::format("{} needs a whole number.", name));
  }
}

// The course must not stay empty here, because an empty one means elsewhere that no tour is
// wanted.
void ReadTour(Options& options, std::string_view, std::string_view name) {
  options.course = name.empty() ? kAllCourses : name;
}

void ReadParty(Options& options, std::string_view, std::string_view mode) {
  if (mode != "raid" && mode != "duel") throw std::invalid_argument("--party needs raid or duel.");
  options.party = mode;
}

// Splits at the first equals sign, so a value may contain more of them: Rpc.A=b=c gives the key
// Rpc.A and the value b=c. Whether the key exists is found out when the settings are applied.
// Repeated keys all stay in the list, in the order given.
void ReadSetting(Options& options, std::string_view, std::string_view setting) {
  const std::size_t equals = setting.find('=');
  if (equals == std::string_view::npos) throw std::invalid_argument("--set needs KEY=VALUE. Try --help.");
  options.settings.push_back({std::string(setting.substr(0, equals)), std::string(setting.substr(equals + 1))});
}

// The form steers the reading as well as the help. A space in it means that the option takes a
// value, and a closing bracket at its end that the value may be left out, so a new entry must keep
// to this spelling.
constexpr Option programOptions[] = {
    {"--headless", "without a window; signs a character in and goes on running", Keep<&Options::headless>},
    {"--gallery", "shows all kinds of widgets", Keep<&Options::gallery>},
    {"--scene NAME", "puts the player's character into a battlefield, such as Battle_FishMarket",
     Keep<&Options::scene>},
    {"--play STAGE",
     R"(a new character fights a stage, such as 10101, on auto battle, and ends; with --headless as fast as
                   it goes. --set IngameTestManagerSetting.ChrLevel=5 and the like choose who fights)",
     Keep<&Options::play>},
    {"--party MODE", "fights a raid or a duel with other players on auto battle, or with rivals, and ends", ReadParty},
    {"--players N", "how many there are in the raid; without it four", Keep<&Options::players>},
    {"--name NAME", "the user's name, and that of his character, for --party", Keep<&Options::name>},
    {"--tour [NAME]",
     R"(plays a course by touches on the screens, such as a new player's first-day, and ends: as fast as it
                   goes where there is no display. Without a name it plays all, and tells which screens it hasn't come
                   by)",
     ReadTour},
    {"--requests", "plays a day by requests, without a window, and prints what they change", Keep<&Options::requests>},
    {"--courses", "lists the short courses", Keep<&Options::courses>},
    {"--pictures DIR",
     R"(saves a picture of each screen of a course, of each kind of screen where all are played, or of each
                   second of a fight, which goes as fast as it can with --play. tools/looks/film makes sheets of fights,
                   tools/party.py those of parties)",
     Keep<&Options::pictures>},
    {"--random N",
     R"(plays N minutes of the game at random, as fast as it goes: touches anywhere, connections that break,
                   pauses; it fails when the player can't go on)",
     Keep<&Options::random>},
    {"--seed N", "begins the battle, or random play, with the same random numbers", Keep<&Options::seed>},
    {"--picture FILE", "saves the last of --frames N as PNG, in the size of --set screen=...", Keep<&Options::picture>},
    {"--server URL", "where the version document is; without it a stand-in server runs in the client's process",
     Keep<&Options::server>},
    {"--days N", "sets the stand-in server's clock N days ahead, to see what another day brings", Keep<&Options::days>},
    {"--frames N", "ends after N frames; without it Ctrl-C ends the client", Keep<&Options::frames>},
    {"--help", "shows this", Keep<&Options::help>},
    {"--set KEY=VALUE", "sets one of:", ReadSetting}};

}  // namespace

std::string Usage() {
  std::string text = R"(client [OPTION]...
Without options it is the game, with servers of its own. Pictures without a display need SDL_VIDEODRIVER=offscreen in the
environment.
)";
  // --set has to remain the last program option, since its help ends in "sets one of:" and the
  // device settings printed next continue that sentence.
  for (const Option& option : programOptions) text += fmt::format("  {:<16} {}\n", option.form, option.help);
  for (const DeviceSetting& setting : deviceSettings) text += fmt::format("    {:<10} {}\n", setting.key, setting.help);
  return text +
         "    TYPE.FIELD any field of a manager's settings, such as GameManagerSetting.FrameRate=30\n"
         "    Peer.NAME  what this client and its servers must agree on, such as Peer.StringModulus=251\n"
         "    Rpc.NAME   any other property of the connections, such as Rpc.Trace.Network=2\n";
}

// Reads all arguments first and checks combinations afterwards, so the order of the options
// doesn't matter for these checks. Index 0 is skipped, being the program's name.
Options ReadOptions(int count, const char* const* arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view name = arguments[i];
    const auto option = std::ranges::find(programOptions, name, &Option::Name);
    if (option == std::end(programOptions)) {
      throw std::invalid_argument(fmt::format("There is no option {}. Try --help.", name));
    }
    // Two dashes mark the next option. A single one doesn't, so in "--seed -5" the -5 is taken as
    // the value and then refused by Keep.
    const bool isFollowed = i + 1 < count && !std::string_view(arguments[i + 1]).starts_with("--");
    // A form that equals the name has no value. A required value is taken whatever it looks like,
    // while an optional one gives way to a following option: "--tour --pictures out" reads an
    // empty name for the tour and leaves --pictures for the next round.
    const bool hasValue = option->form != name && (isFollowed || !option->form.ends_with(']'));
    // Moves i onto the value, so that the loop doesn't read it as an option as well. This happens
    // only where hasValue is true, which the order of the two conditions ensures.
    if (hasValue && ++i == count) throw std::invalid_argument(fmt::format("{} needs a value. Try --help.", name));
    option->read(options, name, hasValue ? arguments[i] : "");
  }
  // Has to come before the checks below, so that --requests is refused together with --picture or
  // --pictures just as --headless is.
  if (options.requests) options.headless = true;
  // IsTrial is true for --party as well; the test for an empty party is what lets its players name
  // a common server.
  if (options.IsTrial() && options.party.empty() && !options.server.empty()) {
    throw std::invalid_argument(
        "--tour, --requests, --play and --random have a server of their own: they don't go with --server.");
  }
  if (options.days > 0 && !options.server.empty()) {
    throw std::invalid_argument("--days is for the stand-in server: it doesn't go with --server.");
  }
  const bool isCourse = !options.course.empty();
  if (isCourse && (options.play || !options.scene.empty())) {
    throw std::invalid_argument("A tour by touches doesn't go with --play or --scene.");
  }
  // This asks whether --frames was given, not how large it is.
  const bool hasLastFrame = options.frames && !options.headless && !isCourse && !options.random;
  if (!options.picture.empty() && !hasLastFrame) {
    throw std::invalid_argument("--picture needs --frames, without --headless, --tour or --random.");
  }
  if (!options.pictures.empty() && ((!isCourse && !options.play && options.party.empty()) || options.headless)) {
    throw std::invalid_argument("--pictures needs --tour, --play or --party, without --headless.");
  }
  return options;
}

// Works in the order of the command line, so the last of several equal keys wins. Other keys are
// passed over in silence and left to ApplyManagerSettings. Face takes the screen's size and the
// content folder when it is built, so these settings must be applied before that.
void ApplyDeviceSettings(const Options& options) {
  for (const auto& [key, value] : options.settings) {
    if (const DeviceSetting* setting = FindDeviceSetting(key)) setting->apply(World::Current(), key, value);
  }
}

// The dot at the end keeps a scope from matching longer names: "Rpc." doesn't match RpcMX.A, which
// has an entry of its own. StringXor has no dot, so whatever begins with it matches.
static bool IsOfConnections(std::string_view key) {
  constexpr std::string_view kScopes[] = {"Rpc.", "RpcMX.", "RpcSSL.", "Peer.", "Device.", "StringXor"};
  return std::ranges::any_of(kScopes, [key](std::string_view scope) { return key.starts_with(scope); });
}

// Looks for the tree whose top object holds Global, and changes or adds setting components there.
// Without such a tree the first key to apply throws; where there is no key to apply, its absence
// does no harm.
void ApplyManagerSettings(const Options& options, const std::vector<Ref<SceneObject>>& trees) {
  const auto root =
      std::ranges::find_if(trees, [](const auto& tree) { return static_cast<bool>(tree->template Get<Global>()); });
  const auto apply = [&](const std::string& key, const std::string& value, bool isOfRunTime) {
    // Without a dot, find gives npos, which is cut down to the key's length: the whole key is then
    // the type's name and isNamed is false. In GameManagerSetting.FrameRate the dot is at 18, so
    // the type is the first 18 characters and the field begins at 19.
    const std::size_t dot = std::min(key.find('.'), key.size());
    const ComponentType* type =
        isOfRunTime ? &RegisteredType<NetworkManagerSetting>() : FindComponentType(key.substr(0, dot));
    const bool isNamed = isOfRunTime || dot < key.size();
    // The test for ManagerSetting keeps --set away from all other component types, which
    // FindComponentType may find by name too. type is tested for null first, as the next condition
    // uses it.
    if (!type || !type->Is(RegisteredType<ManagerSetting>()) || !isNamed || root == trees.end()) {
      throw std::invalid_argument(fmt::format("There is no setting {}. Try --help.", key));
    }
    Ref<Component> setting;
    // Goes on after a match, so where several components fit, the last one gets the value. A
    // component of a type derived from the named one fits as well.
    for (const Ref<ManagerSetting>& candidate : (*root)->GetAllBelow<ManagerSetting>(Visit::All)) {
      if (candidate->Type().Is(*type)) setting = candidate;
    }
    if (!setting) setting = (*root)->Add(*type);
    if (isOfRunTime) {
      // The key goes in whole, with its scope: Rpc.Trace.Network=2 is added as just that text and
      // isn't split at a dot.
      CastTo<NetworkManagerSetting>(setting)->Properties.push_back(fmt::format("{}={}", key, value));
    } else {
      SetField(*setting, key.substr(dot + 1), value);
    }
  };
  // Properties of connections are added to a list that another setting may replace, so they come last.
  for (const bool isOfRunTime : {false, true}) {
    // A key that isn't a device setting matches isOfRunTime in exactly one of the two rounds, so
    // it is applied once. Within a round the order of the command line holds.
    for (const auto& [key, value] : options.settings) {
      if (!FindDeviceSetting(key) && IsOfConnections(key) == isOfRunTime) apply(key, value, isOfRunTime);
    }
  }
}
