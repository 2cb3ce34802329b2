/*
 * Opens small layouts, written as indented text, under a canvas of 1280 x 720 and checks where the
 * boxes end up, which fields and operations get bound, how text breaks into lines and how long
 * lists recycle their rows. A layout is first handed to layouts.Add() under a class name, then
 * layouts.Open() builds the objects, and the component of that class is fetched from the result.
 * The boxes are not laid out by a frame but when a size or place is asked for, so most checks
 * follow directly on a change. Frames are run only where time or a destroyed component matters.
 */
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/animation/Animator.h"
#include "engine/widgets/Layouts.h"
#include "engine/widgets/Letters.h"
#include "engine/widgets/LongList.h"
#include "engine/widgets/Toggle.h"

#include <gtest/gtest.h>

// Layouts name classes as code does, so this one lies in no namespace.
class SampleWindow : public Component {
 public:
  // The layouts below reach these members by name: a line that begins with "_titleText:" sets this
  // field, while each line that begins with "buttons:" or "toggles:" appends one more element to
  // its vector, in the order of the lines.
  Ref<Text> _titleText;
  std::vector<Ref<Button>> buttons;
  std::vector<Ref<Toggle>> toggles;
  // Counts the calls of OnRemoveSelf(), so a test can tell which window an operation reached and
  // how often.
  int closed = 0;
  void OnRemoveSelf() { ++closed; }
  // The names a layout may use are the ones listed here. A field or operation that is left out
  // can't be found by a layout line, even though the class has it. The arrays are static because
  // the result refers to them after the call has returned.
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(SampleWindow, _titleText), MEMBER(SampleWindow, buttons),
                                        MEMBER(SampleWindow, toggles)};
    static constexpr NamedOperation operations[] = {OPERATION(SampleWindow, OnRemoveSelf)};
    return {fields, operations};
  }
};

namespace {

// Members are built in the order of their declaration, and the constructor's body runs after all
// of them: the theme has to stand before the layouts that take it, and the content folder is set
// before a test opens a layout or measures a text.
class LayoutTest : public testing::Test {
 protected:
  LayoutTest() {
    RegisterEngineTypes();
    RegisterComponent<SampleWindow>();
    world.files.contentFolder = content;
    canvas = SceneObject::Create("Canvas");
    top = canvas->Add<Box>();
    // The room is what the outermost box may fill. Tests that need a notch or another width call
    // SetRoom() again with their own numbers.
    top->SetRoom({1280, 720});
  }

  const std::string content = CONTENT_FOLDER;
  World world;
  // Several expected numbers come from here: "list" and "tiles" put 10 units between their
  // elements, and "repeat" is what makes a line build a LongList from the one element below it.
  // The two literals are joined into one text.
  const Ui::Theme theme{
      "text: stack size=20\nbutton: row touch x60 pad=20,8\ntitle: text size=30\nrow: stack"
      "\ntiles: grid scroll repeat gap=10\nlist: column scroll repeat gap=10"};
  Ui::Layouts layouts{[](std::string_view) { return ""; }, theme};
  Ref<SceneObject> canvas;
  Ref<Box> top;
};

// Whatever lies around it, as long as that doesn't stand in a line.
TEST_F(LayoutTest, WhatBleedsReachesTheEdgeOfAScreenWithANotch) {
  // The second argument holds what the screen's edges take away: left, top, right, bottom.
  top->SetRoom({1280, 720}, {60, 0, 60, 20});
  layouts.Add("SampleWindow",
              "SampleWindow: stack\n  stack pad=10\n    stack\n      \"Veil\": stack bleed\n      \"Text\": stack");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  // Gives left, top, width and height on the screen, so one comparison covers the whole rectangle.
  const auto place = [&](const char* name) {
    const Ref<Box> box = screen->FindBelow(name)->Get<Box>();
    const glm::vec2 corner = box->ScreenPosition(), size = box->Size();
    return std::array{corner.x, corner.y, size.x, size.y};
  };
  // The veil is two stacks deep and one of them has a pad of 10, yet it covers the screen from
  // corner to corner. The text beside it keeps clear of both: it starts at 60 + 10 = 70 and is
  // 1280 - 60 - 60 - 2 * 10 = 1140 wide and 720 - 20 - 2 * 10 = 680 high.
  EXPECT_EQ(place("Veil"), (std::array{0.f, 0.f, 1280.f, 720.f}));
  EXPECT_EQ(place("Text"), (std::array{70.f, 10.f, 1140.f, 680.f}));
  top->SetRoom({1280, 720}, {0, 0, 120, 20});  // the phone was turned round
  // Now nothing is taken at the left and 120 at the right, so the place moves to 10 while the
  // width stays 1280 - 120 - 20 = 1140.
  EXPECT_EQ(place("Text"), (std::array{10.f, 10.f, 1140.f, 680.f}));
}

TEST_F(LayoutTest, AWindowBesideTheNotchKeepsItsWidth) {
  top->SetRoom({1280, 720}, {60, 0, 0, 0});
  layouts.Add("SampleWindow", "SampleWindow: stack w=620\n  \"Inside\": stack");
  const Ref<Box> inside = layouts.Open("SampleWindow", canvas)->FindBelow("Inside")->Get<Box>();
  EXPECT_EQ(inside->Size().x, 620);
  // The window is centred in what the notch leaves: 60 + (1220 - 620) / 2 = 360. Centred on the
  // whole screen it would start at 330.
  EXPECT_EQ(inside->ScreenPosition().x, 360);
}

TEST_F(LayoutTest, ADrawerFillsTheNotchAtItsOwnEdge) {
  top->SetRoom({1280, 720}, {60, 0, 60, 0});
  layouts.Add("SampleWindow", "SampleWindow: stack bleed left tall w=400\n  \"Inside\": stack");
  const Ref<Box> inside = layouts.Open("SampleWindow", canvas)->FindBelow("Inside")->Get<Box>();
  // The drawer itself starts at 0 and is 400 wide, but its content begins after the notch, which
  // leaves 400 - 60 = 340. The right edge of the screen takes nothing from it, since the drawer
  // doesn't reach that far.
  EXPECT_EQ(inside->ScreenPosition().x, 60);
  EXPECT_EQ(inside->Size().x, 340);
}

TEST_F(LayoutTest, APartThatMovesIntoAScreenLeavesTheNotchToIt) {
  top->SetRoom({1280, 720}, {60, 0, 60, 0});
  layouts.Add("SampleWindow", "SampleWindow: stack\n  \"Inside\": stack");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas), part = layouts.Open("SampleWindow", canvas);
  const Ref<Box> inside = part->FindBelow("Inside")->Get<Box>();
  // Opened by itself, the part stands directly on the canvas and keeps clear of both edges: 1280 -
  // 60 - 60 = 1160.
  EXPECT_EQ(inside->Size().x, 1160);
  part->SetParent(screen->FindBelow("Inside"), Placement::KeepLocal);
  // Its new parent already keeps clear of the edges. If the part did so once more, 1040 would be
  // left.
  EXPECT_EQ(inside->Size().x, 1160);
}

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
  // Of the 400 units the pad takes 10 on each side, which leaves 380. The two wide buttons share
  // this after the gap of 8 between them, so each gets 186.
  EXPECT_EQ(window->buttons[0]->Host()->Get<Box>()->Size().x, (380 - 8) / 2);
  // The copy's button has to call the copy's window. A binding that still pointed at the source
  // would raise the count in the wrong one, which is why both counts are checked.
  const Ref<SceneObject> copy = Instantiate(screen, canvas);
  copy->Get<SampleWindow>()->buttons[1]->Click();
  EXPECT_EQ(copy->Get<SampleWindow>()->closed, 1);
  EXPECT_EQ(window->closed, 0);
}

TEST_F(LayoutTest, OfSomeTogglesOneIsOn) {
  layouts.Add("SampleWindow", "SampleWindow: row one-on\n  toggles: button \"Gold\"\n  toggles: button \"Pearls\"\n");
  const auto toggles = layouts.Open("SampleWindow", canvas)->Get<SampleWindow>()->toggles;
  // The second click on the same toggle must not switch it off, because then none would be on.
  toggles[0]->Click(), toggles[1]->Click(), toggles[1]->Click();
  EXPECT_FALSE(toggles[0]->isOn);
  EXPECT_TRUE(toggles[1]->isOn);
}

TEST_F(LayoutTest, SizesAreRightUnderAHiddenParent) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x\n  _titleText: text \"Short\"\n");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  const Ref<Text> text = screen->Get<SampleWindow>()->_titleText;
  const Ref<Box> box = text->Host()->Get<Box>();
  // One line of this text is 25 high, so two lines need the 50 that is asked for below.
  EXPECT_EQ(box->Size().y, 25);
  // The text changes while its window is hidden. Its box must be measured all the same, and
  // showing the window again must not alter the result.
  SetActive(screen, false);
  SetText(text, "A much longer text than the one before, which needs two lines in a window as narrow as this one");
  EXPECT_GE(box->Size().y, 50);
  const float hidden = box->Size().y;
  SetActive(screen, true);
  EXPECT_EQ(box->Size().y, hidden);
}

TEST_F(LayoutTest, ComponentsCountAsSoonAsTheyAreThere) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x\n  _titleText: text \"Short\"\n");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  const Ref<Text> text = screen->Get<SampleWindow>()->_titleText;
  const Ref<Box> box = screen->Get<Box>(), line = text->Host()->Get<Box>();
  EXPECT_GT(line->Size().y, 0);
  screen->Add<CanvasGroup>()->alpha = 0;
  // An alpha of 0 makes the screen invisible but doesn't take its box out of the tree.
  EXPECT_EQ(top->Below().size(), 1u);
  // The comma calls Below() first and drops its result; only the group is compared.
  EXPECT_EQ((box->Below(), box->group), screen->Get<CanvasGroup>().Get());
  Destroy(Ref<Component>(text));
  // A frame without any time passes between the destruction and the check. The object and its box
  // stay, only the text is gone.
  world.RunFrame(0);
  EXPECT_LT(line->Size().y, 1) << "nothing is left to show";
  screen->Add<Canvas>();
  EXPECT_TRUE(top->Below().empty()) << "it is a surface of its own now";
}

TEST_F(LayoutTest, AnEmojiIsOnePicture) {
  const Letters& letters = TextLetters();
  int pictures = 0;
  // The thumb and its skin tone are separate code points that have to be shaped into a single
  // glyph, or more than two pictures would be counted.
  for (const PlacedGlyph& glyph : letters.Shape("👍🏽 ❤️", 20).glyphs) {
    // Glyphs without a picture, such as the blank between the two, don't count.
    if (letters.PictureOf(glyph.font, glyph.glyph).width == 0) continue;
    EXPECT_TRUE(letters.IsColored(glyph.font));
    ++pictures;
  }
  EXPECT_EQ(pictures, 2);
}

TEST_F(LayoutTest, NoLineBeginsWithWhatEndsASentence) {
  constexpr float kSize = 20;
  // Four and a half characters fit, so a plain break would put four on the first line and the full
  // stop alone on the second. Instead the character before it goes down with it, which gives three
  // and two.
  const std::vector<TextLine> lines = TextLetters().Wrap("造成伤害。", kSize, 4.5f * kSize);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[1].glyphs.size(), 2u);
}

TEST_F(LayoutTest, AWordLongerThanALineCanBeCut) {
  constexpr float kSize = 20, kWidth = 100;
  const std::string text = "Oh " + std::string(40, 'W');
  // The last argument allows a break within a word. Without it the 40 letters would have no place
  // to break.
  const std::vector<TextLine> lines = TextLetters().Wrap(text, kSize, kWidth, true);
  std::size_t letters = 0;
  for (const TextLine& line : lines) {
    EXPECT_LE(line.width, kWidth);
    letters += line.glyphs.size();
  }
  EXPECT_EQ(letters, text.size() - 1);  // without the blank at a line's end
}

TEST_F(LayoutTest, APartOfTheWidthIsTakenOnce) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x\n  _titleText: text w=50% \"A text for one line\"\n");
  const Ref<Text> text = layouts.Open("SampleWindow", canvas)->Get<SampleWindow>()->_titleText;
  // Half of 400 is 200. Were the share taken again from the result, the text would get 100 and no
  // longer fit on one line.
  EXPECT_EQ(text->Host()->Get<Box>()->Size().x, 200);
  EXPECT_EQ(text->Shown().size(), 1u);
}

TEST_F(LayoutTest, TextsAreBrokenAnewForANarrowerWindow) {
  layouts.Add("SampleWindow", "SampleWindow: row w=100%\n  _titleText: text fill \"A text for one line or two\"\n");
  const Ref<Text> text = layouts.Open("SampleWindow", canvas)->Get<SampleWindow>()->_titleText;
  // The first width comes back at the end, so that a break made for the wide window is shown not
  // to stick.
  for (const auto& [width, lines] : {std::pair(150.f, 2u), {1280.f, 1u}, {150.f, 2u}}) {
    top->SetRoom({width, 720});
    // Asking for the size lays the boxes out for the new width before the lines are read.
    top->Size();
    EXPECT_EQ(text->Shown().size(), lines) << width;
  }
}

TEST_F(LayoutTest, LinesLeaveNoWordAlone) {
  for (const char* const kind : {"lines-center", "lines-left"}) {
    layouts.Add("SampleWindow", fmt::format("SampleWindow: column 400x\n  _titleText: text {} \"{}\"\n", kind,
                                            "Fresh goods, honest prices! Well, fresh goods."));
    const Ref<Text> text = layouts.Open("SampleWindow", canvas)->Get<SampleWindow>()->_titleText;
    text->Host()->Get<Box>()->Size();
    ASSERT_EQ(text->Shown().size(), 2u);
    // The last line must hold more than a lone word, so the first one gives up some of its words.
    EXPECT_GT(text->Shown()[1].width, 150) << kind;
    const float whole = text->Shown()[0].width;
    text->Set("Fresh goods, honest prices! Well, fresh goods.\nYes!");  // a paragraph may be a single word
    text->Host()->Get<Box>()->Size();
    // The single word is now a paragraph of its own, and the first line comes out wider than it
    // did before.
    EXPECT_GT(text->Shown()[0].width, whole) << kind;
  }
}

TEST_F(LayoutTest, LongListsMakeOnlyWhatCanBeSeen) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x300\n  \"rows\": list tall\n    text x20 \"...\"\n");
  const Ref<SceneObject> screen = layouts.Open("SampleWindow", canvas);
  const Ref<LongList> list = screen->GetBelow<LongList>();
  top->Size();
  std::map<int, Ref<SceneObject>> shown;
  const auto fill = [&](const Ref<SceneObject>& element, int index) {
    shown[index] = element;
    SetText(element->Get<Text>(), std::to_string(index));
  };
  list->SetContents(1000, fill);
  // Each row takes 20 and the gap of 10, but there is no gap after the last one: 29990.
  EXPECT_EQ(list->ContentSize().y, 1000 * 30 - 10);
  // In a height of 300 there is room for ten rows of 30, and one more may be partly seen.
  EXPECT_LE(list->made, 11);
  // Far beyond the end, so the list has to stop at its last row. Rows that scrolled out are used
  // again, hence only one more may be made.
  list->ScrollTo(1e6f);
  EXPECT_TRUE(shown.contains(999));
  EXPECT_LE(list->made, 12);
  const Ref<SceneObject> pressed = shown[995];
  list->SetContents(1000, fill);
  // Filling the list anew must keep the object that stands for an index, so that a row under a
  // finger stays the same one.
  EXPECT_EQ(shown[995], pressed);
}

TEST_F(LayoutTest, LongListsGoWhereTheirLayoutSays) {
  const auto open = [this](const std::string& kind) {
    layouts.Add("SampleWindow",
                fmt::format("SampleWindow: stack 400x300\n  \"l\": {}\n    text 90x40 \"...\"\n", kind));
    return layouts.Open("SampleWindow", canvas)->GetBelow<LongList>();
  };
  const auto places = [](const Ref<LongList>& list) {  // of what is seen
    std::map<int, std::pair<float, float>> found;
    for (const Ref<SceneObject>& row : list->Host()->Children()) {
      const Ref<Box> box = row->Get<Box>();
      const glm::vec2 place = box->Position() - list->Host()->Get<Box>()->scroll;
      // Rows kept for later use are still children, but inactive. The text tells the index,
      // because fill() wrote it there.
      if (row->IsActiveSelf()) found[std::stoi(row->Get<Text>()->text)] = {place.x, place.y};
    }
    return found;
  };
  const auto fill = [](const Ref<SceneObject>& row, int index) { SetText(row->Get<Text>(), std::to_string(index)); };

  const Ref<LongList> across = open("row scroll repeat gap=10 fill");
  across->SetContents(100, fill);
  across->ScrollTo(across->PlaceOf(50));
  EXPECT_EQ(places(across).begin()->first, 50);
  // An element takes 90 and the gap of 10, so two after the first lie 200 further on.
  EXPECT_EQ(places(across).at(52).first, 200);

  const Ref<LongList> up = open("list upward fill");
  up->SetContents(3, fill);
  // The first row ends at the lower edge: 300 - 40 = 260. Each following one lies 50 higher, which
  // puts row 2 at 160.
  EXPECT_EQ(places(up).at(0).second, 260);  // its beginning lies below
  EXPECT_EQ(places(up).at(2).second, 160);
  up->SetContents(100, fill);
  up->ScrollTo(200);
  // Scrolling by 200 passes four rows of 50, so row 4 now stands where row 0 was.
  EXPECT_EQ(places(up).at(4).second, 260);
  up->Extend(200);  // what is seen stays
  EXPECT_EQ(places(up).at(4).second, 260);
}

TEST_F(LayoutTest, RowsOfALongListAreAsHighAsTheirContent) {
  for (const std::string kind : {"list", "list upward"}) {
    layouts.Add("SampleWindow",
                fmt::format("SampleWindow: stack 300x300\n  \"l\": {} fill\n    text wide \"...\"\n", kind));
    const Ref<LongList> list = layouts.Open("SampleWindow", canvas)->GetBelow<LongList>();
    const Ref<Box> box = list->Host()->Get<Box>();
    // The check inside compares each visible row with the height its text asks for. std::stoi
    // reads the leading number and ignores the words after it.
    const auto places = [&] {  // of what is seen, and how high
      std::map<int, std::pair<float, float>> found;
      for (const Ref<SceneObject>& row : list->Host()->Children()) {
        if (!row->IsActiveSelf()) continue;
        const Ref<Box> its = row->Get<Box>();
        EXPECT_EQ(its->Size().y, its->PreferredHeight());
        found[std::stoi(row->Get<Text>()->text)] = {its->Position().y - box->scroll.y, its->Size().y};
      }
      return found;
    };
    list->SetContents(60, [](const Ref<SceneObject>& row, int index) {
      std::string text = std::to_string(index);
      // Heights differ widely: two of three rows hold just their number, while row 3 gets 30 words
      // and row 6 gets 60.
      for (int words = index % 3 ? 0 : index % 7 * 10; words > 0; --words) text += " word";
      SetText(row->Get<Text>(), text);
    });
    list->ScrollTo(1e6f);
    std::map<int, std::pair<float, float>> seen = places();
    EXPECT_EQ(seen.rbegin()->first, 59);
    // The end is reached when the last 300 units of the content are seen, whatever heights were
    // assumed for rows not yet made.
    EXPECT_NEAR(list->Scrolled(), list->ContentSize().y - 300, .1f);
    for (int step = 0; list->Scrolled() > 0; ++step) {  // a finger goes back, and rows that weren't seen come in
      // Keeps the loop from running forever if the list never gets back to its beginning.
      ASSERT_LT(step, 1000);
      // The last step covers only what remains. In the upward list scroll.y grows on the way back,
      // hence the other sign.
      const float by = std::min(20.f, list->Scrolled()) * (kind == "list" ? 1.f : -1.f);
      box->scroll.y -= by;
      list->Refresh();
      const auto now = places();
      for (const auto& [index, place] : now) {
        // A row that comes in may turn out higher or lower than expected. The rows already seen
        // must still move by exactly the finger's way, without a jump.
        if (seen.contains(index)) EXPECT_NEAR(place.first, seen.at(index).first + by, .1f) << kind << index;
        const auto next = now.find(index + 1);
        if (next == now.end()) continue;
        // The next index lies below in a plain list and above in an upward one. Either way the
        // theme's gap of 10 must separate the two.
        const auto& [upper, lower] = kind == "list" ? std::pair(place, next->second) : std::pair(next->second, place);
        EXPECT_NEAR(upper.first + upper.second + 10, lower.first, .1f) << kind << index;
      }
      seen = now;
    }
    EXPECT_EQ(seen.begin()->first, 0);
    EXPECT_LT(list->made, 20);
  }
}

TEST_F(LayoutTest, AListMayBeFilledAnewWhileItFills) {
  layouts.Add("SampleWindow", "SampleWindow: column 400x300\n  \"rows\": list tall\n    text x20 \"...\"\n");
  const Ref<LongList> list = layouts.Open("SampleWindow", canvas)->GetBelow<LongList>();
  std::string filled;
  const auto note = [&](const Ref<SceneObject>&, int index) { filled += std::to_string(index); };
  list->SetContents(10, [&](const Ref<SceneObject>& row, int index) {
    note(row, index);
    // The callback replaces the contents in the middle of the filling. The outer filling has to
    // end there: after 0, 1, 2 come the new 0, 1, 2, and no 3 from the old ten.
    if (index == 2) list->SetContents(3, note);
  });
  EXPECT_EQ(filled, "012012");
  // Rows the shorter list doesn't need may remain as children but must be inactive.
  EXPECT_EQ(std::ranges::count_if(list->Host()->Children(), &SceneObject::IsActiveSelf), 3);
}

TEST_F(LayoutTest, AWidgetsAnimatorPlaysWhatItsLineSays) {
  layouts.Add("SampleWindow", R"(SampleWindow: stack 400x300
  "panel": stack 400x300 left states="Closed right, Open here .2 OnRemoveSelf, Close right .2"
  "menu": stack 100x50 left states="!isopen left .1, isopen here .1"
)");
  const Ref<SceneObject> screen = Instantiate(layouts.Open("SampleWindow", canvas), canvas);  // copies do it too
  const Ref<SceneObject> panel = screen->FindBelow("panel"), menu = screen->FindBelow("menu");
  // A frame lasts 0.05, so three frames stay within the panel's 0.2 and seven go beyond it.
  const auto run = [this](int frames) {
    for (int i = 0; i < frames; ++i) world.RunFrame(0.05);
  };
  const auto offset = [](const Ref<SceneObject>& object) { return object->Get<Box>()->offset.x; };
  run(2);
  // The offset stands on both sides and cancels out: what is asked is that the panel's left edge
  // lies at 1280, just outside the screen.
  EXPECT_EQ(offset(panel), 1280 - panel->Get<Box>()->ScreenPosition().x + offset(panel));
  EXPECT_LT(offset(menu), 0);
  panel->Get<Animator>()->SetTrigger(NameHash("Open"));
  menu->Get<Animator>()->SetBool(NameHash("isopen"), true);
  run(3);
  // After 0.15 of 0.2 the panel is still on its way. The operation named in its state may run only
  // on arrival, and then once.
  EXPECT_EQ(screen->Get<SampleWindow>()->closed, 0);
  EXPECT_GT(offset(panel), 0);
  run(4);
  EXPECT_EQ(screen->Get<SampleWindow>()->closed, 1);
  EXPECT_EQ(offset(panel), 0);
  EXPECT_EQ(offset(menu), 0);
  panel->Get<Animator>()->SetTrigger(NameHash("Close"));
  menu->Get<Animator>()->SetBool(NameHash("isopen"), false);
  run(7);
  EXPECT_GT(offset(panel), 0);
  EXPECT_LT(offset(menu), 0);
}

TEST_F(LayoutTest, MistakesNameFileLineAndWord) {
  // Add() stands outside the try block: the mistake is to be reported when the layout is opened.
  layouts.Add("SampleWindow", "SampleWindow: column\n  _titelText: text \"Sell?\"\n");
  try {
    layouts.Open("SampleWindow", canvas);
    FAIL();
  } catch (const std::runtime_error& error) {
    // The message names the layout as a file and counts its lines from 1, so the field on the
    // second line gives ":2".
    EXPECT_NE(std::string(error.what()).find("SampleWindow.txt:2: no class above has a field '_titelText'"),
              std::string::npos)
        << error.what();
  }
}

}  // namespace
