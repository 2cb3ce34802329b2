#pragma once
#include "screens/companions/CompanionSocketElement.h"
#include "ui/Widget.h"
#include "ui/controls/PriceTag.h"
#include "ui/items/GemItemIvenElement.h"

// Puts a gem into a companion's socket, or takes it out again.
class CompanionJewelSettingWidget : public Widget {
 public:
  Ref<CompanionSocketElement> _companionSocketElement, _select_companionSocketElement;  // what he has; what was touched
  Ref<SceneObject> _notExistGemsMessage;
  Ref<GemItemIvenElement> _gemItemIvenElement;
  Ref<ButtonUIModule> _equip_ButtonUIModule, _remove_ButtonUIModule;
  Ref<PriceTag> _remove_Costtext;

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& characterId) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  using Inventory = GemItemIvenElement::Inventory;
  void Set();
  void SetRemoveButtonUIModule();
  void SetGemItemList();
  void OnGemItemManagement(const Inventory& gem);  // none takes the choice back

  int characterId_ = 0;
  std::vector<Ref<GemItemIvenElement>> gems_;
};
