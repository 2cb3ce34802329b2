/*
 * Collects a character's stats as rows of title id, value and share from items, then writes them
 * into copies of a list element. OfPlayer and OfCompanion read the stats from the StatusManager
 * and build the list; Show turns titles into texts and numbers into strings. The order in which
 * rows are added decides which element gets which.
 */
#include "ui/StatRows.h"

#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using namespace Tolvane::Status;

ComponentParts CharacterStatInfoElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterStatInfoElement, _titleText, _infoText);
  return {fields, {}};
}

void CharacterStatInfoElement::Set(std::string title, std::string info) {
  SetText(_titleText, std::move(title));
  SetText(_infoText, std::move(info));
}

std::vector<StatRows::Row> StatRows::OfPlayer(const StatusManager& status) {
  const StatInfo stats = status.GetStatInfo();
  const Damage& damage = stats.damage;
  const BaseStatus &base = stats.baseStat, &items = stats.statOfItem;
  std::vector<Row> rows;
  // Casts both numbers to float, so that whole numbers and floats can be passed alike.
  const auto add = [&rows](int title, auto value, auto ofItems) {
    rows.push_back({title, static_cast<float>(value), static_cast<float>(ofItems)});
  };
  add(130121, status.GetCombatPoint(), 0);
  // The attack has one row, titled by the damage type; a type that is neither of these two gets no
  // attack row.
  if (damage.DamageType() == DamageType::Physical) add(160012, damage.Attack(), damage.AttackOfItem());
  if (damage.DamageType() == DamageType::Magical) add(160014, damage.Attack(), damage.AttackOfItem());
  add(160015, damage.PhysicalDefence(), damage.PhysicalDefenceOfItem());
  add(160017, damage.MagicalDefence(), damage.MagicalDefenceOfItem());
  // These fields hold the share of items apart, so it is added to the value and also passed alone:
  // 1000 and 200 make a row of 1200 with 200 from items. The Damage getters are passed as they
  // come.
  add(130034, stats.maxHP + stats.maxHPOfItem, stats.maxHPOfItem);
  add(160391, stats.maxMana + stats.maxManaOfItem, stats.maxManaOfItem);
  add(160393, base.strangth + items.strangth, items.strangth);
  add(160394, base.endurance + items.endurance, items.endurance);
  add(130413, base.life + items.life, items.life);
  add(130412, base.intelligence + items.intelligence, items.intelligence);
  add(160395, base.will + items.will, items.will);
  add(160396, base.spirit + items.spirit, items.spirit);
  add(160397, damage.Criticality(), damage.CriticalityOfItem());
  add(160398, stats.manaRegenTick, stats.manaRegenTickOfItem);
  add(160399, stats.manaRegenAmount + stats.manaRegenAmountOfItem, stats.manaRegenAmountOfItem);
  add(160386, damage.Total().criticalResist, 0);
  add(130186, stats.resist.knockback, 0);
  add(160387, stats.resist.stun, 0);
  return rows;
}

std::vector<StatRows::Row> StatRows::OfCompanion(const StatusManager& status, int mainElement) {
  constexpr int kAttacks[] = {160012, 160014, 160044, 160046, 160048, 160050, 160052}, kFirstElementDefence = 160060;
  const StatInfo stats = status.GetStatInfo();
  const Damage& damage = stats.damage;
  std::vector<Row> rows;
  const auto add = [&rows](int title, auto value, auto ofItems) {
    rows.push_back({title, static_cast<float>(value), static_cast<float>(ofItems)});
  };
  // An element outside 0 to 6 has no title here, so the attack row is left out. Element 2 takes
  // 160044.
  if (mainElement >= 0 && mainElement < std::ssize(kAttacks))
    add(kAttacks[mainElement], stats.elementalAttack.value, 0);
  add(160026, stats.maxHP + stats.maxHPOfItem, stats.maxHPOfItem);
  add(160054, damage.PhysicalDefence(), damage.PhysicalDefenceOfItem());
  add(160058, damage.MagicalDefence(), damage.MagicalDefenceOfItem());
  // Titles of the defences lie two ids apart, 160060, 160062, 160064 and so on, in the order of
  // elementalDefence.
  int title = kFirstElementDefence;
  for (const auto& defence : stats.elementalDefence) {
    add(title, defence.value, 0);
    title += 2;
  }
  add(160386, damage.Total().criticalResist, 0);
  add(130186, stats.resist.knockback, 0);
  add(160387, stats.resist.stun, 0);
  return rows;
}

void StatRows::Show(const Ref<CharacterStatInfoElement>& element, const std::vector<Row>& rows) {
  const auto elements = Global::UIManager()->GetListElementArray(element, static_cast<int>(rows.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    const Row& row = rows[i];
    // A row of 1200 with 200 from items reads "1,200 (200)", the bracket in green. With a share of
    // 0 or below, the value stands alone.
    elements[i]->Set(UIExtension::TextExtension::GetText(row.title),
                     row.ofItems > 0
                         ? StringUtil::Format("{0:n0} <color=#4eff1f>({1:n0})</color>", row.value, row.ofItems)
                         : StringUtil::Format("{0:n0}", row.value));
  }
}
