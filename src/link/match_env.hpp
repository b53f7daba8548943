// `MatchEnv`: everything outside the battle that its rules may ask about. It knows only the common table, has no texts and no mods, and
// refuses any random numbers but the battle's own.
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
  events::Runtime noListeners_;
  gen3::GbaRandom unused_;

 public:
  gen3::LocalRandom local{unused_};
  gen3::BattleEnv env;
};

}  // namespace links
