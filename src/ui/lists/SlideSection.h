#pragma once
#include "engine/widgets/Pointers.h"
#include "ui/Widget.h"

// A part of a page with a list, and a panel that slides in to tell of the entry that was picked. The back button takes
// the panel away again, and so does a swipe to the right.
//
//   void MineAttack::FillPanel(int index) { _stageInfo->Set(floors_[index]); }
//   ... on a click:  Open(index);
class SlideSection : public Widget, public PointerHandler {
 public:
  Ref<SceneObject> _detailPanel;  // shown while an entry is picked
  Ref<SceneObject> _listAside;    // and what has its place otherwise; may be absent

  // Fills the panel and shows it. Another pick only fills it anew.
  void Open(int index);
  void Close();
  bool IsOpen() const { return isOpen_; }

  // Each entry begins with the list. The host calls the one with data afterwards, which may open the panel.
  void InitializeWidget() override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;

  PointerKinds Handles() const override;
  void OnPointer(const PointerEvent& event) override;
  static ComponentParts Parts();

 protected:
  virtual void FillPanel(int index) = 0;
  virtual void ClearMarks() {}  // nothing is picked any more

 private:
  void Show(bool isOpen);
  Callback<> Back() { return {this, &SlideSection::Close}; }

  bool isOpen_ = false;
};
