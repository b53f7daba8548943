// Battle messages from the cartridge's texts: which text a message uses, and what fills its slots.
#pragma once

#include <set>

#include "base/result.hpp"
#include "gen3/battle/env.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// The key of a message's text. Six messages have several texts, by the kind of battle and the side; all others are their own key.
std::string_view battleTextKey(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill);
// For "STRINGID_SWITCHINMON": the words for a creature that is sent in depend on the foe's HP.
BattleTextFill switchInFill(const Gen3BattleState& st, const Gen3Battler& who);

// Fills the slots of any text that has those of battle messages. `usesMove`: it announces the current move.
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
  std::set<std::string, std::less<>> reported_;  // keys of lines that can't be said: each is logged once
};

}  // namespace gen3
