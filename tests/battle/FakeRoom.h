/*
 * Stands in for the network side of a character, so that tests can read what a client would send
 * without any connection. Join adds the component to a character and makes it the character's
 * network object; from then on the battle code calls the Send methods. Those that matter to tests
 * write one line of text each into a shared list, in the order of the calls. The others do
 * nothing, so their absence from the list doesn't mean that they weren't called.
 */
#pragma once
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "engine/SceneObject.h"

#include <fmt/format.h>

#include <string>
#include <vector>

// What a character has in a battle of several players. It only notes what this client would tell the others.
class FakeRoomCharacter : public Component, public NetworkSceneObject, public NetworkSceneCharacter {
 public:
  // The answer to HasAuthority, which SetHasAuthority can change during a test.
  bool isOurs = true;
  int id = 0;
  // The oldest message comes first. A blow of 12 that leaves 88 health reads "damage 12 88".
  std::vector<std::string> sent;

  // Takes part from now on.
  static FakeRoomCharacter& Join(const Ref<Character>& character, int id, bool isOurs) {
    // Runs once, at the first Join. The component is registered together with its two interfaces,
    // because it is looked up by them and not only by its own type. isKnown is true afterwards and
    // leaves isOurs as given.
    static const bool isKnown = [] {
      RegisterComponent<FakeRoomCharacter, Component, ::NetworkSceneObject, ::NetworkSceneCharacter>();
      return true;
    }();
    FakeRoomCharacter& made = *character->Host()->Add<FakeRoomCharacter>();
    made.id = id;
    made.isOurs = isOurs && isKnown;
    character->NetworkSceneObject = character->Host()->Get<::NetworkSceneObject>();
    return made;
  }

  bool HasAuthority() const override { return isOurs; }
  void SetHasAuthority(bool hasAuthority) override { isOurs = hasAuthority; }
  int NetworkSceneId() const override { return id; }
  // The leading colons are needed: inside this class the plain name means the method and not the
  // type.
  Ref<::NetworkSceneCharacter> NetworkSceneCharacter() const override { return Host()->Get<::NetworkSceneCharacter>(); }
  // There is no network animator here, so callers get null.
  Ref<::NetworkSceneAnimator> NetworkSceneAnimator() const override { return nullptr; }
  void SetIsNeedToDestroyGameObjectOnRemove(bool) override {}
  void InitializeState() override {}
  void SetNeedToSendNetworkInfo() override {}

  // Leaves no line, like the other empty methods below.
  void SendCharacterTarget() override {}
  // Keeps only the damage and the health left; victim, place and flags are dropped, so a test
  // can't tell them from the list.
  void SendCharacterDamage(const Ref<Character>&, int damage, int, const Vector3&, bool, bool, int hp) override {
    Note("damage {} {}", damage, hp);
  }
  void SendCharacterHeal(const Ref<Character>&, int heal, bool, int hp) override { Note("heal {} {}", heal, hp); }
  void SendCharacterDeath() override { Note("death"); }
  void SendCharacterRevive(int hp) override { Note("revive {}", hp); }
  void SendCharacterMaxHp(int maxHp) override { Note("max {}", maxHp); }
  void SendReaction(int target, std::uint8_t motion, const Vector3& velocity, float, float damping, float) override {
    Note("reaction {} {} ({}, {}, {}) {}", target, motion, velocity.x, velocity.y, velocity.z, damping);
  }
  void SendPartBodySelfDamage(int index, float damage) override { Note("part {} {}", index, damage); }
  void SendCharacterUseSkill(int index) override { Note("use {}", index); }
  void SendCharacterActivateSkill(int index) override { Note("activate {}", index); }
  void SendCharacterDeactivateSkill(int index) override { Note("end {}", index); }
  // Notes how many were summoned, not which ones. The effects below are counted in the same way.
  void SendCharacterSkillSummon(int index, const std::vector<int>& ids) override {
    Note("summon {} {}", index, ids.size());
  }
  void SendApplySkillEffect(int index, int target, const std::vector<int>& buffs) override {
    Note("effect {} on {}, {}", index, target, buffs.size());
  }
  void SendApplySkillEffects(int index, const std::vector<int>& allies, const std::vector<int>& enemies) override {
    Note("effects {} {} {}", index, allies.size(), enemies.size());
  }
  void SendRemoveSkillBuffs(int, const std::vector<int>&, const std::vector<int>&) override {}
  void SendAddStun(int target, int) override { Note("stun {}", target); }
  void SendRemoveStun(int) override {}
  void SendEndCharacterMetamorphosis() override {}
  void SendAIPhasePhtternInfo() override {}
  void SendAIPhaseChanged() override {}
  void SendAggroTarget(int) override {}
  void SendCharacterWarningMessage(const std::string&, bool) override {}

 private:
  // The form has a type that depends on the values, so where the compiler supports it a
  // placeholder that doesn't fit its value fails to compile.
  template <class... Values>
  void Note(fmt::format_string<Values...> form, Values&&... values) {
    sent.push_back(fmt::format(form, std::forward<Values>(values)...));
  }
};
