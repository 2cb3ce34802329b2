#pragma once
#include "base/List.h"
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/Object.h"
#include "engine/Task.h"

#include <cstdint>
#include <vector>

namespace GameSlice {
struct DisplayGameTables;
}

// What a battle of several players replicates. The components that implement these lie in the multiplayer layer; in any
// other battle all of them are none, and a character without one is this client's own.

// Ids name objects in the room's scene, -1 none.
class NetworkSceneObject {
 public:
  virtual ~NetworkSceneObject() = default;

  virtual bool HasAuthority() const = 0;
  virtual void SetHasAuthority(bool hasAuthority) = 0;
  virtual int NetworkSceneId() const = 0;
  virtual Ref<::NetworkSceneCharacter> NetworkSceneCharacter() const = 0;
  virtual Ref<::NetworkSceneAnimator> NetworkSceneAnimator() const = 0;
  virtual void SetIsNeedToDestroyGameObjectOnRemove(bool destroy) = 0;
  virtual void InitializeState() = 0;
  virtual void SetNeedToSendNetworkInfo() = 0;
};

// Tells the other clients what this one has decided for its character. A skill goes by its place in the list of skills.
class NetworkSceneCharacter {
 public:
  virtual ~NetworkSceneCharacter() = default;

  virtual void SendCharacterTarget() = 0;
  virtual void SendCharacterDamage(const Ref<Character>& attacker, int damage, int elementalDamage,
                                   const Vector3& hitPosition, bool isCritical, bool useHitMotion, int hp) = 0;
  virtual void SendCharacterHeal(const Ref<Character>& healer, int heal, bool isCritical, int hp) = 0;
  virtual void SendCharacterDeath() = 0;
  virtual void SendCharacterRevive(int hp) = 0;
  virtual void SendCharacterMaxHp(int maxHp) = 0;
  virtual void SendReaction(int targetNetworkSceneId, std::uint8_t knockBackMotionType,
                            const Vector3& knockBackVelocity, float knockBackPowerTimeRemain, float knockBackDamping,
                            float downTime) = 0;
  virtual void SendPartBodySelfDamage(int partBodyColliderIndex, float damage) = 0;
  virtual void SendCharacterUseSkill(int skillInfoIndex) = 0;
  virtual void SendCharacterActivateSkill(int skillInfoIndex) = 0;
  virtual void SendCharacterDeactivateSkill(int skillInfoIndex) = 0;
  virtual void SendCharacterSkillSummon(int skillInfoIndex, const std::vector<int>& summonNetworkSceneIds) = 0;
  virtual void SendApplySkillEffect(int skillInfoIndex, int targetId, const std::vector<int>& buffIds) = 0;
  virtual void SendApplySkillEffects(int skillInfoIndex, const std::vector<int>& allyTargetIds,
                                     const std::vector<int>& enemyTargetIds) = 0;
  virtual void SendRemoveSkillBuffs(int skillInfoIndex, const std::vector<int>& allyTargetIds,
                                    const std::vector<int>& enemyTargetIds) = 0;
  virtual void SendAddStun(int targetNetworkSceneId, int buffId) = 0;
  virtual void SendRemoveStun(int targetNetworkSceneId) = 0;
  virtual void SendEndCharacterMetamorphosis() = 0;
  // What the AI has reached: its phase and pattern, for whoever takes over the character.
  virtual void SendAIPhasePhtternInfo() = 0;
  virtual void SendAIPhaseChanged() = 0;
  virtual void SendAggroTarget(int targetNetworkSceneId) = 0;
  virtual void SendCharacterWarningMessage(const std::string& message, bool isWarning) = 0;
};

// On something that moves against what carries it.
class NetworkSceneLocalTransform {
 public:
  virtual ~NetworkSceneLocalTransform() = default;
  virtual bool IsToldByOthers() const = 0;  // then nothing below it aims by itself
};

class NetworkSceneAnimator {
 public:
  virtual ~NetworkSceneAnimator() = default;

  virtual void SetTrigger(std::int32_t hash) = 0;
  virtual void SetBool(std::int32_t hash, bool value) = 0;
  virtual void SetFloat(std::int32_t hash, float value) = 0;
  virtual void SetInteger(std::int32_t hash, std::int32_t value) = 0;
};

// The room's scene; `IngameSetting` knows it while there is one.
class NetworkScene {
 public:
  static constexpr int weaponIdDigit = 100, summonIdDigit = 1000, metamorphsisIdDigit = 1000000;

  virtual ~NetworkScene() = default;

  virtual bool IsChannelLoadingComplete() const = 0;
  // The start and the end of a battle. The room tells who takes part, and when all have come so far.
  virtual Task CreateCharacters() = 0;
  virtual Task SendLoadingProgressComplete(float progress) = 0;
  virtual bool IsReceivedOnStartGame() const = 0;
  virtual List<std::shared_ptr<GameSlice::DisplayGameTables>> MatchedPlayers() const { return {}; }
  virtual bool IsSoloPlaying() const = 0;
  virtual Task SyncIntroEnd() = 0;
  virtual void ClearScene() = 0;
  virtual bool Contains(int networkSceneId) const = 0;
  // Gives the scene object its component for this battle, or the one that it has.
  virtual Ref<NetworkSceneObject> AddNetworkSceneObject(const Ref<SceneObject>& object) = 0;
  virtual void SetNetworkSceneObject(int networkSceneId, const Ref<NetworkSceneObject>& object) = 0;
  virtual void ReplaceNetworkSceneObject(int networkSceneId, const Ref<NetworkSceneObject>& object) = 0;
  virtual bool RemoveNetworkSceneObject(const Ref<NetworkSceneObject>& object) = 0;
};
