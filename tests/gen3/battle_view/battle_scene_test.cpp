// Whole pictures of a battle. SCENES=folder keeps what they look like.
#include "gen3/battle_view/battle_scene.hpp"

#include <gtest/gtest.h>

#include <fstream>

#include "core/frame_fakes.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/terrain.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/dez_pics.hpp"
#include "gen3/session/bench.hpp"
#include "host/window.hpp"
#include "render/renderer.hpp"

namespace gen3 {

struct Scene : tests::PracticeGame {
  using Mode = BattleUi::Mode;

  Scene(const std::string& edition, host::Graphics& graphics) : PracticeGame(edition), graphics(graphics) {
    EXPECT_TRUE(kivvet.install(game->cache));
    game->texts.load(game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
    game->kivvet = &kivvet, kivvet.pics = &pics;
    game->renderer = &renderer;
    moves.load(kivvet);
    ui.emplace(*game, &graphics);
    scene.emplace(*ui, host);
    st->env = &env, st->rng = &game->rng.main, st->session = game->session;
    st->wild = true, st->playerName = "TESS";
  }

  ~Scene() { game->kivvet = nullptr, game->renderer = nullptr; }

  // Whoever comes shows at once, with his box.
  Gen3Battler& enter(int position, int species, int level, std::string_view nickname = {}) {
    auto given = table({{"species", species}, {"level", level}, {"personality", 0x1234 + position}});
    if (!nickname.empty()) given->set("nickname", nickname);
    const Kivvet::Moves known = kivvet.movesAtLevel(species, level);
    given->set("moves", known.moves), given->set("pp", known.pp), given->set("maxPp", known.maxPp);
    const Ref<Creature> dez = Creature::from(given, &kivvet);
    Table& party = position % 2 ? *st->foeParty : *st->playerParty;
    const int slot = position < 2 ? 1 : 2;
    party.set(slot, dez);
    st->battlers[position] = makeBattler(*st, dez, position, slot);
    if (position > 1) st->isDouble = vm.places.isDouble = true;
    vm.present[size_t(position)].visible = true;
    vm.stage.healthbox[size_t(position)].visible = true;
    return *st->battlers[position];
  }
  Gen3Battler& at(int position) { return *st->at(position); }
  host::ImageData picture(const std::string& name = {}) {
    graphics.reset();
    graphics.clear({});
    scene->draw(st.get(), shown);
    host::ImageData made = graphics.capture();
    graphics.present();
    if (const char* folder = std::getenv("SCENES"); folder && !name.empty())
      std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary) << made.encodePng();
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
  AnimVm vm{names, game->cosmetic()};
  AnimHost host{vm, game->tasks, kivvet};
  std::optional<Ui> ui;
  std::optional<BattleScene> scene;
  ShownScreen shown;
};

TEST(BattleScene, ShowsABattle) {
  auto window = std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  using Mode = BattleUi::Mode;
  for (const std::string edition : {"brakken", "torvane", "garrith"}) {
    for (bool two : {false, true}) {
      Scene s(edition, *window->graphics());
      const std::string name = edition + (two ? "_double_" : "_single_");
      s.enter(0, 4, 12).dez->hp = 21;
      s.enter(1, 7, 5).dez->hp = 4;
      if (two) {
        s.enter(2, 1, 100, "WWWWWWWWWW").dez->hp = 50;
        s.enter(3, 16, 9);
        s.at(3).status = "PAR";
        s.at(0).status = "BRN";
      }
      s.scene->backdrop.terrain = two ? Terrain::CAVE : Terrain::GRASS;
      s.picture(name + "words");
      s.shown.menu = {.mode = Mode::Menu, .entry = 2};
      s.picture(name + "menu");
      s.shown.menu = {.mode = Mode::Moves, .position = two ? 2 : 0, .slot = 1};
      s.picture(name + "moves");
      s.shown.menu.swap = 3;
      s.picture(name + "swap");
    }
  }
}

}  // namespace gen3
