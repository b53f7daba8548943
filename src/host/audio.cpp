/*
 * Plays sounds through OpenAL, and keeps them moving in silent time where no card is open. A
 * source holds its sound as a list of pieces and borrows an OpenAL source only while it plays or
 * pauses, so its state can move from one card to another. `update` first looks after a lost or
 * returning card. Then a real card's sources report how far they are, while for a scripted card or
 * none the passed time is rendered; after `useTicks`, `advance` does this instead. Sources must
 * give up their OpenAL ids before `close` destroys the context.
 */
#include "host/audio.hpp"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <cstdlib>

#include "host/clock.hpp"
#include "host/events.hpp"
#include "host/sound_data_ogg.hpp"

namespace host {

namespace {

constexpr int SILENT_RATE = 44100;
constexpr size_t STREAM_PIECE = 4096, STREAM_PIECES = 64;  // frames; together a reserve for some 6 seconds without `update`
constexpr double LONGEST_GAP = 10;                         // seconds that the silent device makes up for after a standstill
constexpr double RETRY = 3;                                // seconds between two looks for a lost card

// Functions of OpenAL extensions; null where the library lacks them.
struct Extensions {
  LPALCLOOPBACKOPENDEVICESOFT openLoopback = nullptr;
  LPALCRENDERSAMPLESSOFT render = nullptr;
  LPALGENFILTERS genFilters = nullptr;
  LPALDELETEFILTERS deleteFilters = nullptr;
  LPALFILTERI filteri = nullptr;
  LPALFILTERF filterf = nullptr;
};

class AlSource;

class AlAudio final : public Audio {
 public:
  AlAudio(Events& events, Clock& clock, ScriptedCard* card);
  ~AlAudio() override;

  Ref<Source> newSource(std::shared_ptr<const SoundData> data) override;
  Ref<Source> newQueue(int rate, int channels, int buffers) override;
  Ref<Source> newStream(std::string bytes) override;
  void setVolume(double volume) override;
  double volume() const override { return volume_; }
  void stopAll() override;
  bool mixWithOthers(bool) override { return false; }
  void update() override;
  void useTicks() override;
  void advance(int frames) override;
  bool hasDevice() const override { return hasCard_; }
  bool isHeard() const override { return hasCard_ || !ticks_; }

 private:
  friend class AlSource;
  ALCdevice* openCard();
  void useCard(ALCdevice* card);
  void close();
  void changeTo(ALCdevice* card);
  bool cardLost();
  void followCard();
  void render(int64_t frames);
  void refresh();
  bool filter(ALuint source, double highGain);

  Events& events_;
  Clock& clock_;
  ScriptedCard* scripted_;
  Extensions extensions_;
  ALCdevice* device_ = nullptr;
  ALCcontext* context_ = nullptr;
  // Not owned: a source enters itself in its constructor and leaves in `release`, which its
  // destructor calls too.
  std::vector<AlSource*> sources_;
  std::vector<float> rendered_;
  ALuint filter_ = 0;
  double volume_ = 1;
  double time_;       // up to here the silent device has played
  double retry_ = 0;  // when to look for a lost card again
  bool muted_;
  bool hasCard_ = false, lost_ = false, ticks_ = false;
};

// Holds an OpenAL source only while it plays or pauses, so that caches may keep any number of these. Without a card it only counts.
class AlSource final : public Source {
 public:
  enum class Kind { Static, Queue, Stream };
  // The samples stay here while the OpenAL buffer comes and goes, so that `load` can hand them to
  // a new card. `buffer` is 0 while detached.
  struct Piece {
    std::shared_ptr<const SoundData> data;
    size_t start = 0;  // its first frame in the whole sound
    ALuint buffer = 0;
  };

  AlSource(AlAudio& audio, Kind kind, int rate, int channels) : audio_(&audio), kind_(kind), rate_(rate), channels_(channels) {
    audio.sources_.push_back(this);
  }
  ~AlSource() override { release(); }

  bool play() override;
  void pause() override;
  void stop() override;
  bool isPlaying() const override { return state_ == State::Playing; }
  void setVolume(double volume) override;
  double volume() const override { return volume_; }
  void setPitch(double pitch) override;
  double pitch() const override { return pitch_; }
  void setLooping(bool looping) override;
  bool setLowpass(double highGain) override;
  void seek(double seconds) override;
  double tell() const override { return double(tellFrames()) / rate_; }
  // Pieces of a queue keep `start` at 0, so there the answer counts from the buffer that is
  // playing.
  size_t tellFrames() const override { return pieces_.empty() ? 0 : pieces_.front().start + size_t(offset_); }
  double duration() const override { return double(length_) / rate_; }
  Ref<Source> clone() const override;
  bool queue(const SoundData& data) override;
  int freeBufferCount() const override { return kind_ == Kind::Queue ? capacity_ - int(pieces_.size()) : 0; }
  void release() override;

  void refresh();                        // takes over what has happened since the last call
  void advanceSilently(int64_t frames);  // the same without a card: so many frames have passed
  bool attachToCard();                   // takes an OpenAL source, at the place where this one is; without a card none is needed
  void detachFromCard();

 private:
  friend class AlAudio;
  enum class State { Stopped, Playing, Paused };

  void load(Piece& piece);
  void unload(size_t pieces);
  void fill();
  void wind(size_t frame);
  void end();

  AlAudio* audio_;  // null once released
  Kind kind_;
  int rate_, channels_;
  int capacity_ = 0;
  size_t length_ = 0;  // frames of the whole sound
  std::deque<Piece> pieces_;
  std::shared_ptr<const std::string> bytes_;  // the encoded bytes of a stream
  std::unique_ptr<OggReader> reader_;
  size_t next_ = 0;  // the frame that the reader gives next
  ALuint id_ = 0;
  double offset_ = 0;  // frames into the first piece
  State state_ = State::Stopped;
  double volume_ = 1, pitch_ = 1, highGain_ = 1;
  bool looping_ = false;
};

// Starts or resumes. A stream decodes pieces first, so an empty list means there is nothing to
// play. Without a card `attachToCard` succeeds with `id_` still 0, and the source counts as
// playing.
bool AlSource::play() {
  if (!audio_) return false;
  if (state_ == State::Playing) return true;
  if (kind_ == Kind::Stream) fill();
  if (pieces_.empty() || (!id_ && !attachToCard())) return false;
  if (id_) alSourcePlay(id_);
  state_ = State::Playing;
  return true;
}

void AlSource::pause() {
  if (state_ != State::Playing) return;
  if (id_) {
    alSourcePause(id_);
    // Takes over the place reached. This may find that the sound has ended; `end` has then set
    // Stopped, which must not become Paused.
    refresh();
  }
  if (state_ == State::Playing) state_ = State::Paused;
}

void AlSource::stop() {
  if (audio_) end();
}

// Where a sound stands after its end: a static one and a stream at their beginning, a queue empty.
void AlSource::end() {
  // Must come before the pieces are cleared, since it deletes the OpenAL buffers whose ids they
  // hold.
  detachFromCard();
  state_ = State::Stopped;
  offset_ = 0;
  if (kind_ == Kind::Static) return;
  pieces_.clear();
  if (kind_ == Kind::Stream) wind(0);
}

void AlSource::setVolume(double volume) {
  volume_ = std::max(0.0, volume);
  if (id_) alSourcef(id_, AL_GAIN, float(volume_));
}

void AlSource::setPitch(double pitch) {
  if (!(pitch > 0)) return;
  pitch_ = std::min(pitch, 4.0);
  if (id_) alSourcef(id_, AL_PITCH, float(pitch_));
}

void AlSource::setLooping(bool looping) {
  if (looping == looping_ || kind_ == Kind::Queue) return;
  looping_ = looping;
  // OpenAL can repeat a static sound by itself. For a stream it would repeat just the queued
  // pieces, so `fill` does the looping there.
  if (kind_ == Kind::Static && id_) alSourcei(id_, AL_LOOPING, looping);
  if (kind_ == Kind::Stream && !pieces_.empty()) seek(tell());  // what is decoded ahead may already run past the end
}

bool AlSource::setLowpass(double highGain) {
  highGain_ = highGain;
  return audio_ && audio_->filter(id_, highGain);
}

void AlSource::seek(double seconds) {
  if (!audio_ || kind_ == Kind::Queue) return;
  // Clamped to the last frame: at 44100 Hz with 100000 frames, 1.5 seconds give frame 66150, and 3
  // seconds give 99999 rather than 132300. Zero, negative and NaN give 0.
  size_t frame = seconds > 0 && length_ > 0 ? size_t(std::min(seconds * rate_, double(length_ - 1))) : 0;
  if (kind_ == Kind::Static) {
    offset_ = double(frame);
    if (id_) alSourcei(id_, AL_SAMPLE_OFFSET, ALint(frame));
    return;
  }
  // Pieces decoded ahead belong to the old place, so the stream starts a fresh list. While
  // stopped, the list waits for `play`; while paused, it is attached but not started.
  detachFromCard();
  pieces_.clear();
  offset_ = 0;
  wind(frame);
  fill();
  if (state_ == State::Stopped) return;
  if (pieces_.empty() || !attachToCard()) return end();
  if (id_ && state_ == State::Playing) alSourcePlay(id_);
}

Ref<Source> AlSource::clone() const {
  if (!audio_ || kind_ == Kind::Queue) return nullptr;
  // A static clone shares the samples; a stream's clone gets a copy of the encoded bytes and its
  // own reader. Volume, pitch, looping and filter begin at their defaults.
  return kind_ == Kind::Static ? audio_->newSource(pieces_.front().data) : audio_->newStream(*bytes_);
}

bool AlSource::queue(const SoundData& data) {
  if (!audio_ || freeBufferCount() <= 0 || data.rate != rate_ || data.channels != channels_ || data.samples.empty()) return false;
  pieces_.push_back({std::make_shared<const SoundData>(data)});
  if (!id_) return true;
  load(pieces_.back());
  ALint state = 0;
  alGetSourcei(id_, AL_SOURCE_STATE, &state);
  // A stopped OpenAL source counts a newly queued buffer as already played, so the next `refresh`
  // would drop it unheard. After a lost card nothing is done here, because `changeTo` takes the
  // pieces along.
  if (state != AL_STOPPED || audio_->cardLost()) return true;
  detachFromCard();  // it had run dry just before: only the new buffer is still to be heard
  state_ = State::Stopped;
  offset_ = 0;
  pieces_.erase(pieces_.begin(), pieces_.end() - 1);
  return true;
}

// Cuts the link to the audio for good; a second call does nothing. The destructor of `AlAudio`
// calls it too, so a source that outlives the audio finds `audio_` null.
void AlSource::release() {
  if (!audio_) return;
  end();
  std::erase(audio_->sources_, this);
  audio_ = nullptr;
  pieces_.clear();
}

bool AlSource::attachToCard() {
  if (!audio_->hasCard_) return true;
  // Clears an older error, which would otherwise be taken for a failure of alGenSources.
  alGetError();
  alGenSources(1, &id_);
  if (alGetError() != AL_NO_ERROR) id_ = 0;
  if (!id_) return false;
  alSourcei(id_, AL_SOURCE_RELATIVE, AL_TRUE);
  if (channels_ == 2) alSourcei(id_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);  // plain stereo, without a virtual room
  // OpenAL's default upper limit of 1 would cut off volumes above it.
  alSourcef(id_, AL_MAX_GAIN, 16);
  alSourcef(id_, AL_GAIN, float(volume_));
  alSourcef(id_, AL_PITCH, float(pitch_));
  alSourcei(id_, AL_LOOPING, kind_ == Kind::Static && looping_);
  audio_->filter(id_, highGain_);
  for (Piece& piece : pieces_) load(piece);
  // Comes after the buffers are queued, since the offset counts into that queue. `offset_` refers
  // to the first piece, which is the first buffer.
  alSourcei(id_, AL_SAMPLE_OFFSET, ALint(offset_));
  return true;
}

void AlSource::detachFromCard() {
  if (!id_) return;
  // The order matters: OpenAL refuses to take buffers from a playing source and to delete buffers
  // that a source still holds. The samples and `offset_` remain for the next `attachToCard`.
  alSourceStop(id_);
  alSourcei(id_, AL_BUFFER, 0);
  alDeleteSources(1, &id_);
  id_ = 0;
  for (Piece& piece : pieces_) {
    alDeleteBuffers(1, &piece.buffer);
    piece.buffer = 0;
  }
}

void AlSource::load(Piece& piece) {
  alGenBuffers(1, &piece.buffer);
  alBufferData(piece.buffer, channels_ == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, piece.data->samples.data(),
               ALsizei(piece.data->samples.size() * sizeof(int16_t)), rate_);
  alSourceQueueBuffers(id_, 1, &piece.buffer);
}

void AlSource::unload(size_t pieces) {
  for (; pieces > 0 && !pieces_.empty(); --pieces) {
    alSourceUnqueueBuffers(id_, 1, &pieces_.front().buffer);
    alDeleteBuffers(1, &pieces_.front().buffer);
    pieces_.pop_front();
  }
}

// `next_` mirrors the reader's place, which saves a needless seek. Only streams may come here: the
// other kinds have no reader.
void AlSource::wind(size_t frame) {
  if (frame == next_) return;
  reader_->seek(frame);
  next_ = frame;
}

// Decodes at most 4 pieces a call, 16384 frames or about 0.37 seconds at 44100 Hz. This spreads
// the work: the full reserve of 64 pieces takes at least 16 calls.
void AlSource::fill() {
  constexpr int AT_ONCE = 4;
  for (int i = 0; i < AT_ONCE && pieces_.size() < STREAM_PIECES; ++i) {
    SoundData data = reader_->read(STREAM_PIECE);
    // An empty read is the end of the sound. With `next_` at 0 there was nothing even at the
    // beginning, so winding back would not help.
    if (data.samples.empty() && looping_ && next_ != 0) {
      wind(0);
      data = reader_->read(STREAM_PIECE);
    }
    if (data.samples.empty()) return;
    size_t start = std::exchange(next_, next_ + data.frames());
    pieces_.push_back({std::make_shared<const SoundData>(std::move(data)), start});
    if (id_) load(pieces_.back());
  }
}

void AlSource::refresh() {
  if (state_ != State::Playing) return;
  ALint state = 0, done = 0, offset = 0;
  alGetSourcei(id_, AL_SOURCE_STATE, &state);
  if (state == AL_STOPPED && audio_->cardLost()) return;  // not its end: it goes on with the next device
  if (kind_ != Kind::Static) {
    // Played pieces go before the offset is read, because AL_SAMPLE_OFFSET counts from the first
    // buffer still queued, as `offset_` counts from the first piece.
    alGetSourcei(id_, AL_BUFFERS_PROCESSED, &done);
    unload(size_t(done));
  }
  if (kind_ == Kind::Stream) fill();
  if (state == AL_STOPPED) {
    // A static sound or a queue that has stopped is over; a stream only if `fill` found nothing
    // more.
    if (kind_ != Kind::Stream || pieces_.empty()) return end();
    alSourcePlay(id_);  // it ran dry because `update` was late
  }
  alGetSourcei(id_, AL_SAMPLE_OFFSET, &offset);
  offset_ = std::max(0, offset);
}

void AlSource::advanceSilently(int64_t frames) {
  if (state_ != State::Playing) return;
  // Turns the card's frames into frames of the sound: 4410 at pitch 1 and a rate of 22050 are
  // 2205.
  offset_ += double(frames) * pitch_ * rate_ / SILENT_RATE;
  // A long step may cross several pieces: offset 9000 passes two of 4096 and leaves 808. A stream
  // refills after each piece so that it does not run out midway.
  while (!pieces_.empty() && offset_ >= double(pieces_.front().data->frames())) {
    if (kind_ == Kind::Static && !looping_) return end();
    offset_ -= double(pieces_.front().data->frames());
    if (kind_ != Kind::Static) pieces_.pop_front();
    if (kind_ == Kind::Stream) fill();
  }
  if (pieces_.empty()) end();
}

AlAudio::AlAudio(Events& events, Clock& clock, ScriptedCard* card) : events_(events), clock_(clock), scripted_(card), time_(clock.now()) {
  const char* background = std::getenv("VASTREL_BACKGROUND");
  muted_ = background && std::string_view(background) == "1";
  extensions_.openLoopback = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
  extensions_.render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
  useCard(openCard());
}

// `release` takes the source out of `sources_`, so the loop ends. It must run before `close`, as
// it still calls OpenAL.
AlAudio::~AlAudio() {
  while (!sources_.empty()) sources_.back()->release();
  close();
}

// A new connection to the sound card; null where there is none.
ALCdevice* AlAudio::openCard() {
  if (!scripted_) return alcOpenDevice(nullptr);
  return scripted_->plugged && extensions_.openLoopback ? extensions_.openLoopback(nullptr) : nullptr;
}

// From now on sound goes to this card; null: there is none, and sources only count the time.
void AlAudio::useCard(ALCdevice* card) {
  if (!card) return;
  // Floating samples: whole ones would be dithered and limited, fifty times the work.
  static constexpr ALCint LOOPBACK[] = {
      ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, SILENT_RATE, 0};
  static constexpr ALCint LIMITED[] = {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};  // a cry over a battle's song exceeds full scale
  device_ = card;
  context_ = alcCreateContext(device_, scripted_ ? LOOPBACK : LIMITED);
  if (!context_ || !alcMakeContextCurrent(context_)) return close();
  hasCard_ = true;
  if (alcIsExtensionPresent(device_, "ALC_EXT_EFX")) {
    extensions_.genFilters = reinterpret_cast<LPALGENFILTERS>(alGetProcAddress("alGenFilters"));
    extensions_.deleteFilters = reinterpret_cast<LPALDELETEFILTERS>(alGetProcAddress("alDeleteFilters"));
    extensions_.filteri = reinterpret_cast<LPALFILTERI>(alGetProcAddress("alFilteri"));
    extensions_.filterf = reinterpret_cast<LPALFILTERF>(alGetProcAddress("alFilterf"));
    extensions_.genFilters(1, &filter_);
    extensions_.filteri(filter_, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
  }
  // Muting acts on the listener alone: sources play on, and `volume` answers as usual.
  alListenerf(AL_GAIN, muted_ ? 0 : float(volume_));
}

// The filter is deleted while its context is still current, and the device goes last because
// OpenAL does not close one that still has a context.
void AlAudio::close() {
  if (filter_) extensions_.deleteFilters(1, &filter_);
  filter_ = 0;
  if (context_) {
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context_);
  }
  if (device_) alcCloseDevice(device_);
  context_ = nullptr;
  device_ = nullptr;
  hasCard_ = false;
}

// Moves what plays or pauses to another card, or to none. Detaching comes first, since the old ids
// mean nothing in the next context. Paused sources are attached but not started; one that gets no
// OpenAL source ends.
void AlAudio::changeTo(ALCdevice* card) {
  for (AlSource* source : sources_) source->detachFromCard();
  close();
  useCard(card);
  for (AlSource* source : sources_) {
    if (source->state_ == AlSource::State::Stopped) continue;
    if (!source->attachToCard())
      source->end();
    else if (source->id_ && source->isPlaying())
      alSourcePlay(source->id_);
  }
  // Otherwise the silent device would play again the time that the old card has already played.
  time_ = clock_.now();
}

bool AlAudio::cardLost() {
  if (!hasCard_) return false;
  if (scripted_) return !scripted_->plugged;
  ALCint connected = ALC_TRUE;
  if (alcIsExtensionPresent(device_, "ALC_EXT_disconnect")) alcGetIntegerv(device_, ALC_CONNECTED, 1, &connected);
  return connected == ALC_FALSE;
}

bool AlAudio::filter(ALuint source, double highGain) {
  // Without a card there is nothing to filter, which counts as success; with one, the filter
  // extension is missing.
  if (!filter_) return !hasCard_;
  if (!source) return true;
  // Setting AL_DIRECT_FILTER copies the filter's values into the source, so one filter object can
  // serve many sources with different values.
  extensions_.filterf(filter_, AL_LOWPASS_GAINHF, float(std::clamp(highGain, 0.0, 1.0)));
  alSourcei(source, AL_DIRECT_FILTER, highGain < 1 ? ALint(filter_) : AL_FILTER_NULL);
  return true;
}

// Two cases lead to a change. If the card in use is gone, `card` stays null and silence takes
// over. After a loss, a new card is tried every 3 seconds, and a failed try stops at the second
// check.
void AlAudio::followCard() {
  ALCdevice* card = nullptr;
  if (!cardLost()) {
    if (!lost_ || (ticks_ && !scripted_) || clock_.now() < retry_) return;
    card = openCard();
  }
  retry_ = clock_.now() + RETRY;
  if (lost_ && !card) return;
  lost_ = !card;
  changeTo(card);
  for (const char* name : {"audiosuspend", "audioreset"}) {  // both at once, since the silent device takes over immediately
    Event event;
    event.name = name;
    events_.post(event);
  }
}

void AlAudio::update() {
  followCard();
  if (ticks_) return;
  if (hasCard_ && !scripted_) return refresh();
  // After a standstill of 60 seconds only the last 10 are made up for. `time_` moves by whole
  // frames: 0.016 seconds are 705.6 frames, so 705 are played and the rest waits for the next
  // call.
  time_ = std::max(time_, clock_.now() - LONGEST_GAP);
  auto frames = int64_t((clock_.now() - time_) * SILENT_RATE);
  time_ += double(frames) / SILENT_RATE;
  render(frames);
}

void AlAudio::useTicks() {
  ticks_ = true;
  // A real card would keep its own time, so it is closed; a scripted one stays and is rendered by
  // `advance`.
  if (hasCard_ && !scripted_) changeTo(nullptr);
}

void AlAudio::advance(int frames) {
  if (ticks_) render(frames);
}

void AlAudio::render(int64_t frames) {
  constexpr int64_t AT_ONCE = 4096;
  if (!hasCard_) {
    for (AlSource* source : sources_) source->advanceSilently(frames);
    return;
  }
  // Short blocks with a `refresh` after each let streams refill during a long step: 10 seconds are
  // 441000 frames, or 108 blocks, more than a stream's reserve of 64 pieces.
  while (frames > 0) {
    int64_t now = std::min(frames, AT_ONCE);
    rendered_.resize(size_t(now) * 2);
    extensions_.render(device_, rendered_.data(), ALCsizei(now));
    scripted_->heard.insert(scripted_->heard.end(), rendered_.begin(), rendered_.end());
    refresh();
    frames -= now;
  }
}

void AlAudio::refresh() {
  for (AlSource* source : sources_) source->refresh();
}

Ref<Source> AlAudio::newSource(std::shared_ptr<const SoundData> data) {
  if (!data || data->samples.empty()) return nullptr;
  auto source = make<AlSource>(*this, AlSource::Kind::Static, data->rate, data->channels);
  source->length_ = data->frames();
  source->pieces_.push_back({std::move(data)});
  return source;
}

Ref<Source> AlAudio::newQueue(int rate, int channels, int buffers) {
  auto source = make<AlSource>(*this, AlSource::Kind::Queue, rate, channels);
  source->capacity_ = buffers;
  return source;
}

Ref<Source> AlAudio::newStream(std::string bytes) {
  auto kept = std::make_shared<const std::string>(std::move(bytes));
  auto reader = OggReader::open(kept);
  if (!reader) {  // samples that need no decoding are in memory already
    auto data = SoundData::decode(*kept);
    return data ? newSource(std::make_shared<const SoundData>(std::move(*data))) : nullptr;
  }
  auto source = make<AlSource>(*this, AlSource::Kind::Stream, reader->rate(), reader->channels());
  source->length_ = reader->frames();
  source->bytes_ = std::move(kept);
  source->reader_ = std::move(reader);
  return source;
}

void AlAudio::setVolume(double volume) {
  volume_ = std::max(0.0, volume);
  // The value is kept in any case, and `useCard` sets it on the next card.
  if (hasCard_ && !muted_) alListenerf(AL_GAIN, float(volume_));
}

void AlAudio::stopAll() {
  for (AlSource* source : sources_) source->stop();
}

}  // namespace

std::unique_ptr<Audio> openAudio(Events& events, Clock& clock, ScriptedCard* card) {
  return std::make_unique<AlAudio>(events, clock, card);
}

}  // namespace host
