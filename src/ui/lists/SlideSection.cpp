/*
 * Switches between a list and its detail panel, and keeps one back action on the page while the
 * panel is open. Open() adds that action and Close() takes it away, whichever way the closing
 * began.
 */
#include "ui/lists/SlideSection.h"

#include "core/Global.h"
#include "tables/Lookups.h"
#include "ui/PageManager.h"

ComponentParts SlideSection::Parts() {
  static constexpr Member fields[] = MEMBERS(SlideSection, _detailPanel, _listAside);
  return {fields, {}};
}

void SlideSection::Show(bool isOpen) {
  isOpen_ = isOpen;
  SetActive(_listAside, !isOpen);
  SetActive(_detailPanel, isOpen);
}

void SlideSection::Open(int index) {
  FillPanel(index);
  if (isOpen_) return;
  Show(true);
  Global::PageManager()->CurrentPage()->BackAction.push_back(Back());
}

void SlideSection::Close() {
  if (!isOpen_) return;
  Show(false);
  // Back() builds an equal callback each time, so this finds the one that Open() added.
  if (const Ref<Page> page = Global::PageManager()->CurrentPage()) std::erase(page->BackAction, Back());
  ClearMarks();
}

void SlideSection::InitializeWidget() {
  Close();
  // Close() does nothing when already closed, so the objects' first state is set here.
  Show(false);
  Widget::InitializeWidget();
}

void SlideSection::FinalizeWidget() {
  Close();
  Widget::FinalizeWidget();
}

PointerKinds SlideSection::Handles() const {
  using enum PointerKind;
  return DragBegin | Drag | DragEnd;
}

void SlideSection::OnPointer(const PointerEvent& event) {
  using UIExtension::Table::GlobalWeight::Function;
  if (event.kind != PointerKind::DragEnd || !isOpen_) return;
  const float way = event.position.x - event.pressPosition.x;
  const float threshold = Function::GetValue("Common_ScreenDragScroll_Threshold", 200);
  // With a threshold of 200, a drag from x 100 to 350 goes back; one to 300 doesn't.
  if (way > threshold) Global::PageManager()->OnBackButtonAction();
}
