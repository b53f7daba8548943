/*
 * Runs what the player sees and hears in a script: texts, screens, battles, music, fades and
 * pauses. Sounds, cries and options wait in scene.nextBox for the next text, so they must be set
 * before it. Battles hand scene.fight a function that builds the opponent, then read the outcome
 * to set the result or change the map.
 */
#include "base/logger.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/scripts/commands.hpp"
#include "sound/sound.hpp"

namespace gen1 {
namespace {

// --- texts and screens

void showText(Scene& scene, Args a) {
  // Looks ahead one row: before a rating the box gets the "auto" option. This replaces options
  // left by an earlier text_opts row.
  if (scene.next("dex_rating")) scene.nextBox.options = table({{"auto", true}});
  scene.say(text(a), argument(a, 1).isTable() ? argument(a, 1) : Value(), argument(a, 2));
}

void rateDex(Scene& scene, Args) {
  static constexpr std::string_view RATINGS[] = {
      lines::KivdexRating1,  lines::KivdexRating2,  lines::KivdexRating3,  lines::KivdexRating4,
      lines::KivdexRating5,  lines::KivdexRating6,  lines::KivdexRating7,  lines::KivdexRating8,
      lines::KivdexRating9,  lines::KivdexRating10, lines::KivdexRating11, lines::KivdexRating12,
      lines::KivdexRating13, lines::KivdexRating14, lines::KivdexRating15, lines::KivdexRating16};
  Table& dex = scene.game.save->child("kivdex");
  size_t seen = dex.child("seen").size(), owned = dex.child("owned").size();
  scene.say(scene.game.romText(lines::KivdexRatingCounts, "KIVDEX so far:\n%d seen\v%d owned", seen, owned));
  // Armed between the two texts, so it goes with the rating and not with the counts.
  scene.nextBox.arm(sounds::Kivdex_Rating);
  // One rating for each ten owned: 0 to 9 give the first, 37 gives the fourth, and 150 or more the
  // last.
  scene.say(scene.game.romText(RATINGS[std::min<size_t>(15, owned / 10)], "Keep filling your\nKIVDEX!"));
}

void recordHallOfFame(Scene& scene, Args) {
  static constexpr size_t KEPT = 50;
  Game& game = scene.game;
  Table& party = game.save->child("party");
  // Copies species, nickname and level, so later changes to the creatures leave the record as it
  // was.
  auto team = list();
  for (int i = 1; Ref<Creature> member = Creature::at(party, i, game.data); ++i)
    team->append(table(
        {{"species", member->species}, {"nickname", As<std::optional<std::string>>::get(member->nickname)}, {"level", member->level}}));
  Table& teams = game.save->child("hallOfFame");
  auto kept = list();
  // Makes room for the new team: with 50 stored it starts at 2, keeps 49 and ends at 50 again.
  // With fewer than 50 it keeps them all.
  for (size_t i = teams.length() >= KEPT ? teams.length() - KEPT + 2 : 1; i <= teams.length(); ++i) kept->append(teams.get(double(i)));
  kept->append(team);
  game.save->set("hallOfFame", kept);
  // Saved before the screen opens. A failed write is only logged; the record stays in the save
  // held in memory.
  if (auto written = game.writeSave(); !written) Logger::warn("the league's winners are not saved yet: %s", written.error());
  scene.screen("HallOfFame");
}

// --- battles

void startBattle(Scene& scene, std::string_view trainerClass, int party) {
  // Only "win" makes the result true; every other outcome counts as false for the jumps that
  // follow.
  scene.result = scene.fight([&] { return newTrainer(scene.game, trainerClass, party); }) == "win";
}

// In the third edition the rival's creature follows from the first battles, not from what the player chose.
int vessikRivalParty(const Game& game, std::string_view rival, int base) {
  int starter = std::clamp(game.save->get("rivalStarter").whole(1), 1, 3);
  if (rival == classes::OPP_RIVAL1) return (base + 2) / 3;
  if (rival == classes::OPP_RIVAL2) return base == 1 ? 1 : base + starter - 3;
  return base + starter - 1;
}

void rivalBattle(Scene& scene, Args a) {
  Game& game = scene.game;
  std::string_view rival = text(a);
  int base = whole(a, 1);
  bool vessik = game.services.versions.get() == "vessik";
  // Outside "vessik", base 4 with choice 3 wants party 6. If the trainer has no such party, the
  // number steps down to the nearest that exists, but not below 1.
  int wanted = vessik ? vessikRivalParty(game, rival, base) : base + starterChoice(game) - 1, party = wanted;
  while (party > 1 && !game.dataset["trainers"][rival]["parties"][party].isTable()) --party;
  if (party != wanted) Logger::warn("%s has no party %d; taking %d", rival, wanted, party);
  startBattle(scene, rival, party);
  // Winning this battle turns a stored 2 into 1, which changes the party picked in later battles:
  // for the second class, base 4 then gives 2 and not 3.
  if (vessik && scene.result && rival == classes::OPP_RIVAL1 && base == 4 && game.save->get("rivalStarter") == 2)
    game.save->set("rivalStarter", 1);
}

void staticBattle(Scene& scene, Args a) {
  // The id is copied before the fight, so hiding the object afterwards does not depend on which
  // map is loaded then.
  const std::string map = scene.ow.map ? scene.ow.map->id : "";
  scene.fight([&] { return newWild(scene.game, text(a), whole(a, 1)); });
  // After a loss, or without an outcome, the object stays and the flag is untouched. Any other
  // outcome, not just a win, sets the flag and hides it.
  if (scene.lastOutcome.empty() || scene.lastOutcome == "lose") return;
  scene.set(text(a, 2));
  if (scene.npc) hideObject(scene.ow, map, scene.npc->name());
}

void demonstrate(Scene& scene, Args a) {
  Value wild = scene.game.dataset["field"]["oldManBattle"];
  scene.fight(
      [&] {
        Ref<BattleState> battle = newWild(scene.game, wild["species"].text(), wild["level"].whole(5));
        makeOldManDemo(*battle, false, text(a) == "fail");
        return battle;
      },
      true);
}

// --- sound, screen, time

void playMusic(Scene& scene, Args a, std::string reason = "direct") {
  Value options = argument(a, 1);
  // Done before the test for music, so the overworld's setting changes even when there is no
  // sound.
  if (options["keep"].truthy()) scene.ow.keepMusic = true;
  if (!scene.game.music) return;
  sound::SongContext context{.reason = std::move(reason)};
  context.start = options["start"].text();
  if (options["tempo"].isNumber()) context.tempo = options["tempo"].whole();
  scene.game.music->play(scene.game.data, text(a), true, std::move(context));
}

void playOnce(Scene& scene, Args a) {
  sound::Music* music = scene.game.music;
  // Waits only if the piece really started.
  if (music && music->playOnce(scene.game.data, text(a))) scene.until([&] { return !music->oneShotPlaying(); });
}

void fade(Scene& scene, Args a) {
  // A reference to the overworld's own fade, so the cover outlasts this command: after "out" it
  // stays until a fade in removes it.
  auto& shown = scene.ow.screenFade;
  // A fade in takes over the white of the fade out before it, so its row need not repeat the
  // colour.
  bool out = text(a) == "out", white = text(a, 1) == "white" || (shown && shown->white);
  if (!out && !shown) return;
  const int steps = white ? 24 : 32;
  for (int i = 1; i <= steps; ++i) {
    if (!shown) shown = base::make<ScreenFade>();
    // In 32 steps, "out" climbs from 1/32 to 1, and "in" falls from 31/32 to 0.
    shown->level = double(out ? i : steps - i) / steps;
    shown->white = white;
    scene.pause(1);
  }
  if (!out) shown = nullptr;
}

constexpr Command STAGE_COMMANDS[] = {
    {"show_text", showText},
    {"ask", [](Scene& s, Args a) { s.result = s.ask(text(a)); }},
    {"text_opts", [](Scene& s, Args a) { s.nextBox.options = argument(a, 0); }},
    {"text_sound", [](Scene& s, Args a) { s.nextBox.arm(text(a)); }},
    {"play_cry", [](Scene& s, Args a) { s.nextBox.arm({}, text(a), argument(a, 1).truthy()); }},
    {"save_end_battle_text", [](Scene& s, Args a) { s.endBattleText = text(a); }},
    {"push_screen",
     [](Scene& s, Args a) {
       Value given = argument(a, 1);
       if (given.isNone())
         s.screen(text(a));
       else
         s.screen(text(a), {given});
     }},
    {"dex_rating", rateDex},
    {"record_hall_of_fame", recordHallOfFame},
    {"start_battle", [](Scene& s, Args a) { startBattle(s, text(a, 1), argument(a, 2).whole(1)); }},
    {"rival_battle", rivalBattle},
    {"static_battle", staticBattle},
    {"old_man_demo", demonstrate},
    {"play_music", [](Scene& s, Args a) { playMusic(s, a); }},
    {"engage_music", [](Scene& s, Args a) { playMusic(s, a, "encounter"); }},
    {"play_once", playOnce},
    {"play_default_music",
     [](Scene& s, Args) {
       if (s.game.music) s.game.music->restoreMap(s.game.data);
     }},
    {"stop_music",
     [](Scene& s, Args) {
       if (s.game.music) s.game.music->stop();
     }},
    {"fade_music",
     [](Scene& s, Args a) {
       if (s.game.music) s.game.music->fadeOut(whole(a, 0));
     }},
    {"play_sound", [](Scene& s, Args a) { render::Theme::of(s.game).play(text(a)); }},
    {"fade", fade},
    {"wait", [](Scene& s, Args a) { s.pause(whole(a, 0)); }},
};

}  // namespace

std::span<const Command> stageCommands() { return STAGE_COMMANDS; }

}  // namespace gen1
