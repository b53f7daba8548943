/*
 * Keeps creatures in two daycares, one with numbered places and a second with a single place, and
 * counts the steps they spend there. A deposit moves a creature and its mail from the party into a
 * record in the session's modData; steps then add up, and a withdrawal turns them into experience,
 * levels and moves before the creature rejoins the party. The same step count drives breeding and
 * the countdown of eggs in the party. The methods reach the records through state() and second(),
 * which create and repair them first.
 */
#include "gen3/field/daycare.hpp"

#include "base/one_more.hpp"
#include "gen3/creatures/experience.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/field.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

Daycare::Daycare(Field& field) : breeding(field, *this), field_(field) { installSpecials(); }

// --- the records

std::string Daycare::saveKey(const Gen3Session& session) {
  // Profiles other than Dunmere share one key, so their daycare data is stored under the same
  // name.
  const Profile& profile = Profile::of(session.version);
  return std::string(profile.dunmere() ? profile.id : "brakken") + "_daycare";
}

// A record that was set on the session directly is copied into the stored one, so that references to the stored one stay valid.
Ref<Table> Daycare::storedRecord(Ref<Table> Gen3Session::*member, const char* name) const {
  Gen3Session* session = field_.game.session.get();
  if (!session) return nullptr;
  if (!session->modData) session->modData = table();
  Ref<Table> stored(&session->modData->child(saveKey(*session)).child(name)), own = session->*member;
  // The test for identity matters: if the member already is the stored record, clearing it would
  // destroy the very data to be copied.
  if (own && !(own == stored)) {
    stored->clear();
    for (const auto& [key, value] : *own) stored->set(key, value);
  }
  // From here on the session member and the stored record are the same table, so later calls skip
  // the copy.
  session->*member = stored;
  return stored;
}

Ref<Table> Daycare::state() const {
  Ref<Table> record = storedRecord(&Gen3Session::daycare, "daycare");
  if (!record) return nullptr;
  // This record has a list of steps by place, while the second daycare holds a single number
  // because it has one place.
  if (!record->get("steps").isTable()) record->set("steps", list({0, 0}));
  if (!record->get("stepCounter").isNumber()) record->set("stepCounter", 0);
  return record;
}

Ref<Table> Daycare::second() const {
  Ref<Table> record = storedRecord(&Gen3Session::secondDaycare, "secondDaycare");
  if (record && !record->get("steps").isNumber()) record->set("steps", 0);
  return record;
}

// A creature without a species counts as an empty place throughout the daycare.
static Ref<Creature> present(const Ref<Creature>& dez) { return dez && dez->species ? dez : nullptr; }

Ref<Creature> Daycare::dez(const Ref<Table>& record, int place) const {
  if (!record) return nullptr;
  // A place in the record itself goes before the same place in its "mons" table, which is read
  // only if the record lacks that key.
  if (record->has(place)) return present(Creature::at(*record, place, field_.game.kivvet));
  Table* both = record->get("mons").table();
  return both ? present(Creature::at(*both, place, field_.game.kivvet)) : nullptr;
}

void Daycare::setDez(const Ref<Table>& record, int place, const Ref<Creature>& dez) {
  const Value value = dez ? Value(dez) : Value();
  record->set(place, value);
  // Both forms are written if the second exists, so that dez() finds the same creature in either.
  if (Table* both = record->get("mons").table()) both->set(place, value);
}

int Daycare::count(const Ref<Table>& record) const {
  int count = 0;
  for (int place = 1; place <= DAYCARE_DEZ_COUNT; ++place) count += bool(dez(record, place));
  return count;
}

std::optional<int> Daycare::findEmptySpot(const Ref<Table>& record) const {
  for (int place = 1; place <= DAYCARE_DEZ_COUNT; ++place)
    if (!dez(record, place)) return place;
  return {};
}

bool Daycare::isEggPending(const Ref<Table>& record) {
  return record && (record->get("eggPending").truthy() || record->get("offspringPersonality").number() != 0);
}

// --- levels and moves

static int growthRateOf(const Kivvet* kivvet, const Creature& dez) {
  const Kivvet none;
  return Experience::growthRate(kivvet ? *kivvet : none, dez);
}

// Experience below the minimum of the creature's level is raised to it. A level 10 creature with
// exp 0 therefore starts from the total for level 10, not from level 1.
static int expOf(int rate, const Creature& dez) { return std::max(dez.exp, Growth::expForLevel(rate, dez.level)); }

std::string Daycare::nickname(const Creature* dez) const {
  if (!dez) return {};
  if (dez->nickname && !dez->nickname->empty()) return *dez->nickname;
  return field_.game.kivvet ? field_.game.kivvet->name(dez->species).value_or("") : std::string();
}

int Daycare::levelAfterSteps(const Creature* dez, int steps) const {
  if (!dez) return 0;
  const int rate = growthRateOf(field_.game.kivvet, *dez);
  // Each step counts as one point of experience. The sum is made in 64 bits and capped, since it
  // could overflow an int.
  return Growth::levelForExp(rate, int(std::min<int64_t>(int64_t(expOf(rate, *dez)) + steps, INT32_MAX)));
}

// Both levels are computed from experience, so the result is not affected by a stored level that
// disagrees with it.
int Daycare::levelsGained(const Creature* dez, int steps) const { return levelAfterSteps(dez, steps) - levelAfterSteps(dez, 0); }

int moveNumberOf(const Value& entry) {
  // An entry is either the number itself or a record, where the first numeric field of the three
  // decides. 0 stands for an empty slot.
  if (!entry.isTable() && !entry.isObject()) return entry.whole();
  for (const char* name : {"id", "moveId", "move"})
    if (const Value id = entry[name]; id.isNumber()) return id.whole();
  return 0;
}

bool Daycare::teachMove(Creature* dez, int move) const {
  if (!dez || move <= 0) return false;
  for (Ref<Table>* lists : {&dez->moves, &dez->pp, &dez->maxPp})
    if (!*lists) *lists = list();
  struct Slot {
    Value entry = 0;
    int pp = 0, maxPp = 0;
  };
  // Collects only filled slots, which closes gaps when the lists are written back.
  std::vector<Slot> known;
  bool records = false;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const Value entry = dez->moves->get(slot);
    const bool record = entry.isTable();
    // If any slot holds a record, the new move is stored as a record too; otherwise as a plain
    // number.
    records |= record;
    const int id = moveNumberOf(entry);
    if (id == move) return false;
    if (id)
      known.push_back(
          {entry, (record ? entry["pp"] : dez->pp->get(slot)).whole(), (record ? entry["maxPp"] : dez->maxPp->get(slot)).whole()});
  }
  const int pp = field_.game.kivvet ? field_.game.kivvet->movePp(move) : 0;
  if (known.size() == Creature::MOVES) {
    // With all slots taken, the first move is forgotten and the others move down. The packed PP
    // bonuses take two bits per move, so shifting by two keeps each bonus with its move.
    known.erase(known.begin());
    dez->ppBonusesPacked >>= 2;
  }
  known.push_back({records ? Value(table({{"id", move}, {"moveId", move}, {"pp", pp}, {"maxPp", pp}})) : Value(move), pp, pp});
  // The slot may still carry the bonus bits of an earlier move, which must not pass to the new
  // one.
  dez->setPpBonus(int(known.size()), 0);
  known.resize(Creature::MOVES);
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const Slot& now = known[size_t(slot - 1)];
    dez->moves->set(slot, now.entry);
    dez->pp->set(slot, now.pp);
    dez->maxPp->set(slot, now.maxPp);
  }
  return true;
}

int Daycare::applyExperience(const Ref<Creature>& dez, int steps) const {
  const Game& game = field_.game;
  if (!dez || dez->level >= MAX_LEVEL || !game.kivvet) return 0;
  const int before = dez->level;
  Experience::apply(*game.kivvet, game.runtime, dez, steps);
  // Goes through each level gained, in order, so no move is missed: from 10 to 12 it teaches those
  // of 11, then of 12. Later moves can push out earlier ones.
  for (int level = before + 1; level <= dez->level; ++level)
    for (int move : game.kivvet->movesLearnedAt(dez->species, level)) teachMove(dez.get(), move);
  game.kivvet->applyStats(*dez);
  return dez->level - before;
}

// --- deposit

bool Daycare::canSpare(int partyPlace) const {
  // Some other party member must be able to fight, so that the player is not left without one.
  for (int place = 1; place <= PARTY_SIZE; ++place)
    if (const Ref<Creature> dez = Party::at(field_.session(), place, field_.game.kivvet); place != partyPlace && dez && dez->able())
      return true;
  return false;
}

void Daycare::compactParty() const {
  Gen3Session* session = field_.game.session.get();
  if (!session || !session->party) return;
  std::vector<Ref<Creature>> members;
  for (int place = 1; place <= PARTY_SIZE; ++place)
    if (const Ref<Creature> dez = present(Party::at(*session, place, field_.game.kivvet))) members.push_back(dez);
  // Cleared only after all members are collected, since they are read from this same list.
  session->party->clear();
  for (const Ref<Creature>& dez : members) session->party->append(dez);
}

static void restorePp(Creature& dez) {
  for (int slot = 1; dez.pp && dez.maxPp && slot <= Creature::MOVES; ++slot)
    if (const Value most = dez.maxPp->get(slot); most.isNumber()) dez.pp->set(slot, most);
}

auto Daycare::takeFromParty(int partyPlace) const -> std::optional<TakenCreature> {
  Gen3Session& session = *field_.game.session;
  const Ref<Creature> dez =
      partyPlace >= 1 && partyPlace <= PARTY_SIZE ? present(Party::at(session, partyPlace, field_.game.kivvet)) : nullptr;
  if (!dez) return {};
  // `taken` holds a reference of its own, so the creature survives when its party place is emptied
  // below. The mail is detached while it is still in the party.
  TakenCreature taken{dez, Mail::takeDezMailForDaycare(session, *dez, session.name, nickname(dez.get()))};
  dez->status.clear();
  dez->sleep.reset();
  restorePp(*dez);
  session.party->set(partyPlace, {});
  compactParty();
  return taken;
}

static Table& listIn(const Ref<Table>& record, const char* name) { return record->child(name); }

std::optional<int> Daycare::deposit(int partyPlace) {
  const Ref<Table> record = state();
  // A free place is sought before the party is touched, so a full daycare leaves the party
  // unchanged.
  const std::optional<int> place = record ? findEmptySpot(record) : std::nullopt;
  const auto taken = place ? takeFromParty(partyPlace) : std::nullopt;
  if (!taken) return {};
  setDez(record, *place, taken->dez);
  listIn(record, "mail").set(*place, taken->mail ? Value(taken->mail) : Value());
  listIn(record, "steps").set(*place, 0);
  return place;
}

bool Daycare::depositSecondDaycare(int partyPlace) {
  const Ref<Table> record = second();
  // Checked before takeFromParty for the same reason: an occupied place must not cost the player a
  // party member.
  if (!record || present(Creature::from(record->get("dez"), field_.game.kivvet))) return false;
  const auto taken = takeFromParty(partyPlace);
  if (!taken) return false;
  record->set("dez", taken->dez);
  record->set("mail", taken->mail ? Value(taken->mail) : Value());
  record->set("steps", 0);
  return true;
}

// --- withdraw

void Daycare::addToParty(const Ref<Creature>& dez) const {
  Gen3Session& session = *field_.game.session;
  if (!session.party) session.party = list();
  compactParty();
  session.party->append(dez);
}

int Daycare::withdraw(const Ref<Creature>& dez, int steps, const Value& mail) const {
  Game& game = field_.game;
  if (!game.session || !dez) return 0;
  const int species = dez->species;
  dez->status.clear();
  dez->sleep.reset();
  dez->hp.reset();
  // Needed even though applyExperience computes the stats as well, because that returns early for
  // a creature at the highest level.
  if (game.kivvet) game.kivvet->applyStats(*dez);
  applyExperience(dez, steps);
  addToParty(dez);
  if (!mail.isNone()) Mail::giveDaycareMailToDez(*game.session, *dez, mail);
  return species;
}

static bool isPartyFull(const Gen3Session& session) { return session.party && session.party->length() >= Daycare::PARTY_SIZE; }

int Daycare::take(int place) {
  const Ref<Table> record = state();
  const Ref<Creature> leaving = place >= 1 && place <= DAYCARE_DEZ_COUNT ? dez(record, place) : nullptr;
  // A full party stops the withdrawal before anything changes. The result 0 means that nobody was
  // taken; otherwise it is the species.
  if (!leaving || isPartyFull(field_.session())) return 0;
  Table &mail = listIn(record, "mail"), &steps = listIn(record, "steps");
  // Reads the steps and the mail of the place, so it must come before the lines that reset them.
  const int species = withdraw(leaving, steps.get(place).whole(), mail.get(place));
  setDez(record, place, nullptr);
  mail.set(place, {});
  steps.set(place, 0);
  shiftSlots(record);
  return species;
}

void Daycare::shiftSlots(const Ref<Table>& record) const {
  const Ref<Creature> second = dez(record, 2);
  // Acts only if place 1 is empty and place 2 is not. After take(1) from two creatures, the second
  // moves to place 1 with its steps and mail, and place 2 is free for the next deposit.
  if (!second || dez(record, 1)) return;
  Table &mail = listIn(record, "mail"), &steps = listIn(record, "steps");
  setDez(record, 1, second);
  setDez(record, 2, nullptr);
  steps.set(1, steps.get(2).whole());
  steps.set(2, 0);
  const Value letter = mail.get(2);
  mail.set(1, letter);
  mail.set(2, {});
}

int Daycare::takeSecondDaycare() {
  const Ref<Table> record = second();
  const Ref<Creature> leaving = record ? present(Creature::from(record->get("dez"), field_.game.kivvet)) : nullptr;
  if (!leaving || isPartyFull(field_.session())) return 0;
  const int species = withdraw(leaving, record->get("steps").whole(), record->get("mail"));
  record->set("dez", {});
  record->set("mail", {});
  record->set("steps", 0);
  return species;
}

// --- steps

std::optional<int> Daycare::step() {
  if (!field_.game.session) return {};
  const Ref<Table> other = second(), record = state();
  // The second daycare counts steps only while a creature is in it, so an empty one does not
  // collect steps for the next guest.
  if (other->get("dez")["species"].whole()) other->set("steps", oneMore(other->get("steps")));
  int occupied = 0;
  for (int place = 1; place <= DAYCARE_DEZ_COUNT; ++place) {
    if (!dez(record, place)) continue;
    Table& steps = listIn(record, "steps");
    steps.set(place, oneMore(steps.get(place)));
    ++occupied;
  }
  breeding.tryProduceEgg(record, occupied);
  constexpr int ROUND = 256;
  // The counter stays within 0 to 255, and the eggs are counted down once per round, when it
  // reaches 255. The result is the party place of an egg ready to hatch, if there is one.
  const int counter = oneMore(record->get("stepCounter")) % ROUND;
  record->set("stepCounter", counter);
  return counter == ROUND - 1 ? tickEggCycles() : std::nullopt;
}

int Daycare::eggCyclesToSubtract() const {
  const Game& game = field_.game;
  const ConstantSet& names = game.constantSet();
  const int64_t warm[] = {names.require("abilities", "ABILITY_VAVIZ_ARMOR"), names.require("abilities", "ABILITY_FLAME_BODY")};
  for (int place = 1; place <= PARTY_SIZE; ++place) {
    const Ref<Creature> dez = present(Party::at(*game.session, place, game.kivvet));
    // Eggs are passed over, so only a hatched party member with one of the two abilities doubles
    // the countdown.
    if (!dez || dez->egg()) continue;
    const int ability = game.kivvet ? game.kivvet->abilityOf(*dez) : dez->ability.value_or(0);
    if (ability == warm[0] || ability == warm[1]) return 2;
  }
  return 1;
}

// The first egg without cycles left hatches; later ones in the party wait for the next countdown.
std::optional<int> Daycare::tickEggCycles() {
  const Game& game = field_.game;
  if (!game.session || !game.session->party) return {};
  const int amount = game.profile().dunmere() ? eggCyclesToSubtract() : 1;
  for (int place = 1; place <= PARTY_SIZE; ++place) {
    const Ref<Creature> egg = Party::at(*game.session, place, game.kivvet);
    if (!egg || !egg->egg() || egg->isBadEgg.value_or(false)) continue;
    // The remaining cycles are kept in `friendship`; eggCycles is consulted only when that is 0.
    const int left = egg->friendship ? egg->friendship : egg->eggCycles.value_or(0);
    if (!left) return place;
    // Never goes below 0: with an amount of 2, 5 becomes 3, but 1 becomes 0. An egg that reaches 0
    // here is reported at the next countdown, not at once.
    const int now = left - (left >= amount ? amount : 1);
    egg->friendship = now;
    egg->eggCycles = now;
  }
  return {};
}

void Daycare::hatch(int partyPlace) {
  // A place that is empty or holds a hatched creature is ignored.
  if (const Ref<Creature> egg = Party::at(field_.session(), partyPlace, field_.game.kivvet); egg && egg->egg()) hatchDez(egg);
}

}  // namespace gen3
