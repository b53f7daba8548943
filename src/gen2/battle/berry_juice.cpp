/*
 * After a battle, the first matching holder in the party may have its berry replaced, given a
 * story flag and a random draw.
 */
#include "gen2/battle/berry_juice.hpp"

#include "core/ids/gen2_flags.hpp"
#include "core/ids/gen2_items.hpp"

namespace gen2 {

static constexpr int ROLL_LIMIT = 16;  // of 256

std::optional<int> BerryJuice::convertAfterBattle(const Value& data, const Table& save, Table& party, Random& random) {
  // Draws 0 to 15 pass, 1 in 16. Without the flag nothing is drawn.
  if (!save.get("engineFlags")[flags::ENGINE_REACHED_R2_CITY].is(true) || random.draw(0, 255) >= ROLL_LIMIT) return {};
  const Value species = data["gen2Constants"]["berryJuiceSpecies"];
  for (int place = 1; Ref<Dez> dez = Dez::at(party, place); ++place) {
    if (!(species == dez->species) || dez->item != items::BERRY) continue;
    dez->item = items::BERRY_JUICE;
    return place;
  }
  return {};
}

}  // namespace gen2
