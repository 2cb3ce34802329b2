/*
 * Turns the first skin of a binary glTF file into bones, meshes and a texture, and poses them on
 * scene objects. LoadBody mirrors vertices and bind matrices along x as it reads them. MakeBones
 * then gives a host the bones that it lacks, and Worn looks them up by name, so it has to be made
 * after them. Palette joins the places of those objects with the inverse bind matrices, in the
 * order of the skin's joints, to which the vertices' bone indices refer.
 */
#include "render/Body.h"

#include "engine/assets/Glb.h"

#include <cmath>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace Render {
namespace {

glm::vec3 ToGlm(const Vector3& v) { return {v.x, v.y, v.z}; }

glm::mat4 LocalMatrix(const SceneObject& object) {
  const Quaternion& q = object.LocalRotation();
  glm::mat4 m = glm::mat4_cast(glm::quat(q.w, q.x, q.y, q.z));
  const Vector3& s = object.LocalScale();
  // Scaling the columns of the rotation means that a point is scaled first, then turned, then
  // moved.
  m[0] *= s.x, m[1] *= s.y, m[2] *= s.z;
  m[3] = glm::vec4(ToGlm(object.LocalPosition()), 1);
  return m;
}

}  // namespace

// Climbs to the topmost parent anew on each call and keeps nothing, so a moved parent counts at
// once.
glm::mat4 WorldMatrix(const SceneObject& object) {
  const auto parent = object.Parent();
  return parent ? WorldMatrix(*parent) * LocalMatrix(object) : LocalMatrix(object);
}

Body LoadBody(Renderer& renderer, const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in) throw std::runtime_error("There is no " + path);
  std::stringstream all;
  all << in.rdbuf();
  const std::string bytes = all.str();
  const GlbFile file(bytes);
  Body body;
  const Json& nodes = file.document.at("nodes");
  const Json& skin = file.document.at("skins").at(0);
  const auto binds = file.Numbers(skin.at("inverseBindMatrices").get<std::size_t>());
  // Leads from a node's index to its bone's, with -1 for nodes that are no joints.
  std::vector<int> boneOf(nodes.size(), -1);
  for (const Json& joint : skin.at("joints")) {
    const auto node = joint.get<std::size_t>();
    boneOf[node] = static_cast<int>(body.bones.size());
    glm::mat4 bind;
    // The mirror goes on both sides of the matrix, so a part changes its sign where either its
    // column or its row is 0, but not both: [0][0] stays, while [3][0], the shift along x, flips.
    for (int i = 0; i < 16; ++i)
      bind[i / 4][i % 4] =
          binds[body.bones.size() * 16 + static_cast<std::size_t>(i)] * ((i / 4 == 0) != (i % 4 == 0) ? -1.f : 1.f);
    body.bones.push_back(
        {nodes[node].value("name", ""), -1, ToGlm(GlbFile::PointOf(nodes[node], "translation")), bind});
  }
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    if (boneOf[i] < 0 || !nodes[i].contains("children")) continue;
    for (const Json& child : nodes[i]["children"])
      body.bones[static_cast<std::size_t>(boneOf[child.get<std::size_t>()])].parent = boneOf[i];
  }
  for (const Json& mesh : file.document.at("meshes")) {
    const Json& primitive = mesh.at("primitives").at(0);
    const auto numbers = [&](const char* name) {
      return file.Numbers(primitive.at("attributes").at(name).get<std::size_t>());
    };
    const auto uvs = primitive.at("attributes").contains("TEXCOORD_0") ? numbers("TEXCOORD_0") : std::vector<float>();
    const auto positions = numbers("POSITION"), normals = numbers("NORMAL"), colors = numbers("COLOR_0"),
               joints = numbers("JOINTS_0"), weights = numbers("WEIGHTS_0");
    std::vector<Vertex> vertices(positions.size() / 3);
    for (std::size_t i = 0; i < vertices.size(); ++i) {
      Vertex& v = vertices[i];
      v.position = {-positions[i * 3], positions[i * 3 + 1], positions[i * 3 + 2]};
      v.normal = {-normals[i * 3], normals[i * 3 + 1], normals[i * 3 + 2]};
      if (!uvs.empty()) v.uv = {uvs[i * 2], uvs[i * 2 + 1]};
      body.low = glm::min(body.low, v.position), body.high = glm::max(body.high, v.position);
      for (std::size_t k = 0; k < 4; ++k) {
        // These refer to the skin's joints and have to fit a byte, so 255 is the highest.
        v.bones[k] = static_cast<std::uint8_t>(joints[i * 4 + k]);
        v.weights[k] = static_cast<std::uint8_t>(std::lround(weights[i * 4 + k] * 255));
        v.color[k] = static_cast<std::uint8_t>(std::lround(colors[i * 4 + k] * 255));
      }
    }
    const auto order = file.Numbers(primitive.at("indices").get<std::size_t>());
    std::vector<uint32_t> indices;
    // Mirrored triangles would face the other way, so two corners of each change places.
    for (std::size_t i = 0; i + 2 < order.size(); i += 3)
      for (const std::size_t k : {0, 2, 1}) indices.push_back(static_cast<uint32_t>(order[i + k]));
    body.parts.push_back(
        {mesh.value("name", ""), renderer.MakeMesh(vertices, indices), int(indices.size() / 3), int(vertices.size())});
  }
  // Without an image the body still gets a texture, of a single pixel.
  Picture picture{1, 1, {0, 0, 0, 0}};
  if (file.document.contains("images"))
    picture = ReadPng(file.Bytes(file.document["images"][0].at("bufferView").get<std::size_t>()), path);
  body.texture = renderer.MakeTexture(picture);
  return body;
}

void MakeBones(const Body& body, const Ref<SceneObject>& host) {
  std::vector<Ref<SceneObject>> made;
  for (const auto& bone : body.bones) {
    // A bone that the host has already keeps its pose; only a new one gets its position from the
    // file.
    Ref<SceneObject> object = host->FindBelow(bone.name, Visit::All);
    if (!object) {
      // `made` runs along with `body.bones`, so a parent has to come before its children in the
      // skin's list.
      object = SceneObject::Create(bone.name, bone.parent < 0 ? host : made[static_cast<std::size_t>(bone.parent)]);
      object->SetLocalPosition({bone.position.x, bone.position.y, bone.position.z});
      object->SetLocalRotation({});
      object->SetLocalScale({1, 1, 1});
    }
    made.push_back(object);
  }
}

// Only the body's address is kept, so the body must outlive this and stay where it is.
Worn::Worn(const Body& body, const Ref<SceneObject>& host) : body(&body) {
  for (const auto& bone : body.bones) bones_.push_back(host->FindBelow(bone.name, Visit::All));
}

// The span shows this object's own buffer, which the next call writes anew. A bone that wasn't
// found is passed over.
std::span<const glm::mat3x4> Worn::Palette() {
  palette_.resize(bones_.size());
  for (std::size_t i = 0; i < bones_.size(); ++i) {
    // Transposed, the first three columns hold the rows that matter; the fourth is dropped.
    if (bones_[i]) palette_[i] = glm::mat3x4(glm::transpose(WorldMatrix(*bones_[i]) * body->bones[i].inverseBind));
  }
  return palette_;
}

}  // namespace Render
