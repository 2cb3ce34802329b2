/*
 * Stages a whole fight, so that the battle page has gauges, skills, buffs and blows to show. Open
 * is the coroutine that sets it up: it loads the scene and page, makes the hero, the companions
 * and the monsters one after another, then sets target, controls and camera. The small helpers
 * each prepare one side of a character and rely on the steps before them. At the end Open starts
 * Fight, which goes on without end beside it.
 */
#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/UseItem.h"
#include "battle/buffs/BuffInfo.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "screens/battle/IngameBattlePage.h"
#include "screens/battle/scenes/CompanionSkillCutSceneWidget.h"
#include "tables/CharacterTable.h"
#include "tools/screens/Samples.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

namespace {

// Where somebody stands: to the right of the hero, and ahead of him.
struct Fighter {
  int id;
  float right, ahead;
};
constexpr Fighter companions[] = {{101, -2.2f, 0.6f}, {102, 2.4f, 0.4f}, {104, 3.6f, -1}};
// The order matters: Fight strikes the first six, and the last one becomes the hero's target and
// gets buffs of its own.
constexpr Fighter monsters[] = {{1001, -3.5f, 3.5f}, {1001, -1.5f, 5}, {1002, 0.5f, 3}, {1002, 4, 3.5f},
                                {1005, 5.5f, 6},     {1003, -5.5f, 6}, {1004, 2, 7},    {1001, 7, 2},
                                {1004, -7, -9},      {1001, 9, -8},    {1008, 1, 10}};
// The same for every monster made here.
constexpr int kStats = 105;

// Hands back the manager's own task, and the character itself arrives through place when the
// callback runs. The callback holds the shared pointer, so place lives as long as it is needed.
Task Make(int id, bool isMonster, std::shared_ptr<Ref<Character>> place) {
  CharacterManager& manager = *Global::CharacterManager();
  const CharacterManager::Give give{&manager, [place](const Ref<Character>& made) { *place = made; }};
  if (isMonster) return manager.GetMonsterObject(id, kStats, give);
  CharacterRequest request;
  request.id = id;
  request.level = 12;
  request.isPlayerOwnedCharacter = true;
  return manager.GetCharacterObject(request, give);
}

void Enter(const Ref<Character>& character, CharacterTeam team, const Fighter& fighter) {
  const bool isOurs = team == CharacterTeam::BlueTeam;
  character->characterTeam = team;
  SetActive(character, true);
  // Everyone is moved back by 4, so the hero, at 0 ahead, stands at -4 and the last monster, at
  // 10, stands at 6. Our side looks straight ahead, and the enemies are turned by 180 degrees to
  // face it.
  character->Host()->SetPosition({fighter.right, 0.1f, fighter.ahead - 4});
  character->Host()->SetRotation(FromEuler({0, isOurs ? 0.f : 180.f, 0}));
  character->InitializeForIngame();
  character->StatusManager->HPControl.Init(isOurs ? 8'200 : 42'000);
  character->Battle->InitializeBattleState();
}

// Takes a run of ids starting at first. Open passes the character's id times 100 plus 1, so hero 2
// with six skills gets 201 to 206, and companion 101 with three gets 10101 to 10103. Clearing the
// list first leaves no others.
void Learn(Character& character, int first, int count) {
  std::vector<int> skills;
  for (int i = 0; i < count; ++i) skills.push_back(first + i);
  character.Battle->Skills.clear();
  SkillInfoHelper::Create(character, skills);
}

void Pack(const Ref<Character>& hero) {
  hero->Battle->useItems.clear();
  for (const int skill : {900001, 900002, 900004}) {
    const auto item = std::make_shared<UseItem>();
    item->Skill = SkillInfoHelper::CreateItemSkill(*hero, skill, 1);
    item->itemSkillIcon = item->Skill->Info->skillIcon;
    item->Owner = hero;
    // The last digit of the skill's id serves as the count: one, two and four uses.
    item->RemainUseCount = skill % 10;
    hero->Battle->useItems.push_back(item);
  }
}

// Some are cooling down, and one can't be paid.
void TireOut(const Character& hero) {
  // Needs the target, three skills and one item to be there already, so it runs after Learn, Pack
  // and SetTargetCharacter. Set against the values from Enter, the hero keeps 5240 of 8200 and his
  // target 17310 of 42000, so both gauges are partly empty.
  hero.Battle->SetHealthPoint(5'240);
  hero.Battle->SetMana(hero.Battle->MaxMana() * 2 / 3);
  hero.Battle->SetSkillPoint(hero.Battle->MaxSkillPoint() * 2 / 5);
  hero.TargetCharacter()->Battle->SetHealthPoint(17'310);
  hero.Battle->Skills[1]->RemainCoolTime = 6.5f;
  hero.Battle->Skills[2]->RemainCoolTime = 3;
  hero.Battle->useItems[0]->Skill->RemainCoolTime = 8;
}

void Bless(const Ref<Character>& character, std::initializer_list<int> buffs) {
  for (const int id : buffs)
    character->NewBuffManager->AddBuff(Tolvane::NewBuff::BuffInfoHelper::Create(character, id));
}

// Blows fall all the time.
Task Fight() {
  IngameManager& battle = *Level::IngameManager();
  for (int beat = 0;; ++beat) {
    const auto& enemies = battle.EnemySummons;
    // Goes round the first six enemies, so at least that many must be in the list.
    const Ref<Character> victim = enemies[static_cast<std::size_t>(beat) % 6];
    const auto& friends = battle.AllyCompanions;
    // On every third beat a companion strikes instead of the hero.
    const Ref<Character> attacker =
        beat % 3 ? battle.PlayerCharacter : friends[static_cast<std::size_t>(beat) % friends.size()];
    const Vector3 place = victim->Battle->CenterTransform()->Position();
    // The remainder is taken before the sum, so the damage stays between 130 and 1029: beat 25
    // gives 925, leaves 25 and deals 155. Every fourth beat passes 45 instead of 0, and every
    // fifth sets the flag.
    victim->Battle->LocalDamage(attacker, 130 + beat * 37 % 900, beat % 4 ? 0 : 45, place, beat % 5 == 0, false);
    // Every seventh beat the hero is struck too, and then healed for 340 against a blow of 212, so
    // that he lasts.
    if (beat % 7 == 0) {
      battle.PlayerCharacter->Battle->LocalDamage(
          victim, 212, 0, battle.PlayerCharacter->Battle->CenterTransform()->Position(), false, false);
      battle.PlayerCharacter->Battle->LocalHeal(friends[0], 340);
    }
    // About 14 beats a second. This is also the only place where the endless loop lets the game go
    // on.
    co_await Seconds(0.07);
  }
}

Task Open(int heroId) {
  co_await std::make_shared<SceneLoad>("Battle_FishMarket");
  while (!Level::IngameManager()) co_await NextFrame();
  const auto page = Global::UIManager()
                        ->Screens.Load("Pages/IngameBattlePage", Global::PageManager()->RootObject())
                        ->Get<IngameBattlePage>();
  co_await NextFrame();
  IngameManager& battle = *Level::IngameManager();
  // One holder serves for all characters. Each must be copied out of it before the next Make
  // overwrites it.
  const auto made = std::make_shared<Ref<Character>>();
  co_await Make(heroId, false, made);
  battle.PlayerCharacter = *made;
  Enter(*made, CharacterTeam::BlueTeam, {heroId, 0, 0});
  Learn(**made, heroId * 100 + 1, 6);
  Pack(*made);
  for (const Fighter& fighter : companions) {
    co_await Make(fighter.id, false, made);
    battle.AllyCompanions.push_back(*made);
    Enter(*made, CharacterTeam::BlueTeam, fighter);
    Learn(**made, fighter.id * 100 + 1, 3);
  }
  for (const Fighter& fighter : monsters) {
    co_await Make(fighter.id, true, made);
    battle.EnemySummons.push_back(*made);
    Enter(*made, CharacterTeam::RedTeam, fighter);
  }
  battle.UpdateAllCharacters();
  // The last of the monsters. It has to be set before TireOut, which lowers the target's health.
  battle.PlayerCharacter->SetTargetCharacter(battle.EnemySummons.back());
  CurrentIngameSetting().SetIngameControl(page->_ingameControlWidget);
  battle.PlayerController = GivePlayerController(*battle.PlayerCharacter);
  page->_ingameControlWidget->Initialize();
  page->SetGaugeTargets(battle.PlayerCharacter, battle.AllyCompanions);
  page->AddNoticeMessage("The Lamp Eater has seen you!");
  battle.PlayerCamera->Init_GameStartView();
  Global::IsGameStart = true;
  battle.SetIsInBattle(true);
  TireOut(*battle.PlayerCharacter);
  Bless(battle.PlayerCharacter, {1, 2, 3, 11});
  Bless(battle.AllyCompanions[1], {1, 2, 5});
  Bless(battle.EnemySummons.back(), {9, 7});
  const auto& parts = battle.EnemySummons.back()->Battle->partBodyColliders;
  // Only a monster with part colliders can be marked, and the mark goes on its first part.
  if (!parts.empty()) CurrentIngameSetting().WeakPointMarkManager->ShowWeakPointMark(parts[0], true, false);
  // Comes last, since Fight uses the hero and both lists from its first beat. It is started and
  // not awaited, as it never ends and Open would then never return to its caller.
  Global::StartCoroutine(Fight());
}

void ShowSwordFight() { Global::StartCoroutine(Open(2)); }
void ShowBowFight() { Global::StartCoroutine(Open(3)); }

Task OpenCutIn() {
  // Waits until the whole fight stands, then lays the cut-in over it while the blows go on.
  co_await Open(2);
  // A long life keeps the cut-in on the screen instead of letting it close after its usual time.
  const auto hold = [](const Ref<Widget>& widget) { CastTo<CompanionSkillCutSceneWidget>(widget)->LifeTime = 100; };
  Global::PageManager()->AddWidget("Widgets/CompanionSkillCutSceneWidget", TBL::CharacterTable::Character::Find(101),
                                   {Global::PageManager(), hold});
}
void ShowCutIn() { Global::StartCoroutine(OpenCutIn()); }

const AddSamples samples{
    {"fight-sword", ShowSwordFight, true}, {"fight-bow", ShowBowFight, true}, {"cut-in", ShowCutIn, true}};

}  // namespace
