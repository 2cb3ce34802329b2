/*
 * Fills one list entry for a guild member or a room member. Both SetIconByGuildUserInfo overloads
 * reduce their source to an Entry, and Show alone touches the widgets and keeps the index and uid
 * for the getters. A press calls the given action with the button's command and this icon.
 */
#include "ui/icons/CharacterIcon.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"

// What Show needs, whichever source it came from. The default one, with uid 0, stands for an empty
// place.
struct CharacterIcon::Entry {
  std::int64_t uid = 0;
  int level = 0;
  std::string name;
  int classType = 0;
  bool isHost = false, isReady = false, canBeSentAway = false;
};

ComponentParts CharacterIcon::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterIcon, characterClassBackImages, characterClassImages, characterNameText, selectedButton,
              selectedObject, hostImage, readyImage, joinCancelButton);
  return {fields, {}};
}

void CharacterIcon::SetIconByGuildUserInfo(int index, const Database::guild::t_guild_users* guildUser, Pressed action) {
  // An empty place still takes its index and binds its buttons, so the screen hears presses on it
  // too.
  if (!guildUser) return Show(index, {}, std::move(action));
  Show(index,
       {.uid = guildUser->uid,
        .level = guildUser->level,
        .name = guildUser->nick_name,
        .classType = guildUser->class_type,
        .canBeSentAway = true},
       std::move(action));
}

void CharacterIcon::SetIconByGuildUserInfo(int index, std::int64_t hostuid, const GameSlice::DisplayGameTables* user,
                                           Pressed action) {
  if (!user) return Show(index, {}, std::move(action));
  const auto& character = *user->m_t_character;
  const auto row = TBL::CharacterTable::Character::Find(character.character_id);
  // The host is not marked as ready, and only the host gets the cancel button, on the entries of
  // others.
  const bool isHost = user->uid == hostuid, amHost = Global::DataManager()->GameDataTable()->uid == hostuid;
  Show(index,
       {.uid = user->uid,
        .level = character.level,
        .name = user->name,
        .classType = row ? row->class_type : 0,
        .isHost = isHost,
        .isReady = !isHost && user->is_ready,
        .canBeSentAway = !isHost && amHost},
       std::move(action));
}

void CharacterIcon::Show(int index, const Entry& member, Pressed action) {
  index_ = index;
  uid_ = member.uid;
  if (characterClassBackImages.size() == 2) {
    const bool isOwn = uid_ == Global::DataManager()->GameDataTable()->uid;
    SetActive(characterClassBackImages[0], isOwn);
    SetActive(characterClassBackImages[1], !isOwn);
  }
  for (int i = 0; i < std::ssize(characterClassImages); ++i) {
    // Classes count from 1: class 3 lights the image at index 2, and class 0 lights none.
    SetActive(characterClassImages[static_cast<std::size_t>(i)], i == member.classType - 1);
  }
  SetSelectedObjectActive(false);
  SetCharacterStateObjectActive(member.isHost, member.isReady);
  // Turned off before the text is set, so that tags in a name appear as plain letters.
  if (characterNameText) characterNameText->markup = false;  // a player's name
  SetText(characterNameText, uid_ ? fmt::format("{}. {}", member.level, member.name) : "");
  SetActive(joinCancelButton, member.canBeSentAway);
  const auto bind = [&](const Ref<Button>& button, std::string_view command) {
    if (!button) return;
    // An icon may be filled many times; without this, one press would also call the actions of
    // earlier fillings.
    button->onClick.RemoveAll();
    // The handler keeps its own copy of action, while command views a static constant and stays
    // valid.
    button->onClick.Add({this, [this, command, action] { action(command, this); }});
  };
  bind(selectedButton, COMMAND_SELECTED_ICON);
  bind(joinCancelButton, COMMAND_JOIN_CANCEL);
}

void CharacterIcon::SetCharacterStateObjectActive(bool hostValue, bool readyValue) {
  SetActive(hostImage, hostValue);
  SetActive(readyImage, readyValue);
}
