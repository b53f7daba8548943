// The music worker: a thread that renders the song some buffers ahead, and fanfares when they are asked for. It talks to the main thread by
// messages of plain data alone, reads no files, and keeps nothing that a later message does not set anew.
#pragma once

#include <variant>

#include "gen3/audio/m4a_player.hpp"
#include "host/threads.hpp"

namespace gen3::m4a {

struct InstallPack {
  std::shared_ptr<const Pack> pack;
};
struct PlaySong {
  int id, epoch;
};
struct StopSong {};
struct StopAt {  // the song is to go on from this frame once it is resumed
  int64_t at;
  int epoch;
};
struct Resume {};
struct Mix {
  bool mono;
};
struct DropFanfares {};
struct BakeFanfare {
  int id;
};
struct Quit {};
using Command = std::variant<InstallPack, PlaySong, StopSong, StopAt, Resume, Mix, DropFanfares, BakeFanfare, Quit>;

struct SongBuffer {
  host::SoundData data;
  int64_t at;             // frames since the song's start
  int songNumber, epoch;  // song, and the message it answers
};
struct Fanfare {
  int id;
  std::shared_ptr<const host::SoundData> data;
  std::shared_ptr<const Pack> pack;
  bool mono;
};
struct Failure {
  std::string error;
};

struct Channels {
  host::Channel<Command> commands;
  host::Channel<SongBuffer> out;
  host::Channel<Fanfare> fanfares;
  host::Channel<Failure> status;
};

// How long a fanfare is rendered: at most as long as it holds the music, and some seconds for its last note.
double fanfareSeconds(const Pack& pack, int id);

class Worker {
 public:
  static constexpr size_t LOOKAHEAD = 8;

  explicit Worker(Channels& channels) : channels_(channels) {}
  void run();   // until it is told to quit
  bool step();  // handles its messages, then renders one thing; false: there was nothing to render
  bool quit() const { return quit_; }

 private:
  static constexpr int64_t SNAPSHOT_INTERVAL = SAMPLE_RATE / 2;
  static constexpr size_t MAX_SNAPSHOTS = 4;

  void handle(InstallPack& command);
  void handle(PlaySong& command);
  void handle(StopSong& command);
  void handle(StopAt& command);
  void handle(Resume& command);
  void handle(Mix& command);
  void handle(DropFanfares& command);
  void handle(BakeFanfare& command);
  void handle(Quit& command);
  bool songWaits() const { return playing_ && !paused_ && !slot_.player.finished(); }
  void renderSong();
  void renderFanfare();
  void saveSnapshot();
  bool guarded(FunctionRef<void()> work);

  Channels& channels_;
  std::shared_ptr<const Pack> pack_;
  Slot slot_;
  std::deque<Player> snapshots_;  // earlier places of the song, oldest first
  int epoch_ = 0;
  bool playing_ = false, paused_ = false, quit_ = false;
  std::deque<int> fanfares_;
};

}  // namespace gen3::m4a
