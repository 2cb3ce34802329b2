#pragma once
#include "engine/SceneObject.h"
#include "engine/assets/Bundle.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

// What is to be heard. A back end lets the player hear it; the state is the same without one.
namespace Engine {

// An Ogg Vorbis file of one or two channels. Whoever plays it decodes it.
class AudioClip : public Asset {
 public:
  using Asset::Asset;
  AudioClip(std::string name, std::string vorbis);  // throws DataError for anything else, and where it is damaged

  std::string file;
  int channels = 1;
  int rate = 44100;
  std::int64_t frames = 0;  // each with a sample for every channel

  double Length() const { return static_cast<double>(frames) / rate; }
};

// Gives the samples of a clip, which has to outlive it, piece by piece.
class AudioDecoder {
 public:
  explicit AudioDecoder(const AudioClip& clip) : AudioDecoder(clip.file) {}
  explicit AudioDecoder(std::string_view vorbis);  // throws DataError
  ~AudioDecoder();
  AudioDecoder(const AudioDecoder&) = delete;

  int channels = 0;
  int rate = 0;
  std::int64_t frames = 0;

  // Fills the piece, and tells how many samples there were: fewer only at the end.
  std::size_t Read(std::span<std::int16_t> piece);
  void Restart();

 private:
  struct State;
  std::unique_ptr<State> state_;
};

// Groups of sounds with a common volume, which is a parameter in decibels; 0 is full. "MasterVolume" is that of all.
class AudioMixer : public Asset {
 public:
  using Asset::Asset;
  // From lines "GROUP PARAMETER DECIBELS": by how much a group is quieter with this mixer. "#" begins a remark.
  AudioMixer(std::string name, std::string_view text);

  std::map<std::string, std::string, std::less<>> groups;  // each with the name of its parameter
  std::map<std::string, float, std::less<>> parameters, quieter;

  float GainOf(std::string_view group) const;  // 0 to 1
};

struct AudioMixerGroup {
  Ref<AudioMixer> mixer;
  std::string name;
};

class AudioSource : public Component {
 public:
  Ref<AudioClip> clip;
  float volume = 1;
  bool loop = false;
  bool playOnAwake = true;
  float spatialBlend = 0;  // 0 sounds the same everywhere
  float fadeIn = 0;        // seconds until it is as loud as it shall be
  AudioMixerGroup output;

  void Play() { PlayDelayed(0); }
  void PlayDelayed(float seconds);  // instead of what it has played so far
  // Once, beside everything else that the source plays.
  void PlayOneShot(const Ref<AudioClip>& shot, float loudness = 1, float delay = 0);
  void Stop();
  bool IsPlaying() const { return !sounds_.empty(); }

  struct Sound {
    int number;  // each start has another one
    Ref<AudioClip> clip;
    float volume;
    double startsAt;  // real time
    bool isOneShot;
  };
  std::vector<Sound> Heard() const;  // whose delay is over
  float Gain() const;                // 0 to 1, the mixer's volumes included

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnDisabled() override;
  void Update() override;

 private:
  void Start(const Ref<AudioClip>& sound, float loudness, float delay, bool isOneShot);

  std::vector<Sound> sounds_;
  int starts_ = 0;
};

}  // namespace Engine
