#include "engine/World.h"
#include "engine/widgets/Layouts.h"
#include "engine/widgets/Letters.h"

#include <gtest/gtest.h>

// Layouts name classes as code does, so this one lies in no namespace.
class SampleWindow : public Component {
 public:
  Ref<Text> _titleText;
  std::vector<Ref<Button>> buttons;
  int closed = 0;
  void OnRemoveSelf() { ++closed; }
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(SampleWindow, _titleText), MEMBER(SampleWindow, buttons)};
    static constexpr NamedOperation operations[] = {OPERATION(SampleWindow, OnRemoveSelf)};
    return {fields, operations};
  }
};

namespace {

class LayoutTest : public testing::Test {
 protected:
  LayoutTest() {
    RegisterLayoutWidgets();
    RegisterComponent<SampleWindow>();
    world.files.contentFolder = content;
    canvas = SceneObject::Create("Canvas");
    top = canvas->Add<Box>();
    top->SetRoom({1280, 720});
  }

  const std::string content = CONTENT_FOLDER;
  World world;
  const Ui::Theme theme{
      "text: stack size=20\nbutton: row touch x60 pad=20,8\ntitle: text size=30\nrow: stack"
      "\ntiles: grid scroll repeat gap=10\nlist: column scroll repeat gap=10"};
  Ui::Layouts layouts{[](std::string_view) { return ""; }, theme};
  Ref<SceneObject> canvas;
  Ref<Box> top;
};

TEST_F(LayoutTest, FillsFieldsAndBindsOperations) {
  layouts.Add("SampleWindow", R"(SampleWindow: column 400x pad=10 gap=6
  _titleText: text "Sell?"
  stack row gap=8
    buttons: button wide "OK"
    buttons: button wide click=OnRemoveSelf "Cancel"
)");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  const Ref<SampleWindow> window = screen->Get<SampleWindow>();
  ASSERT_EQ(window->buttons.size(), 2u);
  EXPECT_EQ(window->_titleText->text, "Sell?");
  EXPECT_EQ(window->buttons[0]->Host()->Get<Box>()->Size().x, (380 - 8) / 2);
  const Ref<SceneObject> copy = Instantiate(screen, canvas);
  copy->Get<SampleWindow>()->buttons[1]->Click();
  EXPECT_EQ(copy->Get<SampleWindow>()->closed, 1);
  EXPECT_EQ(window->closed, 0);
}

TEST_F(LayoutTest, SizesAreRightUnderAHiddenParent) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x\n  _titleText: text \"Short\"\n");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  const Ref<Text> text = screen->Get<SampleWindow>()->_titleText;
  const Ref<Box> box = text->Host()->Get<Box>();
  EXPECT_EQ(box->Size().y, 25);
  SetActive(screen, false);
  SetText(text, "A much longer text than the one before, which needs two lines in a window as narrow as this one");
  EXPECT_GE(box->Size().y, 50);
  const float hidden = box->Size().y;
  SetActive(screen, true);
  EXPECT_EQ(box->Size().y, hidden);
}

TEST_F(LayoutTest, LongListsMakeOnlyWhatCanBeSeen) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x300\n  \"rows\": list tall\n    text x20 \"...\"\n");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  const Ref<LongList> list = screen->GetBelow<LongList>();
  top->Size();
  std::set<int> shown;
  list->SetContents(1000, [&](const Ref<SceneObject>& element, int index) {
    shown.insert(index);
    SetText(element->Get<Text>(), std::to_string(index));
  });
  EXPECT_EQ(list->ContentHeight(), 1000 * 30 - 10);
  EXPECT_LE(list->made, 11);
  list->ScrollTo(1e6f);
  EXPECT_TRUE(shown.contains(999));
  EXPECT_LE(list->made, 12);
}

TEST_F(LayoutTest, MistakesNameFileLineAndWord) {
  layouts.Add("SampleWindow", "SampleWindow: column\n  _titelText: text \"Sell?\"\n");
  try {
    layouts.Open("SampleWindow", canvas);
    FAIL();
  } catch (const std::runtime_error& error) {
    EXPECT_NE(std::string(error.what()).find("SampleWindow.txt:2: no class above has a field '_titelText'"),
              std::string::npos)
        << error.what();
  }
}

}  // namespace
