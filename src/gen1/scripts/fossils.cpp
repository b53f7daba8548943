// Two fossils and the man who guards them, the museum's ticket, and the laboratory that revives fossils.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/story.hpp"
#include "render/standing_menu.hpp"

namespace gen1 {

using ::creatures::Bag;

namespace {

// Runs the cave where one of two fossils can be taken, the museum's ticket desk, and the
// laboratory that turns a fossil into a creature. In the cave, talking, taking a fossil and
// stepping on one cell all lead to the same fight until nerdBeaten is true. In the laboratory a
// fossil goes through deposit, a wait and handOver, with the species kept in the save under
// labFossilDez and the stage kept in flags. The number here is the index by which the cave's code
// finds the man.
constexpr int NERD = 1;

// --- the cave

bool nerdBeaten(Overworld& ow) {
  Ref<Actor> nerd = ow.npcByIndex(NERD);
  // A man who is no longer on the map counts as beaten, so his absence does not block the fossils.
  return !nerd || ow.trainerDefeated(*nerd);
}

// Call this only when nerdBeaten is false. That rules out a missing man, and the pointer is used
// here without a test.
void fightNerd(Scene& scene) {
  Ref<Actor> nerd = scene.ow.npcByIndex(NERD);
  nerd->facePlayer(*scene.ow.player);
  engage(scene, nerd);
}

void nerd(Scene& scene) {
  if (!nerdBeaten(scene.ow)) return fightNerd(scene);
  // Either flag will do, since only one fossil can be taken.
  bool chosen = scene.has(flags::EVENT_GOT_DOME_FOSSIL) || scene.has(flags::EVENT_GOT_HELIX_FOSSIL);
  scene.say(chosen ? lines::MtCragB2FSuperNerdLabHint : lines::MtCragB2FSuperNerdEachTakeOne);
}

struct Fossil {
  // The item goes into the bag and object is its picture on the map; other is the fossil left for
  // the man.
  std::string_view item, object, other, flag, question;
};
// The two records mirror each other: the object of one is the other of the second.
constexpr Fossil DOME{items::DOME_FOSSIL, objects::MTCRAGB2F_DOME_FOSSIL, objects::MTCRAGB2F_HELIX_FOSSIL, flags::EVENT_GOT_DOME_FOSSIL,
                      lines::MtCragB2FFossilWantDome},
    HELIX{items::HELIX_FOSSIL, objects::MTCRAGB2F_HELIX_FOSSIL, objects::MTCRAGB2F_DOME_FOSSIL, flags::EVENT_GOT_HELIX_FOSSIL,
          lines::MtCragB2FFossilWantHelix};

// The way of the man to the other fossil, around the player.
std::string_view nerdsWay(const Actor& player, const Fossil& taken) {
  // Where the player stands decides the path, so that the man does not walk into him: from (12, 7)
  // it is "right up", from (13, 7) just "up".
  static constexpr core::Cell AROUND[] = {{12, 7}, {11, 6}, {12, 5}}, UP[] = {{13, 7}, {14, 6}, {14, 5}};
  auto stands = [&](const core::Cell& cell) { return cell == core::Cell{player.cellX, player.cellY}; };
  if (std::any_of(std::begin(AROUND), std::end(AROUND), stands)) return "right up";
  if (std::any_of(std::begin(UP), std::end(UP), stands)) return "up";
  // On any cell outside both lists the fossil taken decides.
  return taken.item == items::DOME_FOSSIL ? "right up" : "up";
}

// Nothing is changed until the bag has accepted the fossil. Then it vanishes, its flag is set, the
// man walks to the other one, and that vanishes too.
template <const Fossil& FOSSIL>
void takeFossil(Scene& scene) {
  Overworld& ow = scene.ow;
  // Once either fossil is taken, the other no longer reacts, even before the man is considered.
  if (scene.has(flags::EVENT_GOT_DOME_FOSSIL) || scene.has(flags::EVENT_GOT_HELIX_FOSSIL)) return;
  if (!nerdBeaten(ow)) return fightNerd(scene);
  if (!scene.ask(FOSSIL.question)) return;
  // With a full bag both fossils stay and no flag is set, so the player can make room and return.
  if (!Bag::add(*scene.game.save, FOSSIL.item, 1, scene.game.data)) return scene.say(lines::MtCragB2FFossilNoRoom);
  scene.game.stringBuffer = itemName(scene.game, FOSSIL.item);
  std::string_view way = nerdsWay(*ow.player, FOSSIL);
  scene.nextBox.sound = sounds::Get_Key_Item;
  scene.say(lines::MtCragB2FFossilReceived);
  hideObject(ow, maps::MT_CRAG_B2F, FOSSIL.object);
  scene.set(FOSSIL.flag);
  walk(scene, ow.npcByIndex(NERD), way);
  scene.nextBox.options = table({{"auto", true}});
  scene.nextBox.sound = sounds::Get_Key_Item;
  scene.say(lines::MtCragB2FSuperNerdOtherIsMine);
  // No flag records the fossil he takes; the flag of the player's own fossil closes the matter for
  // both.
  hideObject(ow, maps::MT_CRAG_B2F, FOSSIL.other);
}

// --- the museum

// False: the player stays outside.
bool sellTicket(Scene& scene) {
  Table& save = *scene.game.save;
  const Actor& player = *scene.ow.player;
  auto stands = [&](int x, int y) { return player.cellX == x && player.cellY == y; };
  // On these two cells the talk is about amber, whether or not a ticket was bought. It comes
  // first, so no ticket is offered there.
  if (stands(13, 4) || stands(12, 3)) {
    bool known = scene.ask(lines::Museum1FScientist1KnowAmber);
    scene.say(known ? lines::Museum1FScientist1LabRevives : lines::Museum1FScientist1AmberIsSap);
    return true;
  }
  if (scene.has(flags::EVENT_BOUGHT_MUSEUM_TICKET)) {
    scene.say(lines::Museum1FScientist1TakePlentyOfTime);
    return true;
  }
  // The ticket is sold only in row 4; elsewhere he sends the player round, which does not count as
  // a refusal.
  if (player.cellY != 4) {
    scene.say(lines::Museum1FScientist1OtherSide);
    return true;
  }
  if (scene.ask(lines::Museum1FScientist1TicketOffer, {}, withMoney())) {
    double money = save.get("money").number();
    // Exactly 50 is enough and leaves 0. With 49 he says so and then goes on to the farewell
    // below.
    if (money >= 50) {
      save.set("money", money - 50);
      scene.set(flags::EVENT_BOUGHT_MUSEUM_TICKET);
      scene.say(lines::Museum1FScientist1Thanks, {}, withMoney());
      return true;
    }
    scene.say(lines::Museum1FScientist1NotEnoughMoney, {}, withMoney());
  }
  // Reached both by saying no and by having too little money; the false result is what turns the
  // player back at the rope.
  scene.say(lines::Museum1FScientist1ComeAgain, {}, withMoney());
  return false;
}

bool stepAtRope(Overworld& ow, int x, int y) {
  // Two cells in row 4 form the line to cross. A ticket opens it for good, and a running script is
  // not interrupted by a second one.
  if (y != 4 || (x != 9 && x != 10) || hasFlag(ow, flags::EVENT_BOUGHT_MUSEUM_TICKET) || ow.runner->isRunning()) return false;
  ow.runner->run([](Scene& scene) {
    // One step down takes a player without a ticket off row 4 again.
    if (!sellTicket(scene)) playCommand(scene, "move_player", {"down", 1});
  });
  return true;
}

// --- the laboratory

struct Revival {
  std::string_view fossil, species;
};
// The order here is also the order of the rows in the laboratory's menu.
constexpr Revival REVIVALS[] = {
    {items::DOME_FOSSIL, species::DOME_DEZ}, {items::HELIX_FOSSIL, species::HELIX_DEZ}, {items::OLD_AMBER, species::RESIN_DEZ}};

// Empties the species and all three stage flags together, so that the next fossil starts from the
// beginning.
void clearDeposit(Scene& scene) {
  scene.game.save->set("labFossilDez", {});
  for (std::string_view flag :
       {flags::EVENT_GAVE_FOSSIL_TO_LAB, flags::EVENT_LAB_STILL_REVIVING_FOSSIL, flags::EVENT_LAB_HANDING_OVER_FOSSIL_DEZ})
    scene.game.save->child("flags").set(flag, {});
}

void handOver(Scene& scene) {
  // A string of its own, because the save entry it comes from is emptied further down.
  std::string species(scene.game.save->get("labFossilDez").text());
  scene.set(flags::EVENT_LAB_HANDING_OVER_FOSSIL_DEZ);
  scene.say(lines::Town10LabFossilRoomScientist1BackToLife, speciesName(scene.game, species));
  if (!species.empty()) {
    playCommand(scene, "give_kivvet", {species, 30, false, true});
    // Leaves before clearDeposit, so the creature is not lost: the next talk comes straight back
    // to handOver.
    if (!scene.result) return scene.say(lines::BoxIsFull);
  }
  clearDeposit(scene);
}

// The fossil leaves the bag for good; from here on the species in the save is what remains of it.
// Both flags are set, and handOver has to wait until the second is no longer set.
void deposit(Scene& scene, const Revival& revival) {
  Game& game = scene.game;
  Bag::remove(*game.save, revival.fossil, 1);
  game.save->set("labFossilDez", revival.species);
  scene.set(flags::EVENT_GAVE_FOSSIL_TO_LAB);
  scene.set(flags::EVENT_LAB_STILL_REVIVING_FOSSIL);
}

void reviver(Scene& scene) {
  Game& game = scene.game;
  // While one fossil is with him he takes no other, and the menu below is not reached.
  if (scene.has(flags::EVENT_GAVE_FOSSIL_TO_LAB)) {
    if (scene.has(flags::EVENT_LAB_STILL_REVIVING_FOSSIL))
      scene.say(lines::Town10LabFossilRoomScientist1GoForAWalk);
    else
      handOver(scene);
    return;
  }

  std::vector<const Revival*> carried;
  std::vector<std::string> labels;
  for (const Revival& revival : REVIVALS) {
    if (game.save->get("inventory")[revival.fossil].number() <= 0) continue;
    // Both lists grow together, so a menu row finds its revival by position. The pointers stay
    // good because REVIVALS is a constant.
    carried.push_back(&revival);
    labels.push_back(itemName(game, revival.fossil));
  }
  if (carried.empty()) {
    scene.say(lines::Town10LabFossilRoomScientist1Introduction);
    return scene.say(lines::Town10LabFossilRoomScientist1NoFossils);
  }
  scene.nextBox.options = table({{"prompt", true}});
  // Stays on the screen behind the menu until the leave at the end.
  Ref<core::ScreenState> introduction = scene.sayAndKeep(lines::Town10LabFossilRoomScientist1Introduction);
  {
    render::StandingMenu menu(scene, labels, {.tw = 15});
    int row = menu.ask();
    // Rows count from 1 and 0 means cancelled. With only the helix fossil and the amber in the
    // bag, row 2 is carried[1], the amber.
    const Revival* chosen = row ? carried[size_t(row) - 1] : nullptr;
    Value names =
        chosen ? table({{"wStringBuffer", itemName(game, chosen->fossil)}, {"wNameBuffer", speciesName(game, chosen->species)}}) : nullptr;
    // Cancelling the menu skips the question, and both kinds of "no" end in the same farewell.
    if (chosen && scene.ask(lines::Town10LabFossilRoomScientist1SeesFossil, names)) {
      deposit(scene, *chosen);
      scene.say(lines::Town10LabFossilRoomScientist1TakesFossil, names);
      scene.say(lines::Town10LabFossilRoomScientist1GoForAWalk2);
    } else {
      scene.say(lines::Town10LabFossilRoomScientist1ComeAgain);
    }
  }
  // The menu's block has ended by now, so the introduction goes after the menu that stood over it.
  core::leave(*game.stack, introduction.get());
}

constexpr ScriptRow OLD_AMBER[] = {{"show_text", lines::Museum1FOldAmber}};

// At the desk the result of sellTicket is dropped: someone who refuses while talking is not moved,
// unlike at the rope.
constexpr TalkRow FOSSIL_CAVE_TALK[] = {{texts::TEXT_MTCRAGB2F_SUPER_NERD, nerd},
                                        {texts::TEXT_MTCRAGB2F_DOME_FOSSIL, takeFossil<DOME>},
                                        {texts::TEXT_MTCRAGB2F_HELIX_FOSSIL, takeFossil<HELIX>}},
                  MUSEUM_TALK[] = {{texts::TEXT_MUSEUM1F_SCIENTIST1, [](Scene&scene) { sellTicket(scene); }},
                                   {texts::TEXT_MUSEUM1F_OLD_AMBER, OLD_AMBER}},
                  LAB_TALK[] = {{texts::TEXT_TOWN10LABFOSSILROOM_SCIENTIST1, reviver},
                                {texts::TEXT_TOWN10LABFOSSILROOM_SCIENTIST2, TRADE<4>}};
// Wild battles stop in the cells from (11, 5) to (14, 8), but only once the man is beaten.
constexpr MapModule FOSSIL_MAPS[] = {
    {.map = maps::MT_CRAG_B2F,
     .talk = FOSSIL_CAVE_TALK,
     .onStep = fossilGuard,
     .noBattles = [](Overworld& ow, int x, int y) { return x >= 11 && x <= 14 && y >= 5 && y <= 8 && nerdBeaten(ow); }},
    {.map = maps::MUSEUM_1F, .talk = MUSEUM_TALK, .onStep = stepAtRope},
    {.map = maps::TOWN10_LAB_FOSSIL_ROOM, .talk = LAB_TALK},
};

}  // namespace

// Stepping on (13, 8) starts the fight without a word from the player. After a defeat of the man
// the cell is ordinary ground.
bool fossilGuard(Overworld& ow, int x, int y) {
  if (x != 13 || y != 8 || nerdBeaten(ow) || ow.runner->isRunning()) return false;
  ow.runner->run(fightNerd);
  return true;
}

std::span<const MapModule> fossilMaps() { return FOSSIL_MAPS; }

}  // namespace gen1
