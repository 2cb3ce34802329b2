/*
 * Declares the sending side of a character's share in the room. Battle code calls it through
 * NetworkSceneCharacter, while RoomSceneShare supplies the id, the leave to send and the way out.
 * Events are sent as they are called; the target is watched by Update. Until RoomSceneObject has
 * set object_, MaySend refuses and nothing goes out.
 */
#pragma once
#include "multiplayer/RoomSceneObject.h"

// The kind of message that tells of a wound to a part of a monster.
constexpr std::int16_t kPartBodySelfDamage = 112;

// Tells the others what this client has decided for a character. They apply it by `RemoteActions`.
class RoomSceneCharacter final : public RoomSceneShare, public NetworkSceneCharacter {
 public:
  // Set again by RoomSceneObject when its state has to be told anew, and cleared only by a send
  // that really happens.
  bool isNeedToSendTarget = true;  // also one that they know

  void SendCharacterTarget() override;
  // An attacker that is null or has no network object is told as -1.
  void SendCharacterDamage(const Ref<Character>& attacker, int damage, int elementalDamage, const Vector3& hitPosition,
                           bool isCritical, bool useHitMotion, int hp) override;
  void SendCharacterHeal(const Ref<Character>& healer, int heal, bool isCritical, int hp) override;
  void SendCharacterDeath() override;
  void SendCharacterRevive(int hp) override;
  void SendCharacterMaxHp(int maxHp) override;
  void SendReaction(int targetNetworkSceneId, std::uint8_t knockBackMotionType, const Vector3& knockBackVelocity,
                    float knockBackPowerTimeRemain, float knockBackDamping, float downTime) override;
  void SendPartBodySelfDamage(int partBodyColliderIndex, float damage) override;
  void SendCharacterUseSkill(int skillInfoIndex) override;
  void SendCharacterActivateSkill(int skillInfoIndex) override;
  void SendCharacterDeactivateSkill(int skillInfoIndex) override;
  void SendCharacterSkillSummon(int skillInfoIndex, const std::vector<int>& summonNetworkSceneIds) override;
  void SendApplySkillEffect(int skillInfoIndex, int targetId, const std::vector<int>& buffIds) override;
  // With both lists empty nothing is sent.
  void SendApplySkillEffects(int skillInfoIndex, const std::vector<int>& allyTargetIds,
                             const std::vector<int>& enemyTargetIds) override;
  void SendRemoveSkillBuffs(int skillInfoIndex, const std::vector<int>& allyTargetIds,
                            const std::vector<int>& enemyTargetIds) override;
  void SendAddStun(int targetNetworkSceneId, int buffId) override;
  void SendRemoveStun(int targetNetworkSceneId) override;
  void SendEndCharacterMetamorphosis() override;
  void SendAIPhasePhtternInfo() override;
  void SendAIPhaseChanged() override;
  void SendAggroTarget(int targetNetworkSceneId) override;
  void SendCharacterWarningMessage(const std::string& message, bool isWarning) override;

  void Update() override;

 private:
  // Null until object_ is set, and also where the host has no Character.
  Ref<Character> Owner() const { return object_ ? object_->OwnerCharacter() : nullptr; }
  // The target last told. Null means either that none was told yet or that "no target" was, which
  // is why isNeedToSendTarget has to start true.
  Ref<Character> sentTarget_;
};
