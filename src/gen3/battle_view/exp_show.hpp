// `ExpShow`: shows experience after a faint: bars fill, levels rise, and new moves may replace old ones.
#pragma once

#include "gen3/battle_view/anim_launch.hpp"
#include "gen3/battle_view/level_up_streaks.hpp"
#include "gen3/battle_view/show_flow.hpp"

namespace gen3 {

class ExpShow final : public ExpSeq {
 public:
  // `quiet`: does the same in a headless battle.
  ExpShow(Game& game, BattleScreen& screen, AnimHost& host, AnimLauncher& launcher, LevelUpStreaks& streaks, ExpSeq& quiet)
      : game_(game), screen_(screen), host_(host), launcher_(launcher), streaks_(streaks), quiet_(quiet) {}

  bool begin(Gen3BattleState& st, const std::vector<ExpAward>& awards, Say say) override;
  bool update() override;
  bool busy() const override { return flow_.busy(); }
  void reset() override;

 private:
  // --- each waits until it is over
  void show(const Gen3BattleState& st, ExpAward& award);
  void say(const std::string& text);
  void fillBar(int position, const Experience::Step& step);
  void levelUp(const Gen3BattleState& st, const ExpAward& award, const Experience::Step& step);
  void flash(const Gen3BattleState& st, int position);
  void teach(const Gen3BattleState& st, const ExpAward& award, int move);

  Game& game_;
  BattleScreen& screen_;
  AnimHost& host_;
  AnimLauncher& launcher_;
  LevelUpStreaks& streaks_;
  ExpSeq& quiet_;
  Say say_;
  std::vector<ExpAward> awards_;  // those that are not finished yet
  ShowFlow flow_;                 // declared last: its fiber uses the other members
};

}  // namespace gen3
