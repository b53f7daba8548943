/*
 * Runs the music thread: it takes commands, renders the song ahead in buffers and bakes fanfares.
 * `run` repeats `step`, which handles waiting commands and then does one piece of work, so a new
 * command waits for one piece at most. Commands and rendering share the slot and run on this
 * thread one after the other. Snapshots of the player let a stop go back to an earlier frame.
 */
#include "gen3/audio/m4a_worker.hpp"

#include "base/guard.hpp"

namespace gen3::m4a {

// Lengths are in sixtieths, with four seconds added for the ending: 120 gives 6 seconds. An
// unknown song counts as 160.
double fanfareSeconds(const Pack& pack, int id) {
  auto known = pack.index.fanfares.find(id);
  return (known == pack.index.fanfares.end() ? 160 : known->second) / 60.0 + 4;
}

void Worker::run() {
  while (!quit_) {
    if (step() || quit_) continue;
    // With a full look-ahead the worker waits for a buffer to be taken, which no message tells: look again soon.
    if (auto command = channels_.commands.wait(songWaits() ? 0.005 : 0.5)) std::visit([&](auto& told) { handle(told); }, *command);
  }
}

bool Worker::step() {
  while (auto command = channels_.commands.pop()) std::visit([&](auto& told) { handle(told); }, *command);
  if (quit_) return false;
  // Fanfares go before the song, even when its look-ahead is running low.
  if (!fanfares_.empty()) {
    renderFanfare();
  } else if (songWaits() && channels_.out.count() < LOOKAHEAD) {
    renderSong();
  } else {
    return false;
  }
  return true;
}

// A song that fails falls silent; the thread lives on.
bool Worker::guarded(FunctionRef<void()> work) {
  auto done = guard([&] { work(); });
  if (!done) {
    playing_ = false;
    channels_.status.push({done.error()});
  }
  return done.has_value();
}

void Worker::handle(InstallPack& command) {
  pack_ = std::move(command.pack);
  playing_ = paused_ = false;
  slot_.player = {};
  // Snapshots are players of the old pack, and the waiting fanfares were asked for from it.
  snapshots_.clear();
  fanfares_.clear();
}

void Worker::handle(PlaySong& song) {
  epoch_ = song.epoch;
  paused_ = false;
  snapshots_.clear();
  guarded([&] { playing_ = start(pack_, slot_, song.id); });
}

void Worker::handle(StopSong&) {
  playing_ = false;
  snapshots_.clear();
}

// Goes back to the frame `at`, as rendering may be far ahead of it. With snapshots at 0, 50000 and
// 100000 and a stop at 70000, the last is dropped, the second restored and 20000 frames are
// rendered and thrown away. Without a usable snapshot the song starts over.
void Worker::handle(StopAt& command) {
  epoch_ = command.epoch;
  if (!playing_) return;
  paused_ = true;
  guarded([&] {
    while (!snapshots_.empty() && snapshots_.back().frame() > command.at) snapshots_.pop_back();
    if (!snapshots_.empty())
      slot_.player = snapshots_.back();
    else if (slot_.player.frame() > command.at)
      start(pack_, slot_, slot_.songId);
    std::array<double, BUFFER_SAMPLES> left, right;
    while (!slot_.player.finished() && slot_.player.frame() < command.at) {
      size_t count = size_t(std::min<int64_t>(BUFFER_SAMPLES, command.at - slot_.player.frame()));
      slot_.player.render(std::span(left).first(count), std::span(right).first(count));
    }
  });
}

void Worker::handle(Resume&) { paused_ = false; }
void Worker::handle(Mix& command) { slot_.mono = command.mono; }
void Worker::handle(DropFanfares&) { fanfares_.clear(); }
void Worker::handle(BakeFanfare& command) { fanfares_.push_back(command.id); }
void Worker::handle(Quit&) { quit_ = true; }

void Worker::saveSnapshot() {
  int64_t frame = slot_.player.frame();
  if (!snapshots_.empty() && frame < snapshots_.back().frame() + SNAPSHOT_INTERVAL) return;
  if (snapshots_.size() == MAX_SNAPSHOTS) {
    // Drops the oldest and keeps the rest in order of frames, which the search from the back in
    // `StopAt` needs.
    std::rotate(snapshots_.begin(), snapshots_.begin() + 1, snapshots_.end());
    snapshots_.back() = slot_.player;
  } else {
    snapshots_.push_back(slot_.player);
  }
}

void Worker::renderSong() {
  guarded([&] {
    saveSnapshot();
    int64_t at = slot_.player.frame();
    host::SoundData data = renderBuffered(slot_, BUFFER_SAMPLES);
    // The last buffer is cut to the frames the song still had: 300 frames leave 600 values. An
    // empty one is not sent.
    if (slot_.player.finished()) data.samples.resize(size_t(std::clamp<int64_t>(slot_.player.frame() - at, 0, BUFFER_SAMPLES)) * 2);
    if (!data.samples.empty()) channels_.out.push({std::move(data), at, slot_.songId, epoch_});
  });
}

void Worker::renderFanfare() {
  int id = fanfares_.front();
  // Taken out before the work, so a fanfare that fails is not tried again.
  fanfares_.pop_front();
  guarded([&] {
    if (!pack_) return;
    auto data = bakeSong(pack_, id, fanfareSeconds(*pack_, id), slot_.mono);
    // Pack and `mono` go along to show what the sound was baked with.
    if (data) channels_.fanfares.push({id, std::make_shared<const host::SoundData>(std::move(*data)), pack_, slot_.mono});
  });
}

}  // namespace gen3::m4a
