// `BagMenu`: the items, what can be done with them, and the screens that follow: a new move, an evolution.
#pragma once

#include "gen1/items/item_effects.hpp"
#include "gen1/screens/screen.hpp"

namespace gen1 {

struct BagMenu : Screen {
  // {`battle`: the running battle, with `throwBall`(id) and `itemUsed`(lines still to say, {…})}, done
  BagMenu(Game& game, const Value& options, Value done);
  void update(double) override;

 private:
  void paint() override;
  std::vector<std::string> rows() const;
  void open(const std::string& item);
  void toss(const std::string& item);
  void use(const std::string& item);
  void useOn(const std::string& item, const Ref<Creature>& creature, const Ref<core::ScreenState>& menu);
  void apply(const std::string& item, const ItemUse& on, const Ref<core::ScreenState>& menu);
  void spend(const std::string& item);
  void finishTurn(const ItemResult& result);

  Value battle_;
  Cursor cursor_;
  int moving_ = 0;
};

// A creature wants to learn a move: into a free place, or in place of one that the player picks.
struct MoveLearn : Screen {
  MoveLearn(Game& game, Ref<Creature> creature, std::string move, Value done, std::string jingle = {});
  void enter(Args) override;

 private:
  void askForget();
  void askStop();
  void pick();
  void forget(int place);
  std::string nameOf(std::string_view move) const { return std::string(game.dataset["moves"][move]["name"].text(move)); }
  Ref<Creature> creature_;
  std::string move_, who_, jingle_;  // `jingle_` sounds when the move was learned
};

// An evolution: the old form and the new one alternate, faster and faster. B stops it, unless a stone caused it.
struct EvolutionScreen : Screen {
  EvolutionScreen(Game& game, Ref<Creature> creature, std::string species, Value done, bool stone);
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  void finish(bool evolved);
  Ref<Creature> creature_;
  std::string species_, songBefore_;
  bool stone_;
  int step_ = -1;  // below 0: not started
};

}  // namespace gen1
