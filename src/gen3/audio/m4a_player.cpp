/*
 * Turns the rows of a song into two channels of sound, piece by piece. `render` runs a tick when
 * the last one is used up, mixes the notes up to the next tick, then adds the echo and the final
 * fade. A tick first releases notes whose time is over and then reads the tracks, which start new
 * ones. Position, envelopes, ramps and echo all live in the player, so a piece may end at any
 * frame. The functions at the end put a player into a slot and render from it.
 */
#include "gen3/audio/m4a_player.hpp"

#include <cmath>

namespace gen3::m4a {

// At tempo 120 a tick lasts TICK / 120 frames, which is SAMPLE_RATE / 48.
constexpr int64_t TICK = int64_t(SAMPLE_RATE) * 60 / 24;  // frames, at one quarter note a minute
constexpr int64_t TAIL = 4 * SAMPLE_RATE;                 // frames at most, after the last row
constexpr size_t BLOCK = 512, PAUSE_EACH = 4096;
constexpr size_t ECHO_LONG = 7 * SAMPLE_RATE / 60, ECHO_SHORT = 6 * SAMPLE_RATE / 60;

// `song` must belong to `pack`: the player and its copies keep plain pointers into it, and `pack_`
// keeps them valid. There is room for 16 tracks.
Player::Player(std::shared_ptr<const Pack> pack, const Song& song) : pack_(std::move(pack)), song_(&song) {
  if (song.reverb > 0) echo_.resize(2 * ECHO_LONG);
  for (size_t t = 0; t < song.tracks.size(); ++t) advanceTo(t, 0);
}

// Reading the tracks

void Player::advanceTo(size_t t, size_t row) {
  Track& track = tracks_[t];
  const auto& rows = song_->tracks[t];
  // Set on the first arrival, before the row's own wait has passed; later rounds leave it alone.
  if (int(t) == song_->loopTrack && row == song_->loopRow && !loopStart_) loopStart_ = frame_;
  track.row = row;
  track.ended = row >= rows.size();
  if (!track.ended) track.wait = rows[row].wait;
}

void Player::tick() {
  // Notes count down before the tracks are read, so a note begun in this tick keeps its full
  // length, and one released now is among the first to give up its place.
  for (Note& note : notes_)
    if (note.voice && !note.released && --note.ticks <= 0) release(note);
  bool sounding = false;
  for (size_t t = 0; t < song_->tracks.size(); ++t) {
    stepTrack(t);
    sounding |= !tracks_[t].ended;
  }
  if (!sounding && !lastRow_) lastRow_ = frame_;
  // The rest of the division is carried on so that ticks do not drift: with TICK 100 and tempo 30
  // they would last 3, 3 and 4 frames. A tempo row read above already counts for this tick; a
  // tempo of 0 must not get here.
  remainder_ += TICK;
  untilTick_ = remainder_ / tempo_;
  remainder_ %= tempo_;
}

void Player::stepTrack(size_t t) {
  Track& track = tracks_[t];
  while (!track.ended && track.wait == 0) applyRow(t, song_->tracks[t][track.row]);
  if (track.ended) return;
  // A wait of 2 set in this tick falls to 1 now and to 0 in the next, so its row is applied two
  // ticks after the one before.
  --track.wait;
  track.ticked = true;
}

void Player::applyRow(size_t t, const Row& row) {
  using Kind = Row::Kind;
  Track& track = tracks_[t];
  switch (row.kind) {
    case Kind::Nothing:
      break;
    case Kind::Tempo:
      tempo_ = int(row.value);
      // The rest was counted in shares of the old tempo and means nothing in the new one.
      remainder_ = 0;
      break;
    case Kind::Voice:
      track.voice = &song_->voices[size_t(row.value)];
      break;
    case Kind::Volume:
      track.volume = row.value;
      break;
    case Kind::Pan:
      track.pan = row.value;
      break;
    case Kind::Bend:
      track.bend = row.value;
      break;
    case Kind::Note:
      startNote(t, row);
      break;
    case Kind::Loop:
      if (int(t) == song_->loopTrack && !jumped_) jumped_ = frame_;
      if (!std::exchange(track.ticked, false)) {  // a jump back without a tick in between would repeat for ever
        track.ended = true;
        return;
      }
      // Returns at once, as the step at the end would skip the row that was jumped to.
      return advanceTo(t, size_t(row.value));
    case Kind::End:
      track.ended = true;
      return;
  }
  // The test needs these kinds side by side in the enum. Notes already sounding follow the change,
  // released ones too, while a new voice counts from the next note on.
  if (row.kind >= Kind::Volume && row.kind <= Kind::Bend)
    for (Note& note : notes_)
      if (note.voice && note.track == t) {
        updatePitch(note);
        updateGains(note, RAMP);
      }
  advanceTo(t, track.row + 1);
}

// Notes

void Player::startNote(size_t t, const Row& row) {
  const Voice* voice = tracks_[t].voice;
  if (!voice || voice->type == Voice::Type::Silent) return;
  // Free places go first, then released notes, then held ones; among equals the oldest.
  auto rank = [](const Note& note) { return std::pair(!note.voice ? 0 : note.released ? 1 : 2, note.startedAt); };
  Note& note = *std::ranges::min_element(notes_, {}, rank);
  if (note.voice) {
    // A hard cut would click, so the note's last value fades out apart from it. What is left of an
    // earlier cut is added: 0.2 halfway down and a last value of 0.05 start again at 0.15.
    for (int side : {0, 1}) cut_[side] = cut_[side] * cutLeft_ / RAMP + note.last[side];
    cutLeft_ = RAMP;
  }
  // Fields not named here return to their defaults, so the gains start from 0 and the envelope is
  // rising.
  note = {.voice = voice, .track = t, .key = int(row.value), .velocity = row.velocity, .ticks = row.ticks, .startedAt = frame_};
  updatePitch(note);
  bool sample = voice->type == Voice::Type::Sample;
  // A sample starts with one attack step done, so attack 255 means full level at once. The other
  // types stay at full level, 65280, until release.
  note.level = (sample ? voice->attack : 255) * 256;
  updateGains(note, sample ? 0 : RAMP);  // a sample begins as it was recorded
}

void Player::release(Note& note) {
  note.released = true;
  if (note.voice->type == Voice::Type::Sample) return;  // its envelope ends it
  // `mix` frees the note when this ramp has reached 0.
  note.over = true;
  updateGains(note, RAMP);
}

void Player::updatePitch(Note& note) const {
  double key = note.key + tracks_[note.track].bend;
  if (note.voice->type == Voice::Type::Sample) {
    // Key 60 plays the recording at its base rate, key 72 twice as fast. `playSample` divides by
    // the pace, so it must not be 0.
    note.pace = uint64_t(waveRate(note.voice->sample->freq) / SAMPLE_RATE * std::exp2((key - 60) / 12) * 0x1p32);
  } else {
    // Periods per frame: key 69 gives 440 a second, key 81 gives 880.
    note.advance = 440 * std::exp2((key - 69) / 12) / SAMPLE_RATE;
  }
}

// Gains never jump while a note sounds: they go over in a straight line.
void Player::updateGains(Note& note, int ramp) const {
  const Track& track = tracks_[note.track];
  // Full velocity, volume and level make 0.25 before panning; a level of 32640 halves that.
  double loudness = note.over ? 0 : note.velocity / 127.0 * track.volume / 127 * note.level / 65280 / 4;
  auto [left, right] = panGains(int(track.pan));
  note.target[0] = loudness * left;
  note.target[1] = loudness * right;
  note.ramp = ramp;
  for (int side : {0, 1}) {
    if (ramp == 0) note.gain[side] = note.target[side];
    // Starts from the gain reached so far, so a change in the middle of a ramp makes no jump.
    note.slope[side] = ramp ? (note.target[side] - note.gain[side]) / ramp : 0;
  }
}

void Player::stepEnvelope(Note& note) const {
  // Set before the return below, because `mix` cuts its pieces by this count for all types.
  note.untilStep = ENVELOPE;
  const Voice& voice = *note.voice;
  if (voice.type != Voice::Type::Sample || note.over) return;
  int before = note.level;
  if (note.released) {
    note.level = note.level * voice.release / 256;
    note.over = note.level < 256;
  } else if (note.rising && note.level < 255 * 256) {
    note.level = std::min(255 * 256, note.level + voice.attack * 256);
  } else {
    note.rising = false;
    // With decay 128 and sustain 100 the level goes 65280, 32640, 25600 and stays there. The inner
    // minimum keeps a level already below sustain from rising to it.
    note.level = std::max(std::min(note.level, voice.sustain * 256), note.level * voice.decay / 256);
  }
  if (note.level != before || note.over) updateGains(note, RAMP);
}

void Player::mix(Note& note, std::span<double> left, std::span<double> right) {
  // `render` hands over at most BLOCK frames, which is what fits here.
  std::array<double, BLOCK> wave;
  for (size_t done = 0; done < left.size();) {
    if (note.untilStep == 0) stepEnvelope(note);  // not before: a note that ends now goes down at once
    // A piece ends where the envelope steps or the ramp is done, so both fall on the same frame
    // however the caller divides the sound.
    size_t count = std::min(left.size() - done, size_t(note.untilStep));
    if (note.ramp) count = std::min(count, size_t(note.ramp));
    size_t sounded = shape(note, std::span(wave).first(count));
    for (int side : {0, 1}) {
      double* out = (side ? right : left).data() + done;
      double gain = note.gain[side], slope = note.slope[side];
      if (note.ramp) {
        for (size_t i = 0; i < sounded; ++i) out[i] += wave[i] * (gain += slope);
        note.gain[side] = gain;
      } else {
        for (size_t i = 0; i < sounded; ++i) out[i] += wave[i] * gain;
      }
      if (sounded) note.last[side] = wave[sounded - 1] * gain;
    }
    done += sounded;
    bool ended = sounded < count;
    if (note.ramp && (note.ramp -= int(sounded)) == 0) {
      // Adding up slopes leaves a rounding error; this removes it.
      for (int side : {0, 1}) note.gain[side] = note.target[side];
      ended |= note.over;
    }
    if (ended) {
      // `frame_` still stands at the start of the block, so the frames done here are added.
      lastSound_ = std::max(lastSound_, frame_ + int64_t(done));
      note.voice = nullptr;
      return;
    }
    note.untilStep -= int(sounded);
  }
}

// The note's own wave; fewer than asked for when its sample has come to an end.
size_t Player::shape(Note& note, std::span<double> out) const {
  if (note.voice->type == Voice::Type::Sample) return playSample(note, out);
  if (note.voice->type == Voice::Type::Noise) {
    note.noise.play(out, note.advance * 32, note.voice->narrow, 1);
    for (double& value : out) value -= 0.5;
  } else {
    note.phase = sound::playShape(out, note.voice->shape, note.phase, note.advance);
  }
  return out.size();
}

size_t Player::playSample(Note& note, std::span<double> out) const {
  const Sample& sample = *note.voice->sample;
  const auto* bytes = reinterpret_cast<const int8_t*>(pack_->samplesBin.data()) + sample.offset;
  const uint64_t last = uint64_t(sample.length - 1) << 32, length = uint64_t(sample.length) << 32;
  auto between = [](int a, int b, uint64_t at) { return (a + (b - a) * (double(uint32_t(at)) * 0x1p-32)) / 128; };
  uint64_t at = note.at;
  size_t i = 0;
  while (i < out.size()) {
    if (at >= length) {
      if (!sample.loop) break;
      uint64_t from = uint64_t(*sample.loop) << 32;
      // With length 100 and loop 40, place 103.5 becomes 43.5. The remainder also covers a pace
      // longer than the loop; the loop must start before the end.
      at = from + (at - from) % (length - from);
    }
    if (at >= last) {  // leads over to where it goes on
      out[i++] = between(bytes[sample.length - 1], sample.loop ? bytes[*sample.loop] : 0, at);
      at += note.pace;
      continue;
    }
    // Counts the steps that stay before the last byte, so the byte after each can be read: from 4
    // at pace 3 towards 10 these are two, 4 and 7.
    size_t count = std::min(out.size() - i, size_t((last - at - 1) / note.pace + 1));
    for (size_t end = i + count; i < end; ++i, at += note.pace) out[i] = between(bytes[at >> 32], bytes[(at >> 32) + 1], at);
  }
  note.at = at;
  return i;
}

// Mixing

size_t Player::render(std::span<double> left, std::span<double> right) {
  // Everything below adds to the buffers, and frames after the song's end keep this silence.
  std::ranges::fill(left, 0.0);
  std::ranges::fill(right, 0.0);
  size_t done = 0;
  while (done < left.size() && !finished()) {
    if (untilTick_ == 0) tick();
    size_t count = std::min({left.size() - done, size_t(untilTick_), BLOCK});
    auto l = left.subspan(done, count), r = right.subspan(done, count);
    if (cutLeft_) fadeOutCutNotes(l, r);
    for (Note& note : notes_)
      if (note.voice) mix(note, l, r);
    if (!echo_.empty()) echo(l, r);
    if (lastRow_) fadeTail(l, r);
    frame_ += int64_t(count);
    untilTick_ -= int64_t(count);
    done += count;
    if (!lastRow_) continue;
    bool sounding = std::ranges::any_of(notes_, [](const Note& note) { return note.voice != nullptr; });
    // `lastSound_` is known once a note has ended, so while one still sounds the limit of TAIL
    // holds. An echo gets one more second to die away.
    int64_t end = std::max(lastSound_, *lastRow_) + (echo_.empty() ? 0 : SAMPLE_RATE);
    if (sounding || end > *lastRow_ + TAIL) end = *lastRow_ + TAIL;
    if (frame_ < end) continue;
    end_ = end;
    // The block may have run past the end: with the end at 1000 and `frame_` at 1100, the last 100
    // frames are silenced and not counted.
    size_t over = std::min(done, size_t(frame_ - end));
    frame_ = end;
    std::ranges::fill(left.subspan(done - over), 0.0);
    std::ranges::fill(right.subspan(done - over), 0.0);
    return done - over;
  }
  return done;
}

void Player::fadeOutCutNotes(std::span<double> left, std::span<double> right) {
  for (size_t i = 0; i < left.size() && cutLeft_; ++i, --cutLeft_) {
    left[i] += cut_[0] * cutLeft_ / RAMP;
    right[i] += cut_[1] * cutLeft_ / RAMP;
  }
  if (!cutLeft_) cut_[0] = cut_[1] = 0;
}

// Notes that still ring when the song's time is up fade out.
void Player::fadeTail(std::span<double> left, std::span<double> right) const {
  constexpr int64_t FADE = SAMPLE_RATE / 4;
  int64_t rest = *lastRow_ + TAIL - frame_;
  // The whole piece lies before the last quarter second, where the share would be 1 anyway.
  if (rest - int64_t(left.size()) >= FADE) return;
  for (size_t i = 0; i < left.size(); ++i, --rest) {
    double share = double(std::clamp<int64_t>(rest, 0, FADE)) / FADE;
    left[i] *= share;
    right[i] *= share;
  }
}

// As the handheld does it: what sounded six and seven frames ago, both sides in one, is mixed in again, more softly.
void Player::echo(std::span<double> left, std::span<double> right) {
  const double share = song_->reverb / 512;
  for (size_t i = 0; i < left.size(); ++i) {
    // `echoAt_` is the oldest place in the ring, seven sixtieths of a second back; this one is six
    // back.
    size_t late = (echoAt_ + ECHO_LONG - ECHO_SHORT) % ECHO_LONG;
    double back = (double(echo_[2 * echoAt_]) + echo_[2 * echoAt_ + 1] + echo_[2 * late] + echo_[2 * late + 1]) * share;
    // The echo feeds itself, so tiny values are cut to let it end in true silence.
    if (std::abs(back) < 1e-6) back = 0;
    left[i] += back;
    right[i] += back;
    echo_[2 * echoAt_] = float(left[i]);
    echo_[2 * echoAt_ + 1] = float(right[i]);
    if (++echoAt_ == ECHO_LONG) echoAt_ = 0;
  }
}

// For callers that render whole pieces

bool start(const std::shared_ptr<const Pack>& pack, Slot& slot, int id) {
  const Song* song = pack ? pack->song(id) : nullptr;
  // A song without tracks counts as empty too. On failure the slot stays as it was.
  if (!song || std::ranges::all_of(song->tracks, [](const auto& rows) { return rows.empty(); })) return false;
  slot.songId = id;
  slot.pack = pack;
  slot.player = Player(pack, *song);
  return true;
}

host::SoundData renderBuffered(Slot& slot, size_t frames) {
  host::SoundData data{SAMPLE_RATE, 2, std::vector<int16_t>(frames * 2)};
  std::array<double, BUFFER_SAMPLES> left, right;
  for (size_t done = 0; done < frames;) {
    size_t count = std::min(frames - done, left.size());
    // The returned count is not needed: after the end `render` leaves zeros, so the result has its
    // full length.
    slot.player.render(std::span(left).first(count), std::span(right).first(count));
    for (size_t i = 0; i < count; ++i, ++done) {
      double both = (left[i] + right[i]) / 2;
      data.samples[2 * done] = toSample(slot.mono ? both : left[i]);
      data.samples[2 * done + 1] = toSample(slot.mono ? both : right[i]);
    }
  }
  return data;
}

Raw bakeSlot(Slot& slot, const BakeOptions& options, Pause pause) {
  Raw raw;
  const auto most = size_t(std::clamp(options.maxSec, 0.0, 600.0) * SAMPLE_RATE);
  std::array<double, BLOCK> left, right;
  const Player& player = slot.player;
  while (raw.left.size() < most && !player.finished() && !(options.stopOnGoto && player.jumped())) {
    size_t count = slot.player.render(std::span(left).first(std::min(BLOCK, most - raw.left.size())), right);
    for (size_t i = 0; i < count; ++i) {
      raw.left.push_back(float(std::clamp(left[i], -1.0, 1.0)));
      raw.right.push_back(float(std::clamp(right[i], -1.0, 1.0)));
    }
    // True when this block crossed a multiple of PAUSE_EACH: from 3900 to 4412 the remainder is
    // 316, less than 512.
    if (raw.left.size() % PAUSE_EACH < count) pause();
  }
  // The jump is noticed after its block is rendered, so the surplus is cut off. Its frame counts
  // from the song's start, so the slot must be freshly started.
  if (options.stopOnGoto && player.jumped() && size_t(*player.jumped()) < raw.left.size()) {
    raw.left.resize(size_t(*player.jumped()));
    raw.right.resize(raw.left.size());
  }
  if (options.loopBody && player.jumped()) raw.loopStart = size_t(player.loopStart().value_or(0));
  return raw;
}

std::optional<host::SoundData> bakeSong(const std::shared_ptr<const Pack>& pack, int id, double maxSec, bool mono) {
  Slot slot;
  // A slot of its own leaves any song being played untouched; a looping song runs until `maxSec`.
  if (!start(pack, slot, id)) return {};
  Raw raw = bakeSlot(slot, {.maxSec = maxSec});
  host::SoundData data{SAMPLE_RATE, 2, {}};
  data.samples.reserve(raw.left.size() * 2);
  for (size_t i = 0; i < raw.left.size(); ++i) {
    double left = raw.left[i], right = raw.right[i], both = (left + right) / 2;
    data.samples.push_back(toSample(mono ? both : left));
    data.samples.push_back(toSample(mono ? both : right));
  }
  return data;
}

}  // namespace gen3::m4a
