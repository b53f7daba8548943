// A safari battle: the player throws balls, bait or rocks; the wild creature watches, eats, gets angry or flees.
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/safari_rules.hpp"

namespace gen3 {

// Copies the battle's ball count into the session, where prepareSafari picks it up at the start of
// the next safari battle. Reads the safari state unchecked, so call it only while there is one.
void BattleRun::syncSafariBalls() {
  if (!game.session) return;
  if (!game.session->safari) game.session->safari = table();
  game.session->safari->set("balls", st->safariState->get("balls"));
}

void BattleRun::runSafariAction(const BattleAction& action) {
  if (!st->safariState) return continueTurn();
  // An action without a name counts as bait, and so does a name that no branch below knows.
  const std::string_view what = action.action ? std::string_view(*action.action) : "bait";
  // A ball leaves before the capture below, since throwSafariBall shows its own events.
  if (what == "ball") return throwSafariBall();
  SafariRules rules{*st->safariState};
  Gen3Battler *player = st->at(0), *foe = st->at(1);
  const auto& second = game.profile().battle.safari;
  // The rule tables are loaded for these two actions only; bait and rocks go on without them.
  const Value tables =
      second && (what == "go_near" || what == "kivblock") ? Value(game.cache.loadDataTable(std::string(second->tables))) : Value();
  showEvents(captureEvents(*adapter, [&] {
    if (what == "go_near") {
      adapter->sayText(rules.goNear(tables), {.opponentDez1 = foe});
    } else if (what == "kivblock") {
      const Value block = action.get("kivblock");
      std::array<int, 5> flavours;
      // Flavours count from 1 in the table and from 0 in the array.
      for (size_t flavour = 0; flavour < 5; ++flavour) flavours[flavour] = block["flavors"][int(flavour) + 1].whole();
      const int reaction = rules.throwKivblock(tables, SafariRules::kivblockGain(tables, Kivvet::natureOf(*foe->dez), flavours));
      adapter->sayText("STRINGID_THREWKIVBLOCKATKVVT", {.opponentDez1 = foe});
      adapter->playAnim("general", "KIVBLOCK_THROW", player, foe);
      adapter->sayText(SafariRules::KIVBLOCK_RESULT[reaction], {.opponentDez1 = foe, .buff1 = std::string(block["name"].text())});
    } else {
      const bool rock = what == "rock";
      if (rock)
        rules.throwRock(*st->rng);
      else
        rules.throwBait(*st->rng);
      adapter->sayText(rock ? "STRINGID_THREWROCK" : "STRINGID_THREWBAIT", {.opponentDez1 = foe});
      adapter->playAnim("general", rock ? "ROCK_THROW" : "BAIT_THROW", player, foe);
    }
  }));
}

void BattleRun::throwSafariBall() {
  constexpr int SAFARI_BALL = 5;
  // Tested before a ball is spent, so a refused throw costs nothing.
  if (!catching::hasRoomForCatch(game)) return refuseCommand(lineOf(*st, "STRINGID_BOXISFULL"));
  st->safariState->set("balls", std::max(0, st->safariState->get("balls").whole() - 1));
  // The session learns the new count before the throw is decided, so the ball is gone whatever the
  // outcome.
  syncSafariBalls();
  const catching::Throw thrown = catching::tryCatch(*adapter, SAFARI_BALL, *st->at(1));
  showThrow({.item = SAFARI_BALL, .caught = thrown.caught, .shakes = thrown.shakes});
}

// True means that the battle has just been ended here. Outside a safari battle, or with a ball
// left, nothing changes.
bool BattleRun::endIfOutOfSafariBalls() {
  if (!st->safari || !st->safariState || st->safariState->get("balls").whole() > 0) return false;
  say("STRINGID_OUTOFSAFARIBALLS");
  st->over = true;
  st->result = st->endReason = "no_safari_balls";
  end(st->result);
  return true;
}

void BattleRun::runSafariFoeAction(const BattleAction& row) {
  Gen3Battler* foe = st->at(1);
  showEvents(captureEvents(*adapter, [&] {
    if (row.kind == "run") {
      adapter->sayText("STRINGID_WILDKVVTFLED", {.buff1 = displayName(*st, foe)});
      st->over = true;
      st->result = "run";
      st->endReason = "enemy_fled";
      return;
    }
    static constexpr std::pair<std::string_view, std::string_view> REACTIONS[] = {
        {"watching", "STRINGID_KVVTWATCHINGCAREFULLY"}, {"angry", "STRINGID_KVVTANGRY"}, {"eating", "STRINGID_KVVTEATING"}};
    const std::string_view does = st->safariState ? SafariRules{*st->safariState}.watchStep() : "watching";
    // An index into REACTIONS: "angry" gives 1, "eating" 2 and whatever else 0, the watching line.
    st->safariReaction = does == "angry" ? 1 : does == "eating" ? 2 : 0;
    adapter->sayText(REACTIONS[st->safariReaction].second, {.opponentDez1 = foe});
    adapter->playAnim("general", "SAFARI_REACTION", foe, foe);
  }));
}

}  // namespace gen3
