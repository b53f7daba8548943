#include "core/fixed_step.hpp"

namespace core {

static double floorMod(double value, double by) { return value - by * std::floor(value / by); }

void FixedStep::init(std::function<void(double)> callback) {
  callback_ = std::move(callback);
  accum_ = 0;
  remembered_ = 0;
  phasedFor_.reset();
  suppressCatchup_ = frameBreak_ = false;
}

double FixedStep::setHz(double hz) {
  if (!(hz > 0) || !std::isfinite(hz)) hz = 60;
  STEP = 1 / hz;
  phasedFor_.reset();
  return hz;
}

void FixedStep::discardCatchup() {
  accum_ = 0;
  suppressCatchup_ = true;
}

double FixedStep::catchupLimit(double speed, double dt) const {
  if (!(speed >= 1)) speed = 1;
  if (!(dt >= STEP && dt <= smoothMax())) dt = STEP;
  return std::max(speed * dt * 1.5, 2 * STEP);
}

// Timers jitter, displays do not: frame times become whole refresh periods, or else a short mean.
double FixedStep::steadied(double dt) {
  if (refreshPeriod && dt > 0) {
    double frames = std::floor(dt / *refreshPeriod + 0.5), snapped = frames * *refreshPeriod;
    if (frames >= 1 && snapped <= smoothMax() && std::fabs(snapped - dt) < *refreshPeriod / 4) {
      remembered_ = 0;
      return snapped;
    }
  }
  if (!(dt > 0 && dt <= smoothMax())) {
    remembered_ = 0;
    return dt;
  }
  if (remembered_ == history_.size()) {
    std::copy(history_.begin() + 1, history_.end(), history_.begin());
    --remembered_;
  }
  history_[remembered_++] = dt;
  double sum = 0;
  for (size_t i = 0; i < remembered_; ++i) sum += history_[i];
  return sum / double(remembered_);
}

double FixedStep::phaseOffset(double period) const {
  constexpr size_t PROBE = 600;
  std::array<double, PROBE> phases;
  std::array<int64_t, PROBE> met;
  size_t count = 0;
  double owed = 0;
  while (count < PROBE) {
    owed += period;
    while (owed >= STEP - 0.02 * STEP) owed -= STEP;
    auto rounded = int64_t(std::floor(owed / STEP * 1000000 + 0.5));
    if (std::find(met.begin(), met.begin() + count, rounded) != met.begin() + count) break;
    met[count] = rounded;
    phases[count++] = owed;
  }
  std::sort(phases.begin(), phases.begin() + count);
  double widest = 0, centre = 0;
  for (size_t i = 0; i < count; ++i) {
    double gap = (i + 1 < count ? phases[i + 1] : phases[0] + STEP) - phases[i];
    if (gap > widest) {
      widest = gap;
      centre = phases[i] + gap / 2;
    }
  }
  return floorMod(STEP - centre, STEP);
}

// Fast-forward leaves a quarter of the frame to drawing; what a slow machine cannot do is dropped.
double FixedStep::deadline(double frame) {
  double base = refreshPeriod.value_or(STEP);
  return clock_.now() + 0.75 * std::clamp(frame, base, std::max(base, 2 * STEP));
}

void FixedStep::update(double dt, double speed) {
  frameBreak_ = false;
  if (std::exchange(suppressCatchup_, false)) {
    remembered_ = 0;
    accum_ = STEP / 2;
    callback_(STEP);
    frameBreak_ = false;
    return;
  }
  if (!(speed >= 1)) speed = 1;
  dt = std::min(dt, MAX_ACCUM);
  double frame = dt;
  dt = steadied(dt);
  if (refreshPeriod && refreshPeriod != phasedFor_) {
    phasedFor_ = refreshPeriod;
    accum_ = STEP * std::floor(accum_ / STEP) + phaseOffset(*refreshPeriod);
  }
  accum_ = std::min(accum_ + dt * speed, maxAccum);
  std::optional<double> until;
  if (speed > 1) until = deadline(frame);
  while (due()) {
    accum_ -= STEP;
    callback_(STEP);
    if (std::exchange(frameBreak_, false) || (until && due() && clock_.now() >= *until)) {
      accum_ = floorMod(accum_, STEP);
      return;
    }
  }
}

}  // namespace core
