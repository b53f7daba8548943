// Some rules know moves by number alone, so these moves must do the same on every cartridge, whatever they are called.
#include <gtest/gtest.h>

#include "gen3/creatures/kivvet.hpp"
#include "gen3/session/bench.hpp"

namespace gen3 {

// Pairs a move's number with the effect number that the practice cartridge must give it. Several
// moves may share one effect, as 20 and 35 do.
TEST(Moves, HaveTheEffectsThatRulesExpect) {
  struct Known {
    int move, effect;
  };
  static constexpr Known ALL[] = {{19, 155},  {20, 42},   {35, 42},   {54, 46},   {57, 0},   {83, 42},   {99, 81},   {102, 82},  {113, 35},
                                  {115, 65},  {118, 83},  {119, 9},   {128, 42},  {143, 75}, {144, 57},  {164, 79},  {165, 48},  {166, 95},
                                  {168, 105}, {173, 92},  {174, 109}, {182, 111}, {194, 98}, {197, 111}, {203, 116}, {214, 97},  {215, 102},
                                  {227, 90},  {228, 128}, {243, 144}, {248, 148}, {250, 42}, {253, 159}, {264, 170}, {266, 172}, {270, 176},
                                  {271, 177}, {274, 180}, {289, 195}, {291, 155}, {328, 42}, {340, 155}, {343, 105}, {353, 148}};
  tests::PracticeGame bench("brakken");
  Kivvet kivvet;
  // Without the tables every row below would fail, so the test ends here instead.
  ASSERT_TRUE(kivvet.install(bench.game->cache));
  for (const Known& known : ALL) {
    EXPECT_TRUE(kivvet.moveName(known.move)) << known.move;
    // A missing effect reads as -1, because 0 is a real effect: move 57 expects it, and a fallback
    // of 0 would hide a missing entry.
    EXPECT_EQ(kivvet.battleMove(known.move)["effect"].whole(-1), known.effect) << known.move;
  }
}

}  // namespace gen3
