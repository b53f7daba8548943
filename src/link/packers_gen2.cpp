/*
 * Turns a party of generation 2 into plain tables for another machine and builds it again on
 * arrival, checking values against the game's data. packGen2 and packOne write the tables;
 * unpackGen2 and unpackOne read them in the same list orders, so a change on one side needs the
 * same change on the other. The helpers report a failure as one word and success as an empty one.
 * unpackOne passes the first such word up, and that rejects the whole party. Derived values such
 * as maxHp and maxPp are computed here and not taken from the sender.
 */
#include "link/packers.hpp"

namespace links {

using gen2::Dez, gen2::MoveEntry, gen2::StatExp;

// The order of the genes on the wire: packOne writes and birth reads by position, so a new order
// here changes the format.
static constexpr std::optional<int> gen2::Dvs::*DV_FIELDS[] = {&gen2::Dvs::attack, &gen2::Dvs::defense, &gen2::Dvs::speed,
                                                               &gen2::Dvs::special};
static constexpr std::string_view AILMENTS[] = {"sleep", "poison", "toxic", "paralyze", "burn", "freeze"};

Value packOne(const Dez& dez) {
  auto dvs = list(), effort = list(), moves = list();
  // Missing genes are written as 0, because birth expects a number in each of the four places.
  for (auto gene : DV_FIELDS) dvs->append(dez.dvs ? (*dez.dvs.*gene).value_or(0) : 0);
  for (std::string_view stat : StatExp::ORDER) effort->append(dez.statExp ? dez.statExp->get(stat).whole() : 0);
  // Places count from 1, and the first empty one ends the list. The receiver reads the three
  // values of a move as move[1] to move[3].
  for (int place = 1; const MoveEntry* move = dez.move(place); ++place) moves->append(list({move->id, move->pp, move->ppUps.value_or(0)}));
  auto entry = table({{"species", dez.species}, {"level", dez.level}, {"exp", dez.experience}, {"hp", dez.hpLeft()}, {"dvs", dvs}});
  entry->set("statExp", effort);
  entry->set("moves", moves);
  entry->set("happiness", dez.happiness);
  // Left out when it is 0, as unpackOne takes a missing value for 0. The optional fields below are
  // likewise sent only when they are set.
  if (dez.kivrus) entry->set("kivrus", dez.kivrus);
  if (dez.isEgg.value_or(false)) entry->set("isEgg", true);
  if (dez.nickname) entry->set("nickname", *dez.nickname);
  if (dez.item) entry->set("item", *dez.item);
  if (dez.status) entry->set("status", *dez.status);
  if (dez.statusTurns) entry->set("statusTurns", *dez.statusTurns);
  if (dez.ot) entry->set("ot", *dez.ot);
  if (dez.otName) entry->set("otName", *dez.otName);
  if (dez.otId) entry->set("otId", *dez.otId);
  if (dez.caughtLevel || dez.caughtTime || dez.caughtLocation || dez.caughtByGender) {
    const auto [first, second] = Dez::packCaughtData(dez);
    entry->set("caught", list({first, second}));
  }
  return entry;
}

Value packGen2(const Table& party) {
  auto packed = list();
  for (size_t i = 1; i <= party.length(); ++i) packed->append(packOne(*party.get(double(i)).as<Dez>()));
  return packed;
}

static std::string_view birth(Dez& dez, const Value& entry) {
  dez.dvs = make<gen2::Dvs>();
  // Lists count from 1, so i = 0 reads place 1.
  for (int i = 0; i < 4; ++i) {
    if (!within(entry["dvs"][i + 1], 0, Dez::MAX_DV)) return "genes";
    *dez.dvs.*DV_FIELDS[i] = entry["dvs"][i + 1].whole();
  }
  dez.statExp = make<StatExp>();
  for (int i = 0; i < 5; ++i) {
    if (!within(entry["statExp"][i + 1], 0, StatExp::MAX)) return "genes";
    dez.statExp->set(StatExp::ORDER[i], entry["statExp"][i + 1]);
  }
  return "";
}

// Refuses an empty list, more than Dez::MOVES entries, and a move that the game's data does not
// have.
static std::string_view moves(Dez& dez, const Value& entry, const Value& data) {
  dez.moves = list();
  for (int place = 1; entry["moves"][place].isTable(); ++place) {
    const Value move = entry["moves"][place];
    if (place > Dez::MOVES || data["moves"][move[1].text()].isNone()) return "moves";
    Ref<MoveEntry> slot = Dez::newMove(data, move[1].text());
    if (!within(move[3], 0, 3)) return "pp";
    // Comes before maxPpOf, whose result depends on it. A count of 0 stays unset, since packOne
    // writes an unset one as 0.
    if (move[3].whole() > 0) slot->ppUps = move[3].whole();
    slot->maxPp = 0;  // not received: it follows from the move and `ppUps`
    slot->maxPp = Dez::maxPpOf(*slot, data);
    if (!within(move[2], 0, slot->maxPp)) return "pp";
    slot->pp = move[2].whole();
    dez.moves->append(slot);
  }
  return dez.moves->length() ? "" : "moves";
}

// A field that is absent stays unset, because packOne omits what the sender's creature did not
// have.
static std::string_view owners(Dez& dez, const Value& entry) {
  for (auto [field, name] : {std::pair(&Dez::nickname, "nickname"), {&Dez::ot, "ot"}, {&Dez::otName, "otName"}}) {
    if (entry[name].isNone()) continue;
    if (!isName(entry[name], 10)) return "name";
    dez.*field = std::string(entry[name].text());
  }
  if (const Value id = entry["otId"]; !id.isNone()) {
    if (!within(id, 0, 65535)) return "name";
    dez.otId = id.whole();
  }
  if (const Value caught = entry["caught"]; caught.isTable()) {
    if (!within(caught[1], 0, 255) || !within(caught[2], 0, 255)) return "shape";
    Dez::unpackCaughtData(dez, caught[1].whole(), caught[2].whole());
  }
  return "";
}

// The order matters: the species gives the growth curve, the level picks the range of experience
// on it, and level and genes must be in place before refreshStats works out the maxHp that limits
// hp.
Result<Ref<Dez>> unpackOne(const Value& entry, gen2::Game& game) {
  const Value data = game.data, species = data["kivvet"][entry["species"].text()];
  if (!species["baseStats"].isTable()) return fail("species");
  auto dez = make<Dez>();
  dez->species = entry["species"].text();
  if (!within(entry["level"], 1, Dez::MAX_LEVEL)) return fail("level");
  dez->level = entry["level"].whole();
  const Value curve = Dez::growthFor(data, species["growthRate"].text());
  const int least = Dez::experienceForLevel(curve, dez->level);
  // A level covers the experience from its own threshold to one below the next. On a curve of the
  // level cubed, level 10 accepts 1000 to 1330. The highest level has no next one, so it accepts
  // exactly its threshold.
  const int most = dez->level == Dez::MAX_LEVEL ? least : Dez::experienceForLevel(curve, dez->level + 1) - 1;
  if (!within(entry["exp"], std::min(least, most), std::max(least, most))) return fail("level");
  dez->experience = entry["exp"].whole();
  // All three calls run, from left to right, before the loop looks at the first result, so each
  // must cope with a creature that an earlier one left half filled.
  for (std::string_view why : {birth(*dez, entry), moves(*dez, entry, data), owners(*dez, entry)})
    if (!why.empty()) return fail(std::string(why));
  Dez::refreshStats(game, *dez);
  if (!within(entry["hp"], 0, dez->maxHp)) return fail("hp");
  dez->hp = entry["hp"].whole();
  if (!within(entry["happiness"], 0, 255) || !within(entry["kivrus"].isNone() ? Value(0) : entry["kivrus"], 0, 255)) return fail("shape");
  dez->happiness = entry["happiness"].whole();
  dez->kivrus = entry["kivrus"].whole();
  if (entry["isEgg"].truthy()) dez->isEgg = true;
  if (const Value item = entry["item"]; !item.isNone()) {
    if (!item.isText() || data["items"][item.text()].isNone()) return fail("item");
    dez->item = item.text();
  }
  if (const Value status = entry["status"]; !status.isNone()) {
    if (std::ranges::find(AILMENTS, status.text()) == std::end(AILMENTS)) return fail("status");
    dez->status = status.text();
    // Only sleep takes over its turns: a missing number becomes 1, and 9 becomes 7.
    if (status == "sleep") dez->statusTurns = std::clamp(entry["statusTurns"].whole(1), 1, 7);
  }
  return dez;
}

Result<Ref<Table>> unpackGen2(const Value& packed, gen2::Game& game) {
  auto party = list();
  bool able = false;
  for (int i = 1; packed[i].isTable(); ++i) {
    if (i > Dez::PARTY_SIZE) return fail("shape");
    auto dez = unpackOne(packed[i], game);
    if (!dez) return fail(dez.error());
    able |= (*dez)->able();
    party->append(*dez);
  }
  // An empty party ends here too, as nobody in it has set `able`.
  if (!able) return fail("nobody");
  return party;
}

}  // namespace links
