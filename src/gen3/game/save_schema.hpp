// `SaveSchema`: a player's record as it stands in a save, and back; one form for all five editions. It takes saves of other tools too: keys
// and numbers written as text, second names, flags by name. Fields that nobody here knows go through unchanged.
#pragma once

#include <functional>

#include "gen3/session/game.hpp"

namespace gen3 {

class SaveSchema {
 public:
  static constexpr std::string_view ENGINE = "game3";

  explicit SaveSchema(const Constants& constants) : constants_(constants), flags_(constants) {}

  std::function<Ref<Table>(const Value& bag)> migrateBag;  // lent by the room that knows bags; without it they stay as they are

  // A new table; records inside are shared with the session until it is written. `options` are the machine's whole options.
  static Ref<Table> toSaveTable(Gen3Session& session, const Ref<Table>& options = nullptr);
  // Fails for a damaged record, with a message for the player. The save itself stays as it is.
  Result<Ref<Gen3Session>> fromSaveTable(const Value& save) const;

  struct NewGame {
    std::string name, rivalName;
    Value gender = 0;
    MapCatalog::Start start;
    std::optional<int> trainerIdLower;  // where the player has seen it already
  };
  static Ref<Gen3Session> newGame(Game& game, const NewGame& player);  // its chance begins anew too

  std::optional<int> badgeCount(const Value& save) const;  // none: the edition's numbers are not known

 private:
  const Constants& constants_;
  Flags flags_;
};

}  // namespace gen3
