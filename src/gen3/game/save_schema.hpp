// `SaveSchema`: converts a session into a save and back, in one format for all five editions. It also reads saves of other tools, with keys
// and numbers as text, aliases of fields, and flags by name. Unknown fields are kept unchanged.
#pragma once

#include <functional>

#include "gen3/session/game.hpp"

namespace gen3 {

class SaveSchema {
 public:
  static constexpr std::string_view ENGINE = "game3";

  explicit SaveSchema(const Constants& constants) : constants_(constants), flags_(constants) {}

  std::function<Ref<Table>(const Value& bag)> migrateBag;  // set by the code for bags; without it bags stay unchanged

  // A new table that shares its inner records with the session until it is written. `options`: all options of the program.
  static Ref<Table> toSaveTable(Gen3Session& session, const Ref<Table>& options = nullptr);
  // Fails for a damaged record, with a message for the player. The save itself is not changed.
  Result<Ref<Gen3Session>> fromSaveTable(const Value& save) const;

  struct NewGame {
    std::string name, rivalName;
    Value gender = 0;
    MapCatalog::Start start;
    std::optional<int> trainerIdLower;  // set if the player has already seen the id
  };
  static Ref<Gen3Session> newGame(Game& game, const NewGame& player);  // also seeds the random numbers

  std::optional<int> badgeCount(const Value& save) const;  // none: the edition's flags are unknown

 private:
  const Constants& constants_;
  Flags flags_;
};

}  // namespace gen3
