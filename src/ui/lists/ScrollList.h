#pragma once
#include "core/Global.h"
#include "ui/UIManager.h"
#include "ui/controls/UIModule.h"
#include "ui/lists/DynamicListGrid.h"
#include "ui/lists/UIModuleAction.h"

#include <memory>

// An element that shows one entry of a list of any type.
class BaseScrollItem : public DynamicListElement {
 public:
  // The data is a T where the list is a vector of T.
  virtual void SetInfo(const Value& /*data*/) {}
  // Tells the list that the player has chosen it.
  void Select();
  // Calls an action of the list's panel by its name.
  void OnMessageCallback(std::string_view key, std::initializer_list<Value> args = {});

  Callback<int> selected;  // who hears of the choice, where that isn't the long list above
};

// A panel with a long list, which goes down, up or to the right, or has several columns, as its layout says. It keeps a
// copy of the entries.
//
//   class HuntList : public BaseScrollUIModule<MonsterHunt> {...};      a member of the screen: HuntList list_;
template <class T>
class BaseScrollUIModule : public SimpleUIModule {
 public:
  Ref<DynamicListGrid> scrollRect;

  void OnScrollEnter(std::vector<T> list) {
    list_ = std::move(list);
    if (!scrollRect) return;
    scrollRect->ResetPosition();
    Fill();
  }
  void OnRefreshModule() override {
    if (scrollRect) Fill();
  }
  void OnExitModule() override {
    list_.clear();
    if (scrollRect) scrollRect->ClearGrid();
    SimpleUIModule::OnExitModule();
  }
  const std::vector<T>& List() const { return list_; }

 protected:
  virtual void OnSetInfoEvent(const T& /*value*/) {}  // an element shows it now
  virtual void OnSelectEvent(const T& /*value*/) {}   // the player has chosen it

  UIModuleAction moduleAction_;

 private:
  void Fill() {
    scrollRect->fill = {scrollRect, [this](const Ref<DynamicListElement>& element, int index) {
                          const T& entry = list_[static_cast<std::size_t>(index)];
                          if (const auto item = CastTo<BaseScrollItem>(element)) item->SetInfo(entry);
                          OnSetInfoEvent(entry);
                        }};
    scrollRect->select = {scrollRect, [this](int index) { OnSelectEvent(list_[static_cast<std::size_t>(index)]); }};
    scrollRect->message = {scrollRect, [this](std::string_view key, std::span<const Value> args) {
                             moduleAction_.MessageCallback(key, args);
                           }};
    scrollRect->SetContents(static_cast<int>(list_.size()));
  }

  std::vector<T> list_;
};

// The same for a layout with several columns.
template <class T>
class BaseMultiScrollUIModule : public BaseScrollUIModule<T> {
 public:
  // Goes on until this entry's row would come next.
  void OnMovePosition(int index) {
    const Ref<DynamicListGrid>& list = this->scrollRect;
    if (list) list->ScrollTo(list->PlaceOf(index) - list->ViewLength());
  }
};

// A panel with a short list, of which every entry has its element.
template <class T>
class BaseElementUIModule : public SimpleUIModule {
 public:
  Ref<BaseScrollItem> _baseScrollItem;  // made as often as there are entries

  void SetElementInfo(const std::vector<T>& list) {
    const auto elements = Global::UIManager()->GetListElementArray(_baseScrollItem, static_cast<int>(list.size()));
    for (std::size_t i = 0; i < elements.size(); ++i) {
      elements[i]->SeqNumber = static_cast<int>(i);
      elements[i]->selected = {elements[i], [this, entry = list[i]](int) { OnSelectEvent(entry); }};
      elements[i]->SetInfo(list[i]);
    }
    OnEnterModule();
  }

 protected:
  virtual void OnSelectEvent(const T& /*value*/) {}
};
