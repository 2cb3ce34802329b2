/*
 * Builds the table that ties badge functions to the badges they set, the names of player tables
 * and, in some rows, a Contents value. BadgeRules makes the table on its first call and hands out
 * the same rows from then on, while ForEachKind spares the equipment rows from listing their
 * badges kind by kind. In this table a row without a function has a Contents value in its place.
 */
#include "player/badges/Rules.h"

#include "player/ContentsManager.h"

namespace {

// The badges for all kinds of equipment, of the families that begin with these.
std::vector<ContentsConditionsAttrib> ForEachKind(std::initializer_list<ContentsConditionsAttrib> weapons) {
  // The badges come family by family: two weapons and n kinds give 2n badges, all kinds of the
  // first family before those of the second.
  std::vector<ContentsConditionsAttrib> badges;
  for (const auto weapon : weapons) {
    // This relies on the badges of a family following its weapon badge in the order that the kinds
    // count in. An enumerator put in between would make the sums name other badges.
    for (const auto kind : Tolvane::Item::kEquipmentTypes) badges.push_back(weapon + kind);
  }
  return badges;
}

}  // namespace

std::span<const BadgeRule> BadgeRules() {
  using enum ContentsConditionsAttrib;
  // Being static, the rows are built once and outlive each call, which the returned span needs, as
  // it only points at them.
  static const BadgeRule rules[] = {
      {Set_new_CampaignOpen, {new_campaign}, {}, Contents::Campaign},
      {Set_new_CampaignOpen_hardMode, {new_campaign_hard}, {}, Contents::HardMode},
      {Set_new_CampaignOpen_Exploration, {new_campaign_exploration}, {}, Contents::Exploration},
      {nullptr, {new_campaign_mission}, {}, Contents::Requests},
      {nullptr, {new_campaign_rank}, {}, Contents::Rank},
      {Set_Campaign_StageReward_Notify,
       {campaign_normal_stagereward, campaign_hard_stagereward},
       {"m_t_hunt_stage_reward_List"}},
      {Set_Campaign_Exploration_Notify, {campaign_exploration_complete}, {}},
      {Set_new_Character_Equipments,
       ForEachKind({new_character_equipment_Weapon}),
       {"m_t_player", "m_t_character", "m_t_inventory_List", "m_t_equip_preset_List"}},
      {Set_Character_Equipments_Notify,
       ForEachKind({character_equipment_Weapon, character_attribGem_Weapon}),
       {"m_t_player", "m_t_character", "m_t_inventory_List", "m_t_equip_preset_List"}},
      {Set_Character_Skill_Notify, {character_skill}, {"m_t_player", "m_t_character", "m_t_inventory_List"}},
      {Set_Companion_Notify, {companion_notify}, {"m_t_player", "m_t_inventory_List", "m_t_companion_List"}},
      {nullptr, {new_smithly}, {}, Contents::Smithy},
      {Set_ManufactureItem_Notify, ForEachKind({manufacture_equipment_Weapon}), {"m_t_design_scroll_List"}},
      {Set_new_hiddenStore, {new_hiddenStore, hiddenStore_notify}, {"m_t_hidden_shop"}},
      {Set_Achievement_Notify, {achievement_notify}, {"m_t_achievement_List", "m_t_achievement_reward_List"}},
      {Set_ContentsMisson_Daily_Notify, {contentsmission_DAILY}, {"m_t_daily_mission_List", "m_t_mission_reward_List"}},
      {Set_ContentsMisson_Weekly_Notify,
       {contentsmission_Weekly},
       {"m_t_weekly_mission_List", "m_t_mission_reward_List"}},
      {Set_Mail_Notify, {mail_notify}, {"m_t_mail_box_List"}},
      {nullptr, {new_mineAttack}, {"m_t_infinite_dungeon"}, Contents::MineAttack},
      {Set_mineAttackCollectGold, {mineAttackCollectGold}, {"m_t_infinite_dungeon"}},
      {Set_new_DailyDungeon_notify, {new_dailyDungeon}, {"m_t_daily_dungeon"}, Contents::DailyDungeon},
      {Set_FriendShipPointNotify, {friendship_point_notify}, {"m_t_friend_List"}},
      {Set_FriendAcceptNotify, {friendAccept_notify}, {"m_t_friend_apply_List"}},
      {LevelUpEventNotify, {levelupEvent_notify}, {"m_t_player"}},
      {LogInEventNotify, {loginEvent_notify}, {}},
  };
  return rules;
}
