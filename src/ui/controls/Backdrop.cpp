/*
 * Puts the picture of a table row behind a page, lit for day or night as the row says, and hands
 * that picture to the canvas above it.
 */
#include "ui/controls/Backdrop.h"

#include "engine/graphics/Light.h"
#include "engine/widgets/Canvas.h"
#include "player/MonsterHunt.h"
#include "ui/UIExtension.h"

ComponentParts Backdrop::Parts() {
  static constexpr Member fields[] = MEMBERS(Backdrop, picture, area);
  return {fields, {}};
}

void Backdrop::Show(int areaGroup) {
  area = areaGroup;
  const auto field = UIExtension::Table::FieldInfo::Function::GetFieldinfo(areaGroup);
  SetActive(picture, false);  // its light appears with it
  if (picture && field) {
    constexpr int kNight = 1;  // places without one are bright at any hour
    UIExtension::ImageExtension::SetSpriteResource(picture, field->Area_Image);
    picture->Host()->GetOrAdd<SceneLight>()->preset = field->AreaType == kNight ? "night" : "day";
    SetActive(picture, true);
  }
  // The canvas is given the picture even when no row was found; it is inactive then, so nothing is
  // drawn from it.
  if (const Ref<Canvas> page = Host()->GetAbove<Canvas>()) page->backdrop = picture;
}
