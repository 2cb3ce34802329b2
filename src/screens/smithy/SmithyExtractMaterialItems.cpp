/*
 * Holds what the player picked for extraction, shows the essences it yields and the gold it costs,
 * and sends the request. Init, AddItem and RemoveItem change the list of picks and then call
 * PrintAll, which works out the totals anew and decides whether the button is locked or leads to
 * Extract. Extract plays a copy of the effect panel, which destroys itself after a second, and
 * leaves the picks as they are.
 */
#include "screens/smithy/SmithyExtractMaterialItems.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/SmithyRequests.h"
#include "player/HeldItems.h"
#include "protocol/ItemRequests.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/controls/ButtonUIModule.h"

using UIExtension::TextExtension;

ComponentParts SmithyExtractFX::Parts() {
  static constexpr Member fields[] = MEMBERS(SmithyExtractFX, _extractCanvasTransform);
  static constexpr NamedOperation operations[] = {OPERATION(SmithyExtractFX, OnExtract)};
  return {fields, operations};
}

void SmithyExtractFX::Play(std::initializer_list<Ref<SceneObject>> shown) {
  for (const Ref<SceneObject>& each : shown) {
    if (each && _extractCanvasTransform) Instantiate(each, _extractCanvasTransform);
  }
  SetActive(Host(), true);
  StartTask(this, [](SmithyExtractFX* effect) -> Task {
    // The effect comes in as a parameter, since a coroutine keeps its parameters in its own frame,
    // while a capture would die with the temporary lambda before the second is over.
    co_await Seconds(1);
    effect->OnExtract();
  }(this));
}

ComponentParts SmithyExtractMaterialItems::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SmithyExtractMaterialItems, _essenceCountTextList, _itemIconList, _moneyText, _extractBtn,
              _orginEssenceTransform, _orginMaterialTransform, _smithyExtractFX);
  return {fields, {}};
}

void SmithyExtractMaterialItems::Init() {
  // This panel serves as a template: Extract makes copies of it, and Play switches each copy on.
  SetActive(_smithyExtractFX, false);
  materialItemList_.clear();
  PrintAll();
}

bool SmithyExtractMaterialItems::AddItem(const ItemForUI& item) {
  constexpr int kFull = 900000;
  // This refusal is silent; only a full list tells the player why.
  if (!item.IsInInventoryInfo()) return false;
  if (materialItemList_.size() >= kMaxMaterialItemCount) {
    Global::UIManager()->ShowToast(TextExtension::GetMessageText(kFull));
    return false;
  }
  materialItemList_.push_back(item);
  PrintAll();
  return true;
}

void SmithyExtractMaterialItems::RemoveItem(const ItemForUI& item) {
  // Picks are copies with counts of their own, so they are matched by uid. An item without
  // InventoryInfo removes nothing.
  std::erase_if(materialItemList_, [&item](const ItemForUI& pick) {
    return item.InventoryInfo && pick.InventoryInfo->item_uid == item.InventoryInfo->item_uid;
  });
  PrintAll();
}

void SmithyExtractMaterialItems::PrintAll() {
  constexpr int kNothingPicked = 160086, kTooPoor = 110310;
  constexpr std::array kEssences = {ItemForUI::Fire, ItemForUI::Water, ItemForUI::Tree, ItemForUI::Metal,
                                    ItemForUI::Soil};
  std::array<std::int64_t, kEssences.size()> gains{};
  std::int64_t price = 0;
  for (const ItemForUI& pick : materialItemList_) {
    const auto& row = *pick.TableRecord;
    // Widened before the product, as an int could overflow: 100000 gold times 32767 pieces is
    // 3276700000.
    price += std::int64_t{row.Extract_gold} * pick.Count;
    // A pick whose essence isn't among the five still adds to the price, but to no gain. Two picks
    // of water, 3 x 4 and 2 x 1, make gains[1] 14.
    const auto essence = std::ranges::find(kEssences, row.Extract_Obtain_ItemID);
    if (essence != kEssences.end()) {
      gains[essence - kEssences.begin()] += std::int64_t{row.Extract_Quantity} * pick.Count;
    }
  }
  for (std::size_t i = 0; i < std::min(gains.size(), _essenceCountTextList.size()); ++i) {
    SetText(_essenceCountTextList[i], fmt::format("x{}", gains[i]));
  }
  for (std::size_t i = 0; i < _itemIconList.size(); ++i) {
    SetActive(_itemIconList[i], i < materialItemList_.size());
    if (_itemIconList[i] && i < materialItemList_.size()) _itemIconList[i]->SetIconByItemForUI(materialItemList_[i]);
  }
  if (_moneyText) _moneyText->Show(kGold, price);
  if (!_extractBtn) return;
  if (materialItemList_.empty()) {
    _extractBtn->Lock(TextExtension::GetText(kNothingPicked));
  } else if (!HeldItems().CanPay(kGold, price)) {
    _extractBtn->Lock(TextExtension::GetText(kTooPoor));
  } else {
    _extractBtn->SetButtonAction(true, {this, &SmithyExtractMaterialItems::Extract});
  }
}

// The picks stay until the player's state has changed.
void SmithyExtractMaterialItems::Extract() {
  constexpr int kDone = 130397;
  if (_smithyExtractFX) {
    const Ref<SceneObject> effect = Instantiate(_smithyExtractFX->Host(), _smithyExtractFX->Host()->Parent());
    effect->Get<SmithyExtractFX>()->Play({_orginMaterialTransform, _orginEssenceTransform});
  }
  std::vector<std::shared_ptr<GameSlice::ItemExtractInfo>> picks;
  for (const ItemForUI& pick : materialItemList_) {
    picks.push_back(std::make_shared<GameSlice::ItemExtractInfo>());
    picks.back()->item_id = pick.TableRecord->Item_ID;
    // The request holds the count in 16 bits. SmithyExtractWidget offers at most 32767 of a thing,
    // so that nothing is cut off here.
    picks.back()->count = static_cast<std::int16_t>(pick.Count);
  }
  const auto tell = [](bool isDone) {
    if (isDone) Global::UIManager()->ShowToast(TextExtension::GetText(kDone));
  };
  Requests<SmithyRequests>().RequestItemExtractAsync(picks, {this, tell}, ShowFailure());
}
