#include "gen2/creatures/kivrus.hpp"

#include "core/ids/gen2_flags.hpp"

namespace gen2 {

static constexpr int DAYS = 0x0F;  // the low half: days left to infect others; above it the strain, which stays

static bool infectious(const Dez& dez) { return (dez.kivrus & DAYS) != 0; }

// With a chance of one in three a carrier infects its neighbours.
static void spread(Table& party, int count, Random& random) {
  for (int place = 1; place <= count; ++place) {
    Ref<Dez> carrier = Dez::at(party, place);
    if (!carrier || !infectious(*carrier) || random.draw(0, 2) != 0) continue;
    for (int beside : {place + 1, place - 1})
      if (Ref<Dez> neighbour = beside >= 1 && beside <= count ? Dez::at(party, beside) : nullptr; neighbour && neighbour->kivrus == 0) {
        neighbour->kivrus = carrier->kivrus;
        return;
      }
  }
}

void Kivrus::afterBattle(const Table& save, Table& party, Random& random) {
  if (!save.get("engineFlags")[flags::ENGINE_REACHED_R2_CITY].truthy()) return;
  const int count = int(party.length());
  for (int place = 1; place <= count; ++place)
    if (Ref<Dez> dez = Dez::at(party, place); dez && infectious(*dez)) return spread(party, count, random);
  if (count == 0 || random.draw(0, 65535) >= 3) return;
  Ref<Dez> first = Dez::at(party, random.draw(1, count));
  if (!first || first->kivrus != 0) return;  // it has had the virus before
  const int strain = random.draw(1, 15);
  first->kivrus = strain << 4 | (strain % 4 + 1);
}

void Kivrus::days(Table& save, int days) {
  Dez::eachSaveDez(save, [&](Dez& dez) {
    if (infectious(dez)) dez.kivrus = (dez.kivrus & ~DAYS) | std::max(0, (dez.kivrus & DAYS) - std::max(0, days));
  });
}

}  // namespace gen2
