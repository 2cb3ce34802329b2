#pragma once
#include "core/ManagerBase.h"
#include "core/RecycleObject.h"

#include <map>

class RecycleManagerSetting : public ManagerSetting {};

// Pools of scene objects, one for each template, so that a battle's many short-lived objects aren't made and destroyed
// each time. They serve one level: its start and its end empty them.
class RecycleManager : public GlobalManager<RecycleManagerSetting> {
 public:
  // An instance in use, or none for no template. Give it back with RecycleObject::Destroy.
  Ref<SceneObject> GetInstance(const Ref<SceneObject>& resourceObject, const Vector3& position,
                               const Quaternion& rotation, const Ref<SceneObject>& parent = {});
  Ref<SceneObject> GetInstance(const Ref<SceneObject>& resourceObject, const Ref<SceneObject>& parent = {});

  // Makes a template's first instances before they are needed; only in a level, and only once.
  void Preload(const Ref<SceneObject>& resourceObject);
  // Sees to it that at least so many are free.
  void Resize(const Ref<SceneObject>& resourceObject, int numberOfInstances);
  void AllocateInstances(const Ref<SceneObject>& resourceObject, int numberOfNewInstances);

  void ClearRecycleObjectPools();
  void CleanUp();  // destroys what has been free for long

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void Update() override;
  void OnLevelStart() override { ClearRecycleObjectPools(); }
  void OnLevelEnd() override;

 private:
  friend class RecycleObject;

  struct Entry {
    Ref<SceneObject> resourceObject;
    std::shared_ptr<RecycleObjectPool> pool;
  };

  static void Rest(const Ref<SceneObject>& instance);
  static void Wake(const Ref<SceneObject>& instance);
  const std::shared_ptr<RecycleObjectPool>& PoolOf(const Ref<SceneObject>& resourceObject, bool& isFirstAllocation);
  static Ref<RecycleObject> Join(const std::shared_ptr<RecycleObjectPool>& pool, const Ref<SceneObject>& copy);

  std::map<Engine::ObjectId, Entry> pools_;
  double currentTime_ = 0;  // in a level, since the last clean-up
};
