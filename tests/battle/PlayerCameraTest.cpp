/*
 * Places a hero and his enemies in a small battle and checks where the camera goes, how far it
 * sees and how smoothly it gets there. The fixture makes the hero the battle's player character,
 * gives him a controller and takes the camera that the battle already holds. Tests then move
 * bodies, switch modes or add walls and shakes, let simulated frames pass and compare the camera's
 * place, direction and field of view. Many of these values glide towards their goals, so a run of
 * some seconds usually stands before an exact number, while single frames are used to prove that
 * nothing jumps.
 */
#include "battle/camera/PlayerCamera.h"

#include "battle/camera/CameraFilter.h"
#include "battle/control/PlayerController.h"
#include "engine/assets/Bundle.h"
#include "engine/physics/Layers.h"
#include "tests/battle/BattlefieldTest.h"

namespace {

class PlayerCameraTest : public BattlefieldTest {
 protected:
  PlayerCameraTest() {
    hero = Make({0, 0.05f, 0});
    hero->Host()->Add<PlayerControlInfo>()->OwnerCharacter = hero;
    battle().PlayerCharacter = hero;
    battle().PlayerController = GivePlayerController(*hero);
    camera = battle().PlayerCamera;
  }

  // Adds a new crab at every call and makes it the hero's target. Earlier crabs stay where they
  // are and merely lose the hero's attention.
  Ref<Character> MakeTarget(const Vector3& place) {
    const Ref<Character> crab = Make<MonsterCharacter>(place, CharacterTeam::RedTeam);
    hero->SetTargetCharacter(crab);
    return crab;
  }
  static void MakeWall(const Vector3& place, const Vector3& size, const char* layer = "Default") {
    const Ref<SceneObject> wall = SceneObject::Create("Wall");
    wall->SetPosition(place);
    wall->SetLayer(LayerNumber(layer));
    // The size is written straight into a field of the collider, so Changed() has to follow to
    // report it.
    wall->Add<BoxCollider>()->size = size;
    wall->Get<BoxCollider>()->Changed();
  }
  // Measured from origin to origin with the height included, so it is more than the distance over
  // the ground.
  float Away() const { return Distance(camera->Host()->Position(), hero->Host()->Position()); }

  Ref<Character> hero;
  Ref<PlayerCamera> camera;
};

// Near and far are 5 and 30 metres between the bodies.
TEST_F(PlayerCameraTest, FramesTheHeroAndItsTarget) {
  camera->isUsingEnemyBodyPenetrationAvoiding = false;
  // The origins are 5 metres apart, so the gap between the bodies is smaller than the near limit
  // and the near values hold in full.
  const Ref<Character> crab = MakeTarget({0, 0.05f, 5});
  Run(4);
  EXPECT_NEAR(camera->TargetView_CurrentCamDistance, 11, 0.01f);
  EXPECT_NEAR(camera->fieldOfView, 33, 0.2f);
  EXPECT_EQ(camera->TargetView_AnchorOffsetX, 2);

  // The far limit becomes 9, and 7 is the middle of 5 and 9. The camera then stands 1.5 below its
  // near distance of 11, and the field of view 5.5 below 33.
  camera->settings.TargetView_MaxTargetDistance = 5 + 2 * (7 - 5);  // so that half way is 7 metres
  crab->IsCheckingGroundBound = false;
  // The limits count from body to body, so both boundaries are added to get a gap of exactly 7
  // metres.
  crab->Host()->SetPosition({0, 0.05f, 7 + hero->Boundary() + crab->Boundary()});
  Run(4);
  EXPECT_NEAR(camera->TargetView_CurrentCamDistance, 9.5f, 0.05f);
  EXPECT_NEAR(camera->fieldOfView, 27.5f, 0.3f);

  camera->SetIsSniperMode(true);
  Run(4);
  EXPECT_NEAR(camera->TargetView_CurrentCamDistance, 3, 0.01f);
  EXPECT_NEAR(camera->fieldOfView, 60, 0.2f);
  // In the changes of a fade the event's view is set twice, and all is as before in the end.
  camera->SetIsEventTargetViewMode(true);
  // The second call must not take the event's own values for those to go back to; the angle of 30
  // at the end would be lost.
  camera->SetIsEventTargetViewMode(true);
  EXPECT_EQ(camera->MaxAimAngle(), 15);
  // Sniper mode ends while the event's view is still on. Leaving the event therefore has to lead
  // to the half way view of 27.5 and not to the sniper's 60.
  camera->SetIsSniperMode(false);
  Run(4);
  EXPECT_NEAR(camera->fieldOfView, camera->EventTargetViewFov, 0.2f);
  camera->SetIsEventTargetViewMode(false);
  Run(4);
  EXPECT_EQ(camera->MaxAimAngle(), 30);
  EXPECT_NEAR(camera->fieldOfView, 27.5f, 0.3f);
}

TEST_F(PlayerCameraTest, GlidesFromBehindTheHero) {
  camera->Init_GameStartView();
  // The start view takes effect in the call itself, before a frame has run: 10 metres behind a
  // hero who stands at the origin.
  EXPECT_NEAR(camera->Host()->Position().z, -10, 0.1f);
  Vector3 last = camera->Host()->Position();
  for (int i = 0; i < 200; ++i) {
    world.RunFrame(0.02);
    // 0.2 metres in a frame of 0.02 seconds is a speed of 10 metres a second.
    EXPECT_LT(Distance(last, camera->Host()->Position()), 0.2f);
    last = camera->Host()->Position();
  }
  EXPECT_EQ(camera->TargetView_CurrentCamDistance, 10);  // nobody to look at
}

// It turns towards a new target with a limited speed, fast where the player has chosen it, and never beyond.
TEST_F(PlayerCameraTest, TurnsWithoutJerks) {
  MakeTarget({0, 0.05f, 6});
  Run(4);
  // Gives the hero a new target and counts the frames until the camera comes to rest, which is a
  // step below 0.02 degrees. The first frames are exempt from that check, as a turn that has
  // hardly begun would look like one that is over. A result of 300 means that it never came to
  // rest.
  const auto turnTo = [&](const Vector3& place) {
    MakeTarget(place);
    float most = 0;
    int frames = 0;
    for (Vector3 last = camera->Host()->Forward(); frames < 300; ++frames) {
      world.RunFrame(0.02);
      const float step = Angle(last, camera->Host()->Forward());
      most = std::max(most, step);
      if (frames > 10 && step < 0.02f) break;
      last = camera->Host()->Forward();
    }
    EXPECT_LT(most, 25);
    return frames;
  };
  const int slow = turnTo({6, 0.05f, 0});
  // Tells the camera that the player chose the target. Both turns cover the same 90 degrees, so
  // their frame counts can be compared.
  camera->OnChangeTargetInTargetCameraMode();
  EXPECT_LT(turnTo({0, 0.05f, 6}), slow);
}

// A dash leaves it behind for a moment.
TEST_F(PlayerCameraTest, CatchesUpAfterADash) {
  MakeTarget({0, 0.05f, 10});
  Run(4);
  const float usual = Away();
  hero->Movement->Dash({0, 0, 1}, 12, 0.3f);
  Run(0.3);
  const float behind = Away();
  EXPECT_GT(behind, usual + 0.8f);
  // One more second without a dash has to win back at least 0.8 metres of the lag.
  Run(1);
  EXPECT_LT(Away(), behind - 0.8f);
}

TEST_F(PlayerCameraTest, ADefeatTakesItsColours) {
  const Ref<GrayScale> gray = camera->Host()->Get<GrayScale>();
  // The effect exists from the start but is switched off, and a defeat merely enables it.
  ASSERT_TRUE(gray);
  EXPECT_FALSE(gray->IsEnabled());
  camera->SetGrayScale(true);
  EXPECT_TRUE(gray->IsEnabled());
}

TEST_F(PlayerCameraTest, StaysOutOfWalls) {
  MakeTarget({0, 0.05f, 6});
  Run(4);
  const float free = Away();
  // The wall is 1 metre thick around z = -5, so its near face lies at -4.5, the limit in the
  // checks below.
  MakeWall({0, 3, -5}, {30, 12, 1});
  world.RunFrame(0.02);
  EXPECT_GT(camera->Host()->Position().z, -4.5f);  // at once
  Run(2);
  EXPECT_GT(camera->Host()->Position().z, -4.5f);
  EXPECT_LT(Away(), free - 3);
  // Also with its back to it, where the least distance would lie behind the wall.
  hero->Host()->SetPosition({0, 0.05f, -3.9f});
  // The hero is now 0.6 metres in front of the near face, so this is all the room that the camera
  // has behind him.
  Run(1);
  EXPECT_GT(camera->Host()->Position().z, -4.5f);
}

TEST_F(PlayerCameraTest, TheFreeViewCirclesTheHero) {
  MakeTarget({0, 0.05f, 6});
  Run(4);
  // Switches the mode and allows the very next frame no more than half a metre and 3 degrees of
  // change, in both directions of the switch.
  const auto change = [&](ViewMode mode) {
    const Vector3 place = camera->Host()->Position(), ahead = camera->Host()->Forward();
    camera->SetViewMode(mode);
    world.RunFrame(0.02);
    EXPECT_LT(Distance(place, camera->Host()->Position()), 0.5f);
    EXPECT_LT(Angle(ahead, camera->Host()->Forward()), 3);
  };
  change(ViewMode::FreeView);
  Run(6);
  EXPECT_NEAR(Away(), 15, 1);
  EXPECT_GT(camera->Host()->Position().y, 0.2f);
  change(ViewMode::TargetView);
}

// With nobody to look at, nothing else turns the camera back.
TEST_F(PlayerCameraTest, AShakeLeavesNothingBehind) {
  const Ref<CameraShaker> shaker = SceneObject::Create("CameraShaker")->Add<CameraShaker>();
  Run(4);
  const Vector3 ahead = camera->Host()->Forward();
  camera->shaker = shaker;
  shaker->oscillators.resize(1);
  shaker->oscillators[0].shakeOscillatorName = "hit";
  shaker->oscillators[0].yaw = {5, 40};
  // The 40 frames below last 0.8 seconds and so outlive the shake. The yaw swings by 5 degrees,
  // which explains the upper limit of 5.1, and more than 2 proves that a shake took place at all.
  camera->CameraShakePosRotTimeDist("hit,1,1,0.5,0");
  float most = 0;
  for (int i = 0; i < 40; ++i) {
    world.RunFrame(0.02);
    most = std::max(most, Angle(ahead, camera->Host()->Forward()));
  }
  EXPECT_GT(most, 2);
  EXPECT_LT(most, 5.1f);
  EXPECT_LT(Angle(ahead, camera->Host()->Forward()), 0.1f);
}

TEST_F(PlayerCameraTest, ShakesComeAndGo) {
  CameraShakeOscillator oscillator;
  oscillator.oscillationDuration = 1;
  oscillator.y = {1, 10, Oscillator::StartOffsetType::OffsetZero};
  const Ref<SceneObject> eye = SceneObject::Create("Eye"), source = SceneObject::Create("Source");
  // Plays a whole shake in steps of 0.05 seconds and notes the height at each step. The eye goes
  // back to the origin before every step, because Advance moves it and a height must not contain
  // those before it.
  const auto heights = [&](float power, float maxDistance) {
    std::vector<float> found;
    CameraShake shake(oscillator, power, 0, maxDistance, source);
    for (;;) {
      eye->SetPosition({});
      if (!shake.Advance(0.05f, {}, *eye)) return found;
      found.push_back(eye->Position().y);
    }
  };
  const auto near = heights(2, 0);
  ASSERT_NEAR(static_cast<double>(near.size()), 19, 1);
  // After 0.05 seconds at a rate of 10 the phase is 0.5, and the shake has half its strength. At
  // the fourth step the phase is 2 and the full power of 2 applies.
  EXPECT_NEAR(near[0], 2 * 0.5f * std::sin(0.5f), 0.001f);  // half way in
  EXPECT_NEAR(near[3], 2 * std::sin(2.0f), 0.001f);
  source->SetPosition({0, 0, 20});
  // At 20 of 80 metres a share of 1 - 20 / 80 = 0.75 is left. With a range of 10 the source is too
  // far away and nothing arrives.
  EXPECT_NEAR(heights(2, 80)[3], 0.75f * near[3], 0.001f);
  EXPECT_EQ(heights(2, 10)[3], 0);

  camera->AddRecoil(2);
  EXPECT_NEAR(camera->RecoilValue(), 1.6f, 0.001f);
  for (int i = 0; i < 3; ++i) camera->AddRecoil(2);
  // Four recoils of 1.6 would add up to 6.4, but the value stops at 4. Half a second later it has
  // to be exactly zero and not just small.
  EXPECT_EQ(camera->RecoilValue(), 4);
  Run(0.52);
  EXPECT_EQ(camera->RecoilValue(), 0);
}

}  // namespace
