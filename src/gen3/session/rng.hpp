// Chance of a generation-3 game: the handheld's generator in three streams, so that draws from one do not change the others. What only
// shows draws from the process's own chance (`Game::cosmetic`), never from here: link play depends on every draw.
#pragma once

#include "base/object.hpp"
#include "base/random.hpp"

namespace gen3 {

struct Gen3Session;

class GbaRandom final : public Random {
 public:
  explicit GbaRandom(uint32_t seed = 0) : seed(seed) {}
  uint16_t next() { return uint16_t((seed = seed * 0x41C64E6D + 0x6073) >> 16); }
  int draw(int low, int high) override;  // one draw, also where there is no choice
  std::string state() const override { return std::to_string(seed); }
  bool restore(std::string_view state) override;

  uint32_t seed;
};

struct Rng {
  GbaRandom main, second, encounter;

  uint16_t Random() { return main.next(); }
  uint32_t Random32();  // the lower half is drawn first
  uint16_t Random2() { return second.next(); }
  void SeedRng2(uint32_t seed) { second.seed = seed; }
  uint16_t WildEncounterRandom() { return encounter.next(); }
  int compat(int low, int high) { return main.draw(low, high); }
  uint16_t compat() { return main.next(); }

  void step() { main.next(); }          // once a logic step
  void perturb(int64_t clock);          // up to 31 draws, as the clock has it
  uint32_t seedNewGame(uint32_t seed);  // → both halves of the new trainer's id
  void captureToSession(Gen3Session& session) const;
  bool restoreFromSession(const Gen3Session& session);  // false: none stored, and nothing changed
};

}  // namespace gen3
