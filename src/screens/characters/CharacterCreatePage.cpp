/*
 * Creates a character under the name in an input field, once as a full page and once as a small
 * panel. The page takes its table row on entry, loads the model and goes back to character
 * selection if either is missing. The panel is filled by Set, which stores what the later click
 * needs. Both hand the field to Nickname::CreateCharacter and act on its result.
 */
#include "screens/characters/CharacterCreatePage.h"

#include "battle/character/Character.h"
#include "core/Global.h"
#include "screens/characters/Nickname.h"
#include "ui/PageManager.h"

static void Leave() { Global::PageManager()->LoadCharacterSelectScene(); }

ComponentParts CharacterCreatePage::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterCreatePage, CharacterUISlot, nickname_Input);
  return {fields, {}};
}

Task CharacterCreatePage::OnEnterPage(Value data) {
  constexpr int kBack = 0, kCreate = 1;
  const auto* const row = data.Get<TBL::CharacterTable::Character::Handle>();
  character_ = row ? *row : nullptr;
  SetCustomButton(kBack, {this, Leave});
  SetCustomButton(kCreate, {this, &CharacterCreatePage::OnCreateCharacter});
  if (!character_) {
    Leave();
    co_return;
  }
  CharacterRequest request;
  request.id = character_->character_id;
  request.isPlayerOwnedCharacter = true;
  co_await model_.Load(request, {});
  if (!model_.Character()) {
    Leave();
    co_return;
  }
  if (CharacterUISlot) CharacterUISlot->Init(model_.Character()->Host(), character_->character_id);
  co_await Page::OnEnterPage(data);
}

void CharacterCreatePage::OnExitPage() {
  model_.Release();
  Page::OnExitPage();
}

void CharacterCreatePage::OnCreateCharacter() {
  const auto received = [](bool result) {
    // On failure the page stays open for another try.
    if (result) Leave();
  };
  Nickname::CreateCharacter(nickname_Input, character_->character_id, {0, 0}, {this, received}, {this, Leave});
}

// ---- As a panel

ComponentParts AccountCreationWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(AccountCreationWidget, _nicknameInput, _createButton);
  static constexpr NamedOperation operations[] = {OPERATION(AccountCreationWidget, SetRandomNickName)};
  return {fields, operations};
}

void AccountCreationWidget::Set(const TBL::CharacterTable::Character& tbl_character, Callback<> action) {
  action_ = std::move(action);
  // SetRandomNickName below draws the name for this id, so the id is stored first.
  characterID_ = tbl_character.character_id;
  _createButton.Set({this, &AccountCreationWidget::OnCreateCharacter});
  SetRandomNickName();
  SetActive(Host(), true);
}

void AccountCreationWidget::SetRandomNickName() {
  if (_nicknameInput) _nicknameInput->Set(Nickname::Random(characterID_));
}

void AccountCreationWidget::OnCreateCharacter() {
  const auto received = [this](bool result) {
    // This handler runs action_ only after a success, yet hides the panel on either result.
    if (result) action_();
    SetActive(Host(), false);
  };
  Nickname::CreateCharacter(_nicknameInput, characterID_, {0, 0}, {this, received}, action_);
}
