/*
 * Compares the current game tables with an earlier copy and puts the difference in experience on a
 * row of gauges. The player's character takes the first gauge and the companions of the hunt group
 * take the following ones, in the group's order.
 */
#include "screens/campaign/ExpGauges.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"

void ShowGains(const std::vector<Ref<CharacterExpGauge>>& gauges, const Database::game::GameTables& before) {
  using DataExtension::Function;
  const auto& now = *Global::DataManager()->GameDataTable();
  for (const auto& gauge : gauges) {
    if (gauge) gauge->Disable();
  }
  if (gauges.empty()) return;
  if (gauges[0]) gauges[0]->Set(now.m_t_character->character_id, now.m_t_character->exp - before.m_t_character->exp);
  std::size_t place = 1;
  for (const int id : now.m_t_companion_hunt_group->selected_character_ids) {
    const auto companion = Function::GetCompanionData(now, id), earlier = Function::GetCompanionData(before, id);
    if (place < gauges.size() && gauges[place] && companion && earlier) {
      gauges[place]->Set(id, companion->exp - earlier->exp);
    }
    // The place moves on even when a companion was skipped, so a gauge stays tied to its position
    // in the group: if the second companion has no earlier row, gauge 2 stays disabled and the
    // third companion still gets gauge 3.
    ++place;
  }
}
