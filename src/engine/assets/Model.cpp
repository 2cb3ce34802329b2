/*
 * Builds a template from a glTF file. ReadModel first reads the skeleton and the meshes, with a
 * coarse one where the file has triangles for it, then makes an object for each bone and for each
 * mesh, and Show gives the latter a renderer. Bones are known by their place in the skin's list of
 * joints: bone weights, bind poses and the objects from MakeBones all use that index, so the order
 * must stay the same throughout. Renderers and materials only point at meshes and pictures, which
 * the caller owns through `assets`.
 */
#include "engine/assets/Model.h"

#include "engine/assets/Glb.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

#include <stdexcept>

namespace Engine {

namespace {

struct Bone {
  std::string name;
  int parent = -1;
  Vector3 position;
  Quaternion rotation;
};

struct Skeleton {
  std::vector<Bone> bones;
  std::vector<glm::mat4> bindPoses;
};

// Reads the first skin alone; a file without skins gives no bones. Bones are numbered in the order
// of the joints, not of the nodes.
Skeleton ReadSkeleton(const GlbFile& file) {
  Skeleton skeleton;
  if (!file.document.contains("skins")) return skeleton;
  const Json& nodes = file.document.at("nodes");
  const Json& skin = file.document.at("skins").at(0);
  const auto binds = file.Numbers(skin.at("inverseBindMatrices").get<std::size_t>());
  // From a node's index to its bone's, -1 for a node that is no joint.
  std::vector<int> boneOf(nodes.size(), -1);
  for (const Json& joint : skin.at("joints")) {
    const Json& node = nodes.at(joint.get<std::size_t>());
    const std::size_t index = skeleton.bones.size();
    if (binds.size() < index * 16 + 16) throw std::runtime_error("A bone has no place at rest.");
    boneOf[joint.get<std::size_t>()] = static_cast<int>(index);
    skeleton.bones.push_back(
        {node.value("name", ""), -1, GlbFile::PointOf(node, "translation"), GlbFile::RotationOf(node)});
    // The file has x to the left, so what leads from x to another axis or back changes its sign.
    glm::mat4& bind = skeleton.bindPoses.emplace_back();
    // i / 4 is the column and i % 4 the row, as glm keeps columns. The sign changes where just one
    // of them is 0: 12 is column 3, row 0, the x of the translation, and is negated; 0 and 5 lie
    // on the diagonal and stay.
    for (int i = 0; i < 16; ++i) {
      const float number = binds[index * 16 + static_cast<std::size_t>(i)];
      bind[i / 4][i % 4] = (i / 4 == 0) != (i % 4 == 0) ? -number : number;
    }
  }
  // A second pass, since a joint may be listed before its parent and both need their index first.
  // A bone whose parent node is no joint keeps -1 and ends up directly under the top.
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    if (boneOf[i] < 0 || !nodes[i].contains("children")) continue;
    for (const Json& child : nodes[i]["children"]) {
      if (const int bone = boneOf.at(child.get<std::size_t>()); bone >= 0)
        skeleton.bones[static_cast<std::size_t>(bone)].parent = boneOf[i];
    }
  }
  return skeleton;
}

// Mirrored, as the corners are.
std::vector<std::uint32_t> ReadTriangles(const GlbFile& file, const Json& accessor, std::size_t corners) {
  const auto order = file.Numbers(accessor.get<std::size_t>());
  std::vector<std::uint32_t> triangles;
  for (std::size_t i = 0; i + 2 < order.size(); i += 3) {
    // Mirroring turns a triangle's face away, and swapping two corners turns it back: 0, 1, 2
    // becomes 0, 2, 1.
    for (const std::size_t k : {0, 2, 1}) {
      // Put as a negation so that NaN, which fails both comparisons, throws too. With 100 corners
      // 99 passes and 100 doesn't.
      if (!(order[i + k] >= 0 && order[i + k] < static_cast<float>(corners)))
        throw std::runtime_error("A triangle has no such corner.");
      triangles.push_back(static_cast<std::uint32_t>(order[i + k]));
    }
  }
  return triangles;
}

// Reads the first primitive only. Positions and indices are required; the other attributes may be
// missing and then leave their lists empty.
std::unique_ptr<Mesh> ReadMesh(const GlbFile& file, const Json& json, const Skeleton& skeleton) {
  auto mesh = std::make_unique<Mesh>(json.value("name", ""));
  const Json& primitive = json.at("primitives").at(0);
  const Json& attributes = primitive.at("attributes");
  const auto numbers = [&](const char* name) {
    return attributes.contains(name) ? file.Numbers(attributes.at(name).get<std::size_t>()) : std::vector<float>();
  };
  mesh->vertices = file.Points(attributes.at("POSITION").get<std::size_t>());
  const std::size_t corners = mesh->vertices.size();
  if (attributes.contains("NORMAL")) mesh->normals = file.Points(attributes.at("NORMAL").get<std::size_t>());
  const auto uvs = numbers("TEXCOORD_0"), colors = numbers("COLOR_0"), joints = numbers("JOINTS_0"),
             weights = numbers("WEIGHTS_0");
  for (std::size_t i = 0; i + 1 < uvs.size(); i += 2) mesh->uvs.push_back({uvs[i], uvs[i + 1]});
  for (std::size_t i = 0; i + 3 < colors.size(); i += 4)
    mesh->colors.push_back({colors[i], colors[i + 1], colors[i + 2], colors[i + 3]});
  // Where joints or weights are missing the smaller size is 0, and the mesh gets no bone weights.
  for (std::size_t i = 0; i + 3 < std::min(joints.size(), weights.size()); i += 4) {
    BoneWeights& of = mesh->boneWeights.emplace_back();
    for (std::size_t k = 0; k < 4; ++k) {
      // The index is kept in a byte, so bones from 256 on can't be followed even where the
      // skeleton has them.
      if (!(joints[i + k] >= 0 &&
            joints[i + k] < static_cast<float>(std::min<std::size_t>(skeleton.bones.size(), 256))))
        throw std::runtime_error("A mesh follows a bone that isn't there.");
      of.bones[k] = static_cast<std::uint8_t>(joints[i + k]), of.weights[k] = weights[i + k];
    }
  }
  // A list is either empty or has one element for each corner. MakeCoarse relies on it: it tests a
  // list for being empty and then indexes it by corner.
  const auto isWhole = [&](const auto& list) { return list.empty() || list.size() == corners; };
  if (!isWhole(mesh->normals) || !isWhole(mesh->uvs) || !isWhole(mesh->colors) || !isWhole(mesh->boneWeights))
    throw std::runtime_error("A mesh lacks something for some of its corners.");
  mesh->triangles = ReadTriangles(file, primitive.at("indices"), corners);
  mesh->bindPoses = skeleton.bindPoses;
  mesh->Changed();
  return mesh;
}

// Some of a mesh's corners in fewer triangles.
std::unique_ptr<Mesh> MakeCoarse(const Mesh& fine, const std::vector<std::uint32_t>& triangles) {
  auto mesh = std::make_unique<Mesh>(fine.Name() + " from afar");
  // From a corner's index in the fine mesh to its new one, UINT32_MAX while it isn't taken.
  // Triangles 7 9 8, 7 8 3 become 0 1 2, 0 2 3, with four corners copied. Indices must be below
  // the fine mesh's number of corners, which ReadTriangles has checked.
  std::vector<std::uint32_t> taken(fine.vertices.size(), UINT32_MAX);
  const auto take = [](auto& to, const auto& from, std::uint32_t corner) {
    if (!from.empty()) to.push_back(from[corner]);
  };
  for (const std::uint32_t corner : triangles) {
    if (taken[corner] == UINT32_MAX) {
      taken[corner] = static_cast<std::uint32_t>(mesh->vertices.size());
      take(mesh->vertices, fine.vertices, corner);
      take(mesh->normals, fine.normals, corner);
      take(mesh->uvs, fine.uvs, corner);
      take(mesh->colors, fine.colors, corner);
      take(mesh->boneWeights, fine.boneWeights, corner);
    }
    mesh->triangles.push_back(taken[corner]);
  }
  mesh->bindPoses = fine.bindPoses;
  mesh->Changed();
  return mesh;
}

std::vector<Ref<SceneObject>> MakeBones(const Skeleton& skeleton, const Ref<SceneObject>& top) {
  std::vector<Ref<SceneObject>> made;
  // All bones are made under the top before any gets its parent, because a parent may come later
  // in the list.
  for (const Bone& bone : skeleton.bones) made.push_back(SceneObject::Create(bone.name, top));
  for (std::size_t i = 0; i < made.size(); ++i) {
    const Bone& bone = skeleton.bones[i];
    if (bone.parent >= 0) made[i]->SetParent(made[static_cast<std::size_t>(bone.parent)], Placement::KeepLocal);
    // Set after the parent, since both values are relative to it.
    made[i]->SetLocalPosition(bone.position);
    made[i]->SetLocalRotation(bone.rotation);
  }
  return made;
}

// The parts of a place have no lines around them; everybody and everything that moves has.
Ref<Renderer> Show(Mesh& mesh, const Ref<SceneObject>& object, const std::vector<Ref<SceneObject>>& bones,
                   const Ref<Material>& painted) {
  // The mesh's name decides on materials and shadows. "Things" looks like a part of a place but
  // casts shadows as characters do; a name not listed here counts as a character.
  const std::string& name = mesh.Name();
  const bool isSurface = name == "Ground" || name == "Water", isBackdrop = name == "Plants" || name == "Far";
  std::vector<Ref<Material>> materials;
  if (isSurface) {
    materials = {BuiltInMaterial(name)};
  } else if (isBackdrop || name == "Things") {
    materials = {BuiltInMaterial(name == "Plants" ? "Plant" : "Solid")};
  } else {
    materials = {painted ? painted : BuiltInMaterial("Character"), BuiltInMaterial("CharacterOutline")};
  }
  Ref<Renderer> renderer;
  // With one bone or none the mesh gets a plain renderer and follows its own object, not the bone.
  if (bones.size() > 1) {
    const Ref<SkinnedRenderer> skinned = object->Add<SkinnedRenderer>();
    skinned->mesh = &mesh;
    skinned->bones = bones;
    renderer = skinned;
  } else {
    const Ref<MeshRenderer> plain = object->Add<MeshRenderer>();
    plain->mesh = &mesh;
    renderer = plain;
  }
  renderer->sharedMaterials = std::move(materials);
  renderer->castsShadows = !isSurface && !isBackdrop;
  return renderer;
}

}  // namespace

Ref<SceneObject> ReadModel(std::string_view name, std::string_view glb, std::vector<std::unique_ptr<Asset>>& assets) {
  const GlbFile file(glb);
  const Skeleton skeleton = ReadSkeleton(file);
  std::vector<std::unique_ptr<Mesh>> meshes, coarse;  // none for one that is always shown as it is
  for (const Json& json : file.document.at("meshes")) {
    // Refers to the mesh itself, not to its pointer in the vector, so it stays valid while the
    // vector grows.
    const Mesh& mesh = *meshes.emplace_back(ReadMesh(file, json, skeleton));
    // Extras without "coarse" throw. `coarse` gets an element either way, so that both lists share
    // their indices.
    const bool hasCoarse = json.contains("extras");
    coarse.push_back(
        hasCoarse ? MakeCoarse(mesh, ReadTriangles(file, json["extras"].at("coarse"), mesh.vertices.size())) : nullptr);
  }

  // Made only now, so that a fault in the skeleton or a mesh throws before there are any objects.
  const Ref<SceneObject> top = SceneObject::CreateOutside(std::string(name));
  const auto bones = MakeBones(skeleton, top);
  Ref<Material> painted;  // with the picture that the file brings, such as a face
  if (file.document.contains("images")) {
    auto picture = std::make_unique<Texture>(std::string(name));
    picture->png = file.Bytes(file.document["images"][0].at("bufferView").get<std::size_t>());
    auto material = std::make_unique<Material>(std::string(name));
    material->values.Set("mainTexture", Ref<Texture>(picture.get()));
    material->keywords = {"FACE"};
    // Taken before the material is moved into `assets`. The move hands over ownership but leaves
    // the object at its address, so this and the texture's reference still hold.
    painted = material.get();
    assets.push_back(std::move(picture));
    assets.push_back(std::move(material));
  }
  for (std::size_t i = 0; i < meshes.size(); ++i) {
    const Ref<Renderer> renderer = Show(*meshes[i], SceneObject::Create(meshes[i]->Name(), top), bones, painted);
    // Has to come before the moves below, after which the pointers in both lists are null. Null
    // here means that there is no coarse mesh.
    renderer->coarseMesh = coarse[i].get();
    assets.push_back(std::move(meshes[i]));
    if (coarse[i]) assets.push_back(std::move(coarse[i]));
  }
  return top;
}

}  // namespace Engine
