#pragma once
#include "ui/icons/CompanionIcon.h"

// What a player has done in a party raid, as shares of what all did, in per cent.
struct RaidShares {
  float damage = 0, heal = 0, taken = 0;
  float GetTotalSumRatio() const { return damage + heal + taken; }
};

// One player of a party raid in its result.
class LowRaidInGameListElement : public Component {
 public:
  Ref<CompanionIcon> _companionIcon;
  Ref<Text> _nameText;
  Ref<Image> _givenDamageRatioImage, _givenHealRatioImage, _takenDamageRatioImage;
  Ref<Text> _givenDamageRatioText, _givenHealRatioText, _takenDamageRatioText;
  Ref<Text> _contributionText;
  Ref<SceneObject> _mvpMark;

  void Set(int characterId, std::string name, const RaidShares& shares, bool is_mvp);
  static ComponentParts Parts();
};
