#pragma once
#include "engine/widgets/Toggle.h"
#include "protocol/Items.h"
#include "protocol/Profiles.h"
#include "tables/ItemTable.h"

#include <span>

// A socket of an item: the gem in it with what that gives, an empty one, or one that the item doesn't have. Without a
// gem's record it is hidden.
class SocketItemElement : public Component {
 public:
  Ref<Image> Socketimage;
  Ref<Text> EffectText;
  Ref<Button> RemoveButton, SocketManageMentButton;
  Ref<Toggle> _toggle;
  Ref<SceneObject> _lockImage, _equipEffect;

  using Gem = std::shared_ptr<Database::game::t_gem>;
  using Inventory = std::shared_ptr<Database::game::t_inventory>;
  // What gems with an attribute give depends on the item that holds them. The action hears whether the gem shall be
  // taken out; without one the last one stays.
  void Set(const Gem& gem, Callback<const Gem&, bool> action, const Inventory& item);
  void Set(const std::shared_ptr<GameSlice::RedisInventoryGem>& redisInventoryGem);  // of another player
  void SetLockState(int UITextID);

  void OnRemove() { action_(gem_, true); }
  void OnClick() { action_(gem_, false); }
  void OnToggle();
  void OnEquipEffect() { SetActive(_equipEffect, true); }

  // "Attack 12": what a gem gives in an item of that type.
  static std::string EffectOf(const TBL::ItemTable::Item& gem, int itemType);
  // The sockets for ordinary gems, which follow the first one: three rows, with locks for those that the item doesn't
  // have, each with its text. The action also hears the socket's place among all of the item.
  static void ShowAll(const Ref<SocketItemElement>& element, const Database::game::t_inventory& item,
                      std::span<const int> lockTexts, const Callback<int, bool>& action = {});
  static void ShowAll(const Ref<SocketItemElement>& element, const GameSlice::RedisInventory& item,
                      std::span<const int> lockTexts);
  static ComponentParts Parts();

 private:
  void ShowGem(const TBL::ItemTable::Item& gem, std::string effect);
  void Show(std::string text, bool isFilled, bool isLocked);

  Callback<const Gem&, bool> action_;
  Gem gem_;
};
