/*
 * Gives renderers that are due for merging a component with their finished lightmap coordinates,
 * or takes it away again, and separately stores a table of coordinates by key. In its binary form
 * the table is a count, followed for each key by the key, the number of pairs and the pairs
 * themselves. Serialize and Deserialize have to agree on that order, and Save and Load only wrap
 * them with a file.
 */
#include "battle/environment/LightmapUVGenerator.h"

#include "battle/environment/RuntimeMeshBatcher.h"
#include "engine/Storage.h"

#include <fmt/format.h>

// A parent's tag speaks for its children.
static bool WillBeMerged(const MeshRenderer& renderer) {
  // Only the direct parent is asked, and the object's own tag counts just where there is no
  // parent. The tag need only contain the word.
  const Ref<SceneObject> host = renderer.Host(), parent = host->Parent();
  return (parent ? parent : host)->Tag().find("RuntimeMeshBatcher") != std::string::npos &&
         RuntimeMeshBatcher::LightmapOf(renderer) != -1;
}

void LightmapUVGenerator::GenerateLightmapUVInfos(const Ref<SceneObject>& root) {
  for (const Ref<MeshRenderer>& renderer : root->GetAllBelow<MeshRenderer>(Visit::All)) {
    if (WillBeMerged(*renderer)) renderer->Host()->GetOrAdd<LightmapUVInfo>()->GenerateLightmapUV();
  }
}

void LightmapUVGenerator::RemoveLightmapUVInfos(const Ref<SceneObject>& root) {
  for (const Ref<MeshRenderer>& renderer : root->GetAllBelow<MeshRenderer>(Visit::All)) {
    Destroy(Ref<Component>(renderer->Host()->Get<LightmapUVInfo>()));
  }
}

void LightmapUVGenerator::Serialize(ByteWriter& writer) const {
  writer.Write(static_cast<std::int32_t>(lightmapUVs.size()));
  for (const auto& [key, uvs] : lightmapUVs) {
    writer.Write(key);
    writer.Write(static_cast<std::int32_t>(uvs.size()));
    for (const Vector2& uv : uvs) {
      writer.Write(uv.x);
      writer.Write(uv.y);
    }
  }
}

void LightmapUVGenerator::Deserialize(ByteReader& reader) {
  const auto count = reader.Read<std::int32_t>();
  lightmapUVs.clear();
  for (std::int32_t i = 0; i < count; ++i) {
    const auto key = reader.Read<std::int32_t>(), size = reader.Read<std::int32_t>();
    // The size is checked before memory is set aside for it: with 20 bytes left and 8 for a pair,
    // a size of 3 is refused because only 2 fit.
    if (size < 0 || static_cast<std::size_t>(size) > reader.Remaining() / sizeof(Vector2)) {
      throw DataError(fmt::format("The lightmap coordinates of {} are cut off.", key));
    }
    std::vector<Vector2> uvs(static_cast<std::size_t>(size));
    // Values in braces are read from left to right, so x comes before y as it was written.
    for (Vector2& uv : uvs) uv = {reader.Read<float>(), reader.Read<float>()};
    if (!lightmapUVs.emplace(key, std::move(uvs)).second) {
      throw DataError(fmt::format("There are two lists of lightmap coordinates for {}.", key));
    }
  }
}

void LightmapUVGenerator::Save(const std::string& filePath) const {
  ByteWriter writer;
  Serialize(writer);
  Files().WriteData(filePath, ToText(writer.Bytes()));
}

void LightmapUVGenerator::Load(const std::string& filePath) {
  const auto content = Files().ReadData(filePath);
  if (!content) throw std::runtime_error(fmt::format("There are no lightmap coordinates in '{}'.", filePath));
  ByteReader reader(ToBytes(*content));
  Deserialize(reader);
}
