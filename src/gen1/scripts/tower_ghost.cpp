// Three anglers who give away rods, the healing pad in the tower, and the ghost before its last stairs.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// followUp may stay empty, as it does for GOOD; the other texts are expected for each rod.
struct Rod {
  std::string_view item, flag, offer, received, refusal, later, noRoom, followUp = {};
};
constexpr Rod OLD{items::OLD_ROD,
                  flags::EVENT_GOT_OLD_ROD,
                  lines::Town5OldRodHouseFishingGuruOffer,
                  lines::Town5OldRodHouseFishingGuruReceived,
                  lines::Town5OldRodHouseFishingGuruRefusal,
                  lines::Town5OldRodHouseFishingGuruLaterVisit,
                  lines::Town5OldRodHouseFishingGuruNoRoom,
                  lines::Town5OldRodHouseFishingGuruFollowUp},
    GOOD{items::GOOD_ROD,
         flags::EVENT_GOT_GOOD_ROD,
         lines::Town8GoodRodHouseFishingGuruOffer,
         lines::Town8GoodRodHouseFishingGuruReceived,
         lines::Town8GoodRodHouseFishingGuruRefusal,
         lines::Town8GoodRodHouseFishingGuruLaterVisit,
         lines::Town8GoodRodHouseFishingGuruNoRoom},
    SUPER{items::SUPER_ROD,
          flags::EVENT_GOT_SUPER_ROD,
          lines::Route12SuperRodHouseFishingGuruOffer,
          lines::Route12SuperRodHouseFishingGuruReceived,
          lines::Route12SuperRodHouseFishingGuruRefusal,
          lines::Route12SuperRodHouseFishingGuruLaterVisit,
          lines::Route12SuperRodHouseFishingGuruNoRoom,
          lines::Route12SuperRodHouseFishingGuruFollowUp};

// One set of rows serves all three anglers. A refusal sets no flag, so the offer comes again at
// the next talk; with the flag set, just the later text is shown. Without a followUp its row
// becomes a jump to "end", which keeps the number of rows the same for each rod.
template <const Rod& ROD>
constexpr ScriptRow ANGLER[] = {
    {"face_player"},
    {"check_flag", ROD.flag},
    {"jump_if_true", "later"},
    {"ask", ROD.offer},
    {"jump_if_false", "refusal"},
    {"give_item", ROD.item, 1, false, ROD.noRoom, sounds::Get_Item1},
    {"set_flag", ROD.flag},
    {"show_text", ROD.received},
    ROD.followUp.empty() ? ScriptRow{"jump", "end"} : ScriptRow{"show_text", ROD.followUp},
    {"jump", "end"},
    {"label", "refusal"},
    {"show_text", ROD.refusal},
    {"jump", "end"},
    {"label", "later"},
    {"show_text", ROD.later},
};

// --- the pad, which heals once for each visit

constexpr ScriptRow HEAL[] = {
    {"heal_party"}, {"fade", "out", "white"}, {"wait", 6}, {"fade", "in", "white"}, {"show_text", lines::KivvetTower5FPurifiedZone}};

// The pad is the four cells with x 10 or 11 and y 8 or 9. Stepping on 10, 8 heals, going on to 11,
// 8 does not, and 12, 8 clears the flag, so that the next visit heals again.
bool stepOnPad(Overworld& ow, int x, int y) {
  if ((x != 10 && x != 11) || (y != 8 && y != 9)) {
    ow.game.save->child("flags").set(flags::EVENT_IN_PURIFIED_ZONE, {});
    return false;
  }
  if (hasFlag(ow, flags::EVENT_IN_PURIFIED_ZONE)) return true;  // no wild creatures on these cells
  // This stands before the flag is set: if another script is running, the visit is not used up and
  // a later step on the pad can still heal.
  if (ow.runner->isRunning()) return false;
  setFlag(ow, flags::EVENT_IN_PURIFIED_ZONE);
  ow.runner->run(HEAL);
  return true;
}

// --- the ghost: only the scope reveals it, so that it can be beaten; a doll calms it as well

void ghost(Scene& scene) {
  // The scene needs the battle again after the fight, so the pointer lives out here and the
  // callback fills it.
  Game& game = scene.game;
  scene.say(lines::KivvetTower6FGhostBeGone);
  Ref<BattleState> battle;
  auto outcome = scene.fight([&] {
    battle = newWild(game, species::DEZ_105, 30);
    battle->noCatch = true;
    // Without the scope the creature is disguised as a ghost; with it the battle is set up as the
    // unveiled one. Neither can be caught.
    if (game.save->get("inventory")[items::CORP_SCOPE].isNone())
      makeGhost(*battle);
    else
      makeUnveiledGhost(*battle);
    return battle;
  });
  // An escape by the doll is not a "win" as an outcome, so the battle itself is asked. Both ways
  // set the flag, and the ghost does not come back.
  if (outcome == "win" || (battle && battle->kivDollEscape.value_or(false))) {
    scene.set(flags::EVENT_BEAT_GHOST_MOTHER);
    playCommand(scene, "play_cry", {species::DEZ_105});
    scene.say(lines::KivvetTower6FGhostParting1);
    scene.pause(30);
    scene.say(lines::KivvetTower6FGhostParting2);
  } else if (outcome != "lose") {
    playCommand(scene, "move_player", {"right", 1});  // off the cell that calls the ghost
  }
}

bool stepBeforeStairs(Overworld& ow, int x, int y) {
  // One cell calls the ghost, and it does so until the flag is set. The check for a running script
  // keeps the scene from starting on top of another.
  if (x != 10 || y != 16 || hasFlag(ow, flags::EVENT_BEAT_GHOST_MOTHER) || ow.runner->isRunning()) return false;
  ow.runner->run(ghost);
  return true;
}

// Naming ANGLER with a rod here creates that angler's rows at compile time; a new rod needs its
// constant, a talk row and a map entry below.
constexpr TalkRow OLD_TALK[] = {{texts::TEXT_TOWN5OLDRODHOUSE_FISHING_GURU, ANGLER<OLD>}},
                  GOOD_TALK[] = {{texts::TEXT_TOWN8GOODRODHOUSE_FISHING_GURU, ANGLER<GOOD>}},
                  SUPER_TALK[] = {{texts::TEXT_ROUTE12SUPERRODHOUSE_FISHING_GURU, ANGLER<SUPER>}};
constexpr MapModule TOWER_GHOST_MAPS[] = {
    {.map = maps::TOWN5_OLD_ROD_HOUSE, .talk = OLD_TALK},        {.map = maps::TOWN8_GOOD_ROD_HOUSE, .talk = GOOD_TALK},
    {.map = maps::ROUTE_12_SUPER_ROD_HOUSE, .talk = SUPER_TALK}, {.map = maps::KIVVET_TOWER_5F, .onStep = stepOnPad},
    {.map = maps::KIVVET_TOWER_6F, .onStep = stepBeforeStairs},
};

}  // namespace

std::span<const MapModule> towerGhostMaps() { return TOWER_GHOST_MAPS; }

}  // namespace gen1
