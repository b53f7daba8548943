// The third edition gives the three other starters away on the journey.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// The lowest happiness that counts: 147 gets the offer, 146 does not.
constexpr int HAPPY = 147;

// The texts follow the course of the talk. The last one is for later visits and is shown by the
// callers, which test the flag before they call offer.
struct Starter {
  std::string_view species, flag, offer, thanks, refusal, after;
};
constexpr Starter GRASS{species::STARTER_GRASS,
                        flags::EVENT_GOT_GRASS_STARTER_GIFT,
                        lines::Town4CarersHouseCarerOffer,
                        lines::Town4CarersHouseCarerThanks,
                        lines::Town4CarersHouseCarerRefusal,
                        lines::Town4CarersHouseCarerAfterGift},
    FIRE{species::STARTER_FIRE,
         flags::EVENT_54F,
         lines::Route24StarterGiverOffer,
         lines::Route24StarterGiverThanks,
         lines::Route24StarterGiverRefusal,
         lines::Route24StarterGiverAfterGift},
    WATER{species::STARTER_WATER,        flags::EVENT_GOT_WATER_STARTER_GIFT, lines::Town5CityOfficerOffer,
          lines::Town5CityOfficerThanks, lines::Town5CityOfficerRefusal,      lines::Town5CityOfficerAfterGift};

// Callers must have checked the starter's flag already, since offer would give a second one.
// Declining leaves the flag unset, so the offer can be made again.
void offer(Scene& scene, const Starter& starter) {
  if (!scene.ask(starter.offer)) return scene.say(starter.refusal);
  playCommand(scene, "give_kivvet", {starter.species, 10, false, true});
  // The command leaves its outcome in the scene's result. If the gift found no place, the flag
  // stays unset and the player can come back for it.
  if (!scene.result) return scene.say(lines::BoxIsFull);
  scene.set(starter.flag);
  // Only this starter is hidden by the gift: it stands in the carer's house as an object of its
  // own and must not remain there once given away.
  if (starter.flag == GRASS.flag) hideObject(scene.ow, maps::TOWN4_CARERS_HOUSE, objects::TOWN4CARERSHOUSE_GRASS_STARTER);
  scene.say(starter.thanks);
}

// The intro is heard on each visit until the gift is taken. Without enough happiness the talk
// simply ends after it, with no hint from this code.
void carer(Scene& scene) {
  playCommand(scene, "face_player", {});
  if (scene.has(GRASS.flag)) return scene.say(GRASS.after);
  scene.say(lines::Town4CarersHouseCarerIntro);
  if (FollowerCreature(scene.game).happiness() >= HAPPY) offer(scene, GRASS);
}

void starterGiver(Scene& scene) {
  playCommand(scene, "face_player", {});
  if (scene.has(FIRE.flag))
    scene.say(FIRE.after);
  else
    offer(scene, FIRE);
}

// The badge is looked up as an entry in the inventory. While there is none the officer puts the
// player off; the flag is tested before that, so the later text needs no badge.
void officer(Scene& scene) {
  playCommand(scene, "face_player", {});
  if (scene.has(WATER.flag)) return scene.say(WATER.after);
  if (scene.game.save->get("inventory")[items::R1_BADGE_3].isNone())
    scene.say(lines::Town5CityOfficerNotYet);
  else
    offer(scene, WATER);
}

// One pair of rows for each creature and text, made at compile time: first the cry, then the line.
template <const std::string_view& SPECIES, const std::string_view& TEXT>
constexpr ScriptRow PET[] = {{"play_cry", SPECIES}, {"show_text", TEXT}};

// The starter can be talked to like the other pets for as long as it is in the house, that is,
// until offer hides it.
constexpr TalkRow HOUSE[] = {{texts::TEXT_TOWN4CARERSHOUSE_CARER, carer},
                             {texts::TEXT_TOWN4CARERSHOUSE_GRASS_STARTER, PET<species::STARTER_GRASS, lines::Town4CarersHousePet1>},
                             {texts::TEXT_TOWN4CARERSHOUSE_PET2, PET<species::DEZ_009, lines::Town4CarersHousePet2>},
                             {texts::TEXT_TOWN4CARERSHOUSE_PET3, PET<species::DEZ_007, lines::Town4CarersHousePet3>}},
                  STARTER_GIVER[] = {{texts::TEXT_ROUTE24_STARTER_GIVER, starterGiver}},
                  PORT[] = {{texts::TEXT_TOWN5CITY_OFFICER, officer}};
constexpr MapModule VESSIK_GIFT_MAPS[] = {{.map = maps::TOWN4_CARERS_HOUSE, .talk = HOUSE},
                                          {.map = maps::ROUTE_24, .talk = STARTER_GIVER},
                                          {.map = maps::TOWN5_CITY, .talk = PORT}};

}  // namespace

std::span<const MapModule> vessikGiftMaps() { return VESSIK_GIFT_MAPS; }

}  // namespace gen1
