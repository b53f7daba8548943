/*
 * Walks a decoded warehouse table and answers with the message of the first broken rule, leaving
 * the table as it was. `state` tests the header, then the boxes, then runs the functions listed in
 * STEPS in order. A `Check` travels through those functions with the table, its next id and the
 * set of ids met in the boxes. The box pass fills that set and `departures` reads it, so the boxes
 * must be walked first. The inner functions return a message or null, and the public ones turn
 * this into a `Result`, also for a single locker or stage.
 */
#include "box/store_check.hpp"

#include <cmath>
#include <numbers>
#include <set>

#include "base/format.hpp"
#include "box/organizer_config.hpp"
#include "box/store.hpp"
#include "core/game_version.hpp"

namespace box {

// --- values

bool isWhole(const Value& value, double low, double high) {
  // Both limits count as inside. NaN fails because it never equals itself, and infinity fails
  // against a finite limit. With limits 0 and 15, 15 passes but 14.5 does not, since its floor is
  // 14.
  return value.isNumber() && value.number() == std::floor(value.number()) && value.number() >= low && value.number() <= high;
}
bool isText(const Value& value, size_t least, size_t most) {
  return value.isText() && value.text().size() >= least && value.text().size() <= most;
}
bool isName(const Value& value, size_t least, size_t most) {
  // The cast matters where `char` is signed: bytes of 128 and above, as in UTF-8 text, would
  // otherwise be negative and count as control characters.
  return isText(value, least, most) && std::ranges::none_of(value.text(), [](char c) { return uint8_t(c) < 32 || c == 127; });
}
bool isList(const Value& value, size_t least, size_t most) {
  const Table* rows = value.table();
  // Equal length and size rule out any key besides the numbered run, so callers may go from 1 to
  // length(). An empty table passes when `least` is 0.
  return rows && rows->length() == rows->size() && rows->size() >= least && rows->size() <= most;
}
bool isOneOf(const Value& value, std::span<const std::string_view> words) {
  return std::ranges::any_of(words, [&](std::string_view word) { return value == word; });
}

namespace {

// What all boxes can hold together. It also caps the gift progress counts and the number of pieces
// on one stage.
constexpr int MAX_STORED = Store::BOXES * Store::SLOTS;
constexpr size_t LABEL = 128;

// `sound` is worked out before the call, even for an absent value, so the expression passed in
// must cope with none.
bool absentOr(const Value& value, bool sound) { return value.isNone() || sound; }
bool flagOrNone(const Value& value) { return absentOr(value, value.isFlag()); }
bool within(const Value& number, double low, double high) {  // the file rounds numbers to 14 digits
  // Rounding can push a value just past its limit: pi becomes 3.1415926535898, about 7e-15 too
  // large, and an exact comparison would refuse a stage piece turned by half a circle.
  return number.isNumber() && number.number() >= low - 1e-9 && number.number() <= high + 1e-9;
}

bool madeOf(std::string_view text, std::string_view others) {
  // Empty text is refused here because all_of alone would accept it. Only ASCII letters and digits
  // pass, besides the characters in `others`.
  return !text.empty() && std::ranges::all_of(text, [&](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || others.find(c) != others.npos;
  });
}
// Removes `start` and `end`; false: the text does not have them.
bool inside(std::string_view& text, std::string_view start, std::string_view end) {
  // The size test keeps `start` and `end` from sharing characters, which would make the length
  // below wrap around. Text with nothing in between is accepted and becomes empty; on failure
  // `text` keeps its value.
  if (text.size() < start.size() + end.size() || !text.starts_with(start) || !text.ends_with(end)) return false;
  text = text.substr(start.size(), text.size() - start.size() - end.size());
  return true;
}
bool wallpaper(const Value& path) {
  std::string_view name = path.text();
  // `inside` shortens `name` in place, so isDigits sees only the middle: "box/showcase/12.png"
  // leaves "12". A further folder in the path fails because of its slash.
  return path.isText() && inside(name, "box/showcase/", ".png") && isDigits(name);
}

using Row = Table::Entry;
template <class F>
bool all(const Value& map, F sound) {
  // A value that is no table fails, while an empty table passes.
  if (!map.isTable()) return false;
  for (const Row& row : *map.table())
    if (!sound(row)) return false;
  return true;
}

// --- creatures

bool nativeRecord(const Value& entry) {
  const core::Edition* edition = core::GameVersion::find(entry["version"].text());
  // The generation must be the one that belongs to the named version, so a record cannot combine a
  // version with another generation's data.
  return edition && entry["generation"] == edition->generation && entry["dez"].isTable() && entry["display"].isTable();
}

bool archivesOf(const Value& entry) {
  const Value archives = entry["archives"];
  // Earlier forms share the id of the creature they belong to and may not have archives of their
  // own, which limits the nesting to one level. Their number is not limited.
  return absentOr(archives, isList(archives, 0, ~size_t(0)) && all(archives, [&](const Row& row) {
                              return nativeRecord(row.value) && row.value["id"] == entry["id"] && row.value["archives"].isNone();
                            }));
}

const char* checkEntry(const Value& entry, double nextId, std::set<double>& ids) {
  const Value id = entry["id"];
  // The order counts: the id is known to be a whole number before it enters `ids`, and a failed
  // insertion reveals a duplicate in this or an earlier box. With a nextId of 5 the ids 1 to 4 are
  // valid; with 1 no creature can be stored at all.
  if (!isWhole(id, 1, nextId - 1) || !ids.insert(id.number()).second || !nativeRecord(entry) || !archivesOf(entry))
    return "A stored Kivvet record is invalid.";
  const Value marks = entry["markings"], depositor = entry["depositorId"], tags = entry["tags"];
  // The upper limit of the depositor is 2^32 − 1, the largest 32-bit number. ID Sync packs a
  // trainer id and a secret id into that width.
  if (!absentOr(marks, isWhole(marks, 0, 15)) || !absentOr(depositor, isWhole(depositor, 0, 4294967295.0)) ||
      !absentOr(tags, isText(tags, 0, LABEL)))
    return "A Kivvet's local labels are invalid.";
  return nullptr;
}

const char* checkBox(const Value& number, const Value& box, double nextId, std::set<double>& ids) {
  const Table* mons = box["mons"].table();
  if (!isWhole(number, 1, Store::BOXES) || !isText(box["name"], 0, LABEL) || !mons) return "A Box header is invalid.";
  const Value theme = box["theme"], music = box["showcaseMusic"];
  if (!absentOr(theme, isOneOf(theme, StoreCheck::THEMES))) return "A Box theme is invalid.";
  if (!absentOr(box["wallpaper"], wallpaper(box["wallpaper"]))) return "A Box wallpaper is invalid.";
  // A track is accepted only together with the "Showcase" theme, so code that changes the theme of
  // a box must also remove its music.
  if (!absentOr(music, isOneOf(music, StoreCheck::TRACKS) && theme == "Showcase")) return "A Box music track is invalid.";
  for (const auto& [slot, entry] : *mons) {
    // Slots may have gaps, so each key is tested by itself and `mons` need not be a list.
    if (!isWhole(slot, 1, Store::SLOTS)) return "A stored Kivvet record is invalid.";
    if (const char* wrong = checkEntry(entry, nextId, ids)) return wrong;
  }
  return nullptr;
}

// --- other parts of the warehouse

struct Check {
  // Only a reference, so the table must outlive the check.
  const Value& state;
  // One more than the highest id a creature or a reference may have.
  double nextId;
  std::set<double> ids{};  // of all stored creatures
};

// Null: valid or absent.
template <class F>
const char* firstProblem(const Value& map, F wrongWith) {
  // A value of the wrong type also gives null. Parts that are walked with this function therefore
  // need a separate test that they are tables.
  if (const Table* rows = map.table())
    for (const Row& row : *rows)
      if (const char* wrong = wrongWith(row)) return wrong;
  return nullptr;
}

const char* progress(Check& c) {
  const Value peaks = c.state["progress"];
  const bool sound =
      absentOr(peaks, all(peaks, [](const Row& row) { return isText(row.key, 0, 1024) && isWhole(row.value, 0, MAX_STORED); }));
  return sound ? nullptr : "Gift progress is invalid.";
}

const char* locker(Check& c) {
  // Uses the public check, so a locker is held to the same rules alone and within the whole file.
  const auto sound = StoreCheck::items(c.state["items"]);
  return sound ? nullptr : "The item locker is invalid.";
}

const char* profiles(Check& c) {
  const Value kept = c.state["organizerProfiles"];
  if (kept.isNone()) return nullptr;
  if (!kept.isTable() || kept.table()->size() > Store::PROFILES) return "Auto Box presets are invalid.";
  return firstProblem(kept, [&](const Row& row) {
    static constexpr std::string_view TARGETS[] = {"box", "pc"};
    const Value& profile = row.value;
    // Keys must lie between 1 and the table's length, so a text key or a number beyond the length
    // is refused. An empty table has no rows to test and passes.
    const bool sound = isWhole(row.key, 1, double(kept.table()->length())) && isName(profile["name"], 1, 64) &&
                       isOneOf(profile["target"], TARGETS) && profile["config"].isTable() && OrganizerConfig::validate(profile["config"]);
    return sound ? nullptr : "An Auto Box preset is invalid.";
  });
}

const char* tableOrNone(const Value& part, const char* refusal) { return absentOr(part, part.isTable()) ? nullptr : refusal; }

const char* members(Check& c) {
  return firstProblem(c.state["syncMembers"], [](const Row& row) {
    const Value &member = row.value, id = member["playthroughId"], cart = member["cartId"], slot = member["slotId"];
    const std::string_view version = member["version"].text();
    std::string_view path = member["path"].text();
    // The path must read saves/<scope>/slot<digits>.tdat. "saves/cart_abc/slot2.tdat" is cut to
    // "cart_abc/slot2", then to scope "cart_abc" and place "slot2". Finding "/slot" guarantees the
    // slash at which both are cut; otherwise both stay empty and the next test refuses them.
    const bool split = inside(path, "saves/", ".tdat") && path.find("/slot") != path.npos;
    const std::string_view scope = split ? path.substr(0, path.find('/')) : "", place = split ? path.substr(path.find('/') + 1) : "";
    // `place` starts after the first slash, so a deeper folder fails the slot or digit test. The
    // id may not contain a slash, which keeps the key <version>/<id> easy to split;
    // `TrainerIdSync::link` builds its keys the same way.
    if (!core::GameVersion::find(version) || !isText(id, 1, 64) || !madeOf(id.text(), "._:-") || !madeOf(scope, "._-") ||
        !place.starts_with("slot") || !isDigits(place.substr(4)) || !(row.key == std::string(version) + "/" + std::string(id.text())))
      return "A Box sync link is invalid.";
    // The folder must belong to the save's owner: the version itself, or "cart_" plus the cart id,
    // so "abc" requires "cart_abc". A slot id may be absent, but if given it must match the file
    // name.
    const std::string owner = cart.isNone() ? std::string(version) : "cart_" + std::string(cart.text());
    const bool same = absentOr(cart, isText(cart, 1, 64) && madeOf(cart.text(), "._-")) && scope == owner && absentOr(slot, slot == place);
    return same && flagOrNone(member["deleted"]) ? nullptr : "A Box sync link points to a different save.";
  });
}

const char* departures(Check& c) {
  return firstProblem(c.state["departures"], [&](const Row& row) {
    const Value &gone = row.value, entry = gone["entry"];
    // A creature is either in a box or departed, never both; this relies on `ids` being complete.
    // Its key must repeat its own id.
    const bool sound = isWhole(row.key, 1, c.nextId - 1) && !c.ids.contains(row.key.number()) && entry["id"] == row.key &&
                       nativeRecord(entry) && archivesOf(entry) && gone["path"].isText() &&
                       absentOr(gone["identity"], gone["identity"].isText());
    return sound ? nullptr : "A departed Kivvet reference is invalid.";
  });
}

const char* stageProblem(const Value& stage, double nextId) {
  if (!isText(stage["name"], 0, 64) || !isOneOf(stage["background"], StoreCheck::BACKGROUNDS) ||
      !isOneOf(stage["pattern"], StoreCheck::PATTERNS) || !isOneOf(stage["music"], StoreCheck::TRACKS) ||
      !isList(stage["pieces"], 0, MAX_STORED))
    return "A showcase stage is invalid.";
  const Table& pieces = *stage["pieces"].table();
  for (size_t i = 1; i <= pieces.length(); ++i) {
    const Value piece = pieces.get(double(i)), entry = piece["entryId"];
    if (!within(piece["x"], 0, 1) || !within(piece["y"], 0, 1) || !within(piece["scale"], 0.25, 4) ||
        !within(piece["rotation"], -std::numbers::pi, std::numbers::pi) || !flagOrNone(piece["flip"]) || !flagOrNone(piece["flipY"]))
      return "A stage placement is invalid.";
    // Only the range is tested, so a piece may refer to a creature that is not in a box at the
    // moment.
    if (!absentOr(entry, isWhole(entry, 1, nextId - 1))) return "A stage Kivvet reference is invalid.";
    // A piece without a creature is decoration and needs a known kind. With a creature, the kind
    // is not looked at.
    if (entry.isNone() && !isOneOf(piece["kind"], StoreCheck::PIECES)) return "A showcase piece is invalid.";
  }
  return nullptr;
}

const char* stages(Check& c) {
  return firstProblem(c.state["stages"], [&](const Row& row) {
    return isWhole(row.key, 1, Store::STAGES) ? stageProblem(row.value, c.nextId) : "A showcase stage slot is invalid.";
  });
}

const char* teams(Check& c) {
  return firstProblem(c.state["presets"], [&](const Row& row) -> const char* {
    const Value ids = row.value["ids"];
    if (!isWhole(row.key, 1, 1000000) || !isText(row.value["name"], 0, 64) || !isList(ids, 1, 6)) return "A team preset is invalid.";
    std::set<double> seen;
    // `seen` is new for each team: one creature may be in several teams, but only once in each.
    const bool sound = all(ids, [&](const Row& id) { return isWhole(id.value, 1, c.nextId - 1) && seen.insert(id.value.number()).second; });
    return sound ? nullptr : "A team reference is invalid.";
  });
}

// The table tests stand before the functions that walk the same parts, because those treat a wrong
// type as nothing to check. A new part that is walked with `firstProblem` needs such a test too.
constexpr const char* (*STEPS[])(Check&) = {progress,
                                            locker,
                                            [](Check& c) { return tableOrNone(c.state["presets"], "Team presets are invalid."); },
                                            profiles,
                                            [](Check& c) { return tableOrNone(c.state["stages"], "Showcase stages are invalid."); },
                                            [](Check& c) { return tableOrNone(c.state["departures"], "Departed entries are invalid."); },
                                            [](Check& c) { return tableOrNone(c.state["syncMembers"], "Box sync links are invalid."); },
                                            members,
                                            departures,
                                            stages,
                                            teams};

}  // namespace

Result<> StoreCheck::items(const Value& locker) {
  static constexpr std::string_view FAMILIES[] = {"gen12", "gen3"};
  const bool sound =
      absentOr(locker, all(locker, [](const Row& family) {
                 // Either family may be missing or empty. An item must have a count of at least 1,
                 // so using up the last one means removing its row.
                 return isOneOf(family.key, FAMILIES) && all(family.value, [](const Row& row) {
                          return isText(row.key, 1, 64) && isText(row.value["name"], 1, 64) && isWhole(row.value["count"], 1, 999);
                        });
               }));
  return sound ? Result<>() : fail("The item locker is invalid.");
}

Result<> StoreCheck::stage(const Value& stage, double nextId) {
  const char* wrong = stageProblem(stage, nextId);
  return wrong ? fail(wrong) : Result<>();
}

Result<> StoreCheck::state(const Value& state) {
  const Value boxes = state["boxes"];
  if (!(state["format"] == Store::FORMAT) || !isWhole(state["revision"], 0, MAX_EXACT_INTEGER) ||
      !isWhole(state["nextId"], 1, MAX_EXACT_INTEGER) || !boxes.isTable())
    return fail("The Box storage format is invalid.");
  // The number is read only after the header test has shown that it is whole and in range.
  Check check{state, state["nextId"].number()};
  if (const char* wrong = firstProblem(boxes, [&](const Row& row) { return checkBox(row.key, row.value, check.nextId, check.ids); }))
    return fail(wrong);
  // The keys are distinct and were all found to be whole numbers from 1 to BOXES, so an equal
  // count proves that no box is absent.
  if (boxes.table()->size() != Store::BOXES) return fail("A Box is missing.");
  for (auto step : STEPS)
    if (const char* wrong = step(check)) return fail(wrong);
  return {};
}

}  // namespace box
