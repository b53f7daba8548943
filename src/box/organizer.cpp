/*
 * Rearranges creatures in boxes by sorting them or by distributing them with rules, for the
 * warehouse and for the PC of a save. `warehouse` and `game` bring both into the same `Layout`,
 * and `analyze` assigns its rows to rules. `plan` then works out a place for each creature without
 * changing anything. The two `apply` methods write the planned places into a new state or a copy
 * of the save, so a failed plan leaves the input as it was.
 */
#include "box/organizer.hpp"

#include <algorithm>
#include <charconv>
#include <map>

#include "box/saved_creatures.hpp"
#include "box/search.hpp"
#include "core/game_version.hpp"

namespace box {
namespace {

// --- conditions

// Whether a list such as "Water / Fire" has the part "fire".
bool hasPart(const Value& list, char between, const std::string& wanted) {
  // The added separator ends the last part as well, so the loop needs no extra step after it. For
  // "water / fire" it looks at "water " and " fire" and compares them without the blanks; a part
  // that is empty or blank is passed over.
  const std::string text = Search::normalize(list) + between;
  for (size_t start = 0, end; (end = text.find(between, start)) != text.npos; start = end + 1) {
    const size_t first = text.find_first_not_of(" \t", start), last = text.find_last_not_of(" \t", end - 1);
    if (first < end && text.compare(first, last + 1 - first, wanted) == 0) return true;
  }
  return false;
}

bool meetsCondition(const Value& condition, const Value& entry) {
  const std::string_view field = condition["field"].text();
  const Value display = entry["display"], value = condition["value"];
  // A missing flag counts as false, so a condition that asks for "not shiny" also accepts
  // creatures without the field.
  if (field == "shiny" || field == "egg") return value.is(display[field].is(true));
  if (field == "levelMin" || field == "levelMax") {
    // Both limits are inclusive, and a creature without a level meets neither.
    const Value level = display["level"];
    return level.isNumber() && (field == "levelMin" ? level.number() >= value.number() : level.number() <= value.number());
  }
  if (field == "game") return entry["version"] == value;
  if (field == "mark") {
    // The position in `MARKS` is the bit number: the third mark tests bit 2. The order of that
    // list is therefore part of the data's meaning, and an unknown mark is never met.
    const auto mark = std::ranges::find(OrganizerConfig::MARKS, value.text());
    return mark != std::end(OrganizerConfig::MARKS) && (Search::markings(entry) >> (mark - OrganizerConfig::MARKS) & 1);
  }
  const std::string wanted = Search::normalize(value);
  // Tags match on any part of their text, whereas types and moves must match a whole item of their
  // list.
  if (field == "tag") return Search::normalize(entry["tags"]).find(wanted) != std::string::npos;
  if (field == "type") return hasPart(display["types"], '/', wanted);
  if (field == "move") return hasPart(display["moves"], ',', wanted);
  return !display[field].isNone() && Search::normalize(display[field]) == wanted;
}

// With "any" the first condition met decides for the rule; otherwise the first one not met decides
// against it. Without conditions, "any" matches nothing and the other mode matches everything.
bool matches(const Value& rule, const Value& entry) {
  const bool any = rule["match"] == "any";
  for (int i = 1; !rule["conditions"][i].isNone(); ++i)
    if (meetsCondition(rule["conditions"][i], entry) == any) return any;
  return !any;
}

// The first rule that matches, from 1; 0: none.
int ruleFor(const Value& config, const Value& entry) {
  if (!(config["mode"] == "rules")) return 0;
  // The order of the rules is their priority: a creature that fits several goes to the earliest.
  for (int i = 1; !config["rules"][i].isNone(); ++i)
    if (matches(config["rules"][i], entry)) return i;
  return 0;
}

// --- sorting

Value sortValue(const Value& display, std::string_view key) {
  // Flags always give a value, 0 or 1. For the other keys an unusable value becomes none, which
  // `compare` puts last: a species number of 0, a level that isn't a number, or an empty text.
  if (key == "shiny" || key == "egg") return int(display[key].truthy());
  const Value value = display[key == "species" ? "national" : key == "type" ? "types" : key];
  if (key == "species") return value.number() > 0 ? value : Value();
  if (key == "level" || key == "friendship") return value.isNumber() ? value : Value();
  const std::string text = Search::normalize(value);
  return text.empty() ? Value() : Value(text);
}

// Below 0: `a` comes first. Creatures without a value come last, in either direction.
int compare(const Value& a, const Value& b, bool descending = false) {
  // Handled before the direction is applied, so reversing the order doesn't bring creatures
  // without a value to the front.
  if (a.isNone() || b.isNone()) return int(a.isNone()) - int(b.isNone());
  const int order = a.isText() ? a.text().compare(b.text()) : int(a.number() > b.number()) - int(a.number() < b.number());
  return descending ? -order : order;
}

// Holds the sort keys, worked out once per creature instead of in each comparison. `found` points
// into the rows of the layout, which must outlive it.
struct Sorted {
  const Store::Found* found;
  std::array<Value, 4> keys;
};

std::vector<Sorted> sorted(const std::vector<const Store::Found*>& group, const Value& config) {
  // The chosen key comes first and the others break ties. Only the chosen one is reversed: by
  // level descending, two creatures at level 50 still follow each other by ascending species
  // number.
  const std::string_view keys[] = {config["sort"].text(), "species", "name", "level"};
  const bool descending = config["descending"].is(true);
  std::vector<Sorted> rows;
  for (const Store::Found* found : group) {
    rows.push_back({found, {}});
    for (size_t i = 0; i < std::size(keys); ++i) rows.back().keys[i] = sortValue(found->entry["display"], keys[i]);
  }
  std::ranges::stable_sort(rows, [&](const Sorted& a, const Sorted& b) {  // equal ones keep their order
    for (size_t i = 0; i < std::size(keys); ++i)
      if (const int order = compare(a.keys[i], b.keys[i], descending && i == 0)) return order < 0;
    return false;
  });
  return rows;
}

// --- planning

struct Places {
  int capacity;
  std::vector<std::map<int, const Store::Found*>> boxes;  // by number from 1, then by slot

  // Fills the free slots of these boxes; false: there are too few.
  bool fill(const std::vector<Sorted>& rows, const std::vector<int>& range) {
    auto row = rows.begin();
    for (int box : range)
      for (int slot = 1; slot <= capacity && row != rows.end(); ++slot)
        if (boxes[box].try_emplace(slot, row->found).second) ++row;
    return row == rows.end();
  }
  void closeGaps(int box) {
    std::map<int, const Store::Found*> closed;
    // The map runs in slot order, so the sequence survives: slots 2, 5 and 6 become 1, 2 and 3.
    for (const auto& [slot, found] : boxes[box]) closed.emplace(int(closed.size()) + 1, found);
    boxes[box] = std::move(closed);
  }
};

std::vector<int> span(int first, int last) {
  std::vector<int> boxes;
  for (int box = first; box <= last; ++box) boxes.push_back(box);
  return boxes;
}

// The boxes whose contents may change: the one chosen in `config["box"]`, or the whole range when
// that is 0 or absent.
std::vector<int> rewritten(const Organizer::Layout& layout, const Value& config) {
  const int only = config["box"].whole();
  return only ? span(only, only) : span(1, layout.count);
}

// Compares the layout with the planned places. Assignments come out by box and then by slot, and
// they include creatures that stay where they are, since the warehouse is rebuilt from this list.
Organizer::Report reportOf(const Organizer::Layout& layout, const Places& places) {
  Organizer::Report report{.total = int(layout.rows.size())};
  for (int box = 1; box <= layout.count; ++box) {
    auto& told = report.boxes.emplace_back();
    told.name = layout.names[size_t(box) - 1];
    told.capacity = layout.capacity;
    told.before = int(std::ranges::count(layout.rows, box, [](const Store::Found& row) { return row.place.box; }));
    told.after = int(places.boxes[box].size());
    for (const auto& [slot, found] : places.boxes[box]) {
      report.assignments.push_back({found->place, {box, slot}, found->entry});
      told.moved += report.assignments.back().moved();
    }
    report.moved += told.moved;
  }
  return report;
}

}  // namespace

// `rules` runs parallel to `layout.rows` and holds a rule number from 1, or 0 for none;
// `ruleCounts` starts at index 0 for rule 1. The boxes of a rule are reserved even if it matches
// no creature, so the rest is never spread into them.
auto Organizer::analyze(const Layout& layout, const Value& config) -> Result<Analysis> {
  if (auto sound = OrganizerConfig::validate(config, layout.count); !sound) return fail(sound.error());
  Analysis found{.total = int(layout.rows.size())};
  if (config["mode"] == "rules")
    for (int i = 1; !config["rules"][i].isNone(); ++i) {
      found.ruleCounts.push_back(0);
      for (int box : span(config["rules"][i]["firstBox"].whole(), config["rules"][i]["lastBox"].whole())) found.reserved.insert(box);
    }
  for (const Store::Found& row : layout.rows) {
    found.rules.push_back(ruleFor(config, row.entry));
    ++(found.rules.back() ? found.ruleCounts[size_t(found.rules.back()) - 1] : found.remaining);
  }
  for (int box : span(1, layout.count))
    if (!found.reserved.contains(box)) found.freeBoxes.push_back(box);
  return found;
}

auto Organizer::plan(const Layout& layout, const Value& config) -> Result<Report> {
  const auto analysis = analyze(layout, config);
  if (!analysis) return fail(analysis.error());
  const bool byRules = config["mode"] == "rules", keep = byRules && config["fallback"] == "keep";
  const int only = config["box"].whole();
  // One more than the number of boxes, so that box numbers from 1 serve as indexes; element 0
  // stays empty.
  Places places{layout.capacity, {size_t(layout.count) + 1, std::map<int, const Store::Found*>()}};
  std::vector<std::vector<const Store::Found*>> groups(analysis->ruleCounts.size() + 1);  // by rule; group 0 has the rest
  for (size_t i = 0; i < layout.rows.size(); ++i) {
    const Store::Found& row = layout.rows[i];
    const int rule = analysis->rules[i];
    // Creatures that no rule claims stay put if the fallback says so, or if only another box is
    // being organized. They are entered before any `fill`, which then works around them.
    if (!rule && (keep || (only && row.place.box != only)))
      places.boxes[row.place.box][row.place.slot] = &row;
    else
      groups[size_t(rule)].push_back(&row);
  }
  // Rules are filled in their order, so where ranges overlap the earlier rule takes the first free
  // slots. Without rules there is only group 0 and this loop does nothing.
  for (size_t i = 1; i < groups.size(); ++i) {
    const Value rule = config["rules"][int(i)];
    if (!places.fill(sorted(groups[i], config), span(rule["firstBox"].whole(), rule["lastBox"].whole())))
      return fail("Rule " + std::to_string(i) + " needs more room in its destination. Widen its box range.");
  }
  if (!places.fill(sorted(groups[0], config), only ? span(only, only) : analysis->freeBoxes))
    return fail("The remaining Kivvet need more room outside the rule boxes. Keep their boxes or free a destination.");
  // Placing around kept creatures can leave holes, which a compact layout doesn't allow. This has
  // to follow the last `fill`, and the report comes after it so that it shows the final slots.
  if (layout.compact)
    for (int box : rewritten(layout, config)) places.closeGaps(box);
  Report report = reportOf(layout, places);
  report.ruleCounts = analysis->ruleCounts;
  return report;
}

// --- the warehouse

auto Organizer::warehouse(const Table& state) -> Layout {
  Layout layout{.count = Store::BOXES, .capacity = Store::SLOTS, .rows = Search::find(state, "")};
  for (int box = 1; box <= Store::BOXES; ++box) layout.names.emplace_back(state.get("boxes")[box]["name"].text());
  return layout;
}

auto Organizer::applyWarehouse(const Table& state, const Value& config) -> Result<Arranged> {
  auto report = plan(warehouse(state), config);
  if (!report) return fail(report.error());
  Draft next(state);
  // Each box gets a new table, so the writes below don't touch the tables of the old state. The
  // report holds the entries meanwhile, including those that were kept in place.
  for (int box = 1; box <= Store::BOXES; ++box) next.box(box).set("mons", table());
  for (const Report::Assignment& row : report->assignments)
    next.root().get("boxes")[row.to.box]["mons"].table()->set(row.to.slot, row.entry);
  return Arranged{next.done(), std::move(*report)};
}

// --- the PC of a save

static Value boxesOf(const Value& save, int generation) {
  // Generation 3 keeps its boxes under `storage`; earlier saves have `boxes` or a single `box`,
  // which is treated as box 1. A save with none of these counts as having an empty PC.
  const Value third = save["storage"]["boxes"], only = save["box"];
  if (generation == 3) return third.isNone() ? Value(table()) : third;
  return !save["boxes"].isNone() ? save["boxes"] : only.isNone() ? Value(table()) : Value(list({only}));
}

static int slotOf(const Value& key) {  // the key may be 3 or "3"; 0: neither
  if (key.isNumber()) return key == key.whole() ? key.whole() : 0;
  int slot = 0;
  const std::string_view text = key.text();
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), slot);
  // The whole text must be a number in range: "3x", an empty text or an overflow gives 0, which
  // `game` refuses as a slot.
  return error == std::errc() && end == text.data() + text.size() ? slot : 0;
}

auto Organizer::game(const Value& save, std::string_view version, Catalog& catalog) -> Result<Layout> {
  const core::Edition* edition = core::GameVersion::find(version);
  if (!edition) return fail("Choose a supported game.");
  // Checked first because the entries below are described with this game's data.
  if (!catalog.get(version).ready) return fail("Import this game's ROM before organizing its PC.");
  const int generation = edition->generation;
  Layout layout{
      .count = SavedCreatures::boxCount(generation), .capacity = SavedCreatures::slotCount(generation), .compact = generation != 3};
  const Value boxes = boxesOf(save, generation);
  if (!boxes.isTable()) return fail("This save's PC could not be read.");
  // A box outside the layout fails the whole operation, because its creatures would otherwise be
  // missing from the plan without notice.
  for (const auto& [number, box] : *boxes.table())
    if (!number.isNumber() || !(number == number.whole()) || number.whole() < 1 || number.whole() > layout.count || !box.isTable())
      return fail("This save has a PC box this tool cannot represent.");
  for (int box = 1; box <= layout.count; ++box) {
    layout.names.push_back(SavedCreatures::boxName(save, generation, box));
    const Value there = boxes[box], places = generation == 3 && !there.isNone() ? there["mons"] : there;
    if (there.isNone()) continue;
    if (!places.isTable()) return fail("A PC box could not be read.");
    // Collecting by slot number brings the records into order whatever the order of the table, and
    // exposes two keys for one slot, such as 3 and "3".
    std::map<int, Value> found;
    for (const auto& [key, dez] : *places.table()) {
      const int slot = slotOf(key);
      if (slot < 1 || slot > layout.capacity || !dez.isTable() || !found.emplace(slot, dez).second)
        return fail("A PC record is invalid or appears twice in one slot.");
    }
    for (const auto& [slot, dez] : found)
      layout.rows.push_back(
          {{box, slot},
           table({{"version", version}, {"generation", generation}, {"dez", dez}, {"display", catalog.describe(version, dez)}})});
  }
  return layout;
}

// Generation 3 saves contain only boxes that were opened.
static void makeBoxes(Table& save, const Organizer::Layout& layout, const std::vector<int>& boxes) {
  Table& made = save.child("storage").child("boxes");
  for (int box : boxes)
    if (!made.get(box).isTable()) made.set(box, table({{"name", layout.names[size_t(box) - 1]}, {"wallpaper", 0}}));
}

auto Organizer::applyGame(const Value& save, std::string_view version, Catalog& catalog, const Value& config) -> Result<Arranged> {
  const auto layout = game(save, version, catalog);
  if (!layout) return fail(layout.error());
  // `plan` validates again, but the loop below already needs sound rules because it looks up the
  // label of their fields.
  if (auto sound = OrganizerConfig::validate(config, layout->count); !sound) return fail(sound.error());
  const core::Edition& edition = *core::GameVersion::find(version);
  // Refuses conditions on something this game doesn't record. Such a rule would otherwise quietly
  // match nothing, or match by a missing value.
  for (int i = 1; config["mode"] == "rules" && !config["rules"][i].isNone(); ++i)
    for (int n = 1; !config["rules"][i]["conditions"][n].isNone(); ++n)
      if (const std::string_view field = config["rules"][i]["conditions"][n]["field"].text(); !OrganizerConfig::available(field, version))
        return fail(std::string(edition.label) + "'s Game PC doesn't record " + std::string(OrganizerConfig::field(field)->label) +
                    ". Choose another condition.");
  auto report = plan(*layout, config);
  if (!report) return fail(report.error());
  const Ref<Table> next = deepCopy(save).table();
  const std::vector<int> boxes = rewritten(*layout, config);
  if (edition.generation == 3) makeBoxes(*next, *layout, boxes);
  // Clearing affects only the deep copy; the layout still refers to the records of the original
  // save, from which the boxes are filled again.
  for (int box : boxes) SavedCreatures::openBox(*next, edition.generation, box).clear();
  for (const Report::Assignment& row : report->assignments)
    if (std::ranges::find(boxes, row.to.box) != boxes.end())
      SavedCreatures::openBox(*next, edition.generation, row.to.box).set(row.to.slot, deepCopy(row.entry["dez"]));
  return Arranged{next, std::move(*report)};
}

}  // namespace box
