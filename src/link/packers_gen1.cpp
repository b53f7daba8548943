/*
 * Writes generation 1 creatures as plain tables and rebuilds them from such tables on the
 * receiving side. Genes, stat experience and moves travel as lists by position, so `packOne` and
 * `unpackOne` must keep the same order. Unpacking looks up species and moves in the local dataset,
 * computes the stats itself and stops at the first value out of range. `unpackGen1` adds the rules
 * for the party as a whole.
 */
#include "creatures/growth.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "link/link.hpp"
#include "link/packers.hpp"

namespace links {

using creatures::Dvs, creatures::MoveSlot, creatures::Stats;
static constexpr const char* DV_KEYS[] = {"attack", "defense", "speed", "special"};

Value packOne(const creatures::Creature& dez) {
  auto dvs = list(), effort = list(), moves = list();
  for (const char* gene : DV_KEYS) dvs->append(dez.dvs->get(gene));
  for (std::string_view stat : Stats::KEYS) effort->append(dez.statExp ? dez.statExp->get(stat) : Value(0));
  // Each move is a list of id, PP and PP Ups, which `unpackOne` reads as places 1, 2 and 3.
  for (int place = 1; const MoveSlot* move = dez.move(place); ++place) moves->append(list({move->id, move->pp, move->ppUps.value_or(0)}));
  auto entry = table({{"species", dez.species}, {"level", dez.level}, {"exp", dez.exp}, {"hp", dez.hp}, {"dvs", dvs}});
  entry->set("statExp", effort);
  entry->set("moves", moves);
  if (dez.nickname) entry->set("nickname", *dez.nickname);
  if (dez.status) entry->set("status", *dez.status);
  if (dez.sleepTurns) entry->set("sleepTurns", *dez.sleepTurns);
  if (dez.ot) entry->set("ot", *dez.ot);
  if (dez.otId) entry->set("otId", *dez.otId);
  if (const Value rate = dez.get("catchRate"); !rate.isNone()) entry->set("catchRate", rate);  // becomes its held item in generation 2
  return entry;
}

Value packGen1(const Table& party) {
  auto packed = list();
  for (size_t i = 1; i <= party.length(); ++i) packed->append(packOne(*party.get(double(i)).as<creatures::Creature>()));
  return packed;
}

// A name passes only if `plainName` leaves it unchanged; it is refused rather than shortened or
// cleaned.
bool isName(const Value& name, size_t most) { return name.isText() && !name.text().empty() && plainName(name.text(), most) == name.text(); }

Result<Ref<creatures::Creature>> unpackOne(const Value& entry, const Value& data) {
  const Value species = data["kivvet"][entry["species"].text()];
  if (!species["baseStats"].isTable()) return fail("species");
  if (!within(entry["level"], 1, 100)) return fail("level");
  auto dez = make<creatures::Creature>();
  dez->species = entry["species"].text();
  dez->level = entry["level"].whole();
  const std::string_view rate = species["growthRate"].text();
  const int least = creatures::Growth::expForLevel(rate, dez->level, data["growth_rates"]);
  // The experience must lie between this level's threshold and one below the next. At level 100
  // there is no next level, so only the exact threshold passes.
  const int most = dez->level == 100 ? least : creatures::Growth::expForLevel(rate, dez->level + 1, data["growth_rates"]) - 1;
  // Ordered by `min` and `max`, so that the range is not empty if a growth curve puts the next
  // threshold lower.
  if (!within(entry["exp"], std::min(least, most), std::max(least, most))) return fail("level");
  dez->exp = entry["exp"].whole();

  dez->dvs = make<Dvs>();
  int hp = 0;
  for (int i = 0; i < 4; ++i) {
    const Value gene = entry["dvs"][i + 1];
    if (!within(gene, 0, 15)) return fail("genes");
    dez->dvs->set(DV_KEYS[i], gene);
    // The HP gene is not sent but built from the lowest bits of the four others, attack first: 15,
    // 10, 9 and 4 give the bits 1, 0, 1, 0, so 10.
    hp = hp * 2 + (gene.whole() & 1);
  }
  dez->dvs->hp = hp;
  dez->statExp = make<Stats>();
  for (int i = 0; i < 5; ++i) {
    if (!within(entry["statExp"][i + 1], 0, 65535)) return fail("genes");
    dez->statExp->set(Stats::KEYS[i], entry["statExp"][i + 1]);
  }
  // Needs the genes and stat experience set above. The HP check below uses this computed maximum,
  // not one from the sender.
  dez->stats = Stats::calc(species, dez->level, dez->dvs, dez->statExp);
  if (!within(entry["hp"], 0, dez->stats->hp)) return fail("hp");
  dez->hp = entry["hp"].whole();

  dez->moves = list();
  for (int place = 1; entry["moves"][place].isTable(); ++place) {
    const Value move = entry["moves"][place];
    // A fifth move is refused, not ignored, and so is an id that the dataset lacks.
    if (place > 4 || data["moves"][move[1].text()].isNone()) return fail("moves");
    Ref<MoveSlot> slot = gen1::Kivvet::newMove(data, move[1].text());
    if (!within(move[3], 0, 3)) return fail("pp");
    // Set before the PP check, because `maxPP` gets the slot with its PP Ups.
    if (move[3].whole() > 0) slot->ppUps = move[3].whole();
    if (!within(move[2], 0, gen1::Kivvet::maxPP(data, *slot))) return fail("pp");
    slot->pp = move[2].whole();
    dez->moves->append(slot);
  }
  if (dez->moves->length() == 0) return fail("moves");
  if (const Value status = entry["status"]; status.isText()) {
    static constexpr std::string_view KNOWN[] = {"SLP", "FRZ", "PSN", "BRN", "PAR"};
    if (std::ranges::find(KNOWN, status.text()) == std::end(KNOWN)) return fail("status");
    dez->status = status.text();
    // Sleep needs a counter: a missing one becomes 1, and others are brought into 1 to 7 instead
    // of being refused.
    if (status == "SLP") dez->sleepTurns = std::clamp(entry["sleepTurns"].whole(1), 1, 7);
  }
  if (const Value name = entry["nickname"]; !name.isNone()) {
    if (!isName(name, 10)) return fail("name");
    dez->nickname = name.text();
  }
  if (const Value owner = entry["ot"]; !owner.isNone()) {
    if (!isName(owner, 10)) return fail("name");
    dez->ot = owner.text();
  }
  if (const Value id = entry["otId"]; !id.isNone()) {
    if (!within(id, 0, 65535)) return fail("name");
    dez->otId = id.whole();
  }
  if (const Value rate = entry["catchRate"]; !rate.isNone()) {
    if (!within(rate, 0, 255)) return fail("item");
    dez->set("catchRate", rate);
  }
  return dez;
}

// One bad creature refuses the whole party, with its own word. A seventh entry gives "shape".
Result<Ref<Table>> unpackGen1(const Value& packed, const Value& data) {
  auto party = list();
  bool able = false;
  for (int i = 1; packed[i].isTable(); ++i) {
    if (i > 6) return fail("shape");
    auto dez = unpackOne(packed[i], data);
    if (!dez) return fail(dez.error());
    able |= (*dez)->hp > 0;
    party->append(*dez);
  }
  // An empty party ends here too, since nobody in it has HP left.
  if (!able) return fail("nobody");
  return party;
}

}  // namespace links
