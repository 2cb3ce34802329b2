/*
 * Packs looks into text and back, and moves bones by lists of transforms. Saving writes the record
 * to a protocol stream, compresses it with bzip2 and encodes it as Base64; loading undoes these
 * steps in reverse order. Separately, LoadTransformData_TextAsset reads transforms from a text of
 * the content, in the form that DataSetting applies to the controllers below an object.
 */
#include "base/Bytes.h"
#include "base/Bzip2.h"
#include "base/Encoding.h"
#include "battle/appearance/customiser/BoneController.h"
#include "battle/appearance/customiser/CustomCharacterInfo.h"
#include "core/DataManager.h"
#include "core/ResourceManager.h"
#include "core/util/StringUtil.h"
#include "core/util/Utility.h"
#include "network/NetworkManager.h"
#include "protocol/Characters.h"
#include "rpc/invocation/StoredObjects.h"

// Bounds both the encoded text and the unpacked bytes, since a short packed text can unpack to a
// very long one.
static constexpr std::size_t kLongest = 1 << 20;

std::string CustomDataManager::SaveCustomData(int, const std::shared_ptr<Custom::CustomData>& cd) {
  const auto& tables = Global::DataManager()->GameDataTable();
  if (!tables || !tables->m_t_character) return "";
  Rpc::OutputStreamI stream(Global::NetworkManager()->Communicator());
  stream.writeObject(cd.get());
  stream.writePendingObjects();
  // Comes after the writing, so the old choices stay if that throws.
  tables->m_t_character->customize_data = {0, 0};
  return ToBase64(Bzip2::Compress(stream.finished()));
}

bool CustomDataManager::LoadCustomData(std::string_view customData, std::shared_ptr<Custom::CustomData>& cd) {
  if (customData.empty()) return false;
  if (customData.size() > kLongest) throw DataError("The stored look is too long.");
  std::vector<std::uint8_t> bytes = Bzip2::Decompress(FromBase64(customData), kLongest);
  // Counts as no look rather than a damaged one, and `cd` stays as it was.
  if (bytes.size() == 1) return false;
  Rpc::InputStreamI stream(Global::NetworkManager()->Communicator(), std::move(bytes));
  std::shared_ptr<Rpc::Object> object;
  stream.readObject(object);
  stream.readPendingObjects();
  cd = std::dynamic_pointer_cast<Custom::CustomData>(object);
  return true;
}

void CustomDataManager::DataSetting(const std::vector<std::shared_ptr<Custom::TransformData>>& listTransformDatas,
                                    const Ref<SceneObject>& target) {
  for (const Ref<BoneController>& controller : target->GetAllBelow<BoneController>()) {
    const Ref<SceneObject> object = controller->Host();
    // The first entry of a name wins, and the search reads through the pointers, so none may be
    // null. A controller without an entry keeps its place.
    const auto found = std::ranges::find(listTransformDatas, object->Name(), &Custom::TransformData::boneName);
    if (found == listTransformDatas.end()) continue;
    const Custom::TransformData& to = **found;
    Utility::SetLocalTransform(object, {to.localPosX, to.localPosY, to.localPosZ},
                               FromEuler({to.localEulerX, to.localEulerY, to.localEulerZ}),
                               {to.localScaleX, to.localScaleY, to.localScaleZ});
  }
}

void CustomDataManager::LoadTransformData_TextAsset(std::vector<std::shared_ptr<Custom::TransformData>>& listData,
                                                    std::string_view fileName) {
  const auto asset = Global::ResourceManager()->LoadAsset<TextAsset>(fileName, false);
  if (!asset) return;
  // The order of the numbers in the text, after name and tag: place, size, then angles.
  constexpr float Custom::TransformData::* numbers[] = {
      &Custom::TransformData::localPosX,   &Custom::TransformData::localPosY,   &Custom::TransformData::localPosZ,
      &Custom::TransformData::localScaleX, &Custom::TransformData::localScaleY, &Custom::TransformData::localScaleZ,
      &Custom::TransformData::localEulerX, &Custom::TransformData::localEulerY, &Custom::TransformData::localEulerZ};
  const std::vector<std::string> values = StringUtil::Split(asset->text, ",");
  // Collected apart, so that a bad number, which throws, leaves the caller's list unchanged.
  std::vector<std::shared_ptr<Custom::TransformData>> read;
  // Takes whole groups of eleven only: of 25 values two groups are read, at 0 and 11, and the last
  // three are ignored.
  for (std::size_t at = 0; at + 2 + std::size(numbers) <= values.size(); at += 2 + std::size(numbers)) {
    const auto& data = read.emplace_back(std::make_shared<Custom::TransformData>());
    data->boneName = values[at];
    data->tag = values[at + 1];
    for (std::size_t i = 0; i < std::size(numbers); ++i) (*data).*numbers[i] = ReadStoredNumber(values[at + 2 + i]);
  }
  // Added behind what the list already has, so for DataSetting an earlier entry of the same name
  // comes first.
  listData.insert(listData.end(), read.begin(), read.end());
}
