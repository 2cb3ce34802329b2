/*
 * Opens the character selection screen with characters that the tests make up, taps and drags on
 * it, and compares what its labels, panels and popups show. The fixture reads the tables and turns
 * the network server off, so the page finds the characters that Own() has put into the settings.
 * Own() therefore has to run before Enter(), which loads the scene and returns its page. Two tests
 * open no screen: one checks how the last character is stored per host and account, the other
 * checks the offered names against the banned words.
 */
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "network/NetworkManager.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "screens/characters/CharacterMakingPanel.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "screens/characters/LastCharacter.h"
#include "tables/RandomNickName.h"
#include "tests/ui/ScreenTest.h"

namespace {

// Without a game server: the account's characters come from the settings.
class CharacterSelectTest : public ScreenTest {
 protected:
  CharacterSelectTest() {
    ReadTables(
        {"MessageTable", "LoginMessageTable", "CharacterTable", "LevelTable", "PlayerStatInfoTable", "PathInfoTable"});
    Global::GameManager()->Setting()->isNetworkServerVersion = false;
    world.thisDevice.uptime = [] { return 0.0; };  // the server's clock stands
  }
  // Fills in the data of the signed-in player and appends that to the settings' list. One call
  // adds one character, so a test that needs two calls it twice.
  static void Own(int characterId, std::int64_t exp = 0) {
    auto& player = SignIn(1);
    player.nick_name = fmt::format("Nr. {}", characterId);
    player.m_t_character->character_id = characterId;
    player.m_t_character->exp = exp;
    Global::DataManager()->Setting()->LocalGameDataTables.push_back(Global::DataManager()->GameDataTable());
  }
  // Runs 40 frames of 0.02 seconds, 0.8 seconds in all, before it hands out the page.
  Ref<CharacterSelectPage1> Enter() {
    Pages().LoadCharacterSelectScene();
    Settle();
    for (int frame = 0; frame < 40; ++frame) world.RunFrame(0.02);  // the overlay fades
    return FindObjectByTag("CharacterSelectPage")->Get<CharacterSelectPage1>();
  }
  static bool IsShown(const Ref<SceneObject>& panel) { return panel->IsActiveInScene(); }
  // Gives "none" when the popup is missing or inactive, so a test that expects a message fails
  // with a readable text and not on a null reference.
  static std::string Message() {
    const auto popup = Pages().GetWidget<PopupWidget>("Widgets/PopupWidget");
    return popup && popup->IsActive ? popup->ContentsText->text : "none";
  }
};

TEST_F(CharacterSelectTest, EachSlotShowsItsCharacterOrAPlaceForOne) {
  Own(1, 150);  // a third of the second level lies behind it
  Own(3);
  const Ref<CharacterSelectPage1> page = Enter();
  EXPECT_TRUE(IsShown(page->_MakedPanel) && !IsShown(page->_noneMakedPanel));
  EXPECT_EQ(page->_characterNameText->text, "Nr. 1");
  // The label shows progress within the level: of the 150 that Own() stored, 50 are left after the
  // first 100.
  EXPECT_EQ(page->_characterExpText->text, "50 / 299");

  // Buttons count from 0 and characters from 1, so button 1 stands for character 2, which the
  // account doesn't have.
  Tap(page->CharacterSelectButtons[1]);
  Settle();
  EXPECT_TRUE(IsShown(page->_noneMakedPanel) && !IsShown(page->_MakedPanel));
  EXPECT_TRUE(IsShown(page->_noneMakedGraphs[1]) && !IsShown(page->_noneMakedGraphs[0]));

  Tap(page->CharacterSelectButtons[2]);
  Settle();
  EXPECT_EQ(page->_characterNameText->text, "Nr. 3");
}

TEST_F(CharacterSelectTest, ADeviceThatIsNewToTheAccountOpensOnACharacter) {
  Own(3);
  // Nothing has been saved, and LoadLastCharacter() then answers 1. Nobody has character 1 here,
  // so the page must move on to one that exists.
  EXPECT_EQ(Enter()->_characterNameText->text, "Nr. 3");
}

TEST_F(CharacterSelectTest, WhoeverTurnsBackFromMakingACharacterIsWhereHeWas) {
  Own(1);
  const Ref<CharacterSelectPage1> page = Enter();
  // The page opened on character 1. Choosing the empty third place makes a return to the opening
  // state noticeable.
  Tap(page->CharacterSelectButtons[2]);
  Settle();
  Tap(page->CreateButton);
  Settle();
  Tap(page->_characterMakingPanel->Get<CharacterMakingPanel>()->_backButtonUIModule);
  Settle();
  EXPECT_TRUE(IsShown(page->_noneMakedPanel) && IsShown(page->_noneMakedGraphs[2]));
}

TEST_F(CharacterSelectTest, EachAccountComesBackToItsLastCharacter) {
  EXPECT_EQ(LoadLastCharacter("10.0.0.1", 7), 1);
  SaveLastCharacter("10.0.0.1", 7, 3);
  // Account 77 starts with the digits of account 7, and the next line repeats account 7 on another
  // host. Host and whole account id together pick the entry.
  SaveLastCharacter("10.0.0.1", 77, 4);
  SaveLastCharacter("10.0.0.2", 7, 2);
  EXPECT_EQ(LoadLastCharacter("10.0.0.1", 7), 3);
  EXPECT_EQ(LoadLastCharacter("10.0.0.1", 77), 4);
  EXPECT_EQ(LoadLastCharacter("10.0.0.2", 7), 2);
  // Whatever the file holds, the result stays within 1 to 4: 7 is brought down to 4, -2 up to 1,
  // and a text that is no number gives 1.
  const std::pair<const char*, int> texts[] = {{"7", 4}, {"-2", 1}, {"who", 1}};
  for (const auto& [text, character] : texts) {
    const std::string xml =
        fmt::format("<mine><!-- kept --><Host ip=\"a\"><Account id=\"1\">{}</Account></Host></mine>", text);
    world.files.WriteData("ServerInfoPath.xml", xml);
    EXPECT_EQ(LoadLastCharacter("a", 1), character);
    // Loading must leave the file as it is, byte for byte, even when the value in it was out of
    // range.
    EXPECT_EQ(world.files.ReadData("ServerInfoPath.xml"), xml);
  }
  // A file that can't be parsed counts like one without an entry.
  world.files.WriteData("ServerInfoPath.xml", "damaged");
  EXPECT_EQ(LoadLastCharacter("a", 1), 1);
}

TEST_F(CharacterSelectTest, TheNamesThatAreOfferedAreAllowedInEachLanguage) {
  const TableFile& file = *FindTableFile("RandomNickName");
  std::ifstream in(CONTENT_FOLDER "/tables/RandomNickName.json");
  const std::string text{std::istreambuf_iterator<char>(in), {}};
  for (const std::string_view language : kLanguages) {
    // Packs the same JSON text for one language and reads it as the table, so Rows() below gives
    // the names of that language.
    ReadTableFile(file, PackTableText(file, text, language));
    for (const auto& row : TBL::RandomNickName::RandomNickName::Rows()) {
      // The four columns are joined and checked as one string, which also covers words that arise
      // where two columns meet.
      const std::string name = row.last_name + row.special_letters + row.men + row.women;
      EXPECT_FALSE(DataManager::IsBannedWordsCheck(name)) << name;
    }
  }
}

TEST_F(CharacterSelectTest, AFingerTurnsTheCharacter) {
  Own(2);
  Enter();
  const Vector3 before = FindObject("Stand")->Forward();
  using enum Touch::Phase;
  // One finger, id 0, goes down at x 600, moves to 800 in two steps and lifts there. A frame runs
  // after each event, so no two phases fall into the same frame.
  for (const auto& [phase, x] : {std::pair{Down, 600.f}, {Moved, 700.f}, {Moved, 800.f}, {Up, 800.f}}) {
    world.inputs.touches.push_back({0, phase, {x, 300}});
    world.RunFrame(0.02);
  }
  // Either direction of turning passes. Between unit vectors a distance of 0.1 is an angle of
  // roughly six degrees.
  EXPECT_GT(Distance(before, FindObject("Stand")->Forward()), 0.1f);
}

TEST_F(CharacterSelectTest, ALockedCharacterStaysOutAndOthersEnterTheLobby) {
  Own(1);
  const Ref<CharacterSelectPage1> page = Enter();
  // The clock is set to midnight and the lock ends at 2:03 on the following day. The hours aren't
  // wrapped into days, hence 26:03:00.
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 23).Ticks());
  // A reference to the button's own entry, so the changes below are what the page reads at the
  // next tap.
  auto& entry = *page->CharacterSelectButtons[0]->GetDisplayGameServerInfo();
  entry.login_lock = true;
  entry.m_t_user_state = std::make_shared<Database::game::t_user_state>();
  entry.m_t_user_state->login_content = "Left:";
  entry.m_t_user_state->login_expire_date = DateTime(2026, 12, 24, 2, 3);
  Tap(page->SelectCharacterButton);
  EXPECT_EQ(Message(), "Left: 26:03:00");
  // With an end this far off, the message leaves the remaining time out and shows the content
  // alone.
  entry.m_t_user_state->login_expire_date = DateTime(3'155'378'975'999'999'999);
  Pages().OnBackButtonAction();
  Tap(page->SelectCharacterButton);
  EXPECT_EQ(Message(), "Left:");

  entry.login_lock = false;
  // Back puts the popup away before the button is tapped again.
  Pages().OnBackButtonAction();
  Tap(page->SelectCharacterButton);
  Settle();
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "LobbyPage");
}

TEST_F(CharacterSelectTest, ANewHeroShowsEachLookAtOnce) {
  ReadTables({"CharacterCostomizeTable"});
  for (const char* const folder : {"Motions", "Characters/Tanker"})
    AddContentFolder(CONTENT_FOLDER "/resources", folder);
  Own(3);
  const Ref<CharacterSelectPage1> page = Enter();
  Tap(page->CharacterSelectButtons[0]);
  Settle();
  Tap(page->CreateButton);
  while (page->IsChangeCharacterProcessing) Settle();
  const auto panel = page->_characterMakingPanel->Get<CharacterMakingPanel>();
  panel->SetTabInfo(1);
  // Climbs from one known element to its parent to reach all options of that kind. Options count
  // from 0, while the resource names count from 001: option 2 is Hair_003.
  const auto choose = [&](const Ref<CharacterCustomizeElement>& first, std::size_t option) {
    Tap(first->Host()->Parent()->GetAllBelow<CharacterCustomizeElement>().at(option)->_buttonUIModule);
    Settle(50);
  };
  // The colour has to be chosen before the hair. Only then does the new hair part have to take
  // over a colour that was set on an earlier one.
  choose(panel->_hairColorElement, 3);
  choose(panel->_faceElement, 1);
  choose(panel->_hairElement, 2);
  const CharacterRootPart& model = *page->_characterUISlot->CharacterUISlotData->Character()->Part;
  for (const auto& [name, look] : {std::pair{"Face", "Face_002"}, {"Hair", "Hair_003"}}) {
    const auto part = std::ranges::find(model.characterPartInfos, name, &CharacterPartInfo::partName);
    // Stops the test here, because the lines below dereference the part.
    ASSERT_NE(part, model.characterPartInfos.end());
    EXPECT_TRUE(part->partResourcePath.ends_with(look)) << part->partResourcePath;
    ASSERT_TRUE(part->partObject);
    // The colour was chosen for the hair alone, so the face is done once its resource and object
    // are checked.
    if (part->partName != "Hair") continue;
    const auto colour = part->partObject->GetBelow<Renderer>(Visit::All)->values.GetColor("_SkinColor");
    EXPECT_GT(colour.r, 1.5f * colour.g) << "new hair keeps the colour that was chosen, a red one";
  }
}

}  // namespace
