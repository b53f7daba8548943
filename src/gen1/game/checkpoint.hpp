// `Checkpoint`: a settled moment of a playthrough as plain data, taken from the running game and put back into it. What was put back is
// captured again and compared: either it is the same to the last value, or the game is as it was before.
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
  static Inspection inspect(Owner& game);  // may give the playthrough its identity
  static Outcome<Ref<Table>> capture(Owner& game);
  static Outcome<> restore(Owner& game, const Value& record);
  enum class Saved { Written, AlreadyThere };
  static Outcome<Saved> ensureNormalSave(Owner& game, const Value& record);  // the playthrough's first ordinary save
  static Outcome<> resume(Owner& game, const Value& record);                 // from the title

  static Value operations(Owner& game);  // the same five for mods, with data only
};

}  // namespace gen1
