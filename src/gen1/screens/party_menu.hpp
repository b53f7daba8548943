// `PartyMenu`: the player's creatures. On the map they can be viewed, reordered and asked to use a field move; scripts let the player pick
// one; battles switch them.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct PartyMenu : Screen {
  // {`battle`, `party`, `forceSwitch`, `keepOpen`, `pickOnly`, `prompt`, `onSwitch`(creature, menu), `onCancel`}
  PartyMenu(Game& game, const Value& options);
  RECORD(PartyMenu)

  bool isPartyMenu = true, battle = false, forceSwitch = false;
  Ref<Table> party;  // the live list, never a copy

  void refuse(std::string_view text);  // shows why; the menu closes after it unless it was asked to stay
  void close() { Screen::close(); }
  // Fills the HP bar at that place, then shows the text; `onDone` once it was read.
  struct Shown {
    int fromHp = 0, toHp = 0;
    std::string text, sfx;
    std::function<void()> onDone;
  };
  void showItemResult(int place, Shown shown);

  void enter(Args) override;
  void update(double) override;

  std::function<void(Ref<Creature>)> onPick;  // for the program's own screens, in place of `onSwitch`

  static const Operation OPERATIONS[2];

 private:
  void paint() override;
  void choose();
  void openField(const Ref<Creature>& creature);
  void openBattle(const Ref<Creature>& creature);
  void cancel();
  Ref<Creature> at(int place) const { return Creature::at(*party, place, game.data); }

  Value options_;
  bool keepOpen_, pickOnly_;
  int index_ = 1, moving_ = 0, step_ = 0;
  std::optional<Shown> shown_;
  int shownPlace_ = 0;
  double shownHp_ = 0;
};

struct StatsScreen : Screen {  // two pages: numbers, moves
  StatsScreen(Game& game, Ref<Creature> creature, Value done);
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  void paintNumbers();
  void paintMoves();
  Ref<Creature> creature_;
  int page_ = 1;
};

}  // namespace gen1
