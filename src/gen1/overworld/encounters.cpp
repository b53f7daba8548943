/*
 * Draws against the area's rate first, and for a slot only if that succeeds.
 */
#include "gen1/overworld/encounters.hpp"

namespace gen1 {

std::optional<Wild> Encounters::slot(const Value& slots, Random& random) {
  const Table* rows = slots.table();
  if (!rows || rows->length() == 0) return {};
  int drawn = random.draw(0, 255);
  // With totals of 51 and 102, a draw of 51 fails the first row and takes the second.
  for (int i = 1; i <= int(rows->length()); ++i)
    if (const Value& row = rows->get(i); drawn < row["chance"].whole())
      return Wild{std::string(row["species"].text()), row["level"].whole(1)};
  return {};
}

std::optional<Wild> Encounters::roll(const Value& area, Random& random, int lowest) {
  int rate = area["rate"].whole();
  if (rate <= 0 || random.draw(0, 255) >= rate) return {};
  auto wild = slot(area["slots"], random);
  // A creature that is too weak is not drawn again; the encounter is lost.
  return wild && wild->level >= lowest ? wild : std::nullopt;
}

}  // namespace gen1
