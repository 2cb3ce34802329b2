#pragma once
#include "tables/SkillLevelTable.h"
#include "ui/SkillTexts.h"
#include "ui/Widget.h"
#include "ui/icons/ItemIcon.h"
#include "ui/items/MaterialElements.h"

// What the next level of an item's skill takes.
struct ItemSkillMaterial {
  Ref<SceneObject> _obj;
  Ref<ItemIcon> _itemicon;
  Ref<Text> _quantityText;
  Ref<ButtonUIModule> _buttonUIModule;  // tells where to get it

  void Set(const TBL::SkillLevelTable::ItemSkill_Level* next) const;  // null hides it
  static const Type type;
};

// A tab of the reinforcement: the skill that comes with an item, now and at its next level.
class ItemSkillManagementWidget : public Widget {
 public:
  Ref<ItemIcon> _large_itemicon, _small_itemicon;
  Ref<Text> Itemname;
  Ref<Image> _itemTitleBar;
  ItemSkillMaterial _itemSkillMaterial;
  Ref<SceneObject> _maxLevelNoticeObject, _enchantCostObject;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> _enchantCostText, _skillNameText, _skillDescText;
  SkillMangementUtility::SkillStat _skillcurrSkillStat, _skillnextSkillStat;
  Ref<MaterialDynamicList> _materialDynamicList;
  Ref<Text> _noMaterials;  // in its place

  // With the item's uid.
  void InitializeWidget(const Value& inventoryUid) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  static ComponentParts Parts();

 private:
  void Set();
  void SetTexts(int skillId, int level, bool hasNext);
  void SetButton(const Database::game::t_inventory& item, const TBL::SkillLevelTable::ItemSkill_Level* next);
  void OnSkillUpgrade(int skillId);

  std::int64_t uid_ = 0;
};
