/*
 * Gives whole numbers within a range from one of two sources: a generator computed from a 64-bit
 * seed, or a list of prepared draws. Both write their position as text, and `restore` parses that
 * text completely into local variables before it touches the source. Any change to the arithmetic
 * changes what a seed or a saved state yields.
 */
#include "base/random.hpp"

#include <bit>
#include <charconv>
#include <random>
#include <stdexcept>

namespace base {

SeededRandom::SeededRandom(uint64_t seed) {
  for (uint64_t& word : s_) {  // splitmix64 spreads a small seed over the whole state
    seed += 0x9E3779B97F4A7C15u;
    uint64_t z = (seed ^ (seed >> 30)) * 0xBF58476D1CE4E5B9u;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
    word = z ^ (z >> 31);
  }
}

uint64_t SeededRandom::next() {  // xoshiro256**
  uint64_t result = std::rotl(s_[1] * 5, 7) * 9, t = s_[1] << 17;
  s_[2] ^= s_[0];
  s_[3] ^= s_[1];
  s_[1] ^= s_[2];
  s_[0] ^= s_[3];
  s_[2] ^= t;
  s_[3] = std::rotl(s_[3], 45);
  return result;
}

int SeededRandom::draw(int low, int high) {
  // An empty or one-value range uses up no step of the generator.
  if (high <= low) return low;
  // Worked out in 64 bits, since `high - low` can exceed an int. For 1 to 6 the range is 6 and
  // `limit` becomes 2^64 - 4, a multiple of 6.
  uint64_t range = uint64_t(int64_t(high) - low) + 1, limit = ~uint64_t(0) - ~uint64_t(0) % range;
  uint64_t n;
  do {
    n = next();
  } while (n >= limit);  // values above the last full range would favour low numbers: draw again
  return static_cast<int>(low + int64_t(n % range));
}

std::string SeededRandom::state() const {
  std::string text;
  char buffer[20];
  for (uint64_t word : s_) {
    std::string_view hex(buffer, std::to_chars(buffer, buffer + sizeof buffer, word, 16).ptr - buffer);
    // Padding to 16 digits gives each word a fixed place, by which `restore` cuts the text.
    text.append(16 - hex.size(), '0').append(hex);
  }
  return text;
}

bool SeededRandom::restore(std::string_view state) {
  if (state.size() != 64) return false;
  uint64_t words[4];
  for (int i = 0; i < 4; ++i) {
    const char *from = state.data() + 16 * i, *to = from + 16;
    if (auto [end, error] = std::from_chars(from, to, words[i], 16); end != to || error != std::errc{}) return false;
  }
  if (!(words[0] | words[1] | words[2] | words[3])) return false;  // a state of zeros would give nothing but zeros
  std::copy(words, words + 4, s_);
  return true;
}

int ScriptedRandom::draw(int low, int high) {
  if (draws_.empty()) throw std::logic_error("no draw left for " + std::to_string(low) + "…" + std::to_string(high));
  int n = draws_.front();
  // Checked before the draw is removed, so a failed call leaves the list unchanged.
  if (n < low || n > high)
    throw std::logic_error("draw " + std::to_string(n) + " outside " + std::to_string(low) + "…" + std::to_string(high));
  draws_.pop_front();
  return n;
}

std::string ScriptedRandom::state() const {
  std::string text = "draws";
  for (int n : draws_) text += " " + std::to_string(n);
  return text;
}

bool ScriptedRandom::restore(std::string_view state) {
  if (!state.starts_with("draws")) return false;
  std::deque<int> draws;
  for (const char *at = state.data() + 5, *end = state.data() + state.size(); at < end;) {
    int n = 0;
    auto [behind, error] = std::from_chars(at + 1, end, n);
    if (*at != ' ' || error != std::errc{}) return false;
    draws.push_back(n);
    at = behind;
  }
  draws_ = std::move(draws);
  return true;
}

uint64_t seedFromClock() {
  // No clock is read: two outputs of the random device form the upper and lower half.
  std::random_device device;
  return uint64_t(device()) << 32 | device();
}

}  // namespace base
