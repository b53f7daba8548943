// A battle of a practice edition that stands still.
#pragma once

#include "core/frame_fakes.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle_view/battle_scene.hpp"
#include "gen3/creatures/dez_pics.hpp"
#include "gen3/session/bench.hpp"
#include "host/window.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// Members are built in the order in which they stand below, and several hold references to earlier
// ones: `env` to the creatures, moves and texts, `host` to the machine. Changing that order could
// hand out a reference to something not yet built. `ui` and `scene` are optional because they are
// made only after the constructor has installed the creatures, the texts and the renderer.
struct SceneBench : tests::PracticeGame {
  SceneBench(const std::string& edition, host::Graphics& graphics) : PracticeGame(edition), graphics(graphics) {
    if (!kivvet.install(game->cache)) throw std::runtime_error("no creatures");
    game->texts.load(game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
    game->kivvet = &kivvet;
    kivvet.pics = &pics;
    game->renderer = &renderer;
    moves.load(kivvet);
    ui.emplace(*game, &graphics);
    scene.emplace(*ui, host);
    st->env = &env;
    st->rng = &game->rng.main;
    st->session = game->session;
    st->wild = true;
    st->playerName = "TESS";
  }

  // The game belongs to the base class and outlives the members here, so its pointers to them are
  // taken back first.
  ~SceneBench() {
    game->kivvet = nullptr;
    game->renderer = nullptr;
  }

  // A creature that enters is visible at once, with its box.
  Gen3Battler& enter(int position, int species, int level, std::string_view nickname = {}) {
    // A fixed personality, different for each position, keeps the creature the same from run to
    // run.
    auto given = table({{"species", species}, {"level", level}, {"personality", 0x1234 + position}});
    if (!nickname.empty()) given->set("nickname", nickname);
    const Kivvet::Moves known = kivvet.movesAtLevel(species, level);
    given->set("moves", known.moves);
    given->set("pp", known.pp);
    given->set("maxPp", known.maxPp);
    const Ref<Creature> dez = Creature::from(given, &kivvet);
    // Even positions are the player's, odd ones the foe's; 0 and 1 take party slot 1, the others
    // slot 2. So position 3 is the second creature of the foe.
    Table& party = position % 2 ? *st->foeParty : *st->playerParty;
    const int slot = position < 2 ? 1 : 2;
    party.set(slot, dez);
    st->battlers[position] = makeBattler(*st, dez, position, slot);
    // Once a position above 1 has been filled, the battle stays a double one; nothing here turns
    // it back.
    if (position > 1) st->isDouble = vm.places.isDouble = true;
    vm.present[size_t(position)].visible = true;
    vm.stage.healthbox[size_t(position)].visible = true;
    return *st->battlers[position];
  }
  Gen3Battler& at(int position) { return *st->at(position); }
  void draw() {
    graphics.reset();
    graphics.clear({});
    scene->draw(st.get(), shown);
  }
  host::ImageData picture() {
    draw();
    host::ImageData made = graphics.capture();
    graphics.present();
    return made;
  }

  host::Graphics& graphics;
  tests::FakeWindow frameWindow;
  render::Playfield playfield{frameWindow, nullptr};
  render::GameViewport viewport{playfield, runtime, &graphics};
  render::Renderer renderer{services(), viewport};
  Kivvet kivvet;
  DezPics pics{*game};
  MoveTable moves;
  EditionTexts texts{*game};
  LocalRandom local{game->rng.main};
  BattleEnv env{.creatures = kivvet,
                .moves = moves,
                .texts = texts,
                .mods = game->runtime,
                .local = local,
                .cosmetic = game->cosmetic(),
                .profile = BattleProfile::of(game->profile().id)};
  Ref<Gen3BattleState> st = make<Gen3BattleState>();
  AnimNames names;
  SeededRandom luck{1};
  AnimVm vm{names, luck};
  AnimHost host{vm, game->tasks, kivvet};
  std::optional<Ui> ui;
  std::optional<BattleScene> scene;
  ShownScreen shown;
};

}  // namespace gen3
