#pragma once
#include "engine/ComponentType.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "engine/widgets/Look.h"
#include "engine/widgets/Pointers.h"

#include <functional>

namespace Engine {

class Letters;
class Texture;
struct TextLine;

// What a layout is made of. Every object of a screen has a Box; what it shows or does beside that are components that
// the game's code refers to.
class Text;
class Image;
class RawImage;
class Button;
class Camera;
class Canvas;
class CanvasGroup;

class Box : public Component {
 public:
  Ui::Look look;

  // Right whenever they are read, hidden or not: reading lays out what has changed. In units, from the parent's corner.
  glm::vec2 Position() { return Settle(), position_; }
  glm::vec2 Size() { return Settle(), size_; }
  float PreferredHeight() { return Links(), Measure(Settle(), size_.x).y; }
  glm::vec2 ScreenPosition();
  glm::vec2 InnerSize() { return Settle(), glm::max(glm::vec2(0), size_ - Pads()); }  // without its padding
  glm::vec2 ContentSize();  // of what it holds, which may be more than it shows

  // After a change of what it shows or how. Cheap when called again before the next reading.
  void Changed();

  glm::vec2 scroll{0};  // of what it holds
  glm::vec2 offset{0};  // moves its picture alone
  // Its picture lies above the box and what comes before it in the layout, beneath what follows.
  Ref<Camera> view;
  double openedAt = -1e9, pressedAt = -1e9, releasedAt = -1e9, scrolledAt = -1e9;

  // Who gets a touch there: the topmost box that takes touches, which may be one that only keeps them from what is
  // below. Null where there is none, or where a group lets touches through.
  Box* Touched(glm::vec2 point);

  // As last laid out: for the painter, which has read the top's size.
  const glm::vec2& PlacedAt() const { return position_; }
  const glm::vec2& PlacedSize() const { return size_; }

  // For a top that is no canvas: the room that it fills, and what of it a notch takes (left, top, right, bottom).
  void SetRoom(glm::vec2 size, const std::array<float, 4>& unsafe = {});

  // For the painter: in order, also the hidden ones.
  const std::vector<Box*>& Below() { return Links(), below_; }
  Text* text = nullptr;
  Image* image = nullptr;
  RawImage* rawImage = nullptr;
  Button* button = nullptr;
  CanvasGroup* group = nullptr;
  Canvas* canvas = nullptr;
  glm::vec2 contentSize{0};

  static inline int measured = 0, placed = 0;  // counters, to see what a change costs

  void OnEnabled() override;
  static ComponentParts Parts();
  static void PartsChanged(SceneObject& whole);

 private:
  friend class LongList;
  glm::vec2 Corner() const { return {look.pad[0] + unsafe_[0], look.pad[1] + unsafe_[1]}; }
  glm::vec2 Pads() const { return Corner() + glm::vec2(look.pad[2] + unsafe_[2], look.pad[3] + unsafe_[3]); }
  void Links();  // finds the components beside it and the boxes below it, after a change
  void KeepOff(const std::array<float, 4>& unsafe);  // of what fills a screen: what of it a notch takes
  Box* Settle();
  Box* Above() const;
  bool IsHidden() const { return !Host()->IsActiveSelf(); }
  glm::vec2 Measure(Box*, float room) { return Measure(room); }
  glm::vec2 Measure(float room);  // its size by content, when it may be so wide
  glm::vec2 MeasureFlow(float room);
  void Arrange(glm::vec2 size);
  void ArrangeLine(glm::vec2 inner, bool isRow);
  void ArrangeGrid(glm::vec2 inner);
  void PlaceIn(Box& child, glm::vec2 corner, glm::vec2 room, glm::vec2 by);
  void Put(Box& child, glm::vec2 position, glm::vec2 size);
  int Columns(float width, glm::vec2& cell);
  float Spread(float room, float cell, int columns) const;

  glm::vec2 position_{0}, size_{0};
  std::array<float, 4> unsafe_{};  // of a screen's top
  std::array<float, 4> beyond_{};  // how far the screen goes on past each edge, as far as only stacks lie around it
  std::vector<Box*> below_;
  struct {
    float room = -1;
    glm::vec2 size;
  } known_[2];  // the last two answers of Measure
  bool linked_ = false, stale_ = true, isTop_ = false, takesTouches_ = false;
};

class Text : public Component {
 public:
  std::string text;
  bool markup = true;                     // off for what a player wrote
  std::size_t typed = std::string::npos;  // how many of its bytes are seen, while somebody says it
  void Set(std::string value);            // all of it is seen then
  struct Shaped;
  const Shaped& Lines(float room);             // broken to that width; kept until text, size or width change
  const std::vector<TextLine>& Shown() const;  // as last broken
  Text();
  static ComponentParts Parts();
  ~Text() override;

 private:
  std::unique_ptr<Shaped> shaped_;
};

class Image : public Component {
 public:
  float fillAmount = 1;
  static ComponentParts Parts();
};

// Fills its box with a picture that isn't one of the icons, such as one that was downloaded.
class RawImage : public Component {
 public:
  Ref<Texture> texture;  // without one it shows nothing
  static ComponentParts Parts();
};

// What a layout binds to an event: an operation of a component above, found by name.
struct Binding {
  Ref<Component> target;
  std::string operation, argument;  // a whole number, or none
  void operator()() const;
  static const struct Type type;
};

class Button : public Component, public PointerHandler {
 public:
  std::vector<Binding> click, press, release;  // from the layout
  Event<> onClick, onPress, onRelease;         // from code
  bool interactable = true;
  bool locked = false, on = false;  // look of a lock mark; of a chosen tab
  void Click();                     // also of a hidden one

  PointerKinds Handles() const override;
  void OnPointer(const PointerEvent& event) override;
  static ComponentParts Parts();
};

void SetText(const Ref<Text>& text, std::string value);
// For what a player wrote, within a text that has marks: it shows as it stands.
std::string Plain(std::string text);
void SetTextSize(const Ref<Text>& text, float size);
void SetIcon(const Ref<Image>& image, std::string_view icon);

void RegisterLayoutWidgets();

}  // namespace Engine
