/*
 * Holds the rules for a player's own state: creating it, renewing it by day, and moving money,
 * items, experience and stamina in and out. Begin fills the tables of a new player, and Settle
 * later brings them up to date, calling BeginDay when the stored date isn't today's. Gains go
 * through Give, which sorts them into purses, heaps or single pieces and reports them as duties;
 * costs go through Take and Pay, which refuse by throwing. All methods work on the same tables, so
 * they see each other's changes at once.
 */
#include "server/Player.h"

#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "protocol/Mail.h"
#include "protocol/MailTypes.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "protocol/Stages.h"
#include "server/People.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/ContentsManagerTable.h"
#include "tables/DropgroupTable.h"
#include "tables/GlobalWeightTable.h"
#include "tables/HotTimes.h"
#include "tables/HuntMissionTable.h"
#include "tables/HuntTable.h"
#include "tables/InitializeCreateGamesTable.h"
#include "tables/ItemTable.h"
#include "tables/LevelTable.h"
#include "tables/QuestTable.h"
#include "tables/SkillInfoTable.h"
#include "tables/StaminaTable.h"

using namespace Database::game;
using Code = GameSlice::eErrorCode;
using GameSlice::eDutiesType;
using enum GameSlice::eDutiesType;
using GameSlice::eItemType;
using GameSlice::eMailBoxItemType;
using TBL::ItemTable::Item;
using TBL::QuestTable::QuestTable;

// Presets are numbered from 0, and these numbers are their keys.
static constexpr int kEquipPresets = 3, kSkillPresets = 3;
static constexpr int kWelcomeMail = 1, kFullBagMail = 4, kEventMail = 6;  // rows of MailTable
static constexpr int kBiscuit = 71001, kChest = 73001;                    // what the first mails bring

// Each is kept for itself, while all else lies in heaps.
static bool IsEquipment(const Item& item) { return item.ItemType > 1000 && item.ItemType < 5000; }

void Player::Begin(int characterId, const List<std::int64_t>& appearance) {
  const auto* const row = data.Find<TBL::CharacterTable::Character>(characterId);
  // Refuses before anything is written. Characters of other divisions are in the same table but
  // can't be chosen.
  if (!row || row->Character_division != 1) throw Refusal{Code::GAME_TABLE_NO_CHARACTER};
  t_character& character = *tables.m_t_character;
  character.character_id = characterId;
  character.customize_data = appearance;
  character.regist_date = now;
  // The presets have to exist before the first equipment is put on below, as Wear refuses an
  // unknown one.
  for (int preset = 0; preset < kEquipPresets; ++preset) {
    Add(tables.m_t_equip_preset_List, &t_equip_preset::equip_preset_uid, preset);
  }
  // The limits must be set before the gifts further down: with room for nothing, Give would send
  // new items by mail.
  for (const auto& limit : data.All<TBL::InitializeCreateGamesTable::Limit>()) {
    tables.m_t_limit->friend_max = limit.friend_max;
    tables.m_t_limit->inventory_max = limit.inventory_max;
    tables.m_t_limit->mail_box_max = limit.mail_box_max;
  }
  // No gain, but it reads level and highest stamina from the table, and the next line needs the
  // latter.
  GiveExperience(0);
  tables.m_t_stamina->point = tables.m_t_limit->stamina_max;
  tables.m_t_stamina->change_tick = now.Ticks();

  for (const int item : row->Initialize_ItemID) {
    if (item <= 0) continue;
    // AddItem rather than Give, so that the first equipment neither counts for duties nor ends up
    // in a mail. The new piece is then read from the end of the list.
    AddItem(item, 1);
    const std::int64_t uid = tables.m_t_inventory_List.Items().back()->item_uid;
    for (int preset = 0; preset < kEquipPresets; ++preset) Wear(preset, uid);
  }
  LearnSkills(row->Skill_Info);
  if (const auto* gift = data.Find<TBL::InitializeCreateGamesTable::PresentCharacterCompanion>(characterId)) {
    for (const int companion : gift->companion_character_id) AddCompanion(companion);
    auto& party = tables.m_t_companion_hunt_group->selected_character_ids;
    party = std::vector<int>(gift->companion_character_id.begin(), gift->companion_character_id.end());
  }
  for (const auto& gift : data.All<TBL::InitializeCreateGamesTable::Items>()) Give(gift.item_id, gift.count);
  SendMail(kWelcomeMail, {{kGoldItem, 3000}, {kBiscuit, 5}});
  SendMail(kEventMail, {{kCashItem, 50}, {kChest, 1}});
  for (const QuestTable& quest : data.All<QuestTable>()) {
    const auto leadsToIt = [&quest](const QuestTable& other) { return other.NextQuest == quest.Quest_ID; };
    // Only quests that no other leads to are offered, the heads of their chains. Of 1, 2 and 3 in
    // a row that is 1.
    if (std::ranges::none_of(data.All<QuestTable>(), leadsToIt)) OfferQuest(quest.Quest_ID);
  }
}

// Each preset has a slot for each group of skills, with the first of the group in it.
void Player::LearnSkills(std::span<const int> ids) {
  for (const int id : ids) {
    if (id > 0) Add(tables.m_t_character->skill_list, &t_character_skill::skill_id, id).level = 1;
  }
  for (int preset = 0; preset < kSkillPresets; ++preset) {
    auto& slots = Add(tables.m_t_skill_preset_List, &t_skill_preset::preset_uid, preset).skill_preset_list;
    for (const int id : ids) {
      const auto* const skill = data.Find<TBL::SkillInfoTable::SkillInfo>(id);
      // The order of the ids decides: the first skill of a group takes the slot, and later ones of
      // that group are passed over. Ids without a row get no slot.
      if (!skill || Find(slots, &t_skill_preset_item::main_skill_id, skill->Skill_Group_ID)) continue;
      Add(slots, &t_skill_preset_item::main_skill_id, skill->Skill_Group_ID).sub_skill_id = id;
    }
  }
}

void Player::Settle() {
  // The date is also what keeps the day from beginning twice, as BeginDay stores today's in it.
  if (tables.m_t_hunt_mission->reset_date != now.DayNumber()) BeginDay();
  CountLevel();
  OfferTutorials();
  for (const auto& preset : tables.m_t_equip_preset_List) {  // what is worn can't leave the bag
    for (auto& item : preset->item_list.Items()) {
      // Presets hold copies of the pieces in the bag, so a change to a piece shows in them only
      // after this. If a worn piece is gone from the bag, Get refuses.
      item = Rpc::DeepCopy(
          Get(tables.m_t_inventory_List, &t_inventory::item_uid, item->item_uid, Code::GAME_ITEM_WEARING_EQUIPMENT));
    }
  }
  CountForQuests();
  ArrangeContainer(tables);
}

void Player::BeginDay() {
  t_hunt_mission& missions = *tables.m_t_hunt_mission;
  // Needs the date of the last visit to tell whether a new week has come, so it stands before the
  // line that overwrites it.
  OfferMissions(missions.reset_date);
  missions.reset_date = now.DayNumber();
  missions.reset_count = missions.complete_count = 0;
  WelcomeBack(*this);
  OfferHuntMissions();
  MeetPeople();
}

// Those whose stage the player can enter come first, in any order; what comes later tells of what lies ahead.
void Player::OfferHuntMissions() {
  constexpr std::size_t kOffered = 3;
  using TBL::HuntMissionTable::HuntMission;
  std::vector<const HuntMission*> all;
  for (const auto& mission : data.All<HuntMission>()) {
    const auto* const stage = data.Find<TBL::HuntTable::MonsterHunt>(mission.LinkHuntGroup_ID);
    const bool isOver = stage && stage->Hunt_SubType == 0 && HasCleared(stage->HuntGroup);  // it can't be played again
    if (!isOver) all.push_back(&mission);
  }
  // A stage is open if it needs no other, with a Clear_ID of 0, or if the one it needs is cleared.
  // A mission without a stage counts as locked.
  const auto isLocked = [this](const HuntMission* mission) {
    const auto* const stage = data.Find<TBL::HuntTable::MonsterHunt>(mission->LinkHuntGroup_ID);
    return !stage || (stage->Clear_ID > 0 && !HasCleared(stage->Clear_ID));
  };
  // The locked ones keep the order of the table. With two open and five locked, the offer is both
  // open ones and the first locked one; with five open, it is three of them by chance.
  const auto locked = std::stable_partition(all.begin(), all.end(), std::not_fn(isLocked));
  for (auto next = all.begin(); next != locked; ++next) {
    // Shuffles by swapping each place with one from itself to the end of the open ones. The upper
    // bound is not drawn, so no locked mission gets in.
    std::swap(*next, *(next + random.Between<std::ptrdiff_t>(0, locked - next)));
  }
  all.resize(std::min(all.size(), kOffered));
  auto& offered = tables.m_t_hunt_mission->hunt_mission_list;
  offered = {};
  for (const HuntMission* mission : all) {
    t_hunt_mission_item& item = Add(offered, &t_hunt_mission_item::hunt_mission_id, mission->HuntMission_ID);
    item.objective_id = mission->Objective_ID;
    item.objective_rank = mission->Objective_Rank;
  }
}

bool Player::ChangeOther(std::int64_t uid, const std::function<void(Player&)>& change) const {
  // False without other people and for the player's own uid, so callers need no check of their
  // own.
  return people_ && uid != tables.uid && people_->Change(uid, change);
}

// For callers that can't go on without others; ChangeOther gives false in the same case.
People& Player::Others() const {
  if (!people_) throw Refusal{Code::FAILURE};
  return *people_;
}

bool Player::HasEntry(GameSlice::eContentType content, std::string_view limitTag) const {
  const t_count_check* const entries =
      Find(tables.m_t_count_check_List, &t_count_check::type, static_cast<int>(content));
  // A count from another day is worth zero, but is left as it is. With a limit of 3, counts of 0
  // to 2 pass and 3 doesn't.
  return (entries && entries->key == now.DayNumber() ? entries->count : 0) < Weight(limitTag);
}

void Player::UseEntry(GameSlice::eContentType content, std::string_view limitTag, Code none) {
  t_count_check& entries = FindOrAdd(tables.m_t_count_check_List, &t_count_check::type, static_cast<int>(content));
  // An old count is cleared before today's date is set, or yesterday's entries would pass for
  // today's.
  if (entries.key != now.DayNumber()) entries.count = 0;
  entries.key = now.DayNumber();
  if (!HasEntry(content, limitTag)) throw Refusal{none};
  ++entries.count;
}

void Player::GiveBackEntry(GameSlice::eContentType content) {
  t_count_check* const entries = Find(tables.m_t_count_check_List, &t_count_check::type, static_cast<int>(content));
  // Only what was used today can come back. If midnight has passed since, the new day has its full
  // number anyway.
  if (entries && entries->key == now.DayNumber() && entries->count > 0) --entries->count;
}

List<int> Player::DropFrom(std::span<const int> groups, float ratio) {
  List<int> dropped;
  for (const auto& row : data.All<TBL::DropgroupTable::Dropgroup>()) {
    // A class of 0 fits everybody.
    const bool isForClass = row.Class_type == 0 || row.Class_type == Class();
    if (std::ranges::find(groups, row.Dropgroup_number) == groups.end() || !isForClass) continue;
    // Each row is drawn for itself, so one call can bring several items or none. The draw goes
    // from 0 to 99: a value of 30 lets 0 to 29 through, 100 drops each time and 0 never.
    if (random.Between(0, 100) >= row.Expectation_value) continue;
    Give(row.Item_ID, AtHotTime(row.Item_quantity, ratio));
    // The caller gets the indexes of the rows, not the ids of the items, which are already given.
    dropped.Items().push_back(row.Dropgroup_index);
  }
  return dropped;
}

int Player::Class() const {
  return data.Get<TBL::CharacterTable::Character>(tables.m_t_character->character_id).class_type;
}

std::int64_t Player::Count(int itemId) const {
  std::int64_t count = 0;
  // Equipment lies in several entries of the same id, so all are summed up, worn ones included.
  // Gold and cash are kept elsewhere and give 0.
  for (const auto& item : tables.m_t_inventory_List) count += item->item_id == itemId ? item->count : 0;
  return count;
}

bool Player::HasCleared(int huntGroup) const {
  return Find(tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, huntGroup) != nullptr;
}

bool Player::HasClearedChapter(int chapter) const {
  constexpr int kChapterBoss = 2;
  // With several bosses in a chapter all must be beaten. A chapter without any counts as cleared.
  return std::ranges::all_of(data.All<TBL::HuntTable::MonsterHunt>(), [&](const auto& stage) {
    const bool isBoss = stage.ChapterID == chapter && stage.Hunt_SubType == kChapterBoss;
    return !isBoss || HasCleared(stage.HuntGroup);
  });
}

bool Player::IsOpen(int content) const {
  enum OpenCondition { kStage = 1, kLevel = 2, kChapter = 3 };
  const auto* const row = data.Find<TBL::ContentsManagerTable::ContentsManager>(content);
  // Content without a row is open, while a locked row closes it whatever its condition says.
  if (!row || row->DevLock) return !row;
  const int value = row->OpenCondtionValue;
  switch (row->OpenCondtionType) {
    case kStage:
      return HasCleared(value);
    case kLevel:
      return tables.m_t_character->level >= value;
    case kChapter:
      return HasClearedChapter(value);
    default:
      return true;
  }
}

void Player::Pay(int currency, std::int64_t amount) {
  t_player& player = *tables.m_t_player;
  switch (static_cast<eItemType>(currency)) {
    case eItemType::ITEM_TYPE_GOLD:
      if (player.gold < amount) throw Refusal{Code::GAME_GOLD_SHORTAGE};
      player.gold -= amount;
      return;
    case eItemType::ITEM_TYPE_CASH: {
      // Both purses are added up before either is touched, so a refusal takes nothing.
      if (player.cash + player.bonus_cash < amount) throw Refusal{Code::GAME_CASH_SHORTAGE};
      // The bonus goes first. With 30 bonus and 100 cash, a price of 50 leaves 0 and 80.
      const std::int64_t bonus = std::min(player.bonus_cash, amount);
      player.bonus_cash -= bonus;
      player.cash -= amount - bonus;
      return;
    }
    default:  // real money: there is nobody to pay it to
      throw Refusal{Code::FAILURE};
  }
}

// Being in one of the presets is enough, whichever is in use.
bool Player::IsWorn(std::int64_t itemUid) const {
  return std::ranges::any_of(tables.m_t_equip_preset_List, [itemUid](const auto& preset) {
    return Find(preset->item_list, &t_inventory::item_uid, itemUid) != nullptr;
  });
}

void Player::Take(int itemId, std::int64_t count, std::int64_t firstUid) {
  if (itemId == kGoldItem || itemId == kCashItem) return Pay(itemId == kGoldItem ? 1 : 2, count);
  // The whole amount is checked beforehand, so a shortage leaves the bag as it was.
  if (count < 0 || Count(itemId) < count) throw Refusal{Code::GAME_ITEM_NEED_COUNT_SHORTAGE};
  auto& items = tables.m_t_inventory_List;
  // A copy, because the loop removes entries and gems given back may add some. It also keeps a
  // removed piece alive until its sockets are read.
  std::vector<std::shared_ptr<t_inventory>> pieces = Copy(items);
  std::erase_if(pieces, [itemId](const auto& item) { return item->item_id != itemId; });
  std::ranges::stable_sort(pieces, {}, [&](const auto& item) {
    // False sorts before true: first the piece the player chose, then unworn ones before worn
    // ones, then the least enchanted. Worn pieces go late because Settle refuses when one has left
    // the bag.
    return std::tuple(item->item_uid != firstUid, IsWorn(item->item_uid), item->enchant_grade);
  });
  for (const auto& item : pieces) {
    const auto taken = static_cast<int>(std::min<std::int64_t>(item->count, count));
    item->count -= taken;
    count -= taken;
    // A rest in this piece means that the demand is met. If the demand ended exactly with the
    // piece before, zero is taken here and the loop ends as well.
    if (item->count > 0) break;
    Remove(items, &t_inventory::item_uid, item->item_uid);
    // Only pieces used up entirely come here, and their gems go back to the player.
    for (const auto& gem : item->gem_sockets) {
      if (gem->equip_item_id > 0) Give(gem->equip_item_id, 1);
    }
  }
}

void Player::UseRecipe(int itemId, int count, std::int64_t usedUid) {
  bool isKnown = false;
  const t_inventory* const piece = Find(tables.m_t_inventory_List, &t_inventory::item_uid, usedUid);
  // Id and grade are copied now, as Take may remove the piece in the middle of the loop.
  const auto [used, grade] = piece ? std::pair(piece->item_id, piece->enchant_grade) : std::pair(0, 0);
  for (const auto& line : data.All<TBL::ItemTable::ItemManufacture>()) {
    if (line.Subject_item_ID != itemId || line.Material_quantity <= 0) continue;
    const Item& material = data.Get<Item>(line.Material_item_ID);
    // Only the piece named by the player brings its grade; for other materials it counts as 0.
    // Where a recipe asks for grade 5, usedUid therefore has to point to such a piece.
    const int enchanted = used == material.Item_ID ? grade : 0;
    if (IsEquipment(material) && enchanted < material.Enchant_lv) throw Refusal{Code::GAME_ITEM_ENCHANT_LEVEL_ZERO};
    // Multiplied in 64 bits, so a large count can't overflow an int.
    Take(material.Item_ID, std::int64_t{line.Material_quantity} * count, usedUid);
    isKnown = true;
  }
  // Without a single line there is no recipe for this item. A count of zero passes through the
  // loop without taking anything and is refused here.
  if (!isKnown || count < 1) throw Refusal{Code::GAME_TABLE_NO_MANUFACTURE_ITEM};
  Pay(1, std::int64_t{data.Get<Item>(itemId).Manufacture_gold} * count);
}

void Player::TakeOutGem(t_gem& socket) {
  // The socket itself stays, and an id of 0 marks it as empty.
  const int gem = std::exchange(socket.equip_item_id, 0);
  if (gem == 0) throw Refusal{Code::GAME_ITEM_NO_SOCKET_INDEX_GEM};
  Pay(1, data.Get<Item>(gem).Removal_cost);
  Give(gem, 1);
}

void Player::Give(int itemId, std::int64_t count) {
  // Lets callers pass on table columns with empty places without asking first.
  if (itemId <= 0 || count <= 0) return;
  const Item* const item = data.Find<Item>(itemId);
  if (!item) throw Refusal{Code::GAME_TABLE_NO_ITEM};
  t_player& player = *tables.m_t_player;
  switch (static_cast<eItemType>(item->ItemType)) {
    case eItemType::ITEM_TYPE_GOLD:
      player.gold += count;
      return CountDuty(DUTIES_ITEM_GET_GOLD, static_cast<int>(count));
    case eItemType::ITEM_TYPE_CASH:
      // Cash that is given lands in the bonus purse, the one Pay empties first.
      player.bonus_cash += count;
      return CountDuty(DUTIES_ITEM_GET_CASH, static_cast<int>(count));
    case eItemType::ITEM_TYPE_ARENA_CASH:
      player.arena_point += count;
      return;
    case eItemType::ITEM_TYPE_GUILD_CASH:
      player.guild_coin += count;
      return;
    case eItemType::ITEM_TYPE_FRIEND_POINT:
      player.friendship_point += count;
      return;
    case eItemType::ITEM_TYPE_STAMINA:
      // Time that has passed must be credited before the gift. With 90 of 100, 20 due and a gift
      // of 50, this makes 100 and then 150; the other way round it would stay at 140, as nothing
      // is restored above the maximum.
      RestoreStamina();
      tables.m_t_stamina->point += static_cast<int>(count);
      return;
    default:
      break;
  }
  CountDuty(DUTIES_ITEM_GET, static_cast<int>(count));
  if (item->ItemType == static_cast<int>(eItemType::ITEM_TYPE_DESIGN_SCROLL)) {  // each is known or not
    FindOrAdd(tables.m_t_design_scroll_List, &t_design_scroll::item_id, itemId);
    return;
  }
  if (IsEquipment(*item)) {
    constexpr eDutiesType kinds[] = {DUTIES_ITEM_GET_WEAPON,    DUTIES_ITEM_GET_ARMOR,     DUTIES_ITEM_GET_ACCESSORY,
                                     DUTIES_ITEM_GET_ACCESSORY, DUTIES_ITEM_GET_ACCESSORY, DUTIES_ITEM_GET_ACCESSORY,
                                     DUTIES_ITEM_GET_SUB_PARTS};  // by the last digit of their types
    // A type of 1001 gives 1 and so the weapon, 2007 gives 7 and so the sub parts. The clamp keeps
    // other digits within the array.
    CountDuty(kinds[std::clamp(item->ItemType % 1000, 1, 7) - 1], static_cast<int>(count));
  }
  // An existing heap grows even when the bag is full, since it needs no new place.
  if (t_inventory* heap = Find(tables.m_t_inventory_List, &t_inventory::item_id, itemId); heap && !IsEquipment(*item)) {
    heap->count += static_cast<int>(count);
    return;
  }
  // Three pieces of equipment become three entries of one, three biscuits one entry of three.
  const int heapSize = IsEquipment(*item) ? 1 : static_cast<int>(count);
  for (; count > 0; count -= heapSize) {
    // Asked anew for each piece: with one place left, the first of three goes into the bag and the
    // other two come in a mail each.
    const bool isFull = static_cast<int>(tables.m_t_inventory_List.size()) >= tables.m_t_limit->inventory_max;
    isFull ? void(SendMail(kFullBagMail, {{itemId, heapSize}})) : AddItem(itemId, heapSize);
  }
}

// Asks neither for room nor for a heap and counts no duty; Give does that before it calls this.
void Player::AddItem(int itemId, int count) {
  const Item& row = data.Get<Item>(itemId);
  t_inventory& item = Add(tables.m_t_inventory_List, &t_inventory::item_uid,
                          NextKey(tables.m_t_inventory_List, &t_inventory::item_uid));
  item.item_id = itemId;
  item.count = count;
  // Sockets start out empty, with a gem id of 0.
  for (int socket = 0; socket < row.Socket_quantity; ++socket) Add(item.gem_sockets, &t_gem::equip_item_id, 0);
  if (row.BindingSkill_ID > 0) Add(item.skill_list, &t_skill::skill_id, row.BindingSkill_ID).level = 1;
  FindOrAdd(tables.m_t_dictionary_item_List, &t_dictionary_item::item_id, itemId);
}

void Player::Wear(int preset, std::int64_t itemUid) {
  auto& worn = Get(tables.m_t_equip_preset_List, &t_equip_preset::equip_preset_uid, preset,
                   Code::GAME_CHARACTER_NO_EQUIP_GROUP_INDEX)
                   .item_list;
  const t_inventory& item =
      Get(tables.m_t_inventory_List, &t_inventory::item_uid, itemUid, Code::GAME_ITEM_NONEXISTENT);
  const Item& row = data.Get<Item>(item.item_id);
  if (!IsEquipment(row)) throw Refusal{Code::GAME_ITEM_NO_WEARING_EQUIPMENT};
  // The thousands of a type name the class: 2003 is for class 2. All checks stand before the first
  // change, so a refusal leaves the preset as it was.
  if (row.ItemType / 1000 != Class()) throw Refusal{Code::GAME_ITEM_WEARING_EQUIPMENT_DIFFERENT_TYPE};
  if (row.Require_lv > tables.m_t_character->level) throw Refusal{Code::GAME_ITEM_WEARING_EQUIPMENT_LEVEL_SHORTAGE};
  const auto kind = [this](const auto& each) { return data.Get<Item>(each->item_id).ItemType; };
  // One piece of each type can be worn, so the new one pushes out its predecessor.
  std::erase_if(worn.Items(), [&](const auto& each) { return kind(each) == row.ItemType; });
  // A copy, which Settle renews from the bag.
  worn.Items().push_back(Rpc::DeepCopy(item));
  std::ranges::sort(worn.Items(), {}, kind);
}

void Player::GiveExperience(std::int64_t amount) {
  t_character& character = *tables.m_t_character;
  character.exp += amount;
  const auto* const level = LevelAt(character.character_id, character.exp);
  // Without a row for this experience, level and stamina stay as they are.
  if (!level) return;
  character.exp = std::min(character.exp, level->MaxExp);  // nobody grows beyond the last one
  // Has to be read before the level is overwritten. It is true once, when the player leaves level
  // 1, and MeetPeople then already sees the new level.
  const bool isFirst = character.level == 1 && level->Level > 1;
  character.level = level->Level;
  if (isFirst) MeetPeople();
  // Raises only the limit; the points themselves are not refilled.
  tables.m_t_limit->stamina_max = level->MaxStamina;
}

void Player::TrainParty(std::int64_t amount) {
  for (const int id : tables.m_t_companion_hunt_group->selected_character_ids) {
    // Ids of companions the player doesn't own, such as those of empty places, are passed over.
    // Each one found gets the full amount, not a share of it.
    if (t_companion* const companion = Find(tables.m_t_companion_List, &t_companion::character_id, id)) {
      Train(*companion, amount);
    }
  }
}

void Player::Train(t_companion& companion, std::int64_t amount) {
  const int id = companion.character_id;
  // A companion can't outgrow its own highest level or the player's. With 60 and 25 it stops at
  // 25.
  const int highest = std::min<int>(data.Get<TBL::CharacterTable::Character>(id).MaxLevel, tables.m_t_character->level);
  for (const auto& level : data.All<TBL::LevelTable::Character>()) {
    // Picks the row of that highest level. Whoever has reached its end gains nothing until the
    // player has risen.
    if (level.character_id != id || level.Level != highest || companion.exp >= level.MaxExp) continue;
    companion.exp = std::min(companion.exp + amount, level.MaxExp);
    // Where one level ends at the same experience at which the next begins, LevelAt names the
    // next. The minimum keeps the companion at the level allowed.
    companion.level = std::min(LevelAt(id, companion.exp)->Level, level.Level);
  }
}

const TBL::LevelTable::Character* Player::LevelAt(int characterId, std::int64_t exp) const {
  const TBL::LevelTable::Character* reached = nullptr;
  for (const auto& level : data.All<TBL::LevelTable::Character>()) {
    // The last fitting row wins, so the levels of a character have to be in rising order in the
    // table. Null if even the first asks for more.
    if (level.character_id == characterId && level.MinExp <= exp) reached = &level;
  }
  return reached;
}

void Player::RestoreStamina() {
  t_stamina& stamina = *tables.m_t_stamina;
  const int max = tables.m_t_limit->stamina_max;
  stamina.change_tick = std::min(stamina.change_tick, now.Ticks());  // the clock may have been set back
  // Only the first rule counts; without one nothing is restored.
  for (const auto& rule : data.All<TBL::StaminaTable::Stamina>() | std::views::take(1)) {
    const std::int64_t step = rule.Restore_Time * TimeSpan::kTicksPerSecond;
    // Full steps only. With 300 seconds a step, 700 seconds make 2.
    const std::int64_t steps = (now.Ticks() - stamina.change_tick) / step;
    if (stamina.point < max) {
      stamina.point = static_cast<int>(std::min<std::int64_t>(stamina.point + steps * rule.Restore_Quantity, max));
    }
    // Below the maximum the clock moves on by the steps credited, so the 100 seconds left over
    // count next time. At the maximum it is set to now, so that no time is saved up.
    stamina.change_tick = stamina.point < max ? stamina.change_tick + steps * step : now.Ticks();
  }
}

void Player::AddCompanion(int characterId) {
  const auto& row = data.Get<TBL::CharacterTable::Character>(characterId);
  t_companion& companion = Add(tables.m_t_companion_List, &t_companion::character_id, characterId);
  companion.level = 1;
  companion.evolution_grade = static_cast<std::int16_t>(row.StartEvolutionGrade);
  // Adds the skills of the steps that a new companion has already reached.
  LearnPromotionSkills(companion);
  Add(companion.gem_sockets, &t_gem::equip_item_id, 0);
  FindOrAdd(tables.m_t_dictionary_companion_List, &t_dictionary_companion::character_id, characterId);
}

void Player::LearnPromotionSkills(t_companion& companion) const {
  for (const auto& step : data.All<TBL::CompanionGrowthTable::CompanionGrowth>()) {
    const bool isReached = step.Character_ID == companion.character_id && step.PromotionLV <= companion.promotion_level;
    if (!isReached || step.Promotion_skill <= 0) continue;
    // A skill already known keeps its level, so this can be called again after each promotion.
    if (Find(companion.skill_list, &t_skill::skill_id, step.Promotion_skill)) continue;
    Add(companion.skill_list, &t_skill::skill_id, step.Promotion_skill).level = 1;
  }
}

t_mail_box& Player::SendMail(int type, const std::vector<std::pair<int, int>>& items) {
  auto& mails = tables.m_t_mail_box_List;
  t_mail_box& mail = Add(mails, &t_mail_box::uid, NextKey(mails, &t_mail_box::uid));
  mail.type = type;
  // Thirty days from now.
  mail.expire_date = now + TimeSpan(30 * TimeSpan::kTicksPerDay);
  for (const auto& [item, count] : items) {
    // Things that are mere amounts have a mail type of their own. 3000 gold become an entry of
    // that type with value 3000 and count 1, while five biscuits become a new item with the id as
    // value and count 5. MailRules reads them by the same table, so both must change together.
    const auto* const amount = std::ranges::find(kMailAmounts, item, [](const auto& each) { return each.second; });
    const bool isAmount = amount != std::end(kMailAmounts);
    const auto kind = isAmount ? amount->first : eMailBoxItemType::MAIL_BOX_ITEM_TYPE_NEW_ITEM;
    t_mail_box_item& entry = Add(mail.box_items, &t_mail_box_item::type, static_cast<int>(kind));
    entry.value = isAmount ? count : item;
    entry.count = isAmount ? 1 : count;
  }
  return mail;
}
