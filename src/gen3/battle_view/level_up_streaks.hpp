// `LevelUpStreaks`: light that rises from a creature that has reached a new level, in the editions that have it.
#pragma once

#include "gen3/battle_view/battle_screen.hpp"

namespace gen3 {

class LevelUpStreaks {
 public:
  using Middle = BattlerSprites::Middle;
  // `middleOf`: the centre of a picture as it is drawn; none: it is hidden.
  LevelUpStreaks(Game& game, BattleScreen& screen, AnimVm& vm, std::function<std::optional<Middle>(int position)> middleOf)
      : game_(game), screen_(screen), vm_(vm), middleOf_(std::move(middleOf)) {}

  bool begin(int position, bool onField);  // `position` shows it; off the field there is only the sound. False: nothing to show
  bool update();                           // a frame: true when it is over
  void reset();
  void draw();
  size_t count() const { return streaks_.size(); }

 private:
  struct Streak {
    int number, far = 0;  // sixteenths of a pixel that it has risen
    int x() const { return number * 219 % 64 - 32; }
    int y() const { return 32 + (-far >> 4); }
    int speed() const { return int((1103515245u * unsigned(number) + 24691) % 64) + 32; }
  };
  bool isCurrent() const;
  bool hasArt() const { return vm_.pack && vm_.pack->hasStreak(); }

  Game& game_;
  BattleScreen& screen_;
  AnimVm& vm_;
  std::function<std::optional<Middle>(int)> middleOf_;

  int position_ = 0;
  bool onField_ = false, warned_ = false;
  Ref<Gen3Battler> who_;  // null: not running
  Ref<Creature> dez_;
  int clock_ = 0, made_ = 0, gone_ = 0;  // `gone_`: the frame in which the last streak left
  Middle from_{};
  std::vector<Streak> streaks_;
  Ref<host::Canvas> canvas_;
};

}  // namespace gen3
