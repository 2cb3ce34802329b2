/*
 * Collects the meshes of many objects into batches and shows each batch with a single renderer
 * below a new parent. CombineMeshes drops duplicates and, if asked, sorts the objects into grid
 * cells; CreateStaticMesh then merges one cell at a time. Vertices are stored relative to the
 * parent, and lightmap coordinates are moved to their final place beforehand, because the pieces
 * of one mesh can't each have their own. The container, the running number and the originals
 * needed for undoing outlive a call in the game manager's data, so a game manager has to exist.
 */
#include "battle/environment/RuntimeMeshBatcher.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/graphics/Mesh.h"

#include <algorithm>
#include <cmath>
#include <tuple>

static constexpr Enumerator gridTypes[] = {{"Grid2D", 0}, {"Grid3D", 1}};
template <>
struct TypeFor<MeshBatcherGridType> {
  static constexpr Type type = EnumType<MeshBatcherGridType>(gridTypes);
};

// ---- Baked light: a renderer's own values say which picture, and where in it, as a size and a corner

int RuntimeMeshBatcher::LightmapOf(const Renderer& renderer) {
  // The index is kept as a float among the renderer's values; where it isn't set, the result is
  // -1.
  return static_cast<int>(renderer.values.Get("lightmapIndex", -1.f));
}

ComponentParts LightmapUVInfo::Parts() {
  static constexpr Member fields[] = MEMBERS(LightmapUVInfo, LightmapUVs);
  return {fields};
}

bool LightmapUVInfo::GenerateLightmapUV() {
  const Ref<MeshRenderer> renderer = Host()->Get<MeshRenderer>();
  if (!renderer || !renderer->mesh) return false;
  const Mesh& mesh = *renderer->mesh;
  auto found =
      RuntimeMeshBatcher::GenerateLightmapUVs(*renderer, mesh.lightmapUvs.empty() ? mesh.uvs : mesh.lightmapUvs);
  // A mesh without coordinates leaves those from an earlier call as they were.
  if (found.empty()) return false;
  LightmapUVs = std::move(found);
  return true;
}

std::vector<Vector2> RuntimeMeshBatcher::GenerateLightmapUVs(const Renderer& renderer,
                                                             const std::vector<Vector2>& uvs) {
  // The first two numbers are the size, the last two the corner. With (0.5, 0.5, 0.25, 0) the
  // coordinate (1, 1) moves to (0.75, 0.5); the default changes nothing.
  const glm::vec4 place = renderer.values.Get("lightmapPlace", glm::vec4(1, 1, 0, 0));
  std::vector<Vector2> moved;
  for (const Vector2& uv : uvs) moved.push_back({uv.x * place.x + place.z, uv.y * place.y + place.w});
  return moved;
}

std::vector<Vector2> RuntimeMeshBatcher::GetLightmapUVs(const Renderer& renderer, const std::vector<Vector2>& uvs) {
  const Ref<LightmapUVInfo> known = renderer.Host()->Get<LightmapUVInfo>();
  // Prepared coordinates are used as they are, so they must be generated again when the mesh or
  // its place in the lightmap changes.
  return known && !uvs.empty() && !known->LightmapUVs.empty() ? known->LightmapUVs : GenerateLightmapUVs(renderer, uvs);
}

// ---- Merging

namespace {

// One merged mesh: what it is made of looks the same and has the same light.
struct Batch {
  Ref<Material> material;
  bool castsShadows, receivesShadows;
  int lightmapIndex;
  Ref<Mesh> mesh;

  bool Takes(const Renderer& renderer, const Ref<Material>& with, std::size_t vertices) const {
    // A batch of 9500 vertices still takes 500 more, but not 501. The limit isn't applied to the
    // first piece, so a mesh of 12000 gets a batch of its own that then takes nothing else.
    return material == with && mesh->vertices.size() + vertices <= RuntimeMeshBatcher::combineMaxVertexCount &&
           castsShadows == renderer.castsShadows && receivesShadows == renderer.receivesShadows &&
           lightmapIndex == RuntimeMeshBatcher::LightmapOf(renderer);
  }
};

// The result points into the vector, and a later call may add a batch and move them all, so use it
// at once and don't keep it.
Batch& BatchFor(std::vector<Batch>& batches, const Renderer& renderer, const Ref<Material>& material,
                std::size_t vertices) {
  const auto fitting =
      std::ranges::find_if(batches, [&](const Batch& batch) { return batch.Takes(renderer, material, vertices); });
  if (fitting != batches.end()) return *fitting;
  // Batches of the same material are counted whatever their shadows or light, so the names from
  // one material run _0, _1, _2 within a call.
  const auto number = static_cast<int>(std::ranges::count(batches, material, &Batch::material));
  const std::string name = fmt::format("CombinedMesh_{}_{}", material->Name(), number);
  return batches.emplace_back(material, renderer.castsShadows, renderer.receivesShadows,
                              RuntimeMeshBatcher::LightmapOf(renderer), CreateAsset<Mesh>(name));
}

void AddPiece(Mesh& to, const MeshRenderer& renderer, const glm::mat4& toParent) {
  // Read from right to left: from the object into the world, then into the parent's space. Without
  // rotation or scale, an object at x = 12 under a parent at x = 10 ends up at x = 2.
  const glm::mat4 place = toParent * WorldMatrix(*renderer.Host());
  if (RuntimeMeshBatcher::LightmapOf(renderer) < 0) return to.Add(*renderer.mesh, place);
  const Mesh& mesh = *renderer.mesh;
  const Ref<Mesh> lit = CreateAsset<Mesh>(mesh.Name());  // the source keeps its own coordinates
  // The copy is made without moving anything, since the place is applied when the copy is added to
  // the batch; doing it here too would apply it twice.
  lit->Add(mesh, glm::mat4(1));
  lit->lightmapUvs =
      RuntimeMeshBatcher::GetLightmapUVs(renderer, mesh.lightmapUvs.empty() ? mesh.uvs : mesh.lightmapUvs);
  to.Add(*lit, place);
  Destroy(Ref<Asset>(lit));
}

}  // namespace

void MergedMeshRenderer::OnDestroyed() { Destroy(Ref<Asset>(mesh)); }

void RuntimeMeshBatcher::CreateStaticMesh(const Objects& objects, const Ref<SceneObject>& parent) {
  // Taken once for all pieces, so the parent must already be where it belongs.
  const glm::mat4 toParent = glm::inverse(WorldMatrix(*parent));
  std::vector<Batch> batches;
  for (const Ref<SceneObject>& object : objects) {
    for (const Ref<MeshRenderer>& renderer : object->GetAllBelow<MeshRenderer>()) {
      // Renderers that are off are passed over. This also keeps a child from being merged twice
      // when both it and its parent are in the list, because the first visit switches its renderer
      // off.
      if (!renderer->mesh || !renderer->IsEnabled()) continue;
      // The whole mesh is added once for each material, so a renderer with two materials puts its
      // vertices into two batches.
      for (const Ref<Material>& material : renderer->sharedMaterials) {
        if (!material) continue;
        AddPiece(*BatchFor(batches, *renderer, material, renderer->mesh->vertices.size()).mesh, *renderer, toParent);
      }
      SetEnabled(renderer, false);
    }
  }
  for (const Batch& batch : batches) {
    const Ref<SceneObject> object = SceneObject::Create(batch.mesh->Name());
    // The new object keeps its fresh local placement, as the vertices are already in the parent's
    // space.
    object->SetParent(parent, Placement::KeepLocal);
    const Ref<MeshRenderer> renderer = object->Add<MergedMeshRenderer>();
    renderer->mesh = batch.mesh;
    renderer->sharedMaterials = {batch.material};
    // A batch with baked light casts no shadows at run time, even if its pieces did.
    renderer->castsShadows = batch.castsShadows && batch.lightmapIndex < 0;
    renderer->receivesShadows = batch.receivesShadows;
    // Only the index is handed on. The place in the lightmap is already part of the coordinates
    // and must not be applied again.
    if (batch.lightmapIndex >= 0) renderer->values.Set("lightmapIndex", static_cast<float>(batch.lightmapIndex));
  }
}

int RuntimeMeshBatcher::GetGridIndex(float position, float gridSize) {
  // Rounding down matters below zero: with a size of 10, -5 belongs to cell -1 and 5 to cell 0.
  // Cutting off the fraction would put both into cell 0.
  return static_cast<int>(std::floor(position / gridSize));
}

RuntimeMeshBatcher::Batches& RuntimeMeshBatcher::Known() { return *Global::GameManager()->GetData<Batches>(); }

Ref<SceneObject> RuntimeMeshBatcher::CreateParent() {
  Batches& known = Known();
  if (!known.container) known.container = SceneObject::Create("RuntimeMeshBatcherContainer");
  // The number only goes up, also after a merge is undone, so parents don't share a name while the
  // same data lives.
  const Ref<SceneObject> parent = SceneObject::Create(fmt::format("RuntimeMeshBatcherParent_{}", known.parentCount++));
  parent->SetParent(known.container);
  return parent;
}

Ref<SceneObject> RuntimeMeshBatcher::CombineMeshes(const Objects& objectsToBatch, const Settings& settings) {
  if (objectsToBatch.empty()) return nullptr;
  Objects objects;  // each once
  for (const Ref<SceneObject>& object : objectsToBatch) {
    if (object && std::ranges::find(objects, object) == objects.end()) objects.push_back(object);
  }
  const Ref<SceneObject> parent = CreateParent();
  // A size of zero or less can't divide space into cells, so everything is merged together as if
  // no grid were wanted.
  if (!settings.combineByGrid || settings.gridSize <= 0) {
    CreateStaticMesh(objects, parent);
  } else {
    std::map<std::tuple<int, int, int>, Objects> cells;
    for (const Ref<SceneObject>& object : objects) {
      // The object's own position decides for everything below it, however far its meshes reach
      // into other cells. With a size of 10, (12, 35, -3) falls into cell (1, 0, -1) in Grid2D and
      // (1, 3, -1) in Grid3D.
      const Vector3 place = object->Position();
      const auto index = [&settings](float at) { return GetGridIndex(at, settings.gridSize); };
      const int up = settings.gridType == MeshBatcherGridType::Grid3D ? index(place.y) : 0;
      cells[{index(place.x), up, index(place.z)}].push_back(object);
    }
    for (const auto& [cell, members] : cells) {
      const Ref<SceneObject> part = SceneObject::Create("SubParent");
      part->SetParent(parent);
      CreateStaticMesh(members, part);
    }
  }
  // UncombineMeshes finds the originals by the parent's id; without this entry it does nothing.
  if (settings.keepOriginalObjectReferences) Known().originals[parent->Id()] = objects;
  if (settings.destroyOriginalObjects) {
    for (const Ref<SceneObject>& object : objects) Destroy(object);
  }
  return parent;
}

Ref<SceneObject> RuntimeMeshBatcher::CombineMeshes(const std::string& rmbTag, int rmbLayer, const Settings& settings) {
  Objects objects;
  if (!rmbTag.empty()) objects = FindObjectsByTag(rmbTag);
  // An object with both the tag and the layer is in the list twice here; the other CombineMeshes
  // keeps it once.
  if (rmbLayer >= 0) std::ranges::copy(FindObjectsByLayer(rmbLayer), std::back_inserter(objects));
  return CombineMeshes(objects, settings);
}

void RuntimeMeshBatcher::UncombineMeshes(const Ref<SceneObject>& rmbParent) {
  const auto known = rmbParent ? Known().originals.find(rmbParent->Id()) : Known().originals.end();
  if (known == Known().originals.end()) return;
  // The list lives inside the entry, so the renderers are switched on before the entry is erased.
  // Originals that have been destroyed meanwhile are skipped, and a second call for the same
  // parent finds nothing.
  for (const Ref<SceneObject>& object : known->second) {
    if (!object) continue;
    for (const Ref<MeshRenderer>& renderer : object->GetAllBelow<MeshRenderer>()) SetEnabled(renderer, true);
  }
  Known().originals.erase(known);
  Destroy(rmbParent);
}

// ---- For a level

ComponentParts RuntimeMeshBatcherController::Parts() {
  static constexpr Member fields[] =
      MEMBERS(RuntimeMeshBatcherController, processObjectsByLayer, processObjectsByTag, rmbLayer, rmbTag,
              destroyOriginalObjects, keepOriginalObjectReferences, combineByGrid, gridType, gridSize, autoRun);
  return {fields};
}

// Registered on creation, before OnStarted merges, so that the merged meshes are placed below this
// object and no separate container is made.
void RuntimeMeshBatcherController::OnCreated() { RuntimeMeshBatcher::Known().container = Host(); }

void RuntimeMeshBatcherController::OnStarted() {
  constexpr const char* kMeasured = "RuntimeMeshBatcherController.Start";
  if (!autoRun) return;
  if (Global::LogManager()) Global::LogManager()->StartGlobalElaspsedProfile(kMeasured, "");
  CombineMeshes();
  if (Global::LogManager()) Global::LogManager()->EndGlobalElaspsedProfile(kMeasured, true, true);
}

RuntimeMeshBatcher::Settings RuntimeMeshBatcherController::Settings() const {
  return {destroyOriginalObjects, keepOriginalObjectReferences, combineByGrid, gridType, gridSize};
}

Ref<SceneObject> RuntimeMeshBatcherController::CombineMeshes() const {
  // A choice that is switched off is passed on as an empty tag or as layer -1, which select
  // nothing; if both are off, nothing is merged.
  return RuntimeMeshBatcher::CombineMeshes(processObjectsByTag ? rmbTag : "", processObjectsByLayer ? rmbLayer : -1,
                                           Settings());
}

Ref<SceneObject> RuntimeMeshBatcherController::CombineMeshes(const RuntimeMeshBatcher::Objects& objectsToBatch) const {
  return RuntimeMeshBatcher::CombineMeshes(objectsToBatch, Settings());
}
