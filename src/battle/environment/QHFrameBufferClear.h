#pragma once
#include "engine/AudioListener.h"

// The one object with the tag "ClearCamera": it outlives scenes, and listens wherever no battle's camera does. It has
// no camera, since every frame begins with an empty picture.
class QHFrameBufferClear : public Component {
 public:
  void OnCreated() override;
  void Update() override;

 private:
  Ref<AudioListener> listener_;
};
