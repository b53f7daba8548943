// The byte code of both generations: commands in, events of exact length out.
#include "base/format.hpp"
#include "sound/chip_synth_engine.hpp"

namespace sound {

static constexpr int TICKS_PER_SECOND = 15360, FRAME_TICKS = 256;

// Frequency words of C to B at the lowest octave.
static constexpr std::array<uint16_t, 12> PITCHES = {0xF82C, 0xF89D, 0xF907, 0xF96B, 0xF9CA, 0xFA23,
                                                     0xFA77, 0xFAC7, 0xFB12, 0xFB58, 0xFB9B, 0xFBDA};
// Generation 2: a rest, then two octaves.
static constexpr std::array<uint16_t, 25> GEN2_FREQUENCY = {0x0000, 0xF82C, 0xF89D, 0xF907, 0xF96B, 0xF9CA, 0xFA23, 0xFA77, 0xFAC7,
                                                            0xFB12, 0xFB58, 0xFB9B, 0xFBDA, 0xFC16, 0xFC4E, 0xFC83, 0xFCB5, 0xFCE5,
                                                            0xFD11, 0xFD3B, 0xFD63, 0xFD89, 0xFDAC, 0xFDCD, 0xFDED};
static constexpr std::array<double, 4> WAVE_LEVEL = {0, 1, 0.5, 0.25};

// Adding half the divisor makes the integer division round to the nearest sample: at 44100 Hz 256
// ticks are exactly 735 samples, and 100 ticks, 287.1 samples, give 287.
int64_t snapTicks(int64_t ticks, int rate) { return (ticks * rate + TICKS_PER_SECOND / 2) / TICKS_PER_SECOND; }

// An address below START wraps around to a huge unsigned number, so the one comparison catches
// reads on either side of the bank.
int Window::byte(int address) const {
  size_t at = size_t(address) - START;
  if (at < bytes.size()) return uint8_t(bytes[at]);
  throw ProgramError(format("audio read outside bank %02X:%04X", bank, address).value());
}

std::vector<ProgramChannel> Window::header(int address) const {
  std::vector<ProgramChannel> channels(size_t(byte(address) >> 6) + 1);
  for (auto& channel : channels) {
    channel = {(byte(address) & 7) + 1, word(address + 1)};
    address += 3;
  }
  return channels;
}

// Numbers 1 to 4 and 5 to 8 share four hardware channels: 7 becomes 3, the wave channel, and 8
// becomes 4, noise. `tracks_` calls ownTracks(), so `hardware_` must stay declared before it.
Channel::Channel(Engine& engine, Window program, ProgramChannel start, const PlayOptions& options)
    : engine_(engine),
      settings_(engine.settings),
      program_(program),
      address_(start.address),
      number_(start.number),
      hardware_((start.number - 1) % 4 + 1),
      wave_(hardware_ == 3),
      noise_(hardware_ == 4),
      executeMusic_(number_ <= 4),
      allowLoops_(options.allowLoops),
      frequencyOffset_(options.frequencyOffset & 0x7FF),
      frameTicks_(options.frameTicks),
      plainTicks_(int64_t(options.plainFrames) * FRAME_TICKS),
      tracks_(ownTracks()) {
  // In generation 1 the cry length has 0x80 added: 0x80 gives 0x100 ticks, one whole frame for a
  // unit of length. Generation 2 takes the number as it is. The noise channel drops the result and
  // keeps whole frames.
  if (options.cryLength) frameTicks_ = std::min(*options.cryLength, 0xFFFF) + (engine.generation == 2 ? 0 : 0x80);
  frameTicks_ = noise_ ? FRAME_TICKS : std::clamp(frameTicks_, 0, 0xFFFF);
}

std::optional<ChannelEvent> Channel::nextEvent() {
  if (ended_) return {};
  ended_ = true;  // unless an event follows: a failure ends the channel too
  ChannelEvent made;
  // `idle_` lives on between calls and play() resets it for events that take time, so a run of
  // zero-length events counts toward the limit too.
  while (++idle_ <= IDLE_COMMANDS) {
    Step step = engine_.generation == 2 ? stepGen2(made) : stepGen1(made);
    if (step == Step::End) return {};
    if (step == Step::On) continue;
    ended_ = false;
    return made;
  }
  return {};
}

// The length is the difference of two snapped positions on the channel's time line, so rounding
// errors don't add up. With events of 100 ticks at 44100 Hz the first four get 287 samples and the
// fifth 288, because 500 ticks snap to 1436.
Channel::Step Channel::play(ChannelEvent& made, int64_t ticks) {
  made.samples = snapTicks(timeTicks_ + ticks, settings_.rate) - snapTicks(timeTicks_, settings_.rate);
  if (made.kind != ChannelEvent::Kind::Rest) {
    made.left = panLeft();
    made.right = panRight();
  }
  timeTicks_ += ticks;
  if (ticks > 0) idle_ = 0;
  return Step::Play;
}

// The voice is copied into the event, so later commands don't change a note already made. A
// pending slide is used up by this one note and takes the place of vibrato.
Channel::Step Channel::tone(ChannelEvent& made, int64_t ticks, int frequency, int volume, int fade) {
  made.kind = ChannelEvent::Kind::Tone;
  made.frequency = frequency;
  made.volume = volume;
  made.fade = fade;
  made.duty = duty_;
  made.waveInstrument = waveInstrument_;
  made.waveLevel = waveLevel_;
  if (pendingSlide_) {
    // The slide gets the note's frames less the length given with it: 3072 ticks are 12 frames,
    // less 4 leaves 8. The lower limit covers notes shorter than that length.
    made.slide = {pendingSlide_->target, std::max(1.0, double(ticks) / FRAME_TICKS - pendingSlide_->length)};
    pendingSlide_.reset();
  } else {
    made.vibrato = vibrato_;
  }
  if (number_ == 5) made.sweep = sweep_;
  return play(made, ticks);
}

Channel::Step Channel::effectNote(ChannelEvent& made, int64_t ticks, int offset) {
  int envelope = byte(), volume = envelope >> 4, fade = fadeValue(envelope & 15);
  if (!noise_) return tone(made, ticks, (word() + offset) & 0x7FF, volume, fade);
  made.kind = ChannelEvent::Kind::Noise;
  made.volume = volume;
  made.fade = fade;
  made.noiseParameter = (byte() + offset) & 0xFF;
  return play(made, ticks);
}

Channel::Step Channel::call() {
  int target = word();
  if (callStack_.size() == CALL_DEPTH) return Step::End;  // a program that calls without returning
  callStack_.push_back(address_);
  address_ = target;
  return Step::On;
}

Channel::Step Channel::returnFromCall() {
  // With nothing to return to, this same command is the end of the channel's program.
  if (callStack_.empty()) return Step::End;
  address_ = callStack_.back();
  callStack_.pop_back();
  return Step::On;
}

// `command` is the address of the loop command and serves as the key, so nested loops keep
// separate counts. The count includes the pass already played: with 2 the first arrival leaves 1
// and jumps, the second leaves 0, drops the entry and goes on. A later visit starts afresh.
Channel::Step Channel::loop(int command) {
  int count = byte(), target = word();
  if (count == 0) {
    address_ = target;
    return allowLoops_ ? Step::On : Step::End;
  }
  auto left = std::find_if(loopCounts_.begin(), loopCounts_.end(), [&](auto& entry) { return entry.first == command; });
  if (left == loopCounts_.end()) left = loopCounts_.insert(left, {command, count});
  if (--left->second > 0)
    address_ = target;
  else
    loopCounts_.erase(left);
  return Step::On;
}

// 0xA9 means volume 10 and fade -1, a rising one; on the wave channel 0x23 means half level and
// instrument 3.
void Channel::setVoice(int packed) {
  if (wave_) {
    waveLevel_ = WAVE_LEVEL[packed >> 4 & 3];
    waveInstrument_ = packed & 15;
  } else {
    volume_ = packed >> 4;
    fade_ = fadeValue(packed & 15);
  }
}

void Channel::setVibrato() {
  int delay = byte(), packed = byte(), depth = packed >> 4;
  vibrato_.reset();
  // The odd step goes above the note: depth 5 swings 3 up and 2 down. Depth 0 switches vibrato
  // off.
  if (depth) vibrato_ = {delay, (depth >> 1) + (depth & 1), depth >> 1, packed & 15};
}

void Channel::setSweep() {
  int packed = byte();
  sweep_ = {packed >> 4 & 7, packed & 7, (packed & 8) != 0};
}

void Channel::setDutyPattern(int packed) {
  for (int i = 0; i < 4; ++i) duty_[i] = packed >> (6 - 2 * i) & 3;
}

// Length 4 at speed 12 and tempo 0x100 is 12288 ticks, or 48 frames. Channels above 4 use their
// own `frameTicks_` instead of the shared tempo, and the speed just while they read music
// commands.
int64_t Channel::durationTicks(int length, bool plain) const {
  if (number_ <= 4) return int64_t(length) * speed_ * engine_.tempo;
  return int64_t(length) * (executeMusic_ ? speed_ : 1) * (plain ? FRAME_TICKS : frameTicks_);
}

int Channel::frequency(int pitch, int octave) const {
  if (pitch > 11) throw ProgramError(format("no pitch %d", pitch).value());
  // The words are negative 16-bit numbers and the shift must keep their sign: 0xF82C is -2004,
  // octave 4 shifts it by 3 to -251, and the low 11 bits of that are 1797.
  int value = int16_t(PITCHES[pitch]) >> std::max(0, octave - 1);
  return ((value & 0x7FF) + perfectPitch_ + frequencyOffset_) & 0x7FF;
}

// The order of the tests matters, as one byte means different things: 0x2n is a note with its own
// envelope in effect form, a drum on the noise channel and a tone elsewhere. From 0xC0 on, both
// forms share the decoding further down.
Channel::Step Channel::stepGen1(ChannelEvent& made) {
  int at = address_, command = byte(), high = command >> 4, low = command & 15;
  if (effectForm() && command < 0xC0) {
    if (command == 0x10) {
      setSweep();
      return Step::On;
    }
    if (high != 2) return Step::End;
    bool plain = timeTicks_ < plainTicks_;
    return effectNote(made, durationTicks(low + 1, plain), plain ? 0 : frequencyOffset_);
  }
  if (command < 0xC0 && noise_) {
    made.kind = ChannelEvent::Kind::Drum;
    made.ring.drum = engine_.noiseInstrument(high == 11 ? byte() : high);
    return play(made, durationTicks(low + 1));
  }
  if (command < 0xC0) return tone(made, durationTicks(low + 1), frequency(high, octave_), volume_, fade_);
  if (high == 0xC) return play(made, durationTicks(low + 1));
  if (high == 0xD) {
    speed_ = low;
    // On the noise channel this command has no voice byte; reading one would swallow the next
    // command.
    if (!noise_) setVoice(byte());
    return Step::On;
  }
  if (command < 0xE8) {
    octave_ = 8 - (command & 7);
    return Step::On;
  }
  switch (command) {
    case 0xE8:
      perfectPitch_ = !perfectPitch_;
      return Step::On;
    case 0xE9:
      return Step::On;
    case 0xEA:
      setVibrato();
      return Step::On;
    case 0xEB: {
      int length = byte(), packed = byte();
      pendingSlide_ = {length, frequency(packed & 15, 8 - (packed >> 4))};
      return Step::On;
    }
    case 0xEC:
      duty_.fill(byte() & 3);
      return Step::On;
    case 0xED: {
      int tempo = highWord();
      if (!engine_.tempoLocked) engine_.tempo = tempo;
      return Step::On;
    }
    case 0xEE:
      engine_.pan = byte();
      return Step::On;
    case 0xEF:
    case 0xF0:
      ++address_;
      return Step::On;
    case 0xF8:
      executeMusic_ = !executeMusic_;
      return Step::On;
    case 0xFC:
      setDutyPattern(byte());
      return Step::On;
    case 0xFD:
      return call();
    case 0xFE:
      return loop(at);
    case 0xFF:
      return returnFromCall();
    default:
      return Step::End;
  }
}

// The low byte of the product is carried over as a fraction of a frame. At tempo 0x180 and one
// unit, the first note gets 1 frame and leaves 0x80; the next reaches 0x200 and gets 2. The
// minimum of one frame means that events here take time.
int64_t Channel::durationTicksGen2(int length) {
  int64_t tempo = effectForm() ? frameTicks_ : engine_.tempo;
  int64_t product = (tempo * ((length + 1) * noteLength_ & 0xFF) + durationModifier_) & 0xFFFF;
  durationModifier_ = int(product & 0xFF);
  return std::max<int64_t>(1, product >> 8) * FRAME_TICKS;
}

// A larger octave number means a smaller shift and a lower tone, the reverse of generation 1. The
// low nibble of `transposition_` adds pitches and the high one octaves, so 0x12 moves two pitches
// up and one octave down. An index past the table reads as 0.
int Channel::frequencyGen2(int pitch, int octave) const {
  size_t index = size_t(pitch) + size_t(transposition_ & 15);
  int value = (index < GEN2_FREQUENCY.size() ? GEN2_FREQUENCY[index] : 0) - 0x10000;
  value = value >> std::max(0, 7 - octave - (transposition_ >> 4)) & 0x7FF;
  return (value + pitchOffset_ + frequencyOffset_) & 0x7FF;
}

Channel::Step Channel::stepGen2(ChannelEvent& made) {
  int at = address_, command = byte(), high = command >> 4, low = command & 15;
  if (effectForm() && command < 0xD0) return effectNote(made, durationTicksGen2(command), frequencyOffset_);
  if (command < 0xD0) {
    // Worked out before the kind of event is known, since rests must move the carried fraction on
    // too. Pitch 0, or noise without sampling, stays a rest of this length.
    int64_t ticks = durationTicksGen2(low);
    if (high && !noise_) return tone(made, ticks, frequencyGen2(high, octave_), volume_, fade_);
    if (high && noiseSampling_) {
      made.kind = ChannelEvent::Kind::Drum;
      made.ring.drum = engine_.drumInstrumentGen2(noiseKit_, high);
    }
    return play(made, ticks);
  }
  if (command < 0xD8) {
    octave_ = command & 7;
    return Step::On;
  }
  switch (command) {
    case 0xD8:
      noteLength_ = byte();
      if (!noise_) setVoice(byte());
      break;
    case 0xD9:
      transposition_ = byte();
      break;
    case 0xDA: {
      int tempo = highWord();
      if (!engine_.tempoLocked) engine_.tempo = tempo;
      durationModifier_ = 0;
      break;
    }
    case 0xDB:
      duty_.fill(byte() & 3);
      break;
    case 0xDC:
      setVoice(byte());
      break;
    case 0xDD:
      setSweep();
      break;
    case 0xDE:
      setDutyPattern(byte());
      break;
    case 0xDF:
      executeMusic_ = !executeMusic_;
      break;
    case 0xE0: {
      int length = byte(), packed = byte();
      pendingSlide_ = {length, frequencyGen2(packed & 15, packed >> 4)};
      break;
    }
    case 0xE1:
      setVibrato();
      break;
    case 0xE3:
    case 0xF0:
      noiseSampling_ = !noiseSampling_;
      if (noiseSampling_) noiseKit_ = byte();
      break;
    case 0xE4:
      // ownTracks() has one bit in each nibble, 0x22 for channel 6, so a channel keeps to its own
      // two sides.
      tracks_ = byte() & ownTracks();
      forcePanning_ = true;
      engine_.refreshMonoMix();
      break;
    case 0xE6:
      pitchOffset_ = int16_t(highWord());
      break;
    case 0xE9:
      engine_.tempo = (engine_.tempo + int8_t(byte())) & 0xFFFF;
      break;
    case 0xEF:
      stereoPanning_ = byte();
      forcePanning_ = false;
      if (settings_.stereo) tracks_ = *stereoPanning_ & ownTracks();
      break;
    case 0xFA:
      condition_ = byte();
      break;
    case 0xFB: {
      bool jump = byte() == condition_;
      int target = word();
      if (jump) address_ = target;
      break;
    }
    case 0xEA:
    case 0xFC:
      address_ = word();
      break;
    case 0xFD:
      return loop(at);
    case 0xFE:
      return call();
    case 0xFF:
      return returnFromCall();
    case 0xE2:
    case 0xE5:
    case 0xE7:
    case 0xE8:
      address_ += 1;
      break;
    case 0xEB:
    case 0xEE:
      address_ += 2;
      break;
    default:  // no operand, no effect
      break;
  }
  return Step::On;
}

}  // namespace sound
