/*
 * Shows the saved party as icons and hands its companions to an editor widget. The editor answers
 * through a callback that is attached when the widget arrives, and the answer is compared with the
 * saved party before a request is sent. The icons aren't changed by that answer: they are drawn
 * from the game tables, and again whenever these change.
 */
#include "screens/campaign/PartyMemberEdit.h"

#include "core/DataManager.h"
#include "core/EventHub.h"
#include "core/Global.h"
#include "network/requests/CompanionRequests.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "screens/campaign/PartySettingWidget.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <algorithm>

ComponentParts PartyMemberEdit::Parts() {
  static constexpr Member fields[] = MEMBERS(PartyMemberEdit, CompanionIcons, _buttonUIModule);
  return {fields, {}};
}

// The party that is saved.
static std::vector<int> SavedParty() {
  const auto& group = Global::DataManager()->GameDataTable()->m_t_companion_hunt_group;
  if (!group) return {};
  return {group->selected_character_ids.begin(), group->selected_character_ids.end()};
}

void PartyMemberEdit::Log(std::string_view step) const {
  EventHub::Current()->Log(fmt::format("{}Page.{}()", Host()->Name(), step));
}

void PartyMemberEdit::OnEnabled() {
  EventHanlder::OnEnabled();
  Set();
}

void PartyMemberEdit::Set() {
  // Without game tables nothing is set up yet; the next change of the tables calls this again.
  if (!Global::DataManager()->GameDataTable()) return;
  SetPartyIcons();
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, [this] { PartyGroupSetting(); }});
}

void PartyMemberEdit::SetPartyIcons() {
  std::vector<int> members = SavedParty();
  // The saved group holds companions only. With the player's character put in front, companion 0
  // belongs to icon 1.
  members.insert(members.begin(), Global::DataManager()->GameDataTable()->m_t_character->character_id);
  for (std::size_t i = 0; i < CompanionIcons.size(); ++i) {
    if (!CompanionIcons[i]) continue;
    // Icons beyond the party get no row and are hidden: with four icons, the player and two
    // companions, that is the last one. An id that the table doesn't know hides its icon in the
    // same way.
    const auto row = i < members.size() ? TBL::CharacterTable::Character::Find(members[i]) : nullptr;
    SetActive(CompanionIcons[i], row != nullptr);
    CompanionIcons[i]->SetIcon(row);
  }
}

void PartyMemberEdit::PartyGroupSetting() { OpenEditor("Widgets/CampaignPartySettingWidget", SavedParty()); }

void PartyMemberEdit::OpenEditor(std::string path, std::vector<int> members) {
  const auto listen = [this](const Ref<Widget>& widget) {
    const auto editor = CastTo<PartySettingWidget>(widget);
    // The cast is to the base class of the editors, so an override may open another kind of party
    // editor by its path and still get the answer. Other widgets are left alone.
    if (editor) editor->SetRegEndAction({this, [this](const std::vector<int>& ids) { OnPartyGroupSetting(ids); }});
  };
  Global::PageManager()->AddWidget(std::move(path), std::move(members), {this, listen});
}

// The same members in another order are the same party.
void PartyMemberEdit::OnPartyGroupSetting(const std::vector<int>& groupMemberids) {
  // The saved party is read now and not when the editor was opened, so the comparison holds even
  // if the tables have changed meanwhile.
  const std::vector<int> saved = SavedParty();
  // An id of 0 or less is an empty place, and a single one keeps the party from being saved here.
  const bool isFull = std::ranges::all_of(groupMemberids, [](int id) { return id > 0; });
  // With 4, 7 and 9 saved, the answer 9, 4, 7 brings nobody new and isn't sent, while 4, 7, 12 is
  // sent because of 12.
  const bool hasChanged =
      std::ranges::any_of(groupMemberids, [&](int id) { return std::ranges::count(saved, id) == 0; });
  if (isFull && hasChanged) Save(groupMemberids);
}

void PartyMemberEdit::Save(const std::vector<int>& groupMemberids) {
  Requests<CompanionRequests>().RequestCompanionHuntGroup(groupMemberids, {}, ShowFailure());
}
