/*
 * Plays a cutscene of three clips in a row and compares what the clips and the cutscene report,
 * gathered in one shared string. Playing, skipping and rewinding report at once, while time passes
 * only with the frames that Heard runs.
 */
#include "engine/cutscene/Cutscene.h"

#include "engine/EngineTypes.h"
#include "engine/World.h"

#include <gtest/gtest.h>

namespace {

std::string heard;

class TestClip : public CutsceneClip {
 public:
  void OnEnter() override { Note("enters"); }
  void OnLeave() override { Note("leaves"); }
  void OnRewind() override { Note("rewinds"); }

 private:
  void Note(const char* what) { heard += Host()->Name() + " " + what + ". "; }
};

class CutsceneTest : public testing::Test {
 protected:
  CutsceneTest() {
    RegisterEngineTypes();
    RegisterComponent<TestClip, CutsceneClip>();
    const Ref<SceneObject> host = SceneObject::Create("Cutscene");
    cutscene = host->Add<Cutscene>();
    cutscene->length = 3;
    cutscene->sections = {1, 2};
    // Cuts off the first ten characters so that "Started" or "Stopped" remains; a shorter message
    // would throw.
    cutscene->onMessage.Add({cutscene, [](const std::string& message) { heard += message.substr(10) + ". "; }});
    for (int i = 0; i < 3; ++i) {
      const auto clip = SceneObject::Create(std::string(1, static_cast<char>('A' + i)), host)->Add<TestClip>();
      // A lasts from 0 to 1, B from 1 to 2 and C from 2 to 3, so the sections begin where B and C
      // do.
      clip->start = static_cast<float>(i);
      clip->length = 1;
    }
    heard.clear();
  }
  // Four frames make a second. The exchange empties the string, so each call gives only what is
  // new, and Heard(0) reads without letting time pass.
  std::string Heard(int frames) {
    for (int i = 0; i < frames; ++i) world.RunFrame(0.25);
    return std::exchange(heard, "");
  }

  World world;
  Ref<Cutscene> cutscene;
};

TEST_F(CutsceneTest, ItPlaysItsClipsInTheirTime) {
  cutscene->Play();
  EXPECT_EQ(Heard(0), "Started. A enters. ");
  EXPECT_EQ(Heard(4), "A leaves. B enters. ");
  EXPECT_EQ(Heard(8), "B leaves. C enters. C leaves. Stopped. ");
  EXPECT_EQ(Heard(4), "");
}

TEST_F(CutsceneTest, ASkipLeavesEverythingAsIfItHadBeenSeen) {
  cutscene->Play();
  cutscene->Skip();
  EXPECT_EQ(Heard(0), "Started. A enters. A leaves. B enters. ");
  // C is entered and left although no frame ran, so what it changes isn't lost by skipping.
  cutscene->SkipAll();
  EXPECT_EQ(Heard(0), "B leaves. C enters. C leaves. Stopped. ");
  cutscene->Rewind();
  EXPECT_EQ(Heard(0), "A rewinds. B rewinds. C rewinds. ");
}

TEST_F(CutsceneTest, TheLastFrameIsHeldUntilItIsStopped) {
  cutscene->Play(true);
  cutscene->SkipAll();
  // Five seconds pass beyond the end, yet C isn't left until the object is switched off.
  Heard(20);
  EXPECT_TRUE(cutscene->IsActive());
  SetActive(cutscene, false);
  EXPECT_EQ(Heard(0), "C leaves. Stopped. ");
}

}  // namespace
