/*
 * Handles the requests of the mail box: opening mails, taking what they hold and removing them.
 * Taking goes through TakeItems, which marks a mail before handing its contents to Player::Give,
 * so that they are given once.
 */
#include "protocol/GameServer.h"
#include "protocol/Mail.h"
#include "protocol/MailTypes.h"
#include "server/Rules.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

static t_mail_box& MailOf(Player& player, std::int64_t uid) {
  return Get(player.tables.m_t_mail_box_List, &t_mail_box::uid, uid, Code::GAME_MAIL_BOX_EMPTY);
}

static void TakeItems(Player& player, t_mail_box& mail) {
  if (mail.item_get) throw Refusal{Code::GAME_MAIL_BOX_ITEM_GET_ALREADY};
  mail.is_open = mail.item_get = true;
  for (const auto& item : mail.box_items) {
    // The reverse of Player::SendMail. An entry for gold holds 3000 as its value and gives 3000
    // gold; one for an item holds its id as value, and count tells how many.
    const auto* const amount =
        std::ranges::find(kMailAmounts, item->type, [](const auto& each) { return static_cast<int>(each.first); });
    amount == std::end(kMailAmounts) ? player.Give(item->value, item->count) : player.Give(amount->second, item->value);
  }
}

const AddRules rules{
    On<MailBoxOpen>([](Player& player, const auto& in, auto&) { MailOf(player, in.mail_box_uid).is_open = true; }),
    On<MailBoxGet>([](Player& player, const auto& in, auto&) { TakeItems(player, MailOf(player, in.mail_box_uid)); }),
    On<MailBoxGetAll>([](Player& player, const auto&, auto&) {
      // Walks over a copy, because Give sends a new mail when the bag is full and so changes the
      // list. Such mails wait for the next request.
      for (const auto& mail : Copy(player.tables.m_t_mail_box_List)) {
        if (!mail->item_get) TakeItems(player, *mail);
      }
    }),
    On<MailBoxRemove>([](Player& player, const auto& in, auto&) {
      // Called for its refusal of an unknown uid.
      MailOf(player, in.mail_box_uid);
      Remove(player.tables.m_t_mail_box_List, &t_mail_box::uid, in.mail_box_uid);
    }),
    // But those that still hold something.
    On<MailBoxRemoveAll>([](Player& player, const auto&, auto&) {
      std::erase_if(player.tables.m_t_mail_box_List.Items(),
                    [](const auto& mail) { return mail->item_get || mail->box_items.empty(); });
    })};
