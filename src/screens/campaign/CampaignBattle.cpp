/*
 * Checks the player's stamina before the server is asked to start a stage, and later builds the
 * description of the battle and enters the stage's area.
 */
#include "screens/campaign/CampaignBattle.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/SingleGameRequests.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "tables/Messages.h"
#include "ui/UIManager.h"

using TBL::HuntTable::MonsterHunt;

void RequestCampaignBattle(const MonsterHunt::Handle& stage, Callback<bool> received) {
  constexpr int kNoStamina = 130093;
  // Without a stage nothing happens: no message, and received is not called.
  if (!stage) return;
  // Stamina equal to the need is enough. With less, the popup takes the place of the request, and
  // received stays uncalled.
  if (Global::DataManager()->GameDataTable()->m_t_stamina->point < stage->Need_Stamina) {
    return Global::UIManager()->OnPopUp(ePopup::OneBtn,
                                        System::Linq::MessageExtentions::UITextMessage(kNoStamina, "Not Enough Token"));
  }
  Requests<SingleGameRequests>().RequestSingleGameStart(stage, std::move(received), ShowFailure());
}

void StartCampaignBattle(const MonsterHunt::Handle& stage, IngameBattleType type) {
  if (!stage) return;
  BattleDescription battle;
  battle.IngameBattleType = type;
  battle.MonsterHuntItem = stage;
  battle.WaveGroupID = stage->WaveGroupID;
  StartBattle(std::move(battle), stage->Area_ID);
}
