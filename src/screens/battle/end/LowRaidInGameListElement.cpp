/*
 * Fills one row of the raid result from numbers worked out by its caller: three shares as bars
 * with texts, and their sum as the contribution.
 */
#include "screens/battle/end/LowRaidInGameListElement.h"

#include "core/util/StringUtil.h"
#include "ui/UIExtension.h"

#include <algorithm>

ComponentParts LowRaidInGameListElement::Parts() {
  using Element = LowRaidInGameListElement;
  static constexpr Member fields[] =
      MEMBERS(Element, _companionIcon, _nameText, _givenDamageRatioImage, _givenDamageRatioText, _givenHealRatioImage,
              _givenHealRatioText, _takenDamageRatioImage, _takenDamageRatioText, _contributionText, _mvpMark);
  return {fields, {}};
}

void LowRaidInGameListElement::Set(int characterId, std::string name, const RaidShares& shares, bool is_mvp) {
  const auto show = [](const Ref<Image>& image, const Ref<Text>& text, float percent) {
    // The bar takes a fraction, so 37.5 per cent fills 0.375 of it. The limits of 0 and 100 below
    // hold for the text alone.
    if (image) image->fillAmount = percent / 100;
    SetText(text, StringUtil::Format("{0:n0}%", std::clamp(percent, 0.f, 100.f)));
  };
  if (_companionIcon) _companionIcon->Show({TBL::CharacterTable::Character::Find(characterId)});
  UIExtension::SetPlayerText(_nameText, std::move(name));
  show(_givenDamageRatioImage, _givenDamageRatioText, shares.damage);
  show(_givenHealRatioImage, _givenHealRatioText, shares.heal);
  show(_takenDamageRatioImage, _takenDamageRatioText, shares.taken);
  // The sum of three shares may pass 100, so it is neither limited nor given a per cent sign: 50,
  // 30 and 40 read 120.
  SetText(_contributionText, StringUtil::Format("{0:n0}", shares.GetTotalSumRatio()));
  SetActive(_mvpMark, is_mvp);
}
