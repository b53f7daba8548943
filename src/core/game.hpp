// A running edition. Screens, scripts and controllers take `Game&` first. What belongs to it dies with it, in the
// reverse order of the members; no edition ever sees another's tables. Each generation derives its own.
#pragma once

#include "base/random.hpp"
#include "core/caches.hpp"
#include "core/data.hpp"
#include "core/frame_pacing.hpp"
#include "core/game_version.hpp"
#include "core/input.hpp"
#include "core/persistence_fs.hpp"
#include "core/rom_text.hpp"
#include "core/service_owner.hpp"
#include "core/state_stack.hpp"
#include "core/version.hpp"
#include "host/clock.hpp"

namespace host {
class Host;
}
namespace display {
struct Display;
}
namespace render {
class Renderer;
}
namespace sound {
class Sound;
class Music;
}  // namespace sound

namespace core {

// What the shell lends to every game.
struct Services {
  events::Runtime& runtime;
  GameVersion& versions;
  const Version& version;
  CacheReader& cache;
  PersistenceFs& persistence;
  Caches& caches;
  host::Clock& clock;
  Random& chance;
  Pacing& pacing;
  Input& input;
  host::Host* host = nullptr;  // none in a bare run, like all below
  display::Display* display = nullptr;
};

struct Game : ServiceOwner {
  RECORD(Game)
  explicit Game(const Services& services);
  ~Game() override;

  Services services;
  events::Runtime& runtime;

  Data dataset;
  Ref<Table> data;  // the dataset's tables, as mods name them
  Ref<Table> save;  // open: fields that nobody here knows survive
  Ref<Table> options;
  Strings strings;  // the text catalog
  RomText romText;  // the cartridge's own lines
  Ref<Input> input;
  Ref<StateStack> stack;

  // Null where there is none; everybody goes on without.
  render::Renderer* renderer = nullptr;
  sound::Sound* sound = nullptr;
  sound::Music* music = nullptr;

  void load(const LoadOptions&) override {}
  void update(double) override {}
  void draw() override { stack->draw(); }
  void handle(const host::Event&) override {}
  void reset() override;
};

}  // namespace core
