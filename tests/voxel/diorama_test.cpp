// The diorama in a running practice edition: a key is pressed, and the town stands up. `PICTURES=folder` keeps what one sees.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "voxel/mod.hpp"
#include "voxel/options.hpp"

namespace gen3 {
namespace {

const mods::NativeMods NATIVES{{"voxel_world_gen3", voxel::enter}};

struct DioramaTest : OwnerTest {
  std::string folder = (std::filesystem::temp_directory_path() / "tarnwick-voxel-XXXXXX").string();
  std::unique_ptr<host::Host> host;

  DioramaTest() {
    mkdtemp(folder.data());
    host = std::move(*host::Host::start({.display = host::HostOptions::Display::None, .audio = false, .files = {.saveFolder = folder}}));
    machine = host.get();
    natives = &NATIVES;
  }
  ~DioramaTest() override {
    if (game) game->reset();
    game = nullptr;
    viewport = nullptr;
    window = nullptr;
    host = nullptr;
    host::NativeFiles::removeTree(folder);
  }

  void open(int w, int h) {
    frameWindow.now = {.width = w, .height = h};
    playfield.measure();
    window = std::move(*host::Window::open("tests", {.width = w, .height = h, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport = std::make_unique<render::GameViewport>(playfield, runtime, window->graphics());
  }
  void begin(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    frames(60);
  }
  void key(const char* name) {
    for (const auto kind : {host::Event::Kind::KeyPressed, host::Event::Kind::KeyReleased}) {
      host::Event event;
      event.kind = kind, event.name = name;
      game->handle(event);
    }
  }
  Value voxel(const char* operation, std::initializer_list<Value> arguments = {}) {
    const Value offered = game->loader->exports->get("voxel_world_gen3")[operation];
    return (*runtime.run(offered, {arguments.begin(), arguments.size()}))[0];
  }
  Field& field() { return *Field::of(*game); }
  void go(const char* map, int x, int y) {
    ASSERT_TRUE(field().map->load(map, {.x = x, .y = y}));
    frames(120);
  }
  void choose(std::string_view option, const Value& value) {
    Value all = game->options->get("modOptions");
    if (!all.isTable()) game->options->set("modOptions", all = table());
    Value own = all["voxel_world_gen3"];
    if (!own.isTable()) all.table()->set("voxel_world_gen3", own = table());
    own.table()->set(option, value);
  }
  host::ImageData draw(const std::string& name = {}, int count = 40) {  // the camera leans back meanwhile
    host::ImageData shown;
    for (int i = 0; i < count; ++i) {
      clock.time += 1 / 60.;
      frames(1);
      game->draw();
      if (i == count - 1) shown = window->graphics()->capture();
      window->graphics()->present();
    }
    if (const char* kept = std::getenv("PICTURES"); kept && !name.empty()) {
      std::filesystem::create_directories(kept);
      std::ofstream(std::filesystem::path(kept) / (name + ".png"), std::ios::binary) << shown.encodePng();
    }
    return shown;
  }
};

TEST_F(DioramaTest, AKeyMakesTheTownStandUp) {
  open(960, 640);
  begin("brakken");
  go("BK_HOME_TOWN", 8, 9);
  const host::ImageData flat = draw("flat");
  EXPECT_EQ(voxel("status")["installed"], false);
  key("6");
  EXPECT_EQ(voxel("level"), 1);
  key("6");
  const host::ImageData shown = draw("town");
  const Value status = voxel("status");
  EXPECT_TRUE(status["drawing"].truthy()) << toText(status["why"]) << toText(status["lastError"]);
  EXPECT_FALSE(shown == flat);
}

// For who wants to see: LOOK="brakken BK_HOME_TOWN 8 9 mode=HIGH roofs=on; …", each as one picture.
TEST_F(DioramaTest, WhatOneAsksFor) {
  const char* wishes = std::getenv("LOOK");
  if (!wishes) GTEST_SKIP();
  open(960, 640);
  std::istringstream all(wishes);
  std::string wish, running;
  for (int number = 1; std::getline(all, wish, ';'); ++number) {
    std::istringstream words(wish);
    std::string edition, map, option;
    int x = 0, y = 0, sky = -1;
    words >> edition >> map >> x >> y;
    if (std::exchange(running, edition) != edition) begin(edition);
    choose("mode", "MID");
    while (words >> option) {
      const size_t at = option.find('=');
      const std::string value = option.substr(at + 1);
      if (option.starts_with("hour=")) {
        clock.date += (std::stoll(value) - (clock.wall() / 3600 % 24) + 24) % 24 * 3600;
        continue;
      }
      if (option.starts_with("weather=")) {
        sky = std::stoi(value);
        continue;
      }
      if (option == "all") {
        for (const voxel::Option& row : voxel::OPTIONS)
          if (row.choices[0].label.empty() && row.key != "perf" && row.key != "prebuild") choose(row.key, true);
        for (auto [key, best] :
             {std::pair("quality", "high"), {"daynight", "game"}, {"treeStyle", "rounded"}, {"solid", "3"}, {"rate", "full"}})
          choose(key, best);
        continue;
      }
      choose(std::string_view(option).substr(0, at), value == "on" || value == "off" ? Value(value == "on") : Value(value));
    }
    go(map.c_str(), x, y);
    if (sky >= 0) field().weatherOwner->apply(sky);
    draw(std::to_string(number) + "-" + map, 150);
    const Value status = voxel("status"), stats = voxel("stats");
    std::cout << map << ": " << toText(status["why"]) << ' ' << toText(status["lastError"]) << " built in " << stats["mesh"].number()
              << " ms, drawn in " << stats["render"].number() << " ms\n";
  }
}

}  // namespace
}  // namespace gen3
