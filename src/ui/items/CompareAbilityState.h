#pragma once
#include "engine/widgets/Box.h"
#include "protocol/Items.h"

#include <memory>
#include <string>
#include <vector>

// A mark of how much better or worse a value is than the one that it is compared with. Hidden where they are equal.
struct CompareAbilityState {
  Ref<SceneObject> _obj;
  std::vector<std::string> _sprites;  // for better, and for worse
  Ref<Image> _image;
  Ref<Text> _text;

  void SetValue(std::string_view tag, float value) const;
  void SetEnable(bool ison) const { SetActive(_obj, ison); }
  // Only values of the same kind can be compared: false, and no mark, for others.
  bool SetCompareInventoryItemOptionEntity(std::string_view tagA, std::string_view tagB, float value) const;
  // The main values of two items; either may be none.
  using Item = std::shared_ptr<Database::game::t_inventory>;
  void SetCompareInventoryItem(const Item& target_inventory, const Item& select_inventory) const;

  static const Type type;
};
