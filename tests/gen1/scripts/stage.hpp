// A stage for map scripts: an overworld that does everything at once and writes it down, boxes that are read, and questions with prepared
// answers. Texts are not looked up: a box shows its label.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/ids/gen1_maps.hpp"
#include "gen1/battle/battle_state.hpp"
#include "gen1/bench.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/scripts/commands.hpp"
#include "gen1/scripts/scene.hpp"
#include "render/choice_box.hpp"
#include "render/list_menu.hpp"
#include "render/text_box.hpp"

namespace gen1 {

// Moves are made in one go and battles are decided without a fight, but a callback that comes with
// such a call is put into due. update() calls it later, so a command has returned before its end
// is reported.
struct RecordingOverworld final : Overworld {
  using Overworld::Overworld;

  std::vector<std::string> log;
  std::deque<Done> due;              // callbacks, one called in each step
  std::deque<std::string> outcomes;  // results of the next battles, "doll" among them; then "win"

  // Words and values are joined by single spaces. Tests compare these lines as they are, so
  // another format here would change their expectations.
  void note(std::string_view what, std::initializer_list<Value> details = {}) {
    std::string line(what);
    for (const Value& detail : details) line += " " + toText(detail);
    log.push_back(std::move(line));
  }
  static std::string who(const Actor& actor) { return actor.def ? std::string(actor.name()) : "player"; }

  // The old map's id has to be read before map is replaced, since onEnter gets it as the place
  // that was left; it is empty the first time. onEnter comes last, so scripts find the people in
  // place.
  void enter(std::string_view id, int x, int y, std::string_view facing) {
    std::string from = map ? map->id : "";
    map = base::make<Map>(core::MapGrid::load(game.dataset["maps"], game.dataset["tilesets"], id));
    if (!player) player = base::make<Actor>();
    player->place(x, y);
    player->facing = facing;
    npcs.clear();
    Value objects = map->def->get("objects");
    for (int i = 1; objects[i].isTable(); ++i) {
      objects[i].table()->set("index", i);
      // A toggle in the save wins over the object's own hidden mark, whichever way it points.
      Value toggle = game.save->get("objectToggles")[id][objects[i]["name"].text()];
      if (toggle.isNone() ? !objects[i]["hidden"].truthy() : toggle.truthy()) npcs.push_back(live(objects[i]));
    }
    scripts.onEnter(*this, {from, 0});
  }
  static Ref<Actor> live(const Value& def) {
    auto made = base::make<Actor>();
    made->def = def.table();
    made->place(def["x"].whole(), def["y"].whole());
    return made;
  }

  void update(double) override {
    runner->update();
    // emote is cleared before its callback runs, so the callback can start another one.
    if (emote && --emote->frames <= 0)
      if (auto done = std::exchange(emote, nullptr)->done) done();
    if (!due.empty()) {
      // Taken out of the queue first, because the callback may add to it. With one callback a
      // step, they run in the order in which they were queued.
      auto done = std::move(due.front());
      due.pop_front();
      if (done) done();
    }
    if (!runner->isRunning() && !pendingScripts.empty()) {
      auto next = pendingScripts.front();
      pendingScripts.erase(pendingScripts.begin());
      runner->run(next->script, next->options);
    }
  }

  void objectToggled(std::string_view name, bool shown) override {
    // Removed in either case, so showing someone who is already there does not put two of them on
    // the map.
    std::erase_if(npcs, [&](const Ref<Actor>& npc) { return npc->name() == name; });
    Value objects = map->def->get("objects");
    for (int i = 1; shown && objects[i].isTable(); ++i)
      if (objects[i]["name"] == name) npcs.push_back(live(objects[i]));
    note(shown ? "show" : "hide", {name});
  }
  void queueScript(Script script, RunOptions options) override {
    auto pending = base::make<PendingScript>();
    pending->script = std::move(script);
    pending->options = std::move(options);
    pendingScripts.push_back(pending);
  }
  // Goes the whole way at once and through anything: collide adds "tries" to the log and is not
  // checked against the map.
  void scriptMove(const Ref<Actor>& actor, std::string_view direction, int cells, Done done, bool collide) override {
    note(who(*actor) + (collide ? " tries" : ""), {direction, cells});
    core::Cell way = core::towards(direction, cells);
    actor->place(actor->cellX + way.x, actor->cellY + way.y);
    actor->facing = direction;
    due.push_back(std::move(done));
  }
  void marchInPlace(const Ref<Actor>& object) override { note(who(*object) + " marches"); }
  bool ledge = false;
  bool checkLedgeHop(std::string_view direction) override {
    if (ledge) note("hop", {direction});
    return ledge;
  }
  void startWarpTo(std::string_view id, int x, int y, std::string_view facing, Done arrive, bool keep) override {
    note(keep ? "warp with the song to" : "warp to", {id, x, y, facing});
    // id and facing are copied into strings, because the text behind the views may be gone by the
    // time this is called.
    due.push_back([this, id = std::string(id), x, y, facing = std::string(facing), arrive] {
      enter(id, x, y, facing);
      if (arrive) arrive();
    });
  }
  void takeWarp(const Value& warp) override { note("take warp to", {warp["destMap"]}); }
  void refreshStandingOnWarp() override { note("stands anew"); }
  void warpToHealPoint() override { note("home"); }
  // The map stays the same; a test that needs the floor below has to enter it.
  void fallThroughHole(std::string_view id, int x, int y, std::string_view) override { note("fall to", {id, x, y}); }
  void replaceBlock(int bx, int by, int block) override {
    note("block", {bx, by, block});
    map->setBlock(bx, by, block);
  }

  std::set<std::string> beaten;
  std::vector<Engagement> engagements;
  bool trainerDefeated(const Actor& object) override { return beaten.contains(who(object)); }
  void engageTrainer(const Ref<Actor>& object, Done done, Engagement engagement) override {
    EXPECT_FALSE(runner->isRunning());  // else a checkpoint could not keep the battle
    note("engage " + who(*object));
    engagements.push_back(std::move(engagement));
    due.push_back(std::move(done));
  }
  void offerGymTm(const Victory&, Done done) override {
    note("offer the machine");
    due.push_back(std::move(done));
  }
  Ref<BattleState> battle;           // the last one
  std::function<void()> asItStarts;  // called as a battle starts, to look at the map
  // The result is settled here, but onFinish is looked up in the later step, so whoever pushes the
  // battle can still set it afterwards. asItStarts sees the map before that result takes effect.
  // "doll" is no outcome of its own: it sets the escape mark and ends as "run".
  void pushBattle(const Ref<BattleState>& pushed, const Ref<Actor>&) override {
    battle = pushed;
    if (asItStarts) asItStarts();
    if (pushed->oppClass)
      note("battle", {*pushed->oppClass, *pushed->partyIndex});
    else
      note(pushed->demo ? "demonstration" : "battle", {pushed->enemy->dez->species, pushed->enemy->dez->level});
    std::string outcome = outcomes.empty() ? "win" : outcomes.front();
    if (!outcomes.empty()) outcomes.pop_front();
    if (outcome == "doll") {
      pushed->kivDollEscape = true;
      outcome = "run";
    }
    due.push_back([pushed, outcome] { pushed->onFinish(outcome, *pushed); });
  }
  void afterBattle(const std::string& outcome, BattleState&) override { note("after " + outcome); }
  void playTrainerMusic(std::string_view trainerClass) override { note("song of", {trainerClass}); }

  void showMapText(std::string_view text, const Ref<Actor>&, Done after) override {
    note("text", {text});
    due.push_back(std::move(after));
  }
  void badgeGuardCheck(std::string_view badge, std::string_view flag, Done done) override {
    note("guard", {badge, flag});
    due.push_back(std::move(done));
  }
  void interact() override {}
  void talkTo(const Ref<Actor>&) override {}
  void useFieldItem(std::string_view) override {}
  void fieldMove(std::string_view, const Ref<creatures::Creature>&) override {}
  void captureSave(Table&) override {}
  bool restoreBattleContinuation(const Ref<BattleState>&, const Value&) override { return false; }
  void spawnFollower() override { note("follower comes"); }
  void followerMakeWay() override { note("follower makes way"); }
};

// Any other screen: it answers in its first step.
struct AnsweringScreen final : core::ScreenState {
  RECORD(AnsweringScreen)
  core::Game* game = nullptr;
  Value done, answer;
  void update(double) override {
    // Leaving the stack may drop the last reference to this screen, while done and answer are
    // still needed. It leaves before the call, so that a screen opened by the callback comes to
    // lie on what was underneath.
    Ref<ScreenState> kept(this);
    core::leave(*game->stack, this);
    if (done.isFunction()) done.function()->call(std::array<Value, 1>{answer});
  }
};

// Maps, species and items are added first, then a map is entered, and then talk() or run() plays a
// script to its end. Prepared answers and keys are used up in order and stay for the next talk if
// they were not needed.
struct Stage : tests::Gen1Bench {
  Ref<RecordingOverworld> ow;
  std::deque<bool> answers;                    // to the next questions; then yes
  std::deque<const char*> keys;                // for menus; then "a"
  std::map<std::string, Value> screenAnswers;  // by screen id

  // Labels are longer than a line, so the box is wide.
  static constexpr const char* ROWS = R"(return {
    tilesets = { FIELD = { collision = { {0,0,0,0}, {7,7,7,7} } } },
    kivvet = { MOSS = { name = "MOSS", dex = 1, types = {"GRASS"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 },
               growthRate = "GROWTH_MEDIUM_FAST", catchRate = 45, learnset = { {level=1,move="TACKLE"} } } },
    moves = { TACKLE = { id = "TACKLE", name = "TACKLE", pp = 35, type = "NORMAL" } },
    items = {}, text = {}, trainers = {}, text_pointers = {}, maps = {}, constants = {}, encounters = {},
    field = { theme = { textBox = { maxCols = 99 } } },
  })";

  explicit Stage(std::string_view edition = "tobrin") : Gen1Bench(ROWS) {
    versions.set(edition);
    game->options->set("textSpeed", 1);
    for (const char* species : {"STARTER_FIRE", "STARTER_WATER", "STARTER_GRASS", "FOLLOWER", "SLEEPER"}) addSpecies(species);
    // Creatures are made with values drawn from here. A long row of the same number keeps them
    // alike and lasts for tests that make a great many.
    for (int i = 0; i < 30000; ++i) chance.add({2});
    for (const char* id : {"DexEntryMenu", "NamingScreen", "PartyMenu", "Mart", "TradeExchange", "HallOfFame"}) addScreen(id);
    ow = base::make<RecordingOverworld>(*game);
    game->overworld = ow;
    game->stack->push(ow);
    render::Theme::of(*game).play = [this](std::string_view sound) {
      ow->note("sound", {sound});
      return render::SoundHandle();
    };
  }
  // The stack and the game refer to ow, and the bench outlives the members of Stage, so both let
  // go of it here.
  ~Stage() {
    game->stack->init();
    game->overworld = nullptr;
  }

  // A copy of MOSS under another name, with the same dex number. Without the copy the new name
  // would be written into MOSS itself.
  void addSpecies(std::string_view id) {
    auto row = deepCopy(game->dataset["kivvet"]["MOSS"]);
    row.table()->set("name", id);
    game->dataset["kivvet"].table()->set(id, row);
  }
  void addItem(std::string_view id, bool key = false) {
    game->dataset["items"].table()->set(id, table({{"name", id}, {"keyItem", key ? Value(true) : Value()}}));
  }
  void addTrainer(std::string_view id, int parties) {
    auto all = list();
    for (int i = 0; i < parties; ++i) all->append(list({table({{"species", "MOSS"}, {"level", 5}})}));
    game->dataset["trainers"].table()->set(id, table({{"id", id}, {"name", id}, {"parties", all}}));
  }
  struct Object {
    std::string_view name;
    int x = 0, y = 0;
    bool hidden = false;
  };
  // Each object gets TEXT_ and its name as its text label, which is what talk() searches for: ANN
  // answers to TEXT_ANN.
  void addMap(std::string_view id, std::vector<Object> objects = {}, int width = 20, int height = 20) {
    auto all = list();
    for (const Object& object : objects)
      all->append(table({{"name", object.name},
                         {"x", object.x},
                         {"y", object.y},
                         {"text", "TEXT_" + std::string(object.name)},
                         {"hidden", object.hidden ? Value(true) : Value()}}));
    game->dataset["maps"].table()->set(
        id, table({{"label", id}, {"tileset", "FIELD"}, {"width", width}, {"height", height}, {"blocks", list()}, {"objects", all}}));
  }
  void addScreen(const std::string& id) {
    game->screens.builtIn(
        id, {.make = [this, id](core::Game& owner, Args a) -> Ref<core::ScreenState> {
          auto screen = base::make<AnsweringScreen>();
          Value options = argument(a, 0);
          screen->game = &owner;
          screen->screenId = id;
          // Looked up as the screen opens, so a test may set the answer after the stage is built.
          screen->answer = screenAnswers[id];
          // Where the callback is found depends on the screen: the last argument if that is a
          // function, else onDone and then onSwitch of the first argument.
          screen->done = a.back().isFunction() ? a.back() : options["onDone"].isFunction() ? options["onDone"] : options["onSwitch"];
          ow->note("screen " + id);
          return screen;
        }});
  }
  Ref<creatures::Creature> join(std::string_view species, int level = 5) {
    auto made = Kivvet::make(game->data, species, level, chance);
    game->save->child("party").append(made);
    return made;
  }
  void fillBag() {
    // Twenty different kinds, one of each, beside whatever the bag already holds.
    for (int i = 0; i < 20; ++i) game->save->child("inventory").set(Value("THING" + std::to_string(i)), 1);
  }
  bool has(std::string_view flag) const { return game->save->get("flags")[flag].truthy(); }
  void set(std::string_view flag) { game->save->child("flags").set(flag, true); }
  // Reads the toggle alone, so an object that is visible by default and was never toggled gives
  // false.
  bool shown(std::string_view map, std::string_view object) const { return game->save->get("objectToggles")[map][object].truthy(); }

  void press(const char* button) {
    input->sourcePress(button, "test");
    input->sourceRelease(button, "test");
  }
  // Runs until nothing happens any more, reads boxes and answers questions. Returns what was done and said since the last call.
  std::vector<std::string> play() {
    // Three quiet steps in a row count as the end, so something that starts a step late is still
    // caught.
    for (int idle = 0, steps = 0, picks = 0; idle < 3; ++steps) {
      if (steps > 20000) {
        ADD_FAILURE() << "it does not end";
        break;
      }
      input->step();
      ++game->logicStep;
      game->stack->update(1 / 60.0);
      auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get());
      // A box stays for many steps but is logged once. seen_ holds a reference, so a new box
      // cannot get the address of the old one and be missed.
      if (box && box != seen_.get()) {
        std::string text;
        for (const std::string& line : box->visibleText()) text += line;
        ow->note(box->choice ? "ask" : "say", {text});
        seen_ = box;
      }
      if (box && box->waiting) press("a");
      core::ScreenState* top = game->stack->top().get();
      bool menu = dynamic_cast<render::Menu*>(top) || dynamic_cast<render::ListMenu*>(top);
      // Prepared keys go to menus. Without them A is pressed, and B at every eighth pick: 1 to 7
      // are A, 8 is B. A screen that is no menu, box or choice gets B.
      if (menu && !keys.empty()) {
        press(keys.front());
        keys.pop_front();
      } else if (menu || (top != ow.get() && !box && !dynamic_cast<render::ChoiceBox*>(top))) {
        press(menu && ++picks % 8 ? "a" : "b");  // some menus return until they are cancelled
      }
      // The answer is stepped through at once, so that the question is dealt with before the next
      // round and does not use up a second answer.
      if (dynamic_cast<render::ChoiceBox*>(game->stack->top().get())) {
        press(answers.empty() || answers.front() ? "a" : "b");
        if (!answers.empty()) answers.pop_front();
        input->step();
        game->stack->update(1 / 60.0);
      }
      // Queued callbacks and scripts count as busy even when the map alone is on the screen.
      bool busy = game->stack->top() != Ref<core::ScreenState>(ow) || ow->runner->isRunning() || !ow->due.empty() ||
                  !ow->pendingScripts.empty() || ow->emote;
      idle = busy ? 0 : idle + 1;
    }
    seen_ = nullptr;
    return std::exchange(ow->log, {});
  }
  std::vector<std::string> run(Script script, RunOptions options = {}) {
    ow->runner->run(std::move(script), std::move(options));
    return play();
  }
  // Talks to that object, as if the player had pressed A.
  std::vector<std::string> talk(std::string_view text) {
    RunOptions options;
    // A text that belongs to no object on the map leaves npc empty.
    for (const Ref<Actor>& npc : ow->npcs)
      if (npc->def->get("text") == text) options.npc = npc;
    // Counted and not just marked, so that an end reported twice is noticed as well.
    options.onDone = [this] { ++talksDone; };
    int before = talksDone;
    Talk talk = ow->scripts.talk(ow->map->id, text);
    EXPECT_TRUE(talk) << text;
    options.source = talk.source;
    auto log = run(talk.script, std::move(options));
    EXPECT_EQ(talksDone, before + 1) << "a talk ends exactly once";
    return log;
  }
  int talksDone = 0;

 private:
  Ref<core::ScreenState> seen_;
};

}  // namespace gen1
