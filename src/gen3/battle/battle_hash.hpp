// `BattleHash`: what linked machines compare after each turn, to notice when their battles differ: digests of all that the rules read, as
// the machine of the first seat sees it, and the number of random draws so far.
#pragma once

#include "gen3/battle/state.hpp"
#include "gen3/session/rng.hpp"

namespace gen3 {

// The random source of a linked battle. It counts its draws, so that one too many is noticed.
class CountedRandom final : public Random {
 public:
  explicit CountedRandom(uint32_t seed) : source_(seed) {}
  int draw(int low, int high) override {
    ++drawn;
    return source_.draw(low, high);
  }
  std::string state() const override { return source_.state(); }
  bool restore(std::string_view state) override { return source_.restore(state); }

  uint32_t drawn = 0;

 private:
  GbaRandom source_;
};

std::string fnv(std::string_view text);  // eight hexadecimal digits

struct BattleHash {
  static constexpr std::array<std::string_view, 5> PARTS{"actives", "volatile", "bench", "field", "rng"};
  std::array<std::string, 5> parts;
  std::array<std::string, 4> raw;  // the texts behind the first four digests, to find out where two machines differ

  static BattleHash of(const Gen3BattleState& st, uint32_t drawn);
  std::string value() const;
};

}  // namespace gen3
