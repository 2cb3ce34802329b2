/*
 * Covers the game with a picture, field texts and a tip while something loads, and switches the
 * battle camera off meanwhile. InitializeWidget() sets all this up; Hide() only starts the fade,
 * which Update() carries on and finishes by switching the camera back on and ending the widget.
 * LoadingProgress is separate: two independent flags decide which of its signs are seen.
 */
#include "ui/messages/LoadingWidget.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "tables/LoadingTipTable.h"
#include "ui/UIExtension.h"

#include <algorithm>

static constexpr Member imageMembers[] = MEMBERS(LoadingImageInfoSet, LevelPath, picture);
constinit const Type LoadingImageInfoSet::type = StructType<LoadingImageInfoSet>(imageMembers);

// Nobody sees the battle behind it.
static void ShowBattle(bool shown) {
  const IngameManager* const battle = Level::IngameManager();
  if (battle && battle->PlayerCamera) SetEnabled(battle->PlayerCamera->Host()->Get<Camera>(), shown);
}

ComponentParts LoadingWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(LoadingWidget, FieldNameText, FieldInformationText, FieldTipText,
                                             LoadingImageInfos, AreaPicture, _Maxdelaytime, FadeoutTicks);
  return {fields, {}};
}

void LoadingWidget::InitializeWidget(const Value& data) {
  // Loading may begin again during a fade; without this, Update() would go on and close the new
  // picture.
  isHiding_ = false;
  Clear();
  ShowBattle(false);
  const auto* const loading = data.Get<LoadingData>();
  const auto field = loading ? loading->field : nullptr;
  if (field) {
    SetText(FieldNameText, field->FieldName);
    SetText(FieldInformationText, field->Description);
  }
  ShowTip();
  // Picture 0 is for the time before the game's tables are there, or when the caller asks for it;
  // otherwise 1 is the general one.
  const bool isFirst = !Global::DataManager()->GameDataTable() || (loading && loading->showsImage);
  ShowPicture(field ? field->Area_Image : "", isFirst ? 0 : 1);
  Fade(1);
  Widget::InitializeWidget(data);
}

void LoadingWidget::ShowTip() {
  using Tip = TBL::LoadingTipTable::LoadingTipTable;
  const int count = static_cast<int>(Tip::Count());
  // Without tips the text stays empty, as Clear() left it.
  if (count == 0) return;
  const auto index = static_cast<std::size_t>(World::Current().sharedRandom.Between(0, count));
  SetText(FieldTipText, Tip::All()[index]->LoadingTip);
}

// That of the field, or else a general one.
void LoadingWidget::ShowPicture(const std::string& area, int general) {
  auto picture = std::ranges::find(LoadingImageInfos, area, &LoadingImageInfoSet::LevelPath);
  // An empty area must not match a picture whose LevelPath is empty. An area without a picture of
  // its own in the list is tried as a sprite resource, and the texture, emptied beforehand, tells
  // whether that worked.
  if (area.empty() || picture == LoadingImageInfos.end()) {
    if (AreaPicture) AreaPicture->texture = nullptr;  // that of the last field
    UIExtension::ImageExtension::SetSpriteResource(AreaPicture, area);
    if (AreaPicture && AreaPicture->texture) return SetActive(AreaPicture, true);
    // The list may be too short: with one picture, general 1 shows none.
    if (general >= std::ssize(LoadingImageInfos)) return;
    picture = LoadingImageInfos.begin() + general;
  }
  SetActive(picture->picture, true);
}

void LoadingWidget::Clear() {
  for (const Ref<Text>& text : {FieldNameText, FieldInformationText, FieldTipText}) SetText(text, "");
  for (const LoadingImageInfoSet& image : LoadingImageInfos) SetActive(image.picture, false);
  SetActive(AreaPicture, false);
}

void LoadingWidget::Fade(float alpha) { Host()->GetOrAdd<CanvasGroup>()->alpha = alpha; }

void LoadingWidget::Hide() {
  isHiding_ = true;
  hidingTime_ = 0;
  hidingSteps_ = 0;
}

void LoadingWidget::Update() {
  if (!isHiding_) return;
  // The fade ends at the step count or the time limit, whichever comes first, so slow frames can't
  // drag it out. With FadeoutTicks 4 the alpha goes 1, 0.75, 0.5, 0.25, and the next update closes
  // the widget. With 0 this branch is skipped, and so is the division.
  if (hidingSteps_ < FadeoutTicks && hidingTime_ < _Maxdelaytime) {
    Fade(1 - static_cast<float>(hidingSteps_) / static_cast<float>(FadeoutTicks));
    ++hidingSteps_;
    hidingTime_ += Time().delta;
    return;
  }
  isHiding_ = false;
  ShowBattle(true);
  Clear();
  Widget::FinalizeWidget();
  // Full alpha again, as the fade has left the canvas group nearly transparent.
  Fade(1);
}

ComponentParts LoadingProgress::Parts() {
  static constexpr Member fields[] = MEMBERS(LoadingProgress, LoadingProgressImg, NetworkCommunicationImg);
  static constexpr NamedOperation operations[] = {OPERATION(LoadingProgress, OnLoadingProgress),
                                                  OPERATION(LoadingProgress, OnNetworkCommunication)};
  return {fields, operations};
}

void LoadingProgress::OnLoadingProgress(bool ison) {
  isLoading_ = ison;
  Show();
}

void LoadingProgress::OnNetworkCommunication(bool ison) {
  isCommunicating_ = ison;
  Show();
}

void LoadingProgress::Show() {
  SetActive(LoadingProgressImg, isLoading_);
  SetActive(NetworkCommunicationImg, isCommunicating_);
  // The host stays while either is going on, so the end of one doesn't hide the other's sign.
  SetActive(Host(), isLoading_ || isCommunicating_);
}
