// The gang's recruiter on the bridge, and how the central city is set free.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

constexpr ScriptRow TOP_LEADER[] = {{"show_text", lines::Route24CooltrainerM1YouCouldBecomeATopLeader}};

void recruiter(Scene& scene) {
  Game& game = scene.game;
  // This flag carries one message: the bag was full. It is cleared first, so that stepOnBridge
  // never reads the answer of an earlier talk.
  game.save->child("flags").set(flags::EVENT_NUGGET_REWARD_AVAILABLE, {});
  if (scene.has(flags::EVENT_GOT_NUGGET)) return scene.play(TOP_LEADER);
  scene.nextBox.pageSound = sounds::Get_Item1;
  scene.say(lines::Route24CooltrainerM1YouBeatOurContest);
  scene.say(lines::Route24CooltrainerM1YouJustEarnedAPrize);
  // The nugget goes into the bag before its flag is set. With no room the scene ends here without
  // EVENT_GOT_NUGGET, so the whole offer can be repeated.
  if (!creatures::Bag::add(*game.save, items::NUGGET, 1, game.data)) {
    scene.say(lines::Route24CooltrainerM1NoRoom);
    return scene.set(flags::EVENT_NUGGET_REWARD_AVAILABLE);
  }
  scene.set(flags::EVENT_GOT_NUGGET);
  // The name must be in the buffer before the text about receiving it is shown.
  game.stringBuffer = itemName(game, items::NUGGET);
  scene.nextBox.pageSound = isVessik(game) ? sounds::Get_Key_Item : sounds::Get_Item1;
  scene.say(lines::Route24CooltrainerM1ReceivedNugget);
  scene.say(lines::Route24CooltrainerM1JoinTheGang);
  if (!scene.npc) return;
  if (scene.ow.trainerDefeated(*scene.npc)) return scene.play(TOP_LEADER);
  // His words were already spoken above, so engage leaves out its own text; TOP_LEADER follows
  // after the battle.
  engage(scene, scene.npc, {.endText = scene.words(lines::Route24CooltrainerM1Defeated), .skipOwnText = true}, TOP_LEADER);
}

// The recruiter speaks as soon as the player passes; with a full bag the player steps back, so that he can ask again.
bool stepOnBridge(Overworld& ow, int x, int y) {
  Ref<Actor> npc = ow.npcByName(objects::ROUTE24_COOLTRAINER_M1);
  // The talk starts only on the cell (10, 15), before the nugget is given, and while neither a
  // script nor an approaching trainer is at work.
  if (x != 10 || y != 15 || !npc || hasFlag(ow, flags::EVENT_GOT_NUGGET) || ow.runner->isRunning() || !ow.engaging.isNone()) return false;
  // The callback runs when the talk is over. If the bag was full, it clears the message and moves
  // the player to (10, 16), so that his next step up starts the talk again.
  ow.showMapText(texts::TEXT_ROUTE24_COOLTRAINER_M1, npc, [&ow] {
    if (!hasFlag(ow, flags::EVENT_NUGGET_REWARD_AVAILABLE)) return;
    ow.game.save->child("flags").set(flags::EVENT_NUGGET_REWARD_AVAILABLE, {});
    ow.scriptMove(ow.player, "down", 1, {}, true);
  });
  return true;
}

// Shows the receptionist on the first entry after the boss is beaten; the second flag keeps it
// from being done again.
void enterCompanyLobby(Overworld& ow, const Arrival&) {
  if (!hasFlag(ow, flags::EVENT_BEAT_CORP_CO_BOSS) || hasFlag(ow, flags::EVENT_CORP_CO_RECEPTIONIST_AT_DESK)) return;
  setFlag(ow, flags::EVENT_CORP_CO_RECEPTIONIST_AT_DESK);
  showObject(ow, maps::CORP_CO_1F, objects::CORPCO1F_LINK_RECEPTIONIST);
}

void enterCity(Overworld& ow, const Arrival&) {
  static constexpr std::string_view GANG[] = {objects::TOWN9CITY_GANG1, objects::TOWN9CITY_GANG2, objects::TOWN9CITY_GANG3,
                                              objects::TOWN9CITY_GANG4, objects::TOWN9CITY_GANG5, objects::TOWN9CITY_GANG6,
                                              objects::TOWN9CITY_GANG7, objects::TOWN9CITY_GANG8, objects::TOWN9CITY_GANG9},
                                    CIVILIANS[] = {objects::TOWN9CITY_SCIENTIST,     objects::TOWN9CITY_CORP_WORKER_M,
                                                   objects::TOWN9CITY_CORP_WORKER_F, objects::TOWN9CITY_GENTLEMAN,
                                                   objects::TOWN9CITY_SKYBIRD,       objects::TOWN9CITY_ROCKER};
  // The boss has to be tested first. The rescue flag may still be set after his defeat, and its
  // branch would then put TOWN9CITY_GANG9 back into the freed city.
  if (hasFlag(ow, flags::EVENT_BEAT_CORP_CO_BOSS)) {
    for (std::string_view member : GANG) hideObject(ow, maps::TOWN9_CITY, member);
    for (std::string_view civilian : CIVILIANS) showObject(ow, maps::TOWN9_CITY, civilian);
  } else if (hasFlag(ow, flags::EVENT_RESCUED_MR_CARETAKER)) {  // the guard steps aside from the company's door
    // Two objects stand for the same guard, one at each of his places, so moving him means hiding
    // one and showing the other.
    hideObject(ow, maps::TOWN9_CITY, objects::TOWN9CITY_GANG8);
    showObject(ow, maps::TOWN9_CITY, objects::TOWN9CITY_GANG9);
  }
}

constexpr TalkRow BRIDGE_TALK[] = {{texts::TEXT_ROUTE24_COOLTRAINER_M1, recruiter}};
constexpr MapModule LIBERATION_MAPS[] = {
    {.map = maps::ROUTE_24, .talk = BRIDGE_TALK, .onStep = stepOnBridge},
    {.map = maps::CORP_CO_1F, .onEnter = enterCompanyLobby},
    {.map = maps::TOWN9_CITY, .onEnter = enterCity},
};

}  // namespace

std::span<const MapModule> liberationMaps() { return LIBERATION_MAPS; }

}  // namespace gen1
