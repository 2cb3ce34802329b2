#pragma once
#include "base/Bytes.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <iterator>
#include <stdexcept>

// For those who shape faces: freezes the face that a character has at the moment into a mesh, and gives that mesh back
// its bones from a skin info file, so that the new face can be seen moving. One file for each class of character: a
// count, then for each corner four bones and four weights. The program `faces` runs it on the game's models.
class MeshConverter : public Component {
 public:
  static constexpr std::string_view _filePath = "Assets/Tables/PreviewData/";  // below the working folder
  static constexpr std::string_view kFiles[] = {"Tanker.sif", "Gunner.sif", "Melee.sif"};

  int characterIndex = 0;
  Ref<SceneObject> chr1;  // stands still meanwhile
  Ref<SceneObject> face;
  static inline Ref<Mesh> _mesh;  // the last face that was frozen

  void processBake() {
    AnimControll(true);
    StartTask(this, [this] { return waitting(); });
  }

  void AnimControll(bool disable) {
    const Ref<Animator> animator = chr1 ? chr1->Get<Animator>() : nullptr;
    if (animator && animator->IsEnabled()) animator->SetBool(NameHash("isDisableAnim"), disable);
  }

  Task waitting() {
    co_await Seconds(1);
    SaveMesh(face);
  }

  static void SaveMesh(const Ref<SceneObject>& obj) {
    const Ref<SkinnedRenderer> renderer = obj ? obj->Get<SkinnedRenderer>() : nullptr;
    if (!renderer || !renderer->mesh) return;
    _mesh = CreateAsset<Mesh>(obj->Name() + "_custom");
    Bake(*renderer->mesh, renderer->bones, *obj, *_mesh);
  }

  void LoadMesh(const Ref<SceneObject>& obj) const {
    const Ref<SkinnedRenderer> renderer = obj ? obj->Get<SkinnedRenderer>() : nullptr;
    if (!renderer || !renderer->mesh || !_mesh) return;
    std::vector<BoneWeights> weights = ImportSkinInfo(renderer->mesh->bindPoses.size());
    if (weights.empty()) return;
    if (weights.size() != _mesh->vertices.size()) throw std::runtime_error("The skin info belongs to another face.");
    _mesh->bindPoses = renderer->mesh->bindPoses;
    _mesh->boneWeights = std::move(weights);
    _mesh->Changed();
    renderer->mesh = _mesh;
    renderer->coarseMesh = nullptr;  // which has the old face
  }

  std::string SkinInfoPath() const {
    const bool isKnown = characterIndex >= 0 && characterIndex < std::ssize(kFiles);
    return std::string(_filePath).append(isKnown ? kFiles[characterIndex] : "");
  }

  // Writes the file of the class from a face whose corners have their bones.
  void ExportSkinInfo(const Mesh& skinned) const {
    ByteWriter writer;
    writer.Write(static_cast<std::int32_t>(skinned.boneWeights.size()));
    for (const BoneWeights& corner : skinned.boneWeights) {
      for (const std::int32_t bone : corner.bones) writer.Write(bone);
      for (const float weight : corner.weights) writer.Write(weight);
    }
    std::filesystem::create_directories(_filePath);
    std::ofstream file(SkinInfoPath(), std::ios::binary);
    if (!(file << ToText(writer.Bytes()) << std::flush))
      throw std::runtime_error(SkinInfoPath() + " can't be written.");
  }

  // Throws where the file can't be read, is cut off, or names a bone that isn't there.
  std::vector<BoneWeights> ImportSkinInfo(std::size_t boneCount) const {
    const std::string path = SkinInfoPath();
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    if (bytes.empty()) throw std::runtime_error(fmt::format("There is no skin info in '{}'.", path));
    ByteReader reader({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    const auto count = reader.Read<std::int32_t>();
    if (count < 0 || static_cast<std::size_t>(count) > reader.Remaining() / 32) {
      throw std::runtime_error(fmt::format("'{}' is cut off or no skin info.", path));
    }
    std::vector<BoneWeights> weights(static_cast<std::size_t>(count));
    for (BoneWeights& corner : weights) {
      for (std::uint8_t& bone : corner.bones) {
        const auto index = reader.Read<std::int32_t>();
        if (index < 0 || static_cast<std::size_t>(index) >= boneCount)
          throw std::runtime_error("There is no such bone.");
        bone = static_cast<std::uint8_t>(index);
      }
      for (float& weight : corner.weights) weight = reader.Read<float>();
    }
    return weights;
  }
};
