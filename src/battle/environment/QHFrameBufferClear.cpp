/*
 * The newest object wins: on creation it destroys the others with its tag, and in each frame it
 * leaves the listening to a battle's player camera if there is one.
 */
#include "battle/environment/QHFrameBufferClear.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"

void QHFrameBufferClear::OnCreated() {
  for (const Ref<SceneObject>& older : FindObjectsByTag("ClearCamera")) {
    if (older != Host()) Destroy(older);
  }
  listener_ = Host()->Get<AudioListener>();
  KeepAcrossScenes(Host());
}

void QHFrameBufferClear::Update() {
  const bool hasOther = Global::IsInGame() && Level::IngameManager() && Level::IngameManager()->PlayerCamera;
  SetEnabled(listener_, !hasOther);
}
