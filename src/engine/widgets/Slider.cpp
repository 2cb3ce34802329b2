/*
 * Turns a finger's place on the track into a value and a value back into the place of a fill and a
 * knob. OnPointer computes the value, Within rounds and limits it, and Show draws it. Show also
 * remembers the track's width, which Update compares in order to place the knob again after a
 * change of layout.
 */
#include "engine/widgets/Slider.h"

#include "engine/widgets/Canvas.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

ComponentParts Slider::Parts() {
  static constexpr Member fields[] = MEMBERS(Slider, minValue, maxValue, value, wholeNumbers, interactable, fill, knob);
  return {fields, {}};
}

PointerKinds Slider::Handles() const {
  return PointerKind::Down | PointerKind::DragBegin | static_cast<PointerKinds>(PointerKind::Drag);
}

float Slider::Within(float to) const {
  if (wholeNumbers) to = std::round(to);
  // Limits after rounding, so a bound that isn't whole wins over a whole number. The inner max
  // keeps std::clamp valid where the upper bound is below the lower one; the value is then
  // minValue.
  return std::clamp(to, minValue, std::max(minValue, maxValue));
}

void Slider::SetSilently(float to) {
  value = Within(to);
  Show();
}

void Slider::Set(float to) {
  if (std::exchange(value, Within(to)) == value) return;
  Show();
  onValueChanged(value);
}

void Slider::SetBounds(float least, float most) {
  minValue = least;
  maxValue = most;
  Set(value);
  // The same value may now stand elsewhere: 5 is half of the way to 10 but a quarter of the way to
  // 20.
  Show();
}

// A layout needs no more than the line of the slider itself.
void Slider::OnCreated() {
  const Ref<SceneObject> host = Host();
  const auto make = [&host](const char* name) {
    const Ref<SceneObject> made = SceneObject::Create(name, host);
    made->Add<Box>();
    return made;
  };
  // Parts that the layout has brought along are kept as they are.
  if (!fill) {
    const Ref<SceneObject> part = make("Fill");
    Ui::Look& look = part->Get<Box>()->look;
    look.x = look.y = Ui::Place::Fill;
    look.radius = 99;
    look.shine = 0.25f;
    look.fill = host->Get<Box>()->look.on;
    fill = part->Add<Image>();
  }
  if (knob) return;
  knob = make("Knob");
  Ui::Look& look = knob->Get<Box>()->look;
  look.width.units = look.height.units = 36;
  look.x = Ui::Place::Start;
  look.circle = true;
  look.shadow = 6;
  look.fill = {{255, 255, 255, 255}, {214, 222, 240, 255}};
}

void Slider::Update() {
  if (Host()->Get<Box>()->Size().x != width_) Show();
}

void Slider::Show() {
  // Equal bounds would divide by zero.
  const float way = maxValue > minValue ? (value - minValue) / (maxValue - minValue) : 0;
  if (fill) fill->fillAmount = way;
  SetActive(knob, interactable);  // else it only shows how far something is
  if (!knob) return;
  const Ref<Box> box = knob->Get<Box>(), track = Host()->Get<Box>();
  if (!box || !track) return;
  width_ = track->Size().x;
  // The knob's left edge, so that the knob stays on the track: with a width of 236 and a knob of
  // 36, half the way gives 100.
  box->look.at.x = way * (width_ - box->Size().x);
  box->Changed();
}

void Slider::OnPointer(const PointerEvent& event) {
  if (!interactable) return;
  const Ref<Box> track = Host()->Get<Box>();
  const float knobWidth = knob ? knob->Get<Box>()->Size().x : 0;
  const float room = track->Size().x - knobWidth;
  // The reverse of Show, with the knob's middle under the finger: 118 on that track gives (118 -
  // 18) / 200 = 0.5. A Down alone already moves the value there.
  const float at = ToUnits(event.position).x - track->ScreenPosition().x - knobWidth / 2;
  Set(minValue + (maxValue - minValue) * (room > 0 ? std::clamp(at / room, 0.f, 1.f) : 0));
}

}  // namespace Engine
