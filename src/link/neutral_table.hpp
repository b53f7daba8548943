// `NeutralTable`: all moves and species of an older generation, in the numbers of the third one's battle rules. Two players of different
// generations hold the same one before they fight.
#pragma once

#include "base/result.hpp"
#include "base/table.hpp"

namespace links {

// --- what stands for a move's effect (effect_maps.cpp)

struct EffectRow {
  std::string_view name;
  int effect, chance = 0;  // in percent; the second generation has it with each move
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
  std::span<const std::string_view> unsupported;  // known, but without a rule there
  std::span<const MoveEffect> moves;              // these go their own way
  std::span<const MovePriority> priorities;
  std::span<const EffectPriority> effectPriorities;

  static const EffectMap* of(int generation);  // null: it has none
};

// --- what an edition says of its moves and species, by number from 1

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

  static OldRules of(const Value& data, int generation);  // of a running edition
};

std::optional<int> typeNumber(std::string_view name);

struct NeutralTable {
  static constexpr int VERSION = 1;
  enum MoveColumn { POWER, TYPE, ACCURACY, PP, EFFECT, CHANCE, TARGET, PRIORITY, FLAGS };
  enum SpeciesColumn { TYPE1, TYPE2, HP, ATTACK, DEFENSE, SPEED, SP_ATTACK, SP_DEFENSE };
  using Move = std::array<int, 9>;
  using Species = std::array<int, 8>;

  int generation = 0;
  std::vector<Move> moves;       // number 1 is the first
  std::vector<Species> species;  // likewise, in national order
  std::vector<int> illegal;      // moves that nobody may bring, in ascending order

  bool isIllegal(int move) const { return std::ranges::binary_search(illegal, move); }
  const Move& move(int number) const { return moves[size_t(number - 1)]; }
  bool operator==(const NeutralTable&) const = default;

  // A failure begins with one word and says behind it what it is about.
  static Result<Move> mapMove(int generation, int number, const OldMove& move);
  static Result<NeutralTable> build(const OldRules& rules);

  // On its way to the other machine and back. A failure is one word.
  Value packed() const;
  static Result<NeutralTable> read(const Value& packed, std::optional<int> generation = {});
};

// What came from outside: a list of so many, a record of no other fields.
bool isList(const Value& value, size_t least, size_t most);
bool hasOnly(const Value& value, std::initializer_list<std::string_view> fields);

}  // namespace links
