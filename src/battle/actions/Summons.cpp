/*
 * Brings extra characters into the battle for the owner of a skill and keeps track of those still
 * fighting for it. Summon starts Run, which picks a place, makes the characters one by one and
 * sends out their scene ids; SummonByNetworkMessage starts Repeat, which makes them under the ids
 * received. Both go through Make, which waits for a body, then lets Enter list it in the battle,
 * Prepare ready it and JoinNetwork register it. Owner and battle can vanish during a wait, so they
 * are looked at again afterwards. Run counts summons_ and summoningCharacterCount_ together
 * against the skill's limit.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "core/util/Utility.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// Skills that call others to fight for their user. His client makes them and tells the others their ids; those make
// theirs by these.

// A body that has been released may serve somebody else by now.
const std::vector<Ref<Character>>& Skill::SummonCharacters() {
  // Pruning happens on reading, so the limit in Run counts only summons that still fight. The
  // reference returned is to the member itself, which the next call may shorten.
  std::erase_if(summons_, [this](const Ref<Character>& summon) {
    return !summon || !summon->IsSummonedCharacter || summon->IsReleasedCharacter || summon->ParentCharacter != Owner ||
           summon->Battle->IsDeathState;
  });
  return summons_;
}

struct Skill::Summoning {
  // Where they appear.
  struct Place {
    // Draw combines forward and right into a direction. The rotation is what the summon will face,
    // and stays the owner's unless an anchor of the level replaces it.
    Vector3 center, forward, right;
    Quaternion rotation;
    float nearest = 0, farthest = 0;

    // Without an anchor the place keeps its earlier values, so a missing one falls back to where
    // the owner stands. The height comes from the caller, and the rotation is left alone.
    void Take(const Ref<SceneObject>& anchor, float height) {
      if (!anchor) return;
      center = {anchor->Position().x, height, anchor->Position().z};
      forward = anchor->Forward();
      right = anchor->Right();
    }
    // An angle of 0 points along forward, half of pi along right: with a drawn distance of 3, the
    // latter gives center + 3 * right. The angle turns the direction only; nearest and farthest
    // bound the distance.
    Vector3 Draw() const {
      const float angle = SharedRandom().Between(-std::numbers::pi_v<float>, std::numbers::pi_v<float>);
      return center +
             Normalize(right * std::sin(angle) + forward * std::cos(angle)) * SharedRandom().Between(nearest, farthest);
    }
  };

  static Place FindPlace(const Character& owner, const SkillInfo& info) {
    const SceneObject& host = *owner.Host();
    Place place{host.Position(), host.Forward(), host.Right(), host.Rotation(), 0, info.summonRadius};
    const Ref<LevelSetting> level = Level::IngameManager()->LevelSetting;
    const float height = level ? level->CharacterSpawnHeight() : host.Position().y;
    // Only the upper end is tested here. Callers have already made sure that the type is not below
    // the first of its range, so the index is not negative.
    const auto at = [](const std::vector<Ref<SceneObject>>& anchors, int index) {
      return index < std::ssize(anchors) ? anchors[static_cast<std::size_t>(index)] : nullptr;
    };
    // Numbered anchors are told by their distance from the first of their kind, so their enum
    // values must follow one another: LevelAnchor0 + 3 takes levelAnchors[3].
    const int type = static_cast<int>(info.summonPositionType);
    constexpr int kFirstOwn = static_cast<int>(SummonPositionType::SummonAnchor0),
                  kFirstOfLevel = static_cast<int>(SummonPositionType::LevelAnchor0);
    if (info.summonPositionType == SummonPositionType::TargetCharacter) {
      if (const Ref<Character>& target = owner.TargetCharacter()) {
        // A target may stand at another height than the level's spawn height, so its own is used.
        place.Take(target->Host(), target->Host()->Position().y);
      }
    } else if (info.summonPositionType == SummonPositionType::LevelCenter) {
      if (!level) return place;
      place.Take(level->Host(), height);
      // World axes replace those of the level's object, so its rotation has no say in where
      // summons appear.
      place.forward = {0, 0, 1};
      place.right = {1, 0, 0};
    } else if (info.summonPositionType == SummonPositionType::HitSummonAnchor) {
      place.Take(owner.Battle->TransformForHitSummonAnchor, height);
    } else if (type >= kFirstOfLevel && type < kFirstOfLevel + 10) {
      const Ref<SceneObject> anchor = level ? at(level->levelAnchors, type - kFirstOfLevel) : nullptr;
      place.Take(anchor, height);
      if (anchor) place.rotation = anchor->Rotation();
    } else if (type >= kFirstOwn && type < kFirstOwn + 5) {
      place.Take(at(owner.Battle->transformForSummonAnchors, type - kFirstOwn), height);
    } else if (info.summonPositionType != SummonPositionType::AllEnemyCharacter) {
      // The ring around the owner starts at its radius, so that nobody appears inside it. With a
      // radius of 0.5 and a summonRadius of 0.2 both ends become 0.5. AllEnemyCharacter is left
      // out because Run moves the center to each enemy.
      place.nearest = owner.Movement->Radius();
      place.farthest = std::max(info.summonRadius, place.nearest);
    }
    return place;
  }

  static std::vector<Ref<Character>> Enemies(const Character& owner) {
    std::vector<Ref<Character>> enemies = Level::IngameManager()->AllCharacters();
    std::erase_if(enemies, [&](const Ref<Character>& other) {
      return !other || other->characterTeam == owner.characterTeam || other->IsReleasedCharacter ||
             other->Battle->IsDeathState || other->Battle->IsMoribundState;
    });
    return enemies;
  }

  // The next free id of its owner's, and those of its weapons.
  static int JoinNetwork(Character& owner, Character& summon, int networkSceneId) {
    NetworkScene* scene = CurrentIngameSetting().NetworkScene;
    if (!scene || !owner.NetworkSceneObject) return -1;
    ++owner.AccumulatedSummonCount;
    // With an owner id of 7, a summonIdDigit of 100 and a count of 2, the candidate is 207; if
    // that is taken, the count rises and 307 is tried. Ids received from outside skip this search.
    const auto next = [&] {
      return owner.NetworkSceneObject->NetworkSceneId() + owner.AccumulatedSummonCount * NetworkScene::summonIdDigit;
    };
    while (networkSceneId < 0 && scene->Contains(next())) ++owner.AccumulatedSummonCount;
    int id = networkSceneId < 0 ? next() : networkSceneId;
    const int summonId = id;
    const auto join = [&](const Ref<SceneObject>& object) {
      const Ref<NetworkSceneObject> joined = scene->AddNetworkSceneObject(object);
      if (!joined) return joined;
      joined->SetHasAuthority(owner.NetworkSceneObject->HasAuthority());
      joined->SetIsNeedToDestroyGameObjectOnRemove(false);
      scene->SetNetworkSceneObject(id, joined);
      return joined;
    };
    summon.NetworkSceneObject = join(summon.Host());
    for (const auto& weapon : summon.Part->WeaponInfos) {
      if (!weapon->WeaponAttackCollider || !weapon->weaponObject) continue;
      // Only weapons with both collider and object use up an id. The others are told just the
      // body's id and count up from it in the same way, so this rule must be the same on all
      // clients.
      id += NetworkScene::weaponIdDigit;
      weapon->WeaponAttackCollider->NetworkSceneObject = join(weapon->weaponObject);
    }
    return summonId;
  }

  static void Enter(Character& owner, Character& summon) {
    summon.characterTeam = owner.characterTeam;
    SetActive(Ref(&summon), true);
    IngameManager& battle = *Level::IngameManager();
    // The team has to be copied from the owner before this choice. Whoever is not on the blue team
    // counts as an enemy.
    const bool isEnemy = summon.characterTeam != CharacterTeam::BlueTeam;
    (isEnemy ? battle.EnemySummons : battle.AllySummons).push_back(&summon);
    battle.UpdateAllCharacters();
    summon.InitializeForIngame();
    // SummonCharacters drops entries without this owner and the flag below, so both must be set
    // before summons_ is next read.
    summon.ParentCharacter = &owner;
    summon.IsSummonedCharacter = true;
    summon.IsCheckingGroundBound = true;
  }

  static void Prepare(Character& owner, Character& summon) {
    CharacterBattle& fighter = *summon.Battle;
    fighter.InitializeBattleState();
    fighter.IsAutoDestroyAfterDeathFall = true;
    fighter.deathFadeOutTime = 0;
    fighter.deathFallDelayTime = 3;
    fighter.deathFallSpeed = 1;
    summon.ShowHpGaugeUI(true);
    if (summon.Animation->BaseAnimator) SetEnabled(summon.Animation->BaseAnimator, true);
    if (fighter.reviveEffect) Utility::ResetActiveSelfDelay(fighter.reviveEffect);
    if (summon.AiController) SetEnabled(summon.AiController, owner.HasAuthority());
    summon.Movement->EnableCharacterController(true);
  }

  // Carries the result out of the coroutine. A null character means that none was made; an id of
  // -1 means that it has not joined the network.
  struct Made {
    Ref<Character> character;
    int networkSceneId = -1;
  };

  // `networkSceneId`: -1 for a new one.
  static Task Make(std::shared_ptr<Skill> skill, int networkSceneId, std::shared_ptr<Made> made) {
    const int id = skill->Info->summonCharacterId;
    CharacterManager& characters = *Global::CharacterManager();
    const CharacterManager::Give take{&characters, [made](const Ref<Character>& given) { made->character = given; }};
    if (TBL::CharacterTable::Character::Find(id)) {
      CharacterRequest request;
      request.id = id;
      request.level = skill->Info->summonCharacterLevel;
      co_await characters.GetCharacterObject(request, take);
    } else {
      const auto row = TBL::MonsterTable::Monster::Find(id);
      co_await characters.GetMonsterObject(id, row ? row->Summon_Stat_ID : 0, take);
    }
    co_await EndOfFrame();
    const Ref<Character> summon = made->character, owner = skill->Owner;
    if (!summon) co_return;
    // The body arrived too late to be of use, so it is given back, and the caller finds null and
    // passes on.
    if (!owner || !Level::IngameManager()) {
      made->character = nullptr;
      Global::CharacterManager()->ReleaseCharacter(summon);
      co_return;
    }
    Enter(*owner, *summon);
    skill->summons_.push_back(summon);
    if (const Ref<AI::AIController> mind = summon->AiController) {
      mind->Owner = summon;
      mind->Initialize();
      co_await mind->SelectFirstBattlePhase(false);
    }
    // Choosing the first phase was another wait, so all three are tested again before they are
    // used.
    if (!summon || !owner || !Level::IngameManager()) co_return;
    Prepare(*owner, *summon);
    made->networkSceneId = JoinNetwork(*owner, *summon, networkSceneId);
  }

  static void PutAt(Character& summon, const Vector3& position, const Quaternion& rotation) {
    summon.Host()->SetParent(nullptr);
    summon.Host()->SetPosition(position);
    summon.Host()->SetRotation(rotation);
  }

  static Task Run(std::shared_ptr<Skill> skill) {
    const std::shared_ptr<SkillInfo> info = skill->Info;
    Place place = FindPlace(*skill->Owner, *info);
    std::vector<Ref<Character>> enemies;
    if (info->summonPositionType == SummonPositionType::AllEnemyCharacter) enemies = Enemies(*skill->Owner);
    std::vector<int> ids;
    // This counts attempts, so a failed one is not made up for. The signed comparison makes a
    // negative summonOneTimeCount end the loop at once.
    for (std::size_t i = 0; std::cmp_less(i, info->summonOneTimeCount); ++i) {
      // Those still being made count too, because several runs can overlap: with a limit of 3, two
      // alive and one on its way, nothing more is started.
      if (std::ssize(skill->SummonCharacters()) + skill->summoningCharacterCount_ >= info->summonMaxCount) break;
      const auto made = std::make_shared<Made>();
      ++skill->summoningCharacterCount_;
      co_await Make(skill, -1, made);
      skill->summoningCharacterCount_ = std::max(0, skill->summoningCharacterCount_ - 1);
      if (!skill->Owner || !Level::IngameManager()) co_return;
      if (!made->character) continue;
      // With two enemies and three summons, the third gets no enemy: it appears around the second
      // one, where the center was left, and aims at the owner's target.
      const Ref<Character> enemy = i < enemies.size() ? enemies[i] : nullptr;
      if (enemy) place.center = enemy->Host()->Position();
      made->character->SetTargetCharacter(enemy ? enemy : skill->Owner->TargetCharacter());
      PutAt(*made->character, place.Draw(), place.rotation);
      if (made->networkSceneId > 0) ids.push_back(made->networkSceneId);
    }
    const auto sender = skill->Owner ? skill->Owner->Sender() : nullptr;
    if (sender && !ids.empty()) sender->SendCharacterSkillSummon(skill->NetworkIndex(), ids);
  }

  // The others put theirs where the user stands; from there on they follow his client's.
  static Task Repeat(std::shared_ptr<Skill> skill, std::vector<int> ids) {
    for (const int id : ids) {
      const auto made = std::make_shared<Made>();
      co_await Make(skill, id, made);
      if (!skill->Owner) co_return;
      if (!made->character) continue;
      PutAt(*made->character, skill->Owner->Host()->Position(), skill->Owner->Host()->Rotation());
    }
  }
};

void Skill::Summon() {
  if (!Owner || !Info->isSummonSkill || Info->summonCharacterId < 1 || !Level::IngameManager()) return;
  Global::StartCoroutine(Summoning::Run(shared_from_this()));
}

// Not more than the skill makes, and none in the place of somebody else.
void Skill::SummonByNetworkMessage(const std::vector<int>& summonNetworkSceneIds) {
  const NetworkScene* scene = CurrentIngameSetting().NetworkScene;
  if (!Owner || !Info->isSummonSkill || Info->summonCharacterId < 1 || !scene || !Level::IngameManager()) return;
  std::vector<int> ids = summonNetworkSceneIds;
  // Filtering comes before cutting, so unusable ids take no places: from 0, 12, 15 and 18 with a
  // summonOneTimeCount of 2, and none in use, 12 and 15 remain.
  std::erase_if(ids, [scene](int id) { return id <= 0 || scene->Contains(id); });
  ids.resize(std::min(ids.size(), static_cast<std::size_t>(std::max(0, Info->summonOneTimeCount))));
  if (!ids.empty()) Global::StartCoroutine(Summoning::Repeat(shared_from_this(), ids));
}
