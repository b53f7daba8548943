// Posters, displays, binoculars, televisions: things that can only be read from the right side.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/sound.hpp"

namespace gen1 {
namespace {

// --- texts on cells without an object

struct Reading {
  // Needed because one function serves four maps, and the same cell numbers can occur on more than
  // one of them.
  std::string_view map;
  // Compared with the cell handed to the interaction hook, not with the cell the player stands on.
  int x, y;
  std::string_view text;
  bool fromBelow = false;  // only with the player looking up
};
// A thing that covers several cells, or can be read from several, has one row for each with the
// same text.
constexpr Reading READINGS[] = {
    {maps::BIKE_SHOP, 1, 0, lines::BikeShopDisplay},
    {maps::BIKE_SHOP, 2, 1, lines::BikeShopDisplay},
    {maps::BIKE_SHOP, 1, 2, lines::BikeShopDisplay},
    {maps::BIKE_SHOP, 3, 2, lines::BikeShopDisplay},
    {maps::BIKE_SHOP, 0, 4, lines::BikeShopDisplay},
    {maps::BIKE_SHOP, 1, 5, lines::BikeShopDisplay},
    {maps::MR_CARETAKERS_HOUSE, 0, 1, lines::MrCaretakersHouseMagazines},
    {maps::MR_CARETAKERS_HOUSE, 1, 1, lines::MrCaretakersHouseMagazines},
    {maps::MR_CARETAKERS_HOUSE, 7, 1, lines::MrCaretakersHouseMagazines},
    {maps::MENTORS_LAB, 4, 0, lines::MentorsLabPosterStartMenu},
    {maps::MENTORS_LAB, 5, 0, lines::MentorsLabPosterSaveOption},
    {maps::MENTORS_LAB, 0, 1, lines::MentorsLabEmail, true},
    {maps::MENTORS_LAB, 1, 1, lines::MentorsLabEmail, true},
    {maps::HOME_HOUSE_2F, 3, 5, lines::HomeHouse2FConsole},
};

// Looks for the first row that fits map, cell and facing, and runs its text as a script. False
// means that nothing here used the press.
bool readSign(Overworld& ow, int x, int y) {
  for (const Reading& reading : READINGS) {
    // A row that needs the player looking up is passed over when he is not, so the e-mail stays
    // silent from the side.
    if (reading.map != ow.map->id || reading.x != x || reading.y != y || (reading.fromBelow && ow.player->facing != "up")) continue;
    // A local copy, so the poster's text can be exchanged without touching the table.
    std::string_view text = reading.text;
    // The poster changes with the number of creatures owned: with one it still explains saving,
    // from two on it explains types.
    if (text == lines::MentorsLabPosterSaveOption && ow.game.save->child("kivdex").child("owned").size() >= 2)
      text = lines::MentorsLabPosterTypes;
    // The text is captured by value, because the script may run on after this function and its
    // locals are gone.
    ow.runner->run([text](Scene& scene) { scene.say(text); });
    return true;
  }
  return false;
}

// The words come first, then the cry, and the picture is pushed last so that it lies on top.
void watchIceBird(Scene& scene) {
  Game& game = scene.game;
  scene.say(lines::Route15Gate2FBinoculars);
  // The game can run without sound; the picture is shown all the same.
  if (game.sound) game.sound->playCry(game.data, species::ICE_BIRD);
  game.screens.push(game, "PicBox", game.dataset["kivvet"][species::ICE_BIRD]["spriteFront"].text(), "", species::ICE_BIRD);
}

bool lookOut(Overworld& ow, int x, int y) {
  // One cell and one direction only. From elsewhere the press is left to others.
  if (x != 1 || y != 2 || ow.player->facing != "up") return false;
  ow.runner->run(watchIceBird);
  return true;
}

// --- signs

bool looksUp(const Scene& scene) { return scene.ow.player && scene.ow.player->facing == "up"; }

// Makes a talk function from a text, for views that say nothing at all unless the player looks up.
template <const std::string_view& TEXT>
void fromBelow(Scene& scene) {
  // looksUp is also false when the scene has no player, so that case is silent too.
  if (looksUp(scene)) scene.say(TEXT);
}

// The left view changes once the sleeper on route 12 is beaten; the facing is tested first, as in
// fromBelow.
void sleepersView(Scene& scene) {
  if (looksUp(scene))
    scene.say(scene.has(flags::EVENT_BEAT_ROUTE12_SLEEPER) ? lines::Route11Gate2FLeftBinocularsClear
                                                           : lines::Route11Gate2FLeftBinocularsSleeper);
}

// Plain scripts without a facing test, so these texts appear from any side.
constexpr ScriptRow ICE_BIRDS_VIEW[] = {{"show_text", lines::Route15Gate2FBinoculars}},
                    VIEW_16_LEFT[] = {{"show_text", lines::Route16Gate2FLeftBinoculars}},
                    VIEW_16_RIGHT[] = {{"show_text", lines::Route16Gate2FRightBinoculars}};

constexpr TalkRow TELEVISION[] = {{texts::TEXT_HOMEHOUSE1F_TV,
                                   [](Scene&scene) {
                                     // Unlike the binoculars, the set answers from every side,
                                     // with a line about its back when the player is not looking
                                     // up.
                                     scene.say(looksUp(scene) ? lines::HomeHouse1FTvFilm : lines::HomeHouse1FTvBackOfTheSet);
                                   }}},
                  COMPUTER[] = {{texts::TEXT_COPYCATSHOUSE2F_PC,
                                 [](Scene&scene) {
                                   // The same choice as for the television: the other sides get a
                                   // text of their own and not silence.
                                   scene.say(looksUp(scene) ? lines::CopycatsHouse2FPcSecrets : lines::CopycatsHouse2FPcCannotSee);
                                 }}},
                  GATE_11_VIEWS[] = {{texts::TEXT_ROUTE11GATE2F_LEFT_BINOCULARS, sleepersView},
                                     {texts::TEXT_ROUTE11GATE2F_RIGHT_BINOCULARS, fromBelow<lines::Route11Gate2FRightBinoculars>}},
                  GATE_12_VIEWS[] = {{texts::TEXT_ROUTE12GATE2F_LEFT_BINOCULARS, fromBelow<lines::Route12Gate2FLeftBinoculars>},
                                     {texts::TEXT_ROUTE12GATE2F_RIGHT_BINOCULARS, fromBelow<lines::Route12Gate2FRightBinoculars>}},
                  GATE_15_VIEW[] = {{texts::TEXT_ROUTE15GATE2F_BINOCULARS, ICE_BIRDS_VIEW}},
                  GATE_16_VIEWS[] = {{texts::TEXT_ROUTE16GATE2F_LEFT_BINOCULARS, VIEW_16_LEFT},
                                     {texts::TEXT_ROUTE16GATE2F_RIGHT_BINOCULARS, VIEW_16_RIGHT}},
                  GATE_18_VIEWS[] = {{texts::TEXT_ROUTE18GATE2F_LEFT_BINOCULARS, fromBelow<lines::Route18Gate2FLeftBinoculars>},
                                     {texts::TEXT_ROUTE18GATE2F_RIGHT_BINOCULARS, fromBelow<lines::Route18Gate2FRightBinoculars>}};
// Route 15 has two ways in: its talk row shows only the text, while lookOut on its cell adds the
// cry and the picture. The other gates rely on talk rows alone.
constexpr MapModule FLAVOUR_SIGN_MAPS[] = {
    {.map = maps::BIKE_SHOP, .onInteract = readSign},
    {.map = maps::MR_CARETAKERS_HOUSE, .onInteract = readSign},
    {.map = maps::MENTORS_LAB, .onInteract = readSign},
    {.map = maps::HOME_HOUSE_2F, .onInteract = readSign},
    {.map = maps::HOME_HOUSE_1F, .talk = TELEVISION},
    {.map = maps::COPYCATS_HOUSE_2F, .talk = COMPUTER},
    {.map = maps::ROUTE_11_GATE_2F, .talk = GATE_11_VIEWS},
    {.map = maps::ROUTE_12_GATE_2F, .talk = GATE_12_VIEWS},
    {.map = maps::ROUTE_15_GATE_2F, .talk = GATE_15_VIEW, .onInteract = lookOut},
    {.map = maps::ROUTE_16_GATE_2F, .talk = GATE_16_VIEWS},
    {.map = maps::ROUTE_18_GATE_2F, .talk = GATE_18_VIEWS},
};

}  // namespace

// The view points to constants, so it can be kept as long as the program runs.
std::span<const MapModule> flavourSignMaps() { return FLAVOUR_SIGN_MAPS; }

}  // namespace gen1
