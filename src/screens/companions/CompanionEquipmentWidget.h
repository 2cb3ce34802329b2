#pragma once
#include "screens/companions/CompanionSocketElement.h"
#include "screens/companions/CompanionThumnailListElement.h"
#include "ui/Widget.h"
#include "ui/controls/PriceTag.h"

// One of the items that a companion's next promotion asks for. A touch leads to where it is made.
class PromotionItemElement : public Component {
 public:
  Ref<ItemIcon> _itemicon;
  Ref<SceneObject> _lockmark, _notifymark;  // while it isn't worn; while it could be made
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> _itemNameText, _itemOptionText, _itemGradeText;
  Ref<SceneObject> _fxObj;

  // `enable` is whether the companion wears it.
  void Set(int characterid, int equip_index, int itemid, bool enable);
  void Set_fxObj(bool ison) { SetActive(_fxObj, ison); }
  static ComponentParts Parts();

 private:
  void OnItemManafacture(int characterid, int equip_index, int itemid);
};

// What a companion wears for his next promotion, and his gem.
class CompanionEquipmentWidget : public Widget {
 public:
  Ref<CompanionThumnailListElement> _companionThumnailListElement;
  Ref<PromotionItemElement> _promotionItemElement;
  Ref<CompanionSocketElement> _companionSocketElement;
  Ref<ButtonUIModule> _managedSocketItemButtonUIModule;
  Ref<ButtonUIModule> _promotionButtonUIModule, _promotionMaxButtonUIModule;  // the second at the highest level
  Ref<PriceTag> _promotionCostText;
  Ref<SceneObject> _nextRankObject;  // tells that there is a next one

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& characterId) override;
  static ComponentParts Parts();

 private:
  void SetPromotionItems(int characterid);
  void SetPromotionButtonUIModule(int characterid);
  void SetSocketItemElement(int characterid);
};
