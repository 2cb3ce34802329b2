/*
 * Works the character customizer with simulated fingers and checks the bones, the history and the
 * stored text that result. Touches are put into the input queue and take effect in the next Run,
 * where the host passes them on to the customizer. That customizer is a single shared instance,
 * which the fixture opens on the hero before each test. The cheek bones serve as the gauge: what
 * is done to one side has to show mirrored on the other. The last test leaves the host aside and
 * tries a separate orbit camera.
 */
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/customiser/CustomCharacterInfo.h"
#include "battle/appearance/customiser/OrbitCamera.h"
#include "battle/camera/PlayerCamera.h"
#include "core/util/Utility.h"
#include "protocol/Characters.h"
#include "tests/battle/BeachTest.h"
#include "tools/looks/SampleFace.h"

namespace {

class CustomizerTest : public BeachTest {
 protected:
  // The order matters: the component type is registered before it is added, and the cheeks are put
  // on the face before the host opens the hero. The part named Face has to exist, as the search
  // result is used unchecked. The hero's rotation is set to nothing so that drags across the
  // screen have a known direction on him.
  CustomizerTest() : BeachTest(true) {
    AddContent("Custom/Melee", true);
    RegisterComponent<CustomizerHost>();
    const auto& parts = hero->Part->characterPartInfos;
    face = std::ranges::find(parts, "Face", &CharacterPartInfo::partName)->partObject->GetBelow<SkinnedRenderer>();
    AddCheeks(*hero, *face);
    SetEnabled(Level::IngameManager()->PlayerCamera, false);
    host = SceneObject::Create("Host")->Add<CustomizerHost>();
    EXPECT_TRUE(host->Open(hero->Host()));
    left = hero->Host()->FindBelow("Face_L_Cheek");
    right = hero->Host()->FindBelow("Face_R_Cheek");
    hero->Host()->SetRotation({});
    Run(0.04);
  }

  void Touch(std::int64_t finger, Engine::Touch::Phase phase, Vector2 place) {
    Inputs().touches.push_back({finger, phase, place});
  }
  // Takes a place in the world and a way in pixels. Each phase gets a frame of its own, so the
  // whole way arrives as a single move, and the finger is lifted where it stopped.
  void Drag(const Vector3& from, Vector2 by) {
    const Vector3 seen = customizer.CustomizerCamera()->WorldToScreenPoint(from);
    Touch(0, Engine::Touch::Phase::Down, {seen.x, seen.y});
    Run(0.02);
    Touch(0, Engine::Touch::Phase::Moved, {seen.x + by.x, seen.y + by.y});
    Run(0.02);
    Touch(0, Engine::Touch::Phase::Up, {seen.x + by.x, seen.y + by.y});
    Run(0.02);
  }

  CharacterCustomizer& customizer = CharacterCustomizer::Instance();
  Ref<SkinnedRenderer> face;
  Ref<CustomizerHost> host;
  Ref<SceneObject> left, right;
};

TEST_F(CustomizerTest, ADragOnTheFaceShapesBothSidesAndCanBeTakenBack) {
  const auto width = static_cast<float>(ThisDevice().screenWidth);
  // By the numbers checked below, each drag is worth 0.02: the cheek goes to 0.02, 0.04 and then
  // 0.05, where the limit cuts off the rest of 0.06.
  for (int i = 0; i < 3; ++i) Drag(left->Position(), {width * 0.2f, 0});
  EXPECT_NEAR(left->LocalPosition().z, 0.05f, 1e-5f) << "no farther than its limit";
  EXPECT_NEAR(right->LocalPosition().z, -0.05f, 1e-5f);
  CustomizerHistory& history = *customizer.History();
  ASSERT_EQ(history.Count(), 3);
  // Three drags, three steps back; the fourth finds nothing left and says so.
  for (const bool canUndo : {true, true, true, false}) {
    EXPECT_EQ(history.Undo(), canUndo);
    Run(0.02);
  }
  // Each step back takes the full 0.02, even for the drag that was cut short: 0.05 - 3 * 0.02 =
  // -0.01. One step forward then gives 0.01.
  EXPECT_NEAR(left->LocalPosition().z, -0.01f, 1e-5f) << "the whole way of each drag, held by the limit";
  EXPECT_TRUE(history.Redo());
  Run(0.02);
  EXPECT_NEAR(left->LocalPosition().z, 0.01f, 1e-5f);
  // One drag is in force and two are taken back at this point. The new drag replaces those two,
  // which leaves a count of 2.
  Drag(left->Position(), {0, width * 0.1f});
  EXPECT_FALSE(history.Redo()) << "what was taken back is forgotten";
  EXPECT_EQ(history.Count(), 2);

  const float yaw = ToEuler(hero->Host()->Rotation()).y;
  // Starts at the hero's own position and not at the cheek, so it is no shaping. A quarter of the
  // screen's width to the left gives 45 degrees. DeltaAngle keeps the comparison right across the
  // jump from 360 to 0.
  Drag(hero->Host()->Position(), {width * -0.25f, 0});
  EXPECT_NEAR(DeltaAngle(yaw, ToEuler(hero->Host()->Rotation()).y), 45, 0.1) << "beside the face it turns the hero";

  // Closing has to leave the hero as he was: cheeks back at zero, the customizer's scene gone and
  // his weapons shown. Empty weapon slots are passed over.
  Destroy(host->Host());
  Run(0.02);
  EXPECT_EQ(left->LocalPosition(), Vector3());
  EXPECT_FALSE(FindObject("Customizer Scene Root"));
  for (const auto& weapon : hero->Battle->UsingWeaponInfos)
    EXPECT_TRUE(!weapon || weapon->weaponObject->IsActiveSelf());
}

TEST_F(CustomizerTest, TwoFingersZoom) {
  // The fingers start 100 pixels apart, and the first moves outwards by spread. The second reports
  // a move on the spot, so both have one in the same frame. The second of running at the end lets
  // the field of view arrive, as it is compared exactly.
  const auto pinch = [&](float spread) {
    for (const std::int64_t finger : {0, 1}) Touch(finger, Engine::Touch::Phase::Down, {400.f + 100.f * finger, 300});
    Run(0.02);
    Touch(0, Engine::Touch::Phase::Moved, {400 - spread, 300});
    Touch(1, Engine::Touch::Phase::Moved, {500, 300});
    Run(0.02);
    for (const std::int64_t finger : {0, 1}) Touch(finger, Engine::Touch::Phase::Up, {400, 300});
    Run(1);
    return customizer.CustomizerCamera()->fieldOfView;
  };
  const CharacterCustomizerCameraPivotData& pivot = customizer.Asset()->CameraData;
  // The limit lies between these two: growing from 100 to 200 pixels isn't enough to zoom in,
  // growing to 201 is.
  EXPECT_EQ(pinch(100), pivot.FarPivotFOV);
  EXPECT_EQ(pinch(101), pivot.NearPivotFOV);
}

TEST_F(CustomizerTest, ALookComesBackFromItsTextAndDamagedOnesChangeNothing) {
  CustomCharacterInfo& look = *customizer.CustomInfo();
  EXPECT_EQ(look.MakeXmlString1(),
            R"(<?xml version="1.0" encoding="utf-16"?><CustomData Version="1" SkinId="0" SkinColorId="0" )"
            R"(SkinColor="1,1,1,1" BodyVolume="0" />)");
  look.UpdatePreset(2);
  look.UpdateSkinHsvColor(4, {0.05f, 0.4f, 0.9f, 0});
  look.UpdateBodyVolume(0.5f);
  const std::string stored = look.MakeCompressedXmlString(), text = look.MakeXmlString1();
  const Vector3 shape = right->LocalPosition();
  // If the preset didn't move the right cheek, the comparison after loading would prove nothing.
  EXPECT_NE(shape, Vector3());
  Global::DataManager()->InitGameDataTables();
  Global::DataManager()->GameDataTable()->m_t_character = std::make_shared<Database::game::t_character>();
  const std::string packed = CustomDataManager::SaveCustomData(0, look.CustomData());

  // Everything is taken back before loading. The refused texts have to leave exactly this state,
  // and the good one has to bring back the whole look by itself.
  look.Initialize();
  customizer.ResetAllBoneTrasnforms();
  const std::string fresh = look.MakeXmlString1();
  const auto document = [](std::string_view attributes, std::string_view rest = "") {
    return Utility::Compress(fmt::format("<CustomData {}>{}</CustomData>", attributes, rest));
  };
  // Texts that hold no look of this version are turned down with false and without an exception:
  // an empty one, another version, another root, and two looks in one document.
  for (const std::string& other : {std::string(), document("Version='2'"), Utility::Compress("<Other/>"),
                                   Utility::Compress("<a><CustomData Version='1'/><CustomData Version='1'/></a>")})
    EXPECT_FALSE(look.LoadCompressedXmlString(other));
  // Damaged texts throw instead: cut off, not decodable, numbers that are none or out of range,
  // rows that are too short, a document type, and 2 MiB of content before or after packing. In the
  // one with two rows the first is good and the second isn't, so nothing may be applied until all
  // of it has been read.
  for (const std::string& damaged :
       {stored.substr(0, stored.size() / 2), std::string("?"), document("Version='1'").substr(4),
        document("Version='1' BodyVolume='nan'"), document("Version='1' BodyVolume='2'", "Face_L_Cheek|1|2|"),
        document("Version='1' SkinId='2'", "Face_L_Cheek|1|0|0|0|0|0|1|1|1|\nFace_R_Cheek|x|0|0|0|0|0|1|1|1|"),
        Utility::Compress("<!DOCTYPE a [<!ENTITY b 'c'>]><CustomData Version='1'>&b;</CustomData>"),
        Utility::Compress(std::string(2 << 20, ' ')), std::string(2 << 20, 'A')})
    EXPECT_THROW(look.LoadCompressedXmlString(damaged), DataError) << damaged.substr(0, 99);
  EXPECT_EQ(look.MakeXmlString1(), fresh);

  EXPECT_TRUE(look.LoadCompressedXmlString(stored));
  EXPECT_EQ(look.MakeXmlString1(), text);
  EXPECT_EQ(right->LocalPosition(), shape) << "it mirrors the other side";

  std::shared_ptr<Custom::CustomData> unpacked;
  EXPECT_TRUE(CustomDataManager::LoadCustomData(packed, unpacked));
  EXPECT_EQ(unpacked->listTransform, look.CustomData()->listTransform);
  EXPECT_EQ(unpacked->customSkinColorIndex, 4);
  // A look without a color is refused as a whole; the text afterwards is still the one loaded
  // before.
  unpacked->customSkinColor = nullptr;
  EXPECT_THROW(look.ApplyCustomData(unpacked), DataError);
  EXPECT_EQ(look.MakeXmlString1(), text);
}

TEST_F(CustomizerTest, ACameraCirclesTheHeroAndStepsCloser) {
  const Ref<SceneObject> place = SceneObject::Create("Orbit");
  place->Add<Camera>();
  const Ref<OrbitCamera> camera = place->Add<OrbitCamera>();
  camera->pivot = SceneObject::Create("Pivot");
  SetEnabled(host, false);
  camera->InitData(hero->Host()->FindBelow("Bip001 Pelvis"), hero->Host()->FindBelow("Bip001 Head"));
  Run(4);
  EXPECT_EQ(camera->State(), CAMERA_ZOOM::FACE);
  EXPECT_NEAR(place->Get<Camera>()->fieldOfView, camera->faceFov, 0.1);
  EXPECT_NEAR(Distance(place->Position(), hero->Host()->FindBelow("Bip001 Head")->Position()), 1, 0.1);
  Touch(0, Engine::Touch::Phase::Down, {400, 300});
  Run(0.02);
  Touch(0, Engine::Touch::Phase::Moved, {500, 300});
  // Move and cancel arrive in the same frame. The place is noted after that frame, and the camera
  // may not drift on from it.
  Touch(0, Engine::Touch::Phase::Cancelled, {500, 300});
  Run(0.02);
  const Vector3 left = place->Position();
  Run(0.2);
  EXPECT_NEAR(Distance(place->Position(), left), 0, 0.01) << "a drag that the device has taken over turns nothing";
  // Set here from outside; the camera clears it by itself and ends up showing the full figure.
  camera->IsEndEffect = true;
  Run(4);
  EXPECT_FALSE(camera->IsEndEffect);
  EXPECT_EQ(camera->State(), CAMERA_ZOOM::FULL);
}

}  // namespace
