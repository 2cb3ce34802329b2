#pragma once

// The folders of src/battle, each with a list of its component types: hits/ComponentTypes.cpp.
// A base must be registered before its subclasses, so its folder comes first.
#define FOR_EACH_BATTLE_FOLDER(X) \
  X(Character)                    \
  X(Appearance)                   \
  X(Animation)                    \
  X(Movement)                     \
  X(Control)                      \
  X(Camera)                       \
  X(Actions)                      \
  X(Hits)                         \
  X(Buffs)                        \
  X(Ai)                           \
  X(Level)                        \
  X(Environment)

#define DECLARE(Folder) void Register##Folder##Types();
FOR_EACH_BATTLE_FOLDER(DECLARE)
#undef DECLARE

void RegisterBattleTypes();  // all of them
