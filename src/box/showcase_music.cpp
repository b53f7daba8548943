/*
 * Renders songs from text scores into looping stereo samples, a slice at a time.
 * `ShowcaseMusic::request` looks in the cache and the known failures, then resumes a fiber that
 * runs `SongRenderer` until the time budget is spent; callers repeat the request while the answer
 * is "pending". The renderer parses the chords, adds up all voices and drums in floating point
 * buffers, applies the echo and scales the mix to 16 bits. Notes that run past the end wrap round
 * to the beginning, so the song repeats without a cut.
 */
#include "box/showcase_music.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/fiber.hpp"
#include "base/guard.hpp"
#include "box/showcase_songs.hpp"

namespace box {
namespace {

using songs::Instrument;
using songs::Part;
using songs::Role;
using songs::Song;
using songs::Wave;

constexpr int RATE = ShowcaseMusic::RATE;
constexpr double TURN = 2 * std::numbers::pi;

// --- parsing scores

struct Token {
  std::string_view name;
  int steps;
};

// Splits a score at spaces into a name and a step count: "E4:12" becomes "E4" and 12. Each token
// needs a colon followed by decimal digits.
std::vector<Token> tokensOf(std::string_view text) {
  std::vector<Token> tokens;
  for (size_t at = text.find_first_not_of(' '); at < text.size(); at = text.find_first_not_of(' ', at)) {
    const size_t end = std::min(text.find(' ', at), text.size()), colon = text.rfind(':', end);
    int steps = 0;
    for (size_t i = colon + 1; i < end; ++i) steps = steps * 10 + (text[i] - '0');
    tokens.push_back({text.substr(at, colon - at), steps});
    at = end;
  }
  return tokens;
}

// From a letter and its accidental; `rest` is what follows them.
int pitchClass(std::string_view name, std::string_view& rest) {
  static constexpr int LETTERS[] = {9, 11, 0, 2, 4, 5, 7};  // from A
  // The low five bits number the letters from 1 in either case, so 'A' and 'a' both pick the first
  // entry.
  int pitch = LETTERS[(name[0] & 31) - 1];
  rest = name.substr(1);
  if (rest.starts_with('#') || rest.starts_with('b')) {
    pitch += rest[0] == '#' ? 1 : -1;
    rest.remove_prefix(1);
  }
  // Adding 12 keeps the result in 0 to 11: Cb is -1 and becomes 11, B# is 12 and becomes 0.
  return (pitch + 12) % 12;
}

// MIDI numbering with a one-digit octave: C4 is 0 + 12 * 5 = 60, and A4 is 69, the note that
// `voice` tunes to 440 Hz.
int noteOf(std::string_view name) {
  std::string_view octave;
  const int pitch = pitchClass(name, octave);
  return pitch + 12 * (octave[0] - '0' + 1);
}

// `start` is a step of the song and `root` a pitch class. `intervals` points into the static table
// in `chordOf`, so it stays valid after that call.
struct Chord {
  int start, root;
  std::span<const int> intervals;
};

Chord chordOf(std::string_view name, int start) {
  struct Quality {
    std::string_view suffix;
    int count, intervals[4];
  };
  static constexpr Quality QUALITIES[] = {{"", 3, {0, 4, 7}},        {"m", 3, {0, 3, 7}},        {"7", 4, {0, 4, 7, 10}},
                                          {"m7", 4, {0, 3, 7, 10}},  {"maj7", 4, {0, 4, 7, 11}}, {"dim", 3, {0, 3, 6}},
                                          {"dim7", 4, {0, 3, 6, 9}}, {"m7b5", 4, {0, 3, 6, 10}}, {"sus4", 3, {0, 5, 7}}};
  std::string_view suffix;
  const int root = pitchClass(name, suffix);
  // What follows the root must be one of the suffixes above. "F#m7" gives root 6 and the intervals
  // 0, 3, 7, 10.
  const Quality& quality = *std::ranges::find(QUALITIES, suffix, &Quality::suffix);
  return {start, root, {quality.intervals, size_t(quality.count)}};
}

// --- the synthesiser

class SongRenderer {
 public:
  SongRenderer(const Song& song, std::function<void()> yield) : song_(song), yield_(std::move(yield)) {}

  // The order matters. The chords set the song's length and thereby the buffer size, `echo` needs
  // the finished sends of all voices, and `mixed` needs the final sum to find its peak.
  host::SoundData run() {
    for (const Token& token : tokensOf(song_.chords)) {
      chords_.push_back(chordOf(token.name, total_));
      total_ += token.steps;
    }
    frames_ = size_t(total_ * step_ * RATE);
    for (auto* buffer : {&left_, &right_, &sendLeft_, &sendRight_}) {
      buffer->assign(frames_, 0);
      yield_();
    }
    lead();
    for (const Part& part : song_.parts) play(part);
    echo();
    return mixed();
  }

 private:
  // Swing delays odd steps by a fraction of a step: with 0.2, step 3 begins at 3.2 steps while
  // step 4 stays in place.
  double timeOf(int step) const { return (step + (step % 2 ? song_.swing : 0)) * step_; }

  void lead() {
    const Instrument& with = songs::instrument(song_.lead);
    int step = 0;
    for (const Token& token : tokensOf(song_.melody)) {
      const double from = timeOf(step), length = timeOf(step + token.steps) - from;
      if (token.name != "-")
        voice(with, noteOf(token.name) + 12 * song_.octave, from, length * with.gate, song_.volume, song_.pan, song_.send);
      step += token.steps;
    }
  }

  void play(const Part& part) {
    const std::string_view pattern = part.pattern;
    size_t chord = 0;
    for (int step = 0; step < total_; ++step) {
      while (chord + 1 < chords_.size() && chords_[chord + 1].start <= step) ++chord;
      const char event = pattern[size_t(step) % pattern.size()];
      if (event == '.' || event == '-') continue;
      // Each '-' after an event lengthens it, across the pattern's end if need be. In "c--." the
      // chord lasts three steps.
      int length = 1;
      while (length < int(pattern.size()) && pattern[size_t(step + length) % pattern.size()] == '-') ++length;
      const double from = timeOf(step), lasts = timeOf(step + length) - from;
      if (part.role == Role::Drum) {
        // A capital letter is an accent, 1.4 times as loud; setting bit 32 then gives the
        // lower-case kind that `drum` knows.
        const bool loud = event >= 'A' && event <= 'Z';
        drum(char(event | 32), from, lasts, part.volume * (loud ? 1.4 : 1), part.pan);
        continue;
      }
      const Instrument& with = songs::instrument(part.instrument);
      auto note = [&](int number) { voice(with, number + 12 * part.octave, from, lasts * with.gate, part.volume, part.pan, part.send); };
      // The last chord is followed by the first, because the song loops.
      const Chord &here = chords_[chord], &next = chords_[(chord + 1) % chords_.size()];
      if (part.role == Role::Bass) {
        note(bass(event, here, next));
      } else if (event == 'c') {
        for (int interval : here.intervals) note(48 + here.root + interval);
      } else {
        // Digits choose chord tones from 1 and go on into the next octave. With three tones, '4'
        // is 3 % 3 = 0 plus 12, the root an octave higher.
        const int tone = event - '1', count = int(here.intervals.size());
        note(48 + here.root + here.intervals[size_t(tone % count)] + 12 * (tone / count));
      }
    }
  }

  static int bass(char event, const Chord& here, const Chord& next) {
    const int root = 36 + here.root;
    if (event == 'f') return root + 7;
    if (event == 'o') return root + 12;
    if (event == 't') return root + here.intervals[1];
    if (event != 'w') return root;
    // The leading note is taken in whichever octave lies closer to the current fifth. From B to
    // C#, the fifth is 54 and `low` is 36, so 48 wins.
    const int low = 36 + (next.root + 11) % 12, fifth = root + 7;  // a semitone below the next chord's root
    return std::abs(low + 12 - fifth) < std::abs(low - fifth) ? low + 12 : low;
  }

  struct Gains {
    double left, right;
  };
  // Equal-power panning: the centre gives about 1 on both sides, and -1 gives 1.414 on the left
  // and 0 on the right.
  static Gains gainsOf(double pan) {
    const double angle = (pan + 1) * std::numbers::pi / 4;
    return {std::cos(angle) * 1.414, std::sin(angle) * 1.414};
  }

  // Level of a note that is still held: a linear attack, then either an exponential fade or a
  // linear decay to `sustain`. `voice` adds the release.
  static double held(const Instrument& with, double t) {
    if (t < with.attack) return t / with.attack;
    if (with.fading > 0) return std::exp(-(t - with.attack) / with.fading);
    if (t < with.attack + with.decay) return 1 - (1 - with.sustain) * (t - with.attack) / with.decay;
    return with.sustain;
  }

  static double wave(const Instrument& with, double phase, double t) {
    const double part = phase - std::floor(phase);
    switch (with.wave) {
      case Wave::Sine:
        return std::sin(TURN * phase) + with.secondHarmonic * std::sin(2 * TURN * phase);
      case Wave::Modulated:
        return std::sin(TURN * phase + with.index * std::exp(-t / with.indexDecay) * std::sin(TURN * with.ratio * phase));
      case Wave::Harp: {
        const double dying = std::exp(-t * with.brightness);
        double sum = 0, share = 1;
        // Harmonic h is weighted by `dying` to the power h - 1, divided by h, so high harmonics
        // fade sooner and the tone darkens.
        for (int h = 1; h <= 5; ++h, share *= dying) sum += std::sin(TURN * h * phase) * share / h;
        return sum;
      }
      case Wave::Triangle:
        return 4 * std::abs(part - 0.5) - 1;
      case Wave::Saw:
        return 2 * part - 1;
      case Wave::Pulse:
        return part < with.duty ? 0.7 : -0.7;
    }
    return 0;
  }

  void voice(const Instrument& with, int note, double from, double length, double volume, double pan, double send) {
    const double frequency = 440 * std::exp2((note - 69) / 12.0), second = std::exp2(with.detune / 1200);
    // `smooth` is the coefficient of a one-pole low-pass; 1 lets the sound through unchanged.
    // `let` is the level at the note's end, from which the release falls to 0 without a jump.
    const double smooth = with.lowpass > 0 ? 1 - std::exp(-TURN * with.lowpass / RATE) : 1, let = held(with, length);
    const Gains gains = gainsOf(pan);
    const size_t first = size_t(from * RATE), count = size_t((length + with.release) * RATE);
    double phase = 0, other = 0, low = 0;
    for (size_t j = 0; j < count; ++j) {
      const double t = double(j) / RATE;
      const double level = t < length ? held(with, t) : let * std::max(0.0, 1 - (t - length) / with.release);
      double advance = frequency / RATE;
      // Vibrato depth is in semitones and grows over the first 0.3 seconds of the note.
      if (with.vibrato > 0) advance *= std::exp2(with.vibrato / 12 * std::sin(TURN * with.vibratoRate * t) * std::min(1.0, t / 0.3));
      phase += advance;
      double value = wave(with, phase, t);
      if (with.detune > 0) {
        other += advance * second;
        // Averaging the detuned second voice with the first keeps the sum within the range of one.
        value = (value + wave(with, other, t)) / 2;
      }
      low += smooth * (value - low);
      const double sound = low * level * volume;
      // The remainder carries a release beyond the last frame into the opening of the loop.
      const size_t at = (first + j) % frames_;
      left_[at] += sound * gains.left;
      right_[at] += sound * gains.right;
      if (send > 0) {
        sendLeft_[at] += sound * gains.left * send;
        sendRight_[at] += sound * gains.right * send;
      }
      count1024();
    }
  }

  double noise() {  // −1 … 1
    // The unsigned product is meant to wrap. As the seed starts at 1 for each renderer, a song
    // gets the same noise each time.
    seed_ = seed_ * 6364136223846793005u + 1442695040888963407u;
    return double(seed_ >> 32) / 2147483648.0 - 1;
  }

  void drum(char kind, double from, double length, double volume, double pan) {
    static constexpr std::pair<char, double> LENGTHS[] = {{'k', 0.35}, {'s', 0.25}, {'h', 0.08}, {'o', 0.4},
                                                          {'x', 0.05}, {'u', 0.3},  {'b', 0.12}, {'r', 0.15}};
    const auto known = std::ranges::find(LENGTHS, kind, &std::pair<char, double>::first);
    // Kinds without an entry stay silent. 'w' has none because its length follows the score.
    if (kind != 'w' && known == std::end(LENGTHS)) return;
    const double lasts = kind == 'w' ? 1.3 * length : known->second;
    const Gains gains = gainsOf(pan);
    const size_t first = size_t(from * RATE), count = size_t(lasts * RATE);
    double phase = 0, low = 0, low2 = 0, before = 0;
    for (size_t j = 0; j < count; ++j) {
      // The difference between neighbouring noise values favours high frequencies, which the
      // metallic kinds use.
      const double t = double(j) / RATE, z = noise(), edge = z - before;
      before = z;
      auto fading = [t](double over) { return std::exp(-t / over); };
      double value = 0, right = 0;
      switch (kind) {
        case 'k':
          // The pitch drops quickly from 168 Hz towards 48 Hz. Summing the phase keeps the wave
          // continuous while it falls.
          phase += (48 + 120 * fading(0.025)) / RATE;
          value = std::sin(TURN * phase) * fading(0.11);
          break;
        case 's':
          low += 0.35 * (z - low);
          value = (z - low) * fading(0.07) * 0.8 + std::sin(TURN * 190 * t) * fading(0.04) * 0.5;
          break;
        case 'h':
        case 'o':
        case 'x':
          value = edge * 0.3 * fading(kind == 'h' ? 0.02 : kind == 'o' ? 0.12 : 0.01);
          break;
        case 'u':
          low += 0.5 * (z - low);
          value = low * 0.5 * std::min(1.0, t / 0.008) * fading(0.08);
          break;
        case 'b':
          value = (std::sin(TURN * 1050 * t) + 0.5 * std::sin(TURN * 1650 * t)) * fading(0.025) * 0.5;
          break;
        case 'r':
          value = edge * 0.25 * (t < 0.012 ? t / 0.012 : std::exp(-(t - 0.012) / 0.035));
          break;
        case 'w': {
          // The squared sine swells from 0 to 3 at the middle and back to 0. Separate noise on
          // each side makes it sound wide.
          const double swell = std::sin(std::numbers::pi * t / lasts), loud = 3 * swell * swell;
          low += 0.05 * (z - low);
          low2 += 0.05 * (noise() - low2);
          value = low * loud;
          right = low2 * loud;
          break;
        }
      }
      if (kind != 'w') right = value;
      const size_t at = (first + j) % frames_;
      left_[at] += value * volume * gains.left;
      right_[at] += right * volume * gains.right;
      count1024();
    }
  }

  // Three echoes; the first and the third swap left and right.
  void echo() {
    const size_t delay = size_t(song_.echo.steps * step_ * RATE);
    for (size_t i = 0; i < frames_; ++i) {
      double gain = song_.echo.mix;
      for (size_t tap = 1; tap <= 3; ++tap, gain *= song_.echo.feedback) {
        // Adding three song lengths before subtracting keeps the unsigned value from wrapping
        // below zero, for delays up to one song length.
        const size_t from = (i + 3 * frames_ - tap * delay) % frames_;
        left_[i] += gain * (tap == 2 ? sendLeft_ : sendRight_)[from];
        right_[i] += gain * (tap == 2 ? sendRight_ : sendLeft_)[from];
      }
      if (i % 4096 == 4095) yield_();
    }
    sendLeft_ = {};
    sendRight_ = {};
  }

  host::SoundData mixed() {
    // The small starting value prevents a division by zero for a silent song.
    double peak = 1e-6;
    for (size_t i = 0; i < frames_; ++i) {
      peak = std::max({peak, std::abs(left_[i]), std::abs(right_[i])});
      if (i % 16384 == 16383) yield_();
    }
    // The loudest sample ends up at 55% of full scale, about 18022, whatever the number of parts.
    const double scale = 0.55 / peak * 32767;
    host::SoundData sound{.rate = RATE, .channels = 2};
    sound.samples.resize(2 * frames_);
    for (size_t i = 0; i < frames_; ++i) {
      sound.samples[2 * i] = int16_t(left_[i] * scale);
      sound.samples[2 * i + 1] = int16_t(right_[i] * scale);
      if (i % 8192 == 8191) yield_();
    }
    return sound;
  }

  void count1024() {
    if (++worked_ % 1024 == 0) yield_();
  }

  const Song& song_;
  const std::function<void()> yield_;  // called often, so that the work can be paused
  // Seconds per step: 120 beats a minute with 4 steps each give 0.125. Members are initialised in
  // order of declaration, so `song_` must stay above this.
  const double step_ = 60 / (song_.bpm * song_.stepsPerBeat);
  std::vector<Chord> chords_;
  int total_ = 0;
  size_t frames_ = 0, worked_ = 0;
  std::vector<double> left_, right_, sendLeft_, sendRight_;
  uint64_t seed_ = 1;
};

}  // namespace

// One unfinished rendering. The fiber uses `deadline` and `sound` through `this`, so a job must
// keep its address, and `render` stays last so that it is destroyed before them.
struct ShowcaseMusic::Job {
  double deadline = 0;
  host::SoundData sound;
  base::Fiber render;

  Job(const Song& song, host::Clock& clock)
      : render([this, &song, &clock] {
          sound = SongRenderer(song, [this, &clock] {
                    // Pausing leaves the renderer's buffers and loops as they are; the next
                    // `request` sets a later deadline and continues from here.
                    if (clock.now() >= deadline) base::Fiber::pause();
                  }).run();
        }) {}
};

ShowcaseMusic::ShowcaseMusic(host::Clock& clock) : clock_(clock) {}
ShowcaseMusic::~ShowcaseMusic() = default;

auto ShowcaseMusic::request(std::string_view name, double budget) -> Answer {
  for (const auto& [known, sound] : cached_)
    if (known == name) return {sound, ""};
  if (auto failure = failures_.find(name); failure != failures_.end()) return {nullptr, failure->second};
  const Song* song = songs::find(name);
  if (!song) return {nullptr, "unknown"};

  auto job = jobs_.find(name);
  if (job == jobs_.end()) job = jobs_.emplace(name, std::make_unique<Job>(*song, clock_)).first;
  job->second->deadline = clock_.now() + budget;
  bool going = false;
  // An error thrown while rendering ends the job, and its text answers later requests for that
  // name until `reset`.
  if (const auto ran = guard([&] { going = job->second->render.resume(); }); !ran) {
    jobs_.erase(job);
    return {nullptr, failures_[std::string(name)] = ran.error()};
  }
  if (going) return {nullptr, "pending"};
  auto sound = std::make_shared<const host::SoundData>(std::move(job->second->sound));
  jobs_.erase(job);
  cached_.emplace_back(name, sound);
  // The song that was finished first is dropped, however recently it was asked for. The shared
  // pointer keeps it alive for whoever still holds it.
  if (cached_.size() > MAX_CACHED) cached_.erase(cached_.begin());
  return {sound, ""};
}

// Discards unfinished work only; a finished song stays in the cache.
void ShowcaseMusic::cancel(std::string_view name) {
  if (auto job = jobs_.find(name); job != jobs_.end()) jobs_.erase(job);
}

void ShowcaseMusic::reset() {
  jobs_.clear();
  cached_.clear();
  failures_.clear();
}

}  // namespace box
