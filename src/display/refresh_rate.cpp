/*
 * Yields one whole rate from two sources: the system's answer, kept for a second, goes before the
 * rate measured from frame times. Both are rounded alike and must lie between 21 and 999 to be
 * passed on.
 */
#include "display/refresh_rate.hpp"

namespace display {

// `samples` must not be empty. Of 31 sorted values it takes those at 7, 15 and 23.
Quartiles Quartiles::of(std::span<double> samples) {
  std::sort(samples.begin(), samples.end());
  auto at = [&](double part) { return samples[size_t(double(samples.size()) * part)]; };
  return {at(0.25), at(0.5), at(0.75)};
}

static int nearest60(int hz) { return (hz + 30) / 60 * 60; }

// Displays report 59.94 and the like; timers are off by a little.
static int quantised(double hz) {
  // The limit of 1e6 keeps the cast in range. 59 and 61 become 60, while 75 stays; without the
  // test for 0, a rate of 1 would become 0.
  int whole = int(std::floor(std::min(hz, 1e6) + 0.5)), sixty = nearest60(whole);
  return sixty != 0 && std::abs(sixty - whole) <= 1 ? sixty : whole;
}

static std::optional<int> plausible(std::optional<int> hz) {
  if (!hz) return {};
  int rate = quantised(*hz);
  return rate > 20 && rate < 1000 ? std::optional(rate) : std::nullopt;
}

std::optional<int> RefreshRate::ask() {
  double now = clock_.now();
  // A missing answer is kept for the second as well.
  if (asked_ && now - *asked_ <= 1) return answer_;
  asked_ = now;
  answer_ = window_.refreshRate();
  if (answer_ && *answer_ <= 0) answer_.reset();
  return answer_;
}

std::optional<int> RefreshRate::queried() { return plausible(ask()); }

std::optional<int> RefreshRate::hz() {
  auto answer = ask();
  // Measurement steps in only when there is no answer, not when the answer is implausible.
  return plausible(answer ? answer : measured_);
}

std::optional<double> RefreshRate::period() {
  auto rate = hz();
  return rate ? std::optional(1.0 / *rate) : std::nullopt;
}

std::optional<int> RefreshRate::mismatch() {
  auto rate = hz();
  return rate && std::abs(nearest60(*rate) - *rate) > 1 ? rate : std::nullopt;
}

bool RefreshRate::sample(double dt) {
  // Written as a negation so that NaN is refused too.
  if (!(dt > 0 && dt <= 0.2)) return false;
  samples_[count_++] = dt;
  if (count_ < samples_.size()) return false;
  count_ = 0;
  Quartiles found = Quartiles::of(samples_);
  if (found.high - found.low > 0.1 * found.median) return false;
  auto rate = quantised(1 / found.median);
  return std::exchange(measured_, rate) != rate;
}

void RefreshRate::reset() {
  asked_.reset();
  answer_.reset();
  measured_.reset();
  count_ = 0;
}

}  // namespace display
