#include "ui/messages/LoadingWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "tables/LoadingTipTable.h"

#include <algorithm>

static constexpr Member imageMembers[] = {MEMBER(LoadingImageInfoSet, LevelPath), MEMBER(LoadingImageInfoSet, picture)};
constinit const Type LoadingImageInfoSet::type = StructType<LoadingImageInfoSet>(imageMembers);

ComponentParts LoadingWidget::Parts() {
  static constexpr Member fields[] = {MEMBER(LoadingWidget, FieldNameText), MEMBER(LoadingWidget, FieldInformationText),
                                      MEMBER(LoadingWidget, FieldTipText),  MEMBER(LoadingWidget, LoadingImageInfos),
                                      MEMBER(LoadingWidget, _Maxdelaytime), MEMBER(LoadingWidget, FadeoutTicks)};
  return {fields, {}};
}

void LoadingWidget::InitializeWidget(const Value& data) {
  isHiding_ = false;
  Clear();
  const auto* const loading = data.Get<LoadingData>();
  if (const auto field = loading ? loading->field : nullptr) {
    const auto picture = std::ranges::find(LoadingImageInfos, field->Area_Image, &LoadingImageInfoSet::LevelPath);
    if (picture != LoadingImageInfos.end()) SetActive(picture->picture, true);
    SetText(FieldNameText, field->FieldName);
    SetText(FieldInformationText, field->Description);
    using Tip = TBL::LoadingTipTable::LoadingTipTable;
    if (const int count = static_cast<int>(Tip::Count())) {
      SetText(FieldTipText,
              Tip::All()[static_cast<std::size_t>(World::Current().random.Between(0, count))]->LoadingTip);
    }
  } else {
    const bool isFirst = !Global::DataManager()->GameDataTable() || (loading && loading->showsImage);
    const std::size_t index = isFirst ? 0 : 1;
    if (index < LoadingImageInfos.size()) SetActive(LoadingImageInfos[index].picture, true);
  }
  Fade(1);
  Widget::InitializeWidget(data);
}

void LoadingWidget::Clear() {
  for (const Ref<Text>& text : {FieldNameText, FieldInformationText, FieldTipText}) SetText(text, "");
  for (const LoadingImageInfoSet& image : LoadingImageInfos) SetActive(image.picture, false);
}

void LoadingWidget::Fade(float alpha) { Host()->GetOrAdd<CanvasGroup>()->alpha = alpha; }

void LoadingWidget::Hide() {
  isHiding_ = true;
  hidingTime_ = 0;
  hidingSteps_ = 0;
}

void LoadingWidget::Update() {
  if (!isHiding_) return;
  if (hidingSteps_ < FadeoutTicks && hidingTime_ < _Maxdelaytime) {
    Fade(1 - static_cast<float>(hidingSteps_) / static_cast<float>(FadeoutTicks));
    ++hidingSteps_;
    hidingTime_ += Time().delta;
    return;
  }
  isHiding_ = false;
  Clear();
  Widget::FinalizeWidget();
  Fade(1);
}

ComponentParts LoadingProgress::Parts() {
  static constexpr Member fields[] = {MEMBER(LoadingProgress, LoadingProgressImg),
                                      MEMBER(LoadingProgress, NetworkCommunicationImg)};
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
  SetActive(Host(), isLoading_ || isCommunicating_);
}
