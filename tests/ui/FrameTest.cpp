/*
 * Tests small parts shared by many screens: the waiting overlay, labels with marks, countdowns,
 * prices and tooltips. The fixture holds the server's clock still, so time moves only through
 * SetTime, and a world frame then lets the controls notice it. MakeBox and MakeText put bare boxes
 * and labels into one common room. Several tests walk a table of cases over a single control, so
 * later cases also check that nothing is left over from earlier ones.
 */
#include "engine/widgets/Letters.h"
#include "network/NetworkManager.h"
#include "player/HeldItems.h"
#include "protocol/Player.h"
#include "tests/ui/ScreenTest.h"
#include "ui/Tooltips.h"
#include "ui/controls/Countdown.h"
#include "ui/controls/PriceTag.h"

namespace {

// What every screen is made of beside its own parts.
class FrameTest : public ScreenTest {
 protected:
  FrameTest() {
    world.thisDevice.uptime = [] { return 0.0; };  // the server's clock stands
    SetTime(0);
  }
  // Counts from a fixed midnight, not from the last call: SetTime(6) after SetTime(3605) would
  // turn the clock back.
  static void SetTime(int second) {
    Global::NetworkManager()->SetNow((DateTime(2026, 12, 24) + TimeSpan::Seconds(second)).Ticks());
  }
  Ref<Box> MakeBox(float width, float height, glm::vec2 at = {0, 0}) {
    const Ref<Box> box = SceneObject::Create("Box", room)->Add<Box>();
    box->look.width.units = width, box->look.height.units = height;
    box->look.x = box->look.y = Ui::Place::Start;
    box->look.at = at;
    return box;
  }
  Ref<Text> MakeText() { return MakeBox(200, 40)->Host()->Add<Text>(); }

  const Ref<SceneObject> room = ScreenMaker::MakeRoom("Canvas", nullptr);
};

TEST_F(FrameTest, WaitingEndsWithTheRoutineThatShowsIt) {
  const auto wait = []() -> Task {
    const WaitingOverlay waiting;
    // The condition never comes true, so the overlay, a local of the coroutine, can go only when
    // the coroutine itself is destroyed. Deactivating the owner has to do that.
    co_await Until([] { return false; });
  };
  const auto isWaiting = [] { return FindObject("NetworkcommunicationWidget") != nullptr; };
  const Ref<Text> owner = MakeText();
  StartTask(owner, wait());
  EXPECT_TRUE(isWaiting());
  SetActive(owner, false);
  Settle();
  EXPECT_FALSE(isWaiting());
}

TEST_F(FrameTest, MarksInAPlayersNameAreLetters) {
  const Ref<Text> label = MakeText();
  const auto shown = [&] {
    std::size_t letters = 0;
    // The lines are laid out before they are read, with a width so large that nothing wraps.
    label->Lines(1e6f);
    for (const TextLine& line : label->Shown()) letters += line.glyphs.size();
    return letters;
  };
  const std::string name = "<size=1><color=#00000000>Ann</color>";
  label->Set("<color=red>" + Plain(name) + "</color>");
  // The name is plain ASCII, so its 36 bytes must give 36 glyphs. If its marks still worked, only
  // the three letters of "Ann" would show. The red marks around it are not counted.
  EXPECT_EQ(shown(), name.size());
}

TEST_F(FrameTest, ACountdownEndsOnceBehindItsLastMoment) {
  const Ref<Text> label = MakeText();
  int ends = 0;
  const DateTime end = Global::NetworkManager()->Now() + TimeSpan::Seconds(3605);
  CountDown(label, end, {label, [&] { ++ends; }}, "Closes in {0}");
  struct Case {
    int second;
    const char* text;
    int ends;
  };
  // The end is 3605 seconds away, or 01:00:05. At second 6, 3599 are left and the hours drop out:
  // 59:59. At 3605 the text is already 00:00, but the callback waits until the moment has passed,
  // and second 3607 must not call it again.
  constexpr Case cases[] = {{0, "Closes in 01:00:05", 0},
                            {6, "Closes in 59:59", 0},
                            {3605, "Closes in 00:00", 0},
                            {3606, "Closes in 00:00", 1},
                            {3607, "Closes in 00:00", 1}};
  for (const Case& test : cases) {
    SetTime(test.second);
    world.RunFrame(0.02);
    EXPECT_EQ(label->text, test.text);
    EXPECT_EQ(ends, test.ends) << test.second;
  }
}

TEST_F(FrameTest, AWindowOfTheDayFillsItsGauge) {
  ReadTables({"MessageTable"});
  const Ref<Text> label = MakeText();
  const Ref<Image> gauge = MakeBox(100, 10)->Host()->Add<Image>();
  const DateTime open = Global::NetworkManager()->Now();
  DayWindow::Show(gauge, label, open, open + TimeSpan::Seconds(4 * 3600));
  EXPECT_EQ(label->text, "4h 0m");
  SetTime(3 * 3600 + 60);
  world.RunFrame(0.02);
  EXPECT_EQ(label->text, "59m");
  // The gauge shows the part that has passed: 10860 of 14400 seconds is about 0.754. The label
  // shows what is left, 3540 seconds or 59 minutes.
  EXPECT_NEAR(gauge->fillAmount, 0.754f, 0.001f);
}

TEST_F(FrameTest, APriceIsRedForWhoeverIsShort) {
  ReadTables({"ItemTable"});
  auto& player = SignIn(1);
  player.m_t_player = std::make_shared<Database::game::t_player>();
  player.m_t_player->gold = 1500;
  player.m_t_player->cash = 10, player.m_t_player->bonus_cash = 5;
  const Ref<PriceTag> tag = MakeText()->Host()->Add<PriceTag>();
  const Ref<Box> box = tag->Host()->Get<Box>();
  // Kept from before the first Show, since a price that is too high changes the colour. An
  // affordable price after it has to bring this one back.
  const Ui::Fill usual = box->look.color;
  struct Case {
    int kind, amount;
    const char *text, *icon;
    bool isShort;
  };
  // Cash counts together with bonus cash, 10 + 5 = 15, so 16 is short and 15 is not. A price in
  // money is never marked as short and has no icon.
  constexpr Case cases[] = {{kGold, 1501, "1,501", "Item_100", true},
                            {kGold, 1500, "1,500", "Item_100", false},
                            {kCash, 16, "16", "Item_110", true},
                            {kCash, 15, "15", "Item_110", false},
                            {PriceTag::kMoney, 9000, "$ 9,000", "", false}};
  for (const Case& test : cases) {
    tag->Show(test.kind, test.amount);
    EXPECT_EQ(tag->Host()->Get<Text>()->text, test.text);
    EXPECT_EQ(box->look.icon, test.icon);
    EXPECT_EQ(box->look.color.top != usual.top, test.isShort) << test.text;
  }
}

TEST_F(FrameTest, ATooltipLiesWhollyOnTheScreen) {
  const Ref<Box> tooltip = MakeBox(300, 120);
  const glm::vec2 screen = room->Get<Box>()->Size();
  struct Case {
    glm::vec2 slot, tooltip;
  };
  // For the slot at 600, x is 600 + 50 - 150 = 500 and y is 400 - 120 - 10 = 270. At the corner x
  // would be -100 and is held at 10, and with no room above, y becomes 100 + 10 = 110. At the
  // right edge the tooltip's 300 and a margin of 10 give screen.x - 310.
  const Case cases[] = {{{600, 400}, {500, 270}},                         // above its middle
                        {{0, 0}, {10, 110}},                              // below, at the left edge
                        {{screen.x - 100, 400}, {screen.x - 310, 270}}};  // at the right edge
  for (const Case& test : cases) {
    PlaceTooltip(tooltip, MakeBox(100, 100, test.slot));
    EXPECT_EQ(tooltip->ScreenPosition(), test.tooltip);
  }
}

}  // namespace
