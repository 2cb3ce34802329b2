#pragma once
#include "network/RequestTypes.h"
#include "protocol/ResultCodes.h"
#include "screens/shops/StoreList.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"

namespace Database::game {
struct GameTables;
}
class NpcConversationWidget;

// A shop whose goods are the player's own: where they are, how they are bought, and what the trader says.
struct OfferShop {
  using Told = std::function<void(GameSlice::eErrorCode, bool isDone)>;

  std::vector<StoreCommon::itemInfo> (*offers)(const Database::game::GameTables& player);
  void (*buy)(int id, const Told& told, const RequestFailed& failed);
  int npcLines;
};
extern const OfferShop kGoodsShop, kHiddenShop;

// The offers of such a shop beside their trader. What is touched is told of in the place of his words, with the button
// that buys it.
class OfferPanel : public Component {
 public:
  Ref<::StoreList> StoreList;
  Ref<SceneObject> foot;  // for what its page adds below the goods
  Ref<SceneObject> tooltip;
  Ref<ItemIcon> tooltip_ItemIcon;
  Ref<Image> tooltip_gradeImage;
  Ref<Text> tooltip_ItemNameText, tooltip_ItemStatusText, tooltip_ItemDescText;
  Ref<PriceTag> tooltip_CostText;
  Ref<Button> tooltip_PurchaseButton;
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<DetailViewerButton> _detailViewerButton;
  Ref<NpcConversationWidget> _npcConversation;
  std::string richShop = "Widgets/WealthStoreWidget";  // sells gold and pearls
  bool saysThanks = false;                             // in a message, beside the trader's joy

  void Show(const OfferShop* shop);  // anew after each change of the player's state; null for one without goods
  void Leave();                      // with its page
  void OnPurchaseTooltip(int index);
  void OnClickCloseTooltip();
  void Purchase(const StoreCommon::itemInfo& offer);

  // What the tooltip says of gems beside their description.
  static std::string GetItemStatusText(int item_id);
  static ComponentParts Parts();

 private:
  void ShowTrader();
  void OnPurchase(int serverid);
  void NpcPlayAnimation();

  const OfferShop* shop_ = nullptr;
  NpcStand npc_{this};
};
