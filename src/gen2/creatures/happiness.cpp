#include "gen2/creatures/happiness.hpp"

namespace gen2 {

namespace {
struct Change {
  int below100, below200, above;
};
}  // namespace

static constexpr Change CHANGES[] = {
    {5, 3, 2},     // GAINLEVEL
    {3, 2, 1},     // GYMBATTLE
    {1, 1, 0},     // USEDXITEM
    {1, 1, 0},     // LEARNMOVE
    {1, 1, 0},     // WALKED
    {-1, -1, -1},  // FAINTED
    {-5, -5, -10}  // BEATENBYSTRONGFOE
};

void Happiness::change(Dez& dez, Reason reason) {
  if (dez.isEgg.value_or(false)) return;  // an egg counts the cycles until it hatches in this field
  const Change& row = CHANGES[reason];
  const int now = dez.happiness;
  dez.happiness = std::clamp(now + (now < 100 ? row.below100 : now < 200 ? row.below200 : row.above), 0, 255);
}

void Happiness::changeParty(Table& party, Reason reason) {
  for (int place = 1; Ref<Dez> dez = Dez::at(party, place); ++place) change(*dez, reason);
}

}  // namespace gen2
