/*
 * Counts the age of an instance and gives it back to its pool when its lifetime is over. Destroy
 * only schedules Release for the end of the frame, unless the global flag asks for it at once.
 * Release tells the listeners, resets the instance and puts it at the back of the pool, from whose
 * front GetPoolObject takes.
 */
#include "core/RecycleObject.h"

#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/Time.h"

#include <algorithm>

Ref<RecycleObject> RecycleObjectPool::GetPoolObject() {
  if (recycleObjects.empty()) return nullptr;
  const Ref<RecycleObject> first = recycleObjects.front();
  recycleObjects.erase(recycleObjects.begin());
  first->isUsing_ = true;
  return first;
}

void RecycleObjectPool::ReturnToPoolObject(const Ref<RecycleObject>& robject) {
  // A second return would let two users get the same instance.
  if (std::ranges::count(recycleObjects, robject)) return;
  robject->lastAccessedTime_ = Time().now;
  recycleObjects.push_back(robject);
}

ComponentParts RecycleObject::Parts() {
  static constexpr Member fields[] = MEMBERS(RecycleObject, lifeTime, isAvoidingToRemoveWhenVisible,
                                             FirstAllocationCount, AllocationGranularity, DontDestroyOnRecycleManager);
  return {.fields = fields};
}

void RecycleObject::OnStarted() { Age = 0; }

void RecycleObject::Update() { AddAge(Time().delta); }

void RecycleObject::Reset(float newLifeTime) {
  Age = 0;
  lifeTime = newLifeTime;
}

bool RecycleObject::IsWaitingForCameras() const {
  if (!isAvoidingToRemoveWhenVisible) return false;
  const Ref<SeenByCamera> renderer = Host()->Get<SeenByCamera>();
  return renderer && renderer->IsVisible();
}

void RecycleObject::AddAge(float age) {
  if (IsPauseState && !Global::DestroyRecycleObjectImmediately) return;
  // A one-time lifetime of 2 wins over a lifeTime of 5; if neither is above 0, the instance
  // doesn't age.
  const float limit = OneTimeLifeTime > 0 ? OneTimeLifeTime : lifeTime;
  if (limit <= 0) return;
  Age += age;
  if (Age > limit && !IsWaitingForCameras()) Destroy();
}

static Task AtEndOfFrame(std::function<void()> action) {
  co_await EndOfFrame();
  action();
}

void RecycleObject::Destroy() {
  if (pool_ && !isUsing_) return;  // it may be another's by the end of the frame
  if (Global::DestroyRecycleObjectImmediately) {
    // Ends a release already waiting, so that it doesn't run a second time.
    release_.Stop();
    return Release();
  }
  if (release_.IsRunning()) return;
  // Not on the instance itself: what hides it must not keep it from being given back.
  release_ = Global::StartCoroutine(AtEndOfFrame([self = Ref<RecycleObject>(this)] {
    if (self) self->Release();
  }));
}

void RecycleObject::Release() {
  // Cleared first, so a listener that calls Destroy on a pooled instance gets no further than its
  // first check.
  isUsing_ = false;
  OnDestroyCallback();
  const Ref<SceneObject> host = Host();
  if (!host) return;  // a listener destroyed it
  if (!pool_) return ::Destroy(host);
  host->SetParent(Global::RecycleManager()->RootObject());
  RecycleManager::Rest(host);
  Age = 0;
  OneTimeLifeTime = -1;
  pool_->ReturnToPoolObject(this);
}

void GiveBack(const Ref<SceneObject>& object) {
  if (!object) return;
  if (const auto pooled = object->Get<RecycleObject>()) {
    pooled->Destroy();
  } else {
    ::Destroy(object);
  }
}
