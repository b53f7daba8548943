// `ShowcaseChannel`: the one song that the pages of the storage box play: the one asked for last.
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
    std::function<bool()> suspended;  // the program is in the background
    std::function<double()> volume;   // as the options have it, 0 to 7
  };
  explicit ShowcaseChannel(const Needs& needs) : needs_(needs) {}
  ~ShowcaseChannel() { stop(); }

  enum class State { Plays, Pending };
  Result<State> ensure(const std::string& track, const std::string& owner);
  void update();  // once a frame, while a page is open
  void stop();
  void setVolume(double level);
  bool asked(std::string_view track, std::string_view owner) const { return track == track_ && owner == owner_; }  // it goes on by `update`

 private:
  Result<State> start();

  Needs needs_;
  std::string track_, owner_, failure_;  // no track: idle
  Ref<host::Source> source_;
  std::optional<double> level_;
  bool held_ = false;
};

}  // namespace box
