// `DezMotions`: the motion of a creature's picture when it enters, in editions whose cache has one.
#pragma once

#include "gen3/battle/state.hpp"
#include "gen3/battle_view/anim_machine.hpp"
#include "gen3/creatures/dez_anim.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

class DezMotions {
 public:
  DezMotions(Game& game, AnimVm& vm) : game_(game), vm_(vm) {}
  ~DezMotions() { reset(); }

  bool enabled() const { return game_.dezAnim && game_.dezAnim->enabled() && !vm_.headless; }
  void start(const Gen3BattleState& st, int position, bool cries = false);  // a foe is seen from the front, the player's from behind
  bool busy(int position) const { return running_[size_t(position)] && DezAnim::busy(*running_[size_t(position)]); }
  void reset();

 private:
  void apply(int position, const DezAnim::Transform& pose);

  Game& game_;
  AnimVm& vm_;
  std::array<DezAnim::SpriteRef, 4> running_;
  std::array<bool, 4> tinted_{};  // tinted by its motion; the colour of a ball has precedence
};

}  // namespace gen3
