// `ShowcaseMusic`: synthesises the songs of the storage box as seamless loops. A song takes longer than a frame to make, so it is requested
// repeatedly, and each request does a part of the work.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/clock.hpp"
#include "host/sound_data.hpp"

namespace box {

class ShowcaseMusic {
 public:
  static constexpr int RATE = 22050;
  static constexpr double BUDGET = 0.004;  // seconds of work for each request
  static constexpr size_t MAX_CACHED = 2;

  explicit ShowcaseMusic(host::Clock& clock);
  ~ShowcaseMusic();

  using Sound = std::shared_ptr<const host::SoundData>;
  struct Answer {
    Sound sound;         // null: see `reason`
    std::string reason;  // "pending", "unknown", or the error
  };
  Answer request(std::string_view name, double budget = BUDGET);
  void cancel(std::string_view name);
  void reset();

 private:
  struct Job;
  host::Clock& clock_;
  std::map<std::string, std::unique_ptr<Job>, std::less<>> jobs_;
  std::vector<std::pair<std::string, Sound>> cached_;  // oldest first
  std::map<std::string, std::string, std::less<>> failures_;
};

}  // namespace box
