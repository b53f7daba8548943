/*
 * Keeps one looping stage song in step with the page that asked for it. `ensure` records track and
 * owner, and `start` asks for the sound, which may stay pending over many calls; `update` repeats
 * `start` until a source exists and then pauses or resumes it with the program.
 */
#include "box/showcase_channel.hpp"

#include <algorithm>

namespace box {

static constexpr const char* NO_AUDIO = "Audio is unavailable.";

auto ShowcaseChannel::ensure(const std::string& track, const std::string& owner) -> Result<State> {
  // A new owner of the same track takes over a song that has no source yet; stopping would throw
  // away its rendering progress.
  if (track == track_ && owner != owner_ && !source_) owner_ = owner;
  if (track != track_ || owner != owner_) {
    stop();
    if (track != SILENT && !needs_.audio) return fail(NO_AUDIO);
    track_ = track;
    owner_ = owner;
  }
  return start();
}

auto ShowcaseChannel::start() -> Result<State> {
  if (source_ || track_.empty() || track_ == SILENT) return State::Plays;
  // The stored reason keeps `update` from retrying a failed track every frame; `stop` clears it.
  if (!failure_.empty()) return fail(failure_);
  if (needs_.suspended()) return State::Pending;
  const auto [sound, reason] = needs_.music.request(track_);
  if (reason == "pending") return State::Pending;
  if (!sound) return fail(failure_ = "Choose a stage music track.");
  source_ = needs_.audio->newSource(sound);
  if (!source_) return fail(failure_ = NO_AUDIO);
  held_ = false;
  if (!level_) level_ = std::clamp(needs_.volume(), 0.0, 7.0);
  source_->setVolume(*level_ / 7);
  source_->setLooping(true);
  if (source_->play()) return State::Plays;
  stop();
  return fail(NO_AUDIO);
}

void ShowcaseChannel::update() {
  if (!source_) {
    start();
    return;
  }
  const bool suspended = needs_.suspended();
  if (suspended == held_) return;
  held_ = suspended;
  if (held_)
    source_->pause();
  else
    source_->play();
}

void ShowcaseChannel::stop() {
  if (source_)
    source_->stop();
  else if (!track_.empty())
    needs_.music.cancel(track_);
  source_ = nullptr;
  track_.clear();
  owner_.clear();
  failure_.clear();
  held_ = false;
}

void ShowcaseChannel::setVolume(double level) {
  level_ = std::clamp(level, 0.0, 7.0);
  if (source_) source_->setVolume(*level_ / 7);
}

}  // namespace box
