/*
 * Feeds touches, keys and text into a world frame by frame and checks what the widgets make of
 * them. Widgets are put at fixed places under one canvas, callbacks count or write down what they
 * are told, and each touch event runs a frame of its own, so its effects can be checked at once.
 * The order of calls matters throughout: a press must come before its release, and widgets made
 * later lie above earlier ones.
 */
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/Letters.h"
#include "engine/widgets/LongList.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Toggle.h"

#include <gtest/gtest.h>

namespace {

using Phase = Touch::Phase;

// Fingers on a screen of 1280 x 720, where a unit is a pixel. Places count from the upper left corner.
class PointersTest : public testing::Test {
 protected:
  // The canvas has a box but no size of its own set here; the screen gives it one.
  PointersTest() {
    RegisterEngineTypes();
    world.files.contentFolder = CONTENT_FOLDER;
    canvas = SceneObject::Create("Canvas");
    canvas->Add<Canvas>();
    canvas->Add<Box>();
  }

  // Puts a widget at a fixed place and size, with its upper left corner at x, y within the parent.
  // Without a parent it goes onto the canvas.
  template <class T>
  Ref<T> Make(float x, float y, float width, float height, Ref<SceneObject> parent = {}) {
    const Ref<SceneObject> object = SceneObject::Create("Widget", parent ? parent : canvas);
    Ui::Look& look = object->Add<Box>()->look;
    // Start on both axes makes the place count from the upper left corner.
    look.x = look.y = Ui::Place::Start;
    look.at = {x, y};
    look.width.units = width;
    look.height.units = height;
    return object->Add<T>();
  }

  void Do(Phase phase, float x, float y, std::int64_t finger = 0) {
    // The system counts y from the lower edge, the tests from the upper one: 25 here becomes 695
    // there.
    world.inputs.touches.push_back({finger, phase, {x, 720 - y}});
    // Runs at once, so a following event, even of the same finger, falls into the next frame.
    world.RunFrame(0.02);
  }
  void Tap(float x, float y) { Do(Phase::Down, x, y), Do(Phase::Up, x, y); }

  World world;
  Ref<SceneObject> canvas;
};

TEST_F(PointersTest, AButtonIsClickedWhereTheFingerCameDownAndUp) {
  const Ref<Button> button = Make<Button>(100, 100, 200, 60);
  int clicks = 0, presses = 0, releases = 0;
  button->onClick.Add({button, [&] { ++clicks; }});
  button->onPress.Add({button, [&] { ++presses; }});
  button->onRelease.Add({button, [&] { ++releases; }});
  Tap(150, 130);
  EXPECT_EQ(clicks, 1);
  // None of these three rows is a click: the finger leaves before it goes up, the touch is
  // cancelled, or it came down elsewhere. The first two still count as a press and a release,
  // which makes three of each with the tap above; the last one does neither.
  Do(Phase::Down, 150, 130), Do(Phase::Moved, 600, 400), Do(Phase::Up, 600, 400);
  Do(Phase::Down, 150, 130), Do(Phase::Cancelled, 150, 130);
  Do(Phase::Down, 600, 400), Do(Phase::Up, 150, 130);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(presses, 3);
  EXPECT_EQ(releases, 3);
  button->interactable = false;
  Tap(150, 130);
  EXPECT_EQ(clicks, 1);
}

TEST_F(PointersTest, EachFingerHasItsOwnWidget) {
  const Ref<Button> left = Make<Button>(0, 0, 100, 100), right = Make<Button>(500, 0, 100, 100);
  std::string told;
  left->onClick.Add({left, [&] { told += "left "; }});
  right->onClick.Add({right, [&] { told += "right "; }});
  // Both fingers are down at the same time, and the first goes up while the second still holds its
  // own button.
  Do(Phase::Down, 50, 50, 1), Do(Phase::Down, 550, 50, 2);
  Do(Phase::Up, 50, 50, 1), Do(Phase::Up, 550, 50, 2);
  EXPECT_EQ(told, "left right ");
}

TEST_F(PointersTest, AClickMayDestroyItsButtonOrCoverIt) {
  const Ref<Button> button = Make<Button>(0, 0, 100, 100);
  int others = 0;
  // The button goes away in the middle of its own click. Its reference must then read as empty.
  button->onClick.Add({button, [&] { Destroy(button->Host()); }});
  Tap(50, 50);
  EXPECT_FALSE(button);
  const Ref<Button> below = Make<Button>(0, 0, 100, 100);
  below->onClick.Add({below, [&] { ++others; }});
  // Made after the button and of the same size, so it covers the button completely.
  Make<Image>(0, 0, 100, 100)->Host()->Get<Box>()->look.solid = true;  // keeps touches from what is below
  Tap(50, 50);
  EXPECT_EQ(others, 0);
}

TEST_F(PointersTest, GroupsKeepTouchesAway) {
  const Ref<Button> button = Make<Button>(0, 0, 100, 100), below = Make<Button>(0, 0, 100, 100);
  // It was made last and would lie on top; as first child it lies below.
  below->Host()->SetSiblingIndex(0);
  std::string told;
  button->onClick.Add({button, [&] { told += "top "; }});
  below->onClick.Add({below, [&] { told += "below "; }});
  const Ref<CanvasGroup> group = button->Host()->Add<CanvasGroup>();
  // The button no longer reacts but still catches the touch, so the first tap tells nobody. Only
  // when the group stops blocking does the second tap reach the button below.
  group->interactable = false;
  Tap(50, 50);
  group->blocksRaycasts = false;
  Tap(50, 50);
  EXPECT_EQ(told, "below ");
}

TEST_F(PointersTest, AListFollowsTheFingerAndItsButtonsAreLeftAlone) {
  const Ref<ScrollView> view = Make<ScrollView>(0, 0, 200, 300);
  view->Host()->Get<Box>()->look.flow = Ui::Flow::Column;
  view->Host()->Get<Box>()->look.scroll = true;
  int clicks = 0, moves = 0;
  for (int i = 0; i < 10; ++i) {
    const Ref<Button> row = Make<Button>(0, 0, 200, 100, view->Host());
    row->onClick.Add({row, [&] { ++clicks; }});
  }
  view->onValueChanged.Add({view, [&](Vector2) { ++moves; }});
  EXPECT_EQ(view->ContentSize().y, 1000);
  // The finger comes down on a row's button and moves 100 upwards in two steps. The list follows
  // the whole way, and the button loses its click to the scrolling.
  Do(Phase::Down, 100, 250), Do(Phase::Moved, 100, 200), Do(Phase::Moved, 100, 150);
  EXPECT_EQ(view->Position().y, 100);
  Do(Phase::Up, 100, 150);
  EXPECT_GT(view->velocity.y, 0);
  const float let = view->Position().y;
  world.RunFrame(0.02);
  EXPECT_GT(view->Position().y, let);  // it goes on by itself
  // Ten seconds are plenty for the list to come to rest. It may go no further than 1000 - 300 =
  // 700.
  for (int i = 0; i < 500; ++i) world.RunFrame(0.02);
  EXPECT_LE(view->Position().y, 700);
  EXPECT_EQ(view->velocity.y, 0);
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(moves, 2);
  // A touch that doesn't move still reaches the row under it.
  Tap(100, 150);
  EXPECT_EQ(clicks, 1);
  // A fraction of 1 is the end of the way, the same 700.
  view->SetFraction({0, 1});
  EXPECT_EQ(view->Position().y, 700);
}

TEST_F(PointersTest, AListMayBeFilledAnewWhileItScrolls) {
  const Ref<SceneObject> object = SceneObject::CreateOutside("List");
  Ui::Look& look = object->Add<Box>()->look;
  look.flow = Ui::Flow::Column;
  look.width.units = 200, look.height.units = 300, look.scroll = true;
  look.x = look.y = Ui::Place::Start;
  object->Add<ScrollView>();
  const Ref<LongList> list = object->Add<LongList>();
  // Without a layout the list has to be told how a row is made. The object is put together outside
  // the world and enters it when it is complete.
  list->make = [](const Ref<SceneObject>& parent) {
    const Ref<SceneObject> row = SceneObject::Create("Row", parent);
    row->Add<Box>()->look.height.units = 50;
    return row;
  };
  world.Enter({{object}}, canvas);
  std::set<int> shown;
  const auto fill = [&](const Ref<SceneObject>&, int index) { shown.insert(index); };
  list->SetContents(1000, fill);
  object->Get<ScrollView>()->onValueChanged.Add({list, [&](Vector2) {
                                                   // Cleared first, so that the set holds only what the
                                                   // new contents were asked for.
                                                   shown.clear();
                                                   list->SetContents(20, fill);  // news has come in
                                                 }});
  Do(Phase::Down, 100, 250), Do(Phase::Moved, 100, 150);
  // Scrolled by 100, the list begins with row 100 / 50 = 2. The rows 2 to 7 fill the 300 units,
  // and row 8 begins right at the lower edge.
  EXPECT_EQ(shown, (std::set{2, 3, 4, 5, 6, 7, 8}));
  Do(Phase::Up, 100, 150);
  for (int i = 0; i < 200; ++i) world.RunFrame(0.02);
  // Twenty rows of 50 are 1000 high, so the end lies at 700, although the list was moving through
  // a thousand rows when the change came.
  EXPECT_LE(object->Get<ScrollView>()->Position().y, 700);
}

TEST_F(PointersTest, ARowWithinAListLeavesTheOtherWayToIt) {
  const auto make = [this](Ui::Flow flow, float width, float height, const Ref<SceneObject>& parent) {
    const Ref<ScrollView> view = Make<ScrollView>(0, 0, width, height, parent);
    Ui::Look& look = view->Host()->Get<Box>()->look;
    look.flow = flow, look.scroll = true;
    // Each view scrolls one way only, the one its children are lined up in.
    view->horizontal = flow == Ui::Flow::Row, view->vertical = !view->horizontal;
    return view;
  };
  const Ref<ScrollView> list = make(Ui::Flow::Column, 300, 300, canvas);
  const Ref<ScrollView> row = make(Ui::Flow::Row, 300, 100, list->Host());
  for (int i = 0; i < 6; ++i) Make<Image>(0, 0, 100, 100, row->Host());
  for (int i = 0; i < 6; ++i) Make<Image>(0, 0, 100, 100, list->Host());
  // Otherwise the row would go on by itself after the finger has left, and its place could not be
  // compared exactly.
  row->inertia = false;
  // The finger goes 50 sideways and 5 up. The greater part decides: the row takes the gesture and
  // the list doesn't move at all.
  Do(Phase::Down, 150, 50), Do(Phase::Moved, 100, 45);
  EXPECT_EQ(row->Position().x, 50);
  EXPECT_EQ(list->Position().y, 0);
  Do(Phase::Up, 100, 45);
  row->SetPosition({50, 0});
  // This time it goes 5 sideways and 50 up, from within the same row, so the list moves and the
  // row keeps its 50.
  Do(Phase::Down, 150, 80), Do(Phase::Moved, 145, 30);
  EXPECT_EQ(row->Position().x, 50);
  EXPECT_EQ(list->Position().y, 50);
}

TEST_F(PointersTest, WidgetsFitATurnedScreen) {
  const Ref<Slider> slider = Make<Slider>(0, 0, 0, 20);
  slider->Host()->Get<Box>()->look.x = Ui::Place::Fill;
  slider->Set(1);
  // The right edge of the knob, which at the value 1 coincides with that of the slider.
  const auto end = [&] {
    const Ref<Box> knob = slider->knob->Get<Box>();
    return knob->ScreenPosition().x + knob->Size().x;
  };
  world.RunFrame(0.02);
  EXPECT_EQ(end(), 1280);
  // Only the screen changes, nobody touches the slider. One frame must be enough for it to follow.
  world.thisDevice.screenWidth = 1600;
  world.RunFrame(0.02);
  EXPECT_EQ(end(), 1600);
}

// A second finger of the same number: the system never told of the first one's end.
TEST_F(PointersTest, WhatWasPressedIsAlwaysReleased) {
  const Ref<Button> stick = Make<Button>(0, 0, 100, 100);
  int presses = 0, releases = 0;
  stick->onPress.Add({stick, [&] { ++presses; }});
  stick->onRelease.Add({stick, [&] { ++releases; }});
  // The second press comes without an end of the first, so the first is released on its behalf.
  // The second is still held, hence one release less.
  Do(Phase::Down, 50, 50), Do(Phase::Down, 50, 50);
  EXPECT_EQ(presses, 2);
  EXPECT_EQ(releases, 1);
}

TEST_F(PointersTest, ACanvasThroughACameraHasItsPartOfTheScreen) {
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  // The right half of the screen, from 640 to 1280.
  camera->viewport = {0.5f, 0, 0.5f, 1};
  const Ref<SceneObject> seen = SceneObject::Create("Seen");
  const Ref<Canvas> surface = seen->Add<Canvas>();
  surface->renderMode = CanvasMode::ThroughCamera;
  surface->worldCamera = camera;
  seen->Add<Box>();
  const Ref<Button> button = Make<Button>(0, 0, 100, 100, seen);
  // The button lies at 0, 0 of its own surface, which starts in the middle of the screen.
  EXPECT_EQ(button->Host()->Get<Box>()->ScreenPosition(), glm::vec2(640, 0));
  int clicks = 0;
  button->onClick.Add({button, [&] { ++clicks; }});
  // The first tap would hit if the camera's part were ignored. The second is at 640 + 50 and does
  // hit.
  Tap(50, 50), Tap(690, 50);
  EXPECT_EQ(clicks, 1);
  // A surface whose camera is off takes no touches.
  SetEnabled(camera, false);
  Tap(690, 50);
  EXPECT_EQ(clicks, 1);
}

TEST_F(PointersTest, RealChangesAreReportedOnce) {
  const Ref<Slider> slider = Make<Slider>(0, 0, 236, 20);
  std::vector<float> values;
  slider->onValueChanged.Add({slider, [&](float value) { values.push_back(value); }});
  slider->wholeNumbers = true;
  slider->SetBounds(1, 11);
  // The value 1 is told once, although the new bounds and Set(1) both lead to it. The silent 3
  // isn't told.
  slider->Set(1), slider->SetSilently(3);
  // The middle of the 236 units lies halfway between 1 and 11, at 6.
  Do(Phase::Down, 118, 10), Do(Phase::Up, 118, 10);
  // The value 6 no longer fits and is drawn back to 4, which is a real change and so is told.
  slider->SetBounds(1, 4);
  EXPECT_EQ(values, (std::vector<float>{1, 6, 4}));

  const Ref<Toggle> first = Make<Toggle>(0, 100, 50, 50), second = Make<Toggle>(100, 100, 50, 50);
  first->group = second->group = canvas->Add<ToggleGroup>();
  // The toggles got their group after they were added; this has them enabled anew with the group
  // in place.
  SetActive(canvas, false), SetActive(canvas, true);
  std::string told;
  first->onValueChanged.Add({first, [&](bool on) { told += on ? "1on " : "1off "; }});
  // The second tap changes nothing, as the only one that is on stays on. The third goes to the
  // other toggle and switches this one off.
  Tap(25, 125), Tap(25, 125), Tap(125, 125);
  EXPECT_EQ(told, "1on 1off ");
  second->Set(false);  // code may switch off the last one
  EXPECT_FALSE(second->isOn);
  // The group keeps its rule here too: the second one switches off the first, but without a word
  // to the callback.
  first->SetSilently(true), second->SetSilently(true);
  EXPECT_FALSE(first->isOn);
  EXPECT_EQ(told, "1on 1off ");
}

TEST_F(PointersTest, TextIsWrittenCharacterByCharacter) {
  const Ref<InputField> field = Make<InputField>(0, 0, 300, 50);
  field->characterLimit = 5;
  std::string changed;
  field->onValueChanged.Add({field, [&](std::string text) { changed = text; }});
  // Text and keys are replaced, not added to, so each call stands for just what arrives in its one
  // frame.
  const auto type = [this](std::string text, std::set<int> keys = {}) {
    world.inputs.text = std::move(text);
    world.inputs.keysDown = std::move(keys);
    world.RunFrame(0.02);
  };
  // No field is chosen yet, so this must not turn up in the text later.
  type("lost");
  Tap(50, 25);
  EXPECT_TRUE(world.typing.isOn);
  std::string sent;
  field->onSubmit.Add({field, [&](std::string text) { sent = text; }});
  type("한국"), type("too long"), type("", {13});  // at once, as phones do
  // The limit counts characters and not bytes: two syllables and "too" make five, and the rest is
  // dropped.
  EXPECT_EQ(changed, "한국too");
  EXPECT_EQ(sent, "한국too");
  field->Set("한국"), field->Select();
  type("어\n!");
  // The line break is left out, as the field has a single line.
  EXPECT_EQ(changed, "한국어!");
  type("", {276}), type("", {8});  // to the left, and what stands before the caret goes
  // The caret moved to before the "!", so the syllable in front of it was removed.
  EXPECT_EQ(field->text, "한국!");
  world.inputs.composing = "ㅎ";
  world.RunFrame(0.02);
  // What is still being composed is shown at the caret, but doesn't belong to the field's text
  // yet.
  EXPECT_EQ(field->Host()->Get<Text>()->text, "한국ㅎ!");
  EXPECT_EQ(field->text, "한국!");
  world.inputs.composing = "";
  field->characterLimit = 0;
  field->Set("The beginning of a line that is far longer than its field");
  type("", {279});
  const Ref<Text> shown = field->Host()->Get<Text>();
  EXPECT_TRUE(field->text.ends_with(shown->text));  // where the caret is
  field->Host()->Get<Box>()->Size();
  EXPECT_EQ(shown->Shown().size(), 1u);
  Tap(600, 400);
  // A tap elsewhere ends the typing, and the field shows its beginning again instead of the part
  // around the caret.
  EXPECT_TRUE(field->text.starts_with(shown->text));
  EXPECT_FALSE(world.typing.isOn);
  Tap(50, 25);
  SetActive(field->Host(), false);
  // Hiding the field has to end the typing as well, or the system would go on collecting text for
  // it.
  EXPECT_FALSE(world.typing.isOn);
}

class DebugMenu : public Component {
 public:
  // The overlay has no lasting widgets: a call both asks for a control in this frame and returns
  // what was done to it. The choice is therefore handed in and taken back each time.
  void Update() override {
    Overlay& overlay = World::Current().overlay;
    clicks += overlay.Button({0, 0, 100, 50}, "Faster");
    // Three names in two columns make two rows, so a cell is 100 x 50 and "Three" lies at 0, 100.
    choice = overlay.SelectionGrid({0, 50, 200, 100}, choice, names, 2);
  }
  static ComponentParts Parts() { return {}; }
  const std::vector<std::string> names = {"One", "Two", "Three"};
  int clicks = 0, choice = 0;
};

TEST_F(PointersTest, TheDebugOverlayLiesAboveAllWidgets) {
  RegisterComponent<DebugMenu>();
  const Ref<DebugMenu> menu = SceneObject::Create("Menu")->Add<DebugMenu>();
  const Ref<Button> below = Make<Button>(0, 0, 400, 400);
  int clicks = 0;
  below->onClick.Add({below, [&] { ++clicks; }});
  // The overlay's controls must have been asked for once, before a touch can be matched with them.
  world.RunFrame(0.02);
  // Both places lie within the large button too, but the overlay takes the touches: the first hits
  // "Faster", the second the cell of "Three", which has index 2.
  Tap(50, 25), Tap(50, 125);
  EXPECT_EQ(menu->clicks, 1);
  EXPECT_EQ(menu->choice, 2);
  EXPECT_EQ(clicks, 0);
  // Outside the overlay's controls a touch goes to the widgets as usual.
  Tap(300, 300);
  EXPECT_EQ(clicks, 1);
}

}  // namespace
