// A practice edition with the diorama mod, and an offscreen window. `PICTURES=folder` saves the screenshots.
#pragma once

#include <filesystem>
#include <fstream>

#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "voxel/mod.hpp"

namespace gen3 {

// A test calls open() for the window, then begin() for the edition, then go() for the map, and
// draw() whenever it wants a picture. Files that the host saves go to a temporary folder of this
// test's own.
struct DioramaTest : OwnerTest {
  std::string folder = (std::filesystem::temp_directory_path() / "tarnwick-voxel-XXXXXX").string();
  std::unique_ptr<host::Host> host;
  const mods::NativeMods shipped{{"voxel_world_gen3", voxel::enter}};

  DioramaTest() {
    // mkdtemp replaces the six X in place, so folder holds the real name from here on.
    mkdtemp(folder.data());
    host = std::move(*host::Host::start({.display = host::HostOptions::Display::None, .audio = false, .files = {.saveFolder = folder}}));
    machine = host.get();
    natives = &shipped;
  }
  ~DioramaTest() override {
    // Taken down in reverse order: the viewport draws with the window's graphics, and the folder
    // is removed once the host no longer uses it.
    if (game) game->reset();
    game = nullptr;
    viewport = nullptr;
    window = nullptr;
    host = nullptr;
    host::NativeFiles::removeTree(folder);
  }

  void open(int w, int h) {
    frameWindow.now = {.width = w, .height = h};
    // The playfield is measured after the new size is set and before the viewport is built on it.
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
      event.kind = kind;
      event.name = name;
      game->handle(event);
    }
  }
  // Calls an operation that the loaded mod exports, as another mod would, and returns its first
  // result. It needs begin() first.
  Value voxel(const char* operation, std::initializer_list<Value> arguments = {}) {
    const Value offered = game->loader->exports->get("voxel_world_gen3")[operation];
    return (*runtime.run(offered, {arguments.begin(), arguments.size()}))[0];
  }
  Field& field() { return *Field::of(*game); }
  void go(const char* map, int x, int y) {
    // A failed ASSERT leaves only this function, and the calling test goes on.
    ASSERT_TRUE(field().map->load(map, {.x = x, .y = y}));
    frames(120);
  }
  // Writes where the options menu keeps a mod's choices, and adds the two tables if nothing was
  // chosen yet.
  void choose(std::string_view option, const Value& value) {
    Value all = game->options->get("modOptions");
    if (!all.isTable()) game->options->set("modOptions", all = table());
    Value own = all["voxel_world_gen3"];
    if (!own.isTable()) all.table()->set("voxel_world_gen3", own = table());
    own.table()->set(option, value);
  }
  host::ImageData draw(const std::string& name = {}, int count = 40) {  // several frames, while the camera tilts
    host::ImageData shown;
    for (int i = 0; i < count; ++i) {
      clock.time += 1 / 60.;
      frames(1);
      game->draw();
      // Captured before present, while the finished frame is still the current one.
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

}  // namespace gen3
