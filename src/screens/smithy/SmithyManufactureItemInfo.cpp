/*
 * Shows what the chosen item gives and either its design scroll or its materials, and sends the
 * requests to open the one or to make the item. Set keeps the chosen item and settles
 * isEquipmentManufacture_, which PrintAbility and OnManufacture rely on. It then goes to
 * PrintDesignScroll until the design is held and opened, and to PrintMaterial after that. Counts
 * and flags come ready from SmithyManufactureItem; the gold is checked here.
 */
#include "screens/smithy/SmithyManufactureItemInfo.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/SmithyRequests.h"
#include "player/HeldItems.h"
#include "screens/hero/CharacterManagementPage.h"
#include "ui/ItemForUI.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/AcquisitionPathData.h"
#include "ui/items/ItemHead.h"

using GeneralClassForUI::ItemForUI;
using TBL::ItemTable::Item;
using UIExtension::TextExtension;
using UIExtension::Table::Item::Function;

ComponentParts SmithyManufactureItemInfo::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SmithyManufactureItemInfo, _sectionWhenShowObject, _messageWhenHiddenObject, _itemNameText,
              _itemTitleBarImage, _itemSmallIcon, _itemLargeIcon, _equipmentAbilitySectionObject,
              _equipmentBaseAbilityNameText, _equipmentBaseAbilityValueText, _equipmentOptionStateElement,
              _equipmentSocketCountText, _noEquipmentItemAbilitySectionObject, _noEquipmentItemBaseAbilityText,
              _designScrollSectionObject, _designScrollItemIcon, _designScrollNoHaveObject, _designScrollBtn,
              _materialSectionObject, _equipmentMaterialObject, _smallItemIconOfMaterial, _largeItemIconOfMaterial,
              _smallDisableImageOfMaterial, _largeDisableImageOfMaterial, _smallDisableTextOfMaterial,
              _largeDisableTextOfMaterial, _materialItemElements, _manufactureMoneyTextOfMaterial, _manufactureBtn);
  return {fields, {}};
}

// What follows success. The panel has closed by then: the list fills itself anew with the player's state.
static Callback<bool> Tell(Component* owner, int text) {
  // A false result stays silent here; each request gets ShowFailure beside this callback for its
  // failures.
  return {owner, [text](bool isDone) {
            if (isDone) Global::UIManager()->ShowToast(TextExtension::GetText(text));
          }};
}

void SmithyManufactureItemInfo::Set(const Ref<SmithyManufactureItem>& manufactureItem) {
  // The old mark goes off before the reference is replaced, since afterwards nothing here leads
  // back to it. Touching the same item again turns its mark off and then on.
  if (manufactureItem_) SetActive(manufactureItem_->_chosenMark, false);
  manufactureItem_ = manufactureItem;
  SetActive(_sectionWhenShowObject, manufactureItem_ != nullptr);
  SetActive(_messageWhenHiddenObject, !manufactureItem_);
  if (!manufactureItem_) return;
  SetActive(manufactureItem_->_chosenMark, true);
  const Item& product = *manufactureItem_->ItemRecord();
  isEquipmentManufacture_ = UIManager::GetCharacterWearingEquipmentType(product);
  ItemHead{_itemLargeIcon, _itemSmallIcon, _itemNameText, _itemTitleBarImage}.Show(product);
  PrintAbility(product);
  const bool hasDesign = manufactureItem_->IsHaveDesignScroll() && manufactureItem_->IsOpenDesignScroll();
  SetActive(_designScrollSectionObject, !hasDesign);
  SetActive(_materialSectionObject, hasDesign);
  hasDesign ? PrintMaterial() : PrintDesignScroll();
}

void SmithyManufactureItemInfo::PrintAbility(const Item& product) {
  constexpr int kSockets = 110271;
  SetActive(_equipmentAbilitySectionObject, isEquipmentManufacture_);
  SetActive(_noEquipmentItemAbilitySectionObject, !isEquipmentManufacture_);
  const ItemOptionEntity main = Function::GetPrimaryOption(product, 0);
  // Called for both kinds: what isn't equipment passes an empty list, so the options of the item
  // before aren't handed on.
  EquipmentOptionStateElement::ShowAll(
      _equipmentOptionStateElement,
      isEquipmentManufacture_ ? Function::GetItemOptionEntitys(product, 0, false) : std::vector<ItemOptionEntity>(),
      {});
  if (isEquipmentManufacture_) {
    SetText(_equipmentBaseAbilityNameText, main.title);
    SetText(_equipmentBaseAbilityValueText, main.valueText);
    return SetText(_equipmentSocketCountText,
                   fmt::format("{} {}", TextExtension::GetText(kSockets), product.Socket_quantity));
  }
  using enum ItemForUI::eItemTypeGroup;
  const auto group = ItemForUI::GetItemTypeGroupByItemType(product.ItemType);
  // AttribGem is tested first and has a text of its own. A consumable, or an item whose primary
  // option has no title, gets its description; the rest join title and value, as "Attack" and "12"
  // make "Attack 12".
  const bool isTold = group == Consumable || main.title.empty();
  SetText(_noEquipmentItemBaseAbilityText, group == AttribGem ? ItemForUI::GetAttribGemAbilityString(product)
                                           : isTold           ? product.Description
                                                              : main.title + " " + main.valueText);
}

void SmithyManufactureItemInfo::PrintDesignScroll() {
  // This is never 0 here: an item without a design counts as held and opened, so Set goes to
  // PrintMaterial instead.
  const int design = manufactureItem_->ItemRecord()->DesignScroll_ID;
  const bool isHeld = manufactureItem_->IsHaveDesignScroll();
  if (_designScrollItemIcon) _designScrollItemIcon->Set(design, 1, AcquisitionLinkState::Smithy, -1);
  SetActive(_designScrollNoHaveObject, !isHeld);
  if (!_designScrollBtn) return;
  // The data is captured by value, as the callback runs after this method has returned.
  const auto findOne = [data = AcquisitionPathData(design, 1, AcquisitionLinkState::Smithy)] {
    OpenScreen("Widgets/AcquisitionPathWidget", data);
  };
  // The condition of the second row is constant, so it is what remains when the scroll isn't held:
  // the button then leads to the ways of getting one.
  _designScrollBtn->BindFirst(
      {{isHeld, true, {this, &SmithyManufactureItemInfo::OnDesignScrollOpen}}, {true, false, {this, findOne}}});
}

void SmithyManufactureItemInfo::PrintMaterial() {
  constexpr int kTooLittle = 140013, kTooPoor = 110310;
  const auto& materials = manufactureItem_->MaterialInfoList();
  // Only the first material can take the equipment panel; a later piece of equipment gets an
  // ordinary place.
  const bool isFirstEquipment = !materials.empty() && materials[0]._isEquipment;
  PrintEquipmentMaterial(isFirstEquipment ? &materials[0] : nullptr);
  for (std::size_t i = 0; i < _materialItemElements.size(); ++i) {
    const Ref<MaterialItemElement>& place = _materialItemElements[i];
    if (!place) continue;
    // Places keep the index of their material, so place 0 stays hidden while the equipment panel
    // is used. With a sword, ore and wood in four places, ore is at 1, wood at 2, and 3 is hidden.
    if (i >= materials.size() || (i == 0 && isFirstEquipment)) {
      SetActive(place, false);
    } else {
      place->Set(materials[i]._itemRecord->Item_ID, materials[i]._requireCount, AcquisitionLinkState::Smithy, -1);
    }
  }
  const int price = manufactureItem_->ItemRecord()->Manufacture_gold;
  if (_manufactureMoneyTextOfMaterial) _manufactureMoneyTextOfMaterial->Show(kGold, price);
  if (!_manufactureBtn) return;
  // Materials come before gold, so a player who lacks both is told of the materials.
  if (!manufactureItem_->IsPossibleManufacture()) {
    _manufactureBtn->Lock(TextExtension::GetText(kTooLittle));
  } else if (!HeldItems().CanPay(kGold, price)) {
    _manufactureBtn->Lock(TextExtension::GetText(kTooPoor));
  } else {
    _manufactureBtn->SetButtonAction(true, {this, &SmithyManufactureItemInfo::OnManufacture});
  }
}

void SmithyManufactureItemInfo::PrintEquipmentMaterial(const SmithyManufactureItemMaterialInfo* material) {
  constexpr int kMissing = 160257, kTooPlain = 160122;
  SetActive(_equipmentMaterialObject, material != nullptr);
  if (!material) return;
  const bool isLarge = ItemIcon::IsUsableLargeIconByItemType(material->_itemRecord->ItemType);
  // Too few pieces are told of first, then too low an enchantment, else nothing. With 1 of 1 held,
  // at grade 3 where 5 is needed, the second line reads "+3/+5".
  const std::string text = material->_haveCount < material->_requireCount ? TextExtension::GetText(kMissing)
                           : !material->IsEnchanted()
                               ? fmt::format("{}\n+{}/+{}", TextExtension::GetText(kTooPlain), material->_enchant,
                                             material->_itemRecord->Enchant_lv)
                               : "";
  struct Variant {
    bool isShown;
    Ref<ItemIcon> icon;
    Ref<SceneObject> shade;
    Ref<Text> text;
  };
  // Both sizes are gone through each time, so the one that isn't used is hidden and its text
  // emptied, even if the item before used it.
  for (const Variant& variant :
       {Variant{isLarge, _largeItemIconOfMaterial, _largeDisableImageOfMaterial, _largeDisableTextOfMaterial},
        Variant{!isLarge, _smallItemIconOfMaterial, _smallDisableImageOfMaterial, _smallDisableTextOfMaterial}}) {
    SetActive(variant.icon, variant.isShown);
    if (variant.icon) variant.icon->SetIconByTable(material->_itemRecord.get());
    SetActive(variant.shade, variant.isShown && !material->IsEnough());
    SetText(variant.text, variant.isShown ? text : "");
  }
}

void SmithyManufactureItemInfo::OnManufacture() {
  constexpr int kFinished = 120050;
  // The first material is read below without a further check, so an empty list has to end here.
  if (!manufactureItem_ || manufactureItem_->MaterialInfoList().empty()) return;
  const int product = manufactureItem_->ItemRecord()->Item_ID;
  const RequestFailed failed = ShowFailure();
  if (isEquipmentManufacture_) {
    const auto made = [tell = Tell(this, kFinished)](bool isDone) {
      tell(isDone);
      RefreshWornModel(isDone);  // it is worn in place of what it was made of
    };
    // The uid is that of the most enchanted piece that SetMaterialInfo found, or 0 where none is
    // enchanted.
    Requests<SmithyRequests>().RequestItemManufactureAsync(product, manufactureItem_->MaterialInfoList()[0]._itemUID,
                                                           {this, made}, failed);
  } else {
    Requests<SmithyRequests>().ItemGemOrEtcManufactureAsync(product, 1, Tell(this, kFinished), failed);
  }
}

void SmithyManufactureItemInfo::OnDesignScrollOpen() {
  constexpr int kLearned = 160192;
  // Set may have been called with none since the button was bound.
  if (!manufactureItem_) return;
  Requests<SmithyRequests>().RequestItemDesignScrollOpenAsync(manufactureItem_->ItemRecord()->DesignScroll_ID,
                                                              Tell(this, kLearned), ShowFailure());
}
