// Draws characters and places as the game has them: looks-pictures FOLDER [NAME...], into FOLDER/NAME.png. Without a
// name: all that are listed at the end. "place:Battle_Mine" is one of the places, "weather:Battle_Quay" one in each
// weather, "colours:Battle_Quay" one as it is and with other colours, "clips:2" all motions of character 2,
// "clips:2:Attack" larger those with that word.
// It needs no display.
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/animation/Limbs.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/EffectInfo.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/CharacterInfoHelper.h"
#include "battle/environment/ColorCorrectLUT.h"
#include "battle/environment/UpdateEnvironment.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Template.h"
#include "engine/animation/AnimatorController.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"
#include "protocol/Companions.h"
#include "tables/AttackInfoTable.h"
#include "tables/CharacterTable.h"
#include "tables/EffectInfoTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/MonsterTable.h"
#include "tools/looks/ColorTable.h"
#include "tools/looks/Stage.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <set>

namespace {

// Players' characters and companions alike are asked for at level 5; what else a CharacterRequest
// holds keeps its default. ShowLooks adds a companion's record to the result before it passes it
// on.
CharacterRequest Request(int id) {
  CharacterRequest request;
  request.id = id;
  request.level = 5;
  return request;
}

// Division 2 marks the companions, and every other division counts as a player's character. The
// ids keep the order of the table, which is also their order in the pictures.
std::vector<int> People(bool isCompanions) {
  std::vector<int> ids;
  for (const auto& row : TBL::CharacterTable::Character::Rows()) {
    if ((row.Character_division == 2) == isCompanions) ids.push_back(row.character_id);
  }
  return ids;
}

// A MonsterType of 3 or more counts as a boss, so Monsters(false) and Monsters(true) together give
// each row of the table once.
std::vector<int> Monsters(bool isBosses) {
  std::vector<int> ids;
  for (const auto& row : TBL::MonsterTable::Monster::Rows()) {
    if ((row.MonsterType >= 3) == isBosses) ids.push_back(row.Monster_ID);
  }
  return ids;
}

// Side by side, as wide as they are told.
template <class Add>
void ShowRow(Stage& stage, const std::string& name, float wide, std::size_t count, const Add& add,
             float height = 0.8f) {
  // Centres the row on the stage's middle: four with 1.3 between them stand at -1.95, -0.65, 0.65
  // and 1.95.
  const float first = -wide * static_cast<float>(count - 1) / 2;
  for (std::size_t i = 0; i < count; ++i) add(i, first + wide * static_cast<float>(i));
  // The camera steps back as the row grows. Four at 1.3 are seen from 1.3 * 4 * 0.9 + 1.5 = 6.18
  // in front, from twice the height of the point it looks at.
  stage.Look({0, height * 2, -(wide * static_cast<float>(count) * 0.9f + 1.5f)}, {0, height, 0});
  stage.Run(1.5f);
  stage.Shoot(name);
}

// Only switches the controller. Callers let the stage run afterwards, so that the body has time to
// reach its new pose before the picture.
void Rest(const Character& character) { character.Host()->Get<CharacterRoot>()->SetAnimatorController(false); }

// Standing ready, and at rest as on screens.
void ShowPeople(Stage& stage, const std::string& name, bool isCompanions, bool isResting) {
  const std::vector<int> ids = People(isCompanions);
  // ShowRow calls this for everybody before it lets time pass, so those at rest have the same
  // second and a half to settle as those standing ready.
  ShowRow(stage, name, 1.3f, ids.size(), [&](std::size_t i, float x) {
    const Ref<Character> one = stage.Add(Request(ids[i]), x);
    if (isResting) Rest(*one);
  });
}

void ShowMonsters(Stage& stage, const std::string& name, bool isBosses) {
  const std::vector<int> ids = Monsters(isBosses);
  const auto add = [&](std::size_t i, float x) { stage.AddMonster(ids[i], x); };
  // Bosses get 5 instead of 2 of width each. Their greater height raises both the camera and the
  // point it looks at, to 5 and 2.5.
  ShowRow(stage, name, isBosses ? 5.f : 2.f, ids.size(), add, isBosses ? 2.5f : 0.8f);
}

// What happens from now on, a picture every so many seconds.
void ShowCourse(Stage& stage, const std::string& name, float every, const std::function<void()>& step = [] {}) {
  // Four by four cells for the sixteen rounds of the loop; both must change together.
  Sheet sheet(4, 4, 3);
  for (int i = 0; i < 16; ++i) {
    // The step comes before the time, so each picture shows what its step has led to after `every`
    // seconds. Nothing is drawn of the moment before the first step.
    step();
    stage.Run(every);
    sheet.Add(stage.Picture());
  }
  stage.Save(sheet.picture(), name);
}

// A combo, a shot or a skill, against somebody who stands so far away. Whoever holds the button strikes again.
struct Action {
  // Both the word on the command line and the name of the picture. Show searches the actions
  // before the samples, so a name used in both lists would hide the sample.
  std::string name;
  // `id` is a row of the character table, `victim` one of the monster table: the two are added to
  // the stage in different ways.
  int id, victim;
  float distance;
  // For an attack this goes to RunAttack in each step; for a skill it is what FindSkill looks up,
  // once.
  std::string trigger;
  bool isSkill = false;
  // Sixteen pictures at 0.06 seconds cover 0.96 seconds. Longer actions need a larger step, as
  // there are never more pictures.
  float every = 0.06f;
};

void ShowAction(Stage& stage, const Action& action) {
  // The two stand equally far from the middle and face each other: at a distance of 6, the hero at
  // -3 turned to the right and the victim at 3 turned to the left.
  const float half = action.distance / 2;
  const Ref<Character> hero = stage.Add(Request(action.id), -half, 0, 90);
  const Ref<Character> victim = stage.AddMonster(action.victim, half, 0, -90);
  hero->SetTargetCharacter(victim);
  // The hero aims at the first enabled body collider of the victim, so a victim must have at least
  // one.
  hero->Battle->SetTargetBodyCollider(victim->Battle->TargetEnableBodyColliders().front());
  // Back, up and aside with the distance: at 1.6 the camera stands at (0.32, 1.72, -3.96), at 6 at
  // (1.2, 2.6, -7.7), so that both fighters stay in view.
  stage.Look({half * 0.4f, 1.4f + half * 0.4f, -2.6f - half * 1.7f}, {0, 0.9f, 0}, 37);
  stage.Run(1);
  // Mana and skill points are filled just before the start, so that a skill begins with full
  // stores whatever it costs.
  hero->Battle->SetMana(hero->Battle->MaxMana());
  hero->Battle->SetSkillPoint(hero->Battle->MaxSkillPoint());
  // A skill is started once, before the first picture, and the course only watches it. Its
  // direction (1, 0, 0) points from the hero to the victim.
  if (action.isSkill) hero->Battle->UseSkill(hero->Battle->FindSkill(action.trigger), {1, 0, 0}, true);
  ShowCourse(stage, action.name, action.every, [&] {
    if (!action.isSkill) hero->Battle->RunAttack(action.trigger, false);
  });
}

const Action actions[] = {
    {"combo", 2, 1006, 1.6f, "MeleeAttack", false, 0.1f},
    {"hammer", 1, 1004, 1.6f, "MeleeAttack", false, 0.1f},
    {"volley", 3, 1006, 6, "RangeAttack", false, 0.1f},
    {"water", 4, 1006, 6, "RangeAttack", false, 0.1f},
    {"rush", 2, 1006, 2.4f, "Skill1", true},
    {"whirl", 2, 1004, 1.6f, "Skill2", true},
    {"rain", 3, 1006, 6, "Skill2", true, 0.12f},
    {"wave", 4, 1006, 5, "Skill1", true, 0.1f},
    {"explosion", 2, 1004, 2, "UltraSkill", true, 0.1f},
    {"taunt", 1, 1004, 2, "Skill2", true},
    {"aim", 3, 1006, 6, "UltraSkill", true, 0.2f},
    {"tide", 4, 1004, 2, "UltraSkill", true, 0.1f},
};

// Everybody fights as he likes: a picture every two seconds, and in words what each one does.
void ShowFight(Stage& stage, const std::string& name, const std::vector<int>& enemies) {
  // The leader must stay first: the other two get him as their parent, and the camera and the
  // printed places are reckoned from him. These three look away from the camera, towards the
  // enemies.
  std::vector<Ref<Character>> all{stage.Add(Request(2), 0, -3, 0), stage.Add(Request(104), -1.5f, -4, 0),
                                  stage.Add(Request(103), 1.5f, -4, 0)};
  for (std::size_t i = 0; i < enemies.size(); ++i) {
    // Enemies stand 2 apart, from minus their number onwards: four at -4, -2, 0 and 2, a single
    // boss at -1. With the default turn they face the other side.
    all.push_back(stage.AddMonster(enemies[i], 2 * static_cast<float>(i) - static_cast<float>(enemies.size()), 5));
  }
  all[1]->ParentCharacter = all[2]->ParentCharacter = all[0];
  // Each AI is initialized before its first phase is chosen, and the AIs are switched on together
  // only when all have been through this. The parents are set before, so they are known by then.
  for (const Ref<Character>& one : all) {
    one->AiController->Initialize();
    Global::StartCoroutine(one->AiController->SelectFirstBattlePhase(false));
  }
  Stage::battle().SetActiveCharacterAIs(true);
  int second = 0;
  // The words are printed before the two seconds run, the picture is drawn after them. The line "0
  // s" thus tells of the start, and the first picture shows second 2.
  ShowCourse(stage, name, 2, [&] {
    std::printf("%2d s", 2 * second++);
    for (const Ref<Character>& one : all) {
      // A Ref that has become empty is passed over, so the line gets shorter when somebody is
      // gone.
      if (!one) continue;
      const Vector3 place = one->Host()->Position() - all[0]->Host()->Position();
      // Names are cut to six bytes to keep the lines short. Health is a whole percentage, with at
      // least 1 as divisor so that a maximum of zero does not divide by zero. The place is x and z
      // as seen from the leader.
      std::printf("  %.6s %d%% (%.0f %.0f)%s%s%s", one->displayName.c_str(),
                  one->Battle->HealthPoint() * 100 / std::max(1, one->Battle->MaxHealthPoint()), place.x, place.z,
                  one->Is(MotionCount::Attack) ? " strikes" : "", one->Is(MotionCount::Skill) ? " uses a skill" : "",
                  one->Movement->IsMoving ? " moves" : "");
    }
    std::printf("\n");
    // The camera is set anew in every step and so goes along with the leader. It aims where he was
    // before the two seconds, not where he is when the picture is taken.
    const Vector3 middle = all[0]->Host()->Position() - stage.middle();
    stage.Look(middle + Vector3{-6, 5, -8}, middle + Vector3{0, 0.8f, 0}, 40);
  });
}

// Everybody as he is seen from near, and beside it with the meshes that are meant for afar.
void ShowCoarse(Stage& stage, const std::string& name) {
  std::vector<int> ids = People(false);
  for (const std::vector<int>& more : {People(true), Monsters(false), Monsters(true)})
    ids.insert(ids.end(), more.begin(), more.end());
  constexpr std::size_t kInRow = 4;
  // Each row of four takes one line of the sheet, near on the left and coarse on the right. Adding
  // 3 before dividing rounds up: nine ids make three lines.
  Sheet sheet(2, static_cast<int>((ids.size() + kInRow - 1) / kInRow), 2);
  for (std::size_t i = 0; i < ids.size(); i += kInRow) {
    std::vector<Ref<Character>> row;
    for (std::size_t k = i; k < std::min(ids.size(), i + kInRow); ++k) {
      const float x = static_cast<float>(k - i) * 1.4f - 2.1f;
      // The list mixes ids of both tables. One that the character table does not know is taken for
      // a monster.
      row.push_back(TBL::CharacterTable::Character::Find(ids[k]) ? stage.Add(Request(ids[k]), x)
                                                                 : stage.AddMonster(ids[k], x));
    }
    stage.Look({0, 1.3f, -6.5f}, {0, 0.85f, 0}, 27);
    stage.Run(1);
    // The pass with false also clears the flag that the row before has left on the renderers. No
    // time is run between the passes, so the two pictures can be compared mesh by mesh.
    for (const bool isCoarse : {false, true}) {
      for (const Ref<Engine::Renderer>& renderer : RenderState().renderers) renderer->isAlwaysCoarse = isCoarse;
      sheet.Add(stage.Picture());
    }
    // Every row stands in the same place, so the last one is switched off before the next is
    // added.
    for (const Ref<Character>& one : row) SetActive(one, false);
  }
  stage.Save(sheet.picture(), name);
}

// The Lamp Eater loses its lamp.
void ShowBroken(Stage& stage, const std::string& name) {
  const Ref<Character> hero = stage.Add(Request(3), -2.5f, -1, 60);
  const Ref<Character> boss = stage.AddMonster(1008, 0.5f, 1.5f, 210);
  stage.Look({-0.5f, 2.4f, -7}, {0, 2.2f, 0}, 45);
  stage.Run(1);
  // Chosen after the boss has had its second to start and before the course, whose blows go to the
  // first of its part colliders.
  boss->Battle->SetWeakPoints("Lamp");
  int step = 0;
  ShowCourse(stage, name, 0.15f, [&] {
    // The count goes up inside this condition, so it has to be evaluated in every step. The two
    // blows of 1200 fall before the second and the fourth picture; the first still shows the boss
    // unhurt.
    if (++step == 2) boss->Battle->partBodyColliders.front()->SelfDamage(hero, 1200);
    if (step == 4) boss->Battle->partBodyColliders.front()->SelfDamage(hero, 1200);
  });
}

// A keg of powder is struck, with somebody beside it.
void ShowKeg(Stage& stage, const std::string& name) {
  // The keg belongs to the scene and is found by its name, which is why Show opens
  // Battle_FishMarket for this picture.
  const Ref<SceneObject> keg = FindObject("Keg 0");
  if (!keg) throw std::runtime_error("There is no keg.");
  // The keg's position is one in the world, while Add and Look count from the middle of the stage.
  const Vector3 at = keg->Position() - stage.middle();
  const Ref<Character> hero = stage.Add(Request(2), at.x - 1.1f, at.z, 90);
  stage.AddMonster(1004, at.x + 0.6f, at.z + 1.2f, 200);
  stage.Look(at + Vector3{-1, 2, -5}, at + Vector3{0, 0.8f, 0}, 40);
  stage.Run(1);
  // The attack is asked for again in each of the sixteen steps, which cover 1.28 seconds.
  ShowCourse(stage, name, 0.08f, [&] { hero->Battle->RunAttack("MeleeAttack", false); });
}

// Everybody of a class with each of its weapons: ready, and at rest from behind.
void ShowWeapons(Stage& stage, const std::string& name) {
  // The order carries meaning: the index plus one is the id of the character that gets the weapon,
  // so "MeleeWeapon" at index 1 goes to character 2.
  constexpr std::string_view classes[] = {"Tanker", "Melee", "Range", "Supporter"};
  std::vector<Ref<Character>> all;
  for (const auto& item : TBL::ItemTable::Item::Rows()) {
    const auto kind =
        std::ranges::find_if(classes, [&](auto one) { return item.WeaponName == fmt::format("{}Weapon", one); });
    // Items that are no weapon of these classes are skipped. They leave no gap, as the next place
    // is reckoned from the characters already added.
    if (kind == std::end(classes)) continue;
    const Ref<Character> one =
        stage.Add(Request(static_cast<int>(kind - classes) + 1), 1.25f * static_cast<float>(all.size()) - 4.4f);
    const auto weapon = std::make_shared<WeaponInfo>();
    weapon->SetWeaponInfoStat(*TBL::CharacterTable::Character::Find(one->characterTableIDX), item);
    auto& worn = one->Part->WeaponInfos;
    // A character comes with weapons of its own. One of the same type is replaced; those of other
    // types stay.
    const auto other = std::ranges::find(worn, weapon->weaponType, &WeaponInfo::weaponType);
    // The object is destroyed while its entry can still be reached; after the erase the iterator
    // is no longer valid.
    if (other != worn.end()) Destroy((*other)->weaponObject), worn.erase(other);
    worn.push_back(weapon);
    // Comes after the list has been changed, so that the weapons are set up from the new entry and
    // not from the one removed.
    one->Part->InitializeWeapons(0);
    all.push_back(one);
  }
  stage.Look({0, 1.6f, -13}, {0, 0.85f, 0}, 25);
  Sheet sheet(1, 3, 1);
  stage.Run(1.5f);
  sheet.Add(stage.Picture());
  for (const Ref<Character>& one : all) Rest(*one);
  stage.Run(1.5f);
  sheet.Add(stage.Picture());
  // The camera goes to the other side while everybody stays as he is: without a run in between,
  // the third picture has the pose of the second.
  stage.Look({0, 1.6f, 13}, {0, 0.85f, 0}, 25);
  sheet.Add(stage.Picture());
  stage.Save(sheet.picture(), name);
}

// All that is shot, from beside and from ahead.
void ShowBullets(Stage& stage, const std::string& name) {
  // Several attacks may share one bullet. The set keeps each path once, and sorted, so the order
  // in the picture does not hang on the order of the rows.
  std::set<std::string> paths;
  for (const auto& shot : TBL::AttackInfoTable::RangeAttack::Rows()) paths.insert(shot.bulletResourcePath);
  // Attacks without a bullet have left an empty path, which would otherwise be loaded as "_Model".
  paths.erase("");
  for (const float turn : {60.f, 160.f}) {
    // Centres the row at 0.7 apiece: five paths run from -1.4 to 1.4. It starts afresh for each
    // turn, so the same bullet stands above itself, at 1.3 turned by 60 degrees and at 0.5 turned
    // by 160.
    float x = 0.35f - 0.35f * static_cast<float>(paths.size());
    for (const std::string& path : paths) {
      const auto model = Global::ResourceManager()->LoadAsset<SceneObject>(path + "_Model", false);
      Instantiate(model, stage.middle() + Vector3{x, turn > 90 ? 0.5f : 1.3f, 0}, FromEuler({0, turn, 0}));
      x += 0.7f;
    }
  }
  stage.Look({0, 1.2f, -5}, {0, 0.9f, 0}, 38);
  stage.Run(0.5f);
  stage.Shoot(name);
}

// All looks that players can choose, and the companions' grades, of one character a row.
void ShowLooks(Stage& stage, const std::string& name) {
  // Nine cells: the four players' characters take one each, which leaves five for companions.
  Sheet sheet(3, 3, 2);
  for (int id = 1; id <= 4; ++id) {
    for (int look = 1; look <= 3; ++look) {
      const Ref<Character> one = stage.Add(Request(id), 1.1f * static_cast<float>(look) - 2.2f, 0);
      for (const char* part : {"Face", "Hair", "Body"}) {
        // Cuts the last piece off the resource path. From the folder "Characters/Melee", its last
        // word is used again for the part: "Characters/Melee/Melee_Hair_002" for the second hair.
        const std::string path = one->ResourcePath.substr(0, one->ResourcePath.rfind('/'));
        Global::StartCoroutine(one->Part->SetCharacterPart(
            part, fmt::format("{}/{}_{}_{:03}", path, path.substr(path.rfind('/') + 1), part, look), 0));
      }
    }
    stage.Look({0, 1.3f, -4.4f}, {0, 0.85f, 0}, 27);
    stage.Run(1);
    sheet.Add(stage.Picture());
    // Clears the place for the next character by switching off everybody on the stage, not just
    // those of this round.
    for (const Ref<Character>& one : IngameManager::Characters(Stage::battle().AllCharacters())) SetActive(one, false);
  }
  for (const int id : People(true)) {
    const auto row = TBL::CharacterTable::Character::Find(id);
    for (int look = 1; look <= 4; ++look) {  // one for every two grades
      CharacterRequest request = Request(id);
      request.companion = std::make_shared<Database::game::t_companion>();
      request.companion->character_id = id;
      // Gives the grades 1, 3, 5 and 7, the lower one of each pair.
      request.companion->evolution_grade = static_cast<std::int16_t>(2 * look - 1);
      stage.Add(request, 1.1f * static_cast<float>(look) - 2.75f, 0);
    }
    stage.Look({0, 1.3f, -4.9f}, {0, 0.85f, 0}, 27);
    stage.Run(1);
    sheet.Add(stage.Picture());
    for (const Ref<Character>& one : IngameManager::Characters(Stage::battle().AllCharacters())) SetActive(one, false);
  }
  stage.Save(sheet.picture(), name);
}

// All effects of skills and buffs, each where it hangs on a body: soon after its beginning, and a little later.
void ShowEffects(Stage& stage, const std::string& name) {
  // Every effect takes two cells, so eight columns hold four effects. Adding 3 rounds the lines
  // up: nine effects need three.
  Sheet sheet(8, (static_cast<int>(TBL::EffectInfoTable::EffectInfo::Rows().size()) + 3) / 4, 4, true);
  const Ref<Character> on = stage.Add(Request(2), 0);
  stage.Look({0, 1.9f, -6}, {0, 0.85f, 0}, 24);
  for (const auto& row : TBL::EffectInfoTable::EffectInfo::Rows()) {
    EffectInfo info;
    CharacterInfoHelper::ApplyEffectInfo(info, row);
    const auto resource = Global::ResourceManager()->LoadAsset<SceneObject>(info.effectResourcePath, false);
    // The effect is given both anchors that the character finds for this info, so its place on the
    // body comes from the table row and not from here.
    const Ref<SceneObject> effect =
        on->CreateEffectObject(resource, info, on->GetEffectAnchor(info, false), on->GetEffectAnchor(info, true));
    // The times add up: the pictures show the effect 0.2 and 0.65 seconds after it was made.
    for (const float seconds : {0.2f, 0.45f}) {
      stage.Run(seconds);
      sheet.Add(stage.Picture());
    }
    // All effects hang on the same character. This one is removed, and a tenth of a second run, so
    // that it does not show in the pictures of the next.
    Destroy(effect);
    stage.Run(0.1f);
  }
  stage.Save(sheet.picture(), name);
}

// Everybody's walk and run, from the side and from ahead: half a second in eight pictures.
void ShowGaits(Stage& stage, const std::string& name) {
  std::vector<int> ids = {1, 2, 3, 4, 101, 103, 1001, 1002, 1006};
  // Sixteen columns for two speeds with eight pictures each; every id fills one line.
  Sheet sheet(16, static_cast<int>(ids.size()), 6, true);
  for (const int id : ids) {
    const bool isMonster = TBL::MonsterTable::Monster::Find(id) != nullptr;
    const Ref<Character> one = isMonster ? stage.AddMonster(id, 0) : stage.Add(Request(id), 0);
    stage.Run(0.1f);
    // The height is read after a short run, in which the character takes its size. It scales the
    // camera's distance so that large and small fill their cells alike; below 0.8 the camera comes
    // no nearer.
    const float size = std::max(0.8f, one->Movement->CharacterController()->height * one->ScaleFactor());
    for (const float speed : {0.4f, 1.f}) {
      // Each speed starts from the middle again, since the one before has carried the character
      // off.
      one->Host()->SetPosition(stage.middle());
      const auto go = [&](float seconds) {
        // Moves in steps of a sixtieth of a second, asking for the movement anew before each. The
        // way goes along -z, to the side where the camera of the other pictures stands.
        for (; seconds > 0; seconds -= 1 / 60.f) {
          one->Movement->Move(Vector3{0, 0, -speed});
          stage.Run(1 / 60.f);
        }
      };
      // A second of walking first, so that the pictures show the steady gait and not its
      // beginning.
      go(1);
      for (int i = 0; i < 8; ++i) {
        go(1 / 15.f);
        const Vector3 at = one->Host()->Position() - stage.middle() + Vector3{0, size * 0.5f, 0};
        // The slower gait is seen from the side, the faster one obliquely from ahead. The camera
        // is placed from where the character is now, so it stays in the middle of the cell.
        const Vector3 from = speed < 1 ? Vector3{3.9f, 0.3f, -0.8f} : Vector3{2.8f, 0.5f, -2.8f};
        stage.Look(at + from * size, at, 24);
        sheet.Add(stage.Picture());
      }
    }
    SetActive(one, false);
  }
  stage.Save(sheet.picture(), name);
}

// Heads that follow somebody who goes by.
void ShowLooking(Stage& stage, const std::string& name) {
  std::vector<Ref<Character>> all;
  for (int i = 0; i < 4; ++i) all.push_back(stage.Add(Request(i + 1), static_cast<float>(i) * 1.1f - 1.65f));
  const Ref<SceneObject> target = SceneObject::Create("Target");
  stage.Run(0.5f);
  for (const Ref<Character>& one : all) {
    one->Animation->SetLookAtTarget(target);
    one->Animation->EnableHeadLook(true);  // battles leave it off
  }
  stage.Look({0, 1.5f, -5}, {0, 0.9f, 0}, 28);
  Sheet sheet(1, 3, 2);
  for (const Vector3 place : {Vector3{-4, 2, 0}, Vector3{0, 1.2f, 0}, Vector3{4, 0.2f, 0}}) {
    target->SetPosition(place + Vector3{0, 0, -3});
    // Gives the heads time to turn to the new place before they are drawn.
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
      // Only left feet are raised, by 0, 0.09, 0.18 and 0.27 from the first character to the
      // fourth. This is added to the offset the foot already has.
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
      Global::StartCoroutine(
          hero->Part->SetCharacterPart(part, fmt::format("Characters/Melee/Melee_{}_{:03}", part, look), 0));
    }
    stage.Run(1);
    sheet.Add(stage.Picture());
  }
  stage.Save(sheet.picture(), name);
}

// A place as a fight sees it, with somebody for its size: from the middle to four sides, and from each of its borders.
void ShowPlace(Stage& stage, const std::string& name) {
  const Ref<Character> hero = stage.Add(Request(2), -0.8f, -2, 30);
  stage.AddMonster(1001, 1, 0, 200);
  Sheet sheet(4, 2, 2);
  // The first line of the sheet looks at the middle from four sides, the second at points 7.5 away
  // from it, each on the side the camera is on.
  for (const float back : {0.f, 7.5f}) {
    for (const float side : {0.f, 90.f, 180.f, 270.f}) {
      const Quaternion turned = FromEuler({0, side, 0});
      // Somebody is to be in view near the border too, so the hero is moved along. In the first
      // line he stays where he was added.
      if (back > 0) hero->Host()->SetPosition(stage.middle() + turned * Vector3{-0.8f, 0, -2 - back});
      // `at` is what is looked at, `way` the direction from there to the camera, slightly upwards.
      // It has a length of about 1, so it can be multiplied by a distance.
      const Vector3 at = turned * Vector3{0, 1.3f, -back}, way = turned * Vector3{0, 0.153f, -0.988f};
      // The ray needs a place in the world and so adds the middle; Look below takes its places
      // without it.
      const auto border = RayCast(stage.middle() + at, way, 11, LayerMask({"CameraBound", "Wall"}));
      // The camera stands 11 away, or 0.3 before whatever bounds it: with a wall at 6 it stands at
      // 5.7. Without this it would look from behind the wall.
      stage.Look(at + way * (border ? border->distance - 0.3f : 11), at, 37);
      stage.Run(0.1f);
      sheet.Add(stage.Picture());
    }
  }
  stage.Save(sheet.picture(), name);
}

// A boss goes below the ground, and comes up where somebody stands.
void ShowDive(Stage& stage, const std::string& name) {
  const Ref<Character> eater = stage.AddMonster(1008, -4, 0, 90), hero = stage.Add(Request(2), 4, 0, -90);
  eater->SetTargetCharacter(hero);
  stage.Look({2, 5, -17}, {2, 1.2f, 0}, 37);
  // The AI is set up before its phase is forced, and the dive is triggered last. The hero has been
  // made the target before that.
  eater->AiController->Initialize();
  eater->AiController->ForceChangePhase(1);
  eater->Animation->SetAnimatorTrigger(NameHash("Dive"), true);
  // No step is given, so the course only lets time pass: eight seconds in sixteen pictures.
  ShowCourse(stage, name, 0.5f);
}

// A place as it is, and in each weather: half-way, and when it has come.
void ShowWeather(Stage& stage, const std::string& name) {
  stage.Add(Request(2), -0.8f, -2, 30);
  stage.AddMonster(1001, 1, 0, 200);
  stage.Look({0.5f, 3, -11}, {0, 1.8f, 0}, 40);
  const Ref<UpdateEnvironment> environment = FindInScenes<UpdateEnvironment>();
  environment->weatherExchangeInterval = 0;
  // Each weather blends from the one before: rain from none, snow from rain. Changing the order
  // changes the pictures named "coming".
  for (const char* weather : {"None", "Rain", "Snow", "Firefly"}) {
    // The field is set by its name from text, and then read back in its own type for the call
    // below.
    SetField(*environment, "curWeatherType", weather);
    environment->UpdateWeatherInfo(environment->curWeatherType, false);
    // Half the blend, then a whole one more: the second picture is taken after one and a half
    // times the duration, when the blend is over.
    stage.Run(environment->GetDefaultWeatherBlendedDuration() / 2);
    // The first weather has nothing to come from, so it gets only its final picture. The
    // comparison needs a std::string, as two char pointers would be compared by address.
    if (weather != std::string("None")) stage.Shoot(fmt::format("{}-{}-coming", name, weather));
    stage.Run(environment->GetDefaultWeatherBlendedDuration());
    stage.Shoot(fmt::format("{}-{}", name, weather));
  }
}

// A place as it is, and through both kinds of tables for its colours, which are to look the same. Then as after a
// defeat, and in a rush.
void ShowColours(Stage& stage, const std::string& name) {
  stage.Add(Request(2), -0.8f, -2, 30);
  stage.AddMonster(1001, 1, 0, 200);
  stage.Look({0.5f, 3, -11}, {0, 1.8f, 0}, 40);
  stage.Run(0.1f);
  // Five lines: as it is, the two kinds of table, grey, and blurred.
  Sheet sheet(1, 5, 2);
  sheet.Add(stage.Picture());
  // Mixes each colour by 0.8 with a brownish one of its brightness. White becomes about (1, 0.89,
  // 0.76), and black (0.12, 0.08, 0.1), so nothing stays fully dark.
  const Ref<Texture> table = MakeColorTable([](const Vector3& seen) {  // an old photograph
    const float light = 0.3f * seen.x + 0.55f * seen.y + 0.15f * seen.z;
    return Lerp(seen, Vector3{0.15f, 0.1f, 0.12f} + Vector3{0.85f, 0.76f, 0.58f} * light, 0.8f);
  });
  // Takes either of the two components. Each gets the same table and is destroyed after its
  // picture, so that the next is not laid on top of it.
  const auto look = [&](const auto& effect) {
    effect->colorcorrectionLUT = table;
    stage.Run(0.1f);
    sheet.Add(stage.Picture());
    Destroy(effect);
  };
  look(Camera::Main()->Host()->Add<ColorCorrectLUT>());
  look(Camera::Main()->Host()->Add<ColorCorrectLUT3D>());
  const Ref<PlayerCamera> camera = Camera::Main()->Host()->Get<PlayerCamera>();
  // Takes the filter as a pointer to a member function and switches it off again after the
  // picture, so that grey does not remain in the one with the blur.
  const auto change = [&](void (PlayerCamera::*filter)(bool)) {
    ((*camera).*filter)(true);
    stage.Run(0.1f);
    sheet.Add(stage.Picture());
    ((*camera).*filter)(false);
  };
  change(&PlayerCamera::SetGrayScale);
  change(&PlayerCamera::SetMotionBlur);
  stage.Save(sheet.picture(), name);
}

// Each clip of a character's controller in a row, from its beginning to its end.
void ShowClips(Stage& stage, const std::string& name, int id, const std::string& word) {
  const Ref<Character> one =
      TBL::CharacterTable::Character::Find(id) ? stage.Add(Request(id), 0) : stage.AddMonster(id, 0);
  const Ref<Animator> animator = one->Animation->BaseAnimator;
  stage.Run(0.1f);  // it takes its size
  const float size = std::max(0.8f, one->Movement->CharacterController()->height * one->ScaleFactor());
  stage.Look({1.6f * size, 1.1f * size, -3.6f * size}, {0, 0.5f * size, 0}, 24);
  constexpr int kSteps = 8;
  std::vector<AnimatorController::Node> states;
  // Keeps states that play a clip themselves and whose name contains the word. An empty word is
  // found in every name, so without one all of them are kept.
  std::ranges::copy_if(animator->Controller()->nodes, std::back_inserter(states), [&](const auto& node) {
    return !node.isMachine && !node.clips.empty() && node.name.find(word) != std::string::npos;
  });
  // Without a word two clips share a line, at a ninth of the size; with one, each has its own line
  // at a quarter. The lines are rounded up: 31 clips in pairs need 16.
  const int across = word.empty() ? 2 : 1, count = static_cast<int>(states.size());
  Sheet sheet(across * kSteps, (count + across - 1) / across, word.empty() ? 9 : 4, true);
  for (const AnimatorController::Node& state : states) {
    // The names are printed in the order of the sheet, from left to right and then down, so that a
    // clip can be found in it.
    std::printf("%s\n", state.name.c_str());
    for (int step = 0; step < kSteps; ++step) {
      // Eight places from 0 to 0.98 in steps of 0.14. The end itself is avoided.
      animator->Play(state.path, 0, static_cast<float>(step) / (kSteps - 1) * 0.98f);
      // Advancing by nothing puts the body into the pose just chosen without moving on in the
      // clip.
      animator->Advance(0);
      sheet.Add(stage.Picture());
    }
  }
  stage.Save(sheet.picture(), name);
}

// Everybody falls, lies, gets up, dies and is revived: nobody may be in the ground.
void ShowFalls(Stage& stage, const std::string& name) {
  std::vector<int> ids = People(false);
  for (const std::vector<int>& more : {People(true), Monsters(false), Monsters(true)})
    ids.insert(ids.end(), more.begin(), more.end());
  // A state and how much of it has passed. The number of entries sets the number of columns, so
  // one can be added here alone.
  constexpr std::pair<const char*, float> moments[] = {{"Fallen", 0.5f},  {"Fallen", 1},    {"Lying", 0.5f},
                                                       {"Rising", 0.25f}, {"Rising", 0.5f}, {"Rising", 0.75f},
                                                       {"Dead", 0.3f},    {"Dead", 0.6f},   {"Dead", 1}};
  constexpr int kRevival = 5;
  // Nine moments and five pictures of the revival make fourteen columns, with a line for each id.
  Sheet sheet(static_cast<int>(std::size(moments)) + kRevival, static_cast<int>(ids.size()), 6, true);
  for (const int id : ids) {
    const bool isMonster = TBL::MonsterTable::Monster::Find(id) != nullptr;
    const Ref<Character> one = isMonster ? stage.AddMonster(id, 0, 0, 120) : stage.Add(Request(id), 0, 0, 120);
    const Ref<Animator> animator = one->Animation->BaseAnimator;
    stage.Run(0.1f);  // it takes its size
    const float size = std::max(0.8f, one->Movement->CharacterController()->height * one->ScaleFactor());
    stage.Look({0.4f * size, 0.5f * size, -4 * size}, {0, 0.35f * size, 0}, 26);
    for (const auto& [state, part] : moments) {
      const auto node = std::ranges::find(animator->Controller()->nodes, state, &AnimatorController::Node::name);
      // A controller may lack one of the states. The picture is taken all the same, in the pose
      // left from before, as otherwise all later cells would slip by one.
      if (node != animator->Controller()->nodes.end()) animator->Play(node->path, 0, part * 0.98f);
      animator->Advance(0);
      sheet.Add(stage.Picture());
    }
    // Up to here the states were only played. Now he gets time to leave the last one before he
    // dies in earnest.
    stage.Run(3);  // he is well again
    one->Battle->Die();
    stage.Run(3);
    // The grey of a defeat is taken off, so that the pictures of the revival have their colours.
    Stage::battle().PlayerCamera->SetGrayScale(false);
    one->Battle->Revive(50);
    // These show the first 1.25 seconds after the revival.
    for (int i = 0; i < kRevival; ++i) {
      stage.Run(0.25f);
      sheet.Add(stage.Picture());
    }
    // The next one stands in the same place.
    SetActive(one, false);
  }
  stage.Save(sheet.picture(), name);
}

struct Sample {
  std::string name;
  // A plain function pointer: the lambdas in the list may convert to it only because they capture
  // nothing, so what differs between two samples is written into their bodies.
  void (*show)(Stage& stage, const std::string& name);
};

// Without names on the command line the pictures are made in this order, and the actions after
// them.
const Sample samples[] = {
    {"players", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, false, false); }},
    {"players-resting", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, false, true); }},
    {"companions", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, true, false); }},
    {"companions-resting", [](Stage& stage, const std::string& name) { ShowPeople(stage, name, true, true); }},
    {"monsters", [](Stage& stage, const std::string& name) { ShowMonsters(stage, name, false); }},
    {"bosses", [](Stage& stage, const std::string& name) { ShowMonsters(stage, name, true); }},
    {"weapons", ShowWeapons},
    {"bullets", ShowBullets},
    {"looks", ShowLooks},
    {"broken", ShowBroken},
    {"coarse", ShowCoarse},
    {"keg", ShowKeg},
    {"fight", [](Stage& stage, const std::string& name) { ShowFight(stage, name, {1002, 1004, 1001, 1003}); }},
    {"boss-fight", [](Stage& stage, const std::string& name) { ShowFight(stage, name, {1008}); }},
    {"dive", ShowDive},
    {"effects", ShowEffects},
    {"gaits", ShowGaits},
    {"looking", ShowLooking},
    {"feet", ShowFeet},
    {"falls", ShowFalls},
    {"parts", ShowParts},
};

// Of the game's own scenes.
void Show(const std::string& folder, const std::string& name) {
  // Splits at the first colon only: "clips:2:Attack" gives the kind "clips" and the rest
  // "2:Attack". Without a colon the kind is the whole name and the rest is empty.
  const std::size_t colon = name.find(':');
  const std::string kind = name.substr(0, colon), which = colon == std::string::npos ? "" : name.substr(colon + 1);
  const bool isNamed = kind == "place" || kind == "weather" || kind == "colours";
  // Each picture gets a stage of its own, so nobody and no weather is left over from the one
  // before. For the three named kinds the rest of the name is the scene.
  Stage stage(folder, isNamed ? which : kind == "keg" ? "Battle_FishMarket" : "Battle_Cliffs");
  if (kind == "place") return ShowPlace(stage, which);
  if (kind == "weather") return ShowWeather(stage, which);
  if (kind == "colours") return ShowColours(stage, "colours-" + which);
  if (kind == "clips") {
    // A second colon parts the character from the word. atoi stops at it, so "2:Attack" is
    // character 2 with the word "Attack", saved as "clips-2Attack".
    const std::size_t end = which.find(':');
    const std::string word = end == std::string::npos ? "" : which.substr(end + 1);
    return ShowClips(stage, fmt::format("clips-{}{}", which.substr(0, end), word), std::atoi(which.c_str()), word);
  }
  // From here on the whole name has to match, so one with an unknown word before a colon ends in
  // the error below.
  const auto action = std::ranges::find(actions, name, &Action::name);
  if (action != std::end(actions)) return ShowAction(stage, *action);
  const auto sample = std::ranges::find(samples, name, &Sample::name);
  if (sample == std::end(samples)) throw std::runtime_error(fmt::format("There is no picture {}. Try --help.", name));
  sample->show(stage, name);
}

// Names with a colon are not among them, since they need a scene or a character; a run without
// names leaves them out.
std::vector<std::string> AllNames() {
  std::vector<std::string> names;
  for (const Sample& sample : samples) names.push_back(sample.name);
  for (const Action& action : actions) names.push_back(action.name);
  return names;
}

std::string Usage() {
  return fmt::format("looks-pictures FOLDER [NAME...]\nThe names are: {} {}\n", fmt::join(AllNames(), " "),
                     "place:SCENE weather:SCENE colours:SCENE clips:CHARACTER clips:CHARACTER:WORD");
}

}  // namespace

int main(int count, char** words) try {
  // Without a folder, and when help is asked for, the usage goes to stderr and the exit code is 1.
  if (count < 2 || words[1] == std::string_view("--help")) return std::fputs(Usage().c_str(), stderr), 1;
  // The 0 keeps a driver that is already set in the environment, so the pictures can still be
  // watched in a window.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  std::vector<std::string> names(words + 2, words + count);
  if (names.empty()) names = AllNames();
  std::filesystem::create_directories(words[1]);
  // The first name that fails ends the run through the handler below: the pictures before it stay
  // in the folder, those after it are not made.
  for (const std::string& name : names) Show(words[1], name);
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
