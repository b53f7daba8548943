// `MatchEnv`: all that the rules of a battle between generations may ask. It knows the common table alone, has no words and no mods, and
// any chance but the battle's own is refused.
#pragma once

#include "gen3/battle/env.hpp"
#include "gen3/session/rng.hpp"
#include "link/neutral_table.hpp"

namespace links {

class MatchEnv {
 public:
  explicit MatchEnv(const NeutralTable& table);
  MatchEnv(const MatchEnv&) = delete;

 private:
  struct Keys final : gen3::BattleTexts {
    std::string get(std::string_view id, const gen3::Gen3BattleState&, const gen3::BattleTextFill&) override { return std::string(id); }
    bool keysOnly() const override { return true; }
  };

  gen3::Kivvet creatures_;
  gen3::MoveTable moves_;
  Keys texts_;
  events::Runtime nobody_;
  gen3::GbaRandom unused_;

 public:
  gen3::LocalRandom local{unused_};
  gen3::BattleEnv env;
};

}  // namespace links
