/*
 * Decodes Ogg Vorbis from memory, checks clips as they load and keeps account of what each source
 * plays. A clip keeps its compressed bytes and opens a decoder only to learn channels, rate and
 * length. A source makes no sound itself: a start adds a record with a time, Heard gives the
 * records that are due, Gain their common loudness, and Update drops those that have run out.
 */
#include "engine/Sound.h"

#include "engine/World.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <vorbis/vorbisfile.h>

namespace Engine {

// What the decoder reads from, as a file.
struct AudioDecoder::State {
  std::string_view bytes;
  std::size_t place = 0;
  OggVorbis_File file{};
  bool hasFailed = false;  // the library may crash at a second try

  // Seek keeps the place within the bytes, as substr would throw beyond them. At the end this
  // gives 0, which the library takes as the end of the file.
  static std::size_t Read(void* to, std::size_t size, std::size_t count, void* self) {
    State& state = *static_cast<State*>(self);
    const std::string_view piece = state.bytes.substr(state.place, size * count);
    std::ranges::copy(piece, static_cast<char*>(to));
    state.place += piece.size();
    return piece.size() / size;
  }
  static int Seek(void* self, ogg_int64_t offset, int from) {
    State& state = *static_cast<State*>(self);
    const std::size_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? state.place : state.bytes.size();
    const auto place = static_cast<std::int64_t>(start) + offset;
    if (place < 0 || place > std::ssize(state.bytes)) return -1;
    state.place = static_cast<std::size_t>(place);
    return 0;
  }
  static long Tell(void* self) { return static_cast<long>(static_cast<State*>(self)->place); }
};

AudioDecoder::AudioDecoder(std::string_view vorbis) : state_(std::make_unique<State>()) {
  state_->bytes = vorbis;
  // There is no close function: the bytes belong to the caller and have to outlive the decoder.
  const ov_callbacks access{State::Read, State::Seek, nullptr, State::Tell};
  if (ov_open_callbacks(state_.get(), &state_->file, nullptr, 0, access) != 0)
    throw DataError("This is no Ogg Vorbis.");
  const vorbis_info& info = *ov_info(&state_->file, 0);
  channels = info.channels;
  rate = static_cast<int>(info.rate);
  frames = ov_pcm_total(&state_->file, -1);
  // Channels and rate came from the first stream, so a chain of several, which may change them
  // midway, is refused. A failed ov_pcm_total is negative and falls to the last test.
  if (ov_streams(&state_->file) == 1 && channels <= 2 && rate >= 8000 && rate <= 192000 && frames > 0) return;
  // The destructor doesn't run when a constructor throws, so the library's memory is freed here.
  ov_clear(&state_->file);
  throw DataError("A sound needs one or two channels, a usual rate, and samples.");
}

AudioDecoder::~AudioDecoder() { ov_clear(&state_->file); }

std::size_t AudioDecoder::Read(std::span<std::int16_t> piece) {
  std::size_t done = 0;
  // One ov_read may give less than asked, hence the loop. The piece has to hold whole frames, so
  // an even number of samples for stereo. With 400 of 1000 samples done, 2000 - 800 = 1200 bytes
  // are free.
  while (done < piece.size() && !state_->hasFailed) {
    const auto free = static_cast<int>(std::min<std::size_t>(piece.size_bytes() - done * 2, 1 << 20));
    const long got = ov_read(&state_->file, reinterpret_cast<char*>(&piece[done]), free, 0, 2, 1, nullptr);
    if (got == 0) break;
    if (got > 0) done += static_cast<std::size_t>(got) / 2;
    // OV_HOLE is a gap that decoding gets over; any other error ends the loop and makes later
    // calls give 0.
    state_->hasFailed = got < 0 && got != OV_HOLE;
  }
  return done;
}

void AudioDecoder::Restart() {
  if (!state_->hasFailed) state_->hasFailed = ov_pcm_seek(&state_->file, 0) != 0;
}

// The pages of the file have checksums.
static bool IsWhole(std::string_view ogg) {
  ogg_sync_state sync;
  ogg_sync_init(&sync);
  std::ranges::copy(ogg, ogg_sync_buffer(&sync, static_cast<long>(ogg.size())));
  ogg_sync_wrote(&sync, static_cast<long>(ogg.size()));
  ogg_page page;
  std::size_t whole = 0;
  // A page with a fitting checksum gives its size, skipped bytes a negative number, and the end 0.
  // Pages of 4000 and 4200 bytes before a bad one in a file of 9000 add up to 8200, so it isn't
  // whole.
  for (long size = 0; (size = ogg_sync_pageseek(&sync, &page)) > 0;) whole += static_cast<std::size_t>(size);
  ogg_sync_clear(&sync);
  return whole == ogg.size();
}

AudioClip::AudioClip(std::string name, std::string vorbis) : Asset(std::move(name)), file(std::move(vorbis)) {
  if (!IsWhole(file)) throw DataError("The sound is damaged.");
  const AudioDecoder decoder(file);
  channels = decoder.channels;
  rate = decoder.rate;
  frames = decoder.frames;
}

AudioMixer::AudioMixer(std::string name, std::string_view text) : Asset(std::move(name)) {
  std::istringstream lines{std::string(text)};
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string group, parameter;
    if (!(words >> group) || group.front() == '#') continue;
    float decibels = 0;
    if (!(words >> parameter >> decibels)) throw DataError(fmt::format("The mixer has no volume for {}.", group));
    groups[group] = parameter;
    quieter[group] = decibels;
  }
}

float AudioMixer::GainOf(std::string_view group) const {
  const auto decibels = [this](std::string_view parameter) {
    const auto found = parameters.find(parameter);
    return found == parameters.end() ? 0 : found->second;
  };
  const auto parameter = groups.find(group);
  const auto less = quieter.find(group);
  // What isn't listed counts as 0 decibels. A master of -6, a group parameter of -4 and a group
  // quieter by 10 make -20, so a gain of 0.1. From -80 down it is silence, and above 0 it stays at
  // 1.
  const float level = decibels("MasterVolume") + (parameter == groups.end() ? 0 : decibels(parameter->second)) -
                      (less == quieter.end() ? 0 : less->second);
  return level <= -80 ? 0 : std::min(std::pow(10.0f, level / 20), 1.0f);
}

ComponentParts AudioSource::Parts() {
  static constexpr Member fields[] = MEMBERS(AudioSource, clip, volume, loop, playOnAwake, spatialBlend, fadeIn);
  return {.fields = fields};
}

void AudioSource::OnEnabled() {
  World::Current().sounds.emplace_back(this);
  if (playOnAwake && clip) Play();
}

void AudioSource::OnDisabled() {
  Stop();
  std::erase(World::Current().sounds, Ref<AudioSource>(this));
}

void AudioSource::Start(const Ref<AudioClip>& sound, float loudness, float delay, bool isOneShot) {
  if (sound && IsActiveAndEnabled())
    sounds_.push_back({++starts_, sound, loudness, Time().sinceStart + delay, isOneShot});
}

void AudioSource::PlayDelayed(float seconds) {
  // One-shots go on. The old sound ends even where there is no clip to start.
  std::erase_if(sounds_, [](const Sound& sound) { return !sound.isOneShot; });
  Start(clip, 1, seconds, false);
}

void AudioSource::PlayOneShot(const Ref<AudioClip>& shot, float loudness, float delay) {
  Start(shot, loudness, delay, true);
}

void AudioSource::Stop() { sounds_.clear(); }

std::vector<AudioSource::Sound> AudioSource::Heard() const {
  // A copy, since the fade scales the volume anew at each call and would pile up in the stored
  // records. With a fade of 2 seconds, a volume of 0.8 is 0.2 after half a second.
  std::vector<Sound> heard = sounds_;
  std::erase_if(heard, [](const Sound& sound) { return !sound.clip || Time().sinceStart < sound.startsAt; });
  for (Sound& sound : heard) {
    const auto since = static_cast<float>(Time().sinceStart - sound.startsAt);
    if (since < fadeIn) sound.volume *= since / fadeIn;
  }
  return heard;
}

float AudioSource::Gain() const { return volume * (output.mixer ? output.mixer->GainOf(output.name) : 1); }

void AudioSource::Update() {
  std::erase_if(sounds_, [this](const Sound& sound) {
    const bool repeats = loop && !sound.isOneShot;
    // A sound still waiting for its delay has a negative age and stays, so IsPlaying is true
    // meanwhile. When loop is switched off after the first pass, the sound goes at the next
    // update.
    return !sound.clip || (!repeats && Time().sinceStart - sound.startsAt > sound.clip->Length());
  });
}

}  // namespace Engine
