// From events to samples. Everything that can change inside an event changes in steps, so a stretch between two steps is
// played with fixed numbers; where a step falls is found with the formula that gives its value, sample for sample.
#include "sound/chip_synth_engine.hpp"

namespace sound {

// Turns a channel's events into samples. The mixer calls `ensureEvent` first, asks how many
// samples the event has left, and then calls `render` for no more than that. `render` hands the
// stretch to `playTone`, `playNoise` or `playDrum`, which cut it again wherever an envelope,
// frame, sweep step or drum hit changes a value. Positions are kept as sample counts in the event
// and in the drum's ring, so a sound goes on where the last call stopped.
static constexpr std::array<int, 8> NOISE_DIVISORS = {8, 16, 32, 48, 64, 80, 96, 112};
static constexpr double GB_CLOCK = 4194304;

// Counts elapsed × times / over, in whole steps.
struct Pace {
  int rate;
  // `times / over` is the number of steps per second: 60 and 1 count frames, 1 and 3/64 count the
  // envelope steps of fade 3.
  double times, over;

  int64_t at(int64_t sample) const { return int64_t(double(sample) / rate * times / over); }
  // The first sample after `sample` with a higher count. The formula only gives a first guess,
  // which rounding can put one off; the two loops move it until it agrees with `at`. The result
  // lies beyond `sample`, so a stretch that ends there has at least one sample.
  int64_t nextChange(int64_t sample) const {
    int64_t now = at(sample), next = int64_t(double(now + 1) * over / times * rate);
    while (at(next) <= now) ++next;
    while (at(next - 1) > now) --next;
    return next;
  }
};

void Channel::ensureEvent() {
  using Kind = ChannelEvent::Kind;
  // A loop, because an event without samples must be passed over at once.
  while (!ended_ && (!event_ || event_->sample >= event_->samples)) {
    std::optional<ChannelEvent> before;
    before.swap(event_);
    event_ = nextEvent();
    phase_ = 0;
    if (before && !before->ring.over() && !(event_ && event_->kind == Kind::Drum)) {
      tail_ = before->ring;  // a rest lets the drum ring on
    } else if (!event_ || event_->kind != Kind::Rest || tail_.over()) {
      // Not reached when a rest follows a rest and the tail still sounds, so a drum rings on
      // across several rests in a row.
      tail_ = {};
      resetNoise();
    }
  }
}

void Channel::render(std::span<double> out) {
  using Kind = ChannelEvent::Kind;
  double gain = settings_.volumes[hardware_ - 1];
  Kind kind = event_ ? event_->kind : Kind::Rest;
  // A tone or noise cuts off a drum that was still ringing.
  if (kind == Kind::Tone || kind == Kind::Noise) tail_ = {};
  if (kind == Kind::Tone) {
    playTone(*event_, out, gain);
  } else if (kind == Kind::Noise) {
    playNoise(*event_, out, gain);
  } else {
    playDrum(kind == Kind::Drum ? event_->ring : tail_, out, gain);
    // `playDrum` moves only the ring on, while the other two players move the event themselves.
    if (event_) event_->sample += int64_t(out.size());
  }
}

// Positive fades fall and negative ones rise, one step every |fade|/64 s. At 44100 Hz a volume of
// 12 with fade 3 becomes 11 at sample 2068. `until` is only ever brought nearer, so the caller can
// pass in its own limit first.
int Channel::envelopeVolume(int volume, int fade, int64_t sample, int64_t& until) const {
  if (fade == 0) return volume;
  Pace pace{settings_.rate, 1, std::abs(fade) / 64.0};
  auto steps = int(std::min<int64_t>(pace.at(sample), 15));
  until = std::min(until, pace.nextChange(sample));
  return fade > 0 ? std::max(0, volume - steps) : std::min(15, volume + steps);
}

// What sweep, slide or vibrato make of the tone's register at `sample`; below 0 when the sweep has silenced it.
double Channel::toneFrequency(const ChannelEvent& tone, int64_t frame, int64_t& until) const {
  if (tone.sweep) {
    const ChannelEvent::Sweep& sweep = *tone.sweep;
    if (sweep.shift == 0) return tone.frequency;  // nor does anything else move it
    auto next = [&](int frequency) { return frequency + (sweep.subtract ? -(frequency >> sweep.shift) : frequency >> sweep.shift); };
    auto fits = [](int frequency) { return frequency >= 0 && frequency <= 0x7FF; };
    int frequency = tone.frequency;
    // The sweep looks one step ahead: 1024 with shift 2 goes to 1280, 1600 and 2000, but is
    // silenced on reaching 2000, because the step after it would give 2500.
    if (!fits(next(frequency))) return -1;
    // Pace 0 makes no steps, but the check above has still been made.
    if (sweep.pace == 0) return frequency;
    Pace steps{settings_.rate, 128, double(sweep.pace)};
    until = std::min(until, steps.nextChange(tone.sample));
    // The register stands still once a step adds nothing; 0x7FF steps lead there from anywhere.
    for (int64_t left = std::min<int64_t>(steps.at(tone.sample), 0x7FF); left > 0; --left) {
      frequency = next(frequency);
      if (!fits(next(frequency))) return -1;
    }
    return frequency;
  }
  if (tone.slide) {
    // A straight line that stays on the target once reached: from 1000 to 1200 in 8 frames, frame
    // 2 gives 1050.
    return tone.frequency + (tone.slide->target - tone.frequency) * std::min(1.0, double(frame) / tone.slide->frames);
  }
  if (tone.vibrato && frame >= tone.vibrato->delay) {
    // With delay 4 and rate 2, frame 6 makes the first toggle and frame 9 the second. Odd counts
    // go above the note, even ones below it, and 0 leaves it plain.
    int64_t toggles = (frame - tone.vibrato->delay + 1) / (tone.vibrato->rate + 1);
    int low = tone.frequency & 0xFF;
    if (toggles > 0) low = toggles & 1 ? std::min(0xFF, low + tone.vibrato->above) : std::max(0, low - tone.vibrato->below);
    // Only the low byte swings, held within 0 to 0xFF, so the upper three bits stay those of the
    // note.
    return (tone.frequency & 0x700) | low;
  }
  return tone.frequency;
}

void Channel::playTone(ChannelEvent& tone, std::span<double> out, double gain) {
  const Pace frames{settings_.rate, 60, 1};
  while (!out.empty()) {
    int64_t frame = frames.at(tone.sample), until = frames.nextChange(tone.sample);
    int volume = wave_ ? 0 : envelopeVolume(tone.volume, tone.fade, tone.sample, until);
    double frequency = toneFrequency(tone, frame, until);
    auto part = out.first(std::min(out.size(), size_t(until - tone.sample)));
    tone.sample += int64_t(part.size());
    out = out.subspan(part.size());
    if (frequency < 0 || (wave_ && engine_.waves.empty())) {
      std::fill(part.begin(), part.end(), 0.0);
      continue;
    }
    // In cycles per second: register 1024 gives 128 Hz. The limit of 2047 keeps the divisor at 1
    // or more.
    double advance = 131072 / (2048 - std::min(frequency, 2047.0)) * settings_.pitches[hardware_ - 1];
    if (wave_) {
      // A copy, since the scaling below must not reach the waves that the engine keeps.
      // Instruments past the end play the last wave.
      std::array<double, 32> shape = engine_.waves[std::min(size_t(tone.waveInstrument), engine_.waves.size() - 1)];
      for (double& value : shape) value *= tone.waveLevel * gain;
      // Half the advance: the wave channel sounds an octave below a square channel with the same
      // register.
      phase_ = playShape(part, shape, phase_, advance / 2 / settings_.rate);
    } else {
      std::array<double, 8> shape;
      const auto& pattern = WAVE_PATTERN_TABLES[tone.duty[frame & 3]];
      for (size_t i = 0; i < shape.size(); ++i) shape[i] = pattern[i] ? volume / 15.0 * gain : 0;
      phase_ = playShape(part, shape, phase_, advance / settings_.rate);
    }
  }
}

// `out` must not reach past the event's end, or a stretch would have no samples and the loop would
// not move on.
void Channel::playNoise(ChannelEvent& noise, std::span<double> out, double gain) {
  while (!out.empty()) {
    int64_t until = noise.samples;
    int volume = envelopeVolume(noise.volume, noise.fade, noise.sample, until);
    auto part = out.first(std::min(out.size(), size_t(until - noise.sample)));
    renderNoise(part, noise.noiseParameter, volume / 15.0 * gain);
    noise.sample += int64_t(part.size());
    out = out.subspan(part.size());
  }
}

void Channel::renderNoise(std::span<double> out, int parameter, double level) {
  int shift = parameter >> 4;
  bool narrow = parameter & 8;
  // Parameter 0x34 has shift 3 and divisor 64, so the register is clocked 4194304 / 64 / 8 = 8192
  // times a second. Shifts 14 and 15 stop it.
  double clocks = shift >= 14 ? 0 : GB_CLOCK / NOISE_DIVISORS[parameter & 7] / (1 << shift) / settings_.rate * settings_.pitches[3];
  shifter_.play(out, clocks, narrow, level);
}

void Channel::playDrum(DrumRing& ring, std::span<double> out, double gain) {
  static const Drum SILENT;
  const Drum& drum = ring.drum ? *ring.drum : SILENT;
  while (!out.empty()) {
    size_t at = ring.segment < drum.size() ? ring.segment : 0;
    while (at < drum.size() && drum[at].endSample <= ring.sample) ++at;
    // Before a hit this is the gap up to it; after the last one silence fills whatever is asked
    // for.
    int64_t left = at < drum.size() ? drum[at].startSample - ring.sample : INT64_MAX;  // samples until it sounds
    bool sounds = left <= 0;
    int volume = 0;
    if (sounds) {
      if (ring.segment != at) resetNoise();
      ring.segment = at;
      // At position 1200 in a hit from 1000 to 3000, `into` is 200 and `until` 2000, which leaves
      // 1800 samples unless the envelope steps earlier.
      int64_t into = -left, until = drum[at].endSample - drum[at].startSample;
      volume = envelopeVolume(drum[at].volume, drum[at].fade, into, until);
      left = until - into;
    }
    auto part = out.first(size_t(std::min(int64_t(out.size()), left)));
    if (sounds)
      renderNoise(part, drum[at].parameter, volume / 15.0 * gain);
    else
      std::fill(part.begin(), part.end(), 0.0);
    ring.sample += int64_t(part.size());
    out = out.subspan(part.size());
  }
}

// The high nibble holds the left side and the low one the right: hardware channel 3 has bits 6 and
// 2.
bool Channel::panLeft() const { return (engine_.generation == 2 ? tracks_ : engine_.pan) >> (hardware_ + 3) & 1; }
bool Channel::panRight() const { return (engine_.generation == 2 ? tracks_ : engine_.pan) >> (hardware_ - 1) & 1; }

// Generation 1 decides the sides with each event, generation 2 at every sample.
bool Channel::onLeft() const { return engine_.generation == 2 ? panLeft() : !event_ || event_->left; }
bool Channel::onRight() const { return engine_.generation == 2 ? panRight() : !event_ || event_->right; }

void Channel::applyStereo() {
  if (forcePanning_) return;
  // Starts again from the channel's own tracks, so masks do not pile up and turning stereo off
  // brings both sides back where the program has them.
  tracks_ = ownTracks();
  if (settings_.stereo && stereoPanning_) tracks_ &= *stereoPanning_;
}

}  // namespace sound
