#pragma once
#include "core/util/Extension.h"
#include "engine/graphics/Renderer.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The look that a player has given a character, on that character: its skin, its volume and the shape of its face. It
// can be kept as text, and come back from there. The customiser adds it.
class CustomCharacterInfo : public Component {
 public:
  void Initialize();
  void Deinitialize();

  const Ref<SkinnedRenderer>& FaceMeshRenderer() const { return face_; }
  const Ref<Material>& FaceMaskMaterial() const { return maskMaterial_; }
  const std::shared_ptr<Custom::CustomData>& CustomData() const { return data_; }
  float BodyVolume() const { return data_->customBodyVolum; }
  int FaceTextureIndex() const { return data_->customSkinTypeIndex; }
  int SkinColorIndex() const { return data_->customSkinColorIndex; }
  Color SkinColor() const { return Extension::Get(*data_->customSkinColor); }
  const Color& SkinHsvColor() const { return skinHsvColor_; }  // hue, saturation and value, each up to 1
  void SetFaceMaskRenderingEnable(bool enabled) { SetActive(mask_, enabled); }

  void UpdateBodyVolume(float shrinkValue);
  void UpdateFaceTexture(int textureIndex);
  void UpdateBoneTMs(const std::string& text);
  void UpdatePreset(int presetIndex);
  void UpdateSkinHsvColor(int colorIndex, const Color& hsvColor);
  void SetTransformData();
  // Throws DataError for a damaged look, and then nothing has changed.
  bool ApplyCustomData(const std::shared_ptr<Custom::CustomData>& customData);

  std::string MakeCompressedXmlString();
  // False for what is no look, or a newer one. Throws DataError for damaged text. Neither changes anything.
  bool LoadCompressedXmlString(std::string_view xmlString);
  std::string MakeXmlString1();

 private:
  std::shared_ptr<Custom::CustomData> data_;
  Ref<SkinnedRenderer> face_, body_;
  Ref<SceneObject> mask_;
  Ref<Material> maskMaterial_;
  Ref<Mesh> ownMesh_;
  Color skinHsvColor_;
};

// Looks in the protocol's encoding, packed.
struct CustomDataManager {
  // Gives the text. The player's record forgets the choices that it had instead.
  static std::string SaveCustomData(int characterID, const std::shared_ptr<Custom::CustomData>& cd);
  // Throws DataError or Rpc::MarshalException for damaged text.
  static bool LoadCustomData(std::string_view customData, std::shared_ptr<Custom::CustomData>& cd);
  // Moves the bone controllers below the target, each by the first entry of its name.
  static void DataSetting(const std::vector<std::shared_ptr<Custom::TransformData>>& listTransformDatas,
                          const Ref<SceneObject>& target);
  // Adds those of a text of the content, eleven values each with commas between.
  static void LoadTransformData_TextAsset(std::vector<std::shared_ptr<Custom::TransformData>>& listData,
                                          std::string_view fileName);
};

// Throws DataError for what is no finite number.
float ReadStoredNumber(std::string_view text);
