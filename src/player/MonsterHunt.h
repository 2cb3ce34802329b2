#pragma once
#include "tables/HuntTable.h"

// What screens and badges ask about the stages of the campaign, for the player who is signed in.

bool IsStageCleared(int huntGroup);
// The stage that clears a chapter, or null.
const TBL::HuntTable::MonsterHunt* FindChapterBoss(int chapterId);
bool IsChapterCleared(int chapterId);  // one without such a stage never is

namespace UIExtension::Table::MonsterHunt {

struct ConditionFunction {
  // Whether the stages before it are cleared.
  static bool CheckRelease(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
  // Whether the character's level is too low.
  static bool CheckLevelLimit(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
};

struct Function {
  static int GetClearPoint(const TBL::HuntTable::MonsterHunt& tbl_huntItem);
};

}  // namespace UIExtension::Table::MonsterHunt
