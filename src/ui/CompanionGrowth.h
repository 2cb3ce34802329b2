#pragma once
#include "ui/controls/ButtonUIModule.h"

#include <string>

// What all screens of companions show of their growth. A companion is known by his id, also one whom the player doesn't
// have yet.
namespace CompanionMangementUtility {

// "3/10": stones that the player has, of those that the next step takes. Held alone where there is no next step.
std::string StoneText(std::int64_t held, int need);
// The same for a companion; fills the bar beside it.
std::string SetSummonStoneSlider(const Ref<Image>& image, int characterid);
// As many places as he can have stars, and his stars.
void Set_evolutionImage(int characterid, const Ref<Image>& background, const Ref<Image>& starimage);
// Shown while he can evolve.
void SetEvolutionButtonUIModule(const Ref<ButtonUIModule>& target, int characterid, Callback<> action);
// "Fine +1", in the colour of that grade. Empty for one who isn't there.
void SetPromotionGradeText(const Ref<Text>& text, int characterid);
std::string GetLevelText(int characterid);
std::string GetCombatPowerText(int characterid);
int GetCombatPower(int characterid);

}  // namespace CompanionMangementUtility
