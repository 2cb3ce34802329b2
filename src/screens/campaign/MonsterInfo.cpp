/*
 * Shows monsters as tiles in a row, and a single one in a window with its model. The row of tiles
 * turns ids into table rows; from there the table row itself is handed on, first to the tile and
 * then, at a touch, to the window. The window loads its model in a task, takes no touches
 * meanwhile and removes itself if that fails.
 */
#include "screens/campaign/MonsterInfo.h"

#include "battle/character/Character.h"
#include "core/Global.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::MonsterTable::Monster;

// ---- One monster

ComponentParts MonsterInfoUIElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MonsterInfoUIElement, _monsterImage, _monsterNameText, _buttonUIModule, _main_Element_Resources,
              _main_Element_Image, _weak_Element_Image, _weak_Element_Title_Object);
  return {fields, {}};
}

void MonsterInfoUIElement::Set(const Monster::Handle& row) {
  // The index is the monster's element and the value is the one it is weak to: element 3 gives 6
  // and element 4 gives 5. Elements 0 and 1 give 0, which hides the weakness and its title.
  constexpr int weakTo[] = {0, 0, 3, 6, 5, 2, 4};  // by its own element
  SetText(_monsterNameText, row->Name);
  UIExtension::ImageExtension::SetSprite(_monsterImage, row->DisplayIconSprite_path);
  if (_buttonUIModule) {
    // The lambda keeps its own handle of the row, because it runs long after Set has returned.
    const auto tellMore = [row] { Global::PageManager()->AddWidget("Widgets/MonsterInfoWindowWidget", row); };
    _buttonUIModule->SetButtonAction(true, {this, tellMore});
  }
  // An element outside the array, such as -1 or 7, counts as having no weakness and is never used
  // as an index.
  const bool isKnown = row->Element >= 0 && row->Element < std::ssize(weakTo);
  const int weak = isKnown ? weakTo[row->Element] : 0;
  ShowElement(_main_Element_Image, row->Element);
  ShowElement(_weak_Element_Image, weak);
  SetActive(_weak_Element_Title_Object, weak != 0);
}

void MonsterInfoUIElement::ShowElement(const Ref<Image>& image, int element) {
  constexpr int kFirst = 2;
  // The list of icons is filled outside this code and may be short: with five entries, elements 2
  // to 4 are shown and element 5 hides the image.
  const bool isShown = element >= kFirst && element < std::ssize(_main_Element_Resources);
  SetActive(image, isShown);
  if (isShown) SetIcon(image, _main_Element_Resources[static_cast<std::size_t>(element)]);
}

// ---- All of a stage

ComponentParts MonsterInfoUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(MonsterInfoUIModule, _monsterInfoUIElement, _arrows, _activateArrowCount);
  return {fields, {}};
}

void MonsterInfoUIModule::Set(std::span<const int> monsterIds) {
  std::vector<Monster::Handle> rows;
  for (const int id : monsterIds) {
    // Skipped ids don't count further down: three ids of which one is unknown ask for two tiles,
    // and the arrows are judged by two as well.
    if (auto row = Monster::Find(id)) rows.push_back(std::move(row));
  }
  const int count = static_cast<int>(rows.size());
  const auto elements = Global::UIManager()->GetListElementArray(_monsterInfoUIElement, count);
  for (std::size_t i = 0; i < elements.size(); ++i) elements[i]->Set(rows[i]);
  SetActive(_arrows, count >= _activateArrowCount);
}

// ---- The window

ComponentParts MonsterInfoWindowWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MonsterInfoWindowWidget, _nameText, descText, _canvasGroup, _loadingimg, _objectSlot);
  return {fields, {}};
}

void MonsterInfoWindowWidget::InitializeWidget(const Value& monsterRow) {
  const auto* const row = monsterRow.Get<Monster::Handle>();
  // The pointer is null if the value holds something else, and the handle in it may be empty too.
  // Either way there is nothing to show.
  if (!row || !*row) return OnRemoveSelf();
  Widget::InitializeWidget(monsterRow);
  SetText(_nameText, (*row)->Name);
  SetText(descText, (*row)->Description);
  // A load that is still running from an earlier call is stopped, so that two of them don't work
  // on model_ at once. The new task gets plain numbers, as the row pointer leads into an argument
  // that may be gone when the task resumes.
  StopTasks(this);
  StartCustomCoroutine(ShowModel((*row)->Monster_ID, (*row)->Summon_Stat_ID),
                       [this](const std::exception&) { OnRemoveSelf(); });
}

Task MonsterInfoWindowWidget::ShowModel(int monsterId, int statId) {
  SetLoading(true);
  co_await model_.LoadMonster(monsterId, statId, {this, [this](const Ref<Character>& monster) {
                                                    if (_objectSlot) _objectSlot->Init(monster->Host(), 0);
                                                  }});
  // A load can end without a character. The exception reaches the handler given in
  // InitializeWidget, which removes the window, so the loading state isn't lifted over an empty
  // slot.
  if (!model_.Character()) throw std::runtime_error(fmt::format("Monster {} has no model.", monsterId));
  SetLoading(false);
}

void MonsterInfoWindowWidget::SetLoading(bool isLoading) {
  SetActive(_loadingimg, isLoading);
  if (_canvasGroup) _canvasGroup->interactable = !isLoading;
}

void MonsterInfoWindowWidget::FinalizeWidget() {
  model_.Release();
  Widget::FinalizeWidget();
}
