// `BattlerPics`: which picture each battler shows at the moment, and where its middle lies on the screen.
#pragma once

#include "gen3/battle/state.hpp"
#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

// How a species' pictures lie in their frame, as the cartridge says. What it does not say is 0.
class PicCoords {
 public:
  explicit PicCoords(DatasetCache& cache);  // reports a damaged file once
  AnimPlaces::Figure of(int species, bool back) const;

 private:
  Ref<Table> front_, back_, elevation_;
};

struct BattlerLook {
  const Gen3Battler* who = nullptr;  // null: the position is empty
  int species = 0, form = 0;         // `form`: 0 to 3, for the species that changes with the weather
  bool transformed = false, ghost = false;
};

class BattlerPics {
 public:
  BattlerPics(Game& game, AnimVm& vm) : game_(game), vm_(vm), coords_(game.cache) {}

  BattlerLook lookOf(const Gen3BattleState& st, int position) const;  // during a switch still the one that leaves
  Ref<host::Image> picture(const Gen3BattleState& st, int position, const BattlerLook& look) const;  // null: there is none
  AnimPlaces::Point center(int position, const BattlerLook& look) const;                             // without the offsets of animations
  const PicCoords& coords() const { return coords_; }

 private:
  Game& game_;
  AnimVm& vm_;
  PicCoords coords_;
};

}  // namespace gen3
