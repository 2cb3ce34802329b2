/*
 * Sets up a running battle without a server and takes pictures of it. The constructor boots the
 * client on local content, loads a scene and starts the battle; after that characters are added,
 * time is run, the camera is placed and pictures are drawn. Places are given relative to middle_,
 * a point near the blue team's spawn point. Loading is spread over frames, so whatever waits for
 * it runs the world through RunUntil. Sheet puts several shrunken pictures into one.
 */
#include "tools/looks/Stage.h"

#include "app/Managers.h"
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/Level.h"
#include "battle/level/SpawnPoint.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Template.h"
#include "engine/graphics/Camera.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"
#include "tools/content/LocalContent.h"

#include <algorithm>
#include <filesystem>
#include <thread>

namespace fs = std::filesystem;

namespace {

const fs::path kContent = CONTENT_FOLDER;

}  // namespace

Stage::Stage(std::string folder, const std::string& scene) : window_("looks", kWidth, kHeight, true), folder_(folder) {
  // The process id keeps runs at the same time out of each other's folder, which the destructor
  // removes.
  world_.files.dataFolder = (fs::temp_directory_path() / ("client-looks-" + std::to_string(getpid()))).string();
  world_.files.contentFolder = kContent;
  world_.builtIn = PackBuiltIn(kContent);
  RegisterAllTypes();
  SetUpdateOrder();
  Global::ManagerMakers = AllManagers();
  backEnd_ = std::make_unique<Render::BackEnd>(kContent);
  SceneObject::Create("Global")->Add<Global>();
  // A frame without length lets the new object start before its managers are used below.
  world_.RunFrame(0);
  // The scene loaded further down would otherwise take the managers with it.
  KeepAcrossScenes(Global::SceneObject());
  Global::GameManager()->Setting()->_forceUseLocalMonsterAITable = true;
  ReadAllTables(kContent);
  Global::DataManager()->TablesRead();
  AddAllContent(kContent / "resources");
  // The name is a parameter and not a capture: a coroutine keeps copies of its parameters, while
  // captures would vanish with the temporary lambda.
  Global::StartCoroutine([](std::string name) -> Task { co_await std::make_shared<SceneLoad>(name); }(scene));
  RunUntil([] { return Level::IngameManager() != nullptr; });
  battle().CharacterSpawnPointManager->SetSpawnPoints();
  middle_ = battle().BlueTeamSpawnPoint->GetSpawnPosition() + Vector3{0, -0.5f, 5};
  Global::IsGameStart = true;
  battle().SetIsInBattle(true);
  Run(0.1f);
}

Stage::~Stage() { fs::remove_all(world_.files.dataFolder); }

IngameManager& Stage::battle() { return *Level::IngameManager(); }

void Stage::Run(float seconds) {
  // Rounds up to whole frames: 0.02 seconds run two, and zero runs none.
  for (; seconds > 0; seconds -= 1.0f / 60) world_.RunFrame(1.0 / 60);
}

void Stage::RunUntil(const std::function<bool()>& condition) {
  for (int frame = 0; !condition(); ++frame) {
    // By then about 83 seconds of game time have passed, and at least 5 real ones because of the
    // pause.
    if (frame > 5000) throw std::runtime_error("Something didn't load; the log above may say what.");
    world_.RunFrame(1.0 / 60);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

Ref<Character> Stage::Add(const CharacterRequest& request, float x, float z, float turn) {
  // Shared with the callback, so that it stays valid even if RunUntil throws first. The flag tells
  // "no answer yet" from "answered with nothing", which Enter reports.
  const auto made = std::make_shared<std::pair<Ref<Character>, bool>>();
  const CharacterManager::Give give{Global::CharacterManager(),
                                    [made](const Ref<Character>& one) { *made = {one, true}; }};
  Global::StartCoroutine(Global::CharacterManager()->GetCharacterObject(request, give));
  RunUntil([&] { return made->second; });
  return Enter(made->first, CharacterTeam::BlueTeam, x, z, turn);
}

Ref<Character> Stage::AddMonster(int id, float x, float z, float turn) {
  const auto made = std::make_shared<std::pair<Ref<Character>, bool>>();
  const CharacterManager::Give give{Global::CharacterManager(),
                                    [made](const Ref<Character>& one) { *made = {one, true}; }};
  const auto row = TBL::MonsterTable::Monster::Find(id);
  // A monster without a row is still asked for, with 101 in place of its Summon_Stat_ID.
  Global::StartCoroutine(Global::CharacterManager()->GetMonsterObject(id, row ? row->Summon_Stat_ID : 101, give));
  RunUntil([&] { return made->second; });
  return Enter(made->first, CharacterTeam::RedTeam, x, z, turn);
}

// Brings a loaded character into the battle. Team, place and skills are set before it is
// initialised, and the battle's list of all characters is updated last, once it belongs to a side.
Ref<Character> Stage::Enter(const Ref<Character>& character, CharacterTeam team, float x, float z, float turn) {
  if (!character) throw std::runtime_error("The content lacks a character.");
  character->characterTeam = team;
  SetActive(character, true);
  character->Host()->SetPosition(middle_ + Vector3{x, 0, z});
  character->Host()->SetRotation(FromEuler({0, turn, 0}));
  if (const auto row = TBL::CharacterTable::Character::Find(character->characterTableIDX)) {
    SkillInfoHelper::Create(*character, row->Skill_Info);
  }
  character->InitializeForIngame();
  character->Battle->InitializeBattleState();
  if (team == CharacterTeam::RedTeam) {
    // Red ones become enemies. The first blue one is the player's character, and later blue ones
    // are companions.
    battle().EnemySummons.push_back(character);
  } else if (!battle().PlayerCharacter) {
    battle().PlayerCharacter = character;
  } else {
    battle().AllyCompanions.push_back(character);
  }
  battle().UpdateAllCharacters();
  return character;
}

void Stage::Look(const Vector3& from, const Vector3& at, float lens) {
  // The player's camera would otherwise go on steering the view.
  if (battle().PlayerCamera) SetEnabled(battle().PlayerCamera, false);
  const Ref<Camera> camera = Camera::Main();
  camera->fieldOfView = lens;
  camera->Host()->SetPosition(middle_ + from);
  // Both points count from middle_, so it drops out of the direction. They must differ, or there
  // is no direction to look in.
  camera->Host()->SetRotation(LookRotation(at - from, {}));
}

Render::Picture Stage::Picture(int width, int height) {
  world_.thisDevice.screenWidth = width;  // the game chose a smaller picture for this device
  world_.thisDevice.screenHeight = height;
  backEnd_->Draw();
  return window_.Shot();
}

void Stage::Save(const Render::Picture& picture, const std::string& name) const {
  Render::WritePng(picture, folder_ + "/" + name + ".png");
}

// ---- Sheets

Sheet::Sheet(int columns, int rows, int part, bool square)
    : columns_(columns),
      part_(part),
      width_((square ? Stage::kHeight : Stage::kWidth) / part),
      height_(Stage::kHeight / part) {
  picture_.width = columns * width_;
  picture_.height = rows * height_;
  // Four bytes for each pixel; places that are never filled stay zero.
  picture_.pixels.resize(static_cast<std::size_t>(picture_.width) * static_cast<std::size_t>(picture_.height) * 4);
}

// The mean of the pixels that become one.
void Sheet::Add(const Render::Picture& from) {
  // Fills row by row: with 3 columns, the fifth picture (count_ 4) goes to column 1 of row 1. No
  // more pictures may be added than there are places.
  const int left = count_ % columns_ * width_, top = count_ / columns_ * height_;
  ++count_;
  // Cuts equally from both sides when the part is narrower than the picture: 1280 wide, with
  // width_ 360 and part_ 2, skips 280 pixels on the left.
  const int aside = (from.width - width_ * part_) / 2;
  for (int y = 0; y < height_; ++y) {
    for (int x = 0; x < width_; ++x) {
      for (int channel = 0; channel < 4; ++channel) {
        int sum = 0;
        // Walks through the block of source pixels in one loop: with part_ 2, i = 3 is its second
        // row and second column.
        for (int i = 0; i < part_ * part_; ++i) {
          const int at = ((y * part_ + i / part_) * from.width + aside + x * part_ + i % part_) * 4 + channel;
          sum += from.pixels[static_cast<std::size_t>(at)];
        }
        const int to = ((top + y) * picture_.width + left + x) * 4 + channel;
        picture_.pixels[static_cast<std::size_t>(to)] = static_cast<std::uint8_t>(sum / (part_ * part_));
      }
    }
  }
}
