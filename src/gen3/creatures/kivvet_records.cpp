// Rules that change a creature's record: stats, moves, EVs.
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

// The order matters: the level must be known and within its limits before `applyStats` uses it. A
// maximum of 0 HP marks a record without stats; others keep the stats they came with.
void Kivvet::complete(Creature& dez, bool hasLevel) const {
  if (!dez.species) return;
  if (dez.name.empty()) dez.name = name(dez.species).value_or("");
  // A growth rate in the record itself takes precedence over that of the species.
  const int rate = Growth::growthKey(dez.growthRate ? *dez.growthRate : growthRate(dez.species));
  if (!hasLevel) dez.level = Growth::levelForExp(rate, dez.exp);
  dez.level = std::clamp(dez.level, 1, Creature::MAX_LEVEL);
  if (!dez.maxHp) applyStats(dez);
}

std::string Kivvet::displayDezName(const Creature& dez) const {
  if (dez.nickname && !dez.nickname->empty()) return *dez.nickname;
  return name(dez.species).value_or(std::to_string(dez.species));
}

std::string Kivvet::genderOf(const Creature& dez) const {
  return dez.gender ? *dez.gender : std::string(gender(dez.species, dez.personality));
}

int Kivvet::abilityOf(const Creature& dez) const {
  // An ability in the record wins, then its slot number, and last the lowest bit of the
  // personality.
  return dez.ability ? *dez.ability : abilityOf(dez.species, dez.abilityNum.value_or(int(dez.personality & 1)));
}

bool Kivvet::isShiny(const Creature& dez) {
  if (dez.isShiny) return *dez.isShiny;
  const uint32_t id = dez.otId.value_or(0);
  // Without a separate secret ID, the upper half of the trainer's ID takes its place. A record
  // without any ID is computed with 0 for both halves.
  return isShiny(dez.personality, int(id & 0xFFFF), dez.otSecretId.value_or(int(id >> 16)));
}

// Creates the record on first use, so that callers can write to it. Code that only reads, such as
// `evCount`, treats a missing one as zeros.
SixStats& Kivvet::evsOf(Creature& dez) {
  if (!dez.evs) dez.evs = make<SixStats>();
  return *dez.evs;
}

void Kivvet::applyStats(Creature& dez) const {
  const Value base = stats(dez.species);
  // A species without base stats, such as one from a missing mod, keeps the stats it has.
  if (!base.isTable()) return;
  const SixStats none, &ivs = dez.ivs ? *dez.ivs : none, &evs = dez.evs ? *dez.evs : none;
  const int nature = natureOf(dez);
  // Limits numbers of mods and files, so that the formula cannot overflow.
  auto plain = [&](const char* key, int iv, int ev) {
    // The part that all stats share, with each division rounded down. At level 50, a base of 100
    // with IV 31 and EV 255 gives (200 + 31 + 63) * 50 / 100 = 147. That makes 207 HP, or 152 for
    // another stat before the nature.
    return (2 * std::clamp(base[key].whole(), 0, 65535) + std::clamp(iv, 0, 31) + std::clamp(ev, 0, MAX_EV) / 4) * dez.level / 100;
  };
  auto stat = [&](const char* key, const char* ofNature, int iv, int ev) {
    return (plain(key, iv, ev) + 5) * Growth::natureStatPercent(nature, ofNature) / 100;
  };
  dez.maxHp = dez.species == ONE_HP_SPECIES ? 1 : plain("hp", ivs.hp, evs.hp) + dez.level + 10;
  dez.attack = stat("atk", "atk", ivs.atk, evs.atk);
  dez.defense = stat("def", "def", ivs.def, evs.def);
  // The two sets of keys differ: in the tables "spe" is speed and "spd" special defense, while
  // natures use "spd" for speed.
  dez.speed = stat("spe", "spd", ivs.spe, evs.spe);
  dez.spAtk = stat("spa", "spAtk", ivs.spa, evs.spa);
  dez.spDef = stat("spd", "spDef", ivs.spd, evs.spd);
  dez.hp = std::min(dez.hpLeft(), dez.maxHp);
}

// --- moves

static void ensureMoves(Creature& dez) {
  // Moves, PP and maximum PP are parallel lists. They are created or filled up with 0 to four
  // places, so that code after this call can use slots 1 to 4 in each.
  for (Ref<Table>* slots : {&dez.moves, &dez.pp, &dez.maxPp}) {
    if (!*slots) *slots = list();
    while ((*slots)->length() < Creature::MOVES) (*slots)->append(0);
  }
}

// Starts the move with full PP and clears the slot's bonus, which belonged to the move before it.
static void putMove(Creature& dez, int slot, int move, int pp) {
  ensureMoves(dez);
  dez.moves->set(slot, move);
  dez.pp->set(slot, pp);
  dez.maxPp->set(slot, pp);
  dez.setPpBonus(slot, 0);
}

int Kivvet::moveSlotCount(const Creature& dez) {
  int count = 0;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) count += dez.move(slot) != 0;
  return count;
}

bool Kivvet::knowsMove(const Creature& dez, int move) {
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (move && dez.move(slot) == move) return true;
  return false;
}

// Takes the first free slot and doesn't look whether the move is known already; callers check that
// with `knowsMove`.
bool Kivvet::teachMove(Creature& dez, int move) const {
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (!dez.move(slot)) {
      putMove(dez, slot, move, movePp(move));
      return true;
    }
  return false;
}

// An invalid slot changes nothing and gives no number. An empty slot gives none either, but there
// the move has been stored.
std::optional<int> Kivvet::replaceMove(Creature& dez, int slot, int move) const {
  if (slot < 1 || slot > Creature::MOVES) return {};
  const int old = dez.move(slot);
  putMove(dez, slot, move, movePp(move));
  return old ? std::optional(old) : std::nullopt;
}

void Kivvet::swapMoves(Creature& dez, int a, int b) {
  if (std::min(a, b) < 1 || std::max(a, b) > Creature::MOVES) return;
  ensureMoves(dez);
  for (Table* slots : {dez.moves.get(), dez.pp.get(), dez.maxPp.get()}) {
    const Value first = slots->get(a);
    slots->set(a, slots->get(b));
    slots->set(b, first);
  }
  // The bonuses are not part of the three lists, so they must be swapped separately or they would
  // stay with the wrong move.
  const int bonus = dez.ppBonus(a);
  dez.setPpBonus(a, dez.ppBonus(b));
  dez.setPpBonus(b, bonus);
}

void Kivvet::restorePp(Creature& dez) const {
  ensureMoves(dez);
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    // An empty slot gets 0. Otherwise each bonus step adds a fifth of the base: 15 PP with a bonus
    // of 3 give 15 * 8 / 5 = 24.
    const int move = dez.move(slot);
    // A move that this edition lacks keeps its maximum.
    const int full = !move ? 0 : battleMove(move).isNone() ? dez.maxPp->get(slot).whole() : maxPpOf(move, dez.ppBonus(slot));
    dez.maxPp->set(slot, full);
    dez.pp->set(slot, full);
  }
}

// --- EVs

static int raise(SixStats& evs, int& ev, int points, int cap) {
  // Keeps both limits, the one for this stat and the 510 for all together: with a cap of 100, 95
  // takes only 5 of 10 points. The inner `max` covers a stat already above the cap, since `clamp`
  // needs an upper bound that is not below the lower one.
  const int gained = std::clamp(points, 0, std::max(0, std::min(cap - ev, Kivvet::MAX_EVS - evs.sum())));
  ev += gained;
  return gained;
}

int Kivvet::raiseEvFromItem(Creature& dez, std::string_view stat, int points) const {
  SixStats& evs = evsOf(dez);
  int* ev = evs.find(stat);
  // An unknown stat name gives a null pointer and counts as no gain.
  const int gained = ev ? raise(evs, *ev, points, MAX_EV_OF_ITEMS) : 0;
  if (gained) applyStats(dez);
  return gained;
}

int Kivvet::lowerEvFromItem(Creature& dez, std::string_view stat, int points) const {
  int* ev = evsOf(dez).find(stat);
  if (!ev || points >= 0 || *ev <= 0) return 0;
  // Both numbers are negative, so the larger one is the smaller loss: 4 EVs and -10 points give
  // -4.
  const int lost = std::max(points, -*ev);
  *ev += lost;
  applyStats(dez);
  return lost;
}

void Kivvet::gainEVs(Creature& dez, int defeated) const {
  static constexpr int DOUBLES_EVS = 24;
  const Value yield = speciesMeta(defeated)["evYield"];
  // The two doublings multiply, up to four times the yield. The virus counts even when its days
  // have run out.
  const int times = (dez.kivrus ? 2 : 1) * (holdEffect && holdEffect(dez.heldItem) == DOUBLES_EVS ? 2 : 1);
  SixStats& evs = evsOf(dez);
  // The order of the keys matters close to the total of 510: the earlier stats take what is left.
  for (std::string_view key : SixStats::KEYS) raise(evs, *evs.find(key), yield[key].whole() * times, MAX_EV);
}

}  // namespace gen3
