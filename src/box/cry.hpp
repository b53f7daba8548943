// `Cry`: the voice of a stored creature, from its own cartridge or, where that is not here, from another one that knows it.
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
    Catalog::Read read;  // "<edition>/…"
    std::function<Ref<Table>()> options;
    sound::ChipAudio& chip;
    host::Audio* audio = nullptr;
  };
  explicit Cry(const Needs& needs);
  ~Cry();

  std::string play(const Value& entry);  // whose voice it is; empty: nothing is heard
  void stop();
  void reset();
  void setSuspended(bool suspended);  // of the device: nothing that was made for a lost one is played again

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
