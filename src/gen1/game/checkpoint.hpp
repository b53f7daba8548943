// `Checkpoint`: a moment of a playthrough as plain data, taken from the running game and restored into it. A restored game is captured
// again and compared: either it is equal to the last value, or the game goes back to what it was before.
#pragma once

#include "gen1/game/owner.hpp"
#include "save/save_data.hpp"

namespace gen1 {

struct Checkpoint {
  static constexpr int FORMAT = 1;
  using Refusal = save::Refusal;  // a code for programs, a sentence for people
  template <class T = void>
  using Outcome = tl::expected<T, Refusal>;

  struct Inspection {
    std::string kind;  // "overworld", "battle", "unknown"
    std::optional<Refusal> refusal;
  };
  static Inspection inspect(Owner& game);  // may give the playthrough its id
  static Outcome<Ref<Table>> capture(Owner& game);
  static Outcome<> restore(Owner& game, const Value& record);
  enum class Saved { Written, AlreadyThere };
  static Outcome<Saved> ensureNormalSave(Owner& game, const Value& record);  // the playthrough's first ordinary save
  static Outcome<> resume(Owner& game, const Value& record);                 // restores from the title screen

  static Value operations(Owner& game);  // the same five for mods, with data only
};

}  // namespace gen1
