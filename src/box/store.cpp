/*
 * Builds new states of the box storage from old ones, and loads the stored state from its file. An
 * operation checks its input against the given state, makes a `Draft`, changes that and returns
 * it; on an error the draft is dropped and the old state still holds. The draft copies just the
 * tables on the path to a change, so the rest stays shared between states. Loading falls back from
 * the file to its backup, and to an empty state if there is no sign of either.
 */
#include "box/store.hpp"

#include <set>

#include "base/save_serializer.hpp"
#include "box/transaction.hpp"

namespace box {

// Compares the characters, not the pointers: both constants must name the same file.
static_assert(std::string_view(Store::PATH) == Transaction::STORE);

// --- building a state

Ref<Table> shallowCopy(const Value& of) {
  // Only the top level is new; nested tables are still those of the original and need their own
  // copy before a change.
  auto copy = table();
  if (const Table* from = of.table())
    for (const auto& [key, value] : *from) copy->set(key, value);
  return copy;
}

Draft::Draft(const Table& state) : next_(table()) {
  for (const auto& [key, value] : state) next_->set(key, value);
  next_->set("revision", state.get("revision").number() + 1);
}

// Gives a child table that this draft may write to. A child it already made is returned as it is,
// so references handed out earlier stay attached to the new state; otherwise a copy, or an empty
// table if there is none, takes its place in the parent. The parent must itself belong to the
// draft. `made_` also keeps its tables alive, so an address in it cannot come to mean another
// table.
Table& Draft::own(Table& parent, const Value& key) {
  const Value there = parent.get(key);
  const bool ours = std::ranges::any_of(made_, [&](const Ref<Table>& made) { return made.get() == there.table(); });
  if (ours) return *there.table();
  made_.push_back(shallowCopy(there));
  parent.set(key, made_.back());
  return *made_.back();
}

Table& Draft::part(std::string_view name) { return own(*next_, Value(name)); }
Table& Draft::box(int number) { return own(part("boxes"), number); }
Table& Draft::items(std::string_view family) { return own(part("items"), Value(family)); }

void Draft::put(BoxRef place, const Value& entry) { own(box(place.box), "mons").set(place.slot, entry); }

// Copies each level down to the entry: boxes, box, "mons", entry. The slot should be occupied,
// since an empty one would receive an empty table.
Table& Draft::entry(BoxRef place) { return own(own(box(place.box), "mons"), place.slot); }
Table& Draft::entry(BoxRef place, std::string_view part) { return own(entry(place), Value(part)); }

// With `nextId` 7 this returns 7 and leaves 8. Drafts made from the same state hand out the same
// ids, so only one of them can be carried on.
double Draft::takeId() {
  const double id = next_->get("nextId").number();
  next_->set("nextId", id + 1);
  return id;
}

// --- reading a state

Store::State Store::empty() {
  auto boxes = table();
  for (int box = 1; box <= BOXES; ++box) boxes->set(box, table({{"name", "BOX " + std::to_string(box)}, {"mons", table()}}));
  return table({{"format", FORMAT}, {"revision", 0}, {"nextId", 1}, {"boxes", boxes}});
}

static bool exists(BoxRef place) { return place.box >= 1 && place.box <= Store::BOXES && place.slot >= 1 && place.slot <= Store::SLOTS; }

Value Store::at(const Table& state, BoxRef place) { return exists(place) ? state.get("boxes")[place.box]["mons"][place.slot] : Value(); }

std::optional<int> Store::free(const Table& state, int box) {
  // `exists` ends the loop at once for an invalid box, which therefore gives the same answer as a
  // full one.
  for (int slot = 1; slot <= SLOTS && exists({box, slot}); ++slot)
    if (at(state, {box, slot}).isNone()) return slot;
  return {};
}

int Store::count(const Table& state) {
  size_t all = 0;
  for (int box = 1; box <= BOXES; ++box)
    if (const Table* mons = state.get("boxes")[box]["mons"].table()) all += mons->size();
  return int(all);
}

auto Store::find(const Table& state, const Value& id) -> std::optional<Found> {
  for (int box = 1; box <= BOXES; ++box)
    if (const Table* mons = state.get("boxes")[box]["mons"].table())
      for (const auto& [slot, entry] : *mons)
        if (entry["id"] == id) return Found{{box, slot.whole()}, entry};
  return {};
}

// --- the file

static std::optional<std::string> textOf(core::PersistenceFs& fs, const std::string& name) {
  // Drops the reason of a failed read; `load` asks `getInfo` to tell an unreadable file from a
  // missing one.
  auto text = fs.read(name);
  return text ? std::optional(std::move(*text)) : std::nullopt;
}

static Result<Store::Loaded> readStore(std::string text) {
  auto record = SaveSerializer::decode(text);
  if (!record) return fail("Box storage could not be decoded: " + record.error());
  if (auto sound = StoreCheck::state(*record); !sound) return fail(sound.error());
  return Store::Loaded{*record, std::move(text)};
}

auto Store::load(core::PersistenceFs& fs) -> Result<Loaded> {
  const std::string path = PATH, backup = path + ".bak";
  if (auto text = textOf(fs, path)) return readStore(std::move(*text));
  // A file that is there but cannot be read stops the loading, so the restoring below does not
  // write over it.
  if (fs.getInfo(path)) return fail("Box storage could not be read.");
  if (auto text = textOf(fs, backup)) {
    // Passes a copy, as the text is still needed for writing and comparing. The backup is checked
    // before it becomes the main file.
    auto kept = readStore(*text);
    if (!kept) return fail("Box storage is missing and its backup could not be read.");
    // Reads the file back, so a write that reports success but stored something else is also an
    // error.
    if (!fs.write(path, *text) || textOf(fs, path) != text) return fail("Box storage could not be restored from its backup.");
    return kept;
  }
  if (fs.getInfo(backup) || fs.getInfo(path + ".box-bak")) return fail("Box storage is missing. Its backup was kept in the box folder.");
  return Loaded{empty(), {}};
}

// --- operations

auto Store::move(const Table& state, BoxRef from, BoxRef to) -> Result<State> {
  const Value moved = at(state, from);
  if (moved.isNone() || !exists(to)) return fail("Choose valid Box slots.");
  Draft next(state);
  // If the target is empty, this is none and clears the source slot; if not, the two entries
  // change places.
  const Value other = at(state, to);
  next.put(from, other);
  next.put(to, moved);
  return next.done();
}

auto Store::rename(const Table& state, int box, std::string_view name) -> Result<State> {
  if (!exists({box, 1}) || !isName(name, 1, 128)) return fail("Enter a Box name of 1 to 128 bytes.");
  Draft next(state);
  next.box(box).set("name", name);
  return next.done();
}

auto Store::moveGroup(const Table& state, const std::vector<BoxRef>& refs, BoxRef to) -> Result<State> {
  const int end = to.slot + int(refs.size());
  // `end` is one past the last slot: three entries from slot 58 give 61 and just fit, four do not.
  if (refs.empty() || !exists(to) || end - 1 > SLOTS) return fail("Choose a destination with room for the entire group.");
  Draft next(state);
  std::vector<Value> group, displaced;
  for (BoxRef ref : refs) {
    group.push_back(next.at(ref));
    // Each slot is cleared once it is read, so a repeated reference finds it empty here.
    if (group.back().isNone()) return fail("A selected Box Kivvet is missing or repeated.");
    next.put(ref, {});
  }
  for (size_t i = 0; i < group.size(); ++i) {
    const BoxRef place{to.box, to.slot + int(i)};
    if (Value other = next.at(place); !other.isNone()) displaced.push_back(std::move(other));
    next.put(place, group[i]);
  }
  // Displaced entries fill the vacated slots outside the destination. These suffice: each selected
  // slot inside the destination was cleared and so displaces nothing. With A, B, C in slots 1 to
  // 3, moving A and B to slot 2 displaces C, which goes to slot 1.
  auto vacated = refs.begin();
  for (const Value& other : displaced) {
    while (vacated->box == to.box && vacated->slot >= to.slot && vacated->slot < end) ++vacated;
    next.put(*vacated++, other);
  }
  return next.done();
}

auto Store::theme(const Table& state, int box, const Theme& theme) -> Result<State> {
  if (!exists({box, 1})) return fail("Choose a Box.");
  Draft next(state);
  Table& changed = next.box(box);
  changed.set("theme", theme.theme);
  changed.set("wallpaper", theme.wallpaper);
  changed.set("showcaseMusic", theme.theme == "Showcase" ? theme.music : Value());
  // The values are not checked beforehand; the whole new state has to pass the check that loading
  // uses.
  if (auto sound = StoreCheck::state(next.done()); !sound) return fail(sound.error());
  return next.done();
}

auto Store::mark(const Table& state, const std::vector<BoxRef>& refs, int markings, const std::optional<std::string>& tags)
    -> Result<State> {
  if (!isWhole(markings, 0, 15) || refs.empty()) return fail("Choose Kivvet and valid markings.");
  if (tags && !isName(*tags, 0, 128)) return fail("Enter tags of at most 128 bytes.");
  Draft next(state);
  std::set<double> met;
  for (BoxRef ref : refs) {
    const Value marked = next.at(ref);
    // Repeats are recognised by id, because marking, unlike moving, leaves the slot filled.
    if (marked.isNone() || !met.insert(marked["id"].number()).second) return fail("A selected Kivvet is missing or repeated.");
    // Entries of generation 3 keep their markings in two tables, which must agree; others have
    // them on the entry itself.
    if (marked["generation"] == 3)
      for (const char* part : {"dez", "display"}) next.entry(ref, part).set("markings", markings);
    else
      next.entry(ref).set("markings", markings);
    if (tags) next.entry(ref).set("tags", tags->empty() ? Value() : Value(*tags));
  }
  return next.done();
}

auto Store::preset(const Table& state, std::string_view name, const std::vector<BoxRef>& refs) -> Result<State> {
  if (!isName(name, 1, 64) || refs.empty() || refs.size() > 6) return fail("Name a team of one to six Kivvet.");
  std::vector<Value> ids;
  for (BoxRef ref : refs) {
    // A team stores ids, not places, so it survives moving its members. An empty or invalid place
    // yields no id and is refused below.
    const Value id = at(state, ref)["id"];
    if (id.isNone() || std::ranges::find(ids, id) != ids.end()) return fail("A team member is missing or repeated.");
    ids.push_back(id);
  }
  Draft next(state);
  Table& presets = next.part("presets");
  if (presets.size() >= PRESETS) return fail("All 100 team preset slots are full.");
  presets.append(table({{"name", name}, {"ids", listOf(ids)}}));
  return next.done();
}

}  // namespace box
