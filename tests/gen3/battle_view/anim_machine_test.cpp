// The machine's frames, counted, and a scene to the pixel.
#include "gen3/battle_view/anim_machine.hpp"

#include "base/logger.hpp"
#include "gen3/battle_view/anim_painter.hpp"
#include "host/graphics_fixture.hpp"

namespace gen3 {

using host::ImageData;
using host::Pixel;

// Makes one row of a script: the fields first, then "op", which would replace a field of that
// name.
static Value row(std::string_view op, std::initializer_list<std::pair<std::string_view, Value>> fields = {}) {
  Ref<Table> made = table(fields);
  made->set("op", op);
  return made;
}

// A machine with an empty pack. Tests fill data and files after construction, because the pack
// shares the table and asks the lambda when it wants a file. The lambda keeps this and the vm
// keeps a pointer to the pack, so a Machine must stay where it was made.
struct Machine {
  Ref<Table> data = table({{"labels", table()}});
  std::map<std::string, std::string> files;
  AnimPack pack{data, [this](const std::string& file) -> std::optional<std::string> {
                  auto found = files.find(file);
                  return found == files.end() ? std::nullopt : std::optional(found->second);
                }};
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  Machine() { vm.pack = &pack; }

  // Counts updates until the script is over, the one that ends it included. A refused launch is a
  // failure, and the cap of 5000 stops the count for a script that never ends.
  int framesOf(std::initializer_list<Value> rows, AnimLaunch launch = {}) {  // until it is over
    EXPECT_TRUE(vm.launch(list(rows), std::move(launch)));
    int frames = 0;
    while (vm.active && frames < 5000) {
      vm.update();
      ++frames;
    }
    return frames;
  }
};

TEST(AnimVm, WaitsAsLongAsItSays) {
  Machine m;
  EXPECT_EQ(m.framesOf({row("end")}), 1);
  EXPECT_EQ(m.framesOf({row("delay", {{"frames", 0}}), row("end")}), 3);  // its own, one without rows, the last
  EXPECT_EQ(m.framesOf({row("delay", {{"frames", 3}}), row("end")}), 6);
  EXPECT_EQ(m.framesOf({row("loadspritegfx", {{"tag", "IMPACT"}}), row("end")}), 4);
  EXPECT_EQ(m.framesOf({row("monbg", {{"battler", "target"}}), row("end")}), AnimVm::WAIT_CAP + 1);  // no row removes the copy
  EXPECT_EQ(m.framesOf({row("monbg"), row("clearmonbg"), row("end")}), 3);
  // The label's only row jumps to the label itself, so nothing but MAX_FRAMES can end this script.
  m.data->get("labels").table()->set("ROUND", list({row("goto", {{"label", "ROUND"}})}));
  EXPECT_EQ(m.framesOf({row("goto", {{"label", "ROUND"}})}), AnimVm::MAX_FRAMES + 1);
}

// The authors of scripts are told about each mistake once, and the battle goes on.
TEST(AnimVm, SaysWhatNobodyKnows) {
  Machine m;
  m.data->set("tags", table({{"STAR", table({{"file", "star.png"}})}}));
  // STAR has an entry among the tags, so that the unknown callback is what this row is blamed for.
  const Value sprite = row("createsprite", {{"tag", "STAR"}, {"callback", "Wobble"}}), wait = row("waitforvisualfinish");
  // Each pair holds the end of the expected line and the row that provokes it.
  for (const auto& [what, one] : {std::pair("task Juggle", row("createvisualtask", {{"task", "Juggle"}})),
                                  {"label NOWHERE", row("goto", {{"label", "NOWHERE"}})},
                                  {"sheet MOON", row("createsprite", {{"tag", "MOON"}})},
                                  {"particle Wobble", sprite}}) {
    const std::string line = "nobody knows the " + std::string(what);
    auto told = [&] {
      // The history does not belong to this machine, so a line is found by its text, and each case
      // needs a name that no other test gets wrong.
      return std::ranges::count_if(Logger::history(), [&](const std::string& text) { return text.find(line) != text.npos; });
    };
    // The same row comes twice but is told of once, and the wait must end although what was asked
    // for is unknown.
    EXPECT_LT(m.framesOf({one, one, wait, row("end")}), 30) << what;
    EXPECT_EQ(told(), 1) << what;
  }
}

TEST(AnimVm, SaysOnceThatThereIsNoRoom) {
  Machine m;
  auto rows = list();
  // 130 rows for 128 places: two sprites find no room, yet one launch writes one line.
  for (int i = 0; i < 130; ++i) rows->append(row("createsprite"));
  auto told = [] {
    return std::ranges::count_if(Logger::history(),
                                 [](const std::string& text) { return text.find("sprite pool exhausted (128)") != text.npos; });
  };
  for (int launch = 1; launch <= 2; ++launch) {
    m.vm.launch(rows, {});
    m.vm.update();
    // The second launch tells it again, so the history holds one line for each launch so far.
    EXPECT_EQ(told(), launch);
  }
}

TEST(AnimVm, ChangesTheBackgroundInTheDark) {
  Machine m;
  m.data->set("animBgs", table({{"SKY", table()}}));
  m.vm.launch(list({row("fadetobg", {{"bg", "SKY"}}), row("waitbgfadein"), row("end")}), {});
  std::vector<int> dark;
  int changed = 0, frame = 0;
  for (; m.vm.active; ++frame) {
    m.vm.update();
    dark.push_back(m.vm.backgroundDarkness());
    // Zero stands for "not yet", so only the first frame with a background is kept.
    if (m.vm.background && !changed) changed = frame;
  }
  EXPECT_EQ(dark[0], 0);
  EXPECT_EQ(dark[16], 16);
  // Full darkness is reached in frame 16, so the picture that changes in frame 18 comes after it.
  // By frame 33 one step of darkness is left.
  EXPECT_EQ(changed, 18);
  EXPECT_EQ(dark[33], 1);
  EXPECT_EQ(dark[34], 0);
  EXPECT_EQ(frame, 37);  // the fade ends in frame 35, the script sees it in the next
}

TEST(AnimVm, RunsWhatItMadeTwiceInTheFirstFrame) {
  Machine m;
  // Static because the two callbacks capture nothing, and set to zero by hand because statics
  // outlive one run of the test.
  static int sprites, tasks;
  sprites = tasks = 0;
  m.names.callbacks["Live"] = [](AnimSprite& s, AnimVm& vm) {
    ++sprites;
    // The sprite ends by releasing its own slot at the sixteenth call; until then
    // waitforvisualfinish holds the script.
    if (++s.data[0] == 16) vm.sprites.release(s);
  };
  m.names.add("AnimTask_Live", [](AnimTask& t, AnimVm& vm) {
    ++tasks;
    // The notes of a new task start at 0, so each of the two runs below ends at its own third
    // call.
    if (++t.own<int>() == 3) vm.tasks.release(t);
  });
  // The row asks for gLive and gets what was added as AnimTask_Live: the prefixes do not count.
  const Value make = row("createsprite", {{"callback", "Live"}}), spawn = row("createvisualtask", {{"task", "gLive"}});
  // Frame 1 makes the sprite and calls it twice, frames 2 to 15 call it once each: 2 + 14 = 16.
  // The script goes on and ends in frame 16.
  EXPECT_EQ(m.framesOf({make, row("waitforvisualfinish"), row("end")}), 16);  // sixteen calls in fifteen frames
  EXPECT_EQ(m.framesOf({spawn, row("waitforvisualfinish"), row("end")}), 3);
  EXPECT_EQ(m.framesOf({spawn, row("waitforvisualfinish"), row("end")}, {.afterTasks = true}), 3);
  EXPECT_EQ(sprites, 16);
  // Two runs of three calls each; with afterTasks no call is added or lost.
  EXPECT_EQ(tasks, 9 - 3);
}

TEST(AnimVm, SoundsWhereTheTwoStand) {
  Machine m;
  struct Case {
    int attacker, target, pan, heard;
  };
  // Mirrored, -64 would be 64, which is held at 63. Between the partners 0 and 2, 63 becomes -64
  // and not -63, while -64 stays as it is. From 0 to 1 nothing is mirrored.
  for (auto [attacker, target, pan, heard] : std::initializer_list<Case>{
           {1, 0, -64, 63}, {1, 0, 63, -63}, {0, 2, 63, -64}, {0, 2, -64, -64}, {0, 2, 20, -20}, {1, 3, -64, 63}, {0, 1, 20, 20}}) {
    m.vm.now.attacker = attacker;
    m.vm.now.target = target;
    EXPECT_EQ(m.vm.adjustPan(pan), heard) << attacker << " to " << target << ", " << pan;
  }
  // Between partners, and while a battler's status shows, no sound goes from one side to the other.
  auto slides = [&](std::string_view mode, AnimLaunch launch) {
    return m.framesOf({row("panse", {{"pan", -64}, {"targetPan", 63}, {"step", 4}, {"mode", mode}}), row("end")}, std::move(launch));
  };
  EXPECT_EQ(slides("", {.target = 2}), 1 + 1);
  EXPECT_EQ(slides("adjustsome", {.target = 2}), 1 + 1);
  // From -64 to 63 are 127 units, and 127 / 4 = 31.75 makes 32 frames, with one more for the end.
  // In this mode partners do not keep the sound from sliding; a status does.
  EXPECT_EQ(slides("adjustall", {.target = 2}), 32 + 1);
  EXPECT_EQ(slides("adjustall", {.isStatus = true}), 1 + 1);
}

TEST(AnimPlaces, LieBetweenThePictures) {
  AnimPlaces single, twice{.isDouble = true};
  // A lower subpriority gives a greater depth, and with four battlers the same number lies higher:
  // 25 gives 274 here and 374 in a double battle.
  for (auto [sub, z] : {std::pair(25, 274), {35, 164}, {45, 53}, {120, 0}}) EXPECT_EQ(single.depthAmongBattlers(sub, {}), z);
  for (auto [sub, z] : {std::pair(0, 499), {25, 374}, {45, 154}}) EXPECT_EQ(twice.depthAmongBattlers(sub, {}), z);
  // With the first battler moved and these priorities, the sprite drops by a hundred, from 374 to
  // 274.
  EXPECT_EQ(twice.depthAmongBattlers(25, {.moved = {true}, .priority = {2, 1}}), 274);
  // From 0 to 57 the depth falls from 957 to 900; 58 starts again at 998, and 255 ends at 900 and
  // no lower. A change to the formula must keep that jump.
  for (auto [sub, z] : {std::pair(0, 957), {57, 900}, {58, 998}, {255, 900}})
    EXPECT_EQ(single.depth({.followsPriority = true, .priority = 1, .subpriority = sub}, {}), float(z));
  EXPECT_EQ(single.behind(0), 195);
  EXPECT_EQ(twice.behind(2), 395);
}

// Paints a machine's sprites on a canvas of the handheld's size, with plain squares in place of
// the battlers, so that one pixel tells what lies in front.
class Scene : public host::Drawn {
 protected:
  Machine m;
  AnimPainter painter{g};
  Ref<host::Canvas> canvas = g.newCanvas({.width = 240, .height = 160});

  // Palette places as the cartridge's pictures hold them.
  static std::string places(int w, int h, int (*place)(int x, int y)) {
    ImageData image(w, h);
    for (int y = 0; y < h; ++y)
      for (int x = 0; x < w; ++x) {
        // Sixteen places spread over the greys: 15 * 17 = 255, and place 4 becomes 68.
        const uint8_t v = uint8_t(place(x, y) * 17);
        image.set(x, y, {v, v, v, 255});
      }
    return image.encodePng();
  }
  ImageData drawn() {
    g.setTarget(canvas);
    g.clear({8 / 31.f, 16 / 31.f, 24 / 31.f, 1});
    painter.begin(m.vm);
    // One band more than there are battlers: sprites go behind the first picture, between the
    // pictures and in front of the last.
    for (size_t k = 0; k <= m.vm.places.drawOrder().size(); ++k) {
      painter.band(k);
      if (k < m.vm.places.drawOrder().size()) {  // this layer is a battler's picture
        const auto [x, y] = m.vm.places.center(m.vm.places.drawOrder()[k]);
        // Red is the place in the drawing order: the first picture is pure green and the second
        // yellow.
        g.setColor({float(k), 1, 0, 1});
        g.rectangle(true, {float(x - 32), float(y - 32), 64, 64});
        g.setColor({});
      }
    }
    g.setTarget(nullptr);
    return canvas->read();
  }
};

TEST_F(Scene, ShowsColoursOfThePaletteBetweenTheBattlers) {
  m.files["spark.png"] = places(32, 16, [](int x, int y) { return x / 8 + 4 * (y / 8); });  // eight tiles, each of its own colour
  const Ref<Table> pal = list();
  // Five bits for each colour with red lowest: red and green are the place itself, and blue is
  // full.
  for (int i = 0; i < 16; ++i) pal->append(i | i << 5 | 31 << 10);
  m.data->set("tags", table({{"SPARK", table({{"idxFile", "spark.png"}, {"pal", pal}})}}));
  // It never releases the sprite, which therefore stays to be drawn.
  m.names.callbacks["Stay"] = [](AnimSprite&, AnimVm&) {};
  m.vm.launch(
      list({row("createsprite",
                {{"callback", "Stay"}, {"tag", "anim_tag_spark"}, {"w", 16}, {"h", 8}, {"animBattler", "target"}, {"subpriority", 2}}),
            row("delay", {{"frames", 100}})}),
      {});
  m.vm.update();
  AnimSprite& s = m.vm.sprites[0];
  // 16 by 8 pixels are two tiles, so the left half, at x 170, shows tile 4 and the right half, at
  // x 180, tile 5.
  s.tile = 4;
  auto colorOf = [](int place) { return Pixel{host::byte(float(place) / 31), host::byte(float(place) / 31), 255, 255}; };
  ImageData shown = drawn();
  EXPECT_EQ(shown.at(170, 40), colorOf(4));  // in front of the foe's picture
  EXPECT_EQ(shown.at(180, 40), colorOf(5));
  // Tile 3 is the last of four in the sheet's first row. The right half must go on with tile 4, at
  // the start of the next row, and not run off the edge.
  s.tile = 3;  // in the middle of a row
  shown = drawn();
  EXPECT_EQ(shown.at(170, 40), colorOf(3));
  EXPECT_EQ(shown.at(180, 40), colorOf(4));

  // Half of itself and three quarters of what lies below.
  s.blended = true;
  m.vm.share = BlendWeights{8, 12};
  // The foe's square below has no red and full green. Red is thus half of the sprite's own 32,
  // which is 16, and green adds 255 * 12 / 16 = 191 to that.
  const Pixel half = drawn().at(180, 40);
  EXPECT_NEAR(half.r, 4 * 255 / 31 / 2, 1);
  EXPECT_NEAR(half.g, 255 * 12 / 16 + 4 * 255 / 31 / 2, 1);
  s.blended = false;

  // Colour 31 is pure red. Half of the way from 4 to 31 is 27 * 8 / 16 = 13 in whole numbers, so
  // red comes to 17 of 31. The blend is set on the sheet, not on the sprite.
  s.tag->blend = Blend{8, 31};
  EXPECT_EQ(drawn().at(180, 40).r, host::byte((4 + 27 * 8 / 16) / 31.f));
  s.priority = 3;  // behind all pictures
  EXPECT_EQ(drawn().at(180, 40), (Pixel{0, 255, 0, 255}));

  // Absurd numbers from a script must neither fail the launch nor the drawing. The reference s
  // still points at slot 0, which the new launch fills again.
  m.vm.launch(list({row("createsprite", {{"callback", "Stay"},
                                         {"tag", "SPARK"},
                                         {"w", 1e9},
                                         {"h", 1e9},
                                         {"args", list({1e9, -1e9})},
                                         {"depth", 950},
                                         {"palTag", "ember"}}),
                    row("delay", {{"frames", 100}})}),
              {});
  m.vm.update();
  EXPECT_LE(s.w * s.h, 256 * 256);
  EXPECT_EQ(m.vm.places.depth(s, {}), 950);
  // Upper and lower case make no difference, and the name gets a tag although the table has no
  // entry for it.
  EXPECT_EQ(s.palTag, m.pack.tag("EMBER"));
  drawn();
}

TEST_F(Scene, ShowsWhatLiesBehindTheVioletOfASheet) {
  ImageData leaf(8, 8, {250, 60, 10, 255});
  leaf.set(0, 0, {98, 41, 255, 255});
  leaf.set(1, 0, {100, 50, 250, 255});
  leaf.set(2, 0, {98, 41, 200, 255});  // another violet
  leaf.set(3, 0, {255, 255, 255, 0});  // transparent, and without light
  m.files["leaf.png"] = leaf.encodePng();
  m.data->set("tags", table({{"LEAF", table({{"file", "leaf.png"}})}}));
  const Pixel behind = drawn().at(120, 20);
  // No script is needed: the painter shows what is in the pool. An 8 by 8 sprite centred on 124,
  // 24 has its corner at 120, 20, so the leaf's first four pixels are read at x 120 to 123.
  AnimSprite& s = *m.vm.sprites.get(m.vm.sprites.acquire());
  s.tag = m.pack.tag("LEAF");
  s.w = s.h = 8;
  s.x = 124;
  s.y = 24;
  const ImageData shown = drawn();
  // 120 and 121 are the violet and one close to it. 123 is white with no alpha and must not
  // lighten what lies behind.
  for (int x : {120, 121, 123}) EXPECT_EQ(shown.at(x, 20), behind) << x;
  EXPECT_EQ(shown.at(122, 20), (Pixel{98, 41, 200, 255}));
}

}  // namespace gen3
