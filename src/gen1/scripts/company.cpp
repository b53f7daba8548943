// The big company in the gang's hands: their boss on the top floor, how they all leave, and the president's thanks.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"
#include "gen1/scripts/victories.hpp"

namespace gen1 {
namespace {

// Empties the occupied building once its boss is beaten and hands out the president's single
// prize. A step onto one of two tiles on the top floor makes companyBoss run meetBoss, which opens
// the battle with aftermath as its follow-up; aftermath hides the actors listed here behind a
// fade. enterFloor goes through the same table on later arrivals, as long as the boss flag is set.
// An actor missing from this table therefore stays in the building on both paths.
constexpr MapObject GANG[] = {
    {maps::CORP_CO_2F, objects::CORPCO2F_SCIENTIST1}, {maps::CORP_CO_2F, objects::CORPCO2F_SCIENTIST2},
    {maps::CORP_CO_2F, objects::CORPCO2F_GANG1},      {maps::CORP_CO_2F, objects::CORPCO2F_GANG2},
    {maps::CORP_CO_3F, objects::CORPCO3F_GANG},       {maps::CORP_CO_3F, objects::CORPCO3F_SCIENTIST},
    {maps::CORP_CO_4F, objects::CORPCO4F_GANG1},      {maps::CORP_CO_4F, objects::CORPCO4F_SCIENTIST},
    {maps::CORP_CO_4F, objects::CORPCO4F_GANG2},      {maps::CORP_CO_5F, objects::CORPCO5F_GANG1},
    {maps::CORP_CO_5F, objects::CORPCO5F_SCIENTIST},  {maps::CORP_CO_5F, objects::CORPCO5F_ROCKER},
    {maps::CORP_CO_5F, objects::CORPCO5F_GANG2},      {maps::CORP_CO_6F, objects::CORPCO6F_GANG1},
    {maps::CORP_CO_6F, objects::CORPCO6F_SCIENTIST},  {maps::CORP_CO_6F, objects::CORPCO6F_GANG2},
    {maps::CORP_CO_7F, objects::CORPCO7F_GANG1},      {maps::CORP_CO_7F, objects::CORPCO7F_SCIENTIST},
    {maps::CORP_CO_7F, objects::CORPCO7F_GANG2},      {maps::CORP_CO_7F, objects::CORPCO7F_GANG3},
    {maps::CORP_CO_8F, objects::CORPCO8F_GANG1},      {maps::CORP_CO_8F, objects::CORPCO8F_SCIENTIST},
    {maps::CORP_CO_8F, objects::CORPCO8F_GANG2},      {maps::CORP_CO_9F, objects::CORPCO9F_GANG1},
    {maps::CORP_CO_9F, objects::CORPCO9F_SCIENTIST},  {maps::CORP_CO_9F, objects::CORPCO9F_GANG2},
    {maps::CORP_CO_10F, objects::CORPCO10F_GANG},     {maps::CORP_CO_10F, objects::CORPCO10F_SCIENTIST},
    {maps::CORP_CO_11F, objects::CORPCO11F_BOSS},     {maps::CORP_CO_11F, objects::CORPCO11F_GANG1},
    {maps::CORP_CO_11F, objects::CORPCO11F_GANG2},
};

// Until the boss flag is set, arrival changes nothing. Afterwards an ordinary floor hides just its
// own entries: on 5F four of the 31 match, two gang members, the scientist and the rocker. On 11F
// the map test is bypassed and the whole table is hidden again.
void enterFloor(Overworld& ow, const Arrival&) {
  if (!hasFlag(ow, flags::EVENT_BEAT_CORP_CO_BOSS)) return;
  for (const MapObject& member : GANG)
    if (member.map == ow.map->id || ow.map->id == maps::CORP_CO_11F) hideObject(ow, member.map, member.object);
}

// meetBoss passes this to engage as the follow-up to the battle. The hiding sits between fade out
// and fade in, so that nobody is seen to vanish, and it names each actor's own map, so floors the
// player is not on are covered too.
void aftermath(Scene& scene) {
  scene.say(lines::CorpCo11FBossYouRuinedOurPlans);
  playCommand(scene, "fade", {"out"});
  for (const MapObject& member : GANG) hideObject(scene.ow, member.map, member.object);
  scene.pause(3);
  playCommand(scene, "fade", {"in"});
}

// Needs scene.npc to be the boss, which companyBoss sees to when it starts the scene.
void meetBoss(Scene& scene) {
  Overworld& ow = scene.ow;
  const Ref<Actor> boss = scene.npc;
  scene.say(lines::CorpCo11FBossSpeech);  // from behind his desk
  // The walk comes before the two turns, because the direction in which each looks at the other
  // depends on where the boss ends up.
  walk(scene, boss, "down 3");
  boss->facePlayer(*ow.player);
  ow.player->facePlayer(*boss);
  // The speech has been said above, so the battle is told to skip the trainer's own text.
  engage(scene, boss, {.endText = scene.words(lines::CorpCo11FBossLostAgain), .skipOwnText = true}, aftermath);
}

// Behind his desk the boss only talks: a battle that began there would skip the gang's departure.
constexpr ScriptRow BOSS_SPEECH[] = {{"show_text", lines::CorpCo11FBossSpeech}};

// The flag decides between gift and description: unset, the rows run down to the jump to "end",
// which keeps the description from following the gift; set, the second row's jump skips to
// "describe". The flag is set after the item row, so a later talk no longer reaches that row.
constexpr ScriptRow PRESIDENT[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_MASTER_BALL},
    {"jump_if_true", "describe"},
    {"show_text", lines::CorpCo11FPresidentSpeech},
    {"give_item", items::MASTER_BALL, 1, false, lines::CorpCo11FPresidentNoRoom, sounds::Get_Key_Item},
    {"show_text", lines::CorpCo11FPresidentReceivedMasterBall},
    {"set_flag", flags::EVENT_GOT_MASTER_BALL},
    {"jump", "end"},
    {"label", "describe"},
    {"show_text", lines::CorpCo11FPresidentMasterBallDescription},
};

constexpr TalkRow COMPANY_TALK[] = {{texts::TEXT_CORPCO11F_BOSS, BOSS_SPEECH}, {texts::TEXT_CORPCO11F_PRESIDENT, PRESIDENT}};
// GANG has no entry for 1F, so the list starts at 2F. Only 11F also needs talk rows and a step
// handler.
constexpr MapModule COMPANY_MAPS[] = {
    {.map = maps::CORP_CO_2F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_3F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_4F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_5F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_6F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_7F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_8F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_9F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_10F, .onEnter = enterFloor},
    {.map = maps::CORP_CO_11F, .talk = COMPANY_TALK, .onEnter = enterFloor, .onStep = companyBoss},
};

}  // namespace

// Returns true only if it has started the scene. The tiles are (6, 13) and (7, 12).
bool companyBoss(Overworld& ow, int x, int y) {
  bool seen = (x == 6 && y == 13) || (x == 7 && y == 12);
  Ref<Actor> boss = ow.npcByName(objects::CORPCO11F_BOSS);
  // The test for a missing boss must stay ahead of trainerDefeated, which dereferences him. Either
  // the flag or his own defeat is enough to keep the battle from starting twice, and a running
  // script is not interrupted.
  if (!seen || !boss || hasFlag(ow, flags::EVENT_BEAT_CORP_CO_BOSS) || ow.trainerDefeated(*boss) || ow.runner->isRunning()) return false;
  ow.runner->run(meetBoss, {.npc = boss});
  return true;
}

std::span<const MapModule> companyMaps() { return COMPANY_MAPS; }

}  // namespace gen1
