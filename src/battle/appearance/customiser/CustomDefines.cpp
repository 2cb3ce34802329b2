/*
 * Collects sample face poses from tagged scene objects, one slot for each face region, and lists
 * the fields of CustomResources. Init gives each slot its region and has to run before SetData,
 * which reads the region to load from the slot itself.
 */
#include "battle/appearance/customiser/CustomDefines.h"

#include "core/util/Extension.h"

void CustomRadom::Init() {
  randomData = {};
  for (std::size_t i = 0; i < randomData.size(); ++i) randomData[i].region = static_cast<RANDOM_REGION>(i);
}

void CustomRadom::SetData() {
  for (const RandomData& data : randomData) SetData(data.region);
}

void CustomRadom::SetData(RANDOM_REGION region) {
  // In the order of RANDOM_REGION, because the region's value is the index.
  constexpr std::string_view tags[] = {"TopHead", "DownHead", "Eyes", "Nose", "Cheek"};
  const auto index = static_cast<std::size_t>(region);
  if (index >= randomData.size()) return;
  const std::vector<Ref<SceneObject>> samples = FindObjectsByTag(tags[index]);
  if (samples.empty()) return;
  randomData[index].datalist.clear();
  for (const Ref<SceneObject>& sample : samples)
    Extension::Set(*randomData[index].datalist.emplace_back(std::make_shared<Custom::TransformData>()), sample);
}

ComponentParts CustomResources::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CustomResources, faceTexture, uiFaceSkin, uiFacePreset, maskMaterial, faceObjects);
  return {fields};
}
