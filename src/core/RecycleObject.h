#pragma once
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"

#include <memory>
#include <vector>

class RecycleObject;

// What a component of a pooled object implements when the object must stay active while it is free, because it would
// lose its state otherwise: it is parked far away instead.
struct ParkedWhileFree {
  virtual ~ParkedWhileFree() = default;
  virtual void Park(bool parked) = 0;
};

// Says whether a camera sees the object.
struct SeenByCamera {
  virtual ~SeenByCamera() = default;
  virtual bool IsVisible() const = 0;
};

// The free instances of one template, the one given back longest ago first.
struct RecycleObjectPool {
  std::vector<Ref<RecycleObject>> recycleObjects;

  Ref<RecycleObject> GetPoolObject();
  void ReturnToPoolObject(const Ref<RecycleObject>& robject);
};

// On every pooled instance. A template may have one too: its fields are then the settings of the pool.
class RecycleObject : public Component {
 public:
  float lifeTime = 0;                          // seconds of each use; 0 is for ever
  bool isAvoidingToRemoveWhenVisible = false;  // an expired instance waits until no camera sees it
  int FirstAllocationCount = 1;                // instances made with the pool
  int AllocationGranularity = 1;               // instances made at once when none is free
  bool DontDestroyOnRecycleManager = false;    // stays, however long it is free

  float OneTimeLifeTime = -1;  // for this use only
  float Age = 0;               // of this use, while a lifetime applies
  bool IsPauseState = false;
  Ref<SceneObject> EffectTargetAnchor;  // a place for whoever uses the instance

  Event<> OnInitializeCallback;  // it was taken
  Event<> OnDestroyCallback;     // it is given back

  bool IsUsing() const { return isUsing_; }

  // Gives the instance back at the end of the frame. One that no pool made is destroyed.
  void Destroy();
  void Reset(float newLifeTime);
  void AddAge(float age);

  static ComponentParts Parts();
  void OnStarted() override;
  void OnDestroyed() override { release_.Stop(); }
  void Update() override;

 private:
  friend class RecycleManager;
  friend struct RecycleObjectPool;

  void Release();
  bool IsWaitingForCameras() const;

  std::shared_ptr<RecycleObjectPool> pool_;
  Task release_;
  double lastAccessedTime_ = 0;
  bool isUsing_ = false;
};

// To its pool; an object of no pool is destroyed.
void GiveBack(const Ref<SceneObject>& object);
