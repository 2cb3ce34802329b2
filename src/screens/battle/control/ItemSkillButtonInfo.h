#pragma once
#include "battle/actions/UseItem.h"
#include "battle/level/BattleWidgets.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// A button for an item that the player has taken into the battle. Gone for good after its last use.
class ItemSkillButtonInfo : public Component, public ItemSkillButton {
 public:
  // From its layout.
  Ref<Image> itemSkillIconImage, skillCoolTimeGaugeImage;
  Ref<Text> itemSkillRemainCountText, _skillCoolTimeGaugeText;
  Ref<SceneObject> skillActiveImage;

  bool IsSkillEnableState = true;

  void SetUseItem(const std::shared_ptr<UseItem>& item) override;
  void SetSkillCoolTimeGaugeText(const std::string& msg) { SetText(_skillCoolTimeGaugeText, msg); }
  void Refresh();
  static ComponentParts Parts();

 private:
  std::shared_ptr<UseItem> useItem_;
  int shownCount_ = -1;
};
