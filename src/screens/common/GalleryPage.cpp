#include "screens/common/GalleryPage.h"

#include "engine/Time.h"

#include <cmath>
#include <fmt/format.h>

ComponentParts GalleryPage::Parts() {
  static constexpr Member fields[] = {
      MEMBER(GalleryPage, countText), MEMBER(GalleryPage, volumeText), MEMBER(GalleryPage, nameText),
      MEMBER(GalleryPage, volume),    MEMBER(GalleryPage, name),       MEMBER(GalleryPage, speeds),
      MEMBER(GalleryPage, numbers),   MEMBER(GalleryPage, loading),    MEMBER(GalleryPage, dancer)};
  static constexpr NamedOperation operations[] = {OPERATION(GalleryPage, OnCount)};
  return {fields, operations};
}

void GalleryPage::OnCount() { SetText(countText, fmt::format("Clicked {} times", ++count_)); }

void GalleryPage::OnStarted() {
  const Ref<ToggleGroup> group = Host()->GetOrAdd<ToggleGroup>();
  for (const Ref<Toggle>& speed : speeds) speed->group = group;
  if (!speeds.empty()) speeds[0]->Set(true);
  if (volume) {
    volume->onValueChanged.Add({this, [this](float value) { SetText(volumeText, fmt::format("{:.0f} %", value)); }});
    volume->SetBounds(0, 100);
    volume->Set(65);
  }
  if (name) {
    name->onValueChanged.Add({this, [this](std::string text) { SetText(nameText, fmt::format("Hello, {}!", text)); }});
  }
  if (numbers) {
    numbers->SetContents(1000, [](const Ref<SceneObject>& row, int index) {
      SetText(row->GetBelow<Text>(Visit::All), fmt::format("Row {}", index + 1));
    });
  }
}

void GalleryPage::Update() {
  const auto seconds = static_cast<float>(Time().sinceStart);
  if (loading) loading->fillAmount = std::fmod(seconds, 3.f) / 3;
  if (dancer) dancer->SetLocalRotation(FromEuler({0, 0, 20 * std::sin(seconds * 3)}));
}
