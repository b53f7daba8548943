// `NeutralTable`: all moves and species of an older generation, in the numbers of generation 3's battle rules. Two players of different
// generations must have the same table before they fight.
#pragma once

#include "base/result.hpp"
#include "base/table.hpp"

namespace links {

// --- how move effects are mapped (effect_maps.cpp)

struct EffectRow {
  std::string_view name;
  int effect, chance = 0;  // in percent; in generation 2 each move has its own
};
struct MoveEffect {
  int move, effect;
};
struct MovePriority {
  int move, priority;
};
struct EffectPriority {
  std::string_view name;
  int priority;
};
struct EffectMap {
  std::span<const EffectRow> effects;
  std::span<const std::string_view> unsupported;  // known effects without a rule in generation 3
  std::span<const MoveEffect> moves;              // moves mapped one by one, whatever their effect
  std::span<const MovePriority> priorities;
  std::span<const EffectPriority> effectPriorities;

  static const EffectMap* of(int generation);  // null: that generation has none
};

// --- an edition's moves and species, by number from 1

struct OldMove {
  std::string effect, type = "NORMAL";
  int power = 0, accuracy = 0, pp = 1, chance = 0;
};
struct OldSpecies {
  std::array<std::string, 2> types{"NORMAL", "NORMAL"};
  std::array<int, 6> base{1, 1, 1, 1, 1, 1};  // HP, attack, defence, speed, special attack, special defence
};
struct OldRules {
  int generation = 0;
  std::vector<OldMove> moves;
  std::vector<OldSpecies> species;

  static OldRules of(const Value& data, int generation);  // from the running edition's dataset
};

std::optional<int> typeNumber(std::string_view name);

struct NeutralTable {
  static constexpr int VERSION = 1;
  enum MoveColumn { POWER, TYPE, ACCURACY, PP, EFFECT, CHANCE, TARGET, PRIORITY, FLAGS };
  enum SpeciesColumn { TYPE1, TYPE2, HP, ATTACK, DEFENSE, SPEED, SP_ATTACK, SP_DEFENSE };
  using Move = std::array<int, 9>;
  using Species = std::array<int, 8>;

  int generation = 0;
  std::vector<Move> moves;       // index 0 is number 1
  std::vector<Species> species;  // likewise, in national order
  std::vector<int> illegal;      // moves that no creature may bring, ascending

  bool isIllegal(int move) const { return std::ranges::binary_search(illegal, move); }
  const Move& move(int number) const { return moves[size_t(number - 1)]; }
  bool operator==(const NeutralTable&) const = default;

  // A failure begins with one word, followed by what it concerns.
  static Result<Move> mapMove(int generation, int number, const OldMove& move);
  static Result<NeutralTable> build(const OldRules& rules);

  // To and from a message. A failure is one word.
  Value packed() const;
  static Result<NeutralTable> read(const Value& packed, std::optional<int> generation = {});
};

// Checks of received data: a list of limited length, a record without other fields.
bool isList(const Value& value, size_t least, size_t most);
bool hasOnly(const Value& value, std::initializer_list<std::string_view> fields);

}  // namespace links
