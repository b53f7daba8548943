// Shared by the parts of the story, and the steps of one part that a later one continues.
#pragma once

#include "gen1/scripts/commands.hpp"
#include "gen1/scripts/modules.hpp"
#include "gen1/scripts/route.hpp"

namespace gen1 {

inline bool isVessik(const Game& game) { return game.services.versions.get() == "vessik"; }
inline bool hasFlag(const Overworld& ow, std::string_view flag) { return ow.game.save->get("flags")[flag].truthy(); }
inline void setFlag(Overworld& ow, std::string_view flag) { ow.game.save->child("flags").set(flag, true); }

// Arguments of rows.
Value rivalStart(Game& game);                               // {`start` "rival"}: the rival's song from the middle
Value starterParty(Game& game);                             // 1 fire, 2 water, 3 grass
std::string defeatedKey(std::string_view map, int object);  // in the save's `defeatedTrainers`
std::string tradeFlag(const Game& game, int number);

// The rows of a person who offers that trade of the edition's list.
template <int NUMBER>
constexpr ScriptRow TRADE[] = {{"face_player"}, {"trade", NUMBER, [](Game& game) -> Value { return tradeFlag(game, NUMBER); }}};

// A creature cries, then a line about it follows.
template <const std::string_view& SPECIES, const std::string_view& LINE>
constexpr ScriptRow CRY[] = {{"play_cry", SPECIES, true}, {"show_text", LINE}};

struct Gift {
  std::string_view flag, item;  // a machine by its number
  std::string_view pre, received, noRoom, later;
  std::string_view sound = {};   // in place of the usual jingle
  bool flagFirst = false;        // with a full bag there is no second try
  std::string_view object = {};  // the item's own object on this map
};
void giveOnce(Scene& scene, const Gift& gift);
template <const Gift& GIFT>
void giveOnce(Scene& scene) {
  giveOnce(scene, GIFT);
}

inline Value withMoney() { return table({{"money", true}}); }  // options of a box: what the player has, in a window

Value doublePace(Game& game);  // {`stepFrames` 16}: twice an object's own pace

void walk(Scene& scene, const Ref<Actor>& actor, std::string_view route);  // "right 2 down 5"; without an actor nothing happens
// The guide first, the player a cell behind him or beside him, in step; a guide who has arrived marches on the spot.
void walkTogether(Scene& scene, const Ref<Actor>& guide, const Route& guides, const Route& players, size_t headStart = 0);
void playSong(Game& game, std::string_view song);
// Continues with rows that contain a battle: a checkpoint can keep them only as a script of their own.
void continueWith(Scene& scene, Script rows);
// Ends the scene with that trainer's battle. `afterWin` runs after a win, and the talk ends after it.
void engage(Scene& scene, const Ref<Actor>& trainer, Engagement engagement = {}, Script afterWin = {});

constexpr int COMPLETE_DEX = 150;
inline int ownedSpecies(const Game& game) { return int(game.save->child("kivdex").child("owned").size()); }
// Saves a picture, 160 px wide, beside the saves, and says where it is after the text `success`.
void print(Scene& scene, std::string_view name, int height, std::string_view success, FunctionRef<void()> draw);

// Steps of one part that a later one continues.
void museumEscort(Scene& scene);
bool townTwoNorthPath(Overworld& ow, int x, int y);  // the sleeping old man and the girl
bool townTwoGates(Overworld& ow, int x, int y);      // the locked gym, then the north path
void enterTownTwoMart(Overworld& ow, const Arrival& from);
bool companyBoss(Overworld& ow, int x, int y);
bool fossilGuard(Overworld& ow, int x, int y);
void enterLeagueRoom(Overworld& ow, const Arrival& from);
Script fanClubChairman();

// The parts of the story, each with its scripts for some maps.
std::span<const MapModule> homeMaps();  // mother, mentor in the town
std::span<const MapModule> mentorsLabMaps();
std::span<const MapModule> roofHouseMaps();  // and the gang's old chief
std::span<const MapModule> parcelMaps();     // second town, its mart, the rival's sister
std::span<const MapModule> tinkerMaps();     // the rival on the bridge, the cottage behind it
std::span<const MapModule> portMaps();       // port town and ship
std::span<const MapModule> towerMaps();      // and the caretaker's house
std::span<const MapModule> sleeperMaps();    // and two machines in the safari town
std::span<const MapModule> companyMaps();
std::span<const MapModule> leagueRoadMaps();
std::span<const MapModule> championMaps();  // and the hall of fame
std::span<const MapModule> labEscortMaps();
std::span<const MapModule> gateGuardMaps();  // fan club and bicycle, too
std::span<const MapModule> fossilMaps();     // cave, museum, laboratory
std::span<const MapModule> dayCareMaps();
std::span<const MapModule> towerGhostMaps();  // anglers, too
std::span<const MapModule> elevatorMaps();
std::span<const MapModule> hideoutMaps();
std::span<const MapModule> gameCornerMaps();
std::span<const MapModule> harbourMaps();
std::span<const MapModule> aideMaps();  // and others who give a thing or a creature once
std::span<const MapModule> dojoMaps();
std::span<const MapModule> roofMaps();        // the drinks and the girl; the name rater
std::span<const MapModule> liberationMaps();  // the gang on the bridge and in the streets
std::span<const MapModule> leagueRoomMaps();
std::span<const MapModule> giftMaps();
std::span<const MapModule> stepGateMaps();
std::span<const MapModule> townThreeEscortMaps();
std::span<const MapModule> ambushMaps();
std::span<const MapModule> exhibitMaps();  // and the singing creature
std::span<const MapModule> mansionMaps();
std::span<const MapModule> quizGymMaps();
std::span<const MapModule> resetMaps();
std::span<const MapModule> gymGuideMaps();
std::span<const MapModule> safariGateMaps();
std::span<const MapModule> riptideMaps();  // holes for the player, boulders that come back
std::span<const MapModule> flavourSignMaps();
std::span<const MapModule> flavourPeopleMaps();
std::span<const MapModule> flavourChatMaps();
std::span<const MapModule> flavourFindMaps();
std::span<const MapModule> flavourMenuMaps();
std::span<const MapModule> leagueApproachMaps();
std::span<const MapModule> developerMaps();
std::span<const MapModule> gymMaps();
std::span<const MapModule> unionDeskMaps();  // above the healing centres

// For the third edition only.
std::span<const MapModule> vessikLabMaps();
std::span<const MapModule> vessikGiftMaps();
std::span<const MapModule> vessikDuoMaps();
std::span<const MapModule> vessikLessonMaps();
std::span<const MapModule> vessikBeachHouseMaps();
std::span<const MapModule> vessikPeopleMaps();

}  // namespace gen1
