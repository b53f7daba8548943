// Moves creatures between saves and the warehouse, and within a save.
#include "box/saved_creatures.hpp"
#include "box/service.hpp"
#include "box/trainer_identity.hpp"

namespace box {
namespace {

constexpr const char* FULL_PC_BOX = "That PC box does not have enough room.";

// Tells apart creatures whose identity is equal. In generation 3 all six `ivs` must agree, and the
// species is not compared; in the others the species decides.
bool hasSameOrigin(const Value& one, const Value& other, int generation) {
  if (generation != 3) return one["species"] == other["species"];
  for (const char* stat : {"hp", "atk", "def", "spe", "spa", "spd"})
    if (one["ivs"][stat].whole() != other["ivs"][stat].whole()) return false;
  return true;
}

// Whether this creature was in the warehouse before: the id of its entry then. None: it was not, or several would fit.
std::optional<Value> findDeparture(const Table& state, int generation, const Value& dez) {
  const std::string identity = SavedCreatures::identity(generation, dez);
  const Table* gone = state.get("departures").table();
  // Without an identity there is nothing to compare, so the creature counts as new.
  if (identity.empty() || !gone) return {};
  std::vector<Value> ids, born;
  for (const auto& [id, departure] : *gone) {
    const Value entry = departure["entry"];
    // The generation is that of the entry as it left, which after a conversion is the converted
    // form.
    if (!(departure["identity"] == identity) || !(entry["generation"] == generation)) continue;
    ids.push_back(id);
    if (hasSameOrigin(entry["dez"], dez, generation)) born.push_back(id);
  }
  // The stricter test is used only to break a tie. A single match is accepted even if its origin
  // differs; of two matches, the one with the same origin wins; if both or neither have it, the
  // result is none.
  if (ids.size() > 1) ids = born;  // converted creatures can share a personality
  return ids.size() == 1 ? std::optional(ids[0]) : std::nullopt;
}

// Current and maximum HP both come from the display's `hp`, so the creature ends up with full HP.
void writeStats(Table& dez, const Value& display) {
  for (const char* field : {"level", "attack", "defense", "speed", "spAtk", "spDef"}) dez.set(field, display[field]);
  dez.set("maxHp", display["hp"]);
  dez.set("hp", display["hp"]);
}

}  // namespace

// --- depositing

// Earlier forms that a record brought along, kept by the game it comes from, move into the entry.
void Service::adoptArchives(Table& entry, Table& dez) {
  const Value brought = dez.get("archives");
  // Cleared in the record even if it was not a table, so that the forms live in the entry alone.
  dez.set("archives", {});
  if (!brought.isTable()) return;
  // A returning creature's entry can share this list with the current warehouse state, so a copy
  // is extended.
  const Ref<Table> archives = shallowCopy(entry.get("archives"));
  for (const auto& [i, form] : *brought.table()) {
    const Ref<Table> kept = shallowCopy(form);
    // Each form takes the id of its new entry and loses its own archives, which keeps the list
    // flat. The display is made anew from the form's own version.
    kept->set("id", entry.get("id"));
    kept->set("archives", {});
    kept->set("display", needs.catalog.describe(form["version"].text(), form["dez"]));
    archives->append(kept);
  }
  entry.set("archives", archives);
}

// Takes the creatures out of a copy of the save, then puts each into a draft of the warehouse, and
// commits the two together. Any failure on the way returns before the commit, so creatures already
// placed in the draft are dropped with it.
Result<> Service::deposit(const BoxSource& source, const std::vector<PcRef>& refs, BoxRef to, const TransferOptions& options) {
  if (refs.empty()) return fail("Select Kivvet to deposit.");
  const auto save = read(source);
  if (!save) return fail(save.error());
  if (options.seen && *options.seen != save->text) return fail("That save changed. Reload before transferring.");
  const int generation = source.generation();
  // `left` is the save without the creatures. They are still read from `save->record` below, where
  // the refs keep their meaning.
  const auto left = SavedCreatures::remove(save->record, generation, refs);
  if (!left) return fail(left.error());

  const auto depositor = GiftEggs::trainerId(save->record);
  Draft next(*state_);
  for (PcRef ref : refs) {
    // The search runs on the draft, so slots filled earlier in this loop count as taken.
    const auto gap = Store::free(next.root(), to.box);
    if (!gap) return fail("That Box does not have enough room.");
    // With slot 5 free and requested, and slots 1 and 2 free as well, three creatures land in 5, 1
    // and 2. Slot 0, which the overload with a box number passes, never qualifies, so all of them
    // take gaps.
    const bool there = ref == refs[0] && to.slot >= 1 && to.slot <= Store::SLOTS && next.at(to).isNone();
    // Repair, `enterBox` and `adoptArchives` work on this copy, so the record that was read stays
    // as it is.
    Ref<Table> dez = deepCopy(SavedCreatures::at(save->record, generation, ref)).table();
    if (options.repair) {
      auto mended = needs.catalog.repair(source.version, dez);
      if (!mended) return fail(mended.error());
      dez = *mended;
    }
    if (ref.party) SavedCreatures::enterBox(needs.catalog.get(source.version), *dez);
    // Checked after repair and after leaving the party, in the form that will be stored.
    const auto check = needs.catalog.compatible(table({{"generation", generation}, {"dez", dez}}), source.version);
    if (!check.fatal.empty()) return fail(check.fatal);

    const auto known = findDeparture(next.root(), generation, dez);
    // A returning creature continues its old entry, with its id, its archives and whatever else
    // the entry held. The fields set below overwrite the rest with the present save's data.
    const Ref<Table> entry = known ? shallowCopy(next.root().get("departures").table()->get(*known)["entry"]) : table();
    // The departure is used up here, so a second creature in the same transfer cannot claim the
    // same entry.
    if (known)
      next.part("departures").set(*known, {});
    else
      entry->set("id", next.takeId());
    // Has to run before the display is made and the entry stored, because it takes the archives
    // out of `dez`.
    adoptArchives(*entry, *dez);
    entry->set("version", source.version);
    entry->set("generation", generation);
    entry->set("slotId", source.slotId);
    // Set even without a cart, to clear the one that a returning entry may still name.
    entry->set("cartId", source.cartId.empty() ? Value() : Value(source.cartId));
    entry->set("dez", dez);
    entry->set("display", needs.catalog.describe(source.version, dez));
    if (generation == 3) entry->set("depositorId", depositor ? Value(*depositor) : Value());
    next.put({to.box, there ? to.slot : *gap}, entry);
  }
  GiftEggs::recordProgress(next, source, save->record);
  return commit(next.done(), *save, *left);
}

// --- withdrawing

void Service::recordDeparture(Draft& next, BoxRef place, const Value& entry, const Value& dez, const BoxSource& source) {
  // The identity is taken from the creature as it enters the save, because `findDeparture`
  // compares it with what comes back from there. Filed under the entry's id, the departure keeps
  // the whole entry while its slot becomes empty.
  const std::string identity = SavedCreatures::identity(source.generation(), dez);
  next.part("departures")
      .set(entry["id"], table({{"entry", entry}, {"identity", identity.empty() ? Value() : Value(identity)}, {"path", source.path}}));
  next.put(place, {});
}

// The entry converted for that save's edition; its previous form joins the archives.
Result<Ref<Table>> Service::converted(const Ref<Table>& entry, const BoxSource& source, const Migration::Moves& moves) {
  // The chosen moves are looked up by entry id; without a choice, `convert` receives none.
  const auto other = moves.find(entry->get("id").number());
  const auto dez = Conversion::convert(entry, needs.catalog.get(entry->get("version").text()), needs.catalog.get(source.version),
                                       other == moves.end() ? Value() : Value(other->second));
  if (!dez) return fail(std::string(entry->get("display")["name"].text("This Kivvet")) + ": " + dez.error().message);
  // `was` is the form before conversion, stripped of its own archives. An entry in form B with
  // archive A that is converted to C ends up with the archives A and B.
  const Ref<Table> next = shallowCopy(entry), was = shallowCopy(entry), archives = shallowCopy(entry->get("archives"));
  was->set("archives", {});
  archives->append(was);
  next->set("archives", archives);
  next->set("version", source.version);
  next->set("generation", source.generation());
  next->set("dez", *dez);
  next->set("display", needs.catalog.describe(source.version, *dez));
  // These two belong to the form before conversion, and `was` still holds them.
  next->set("gciRaw", {});
  next->set("gciOriginal", {});
  return next;
}

// The slots that creatures entering this box will get.
static std::vector<PcRef> freePlaces(const Value& save, int generation, int box, size_t count) {
  // Returns fewer places than `count` if the box is too full: with 2 free slots and 4 creatures
  // the list has 2, which `withdraw` takes as a sign to try the next box.
  std::vector<PcRef> places;
  for (int slot = 1; slot <= SavedCreatures::slotCount(generation) && places.size() < count; ++slot)
    if (const PcRef place{.box = box, .index = slot}; SavedCreatures::at(save, generation, place).isNone()) places.push_back(place);
  return places;
}

// Moves entries out of a draft of the warehouse, converting and repairing them where needed, then
// inserts them into the save's box and, if asked, moves them on to the party or an exact slot. The
// commit at the end covers all of these steps.
Result<> Service::withdraw(const BoxSource& source, const std::vector<BoxRef>& refs, PcRef to, const TransferOptions& options) {
  if (refs.empty()) return fail("Select Kivvet to withdraw.");
  const auto save = read(source);
  if (!save) return fail(save.error());
  Draft next(*state_);
  std::vector<Value> leaving;
  for (BoxRef ref : refs) {
    // `recordDeparture` empties the slot in the draft, which is why a second mention finds
    // nothing.
    Ref<Table> entry = next.at(ref).table();  // null if the same creature was named twice
    if (!entry) return fail("A selected Box Kivvet is missing.");
    // Only the generation decides. An entry from another version of the same generation keeps its
    // form and just has to pass the check below.
    if (!(entry->get("generation") == source.generation())) {
      auto other = converted(entry, source, options.moves);
      if (!other) return fail(other.error());
      entry = *other;
    }
    if (options.repair) {
      const auto mended = needs.catalog.repair(source.version, entry->get("dez"));
      if (!mended) return fail(mended.error());
      // The entry may still be the one in `state_`, so it is copied before it changes.
      entry = shallowCopy(entry);
      entry->set("dez", *mended);
      entry->set("display", needs.catalog.describe(source.version, *mended));
    }
    const auto check = needs.catalog.compatible(entry, source.version);
    if (!check.fatal.empty()) return fail(check.fatal);
    leaving.push_back(entry->get("dez"));
    // The departure stores the converted and repaired entry, so a later deposit continues from
    // that form.
    recordDeparture(next, ref, entry, leaving.back(), source);
  }
  // To enter the party, creatures first go into the first box with enough room.
  const int generation = source.generation();
  // For four creatures, with 2 free slots in box 1 and 5 in box 2, the loop stops at box 2.
  int box = to.party ? 1 : to.box;
  auto landed = freePlaces(save->record, generation, box, leaving.size());
  while (to.party && landed.size() < leaving.size() && box < SavedCreatures::boxCount(generation))
    landed = freePlaces(save->record, generation, ++box, leaving.size());
  // `landed` was worked out on the save before this insertion; it names the slots that the second
  // step picks the creatures up from.
  auto filled = SavedCreatures::insert(save->record, generation, box, leaving);
  // An exact slot is honoured only in generation 3, and only if it was free before the insertion.
  // Otherwise the creatures stay where `insert` put them.
  const bool further = to.party || (generation == 3 && to.index && SavedCreatures::at(save->record, generation, to).isNone());
  // `moved` takes all creatures out before it puts any back, so the target may be one of the slots
  // in `landed`.
  if (filled && further) filled = moved(*filled, source, landed, to);
  return filled ? commit(next.done(), *save, *filled) : fail(filled.error());
}

// The stored creature with the fields that only party members have. Null: its edition is not imported.
Ref<Table> Service::prepareForParty(const Value& stored, const BoxSource& source) {
  // Works on a copy, so the stored entry does not gain the party fields.
  Ref<Table> dez = deepCopy(stored).table(), display = needs.catalog.describe(source.version, stored);
  if (source.generation() == 3) {
    // A display without HP means that the stats could not be worked out; the callers turn null
    // into a message.
    if (display->get("hp").isNone()) return nullptr;
    writeStats(*dez, display);
    return dez;
  }
  const Value stats = display->get("stats"), most = stats["hp"];
  if (most.isNone()) return nullptr;
  dez->set("stats", deepCopy(stats));
  dez->set("maxHp", most);
  // Stored HP is kept but limited to the maximum: 50 with a maximum of 40 becomes 40, and a
  // missing value becomes 40 too.
  dez->set("hp", std::min(dez->get("hp").number(most.number()), most.number()));
  if (source.generation() == 2) SavedCreatures::leaveBox(needs.catalog.get(source.version), *dez);
  return dez;
}

// Brings a whole saved team into the party or none of it. Unlike `withdraw`, it neither converts
// nor repairs, so each member has to suit the save as it is.
Result<> Service::deployPreset(const BoxSource& source, int index) {
  const Value team = state_->get("presets")[index]["ids"];
  if (!team.isTable()) return fail("Choose a saved team.");
  const auto save = read(source);
  if (!save) return fail(save.error());
  const Ref<Table> filled = deepCopy(save->record).table();
  // A reference into `filled`: whatever is appended here is part of the save that gets committed.
  Table& party = SavedCreatures::party(*filled);
  if (party.length() + team.table()->length() > SavedCreatures::PARTY) return fail("The party needs room for the entire team.");
  Draft next(*state_);
  // The list counts from 1 and ends at the first empty place.
  for (int i = 1; !team[i].isNone(); ++i) {
    // Searched in the draft, where members already sent are gone, so an id that is listed twice
    // fails here.
    const auto member = Store::find(next.root(), team[i]);
    if (!member) return fail("A preset member is currently outside Box storage.");
    const auto check = needs.catalog.compatible(member->entry, source.version);
    if (!check.fatal.empty()) return fail(check.fatal);
    if (member->entry["dez"]["isEgg"].truthy()) return fail("Hatch eggs before deploying a team.");
    const Ref<Table> dez = prepareForParty(member->entry["dez"], source);
    if (!dez) return fail("Import complete species data before deploying this team.");
    party.append(dez);
    // The new length is the slot just filled; its mail is cleared so that the creature does not
    // take over what was left there.
    if (source.generation() == 2) SavedCreatures::clearMail(*filled, int(party.length()));
    SavedCreatures::registerReceived(*filled, source.generation(), dez);
    // The entry is kept in its stored form, while the identity comes from the form that joined the
    // party.
    recordDeparture(next, member->place, member->entry, dez, source);
  }
  return commit(next.done(), *save, filled);
}

// --- gift eggs

Result<GiftEggs::Progress> Service::giftProgress(const BoxSource& source) {
  const auto save = read(source);
  return save ? GiftEggs::progress(*state_, source, save->record) : fail(save.error());
}

Result<> Service::claimEgg(const BoxSource& source, std::optional<uint32_t> seed) {
  const auto save = read(source);
  if (!save) return fail(save.error());
  const auto progress = GiftEggs::progress(*state_, source, save->record);
  if (!progress) return fail(progress.error());
  if (!progress->eligible) return fail("The next gift egg has not been unlocked.");
  // Box numbers start at 1, so box 0 means that no place has been found, which also keeps the loop
  // running.
  BoxRef place;
  for (int box = 1; box <= Store::BOXES && !place.box; ++box)
    if (const auto slot = Store::free(*state_, box)) place = {box, *slot};
  if (!place.box) return fail("Make room in Box storage before claiming this egg.");
  // Without a seed, the clock's reading times 1e6 is cut to 32 bits: a reading of 5000 gives
  // 5000000000, which becomes 705032704. The step through `int64_t` matters, because converting a
  // double that is too large straight to `uint32_t` is undefined.
  const auto egg =
      GiftEggs::create(needs.catalog.get(source.version), progress->nextAward, seed.value_or(uint32_t(int64_t(needs.clock.now() * 1e6))));
  if (!egg) return fail(egg.error());

  Draft next(*state_);
  next.put(place, table({{"id", next.takeId()},
                         {"version", source.version},
                         {"generation", 3},
                         {"slotId", source.slotId},
                         {"cartId", source.cartId.empty() ? Value() : Value(source.cartId)},
                         {"depositorId", *GiftEggs::trainerId(save->record)},
                         {"dez", egg->dez},
                         {"display", needs.catalog.describe(source.version, egg->dez)},
                         {"gift", progress->nextAward}}));
  // The award is claimed on a copy, and the progress is recorded from that copy, so the warehouse
  // notes it as claimed. Egg, claim and progress go into one commit; split up, an error could
  // leave an egg without its claim.
  const Ref<Table> claimed = shallowCopy(save->record);
  GiftEggs::claim(*claimed, progress->nextAward);
  GiftEggs::recordProgress(next, source, claimed);
  return commit(next.done(), *save, claimed);
}

// --- tickets and items

Result<> Service::event(const BoxSource& source, std::string_view id, bool collect) {
  const auto save = read(source);
  if (!save) return fail(save.error());
  if (!needs.events) return fail("The relay could not be reached, so no tickets can be received.");
  const auto next =
      collect ? needs.events->collect(save->record, source.version, id) : needs.events->receive(save->record, source.version, id);
  // The warehouse's creatures do not change, but it is still committed, since `stamped` links the
  // save in it.
  return next ? commit(Draft(*state_).done(), *save, *next) : fail(next.error());
}

Result<> Service::depositItem(const BoxSource& source, const Value& item, int count) {
  const auto save = read(source);
  if (!save) return fail(save.error());
  // The result holds both changed sides, warehouse and save, which must be committed together or
  // the items would be doubled or lost.
  const auto moved = Items::deposit(*state_, save->record, needs.catalog.get(source.version), item, count);
  return moved ? commit(moved->state, *save, moved->save) : fail(moved.error());
}

Result<> Service::withdrawItem(const BoxSource& source, std::string_view key, int count) {
  const auto save = read(source);
  if (!save) return fail(save.error());
  const auto moved = Items::withdraw(*state_, save->record, needs.catalog.get(source.version), key, count);
  return moved ? commit(moved->state, *save, moved->save) : fail(moved.error());
}

// --- moving within a save

Result<> Service::addToParty(Table& save, const std::vector<Ref<Table>>& moved, const BoxSource& source) {
  Table& party = SavedCreatures::party(save);
  // The room is checked for the whole group before the first one is appended.
  if (party.length() + moved.size() > SavedCreatures::PARTY) return fail("The party is full.");
  for (const Ref<Table>& dez : moved) {
    const bool complete = std::ranges::all_of(std::array{"level", "hp", "maxHp", "attack"}, [&](const char* f) { return dez->has(f); });
    // In generation 3 a creature from a box can lack these fields, and they are then worked out
    // with full HP. One that has all four, such as a member moved within the party, keeps its
    // current HP.
    if (source.generation() == 3 && !complete) {
      const Ref<Table> display = needs.catalog.describe(source.version, dez);
      if (display->get("hp").isNone()) return fail("Import complete species data before moving this Kivvet to the party.");
      writeStats(*dez, display);
    }
    party.append(dez);
    if (source.generation() == 2) SavedCreatures::clearMail(save, int(party.length()));
  }
  return {};
}

// Generation 3 boxes have fixed slots that may have gaps; in the others a box is a row without
// gaps, so a creature put in shifts those behind it.
static Result<> addToBox(Table& save, int generation, const std::vector<Ref<Table>>& moved, PcRef target) {
  Table& places = SavedCreatures::openBox(save, generation, target.box);
  const int slots = SavedCreatures::slotCount(generation);
  if (generation == 3) {
    for (const Ref<Table>& dez : moved) {
      // Starts at the target and goes on to the next free slot, wrapping at the end: in a box of
      // 30 slots, 30 % 30 + 1 leads back to 1. After `slots` tries every slot has been seen, and
      // the box is full.
      int tried = 0, slot = target.index;
      for (; tried < slots && !SavedCreatures::inSlot(Ref<Table>(&places), slot).isNone(); ++tried) slot = slot % slots + 1;
      if (tried == slots) return fail(FULL_PC_BOX);
      places.set(slot, dez);
    }
    return {};
  }
  std::vector<Value> row;
  for (size_t i = 1; i <= places.length(); ++i) row.push_back(places.get(double(i)));
  if (row.size() + moved.size() > size_t(slots)) return fail(FULL_PC_BOX);
  // The target counts from 1 and is limited to the end of the row: with 4 creatures, target 3
  // inserts before the third, and target 10 gives min(9, 4) = 4, which appends.
  row.insert(row.begin() + std::min<ptrdiff_t>(target.index - 1, ptrdiff_t(row.size())), moved.begin(), moved.end());
  // The row is written back whole, because everything behind the insertion has a new number.
  for (size_t i = 0; i < row.size(); ++i) places.set(double(i + 1), row[i]);
  return {};
}

// Returns the changed save.
Result<Ref<Table>> Service::moved(const Value& save, const BoxSource& source, const std::vector<PcRef>& refs, PcRef target) {
  const int generation = source.generation();
  // Only a box target needs valid numbers; for the party they are ignored, and the creatures are
  // appended.
  const bool place = target.box >= 1 && target.box <= SavedCreatures::boxCount(generation) && target.index >= 1 &&
                     target.index <= SavedCreatures::slotCount(generation);
  if (!target.party && !place) return fail("Choose a valid destination PC box.");
  const CatalogData& data = needs.catalog.get(source.version);
  std::vector<Ref<Table>> moving;
  for (PcRef ref : refs) {
    const Value dez = SavedCreatures::at(save, generation, ref);
    if (dez.isNone()) return fail("A selected Kivvet is missing.");
    // Copied out first, since the refs name positions in `save` as it was before the removal.
    moving.emplace_back(deepCopy(dez).table());
    // The fields are adapted only if a creature crosses between party and box; moves within either
    // leave it as it is.
    if (target.party && !ref.party) SavedCreatures::leaveBox(data, *moving.back());
    if (!target.party && ref.party) SavedCreatures::enterBox(data, *moving.back());
  }
  // Removing before adding frees the creatures' own slots, so they can be rearranged even in a
  // full box. The target then counts in what is left: in a row A, B, C, moving A to 3 gives B, C,
  // A.
  auto next = SavedCreatures::remove(save, generation, refs);
  if (!next) return next;
  const auto done = target.party ? addToParty(**next, moving, source) : addToBox(**next, generation, moving, target);
  return done ? next : fail(done.error());
}

Result<> Service::movePC(const BoxSource& source, const std::vector<PcRef>& refs, PcRef target, const TransferOptions& options) {
  if (refs.empty()) return fail("Select Kivvet to move.");
  const auto save = read(source);
  if (!save) return fail(save.error());
  if (options.seen && *options.seen != save->text) return fail("That save changed. Reload before moving.");
  const auto next = moved(save->record, source, refs, target);
  // `commit` copies the state before changing it, so `state_` can be passed directly.
  return next ? commit(state_, *save, *next) : fail(next.error());
}

}  // namespace box
