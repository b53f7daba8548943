/*
 * Draws from the three streams, seeds them for a new game and carries their seeds through the
 * session's table, so that a restored game continues the same sequences.
 */
#include "gen3/session/rng.hpp"

#include <charconv>

#include "gen3/session/gen3_session.hpp"

namespace gen3 {

// A `high` below `low` counts as equal to it and yields `low`.
int GbaRandom::draw(int low, int high) { return low + int(next() % uint32_t(std::max(0, high - low) + 1)); }

bool GbaRandom::restore(std::string_view state) {
  uint32_t read = 0;
  auto [end, error] = std::from_chars(state.data(), state.data() + state.size(), read);
  // The whole text must be one number that fits; otherwise the seed stays as it was.
  if (error != std::errc() || end != state.data() + state.size()) return false;
  seed = read;
  return true;
}

uint32_t Rng::Random32() {
  // A statement of its own fixes the order of the draws, which the operands of `|` would leave
  // open.
  const uint32_t low = main.next();
  return low | uint32_t(main.next()) << 16;
}

void Rng::perturb(int64_t clock) {
  for (int64_t draws = clock & 31; draws > 0; --draws) main.next();
}

uint32_t Rng::seedNewGame(uint32_t seed) {
  main.seed = second.seed = encounter.seed = seed;
  const uint32_t id = Random32();
  second.seed ^= id;  // from here on the streams differ
  encounter.seed ^= ~id;
  return id;
}

void Rng::captureToSession(Gen3Session& session) const {
  session.rng = table({{"main", main.seed}, {"second", second.seed}, {"encounter", encounter.seed}});
}

bool Rng::restoreFromSession(const Gen3Session& session) {
  if (!session.rng || !session.rng->get("main").isNumber()) return false;
  // Clamped first, because converting a double outside the integer's range is undefined.
  auto seed = [&](const char* stream) { return uint32_t(int64_t(std::clamp(session.rng->get(stream).number(), 0.0, 4294967295.0))); };
  main.seed = seed("main");
  second.seed = seed("second");
  encounter.seed = seed("encounter");
  return true;
}

}  // namespace gen3
