/*
 * Checks the helpers that scenes and their interface rely on: look-ups that may add components,
 * layers and widget positions, guarded coroutines, the native keyboard, key bindings, combo boxes
 * and the string table. The tests share the fixture's world, set its screen, inputs or native
 * calls directly, and run frames by hand where work is put off. Those that need the global object
 * call Boot first.
 */
#include "battle/control/KeyCodeHandler.h"
#include "core/ComboBox.h"
#include "core/util/Debug.h"
#include "core/util/DestroyOnStart.h"
#include "core/util/Factories.h"
#include "core/util/StringTable.h"
#include "core/util/Utility.h"
#include "tests/core/Boot.h"
#include "ui/CoroutineExtension.h"
#include "ui/controls/AndroidKeyboard.h"

namespace {

using Pattern::ComponentFactory;
using Pattern::IfNotExist;
using Pattern::SceneObjectFactory;
using SceneUtilTest = BootTest;

TEST_F(SceneUtilTest, LookUpsAddOnlyWhatTheyAreAskedFor) {
  const Ref<SceneObject> top = SceneObject::Create("top");
  const Ref<SceneObject> hidden = SceneObject::Create("hidden", top);
  hidden->Add<Canvas>();
  SetActive(hidden, false);
  top->SetLocalRotation(FromEuler({0, 90, 0}));
  EXPECT_FALSE(ComponentFactory::GetComponent<Canvas>(top, IfNotExist::ReturnNull));
  // Without an object there is nothing to add to, so even AddNew gives null.
  EXPECT_FALSE(ComponentFactory::GetComponent<Canvas>(nullptr, IfNotExist::AddNew));
  // The flag lets the search reach the inactive child; the look-up below passes over that child
  // and adds a new one.
  EXPECT_EQ(ComponentFactory::GetChildComponents<Canvas>(top, true, IfNotExist::ReturnNull).size(), 1u);
  const Ref<Canvas> added = ComponentFactory::GetChildComponent<Canvas>(top, IfNotExist::AddNew);
  EXPECT_EQ(added->Host()->Name(), "Engine::Canvas");
  // The new child stands unrotated in the world although its parent is turned by 90 degrees.
  EXPECT_NEAR(Angle(added->Host()->Rotation(), {}), 0, 0.1);
  EXPECT_EQ(ComponentFactory::GetChildComponent<Canvas>(top, IfNotExist::AddNew), added);
}

TEST_F(SceneUtilTest, ObjectsAreFoundHungAndLayered) {
  const Ref<SceneObject> top = SceneObject::Create("top"), child = SceneObject::Create("child"),
                         below = SceneObject::Create("below", child);
  top->SetTag("Stage");
  top->SetLayer(4);
  top->SetPosition({1, 2, 3});
  SceneObjectFactory::AddChild(top, child);
  EXPECT_TRUE((child->Position() == Vector3{1, 2, 3}));
  // AddChild gives the child its parent's place and layer, but leaves the layers further down
  // alone.
  EXPECT_EQ(child->Layer(), 4);
  EXPECT_EQ(below->Layer(), 0);
  EXPECT_EQ(SceneObjectFactory::FindRootSceneObject("Stage"), top);
  // The top object itself can be found, and a name that is asked for twice is answered twice.
  EXPECT_EQ(SceneObjectFactory::FindChildSceneObjects(top, {"below", "top", "below"}).size(), 3u);
  SetActive(below, false);
  EXPECT_FALSE(SceneObjectUtil::FindChildSceneObject(top, "below"));
  SceneObjectUtil::PropagateLayer(top, 5);
  EXPECT_EQ(child->Layer(), 5);
  // The object below is inactive by now; SetLayerRecursive reaches it nevertheless.
  EXPECT_EQ(below->Layer(), 0);
  Utility::SetLayerRecursive(top, 6);
  EXPECT_EQ(below->Layer(), 6);
}

TEST_F(SceneUtilTest, AWidgetIsPlacedOnTheScreenWhateverItsAnchors) {
  world.thisDevice.screenWidth = 1000;
  world.thisDevice.screenHeight = 500;
  const Ref<WidgetRect> rect = SceneObject::Create("rect")->Add<WidgetRect>();
  const Ref<Canvas> canvas = SceneObject::Create("canvas")->Add<Canvas>();
  // A scale of 0 counts as 1, as the y values below show; otherwise setting a position would
  // divide by zero.
  canvas->Host()->SetLocalScale({2, 0, 1});
  rect->anchorMin = {0, 0};
  rect->anchorMax = {1, 0};
  rect->anchoredPosition = {10, 20, 3};
  // The middle of the anchors is 0.5 of 1000 pixels, and the offset is scaled by the canvas: 500 +
  // 10 * 2 = 520. Without a canvas the scale is 1, which gives 510.
  EXPECT_TRUE((Utility::GetNotAnchoredPosition(rect, canvas) == Vector3{520, 20, 3}));
  EXPECT_TRUE((Utility::GetNotAnchoredPosition(rect, nullptr) == Vector3{510, 20, 3}));
  Utility::SetAnchoredPosition(rect, canvas, {700, 30, 1});
  // The way back: (700 - 500) / 2 = 100.
  EXPECT_TRUE((rect->anchoredPosition == Vector3{100, 30, 1}));
  EXPECT_TRUE((Utility::GetNotAnchoredPosition(nullptr, canvas) == Vector3()));
}

TEST_F(SceneUtilTest, AnObjectBeginsAnewOverTwoFrames) {
  Boot();
  const Ref<SceneObject> object = SceneObject::Create("x");
  Utility::ResetActiveSelfDelay(object);
  EXPECT_TRUE(object->IsActiveSelf());
  // The object is switched off in the first frame and on again in the second, so the call itself
  // changes nothing yet.
  world.RunFrame(0);
  EXPECT_FALSE(object->IsActiveSelf());
  world.RunFrame(0);
  EXPECT_TRUE(object->IsActiveSelf());
}

TEST_F(SceneUtilTest, AGuardedTaskLogsAndReportsItsFailure) {
  Boot();
  // The lambda captures nothing, and its parameter is copied into the coroutine, so it can be
  // called here and resumed later.
  const auto method = [](int frames) -> Task {
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    throw std::runtime_error("on purpose");
  };
  const auto operation = std::make_shared<CoroutineOperation>();
  Lines reported;
  StartTask(Global::Instance(),
            CoroutineExtension::Function::SetCoroutine(Global::Instance(), method(2),
                                                       [&](const std::exception& e) { reported.push_back(e.what()); }));
  // A coroutine reads its lambda's captures from the lambda object, so the lambda itself is handed
  // over, not a task made from a temporary one.
  const Task waiting = StartTask(Global::Instance(), [operation]() -> Task { co_await operation; });
  // The failure comes after two frames. The other task goes on waiting meanwhile, until isWaiting
  // is cleared and one more frame has run.
  for (int i = 0; i < 3; ++i) world.RunFrame(0);
  EXPECT_EQ(reported, (Lines{"on purpose"}));
  EXPECT_NE(Global::LogManager()->LogText(LOG_TYPE::EXCEPTION).find("Coroutine Error _ on purpose"), std::string::npos);
  EXPECT_TRUE(waiting.IsRunning());
  operation->isWaiting = false;
  world.RunFrame(0);
  EXPECT_FALSE(waiting.IsRunning());
}

TEST_F(SceneUtilTest, AGuardedTaskThatFailsAtOnceIsReportedOnce) {
  Boot();
  int logged = 0, reported = 0;
  LogEvent().Add({Global::Instance(), [&](const LogEntry&) { ++logged; }});
  const auto method = []() -> Task {
    throw std::runtime_error("at once");
    // Never reached, but it makes the lambda a coroutine. Without it the exception would leave
    // method() before there is a task to guard.
    co_return;
  };
  StartTask(Global::Instance(), CoroutineExtension::Function::SetCoroutine(Global::Instance(), method(),
                                                                           [&](const std::exception&) { ++reported; }));
  EXPECT_EQ(reported, 1);
  EXPECT_EQ(logged, 0);  // the guard writes to the exceptions' own log
  const std::string& log = Global::LogManager()->LogText(LOG_TYPE::EXCEPTION);
  // The first and the last place are the same, so the text isn't written twice.
  EXPECT_EQ(log.find("at once"), log.rfind("at once"));
}

TEST_F(SceneUtilTest, TheNativeKeyboardTellsItsLastCaller) {
  Lines heard;
  const Ref<SceneObject> owner = SceneObject::Create("field");
  const auto hear = [&heard](const std::string& text) { heard.push_back(text); };
  // Nothing answers native calls yet, and Open passes that failure on to its caller.
  EXPECT_THROW(AndroidKeyboard::Instance()->Open({owner, hear}, "", false), std::runtime_error);
  world.native.call = [&](const NativeCall& call) {
    heard.push_back(StringUtil::Format("{0} {1} {2}", call.method, std::get<std::string>(call.arguments[0]),
                                       std::get<int>(call.arguments[1])));
    return NativeValue();
  };
  AndroidKeyboard::Instance()->Open({owner, hear}, "abc", true);
  // Messages from the native side are addressed by object name and method name. The text of
  // OnValueChange reaches the callback; that of Destroy doesn't.
  world.native.Send("AndroidKeyboard", "OnValueChange", "abcd");
  world.native.Send("AndroidKeyboard", "Destroy", "x");
  world.RunFrame(0);
  EXPECT_EQ(heard, (Lines{"OnKeyboard abc 1", "abcd"}));
}

TEST_F(SceneUtilTest, KeysCallTheirBindingsInOrder) {
  Lines heard;
  Tolvane::Input::KeyCodeHandler handler;
  const auto binding = std::make_shared<Tolvane::Input::EventHandlerData>(
      114, [&] { heard.push_back("down"); }, [&] { heard.push_back("up"); });
  handler.AddEvent(binding);
  // Adding the same binding again has no effect: each of its callbacks is heard once.
  handler.AddEvent(binding);
  // Both happen within one frame; the press is told before the release. The next frame clears
  // them, so the second Update adds nothing.
  world.inputs.keysDown = world.inputs.keysUp = {114};
  handler.Update();
  EXPECT_EQ(heard, (Lines{"down", "up"}));
  world.RunFrame(0);
  handler.Update();
  EXPECT_EQ(heard.size(), 2u);
}

TEST_F(SceneUtilTest, OneListIsOpenAndAnyClickClosesIt) {
  GUIExtension::ComboBox first({"a", "b"}), second({"c"});
  first.ClickButton();
  // Which list is open is shared between the boxes, so opening the second closes the first.
  second.ClickButton();
  EXPECT_FALSE(first.IsOpen());
  EXPECT_TRUE(second.IsOpen());
  second.ClickButton();
  EXPECT_FALSE(second.IsOpen());
  // A closed list ignores the click, and the button keeps the first item's text.
  first.ClickItem(1);
  EXPECT_EQ(first.ButtonText(), "a");
}

TEST_F(SceneUtilTest, SceneHelpersActWhenTheyAreCreated) {
  const Ref<SceneObject> object = SceneObject::Create("for authors only");
  object->Add<DestroyOnStart>();
  // The component destroys its object while it is being added, and references to a destroyed
  // object are false at once.
  EXPECT_FALSE(object);
  const Ref<StringTable> table = SceneObject::Create("texts")->Add<StringTable>();
  // The later pair of two with the same key wins.
  table->stringPairList = {{"a", "ko", "en"}, {"a", "ko 2", "en 2"}};
  table->langaugeMode = Langauge::English;
  // There is one table at a time: a second one is gone as soon as it is added.
  EXPECT_FALSE(SceneObject::Create("more texts")->Add<StringTable>());
  world.RunFrame(0);
  EXPECT_EQ(*StringTable::Instance()->GetString("a"), "en 2");
  EXPECT_EQ(StringTable::Instance()->GetString("b"), nullptr);
}

}  // namespace
