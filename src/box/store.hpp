// `Store`: the warehouse, 25 boxes of 60 places, as an open record {`revision`, `nextId`, `boxes`, …}. Operations return a new state or an
// error sentence; states share what did not change, so a state is never written to. `Draft` makes the next one.
#pragma once

#include <optional>
#include <vector>

#include "box/store_check.hpp"
#include "core/persistence_fs.hpp"

namespace box {

struct BoxRef {
  int box = 0, slot = 0;  // from 1
  bool operator==(const BoxRef&) const = default;
};

struct Store {
  static constexpr int FORMAT = 1, BOXES = 25, SLOTS = 60, STAGES = 5, PRESETS = 100, PROFILES = 20;
  static constexpr const char* PATH = "box/storage.tdat";
  using State = Ref<Table>;

  static State empty();
  struct Loaded {
    State state;
    std::optional<std::string> text;  // none: there is no file yet
  };
  static Result<Loaded> load(core::PersistenceFs& fs);

  static Value at(const Table& state, BoxRef place);  // none also for an invalid place
  static std::optional<int> free(const Table& state, int box);
  static int count(const Table& state);
  struct Found {
    BoxRef place;
    Value entry;
  };
  static std::optional<Found> find(const Table& state, const Value& id);

  static Result<State> move(const Table& state, BoxRef from, BoxRef to);
  static Result<State> rename(const Table& state, int box, std::string_view name);
  static Result<State> moveGroup(const Table& state, const std::vector<BoxRef>& refs, BoxRef to);
  struct Theme {
    Value theme, wallpaper, music;  // none clears the field
  };
  static Result<State> theme(const Table& state, int box, const Theme& theme);
  // `tags` none: unchanged; an empty text removes them.
  static Result<State> mark(const Table& state, const std::vector<BoxRef>& refs, int markings, const std::optional<std::string>& tags = {});
  static Result<State> preset(const Table& state, std::string_view name, const std::vector<BoxRef>& refs);
};

Ref<Table> shallowCopy(const Value& table);  // an empty table if the value is none

// The next state while it is being built, with `revision` increased by one. Tables are copied before they are changed.
class Draft {
 public:
  explicit Draft(const Table& state);

  Table& root() { return *next_; }
  Table& part(std::string_view name);  // a table beside the boxes, created if missing
  Table& box(int number);
  Table& items(std::string_view family);  // of the locker
  Value at(BoxRef place) const { return Store::at(*next_, place); }
  void put(BoxRef place, const Value& entry);  // none clears the slot
  // For changing the entry in that slot, or one of its tables.
  Table& entry(BoxRef place);
  Table& entry(BoxRef place, std::string_view part);
  double takeId();  // the id of a new entry
  Store::State done() const { return next_; }

 private:
  Table& own(Table& parent, const Value& key);

  Ref<Table> next_;
  std::vector<Ref<Table>> made_;
};

}  // namespace box
