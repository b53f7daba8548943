// The port town and its ship: the sailor at the gangway, the rival on the second deck, the sick captain.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

// Guards the way onto a ship and plays the scenes aboard it. A step on the gangway cell runs
// gangway, which turns the player back if the ship has sailed or the ticket is missing; the
// sailor's own talk uses the same ticket check. On the ship, the rival's and the captain's scripts
// record their progress in event flags. The captain's flags are read again on entering his room,
// to decide whether he may turn to the player.
void enterPortTown(Overworld& ow, const Arrival&) {
  Table& save = *ow.game.save;
  save.set("followerMapScriptActive", {});
  // Doubling the draw makes the number even: a draw of 3 stores 6. Every entry to the town draws
  // anew.
  save.child("trashPuzzle").set("first", 2 * ow.game.services.chance.draw(0, 7));  // the can with the first switch
  if (isVessik(ow.game) && hasFlag(ow, flags::EVENT_RECEIVED_BIKE_VOUCHER)) setFlag(ow, flags::EVENT_LEFT_FANCLUB_AFTER_BIKE_VOUCHER);
}

bool askForTicket(Scene& scene) {
  // The ticket is only looked for, not taken, so the same ticket works for every later crossing.
  // The result goes back to gangway, which acts on it; sailor ignores it.
  bool held = scene.game.save->get("inventory")[items::S_S_TICKET].number() > 0;
  scene.say(scene.words(lines::Town5CitySailorDoYouHaveATicket) + "\f" +
            scene.words(held ? lines::Town5CitySailorTicketSeen : lines::Town5CitySailorNeedATicket));
  return held;
}

void gangway(Scene& scene) {
  bool sailed = scene.has(flags::EVENT_SHIP_LEFT);
  if (sailed) scene.say(lines::Town5CitySailorShipHasSailed);
  // The order of the two tests matters: once the ship has sailed, askForTicket is not called and
  // its question is not heard. Otherwise the question is always put, and only a player without the
  // ticket is moved up, back off the cell that started the scene.
  if (sailed || !askForTicket(scene)) playCommand(scene, "move_player", {"up", 1});
}

bool stepInPortTown(Overworld& ow, int x, int y) {
  // Only a player facing down is stopped, so one who comes back up over the same cell walks on
  // freely.
  if (x != 18 || y != 30 || ow.player->facing != "down" || ow.runner->isRunning()) return false;
  ow.runner->run(gangway);
  return true;
}

void sailor(Scene& scene) {
  const Ref<Actor>& player = scene.ow.player;
  if (scene.has(flags::EVENT_SHIP_LEFT)) return scene.say(lines::Town5CitySailorShipHasSailed);
  // A player facing right, or standing at (19, 29) or (19, 31), hears the welcome without a ticket
  // check. Anyone else, such as a player at (18, 30) facing down, gets the question.
  bool beside = !player || player->facing == "right" || (player->cellX == 19 && (player->cellY == 29 || player->cellY == 31));
  if (beside)
    scene.say(lines::Town5CitySailorWelcomeAboard);
  else
    askForTicket(scene);
}

// The defeat line has to be stored before the battle that uses it. A lost battle jumps to the end
// without setting the flag, so the rival can be fought again; after a win he only turns to the
// player.
constexpr ScriptRow SHIP_RIVAL[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_SHIP_RIVAL},
    {"jump_if_true", "end"},
    {"show_text", lines::Ship2FRivalBeforeBattle},
    {"save_end_battle_text", lines::Ship2FRivalDefeated},
    {"rival_battle", classes::OPP_RIVAL2, 1},
    {"jump_if_false", "end"},
    {"set_flag", flags::EVENT_BEAT_SHIP_RIVAL},
};

// The captain keeps his face to the basket as long as he is sick.
void enterCaptainsRoom(Overworld& ow, const Arrival&) {
  // The value is worked out afresh on each entry. If the back is rubbed but EVENT_GOT_HM01 is not
  // set, Vessik still keeps him turned away, while the other editions let him turn.
  ow.noNpcFacePlayer = !hasFlag(ow, flags::EVENT_GOT_HM01) && (isVessik(ow.game) || !hasFlag(ow, flags::EVENT_RUBBED_CAPTAINS_BACK));
}

// The box closes by itself when the healing tune is over.
Value backRub(Game& game) {
  // The sound option is a function, so the tune starts when the text box calls it and not when the
  // table is built. Without music, or if the tune can't start, it returns nothing. Otherwise the
  // box gets two functions, one telling whether the tune still plays and one giving 10 as its
  // duration.
  Value start = function([&game](Args) -> Results {
    if (!game.music || !game.music->playOnce(game.data, songs::Music_KvvtHealed)) return {};
    Value playing = function([&game](Args) { return Results(game.music->oneShotPlaying()); }),
          seconds = function([](Args) { return Results(10); });
    return table({{"isPlaying", playing}, {"getDuration", seconds}});
  });
  return table({{"auto", table({{"delay", 0}, {"sound", start}})}});
}

// The options must come before the text they apply to. Until EVENT_GOT_HM01 is set near the end,
// each talk begins again with the back rub. The no_npc_face_player row lifts what
// enterCaptainsRoom set, without waiting for the next entry.
constexpr ScriptRow CAPTAIN[] = {
    {"check_flag", flags::EVENT_GOT_HM01},
    {"jump_if_true", "well"},
    {"text_opts", backRub},
    {"show_text", lines::ShipCaptainsRoomCaptainRubHisBack},
    {"set_flag", flags::EVENT_RUBBED_CAPTAINS_BACK},
    {"no_npc_face_player", false},
    {"show_text", lines::ShipCaptainsRoomCaptainFeelsBetter},
    {"give_item", items::HM_CUT, 1, false, lines::ShipCaptainsRoomCaptainNoRoom, sounds::Get_Key_Item},
    {"show_text", lines::ShipCaptainsRoomCaptainReceivedHm01},
    {"set_flag", flags::EVENT_GOT_HM01},
    {"jump", "end"},
    {"label", "well"},
    {"show_text", lines::ShipCaptainsRoomCaptainNotSickAnymore},
};

constexpr TalkRow PORT_TOWN_TALK[] = {{texts::TEXT_TOWN5CITY_SAILOR, sailor}}, DECK_TALK[] = {{texts::TEXT_SHIP2F_RIVAL, SHIP_RIVAL}},
                  CAPTAIN_TALK[] = {{texts::TEXT_SHIPCAPTAINSROOM_CAPTAIN, CAPTAIN}},
                  TRADE_TALK[] = {{texts::TEXT_TOWN5TRADEHOUSE_LITTLE_GIRL, TRADE<5>}};
constexpr MapModule PORT_MAPS[] = {
    {.map = maps::TOWN5_CITY, .talk = PORT_TOWN_TALK, .onEnter = enterPortTown, .onStep = stepInPortTown},
    {.map = maps::SHIP_2F, .talk = DECK_TALK},
    {.map = maps::SHIP_CAPTAINS_ROOM, .talk = CAPTAIN_TALK, .onEnter = enterCaptainsRoom},
    {.map = maps::TOWN5_TRADE_HOUSE, .talk = TRADE_TALK},
};

}  // namespace

std::span<const MapModule> portMaps() { return PORT_MAPS; }

}  // namespace gen1
