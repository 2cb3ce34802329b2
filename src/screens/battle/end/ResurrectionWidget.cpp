/*
 * Offers a revival with its prices, and sends the player's choice as a request. InitializeWidget
 * works out how many revivals are left and closes the widget when there are none; otherwise Set
 * fills the texts and lets Offer bind or lock the two paying buttons. Update then counts the time
 * down and closes the widget at its end. A granted revival closes it too, while a refused one
 * leaves it open.
 */
#include "screens/battle/end/ResurrectionWidget.h"

#include "battle/level/IngameSetting.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Math.h"
#include "engine/Time.h"
#include "network/requests/PartyRaidRequests.h"
#include "player/HeldItems.h"
#include "protocol/ItemTypes.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "tables/ItemTable.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>

using System::Linq::MessageExtentions;

ComponentParts ResurrectionWidget::Parts() {
  using Widget = ResurrectionWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, _ObjPanel, _remainTimeText, _remainReviveCountText, _cashCostText, _ItemCostText, _itemImage,
              _cashReviveButton, _itemReviveButton, _closeButton);
  return {fields, {}};
}

// A missing constant makes an offer that can't be taken up rather than a free one.
static int Weight(std::string_view tag, int fallback) {
  const auto row = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag(tag);
  return row ? ToWhole<int>(row->value) : fallback;
}

void ResurrectionWidget::InitializeWidget(const Value& data) {
  const auto& den = Global::DataManager()->GameDataTable()->m_t_monster_den;
  const int revived = den ? den->revival_count : 0;
  // With a limit of 3 and one revival used, 2 are left. Without a den record none counts as used,
  // and without the constant the limit is 0, which closes the widget.
  const int left = Weight("Resurrection_Count", 0) - revived;
  if (!CurrentIngameSetting().Mode().hasRevival || left <= 0) return OnRemoveSelf();
  Set(revived, left);
  Widget::InitializeWidget(data);
}

void ResurrectionWidget::Set(int revivalCount, int revivalsLeft) {
  constexpr int kRevivalsLeft = 160285, kTicket = 200, kNever = std::numeric_limits<int>::max();
  // The first revival has a price of its own and the later ones share the other: a count of 0
  // reads the first tag, 1 and 2 both read the second.
  const int cash = Weight(revivalCount == 0 ? "Resurrection_CostCash1" : "Resurrection_CostCash2", kNever);
  const int tickets = Weight("Resurrection_CostTicket", kNever);
  const HeldItems held;
  const std::int64_t owned = held.CountOfType(static_cast<int>(GameSlice::eItemType::ITEM_TYPE_REVIVAL_ITEM));
  SetText(_remainReviveCountText,
          StringUtil::Format(MessageExtentions::UITextMessage(kRevivalsLeft, "{0:n0}"), revivalsLeft));
  SetText(_cashCostText, StringUtil::Format("{0:n0}", cash));
  // The price stands before what the player owns: 1/3 means one ticket needed and three held.
  SetText(_ItemCostText, StringUtil::Format("{0:n0}/{1:n0}", tickets, owned));
  Offer(_cashReviveButton, held.CanPay(kCash, cash), true);
  Offer(_itemReviveButton, owned >= tickets, false);
  if (_closeButton) _closeButton->SetButtonAction(true, {this, &ResurrectionWidget::OnRemoveSelf});
  if (const auto ticket = TBL::ItemTable::Item::Find(kTicket)) {
    UIExtension::ImageExtension::SetSprite(_itemImage, ticket->Icon_path);
  }
  _resurrectionWatingTime = static_cast<float>(Weight("ResurrectionWatingTime", 0));
  _activetime = 0;
  SetActive(_ObjPanel, true);
}

// The button either sends the request or is locked with the message for what the player is short
// of. This is judged once, when Set runs.
void ResurrectionWidget::Offer(const Ref<ButtonUIModule>& button, bool canPay, bool usecash) {
  constexpr int kNotEnoughTickets = 11000292, kNotEnoughCash = 11000293;
  if (!button) return;
  if (canPay) {
    button->SetButtonAction(true, {this, [this, usecash] { RequestMonsterAssaultDenRevival(usecash); }});
  } else {
    button->Lock(MessageExtentions::SystemMessage(usecash ? kNotEnoughCash : kNotEnoughTickets, ""));
  }
}

void ResurrectionWidget::Update() {
  // Without a waiting time nothing is counted, and the text of the remaining time stays as it is.
  if (_resurrectionWatingTime <= 0) return;
  _activetime += Time().delta;
  // At the limit the widget goes without writing the text again. Before that, 7.5 of 10 seconds
  // read 2.50.
  if (_activetime >= _resurrectionWatingTime) return OnRemoveSelf();
  SetText(_remainTimeText, StringUtil::Format("{0:F2}", std::max(0.f, _resurrectionWatingTime - _activetime)));
}

// The room brings the character back. Without that the player is told, and may try again.
void ResurrectionWidget::RequestMonsterAssaultDenRevival(bool usecash) {
  const auto fail = [](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowToast(System::Linq::EnumExtensions::GetErrorMessage(code));
  };
  // An answer can arrive and still say no. It then takes the same way as a failed request, with
  // FAILURE as its code.
  const auto received = [this, fail](bool isDone) {
    if (!isDone) return fail(GameSlice::eErrorCode::FAILURE, nullptr);
    OnRemoveSelf();
  };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenRevival(usecash, {this, received}, {this, fail});
}
