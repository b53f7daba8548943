// Script commands for people, the ground, sound, the picture and battles.
#include <algorithm>

#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/trainer_record.hpp"
#include "gen2/scripts/script_run.hpp"
#include "sound/sound.hpp"

namespace gen2 {
namespace {

// Looks up the actor named by the first argument and runs `body` only if it is there, so `body`
// never gets an empty Ref. Otherwise the problem is reported and nothing else is done.
template <class F>
void withActor(ScriptRun& s, Args a, F body) {
  if (Ref<Actor> actor = s.actor(argument(a, 0)))
    body(actor);
  else
    s.reportProblem("'" + toText(argument(a, 0)) + "' is not here");
}

// The steps come either as one table in the second argument or as all the arguments after the
// first.
void walk(ScriptRun& s, Args a) {
  withActor(s, a, [&](const Ref<Actor>& actor) {
    std::vector<std::string> way;
    if (const Table* list = argument(a, 1).table())
      for (size_t i = 1; i <= list->length(); ++i) way.emplace_back(list->get(double(i)).text());
    else
      for (size_t i = 1; i < a.size(); ++i) way.emplace_back(a[i].text());
    // The script waits until the walk calls `done`. The steps are moved out of `way`, so this
    // function may run only once.
    s.await([&](auto done) { s.world.walk(actor, std::move(way), std::move(done)); });
  });
}

void elevator(ScriptRun& s, Args a) {
  const Table* floors = s.game.data->get("gen2EventTables")["floors"][toText(argument(a, 0))].table();
  if (!floors) return s.reportProblem("there is no such lift");
  std::vector<std::string> rows;
  // A floor without a label still gets a row, "?", because the number of the row is used below as
  // the index of the floor. Leaving one out would send the player to the wrong floor.
  for (size_t i = 1; i <= floors->length(); ++i) rows.emplace_back(floors->get(double(i))["label"].text("?"));
  const int chosen = s.choose(rows);
  // Answered before the ride. When nothing is chosen the number is 0, the script gets false, and
  // no warp starts.
  s.answer(chosen > 0);
  if (chosen == 0) return;
  const Value floor = floors->get(double(chosen));
  s.await([&](auto done) { s.world.takeWarp(table({{"destMap", floor["map"]}, {"destWarp", floor["warp"]}}), std::move(done)); });
}

// The arguments are "trainer" or another word for a wild battle, then the trainer or species, then
// the party or level, and last the battle type. If the opponent cannot be built, the answer is
// false and no battle begins.
void startBattle(ScriptRun& s, Args a) {
  BattleRequest request;
  // Set before the opponent is made, because the options of a wild creature below depend on the
  // type.
  request.type = battleTypeId(argument(a, 3));
  if (text(a) == "trainer") {
    request.cause = BattleRequest::Cause::Trainer;
    request.trainer = TrainerRecord::build(s.game, text(a, 1), argument(a, 2));
    if (!request.trainer.isTable()) {
      s.answer(false);
      return s.reportProblem("there is no such trainer");
    }
  } else {
    Dez::Options options;
    options.wild = true;
    options.shiny = request.type == BATTLETYPE_FORCESHINY;
    options.forceItem = request.type == BATTLETYPE_FORCEITEM;
    request.wild = Dez::make(s.game, text(a, 1), number(a, 2, 5), options);
    if (!request.wild) {
      s.answer(false);
      return s.reportProblem("there is no species '" + std::string(text(a, 1)) + "'");
    }
  }
  // The result arrives as a view that may end with the callback, so it is copied into a string
  // before the script goes on.
  const auto outcome = s.awaitAnswer<std::string>(
      [&](const auto& done) { s.world.startBattle(std::move(request), [done](std::string_view result) { done(std::string(result)); }); });
  // A win or a catch gives 1, a defeat 2, and any other end 0. jump_if_true therefore also jumps
  // after a defeat, and a script that means only victory has to compare with 1.
  s.answer(outcome == "win" || outcome == "caught" ? 1.0 : outcome == "lose" ? 2.0 : 0.0);
}

void playOnce(ScriptRun& s, Args a) {
  const render::SoundHandle sound = render::Theme::of(s.game).play(text(a));
  // The upper limit of the wait: the 600th check ends it even if the sound still plays, so a
  // looping sound cannot hold the script forever.
  int left = 600;
  // isPlaying can be empty, so it is tested before it is called. Without it the wait ends at the
  // first check.
  s.until([&] { return --left <= 0 || !sound.isPlaying || !sound.isPlaying(); });
}

// The name is cut off before the call, so the arguments of a special start at 0 like those of a
// command. An unknown name is reported and answers false, so the script does not act on an older
// result.
void special(ScriptRun& s, Args a) {
  for (const Special& row : specials())
    if (row.name == text(a)) return row.run(s, a.subspan(1));
  s.reportProblem("unknown special '" + std::string(text(a)) + "'");
  s.answer(false);
}

// Turns each row into one hold of buttons, in the order of the table. A row without buttons
// becomes a pause of its length.
void armInput(ScriptRun& s, Args a) {
  std::vector<AutoInput::Hold> list;
  if (const Table* rows = argument(a, 0).table())
    for (size_t i = 1; i <= rows->length(); ++i) {
      const Value row = rows->get(double(i));
      // A row with no length, or one below 1, lasts a single frame.
      AutoInput::Hold hold{.buttons = {}, .frames = std::max(1, row["frames"].whole(1))};
      if (const Table* buttons = row["buttons"].table())
        for (size_t b = 1; b <= buttons->length(); ++b) hold.buttons.emplace_back(buttons->get(double(b)).text());
      list.push_back(std::move(hold));
    }
  s.game.autoInput.arm(std::move(list));
}

void recordHallOfFame(ScriptRun& s, Args) {
  Table& save = *s.game.save;
  Table& hall = save.child("hallOfFame");
  auto winners = list();
  Table& party = save.child("party");
  // Ends at the first slot without a creature. Eggs are left out, and copies are stored, so that
  // later changes to the party do not alter this entry.
  for (int i = 1; Ref<Dez> dez = Dez::at(party, i); ++i)
    if (!dez->isEgg.value_or(false)) winners->append(Dez::copyOf(*dez));
  hall.append(winners);
  constexpr size_t MOST_WINNERS = 30;
  if (const size_t count = hall.length(); count > MOST_WINNERS) {  // the oldest entries are dropped
    auto last = list();
    // Keeps the newest entries in their order: with 32 entries, i starts at 32 - 30 + 1 = 3, and
    // entries 3 to 32 remain.
    for (size_t i = count - MOST_WINNERS + 1; i <= count; ++i) last->append(hall.get(double(i)));
    // From here on `hall` is no longer the table in the save, so nothing may be added through it
    // below.
    save.set("hallOfFame", last);
  }
  // The flag and the new entry both have to be in place before the save is written further down.
  s.world.set("EVENT_BEAT_LEAGUE");
  s.screen("Gen2HallOfFame", table({{"party", save.get("party")}}), {"onDone"});
  s.screen("Gen2Credits", table(), {"onDone"});
  (void)s.game.writeSave();
  // The script is ended before the game goes back to the title, so that none of its commands
  // follow.
  s.end();
  s.game.returnToTitle();
}

// Commands that go through await, until or screen hold the script until their work is done.
// Others, such as play_sound, play_music and follow, start something and let the script go on at
// once.
constexpr Command STAGE_COMMANDS[] = {
    {"face_player",
     [](ScriptRun& s, Args) {
       // A script can run without a person attached to it, and then this does nothing.
       if (s.npc && s.world.player) s.npc->facePlayer(*s.world.player);
     }},
    {"face_object", [](ScriptRun& s, Args a) { withActor(s, a, [&](const Ref<Actor>& actor) { actor->facing = text(a, 1); }); }},
    {"hide_object", [](ScriptRun& s, Args a) { s.world.objectToggled(nullptr, text(a), false); }},
    {"show_object", [](ScriptRun& s, Args a) { s.world.objectToggled(nullptr, text(a), true); }},
    {"place_npc", [](ScriptRun& s,
                     Args a) { withActor(s, a, [&](const Ref<Actor>& actor) { s.world.moveObject(actor, number(a, 1), number(a, 2)); }); }},
    {"walk_npc", walk},
    {"follow",
     [](ScriptRun& s, Args a) {
       // Missing arguments are passed on as null actors without a report, unlike in withActor.
       s.world.follow(a.empty() ? nullptr : s.actor(argument(a, 0)), a.size() < 2 ? nullptr : s.actor(argument(a, 1)));
     }},
    {"emote",
     [](ScriptRun& s, Args a) {
       withActor(s, a, [&](const Ref<Actor>& actor) { s.await([&](auto done) { s.world.emote(actor, text(a, 1), std::move(done)); }); });
     }},
    {"variable_sprite", [](ScriptRun& s, Args a) { s.world.variableSprite(number(a), text(a, 1)); }},

    {"warp",
     [](ScriptRun& s, Args a) {
       s.await([&](auto done) { s.world.warpTo(text(a), number(a, 1), number(a, 2), argument(a, 3).text("down"), std::move(done)); });
     }},
    {"elevator", elevator},
    {"replace_block", [](ScriptRun& s, Args a) { s.world.replaceBlock(number(a), number(a, 1), number(a, 2)); }},
    {"fade",
     [](ScriptRun& s, Args a) { s.await([&](auto done) { s.world.fade(text(a) == "out", text(a, 1) == "white", std::move(done)); }); }},
    {"push_screen",
     [](ScriptRun& s, Args a) {
       // The options belong to the data of the script. The copy keeps changes to the table out of
       // that data, so a second run starts from the same options.
       s.screen(text(a), argument(a, 1).isTable() ? deepCopy(argument(a, 1)).table() : table(), {"onDone", "onClose"});
     }},
    {"shake", [](ScriptRun& s, Args a) { s.await([&](auto done) { s.world.shake(number(a), std::move(done)); }); }},

    {"play_music",
     [](ScriptRun& s, Args a) {
       if (s.game.music) s.game.music->play(s.game.data, text(a));
     }},
    {"play_default_music", [](ScriptRun& s, Args) { s.world.restoreMapMusic(); }},
    {"stop_music",
     [](ScriptRun& s, Args) {
       if (s.game.music) s.game.music->stop();
     }},
    {"fade_music",
     [](ScriptRun& s, Args a) {
       if (s.game.music) s.game.music->fadeOut(number(a, 0, 32));
     }},
    {"play_sound", [](ScriptRun& s, Args a) { render::Theme::of(s.game).play(text(a)); }},
    {"play_once", playOnce},

    {"start_battle", startBattle},
    {"set_beaten",
     [](ScriptRun& s, Args a) {
       // The flag comes from the actor's own definition, so the script only has to name the actor.
       withActor(s, a, [&](const Ref<Actor>& actor) { s.world.set(actor->def ? actor->def->get("beaten").text() : std::string_view()); });
     }},
    {"special", special},
    {"auto_input", armInput},
    {"record_hall_of_fame", recordHallOfFame},
};

}  // namespace

std::span<const Command> stageCommands() { return STAGE_COMMANDS; }

}  // namespace gen2
