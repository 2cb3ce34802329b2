#pragma once
#include "engine/widgets/Canvas.h"
#include "tables/MonsterTable.h"
#include "ui/Widget.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

#include <span>

// A monster of a stage: its picture, its element and the one that it fears. A touch tells more of it.
class MonsterInfoUIElement : public Component {
 public:
  Ref<Image> _monsterImage;
  Ref<Text> _monsterNameText;
  Ref<ButtonUIModule> _buttonUIModule;
  std::vector<std::string> _main_Element_Resources;  // by the table's number of the element: 0 and 1 are none
  Ref<Image> _main_Element_Image, _weak_Element_Image;
  Ref<SceneObject> _weak_Element_Title_Object;

  void Set(const TBL::MonsterTable::Monster::Handle& row);
  static ComponentParts Parts();

 private:
  void ShowElement(const Ref<Image>& image, int element);
};

// The monsters that a stage is known for.
class MonsterInfoUIModule : public Component {
 public:
  Ref<MonsterInfoUIElement> _monsterInfoUIElement;  // made for each monster
  Ref<SceneObject> _arrows;
  int _activateArrowCount = 0;  // shown from so many on

  void Set(std::span<const int> monsterIds);  // ids without a monster are left out
  static ComponentParts Parts();
};

// Tells of a monster, and shows it from all sides.
class MonsterInfoWindowWidget : public Widget {
 public:
  Ref<Text> _nameText, descText;
  Ref<CanvasGroup> _canvasGroup;  // takes no touches while the model loads
  Ref<SceneObject> _loadingimg;
  Ref<CharacterUISlot> _objectSlot;

  void InitializeWidget(const Value& monsterRow) override;
  void FinalizeWidget() override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();

 private:
  Task ShowModel(int monsterId, int statId);
  void SetLoading(bool isLoading);

  DisplayModel model_{this};
};
