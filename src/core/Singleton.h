#pragma once
#include "engine/SceneObject.h"

// One shared instance of a class, for the four kinds of classes.

// A plain class: made at the first use and kept.
template <class T>
class Singleton {
 public:
  static T& Instance() {
    static T instance;
    return instance;
  }
};

// A component that registers itself when it is created. None before that, and after its end.
template <class T>
class SingletonComponent : public Component {
 public:
  static const Ref<T>& Instance() { return instance_; }

 protected:
  static inline Ref<T> instance_;
};

// A component that is found in the loaded scenes or made there. It goes with its scene, and the next use finds or
// makes another.
template <class T>
class TempSingletonComponent : public Component {
 public:
  static bool IsValid() { return static_cast<bool>(instance_); }

  static const Ref<T>& Instance() {
    if (instance_) return instance_;
    Destroy(sceneObject_);
    instance_ = FindInScenes<T>();
    if (!instance_) instance_ = SceneObject::Create(std::string(TypeName<T>()))->template Add<T>();
    sceneObject_ = instance_->Host();
    return instance_;
  }

 private:
  static inline Ref<SceneObject> sceneObject_;
  static inline Ref<T> instance_;
};
