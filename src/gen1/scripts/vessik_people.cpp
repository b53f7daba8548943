// People who speak differently in the third edition: about the follower, the KIVDEX, and a club that takes portraits.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/sound.hpp"

namespace gen1 {
namespace {

// Looks through the party from slot 1 until `Creature::at` yields nothing, and stops at the first
// starter follower with HP left. One that has fainted counts as absent, so the people below fall
// back to their ordinary lines.
bool followerAlive(Game& game) {
  Table& party = game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i)
    if (FollowerCreature(game).isStarterFollower(creature.get()) && creature->hp > 0) return true;
  return false;
}
int happiness(Game& game) { return FollowerCreature(game).happiness(); }
void turn(Scene& scene) { playCommand(scene, "face_player", {}); }

void oldWoman(Scene& scene) {
  struct Band {
    int below;
    std::string_view text;
  };
  // Each `below` is an exclusive upper bound, and the bands must stay in ascending order because
  // the first match wins. Happiness 50 gives band 1, 51 gives band 2, and 200 gives band 5.
  static constexpr Band BANDS[] = {{51, lines::Town7Mansion1FOldWomanBand1},  {101, lines::Town7Mansion1FOldWomanBand2},
                                   {131, lines::Town7Mansion1FOldWomanBand3}, {161, lines::Town7Mansion1FOldWomanBand4},
                                   {201, lines::Town7Mansion1FOldWomanBand5}, {1000, lines::Town7Mansion1FOldWomanBand6}};
  Game& game = scene.game;
  const int now = happiness(game);
  turn(scene);
  scene.say(lines::Town7Mansion1FOldWomanIntro);
  if (followerAlive(game)) {
    scene.say(lines::Town7Mansion1FOldWomanFollower);
    // The search leaves out the last band, and a failed search returns exactly that one. From 201
    // on, band 6 is therefore used whatever its bound says, and the dereference is valid for any
    // happiness.
    scene.say(std::find_if(std::begin(BANDS), std::end(BANDS) - 1, [&](const Band& band) { return now < band.below; })->text);
  }
  // At 250 the talk ends here; from 251 on a pause and the cry follow, if the game has sound.
  if (now < 251) return;
  scene.pause(50);
  if (game.sound) game.sound->playCry(game.data, species::FOLLOWER, 23);
}

// Two checks in order: without a living follower he says the ordinary line, and only then does
// happiness matter, where 100 still gives the first follower line and 101 the second.
void hiker(Scene& scene) {
  turn(scene);
  if (!followerAlive(scene.game)) return scene.say(lines::Museum2FHikerOrdinary);
  scene.say(happiness(scene.game) >= 101 ? lines::Museum2FHikerFollower2 : lines::Museum2FHikerFollower1);
}

// Once the leader is beaten he gives one line and asks nothing. Before that, a yes with a living
// follower ends at the follower line, without the general advice; a yes without one and a no
// differ in one line and then both lead to the advice.
void gymGuide(Scene& scene) {
  const bool alive = followerAlive(scene.game);
  turn(scene);
  if (scene.has(flags::EVENT_BEAT_LEADER1)) return scene.say(lines::Town3GymGymGuidePostBattle);
  bool yes = scene.ask(lines::Town3GymGymGuidePreAdvice);
  if (yes && alive) return scene.say(lines::Town3GymGymGuideFollower);
  scene.say(yes ? lines::Town3GymGymGuideLetsGo : lines::Town3GymGymGuideFreeService);
  scene.say(lines::Town3GymGymGuideAdvice);
}

// The two texts are template arguments, so each pair makes a plain function of its own that fits a
// `TalkRow`, with nothing to capture. Being reference parameters, they need constants with static
// storage.
template <const std::string_view& FIRST, const std::string_view& SECOND>
void developer(Scene& scene) {
  turn(scene);
  scene.say(ownedSpecies(scene.game) >= COMPLETE_DEX ? SECOND : FIRST);
}

// --- the fan club, after the voucher

template <const std::string_view& OWN, const std::string_view& OTHER, const std::string_view& NORMAL, const std::string_view& BETTER,
          const std::string_view& LEFT>
void fan(Scene& scene) {
  turn(scene);
  if (scene.has(flags::EVENT_LEFT_FANCLUB_AFTER_BIKE_VOUCHER)) return scene.say(LEFT);
  // The two fans hand the boast to each other. A fan whose own flag is unset sets the other's and
  // speaks normally; one whose flag is set clears it and boasts. From a fresh save, A speaks
  // normally, then B boasts, then B speaks normally, then A boasts.
  bool boasts = scene.has(OWN);
  if (boasts)
    scene.game.save->child("flags").set(OWN, {});
  else
    scene.set(OTHER);
  // `boasts` was read before the flags changed; asking for the flag again here would find it
  // cleared and choose the wrong line.
  scene.say(boasts ? BETTER : NORMAL);
}

// Until the voucher flag is set, the shared chairman script runs in place of this one. Afterwards
// he offers a portrait, and a no and an empty choice from the party both end as a null creature
// with the same line.
void chairman(Scene& scene) {
  Game& game = scene.game;
  if (!scene.has(flags::EVENT_LEFT_FANCLUB_AFTER_BIKE_VOUCHER)) return scene.play(fanClubChairman());
  turn(scene);
  Ref<Creature> creature = scene.ask(lines::KivvetFanClubChairmanPrintOffer) ? pickFromParty(scene) : nullptr;
  if (!creature) return scene.say(lines::KivvetFanClubChairmanDeclined);
  const Value sitter[] = {creature};
  // The lambda holds `game` and `sitter` by reference, so the drawing has to take place before
  // this function returns.
  print(scene, "fanclub_portrait", 144, "Printed!\f", [&] { game.screens.call(game, "PrinterDezStats", "render", sitter); });
  scene.say(lines::KivvetFanClubChairmanThanks);
}

// The two pictures on the club's wall.
bool lookAtPicture(Overworld& ow, int x, int y) {
  // Cells 1,0 and 6,0 hold the pictures; elsewhere the answer is false and no script starts. Since
  // `x` can then be just 1 or 6, the tests for 1 below are enough to tell the two apart.
  if (y != 0 || (x != 1 && x != 6)) return false;
  // `x` is copied into the script, so it stays valid even if the script outlives this call.
  ow.runner->run([x](Scene& scene) {
    Game& game = scene.game;
    std::string_view shown = x == 1 ? species::DEZ_035 : species::DEZ_123;
    Value picture = game.dataset["kivvet"][shown]["spriteFront"];
    game.screens.push(game, "PicBox", picture.text(), scene.words(x == 1 ? lines::KivvetFanClubPicture1 : lines::KivvetFanClubPicture2),
                      shown);
  });
  return true;
}

constexpr ScriptRow COOLTRAINER[] = {{"face_player"}, {"show_text", lines::Town3KivcenterCooltrainer}};
// One instance of the assistant's cry and text serves the rows of every centre and the lobby.
constexpr auto& ASSISTANT = CRY<species::ASSISTANT, lines::KivcenterAssistant>;
constexpr ScriptRow LEAVING_SIGN[] = {{"show_text", lines::FirstForestLeavingSign}};

// The tables are named constants because the map rows below refer to them. In `CLUB` the two fans
// pass the same pair of boast flags in opposite order, which is what makes them take turns; a new
// order must keep the pairs mirrored.
constexpr TalkRow
    CENTRE_3[] = {{texts::TEXT_TOWN3KIVCENTER_COOLTRAINER, COOLTRAINER}, {texts::TEXT_TOWN3KIVCENTER_ASSISTANT, ASSISTANT}},
    MANSION_1[] = {{texts::TEXT_TOWN7MANSION1F_OLD_WOMAN, oldWoman},
                   {texts::TEXT_TOWN7MANSION1F_PET3, CRY<species::DEZ_007, lines::Town7Mansion1FPet3>}},
    MUSEUM_PEOPLE[] = {{texts::TEXT_MUSEUM2F_HIKER, hiker}}, GYM[] = {{texts::TEXT_TOWN3GYM_GYM_GUIDE, gymGuide}},
    MANSION_3[] = {{texts::TEXT_TOWN7MANSION3F_PROGRAMMER, developer<lines::Town7Mansion3FProgrammer1, lines::Town7Mansion3FProgrammer2>},
                   {texts::TEXT_TOWN7MANSION3F_WRITER, developer<lines::Town7Mansion3FWriter1, lines::Town7Mansion3FWriter2>}},
    CLUB[] = {{texts::TEXT_KIVVETFANCLUB_FAN_A3, fan<flags::EVENT_FAN_A_BOAST, flags::EVENT_FAN_B_BOAST, lines::KivvetFanClubFanANormal,
                                                     lines::KivvetFanClubFanABetter, lines::KivvetFanClubFanALeft>},
              {texts::TEXT_KIVVETFANCLUB_FAN_B, fan<flags::EVENT_FAN_B_BOAST, flags::EVENT_FAN_A_BOAST, lines::KivvetFanClubFanBNormal,
                                                    lines::KivvetFanClubFanBBetter, lines::KivvetFanClubFanBLeft>},
              {texts::TEXT_KIVVETFANCLUB_CHAIRMAN, chairman}},
    FOREST[] = {{texts::TEXT_FIRSTFOREST_LEAVING_SIGN, LEAVING_SIGN}};
// Each place has its own text id for the assistant, hence a table for each, though they all lead
// to the same `ASSISTANT`.
constexpr TalkRow CENTRE_2[] = {{texts::TEXT_TOWN2KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_CAVE[] = {{texts::TEXT_MTCRAGKIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_4[] = {{texts::TEXT_TOWN4KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_5[] = {{texts::TEXT_TOWN5KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_6[] = {{texts::TEXT_TOWN6KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_7[] = {{texts::TEXT_TOWN7KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_8[] = {{texts::TEXT_TOWN8KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_9[] = {{texts::TEXT_TOWN9KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_10[] = {{texts::TEXT_TOWN10KIVCENTER_ASSISTANT, ASSISTANT}},
                  CENTRE_ROUTE[] = {{texts::TEXT_ROUTE10KIVCENTER_ASSISTANT, ASSISTANT}},
                  LOBBY[] = {{texts::TEXT_SUMMITPLATEAULOBBY_ASSISTANT, ASSISTANT}};
constexpr MapModule VESSIK_PEOPLE_MAPS[] = {
    {.map = maps::TOWN3_KIVCENTER, .talk = CENTRE_3},
    {.map = maps::TOWN7_MANSION_1F, .talk = MANSION_1},
    {.map = maps::MUSEUM_2F, .talk = MUSEUM_PEOPLE},
    {.map = maps::TOWN3_GYM, .talk = GYM},
    {.map = maps::TOWN7_MANSION_3F, .talk = MANSION_3},
    {.map = maps::KIVVET_FAN_CLUB, .talk = CLUB, .onInteract = lookAtPicture},
    {.map = maps::FIRST_FOREST, .talk = FOREST},
    {.map = maps::TOWN2_KIVCENTER, .talk = CENTRE_2},
    {.map = maps::MT_CRAG_KIVCENTER, .talk = CENTRE_CAVE},
    {.map = maps::TOWN4_KIVCENTER, .talk = CENTRE_4},
    {.map = maps::TOWN5_KIVCENTER, .talk = CENTRE_5},
    {.map = maps::TOWN6_KIVCENTER, .talk = CENTRE_6},
    {.map = maps::TOWN7_KIVCENTER, .talk = CENTRE_7},
    {.map = maps::TOWN8_KIVCENTER, .talk = CENTRE_8},
    {.map = maps::TOWN9_KIVCENTER, .talk = CENTRE_9},
    {.map = maps::TOWN10_KIVCENTER, .talk = CENTRE_10},
    {.map = maps::ROUTE_10_KIVCENTER, .talk = CENTRE_ROUTE},
    {.map = maps::SUMMIT_PLATEAU_LOBBY, .talk = LOBBY},
};

}  // namespace

std::span<const MapModule> vessikPeopleMaps() { return VESSIK_PEOPLE_MAPS; }

}  // namespace gen1
