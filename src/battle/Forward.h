/*
 * Names the battle layer's types without defining them, which is enough for headers that hold
 * pointers or references to them. Code that uses a member or needs a type's size must include its
 * defining header.
 */
#pragma once
#include "engine/Forward.h"

// The types of this layer call each other in circles, so their headers only name each other.
class Character;
class CharacterBase;
class CharacterModule;
class CharacterMovement;
class CharacterBattle;
class CharacterAnimation;
class CharacterRootPart;
class CharacterRoot;
class CharacterManager;

class PlayerController;
class PlayerControlInfo;
class PlayerCamera;

class Skill;
class Attack;
class UseItem;
struct SkillInfo;
struct AttackInfo;
struct EffectInfo;
struct WeaponInfo;
class AttackCollider;
class BodyCollider;

class Level;
class IngameManager;
struct IngameSetting;
class LevelSetting;
class SpawnPoint;
class CharacterSpawnPointManager;

class NetworkSceneObject;
class NetworkSceneCharacter;
class NetworkSceneAnimator;
class NetworkScene;

namespace AI {
// The namespace has to match that of the definition; otherwise this would declare a second,
// unrelated type.
class AIController;
struct BattlePhase;
struct DestructableBodyInfo;
}  // namespace AI

namespace Tolvane::Status {
class StatusManager;
}
namespace Tolvane::NewBuff {
class BuffManager;
}
namespace Tolvane::FSM {
class StateManager;
}
namespace Tolvane::Systems {
class WaveManager;
}
