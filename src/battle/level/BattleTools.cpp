/*
 * Writes each character's tally to the log and fills a menu with actions that steer a running
 * battle. OnDrawLogMenuGUI only collects labels and callbacks, which do their work when they are
 * called, so they keep what they need and test again what may be gone. Unlocking skills works on
 * the player and AllyCompanions and is separate from that menu. The methods at the end stand on
 * their own: they use intro skills, lay a shadow under a character and move the camera.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/SkillInfo.h"
#include "battle/ai/AIController.h"
#include "battle/ai/BattlePhase.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/stats/StatusManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"

#include <fmt/format.h>

// What a battle offers to its developers: statistics, and buttons that change its course.

namespace {

void AddLog(const std::string& line) { Global::LogManager()->AddLog(LOG_TYPE::INGAME, line); }

// The rows that describe its skills are changed for everybody who uses them, for the rest of the level.
void UnlockCharacterSkillLimits(const Ref<Character>& character) {
  if (!character) return;
  for (const std::shared_ptr<Skill>& skill : character->Battle->Skills) {
    if (!skill) continue;
    SkillInfo& info = *skill->Info;
    info.maxUltraSkillCount = info.hpCost = info.epCost = info.spCost = 0;
    // The length of the cool time is in the shared row, but what remains of a running one is in
    // the skill. Both are cleared, or a skill that is already cooling down would still have to
    // wait.
    info.coolTime = skill->RemainCoolTime = 0;
    skill->RemainUltraSkillCount = 1;
  }
}

}  // namespace

void IngameManager::LogBattleStatistics() const {
  // Also protects the calls of AddLog below, which use the log manager without testing it.
  if (!Global::LogManager() || !Global::LogManager()->Setting()->showLogInfo) return;
  AddLog(fmt::format("\n[Battle Statistics] [{:.2f}]", BattleElapsedTime));
  // Gives both numbers without fractions, the valid one in brackets: 1234.9 and 1000.2 become
  // 1234(1000).
  const auto pair = [](float sum, float valid) {
    return fmt::format("{}({})", static_cast<std::int64_t>(sum), static_cast<std::int64_t>(valid));
  };
  for (const Ref<Character>& character : allCharacters_) {
    if (!character) continue;
    const Character::Tally& tally = character->tally;
    AddLog(fmt::format(
        "[BS][{},\"{}\"] - {} KO / {} KOed, Given Damage: {}, Taken Damage: {}, Given Heal: {}, Taken "
        "Heal: {}",
        character->Host()->Name(), character->displayName, tally.KoCount, tally.KoedCount,
        pair(tally.GivenDamageSum, tally.ValidGivenDamageSum), pair(tally.TakenDamageSum, tally.ValidTakenDamageSum),
        pair(tally.GivenHealSum, tally.ValidGivenHealSum), pair(tally.TakenHealSum, tally.ValidTakenHealSum)));
  }
}

void IngameManager::OnUnlockAllGameContents() {
  UnlockCharacterSkillLimits(PlayerCharacter);
  for (const Ref<Character>& companion : AllyCompanions) UnlockCharacterSkillLimits(companion);
}

// Players never see these, and nobody does in a battle with others.
void IngameManager::OnDrawLogMenuGUI(LogMenu& menu) {
  if (kThisBuild != BuildConfig::DEBUG || CurrentIngameSetting().IsMultiPlayerGame()) return;
  // Turns something done to one character into an action for a button. The list is copied when the
  // action runs, so it reaches those who take part at that moment and stays valid if a death
  // changes allCharacters_.
  const auto forEach = [this](const std::function<void(Character&)>& act) {
    return [this, act] {
      for (const Ref<Character>& character : Characters(allCharacters_)) {
        if (character) act(*character);
      }
    };
  };
  menu.push_back({"Battle\nStatistics", [this] { LogBattleStatistics(); }});
  // forEach is captured by value, because the local one is gone once this function returns. It
  // returns an action, which the brackets at the end call at once.
  menu.push_back({"Authority\nCheck", [this, forEach] {
                    AddLog(fmt::format("[Authority Check] [{:.2f}]", BattleElapsedTime));
                    forEach([](const Character& character) {
                      const auto& object = character.NetworkSceneObject;
                      AddLog(fmt::format("{}'s HasAuthority: {}, {}", character.Host()->Name(),
                                         character.HasAuthority() ? "True" : "False",
                                         object ? fmt::format("NetworkSceneId: {}", object->NetworkSceneId())
                                                : "No NetworkSceneObject"));
                    })();
                  }});
  for (const Ref<Character>& character : allCharacters_) {
    // Without a player no skill or phase entries are made, since the player's team decides below
    // who is an opponent.
    if (!PlayerCharacter || !character || character == PlayerCharacter) continue;
    for (const std::shared_ptr<Skill>& skill : character->Battle->Skills) {
      if (!skill || !skill->Info) continue;
      // The entry holds on to the character and the skill, and tests the character when pressed
      // because it may be gone by then.
      menu.push_back({fmt::format("{}\n{}", character->displayName, skill->Info->desc), [character, skill] {
                        if (character) character->Battle->UseSkill(skill, character->Host()->Forward(), true);
                      }});
    }
    const Ref<AI::AIController> ai = character->AiController;
    // Phases can be forced only on characters of another team that have an AI.
    if (character->characterTeam == PlayerCharacter->characterTeam || !ai) continue;
    for (std::size_t i = 0; i < ai->battlePhases.size(); ++i) {
      // Keeps the position of the phase, which is what ForceChangePhase takes, and gets the label
      // from the phase itself.
      menu.push_back({ai->battlePhases[i]->phaseName, [ai, i] {
                        if (ai) ai->ForceChangePhase(static_cast<int>(i));
                      }});
    }
  }
  menu.push_back({"Disable\nA.I. Controller",
                  forEach([](const Character& character) { SetEnabled(character.AiController, false); })});
  menu.push_back({"Set Max\nHealth Point",
                  forEach([](const Character& character) { character.StatusManager->HPControl.SetInfiniteHP(); })});
  menu.push_back({"Kill\nBoss Monster", [this] {
                    if (enemyBossCharacter_) enemyBossCharacter_->Battle->Die();
                  }});
  // The last entry reads the player's team while the menu is being filled, so it can't be offered
  // without a player.
  if (!PlayerCharacter) return;
  menu.push_back({"Kill\nAll Monster", forEach([team = PlayerCharacter->characterTeam](const Character& character) {
                    if (character.characterTeam != team) character.Battle->Die();
                  })});
}

// ---- Nothing in the game calls these

void IngameManager::ExecuteIntroSkills() {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (!character) continue;
    // Goes through a copy of the names, so that a skill used here can't break the loop by changing
    // the list.
    for (const std::string& name : std::vector(character->Battle->IntroSkillTriggerNames)) {
      if (!name.empty())
        character->Battle->UseSkill(character->Battle->FindSkill(name), character->Host()->Forward(), true);
    }
  }
}

// A dark patch in place of the shadows that weak devices don't draw.
Task IngameManager::CreateShadowPlane(Ref<Character> character) {
  constexpr std::string_view kName = "ShadowPlane";
  // The plane gets this name below, so a later call finds it under the character and doesn't add a
  // second one.
  if (!character || Global::GameManager()->IsHighQulityLevel() || character->Host()->FindPath(kName)) co_return;
  const Ref<SceneObject> loaded = co_await Load<SceneObject>("environment/ShadowPlane", this);
  // Loading takes time, so the character is tested again before anything is attached to it.
  if (!loaded || !character) co_return;
  const Ref<SceneObject> plane = Instantiate(loaded, character->Host());
  plane->SetName(std::string(kName));
  plane->SetPosition(character->Host()->Position());
  // The size follows the character: a local scale of 1.5 with a factor of 2 gives 3.
  plane->SetLocalScale(character->Host()->LocalScale() * character->ScaleFactor());
}

void IngameManager::TestCompanion() {
  const Ref<SceneObject> mark = FindObject("CompanionBattleCam");
  // Without the mark in the scene or without a camera the view stays as it is.
  if (!mark || !PlayerCamera) return;
  PlayerCamera->Host()->SetPosition(mark->Position());
  PlayerCamera->Host()->SetRotation(mark->Rotation());
}
