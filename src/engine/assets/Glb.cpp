/*
 * Takes a binary glTF file apart: the constructor parses the JSON chunk and keeps the binary chunk
 * after it, and the methods find numbers in the second by what the first says. Points and
 * Rotations go through Numbers, and Numbers through Bytes, so the bounds of the data are checked
 * in those two. Places and rotations come out mirrored in x, plain numbers as the file has them.
 */
#include "engine/assets/Glb.h"

#include <cstring>
#include <stdexcept>

namespace Engine {

namespace {

std::uint32_t WholeAt(std::string_view bytes, std::size_t at) {
  std::uint32_t value = 0;
  if (at + 4 > bytes.size()) throw std::runtime_error("The model file ends too early.");
  std::memcpy(&value, bytes.data() + at, 4);
  return value;
}

template <class T>
float Read(const char* at, float scale) {
  T value;
  std::memcpy(&value, at, sizeof value);
  return static_cast<float>(value) * scale;
}

}  // namespace

GlbFile::GlbFile(std::string_view bytes) {
  if (!bytes.starts_with("glTF") || WholeAt(bytes, 4) != 2) throw std::runtime_error("This is no binary glTF 2.0.");
  // A chunk has its length, its kind and its data. After 12 bytes of header the JSON's length is
  // at 12 and its text at 20, so the next chunk's length is at 20 + length.
  const std::size_t length = WholeAt(bytes, 12);
  document = ParseJson(bytes.substr(20, length));
  // Without a second chunk data_ stays empty, and Bytes throws for a view of any length but 0.
  if (28 + length <= bytes.size()) data_ = bytes.substr(28 + length, WholeAt(bytes, 20 + length));
}

std::string_view GlbFile::Bytes(std::size_t view) const {
  const Json& place = document.at("bufferViews").at(view);
  const auto offset = place.value("byteOffset", std::size_t{0}), length = place.at("byteLength").get<std::size_t>();
  if (offset > data_.size() || length > data_.size() - offset) throw std::runtime_error("A model's data lies outside.");
  return data_.substr(offset, length);
}

std::vector<float> GlbFile::Numbers(std::size_t accessor) const {
  const Json& about = document.at("accessors").at(accessor);
  const std::string_view bytes = Bytes(about.at("bufferView").get<std::size_t>());
  const auto kind = about.at("type").get<std::string>();
  const std::size_t width = kind == "SCALAR" ? 1 : kind == "VEC2" ? 2 : kind == "VEC3" ? 3 : kind == "VEC4" ? 4 : 16;
  const int type = about.at("componentType").get<int>();
  const std::size_t size = type == 5120 || type == 5121 ? 1 : type == 5123 ? 2 : 4;
  const bool share = about.value("normalized", false);
  const auto count = about.at("count").get<std::size_t>();
  // Bytes has already found this view with at, so the unchecked [] is enough.
  const std::size_t stride =
      document["bufferViews"][about["bufferView"].get<std::size_t>()].value("byteStride", width * size);
  const std::size_t start = about.value("byteOffset", std::size_t{0});
  const std::size_t each = width * size;
  // Divides, as a product with a huge count could overflow. Ten VEC3 of floats in 120 bytes have
  // 12 for each and stride, and 9 > 108 / 12 is false; an eleventh gives 10 > 9 and throws. A
  // stride of 0 is refused before it divides.
  if (count && (start > bytes.size() || each > bytes.size() - start || stride == 0 ||
                (count - 1) > (bytes.size() - start - each) / stride))
    throw std::runtime_error("A model's numbers lie outside.");
  std::vector<float> numbers;
  numbers.reserve(count * width);
  for (std::size_t i = 0; i < count; ++i) {
    for (std::size_t k = 0; k < width; ++k) {
      const char* at = bytes.data() + start + i * stride + k * size;
      numbers.push_back(type == 5120   ? Read<std::int8_t>(at, share ? 1 / 127.f : 1)
                        : type == 5121 ? Read<std::uint8_t>(at, share ? 1 / 255.f : 1)
                        : type == 5123 ? Read<std::uint16_t>(at, share ? 1 / 65535.f : 1)
                        : type == 5125 ? Read<std::uint32_t>(at, 1)
                                       : Read<float>(at, 1));
    }
  }
  return numbers;
}

std::vector<Vector3> GlbFile::Points(std::size_t accessor) const {
  const std::vector<float> n = Numbers(accessor);
  std::vector<Vector3> points;
  for (std::size_t i = 0; i + 2 < n.size(); i += 3) points.push_back({-n[i], n[i + 1], n[i + 2]});
  return points;
}

std::vector<Quaternion> GlbFile::Rotations(std::size_t accessor) const {
  const std::vector<float> n = Numbers(accessor);
  std::vector<Quaternion> rotations;
  // Mirroring x reverses turns about y and z but not those about x, so y and z change their sign.
  for (std::size_t i = 0; i + 3 < n.size(); i += 4) rotations.push_back({n[i], -n[i + 1], -n[i + 2], n[i + 3]});
  return rotations;
}

// `otherwise` is returned as it is, so it has to be mirrored already. x changes its sign whatever
// the key, which suits a place but not a scale.
Vector3 GlbFile::PointOf(const Json& node, const char* key, const Vector3& otherwise) {
  if (!node.contains(key)) return otherwise;
  const Json& p = node.at(key);
  return {-p.at(0).get<float>(), p.at(1).get<float>(), p.at(2).get<float>()};
}

Quaternion GlbFile::RotationOf(const Json& node) {
  if (!node.contains("rotation")) return {};
  const Json& r = node.at("rotation");
  return {r.at(0).get<float>(), -r.at(1).get<float>(), -r.at(2).get<float>(), r.at(3).get<float>()};
}

}  // namespace Engine
