/*
 * Animates one palette slot of the tileset while the player is in a league room. `start` reads
 * colours and durations from the cartridge's data and adds a frame task; `tick` then advances the
 * effect, and the room's temporary flags decide whether it pulses, pauses or ends on the last
 * palette. `running_` marks the valid effect: once it points elsewhere, the old task ends by
 * itself. `stop` leaves the colours as they are, `reset` puts the tileset's own back.
 */
#include "gen3/field/league_lighting.hpp"

#include <cmath>

#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

// Temporary flags with which the room's scripts control the effect.
enum { PULSES = 2, DARK_AT_FIRST = 3, LIT_FOR_GOOD = 4, STANDS_STILL = 5 };

bool LeagueLighting::flag(int id) const { return field_.game.flags.getFlag(field_.game.session, id); }

bool LeagueLighting::start(std::string_view map) {
  Game& game = field_.game;
  if (!data_) data_ = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/league/lighting.tdat");
  if (!data_) return false;
  // Restores the colours of a previous effect before the new one patches the slot.
  reset();
  auto effect = std::make_shared<Effect>();
  effect->map = map.empty() ? game.map.current : std::string(map);
  effect->set = data_->get(map == "BK_KIVVET_LEAGUE_CHAMPIONS_ROOM" ? "champion" : "e4");
  effect->slot = data_->get("palette_slot").whole(7);
  effect->timer = effect->set["timers"][1].whole();
  if (!effect->set["timers"].table() || effect->timer < 1) return false;  // damaged file: no effect
  // The room keeps its own colours and does not pulse; `tick` waits for the flag that lights it
  // for good.
  if (flag(DARK_AT_FIRST))
    effect->phase = Phase::Cancel;
  else
    apply(*effect, 0);
  running_ = effect;
  field_.addFrameTask([this, effect] { return effect != running_ || tick(*effect); });
  return true;
}

void LeagueLighting::reset() {
  if (running_) restoreColors(*running_);
  stop();
}

auto LeagueLighting::frame() const -> std::optional<Frame> {
  return running_ ? std::optional(Frame{running_->index, running_->phase}) : std::nullopt;
}

void LeagueLighting::apply(Effect& effect, int palette) {
  const Game& game = field_.game;
  const Table* colours = effect.set["pals"][palette + 1].table();
  // The pair is remembered at the first use, so that the colours are later restored in the same
  // tileset even if the map has changed.
  if (effect.pair.empty() && game.map.def) effect.pair = game.map.def->pair;
  if (!colours || effect.pair.empty() || !game.tilesets) return;
  // Widens 5 bits to 8: 31 becomes 255 and 16 becomes 132. Red sits in the lowest bits, then
  // green, then blue.
  auto channel = [](int value) { return uint8_t(std::lround((value & 31) * 255 / 31.0)); };
  std::array<host::Pixel, 16> pixels{};
  for (size_t i = 0; i < pixels.size(); ++i) {
    const int colour = colours->get(int(i) + 1).whole();
    pixels[i] = {channel(colour), channel(colour >> 5), channel(colour >> 10)};
  }
  effect.patched |= game.tilesets->setSlotPalette(effect.pair, effect.slot, pixels);
}

void LeagueLighting::restoreColors(Effect& effect) {
  if (std::exchange(effect.patched, false) && field_.game.tilesets) field_.game.tilesets->resetSlotPalette(effect.pair, effect.slot);
}

bool LeagueLighting::tick(Effect& effect) {
  const Game& game = field_.game;
  if (game.map.current != effect.map) {
    // Clears `running_`, but the frame task's own pointer keeps `effect` valid until this returns.
    reset();
    return true;
  }
  if (effect.phase == Phase::Cancel && flag(LIT_FOR_GOOD)) {
    apply(effect, int(effect.set["pals"].table() ? effect.set["pals"].table()->length() : 0) - 1);
    effect.phase = Phase::Held;
  }
  if (effect.phase != Phase::Run) return false;
  const bool covered = game.fade && game.fade->isActive();
  // The countdown comes last in the condition, so it stands still during a fade, a battle or a
  // pause and later goes on where it was.
  if (covered || field_.battles->isActive() || !flag(PULSES) || flag(STANDS_STILL) || --effect.timer > 0) return false;
  const Value timers = effect.set["timers"];
  // `index` counts from 0, the lists from 1. With 4 timers, index 3 is followed by 0, which reads
  // entry 1.
  effect.index = (effect.index + 1) % std::max(int(timers.table()->length()), 1);
  effect.timer = std::max(timers[effect.index + 1].whole(), 1);
  apply(effect, effect.index);
  return false;
}

}  // namespace gen3
