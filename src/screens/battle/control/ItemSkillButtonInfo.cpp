/*
 * Shows one item of the battle on its button: SetUseItem binds it, and Refresh then follows its
 * remaining uses, its timer and whether it can be used.
 */
#include "screens/battle/control/ItemSkillButtonInfo.h"

#include "screens/battle/control/SkillTimer.h"
#include "ui/UIExtension.h"

ComponentParts ItemSkillButtonInfo::Parts() {
  static constexpr Member fields[] = MEMBERS(ItemSkillButtonInfo, itemSkillIconImage, skillCoolTimeGaugeImage,
                                             itemSkillRemainCountText, _skillCoolTimeGaugeText, skillActiveImage);
  return {fields, {}};
}

void ItemSkillButtonInfo::SetUseItem(const std::shared_ptr<UseItem>& item) {
  useItem_ = item;
  if (item) UIExtension::ImageExtension::SetSprite(itemSkillIconImage, item->itemSkillIcon);
  SetActive(Host(), item != nullptr);
}

void ItemSkillButtonInfo::Refresh() {
  // The host is switched by this test on each call, so what SetUseItem shows lasts only while uses
  // are left and the skill has an owner.
  const bool isLeft = useItem_ && useItem_->Skill && useItem_->Skill->Owner && useItem_->RemainUseCount > 0;
  SetActive(Host(), isLeft);
  if (!isLeft) return;
  // The text is built only when the count differs from the one shown last, as from 3 to 2, which
  // gives "x2".
  if (std::exchange(shownCount_, useItem_->RemainUseCount) != useItem_->RemainUseCount) {
    SetText(itemSkillRemainCountText, fmt::format("x{}", useItem_->RemainUseCount));
  }
  IsSkillEnableState = useItem_->IsEnable();
  SkillTimer(*useItem_->Skill, true).Show(skillCoolTimeGaugeImage, _skillCoolTimeGaugeText);
  SetActive(skillActiveImage, IsSkillEnableState);
}
