#pragma once
#include "ui/ItemForUI.h"
#include "ui/controls/PriceTag.h"
#include "ui/icons/ItemIcon.h"

class ButtonUIModule;

// What is seen while things are taken apart: what lay in the panel, which is empty by then. It lasts a second.
class SmithyExtractFX : public Component {
 public:
  Ref<SceneObject> _extractCanvasTransform;

  void Play(std::initializer_list<Ref<SceneObject>> shown);
  void OnExtract() { Destroy(Host()); }
  static ComponentParts Parts();
};

// The picks of the extraction: what they yield and cost.
class SmithyExtractMaterialItems : public Component {
 public:
  using ItemForUI = GeneralClassForUI::ItemForUI;
  static constexpr std::size_t kMaxMaterialItemCount = 10;

  std::vector<Ref<Text>> _essenceCountTextList;  // fire, water, tree, metal, soil
  std::vector<Ref<ItemIcon>> _itemIconList;
  Ref<PriceTag> _moneyText;
  Ref<ButtonUIModule> _extractBtn;
  Ref<SceneObject> _orginEssenceTransform, _orginMaterialTransform;
  Ref<SmithyExtractFX> _smithyExtractFX;

  void Init();  // with no picks
  // With the count that was picked. False, and a toast, when there are as many as it takes.
  bool AddItem(const ItemForUI& item);
  void RemoveItem(const ItemForUI& item);
  static ComponentParts Parts();

 private:
  void PrintAll();
  void Extract();

  std::vector<ItemForUI> materialItemList_;
};
