// Mods from their folders to the running game and out of it again.
#include <fstream>
#include <sstream>

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "creatures/growth.hpp"
#include "host/picture.hpp"
#include "host/window.hpp"
#include "mods/platform_hooks.hpp"
#include "mods_fixture.hpp"
#include "save/mod_settings.hpp"

namespace mods {
namespace {

using events::Event;
using events::Hook;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Loads small Lua and native mods through the shared fixture and checks what they leave in the
// game's data, its hooks and events, the save, the files and the log. A test puts its mods in
// place, sets options or links where it needs them, and then calls load; what a mod registers is
// looked at after that. Loading again within a test starts from the mods and settings as they are
// by then. Failures of mods come back as lines of text and not as exceptions, so most tests
// compare those lines. The owner below merely adds up the time it is given, which shows what
// reached it through the platform hooks.
struct Owner : core::ServiceOwner {
  RECORD(Owner)
  double time = 0;
  void load(const core::LoadOptions&) override {}
  void update(double dt) override { time += dt; }
  void draw() override {}
  void handle(const host::Event&) override {}
  void reset() override {}
};
FIELDS(Owner, time)

std::string fileText(const std::string& path) {
  // A file that cannot be opened gives an empty text and no error.
  std::ifstream file(path);
  std::stringstream text;
  text << file.rdbuf();
  return text.str();
}

}  // namespace

TEST_F(ModsTest, TheExampleOfTheGuideDoesWhatItSays) {
  // These paths are relative, so the tests have to be started from the top folder of the project.
  std::string script = fileText("tests/mods/example/main.lua"), manifest = fileText("tests/mods/example/manifest.json");
  std::string guide = fileText("docs/modding.md");
  // The guide must hold the script and the manifest character for character: whoever changes the
  // example has to change the guide with it, and the other way round.
  EXPECT_THAT(guide, HasSubstr(script));
  EXPECT_THAT(guide, HasSubstr(manifest));
  files.files = {{"mods/quick_study/main.lua", script}, {"mods/quick_study/manifest.json", manifest}};
  load();
  EXPECT_THAT(errors(), IsEmpty());
  EXPECT_EQ(data->get("moves")["TACKLE"]["power"], 50);
  EXPECT_EQ(data->get("moves")["TACKLE"]["type"], "NORMAL");
  EXPECT_EQ(hook(Hook::ExpGain, {table()}, 100)[0], 200);
  EXPECT_EQ(loader->optionRows()->get(1)["rows"][1]["label"], "EXPERIENCE");
  // The mod reads its option when the hook runs and not when it loads: the same 100 gives 200
  // before this line and 300 after it, without another load.
  options->child("modOptions").child("quick_study").set("experience", 3);
  EXPECT_EQ(hook(Hook::ExpGain, {table()}, 100)[0], 300);

  auto save = table();
  // The save has to be adopted before the event, because the mod's handler writes the visited map
  // into the save's modData.
  loader->adoptSave(save);
  bench.runtime.emit(Event::MapEntered, table({{"mapId", "HOME_TOWN"}}));
  EXPECT_EQ(save->get("modData")["quick_study"]["maps"]["HOME_TOWN"], true);
}

TEST_F(ModsTest, WithoutModsNothingIsClaimed) {
  ModLinks links = defaults();
  // The game's own records go in through the same registries as those of mods, with "base" named
  // as their source.
  links.builtIns = [](Registries& registries, Table& data) {
    creatures::Growth::registerInto(Ref<Table>(&data),
                                    [&](std::string_view id, const Value& curve) { registries["growth_rates"].add(id, curve, "base"); });
  };
  load(links);
  EXPECT_THAT(loaded(), IsEmpty());
  // Goes through the hooks by number, so a new one placed before Count is tested without a change
  // here.
  for (int hook = 0; hook < int(Hook::Count); ++hook) EXPECT_FALSE(bench.runtime.wantsHook(Hook(hook)));
  EXPECT_EQ(data->get("growth_rates")["FAST"]["numerator"], 4);  // the game's own records are still there
}

// All the broken mods are loaded together with one that works, so this also shows that none of
// them stops the others.
TEST_F(ModsTest, BrokenModsCostThemselvesAndOneLine) {
  struct Case {
    const char *id, *manifest, *script, *expected;
  };
  static constexpr const char* GOOD = R"({"api": 3})";
  static constexpr Case CASES[] = {
      {"a", "{\"id\": \"a\",\n\"api\" 3}", "", "manifest.json cannot be read: no JSON in line 2"},
      {"b", "[1]", "", "does not say for which 'api'"},
      {"c", "{}", "", "does not say for which 'api'"},
      {"d", R"({"api": 4})", "", "was made for mod interface 4, this program offers 3"},
      {"e", R"({"id": "no way", "api": 3})", "", "its id may hold letters"},
      {"f", R"({"id": "fameChecker", "api": 3})", "", "keeps for itself"},
      {"g", R"({"id": "my_daycare", "api": 3})", "", "keeps for itself"},
      {"h", R"({"api": 3, "targets": ["gen2", "brakken"]})", "", "was not made for"},
      {"r", R"({"api": 3, "targets": ["torvan"]})", "", "was made for no game: 'torvan' is none"},
      {"s", R"({"api": 3, "targets": "gen1"})", "", "its 'targets' must be a list, [\"gen1\"]"},
      {"i", R"({"api": 3, "main": "other.lua"})", "", "has no file 'other.lua'"},
      {"j", R"({"api": 3, "main": "../a/main.lua"})", "", "has no file"},
      {"k", GOOD, "x x", "k/main.lua:2: syntax error"},
      {"l", GOOD, "mod.hooks.wrap('exp.gain', print) mod.registries.moves.patch('TACKLE', { power = 1 }) mod.exports.x = 1 error('late')",
       "l/main.lua:2: late"},
      {"m", GOOD, "mod.data.moves.TACKLE.power = 1", "can be changed once all mods are loaded"},
      {"n", GOOD, "mod.hooks.wrap('exp.gain')", "argument 2 must be a function"},
      {"o", GOOD, "mod.save = {}", "ModHandle.save cannot be a table"},
      {"p", GOOD, "mod.id = '../../o'", "ModHandle.id cannot be a string"},
      {"q", GOOD, "mod.edition = '..'", "ModHandle.edition cannot be a string"},
  };
  for (const Case& c : CASES) add(c.id, c.script, c.manifest);
  // The filler alone is as long as the limit, and the JSON around it takes the manifest over it.
  // Apart from its size it could be read, so the size is what it is refused for.
  add("y", "", R"({"api": 3, "x": ")" + std::string(budget::MOD_MANIFEST, '0') + R"("})");
  // Two wrong names and one right one. The wrong calls are reported but do not end the script, so
  // this mod stays loaded and still costs two lines.
  add("z", "mod.hooks.wrap('no.such', print) mod.hooks.wrap('map.entered', print) mod.events.on('map.entered', function() end)");
  load();
  auto lines = errors();
  for (const Case& c : CASES) EXPECT_THAT(lines, testing::Contains(HasSubstr(c.expected))) << c.id;
  EXPECT_THAT(lines, testing::Contains("z/main.lua:2: there is no hook 'no.such'"));
  EXPECT_THAT(lines, testing::Contains("z/main.lua:2: 'map.entered' is an event: mod.events.on"));
  EXPECT_THAT(lines, testing::Contains("y: manifest.json is too large"));
  // One line for each of the 19 cases, one for "y" and two for "z" make 22. A mod that reported
  // its failure twice would show here.
  EXPECT_EQ(lines.size(), std::size(CASES) + 3);
  for (const std::string& line : lines) EXPECT_NE(line.find(": "), line.npos);
  EXPECT_THAT(loaded(), ElementsAre("z"));
  // Mod "l" had wrapped this hook, set the power to 1 and exported a value before its script
  // failed. All of that must be gone: the hook is free, the power is 35 again, and the one entry
  // in the exports belongs to "z".
  EXPECT_FALSE(bench.runtime.wantsHook(Hook::ExpGain));
  EXPECT_EQ(data->get("moves")["TACKLE"]["power"], 35);
  EXPECT_EQ(loader->exports->size(), 1);
  for (const InstalledMod& mod : findMods(files)) {
    if (mod.id != "r") continue;
    // An empty refusal means that the mod may run. The last argument stands for the player's
    // insistence: with it, the unknown target that kept "r" out during the load no longer counts.
    EXPECT_EQ(refusal(mod, bench.versions.active(), true), "");  // a slip, but the player insists
  }
}

TEST_F(ModsTest, HandlersOfEveryKindMayFail) {
  // One function fails in five roles: around a hook before next, around a hook after next, on an
  // event, as the effect of a move and as a migration. The export is not called.
  add("bad", R"(
    local function fail() error("oops") end
    mod.hooks.wrap("exp.gain", fail)
    mod.hooks.wrap("battle.crit", function(next, ...) next(...) fail() end)
    mod.events.on("game.ready", fail)
    mod.registries.move_effects.register("ODD", { run = fail })
    mod.migrations.add("1.0", fail)
    mod.exports.fail = fail)");
  load();
  // The wrapper fails before it calls next, and the call still yields the 7 it would have had
  // without the mod.
  EXPECT_EQ(hook(Hook::ExpGain, {table()}, 7)[0], 7);
  // Here next has already run when the wrapper fails; its result is what counts.
  EXPECT_EQ(hook(Hook::BattleCrit, {table()}, true)[0], true);
  bench.runtime.emit(Event::GameReady, table());
  // An effect is run through the runtime, which reports the error and answers false.
  EXPECT_FALSE(bench.runtime.run(data->get("move_effects")["ODD"]["run"], {}));
  // A migration is called directly, so its error reaches the caller as an exception and adds no
  // line. That is why five failures leave four lines.
  EXPECT_THROW(loader->migrations->get("bad")[1]["apply"].function()->call({}), std::runtime_error);
  EXPECT_THAT(errors(), ElementsAre("bad: exp.gain: bad/main.lua:3: oops", "bad: battle.crit: bad/main.lua:3: oops",
                                    "bad: game.ready: bad/main.lua:3: oops", "bad/main.lua:3: oops"));
}

TEST_F(ModsTest, LiveRecordsKeepTheirIdentityThroughAHook) {
  add("picky",
      "mod.hooks.wrap('battle.enemy_action', function(next, battle) local action = next(battle); battle.seen = action; return action end)");
  load();
  auto battle = table(), action = table({{"id", "TACKLE"}});
  // The action goes into Lua and comes back as the value it was, and what the script wrote to
  // battle.seen is found in the game's own table. A copy made on the way in would lose that write.
  EXPECT_EQ(hook(Hook::BattleEnemyAction, {battle}, action)[0], action);
  EXPECT_EQ(battle->get("seen"), action);
}

TEST_F(ModsTest, TheLastModInLoadOrderWins) {
  // The first mod sets up the records the second one builds on: GUST with a power of 10, TACKLE
  // overridden, SEED with a number as its power.
  add("a", R"(
    local moves = mod.registries.moves
    moves.register("GUST", { power = 10, pover = 20 })
    moves.override("TACKLE", { power = 1 })
    moves.register("SEED", { power = 1 })
    mod.registries.songs.register("HUM", { address = 1 })
    mod.registries.songs.register("WHISTLE", { file = "whistle.ogg" })
    mod.exports.shared = function() return moves.get("GUST").power end)");
  // The assert shows that a mod sees, while its script runs, what the mods before it have
  // registered. The calls after it mix valid changes with ones that must be refused, and a refusal
  // does not end the script.
  add("b", R"(
    local moves = mod.registries.moves
    assert(moves.get("GUST").power == 10 and moves.get("TACKLE").power == 1)
    moves.patch("GUST", { power = 20, anim = { wind = true } })
    moves.register("GUST", {})
    moves.register(7, {})
    moves.patch("NOPE", {})
    mod.registries.tokens.register("X", {})
    mod.registries.strings.register("HELLO", "x")
    mod.registries.strings.override("HELLO", "SALUT")
    moves.patch("SEED", { power = "2" })
    moves:patch("Gust", {}))");
  load();
  EXPECT_EQ(data->get("moves")["TACKLE"]["power"], 1);
  // An override replaces the whole record. The new one has a power and nothing else, so the type
  // is gone; a patch would have kept it.
  EXPECT_EQ(data->get("moves")["TACKLE"]["type"], Value());
  // The function of "a" looks GUST up when it is called, after the load, and so finds the 20
  // patched in by "b" instead of its own 10.
  EXPECT_EQ(call("a", "shared"), 20);
  // A fault found in a finished record is charged to the mod that changed it last. GUST comes from
  // "a", but the line reported below is that of the patch in "b".
  EXPECT_TRUE(loader->registries()["moves"].blame("GUST", "it blows nobody away"));
  EXPECT_EQ(data->get("strings")["HELLO"], "SALUT");
  EXPECT_THAT(Logger::history(), testing::Contains(HasSubstr("[a] a/main.lua:4: moves 'GUST': no record had a field 'pover' before")));
  // A field that is new to a registry is not always worth a warning: "pover" among the moves is,
  // "file" among the songs is not.
  EXPECT_THAT(Logger::history(), testing::Not(testing::Contains(HasSubstr("songs 'WHISTLE'"))));
  EXPECT_THAT(Logger::history(), testing::Contains(HasSubstr("[b] b/main.lua:12: moves 'SEED': its 'power' was a number before")));
  // In the order in which they are merged; each names its line.
  EXPECT_THAT(
      errors(),
      ElementsAre("b/main.lua:7: moves: an id must be a text, not 7", "b/main.lua:6: moves: 'GUST' exists already; use override or patch",
                  "b/main.lua:8: moves: there is no 'NOPE' to patch",
                  "b/main.lua:13: moves: there is no 'Gust' to patch; it is written 'GUST'", "b/main.lua:10: strings: takes only override",
                  "b/main.lua:9: tokens: has no place in games of generation 1", "b/main.lua:5: it blows nobody away"));
}

// Animations of moves lie together, in one table among others.
TEST_F(ModsTest, AMoveOfAModMayLookLikeAnother) {
  // The registry has one name in both generations, but the animations lie in
  // battle_anims.moveAnims in the first and in gen2BattleAnims.moves in the second.
  for (const auto& [generation, home, moves] : {std::tuple(1, "battle_anims", "moveAnims"), {2, "gen2BattleAnims", "moves"}}) {
    const Value looks = table();
    const auto dataset = table({{home, table({{moves, table({{"GUST", looks}})}})}});
    Registries registries(bench.runtime, dataset, generation);
    // What get returns can be added under another name as it is, and it has to land beside GUST in
    // the nested table.
    registries["battle_anims"].add("BREEZE", registries["battle_anims"].get("GUST"), "mod");
    EXPECT_EQ(dataset->get(home)[moves]["BREEZE"], looks) << generation;
  }
}

TEST_F(ModsTest, EachGenerationKeepsItsTablesWhereItLooksForThem) {
  struct Case {
    const char* registry;
    // Indexed by the generation minus one.
    const char* places[3];  // null: refused
  };
  // The names follow no single pattern, which is why they are all written out: balls lie in
  // gen2Balls in generation 2, but under the plain name again in generation 3.
  for (const Case& c : {Case{"move_effects", {"move_effects", "gen2MoveEffects", "gen3MoveEffects"}},
                        {"statuses", {"statuses", "gen2Statuses", "gen3Statuses"}},
                        {"ai_classes", {"ai_classes", "gen2AiClasses", "gen3AiClasses"}},
                        {"balls", {"balls", "gen2Balls", "balls"}},
                        {"held_items", {nullptr, "gen2HeldItems", nullptr}},
                        {"growth_rates", {"growth_rates", "growth_rates", nullptr}},
                        {"tokens", {nullptr, "tokens", nullptr}}})
    for (int generation = 1; generation <= 3; ++generation) {
      auto dataset = table();
      Registries registries(bench.runtime, dataset, generation);
      Value record = table();
      const char* place = c.places[generation - 1];
      // When a registry has no place in this generation, add returns none instead of a record.
      EXPECT_EQ(registries[c.registry].add("X", record, "mod").isNone(), !place) << c.registry << generation;
      // A refused record may not leave an empty table behind, and neither may setting up the
      // registries.
      EXPECT_EQ(dataset->size(), place ? 1u : 0u) << c.registry << generation;
      if (place) {
        EXPECT_EQ(dataset->get(place)["X"], record) << c.registry << generation;
      }
    }
}

TEST_F(ModsTest, RegistriesWithRulesOfTheirOwn) {
  files.files["mods/a/theme.ogg"] = "…";
  // The ids in type_chart have two forms: "ICE>FIRE" is a matchup of attacker and defender,
  // "SOUND" without the arrow is a type.
  add("a", R"(
    local r = mod.registries
    r.moves.patch("TACKLE", { tags = { "a", "b" }, anim = { loop = true } })
    r.type_chart.patch("WATER>FIRE", { multiplier = 10 })
    r.type_chart.register("ICE>FIRE", { multiplier = 5 })
    r.type_chart.register("SOUND", { name = "SOUND", category = "special" })
    r.songs.register("Theme", { file = "theme.ogg", loopFile = "elsewhere.ogg" })
    r.battle_sprite_scales.register("one", { path = "x.png", scale = 2 })
    r.map_scripts.register("HOME_TOWN", { talk = { A = 1 } }))");
  add("b", R"(
    mod.registries.battle_sprite_scales.register("two", { path = "x.png", scale = 3 })
    mod.registries.map_scripts.register("HOME_TOWN", { talk = { B = 1 } })
    mod.exports.late = function() mod.data.moves.TACKLE.power = 99; return mod.registries.moves.register("LATE", { power = 5 }) end)");
  auto own = [](Registries& registries, Table&) {
    // FIRE is in the data already, and this record under another name must not replace it.
    registries["type_chart"].add("FIRE", table({{"name", "other"}}), "base");
    registries["rulesets"].add("plain", table({{"randMin", 217}}), "base");
  };
  auto given = defaults();
  given.builtIns = own;
  load(given);
  EXPECT_THAT(errors(), IsEmpty());
  Value tackle = data->get("moves")["TACKLE"], chart = data->get("type_chart");
  EXPECT_EQ(tackle["tags"].table()->size(), 2);
  // A patch goes into nested tables: anim gets its loop and keeps the speed it had.
  EXPECT_EQ(tackle["anim"]["speed"], 1);
  EXPECT_EQ(tackle["anim"]["loop"], true);
  EXPECT_EQ(chart["types"]["FIRE"]["name"], "FIRE");  // the cartridge's own record stays
  EXPECT_EQ(chart["types"]["SOUND"]["category"], "special");
  // The patched matchup stays where it was with its new multiplier of 10, and the new one comes
  // last. The row of FIRE in between is untouched.
  EXPECT_THAT(texts(chart["matchups"], "attacker"), ElementsAre("WATER", "FIRE", "ICE"));
  EXPECT_THAT(texts(chart["matchups"], "multiplier"), ElementsAre("10", "5", "5"));
  EXPECT_EQ(data->get("audio")["_owners"]["songs"]["Theme"], "a");
  // A file that lies in the mod's folder gets the path of that folder in front. There is no
  // elsewhere.ogg there, so that name stays as it was written.
  EXPECT_EQ(data->get("audio")["songs"]["Theme"]["file"], "mods/a/theme.ogg");
  EXPECT_EQ(data->get("audio")["songs"]["Theme"]["loopFile"], "elsewhere.ogg");
  // The two ids name the same picture, and one entry is left: here the path decides and not the
  // id.
  EXPECT_EQ(data->get("battle_sprite_scales").table()->size(), 1);
  // Scripts for a map add up. The second mod registers the same map without a refusal, and both
  // records are kept in load order.
  EXPECT_THAT(texts(data->get("map_scripts")["HOME_TOWN"], "modId"), ElementsAre("a", "b"));
  EXPECT_EQ(data->get("rulesets")["plain"]["randMin"], 217);
  // Once the load is over, a mod may write to the data, and what it registers is there when the
  // call returns. The record fetched above shows the 99 as well, since it is the same table.
  Value late = call("b", "late");  // at once
  EXPECT_EQ(late, data->get("moves")["LATE"]);
  EXPECT_EQ(tackle["power"], 99);
}

TEST_F(ModsTest, ThePlanDecidesAndCartsMayFixOptions) {
  for (const char* id : {"a", "b", "c"})
    add(id,
        "mod.options.define { { key = 'k', type = 'toggle', default = false }, { key = 'odd' } } "
        "mod.exports.k = function() return mod.options.get('k') end");
  // The player's stored choice is the same for both mods, so the difference further down can only
  // come from the plan.
  options->child("modOptions").child("a").set("k", "player");
  options->child("modOptions").child("b").set("k", "player");
  auto given = defaults();
  // The plan says which mods run, in which order, and with what option values. Its second list
  // holds the mods that stay out, with the reason to report.
  given.plan = [](const LoadMode& mode, const Table& installed) -> save::ModPlan {
    EXPECT_EQ(installed.get(1)["id"], "a");
    if (mode.cartId == "broken") throw std::runtime_error("unreadable options");
    auto shipped = table({{"k", "cart"}});
    return {{{"b", shipped, true}, {"a", shipped, false}, {"gone", nullptr}}, {{"c", "c is installed as 1.0, this cart needs 2"}}};
  };
  load(given);
  // The order is that of the plan, not that of the folders. A planned mod that is not installed
  // costs one line and stops nothing.
  EXPECT_THAT(loaded(), ElementsAre("b", "a"));
  // Both entries ship the value "cart". The true in the entry of "b" puts it above the player's
  // choice; the false in that of "a" leaves the player's in force.
  EXPECT_EQ(call("b", "k"), "cart");
  EXPECT_EQ(call("a", "k"), "player");
  EXPECT_THAT(errors(),
              testing::IsSupersetOf({std::string("gone: is not installed"), std::string("c is installed as 1.0, this cart needs 2")}));
  Value rows = loader->installed();
  EXPECT_EQ(rows[1]["enabled"], true);
  EXPECT_EQ(rows[1]["version"], "1.0");

  load(given, {"disableAll"});
  EXPECT_THAT(loaded(), IsEmpty());
  // The second field is the id of the cart, for which the plan above throws. That costs the
  // session its mods and one line, but the exception does not leave the load.
  load(given, {"", "broken"});
  EXPECT_THAT(errors(), ElementsAre("base: mods failed to load, continuing without them: unreadable options"));
}

TEST_F(ModsTest, ForcedModsRunWhereTheyWereNotMadeFor) {
  add("second", "mod.exports.where = mod.edition .. mod.generation", R"({"api": 3, "targets": ["gen2"]})");
  // The consent is stored for one edition, here the one that is running. It is of generation 1,
  // while the mod names gen2 as its target.
  save::setModForced(*options, "second", true, "tobrin");
  load();
  EXPECT_EQ(loader->exports->get("second")["where"], "tobrin1");
  save::setModForced(*options, "second", false, "tobrin");
  load();
  EXPECT_THAT(errors(), ElementsAre(HasSubstr("second: was not made for")));
  // The second edition is of generation 2, so the mod runs there without being forced.
  bench.versions.set("ostrel");
  load();
  EXPECT_EQ(loader->exports->get("second")["where"], "ostrel2");
}

TEST_F(ModsTest, WhatTheProgramBringsForOtherGamesIsNotListedInThisOne) {
  add("diorama", "", R"({"api": 3, "native": true, "targets": ["gen2"]})");
  natives["diorama"] = [](ModHandle&) {};
  load();
  // A player's mod with the wrong target is reported, as the test before shows. One that comes
  // with the program is passed over without a line and is missing from the list too.
  EXPECT_THAT(errors(), IsEmpty());
  EXPECT_EQ(loader->installed()->length(), 0);
  bench.versions.set("ostrel");
  load();
  EXPECT_EQ(loader->installed()->length(), 1);
}

TEST_F(ModsTest, ArchivesAreReadInPlace) {
  files.files["mods/packed.zip"] = "the archive";
  // A path with ":/" leads into the archive. The mod lies one folder deep in it, and that folder
  // need not be named like the mod's id.
  files.files["mods/packed.zip:/packed-1.0/manifest.json"] = R"({"id": "packed", "api": 3})";
  // This script returns a function that takes the handle, where the other tests use the global
  // mod.
  files.files["mods/packed.zip:/packed-1.0/main.lua"] = "return function(mod) mod.exports.text = mod.read('a/b.txt') end";
  files.files["mods/packed.zip:/packed-1.0/a/b.txt"] = "inside";
  // Registered under the id the archive claims; the test fails if it is ever called.
  natives["packed"] = [](ModHandle&) { FAIL() << "a player's archive is never native"; };
  load();
  EXPECT_THAT(errors(), IsEmpty());
  EXPECT_EQ(loader->exports->get("packed")["text"], "inside");
  // A SHA-256 has 32 bytes, which are 64 hexadecimal digits.
  EXPECT_EQ(loader->installed()->get(1)["archiveSha256"].text().size(), 64);
}

TEST_F(ModsTest, WhatModsKeepStaysInTheirOwnFolders) {
  // The paths in the list climb out, start at the root, have an empty part, use a drive and a
  // backslash, are empty or end in ".tmp". All are refused for writing as well as for reading, by
  // a plain false or nil and not by an error.
  add("keeper", R"(
    mod.exports.run = function()
      assert(mod.cache.write("a/b.txt", "one") and mod.cache.read("a/b.txt") == "one")
      assert(mod.storage.write("note", "two") and mod.storage.read("note") == "two" and mod.storage.list()[1] == "note")
      for _, path in ipairs { "../keeper/a", "/a", "a//b", "a/../../b", "C:\\a", "", "a.tmp" } do
        assert(not mod.cache.write(path, "x") and not mod.storage.write(path, "x") and mod.cache.read(path) == nil, path)
        assert(mod.read(path) == nil)
      end
      return mod.storage.remove("note")
    end
    mod.exports.read = function() return mod.storage.read("note") end
    mod.exports.write = function() return mod.storage.write("note", "new") end)");
  load();
  EXPECT_EQ(call("keeper", "run"), true);
  auto& disk = bench.persistence.files;
  // Compared as a whole: the note was removed again, and none of the refused paths has left a file
  // anywhere.
  EXPECT_EQ(disk, (tests::MemoryFs::Files{{"mod_cache/keeper/a/b.txt", "one"}}));

  // Wherever the program stops while a text is replaced, the old or the new one is there.
  disk["mod_storage/tobrin/run1/keeper/note"] = "old text";
  std::vector<tests::MemoryFs::Files> moments;
  // From here on the file system keeps a copy of its whole contents for the moments of the write,
  // until the pointer is taken away again.
  bench.persistence.moments = &moments;
  EXPECT_EQ(call("keeper", "write"), true);
  bench.persistence.moments = nullptr;
  std::set<std::string> seen;
  for (const auto& moment : moments) {
    // Each copy becomes the disk as the next start of the program would find it, and the mod
    // itself has to read it.
    disk = moment;
    seen.insert(toText(call("keeper", "read")));
  }
  // Both texts must turn up, and nothing else: a half-written or missing note would add a third
  // entry.
  EXPECT_EQ(seen, (std::set<std::string>{"new", "old text"}));
  // Without a playthrough there is no storage to read from, and the mod gets nil.
  playthrough.clear();
  EXPECT_EQ(call("keeper", "read"), Value());
}

TEST_F(ModsTest, TheSaveHoldsWhatModsStoreAsFarAsItCan) {
  // The 40 rounds make just 41 tables, but as each holds the one before twice, there are 2 to the
  // power of 40 ways down to the innermost. Anything that follows them all would not come to an
  // end, so the size has to be limited. The ring is a table that contains itself.
  add("m", R"(
    mod.save.early = 1
    mod.exports.fill = function()
      local save, layers = mod.save, { 1 }
      for i = 1, 40 do layers = { layers, layers } end
      save.good, save.f, save.inf = { deep = { 1, 2 } }, print, 1 / 0
      save.mixed = { ok = true, game = mod }
      save.huge = layers
      save.ring = {}
      save.ring.ring = save.ring
      mod.exports.save.player.trick = print
    end)");
  load();
  auto save = table({{"modData", table({{"fameChecker", table({{"x", 1}})}})}, {"player", table({{"name", "ANN"}})}});
  // Gives the script the whole save, so that it can hide a function outside its own part, in the
  // player's record.
  loader->exports->get("m").table()->set("save", save);
  // The mod stored "early" before there was a save, and with true that value moves into the
  // adopted one. The adoption at the end goes without it, and there modData stays empty.
  loader->adoptSave(save, true);
  EXPECT_EQ(save->get("modData")["m"]["early"], 1);
  call("m", "fill");
  // Has to come before encoding: it takes out the functions, records and other values that a save
  // cannot hold.
  loader->cleanSave();
  Value kept = save->get("modData")["m"];
  // What can be saved is kept around what cannot: "mixed" loses its record but not its "ok", and
  // the ring stays as an empty table.
  EXPECT_TRUE(deepEqual(
      kept, table({{"early", 1}, {"good", table({{"deep", list({1, 2})}})}, {"mixed", table({{"ok", true}})}, {"ring", table()}})));
  EXPECT_THAT(errors(), testing::IsSupersetOf({std::string("m: save.f cannot be saved: it is a function"),
                                               std::string("m: save.inf cannot be saved: it is no finite number"),
                                               std::string("m: save.mixed.game cannot be saved: it is a record"),
                                               std::string("m: save.huge cannot be saved: it is too large")}));
  // Cleaning covers the whole save and not just modData: the function hidden in the player's
  // record is gone too.
  EXPECT_TRUE(deepEqual(save->get("player"), table({{"name", "ANN"}})));
  EXPECT_TRUE(SaveSerializer::encode(save));
  auto written = table({{"flags", table({{"f", function([](Args) { return Results(); })}, {"g", true}})}});
  // With an argument, that table is cleaned instead of the adopted save.
  loader->cleanSave(written);
  EXPECT_TRUE(deepEqual(written->get("flags"), table({{"g", true}})));
  EXPECT_TRUE(SaveSerializer::encode(written));
  auto next = table();
  loader->adoptSave(next);
  EXPECT_EQ(next->get("modData").table()->size(), 0);
}

TEST_F(ModsTest, PicturesOfModsStandInForTheGames) {
  // Two mods bring the same generated picture, and one brings a picture that the third mod will
  // name.
  files.files["mods/a/assets/generated/x.png"] = files.files["mods/b/assets/generated/x.png"] = files.files["mods/a/assets/y.png"] = "png";
  add("a", "");
  // The pixels take four bytes each, so 1 by 2 needs the 8 bytes given here. The second call has
  // the right 4 bytes for its size, which leaves its path as the reason to fail.
  add("b",
      "mod.exports.make = function() mod.derive('assets/generated/new.png', { width = 1, height = 2, rgba = ('\\xff'):rep(8) }) end "
      "mod.exports.bad = function() mod.derive('../x.png', { width = 1, height = 1, rgba = 'abcd' }) end");
  add("c",
      "mod.registries.kivvet.register('MOSS', { spriteFront = 'assets/y.png', spriteBack = 'assets/z.png', "
      "learnset = { { level = 1, move = 'TACKLE' }, { level = 2, move = 'TAKCLE' } } })");
  load();
  // References are checked once all mods are in: y.png is found although another mod brings it,
  // while the missing picture and the misspelt move are reported with the line of the register
  // call.
  EXPECT_THAT(errors(), ElementsAre("c/main.lua:2: kivvet 'MOSS': there is no picture 'assets/z.png'",
                                    "c/main.lua:2: kivvet 'MOSS': there is no move 'TAKCLE'"));
  // For a picture that two mods bring, the later one in load order wins.
  EXPECT_EQ(loader->findAsset("assets/generated/x.png"), "mods/b/assets/generated/x.png");
  EXPECT_EQ(loader->findAsset("assets/y.png"), "mods/a/assets/y.png");
  EXPECT_EQ(loader->findAsset("assets/generated/new.png"), std::nullopt);
  call("b", "make");
  // A derived picture is found from the moment it is made. It is kept apart from the mod's folder,
  // and its path there has lost the leading "assets".
  EXPECT_EQ(loader->findAsset("assets/generated/new.png"), "save/mod-derived/b/generated/new.png");
  EXPECT_EQ(host::ImageData::decode(files.files["save/mod-derived/b/generated/new.png"])->height(), 2);
  EXPECT_THROW(call("b", "bad"), std::runtime_error);
  // The third mod names pictures but brings none, so it is not listed.
  EXPECT_THAT(loader->overrides(), ElementsAre("a", "b"));
}

TEST_F(ModsTest, ModsDrawWhereTheyMayAndLeaveNoTrace) {
  auto window = host::Window::open("mods", {.width = 32, .height = 16}, host::Window::Driver::Offscreen).value();
  host::Graphics& g = *window->graphics();
  files.files["mods/m/dot.png"] = host::ImageData(2, 2, {0, 0, 255}).encodePng();
  // The hook draws, then leaves behind a changed colour and a target of its own, and fails. The
  // checks below show that none of this reaches the drawing that follows.
  add("m", R"(
    local dot
    mod.hooks.wrap("render.hud", function(next, game, shown)
      local g = mod.graphics
      g.draw(shown.canvas, 24, 8)
      dot = dot or g.image("dot.png")
      g.color(1, 0, 0)
      g.rectangle(0, 0, 4, 4)
      g.color()
      g.saved(function() g.translate(10, 0) g.draw(dot, 0, 0, { sx = 2, sy = 2 }) end)
      for _ = 1, 40 do g.canvas(2048, 2048) end  -- as nobody holds them, each makes room for the next
      g.target(g.canvas(8, 8))
      g.color(0, 1, 0)
      error("on the way")
    end)
    mod.exports.outside = function() mod.graphics.color(1, 0, 0) end
    mod.exports.dot = function() return dot end)");
  g.clear({0, 0, 0, 1});
  g.rectangle(true, {0, 0, 1, 1});
  // Measured after a first drawing and before the load; the last line of the test must come back
  // to this number.
  size_t before = g.stats().textureBytes;
  auto given = defaults();
  given.graphics = &g;
  load(given);
  auto lent = make<host::Picture>();
  lent->show(g.newImage(host::ImageData(2, 2, {255, 255, 0})));
  hook(Hook::RenderHud, {table(), table({{"canvas", lent}})}, {});
  // The script had switched to a canvas of 8 by 8 when it failed; drawing must go to the window
  // again.
  EXPECT_FALSE(g.target());
  g.rectangle(true, {20, 0, 2, 2});
  host::ImageData frame = g.capture();
  EXPECT_EQ(frame.at(3, 3), (host::Pixel{255, 0, 0}));
  // The blue dot of 2 by 2 is doubled and moved by 10, so it covers 10 to 13 across and 0 to 3
  // down. This is its last corner, which shows both the scale and the shift.
  EXPECT_EQ(frame.at(13, 3), (host::Pixel{0, 0, 255}));
  // Drawn after the hook without setting a colour. White means that the green the script had left
  // is gone.
  EXPECT_EQ(frame.at(20, 0), (host::Pixel{255, 255, 255}));
  // The lent picture of 2 by 2 was drawn at 24, 8, so this is its last corner.
  EXPECT_EQ(frame.at(25, 9), (host::Pixel{255, 255, 0}));
  // A mod may draw while a drawing hook runs, and not from any other call.
  EXPECT_THROW(call("m", "outside"), std::runtime_error);
  Value dot = call("m", "dot");
  EXPECT_EQ(dot["width"], 2);
  bench.runtime.reset();
  loader->endSession();
  // The lent surface belongs to the test, so the end of the session leaves it alone and it is
  // released here. The dot is the mod's: its texture must be gone by now although a value still
  // refers to it.
  lent->surface->release();
  EXPECT_EQ(g.stats().textureBytes, before);
}

TEST_F(ModsTest, PressedButtonsAreLetGoWithTheMod) {
  add("m", "mod.exports.press = function() return mod.input.press('a') end mod.exports.tap = function() mod.input.tap('b') end");
  load();
  // Two presses of one button are two separate holds, each with a value of its own.
  Value first = call("m", "press"), second = call("m", "press");
  EXPECT_FALSE(first == second);
  call("m", "tap");
  // A tap lasts a single step: afterwards the button counts as pressed in this step but is no
  // longer down, while the held one stays down.
  bench.input->step();
  EXPECT_TRUE(bench.input->isDown("a"));
  EXPECT_TRUE(bench.input->wasPressed("b"));
  EXPECT_FALSE(bench.input->isDown("b"));
  // Ends both holds on the button, although the mod has released neither.
  loader->releaseModInput();
  EXPECT_FALSE(bench.input->isDown("a"));
}

TEST_F(ModsTest, WhatTheOwnerLendsIsLookedUpOnceItIsThere) {
  add("m",
      "mod.exports.get = function() return mod.world and mod.world.name, mod.service('missing') end assert(not mod.battle and not "
      "mod.graphics)");
  int asked = 0;
  // Empty at first, as long as the owner has no world; the lambda below refers to this variable
  // and sees it change.
  Value world;
  auto given = defaults();
  given.findService = [&](std::string_view name, const std::string& mod) {
    EXPECT_EQ(mod, "m");
    return name == "world" ? (++asked, world) : Value();
  };
  load(given);
  EXPECT_EQ(call("m", "get"), Value());
  world = table({{"name", "field"}});
  EXPECT_EQ(call("m", "get"), "field");
  EXPECT_EQ(call("m", "get"), "field");
  // A failed lookup is not remembered, a successful one is: the first call asks in vain, the
  // second asks and finds, and the third asks no more.
  EXPECT_EQ(asked, 2);
}

// One mod of native code claims every hook there is.
TEST_F(ModsTest, NativeModsStandBehindTheSameHandle) {
  add("native", "error('the script of a native mod is not run')");
  std::string heard;
  natives["native"] = [&](ModHandle& mod) {
    // The wrapper adds 1 to the first result of next and returns the number of arguments as a
    // second. A 5 with two arguments must therefore come out as 6 and 2, whichever hook it is.
    for (int hook = 0; hook < int(Hook::Count); ++hook)
      mod.wrap(Hook(hook), [](events::Next next, Args a) { return Results(next(a)[0].number() + 1, a.size()); });
    for (int event = 0; event < int(Event::Count); ++event) mod.on(Event(event), [&](const Value& payload) { heard += toText(payload); });
    mod.defineOptions(list({table({{"key", "level"}, {"type", "toggle"}, {"default", true}})}));
    mod.published->set("level", mod.option("level"));
  };
  load();
  EXPECT_THAT(errors(), IsEmpty());
  for (int i = 0; i < int(Hook::Count); ++i) {
    Results results = hook(Hook(i), {Value(), 2}, 5);
    EXPECT_EQ(results[0], 6);
    EXPECT_EQ(results[1], 2);
  }
  for (int i = 0; i < int(Event::Count); ++i) bench.runtime.emit(Event(i), "x");
  // The payload is one letter, so the length of the text is the number of events that arrived.
  EXPECT_EQ(heard.size(), size_t(Event::Count));
  EXPECT_EQ(loader->exports->get("native")["level"], true);
}

TEST_F(ModsTest, WhatADeveloperTypesIsAModsOwnWorld) {
  load();
  // One after the other in the same session: the global set by the first line is read by the
  // second, as 35 + 1. A line that yields no value is echoed after ">", otherwise the value is
  // shown. The libraries that reach the system are nil, and an endless loop is stopped. The
  // answers are compared by their beginning.
  for (const auto& [line, answer] : {std::pair("strong = data.moves.TACKLE.power + 1", "[info] > strong"),
                                     {"strong", "[info] 36"},
                                     {"data.moves.TACKLE.anim", "[info] {speed = 1}"},
                                     {"mod.registries.moves.patch('TACKLE', {power = 90}).power", "[info] 90"},
                                     {"mod.events.on('map.entered', print)", "[info] > mod"},
                                     {"io or os or load or debug", "[info] nil"},
                                     {"1 +", "[error] console:1: "},
                                     {"while true do end", "[error] ran too long"}}) {
    loader->runTyped(line);
    EXPECT_THAT(Logger::history().back(), testing::StartsWith(answer));
  }
  // What is typed works on the running game, without another load.
  EXPECT_EQ(data->get("moves")["TACKLE"]["power"], 90);
  EXPECT_TRUE(bench.runtime.wants(events::Event::MapEntered));
  // The handler that was typed in goes with the session, like those of a mod.
  loader->endSession();
  EXPECT_FALSE(bench.runtime.wants(events::Event::MapEntered));
}

TEST_F(ModsTest, NothingOfAModIsAliveAfterItsSession) {
  // Leaves three things in the game's hands: a closure, the handle itself and the function of a
  // registered move. The game still holds them when the session ends.
  add("m", R"(
    mod.hooks.wrap("exp.gain", function(next, ...) return next(...) end)
    mod.events.on("game.ready", function(event) event.game.kept = { f = function() return mod end, mod = mod } end)
    mod.registries.moves.register("ODD", { run = function() return mod.data end }))");
  load();
  auto game = table();
  bench.runtime.emit(Event::GameReady, table({{"game", game}}));
  // Fetched while the mod is alive, so that the checks below use real leftovers and not something
  // looked up afterwards.
  Value run = data->get("moves")["ODD"]["run"], kept = game->get("kept");
  Value info = kept["mod"]["log"]["info"];
  // First the runtime lets go of hooks and events, then the loader ends the mods behind them.
  bench.runtime.reset();
  loader->endSession();
  // Nothing is left in use, although the values above still point to things of the mod.
  EXPECT_EQ(loader->memoryUse(), 0);
  // The leftovers answer in three ways: a run through the runtime gives false, a direct call
  // throws, and reading a field of the handle gives an empty value.
  EXPECT_FALSE(bench.runtime.run(run, {}));
  EXPECT_THROW(info.function()->call({}), std::runtime_error);
  EXPECT_THROW(kept["f"].function()->call({}), std::runtime_error);
  EXPECT_EQ(kept["mod"]["save"], Value());
  EXPECT_FALSE(bench.runtime.wantsHook(Hook::ExpGain));
  EXPECT_THAT(loaded(), IsEmpty());
}

TEST_F(ModsTest, PlatformHooksWrapTheUpdateAndTheWayBack) {
  auto owner = make<Owner>();
  // Without mods the time passes unchanged, so the owner stands at 1, and the way back returns
  // what its function says.
  PlatformHooks::update(bench.runtime, *owner, 1);
  EXPECT_FALSE(PlatformHooks::quitToLauncher(bench.runtime, [] { return false; }));
  add("m", R"(
    mod.hooks.wrap("core.update", function(next, game, dt) if dt < 5 then next(game, dt * 2) end end)
    mod.hooks.wrap("core.quit_to_launcher", function(next) return not next() end))");
  load();
  PlatformHooks::update(bench.runtime, *owner, 1);
  PlatformHooks::update(bench.runtime, *owner, 5);
  // The 1 from before the load, plus 1 doubled by the mod, makes 3. The update with 5 adds
  // nothing, because there the wrapper does not call next.
  EXPECT_EQ(owner->time, 3);
  // The function says false, and the wrapper turns that into true.
  EXPECT_TRUE(PlatformHooks::quitToLauncher(bench.runtime, [] { return false; }));
}

}  // namespace mods
