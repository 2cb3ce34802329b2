#pragma once
#include "base/Random.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"
#include "engine/Widgets.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Small things that are needed all over the client.
struct Utility {
  static void SetActiveSelf(const Ref<SceneObject>& sceneObject, bool activeSelf) {
    SetActive(sceneObject, activeSelf);
  }
  static void InitLocalTransform(const Ref<SceneObject>& sceneObject);
  static void InitLocalTransform(const Ref<Component>& component) { InitLocalTransform(component->Host()); }
  static void SetLocalTransform(const Ref<SceneObject>& sceneObject, const Vector3& position,
                                const Quaternion& rotation, const Vector3& scale);

  // Switches the object off at the end of this frame and on again at the end of the next: its effects begin anew.
  static void ResetActiveSelfDelay(const Ref<SceneObject>& sceneObject);
  static Task ImplResetActiveSelfDelay(Ref<SceneObject> sceneObject);

  // A widget's place on the screen in pixels, whatever its anchors are, and the way back.
  static Vector3 GetNotAnchoredPosition(const Ref<WidgetRect>& rect, const Ref<Canvas>& canvas);
  static void SetAnchoredPosition(const Ref<WidgetRect>& rect, const Ref<Canvas>& canvas, const Vector3& position);

  static void SetLayerRecursive(const Ref<SceneObject>& root, int layerId);

  template <class T>
  static void Shuffle(std::vector<T>& list) {
    for (std::size_t n = list.size(); n > 1; --n) {
      std::swap(list[SharedRandom().Between(std::size_t{0}, n)], list[n - 1]);
    }
  }

  // `rate` per cent of the value; a whole number is rounded up.
  static int ValueOfRate(int value, float rate);
  static float ValueOfRate(float value, float rate) { return value * rate * 0.01f; }

  // The form in which longer texts are stored: Base64 over bzip2 over ASCII. Other characters become question marks.
  // Decompress throws DataError for damaged data and gives an empty text for data of another kind.
  static std::string Compress(std::string_view text);
  static std::string Decompress(std::string_view stored);
};
