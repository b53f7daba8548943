/*
 * Keeps an insertion-ordered map from texts and finite numbers to values. Entries sit in one
 * vector; a key is found by its likely position, by a linear scan in small tables, or through an
 * open-addressing hash index in larger ones. The setters and `insert` look the key up first and
 * hand its position to `put`, which adds, replaces or removes. A removal can leave a hole, which
 * lookups never match and `add` sweeps out before it rebuilds the index. The free functions at the
 * end build, copy and compare whole trees.
 */
#include "base/table.hpp"

#include <bit>
#include <cmath>
#include <stdexcept>

#include "base/value_memory.hpp"

namespace base {

static uint32_t hashOf(double key) {
  key += 0.0;  // -0 is 0
  // A text of eight bytes with the same bit pattern gets the same hash; the comparison of keys in
  // `find` tells the two apart.
  return Text::hashOf({reinterpret_cast<const char*>(&key), sizeof key});
}

static uint32_t hashOf(const Value& key) { return key.isText() ? Text::hashOf(key.text()) : hashOf(key.number()); }

// Holes stay counted until they leave `entries_`, so every place that shrinks the vector must
// report the same number here.
static void count(int64_t entries) {
  constexpr int64_t EACH = sizeof(Table::Entry) + 24;  // an entry and its place in the index
  valueMemory += entries * EACH;
}

// Deleting a table destroys its values, which can call this again for inner tables. From 64 nested
// calls on, tables are only queued; the outermost call empties the queue after its own delete,
// when `depth` is back at 0. A chain of 1000 tables thus never nests deeper than 64 deletes.
void Table::destroy(Table* table) {
  // A long chain of tables must not use up the stack: inner tables wait until the outermost has gone.
  static thread_local std::vector<Table*> waiting;
  static thread_local int depth = 0;
  if (depth >= 64) {
    waiting.push_back(table);
    return;
  }
  ++depth;
  count(-int64_t(table->entries_.size()));
  delete table;
  --depth;
  while (depth == 0 && !waiting.empty()) {
    Table* next = waiting.back();
    waiting.pop_back();
    ++depth;
    count(-int64_t(next->entries_.size()));
    delete next;
    --depth;
  }
}

size_t Table::find(std::string_view key) const {
  // A plain list has number keys only, so no text can be in it.
  if (plainList_) return NOWHERE;
  if (!index_) {
    for (size_t i = 0; i < entries_.size(); ++i)
      if (entries_[i].key == key) return i;
    return NOWHERE;
  }
  uint32_t hash = Text::hashOf(key);
  // The size is a power of two, so the mask wraps the slot round. The walk ends at an empty slot,
  // which exists because `add` lets the index become at most half full. A hole keeps its slot, so
  // keys that were placed behind it are still reached.
  for (uint32_t slot = hash & (indexSize_ - 1); index_[slot]; slot = (slot + 1) & (indexSize_ - 1)) {
    const Value& there = entries_[index_[slot] - 1].key;
    if (there.isText() && there.textPointer()->hash() == hash && there.text() == key) return index_[slot] - 1;
  }
  return NOWHERE;
}

size_t Table::find(double key) const {
  if (key >= 1 && key <= double(entries_.size())) {  // fast path for lists, and for lists with a few names before or behind
    // The fraction is cut off here, and the comparison then rejects it: 2.5 looks at position 1,
    // whose key may be 2, and goes on.
    auto at = static_cast<size_t>(key) - 1;
    if (entries_[at].key == key) return at;
  }
  if (plainList_) return NOWHERE;
  if (!index_) {
    for (size_t i = 0; i < entries_.size(); ++i)
      if (entries_[i].key == key) return i;
    return NOWHERE;
  }
  for (uint32_t slot = hashOf(key) & (indexSize_ - 1); index_[slot]; slot = (slot + 1) & (indexSize_ - 1))
    if (entries_[index_[slot] - 1].key == key) return index_[slot] - 1;
  return NOWHERE;
}

size_t Table::find(const Value& key) const {
  if (key.isText()) return find(key.text());
  return key.isNumber() ? find(key.number()) : NOWHERE;
}

const Value& Table::get(std::string_view key) const {
  size_t at = find(key);
  return at == NOWHERE ? NONE : entries_[at].value;
}
const Value& Table::get(double key) const {
  size_t at = find(key);
  return at == NOWHERE ? NONE : entries_[at].value;
}
const Value& Table::get(const Value& key) const {
  size_t at = find(key);
  return at == NOWHERE ? NONE : entries_[at].value;
}

bool Table::set(std::string_view key, Value value) {
  size_t at = find(key);
  // Leaves early so that no text is allocated for a key that is not going to be stored.
  if (at == NOWHERE && value.isNone()) return true;
  // `put` ignores the key when the position is known, so an empty one will do.
  return put(at, at == NOWHERE ? Value(key) : Value(), std::move(value));
}
bool Table::set(double key, Value value) {
  if (!std::isfinite(key)) return false;
  return put(find(key), key, std::move(value));
}
bool Table::set(const Value& key, Value value) {
  if (key.isNumber()) return set(key.number(), std::move(value));
  return key.isText() && put(find(key.text()), key, std::move(value));
}
bool Table::insert(Value key, Value value) {
  if (!key.isText() && !(key.isNumber() && std::isfinite(key.number()))) return false;
  if (find(key) != NOWHERE) return false;
  return put(NOWHERE, std::move(key), std::move(value));
}

// `at` must be what `find` gives for this key now; with `NOWHERE` the key is added without another
// check for duplicates. None is never stored as a value, which is why a lookup that gives none
// means absent.
bool Table::put(size_t at, Value key, Value value) {
  if (at == NOWHERE) {
    if (!value.isNone()) add(std::move(key), std::move(value));
    return true;
  }
  if (!value.isNone()) {
    std::swap(entries_[at].value, value);  // the old value dies after the table is whole again
    return true;
  }
  // Taken out first, so that the removed key and value die on return, when the counters and the
  // index are consistent again.
  Entry gone = std::move(entries_[at]);
  entries_[at] = {};
  --live_;
  // Removing key 3 from 1…5 sets `length_` to 2. If 3 comes back, `add` makes it 3 and `length`
  // walks on to 5.
  if (gone.key.isNumber() && gone.key.number() <= length_ && gone.key.number() >= 1 && gone.key.number() == std::floor(gone.key.number()))
    length_ = static_cast<uint32_t>(gone.key.number()) - 1;
  if (live_ == 0) {
    clear();
  } else if (plainList_ && at + 1 == entries_.size()) {
    // Only the last entry of a plain list can go without a hole, as 1…n-1 is still a plain list.
    entries_.pop_back();
    count(-1);
  } else if (plainList_) {
    // A plain list has no index, so a larger one needs it built as soon as positions no longer
    // prove which keys exist.
    plainList_ = false;
    if (entries_.size() > SCANNED) reindex();  // the hole stays: an iteration may be under way
  }
  return true;
}

void Table::add(Value key, Value value) {
  count(1);
  if (key.isNumber()) {
    double number = key.number() + 0.0;  // -0 is 0
    key = number;
    if (number == length_ + 1.0) ++length_;
    if (plainList_ && number == double(entries_.size() + 1)) {
      entries_.push_back({std::move(key), std::move(value)});
      ++live_;
      return;
    }
  }
  bool wasPlain = std::exchange(plainList_, false);
  entries_.push_back({std::move(key), std::move(value)});
  ++live_;
  if (entries_.size() <= SCANNED) return;
  // With 9 entries the index gets 64 slots (36 rounded up), so entries up to the 32nd are just
  // linked. The 33rd leads to the sweep and a rebuild.
  if (!wasPlain && index_ && entries_.size() * 2 <= indexSize_) return link(entries_.size() - 1);
  // Sweeping moves entries to new positions, so the old index is void and `reindex` has to follow.
  count(-int64_t(std::erase_if(entries_, [](const Entry& e) { return e.key.isNone(); })));
  reindex();
}

void Table::link(size_t at) {
  const Value& key = entries_[at].key;
  if (key.isNone()) return;
  uint32_t slot = (key.isText() ? key.textPointer()->hash() : hashOf(key)) & (indexSize_ - 1);
  while (index_[slot]) slot = (slot + 1) & (indexSize_ - 1);
  // Stored as position + 1, because 0 marks an empty slot.
  index_[slot] = static_cast<uint32_t>(at + 1);
}

void Table::reindex() {
  index_.reset();
  indexSize_ = 0;
  if (entries_.size() <= SCANNED) return;
  indexSize_ = std::bit_ceil(static_cast<uint32_t>(entries_.size() * 4));
  index_ = std::make_unique<uint32_t[]>(indexSize_);
  for (size_t i = 0; i < entries_.size(); ++i) link(i);
}

// `length_` is only a lower bound: keys added out of order, such as 3 before 2, are picked up here
// and remembered.
size_t Table::length() const {
  while (find(length_ + 1.0) != NOWHERE) ++length_;
  return length_;
}

void Table::clear() {
  std::vector<Entry> gone = std::move(entries_);  // destroying the values may access this table
  count(-int64_t(gone.size()));
  entries_.clear();
  index_.reset();
  indexSize_ = live_ = length_ = 0;
  plainList_ = true;
}

// A value of another kind under this key is replaced by the new table.
Table& Table::child(std::string_view key) {
  if (base::Table* there = get(key).table()) return *there;
  auto made = make<Table>();
  set(key, made);
  return *made;
}

const Table::Entry* Table::next(const Value& key) const {
  size_t at = 0;
  if (!key.isNone()) {
    at = find(key);
    if (at == NOWHERE) return nullptr;
    ++at;
  }
  while (at < entries_.size() && entries_[at].key.isNone()) ++at;
  return at < entries_.size() ? &entries_[at] : nullptr;
}

Ref<Table> table(std::initializer_list<std::pair<std::string_view, Value>> fields) {
  auto made = make<Table>();
  made->reserve(fields.size());
  for (const auto& [key, value] : fields) made->set(key, value);
  return made;
}
Ref<Table> list(std::initializer_list<Value> items) { return listOf({items.begin(), items.size()}); }
// A none item is skipped but uses up its number: a, none, c gives the keys 1 and 3, and a length
// of 1.
Ref<Table> listOf(std::span<const Value> items) {
  auto made = make<Table>();
  made->reserve(items.size());
  double i = 0;
  for (const Value& item : items) made->set(++i, item);
  return made;
}

namespace {
// The tables from the root down to this one, to notice a table that contains itself.
struct Way {
  const Table* table;
  const Way* up;
  int depth;
};
}  // namespace

// `left` is one budget of entries for the whole copy, charged before a table is copied, so a table
// referenced many times uses it up each time. The chain of `Way` lives on the call stack and holds
// only ancestors, so shared tables are not taken for cycles.
static Value copyAt(const Value& value, const Way* up, size_t& left) {
  const Table* from = value.table();
  if (!from) return value;
  Way here{from, up, up ? up->depth + 1 : 1};
  for (const Way* w = up; w; w = w->up)
    if (w->table == from) throw std::runtime_error("a table contains itself");
  if (here.depth > 200 || left < from->size()) throw std::runtime_error("table too deep or too large to copy");
  left -= from->size();
  auto to = make<Table>();
  to->reserve(from->size());
  for (const auto& [key, item] : *from) to->insert(key, copyAt(item, &here, left));
  return to;
}
Value deepCopy(const Value& value) {
  size_t left = 50'000'000;
  return copyAt(value, nullptr, left);
}

// Equal sizes and a match for each key of `x` suffice, since keys are unique; order does not
// matter. A key missing in `y` gives none, which equals no stored value. The depth limit also ends
// the comparison of tables that contain themselves.
static bool equalAt(const Value& a, const Value& b, int depth) {
  if (a == b) return true;
  const Table *x = a.table(), *y = b.table();
  if (!x || !y || x->size() != y->size()) return false;
  if (depth > 200) throw std::runtime_error("table nesting too deep");
  for (const auto& [key, item] : *x)
    if (!equalAt(item, y->get(key), depth + 1)) return false;
  return true;
}
bool deepEqual(const Value& a, const Value& b) { return equalAt(a, b, 0); }

}  // namespace base
