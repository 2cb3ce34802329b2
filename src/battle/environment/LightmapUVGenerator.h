#pragma once
#include "base/Bytes.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <map>
#include <vector>

// For whoever prepares a level: works out ahead of time where the meshes that will be merged lie in the baked light, so
// that the merging needn't, and keeps such coordinates in files.
class LightmapUVGenerator : public Component {
 public:
  std::map<std::int32_t, std::vector<Vector2>> lightmapUVs;  // by keys that whoever fills it gives

  // Below `root`, or at it, whether active or not.
  static void GenerateLightmapUVInfos(const Ref<SceneObject>& root);
  static void RemoveLightmapUVInfos(const Ref<SceneObject>& root);

  void Serialize(ByteWriter& writer) const;
  // Throws where the data ends early or has a key twice; what came before is there then.
  void Deserialize(ByteReader& reader);
  // In the client's own folder.
  void Save(const std::string& filePath) const;
  void Load(const std::string& filePath);
};
