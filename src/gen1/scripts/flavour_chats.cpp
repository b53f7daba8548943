// Pets with a cry of their own, people who have heard the news, and those who show what a creature looks like.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

using Text = const std::string_view&;

// Builds short talks out of constant script rows, so that most of them need no function of their
// own. The templates take references to string constants and stamp out one row table for each
// combination. CHATS ties each table to a map and a text id, and FLAVOUR_CHAT_MAPS wraps every
// entry in a module of its own. Jumps given as numbers count rows from 1 within their own table,
// so a row added or removed above a target means that the number must change too.
template <Text SPECIES, Text LINE, Text MORE>
constexpr ScriptRow CRY_AND_MORE[] = {{"play_cry", SPECIES, true}, {"show_text", LINE}, {"show_text", MORE}};

// Says one line before an event and another after it. With the flag set, row 2 jumps to row 5 and
// only AFTER is shown. With it unset, row 3 shows BEFORE and row 4 jumps to the end; without that
// jump both lines would be spoken in turn.
template <Text FLAG, Text BEFORE, Text AFTER>
constexpr ScriptRow NEWS[] = {{"check_flag", FLAG}, {"jump_if_true", 5}, {"show_text", BEFORE}, {"jump", "end"}, {"show_text", AFTER}};
// Fixes the flag and leaves the two lines open. It is a reference to the matching NEWS table and
// not a copy, so the row order and the jump target are kept in one place.
template <Text BEFORE, Text AFTER>
constexpr auto& CARETAKER_NEWS = NEWS<flags::EVENT_RESCUED_MR_CARETAKER, BEFORE, AFTER>;
// Tied to the same flag that makes enterFloor in company.cpp hide the gang, so the workers'
// relieved lines and the emptied floors depend on one event.
template <Text BEFORE, Text AFTER>
constexpr auto& COMPANY_NEWS = NEWS<flags::EVENT_BEAT_CORP_CO_BOSS, BEFORE, AFTER>;

// The parameters name YES before NO, but the rows hold them the other way round: a yes jumps to
// row 5, while a no falls through to row 3 and leaves by row 4. Arguments given in row order would
// swap the two replies.
template <Text QUESTION, Text YES, Text NO>
constexpr ScriptRow ANSWERED[] = {{"ask", QUESTION}, {"jump_if_true", 5}, {"show_text", NO}, {"jump", "end"}, {"show_text", YES}};

// The line comes first, then the species is marked as seen, and only then does its entry open, so
// the mark is already set when the screen appears.
template <Text LINE, Text SPECIES>
constexpr ScriptRow PORTRAIT[] = {{"show_text", LINE}, {"mark_seen", SPECIES}, {"push_screen", "DexEntryMenu", SPECIES}};

// Shows the creature of the fossil that the player left behind.
constexpr ScriptRow FOSSIL_PEN[] = {
    {"check_flag", flags::EVENT_GOT_DOME_FOSSIL},
    {"jump_if_true", 7},
    {"check_flag", flags::EVENT_GOT_HELIX_FOSSIL},
    {"jump_if_true", 11},
    {"show_text", lines::Town8CityFossilPen},
    {"jump", "end"},
    {"show_text", lines::Town8CityFossilPenHelix},
    {"mark_seen", species::HELIX_DEZ},
    {"push_screen", "DexEntryMenu", species::HELIX_DEZ},
    {"jump", "end"},
    {"show_text", lines::Town8CityFossilPenDome},
    {"mark_seen", species::DOME_DEZ},
    {"push_screen", "DexEntryMenu", species::DOME_DEZ},
};

// One talk and the map it belongs to. Whoever has two speakers on a map writes two of these.
struct Chat {
  std::string_view map;
  // The row is stored here by value, and the module made from it only points at it. The entry must
  // therefore live as long as the modules do, which the constant array below ensures.
  TalkRow talk;
};
// A map may appear more than once: TOWN8_CITY has six entries and so becomes six modules. Some
// maps also have a module elsewhere, as CORP_CO_7F has in company.cpp, so an entry here adds a
// talk and does not stand for the whole map. The last entry uses FOSSIL_PEN, whose jumps cross
// over: the Dome flag leads to row 7 and HELIX_DEZ, the Helix flag to row 11 and DOME_DEZ. With
// both flags set the Dome test wins, as it comes first.
constexpr Chat CHATS[] = {
    {maps::HOME_TOWN, {texts::TEXT_HOMETOWN_PET, CRY<species::DEZ_009, lines::HomeTownPet>}},
    {maps::MENTORS_LAB, {texts::TEXT_MENTORSLAB_PET, CRY<species::STARTER_FIRE, lines::MentorsLabPet>}},
    {maps::TOWN2_CITY, {texts::TEXT_TOWN2CITY_PET, CRY<species::DEZ_007, lines::Town2CityPet>}},
    {maps::TOWN4_BADGE_HOUSE, {texts::TEXT_TOWN4BADGEHOUSE_PET, CRY<species::DEZ_009, lines::Town4BadgeHousePet>}},
    {maps::TOWN5_CITY, {texts::TEXT_TOWN5CITY_PET, CRY<species::DEZ_007, lines::Town5CityPet>}},
    {maps::TOWN5_TRADE_HOUSE, {texts::TEXT_TOWN5TRADEHOUSE_PET, CRY<species::DEZ_007, lines::Town5TradeHousePet>}},
    {maps::KIVVET_FAN_CLUB, {texts::TEXT_KIVVETFANCLUB_PET1, CRY<species::DEZ_009, lines::KivvetFanClubPet1>}},
    {maps::KIVVET_FAN_CLUB, {texts::TEXT_KIVVETFANCLUB_PET2, CRY<species::DEZ_007, lines::KivvetFanClubPet2>}},
    {maps::SHIP_1F, {texts::TEXT_SHIP1F_PET, CRY<species::DEZ_009, lines::Ship1FPet>}},
    {maps::MR_CARETAKERS_HOUSE, {texts::TEXT_MRCARETAKERSHOUSE_PET, CRY<species::DEZ_009, lines::MrCaretakersHousePet>}},
    {maps::NAME_RATERS_HOUSE, {texts::TEXT_NAMERATERSHOUSE_PET, CRY<species::DEZ_007, lines::NameRatersHousePet>}},
    {maps::GAME_CORNER, {texts::TEXT_GAMECORNER_PET, CRY<species::DEZ_009, lines::GameCornerPet>}},
    {maps::TOWN7_MANSION_1F, {texts::TEXT_TOWN7MANSION1F_PET1, CRY<species::DEZ_009, lines::Town7Mansion1FPet1>}},
    {maps::TOWN7_MANSION_1F,
     {texts::TEXT_TOWN7MANSION1F_PET2, CRY_AND_MORE<species::STARTER_FIRE, lines::Town7Mansion1FPet2, lines::Town7Mansion1FPet2Again>}},
    {maps::TOWN9_CITY, {texts::TEXT_TOWN9CITY_SKYBIRD, CRY<species::DEZ_008, lines::Town9CitySkybird>}},
    {maps::COPYCATS_HOUSE_2F, {texts::TEXT_COPYCATSHOUSE2F_PET, CRY<species::DEZ_009, lines::CopycatsHouse2FPet>}},
    {maps::MR_SEERS_HOUSE, {texts::TEXT_MRSEERSHOUSE_PET, CRY<species::DEZ_009, lines::MrSeersHousePet>}},
    {maps::CORP_CO_7F, {texts::TEXT_CORPCO7F_PET, CRY<species::DEZ_009, lines::CorpCo7FPet>}},
    {maps::ROUTE_16_FLY_HOUSE, {texts::TEXT_ROUTE16FLYHOUSE_PET, CRY<species::DEZ_007, lines::Route16FlyHousePet>}},

    {maps::TOWN6_CITY, {texts::TEXT_TOWN6CITY_WOMAN, CARETAKER_NEWS<lines::Town6CityWoman, lines::Town6CityWomanRelieved>}},
    {maps::TOWN6_CITY, {texts::TEXT_TOWN6CITY_BOY, CARETAKER_NEWS<lines::Town6CityBoy, lines::Town6CityBoyRelieved>}},
    {maps::TOWN6_KIVCENTER,
     {texts::TEXT_TOWN6KIVCENTER_GUEST, CARETAKER_NEWS<lines::Town6KivcenterGuest, lines::Town6KivcenterGuestRelieved>}},
    {maps::MR_CARETAKERS_HOUSE,
     {texts::TEXT_MRCARETAKERSHOUSE_GIRL, CARETAKER_NEWS<lines::MrCaretakersHouseGirl, lines::MrCaretakersHouseGirlRelieved>}},

    {maps::TOWN9_KIVCENTER,
     {texts::TEXT_TOWN9KIVCENTER_GUEST, COMPANY_NEWS<lines::Town9KivcenterGuest, lines::Town9KivcenterGuestRelieved>}},
    {maps::COPYCATS_HOUSE_1F,
     {texts::TEXT_COPYCATSHOUSE1F_MOTHER, COMPANY_NEWS<lines::CopycatsHouse1FMother, lines::CopycatsHouse1FMotherRelieved>}},
    {maps::CORP_CO_1F, {texts::TEXT_CORPCO1F_PORTER, COMPANY_NEWS<lines::CorpCo1FPorter, lines::CorpCo1FPorterRelieved>}},
    {maps::CORP_CO_3F, {texts::TEXT_CORPCO3F_CORP_WORKER_M, COMPANY_NEWS<lines::CorpCo3FCorpWorkerM, lines::CorpCo3FCorpWorkerMRelieved>}},
    {maps::CORP_CO_4F, {texts::TEXT_CORPCO4F_CORP_WORKER_M, COMPANY_NEWS<lines::CorpCo4FCorpWorkerM, lines::CorpCo4FCorpWorkerMRelieved>}},
    {maps::CORP_CO_5F, {texts::TEXT_CORPCO5F_CORP_WORKER_F, COMPANY_NEWS<lines::CorpCo5FCorpWorkerF, lines::CorpCo5FCorpWorkerFRelieved>}},
    {maps::CORP_CO_6F, {texts::TEXT_CORPCO6F_CORP_WORKER_M, COMPANY_NEWS<lines::CorpCo6FCorpWorkerM, lines::CorpCo6FCorpWorkerMRelieved>}},
    {maps::CORP_CO_6F, {texts::TEXT_CORPCO6F_CORP_WORKER_F, COMPANY_NEWS<lines::CorpCo6FCorpWorkerF, lines::CorpCo6FCorpWorkerFRelieved>}},
    {maps::CORP_CO_7F,
     {texts::TEXT_CORPCO7F_CORP_WORKER_M2, COMPANY_NEWS<lines::CorpCo7FCorpWorkerM2, lines::CorpCo7FCorpWorkerM2Relieved>}},
    {maps::CORP_CO_7F, {texts::TEXT_CORPCO7F_CORP_WORKER_F, COMPANY_NEWS<lines::CorpCo7FCorpWorkerF, lines::CorpCo7FCorpWorkerFRelieved>}},
    {maps::CORP_CO_8F, {texts::TEXT_CORPCO8F_CORP_WORKER_M, COMPANY_NEWS<lines::CorpCo8FCorpWorkerM, lines::CorpCo8FCorpWorkerMRelieved>}},
    {maps::CORP_CO_10F,
     {texts::TEXT_CORPCO10F_CORP_WORKER_M, COMPANY_NEWS<lines::CorpCo10FCorpWorkerM, lines::CorpCo10FCorpWorkerMRelieved>}},
    {maps::CORP_CO_10F,
     {texts::TEXT_CORPCO10F_CORP_WORKER_F, COMPANY_NEWS<lines::CorpCo10FCorpWorkerF, lines::CorpCo10FCorpWorkerFRelieved>}},

    {maps::TOWN5_CITY, {texts::TEXT_TOWN5CITY_WOMAN, NEWS<flags::EVENT_SHIP_LEFT, lines::Town5CityWoman, lines::Town5CityWomanShipLeft>}},

    {maps::TOWN2_CITY,
     {texts::TEXT_TOWN2CITY_YOUNGSTER2,
      ANSWERED<lines::Town2CityYoungster2Question, lines::Town2CityYoungster2Caterpillars, lines::Town2CityYoungster2Declined>}},
    {maps::TOWN3_CITY,
     {texts::TEXT_TOWN3CITY_SUPER_NERD2,
      ANSWERED<lines::Town3CitySuperNerd2Question, lines::Town3CitySuperNerd2Agree, lines::Town3CitySuperNerd2Repellent>}},
    {maps::TOWN7_MART_1F,
     {texts::TEXT_TOWN7MART1F_SHOPPER, ANSWERED<lines::Town7Mart1FShopper, lines::Town7Mart1FShopperYes, lines::Town7Mart1FShopperNo>}},
    {maps::ROUTE_16_GATE_2F,
     {texts::TEXT_ROUTE16GATE2F_GIRL, ANSWERED<lines::Route16Gate2FGirl, lines::Route16Gate2FGirlYes, lines::Route16Gate2FGirlNo>}},

    {maps::SHIP_2F, {texts::TEXT_SHIP2F_GENTLEMAN, PORTRAIT<lines::Ship2FGentleman, species::DEZ_147>}},
    {maps::TOWN8_CITY, {texts::TEXT_TOWN8CITY_PEN1, PORTRAIT<lines::Town8CityPen1, species::FLOPFISH>}},
    {maps::TOWN8_CITY, {texts::TEXT_TOWN8CITY_PEN2, PORTRAIT<lines::Town8CityPen2, species::DEZ_035>}},
    {maps::TOWN8_CITY, {texts::TEXT_TOWN8CITY_PEN3, PORTRAIT<lines::Town8CityPen3, species::DEZ_127>}},
    {maps::TOWN8_CITY, {texts::TEXT_TOWN8CITY_PEN4, PORTRAIT<lines::Town8CityPen4, species::DEZ_137>}},
    {maps::TOWN8_CITY, {texts::TEXT_TOWN8CITY_PEN5, PORTRAIT<lines::Town8CityPen5, species::SEASTEED>}},
    {maps::TOWN8_CITY, {texts::TEXT_TOWN8CITY_FOSSIL_PEN, FOSSIL_PEN}},
};

// The lambda runs at compile time, so the table is ready before any code asks for it. Its length
// is taken from CHATS, and a new chat needs no change here.
constexpr auto FLAVOUR_CHAT_MAPS = [] {
  std::array<MapModule, std::size(CHATS)> made;
  // Each talk list is a view of length 1 onto the row inside CHATS, with nothing copied. Going
  // through CHATS by index matters here: a pointer to a local copy of the entry would dangle as
  // soon as the loop moved on.
  for (size_t i = 0; i < made.size(); ++i) made[i] = {.map = CHATS[i].map, .talk = {&CHATS[i].talk, 1}};
  return made;
}();

}  // namespace

// Hands out a view of static data, which the caller may keep for the whole run of the program.
std::span<const MapModule> flavourChatMaps() { return FLAVOUR_CHAT_MAPS; }

}  // namespace gen1
