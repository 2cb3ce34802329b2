// Draws characters as the game dresses and moves them: looks-pictures FOLDER [NAME...], into FOLDER/NAME.png. Without a
// name: all that are listed at the end. It needs no display.
#include "app/Managers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/SpawnPoint.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "render/BackEnd.h"
#include "render/Window.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"
#include "tables/TableText.h"
#include "tools/content/LocalContent.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <thread>

namespace fs = std::filesystem;

namespace {

constexpr int kWidth = 1600, kHeight = 900;
const fs::path kContent = CONTENT_FOLDER;

std::string ReadFile(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

void ReadTables() {
  std::vector<const TableFile*> files(TableFilesInLoadOrder().begin(), TableFilesInLoadOrder().end());
  files.push_back(&TBL::AiMonsterInfoTable::file);  // which otherwise comes from the game server
  for (const TableFile* file : files) {
    const std::string text = ReadFile(kContent / "tables" / (std::string(file->name) + ".json"));
    ReadTableFile(*file, PackTableText(*file, text, "eng"));
  }
  Global::DataManager()->TablesRead();
}

class Stage {
 public:
  Stage(std::string folder) : window_("looks", kWidth, kHeight, true), folder_(std::move(folder)) {
    world_.files.dataFolder = (fs::temp_directory_path() / "client-looks").string();
    world_.files.contentFolder = kContent;
    RegisterAllTypes();
    SetUpdateOrder();
    Global::ManagerMakers = AllManagers();
    backEnd_ = std::make_unique<Render::BackEnd>(kContent);
    SceneObject::Create("Global")->Add<Global>();
    world_.RunFrame(0);
    KeepAcrossScenes(Global::SceneObject());
    Global::GameManager()->Setting()->_forceUseLocalMonsterAITable = true;
    ReadTables();
    AddAllContent(kContent / "resources");
    Global::StartCoroutine([]() -> Task { co_await std::make_shared<SceneLoad>("Battle_FishMarket"); }());
    RunUntil([] { return Level::IngameManager() != nullptr; });
    battle().CharacterSpawnPointManager->SetSpawnPoints();
    middle_ = battle().BlueTeamSpawnPoint->GetSpawnPosition();
    Global::IsGameStart = true;
    battle().SetIsInBattle(true);
    Run(0.1f);
  }

  static IngameManager& battle() { return *Level::IngameManager(); }

  void Run(float seconds) {
    for (; seconds > 0; seconds -= 1.0f / 60) world_.RunFrame(1.0 / 60);
  }
  void RunUntil(const std::function<bool()>& condition) {
    for (int frame = 0; !condition(); ++frame) {
      if (frame > 5000) throw std::runtime_error("Something didn't load; the log above may say what.");
      world_.RunFrame(1.0 / 60);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  // At a place beside the middle of the stage, looking to the camera.
  Ref<Character> Add(const CharacterRequest& request, float x, float z = 0, float turn = 180) {
    const auto made = std::make_shared<std::pair<Ref<Character>, bool>>();
    const CharacterManager::Give give{Global::CharacterManager(),
                                      [made](const Ref<Character>& one) { *made = {one, true}; }};
    Global::StartCoroutine(Global::CharacterManager()->GetCharacterObject(request, give));
    RunUntil([&] { return made->second; });
    return Enter(made->first, CharacterTeam::BlueTeam, x, z, turn);
  }
  Ref<Character> AddMonster(int id, float x, float z = 0, float turn = 180) {
    const auto made = std::make_shared<std::pair<Ref<Character>, bool>>();
    const CharacterManager::Give give{Global::CharacterManager(),
                                      [made](const Ref<Character>& one) { *made = {one, true}; }};
    Global::StartCoroutine(Global::CharacterManager()->GetMonsterObject(id, 101, give));
    RunUntil([&] { return made->second; });
    return Enter(made->first, CharacterTeam::RedTeam, x, z, turn);
  }

  void Look(float distance, float height, float at, float side = 0) {
    if (battle().PlayerCamera) SetEnabled(battle().PlayerCamera, false);
    const Ref<Camera> camera = Camera::Main();
    camera->fieldOfView = 35;
    const Vector3 eye = middle_ + Vector3{side, height, -distance}, to = middle_ + Vector3{0, at, 0};
    camera->Host()->SetPosition(eye);
    camera->Host()->SetRotation(LookRotation(to - eye, {}));
  }

  void Shoot(const std::string& name) {
    backEnd_->Draw();
    Render::WritePng(window_.Shot(), folder_ + "/" + name + ".png");
  }

  const Vector3& middle() const { return middle_; }

 private:
  Ref<Character> Enter(const Ref<Character>& character, CharacterTeam team, float x, float z, float turn) {
    if (!character) throw std::runtime_error("The content lacks a character.");
    character->characterTeam = team;
    SetActive(character, true);
    character->Host()->SetPosition(middle_ + Vector3{x, 0, z});
    character->Host()->SetRotation(FromEuler({0, turn, 0}));
    character->InitializeForIngame();
    if (team == CharacterTeam::RedTeam) {
      battle().EnemySummons.push_back(character);
    } else if (!battle().PlayerCharacter) {
      battle().PlayerCharacter = character;
    } else {
      battle().AllyCompanions.push_back(character);
    }
    battle().UpdateAllCharacters();
    return character;
  }

  World world_;
  Render::Window window_;
  std::unique_ptr<Render::BackEnd> backEnd_;
  std::string folder_;
  Vector3 middle_;
};

CharacterRequest Request(int id) {
  CharacterRequest request;
  request.id = id;
  request.level = 5;
  return request;
}

// Side by side, as wide as they are told.
void ShowRow(Stage& stage, const std::string& name, float wide, std::size_t count,
             const std::function<void(std::size_t index, float x)>& add, float height = 0.8f) {
  const float first = -wide * static_cast<float>(count - 1) / 2;
  for (std::size_t i = 0; i < count; ++i) add(i, first + wide * static_cast<float>(i));
  stage.Look(wide * static_cast<float>(count) * 0.9f + 1.5f, height * 2, height);
  stage.Run(1.5f);
  stage.Shoot(name);
}

void ShowCast(Stage& stage, const std::string& name, bool isCompanions) {
  std::vector<int> ids;
  for (const auto& row : TBL::CharacterTable::Character::Rows()) {
    if ((row.Character_division == 2) == isCompanions) ids.push_back(row.character_id);
  }
  ShowRow(stage, name, 1.3f, ids.size(), [&](std::size_t i, float x) { stage.Add(Request(ids[i]), x); });
}

void ShowMonsters(Stage& stage, const std::string& name, bool isBosses) {
  std::vector<int> ids;
  for (const auto& row : TBL::MonsterTable::Monster::Rows()) {
    if ((row.MonsterType >= 3) == isBosses) ids.push_back(row.Monster_ID);
  }
  ShowRow(
      stage, name, isBosses ? 5.f : 2.f, ids.size(), [&](std::size_t i, float x) { stage.AddMonster(ids[i], x); },
      isBosses ? 2.5f : 0.8f);
}

// A blow, every 0.05 seconds.
void ShowBlow(Stage& stage, const std::string& name, int id) {
  const Ref<Character> hero = stage.Add(Request(id), -0.6f, 0, 90);
  stage.AddMonster(1001, 0.6f, 0, -90);
  stage.Look(4, 1.6f, 0.8f, 1.5f);
  stage.Run(1);
  hero->Battle->RunAttack("MeleeAttack", true);
  for (int i = 1; i <= 8; ++i) {
    stage.Run(0.05f);
    stage.Shoot(name + std::to_string(i));
  }
}

// Effects of a list, each on somebody.
void ShowEffects(Stage& stage, const std::string& name, const std::vector<std::string>& effects) {
  ShowRow(stage, name, 2, effects.size(), [&](std::size_t i, float x) {
    const Ref<Character> on = stage.Add(Request(2), x);
    Instantiate(Global::ResourceManager()->LoadAsset<SceneObject>("Effects/" + effects[i], false),
                on->Battle->CenterTransform());
  });
}

struct Sample {
  std::string name;
  void (*show)(Stage& stage, const std::string& name);
};

const Sample samples[] = {
    {"players", [](Stage& stage, const std::string& name) { ShowCast(stage, name, false); }},
    {"companions", [](Stage& stage, const std::string& name) { ShowCast(stage, name, true); }},
    {"monsters", [](Stage& stage, const std::string& name) { ShowMonsters(stage, name, false); }},
    {"bosses", [](Stage& stage, const std::string& name) { ShowMonsters(stage, name, true); }},
    {"blow", [](Stage& stage, const std::string& name) { ShowBlow(stage, name, 2); }},
    {"auras",
     [](Stage& stage, const std::string& name) {
       ShowEffects(stage, name, {"AttackUp", "Weaken", "Stun", "Provoke", "Burning", "Shield", "Bind"});
     }},
};

}  // namespace

int main(int count, char** words) try {
  if (count < 2) return std::fputs("looks-pictures FOLDER [NAME...]\n", stderr), 1;
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  const std::vector<std::string> names(words + 2, words + count);
  fs::create_directories(words[1]);
  for (const Sample& sample : samples) {
    if (!names.empty() && !std::ranges::count(names, sample.name)) continue;
    Stage stage(words[1]);
    sample.show(stage, sample.name);
  }
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
