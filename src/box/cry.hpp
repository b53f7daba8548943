// `Cry`: plays the cry of a stored creature, from its own edition or, if that is not imported, from another one that has the species.
#pragma once

#include <deque>
#include <map>
#include <memory>

#include "box/catalog.hpp"
#include "core/game_version.hpp"
#include "host/audio.hpp"

namespace gen3::m4a {
struct Pack;
}
namespace sound {
class ChipAudio;
}

namespace box {

class Cry {
 public:
  static constexpr size_t MAX_PACKS = 2, MAX_SOURCES = 24;

  struct Needs {
    Catalog& catalog;
    Catalog::Read read;  // path "<edition>/…"
    std::function<Ref<Table>()> options;
    sound::ChipAudio& chip;
    host::Audio* audio = nullptr;
  };
  explicit Cry(const Needs& needs);
  ~Cry();

  std::string play(const Value& entry);  // the edition whose cry plays; empty: none
  void stop();
  void reset();
  void setSuspended(bool suspended);  // suspends the audio device; sources of the lost device are dropped

 private:
  struct Pack {
    Ref<Table> chip;  // generations 1 and 2
    std::shared_ptr<const gen3::m4a::Pack> sampled;
  };
  const Pack& pack(std::string_view edition);
  Ref<host::Source> make(const core::Edition& edition, const Value& species);
  Ref<host::Source> sampled(const core::Edition& edition, const Value& species);
  Ref<host::Source> follower(const core::Edition& edition);
  Ref<host::Source> source(const core::Edition& edition, const Value& species);

  Needs needs_;
  std::deque<std::pair<std::string, Pack>> packs_;
  std::map<std::string, Ref<host::Source>> sources_;
  Ref<host::Source> playing_;
  bool suspended_ = false;
};

}  // namespace box
