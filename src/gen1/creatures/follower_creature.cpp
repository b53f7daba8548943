/*
 * Keeps the follower's two values in the save, each within 0 to 255, and changes them on events of
 * the game. Happiness moves by steps from a table, mood jumps up with a learned move and drifts
 * back to calm after battles.
 */
#include "gen1/creatures/follower_creature.hpp"

namespace gen1 {

namespace {
struct Change {
  std::string_view reason;
  int below100, below200, above;
};
constexpr Change CHANGES[] = {{"GYMLEADER", 3, 2, 1}, {"LEVELUP", 5, 3, 2}, {"FAINTED", -1, -1, -1}, {"CARELESSTRAINER", -5, -5, -10}};
constexpr std::string_view SPECIES = "FOLLOWER";
}  // namespace

bool FollowerCreature::isStarterFollower(const creatures::Creature* creature) const {
  // A missing `traded` counts as not traded. Owner id and name must both match the player's below.
  if (!isFollowerEdition() || !creature || creature->species != SPECIES || creature->traded.value_or(false)) return false;
  Value player = save_.get("player");
  return creature->otId == player["id"].whole(-1) && creature->ot == player["name"].text();
}

void FollowerCreature::modifyHappiness(std::string_view reason, const creatures::Creature* creature) {
  if (!isFollowerEdition() || (creature && reason != "LEVELUP" && !isStarterFollower(creature))) return;
  for (const Change& change : CHANGES) {
    if (change.reason != reason) continue;
    // The step depends on the value before the change: a gym leader turns 99 into 102, but 100
    // into 102 as well. An unknown reason matches no row and changes nothing.
    int now = happiness(), step = now < 100 ? change.below100 : now < 200 ? change.below200 : change.above;
    save_.set("followerHappiness", std::clamp(now + step, 0, 255));
  }
}

void FollowerCreature::moodAfterBattle() {
  // One point towards calm, from either side: 131 becomes 130, 120 becomes 121.
  if (isFollowerEdition() && mood() != CALM) save_.set("followerMood", mood() + (mood() < CALM ? 1 : -1));
}

void FollowerCreature::onMoveLearned(const creatures::Creature& creature, std::string_view move) {
  if (isStarterFollower(&creature) && game_.dataset["moves"][move]["type"] == "ELECTRIC")
    save_.set("followerMood", std::min(255, mood() + 32));
}

}  // namespace gen1
