// Coins from strangers, an amber from the museum, and creatures that look like lost items.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Hands out coins and an amber once each, and runs the talk with creatures that are fought only
// once. A map module names a place, its talk rows pair a text id with a function or a script
// table, and flavourFindMaps publishes the modules. Coin givers share one function and differ only
// in their Coins record, while the creatures share two script templates filled in with species,
// level and flag. What has already happened is known only from flags in the save, so two rows with
// the same flag share one reward.
struct Coins {
  std::string_view flag;
  // Added to what the player holds, before the cap of 9999 is applied.
  int amount;
  // The ask line comes before the checks for the case and for room, so the player hears it even
  // when nothing is given.
  std::string_view ask, received, full, already;
  bool onlyAtExactly9990 = false;  // one giver refuses at exactly 9990 coins only, not above
};

// Every refusal returns before the save is touched, so the player can come back later and still be
// paid.
void giveCoins(Scene& scene, const Coins& coins) {
  Table& save = *scene.game.save;
  if (scene.has(coins.flag)) return scene.say(coins.already);
  scene.say(coins.ask);
  // The coin case is looked up as an inventory entry, while the coins themselves are a separate
  // number in the save.
  if (save.get("inventory")[items::COIN_CASE].isNone()) return scene.say(lines::GameCornerForgotCoinCase);
  int held = save.get("coins").whole();
  // Normally 9990 and above is refused. With onlyAtExactly9990 a holder of 9990 is refused, but
  // one with 9995 passes and ends at 9999.
  if (coins.onlyAtExactly9990 ? held == 9990 : held >= 9990) return scene.say(coins.full);
  // The cap cuts the gift short instead of refusing it: 9985 held plus 20 would be 10005 and is
  // stored as 9999.
  save.set("coins", std::min(9999, held + coins.amount));
  scene.set(coins.flag);
  // Has to be set before the say below, because it describes the next box to open.
  scene.nextBox.pageSound = sounds::Get_Item1;
  scene.say(coins.received);
}
// Talk rows take a function of the scene alone, so the record is bound as a template argument.
// That works only for records with static storage, such as the constants below.
template <const Coins& COINS>
void giveCoins(Scene& scene) {
  giveCoins(scene, COINS);
}

// The givers come in pairs on one flag: the two gurus with 10 coins, the clerk with the
// middle-aged man, and the gentleman with guru 2. Once one of a pair has paid, the other answers
// with his own "already" line. Both records of the last pair use the exact 9990 test.
constexpr Coins GURU_COINS{flags::EVENT_GOT_10_COINS,
                           10,
                           lines::GameCornerFishingGuruAsk,
                           lines::GameCornerFishingGuruReceived,
                           lines::GameCornerFishingGuruCoinCaseFull,
                           lines::GameCornerFishingGuruAlreadyGot},
    GURU_1_COINS{flags::EVENT_GOT_10_COINS,
                 10,
                 lines::GameCornerFishingGuru1Ask,
                 lines::GameCornerFishingGuru1Received,
                 lines::GameCornerFishingGuru1CoinCaseFull,
                 lines::GameCornerFishingGuru1AlreadyGot},
    CLERK_COINS{flags::EVENT_GOT_20_COINS_2,         20,
                lines::GameCornerClerk2Ask,          lines::GameCornerClerk2Received,
                lines::GameCornerClerk2CoinCaseFull, lines::GameCornerClerk2AlreadyGot},
    MAN_COINS{flags::EVENT_GOT_20_COINS_2,
              20,
              lines::GameCornerMiddleAgedMan2Ask,
              lines::GameCornerMiddleAgedMan2Received,
              lines::GameCornerMiddleAgedMan2CoinCaseFull,
              lines::GameCornerMiddleAgedMan2AlreadyGot},
    GENTLEMAN_COINS{flags::EVENT_GOT_20_COINS,
                    20,
                    lines::GameCornerGentlemanAsk,
                    lines::GameCornerGentlemanReceived,
                    lines::GameCornerGentlemanCoinCaseFull,
                    lines::GameCornerGentlemanAlreadyGot,
                    true},
    GURU_2_COINS{flags::EVENT_GOT_20_COINS,
                 20,
                 lines::GameCornerFishingGuru2Ask,
                 lines::GameCornerFishingGuru2Received,
                 lines::GameCornerFishingGuru2CoinCaseFull,
                 lines::GameCornerFishingGuru2AlreadyGot,
                 true};

// Input for giveOnce, which takes it as a template argument, so it must stay a constant with
// static storage. Unlike the coin records it also names a map object, the amber on display.
constexpr Gift AMBER_GIFT{.flag = flags::EVENT_GOT_OLD_AMBER,
                          .item = items::OLD_AMBER,
                          .pre = lines::Museum1FScientist2Pitch,
                          .received = lines::Museum1FScientist2Received,
                          .noRoom = lines::Museum1FScientist2NoSpace,
                          .later = lines::Museum1FScientist2Reminder,
                          .sound = sounds::Get_Item1,
                          .object = objects::MUSEUM1F_OLD_AMBER};

// The flag is tested first and also handed to static_battle, so one argument ties the check to the
// fight. Both branches show the same text; after the jump to "beaten" there is neither music nor
// battle. LEGEND below has the same shape, but plays the cry on both branches and takes its text
// as an argument.
template <const std::string_view& SPECIES, int LEVEL, const std::string_view& FLAG>
constexpr ScriptRow PLANT_BALL[] = {
    {"check_flag", FLAG},
    {"jump_if_true", "beaten"},
    {"engage_music", songs::Music_MeetMaleTrainer},
    {"show_text", lines::PowerPlantBall},
    {"static_battle", SPECIES, LEVEL, FLAG},
    {"jump", "end"},
    {"label", "beaten"},
    {"show_text", lines::PowerPlantBall},
};

// A wild creature that exists only once.
template <const std::string_view& SPECIES, int LEVEL, const std::string_view& FLAG, const std::string_view& CALL>
constexpr ScriptRow LEGEND[] = {
    {"check_flag", FLAG},
    {"jump_if_true", "beaten"},
    {"play_cry", SPECIES, true},
    {"engage_music", songs::Music_MeetMaleTrainer},
    {"show_text", CALL},
    {"static_battle", SPECIES, LEVEL, FLAG},
    {"jump", "end"},
    {"label", "beaten"},
    {"play_cry", SPECIES, true},
    {"show_text", CALL},
};

// In the power plant the flag number follows the order of the rows and not the species: the fourth
// and seventh rows are Blastballs at level 43, yet use the flags ending in 3 and 6. Each creature
// needs a flag of its own, since its script looks at no other.
constexpr TalkRow HALL_FINDS[] = {{texts::TEXT_GAMECORNER_FISHING_GURU, giveCoins<GURU_COINS>},
                                  {texts::TEXT_GAMECORNER_FISHING_GURU1, giveCoins<GURU_1_COINS>},
                                  {texts::TEXT_GAMECORNER_CLERK2, giveCoins<CLERK_COINS>},
                                  {texts::TEXT_GAMECORNER_MIDDLE_AGED_MAN2, giveCoins<MAN_COINS>},
                                  {texts::TEXT_GAMECORNER_GENTLEMAN, giveCoins<GENTLEMAN_COINS>},
                                  {texts::TEXT_GAMECORNER_FISHING_GURU2, giveCoins<GURU_2_COINS>}},
                  MUSEUM_FINDS[] = {{texts::TEXT_MUSEUM1F_SCIENTIST2, giveOnce<AMBER_GIFT>}},
                  PLANT_FINDS[] =
                      {{texts::TEXT_POWERPLANT_SPARKBALL1, PLANT_BALL<species::SPARKBALL, 40, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_0>},
                       {texts::TEXT_POWERPLANT_SPARKBALL2, PLANT_BALL<species::SPARKBALL, 40, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_1>},
                       {texts::TEXT_POWERPLANT_SPARKBALL3, PLANT_BALL<species::SPARKBALL, 40, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_2>},
                       {texts::TEXT_POWERPLANT_BLASTBALL1, PLANT_BALL<species::BLASTBALL, 43, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_3>},
                       {texts::TEXT_POWERPLANT_SPARKBALL4, PLANT_BALL<species::SPARKBALL, 40, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_4>},
                       {texts::TEXT_POWERPLANT_SPARKBALL5, PLANT_BALL<species::SPARKBALL, 40, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_5>},
                       {texts::TEXT_POWERPLANT_BLASTBALL2, PLANT_BALL<species::BLASTBALL, 43, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_6>},
                       {texts::TEXT_POWERPLANT_SPARKBALL6, PLANT_BALL<species::SPARKBALL, 40, flags::EVENT_BEAT_POWER_PLANT_SPARKBALL_7>},
                       {texts::TEXT_POWERPLANT_VOLT_BIRD,
                        LEGEND<species::VOLT_BIRD, 50, flags::EVENT_BEAT_VOLT_BIRD, lines::PowerPlantVoltBird>}},
                  ISLAND_FINDS[] = {{texts::TEXT_RIPTIDEISLANDSB4F_ICE_BIRD,
                                     LEGEND<species::ICE_BIRD, 50, flags::EVENT_BEAT_ICE_BIRD, lines::RiptideIslandsB4FIceBird>}},
                  ROAD_FINDS[] = {{texts::TEXT_LEAGUEROAD2F_FIRE_BIRD,
                                   LEGEND<species::FIRE_BIRD, 50, flags::EVENT_BEAT_FIRE_BIRD, lines::LeagueRoad2FFireBird>}},
                  LONE_CAVE_FINDS[] = {
                      {texts::TEXT_LONECAVE_LONE_DEZ, LEGEND<species::LONE_DEZ, 70, flags::EVENT_BEAT_LONE_DEZ, lines::LoneCaveLoneDez>}};
// Ties each talk table to its map. The tables are constants of this namespace, so the modules can
// refer to them for as long as the program runs.
constexpr MapModule FLAVOUR_FIND_MAPS[] = {
    {.map = maps::GAME_CORNER, .talk = HALL_FINDS},    {.map = maps::MUSEUM_1F, .talk = MUSEUM_FINDS},
    {.map = maps::POWER_PLANT, .talk = PLANT_FINDS},   {.map = maps::RIPTIDE_ISLANDS_B4F, .talk = ISLAND_FINDS},
    {.map = maps::LEAGUE_ROAD_2F, .talk = ROAD_FINDS}, {.map = maps::LONE_CAVE, .talk = LONE_CAVE_FINDS}};

}  // namespace

// A view of the constant array and not a copy; it stays valid for the whole run.
std::span<const MapModule> flavourFindMaps() { return FLAVOUR_FIND_MAPS; }

}  // namespace gen1
