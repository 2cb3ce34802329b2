/*
 * Lets copies of a list or dictionary hold one container through a shared pointer, so a change
 * made through `Items` shows in each copy that holds the same content. `Renew` instead gives this
 * holder a new container and leaves the others with the old one. Reading goes through `Content`,
 * which stands in an empty container for an absent one. The access tables let code that knows only
 * a `Type` and a `void*` do the same work.
 */
#pragma once
#include "base/Members.h"

#include <initializer_list>
#include <map>
#include <memory>
#include <vector>

// Lists and dictionaries of the protocol: copies share their content, and one may be absent, which reads like an empty
// one. What changes it goes through `Items`, which makes one that was absent.

template <class Container>
class Shared {
 public:
  Shared() = default;
  Shared(Container items) : items_(std::make_shared<Container>(std::move(items))) {}

  bool IsAbsent() const { return !items_; }
  // Replaces it by a new one with as many elements.
  void Renew(std::size_t count) { items_ = std::make_shared<Container>(count); }
  // Copies taken while it was absent share nothing with the container made here and stay absent.
  Container& Items() {
    if (!items_) items_ = std::make_shared<Container>();
    return *items_;
  }

  std::size_t size() const { return items_ ? items_->size() : 0; }
  bool empty() const { return size() == 0; }
  auto begin() const { return Content().begin(); }
  auto end() const { return Content().end(); }

  // Whether both are the same list, not whether they hold the same.
  bool IsSame(const Shared& other) const { return items_ == other.items_; }

 protected:
  const Container& Content() const {
    static const Container none;
    return items_ ? *items_ : none;
  }

 private:
  std::shared_ptr<Container> items_;
};

template <class T>
class List : public Shared<std::vector<T>> {
 public:
  using Shared<std::vector<T>>::Shared;
  List(std::initializer_list<T> items) : Shared<std::vector<T>>(std::vector<T>(items)) {}

  // `at` throws std::out_of_range past the end, and so for each index of an absent list.
  const T& operator[](std::size_t index) const { return this->Content().at(index); }

  // Asks for `Items` first, so an absent list is present afterwards even if nothing was added.
  void Append(const List& others) {
    auto& items = this->Items();
    items.insert(items.end(), others.begin(), others.end());
  }
};

template <class Key, class Value>
class Dictionary : public Shared<std::map<Key, Value>> {
 public:
  using Shared<std::map<Key, Value>>::Shared;

  // Null when the key isn't there.
  const Value* Find(const Key& key) const {
    const auto found = this->Content().find(key);
    return found == this->end() ? nullptr : &found->second;
  }
};

template <class T>
struct TypeFor<List<T>> {
  static constexpr ListAccess access{
      [](const void* list) { return static_cast<const List<T>*>(list)->size(); },
      [](void* list, std::size_t index) -> void* { return static_cast<List<T>*>(list)->Items().data() + index; },
      [](void* list, std::size_t count) { static_cast<List<T>*>(list)->Renew(count); },
      [](const void* list) { return static_cast<const List<T>*>(list)->IsAbsent(); },
      [](void* list, std::span<const std::uint32_t> places) {
        std::vector<T>& items = static_cast<List<T>*>(list)->Items();
        auto end = static_cast<std::ptrdiff_t>(items.size());
        items.resize(items.size() + places.size());
        auto to = items.end();
        // Goes from the back, so that nothing is overwritten before it has moved. With a, b, c and
        // the places 1 and 3, the size becomes 5: place 3 puts a new element at index 4, then b
        // and c move to 2 and 3, and index 1 becomes new.
        for (std::size_t i = places.size(); i-- > 0; end = places[i]) {
          to = std::move_backward(items.begin() + places[i], items.begin() + end, to);
          *--to = T();
        }
      },
      [](void* list, std::span<const std::uint32_t> places) {
        if (places.empty()) return;
        std::vector<T>& items = static_cast<List<T>*>(list)->Items();
        auto to = items.begin() + places[0];
        // Each run between two places closes up over the gaps so far: a, b, c, d without 1 and 3
        // moves c to index 1 and cuts off from index 2.
        for (std::size_t i = 0; i < places.size(); ++i) {
          const auto end = i + 1 < places.size() ? items.begin() + places[i + 1] : items.end();
          to = std::move(items.begin() + places[i] + 1, end, to);
        }
        items.erase(to, items.end());
      }};
  static constexpr Type type{"list", Kind::List, sizeof(List<T>), {}, {}, nullptr, &TypeFor<T>::type, &access};
};

template <class Key, class Value>
struct TypeFor<Dictionary<Key, Value>> {
  using Self = Dictionary<Key, Value>;
  // Clearing assigns a new map instead of emptying the old one, which other copies may still hold.
  static constexpr DictionaryAccess access{
      [](const void* dictionary) { return static_cast<const Self*>(dictionary)->size(); },
      [](const void* dictionary, void* context, DictionaryAccess::Visit visit) {
        for (const auto& [key, value] : *static_cast<const Self*>(dictionary)) visit(context, &key, &value);
      },
      [](void* dictionary) { *static_cast<Self*>(dictionary) = Self(std::map<Key, Value>()); },
      [](void* dictionary, void* context, DictionaryAccess::FillKey fillKey) -> void* {
        Key key{};
        // The key must be complete before the map sorts it in; for one that is already there, its
        // present value is returned.
        fillKey(context, &key);
        return &static_cast<Self*>(dictionary)->Items()[std::move(key)];
      }};
  static constexpr Type type = [] {
    Type result{"dictionary", Kind::Dictionary, sizeof(Self)};
    result.element = &TypeFor<Value>::type;
    result.key = &TypeFor<Key>::type;
    result.dictionary = &access;
    return result;
  }();
};
