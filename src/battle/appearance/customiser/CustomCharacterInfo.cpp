/*
 * Keeps the look of a character in one record and passes each change on to the renderers of face
 * and body, or to the customiser for the bones. Initialize has to come first, since it makes the
 * record that the update methods write to without a check. To store a look, the shape is fetched
 * from the customiser, written as XML and compressed. Loading goes the other way: the text is
 * unpacked and parsed into a new record, and only a complete one is applied.
 */
#include "battle/appearance/customiser/CustomCharacterInfo.h"

#include "base/Bytes.h"
#include "base/Numbers.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/customiser/CharacterCustomizer.h"
#include "battle/character/Character.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "core/util/Utility.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <expat.h>
#include <fmt/format.h>
#include <map>

static CharacterCustomizer* Customizer() { return Global::GameManager()->CharacterCustomizer; }

static const CharacterCustomizerAsset* Content() { return Customizer() ? Customizer()->Asset().Get() : nullptr; }

float ReadStoredNumber(std::string_view text) {
  const std::optional<float> number = Numbers::Read<float>(text);
  // Infinity and NaN are refused too, so that none gets into a colour, a volume or a bone.
  if (!number || !std::isfinite(*number)) throw DataError(fmt::format("'{}' is no number.", text));
  return *number;
}

// ---- The parts of the character

void CustomCharacterInfo::Initialize() {
  // Removes the mask of an earlier call, or a second one would lie over the face.
  Deinitialize();
  data_ = std::make_shared<Custom::CustomData>();
  data_->customSkinColor = std::make_shared<Custom::CustomColor>();
  Extension::Set(*data_->customSkinColor, {1, 1, 1, 1});
  skinHsvColor_ = {0, 0, 1, skinHsvColor_.a};
  const Ref<Character> character = Host()->Get<Character>();
  if (!character) return;
  for (const CharacterPartInfo& part : character->Part->characterPartInfos) {
    std::string name = part.partName;
    // Names are compared in lower case. The letter is taken as unsigned because tolower is
    // undefined for negative values.
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    const Ref<SkinnedRenderer> renderer = part.partObject ? part.partObject->GetBelow<SkinnedRenderer>() : nullptr;
    const auto isA = [&](const char* kind) { return name.find(kind) != std::string::npos; };
    if (!renderer) continue;
    // "face" is looked for first, and "hair" rules out a body, so a part named "Hair_Body" is
    // neither. If several parts match, the last one stays.
    if (isA("face")) {
      face_ = renderer;
    } else if (!isA("hair") && isA("body")) {
      body_ = renderer;
    }
  }
  // Without a material for the mask the look still works, as both renderers are already set; there
  // is just no mask.
  if (!face_ || !Content() || Content()->RenderingData.ConstraintMaskMaterial.empty()) return;
  // The mask is a copy of the face in the same place, drawn with its own material only. It stays
  // hidden until SetFaceMaskRenderingEnable shows it.
  mask_ = Instantiate(face_->Host(), face_->Host()->Position(), face_->Host()->Rotation(), Host());
  mask_->SetName(mask_->Name() + "Mask");
  mask_->SetLayer(CharacterCustomizer::SceneViewLayer);
  const Ref<SkinnedRenderer> renderer = mask_->Get<SkinnedRenderer>();
  maskMaterial_ = CreateAsset<Material>("FaceMask");
  maskMaterial_->shader = Content()->RenderingData.ConstraintMaskMaterial;
  maskMaterial_->blend = Blend::Alpha;
  maskMaterial_->values.Set("mainTexture", Content()->RenderingData.ConstraintMaskAtlasTexture);
  renderer->sharedMaterials = {maskMaterial_};
  renderer->castsShadows = false;
  SetActive(mask_, false);
}

// The record stays, so the look can still be read afterwards.
void CustomCharacterInfo::Deinitialize() {
  face_ = body_ = nullptr;
  Destroy(mask_);
  Destroy(maskMaterial_);
}

void CustomCharacterInfo::UpdateBodyVolume(float shrinkValue) {
  data_->customBodyVolum = shrinkValue;
  if (body_) body_->values.Set("_Shrink", shrinkValue);
}

// The index is kept even if no picture is found; the face then keeps the texture it has.
void CustomCharacterInfo::UpdateFaceTexture(int textureIndex) {
  data_->customSkinTypeIndex = textureIndex;
  const Ref<Texture> picture = Content() ? Content()->GetSkinTexture(textureIndex) : nullptr;
  if (face_ && picture) face_->values.Set("mainTexture", picture);
}

// A face of the reference's build keeps its present shape, as a mesh of its own.
void CustomCharacterInfo::UpdateBoneTMs(const std::string& text) {
  const Ref<Mesh> reference = Content() ? Content()->RenderingData.SkinningReferenceMesh : nullptr;
  const Ref<Mesh> mesh = face_ ? face_->mesh : nullptr;
  // Only the numbers of vertices and triangle entries are compared with the reference. A face that
  // differs in either is shaped through its bones by the customiser, which throws for damaged
  // text.
  if (!reference || !mesh || mesh->vertices.size() != reference->vertices.size() ||
      mesh->triangles.size() != reference->triangles.size()) {
    if (Customizer()) Customizer()->ApplyBoneTMs(text);
    return;
  }
  const Ref<Mesh> baked = CreateAsset<Mesh>(mesh->Name() + "_custom");
  Bake(*mesh, face_->bones, *face_->Host(), *baked);
  // The weights belong to the vertices by their order, hence the check of the counts above. The
  // bind poses are still those of the face's own mesh.
  baked->boneWeights = reference->boneWeights;
  baked->bindPoses = mesh->bindPoses;
  baked->Changed();
  face_->mesh = baked;
  // Destroys the mesh baked by the call before, once the renderer has the new one. The mesh that
  // the face came with is never held here, so it survives.
  Destroy(std::exchange(ownMesh_, baked));
}

void CustomCharacterInfo::UpdatePreset(int presetIndex) {
  // Content exists only with a customiser, so the call below needs no check of its own.
  if (!Content() || presetIndex < 0 || presetIndex > 2) return;
  const CharacterCustomizerRenderingData& data = Content()->RenderingData;
  Customizer()->ApplyPreset(presetIndex == 2 ? data.Preset2 : presetIndex == 1 ? data.Preset1 : data.Preset0);
}

// ---- Colours

static Color ToHsv(const Color& color) {
  // Hue, saturation and value go into r, g and b. Orange (1, 0.5, 0) has value 1, range 1 and hue
  // 0.5 / 6, about 0.083.
  const float value = std::max({color.r, color.g, color.b}), range = value - std::min({color.r, color.g, color.b});
  // A grey has no hue, and the divisions below would be by zero.
  if (range <= 0) return {0, 0, value, 0};
  const float hue = value == color.r   ? (color.g - color.b) / range
                    : value == color.g ? 2 + (color.b - color.r) / range
                                       : 4 + (color.r - color.g) / range;
  // With red the largest and more blue than green the hue is negative, and Repeat brings it back
  // into the circle: (1, 0, 0.5) gives -0.083, so 0.917.
  return {Repeat(hue / 6, 1), range / value, value, 0};
}

static Color FromHsv(const Color& hsv) {
  // Each channel is the same curve, shifted around the circle of six. For hue 1/12 with full
  // saturation and value, `at` is 5.5, 3.5 and 1.5, which gives 1, 0.5 and 0: orange again. Alpha
  // is always 1.
  const auto part = [&](float from) {
    const float at = Repeat(from + hsv.r * 6, 6);
    return hsv.b * (1 - hsv.g * Clamp01(std::min(at, 4 - at)));
  };
  return {part(5), part(3), part(1), 1};
}

void CustomCharacterInfo::UpdateSkinHsvColor(int colorIndex, const Color& hsvColor) {
  // Kept as given, because the hue of a grey couldn't be got back from its colour.
  skinHsvColor_ = hsvColor;
  const Color color = FromHsv(hsvColor);
  if (const Ref<Character> character = Host()->Get<Character>()) character->Part->VariationColor = color;
  Extension::Set(*data_->customSkinColor, color);
  data_->customSkinColorIndex = colorIndex;
  for (const Ref<SkinnedRenderer>& part : {face_, body_}) {
    if (part) part->values.SetColor("_SkinColor", color);
  }
}

// ---- As text

void CustomCharacterInfo::SetTransformData() {
  if (data_) data_->listTransform = Customizer() ? Customizer()->SaveBoneTMs() : "";
}

bool CustomCharacterInfo::ApplyCustomData(const std::shared_ptr<Custom::CustomData>& customData) {
  if (!customData || !customData->customSkinColor) throw DataError("The stored look has no colour.");
  UpdateBoneTMs(customData->listTransform);  // first, since it may refuse
  // The record is shared with the caller, not copied: later changes, and the colour written back
  // below, go into it.
  data_ = customData;
  UpdateBodyVolume(data_->customBodyVolum);
  UpdateSkinHsvColor(data_->customSkinColorIndex, ToHsv(Extension::Get(*data_->customSkinColor)));
  UpdateFaceTexture(data_->customSkinTypeIndex);
  return true;
}

std::string CustomCharacterInfo::MakeXmlString1() {
  // Brings the record up to date with the bones before it is written.
  SetTransformData();
  const Color color = SkinColor();
  std::string shape;  // names of bones are all that could need it
  for (const char letter : data_->listTransform)
    shape += letter == '&' ? "&amp;" : letter == '<' ? "&lt;" : letter == '>' ? "&gt;" : std::string(1, letter);
  // The attribute names must match those that LoadXml1 asks for. Numbers have seven significant
  // digits, so a third becomes 0.3333333. A look without a shape closes its tag at once.
  return fmt::format(R"(<?xml version="1.0" encoding="utf-16"?><CustomData Version="1" SkinId="{}" SkinColorId="{}" )"
                     R"(SkinColor="{:.7G},{:.7G},{:.7G},{:.7G}" BodyVolume="{:.7G}"{})",
                     FaceTextureIndex(), SkinColorIndex(), color.r, color.g, color.b, color.a, BodyVolume(),
                     shape.empty() ? " />" : fmt::format(">{}</CustomData>", shape));
}

std::string CustomCharacterInfo::MakeCompressedXmlString() { return Utility::Compress(MakeXmlString1()); }

namespace {

// The elements "CustomData" of a document, as one.
struct CustomElement {
  int count = 0, depth = 0;     // the second within one
  XML_Parser parser = nullptr;  // only while it is read
  std::map<std::string, std::string, std::less<>> attributes;
  std::string text;

  void Begin(std::string_view name, const char** values) {
    const bool isOurs = name == "CustomData";
    count += isOurs;
    // Elements inside ours count as well, so that each End has its match. In
    // <a><CustomData><b/></CustomData></a> the depth goes 0, 1, 2, 1, 0 and stays 0 at the end of
    // a.
    depth += isOurs || depth > 0;
    // Expat lists names and values in turn, with a null at the end.
    for (; isOurs && *values; values += 2) attributes[values[0]] = values[1];
  }
  void End() { depth -= depth > 0; }
  int Whole(std::string_view name, int otherwise) const {
    const auto found = attributes.find(name);
    if (found == attributes.end()) return otherwise;
    if (const auto number = Numbers::Read<int>(found->second)) return *number;
    throw DataError(fmt::format("The look's {} is no number.", name));
  }
};

// A document type could grow without end: it ends the reading.
CustomElement ReadXml(std::string_view text) {
  // Whatever encoding it claims, it is text of ours.
  const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser(XML_ParserCreate("UTF-8"), XML_ParserFree);
  CustomElement element;
  // The handlers get only the element, and the one for document types needs the parser to stop it.
  element.parser = parser.get();
  XML_SetUserData(parser.get(), &element);
  XML_SetElementHandler(
      parser.get(),
      [](void* to, const char* name, const char** values) { static_cast<CustomElement*>(to)->Begin(name, values); },
      [](void* to, const char*) { static_cast<CustomElement*>(to)->End(); });
  // Expat may deliver one text in several pieces, none ended by a zero, so they are appended by
  // size.
  XML_SetCharacterDataHandler(parser.get(), [](void* to, const char* part, int size) {
    auto& read = *static_cast<CustomElement*>(to);
    if (read.depth > 0) read.text.append(part, static_cast<std::size_t>(size));
  });
  XML_SetStartDoctypeDeclHandler(parser.get(), [](void* to, const char*, const char*, const char*, int) {
    XML_StopParser(static_cast<CustomElement*>(to)->parser, false);
  });
  // The whole text goes in as the final piece, so a document that breaks off is an error, as is
  // one stopped by the handler above.
  if (XML_Parse(parser.get(), text.data(), static_cast<int>(text.size()), true) != XML_STATUS_OK)
    throw DataError("The stored look is damaged.");
  // The parser is freed on return, and the element outlives it.
  element.parser = nullptr;
  return element;
}

// What the element lacks stays as a new look has it.
std::shared_ptr<Custom::CustomData> LoadXml1(const CustomElement& element) {
  const auto data = std::make_shared<Custom::CustomData>();
  data->customSkinTypeIndex = element.Whole("SkinId", 0);
  data->customSkinColorIndex = element.Whole("SkinColorId", 0);
  Color color{1, 1, 1, 1};
  const auto parts = element.attributes.find("SkinColor"), volume = element.attributes.find("BodyVolume");
  if (parts != element.attributes.end()) {
    const std::vector<std::string> of = StringUtil::Split(parts->second, ",");
    // A list of any other length leaves the colour white, but a bad number among four throws.
    if (of.size() == 4)
      color = {ReadStoredNumber(of[0]), ReadStoredNumber(of[1]), ReadStoredNumber(of[2]), ReadStoredNumber(of[3])};
  }
  data->customSkinColor = std::make_shared<Custom::CustomColor>();
  Extension::Set(*data->customSkinColor, color);
  if (volume != element.attributes.end()) data->customBodyVolum = ReadStoredNumber(volume->second);
  data->listTransform = element.text;
  return data;
}

}  // namespace

bool CustomCharacterInfo::LoadCompressedXmlString(std::string_view xmlString) {
  if (xmlString.empty()) return false;
  const CustomElement element = ReadXml(Utility::Decompress(xmlString));
  // A missing version counts as 0 and is refused, as are no element or several.
  if (element.count != 1 || element.Whole("Version", 0) != 1) return false;
  return ApplyCustomData(LoadXml1(element));
}
