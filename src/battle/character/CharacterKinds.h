/*
 * Tells players, companions and monsters apart by overriding the yes-or-no questions of Character,
 * so that code can ask about a character without knowing its class. The classes nest by side first
 * and by role second, and a role without an override keeps the answer it inherits. The one piece
 * of state here is the type of a monster.
 */
#pragma once
#include "battle/character/Character.h"

// The kinds of character. A template's component decides which one it makes.

class PlayerCharacter : public Character {
 public:
  bool IsPlayer() const override { return true; }
  void InitializeForIngame() override;

 protected:
  std::shared_ptr<Tolvane::Status::StatusManager> MakeStatusManager() const override;
};
class PlayerMeleeCharacter : public PlayerCharacter {
 public:
  bool IsMelee() const override { return true; }
};
class PlayerRangeCharacter : public PlayerCharacter {
 public:
  bool IsRanger() const override { return true; }
};
class PlayerSupporterCharacter : public PlayerCharacter {};
class PlayerTankerCharacter : public PlayerCharacter {
 public:
  bool IsMelee() const override { return true; }
};
class PlayerTankerRageCharacter : public PlayerCharacter {
 public:
  bool IsMelee() const override { return true; }
};

class CompanionCharacter : public Character {
 public:
  bool IsCompanion() const override { return true; }
  void InitializeForIngame() override;

 protected:
  std::shared_ptr<Tolvane::Status::StatusManager> MakeStatusManager() const override;
};
class CompanionMeleeCharacter : public CompanionCharacter {
 public:
  bool IsMelee() const override { return true; }
};
class CompanionRangeCharacter : public CompanionCharacter {};  // not a ranger to the rules of combat
class CompanionSupporterCharacter : public CompanionCharacter {};
class CompanionTankerCharacter : public CompanionCharacter {
 public:
  bool IsMelee() const override { return true; }
};

class MonsterCharacter : public Character {
 public:
  // GetMonsterObject writes this from the monster's row, after InitMonster. Until then a new
  // monster answers as a boss.
  MonsterType monsterType = MonsterType::Boss;  // whoever spawns it says what it is

  bool IsMonster() const override { return true; }
  // Compares with one value, so a raid monster is no boss here. A caller who means both must ask
  // IsRaidBoss too.
  bool IsBoss() const override { return monsterType == MonsterType::Boss; }
  bool IsRaidBoss() const override { return monsterType == MonsterType::Raid; }
  void InitializeForIngame() override;
  void InvokeDisableCharacter() override;
};
class BossMonsterCharacter : public MonsterCharacter {};
