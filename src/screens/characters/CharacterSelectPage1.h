#pragma once
#include "core/EventHanlder.h"
#include "engine/widgets/Canvas.h"
#include "screens/characters/CharacterSelectButton.h"
#include "tables/CharacterTable.h"
#include "ui/ScenePages.h"
#include "ui/StatRows.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

// Between the login and the lobby: shows the account's characters, one in each slot, and lets the player enter the game
// with one of them or make another.
class CharacterSelectPage1 : public EventHanlder, public ScenePage {
 public:
  // From its layout.
  Ref<ButtonUIModule> CreateButton, SelectCharacterButton, _loginButtonUIModule;
  Ref<Text> DescText;
  Ref<CharacterUISlot> _characterUISlot;
  Ref<SceneObject> _characterSelectGroup, _SelectButtonGroups;
  std::vector<Ref<CharacterSelectButton>> CharacterSelectButtons;  // of the characters from 1 on
  Ref<SceneObject> Loadingimg;
  Ref<CanvasGroup> _CanvasGroup;
  Ref<SceneObject> _noneMakedPanel, _MakedPanel;  // for an empty slot, and for a character
  std::vector<Ref<SceneObject>> _noneMakedGraphs;
  Ref<SceneObject> _characterMakingPanel;  // with a CharacterMaking
  // What it tells of a character.
  Ref<Text> _characterNameText, _characterLevelText, _characterExpText;
  Ref<Image> _characterExpImage;
  Ref<Text> _characterCombatPowerText;
  Ref<CharacterStatInfoElement> _characterStatInfoElement;

  bool IsChangeCharacterProcessing = false;  // a model is on its way; slots can't be chosen meanwhile
  int curr_character_index = 0;              // whose slot is chosen, from 1; 0 before the first choice

  void Init() override;
  void GetCharacterInfo(int character_uid);  // asks the server for one of the account's characters
  void OnEnabled() override;
  static ComponentParts Parts();

 private:
  using Row = TBL::CharacterTable::Character::Handle;

  // The account
  void ReceivedLogoutCharacter(const std::string& command, bool result);
  void GetServerInfo();
  void SetCharacterSelectButtons();

  // The chosen slot
  void OnChangeCharacter(const Ref<CharacterSelectButton>& button);
  void TakeCharacter(const GameSlice::DisplayGameServerInfo& entry);
  void SetNoneMakedPanel(bool ison, int characterid);
  void SetBlock(bool ison);
  void SetCharacterObject(int characterid);
  Task ImplChangeCharacter(int characterid);
  void CreateCharacter(int characterid);
  void ReceiveCreateCharacter(int characterid);

  // What it tells of a character: CharacterSummary.cpp
  void ShowSummary(const GameSlice::DisplayGameServerInfo& entry);
  void SetCharacterExp(int characterid, std::int64_t exp);

  // Into the game
  void OnSelectCharacter(const Row& row);
  static std::string LockText(const Database::game::t_user_state& state);
  void ReceivedLoginCharacter(bool result, std::int64_t access_token);
  void ReceivedGetGuildInfo(bool result);
  void OnOutGameScene();

  DisplayModel model_{this};
};
