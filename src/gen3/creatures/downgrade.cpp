/*
 * Turns foes and the player's party into tables for a generation 2 battle and brings spent PP back
 * afterwards. `moveToHost` and `speciesToHost` translate single values, and `foePayload` and
 * `playerBattleView` build their tables with them. After the battle `writebackPlayerPp` takes the
 * rows from `replaced` and the party that fought, and stores the original move and its PP in the
 * overlay. The next `playerBattleView` has to be given that overlay, since it takes precedence
 * over the creature's own move.
 */
#include "gen3/creatures/downgrade.hpp"

#include "gen3/creatures/creature.hpp"

namespace gen3 {

// These moves are given by name, since a mod may have added them to the other generation.
Value Downgrade::moveToHost(const Value& move) {
  static constexpr std::pair<int, const char*> NAMES[] = {
      {291, "DIVE"},        {338, "FRENZY_PLANT"}, {339, "BULK_UP"},     {340, "BOUNCE"},      {341, "MUD_SHOT"},     {342, "POISON_TAIL"},
      {344, "VOLT_TACKLE"}, {345, "MAGICAL_LEAF"}, {347, "CALM_MIND"},   {348, "LEAF_BLADE"},  {349, "DRAGON_DANCE"}, {350, "ROCK_BLAST"},
      {351, "SHOCK_WAVE"},  {352, "WATER_PULSE"},  {353, "DOOM_DESIRE"}, {354, "PSYCHO_BOOST"}};
  // No move stays an empty slot rather than becoming STRUGGLE, which stands in for moves that
  // can't be translated.
  if (move.isNone() || move == 0) return {};
  if (move.isText()) return move;
  if (!move.isNumber()) return "STRUGGLE";
  for (const auto& [number, name] : NAMES)
    if (move == number) return name;
  // 33 stays 33, while 300, above `LAST` and not in `NAMES`, becomes STRUGGLE.
  return move.number() >= 1 && move.number() <= LAST ? move : Value("STRUGGLE");
}

Value Downgrade::speciesToHost(const Value& species) {
  // Digits in a text count as a number: "25" gives 25, and "300" gives none. `atoi` returns 0 for
  // a name, which then passes through as it is.
  const int number = species.isNumber() ? species.whole() : std::atoi(std::string(species.text()).c_str());
  if (number >= 1 && number <= LAST) return number;
  return species.isText() && !number ? species : Value();
}

Ref<Table> Downgrade::foePayload(const Value& foe) {
  const Value species = speciesToHost(foe["species"].isNone() ? foe["id"] : foe["species"]);
  if (species.isNone()) return nullptr;
  auto moves = table();
  for (int slot = 1; slot <= Creature::MOVES; ++slot) moves->set(slot, moveToHost(foe["moves"][slot]));
  return table({{"species", species},
                {"level", foe["level"].whole(5)},
                {"moves", moves},
                {"item", foe["item"]},
                {"dvs", foe["dvs"]},
                {"gender", foe["gender"]}});
}

Downgrade::View Downgrade::playerBattleView(const Value& party, const Value& overlay) {
  View view;
  for (int place = 1; !party[place].isNone(); ++place) {
    const Value own = party[place];
    const auto* record = own.as<Creature>();
    // A place holding neither a creature nor a table still adds a member, so that places in the
    // view match those in the party.
    const Ref<Table> fields = record ? record->toTable() : own.isTable() ? Ref<Table>(own.table()) : table();
    auto member = table(), moves = table(), pp = table();
    // Copying into a new table keeps the player's own record as it was when `moves` and `pp` are
    // set below.
    for (const auto& [field, value] : *fields) member->set(field, value);
    for (int slot = 1; slot <= Creature::MOVES; ++slot) {
      const Value kept = overlay[place][slot], left = own["pp"][slot];
      const bool aside = !kept["kestmarMoveId"].isNone();
      const Value move = aside ? kept["kestmarMoveId"] : own["moves"][slot], there = moveToHost(move);
      if (aside || (!move.isNumber() && !there.isNone() && !(there == move))) view.replaced.push_back({place, slot, move, there});
      moves->set(slot, aside || !there.isNone() ? there : move);
      // For a slot in the overlay its stored PP come first, then the creature's own, then 5.
      pp->set(slot, !aside ? left : !kept["pp"].isNone() ? kept["pp"] : !left.isNone() ? left : Value(5));
    }
    member->set("moves", moves);
    member->set("pp", pp);
    view.party->append(member);
  }
  return view;
}

// --- for mods

static Ref<Table> entry(const Value& list, int place) {  // created if missing
  Value found = list[place];
  if (!found.isTable()) list.table()->set(place, found = table());
  return found.table();
}

static Value writebackPlayerPp(const Value& party, const Value& given, const Value& replaced, const Value& fought) {
  if (!replaced.isTable()) return {};
  Value overlay = given.isTable() ? given : Value(table());
  for (const auto& [n, row] : *replaced.table()) {
    const int place = row["partySlot"].whole(), slot = row["moveSlot"].whole();
    const Value left = fought[place]["pp"][slot], move = row["kestmarMoveId"], own = party[place];
    // Without PP from the battle the slot keeps whatever the overlay held before.
    if (left.isNone()) continue;
    const Ref<Table> kept = entry(entry(overlay, place), slot);
    kept->set("kestmarMoveId", move);
    kept->set("pp", left);
    if (own.isTable()) own.table()->child("pp").set(slot, left);
    if (const auto* dez = own.as<Creature>(); dez && dez->pp) dez->pp->set(slot, left);
    // The original move returns only where the record still holds the fallback, so a different
    // move in that slot isn't overwritten.
    if (Table* moves = own["moves"].table(); moves && moves->get(slot) == row["hostFallbackId"]) moves->set(slot, move);
  }
  return overlay;
}

Ref<Table> Downgrade::lent() {
  return table({{"moveToHost", function([](Args a) -> Results { return moveToHost(argument(a, 0)); })},
                {"speciesToHost", function([](Args a) -> Results { return speciesToHost(argument(a, 0)); })},
                {"stripAbility", function([](Args) { return Results(Value()); })},
                {"foePayload", function([](Args a) -> Results { return Value(foePayload(argument(a, 0))); })},
                {"playerBattleView", function([](Args a) -> Results {
                   const View view = playerBattleView(argument(a, 0), argument(a, 1));
                   auto rows = list();
                   // These four keys are the ones that `writebackPlayerPp` reads, so both have to
                   // change together.
                   for (const auto& [place, slot, own, instead] : view.replaced)
                     rows->append(table({{"partySlot", place}, {"moveSlot", slot}, {"kestmarMoveId", own}, {"hostFallbackId", instead}}));
                   return {Value(view.party), Value(rows)};
                 })},
                {"writebackPlayerPp", function([](Args a) -> Results {
                   return writebackPlayerPp(argument(a, 0), argument(a, 1), argument(a, 2), argument(a, 3));
                 })}});
}

}  // namespace gen3
