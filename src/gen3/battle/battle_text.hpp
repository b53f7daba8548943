// A battle's lines in the words of the cartridge: which line it is, and what stands in its slots.
#pragma once

#include <set>

#include "base/result.hpp"
#include "gen3/battle/env.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// Six lines depend on who fights and who says them; all others are their own key. Empty: this battle has none.
std::string_view battleTextKey(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill);
// For "STRINGID_SWITCHINMON": the words for a creature that is sent in depend on the foe's HP.
BattleTextFill switchInFill(const Gen3BattleState& st, const Gen3Battler& who);

// Any other text of the cartridge that has the slots of a battle's lines. `usesMove`: it announces the current move.
Result<std::string> filledText(Game& game, const Gen3BattleState& st, std::string_view text, const BattleTextFill& fill = {},
                               bool usesMove = false);

class EditionTexts final : public BattleTexts {
 public:
  explicit EditionTexts(Game& game) : game_(game) {}
  std::string get(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill) override;
  std::string_view keyOf(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill) override {
    return battleTextKey(id, st, fill);
  }
  std::string entry(std::string_view list, int index) override { return game_.texts.at(list, index); }

 private:
  Game& game_;
  std::set<std::string, std::less<>> reported_;  // a line that cannot be said is told once
};

}  // namespace gen3
