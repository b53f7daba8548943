#include "gen3/battle/battle.hpp"

namespace gen3 {

Battle::Battle(Game& game, BattleEnv& env, Presentation show) : game_(game), env_(env), show_(show) {}
Battle::~Battle() { reset(); }

Result<> Battle::start(const BattleStartOptions& options) {
  if (active_) return fail("battle already active");
  if (!options.playerParty || !options.playerParty->length()) return fail("empty party");
  return fail("there are no battles yet");
}

void Battle::update(double dt) { show_.anim.update(dt); }
void Battle::draw() { show_.ui.draw(); }
void Battle::drawOverlay() { show_.ui.drawOverlay(); }
std::string_view Battle::runToEnd() { return result(); }
void Battle::abort(std::string_view) { reset(); }
bool Battle::linkEnd(std::string_view, const std::string&, std::string_view) { return false; }
bool Battle::statWindowPhase() const { return false; }

void Battle::reset() {
  active_ = false;
  env_.local.armed = false;
  if (st_) st_->drop();
  adapter_ = nullptr;
  st_ = nullptr;
}

}  // namespace gen3
