// Shapes the face of a player's character, and shows it before, frozen in its new shape, and moving with it:
//   faces FOLDER Melee                        a sample shape; also Tanker and Gunner
//   faces FOLDER Melee "Bip001 Head" .9 1 1   how much larger a bone makes what hangs on it, by its three axes
//   faces FOLDER touches                      as a finger shapes it: before, the cheek that is held, after, undone
//                                             and done again, and a preset
// The picture is FOLDER/Melee.png. The skin info file, which gives the shaped face its bones back, lies below FOLDER
// too (MeshConverter.h); a class that has none gets that of its model. It needs no display.
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/customiser/CustomCharacterInfo.h"
#include "engine/animation/AnimatorController.h"
#include "tools/looks/MeshConverter.h"
#include "tools/looks/SampleFace.h"
#include "tools/looks/Stage.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

namespace fs = std::filesystem;

struct Shape {
  std::string bone;
  Vector3 size;
};

Ref<SkinnedRenderer> FindFace(const Character& character) {
  const auto& parts = character.Part->characterPartInfos;
  return std::ranges::find(parts, "Face", &CharacterPartInfo::partName)->partObject->GetBelow<SkinnedRenderer>();
}

// Moves as its class does, and stands at rest while its face is frozen.
Ref<AnimatorController> MakeController(const Character& character) {
  const Ref<AnimatorController> own = character.Animation->BaseAnimator->Controller();
  const std::string folder = fs::path(character.ResourcePath).parent_path();
  const std::string text = R"({"like": ")" + folder + "/" + own->Name() + R"(", "bools": ["isDisableAnim"], "states": {
    "Rest": {"from": ["any when isDisableAnim in 0.2"], "to": ["Alive when !isDisableAnim in 0.2"]}}})";
  const auto read = [](std::string_view path) {
    std::ifstream file(fmt::format("{}/resources/{}.animator", CONTENT_FOLDER, path));
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  auto made =
      std::make_unique<AnimatorController>("Preview", text, read, [&](std::string_view) { return own->motions; });
  const Ref<AnimatorController> controller = made.get();
  Engine::KeepAsset(std::move(made));
  return controller;
}

void ShowFace(const std::string& folder, int kind, const std::vector<Shape>& shapes) {
  constexpr int characters[] = {1, 3, 2};
  const std::string name = fs::path(MeshConverter::kFiles[kind]).stem();
  RegisterComponent<MeshConverter>();
  Stage stage(folder, "Battle_Cliffs");
  CharacterRequest request;
  request.id = characters[kind];
  const Ref<Character> one = stage.Add(request, 0);
  const Ref<Animator> animator = one->Animation->BaseAnimator;
  const Ref<SkinnedRenderer> face = FindFace(*one);
  animator->SetController(MakeController(*one));
  Sheet sheet(3, 2, 2, true);
  const auto look = [&](float seconds) {
    stage.Run(seconds);
    const Vector3 head = one->Host()->Position() - stage.middle() + Vector3{0, 1.25f, 0};
    stage.Look(head + Vector3{-0.5f, 0.1f, -2.2f}, head, 28);
    sheet.Add(stage.Picture());
  };
  look(1);

  const Ref<MeshConverter> converter = SceneObject::Create("Converter")->Add<MeshConverter>();
  converter->characterIndex = kind;
  converter->chr1 = animator->Host();
  converter->face = face->Host();
  if (!fs::exists(converter->SkinInfoPath())) converter->ExportSkinInfo(*face->mesh);
  const auto stretch = [&](bool isShaped) {
    for (const Shape& shape : shapes) {
      const Ref<SceneObject> bone = animator->Host()->FindBelow(shape.bone, Visit::All);
      if (!bone) throw std::runtime_error("There is no bone " + shape.bone);
      bone->SetLocalScale(isShaped ? shape.size : Vector3{1, 1, 1});
    }
  };
  stretch(true);
  converter->processBake();
  look(1.1f);
  stretch(false);
  converter->LoadMesh(face->Host());
  converter->AnimControll(false);
  look(0.5f);
  animator->SetTrigger(NameHash("Victory"));
  for (int i = 0; i < 3; ++i) look(0.35f);
  stage.Save(sheet.picture(), name);
}

void ShowTouches(const std::string& folder) {
  RegisterComponent<CustomizerHost>();
  Stage stage(folder, "Battle_Cliffs");
  CharacterRequest request;
  request.id = 2;
  const Ref<Character> one = stage.Add(request, 0, 0, 0);
  AddCheeks(*one, *FindFace(*one));
  stage.Look({0, 1, 2}, {0, 1, 0});
  const Ref<CustomizerHost> host = SceneObject::Create("Host")->Add<CustomizerHost>();
  if (!host->Open(one->Host())) throw std::runtime_error("The face can't be shaped; the log above says why.");
  CharacterCustomizer& customizer = host->Customizer();
  Sheet sheet(3, 2, 2, true);
  const auto look = [&] {
    stage.Run(0.1f);
    sheet.Add(stage.Picture());
  };
  const auto touch = [&](Touch::Phase phase, Vector2 place) {
    Inputs().touches.push_back({0, phase, place});
    stage.Run(0.01f);
  };
  customizer.BeginZoomIn();
  stage.Run(1);
  look();
  stage.Run(0.01f);  // in which the screen gets its own size back
  const Ref<SceneObject> cheek = one->Host()->FindBelow("Face_L_Cheek");
  const Vector3 seen = customizer.CustomizerCamera()->WorldToScreenPoint(cheek->Position());
  touch(Touch::Phase::Down, {seen.x, seen.y});
  touch(Touch::Phase::Moved, {seen.x + 500, seen.y - 150});
  look();
  touch(Touch::Phase::Up, {seen.x + 500, seen.y - 150});
  customizer.DeselectBones();
  look();
  customizer.History()->Undo();
  look();
  customizer.History()->Redo();
  look();
  customizer.CustomInfo()->UpdatePreset(1);
  look();
  stage.Save(sheet.picture(), "touches");
}

float ReadNumber(const std::string& text) {
  char* end = nullptr;
  const float number = std::strtof(text.c_str(), &end);
  if (text.empty() || *end || !std::isfinite(number)) throw std::runtime_error("'" + text + "' is no number.");
  return number;
}

}  // namespace

int main(int count, char** words) try {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  const std::vector<std::string> rest(words + 1, words + count);
  if (rest.size() == 2 && rest[1] == "touches") {
    fs::create_directories(rest[0]);
    return ShowTouches(rest[0]), 0;
  }
  const auto kind =
      rest.size() < 2 ? std::end(MeshConverter::kFiles) : std::ranges::find(MeshConverter::kFiles, rest[1] + ".sif");
  if (kind == std::end(MeshConverter::kFiles) || rest.size() % 4 != 2) {
    return std::fputs("faces FOLDER Tanker|Gunner|Melee [BONE X Y Z]... or faces FOLDER touches\n", stderr), 1;
  }
  std::vector<Shape> shapes;
  for (std::size_t i = 2; i < rest.size(); i += 4) {
    shapes.push_back({rest[i], {ReadNumber(rest[i + 1]), ReadNumber(rest[i + 2]), ReadNumber(rest[i + 3])}});
  }
  if (shapes.empty()) shapes = {{"Bip001 Head", {0.86f, 0.98f, 1}}};
  fs::create_directories(rest[0]);
  fs::current_path(rest[0]);  // below which the skin info files lie
  ShowFace(".", static_cast<int>(kind - std::begin(MeshConverter::kFiles)), shapes);
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
