/*
 * Lends out copies of template objects and keeps the free ones for the next use. GetInstance takes
 * a free copy from the template's pool or makes new ones; RecycleObject later puts the copy back
 * into the pool that Join gave it. Update sweeps out copies that were free for more than 30
 * seconds, about every ten seconds of play. OnAppStart has to run first, because free copies hang
 * below the root object that it creates.
 */
#include "core/RecycleManager.h"

#include "core/Global.h"
#include "core/HotFix.h"
#include "engine/Time.h"

static constexpr double kCleanupCheckEveryTime = 10;
static constexpr double kCleanupExpiredTime = 30;
static constexpr float kForEver = 1'000'000;

void RecycleManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  CreateRootObject("RecycleManager");
}

void RecycleManager::Rest(const Ref<SceneObject>& instance) {
  if (const Ref<ParkedWhileFree> parked = instance->Get<ParkedWhileFree>()) return parked->Park(true);
  SetActive(instance, false);
}

void RecycleManager::Wake(const Ref<SceneObject>& instance) {
  if (const Ref<ParkedWhileFree> parked = instance->Get<ParkedWhileFree>()) return parked->Park(false);
  SetActive(instance, true);
}

const std::shared_ptr<RecycleObjectPool>& RecycleManager::PoolOf(const Ref<SceneObject>& resourceObject,
                                                                 bool& isFirstAllocation) {
  Entry& entry = pools_[resourceObject.Id()];
  isFirstAllocation = !entry.pool;
  if (isFirstAllocation) entry = {resourceObject, std::make_shared<RecycleObjectPool>()};
  std::erase(entry.pool->recycleObjects, nullptr);  // others may have destroyed some
  return entry.pool;
}

// The instance shares ownership of its pool, so one still in use can be returned even after pools_
// was cleared.
Ref<RecycleObject> RecycleManager::Join(const std::shared_ptr<RecycleObjectPool>& pool, const Ref<SceneObject>& copy) {
  const Ref<RecycleObject> instance = copy->GetOrAdd<RecycleObject>();
  instance->pool_ = pool;
  return instance;
}

void RecycleManager::AllocateInstances(const Ref<SceneObject>& resourceObject, int numberOfNewInstances) {
  if (!resourceObject) return;
  bool isFirstAllocation = false;
  const auto pool = PoolOf(resourceObject, isFirstAllocation);
  for (int i = 0; i < numberOfNewInstances; ++i) {
    const Ref<RecycleObject> instance = Join(pool, Instantiate(resourceObject, RootObject()));
    Rest(instance->Host());
    pool->ReturnToPoolObject(instance);
  }
}

Ref<SceneObject> RecycleManager::GetInstance(const Ref<SceneObject>& resourceObject, const Ref<SceneObject>& parent) {
  return GetInstance(resourceObject, {}, {}, parent);
}

Ref<SceneObject> RecycleManager::GetInstance(const Ref<SceneObject>& resourceObject, const Vector3& position,
                                             const Quaternion& rotation, const Ref<SceneObject>& parent) {
  if (!resourceObject) return nullptr;
  const Ref<RecycleObject> settings = resourceObject->Get<RecycleObject>();
  bool isFirstAllocation = false;
  const auto pool = PoolOf(resourceObject, isFirstAllocation);
  if (isFirstAllocation && settings) AllocateInstances(resourceObject, settings->FirstAllocationCount);
  if (pool->recycleObjects.empty()) {
    // A granularity below 2 makes one copy right at its place, which enters the pool only when it
    // is given back. With 5, five are made at rest, one is handed out below and four stay free.
    if (!settings || settings->AllocationGranularity < 2) {  // as active as its template, and not announced
      const Ref<SceneObject> copy = Instantiate(resourceObject, position, rotation, parent);
      if (copy) Join(pool, copy)->isUsing_ = true;  // music that plays already has ended its copy
      return copy;
    }
    AllocateInstances(resourceObject, settings->AllocationGranularity);
  }
  const Ref<RecycleObject> instance = pool->GetPoolObject();
  const Ref<SceneObject> host = instance->Host();
  host->SetParent(parent);
  host->SetPosition(position);
  host->SetRotation(rotation);
  // Placed before it wakes, so it isn't active at its old place; listeners hear of it when it is
  // both placed and active.
  Wake(host);
  instance->OnInitializeCallback();
  return host;
}

void RecycleManager::Preload(const Ref<SceneObject>& resourceObject) {
  if (!resourceObject || !Global::IsInGame()) return;
  bool isFirstAllocation = false;
  PoolOf(resourceObject, isFirstAllocation);
  if (!isFirstAllocation) return;
  const Ref<RecycleObject> settings = resourceObject->Get<RecycleObject>();
  AllocateInstances(resourceObject, settings ? settings->FirstAllocationCount : 1);
}

void RecycleManager::Resize(const Ref<SceneObject>& resourceObject, int numberOfInstances) {
  if (!resourceObject) return;
  bool isFirstAllocation = false;
  const std::size_t count = PoolOf(resourceObject, isFirstAllocation)->recycleObjects.size();
  // With 3 free and 5 wanted this makes 2; with 8 free the number is -3 and nothing is made.
  AllocateInstances(resourceObject, numberOfInstances - static_cast<int>(count));
}

HOTFIX_SLOT(RecycleManager, 0, ClearRecycleObjectPools)
void RecycleManager::ClearRecycleObjectPools() {
  if (slot0ClearRecycleObjectPools) return slot0ClearRecycleObjectPools.Call<void>(this);
  // Instances in use hold on to their old pool, so they don't come back into a new pool of the
  // same template.
  pools_.clear();
  // Free instances, and those that were parked here since the last time.
  for (const auto& instance : RootObject()->GetAllBelow<RecycleObject>(Engine::Visit::All)) Destroy(instance->Host());
}

HOTFIX_SLOT(RecycleManager, 0, CleanUp)
void RecycleManager::CleanUp() {
  if (slot0CleanUp) return slot0CleanUp.Call<void>(this);
  const auto sweep = [](const Ref<RecycleObject>& instance) {
    // True takes the reference out of the pool; a null one belongs to an object destroyed
    // elsewhere.
    if (!instance) return true;
    const bool hasExpired = Time().now - instance->lastAccessedTime_ > kCleanupExpiredTime;
    if (!hasExpired || instance->DontDestroyOnRecycleManager) return false;
    Destroy(instance->Host());
    return true;
  };
  for (const auto& [id, entry] : pools_) std::erase_if(entry.pool->recycleObjects, sweep);
  // A pool stays while its template exists, even when empty, so the template's first allocation
  // isn't repeated.
  std::erase_if(pools_, [](const auto& entry) {
    return !entry.second.resourceObject && entry.second.pool->recycleObjects.empty();
  });
}

HOTFIX_SLOT(RecycleManager, 0, Update)
void RecycleManager::Update() {
  if (slot0Update) return slot0Update.Call<void>(this);
  if (!Global::IsInGame()) return;
  currentTime_ += Time().delta;
  if (currentTime_ <= kCleanupCheckEveryTime) return;
  // Keeps the excess: 10.02 becomes 0.02, so late frames don't add up.
  currentTime_ -= kCleanupCheckEveryTime;
  CleanUp();
}

HOTFIX_SLOT(RecycleManager, 0, OnLevelEnd)
void RecycleManager::OnLevelEnd() {
  if (slot0OnLevelEnd) return slot0OnLevelEnd.Call<void>(this);
  // The flag makes each release happen at once and also overrides a pause. Instances whose
  // lifetime runs out in the loop are thus parked below the root object before the clearing
  // destroys what is there. Those without a lifetime aren't aged.
  Global::DestroyRecycleObjectImmediately = true;
  for (const auto& instance : FindAllInScenes<RecycleObject>()) {
    if (instance) instance->AddAge(kForEver);
  }
  ClearRecycleObjectPools();
  Global::DestroyRecycleObjectImmediately = false;
}
