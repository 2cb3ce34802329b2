/*
 * Follows sound from the saved volumes to the single sample: the manager passes volumes to a mixer
 * and saves them, clips are decoded piece by piece, and sources play them as frames go by. Music
 * gets tests of its own, because one piece at a time is in charge and carries on over scene
 * changes. Most tests use clips without real samples, and those on decoding read a file of the
 * content.
 */
#include "core/SoundObject.h"

#include "core/RecycleManager.h"
#include "engine/Template.h"
#include "engine/assets/Bundle.h"
#include "server/ContentFiles.h"
#include "tests/core/Boot.h"

class SoundManagerTest : public BootTest {
 protected:
  SoundManagerTest() : mixer_("Battle") {
    mixer_.groups = {{"Master", "MasterVolume"}, {"BGM", "BgmVolume"}, {"Effect", "EffectVolume"}, {"UI", "UiVolume"}};
    // Long enough to be playing after 0.9 seconds and over after 1.8, which the last test relies
    // on.
    clip_.frames = 44100;
  }
  static SoundManager& sounds() { return *Global::SoundManager(); }

  // The source has its clip and plays before Sound is added, because BgmSound compares clips as
  // soon as it is created. The source keeps a pointer, so the clip has to outlive it.
  template <class Sound>
  Ref<Sound> Play(Engine::AudioClip& clip) {
    const Ref<SceneObject> object = SceneObject::Create("Sound");
    const auto source = object->Add<Engine::AudioSource>();
    source->clip = &clip;
    source->Play();
    return object->Add<Sound>();
  }

  Engine::AudioMixer mixer_;
  Engine::AudioClip clip_{"Waves"}, other_{"Wind"};
};

TEST_F(SoundManagerTest, VolumesReachTheMixerAndOutliveTheRun) {
  world.files.WriteData("SoundSettingInfo", "16081401\n70\n50\n");
  Boot();
  EXPECT_EQ(sounds().EffectVolume(), 70);
  EXPECT_EQ(sounds().BgmVolume(), 50);
  EXPECT_EQ(sounds().UiVolume(), 0);  // its line is missing
  sounds().SetCurrentAudioMixer(&mixer_);
  // A volume reaches the mixer as decibels, 80 less than its number: 50 becomes -30. The 60 below
  // becomes -20, which is a gain of 0.1.
  EXPECT_EQ(mixer_.parameters["BgmVolume"], -30);
  sounds().SetUiVolume(60);
  sounds().OnAppFocus(false);
  EXPECT_EQ(mixer_.GainOf("UI"), 0);
  sounds().OnAppFocus(true);
  EXPECT_FLOAT_EQ(mixer_.GainOf("UI"), 0.1f);
  Engine::AudioMixer deep("Deep", "# quieter\nUI UiVolume 20\n");
  sounds().SetCurrentAudioMixer(&deep);
  // The mixer's own text takes off 20 more, so -20 becomes -40 decibels, a gain of 0.01.
  EXPECT_FLOAT_EQ(deep.GainOf("UI"), 0.01f);
  // Takes the manager away from deep, which is a local and ends with this test.
  sounds().SetCurrentAudioMixer(&mixer_);
  sounds().SaveSoundSettingInfo();
  // The silence while the window had no focus touched only the mixer, so the volumes are saved
  // unharmed.
  EXPECT_EQ(world.files.ReadData("SoundSettingInfo"), "16081401\n70\n50\n60\n");
}

TEST_F(SoundManagerTest, ASecondSaveOfTheFirstRunKeepsTheNewVolumes) {
  Boot();
  // There is no settings file at first, so the first save creates it and the second replaces it.
  // Neither may bring back an older volume.
  for (const float volume : {30.f, 20.f}) {
    sounds().SetBgmVolume(volume);
    sounds().SaveSoundSettingInfo();
    EXPECT_EQ(sounds().BgmVolume(), volume);
  }
}

static const std::string kSplash = CONTENT_FOLDER "/resources/Sounds/splash.ogg";

TEST_F(SoundManagerTest, AClipIsDecodedInPiecesAndFromItsBeginningAgain) {
  const Engine::AudioClip clip("Splash", ReadAsset("", kSplash).content);
  Engine::AudioDecoder decoder(clip);
  // Reads until a piece comes back shorter than asked for. The 1000 spare samples leave room for a
  // full last request at the very end, so size must not exceed 1000.
  const auto read = [&](std::size_t size) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(clip.frames * clip.channels) + 1000);
    std::size_t place = 0, got = size;
    while (got == size) place += got = decoder.Read(std::span(samples).subspan(place, size));
    samples.resize(place);
    return samples;
  };
  const auto whole = read(1000);
  EXPECT_EQ(std::ssize(whole), clip.frames * clip.channels);
  // Rules out a decoder that returns the right number of samples but only silence.
  EXPECT_GT(std::ranges::max(whole), 1000);
  decoder.Restart();
  // The samples must not depend on the size of the pieces, nor on what was read before the
  // restart.
  EXPECT_EQ(read(700), whole);
}

TEST_F(SoundManagerTest, ADamagedSoundIsRefused) {
  std::string file = ReadAsset("", kSplash).content;
  EXPECT_THROW(Engine::AudioClip("Short", file.substr(0, file.size() - 100)), DataError);
  EXPECT_THROW(Engine::AudioClip("Empty", ""), DataError);
  // The length stays right and one bit differs, which the checksum of an Ogg page reveals.
  file[file.size() / 2] ^= 1;
  EXPECT_THROW(Engine::AudioClip("Other", file), DataError);
}

// From a file of the content to what the player hears of it.
TEST_F(SoundManagerTest, ATemplateOfTheContentCanBeHeard) {
  Boot();
  Bundle bundle(Bundle::Pack({ReadAsset("Wave", kSplash),
                              {"Surf", Bundle::Template,
                               R"({"name": "Surf", "components": [{"Engine::AudioSource": {"clip": "Sounds/Wave"}},
                                                                  {"SoundObject": {"audioMixerGroupType": "BGM"}}]})"}}));
  // The template asks for "Sounds/Wave" but the bundle knows only "Wave", so the folder is cut
  // off. Without a slash, rfind gives npos, and adding 1 wraps to 0, which keeps the whole path.
  SetContentSource([&bundle](std::string_view path) { return bundle.Load(path.substr(path.rfind('/') + 1)); });
  const auto source = Instantiate(AssetAs<SceneObject>(bundle.Load("Surf")))->Get<Engine::AudioSource>();
  world.RunFrame(0.1);
  EXPECT_TRUE(source->IsPlaying());
  source->PlayOneShot(source->clip), source->PlayOneShot(source->clip), source->Play();
  // Two one-shots and the clip itself; playing the clip again restarts it and adds no fourth.
  EXPECT_EQ(source->Heard().size(), 3u) << "one-shots overlap";
  world.RunFrame(source->clip->Length());
  EXPECT_FALSE(source->IsPlaying());
  sounds().SetBgmVolume(60);
  EXPECT_FLOAT_EQ(source->output.mixer->GainOf(source->output.name), 0.1f);
  // The source refers to the local bundle and must not stay in place after it.
  SetContentSource(nullptr);
}

TEST_F(SoundManagerTest, TouchesAndResultsAreHeardFromTheFirstSceneOn) {
  world.files.contentFolder = CONTENT_FOLDER;
  std::vector<Bundle::Entry> builtIn;
  for (const std::string name : {"click", "victory", "defeat"}) {
    builtIn.push_back(ReadAsset("Sounds/" + name, fmt::format("{}/builtin/Sounds/{}.ogg", CONTENT_FOLDER, name)));
  }
  // The clips are in place before the scene whose objects play them comes in.
  world.builtIn = std::make_unique<Bundle>(Bundle::Pack(builtIn));
  world.ChangeScene("Start", [] { return ReadScene("Start"); });
  world.RunFrame(0.01);
  const auto isHeard = [](const char* name) { return FindObject(name)->Get<Engine::AudioSource>()->IsPlaying(); };
  EXPECT_FALSE(isHeard("Click") || isHeard("Victory"));
  world.pointers.OnSound("");
  sounds().Play(Soundindex::Win);
  EXPECT_TRUE(isHeard("Click") && isHeard("Victory"));
}

TEST_F(SoundManagerTest, MusicGoesOverIntoTheNextScenes) {
  Boot();
  sounds().SetCurrentAudioMixer(&mixer_);
  const Ref<BgmSound> first = Play<BgmSound>(clip_);
  const Ref<BgmSound> same = Play<BgmSound>(clip_);
  // The same music is playing already, so the newcomer destroys itself and the first goes on
  // without a break.
  EXPECT_FALSE(same);
  world.RunFrame(0.1);
  EXPECT_EQ(first->AudioSource()->output.name, "BGM");
  // The times add up to 0.1 + 1 + 0.1 = 1.2 seconds, so the volume is low after 0.5 and full again
  // after 1.5.
  first->VolumeDown(0.5f, 1, 0.1f, 0.1f);
  world.RunFrame(0.5);
  EXPECT_FLOAT_EQ(first->AudioSource()->volume, 0.5f);
  world.RunFrame(1);
  EXPECT_FLOAT_EQ(first->AudioSource()->volume, 1);

  const Ref<BgmSound> next = Play<BgmSound>(other_);
  world.RunFrame(1.5);
  // The old music fades over 3 seconds and is half as loud after 1.5. It has to live beside the
  // new one until then.
  EXPECT_FLOAT_EQ(first->AudioSource()->volume, 0.5f);
  world.RunFrame(2);
  EXPECT_FALSE(first);
  EXPECT_EQ(BgmSound::Instance(), next);
}

// As a boss asks for it whenever it changes its ways.
TEST_F(SoundManagerTest, MusicThatPlaysAlreadyCanBeAskedForAgain) {
  Boot();
  const Ref<SceneObject> music = SceneObject::CreateOutside("Music");
  music->Add<Engine::AudioSource>()->clip = &clip_;
  music->Add<BgmSound>();
  const Ref<SceneObject> first = Global::RecycleManager()->GetInstance(music);
  // The copy ends itself as it is created, so whoever asks for music has to cope with an empty
  // reference.
  EXPECT_FALSE(Global::RecycleManager()->GetInstance(music));
  EXPECT_EQ(BgmSound::Instance()->Host(), first);
}

TEST_F(SoundManagerTest, ASoundEndsWithItsClipAlsoWithoutSpeakers) {
  Boot();
  const auto sound = Play<SoundObject>(clip_)->Host()->Get<Engine::AudioSource>();
  world.RunFrame(0.9);
  EXPECT_TRUE(sound->IsPlaying());
  world.RunFrame(0.9);
  EXPECT_FALSE(sound->IsPlaying());
}
