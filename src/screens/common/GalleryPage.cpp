/*
 * Runs a page of sample widgets. OnStarted wires the toggles, the slider, the input field and both
 * lists, the operations named in Parts change the texts, the drawer and the debug flag, and Update
 * moves the rest by the clock.
 */
#include "screens/common/GalleryPage.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"

#include <cmath>
#include <fmt/format.h>

ComponentParts GalleryPage::Parts() {
  static constexpr Member fields[] = MEMBERS(GalleryPage, countText, volumeText, nameText, volume, name, speeds,
                                             numbers, loading, dancer, bag, picture, drawer, drawerText);
  static constexpr NamedOperation operations[] = {OPERATION(GalleryPage, OnCount), OPERATION(GalleryPage, OnDrawer),
                                                  OPERATION(GalleryPage, OnDrawerOpen),
                                                  OPERATION(GalleryPage, OnDebug)};
  return {fields, operations};
}

void GalleryPage::OnCount() { SetText(countText, fmt::format("Clicked {} times", ++count_)); }

void GalleryPage::OnDrawer() {
  // One hash serves for reading and writing the flag, so each call turns the drawer the other way.
  const std::int32_t isOpen = NameHash("isopen");
  SetText(drawerText, "On its way");
  SetBool(drawer, isOpen, !GetBool(drawer, isOpen));
}

void GalleryPage::OnDrawerOpen() { SetText(drawerText, "It has come."); }

void GalleryPage::OnDebug() { isDebugging_ = !isDebugging_; }

// A picture that no file holds: an evening sky.
static Ref<Texture> MakePicture() {
  const Ref<Texture> texture = CreateAsset<Texture>("Evening");
  texture->width = 64, texture->height = 16;
  for (int y = 0; y < texture->height; ++y) {
    for (int x = 0; x < texture->width; ++x) {
      // Scatters stars over rows 0 to 8: x = 4, y = 1 gives 28 + 13 = 41 and so a star.
      const bool isStar = (x * 7 + y * 13) % 41 == 0 && y < 9;
      const int warm = y * 14;
      // The last row has y = 15 and warm = 210, which makes red 250, so each part still fits into
      // a byte.
      const int parts[] = {isStar ? 250 : 40 + warm, isStar ? 240 : 36 + warm / 2, isStar ? 200 : 96 - y, 255};
      for (const int part : parts) texture->pixels.push_back(static_cast<std::uint8_t>(part));
    }
  }
  return texture;
}

void GalleryPage::OnStarted() {
  const Ref<ToggleGroup> group = Host()->GetOrAdd<ToggleGroup>();
  for (const Ref<Toggle>& speed : speeds) speed->group = group;
  if (!speeds.empty()) speeds[0]->Set(true);
  if (volume) {
    // The handler comes before the bounds and the value, so that a change they cause can reach the
    // text.
    volume->onValueChanged.Add({this, [this](float value) { SetText(volumeText, fmt::format("{:.0f} %", value)); }});
    volume->SetBounds(0, 100);
    volume->Set(65);
  }
  if (name) {
    name->onValueChanged.Add({this, [this](std::string text) { SetText(nameText, fmt::format("Hello, {}!", text)); }});
  }
  if (picture) picture->texture = MakePicture();
  if (bag) {
    bag->SetContents(50, [](const Ref<SceneObject>& item, int index) {
      SetText(item->GetBelow<Text>(Visit::All), std::to_string(index + 1));
    });
  }
  if (numbers) {
    numbers->SetContents(1000, [](const Ref<SceneObject>& row, int index) {
      SetText(row->GetBelow<Text>(Visit::All), fmt::format("Row {}", index + 1));
    });
  }
}

void GalleryPage::Update() {
  if (isDebugging_) Global::LogManager()->DrawGUI();
  const auto seconds = static_cast<float>(Time().sinceStart);
  // Fills up every three seconds and starts over: at 7.5 seconds the remainder is 1.5 and the
  // image is half full.
  if (loading) loading->fillAmount = std::fmod(seconds, 3.f) / 3;
  if (dancer) dancer->SetLocalRotation(FromEuler({0, 0, 20 * std::sin(seconds * 3)}));
}
