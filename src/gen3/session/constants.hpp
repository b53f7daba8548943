// `Constants`: names for the cartridges' numbers: flags, songs, items, metatiles … Editions that share their numbers share one set. Rows
// that rules depend on are built in (`constant_runs.cpp`) and take precedence; the rest comes from the editions' manifests. Look a name up
// once, not in every frame.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/table.hpp"

namespace import {
class Manifests;
}

namespace gen3 {

// The constants of one kind, by name and by number.
class ConstantTable {
 public:
  struct Entry {
    std::string name;
    int64_t id;
    bool counted;  // also found by its number; false for counts, masks and additional names
  };
  // `prefixes`: names that can be looked up by number, in order; an empty prefix matches every name.
  ConstantTable(std::vector<Entry> rows, std::span<const std::string_view> prefixes);

  std::optional<int64_t> id(std::string_view name) const;
  // Empty: no such number. Without `prefix` the first group with this number is used, so pass one where groups have the same numbers.
  std::string_view name(int64_t id, std::string_view prefix = {}) const;
  const std::vector<Entry>& entries() const { return entries_; }  // sorted by name

 private:
  struct Numbered {
    size_t prefix;
    int64_t id;
    size_t entry;
  };
  std::span<const std::string_view> prefixes_;
  std::vector<Entry> entries_;
  std::vector<Numbered> byId_;
};

struct MapPlace {
  int group, num;
  bool operator==(const MapPlace&) const = default;
};

// The layout of a script command on the cartridge.
struct CommandLayout {
  struct Operand {
    std::string_view kind, name;  // "byte" or "word"
  };
  std::string_view name, constant;  // `constant`: only in `torvane`
  std::span<const Operand> args;

  std::string handler() const { return "ScrCmd_" + std::string(name); }
  int size() const;  // in bytes, including the opcode
};

class ConstantSet {
 public:
  static constexpr std::string_view KINDS[] = {"abilities",
                                               "battle",
                                               "battle_string_ids",
                                               "decorations",
                                               "easy_chat",
                                               "field_effects",
                                               "flags",
                                               "items",
                                               "map_groups",
                                               "metatile_behaviors",
                                               "moves",
                                               "movement",
                                               "script_cmds",
                                               "songs",
                                               "specials",
                                               "species",
                                               "trainer_classes",
                                               "trainers",
                                               "vars",
                                               "weather",
                                               "event_objects",
                                               "metatile_labels",
                                               "region_map_sections",
                                               "heal_locations"};

  ConstantSet(std::string_view game, const import::Manifests* manifests, bool practice)
      : game(game), manifests_(manifests), practice_(practice) {}

  const std::string_view game;  // "brakken", "torvane" or "garrith"

  const ConstantTable* raw(std::string_view kind) const;  // null: no such kind
  std::optional<int64_t> id(std::string_view kind, std::string_view name) const;
  int64_t require(std::string_view kind, std::string_view name) const;  // throws if the edition lacks it
  std::string_view name(std::string_view kind, int64_t id, std::string_view prefix = {}) const;

  std::optional<int64_t> flag(std::string_view name) const { return id("flags", name); }
  std::optional<int64_t> var(std::string_view name) const { return id("vars", name); }
  std::optional<int64_t> song(std::string_view name) const { return id("songs", name); }
  std::optional<int64_t> special(std::string_view name) const { return id("specials", name); }
  std::string_view specialName(int64_t id) const { return name("specials", id); }
  std::optional<CommandLayout> opcode(int op) const;
  std::optional<MapPlace> map(std::string_view name) const;

 private:
  const ConstantTable& tableOf(std::string_view kind) const;  // throws for an unknown kind

  const import::Manifests* manifests_;
  bool practice_;
  mutable std::map<std::string_view, ConstantTable, std::less<>> tables_;
};

// All sets, for a running game or for the launcher.
class Constants {
 public:
  // `practice`: also use manifests of practice cartridges. Not with a real cartridge, since their made-up numbers would get into its saves.
  explicit Constants(const import::Manifests* manifests = nullptr, bool practice = true) : manifests_(manifests), practice_(practice) {}

  static std::string_view gameKey(std::string_view edition);  // throws for an edition of another generation
  const ConstantSet& of(std::string_view edition) const;

 private:
  const import::Manifests* manifests_;
  bool practice_;
  mutable std::map<std::string_view, ConstantSet> sets_;
};

}  // namespace gen3
