// The gate of the safari zone: paying, walking in, and the two ways back. Steps and balls are counted on the zone's own maps.
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

constexpr int SAFARI_FEE = 500, SAFARI_BALLS = 30, SAFARI_STEPS = 502;

// Scripted steps neither count nor take warps.
void walkIntoSafari(Scene& scene) {
  Overworld& ow = scene.ow;
  const Actor& player = *ow.player;
  Value warp = ow.map->warpAtCell(player.cellX, 0);
  // Two steps up from row 2 end in row 0, where the warp was looked up, so from another row or
  // below no warp nobody is moved.
  if (player.cellY != 2 || warp.isNone()) return;
  walk(scene, ow.player, "up 2");
  Table& safari = scene.game.save->child("safari");
  // The two scripted steps are taken off by hand: a visit begun with 502 has 500 left in the zone.
  safari.set("steps", safari.get("steps").whole() - 2);
  ow.refreshStandingOnWarp();
  ow.takeWarp(warp);
}

// Starts a visit with a fresh record and clears the refusals and the game over mark of earlier
// ones. `walkIntoSafari` needs the record, so this comes first.
void begin(Scene& scene, int balls) {
  Table& save = *scene.game.save;
  save.set("safari", table({{"balls", balls}, {"steps", SAFARI_STEPS}}));
  save.set("safariNags", {});
  save.set("safariGameOver", {});
}

// The step down takes the player off row 2, so stepping up again brings back the offer.
void decline(Scene& scene, std::string_view text) {
  scene.say(text);
  playCommand(scene, "move_player", {"down", 1});
}

// With too little money the third edition still lets the player in: for all he has, or with none after three refusals.
void lowCost(Scene& scene, int money) {
  Table& save = *scene.game.save;
  std::string introduction;
  int balls = 1;
  if (money > 0) {
    // Whole division: 1 gives one ball, 499 gives 499 / 23 + 1 = 22.
    balls = std::min(money / 23 + 1, 29);
    save.set("money", 0);
    introduction = scene.words(lines::SafariZoneGateSafariZoneWorker1ShortOfMoney) + "\f" +
                   scene.words(lines::SafariZoneGateSafariZoneWorker1LowCost1) + "\f" +
                   scene.words(lines::SafariZoneGateSafariZoneWorker1LowCost2);
  } else {
    static constexpr std::string_view REFUSALS[] = {lines::SafariZoneGateSafariZoneWorker1LowCost5,
                                                    lines::SafariZoneGateSafariZoneWorker1LowCost6,
                                                    lines::SafariZoneGateSafariZoneWorker1LowCost7};
    // Counts of 0, 1 and 2 each pick their own refusal; at 3 the player gets in with a single
    // ball, and `begin` clears the count.
    int tries = save.get("safariNags").whole();
    save.set("safariNags", tries + 1);
    if (tries < 3) return decline(scene, REFUSALS[std::max(tries, 0)]);
    introduction =
        scene.words(lines::SafariZoneGateSafariZoneWorker1LowCost8) + "\f" + scene.words(lines::SafariZoneGateSafariZoneWorker1LowCost3);
  }
  begin(scene, balls);
  scene.say(introduction, {}, withMoney());
  walkIntoSafari(scene);
}

void join(Scene& scene) {
  Overworld& ow = scene.ow;
  scene.say(lines::SafariZoneGateSafariZoneWorker1Greeting);
  ow.player->facing = "right";
  // From column 3 the player first steps to column 4, so both ways in go on from the same cell,
  // and `walkIntoSafari` looks for the warp above that one.
  if (ow.player->cellX == 3) walk(scene, ow.player, "right");
  if (!scene.ask(lines::SafariZoneGateSafariZoneWorker1JoinOffer, {}, withMoney()))
    return decline(scene, lines::SafariZoneGateSafariZoneWorker1Declined);
  int money = scene.game.save->get("money").whole();
  // Has to come before the plain refusal, which would otherwise catch the same lack of money.
  if (money < SAFARI_FEE && isVessik(scene.game)) return lowCost(scene, money);
  if (money < SAFARI_FEE) return decline(scene, lines::SafariZoneGateSafariZoneWorker1ShortOfMoney);

  scene.game.save->set("money", money - SAFARI_FEE);
  begin(scene, SAFARI_BALLS);
  // Set before the fee text is said, so that the sound goes with that box.
  scene.nextBox.opening = [&game = scene.game] { return render::Theme::of(game).play(sounds::Get_Item1); };
  scene.say(lines::SafariZoneGateSafariZoneWorker1Fee, SAFARI_FEE, withMoney());
  scene.say(lines::SafariZoneGateSafariZoneWorker1PublicAddress, {}, withMoney());
  walkIntoSafari(scene);
}

bool stepInSafariGate(Overworld& ow, int x, int y) {
  // The offer starts only on the two cells of row 2, without a running visit, and while no script
  // runs. The last check also keeps scripted walks across this row from starting it.
  if (y != 2 || (x != 3 && x != 4) || !ow.game.save->get("safari").isNone() || ow.runner->isRunning()) return false;
  ow.runner->run(join);
  return true;
}

constexpr ScriptRow GREETING[] = {{"show_text", lines::SafariZoneGateSafariZoneWorker1Greeting}};
constexpr ScriptRow FAREWELL[] = {{"show_text", lines::SafariZoneGateSafariZoneWorker1Farewell}, {"move_player", "down", 3}};

// Giving up clears the visit and walks three cells down, from row 0 to 3 or from 1 to 4, past the
// row that starts the offer. Going on keeps the record with its balls and steps and returns the
// player to the zone.
void leaveEarly(Scene& scene) {
  Overworld& ow = scene.ow;
  if (scene.ask(lines::SafariZoneGateSafariZoneWorker1LeavingEarly)) {
    scene.say(lines::SafariZoneGateSafariZoneWorker1ReturnBalls);
    scene.game.save->set("safari", {});
    playCommand(scene, "move_player", {"down", 3});
    return;
  }
  scene.say(lines::SafariZoneGateSafariZoneWorker1GoodLuck);
  // Warps count from 1 here: column 3 leads to the first, another column to the second.
  Value warp = scene.game.dataset["maps"][maps::SAFARI_ZONE_CENTER]["warps"][ow.player->cellX == 3 ? 1 : 2];
  playCommand(scene, "warp", {maps::SAFARI_ZONE_CENTER, warp["x"], warp["y"], "up"});
}

void enterSafariGate(Overworld& ow, const Arrival&) {
  Table& save = *ow.game.save;
  // Tested before the visit, so that a finished one gets the farewell and not the question about
  // leaving early. The mark is cleared at once, so the farewell comes only once.
  if (save.get("safariGameOver").truthy()) {
    save.set("safariGameOver", {});
    ow.queueScript(FAREWELL);
  } else if (!save.get("safari").isNone() && ow.player->cellY <= 1) {  // back from the zone, not in through the south door
    ow.queueScript(leaveEarly);
  }
}

// Talking only greets; paying starts from the step onto row 2.
constexpr TalkRow SAFARI_GATE_TALK[] = {{texts::TEXT_SAFARIZONEGATE_SAFARI_ZONE_WORKER1, GREETING}};
constexpr MapModule SAFARI_GATE_MAPS[] = {
    {.map = maps::SAFARI_ZONE_GATE, .talk = SAFARI_GATE_TALK, .onEnter = enterSafariGate, .onStep = stepInSafariGate}};

}  // namespace

std::span<const MapModule> safariGateMaps() { return SAFARI_GATE_MAPS; }

}  // namespace gen1
