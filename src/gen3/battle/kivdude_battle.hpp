// `KivdudeBattle`: the lessons of the first family's television. A battle that runs by itself: somebody else's thumb moves the menus, the
// foe follows a plan, and a voice explains what one sees.
#pragma once

#include "base/fiber.hpp"
#include "gen3/battle/battle.hpp"

namespace gen3 {

class KivdudeBattle {
 public:
  static constexpr int LESSONS = 4, BACK_PIC = 4;
  static constexpr int WILD_SONG = 298, VICTORY_SONG = 311;

  // Who fights in it, and all else that it is started with.
  static Result<BattleStartOptions> options(Game& game, int lesson);

  KivdudeBattle(Game& game, Adapter& adapter, BattleUi& ui, int lesson);

  enum class Moment { Action, Line, Bag, Party, Move, End };
  // The voice has something to say about this moment, perhaps. `line`: which one is about to be said.
  bool tell(Moment moment, Side side, std::string_view line = {});
  bool tellEnd();  // once

  Side actor = Side::Player;  // whose move it is
  Ref<BattleAction> enemyAction();
  Ref<BattleAction> autoPlayerAction();     // without menus
  Ref<BattleAction> commandStep();          // a frame of them; null: he is not done yet
  bool cancelled() const { return left_; }  // the player has closed one of his pages

 private:
  enum Choice { Fight, Bag, Party, Run, Over };
  int takeAction(Side side);
  int takeMove(Side side);
  Ref<BattleAction> action(Choice choice, std::optional<int> slot = {}) const;

  // On the fiber: all that he does in one turn.
  Ref<BattleAction> choose();
  void explain(Moment moment);
  void press(int target, int delay, int& cursor, int& shown);
  Ref<BattleAction> openBag();
  Ref<BattleAction> openParty();
  std::optional<int> page(std::string_view screen, const Ref<Table>& options, std::string_view callback);

  Game& game_;
  Adapter& adapter_;
  BattleUi& ui_;
  const size_t lesson_;
  size_t told_ = 0;  // moments of the voice's list that have passed
  struct Place {
    size_t action = 0, move = 0;
  };
  std::array<Place, 2> places_{};          // by side, in the lists below
  int actionCursor_ = 0, moveCursor_ = 0;  // from 0
  bool ended_ = false, left_ = false;
  Ref<BattleAction> chosen_;
  std::unique_ptr<Fiber> flow_;  // the last member: what stands on it may use the others until it has gone
};

}  // namespace gen3
