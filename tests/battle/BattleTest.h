/*
 * Sets up a world with managers, tables and a few bundles, in which battle tests can run frames
 * and ask for characters. The constructor prepares everything in a fixed order. A test then starts
 * a request with `Ask` or `AskMonster`, which returns at once, and runs frames with `RunUntil`
 * until the shared `Given` counts an answer. The tables are read once for the process, while the
 * world is new for each test.
 */
#pragma once
#include "app/Managers.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "tables/TableText.h"
#include "tools/content/LocalContent.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <unistd.h>

// A client without a server, with the sample game's tables and those of its templates that a test asks for.
class BattleTest : public testing::Test {
 protected:
  BattleTest() {
    // Clears what an earlier run with the same process id may have left.
    std::filesystem::remove_all(folder_);
    world.files.contentFolder = CONTENT_FOLDER;
    world.files.dataFolder = folder_.string();
    RegisterAllTypes();
    SetUpdateOrder();
    // Set before `Global` is added below, and the frame after that lets it start up before
    // `DataManager` is used.
    Global::ManagerMakers = AllManagers();
    SceneObject::Create("Global")->Add<Global>();
    world.RunFrame(0.02);
    ReadSampleTables();
    Global::DataManager()->TablesRead();
    std::vector<Bundle::Entry> places;  // nobody looks or listens
    for (const auto& place : std::filesystem::directory_iterator(std::string(CONTENT_FOLDER) + "/resources/Scenes")) {
      if (place.path().extension() == ".glb" || place.path().extension() == ".json")
        places.push_back({place.path().stem(), Bundle::Template, R"({"name": "Place"})"});
    }
    AddBundle("Scenes", places);
    AddBundle("Music", {{"Battle", Bundle::Template, R"({"name": "Battle"})"},
                        {"Arena", Bundle::Template, R"({"name": "Arena"})"}});
    std::vector<Bundle::Entry> sounds;
    for (const auto& sound : std::filesystem::directory_iterator(CONTENT_FOLDER "/resources/Sounds"))
      sounds.push_back(ReadAsset(sound.path().stem(), sound));
    AddBundle("Sounds", sounds);
    std::vector<Bundle::Entry> effects;
    for (const char* name : {"HitSpark", "HeavyHit", "Dust"})
      effects.push_back(ReadAsset(name, fmt::format("{}/resources/Effects/{}.json", CONTENT_FOLDER, name)));
    AddBundle("Effects", effects);
  }
  ~BattleTest() override {
    // These flags are static and outlive the world, so the next test would otherwise begin in a
    // running game.
    Global::IsGameStart = Global::IsGameOver = false;
    std::filesystem::remove_all(folder_);
  }

  static void ReadSampleTables() {
    static bool isRead = false;
    // The flag is set before the reading starts, so a second call never reads again.
    if (!std::exchange(isRead, true)) ReadAllTables(CONTENT_FOLDER);
  }

  // Makes a folder of the content known, as if it had been downloaded: "Monsters/ReefCrab". Most tests need no looks.
  static void AddContent(const std::string& folder, bool withLooks = false) {
    AddContentFolder(CONTENT_FOLDER "/resources", folder, withLooks);
  }

  // Frames of 20 ms.
  void Run(double seconds) {
    // Whatever is above zero runs at least one frame. As 0.02 has no exact binary form, a
    // remainder may add one frame more, so tests shouldn't count on an exact number.
    for (; seconds > 0; seconds -= 0.02) world.RunFrame(0.02);
  }
  void RunUntil(const std::function<bool()>& condition) {
    // Gives up after 2000 frames, which are 40 s of game time. The condition is asked again at the
    // end, so it must be one that stays true and may be asked repeatedly. A failure is reported
    // but doesn't stop the caller.
    for (int frame = 0; !condition() && frame < 2000; ++frame) {
      world.RunFrame(0.02);
      std::this_thread::sleep_for(std::chrono::milliseconds(frame < 100 ? 0 : 1));  // loads run beside it
    }
    EXPECT_TRUE(condition());
  }

  static CharacterManager& characters() { return *Global::CharacterManager(); }

  // What a request has given so far.
  struct Given {
    Ref<Character> character;
    // Tells that an answer came, whatever it brought, and shows if it came more than once.
    int count = 0;
  };
  std::shared_ptr<Given> Ask(const CharacterRequest& request, Task* task = nullptr) {
    const auto given = std::make_shared<Given>();
    const Task started = Global::StartCoroutine(characters().GetCharacterObject(request, Take(given)));
    if (task) *task = started;
    return given;
  }
  std::shared_ptr<Given> AskMonster(int id, int statID) {
    const auto given = std::make_shared<Given>();
    Global::StartCoroutine(characters().GetMonsterObject(id, statID, Take(given)));
    return given;
  }
  static CharacterManager::Give Take(const std::shared_ptr<Given>& given) {
    // The callback shares ownership of `given`, so a late answer still has a place to go when the
    // test has let go of it.
    return {&characters(), [given](const Ref<Character>& character) {
              given->character = character;
              ++given->count;
            }};
  }

  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("battle-test-" + std::to_string(getpid()));
  World world;
};
