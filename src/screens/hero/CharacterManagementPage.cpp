/*
 * Runs the character page: one tab widget at a time, beside a model that some tabs share.
 * OnEnterPage clears what an earlier visit left, loads the model if the tab needs it, and then
 * opens the tab through SetCharacterManagementType, as the buttons do. `type_` is the chosen tab,
 * `tab_` its widget once opened, and `opening_` the task that opens it. RefreshWornModel is for
 * other screens that change equipment.
 */
#include "screens/hero/CharacterManagementPage.h"

#include "battle/character/Character.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/ScreenPaths.h"

using enum CharacterManagementType;

namespace {

struct Tab {
  const char* widget;
  bool hasModel = true;
};
// Indexed by the value of CharacterManagementType without a range check, so the order must match
// the enum and each value needs an entry.
constexpr Tab tabs[] = {{"Widgets/CharacterStatInfoWidget"},
                        {"Widgets/SkillManagementWidget", false},
                        {"Widgets/CharacterEquipmentInfoWidget"},
                        {"Widgets/CharacterEquipmentAttribGemWidget"}};

const Tab& TabOf(CharacterManagementType type) { return tabs[static_cast<std::size_t>(type)]; }

CharacterRequest RequestOfPlayer() {
  const auto& player = *Global::DataManager()->GameDataTable()->m_t_character;
  CharacterRequest request;
  request.id = player.character_id;
  request.level = player.level;
  request.isPlayerOwnedCharacter = true;
  return request;
}

}  // namespace

void RefreshWornModel(bool isDone) {
  if (!isDone && !Global::NetworkManager()->IsAnswerLost()) return;
  if (!CastTo<CharacterManagementPage>(Global::PageManager()->CurrentPage())) return;
  // Asks the CharacterManager directly, because the page's own OnSetCharacter returns at once
  // while it has a model.
  Global::StartCoroutine(Global::CharacterManager()->GetCharacterObject(RequestOfPlayer(), {}));
}

ComponentParts CharacterManagementPage::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterManagementPage, _characterUISlot, _buttonUIModules);
  return {fields, {}};
}

Task CharacterManagementPage::OnEnterPage(Value characterManagementDataType) {
  const auto& player = Global::DataManager()->GameDataTable();
  if (!player || !player->m_t_character) {
    Global::PageManager()->OnBackPage();
    co_return;
  }
  // Stops at the shorter of the two, so surplus buttons get no action and missing ones are not
  // touched.
  for (std::size_t i = 0; i < _buttonUIModules.size() && i < std::size(tabs); ++i) {
    const auto type = static_cast<CharacterManagementType>(i);
    if (IsScreenBuilt(TabOf(type).widget)) {
      _buttonUIModules[i]->SetButtonAction(true, {this, [this, type] { SetCharacterManagementType(type); }});
    } else {
      _buttonUIModules[i]->Lock(NotOpenYet());
    }
  }
  if (const auto* const data = characterManagementDataType.Get<CharacterManagementDataType>()) {
    type_ = data->_characterManagementType;
  }
  // With `tab_` left set or `opening_` still running, SetCharacterManagementType below would
  // return without opening anything.
  tab_ = nullptr;
  opening_.Stop();
  model_.Release();
  if (TabOf(type_).hasModel) {
    co_await OnSetCharacter();
    // Without a model the tab is not opened; unless it was overtaken, OnSetCharacter has already
    // gone back a page.
    if (!model_.Character()) co_return;
  }
  SetCharacterManagementType(type_);
  co_await Page::OnEnterPage(characterManagementDataType);
}

void CharacterManagementPage::OnExitPage() {
  model_.Release();
  tab_ = nullptr;
  Page::OnExitPage();
}

void CharacterManagementPage::SetCharacterManagementType(CharacterManagementType characterManagementType) {
  // The same type is refused only while its widget exists. That lets OnEnterPage pass `type_`
  // itself: `tab_` is null then, so the tab opens.
  if (opening_.IsRunning() || (tab_ && type_ == characterManagementType)) return;
  type_ = characterManagementType;
  ShowChosen();
  if (tab_) tab_->OnRemoveSelf();
  tab_ = nullptr;
  const auto& player = Global::DataManager()->GameDataTable();
  // The info tab is given the character's id, the others the whole table.
  const Value data = type_ == info ? Value(player->m_t_character->character_id) : Value(player);
  opening_ = Global::PageManager()->AddWidget(TabOf(type_).widget, data,
                                              {this, [this](const Ref<Widget>& widget) { tab_ = widget; }});
  // Going from stats to equipment keeps the model, as OnSetCharacter finds it there. Going to
  // skills releases it, and going back loads it again.
  TabOf(type_).hasModel ? SetCharacter() : model_.Release();
}

void CharacterManagementPage::ShowChosen() {
  for (std::size_t i = 0; i < _buttonUIModules.size(); ++i) {
    _buttonUIModules[i]->SetChosen(i == static_cast<std::size_t>(type_));
  }
}

void CharacterManagementPage::SetCharacter() {
  StartCustomCoroutine(OnSetCharacter(), [](const std::exception&) { Global::PageManager()->OnBackPage(); });
}

Task CharacterManagementPage::OnSetCharacter() {
  if (model_.Character() || model_.IsLoading()) co_return;
  co_await model_.Load(RequestOfPlayer(), {this, [this](const Ref<Character>& character) {
                                             if (_characterUISlot) _characterUISlot->Init(character->Host());
                                           }});
  // During the wait the player may have moved to a tab without a model, or another load may have
  // begun. Having no model is then no failure, and going back would throw him off the page for
  // changing tabs.
  const bool isOvertaken = model_.IsLoading() || !TabOf(type_).hasModel;
  if (!model_.Character() && !isOvertaken) Global::PageManager()->OnBackPage();
}
