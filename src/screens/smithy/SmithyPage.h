#pragma once
#include "ui/Page.h"
#include "ui/controls/TabButtons.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"

class NpcConversationWidget;

// What the smith may make: a button for each category opens its list. It is opened with whether that is equipment.
class SmithyManufactureEntranceWidget : public Widget {
 public:
  using Widget::InitializeWidget;
  void InitializeWidget(const Value& isEquipment) override;
};

// And what he may gain from things: a button for each essence, and one for all.
class SmithyExtractEntranceWidget : public Widget {
 public:
  void InitializeWidget() override;
  using Widget::InitializeWidget;
};

// The smithy, with the smith: equipment, other things, and taking things apart.
class SmithyPage : public Page {
 public:
  enum class eContentWidget { EquipmentManufacture = 0, NoEquipmentManufacture = 1, Extract = 2, None = 3 };

  Ref<DetailViewerButton> _detailViewerButton;
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<NpcConversationWidget> _npcConversationWidget;
  Ref<SmithyManufactureEntranceWidget> _smithyManufactureEntranceWidget;
  Ref<SmithyExtractEntranceWidget> _smithyExtractEntranceWidget;

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  void SetContents(eContentWidget contentWidgetType);
  static ComponentParts Parts();

 private:
  TabButtons tabs_;
  eContentWidget currentContentWidget_ = eContentWidget::EquipmentManufacture;  // kept from visit to visit
  NpcStand npc_{this};
};
