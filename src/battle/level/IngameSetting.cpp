/*
 * Keeps the one shared description of the current battle and starts battles from it. `StartBattle`
 * checks the area, completes the description, stores it and only then opens the battle page, so
 * that the page finds the setting filled. `ClearIngameSettingData` empties it again but spares the
 * player's options, of which the two for automatic fighting are kept in a file.
 */
#include "battle/level/IngameSetting.h"

#include "base/Numbers.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/SettingsFile.h"
#include "player/MonsterHunt.h"
#include "protocol/ResultCodes.h"
#include "tables/HuntTable.h"
#include "tables/Messages.h"

#include <fmt/format.h>

IngameSetting& CurrentIngameSetting() { return *Global::GameManager()->GetData<IngameSetting>(); }

// The den and the rules stay until the next start.
void IngameSetting::ClearIngameSettingData() {
  BattleDescription none;
  none.tbl_MonsterDen = tbl_MonsterDen;
  none.MonterHuntGameType = MonterHuntGameType;
  // The cast limits the assignment to the base part, so the options, the result and the other
  // widget links outlive it.
  static_cast<BattleDescription&>(*this) = std::move(none);
  RainfallValue = 0;
  SetIngameControl(nullptr);
  PausePanel = nullptr;
}

void IngameSetting::SetIngameControl(const Ref<BattleControl>& control) {
  if (control == ingameControl_) return;
  ingameControl_ = control;
  IngameManager* battle = Level::IngameManager();
  if (control && battle && battle->PlayerCharacter) {
    battle->PlayerController = GivePlayerController(*battle->PlayerCharacter);
  }
}

// ---- Whether the player lets the machine fight

static constexpr SettingsFile kAutoBattleFile{"AutoBattleMode", 16022901};

// The tutorial only masks the choice. Saving writes the field itself, so the choice survives a
// tutorial.
bool IngameSetting::LocalAutoBattleMode() const { return localAutoBattleMode_ && !Global::IsTutorial_Ing; }

void IngameSetting::LoadAutoBattleMode() {
  if (hasLoadedAutoBattleMode_) return;
  // Set before the read, so a missing file isn't tried again and the defaults stay. The first load
  // overwrites both options, so it has to come before either is changed.
  hasLoadedAutoBattleMode_ = true;
  const auto stored = kAutoBattleFile.Read();
  if (!stored) return;
  localAutoBattleMode_ = stored.IsTrue(0);
  NetworkAutoBattleMode = stored.IsTrue(1);
}

void IngameSetting::SaveAutoBattleMode() {
  LoadAutoBattleMode();  // or what was never read would be lost
  const auto text = [](bool value) { return value ? "True" : "False"; };
  kAutoBattleFile.Write(text(localAutoBattleMode_), text(NetworkAutoBattleMode));
}

// ---- Starting a battle

bool StartBattle(BattleDescription description, int areaGroup) {
  const auto field = UIExtension::Table::FieldInfo::Function::GetFieldinfo(areaGroup);
  if (!field) {
    Global::Screens().ShowMessage(System::Linq::EnumExtensions::GetErrorMessage(GameSlice::eErrorCode::FAILURE));
    return false;
  }
  description.MonterHuntGameType =
      description.MonsterHuntItem ? TBL::HuntTable::GameType::Find(description.MonsterHuntItem->GameType_ID) : nullptr;
  // A group given by the caller wins: 7 stays 7, while 0 becomes the stage's own. Both this and
  // the rules need the stage, so they come before the description is moved away.
  if (description.MonsterHuntItem && description.WaveGroupID == 0) {
    description.WaveGroupID = description.MonsterHuntItem->WaveGroupID;
  }
  IngameSetting& setting = CurrentIngameSetting();
  static_cast<BattleDescription&>(setting) = std::move(description);
  setting.RainfallValue = field->WeatherType;
  Global::Screens().GoToPage("IngameBattlePage", field);
  return true;
}
