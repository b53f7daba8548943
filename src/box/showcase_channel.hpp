// `ShowcaseChannel`: plays the song of the storage box's current page, one at a time: the last one requested.
#pragma once

#include "box/showcase_music.hpp"
#include "host/audio.hpp"

namespace box {

class ShowcaseChannel {
 public:
  static constexpr const char* SILENT = "Silent";

  struct Needs {
    ShowcaseMusic& music;
    host::Audio* audio = nullptr;
    std::function<bool()> suspended;  // true: the program is in the background
    std::function<double()> volume;   // from the options, 0 to 7
  };
  explicit ShowcaseChannel(const Needs& needs) : needs_(needs) {}
  ~ShowcaseChannel() { stop(); }

  enum class State { Plays, Pending };
  Result<State> ensure(const std::string& track, const std::string& owner);
  void update();  // once a frame, while a page is open
  void stop();
  void setVolume(double level);
  bool asked(std::string_view track, std::string_view owner) const { return track == track_ && owner == owner_; }  // `update` continues it

 private:
  Result<State> start();

  Needs needs_;
  std::string track_, owner_, failure_;  // `track_` empty: idle
  Ref<host::Source> source_;
  std::optional<double> level_;
  bool held_ = false;
};

}  // namespace box
