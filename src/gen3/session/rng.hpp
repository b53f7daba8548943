// `Rng`: random numbers of a generation-3 game: the handheld's generator in three independent streams. Link play depends on every number
// drawn here, so use `Game::cosmetic` for mere appearances.
#pragma once

#include "base/object.hpp"
#include "base/random.hpp"

namespace gen3 {

struct Gen3Session;

class GbaRandom final : public Random {
 public:
  explicit GbaRandom(uint32_t seed = 0) : seed(seed) {}
  uint16_t next() { return uint16_t((seed = seed * 0x41C64E6D + 0x6073) >> 16); }
  int draw(int low, int high) override;  // draws one number even if `low` equals `high`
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
  void perturb(int64_t clock);          // skips up to 31 numbers, depending on the clock
  uint32_t seedNewGame(uint32_t seed);  // → the new trainer's id, with the secret id in the upper half
  void captureToSession(Gen3Session& session) const;
  bool restoreFromSession(const Gen3Session& session);  // false: none stored, and nothing changed
};

}  // namespace gen3
