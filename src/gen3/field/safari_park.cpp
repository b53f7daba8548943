/*
 * Runs a safari visit, kept as a table in the session beside a flag for scripts. `enter` fills the
 * table, and `outOfBalls` shows the closing message, then clears the visit and sends the player to
 * the gate. After a battle this is deferred through the field.
 */
#include "gen3/field/safari_park.hpp"

#include "gen3/field/field.hpp"

namespace gen3 {

static constexpr std::string_view SAFARI_LOCK = "safari";

void SafariPark::mark(bool on) const {
  if (const auto flag = game_.constantSet().flag("FLAG_SYS_SAFARI_MODE")) game_.flags.setFlag(game_.session, int(*flag), on);
}

void SafariPark::enter() {
  if (!game_.session) return;
  Gen3Session& session = *game_.session;
  session.safari = table({{"active", true},
                          {"balls", BALLS},
                          {"steps", STEPS},
                          {"gate", table({{"map", session.map}, {"x", game_.player->cellX}, {"y", game_.player->cellY}})}});
  mark(true);
}

void SafariPark::reset(Gen3Session& session) {
  if (!session.safari) return;
  session.safari = nullptr;
  mark(false);
}

// Ends the safari. The field stays locked until the player has left.
bool SafariPark::outOfBalls(Gen3Session& session) {
  Field* field = Field::of(game_);
  // The lock also shows that the ending is under way, so a second call does not repeat the
  // message.
  if (!field || !isActive(session) || field->locks()->contains(SAFARI_LOCK)) return false;
  const std::string why = balls(session) <= 0                         ? game_.strings("You have no balls left.")
                          : session.safari->get("steps").whole() <= 0 ? game_.strings("Ding-dong! Time's up.")
                                                                      : std::string();
  field->lock(SAFARI_LOCK);
  field->say(why + (why.empty() ? "" : "\n") + game_.strings("The safari is over!"), [this, field, locks = field->locks()] {
    // The captured pointer is compared before it is used, since the message may close after its
    // field is gone.
    if (Field::of(game_) != field || field->locks() != locks) return;  // the field has been restarted
    // Read before `reset`, which drops the table that holds the gate.
    const Value gate = game_.session->safari ? game_.session->safari->get("gate") : Value();
    reset(*game_.session);
    field->unlock(SAFARI_LOCK);
    if (gate.isTable()) field->request(gate["map"].text(), gate["x"].whole(), gate["y"].whole(), "down", {});
  });
  return true;
}

// Deferred until the battle has released the field.
bool SafariPark::outOfBallsMidBattle(Gen3Session& session) {
  return isActive(session) && game_.field && game_.field->defer([this, &session] {
    // `session` is a captured reference and is used only if it is still the game's current
    // session.
    if (game_.session.get() == &session) outOfBalls(session);
  });
}

void SafariPark::onBattleEnd(Gen3Session& session, const Value& state) {
  if (state["result"] == "no_safari_balls") outOfBallsMidBattle(session);
}

}  // namespace gen3
