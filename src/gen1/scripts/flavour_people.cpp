// People whose words depend on what has happened, on an answer, or on chance.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// --- depending on what has happened

constexpr ScriptRow BADGE_GATE[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_LEADER1},
    {"jump_if_true", 7},
    {"show_text", lines::Route22GateGuardNoBadgeYet},
    {"show_text", lines::Route22GateGuardCannotPass},
    {"jump", 99},
    {"show_text", lines::Route22GateGuardGoRightAhead},
};

// Numbered jumps count rows from 1, so 6 is the last row, the line for someone who has the item.
// Adding or removing a row means recounting the target. BADGE_GATE above counts the same way, and
// its jump to 99 lies past its last row.
template <const std::string_view& ITEM, const std::string_view& WITHOUT, const std::string_view& WITH>
constexpr ScriptRow CARRIES[] = {{"face_player"},        {"check_item", ITEM}, {"jump_if_true", 6},
                                 {"show_text", WITHOUT}, {"jump", "end"},      {"show_text", WITH}};

// There is no face_player row here, so the target is 5 and not 6 as in CARRIES.
constexpr ScriptRow ROBBED[] = {{"check_item", items::TM_DIG},
                                {"jump_if_true", 5},
                                {"show_text", lines::Town4BurgledHouseOwnerRobbed},
                                {"jump", "end"},
                                {"show_text", lines::Town4BurgledHouseOwnerGotItBack}};

// Either the flag or the item is enough: both tests jump to row 8, and the line about having no
// bicycle is reached only when both fail.
constexpr ScriptRow CUSTOMER[] = {
    {"face_player"},     {"check_flag", flags::EVENT_GOT_BICYCLE},
    {"jump_if_true", 8}, {"check_item", items::BICYCLE},
    {"jump_if_true", 8}, {"show_text", lines::BikeShopCustomerNoBicycle},
    {"jump", "end"},     {"show_text", lines::BikeShopCustomerNiceBicycle},
};

// The party is healed only while the boss is unbeaten. Afterwards the jump to row 11 leaves just
// the thanks, with no healing and no fade.
constexpr ScriptRow NURSE[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_CORP_CO_BOSS},
    {"jump_if_true", 11},
    {"show_text", lines::CorpCo9FNurseYouLookTired},
    {"heal_party"},
    {"fade", "out", "white"},
    {"wait", 3},
    {"fade", "in", "white"},
    {"show_text", lines::CorpCo9FNurseDontGiveUp},
    {"jump", "end"},
    {"show_text", lines::CorpCo9FNurseThanks},
};

// Chooses between two lines by whether the gym's leader is back, judged from badges and flags.
void gambler(Scene& scene) {
  static constexpr std::string_view BADGES[] = {items::R1_BADGE_1, items::R1_BADGE_2, items::R1_BADGE_3, items::R1_BADGE_4,
                                                items::R1_BADGE_5, items::R1_BADGE_6, items::R1_BADGE_7};
  Value bag = scene.game.save->get("inventory");
  // A missing badge reads as false, so six of the seven are not enough.
  bool seven = std::all_of(std::begin(BADGES), std::end(BADGES), [&](std::string_view badge) { return bag[badge].truthy(); });
  // Seven badges count only while the eighth is missing. With all eight, one of the two flags has
  // to be set for the same line.
  bool back =
      (seven && !bag[items::R1_BADGE_8].truthy()) || scene.has(flags::EVENT_BEAT_BOSS) || scene.has(flags::EVENT_BEAT_TOWN2_GYM_BOSS);
  scene.say(back ? lines::Town2CityGambler1LeaderHasReturned : lines::Town2CityGambler1GymAlwaysClosed);
}

// Two owners of pets: after listening to one, the other has a better boast.
template <const std::string_view& OWN, const std::string_view& OTHER, const std::string_view& NORMAL, const std::string_view& BETTER>
constexpr ScriptRow BOAST[] = {
    {"face_player"},     {"check_flag", OWN}, {"jump_if_true", 7},   {"show_text", NORMAL},
    {"set_flag", OTHER}, {"jump", 9},         {"show_text", BETTER}, {"clear_flag", OWN},
};

// --- depending on an answer

void museumGuide(Scene& scene) {
  // A "yes" ends the talk here; only a "no" leads on to the walk to the museum.
  if (scene.ask(lines::Town3CitySuperNerd1SawTheMuseum)) return scene.say(lines::Town3CitySuperNerd1Fossils);
  scene.say(lines::Town3CitySuperNerd1GoAndSeeIt);
  // Cleared before the escort starts, so that the facing from before the talk is not there to be
  // restored.
  if (scene.npc) scene.npc->facingBeforeTalk.reset();  // back from the museum he looks down the road
  museumEscort(scene);
}

// --- depending on chance

int draw(Scene& scene, int least, int most) { return scene.game.services.chance.draw(least, most); }

// The third edition's lines have labels of their own.
void sayEither(Scene& scene, std::string_view text, std::string_view vessik) {
  // Uses the first label if the loaded dataset has a text under it, and otherwise the second,
  // which is not checked itself.
  scene.say(scene.game.dataset["text"][text].isText() ? text : vessik);
}

// Picks one of four lines by a draw. If all 256 numbers are equally likely, dozing gets 76 of them
// (180 to 255) and the other three get 60 each.
void disobedient(Scene& scene) {
  // The scene may have no npc, so turning to the player is optional.
  if (scene.npc) scene.npc->facePlayer(*scene.ow.player);
  int r = draw(scene, 0, 255);
  // The limits are tested from the top down. Putting the test for 60 first would swallow the two
  // bands above it.
  if (r >= 180) return sayEither(scene, lines::Town4CityCreatureDozing, lines::Town4CityCreatureDozingVessik);
  if (r >= 120) return sayEither(scene, lines::Town4CityCreatureLoafing, lines::Town4CityCreatureLoafingVessik);
  if (r >= 60) return sayEither(scene, lines::Town4CityCreatureTurnedAway, lines::Town4CityCreatureTurnedAwayVessik);
  sayEither(scene, lines::Town4CityCreatureIgnoredOrders, lines::Town4CityCreatureIgnoredOrdersVessik);
}

// Works like disobedient, but with three uneven bands: 180 to 255, 100 to 179 and 0 to 99, which
// makes the third command the likeliest.
void itsTrainer(Scene& scene) {
  if (scene.npc) scene.npc->facePlayer(*scene.ow.player);
  int r = draw(scene, 0, 255);
  if (r >= 180) return sayEither(scene, lines::Town4CityCooltrainerF1Command1, lines::Town4CityCooltrainerF1Command1Vessik);
  if (r >= 100) return sayEither(scene, lines::Town4CityCooltrainerF1Command2, lines::Town4CityCooltrainerF1Command2Vessik);
  sayEither(scene, lines::Town4CityCooltrainerF1Command3, lines::Town4CityCooltrainerF1Command3Vessik);
}

void cook(Scene& scene) {
  scene.say(lines::ShipKitchenCook7LeadIn);
  // Four outcomes for three dishes: 1 and 2 both mean the first dish, so it comes up twice as
  // often as each of the others when the draw is even.
  int dish = draw(scene, 1, 4);
  scene.say(dish <= 2 ? lines::ShipKitchenCook7Dish1 : dish == 3 ? lines::ShipKitchenCook7Dish2 : lines::ShipKitchenCook7Dish3);
}

// The two fans use BOAST with their flags swapped. Talking to fan A first gives the normal line
// and sets B's flag; fan B then finds his flag set, gives the better line and clears it. Talking
// to B once more gives his normal line and sets A's flag. The cooltrainer's two creatures share
// one function, and each talk makes a new draw.
constexpr TalkRow
    GATE_22[] = {{texts::TEXT_ROUTE22GATE_GUARD, BADGE_GATE}},
    GATE_16_GUARD[] = {{texts::TEXT_ROUTE16GATE1F_GUARD,
                        CARRIES<items::BICYCLE, lines::Route16Gate1FGuardNoPedestrians, lines::Route16Gate1FGuardGoAhead>}},
    GATE_18_GUARD[] = {{texts::TEXT_ROUTE18GATE1F_GUARD,
                        CARRIES<items::BICYCLE, lines::Route18Gate1FGuardNeedABicycle, lines::Route18Gate1FGuardGoAhead>}},
    BURGLED[] = {{texts::TEXT_TOWN4BURGLEDHOUSE_OWNER, ROBBED}}, SHOP[] = {{texts::TEXT_BIKESHOP_CUSTOMER, CUSTOMER}},
    OFFICE_NURSE[] = {{texts::TEXT_CORPCO9F_NURSE, NURSE}},
    TOWN_2_PEOPLE[] = {{texts::TEXT_TOWN2CITY_GAMBLER1, gambler},
                       {texts::TEXT_TOWN2CITY_GIRL,
                        [](Scene&scene) {
                          // Depends on the flag alone, so her words change as soon as it is set.
                          scene.say(scene.has(flags::EVENT_GOT_KIVDEX) ? lines::Town2CityGirlLater : lines::Town2CityGirlEarlier);
                        }}},
    TOWN_3_PEOPLE[] = {{texts::TEXT_TOWN3CITY_SUPER_NERD1, museumGuide}},
    TOWN_4_PEOPLE[] = {{texts::TEXT_TOWN4CITY_CREATURE, disobedient},
                       {texts::TEXT_TOWN4CITY_CREATURE3, disobedient},
                       {texts::TEXT_TOWN4CITY_COOLTRAINER_F1, itsTrainer}},
    KITCHEN[] = {{texts::TEXT_SHIPKITCHEN_COOK7, cook}},
    FAN_CLUB[] =
        {{texts::TEXT_KIVVETFANCLUB_FAN_A,
          BOAST<flags::EVENT_FAN_A_BOAST, flags::EVENT_FAN_B_BOAST, lines::KivvetFanClubFanANormal, lines::KivvetFanClubFanABetter>},
         {texts::TEXT_KIVVETFANCLUB_FAN_B,
          BOAST<flags::EVENT_FAN_B_BOAST, flags::EVENT_FAN_A_BOAST, lines::KivvetFanClubFanBNormal, lines::KivvetFanClubFanBBetter>}},
    TRADE_2[] = {{texts::TEXT_ROUTE2TRADEHOUSE_TRADER, TRADE<2>}}, TRADE_4[] = {{texts::TEXT_TOWN4TRADEHOUSE_TRADER, TRADE<7>}};
// The gates on routes 16 and 18 use the same script template but need separate tables, because
// their text ids and lines differ.
constexpr MapModule FLAVOUR_PEOPLE_MAPS[] = {
    {.map = maps::ROUTE_22_GATE, .talk = GATE_22},
    {.map = maps::ROUTE_16_GATE_1F, .talk = GATE_16_GUARD},
    {.map = maps::ROUTE_18_GATE_1F, .talk = GATE_18_GUARD},
    {.map = maps::TOWN4_BURGLED_HOUSE, .talk = BURGLED},
    {.map = maps::BIKE_SHOP, .talk = SHOP},
    {.map = maps::CORP_CO_9F, .talk = OFFICE_NURSE},
    {.map = maps::TOWN2_CITY, .talk = TOWN_2_PEOPLE},
    {.map = maps::TOWN3_CITY, .talk = TOWN_3_PEOPLE},
    {.map = maps::TOWN4_CITY, .talk = TOWN_4_PEOPLE},
    {.map = maps::SHIP_KITCHEN, .talk = KITCHEN},
    {.map = maps::KIVVET_FAN_CLUB, .talk = FAN_CLUB},
    {.map = maps::ROUTE_2_TRADE_HOUSE, .talk = TRADE_2},
    {.map = maps::TOWN4_TRADE_HOUSE, .talk = TRADE_4},
};

}  // namespace

// The caller gets a view of constant data and has nothing to free.
std::span<const MapModule> flavourPeopleMaps() { return FLAVOUR_PEOPLE_MAPS; }

}  // namespace gen1
