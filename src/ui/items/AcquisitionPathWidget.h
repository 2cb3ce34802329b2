#pragma once
#include "ui/Widget.h"
#include "ui/data/AcquisitionPathData.h"
#include "ui/icons/ItemIcon.h"

// A place where an item can be got, with a button that leads there. Quests use the button alone.
class AcquisitionPathListElement : public Component {
 public:
  Ref<SceneObject> _noLinkItemObject, _itemlinkObject;  // the first one where nothing leads
  Ref<Text> _contentstext;
  Ref<ButtonUIModule> _linkButtonUIModule;
  Ref<SceneObject> _diableLinkPanel;

  // Whoever follows the link goes on being told of the item, until he has as many as he needs.
  void Set(const AcquisitionPathData& wanted, int DropLocationType, int value);
  void Set(int DropLocationType, int value);
  // Only the button: to the place that a quest names.
  void SetShortcutButton(int DropLocationType, int value);
  static ComponentParts Parts();

 private:
  void SetLinkButton(int type, int value, const Callback<>& followed);
};

// Where an item can be got.
class AcquisitionPathWidget : public Widget {
 public:
  Ref<ItemIcon> _itemIcon;
  Ref<Text> _itemNameText;
  Ref<AcquisitionPathListElement> _acquisitionPathListElement;
  Ref<SceneObject> _emptyMessage;

  void InitializeWidget(const Value& acquisitionPathData) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  static ComponentParts Parts();

 private:
  void Set();

  std::optional<AcquisitionPathData> wanted_;
};
