/*
 * Keeps one `BattleRun` and passes the owner's calls on to it. A run is prepared, stored and then
 * opened; once it has ended it stays stored, so that its state and result can still be read until
 * the next start or a reset.
 */
#include "gen3/battle/battle.hpp"

#include "gen3/battle/battle_run.hpp"

namespace gen3 {

Battle::Battle(Game& game, BattleEnv& env, Presentation show) : game_(game), env_(env), show_(show) {}
Battle::~Battle() { reset(); }

Result<> Battle::start(const BattleStartOptions& options) {
  if (isActive()) return fail("battle already active");
  if (!options.playerParty || !options.playerParty->length()) return fail("empty party");
  // Stored only after it is prepared, so a failed start leaves the last battle's result readable.
  const auto run = std::make_shared<BattleRun>(game_, *this, env_, show_);
  if (auto prepared = run->prepare(options); !prepared) {
    env_.local.armed = false;
    return prepared;
  }
  run_ = run;
  ++serial_;
  run->open(options);
  // Opening may call back into the owner, who may already have reset or replaced this run; only if
  // it is still the current one is it played to its end.
  if (run->headless && run->automatic && !run->st->link && run_ == run) runToEnd();
  return {};
}

// Each of these holds on to the run: a callback at its end may already begin the next battle.
void Battle::update(double dt) {
  if (const auto run = run_; isActive()) run->update(dt);
}

void Battle::abort(std::string_view result) {
  if (const auto run = run_; isActive()) run->finish(result);
}

std::string_view Battle::runToEnd() {
  constexpr int STEPS = 800;
  if (const auto run = run_; isActive()) {
    run->continueHeadless();
    // Bounded, so a run that never finishes cannot hang the caller; the result is then returned as
    // it stands.
    for (int i = 0; i < STEPS && run->active; ++i) run->update(0);
    return run->st->result;
  }
  return result();
}

bool Battle::linkEnd(std::string_view result, const std::string& text, std::string_view reason) {
  const auto run = run_;
  if (!isActive()) return false;
  run->endLink(result.empty() ? "draw" : result, text, reason.empty() ? "link" : reason);
  return true;
}

void Battle::reset() {
  // Detached before it is stopped, so that `isActive` is already false while it stops.
  if (const auto run = std::exchange(run_, nullptr)) run->stop();
  nextFacility = nullptr;
  env_.local.armed = false;
}

void Battle::draw() {
  if (!isActive()) return;
  show_.ui.draw();
  if (Gen3BattleState& st = *run_->st; st.facility) st.facility->draw(st);
}
void Battle::drawOverlay() {
  if (isActive()) show_.ui.drawOverlay();
}

bool Battle::isActive() const { return run_ && run_->active; }
Gen3BattleState* Battle::state() { return run_ ? run_->st.get() : nullptr; }
Gen3BattleState* Battle::running() { return isActive() ? run_->st.get() : nullptr; }
Adapter* Battle::adapter() { return isActive() ? run_->adapter.get() : nullptr; }
BattlePhase Battle::phase() const { return isActive() ? run_->phase : BattlePhase::None; }
bool Battle::automatic() const { return run_ && run_->automatic; }
std::string_view Battle::result() const { return run_ ? std::string_view(run_->st->result) : std::string_view(); }

}  // namespace gen3
