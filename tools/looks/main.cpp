// Draws characters and places as the game has them: looks-pictures FOLDER [NAME...], into FOLDER/NAME.png. Without a
// name: all that are listed at the end. "place:Battle_Mine" is one of the places, "weather:Battle_Quay" one in each
// weather, "clips:2" all motions of character 2.
// It needs no display.
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/Limbs.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/environment/UpdateEnvironment.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Template.h"
#include "engine/animation/AnimatorController.h"
#include "tables/CharacterTable.h"
#include "tables/HuntTable.h"
#include "tables/MonsterTable.h"
#include "tools/looks/Stage.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <set>

namespace {

// Everybody is asked for at the same level 5, so that requests differ by id alone.
CharacterRequest Request(int id) {
  CharacterRequest request;
  request.id = id;
  request.level = 5;
  return request;
}

std::vector<int> People(bool isCompanions) {
  std::vector<int> ids;
  for (const auto& row : TBL::CharacterTable::Character::Rows()) {
    // Division 2 marks a companion, and whatever else the column holds counts as a player.
    // Comparing the two bools lets one loop give either half, in the table's order.
    if ((row.Character_division == 2) == isCompanions) ids.push_back(row.character_id);
  }
  return ids;
}

std::vector<int> Monsters(bool isBosses) {
  std::vector<int> ids;
  for (const auto& row : TBL::MonsterTable::Monster::Rows()) {
    // Types from 3 upwards are the bosses. Each monster falls into just one of the two lists.
    if ((row.MonsterType >= 3) == isBosses) ids.push_back(row.Monster_ID);
  }
  return ids;
}

// Side by side, as wide as they are told.
template <class Add>
void ShowRow(Stage& stage, const std::string& name, float wide, std::size_t count, const Add& add,
             float height = 0.8f) {
  // The row is centred on x = 0: seven effects, 2 apart, stand from -6 to 6.
  const float first = -wide * static_cast<float>(count - 1) / 2;
  for (std::size_t i = 0; i < count; ++i) add(i, first + wide * static_cast<float>(i));
  // The camera draws back as the row grows. Seven at a width of 2 put it at 2 * 7 * 0.9 + 1.5 =
  // 14.1 before the row, looking slightly down from twice the height it aims at.
  stage.Look({0, height * 2, -(wide * static_cast<float>(count) * 0.9f + 1.5f)}, {0, height, 0});
  stage.Run(1.5f);
  stage.Shoot(name);
}

// Standing ready, and at rest as on screens.
void ShowPeople(Stage& stage, const std::string& name, bool isCompanions, bool isResting) {
  const std::vector<int> ids = People(isCompanions);
  ShowRow(stage, name, 1.3f, ids.size(), [&](std::size_t i, float x) {
    const Ref<Character> one = stage.Add(Request(ids[i]), x);
    // Only sets the trigger. The 1.5 seconds that ShowRow runs afterwards give the controller time
    // to go over into the pose.
    if (isResting) one->Animation->SetAnimatorTrigger(NameHash("PeaceIdle"), false);
  });
}

void ShowMonsters(Stage& stage, const std::string& name, bool isBosses) {
  const std::vector<int> ids = Monsters(isBosses);
  const auto add = [&](std::size_t i, float x) { stage.AddMonster(ids[i], x); };
  // Bosses need more room: 5 apart instead of 2, with the camera aimed at 2.5 instead of 0.8. As
  // ShowRow uses the height twice, its eye rises to 5 as well.
  ShowRow(stage, name, isBosses ? 5.f : 2.f, ids.size(), add, isBosses ? 2.5f : 0.8f);
}

// A blow, every 0.05 seconds.
void ShowBlow(Stage& stage, const std::string& name, int id) {
  const Ref<Character> hero = stage.Add(Request(id), -0.6f, 0, 90);
  stage.AddMonster(1001, 0.6f, 0, -90);
  stage.Look({1.5f, 1.6f, -4}, {0, 0.8f, 0});
  // Both stand for a second before the attack starts, so the sheet shows the blow alone, from 0.05
  // to 0.4 seconds after it began.
  stage.Run(1);
  hero->Battle->RunAttack("MeleeAttack", true);
  // Four by two places for the eight pictures of the loop; the two have to change together.
  Sheet sheet(4, 2, 2);
  for (int i = 1; i <= 8; ++i) {
    stage.Run(0.05f);
    sheet.Add(stage.Picture());
  }
  stage.Save(sheet.picture(), name);
}

// Effects of a list, each on somebody.
void ShowEffects(Stage& stage, const std::string& name, const std::vector<std::string>& effects) {
  ShowRow(stage, name, 2, effects.size(), [&](std::size_t i, float x) {
    // Every effect gets a character 2 of its own, so that no two of them mix on one body.
    const Ref<Character> on = stage.Add(Request(2), x);
    Instantiate(Global::ResourceManager()->LoadAsset<SceneObject>("Effects/" + effects[i], false),
                on->Battle->CenterTransform());
  });
}

// Heads that follow somebody who goes by.
void ShowLooking(Stage& stage, const std::string& name) {
  std::vector<Ref<Character>> all;
  for (int i = 0; i < 4; ++i) all.push_back(stage.Add(Request(i + 1), static_cast<float>(i) * 1.1f - 1.65f));
  // All four share this one target, so moving it once turns every head.
  const Ref<SceneObject> target = SceneObject::Create("Target");
  for (const Ref<Character>& one : all) {
    one->Animation->SetLookAtTarget(target);
    one->Animation->EnableHeadLook(true);
  }
  stage.Look({0, 1.5f, -5}, {0, 0.9f, 0}, 28);
  Sheet sheet(1, 3, 2);
  // It goes by from high on the left to low on the right, at z = -3, between the people and the
  // camera at z = -5.
  for (const Vector3 place : {Vector3{-4, 2, 0}, Vector3{0, 1.2f, 0}, Vector3{4, 0.2f, 0}}) {
    target->SetPosition(place + Vector3{0, 0, -3});
    // Two seconds let the heads come round before each picture, so the sheet shows where they end
    // and not how they turn.
    stage.Run(2);
    sheet.Add(stage.Picture());
  }
  stage.Save(sheet.picture(), name);
}

// Feet that stand higher and higher.
void ShowFeet(Stage& stage, const std::string& name) {
  for (int i = 0; i < 4; ++i) {
    const Ref<Character> one = stage.Add(Request(i + 1), static_cast<float>(i) * 1.1f - 1.65f, 0, 150);
    stage.Run(0.1f);
    for (const Ref<LockFoot>& foot : one->Host()->GetAllBelow<LockFoot>()) {
      // Only the left foot is lifted, by 0, 0.09, 0.18 and 0.27 beyond the offset it already has.
      // The first character stands level, to compare the others with.
      if (foot->EndEffector->Name() == "Foot L") foot->offsetY += 0.09f * static_cast<float>(i);
    }
  }
  stage.Look({0, 1, -5}, {0, 0.6f, 0}, 28);
  stage.Run(1);
  stage.Shoot(name);
}

// The same character in other clothes.
void ShowParts(Stage& stage, const std::string& name) {
  Sheet sheet(3, 1, 2);
  const Ref<Character> hero = stage.Add(Request(2), 0);
  stage.Look({0, 1.3f, -3.4f}, {0, 0.85f, 0}, 30);
  for (int look = 1; look <= 3; ++look) {
    for (const char* part : {"Face", "Hair", "Body"}) {
      // Changing a part is a coroutine whose end nobody awaits here. The second that the stage
      // runs after the three are started is the time they have to arrive before the picture. Look
      // 2 asks for "Characters/Melee/Melee_Hair_002" and its like.
      Global::StartCoroutine(
          hero->Part->SetCharacterPart(part, fmt::format("Characters/Melee/Melee_{}_{:03}", part, look), 0));
    }
    stage.Run(1);
    sheet.Add(stage.Picture());
  }
  stage.Save(sheet.picture(), name);
}

// A place as a fight sees it, from four sides, with somebody for its size.
void ShowPlace(Stage& stage, const std::string& name) {
  stage.Add(Request(2), -0.8f, -2, 30);
  stage.AddMonster(1001, 1, 0, 200);
  Sheet sheet(2, 2, 2);
  for (const float side : {0.f, 90.f, 180.f, 270.f}) {
    // Turning both the eye and the aim about the vertical axis keeps distance and height the same
    // on all sides: at 180 degrees the eye is at (0, 3, 11) instead of (0, 3, -11).
    const Quaternion turned = FromEuler({0, side, 0});
    stage.Look(turned * Vector3{0, 3, -11}, turned * Vector3{0, 1.3f, 0}, 37);
    stage.Run(0.1f);
    sheet.Add(stage.Picture());
  }
  stage.Save(sheet.picture(), name);
}

// A place as it is, and in each weather: half-way, and when it has come.
void ShowWeather(Stage& stage, const std::string& name) {
  stage.Add(Request(2), -0.8f, -2, 30);
  stage.AddMonster(1001, 1, 0, 200);
  stage.Look({0.5f, 3, -11}, {0, 1.8f, 0}, 40);
  const Ref<UpdateEnvironment> environment = FindInScenes<UpdateEnvironment>();
  environment->weatherExchangeInterval = 0;
  // The weathers follow each other in one stage, so each blends out of the one before: snow comes
  // while the rain goes. "None" is first, to show the place as it is.
  for (const char* weather : {"None", "Rain", "Snow", "Firefly"}) {
    // The weather is set by its name as text; the next line reads the field back in the type that
    // UpdateWeatherInfo takes.
    SetField(*environment, "curWeatherType", weather);
    environment->UpdateWeatherInfo(environment->curWeatherType, false);
    stage.Run(environment->GetDefaultWeatherBlendedDuration() / 2);
    // The std::string makes this compare the text; two plain pointers would be compared as
    // addresses.
    if (weather != std::string("None")) stage.Shoot(fmt::format("{}-{}-coming", name, weather));
    // A whole duration on top of the half, one and a half in all, so the blend is over when the
    // second picture is taken.
    stage.Run(environment->GetDefaultWeatherBlendedDuration());
    stage.Shoot(fmt::format("{}-{}", name, weather));
  }
}

// Each clip of a character's controller in a row, from its beginning to its end.
void ShowClips(Stage& stage, const std::string& name, int id) {
  // The character table is asked first; an id that it doesn't have is taken for a monster's.
  const Ref<Character> one =
      TBL::CharacterTable::Character::Find(id) ? stage.Add(Request(id), 0) : stage.AddMonster(id, 0);
  const Ref<Animator> animator = one->Animation->BaseAnimator;
  // The camera's place grows with the body, but never comes nearer than for size 1. A boundary of
  // 1.5 gives size 3 and a camera at z = -10.8.
  const float size = std::max(1.f, one->Boundary() * 2);
  stage.Look({1.6f * size, 1.5f * size, -3.6f * size}, {0, 0.8f * size, 0}, 30);
  constexpr int kSteps = 8;
  std::vector<AnimatorController::Node> states;
  // Machines only group other states, and a state without clips has no motion to show.
  std::ranges::copy_if(animator->Controller()->nodes, std::back_inserter(states),
                       [](const auto& node) { return !node.isMachine && !node.clips.empty(); });
  // Two states share a line of sixteen pictures. The 1 rounds up, so five states get three lines.
  Sheet sheet(2 * kSteps, static_cast<int>(states.size() + 1) / 2, 9, true);
  for (const AnimatorController::Node& state : states) {
    // Printed in the order in which the states enter the sheet, which tells whose eight pictures
    // are whose.
    std::printf("%s\n", state.name.c_str());
    for (int step = 0; step < kSteps; ++step) {
      // The steps go from 0 to 0.98 of the clip, 0.14 apart. They stop short of 1, where a loop
      // would be back at its beginning.
      animator->Play(state.path, 0, static_cast<float>(step) / (kSteps - 1) * 0.98f);
      // No time passes: this only brings the body into the pose just chosen. The stage isn't run
      // either, so nothing else moves on.
      animator->Advance(0);
      sheet.Add(stage.Picture());
    }
  }
  stage.Save(sheet.picture(), name);
}

struct Sample {
  std::string name;
  // A plain function pointer, so the entries below can be functions or lambdas that capture
  // nothing; their fixed arguments stand inside the lambdas.
  void (*show)(Stage& stage, const std::string& name);
};

const Sample samples[] = {
    {"players", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, false, false); }},
    {"players-resting", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, false, true); }},
    {"companions", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, true, false); }},
    {"companions-resting", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, true, true); }},
    {"monsters", [](Stage& stage, const std::string& name) { ShowMonsters(stage, name, false); }},
    {"bosses", [](Stage& stage, const std::string& name) { ShowMonsters(stage, name, true); }},
    {"blow", [](Stage& stage, const std::string& name) { ShowBlow(stage, name, 2); }},
    {"auras",
     [](Stage& stage, const std::string& name) {
       ShowEffects(stage, name, {"AttackUp", "Weaken", "Stun", "Provoke", "Burning", "Shield", "Bind"});
     }},
    {"looking", ShowLooking},
    {"feet", ShowFeet},
    {"parts", ShowParts},
};

// Of the game's own scenes.
void Show(const std::string& folder, const std::string& name) {
  // Without a colon, substr takes the whole name as the kind and the rest stays empty; "clips:2"
  // becomes "clips" and "2".
  const std::size_t colon = name.find(':');
  const std::string kind = name.substr(0, colon), which = colon == std::string::npos ? "" : name.substr(colon + 1);
  // Each name gets a new stage, so nothing is left over from the picture before. Only places and
  // weathers choose their scene.
  Stage stage(folder, kind == "place" || kind == "weather" ? which : "Battle_Cliffs");
  if (kind == "place") return ShowPlace(stage, which);
  if (kind == "weather") return ShowWeather(stage, which);
  if (kind == "clips") return ShowClips(stage, "clips-" + which, std::atoi(which.c_str()));
  const auto sample = std::ranges::find(samples, name, &Sample::name);
  // An unknown name ends the whole run through main's catch; pictures already made stay, later
  // names aren't drawn.
  if (sample == std::end(samples)) throw std::runtime_error("There is no picture " + name);
  sample->show(stage, name);
}

}  // namespace

int main(int count, char** words) try {
  if (count < 2) return std::fputs("looks-pictures FOLDER [NAME...]\n", stderr), 1;
  // The last 0 leaves a driver alone that the environment already names.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  std::vector<std::string> names(words + 2, words + count);
  if (names.empty()) {
    for (const Sample& sample : samples) names.push_back(sample.name);
  }
  std::filesystem::create_directories(words[1]);
  for (const std::string& name : names) Show(words[1], name);
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
