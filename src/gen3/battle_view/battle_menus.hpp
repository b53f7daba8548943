// `BattleMenus`: what stands on the panel below a battle while the player chooses. It only draws: whom he is asked about and where his
// cursors are, the screen says.
#pragma once

#include "gen3/battle/presentation.hpp"
#include "gen3/battle/state.hpp"
#include "gen3/battle_view/battle_chrome.hpp"

namespace gen3 {

struct ShownMenu {
  BattleUi::Mode mode = BattleUi::Mode::None;  // `Menu` and `Moves`, which `Target` leaves open; the others show none
  int position = 0;                            // who is to act
  int entry = 1, slot = 1;                     // where the cursor of each menu is, from 1
  std::optional<int> swap;                     // the slot that a move is about to change places with, from 1
};

class BattleMenus {
 public:
  BattleMenus(Ui& ui, BattleChrome& chrome) : ui_(ui), chrome_(chrome) {}

  void reset() { words_ = {}; }  // a new battle: its words are looked up anew
  void draw(const Gen3BattleState& st, const ShownMenu& menu);

  static int ppState(int pp, int maximum);  // 0 to 3: at most half, at most a quarter, none, more
  static int maxPp(const Gen3BattleState& st, const Gen3Battler& who, int slot);
  static int moveType(const Gen3BattleState& st, const Gen3Battler& who, int slot);

 private:
  using Colors = Window::Colors;
  struct Point {
    float x, y;
  };
  struct Places;  // of one layout
  static const Places PLACES[3];

  void prompt(const Gen3BattleState& st, Gen3Battler& who);
  void actions(const Gen3BattleState& st, Gen3Battler& who, const ShownMenu& menu);
  void moves(const Gen3BattleState& st, const Gen3Battler& who, const ShownMenu& menu);
  void describe(const Gen3BattleState& st, const Gen3Battler& who, int slot);
  void say(std::string_view text, const Point& at, const Colors& colors, float room = 240);  // in small letters where there is less
  bool fits(std::string_view text, float room);                                              // each of its lines
  void frame(const Point& at, float width);
  Colors ink(std::string_view list, int text, int shadow, const Colors& otherwise);
  Colors paperInk();

  Ui& ui_;
  BattleChrome& chrome_;
  struct Words {
    std::vector<std::string> labels;
    std::string prompt, swap, pp, type;
    std::string_view key;  // of the prompt
    Ref<Creature> asked;   // whom it names
  };
  std::optional<Words> words_;
};

}  // namespace gen3
