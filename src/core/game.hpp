// `Game`: a running edition. Screens, scripts and controllers take `Game&` first. What belongs to it dies with it, in the reverse order of
// the members; no edition ever sees another's tables. Each generation derives its own.
#pragma once

#include <functional>
#include <map>

#include "base/random.hpp"
#include "core/caches.hpp"
#include "core/data.hpp"
#include "core/frame_pacing.hpp"
#include "core/game_version.hpp"
#include "core/input.hpp"
#include "core/persistence_fs.hpp"
#include "core/rom_text.hpp"
#include "core/screens.hpp"
#include "core/service_owner.hpp"
#include "core/state_stack.hpp"
#include "core/version.hpp"
#include "host/clock.hpp"

namespace host {
class Host;
class System;
}  // namespace host
namespace display {
struct Display;
}
namespace mods {
struct ModHandle;
}
namespace render {
class GameViewport;
class Renderer;
}  // namespace render
namespace save {
class CartStore;
class SaveData;
}  // namespace save
namespace sound {
class ChipAudio;
class Sound;
class Music;
}  // namespace sound

namespace core {

class OptionRows;
class SessionLifecycle;
struct Game;

// `TouchOverlay`: the touch controls on the screen, as games use them.
struct TouchOverlay {
  virtual ~TouchOverlay() = default;
  // A game takes over; null: none runs. `hotkey` is called at the first press and the last release of each action of the skin. `freeRoam`
  // is for games without a stack of screens: whether the player is walking about now.
  virtual void init(Game* game, std::function<void(std::string_view action, bool pressed)> hotkey = {},
                    std::function<bool()> freeRoam = {}) = 0;
  virtual void applyOptions(const Value& options) = 0;
  virtual bool touchpressed(int id, double x, double y) = 0;  // true: it began on a control, which keeps it
  virtual void touchmoved(int id, double x, double y) = 0;
  virtual void touchreleased(int id, double x, double y) = 0;
  virtual void reset() = 0;        // everything held is released
  virtual void noteGamepad() = 0;  // hides until the next touch
  virtual void joystickremoved() = 0;
  virtual void draw() = 0;
};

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
  host::System* system = nullptr;
  save::SaveData* saves = nullptr;  // always there for a game that is loaded
  save::CartStore* carts = nullptr;
  sound::Sound* sound = nullptr;
  sound::Music* music = nullptr;
  sound::ChipAudio* chip = nullptr;
  render::GameViewport* viewport = nullptr;
  TouchOverlay* touch = nullptr;
  SessionLifecycle* lifecycle = nullptr;  // where a game's workers register their end
  const OptionRows* optionRows = nullptr;
  const std::map<std::string, std::function<void(mods::ModHandle&)>, std::less<>>* nativeMods = nullptr;
  std::function<void()> restart{};  // the whole program, with another set of mods
};

struct LinkNet {  // the open connection of link play, set while one is used
  std::function<void()> update, close;
  bool closed = false;
};

struct Game : ServiceOwner {
  RECORD(Game)
  explicit Game(const Services& services);
  ~Game() override;

  Services services;
  events::Runtime& runtime;

  Data dataset;
  Ref<Table> data;  // the dataset's tables, as mods name them
  Ref<Table> save;  // open: unknown fields are kept
  Ref<Table> options;
  Strings strings;  // the text catalog
  RomText romText;  // the cartridge's own lines
  Ref<Input> input;
  Ref<StateStack> stack;
  Screens screens;
  std::string stringBuffer;  // what "{RAM:wStringBuffer}" shows
  int logicStep = 0;         // steps since the game was made; animations that move with the logic count them
  int64_t sessionStartedAt = 0;
  Value linkSession;  // present while a link runs: speed 1, or the number that it holds
  std::shared_ptr<LinkNet> linkNet;
  virtual double logicSpeed() { return 1; }  // logic steps in the time of one at normal speed; waits for sounds take that many more
  virtual void writeOptions() {}
  virtual void restartWithMods() {}

  // Null in a bare run: callers must do without.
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
