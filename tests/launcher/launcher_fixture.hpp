// The home screen with all its services in memory.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "base/digests.hpp"
#include "core/frame_window.hpp"
#include "core/launch_options.hpp"
#include "core/option_rows.hpp"
#include "display/display.hpp"
#include "host/events_scripted.hpp"
#include "host/system_scripted.hpp"
#include "import/importer.hpp"
#include "launcher/launcher.hpp"
#include "launcher/shared_options.hpp"
#include "practice/memory_files.hpp"
#include "save/cart_store.hpp"
#include "tests_support.hpp"

namespace launcher {

// Both size queries read the same two fields, so a test can resize the window between frames by
// assigning them.
struct Pane : core::FrameWindow {
  int width = 1024, height = 768;
  std::optional<host::Rect> safe;
  std::optional<host::WindowMode> mode() override { return host::WindowMode{.width = width, .height = height}; }
  std::pair<int, int> pixelSize() override { return {width, height}; }
  std::optional<host::Rect> safeArea() override { return safe; }
};

struct Ticking final : host::Clock {  // advances by itself, so that an import takes several frames
  double time = 0;
  // Every reading costs 9 ms, whatever the speed of the machine, so work that is limited by time
  // stops after the same number of readings in each run.
  double now() override { return time += 0.009; }
  void sleep(double) override {}
  int64_t wall() override { return 0; }
  double processor() override { return 0; }
};

// Members are built in the order of declaration and destroyed in reverse: bench must stay above
// saves and carts, and importClock above importer, as the later ones are built from the earlier
// ones.
struct Home {
  tests::Bench bench;
  import::MemoryFiles files;
  // The importer is made from this pointer on the first services() call, so another disk has to be
  // set before the first open().
  host::Files* disk = &files;
  Pane pane;
  host::ScriptedSystem system;
  host::ScriptedEvents events;
  host::Platform platform;
  host::Graphics* graphics = nullptr;
  host::Audio* audio = nullptr;
  touch::TouchSkin* skins = nullptr;
  save::SaveData saves{bench.services()};
  save::CartStore carts{saves, bench.persistence};
  core::LaunchOptions launch{{}};
  core::OptionRows rows;
  LauncherLinks links;
  std::optional<display::Display> display;
  Ticking importClock;
  std::unique_ptr<import::Importer> importer;
  std::unique_ptr<Launcher> launcher;
  std::vector<std::string> played;  // "tobrin", "tobrin moon"

  // The bytes differ by edition, so size and SHA-1 identify it: "cartridge of vessik" has 19
  // bytes.
  static std::string image(std::string_view edition) { return "cartridge of " + std::string(edition); }

  // Makes the program recognise a cartridge of this edition.
  void known(const std::string& edition, const std::string& label = "1.0") {
    std::string bytes = image(edition);
    // The result of find() is used without a check, so the edition must be one that GameVersion
    // has.
    std::string path = core::GameVersion::find(edition)->manifest();
    // Edition and label go into the JSON unescaped, so they must not contain quotes or
    // backslashes.
    files.files[path] = R"({"format": 1, "edition": ")" + edition + R"(", "revisions": [{"label": ")" + label + R"(", "sha1": ")" +
                        sha1(bytes) + R"(", "size": )" + std::to_string(bytes.size()) +
                        R"(, "at": {}}], "lists": {}, "chars": {}, "tables": [
                        {"file": "data/generated/a.tdat", "read": "value", "value": {"a": 1}}]})";
  }
  // … and imports it.
  void ready(const std::string& edition, const std::string& label = "1.0") {
    known(edition, label);
    // The marker holds the hash of the manifest text that known() has just written; calling
    // known() later with another label changes that text, and the marker no longer matches it.
    std::string manifest = files.files[core::GameVersion::find(edition)->manifest()];
    files.createFolder(edition);
    // The assertion leaves ready() alone; the calling test goes on.
    ASSERT_TRUE((import::CacheMarker{label, sha1(image(edition)), sha1(manifest)}.write(files, edition)));
  }
  std::string save(const save::Scope& scope, const std::string& name, int badges = 0, double time = 0) {
    std::string slot = saves.createSlot(scope);
    auto bag = table(), caught = table({{"LEAFLET", true}, {"EMBERLY", true}});
    // With badges = 3 the bag gets R1_BADGE_1 to R1_BADGE_3; with 0 it stays empty.
    for (int i = 1; i <= badges; ++i) bag->set(Value("R1_BADGE_" + std::to_string(i)), 1);
    auto record =
        table({{"player", table({{"name", name}})}, {"playTime", time}, {"inventory", bag}, {"kivdex", table({{"owned", caught}})}});
    // ASSERT_TRUE cannot be used in a function that returns a value.
    EXPECT_TRUE(saves.writeSlot(scope, slot, *record));
    return slot;
  }

  // Display, importer and rows are made on the first call and kept, so several launchers can be
  // opened one after another on the same home.
  LauncherServices services() {
    if (!display) display.emplace(pane, bench.clock, system, bench.pacing);
    if (!importer) importer = std::make_unique<import::Importer>(*disk, bench.versions, importClock);
    if (rows.all().empty()) {
      core::addCoreRows(rows, bench.pacing);
      addSharedRows(rows, {.display = &*display});
    }
    core::Services core = bench.services();
    core.display = &*display;
    return {core, pane, *disk, system, platform, saves, carts, *importer, launch, rows, graphics, &events, audio, skins};
  }
  // Replaces the launcher but keeps saves, options and played, as when one returns from a game.
  // References from an earlier open() are invalid afterwards.
  Launcher& open(const Value& shell = {}) {
    auto play = [this](const std::string& edition, const std::string& cart, const Value&) {
      played.push_back(cart.empty() ? edition : edition + " " + cart);
    };
    launcher = std::make_unique<Launcher>(services(), links, play, shell);
    return *launcher;
  }
  void frames(int count = 1) {
    for (int i = 0; i < count; ++i) {
      // The clock moves by the same step that update() gets, so 60 frames are one second by either
      // measure.
      bench.clock.time += 1 / 60.0;
      launcher->update(1 / 60.0);
    }
  }
  void settle() { frames(60); }
  // Runs a whole second after the press; a test that needs a state in between calls
  // launcher->press() itself and counts the frames.
  bool press(const std::string& id) {
    bool known = launcher->press(id);
    settle();
    return known;
  }
  void key(const std::string& name) {
    launcher->handle(host::Event::key(name));
    frames(2);
  }
  // Gives null for an id that is not shown. The pointer leads into launcher->controls, so look it
  // up again after a frame.
  const ControlState* control(std::string_view id) {
    for (const ControlState& c : launcher->controls)
      if (c.id == id) return &c;
    return nullptr;
  }
  std::vector<std::string> ids() {
    std::vector<std::string> ids;
    for (const ControlState& c : launcher->controls) ids.push_back(c.id);
    return ids;
  }
};

struct Size {
  const char* name;
  int width, height;
};
constexpr Size SIZES[] = {{"wide", 1024, 768}, {"small", 480, 360}, {"low", 1280, 600}, {"lowest", 900, 480}, {"upright", 390, 844}};

// Moves through a screen with arrow keys only, and checks that the focused control is always inside the window. `card` is pressed to return
// to a card, as each card has its own buttons.
template <class Screen>
void walk(
    Screen& screen, const Pane& pane, const std::function<void(const char* key)>& key, const std::string& where,
    const std::function<std::string()>& card = [] { return ""; }) {
  std::set<std::string> seen{screen.focus};
  std::vector<std::pair<std::string, std::string>> open{{screen.focus, card()}};
  while (!open.empty()) {
    // Copies the entry, as pop_back() would leave a reference dangling.
    auto [from, chosen] = open.back();
    open.pop_back();
    for (const char* way : {"up", "down", "left", "right"}) {
      // Each direction starts anew, because the last arrow may have gone to another card. The card
      // comes before the focus, since the control may exist only there.
      if (screen.press(chosen)) key("");
      screen.focus = from;
      key("");  // lets the screen settle
      auto at = std::find_if(screen.controls.begin(), screen.controls.end(), [&](const ControlState& c) { return c.id == from; });
      ASSERT_NE(at, screen.controls.end()) << where << " " << from;
      EXPECT_GE(at->x, 0) << where << " " << from;
      EXPECT_GE(at->y, 0) << where << " " << from;
      EXPECT_LE(at->x + at->w, pane.width + 0.5) << where << " " << from;
      EXPECT_LE(at->y + at->h, pane.height + 0.5) << where << " " << from;
      key(way);
      // An id is queued only when it is first seen, with the card chosen at that moment, so the
      // search ends.
      if (seen.insert(screen.focus).second) open.emplace_back(screen.focus, card());
    }
  }
  for (const ControlState& c : screen.controls) EXPECT_TRUE(seen.contains(c.id)) << where << ": no way to " << c.id;
}

}  // namespace launcher
