/*
 * Draws one place of a raid room from the shared record of its player, and saves a changed party
 * for that room. Set keeps the record and the host's uid first, because the icons, the marks and
 * the ban button are all worked out from these two. Later SetReady changes only the ready state
 * and draws the marks again. A place without a record shows its empty object and reports the uid
 * 0.
 */
#include "screens/raids/LowRaidPartyElement.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "multiplayer/RoomSession.h"
#include "network/NetworkManager.h"
#include "network/requests/CompanionRequests.h"
#include "protocol/Characters.h"
#include "ui/UIExtension.h"

ComponentParts LowRaidPartyElement::Parts() {
  static constexpr Member fields[] = MEMBERS(LowRaidPartyElement, _emptyUserObject, _userObject, _hostMarkObject,
                                             _readyMarkObject, _readyCompleteMarkObject, _companionIcons, _nameText,
                                             _levelText, _combatPowerText, _ban_ButtonUIModule, _reConnectObj);
  return {fields, {}};
}

void LowRaidPartyElement::Set(const Player& displayGameTables, std::int64_t hostUId,
                              Callback<const Player&> banPlayerAction) {
  _displayGameTables = displayGameTables;
  _host_uid = hostUId;
  SetActive(_emptyUserObject, !displayGameTables);
  SetActive(_userObject, displayGameTables != nullptr);
  Set_reConnectObj(false);
  // An empty place keeps its old texts and icons, which are hidden along with the user object.
  if (!displayGameTables) return;
  SetIcons();
  UIExtension::SetPlayerText(_nameText, displayGameTables->name);
  SetText(_levelText, StringUtil::Format("{0:n0}", displayGameTables->level));
  SetText(_combatPowerText, StringUtil::Format("{0:n0}", displayGameTables->battle_power));
  Set_MarkObject();
  Set_ban_ButtonUIModule(std::move(banPlayerAction));
}

// The character comes first and then each companion that has a table entry. With two such
// companions there are three members, so of four icons the first three are shown and the last is
// hidden. Members beyond the last icon are left out.
void LowRaidPartyElement::SetIcons() {
  std::vector<int> members;
  if (const auto& character = _displayGameTables->m_t_character) members.push_back(character->character_id);
  for (const auto& companion : _displayGameTables->m_companion_info_List) {
    if (companion->m_t_companion) members.push_back(companion->m_t_companion->character_id);
  }
  for (std::size_t i = 0; i < _companionIcons.size(); ++i) {
    if (!_companionIcons[i]) continue;
    SetActive(_companionIcons[i], i < members.size());
    if (i < members.size()) _companionIcons[i]->SetIcon(members[i], _displayGameTables.get());
  }
}

void LowRaidPartyElement::Set_MarkObject() {
  // One of the three marks is shown at a time: the host has his own whatever his ready state, and
  // the other two are for the rest.
  const bool isHost = GetUID() == _host_uid, isReady = _displayGameTables->is_ready;
  SetActive(_hostMarkObject, isHost);
  SetActive(_readyMarkObject, !isHost && !isReady);
  SetActive(_readyCompleteMarkObject, !isHost && isReady);
}

// The host can send away everybody else.
void LowRaidPartyElement::Set_ban_ButtonUIModule(Callback<const Player&> banPlayerAction) {
  const bool isHost = Global::DataManager()->GameDataTable()->uid == _host_uid;
  SetActive(_ban_ButtonUIModule, isHost && GetUID() != _host_uid);
  if (!_ban_ButtonUIModule) return;
  // The record is read when the button is pressed, so it is the player who holds the place at that
  // moment.
  const auto ban = [this, banPlayerAction = std::move(banPlayerAction)] { banPlayerAction(_displayGameTables); };
  _ban_ButtonUIModule->SetButtonAction(true, {this, ban});
}

std::int64_t LowRaidPartyElement::GetUID() const { return _displayGameTables ? _displayGameTables->uid : 0; }

void LowRaidPartyElement::SetReady(bool isready) {
  if (!_displayGameTables) return;
  // The room page holds the same record, so its check whether everybody is ready sees this change
  // too.
  _displayGameTables->is_ready = isready;
  Set_MarkObject();
}

// ---- The player's own party

void LowRaidPartyMemberEdit::Save(const std::vector<int>& groupMemberids) {
  const auto room = CastTo<RoomSession>(Global::NetworkManager()->NetworkGameSessionProxy());
  // Nothing is saved if the current session is not a room.
  if (!room) return;
  Requests<CompanionRequests>().RequestCompanionRaidGroup(room->room_index, groupMemberids, {}, ShowFailure());
}
