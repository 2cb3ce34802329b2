#pragma once
#include "protocol/Guild.h"
#include "protocol/Matches.h"
#include "ui/controls/ButtonUIModule.h"

// A member of a guild or of a room, in a list. Its screen hears which of its buttons was pressed.
class CharacterIcon : public Component {
 public:
  static constexpr std::string_view COMMAND_SELECTED_ICON = "SELECTED_ICON", COMMAND_JOIN_CANCEL = "JOIN_CANCEL";
  using Pressed = Callback<std::string_view, const Ref<CharacterIcon>&>;

  std::vector<Ref<Image>> characterClassBackImages;  // for the player's own entry, and for others
  std::vector<Ref<Image>> characterClassImages;      // of the classes 1 to 4
  Ref<Text> characterNameText;
  Ref<Button> selectedButton;
  Ref<SceneObject> selectedObject, hostImage, readyImage;
  Ref<Button> joinCancelButton;

  // Null empties it.
  void SetIconByGuildUserInfo(int index, const Database::guild::t_guild_users* guildUser, Pressed action);
  void SetIconByGuildUserInfo(int index, std::int64_t hostuid, const GameSlice::DisplayGameTables* user,
                              Pressed action);
  void SetSelectedObjectActive(bool value) { SetActive(selectedObject, value); }
  void SetCharacterStateObjectActive(bool hostValue, bool readyValue);
  int CharacterIDX() const { return index_; }
  std::int64_t CharacterUID() const { return uid_; }
  static ComponentParts Parts();

 private:
  struct Entry;
  void Show(int index, const Entry& member, Pressed action);

  int index_ = -1;
  std::int64_t uid_ = 0;
};
