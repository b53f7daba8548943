// Mods in a whole running edition of each family.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "gen3/battle/battle.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle_anims/routines.hpp"
#include "gen3/creatures/compat.hpp"
#include "gen3/creatures/field_moves.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/items/evolution.hpp"

namespace gen3 {

using testing::HasSubstr;

// Runs whole editions with small Lua mods and checks what the mods change, what is reported about
// them, and that the game goes on. A test first writes mods into a temporary save folder with
// add() or addFolder(); begin() then boots an edition, which loads them, and starts a new game.
// stand() puts the player on a map, which also raises the event in which most of these mods place
// their characters. errors() gathers what the loader has noted, and an empty text means that no
// mod has gone wrong.
struct ModsPlay : OwnerTest {
  std::string folder = (std::filesystem::temp_directory_path() / "tarnwick-mods-XXXXXX").string();
  std::unique_ptr<host::Host> host;

  ModsPlay() {
    // Replaces the six X in folder with letters of its own, so the path is only valid from here on
    // and the host has to be started after it.
    mkdtemp(folder.data());
    host = std::move(*host::Host::start({.display = host::HostOptions::Display::None, .audio = false, .files = {.saveFolder = folder}}));
    machine = host.get();
  }
  // Scripts let go of the game first, then the game goes, then the host it runs on, and the folder
  // last, when nobody uses its files any more.
  ~ModsPlay() override {
    end();
    game = nullptr;
    host = nullptr;
    host::NativeFiles::removeTree(folder);
  }

  // Takes effect with the next begin(). Adding the same id again overwrites the script, which lets
  // a test try one mod with many contents.
  void add(const std::string& id, const std::string& script) {
    ASSERT_TRUE(host->files().createFolder("mods/" + id));
    ASSERT_TRUE(host->files().write("mods/" + id + "/manifest.json", R"({"api": 3, "version": "1.0", "targets": ["gen3"]})"));
    ASSERT_TRUE(host->files().write("mods/" + id + "/main.lua", script));
  }
  // Copies just the manifest and the main script. The path is relative to the folder the tests are
  // run from.
  void addFolder(const std::string& id, const std::string& from) {
    ASSERT_TRUE(host->files().createFolder("mods/" + id));
    for (const char* name : {"/manifest.json", "/main.lua"}) {
      std::stringstream text;
      text << std::ifstream(from + name).rdbuf();
      ASSERT_TRUE(host->files().write("mods/" + id + name, text.str()));
    }
  }
  // One line for each error, wherever it was noted. Without a loader the text is empty too.
  std::string errors() const {
    std::string all;
    if (game->loader)
      for (const auto& [place, error] : *game->loader->status->get("errors").table()) all += toText(error["message"]) + "\n";
    return all;
  }

  Field& field() { return *Field::of(*game); }
  void end() {  // as the shell does: scripts may hold references that would keep the game alive
    if (game) game->reset();
  }
  // The game before it is ended first, so a test can call this once for each edition. The 60
  // frames let the new game get going before the test acts.
  void begin(const std::string& edition) {
    SCOPED_TRACE(edition);
    end();
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    frames(60);
  }
  // Loads the map directly instead of walking there, so the player stands at exactly this cell.
  // Loading the map he is already on enters it afresh.
  void stand(std::string_view map, int x, int y, std::string_view facing) {
    const std::string id = std::string(game->profile().map.enginePrefix) + std::string(map);
    ASSERT_TRUE(field().map->load(id, {.x = x, .y = y, .facing = facing}));
    settle();
  }
  // Waits for scripts and for open windows, at most 400 frames, so a talk that never ends fails
  // here instead of hanging.
  void settle() {
    for (int i = 0; i < 400 && (field().isLocked() || field().uiBusy()); ++i) frames(1);
    ASSERT_FALSE(field().isLocked());
  }
};

TEST_F(ModsPlay, TheTeaGardenModWorksInBothFamilies) {
  addFolder("tea_garden", "tests/play/tea_garden");
  for (const char* edition : {"brakken", "torvane"}) {
    begin(edition);
    ASSERT_EQ(errors(), "");
    EXPECT_EQ(game->kivvet->battleMove(33)["power"], 50);
    EXPECT_EQ(game->data->get("moves")["TACKLE"]["type"], "NORMAL");

    // The first talk brings two teas and the second brings none, so the count is 2 both times. As
    // stand() loads the map anew in between, the mod has to remember its gift in the session and
    // not in the character.
    for (int tea : {2, 2}) {  // she gives it only once
      stand("HOME_TOWN", 10, 9, "down");
      ASSERT_TRUE(field().objects->at(10, 10));
      press("a");
      EXPECT_TRUE(field().isLocked());
      readUntil([&] { return !field().isLocked() && !field().uiBusy(); });
      EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, "MINT_TEA"), tea);
    }
    EXPECT_TRUE(game->session->modData->get("tea_garden")["maps"][game->session->map].truthy());

    Party::giveDez(*game, *game->session, 7, 30);
    const Ref<Creature> dez = Creature::at(*game->session->party, 1, game->kivvet);
    // A creature in full health has no use for it either. The refused tea must not be used up: of
    // the two, one is left after the use that works.
    EXPECT_FALSE(game->itemUse->useField("MINT_TEA", 1).ok);  // no creature is asleep
    dez->hp = 1;
    const Used used = game->itemUse->useField("MINT_TEA", 1);
    EXPECT_TRUE(used.ok);
    EXPECT_THAT(used.text, HasSubstr("better"));
    // One tea restores 15 points: 1 becomes 16 here, and the last one makes it 31 further down.
    EXPECT_EQ(dez->hp, 16);
    EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, "MINT_TEA"), 1);

    // The item exists only through the mod, so the save has to keep it under its name and find it
    // again on loading.
    ASSERT_TRUE(game->saveGame());
    game->returnToTitle();
    resume();
    settle();
    EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, "MINT_TEA"), 1);
    ASSERT_TRUE(game->screens.push(*game, "bag_menu", table()));  // and once more by pressing buttons
    // Presses buttons through the menus until the last tea is gone from the bag.
    readUntil([&] { return !Bag::has(*game->itemsData, *game->session->bag, "MINT_TEA"); });
    EXPECT_EQ(Creature::at(*game->session->party, 1, game->kivvet)->hp, 31);
    EXPECT_EQ(errors(), "");
  }
}

TEST_F(ModsPlay, MistakesInTalkScriptsAreReported) {
  // The talk has to go on past its mistakes. Nothing sets the flag NEVER, so the jump to 'nowhere'
  // is not taken, yet it is reported. Then one potion is given, and the jump to "end" skips the
  // five after it.
  add("slips", R"(return function(mod)
    mod.registries.map_scripts.register("HOME_TOWN", {talk = {TEXT_ANA = {
      {"give_item", "TONICC", 1}, {"check_flag", "NEVER"}, {"jump_if_true", "nowhere"},
      {"give_item", "POTION", 1}, {"jump", "end"}, {"give_item", "POTION", 5},
    }}})
    mod.events.on("map.entered", function(event)
      if event.mapId:find("HOME_TOWN$") then
        mod.world.addCharacter {name = "ANA", sprite = "GIRL", x = 10, y = 10, facing = "down", text = "TEXT_ANA"}
      end
    end)
  end)");
  begin("torvane");
  stand("HOME_TOWN", 10, 9, "down");
  // Counted beforehand, so that potions from the start of the game do not matter.
  const int potions = Bag::get(*game->itemsData, *game->session->bag, "POTION");
  press("a");
  readUntil([&] { return !field().isLocked() && !field().uiBusy(); });
  EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, "TONICC"), 0);
  EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, "POTION"), potions + 1);
  EXPECT_THAT(errors(), HasSubstr("slips: a talk gives a 'TONICC', which is no item"));
  EXPECT_THAT(errors(), HasSubstr("slips: a talk jumps to 'nowhere', which is no label of it"));
}

TEST_F(ModsPlay, ChangedRegistriesReachTheRules) {
  // A patch changes the fields it names and keeps the others. byLevel is fetched before EVO_LEVEL
  // is patched: the new check falls back on it, and fetching it inside would make the check call
  // itself. The name of the map whose encounters are replaced is exported, since it is just the
  // first one found. TACKLE gets its power inside the event, which is a change made after loading.
  add("records", R"(return function(mod)
    local all = mod.registries
    assert(mod.data.gen3Sprites.GIRL and mod.data.gen3Songs.MUS_HOME_TOWN)
    local before = all.kivvet.get("DEZ_007")
    assert(before.types[1] and before.baseStats.attack > 0 and before.learnset[1].move == "TACKLE")
    all.kivvet.patch("DEZ_007", {
      name = "TOASTIE", types = {"FIRE", "DRAGON"}, baseStats = {hp = 99}, catchRate = 3,
      learnset = {{level = 1, move = "POUND"}}, evolutions = {{method = "MOONLIGHT", species = "DEZ_008"}},
    })
    all.evolution_methods.register("MOONLIGHT", {
      check = function(game, dez, row, trigger) return trigger.kind == "levelup" and row.species == "DEZ_008" end,
    })
    local byLevel = all.evolution_methods.get("EVO_LEVEL").check
    all.evolution_methods.patch("EVO_LEVEL", {
      check = function(game, dez, row, trigger) return dez.level == 6 or byLevel(game, dez, row, trigger) end,
    })
    all.moves.patch("TACKLE", {type = "GHOST"})
    all.trainers.patch("KITE_BOY_PIP", {party = {{species = "DEZ_001", level = 7, item = "POTION", moves = {"TACKLE"}}}})
    all.type_chart.patch("ROCK", {name = "PEBBLE", category = "special"})
    all.type_chart.register("WATER>FIRE", {multiplier = 5})
    all.text.override("gText_WontHaveEffect", "No, thanks.")
    all.strings.override("You have no room\nfor this!", "FULL")
    local map = next(mod.data.encounters)
    local creatures = all.encounters.get(map)
    creatures = {land = {rate = 20, slots = {{species = "DEZ_013", minLevel = 5, maxLevel = 5}}}}
    all.encounters.override(map, creatures)
    mod.exports.map = map
    mod.events.on("map.entered", function(event)
      all.moves.patch("TACKLE", {power = 77})
      mod.data.gen3Scripts["own"] = {{"set_flag", "MET"}, {"end"}}
      if not event.mapId:find("HOME_TOWN") then return end
      mod.world.removeCharacter("GONE")
      mod.world.addCharacter {name = "GONE", sprite = "GIRL", x = 9, y = 9, text = "Bye."}
      mod.world.addCharacter {name = "CLERK", sprite = "GIRL", x = 10, y = 10, scriptKey = "own"}
      mod.world.addCharacter {name = "USHER", sprite = "GIRL", x = 11, y = 9, text = "TEXT_USHER"}
      assert(mod.world.removeCharacter("GONE"))
    end)
    local board = {isOpaque = true}
    function board:update() if mod.game.input:wasPressed("b") then mod.game.stack:pop() end end
    function board:draw() mod.graphics.text("NO HERBS TODAY", 8, 8) end
    mod.registries.screens.register("BOARD", function() return board end)
    mod.registries.map_scripts.register("HOME_TOWN", {talk = {TEXT_USHER = {
      {"emote", "USHER"}, {"move_player", "left", 1}, {"push_screen", "BOARD"}, {"set_flag", "SEEN"}, {"warp", "HOME_TOWN", 12, 9},
    }}})
  end)");
  // A window is needed because the mod's own screen is drawn further down.
  open();
  begin("torvane");
  ASSERT_EQ(errors(), "");
  const Kivvet& kivvet = *game->kivvet;
  EXPECT_EQ(kivvet.name(7), "TOASTIE");
  // The numbers of FIRE and DRAGON: the rules work with numbers where the mod writes names.
  EXPECT_EQ(kivvet.types(7), (std::array{10, 16}));
  EXPECT_EQ(kivvet.stats(7)["hp"], 99);
  EXPECT_EQ(kivvet.speciesMeta(7)["catchRate"], 3);
  EXPECT_EQ(kivvet.tables.typeNames->get(5), "PEBBLE");
  EXPECT_EQ(game->data->get("type_chart")["types"]["ROCK"]["category"], "special");
  // The learnset is replaced as a whole: even at level 50 the first move is 1, POUND, and not the
  // TACKLE it used to start with.
  EXPECT_EQ(kivvet.movesAtLevel(7, 50).moves->get(1), 1);
  EXPECT_EQ(kivvet.battleMove(33)["type"], 7);
  EXPECT_EQ(kivvet.battleMove(33)["power"], 77);  // changed while the game runs
  Party::giveDez(*game, *game->session, 7, 5);
  // The mod's own method asks for nothing but a level up, so level 5 is enough to become species
  // 8.
  EXPECT_EQ(Evolution(*game).levelTarget(*Creature::at(*game->session->party, 1, game->kivvet)).species, 8);
  // Level 6 passes by the patched check alone and level 50 by the one it falls back on. Level 7
  // passes neither, which shows that the patch has not opened the way for every level.
  for (auto [level, grows] : {std::pair{5, false}, {6, true}, {7, false}, {50, true}}) {
    const auto dez = Party::make(kivvet, game->rng, 1, level, {});
    EXPECT_EQ(bool(Evolution(*game).levelTarget(*dez)), grows) << level;
  }
  // The party written with names arrives as numbers: POTION is 13 and TACKLE is 33.
  const Value foe = game->trainers->foeFromId(1)->get("party")[1];
  EXPECT_EQ(foe["species"], 1);
  EXPECT_EQ(foe["item"], 13);
  EXPECT_EQ(foe["moves"][1], 33);
  EXPECT_EQ(game->itemUse->wontHaveEffect(), "No, thanks.");
  const Value map = game->loader->exports->get("records")["map"];
  EXPECT_EQ(field().encounters->tableFor(map.text())["land"]["slots"][1]["species"], 13);

  stand("HOME_TOWN", 10, 9, "down");
  // The event adds GONE to this cell and removes it again before it ends, so the cell is free.
  EXPECT_FALSE(field().objects->at(9, 9));
  // The clerk at 10, 10 has a scriptKey instead of a text and runs the rows the mod put into
  // gen3Scripts.
  press("a");
  settle();
  EXPECT_TRUE(game->session->flags->get("MET").is(true));
  stand("HOME_TOWN", 10, 9, "right");
  press("a");
  // The usher's talk moves the player from 10 to 9 and then opens the board. It must wait there,
  // so SEEN is not set until the board is closed.
  readUntil([&] { return game->stack->top() && game->stack->top()->screenId == "BOARD"; });
  // Runs the draw function of the board, whose mistakes would turn up in errors() at the end.
  game->draw();
  EXPECT_EQ(game->player->cellX, 9);
  EXPECT_FALSE(game->session->flags->get("SEEN").truthy());
  // The board closes itself on this button. The talk then goes on with its flag and the warp to
  // 12, 9.
  press("b");
  readUntil([&] { return game->player->cellX == 12; });
  settle();
  EXPECT_TRUE(game->session->flags->get("SEEN").truthy());
  EXPECT_EQ(errors(), "");
}

// Every event and hook outside of battles is raised in a short play.
TEST_F(ModsPlay, EachHookAndEventIsHeard) {
  static constexpr const char* EVENTS[] = {"game.ready",          "save.created",         "save.loading",     "save.loaded",
                                           "save.writing",        "map.entered",          "kivvet.level_up",  "kivvet.evolved",
                                           "egg.hatched",         "breeding.egg_created", "world.interacted", "world.blacked_out",
                                           "world.block_replaced"};
  static constexpr const char* HOOKS[] = {"core.logic_speed",      "input.step",        "input.key",      "input.gamepad",
                                          "input.wheel",           "input.pointer",     "save.write",     "render.viewport",
                                          "render.zones",          "render.letterbox",  "render.compose", "render.output_enabled",
                                          "render.output",         "render.hud",        "render.window",  "encounter.roll",
                                          "encounter.species",     "encounter.fishing", "item.use",       "evolution.check",
                                          "world.interact",        "world.talk_to",     "world.talk",     "fieldmove.eligibility",
                                          "breeding.compatibility"};
  // Each handler puts its own name into the exports, where the test can read it. The hooks pass on
  // to the next one, so the game behaves as it would without the mod; only render.output_enabled
  // answers by itself, with true.
  std::string script = "return function(mod)\nlocal heard = mod.exports\n";
  for (const char* name : EVENTS) script += "mod.events.on('" + std::string(name) + "', function() heard['" + name + "'] = true end)\n";
  for (const char* name : HOOKS)
    script += "mod.hooks.wrap('" + std::string(name) + "', function(next, ...) heard['" + name + "'] = true " +
              (std::string_view(name) == "render.output_enabled" ? "return true" : "return next(...)") + " end)\n";
  add("ears", script + R"(
    mod.events.on("map.entered", function(event)
      if not event.mapId:find("HOME_TOWN") then return end
      mod.world.addCharacter {name = "LISTENER", sprite = "GIRL", x = 10, y = 10, text = "Speak up!"}
    end)
  end)");
  // The render hooks need something to draw on, so the window is opened before the game begins.
  open();
  begin("brakken");
  // One event for each of the four input hooks: key, pad, wheel and pointer.
  for (const host::Event& event :
       {host::Event::key("x"), host::Event::pad("a"), host::Event::wheel(1), host::Event::mouse(host::Event::Kind::MousePressed, 5, 5)})
    game->handle(event);
  frames(20);
  game->draw();
  stand("HOME_TOWN", 10, 9, "down");
  press("a");
  readUntil([&] { return !field().isLocked() && !field().uiBusy(); });

  Gen3Session& session = *game->session;
  Party::giveDez(*game, session, 1, 15);
  const Ref<Creature> dez = Creature::at(*session.party, 1, game->kivvet);
  // From level 15 the candy makes level 16, which raises the events for the item and the level.
  // The evolution that this level allows is then applied by hand.
  game->itemUse->useField("RARE_CANDY", 1);
  const Evolution evolution(*game);
  EXPECT_TRUE(evolution.apply(dez, evolution.levelTarget(*dez).species));

  Breeding& breeding = field().daycare->breeding;
  const Ref<Creature> egg = breeding.createEgg(7, false);
  // The egg gets a place in the party before it hatches, and the hatched creature serves as the
  // second parent below.
  Party::place(session, egg, *game->kivvet);
  breeding.hatchDez(egg);
  const Ref<Table> couple = table();
  Daycare::setDez(couple, 1, dez);
  Daycare::setDez(couple, 2, egg);
  // The answers of this call and of the next one do not matter, only that their hooks are heard.
  breeding.compatibility(couple, true);
  FieldMoves::partyMoveUser(*game, "CUT");

  field().setMetatile(3, 3, 1, false);
  field().encounters->rollFishing(session.map, 0, 0, 0);
  // The first map with land encounters is enough, and the loop ends after it.
  for (const auto& [map, creatures] : *game->data->get("gen3Encounters").table()) {
    if (!creatures["land"].isTable()) continue;
    ASSERT_TRUE(field().map->load(map.text(), {.x = 1, .y = 1, .facing = "down"}));
    const Collision& cells = *field().collision;
    // Encounters come by chance, and a species is chosen only once a roll succeeds, so every land
    // cell gets 20 steps. The index runs row by row: on a map 20 cells wide, 45 is the cell 5, 2.
    for (int i = 0; i < cells.width() * cells.height(); ++i)
      if (field().encounters->terrainAt(i % cells.width(), i / cells.width()) == "land")
        for (int step = 0; step < 20; ++step) field().encounters->onStep(i % cells.width(), i / cells.width());
    break;
  }
  field().travel->respawnAtHeal({});
  ASSERT_TRUE(game->saveGame());
  // Leaving for the title and resuming raises the events for loading; the save just written is the
  // one that is loaded.
  game->returnToTitle();
  resume();

  const Value heard = game->loader->exports->get("ears");
  for (std::span<const char* const> names : {std::span<const char* const>(EVENTS), {HOOKS}})
    for (const char* name : names) EXPECT_TRUE(heard[name].truthy()) << name;
  EXPECT_EQ(errors(), "");
}

// Each wrong line is reported with its mod, and the tables of the rules stay valid.
TEST_F(ModsPlay, NonsenseIsReportedAndNothingElse) {
  // line is Lua that follows "all.", and complaint is a part of the message it must cause.
  struct Row {
    const char *line, *complaint;
  };
  static constexpr Row ROWS[] = {
      {"moves.patch('TACKLE', {power = 'strong'})", "power must be a number"},
      {"moves.register('MOONWALK', {power = 5})", "no such move"},
      {"moves.override('POUND', 5)", "must be a table"},
      {"kivvet.patch('DEZ_007', {types = {'CHEESE'}})", "no type 'CHEESE'"},
      {"kivvet.patch('DEZ_008', {baseStats = 'high'})", "baseStats must be a table"},
      {"kivvet.patch('DEZ_009', {evolutions = {{method = 'EVO_LEVEL', level = 5, species = 'DRAGONFLY'}}})", "'DRAGONFLY' to become"},
      {"trainers.patch('KITE_BOY_PIP', {party = {}})", "a party needs somebody"},
      {"encounters.override('NOWHERE', {land = {}})", "no such map"},
      {"text.override('gText_WontHaveEffect', 12)", "must be a text"},
      {"maps.patch('HOME_TOWN', {})", "no place in games of generation 3"},
      {"type_chart.register('FIRE>CHEESE', {multiplier = 20})", "no such type"},
      {"type_chart.patch('FIRE', {category = 'loud'})", "physical or special"},
  };
  std::string script = "return function(mod)\nlocal all = mod.registries\n";
  // All lines stand in one function and run one after another. A wrong line must therefore be
  // noted without stopping the script, or the complaints of the lines after it would be missing.
  for (const Row& row : ROWS) script += "all." + std::string(row.line) + "\n";
  add("nonsense", script + "end");
  // These mistakes happen while the game runs. An error in a hook must fall back on the game's own
  // way, and the endless loop has to be broken off from outside. In the event, the talker is added
  // after two characters that cannot be, so a failed addCharacter must not end the handler.
  add("stumbles", R"(return function(mod)
    local moves = mod.registries
    moves.item_effects.register("crash", {needsTarget = true, use = function() error("spilt") end})
    moves.items.patch("POTION", {modEffect = "crash"})
    mod.hooks.wrap("encounter.species", function() return {species = "NOBODY", level = "many"} end)
    mod.hooks.wrap("world.talk", function(next) error("mute") end)
    mod.hooks.wrap("core.logic_speed", function() while true do end end)
    mod.events.on("map.entered", function()
      mod.world.addCharacter {name = "GHOST", sprite = "NO_SUCH", x = 1, y = 1}
      mod.world.addCharacter {name = "FAR", sprite = "GIRL", x = 1000, y = 1}
      mod.world.addCharacter {name = "TALKER", sprite = "GIRL", x = 10, y = 10, text = "Still here."}
      mod.world.warpTo("ATLANTIS", 1, 1)
      error("lost")
    end)
  end)");
  begin("brakken");
  stand("HOME_TOWN", 10, 9, "down");
  press("a");
  // The hook for talks has just failed with "mute", and the character speaks all the same.
  EXPECT_TRUE(game->messageBox->isOpen());
  readUntil([&] { return !field().isLocked() && !field().uiBusy(); });
  Party::giveDez(*game, *game->session, 7, 30);
  // With one point left a potion would help, so the refusal below comes from the crash in the
  // mod's effect. The potion must then stay in the bag.
  Creature::at(*game->session->party, 1, game->kivvet)->hp = 1;
  Bag::add(*game->itemsData, *game->session->bag, "POTION");
  EXPECT_FALSE(game->itemUse->useField("POTION", 1).ok);
  EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, "POTION"), 1);

  const std::string said = errors();
  for (const Row& row : ROWS) EXPECT_THAT(said, HasSubstr(row.complaint)) << row.line;
  for (const char* part : {"spilt", "mute", "lost", "NO_SUCH", "FAR", "ATLANTIS"}) EXPECT_THAT(said, HasSubstr(part));
  // What was refused has left no trace: TACKLE has its own power, species 8 the stats of the
  // game's data, and the trainer both of his creatures.
  EXPECT_EQ(game->kivvet->battleMove(33)["power"], 35);
  EXPECT_EQ(game->kivvet->stats(8)["hp"], game->data->get("gen3Kivvet")["stats"].table()->get(8)["hp"]);
  EXPECT_EQ(game->trainers->info(1)->partySize, 2);
}

// A mod may answer a hook with anything: the player can still walk, talk and save.
TEST_F(ModsPlay, AnyAnswerIsSurvived) {
  // Pieces of Lua that are put after "return": nothing, wrong types, two values at once, a number
  // far out of range, one that is not a number, and tables that look almost right.
  static constexpr const char* ANSWERS[] = {"nil",
                                            "false",
                                            "'x', 'y'",
                                            "-1, -1",
                                            "1e300",
                                            "0/0",
                                            "{}, {}",
                                            "{species = 1e9, level = -5}",
                                            "function() end",
                                            "{species = 7, level = 5, moves = 'all', ivs = 3, item = {}}"};
  std::string hooks;
  for (const char* name :
       {"core.logic_speed", "input.step", "encounter.roll", "encounter.species", "encounter.fishing", "item.use", "evolution.check",
        "fieldmove.eligibility", "breeding.compatibility", "render.zones", "render.viewport", "render.compose", "world.talk_to"})
    hooks += "mod.hooks.wrap('" + std::string(name) + "', function() return ANSWER end)\n";
  open();
  for (const char* answer : ANSWERS) {
    SCOPED_TRACE(answer);
    std::string script = hooks;
    // Ends because no answer contains the word it replaces.
    for (size_t at; (at = script.find("ANSWER")) != script.npos;) script.replace(at, 6, answer);
    // The same mod is written over for each answer, and begin() boots the game again to load it.
    add("oracle", "return function(mod)\n" + script + "end");
    begin("brakken");
    Gen3Session& session = *game->session;
    Party::giveDez(*game, session, 1, 20);
    const Ref<Creature> dez = Creature::at(*session.party, 1, game->kivvet);
    game->itemUse->useField("RARE_CANDY", 1);
    Evolution(*game).levelTarget(*dez);
    FieldMoves::partyMoveUser(*game, "CUT");
    const Ref<Table> couple = table();
    Daycare::setDez(couple, 1, dez);
    // The same creature twice is good enough, as only the call itself has to get through.
    Daycare::setDez(couple, 2, dez);
    field().daycare->breeding.compatibility(couple, true);
    for (const auto& [map, creatures] : *game->data->get("gen3Encounters").table()) {
      ASSERT_TRUE(field().map->load(map.text(), {.x = 1, .y = 1, .facing = "down"}));
      // The 400 cells are walked as a square of 20 by 20 whatever the size of the map, so on a
      // small map some of them lie outside.
      for (int cell = 0; cell < 400; ++cell)
        if (const auto wild = field().encounters->onStep(cell % 20, cell / 20)) {
          // An encounter may or may not come of such an answer. If one does, it must be a species
          // that exists, at a level above 0.
          EXPECT_TRUE(game->kivvet->name(wild->species)) << wild->species;
          EXPECT_GT(wild->level, 0);
        }
      field().encounters->rollFishing(map.text(), 2, 0, 0);
    }
    stand("HOME_TOWN", 10, 9, "down");
    game->draw();
    const int x = game->player->cellX;
    // Held for 60 frames, with 30 more to finish the last step. The exact cell is left open, since
    // the answers may change the speed.
    input->sourcePress("left", "test");
    frames(60);
    input->sourceRelease("left", "test");
    frames(30);
    EXPECT_LT(game->player->cellX, x);
    EXPECT_TRUE(game->saveGame());
  }
}

// The guide's chapter on battles, word for word.
TEST_F(ModsPlay, WetFeetInBothFamilies) {
  auto textOf = [](const char* path) {
    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
  };
  // The script of the mod has to stand in the guide as it is, so a change to one needs the same
  // change in the other.
  EXPECT_THAT(textOf("docs/modding.md"), HasSubstr(textOf("tests/play/wet_feet/main.lua")));
  addFolder("wet_feet", "tests/play/wet_feet");
  // Borrows the effect of another move, so that HARDEN raises attack by two stages.
  add("brave", R"(return function(mod)
    mod.registries.move_effects.register("brave", {kind = "primary", run = function(context) return context:swordsDance() end})
    mod.registries.moves.patch("HARDEN", {effect = "brave"})
  end)");
  for (const char* edition : {"torvane", "garrith"}) {
    begin(edition);
    ASSERT_EQ(errors(), "");
    constexpr int TACKLE = 33, GROWL = 45, POTION = 13;
    // Makes a new creature on each call, with the same personality, so both sides start out equal.
    // GROWL is in slot 1 and TACKLE in slot 2.
    auto dez = [&] {
      return Creature::from(table({{"species", 7}, {"level", 50}, {"personality", 1}, {"moves", list({GROWL, TACKLE})}}), game->kivvet);
    };
    // One battle runs to its end at once; its rules then serve another one, step by step.
    ASSERT_TRUE(game->battle->start({.playerParty = list({dez()}), .foe = dez(), .wild = true, .headless = true, .fade = false}));
    const Ref<Gen3BattleState> state = make<Gen3BattleState>();
    Gen3BattleState& st = *state;
    // The rules, mods included, are taken over from the battle that has just ended. They are in
    // place before setUpBattle() fills in the two sides.
    st.env = game->battle->state()->env;
    st.rng = &game->rng.main;
    st.session = game->session;
    setUpBattle(st, {.playerParty = list({dez()}), .foe = dez(), .wild = true});
    Adapter adapter(st);
    Gen3Battler &own = *st.at(0), &foe = *st.at(1);
    // The status may take several tries, so GROWL is repeated until it sticks, at most 50 times.
    for (int i = 0; i < 50 && !foe.modStatus; ++i) resolveMove(own, &foe, GROWL, 1, adapter);
    EXPECT_EQ(foe.modStatus, "wet");
    EXPECT_EQ(mod_battle::label(st, foe), "WET");
    const int hp = Adapter::hp(&foe);
    for (int i = 0; i < 2; ++i) mod_battle::residual(adapter, foe);
    // The harm grows with each turn: 2 points, then 4, which makes 6 in all.
    EXPECT_EQ(Adapter::hp(&foe), hp - 2 - 4);
    EXPECT_THAT(adapter.events[adapter.events.size() - 2].text, HasSubstr("is cold"));

    // The drop in speed may also take many tries. The foe is healed before each one, or the
    // tackles would knock it out first.
    for (int i = 0; i < 50 && !foe.stages->speed; ++i) {
      foe.dez->hp = foe.dez->maxHp;
      foe.fainted = false;
      resolveMove(own, &foe, TACKLE, 2, adapter);
    }
    EXPECT_EQ(foe.stages->speed, -1);

    const MoveResolution brave = resolveMove(own, &foe, game->kivvet->moveNumber("HARDEN").value(), 1, adapter);
    EXPECT_EQ(own.stages->attack, 2);
    // The mod's effect runs inside the move, which must not announce itself a second time.
    EXPECT_EQ(std::ranges::count(brave.events, BattleEvent::Kind::Move, &BattleEvent::kind), 1) << "shown once";

    // With this mod, a potion that is held works like leftovers.
    own.item = POTION;
    EXPECT_EQ(held::of(own, st).effect, held::LEFTOVERS);
    // The mod's choice of moves is meant for a trainer's class, so the battle is turned from a
    // wild one into one with a "bully". The answer 2 is the slot of TACKLE.
    st.wild = false;
    st.aiClass = "bully";
    EXPECT_EQ(mod_battle::aiBrainSlot(st, foe, own, {}), 2);
    EXPECT_EQ(errors(), "");
    // Let go before the next round, whose begin() resets the game that these rules belong to.
    st.drop();
  }
}

// The guide's example for animations: its rows run, and leave every battler in its place.
TEST_F(ModsPlay, GiveAMoveItsOwnAnimation) {
  addFolder("shooting_star", "tests/mods/animation");
  begin("brakken");
  ASSERT_EQ(errors(), "");
  const Gen3Compat compat(*game);
  const Ref<Table> script = mod_battle::animScript(game->data.get(), &compat, 33);
  ASSERT_TRUE(script);
  AnimNames names;
  addAnimations(names);
  // A fixed seed, so that the counts below come out the same each time.
  SeededRandom luck{1};
  AnimVm vm{names, luck};
  vm.launch(script, {});
  size_t most = 0;
  int frames = 0;
  // The limit of 999 ends the loop even if the animation never does; the check for fewer than 200
  // frames would then fail.
  for (; vm.active && frames < 999; ++frames) {
    vm.update();
    size_t stars = 0;
    // The list also holds sprites that are no longer active, so its size alone would count too
    // many.
    for (size_t i = 0; i < vm.sprites.size(); ++i) stars += vm.sprites[i].active;
    most = std::max(most, stars);
  }
  EXPECT_EQ(most, 3u);
  EXPECT_GT(frames, 50);
  EXPECT_LT(frames, 200);
  // The battler is back where it stood, without any offset left over from the animation.
  EXPECT_EQ(vm.present[1].ox, 0);
}

}  // namespace gen3
