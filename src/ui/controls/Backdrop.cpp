#include "ui/controls/Backdrop.h"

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
  if (field) UIExtension::ImageExtension::SetSpriteResource(picture, field->Area_Image);
  SetActive(picture, field != nullptr);
  if (const Ref<Canvas> page = Host()->GetAbove<Canvas>()) page->backdrop = picture;
}
