#pragma once
#include "tables/CharacterTable.h"
#include "ui/Widget.h"
#include "ui/controls/SliderUIModule.h"
#include "ui/icons/CharacterExpGauge.h"
#include "ui/icons/ItemIcon.h"

namespace Database::game {
struct t_companion;
}

// A kind of food that gives experience, and how much of it the player has.
class LevelPotionItem : public Component {
 public:
  Ref<ItemIcon> _itemIcon;
  Ref<Text> _expText, _holidingCountText;
  Ref<ButtonUIModule> _buttonUIModule;

  using Item = TBL::ItemTable::Item;
  void Set(const Item& tbl_item, std::int64_t held, Callback<const Ref<LevelPotionItem>&> action);
  const Item& GetTableData() const { return *item_; }
  std::int64_t GetInvenCount() const { return held_; }
  void SetChosen(bool isChosen) const;
  static ComponentParts Parts();

 private:
  std::shared_ptr<const Item> item_;
  std::int64_t held_ = 0;
};

// Lets a companion eat: which food, how many, and the level that he reaches. The panel opens it anew after each meal.
class CompanionLevelPotionWidget : public Widget {
 public:
  Ref<CharacterExpGauge> _characterExpGauge;
  Ref<LevelPotionItem> _levelPotionItem;
  Ref<Text> _stateText;
  Ref<SceneObject> _potionSliderPanel;
  Ref<Text> _currLevelValueText;
  Ref<SliderUIModule> _sliderUIModule;
  Ref<Text> _sliderExpValueText, _sliderLevelValueText, _potionItemNameText;
  Ref<SceneObject> _button_groups;
  Ref<ButtonUIModule> _potionButtonUIModule, _linkButtonUIModule;
  Ref<SceneObject> _uisound;  // heard as it appears, after a meal

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& characterId) override;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 private:
  void SetExpPotionList();
  void OnSelect(const Ref<LevelPotionItem>& levelPotionItem);
  void SetPotionSlider();
  int CalcUsePotion(std::int64_t itemexp, std::int64_t invencount) const;  // 0 for none
  void OnSetValueChange(float value);
  void RequestItemExpPotionCharacter();
  void ReceivedItemExpPotionCharacter(bool result);

  TBL::CharacterTable::Character::Handle row_;
  std::shared_ptr<Database::game::t_companion> companion_;  // none for one whom the player doesn't have
  std::vector<Ref<LevelPotionItem>> potions_;
  Ref<LevelPotionItem> chosen_;
  std::int64_t expBefore_ = -1;  // when he was given the last meal
  int count_ = 0;
};
