#include "gen1/battle/battle_fx.hpp"

#include "gen1/battle/battle_state.hpp"
#include "gen1/battle/timing.hpp"
#include "sound/sound.hpp"

namespace gen1 {

bool BattleFx::startAnimation(const AnimationRow&) { return false; }
bool BattleFx::stepAnimation() { return true; }
void BattleFx::reset() {}

void BattleFx::applyHit(const HitEffect& hit) {
  if (battle_.game.sound && hit.sfx.isTable()) battle_.game.sound->playMove(battle_.data, hit.sfx);
  if (battle_.game.sound && hit.sfx.isText()) battle_.game.sound->play(battle_.data, hit.sfx.text());
  battle_.waitFrames = Timing::SHAKES[std::clamp(hit.animType, 0, 6)];
}

}  // namespace gen1
