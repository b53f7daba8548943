// People who give something once, and those who want to trade.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {

// Plays one-time gifts from Gift records and lists the people who give or trade. A talk row leads
// to giveOnce with one record, which supplies the item, the lines and the flag that remembers the
// gift. The flag is read first and normally set only after the bag has accepted the item, so a
// full bag leaves the offer open. Trades share the map table but go to TRADE with a number and
// never pass through giveOnce.
void giveOnce(Scene& scene, const Gift& gift) {
  Game& game = scene.game;
  // Gifts may name a machine as "TM18", so the name is resolved first; the result serves as the
  // key for the bag and the item data below.
  const std::string item = itemCalled(game, gift.item), name = itemName(game, item);
  if (scene.has(gift.flag)) return scene.say(gift.later, name);
  // With flagFirst the gift counts as given before the bag is tried. If there is no room, the next
  // talk goes straight to the later line and the item is not offered again.
  if (gift.flagFirst) scene.set(gift.flag);
  scene.say(gift.pre, name);
  if (!creatures::Bag::add(*game.save, item, 1, game.data)) return scene.say(gift.noRoom, name);
  scene.set(gift.flag);
  // Only a record that names an object makes something vanish, and only after the bag took the
  // item; a refused gift stays on the map.
  if (!gift.object.empty()) hideObject(scene.ow, scene.ow.map->id, gift.object);
  // A sound in the record wins; otherwise key items and ordinary items have their own.
  std::string_view usual = game.dataset["items"][item]["keyItem"].truthy() ? sounds::Get_Key_Item : sounds::Get_Item1;
  // Belongs to the box opened by the next line, so it cannot be set after it.
  scene.nextBox.pageSound = gift.sound.empty() ? usual : gift.sound;
  scene.say(gift.received, name);
}

namespace {

// The unnamed values follow the order of the fields: flag, item, then the lines before the gift,
// on receiving it, without room and on later talks. Swapping two lines would still compile, as
// they have the same type.
constexpr Gift COIN_CASE{flags::EVENT_GOT_COIN_CASE,      items::COIN_CASE,
                         lines::Town7DinerGymGuidePre,    lines::Town7DinerGymGuideReceived,
                         lines::Town7DinerGymGuideNoRoom, lines::Town7DinerGymGuideAlready};
constexpr Gift TM18{flags::EVENT_GOT_TM18,         "TM18",
                    lines::Town7Mart3FClerkPre,    lines::Town7Mart3FClerkReceived,
                    lines::Town7Mart3FClerkNoRoom, lines::Town7Mart3FClerkExplanation};
constexpr Gift TM39{flags::EVENT_GOT_TM39,          "TM39",
                    lines::Route12Gate2FGirlPre,    lines::Route12Gate2FGirlReceived,
                    lines::Route12Gate2FGirlNoRoom, lines::Route12Gate2FGirlExplanation};
constexpr Gift TM41{flags::EVENT_GOT_TM41,        "TM41",
                    lines::Town7CityOldManPre,    lines::Town7CityOldManReceived,
                    lines::Town7CityOldManNoRoom, lines::Town7CityOldManExplanation};
constexpr Gift TM35{flags::EVENT_GOT_TM35,
                    "TM35",
                    lines::Town10LabTmRoomScientistPre,
                    lines::Town10LabTmRoomScientistReceived,
                    lines::Town10LabTmRoomScientistNoRoom,
                    lines::Town10LabTmRoomScientistExplanation};
// The seventh value replaces the usual sound that giveOnce would choose from the item data.
constexpr Gift TM42{flags::EVENT_GOT_TM42,
                    "TM42",
                    lines::Town2CityFisherPre,
                    lines::Town2CityFisherReceived,
                    lines::Town2CityFisherNoRoom,
                    lines::Town2CityFisherExplanation,
                    sounds::Get_Item2};
constexpr Gift TM36{flags::EVENT_GOT_TM36,
                    "TM36",
                    lines::CorpCo2FCorpWorkerFPre,
                    lines::CorpCo2FCorpWorkerFReceived,
                    lines::CorpCo2FCorpWorkerFNoRoom,
                    lines::CorpCo2FCorpWorkerFExplanation};
// Fields are named here because flagFirst comes after ones that are left at their defaults. This
// is the one record that sets it, so the sample is offered a single time whether or not it fits.
constexpr Gift SAMPLE{.flag = flags::EVENT_GOT_POTION_SAMPLE,
                      .item = items::POTION,
                      .pre = lines::Route1Youngster1Pre,
                      .received = lines::Route1Youngster1Received,
                      .noRoom = lines::Route1Youngster1NoRoom,
                      .later = lines::Route1Youngster1Already,
                      .flagFirst = true};

// Each record is a template argument, which gives giveOnce the plain form a talk row expects. Two
// people at the Route 18 gate lead to the same trade, number 6.
constexpr TalkRow DINER[] = {{texts::TEXT_TOWN7DINER_GYM_GUIDE, giveOnce<COIN_CASE>}},
                  STORE_GIFT[] = {{texts::TEXT_TOWN7MART3F_CLERK, giveOnce<TM18>}},
                  GATE_12_GIFT[] = {{texts::TEXT_ROUTE12GATE2F_GIRL, giveOnce<TM39>}},
                  CITY_7[] = {{texts::TEXT_TOWN7CITY_OLD_MAN, giveOnce<TM41>}},
                  TM_ROOM[] = {{texts::TEXT_TOWN10LABTMROOM_SCIENTIST, giveOnce<TM35>}},
                  TOWN_2_GIFT[] = {{texts::TEXT_TOWN2CITY_FISHER, giveOnce<TM42>}},
                  OFFICE_GIFT[] = {{texts::TEXT_CORPCO2F_CORP_WORKER_F, giveOnce<TM36>}},
                  ROUTE_GIFT[] = {{texts::TEXT_ROUTE1_YOUNGSTER1, giveOnce<SAMPLE>}},
                  GATE_11_TRADE[] = {{texts::TEXT_ROUTE11GATE2F_YOUNGSTER, TRADE<1>}},
                  GATE_18_TRADE[] = {{texts::TEXT_ROUTE18GATE2F_YOUNGSTER, TRADE<6>}, {texts::TEXT_ROUTE18GATE2F_COOK, TRADE<6>}},
                  UNDERGROUND[] = {{texts::TEXT_UNDERGROUNDPATHROUTE5_LITTLE_GIRL, TRADE<10>}};

// A record does nothing until its talk table is listed here under the map where the giver stands.
constexpr MapModule GIFT_MAPS[] = {
    {.map = maps::TOWN7_DINER, .talk = DINER},
    {.map = maps::TOWN7_MART_3F, .talk = STORE_GIFT},
    {.map = maps::ROUTE_12_GATE_2F, .talk = GATE_12_GIFT},
    {.map = maps::TOWN7_CITY, .talk = CITY_7},
    {.map = maps::TOWN10_LAB_TM_ROOM, .talk = TM_ROOM},
    {.map = maps::TOWN2_CITY, .talk = TOWN_2_GIFT},
    {.map = maps::CORP_CO_2F, .talk = OFFICE_GIFT},
    {.map = maps::ROUTE_1, .talk = ROUTE_GIFT},
    {.map = maps::ROUTE_11_GATE_2F, .talk = GATE_11_TRADE},
    {.map = maps::ROUTE_18_GATE_2F, .talk = GATE_18_TRADE},
    {.map = maps::UNDERGROUND_PATH_ROUTE_5, .talk = UNDERGROUND},
};

}  // namespace

std::span<const MapModule> giftMaps() { return GIFT_MAPS; }

}  // namespace gen1
