#pragma once
#include "battle/Forward.h"
#include "battle/buffs/BuffTypes.h"
#include "engine/Object.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace TBL::BuffTable {
struct Buff_Table;
}

namespace Tolvane::NewBuff {

// Which hits a buff changes: whom they hit, in what state, and how they are made.
enum class BuffApplyCharType : std::int32_t { None, Player, Monster, Companion, Boss, RaidBoss, AllBoss };
enum class BuffApplyCharStatus : std::int32_t { None, KnockDown };
enum class BuffApplyAttackType : std::int32_t { None, BaisicAttack, SkillAttack };

using EffectInfos = std::vector<std::shared_ptr<EffectInfo>>;

// What a buff does. Skills, attacks and battle phases make theirs once and give the same record to everybody, each
// time with themselves as `caster` and `Skill`: a character that has a buff of this very record gets it prolonged.
struct BuffInfo {
  int buffID = 0;
  Ref<Character> Owner;          // for whom it was made
  Ref<Character> caster;         // who gives it: to be set before each use
  std::weak_ptr<::Skill> Skill;  // by which skill, if any: likewise

  std::string buffName = "Buff";
  std::string buffIcon;  // name of a sprite
  BuffType buffType{};
  bool isDebuff = false;
  float lifeTime = 0;  // seconds; exactly -1 is for ever
  int maxStackCount = 0;
  int maxInvokeCount = 0;  // it ends after acting so often; 0 is no limit
  float tickCycleTime = 0;

  float powerRatio = 0, power = 0, deltaValue = 0;
  // For each level of the skill above the first.
  float skill_PowerRatio_Lv_Increase = 0, skill_Power_Lv_Increase = 0, skill_DeltaValue_Lv_Increase = 0;
  bool isAddtion = true;  // or it takes away
  std::array<float, 4> fParams{};
  std::array<int, 4> iParams{};
  BuffApplyCharType applyCharType{};
  BuffApplyCharStatus applyCharStatus{};
  BuffApplyAttackType applyAttackType{};

  std::int32_t CustomMotionTriggerHash = 0;  // of a skill's trigger; 0 is none
  std::int32_t EndTriggerOnDestroyHash = 0;  // told to the animator at its end; 0 is none
  bool deactiveSkillOnDestroy = false;       // the skill takes it back when it ends

  EffectInfos buffStartEffects, buffSustainEffects, buffBreakEffects, buffAniEventEffects, buffCycleEffects,
      buffHitEffects;
  std::string startMessage, runMessage;  // notices; {0} is the carrier, {1} for whom the buff was made
  float startMessageTime = 0, runMessageTime = 0;
  std::string startText, runText;  // rise over the carrier
};

using BuffInfos = std::vector<std::shared_ptr<BuffInfo>>;

struct BuffInfoHelper {
  // None where the table has no such buff.
  static std::shared_ptr<BuffInfo> Create(const Ref<Character>& owner, int tableIDX);
  static void CreateBuffInfos(const Ref<Character>& owner, const std::vector<int>& tableIDXs, BuffInfos& buffInfos);
};

// Which buffs a skill, an attack or a battle phase gives to either side.
struct BuffGroupInfo {
  int TableIDX = 0;
  std::vector<int> AllyBuffList, EnemyBuffList;
};

struct BuffGroupHelper {
  static std::shared_ptr<BuffGroupInfo> Create(int tableIDX);
};

}  // namespace Tolvane::NewBuff
