// Every screen of this generation on the practice edition, drawn and pressed through. With PICTURES naming a folder, their pictures are
// left there to look at.
#include <gtest/gtest.h>

#include <cstdlib>

#include "core/frame_fakes.hpp"
#include "creatures/bag.hpp"
#include "gen1/screens/player.hpp"
#include "gen1/session/printer.hpp"
#include "host/files.hpp"
#include "host/host.hpp"
#include "host/window.hpp"
#include "practice/imported.hpp"
#include "render/renderer.hpp"

namespace gen1 {
namespace {

// Opens the screens on the practice edition in an offscreen window of 160 by 144 and checks that
// they close, answer at most once, print and take the right colours. The edition and the window
// are made once and shared by the tests, while each test has its own player, game and save. A test
// calls begin first: it copies the edition into the player's cache and a new game, then fills the
// save. After that, player presses the buttons, frame draws the stack and reads the pixels back,
// and shot keeps them as a picture if asked to.
struct Shown : testing::Test {
  static void SetUpTestSuite() {
    edition = std::make_unique<practice::Imported>("tobrin");
    window = std::move(*host::Window::open("tests", {.width = 160, .height = 144, .resizable = false}, host::Window::Driver::Offscreen));
  }
  static void TearDownTestSuite() {
    // Both are released here and not left to the end of the program, in the reverse order of their
    // making.
    window.reset();
    edition.reset();
  }
  static inline std::unique_ptr<practice::Imported> edition;
  static inline std::unique_ptr<host::Window> window;

  host::Graphics& g = *window->graphics();
  Player player;
  SeededRandom random{5};
  tests::FakeWindow frameWindow;
  render::Playfield playfield{frameWindow};
  // Takes the playfield and the player's runtime, and the playfield takes frameWindow, so these
  // members have to be declared in this order.
  render::GameViewport viewport{playfield, player.runtime, &g};
  std::unique_ptr<render::Renderer> renderer;
  Ref<Game> game;
  std::string species;  // the first of the KIVDEX

  void begin(bool drawn) {
    const std::string folder = edition->edition + "/";
    // The cache wants paths without the edition's folder: if that is "tobrin/", then "tobrin/a/b"
    // is stored as "a/b". Files of other folders are left out.
    for (const auto& [path, bytes] : edition->files.files)
      if (path.starts_with(folder)) player.cache.files[path.substr(folder.size())] = bytes;
    player.versions.set(edition->edition);
    core::Services s = player.services();
    // The services of the bench, except that random is the one of this fixture with its fixed
    // seed, so that a run can be repeated.
    core::Services own{s.runtime, s.versions, s.version, s.cache, s.persistence, s.caches, s.clock, random, s.pacing, s.input};
    game = make<Game>(own);
    // press, steps and top work on player.game, so they would go on driving the bench's first game
    // without this.
    player.game = game;
    // Copied deeply because the edition is shared by the whole suite: the row added below, or a
    // change by a screen, must not reach the next test.
    for (const auto& [name, table] : *edition->data.tables()) game->data->set(name, deepCopy(table));
    frameWindow.now = {.width = 160, .height = 144};
    playfield.measure();
    // Without drawing, game->renderer is null, and the screens have to run without one.
    renderer = drawn ? std::make_unique<render::Renderer>(own, viewport) : nullptr;
    game->renderer = renderer.get();
    registerScreens(*game);
    game->options->set("textSpeed", 1);
    for (const auto& [id, row] : *game->data->get("kivvet").table())
      if (row["dex"] == 1) species = id.text();
    // This copy has dex 1 as well, so it is added only after the search for species; otherwise the
    // loop could pick FOLLOWER.
    game->data->get("kivvet").table()->set("FOLLOWER", deepCopy(game->data->get("kivvet")[species]));
    fillSave();
  }
  void fillSave() {
    Table& save = *game->save;
    save.child("player").set("name", "MIRABEL");
    save.child("player").set("rival", "OSWALD");
    save.child("player").set("map", "ROUTE_1");
    save.set("money", 123456);
    save.set("coins", 9876);
    for (const char* place : {"HOME_TOWN", "TOWN2_CITY"}) save.child("visited").set(place, true);
    for (const char* flag : {"EVENT_GOT_KIVDEX", "EVENT_MET_TINKER"}) save.child("flags").set(flag, true);
    auto team = list();
    int level = 7;
    for (const auto& [id, row] : *game->data->get("kivvet").table()) {
      // FOLLOWER repeats the first species and would take a second place in the party.
      if (!row["dex"].isNumber() || id == "FOLLOWER") continue;
      save.child("kivdex").child("seen").set(id, true);
      save.child("kivdex").child("owned").set(id, true);
      // Stands after the two lines for the KIVDEX, so species beyond the sixth are still marked as
      // seen and owned although the party is full.
      if (team->length() == 6) continue;
      save.child("party").append(Kivvet::make(game->data, id.text(), level, random));
      team->append(table({{"species", id}, {"level", level}}));
      // Six creatures get the levels 7, 20, 33, 46, 59 and 72.
      level += 13;
    }
    save.child("hallOfFame").append(team);
    for (const char* item : {"POTION", "ANTIDOTE", "KIV_BALL"}) creatures::Bag::add(save, item, 12, game->data);
  }

  // The colours come from the topmost screen that has any.
  host::ImageData frame() {
    renderer->beginFrame(false);
    game->stack->draw();
    std::optional<std::span<const render::Zone>> zones;
    // Runs from the top of the stack down to index 0 and not at all on an empty stack. A screen
    // whose sgbPalettes gives nothing is passed over, so a box leaves the choice to what lies
    // below it.
    for (size_t i = game->stack->states.size(); i-- > 0 && !zones;)
      if (auto* look = dynamic_cast<ScreenLook*>(game->stack->states[i].get())) zones = look->sgbPalettes();
    renderer->endFrame(zones.value_or(std::span<const render::Zone>()));
    // Read before present, while the drawn frame is still there.
    host::ImageData drawn = g.capture();
    g.present();
    return drawn;
  }
  void shot(const std::string& name) {
    host::ImageData drawn = frame();
    // The frame above is drawn even when PICTURES is not set, so the drawing is tried in each run.
    // A picture that cannot be written does not fail the test.
    if (const char* folder = std::getenv("PICTURES"))
      (void)host::NativeFiles::write(std::string(folder) + "/" + name + ".png", drawn.encodePng());
  }

  struct Opened {
    const char* id;
    std::vector<Value> arguments;
  };
  std::vector<Opened> all() {
    Value creature = game->save->get("party")[1], done = player.done();
    // Of the 9876 coins from fillSave, 180 can be paid and 9999 cannot.
    auto prizes = list({table({{"name", "MOSSLING"}, {"cost", 180}}), table({{"name", "TM23"}, {"cost", 9999}})});
    return {{"IntroMovie", {done}},
            {"VessikIntro", {done}},
            {"TitleState", {table()}},
            {"IntroSpeech", {done}},
            {"NamingScreen", {table({{"title", "YOUR NAME?"}, {"onDone", done}})}},
            {"StartMenu", {}},
            {"SaveMenu", {done}},
            {"TrainerCard", {done}},
            {"PartyMenu", {table()}},
            {"StatsScreen", {creature, done}},
            {"BagMenu", {Value(), done}},
            {"MoveLearn", {creature, "GROWL", done}},
            {"EvolutionScreen", {creature, species, done}},
            {"KivdexMenu", {done}},
            {"DexEntryMenu", {species, done}},
            {"Mart", {list({"POTION"}), done}},
            {"Nurse", {done}},
            {"Computer", {done}},
            {"BoxMenu", {done}},
            {"PicBox", {game->data->get("kivvet")[species]["spriteFront"], "A picture."}},
            {"TradeExchange", {creature, creature, done}},
            {"QuarantineReport", {table({{"recovered", "bak"}})}},
            {"OptionsMenu", {}},
            {"TownMap", {Value(), done}},
            {"TownMap", {table({{"fly", true}}), done}},
            {"TownMap", {table({{"species", species}}), done}},
            {"PrizeCounter", {prizes, done, done}},
            {"ElevatorShake", {Value(), Value(), done}},
            {"HallOfFame", {done}},
            {"SlotMachine", {1, done}},
            {"Diploma", {done}},
            {"PrinterDezStats", {creature}},
            {"SurfingMinigame", {done}},
            {"SurfHiScore", {done}}};
  }
};

}  // namespace

TEST_F(Shown, EveryScreenOpensAnswersAndCloses) {
  for (bool drawn : {false, true}) {
    begin(drawn);
    for (size_t i = 0; i < all().size(); ++i) {
      // all() is built anew for each screen, so its creature is the one now first in the party,
      // whatever the screens before have changed. The copy is needed because the list itself is
      // gone after this line.
      Opened opened = all()[i];
      player.answers.clear();
      ASSERT_TRUE(game->screens.push(*game, opened.id, Args(opened.arguments))) << opened.id;
      std::string name = std::to_string(i) + "_" + opened.id;
      // The limit of 12000 steps, 200 seconds of play, turns a screen that never closes into a
      // failed check below and not an endless loop.
      for (int step = 0; step < 12000 && game->stack->top(); ++step) {
        if (drawn && (step == 2 || step == 40 || step == 300 || step == 700 || step % 1000 == 999)) shot(name + "_" + std::to_string(step));
        player.steps(1);
        // This one is taken off by its owner after an answer, and here the test is the owner.
        bool closes = std::string_view(opened.id) == "PrizeCounter" && !player.answers.empty();
        if (closes) game->stack->pop();
        // The first 700 steps go without a button, so that whatever moves by itself is seen. Then
        // one comes at each eighth step: B at 704, 712 and 720, A at 728, which is 13 * 56, and so
        // on with one A to six B.
        if (step > 700 && step % 8 == 0) player.press(step % 56 == 0 ? "a" : "b");
      }
      bool stays = std::string_view(opened.id) == "TitleState";  // open until its owner removes it
      EXPECT_EQ(game->stack->top() == nullptr, !stays) << opened.id << " is still open";
      EXPECT_LE(player.answers.size(), 1u) << opened.id;
      game->stack->clear();
    }
  }
}

TEST_F(Shown, PagesAreDrawnForThePrinter) {
  begin(true);
  EXPECT_EQ(game->screens.call(*game, "Diploma", "printHeight", {})[0], 144);
  const std::pair<const char*, const char*> PRINTS[] = {
      {"Diploma", "renderPrint"}, {"SurfHiScore", "render"}, {"PrinterDezStats", "render"}};
  for (auto [id, operation] : PRINTS) {
    // Clears what the page before has left, and paints white, so that each dark pixel counted
    // below comes from this page.
    g.reset();
    g.clear({1, 1, 1, 1});
    const Value arguments[] = {game->save->get("party")[1]};
    game->screens.call(*game, id, operation, arguments);
    host::ImageData drawn = g.capture();
    g.present();
    int inked = 0;
    for (int y = 0; y < 144; ++y)
      for (int x = 0; x < 160; ++x) inked += drawn.at(x, y).r < 128;
    // The page has 160 * 144 = 23040 pixels, so fewer than two in a hundred need to be dark; a
    // blank page fails.
    EXPECT_GT(inked, 400) << id;
  }
}

TEST_F(Shown, APrintSaysWhereItLies) {
  begin(true);
  std::string folder = testing::TempDir() + "/printsXXXXXX";
  // mkdtemp writes the name it has made over the six X in place, so folder holds the real path
  // afterwards.
  mkdtemp(folder.data());
  auto host = std::move(*host::Host::start({.display = host::HostOptions::Display::None, .audio = false, .files = {.saveFolder = folder}}));
  game->services.host = host.get();
  auto dot = [this] { g.rectangle(true, {1, 2, 1, 1}); };
  // The round without an album has to be first, because exportImage stays set once a later round
  // has given it.
  for (int album : {-1, 0, 1}) {  // no album, a full one, and one that takes the picture
    std::string exported;
    if (album >= 0)
      host->platform().exportImage = [&](const std::string& path) {
        exported = path;
        return album == 1;
      };
    auto print = Printer::save(*game, "diploma", 160, 144, [&] {
      g.setColor({0, 0, 0});
      dot();
    });
    ASSERT_TRUE(print) << print.error();
    // The album is offered the same file that was saved, even when it then refuses it.
    EXPECT_EQ(exported, album < 0 ? "" : print->path);
    auto picture = host::ImageData::decode(*game->services.persistence.read(print->path));
    ASSERT_TRUE(picture && picture->width() == 640 && picture->height() == 576);
    // The print is four times as large, so the dot at 1,2 covers 4 to 7 across and 8 to 11 down.
    // Two of its corners are black, and the pixels just right of it and below it are white.
    EXPECT_TRUE(picture->at(4, 8).r == 0 && picture->at(7, 11).r == 0 && picture->at(8, 8).r == 255 && picture->at(4, 12).r == 255);
    EXPECT_EQ(Printer::savedWhereText(*game, *print),
              album == 1 ? "Saved to\nPictures/Tarnwick." : "Saved as\n" + print->path + "\vin the save\nfolder.");
  }
}

TEST_F(Shown, ColoursFollowWhatIsPainted) {
  begin(true);
  const std::pair<double, const char*> HEALTH[] = {{1, "GREENBAR"}, {0.4, "YELLOWBAR"}, {0.1, "REDBAR"}};
  Table& party = game->save->child("party");
  for (int i = 0; i < 3; ++i) {
    auto creature = Creature::at(party, i + 1, game->data);
    creature->hp = int(creature->stats->hp * HEALTH[i].first);
  }
  game->screens.push(*game, "PartyMenu", {});
  for (const char* mode : {"gbc", "classic"}) {
    renderer->palettes.setMode(mode);
    host::ImageData drawn = frame();
    std::set<std::array<uint8_t, 3>> colours;
    for (int y = 0; y < 144; ++y)
      for (int x = 0; x < 160; ++x) colours.insert({drawn.at(x, y).r, drawn.at(x, y).g, drawn.at(x, y).b});
    if (renderer->palettes.mono()) {
      EXPECT_LE(colours.size(), 4u) << "one ramp for everything";
      continue;
    }
    for (int i = 0; i < 3; ++i) {
      const render::Rgb bar = (*renderer->palettes.pal(*game->data, HEALTH[i].second))[2];
      // The bars are 18 pixels apart, so this looks at the heights 13, 31 and 49, at a place that
      // is still filled at a tenth of the health.
      const host::Pixel seen = drawn.at(45, 13 + 18 * i);
      EXPECT_EQ((render::Rgb{seen.r, seen.g, seen.b}), bar) << HEALTH[i].second;
    }
  }
  // Boxes over the map leave its colours as they are.
  for (const char* id : {"BagMenu", "SaveMenu", "Mart"}) {
    Ref<core::ScreenState> box = game->screens.push(*game, id, {});
    game->stack->draw();
    // No zones of its own means that frame goes on to the screen below.
    EXPECT_FALSE(dynamic_cast<ScreenLook&>(*box).sgbPalettes()) << id;
    game->stack->pop();
  }
}

// Every page of the options, drawn as a whole.
TEST_F(Shown, OptionsPages) {
  begin(true);
  game->screens.push(*game, "OptionsMenu");
  for (int page = 0; page < 6; ++page) {
    shot("options_" + std::to_string(page));
    player.press("u");
    shot("options_" + std::to_string(page) + "_end");
    // Down takes back the up from before, so each page is left from the row it was entered on, and
    // right goes on to the next.
    player.press("dr");
  }
}

}  // namespace gen1
