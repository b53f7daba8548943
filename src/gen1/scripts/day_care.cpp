// The day care: one creature earns a point of experience with every step of the player, and comes back for a fee.
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/growth.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using ::creatures::Growth;

namespace {

// Boards one party creature in the save's "daycare" record and returns it for a fee that rises
// with the levels it gained. gentleman chooses the path: a table under that key leads to giveBack,
// anything else to takeIn. The record carries the creature, its steps and its level on arrival
// from one visit to the next. giveBack turns the steps into experience at once, but writes the new
// level and stats only after payment.
constexpr int CAP = 100, FOLLOWER_BACK = 35, FOLLOWER_STAYS = 28;  // voice clips

// Plays the creature's cry as the next box opens.
void cry(Scene& scene, const Ref<Creature>& creature, int clip) {
  // The callback runs later, when the box opens, so the creature and the clip are captured by
  // value.
  scene.nextBox.opening = [&game = scene.game, creature, clip]() -> render::SoundHandle {
    if (!game.sound) return {};
    // The clip matters only for the starter follower; any other creature plays the cry of its
    // species.
    if (FollowerCreature(game).isStarterFollower(creature.get())) return game.sound->playFollowerCry(game.data, clip);
    return game.sound->playCry(game.data, creature->species);
  };
}

bool knowsMachineMove(const Game& game, const Creature& creature) {
  Value moves = game.dataset["constants"]["hmMoves"];
  // The list counts from 1 and ends at the first entry that is not text.
  for (int i = 1; moves[i].isText(); ++i)
    if (Kivvet::knows(creature, moves[i].text())) return true;
  return false;
}

// Each refusal returns before the party is touched. A party of one is turned away, so the player
// is not left without a creature.
void takeIn(Scene& scene) {
  Game& game = scene.game;
  Table& party = game.save->child("party");
  if (!scene.ask(lines::DaycareGentlemanRaiseADez)) return scene.say(lines::DaycareGentlemanComeAgain);
  if (party.length() < 2) return scene.say(lines::DaycareGentlemanOnlyHaveOne);
  scene.say(lines::DaycareGentlemanWhichDez);
  Ref<Creature> creature = pickFromParty(scene);
  if (!creature) return scene.say(lines::DaycareGentlemanAllRightThen);
  if (knowsMachineMove(game, *creature)) return scene.say(lines::DaycareGentlemanCannotAcceptMove);

  // The search compares identity and not species, since the party may hold two of a kind.
  int place = 1, last = int(party.length());
  while (place <= last && party.get(place).as<Creature>() != creature.get()) ++place;
  if (place > last) return;  // not in the player's party: the menu was another's
  // Closes the gap by moving later members down one place. With three members and place 2, slot 2
  // takes the third, and slot 3 takes what lies past the end, which empties it.
  for (; place <= last; ++place) party.set(place, party.get(place + 1));
  // The level on arrival is kept apart, because giveBack counts the growth from it.
  game.save->set("daycare", table({{"dez", creature}, {"steps", 0}, {"depositLevel", creature->level}}));
  scene.say(lines::DaycareGentlemanWillLookAfter, Kivvet::displayName(game.data, *creature));
  cry(scene, creature, FOLLOWER_STAYS);
  scene.say(lines::DaycareGentlemanComeSeeMe);
}

void giveBack(Scene& scene, Table& stay) {
  Game& game = scene.game;
  auto boarded = list({stay.get("dez")});
  Ref<Creature> creature = Creature::at(*boarded, 1, game.data);  // a record again, even if the save held a plain table
  // A record without a usable creature is dropped, so that the next talk can take one in.
  if (!creature) {
    game.save->set("daycare", {});
    return;
  }
  // The record must hold this same object, or the experience added below would be lost if the
  // player leaves the creature here.
  stay.set("dez", creature);
  // One step is one point. Setting the steps to 0 right after keeps a second talk from counting
  // them again: 1000 points and 250 steps give 1250, and later only new steps are added.
  creature->exp += stay.get("steps").whole();
  stay.set("steps", 0);
  if (!stay.get("depositLevel").isNumber()) stay.set("depositLevel", creature->level);

  Value species = game.dataset["kivvet"][creature->species], curves = game.dataset["growth_rates"];
  const int before = stay.get("depositLevel").whole();
  int level = Growth::levelForExp(species["growthRate"].text(), creature->exp, CAP, curves);
  // Experience beyond the cap is cut back to the exact amount for level 100.
  if (level >= CAP && species.isTable()) creature->exp = Growth::expForLevel(species["growthRate"].text(), CAP, curves);
  // Deposited at level 20 and now at 23, the creature has grown 3 and costs 400; without growth it
  // costs 100.
  const int grown = std::max(0, level - before), fee = 100 + 100 * grown;
  std::string name = Kivvet::displayName(game.data, *creature);
  Value fill = table({{"wNameBuffer", name}, {"wDayCareDezName", name}, {"wDayCareNumLevelsGrown", grown}, {"wDayCareTotalCost", fee}});

  scene.say(grown ? lines::DaycareGentlemanHasGrown : lines::DaycareGentlemanNeedsMoreTime, fill);
  // Room is checked before the fee is asked, so nobody pays for a creature that cannot be handed
  // over.
  if (int(game.save->child("party").length()) >= Party::max(game.data)) return scene.say(lines::DaycareGentlemanNoRoomForDez, fill);
  if (!scene.ask(lines::DaycareGentlemanFeeOwed, fill, withMoney()))
    return scene.say(scene.words(lines::DaycareGentlemanAllRightThen) + "\f" + scene.words(lines::DaycareGentlemanComeAgain), {},
                     withMoney());
  double money = game.save->get("money").number();
  if (money < fee) return scene.say(lines::DaycareGentlemanNotEnoughMoney, {}, withMoney());

  game.save->set("money", money - fee);
  // Reached only after payment. A player who declines leaves the old level and depositLevel in
  // place, so the next visit again counts from the original deposit.
  creature->level = level;
  if (species.isTable()) {
    // The stats come first, because full health is read from them.
    creature->stats = creatures::Stats::calc(species, level, creature->dvs, creature->statExp);
    creature->hp = creature->stats->hp;
    Kivvet::learnMovesFromDayCare(game.data, *creature, species, before, level);
  }
  game.save->child("party").append(creature);
  game.save->set("daycare", {});
  // This sound belongs to the next box; cry then sets the opening of the one after it.
  scene.nextBox.opening = [&game] { return render::Theme::of(game).play(sounds::Purchase); };
  scene.say(lines::DaycareGentlemanHereIsYourDez, fill, withMoney());
  cry(scene, creature, FOLLOWER_BACK);
  scene.say(lines::DaycareGentlemanGotDezBack, fill, withMoney());
}

void gentleman(Scene& scene) {
  Ref<Table> stay = scene.game.save->get("daycare").table();
  if (stay)
    giveBack(scene, *stay);
  else
    takeIn(scene);
}

constexpr TalkRow DAY_CARE_TALK[] = {{texts::TEXT_DAYCARE_GENTLEMAN, gentleman}};
constexpr MapModule DAY_CARE_MAPS[] = {{.map = maps::DAYCARE, .talk = DAY_CARE_TALK}};

}  // namespace

std::span<const MapModule> dayCareMaps() { return DAY_CARE_MAPS; }

}  // namespace gen1
