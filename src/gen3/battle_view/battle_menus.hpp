// `BattleMenus`: draws the menus on the panel below a battle. Whose turn it is and where the cursors are, `BattleScreen` says.
#pragma once

#include "gen3/battle/presentation.hpp"
#include "gen3/battle/state.hpp"
#include "gen3/battle_view/battle_chrome.hpp"

namespace gen3 {

struct ShownMenu {
  BattleUi::Mode mode = BattleUi::Mode::None;  // `Menu` and `Moves`, which `Target` leaves open; the others show none
  int position = 0;                            // of the battler that is to act
  int entry = 1, slot = 1;                     // where the cursor of each menu is, from 1
  std::optional<int> swap;                     // the slot that a move is about to change places with, from 1
};

class BattleMenus {
 public:
  BattleMenus(Ui& ui, BattleChrome& chrome) : ui_(ui), chrome_(chrome) {}

  void reset() { words_ = {}; }  // for a new battle: texts are looked up again
  void draw(const Gen3BattleState& st, const ShownMenu& menu);

  static int ppColorState(int pp, int maximum);  // PP left: 0 at most half, 1 at most a quarter, 2 none, 3 more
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
  void drawText(std::string_view text, const Point& at, const Colors& colors,
                float room = 240);               // in small letters if it is wider than `room`
  bool fits(std::string_view text, float room);  // each of its lines
  void frame(const Point& at, float width);
  Colors cartridgeColors(std::string_view list, int text, int shadow, const Colors& otherwise);
  Colors panelTextColors();

  Ui& ui_;
  BattleChrome& chrome_;
  struct Words {
    std::vector<std::string> labels;
    std::string prompt, swap, pp, type;
    std::string_view key;  // of the prompt
    Ref<Creature> asked;   // the creature that it names
  };
  std::optional<Words> words_;
};

}  // namespace gen3
