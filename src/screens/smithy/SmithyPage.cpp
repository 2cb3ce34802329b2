/*
 * Runs the smithy's page. Its tabs lead to SetContents, which opens one of two entrance widgets
 * and closes the other; the buttons there open the widget that makes or extracts things, with the
 * chosen category or essence as its data. Entering restores the last tab first and then waits for
 * the smith, and leaving releases him.
 */
#include "screens/smithy/SmithyPage.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "player/NotificationManager.h"
#include "screens/smithy/SmithyCategories.h"
#include "ui/NpcConversationWidget.h"
#include "ui/PageManager.h"
#include "ui/data/SmithyData.h"

// Expects the buttons in the order of kSmithyCategories, equipment first. Equipment needs just the
// front part of them; the other categories lie behind it and so need the full number. With 4 kinds
// of equipment among 10 categories that would be 4 buttons or 10.
bool ShowCategories(const Widget& widget, bool isEquipment) {
  const std::size_t needed = isEquipment ? kEquipmentCategories : kSmithyCategories.size();
  if (widget.ButtonList.size() < needed) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, fmt::format("{} has too few buttons.", widget.Host()->Name()));
    return false;
  }
  for (std::size_t i = 0; i < widget.ButtonList.size(); ++i) {
    widget.ButtonList[i].SetActive((i < kEquipmentCategories) == isEquipment);
  }
  return true;
}

void SmithyManufactureEntranceWidget::InitializeWidget(const Value& isEquipment) {
  const bool* const equipment = isEquipment.Get<bool>();
  if (!equipment || !ShowCategories(*this, *equipment)) return OnRemoveSelf();
  for (std::size_t i = 0; i < kSmithyCategories.size(); ++i) {
    SetCustomButton(static_cast<int>(i), {this, [category = kSmithyCategories[i]] {
                                            const bool isMadeToWear =
                                                category.equipment != Tolvane::Item::eEquipmentType::None;
                                            Global::PageManager()->AddWidget(
                                                "Widgets/SmithyManufactureWidget",
                                                isMadeToWear ? SmithyManufactureData(category.equipment, 0, true)
                                                             : SmithyManufactureData(category.group, 0, false));
                                          }});
  }
  Widget::InitializeWidget(isEquipment);
}

void SmithyExtractEntranceWidget::InitializeWidget() {
  for (int i = 0; i < std::ssize(ButtonList); ++i) {
    // The button's number becomes the essence as it is, so the buttons have to follow the values
    // of eEssenceType.
    SetCustomButton(i, {this, [i] {
                          Global::PageManager()->AddWidget("Widgets/SmithyExtractWidget",
                                                           SmithyExtractData(static_cast<eEssenceType>(i)));
                        }});
  }
  Widget::InitializeWidget();
}

ComponentParts SmithyPage::Parts() {
  static constexpr Member fields[] = MEMBERS(SmithyPage, _detailViewerButton, _npcSlotTransform, _npcConversationWidget,
                                             _smithyManufactureEntranceWidget, _smithyExtractEntranceWidget);
  return {fields, {}};
}

Task SmithyPage::OnEnterPage(Value data) {
  constexpr int kLines = 117009;
  // Read before the tab is selected, because SetContents overwrites currentContentWidget_.
  const auto last = static_cast<int>(currentContentWidget_);
  tabs_.Bind(ButtonList, {this, [this](int tab) { SetContents(static_cast<eContentWidget>(tab)); }});
  tabs_.Select(last);
  const auto greet = [this](const Ref<SceneObject>& smith) {
    ShowViewer(_detailViewerButton, smith);
    if (_npcConversationWidget) _npcConversationWidget->SetNpc(smith);
  };
  co_await npc_.Show(NpcStand::IndexOfSpeaker(kLines), _npcSlotTransform, {this, greet});
  Global::NotificationManager()->SaveNewContentsCondition(ContentsConditionsAttrib::new_smithly, -1);
  co_await Page::OnEnterPage(data);
}

void SmithyPage::OnExitPage() {
  npc_.Release();
  Page::OnExitPage();
}

void SmithyPage::SetContents(eContentWidget contentWidgetType) {
  currentContentWidget_ = contentWidgetType;
  const bool isExtract = contentWidgetType == eContentWidget::Extract;
  // Both are turned into refs to Widget, so that the references below can name either one.
  const Ref<Widget> manufacture = _smithyManufactureEntranceWidget, extract = _smithyExtractEntranceWidget;
  const Ref<Widget>&open = isExtract ? extract : manufacture, &other = isExtract ? manufacture : extract;
  // Both kinds of manufacture share a widget, so a change between them closes nothing and just
  // opens it anew with the other bool.
  if (other && other->IsActive) other->FinalizeWidget();
  if (!open) return;
  // The extract widget overrides the form without a value and the manufacture widget the one with
  // it, so the two calls reach the open widget's own form whichever it is.
  open->InitializeWidget();
  open->InitializeWidget(contentWidgetType == eContentWidget::EquipmentManufacture);
}
