// `KivdudeBattle`: the battle lessons on the first family's television. The battle runs by itself: scripted input moves the menus, the foe
// follows a plan, and a voiceover explains.
#pragma once

#include "base/fiber.hpp"
#include "gen3/battle/battle.hpp"

namespace gen3 {

class KivdudeBattle {
 public:
  static constexpr int LESSONS = 4, BACK_PIC = 4;
  static constexpr int WILD_SONG = 298, VICTORY_SONG = 311;

  // The creatures and everything else that the lesson's battle starts with.
  static Result<BattleStartOptions> options(Game& game, int lesson);

  KivdudeBattle(Game& game, Adapter& adapter, BattleUi& ui, int lesson);

  enum class Moment { Action, Line, Bag, Party, Move, End };
  // Says the voiceover for this moment; true: there is one. `line`: the key of the battle line that comes next.
  bool playVoiceover(Moment moment, Side side, std::string_view line = {});
  bool playEndVoiceover();  // the last voiceover, once

  Side actor = Side::Player;  // whose move it is
  Ref<BattleAction> enemyAction();
  Ref<BattleAction> autoPlayerAction();          // without menus
  Ref<BattleAction> commandStep();               // a frame of the menus; null: nothing is chosen yet
  bool cancelled() const { return cancelled_; }  // the player has closed one of the lesson's pages

 private:
  enum Choice { Fight, Bag, Party, Run, Over };
  int takeAction(Side side);
  int takeMove(Side side);
  Ref<BattleAction> action(Choice choice, std::optional<int> slot = {}) const;

  // On the fiber: the scripted input of one turn.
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
  size_t cuesPassed_ = 0;  // cues of the voiceover that have passed
  struct Place {
    size_t action = 0, move = 0;
  };
  std::array<Place, 2> places_{};          // by side: the next rows of the plan
  int actionCursor_ = 0, moveCursor_ = 0;  // from 0
  bool ended_ = false, cancelled_ = false;
  Ref<BattleAction> chosen_;
  std::unique_ptr<Fiber> flow_;  // the last member: its stack may use the others until it is destroyed
};

}  // namespace gen3
