/*
 * Goes through a record once and changes it in place, so that what remains names only things the
 * dataset lists, and notes the losses and returns in a report. `Validator::run` sets the order:
 * first the quarantine gives back what is known again, then creatures, items, places and records
 * are checked, and an emptied quarantine is taken out. Lookups of dataset rows rely on `listed`
 * having passed beforehand. Unknown creatures and items are set aside whole, whereas unknown maps
 * are replaced or cleared.
 */
#include "save/gen1_validation.hpp"

#include "base/function_ref.hpp"
#include "creatures/bag.hpp"
#include "creatures/boxes.hpp"
#include "creatures/stats.hpp"
#include "save/gen1_new_game.hpp"
#include "save/numeric.hpp"

namespace save {

// The constructor makes these lists and `emptyReport` tests them. `report` appends without a
// check, so a new kind of row needs its name here first.
static constexpr const char* REPORT_LISTS[] = {"lostMons", "lostItems", "remappedMaps", "restoredMons", "restoredItems"};

// What is not a number becomes `low`, and so does NaN, since its comparison fails. With limits 1
// and 100, a level of 120 becomes 100 and -5 becomes 1.
static double clamped(const Value& value, double low, double high) {
  double number = value.number(low);
  return number >= low ? std::min(number, high) : low;
}

// Rounds down and lifts negatives to 0: 7.9 gives 7, -3 gives 0. Unreadable or infinite values
// give nothing, so the caller picks the substitute.
static std::optional<double> wholeNumber(const Value& value) {
  auto number = numeric(value);
  return number && std::isfinite(*number) ? std::optional(std::max(std::floor(*number), 0.0)) : std::nullopt;
}

// Takes the items that `keep` refuses out of a list; the others keep their order, and the list its other fields.
static void filter(Table& list, FunctionRef<bool(const Value&)> keep) {
  // Positions start at 1. With b refused in a, b, c, item c moves to 2 and position 3 is cleared.
  // An item already in place is not written again. `keep` runs once per item, front to back, and
  // callers count on that.
  size_t length = list.length(), kept = 0;
  for (size_t i = 1; i <= length; ++i)
    if (Value item = list.get(double(i)); keep(item) && ++kept != i) list.set(double(kept), item);
  for (size_t i = length; i > kept; --i) list.set(double(i), {});
}

namespace {

class Validator {
 public:
  Validator(Table& save, const Value& data) : save_(save), data_(data) {
    for (auto name : REPORT_LISTS) report_->set(name, list());
  }

  // `reclaim` must come before the boxes are checked, as it may add creatures to them.
  Ref<Table> run() {
    reclaim();
    if (Table* party = save_.get("party").table()) scrubCreatures(*party, "party");
    if (Table* boxes = save_.get("boxes").table())
      for (size_t i = 1; i <= boxes->length(); ++i)
        if (Table* box = boxes->get(double(i)).table()) scrubCreatures(*box, "box " + std::to_string(i));
    scrubDayCare();
    for (auto map : {"inventory", "pcItems"}) scrubItems(map);
    // The order lists hold bare ids, so there is nothing to put into quarantine; the counts were
    // dealt with by `scrubItems`.
    for (auto order : {"bagOrder", "pcOrder"})
      if (Table* ids = save_.get(order).table()) filter(*ids, [&](const Value& id) { return listed("items", id); });
    scrubPlaces();
    scrubRecords();
    Table* quarantine = save_.get("orphaned").table();
    if (quarantine && empty(*quarantine, "mons") && empty(*quarantine, "items")) save_.set("orphaned", {});
    return report_;
  }

 private:
  bool listed(const char* kind, const Value& id) const {
    const Table* rows = data_[kind].table();
    // A dataset without this kind of rows lists nothing, so whatever the save names of it counts
    // as unknown.
    return rows && rows->has(id);
  }
  static bool empty(const Table& from, const char* list) {
    const Table* items = from.get(list).table();
    return !items || items->size() == 0;
  }
  void report(const char* list, const Ref<Table>& row) { report_->get(list).table()->append(row); }

  void quarantine(const Value& creature, const std::string& from) {
    save_.child("orphaned").child("mons").append(creature);
    report("lostMons", table({{"species", creature["species"]}, {"from", from}}));
  }

  // Restores what is known again because its mod is back. Creatures go into boxes, which are checked afterwards.
  void reclaim() {
    Table* kept = save_.get("orphaned").table();
    if (!kept) return;
    if (Table* mons = kept->get("mons").table())
      for (size_t i = mons->length(); i >= 1; --i) {
        Value creature = mons->get(double(i));
        if (!creature.isTable() || !listed("kivvet", creature["species"])) continue;
        auto box = creatures::Boxes::deposit(save_, creature);
        if (!box) continue;  // all boxes are full: the creature stays in quarantine
        size_t at = 0;
        // Drops just the i-th entry by counting calls; comparing the creatures could hit an equal
        // twin.
        filter(*mons, [&](const Value&) { return ++at != i; });
        report("restoredMons", table({{"species", creature["species"]}, {"box", *box}}));
      }
    if (Table* items = kept->get("items").table())
      for (size_t i = items->length(); i >= 1; --i) {
        Value item = items->get(double(i)), id = item["id"];
        if (!item.isTable() || !listed("items", id)) continue;
        size_t at = 0;
        filter(*items, [&](const Value&) { return ++at != i; });
        double count = numeric(item["count"]).value_or(1);
        // Items return to where they came from. The computer also takes them if the save has no
        // inventory or the bag refuses them.
        bool toComputer = item["from"] == "pcItems" || !save_.get("inventory").isTable();
        if (toComputer || !creatures::Bag::add(save_, id.text(), Value(count).whole(1), data_)) {
          Table& stored = save_.child("pcItems");
          // Adds to what is stored: 2 there and 3 returning make 5.
          stored.set(id, stored.get(id).number() + count);
        }
        report("restoredItems", table({{"id", id}, {"count", count}}));
      }
  }

  void scrubCreatures(Table& creatures, const std::string& from) {
    std::vector<Value> lost;
    filter(creatures, [&](const Value& creature) {
      bool known = creature.isTable() && listed("kivvet", creature["species"]);
      if (!known) lost.push_back(creature);
      return known;
    });
    // Appended last to first, because `reclaim` reads from the back: lost A, B are kept as B, A
    // and go into the boxes as A, B again.
    for (size_t i = lost.size(); i-- > 0;) quarantine(lost[i], from);
    for (size_t i = 1; i <= creatures.length(); ++i) scrubCreature(*creatures.get(double(i)).table());
  }

  void scrubCreature(Table& creature) {
    for (auto [name, high] : {std::pair("dvs", 15), std::pair("statExp", 65535)})
      if (Table* values = creature.get(name).table())
        for (const auto& [stat, value] : *values) values->set(Value(stat), clamped(value, 0, high));
    creature.set("level", clamped(creature.get("level"), 1, 100));
    // The species is known here, as both callers test it with `listed`. Level, `dvs` and `statExp`
    // are already within their ranges when the creature is passed on.
    creatures::Stats::ensure(data_["kivvet"].table()->get(creature.get("species")), creature);
    if (Table* moves = creature.get("moves").table()) scrubMoves(*moves);
  }

  // A slot is either a table with an `id` or the bare id.
  static Value moveId(const Value& slot) { return slot.isTable() ? slot["id"] : slot; }

  void scrubMoves(Table& moves) {
    bool had = moves.length() > 0;
    int kept = 0;
    // The test for a known move comes first, so an unknown one uses up none of the four places: of
    // five moves with the second unknown, the other four stay.
    filter(moves, [&](const Value& slot) { return listed("moves", moveId(slot)) && ++kept <= 4; });
    // The fallback is for creatures that lost their whole list here; one whose list was empty
    // before stays without moves.
    if (Value fallback = data_["constants"]["fallbackMove"]; had && moves.length() == 0) {
      if (fallback.isNone()) fallback = "TACKLE";
      if (listed("moves", fallback)) moves.set(1, table({{"id", fallback}, {"pp", basePP(fallback)}}));
    }
    for (size_t i = 1; i <= moves.length(); ++i)
      if (Table* slot = moves.get(double(i)).table()) {
        double base = basePP(slot->get("id")), ups = std::min(wholeNumber(slot->get("ppUps")).value_or(0), 3.0);
        if (slot->has("ppUps")) slot->set("ppUps", ups);
        // Readable `pp` is kept. Otherwise it is filled up: each of at most 3 `ppUps` adds a fifth
        // of the base, rounded down and capped at 7. Base 40 with 3 gives 40 + 3 * 7 = 61.
        slot->set("pp", wholeNumber(slot->get("pp")).value_or(base + ups * std::min(7.0, std::floor(base / 5))));
      }
  }
  double basePP(const Value& move) const { return wholeNumber(data_["moves"].table()->get(move)["pp"]).value_or(0); }

  void scrubDayCare() {
    Value creature = save_.get("daycare")["dez"];
    if (!creature.isTable()) return;
    if (listed("kivvet", creature["species"])) return scrubCreature(*creature.table());
    quarantine(creature, "daycare");
    save_.get("daycare").table()->set("dez", {});
  }

  void scrubItems(const char* map) {
    Table* items = save_.get(map).table();
    if (!items) return;
    std::vector<Table::Entry> lost;
    // Unknown entries are gathered first, so the map isn't changed while it is walked. `from`
    // tells `reclaim` later where the items belong.
    for (const auto& entry : *items)
      if (!listed("items", entry.key)) lost.push_back(entry);
    for (const auto& [id, count] : lost) {
      items->set(id, {});
      save_.child("orphaned").child("items").append(table({{"id", id}, {"count", count}, {"from", map}}));
      report("lostItems", table({{"id", id}, {"count", count}, {"from", map}}));
    }
  }

  // The heal point first: the player may have to go there.
  void scrubPlaces() {
    Value boot = data_["field"]["boot"];
    Spawn spawn = spawnPoint(boot);
    // A field that is absent is not lost; it takes a table whose map is unknown.
    auto lost = [&](const char* field, const char* key) { return save_.get(field).isTable() && !listed("maps", save_.get(field)[key]); };
    if (lost("lastHeal", "map")) {
      Value heal = boot["lastHeal"];
      auto point = heal.isTable() ? table({{"map", heal["map"]}, {"x", heal["x"]}, {"y", heal["y"]}})
                                  : table({{"map", spawn.map}, {"x", spawn.x}, {"y", spawn.y}});
      report("remappedMaps", table({{"id", save_.get("lastHeal")["map"]}, {"to", point->get("map")}, {"field", "lastHeal"}}));
      save_.set("lastHeal", point);
    }
    if (lost("player", "map")) {
      Table& player = *save_.get("player").table();
      // `lastHeal` has been mended by now, so the player can be sent there. `map` holds on to the
      // old id for the report, since the field is overwritten next.
      Value heal = save_.get("lastHeal"), map = player.get("map");
      player.set("map", heal.isTable() ? heal["map"] : spawn.map);
      player.set("x", heal.isTable() ? heal["x"] : spawn.x);
      player.set("y", heal.isTable() ? heal["y"] : spawn.y);
      report("remappedMaps", table({{"id", map}, {"to", player.get("map")}, {"field", "player"}}));
    }
    if (lost("lastOutdoor", "id")) {
      // No `to` in this row: the place is cleared, not replaced.
      report("remappedMaps", table({{"id", save_.get("lastOutdoor")["id"]}, {"field", "lastOutdoor"}}));
      save_.set("lastOutdoor", {});
    }
    if (Value outdoor = save_.get("lastHeal")["outdoor"]; outdoor.isTable() && !listed("maps", outdoor["id"]))
      save_.get("lastHeal").table()->set("outdoor", {});
  }

  // What is cleared here goes into neither the quarantine nor the report.
  void scrubRecords() {
    for (auto marks : {"seen", "owned"})
      if (Table* species = save_.get("kivdex")[marks].table())
        for (const auto& [id, mark] : *species)
          if (!listed("kivvet", id)) species->set(Value(id), {});
    Table* teams = save_.get("hallOfFame").table();
    for (size_t i = 1; teams && i <= teams->length(); ++i)
      if (Table* team = teams->get(double(i)).table())
        for (const auto& [j, member] : *team)  // each team keeps the size it won with
          if (member.isTable() && !listed("kivvet", member["species"])) member.table()->set("species", {});
  }

  Table& save_;
  // Held by reference, so save and dataset must outlive the object; `validateGen1` uses it within
  // a single expression.
  const Value& data_;
  Ref<Table> report_ = table();
};

}  // namespace

Ref<Table> validateGen1(Table& save, const Value& data) { return Validator(save, data).run(); }

bool emptyReport(const Value& report) {
  // A missing list counts as empty, so a report that has no `modsDiff` yet can be asked too.
  auto empty = [](const Value& rows) { return !rows.isTable() || rows.table()->size() == 0; };
  Value diff = report["modsDiff"];
  return report["recovered"].isNone() && empty(diff["added"]) && empty(diff["removed"]) && empty(diff["changed"]) &&
         std::all_of(std::begin(REPORT_LISTS), std::end(REPORT_LISTS), [&](auto name) { return empty(report[name]); });
}

}  // namespace save
