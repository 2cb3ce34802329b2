#pragma once
#include "engine/ComponentType.h"
#include "engine/graphics/Renderer.h"

#include <map>

enum class MeshBatcherGridType : std::int32_t { Grid2D = 0, Grid3D = 1 };  // cells by x and z, or by all three

// The texture coordinates of its object's mesh in the baked light, worked out ahead of time.
class LightmapUVInfo : public Component {
 public:
  std::vector<Vector2> LightmapUVs;
  bool GenerateLightmapUV();

  static ComponentParts Parts();
};

// Shows one that was merged, which ends with it.
class MergedMeshRenderer : public MeshRenderer {
 public:
  void OnDestroyed() override;
};

// Merges many small meshes that stand still into few large ones, so that they take few draw calls: one for each
// material and kind of shadow and baked light, and for each cell of a grid, which can then be left out of a picture as
// a whole.
class RuntimeMeshBatcher {
 public:
  using Objects = std::vector<Ref<SceneObject>>;
  static constexpr std::size_t combineMaxVertexCount = 10000;  // of several together; a larger one stays alone

  struct Settings {
    bool destroyOriginalObjects = false;        // else their renderers are switched off
    bool keepOriginalObjectReferences = false;  // needed to undo it
    bool combineByGrid = false;
    MeshBatcherGridType gridType = MeshBatcherGridType::Grid2D;
    float gridSize = 0;
  };

  // The object that holds the merged meshes; none where there is nothing to merge.
  static Ref<SceneObject> CombineMeshes(const Objects& objectsToBatch, const Settings& settings);
  // All active objects with the tag or on the layer; an empty tag and a layer below 0 select nothing.
  static Ref<SceneObject> CombineMeshes(const std::string& rmbTag, int rmbLayer, const Settings& settings);
  static void UncombineMeshes(const Ref<SceneObject>& rmbParent);

  static std::vector<Vector2> GenerateLightmapUVs(const Renderer& renderer, const std::vector<Vector2>& uvs);
  static std::vector<Vector2> GetLightmapUVs(const Renderer& renderer, const std::vector<Vector2>& uvs);
  static int GetGridIndex(float position, float gridSize);
  static int LightmapOf(const Renderer& renderer);  // -1: its light lies in the colours of its mesh

 private:
  friend class RuntimeMeshBatcherController;
  // What outlives a call, kept with the game manager.
  struct Batches {
    int parentCount = 0;
    std::map<ObjectId, Objects> originals;
    Ref<SceneObject> container;
  };
  static Batches& Known();
  static Ref<SceneObject> CreateParent();
  static void CreateStaticMesh(const Objects& objects, const Ref<SceneObject>& parent);
};

// Merges the scenery of its level when that starts.
class RuntimeMeshBatcherController : public Component {
 public:
  bool processObjectsByLayer = false, processObjectsByTag = false;
  int rmbLayer = 0;
  std::string rmbTag;
  bool destroyOriginalObjects = false, keepOriginalObjectReferences = false, combineByGrid = false;
  MeshBatcherGridType gridType = MeshBatcherGridType::Grid2D;
  float gridSize = 0;
  bool autoRun = false;

  Ref<SceneObject> CombineMeshes() const;
  Ref<SceneObject> CombineMeshes(const RuntimeMeshBatcher::Objects& objectsToBatch) const;
  void UncombineMeshes(const Ref<SceneObject>& rmbParent) const { RuntimeMeshBatcher::UncombineMeshes(rmbParent); }

  static ComponentParts Parts();
  void OnCreated() override;
  void OnStarted() override;

 private:
  RuntimeMeshBatcher::Settings Settings() const;
};
