#pragma once
#include "protocol/Stages.h"
#include "tables/HuntTable.h"

#include <span>
#include <string>

// What screens and badges ask about the stages of the campaign, for the player who is signed in.

bool IsStageCleared(int huntGroup);
// The stage that clears a chapter, or null.
const TBL::HuntTable::MonsterHunt* FindChapterBoss(int chapterId);
bool IsChapterCleared(int chapterId);  // one without such a stage never is

namespace UIExtension::Table::MonsterHunt {

// Why a stage can't be started.
enum class HuntCondition {
  Error,
  Playable,
  LevleLimit,
  LowStamina,
  EntryLimit,               // as often as a day allows
  NoClearChapterCondition,  // the chapter before it isn't cleared
  NoRelease,                // the stage before it isn't
  OncePlayAble              // and it was played
};

struct ConditionFunction {
  static HuntCondition IsPlayable(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
  // Whether the stages before it are cleared.
  static bool CheckRelease(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
  // Whether the character's level is too low.
  static bool CheckLevelLimit(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
  // Whether today's entries are used up; null is no record of any.
  static bool CheckEntryLimit(const Database::game::t_hunt_entry* t_hunt_entry, int entryLimitation);
};

// What the player is told of a locked stage, and of the entries that are left today.
struct MessageFunction {
  static std::string GetMessageReleaseLimit(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
  static std::string GetMessageLevelLimit(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
  static std::string GetMessageEntryLimit(const Database::game::t_hunt_entry* t_hunt_entry, int entryLimitation);
};

struct Function {
  static int GetClearPoint(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
};

}  // namespace UIExtension::Table::MonsterHunt

namespace UIExtension::Table::FieldInfo {

struct Function {
  // The battle field of an area as it is now, by day or by night; null where the area has none.
  static TBL::HuntTable::FieldInfo::Handle GetFieldinfo(int AreaGroup);
};

}  // namespace UIExtension::Table::FieldInfo
