/*
 * Fills the controls that show a companion's growth, from his table row and, where the player has
 * him, from his own record. Each call looks both up again by id, so a screen calls again after a
 * change. Without a record, the functions fall back to starting values or to a text for that case.
 */
#include "ui/CompanionGrowth.h"

#include "base/Numbers.h"
#include "battle/character/CharacterManager.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "player/CompanionMangementUtility.h"
#include "protocol/Companions.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>

using CharacterRow = TBL::CharacterTable::Character;
using UIExtension::TextExtension;

namespace CompanionMangementUtility {

std::string SetSummonStoneSlider(const Ref<Image>& image, int characterid) {
  const auto companion = CharacterRow::Find(characterid);
  const int need = Function::GetNeedStonecost(characterid);
  const std::int64_t held = companion ? HeldItems()[companion->StoneID] : 0;
  if (image) {
    // Holding 3 of 10 fills 0.3 of the bar, and 15 of 10 stops at 1. A need of 0 leaves the bar
    // empty and is never divided by.
    image->fillAmount = need > 0 ? std::min(1.f, static_cast<float>(held) / static_cast<float>(need)) : 0;
  }
  return StoneText(held, need);
}

std::string StoneText(std::int64_t held, int need) {
  if (need < 1) return Numbers::Format(held, "n0");
  return StringUtil::Format(held > need ? "<color=green>{0:n0}</color>/{1:n0}" : "{0:n0}/{1:n0}", held, need);
}

void Set_evolutionImage(int characterid, const Ref<Image>& background, const Ref<Image>& starimage) {
  constexpr int kMost = 20;
  const auto companion = CharacterRow::Find(characterid);
  // An unknown id leaves both images as they were.
  if (!companion) return;
  const auto owned = Owned(characterid);
  // A companion whom the player doesn't have shows the stars he would start with.
  const int stars = owned ? owned->evolution_grade : companion->StartEvolutionGrade;
  Global::UIManager()->GetListElementArray(background, std::clamp<int>(companion->EndEvolutionGrade, 0, kMost));
  Global::UIManager()->GetListElementArray(starimage, std::clamp(stars, 0, kMost));
}

void SetEvolutionButtonUIModule(const Ref<ButtonUIModule>& target, int characterid, Callback<> action) {
  if (!target) return;
  SetActive(target, Function::GetEvolutionPossable(characterid));
  // The action is set even while the button is hidden, so it is in place once the button is shown.
  target->SetButtonAction(true, std::move(action));
}

void SetPromotionGradeText(const Ref<Text>& text, int characterid) {
  constexpr int kCommon = 10;
  const auto owned = Owned(characterid);
  // No step is found for a companion without a record, and none may exist for his level. The text
  // is then emptied and takes the common colour, so nothing stays from the companion shown before.
  const auto* const step = owned ? GrowthAt(characterid, owned->promotion_level) : nullptr;
  SetText(text, step ? step->Description : "");
  UIExtension::SetColor(text,
                        UIGlobalReferValue::GetTextGradeColor(UIManager::GetGradeType(step ? step->Grade : kCommon)));
}

std::string GetLevelText(int characterid) {
  constexpr int kLevel = 130032, kNotSummoned = 160291;
  const auto owned = Owned(characterid);
  return owned ? fmt::format("{} {}", TextExtension::GetText(kLevel), owned->level)
               : TextExtension::GetText(kNotSummoned);
}

int GetCombatPower(int characterid) {
  const auto owned = Owned(characterid);
  // Without a record the status is built from the id alone, with 1 for both other values. No
  // status at all counts as a power of 0.
  const auto status = owned ? CharacterManager::GetCompanionStatusManager(owned)
                            : CharacterManager::GetCompanionStatusManager(characterid, 1, 1);
  return status ? status->GetCombatPoint() : 0;
}

std::string GetCombatPowerText(int characterid) {
  return Numbers::Format(std::int64_t{GetCombatPower(characterid)}, "n0");
}

}  // namespace CompanionMangementUtility
