/*
 * Helpers for scene objects, widget positions, percentages and stored texts. The two position
 * functions undo each other, as both go by the same stretch and the same anchor point. Compress
 * and Decompress are a pair too, though characters outside ASCII are lost on the way.
 */
#include "core/util/Utility.h"

#include "base/Bzip2.h"
#include "base/Encoding.h"
#include "base/Utf8.h"
#include "core/Global.h"
#include "core/util/Factories.h"
#include "engine/device/Device.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::size_t kLongestText = 1 << 20;  // far beyond any stored appearance

// What a canvas over the screen stretches its widgets by; 1 where it doesn't.
Vector2 StretchOf(const Ref<Canvas>& canvas) {
  if (!canvas || canvas->renderMode != CanvasMode::OverScreen) return {1, 1};
  const Vector3& scale = canvas->Host()->LocalScale();
  // A scale of 0 or below counts as 1, because SetAnchoredPosition divides by it.
  return {scale.x > 0 ? scale.x : 1, scale.y > 0 ? scale.y : 1};
}

Vector2 AnchorInPixels(const Ref<WidgetRect>& rect) {
  // A widget that is anchored to a range counts from its middle: anchors at 0 and 1 on a screen
  // 1920 wide give 960.
  const Vector2 middle = (rect->anchorMin + rect->anchorMax) * 0.5f;
  return {middle.x * static_cast<float>(ThisDevice().screenWidth),
          middle.y * static_cast<float>(ThisDevice().screenHeight)};
}

}  // namespace

void Utility::InitLocalTransform(const Ref<SceneObject>& sceneObject) {
  SetLocalTransform(sceneObject, {}, {}, {1, 1, 1});
}

void Utility::SetLocalTransform(const Ref<SceneObject>& sceneObject, const Vector3& position,
                                const Quaternion& rotation, const Vector3& scale) {
  sceneObject->SetLocalPosition(position);
  sceneObject->SetLocalRotation(rotation);
  sceneObject->SetLocalScale(scale);
}

void Utility::ResetActiveSelfDelay(const Ref<SceneObject>& sceneObject) {
  Global::StartCoroutine(ImplResetActiveSelfDelay(sceneObject));
}

// Takes its Ref by value: the coroutine goes on after the caller has returned, when a reference
// could dangle.
Task Utility::ImplResetActiveSelfDelay(Ref<SceneObject> sceneObject) {
  co_await EndOfFrame();
  SetActive(sceneObject, false);
  co_await EndOfFrame();
  SetActive(sceneObject, true);
}

Vector3 Utility::GetNotAnchoredPosition(const Ref<WidgetRect>& rect, const Ref<Canvas>& canvas) {
  if (!rect) return {};
  const Vector2 stretch = StretchOf(canvas), anchor = AnchorInPixels(rect);
  const Vector3& position = rect->anchoredPosition;
  return {position.x * stretch.x + anchor.x, position.y * stretch.y + anchor.y, position.z};
}

void Utility::SetAnchoredPosition(const Ref<WidgetRect>& rect, const Ref<Canvas>& canvas, const Vector3& position) {
  if (!rect) return;
  const Vector2 stretch = StretchOf(canvas), anchor = AnchorInPixels(rect);
  // With a stretch of 2 and an anchor at 960, 1160 on the screen becomes 100, and
  // GetNotAnchoredPosition turns 100 back into 1160.
  rect->anchoredPosition = {(position.x - anchor.x) / stretch.x, (position.y - anchor.y) / stretch.y, position.z};
}

void Utility::SetLayerRecursive(const Ref<SceneObject>& root, int layerId) {
  Pattern::SceneObjectFactory::SetLayer(root, layerId, true);
}

int Utility::ValueOfRate(int value, float rate) {
  // The cast picks the float overload; without it this function would call itself without end. 25
  // per cent of 10 is 2.5 and gives 3.
  return ToWhole<int>(std::ceil(ValueOfRate(static_cast<float>(value), rate)));
}

std::string Utility::Compress(std::string_view text) {
  std::string ascii;
  // Goes by UTF-16 units, so a character that needs two of them becomes two question marks.
  for (const char16_t unit : Utf8::ToUnits(text)) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
  return ToBase64(Bzip2::Compress(ToBytes(ascii)));
}

std::string Utility::Decompress(std::string_view stored) {
  // Checked before decoding, so an overlong text costs no work. The same limit bounds the unpacked
  // text below, as a small packed one can grow enormously.
  if (stored.size() > kLongestText) throw DataError("The stored text is too long.");
  const std::vector<std::uint8_t> packed = FromBase64(stored);
  if (packed.size() < 4) throw DataError("The stored text is cut off.");
  // A bzip2 stream begins with "BZh" and a block size from 1 to 9. The length check above makes
  // the fourth byte safe to read.
  if (!ToText(packed).starts_with("BZh") || packed[3] < '1' || packed[3] > '9') return "";
  std::string text(ToText(Bzip2::Decompress(packed, kLongestText)));
  std::ranges::replace_if(text, [](char character) { return static_cast<unsigned char>(character) >= 0x80; }, '?');
  return text;
}
