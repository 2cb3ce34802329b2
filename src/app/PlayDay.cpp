/*
 * Sends a fixed list of game requests for the signed-in character and logs what each one changes
 * in the player's state. PlayDay flattens that state into texts by path, sends a step's request,
 * waits until the network is idle, and compares with the state flattened again. An Answer serves
 * as both callbacks of a request and brings success and error code back to PlayDay. Later steps
 * build on earlier ones: a stage is started before it is won, and the shop is checked before
 * something is bought. A step that is refused or finds nothing to work with ends the day with an
 * exception.
 */
#include "app/PlayDay.h"

#include "base/JsonValues.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "network/AllRequests.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "player/DataExtension.h"
#include "player/NotificationManager.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Shops.h"
#include "tables/CharacterTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/Messages.h"

#include <nlohmann/json.hpp>

namespace {

using GameSlice::eErrorCode;

// The player's state as texts by path: "m_t_player.gold", "m_t_inventory_List[7].count". Rows have one of their own.
using StateTexts = std::map<std::string, std::string>;

// Walks the reflected members and calls itself for nested records and list rows, with the path
// grown by a dot: "m_t_player." and "gold" become one name. Texts are only added or overwritten,
// so the caller begins with an empty map.
void AddTexts(const Rpc::Object& object, const std::string& path, StateTexts& texts) {
  const auto at = [&object](const Member& member) { return member.In(&object); };
  const auto part = [](const Type& type, const void* value) {
    return static_cast<const Rpc::Object*>(type.instance->get(value));
  };
  for (const Member& member : object.Class().type.members) {
    const std::string name = path + std::string(member.name);
    const Type& type = *member.type;
    if (type.kind == Kind::Instance) {
      // A record that is null leaves no texts at all. If it appears later, its fields are logged
      // one by one, each from an empty text.
      if (const Rpc::Object* const record = part(type, at(member))) AddTexts(*record, name + '.', texts);
    } else if (type.kind == Kind::List && type.element->kind == Kind::Instance) {
      for (std::size_t i = 0; i < type.list->count(at(member)); ++i) {
        // The list's accessor wants a mutable pointer, hence the cast; the row is only read.
        const Rpc::Object& row = *part(*type.element, type.list->element(const_cast<void*>(at(member)), i));
        std::string key;
        // The columns of the key are joined by blanks, so keys of 3 and 5 give List[3 5]. Such a
        // row keeps its name when rows before it go, while one without keys goes by its position.
        for (const std::uint8_t index : row.Class().keys) {
          const Member& column = row.Class().type.members[index];
          key += (key.empty() ? "" : " ") + ToJson(*column.type, column.In(&row)).dump();
        }
        const std::string place = fmt::format("{}[{}]", name, key.empty() ? std::to_string(i) : key);
        // A dumped JSON string has quotes and this marker has none, so no field's value can be
        // taken for it.
        texts[place] = "there";
        AddTexts(row, place + '.', texts);
      }
    } else if (!name.ends_with("update_increment")) {
      // Lists of plain values end up here too, as one text for the whole list. Fields ending in
      // update_increment are left out and so never show as a change.
      texts[name] = ToJson(type, at(member)).dump();
    }
  }
}

// Of a row that has come or gone only that.
void LogChanges(const StateTexts& before, const StateTexts& after) {
  // An empty text means that the path is missing, since even an empty string is dumped with its
  // quotes.
  const auto text = [](const StateTexts& texts, const std::string& path) {
    const auto found = texts.find(path);
    return found == texts.end() ? "" : found->second;
  };
  StateTexts all = before;
  all.insert(after.begin(), after.end());
  std::string row;
  for (const auto& [path, ignored] : all) {
    const std::string old = text(before, path), present = text(after, path);
    // A row sorts right before its own fields, so it is met first and hides them. Its closing
    // bracket counts: List[7] hides List[7].count but not List[70].
    if (old == present || (!row.empty() && path.starts_with(row))) continue;
    const bool isRow = old == "there" || present == "there";
    if (isRow) row = path;
    LogMessage(isRow ? fmt::format("  {} {}", path, old.empty() ? "is new" : "is gone")
                     : fmt::format("  {}: {} -> {}", path, old, present));
  }
}

// Turns into the callback of any request, and keeps whether it has succeeded, and the result as far as it is told.
struct Answer {
  struct Told {
    bool isDone = false;
    eErrorCode code{};
  };
  // Callbacks made from one Answer all write here, and each holds a share, so one that is called
  // late still finds it alive.
  std::shared_ptr<Told> told = std::make_shared<Told>();

  template <class... Arguments>
  operator Callback<Arguments...>() const {
    return {Global::SceneObject(), [told = told](const Arguments&... arguments) {
              const auto take = [&]<class Value>(const Value& value) {
                // Types must match exactly; arguments of other types are passed over.
                if constexpr (std::same_as<Value, bool>) told->isDone = value;
                if constexpr (std::same_as<Value, eErrorCode>) told->code = value;
              };
              (take(arguments), ...);
            }};
  }
};

struct Step {
  const char* name;
  // Throws std::runtime_error where there is nothing to do it with.
  void (*ask)(AllRequests& requests, const Database::game::GameTables& state, const Answer& answer);
};

// The first row that will do.
template <class Rows, class Test>
const auto& First(const Rows& rows, const char* what, const Test& test) {
  // The result refers into the rows, so they must outlive its use. Finding nothing throws before
  // the step has sent its request.
  const auto found = std::ranges::find_if(rows, test);
  if (found == rows.end()) throw std::runtime_error(fmt::format("There is no {}.", what));
  return *found;
}

constexpr Step steps[] = {
    {"An item is sold.",
     [](AllRequests& requests, const auto& state, const Answer& answer) {
       const auto isSold = [&](const auto& item) {
         const auto row = TBL::ItemTable::Item::Find(item->item_id);
         return row && row->Sell_reward > 0 && !DataExtension::Function::IsEquipped(state, *item);
       };
       requests.RequestSellItem(First(state.m_t_inventory_List, "item to sell", isSold)->item_uid, 1, answer, answer);
     }},
    {"What a mail brings is taken.",
     [](AllRequests& requests, const auto& state, const Answer& answer) {
       const auto hasItems = [](const auto& mail) { return !mail->item_get && !mail->box_items.empty(); };
       requests.RequestMailBoxGetAsync(First(state.m_t_mail_box_List, "mail", hasItems)->uid, answer, answer);
     }},
    {"A companion is summoned.",
     [](AllRequests& requests, const auto& state, const Answer& answer) {
       // He must not have the companion yet, and its stone must lie in his inventory.
       const auto hasStone = [&](const auto& character) {
         const int id = character->character_id;
         return !std::ranges::count(state.m_t_companion_List, id, [](auto& one) { return one->character_id; }) &&
                std::ranges::count(state.m_t_inventory_List, character->StoneID,
                                   [](auto& item) { return item->item_id; });
       };
       const auto all = TBL::CharacterTable::Character::All();
       requests.RequestCompanionSummon(First(all, "companion", hasStone)->character_id, answer, answer);
     }},
    {"A stage is started.",
     [](AllRequests& requests, const auto&, const Answer& answer) {
       const auto all = TBL::HuntTable::MonsterHunt::All();
       requests.RequestSingleGameStart(First(all, "stage", [](const auto&) { return true; }), answer, answer);
     }},
    {"The stage is won.",
     [](AllRequests& requests, const auto&, const Answer& answer) {
       // No battle is fought for this: the outcome is simply filled in as a win, and the callback
       // for it is set before the request that ends the stage.
       requests.DescribeOutcome = {Global::NetworkManager(), [](BattleOutcome& outcome) {
                                     outcome.GameResult = GameSlice::eGameResult::GameResult_Win;
                                     outcome.ClearPoint = 3;
                                   }};
       requests.RequestSingleGameEnd(60, std::make_shared<BattleResultData>(), answer, answer);
     }},
    {"The shop shows its wares.",
     [](AllRequests& requests, const auto&, const Answer& answer) { requests.RequestRandomShopCheck(answer, answer); }},
    {"One of them is bought.",
     [](AllRequests& requests, const auto& state, const Answer& answer) {
       const auto isAffordable = [&](const auto& offer) { return offer->price <= state.m_t_player->gold; };
       requests.RequestRandomShopBuy(First(state.m_t_random_shop->item_list, "ware", isAffordable)->id, answer, answer);
     }},
};

}  // namespace

Task PlayDay() {
  const auto state = Global::DataManager()->GameDataTable();
  // The pointer is taken once and read anew for each snapshot, so the comparison relies on answers
  // changing this very object.
  const auto texts = [state] {
    StateTexts all;
    AddTexts(*state, "", all);
    return all;
  };
  for (const Step& step : steps) {
    const StateTexts before = texts();
    const BadgeSet badges = Global::NotificationManager()->Lit();
    const Answer answer;
    step.ask(Requests<AllRequests>(), *state, answer);
    co_await Until([] { return !Global::NetworkManager()->IsNotworkProcessing(); });
    // Told starts as not done, so a callback that never came counts as a refusal too.
    if (!answer.told->isDone) {
      const std::string reason = System::Linq::EnumExtensions::GetErrorMessage(answer.told->code);
      throw std::runtime_error(fmt::format("The game server refuses this: {} {}", step.name, reason));
    }
    LogMessage(step.name);
    LogChanges(before, texts());
    for (const std::string& change : BadgeChanges(badges, Global::NotificationManager()->Lit())) {
      LogMessage("  " + change);
    }
  }
}
