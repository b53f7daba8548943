// Each routine by itself, as a practice cartridge shows it. With TARNWICK_STRIPS=file.png also as a picture: a strip of eight moments for
// each, in the order of their names; TARNWICK_STRIPS_OF=Fang,Leer,33 draws these alone, and a move by its number.
#include <gtest/gtest.h>

#include <fstream>

#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_painter.hpp"
#include "gen3/session/bench.hpp"
#include "host/graphics_fixture.hpp"
#include "host/system.hpp"
#include "spoiled.hpp"

namespace gen3 {

// Plays battle animation scripts without a battle around them and checks what they draw and what
// they leave behind. A script is launched in the machine, updated frame by frame and painted onto
// an off-screen canvas, with plain boxes for the battlers. The battlers' state and the pack in use
// belong to the machine and outlive a script, so tests rebuild the battlers before each launch. A
// test must register the animation names and set the pack before it launches anything.
class Strips : public host::Drawn {
 protected:
  static constexpr int MOMENTS = 8, W = 240, H = 112;
  // Members are built in the order they stand here: the folder and the game must come before the
  // table and the pack, which read through them.
  const std::string folder = "data/generated/gba/kivvet/battle_anims/";
  tests::PracticeGame p{"brakken"};
  Ref<Table> data = p.game->cache.loadDataTable(folder + "pack.tdat");
  AnimPack pack{data, [this](const std::string& file) { return p.game->cache.read(folder + file); }};
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  AnimPainter painter{g};
  Ref<host::Canvas> canvas = g.newCanvas({.width = W, .height = 160});

  Strips() {  // copies of battlers are drawn as boxes, too
    host::ImageData box(64, 64);
    for (int y = 8; y < 56; ++y)
      for (int x = 8; x < 56; ++x) box.set(x, y, {150, 150, 150, 255});
    // Both arguments are ignored, so every copy shares this one image.
    painter.battler = [image = g.newImage(box)](int, int) { return AnimPainter::Battler{image}; };
  }
  void start(const Value& script) {
    // Rebuilding each battler in place gives it default values again, so no offset or tint mask
    // from the last script carries over.
    for (BattlerPresent& who : vm.present) {
      std::destroy_at(&who);
      std::construct_at(&who);
    }
    vm.launch(script.table(), {.species = {1, 2, 3, 4}});
  }
  void drawBattler(int position) {  // draws a battler as a box with an eye
    const BattlerPresent& who = vm.present[size_t(position)];
    if (who.hidden()) return;
    const auto [x, y] = vm.places.center(position);
    const PalAffine& tint = vm.tints.faded[size_t(AnimTints::BATTLERS + position)];
    auto box = [&](float grey, host::Rect rect) {
      g.setColor({grey * tint.m + tint.r, grey * tint.m + tint.g, grey * tint.m + tint.b, 1});
      g.rectangle(true, rect);
    };
    // A battler with shifted rows is drawn as 48 strips, each one pixel high. The shift is looked
    // up by screen line, not by row of the box: at an oy of 5 the same row reads five entries
    // further on. The clamp keeps the lookup within 0 to 159 when the box reaches past the screen.
    if (who.hShift)
      for (int row = -24; row < 24; ++row) {
        const float line = float(y + row) + who.oy;
        box(.6f, {float(x - 24) + who.ox + float(who.hShift->rows[size_t(std::clamp(line, 0.f, 159.f))]), line, 48, 1});
      }
    if (who.hShift) return g.setColor({});
    g.push();
    g.translate(float(x) + who.ox, float(y) + who.oy);
    g.rotate(who.rotation);
    g.scale(who.sx, who.sy);
    box(.6f, {-24, -24, 48, 48});
    // The eye spans 8 to 18 for position 0 and -18 to -8 for the others, so turning and mirroring
    // can be seen.
    box(.2f, {position ? -18.f : 8.f, -14, 10, 10});
    g.pop();
    g.setColor({});
  }
  host::ImageData moment() {
    g.setTarget(canvas);
    g.clear({.85f, .9f, .8f, 1});
    painter.begin(vm);
    // Runs once more than there are battlers, because band k lies beneath battler k and the last
    // band lies over them all: four battlers take bands 0 to 4.
    for (size_t k = 0; k <= vm.places.drawOrder().size(); ++k) {
      painter.band(k);
      if (k < vm.places.drawOrder().size()) drawBattler(vm.places.drawOrder()[k]);
    }
    g.setTarget(nullptr);
    return canvas->read();
  }
};

TEST_F(Strips, ShowWhatATaskDrawsAsLongAsItLasts) {
  addAnimations(names);
  vm.pack = &pack;
  start(data->get("labels")["SHOW_HazeScrollingFog"]);
  vm.update();
  // The picture after a single update serves as the empty scene for both comparisons.
  const host::ImageData clear = moment();
  for (int i = 0; i < 100; ++i) vm.update();
  EXPECT_FALSE(std::ranges::equal(moment().pixels(), clear.pixels()));
  vm.reset();
  EXPECT_TRUE(std::ranges::equal(moment().pixels(), clear.pixels()));
}

TEST_F(Strips, LetASpotlightThroughTheDark) {
  host::ImageData white(32, 32);
  for (int i = 0; i < 32 * 32; ++i) white.set(i % 32, i / 32, {255, 255, 255, 255});
  AnimSprite& light = *vm.sprites.get(vm.sprites.acquire());
  light.hole = true;
  light.picture = g.newImage(white);
  light.x = 120;
  light.y = 56;
  const host::ImageData bright = moment();
  vm.tints.veil = {AnimTints::Veil::Black, 16};
  const host::ImageData dark = moment();
  EXPECT_EQ(dark.at(10, 10).r, 0);
  EXPECT_EQ(dark.at(120, 56).r, bright.at(120, 56).r);
  // Row 130 is below the 112 rows of the scene, so the veil must leave it as it was.
  EXPECT_EQ(dark.at(10, 130).r, bright.at(10, 130).r) << "the panel lies below";
}

// Whatever a routine does to the battlers, they are back in place when its row is over; from either side, alone or with partners.
TEST_F(Strips, LeaveEverybodyWhereHeStood) {
  addAnimations(names);
  vm.pack = &pack;
  for (const auto& [label, script] : *data->get("labels").table()) {
    const std::string name = toText(label);
    if (!name.starts_with("SHOW_")) continue;
    for (const auto& [attacker, target] : {std::pair(0, 1), {1, 0}, {2, 3}, {3, 1}}) {
      // Attackers 2 and 3 exist only with partners, so the first two pairs play as single battles
      // and the last two as double ones.
      vm.places.isDouble = attacker > 1;
      for (BattlerPresent& who : vm.present) {
        std::destroy_at(&who);
        std::construct_at(&who);
      }
      vm.launch(script.table(), {.attacker = attacker, .target = target, .species = {1, 2, 3, 4}});
      int frames = 0;
      for (; vm.active && frames < 999; ++frames) vm.update();
      EXPECT_LT(frames, AnimVm::WAIT_CAP) << name << " of " << attacker;
      for (const BattlerPresent& who : vm.present) {
        const int at = int(&who - vm.present.data());
        EXPECT_FALSE(who.hidden()) << name << " of " << attacker << ": " << at;
        // Compared exactly: a routine that adds up fractions must still end on 0, not merely near
        // it.
        EXPECT_TRUE(who.ox == 0 && who.oy == 0) << name << " of " << attacker << ": " << at << " is at " << who.ox << ", " << who.oy;
        EXPECT_TRUE(who.sx == 1 && who.sy == 1 && who.rotation == 0 && who.alpha == 1) << name << " of " << attacker << ": " << at;
        EXPECT_TRUE(!who.hShift && !who.statMask && !who.mosaic) << name << " of " << attacker << ": " << at;
      }
    }
  }
}

TEST_F(Strips, OfADamagedPackAreDrawnAsFarAsTheyGo) {
  addAnimations(names);
  const char* many = std::getenv("TARNWICK_STRANGERS");
  // Two seeds by default, more through the variable. Nothing is expected of the pictures; the test
  // passes if every run gets through.
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 2); ++seed) {
    SeededRandom dice(seed);
    // A deep copy, since the spoiling would otherwise reach the table that the good pack uses.
    const Ref<Table> file = deepCopy(Value(data)).table();
    for (int left = 400; left; --left) tests::spoil(*file, dice);
    AnimPack damaged{file, [this](const std::string& name) { return p.game->cache.read(folder + name); }};
    vm.pack = &damaged;
    for (const char* list : {"labels", "moves", "general"}) {
      const Table* scripts = file->get(list).table();
      // The damage may have replaced a whole list by something that is no table.
      if (!scripts) continue;
      for (const auto& [name, script] : *scripts) {
        if (!script.isTable() || dice.draw(0, 9)) continue;
        start(script);
        for (int frames = 0; vm.active && frames < 120; ++frames) {
          vm.update();
          // Paints at frames 5, 35, 65 and 95.
          if (frames % 30 == 5) moment();
        }
      }
    }
    // The damaged pack dies at the end of this pass, so the machine must let go of it first.
    vm.reset();
    vm.pack = &pack;
  }
}

TEST_F(Strips, OfEveryRoutine) {
  addAnimations(names);
  vm.pack = &pack;
  std::map<std::string, Value> all;
  for (const auto& [label, script] : *data->get("labels").table())
    if (const std::string name = toText(label); name.starts_with("SHOW_")) all[name.substr(5)] = script;
  // Checked before the filter below, so choosing a few names does not make the rest count as
  // lacking a row.
  auto isShown = [&](const std::string& name) { EXPECT_TRUE(all.contains(name)) << name << " has no row in anim_routines.hpp"; };
  for (const auto& [name, callback] : names.callbacks) isShown(name);
  for (const auto& [name, func] : names.tasks) isShown(name);

  const auto file = host::system().env("TARNWICK_STRIPS");
  // Commas on both sides make only whole names match: Fang is found in ",Fang,Leer," but Fan is
  // not. With nothing chosen this is ",,", which keeps all routines and adds no moves.
  const std::string only = "," + host::system().env("TARNWICK_STRIPS_OF").value_or("") + ",";
  if (only != ",,") std::erase_if(all, [&](const auto& one) { return only.find("," + one.first + ",") == only.npos; });
  for (const auto& [move, script] : *data->get("moves").table())
    if (only.find("," + toText(move) + ",") != only.npos) all[toText(move)] = script;
  host::ImageData strips(W * MOMENTS, file ? H * int(all.size()) : 1);
  int y = 0;
  for (const auto& [name, script] : all) {
    int frames = 0;
    // The first run only measures the length; the second, below, stops at the moments to paint.
    for (start(script); vm.active && frames < 999; ++frames) vm.update();
    EXPECT_LT(frames, AnimVm::WAIT_CAP) << name;
    if (!file) continue;
    start(script);
    for (int i = 0, frame = 0; i < MOMENTS; ++i) {
      // Divides by nine so that the eight moments lie inside the run: 90 frames give 10, 20 and so
      // on to 80, leaving out the bare start and end.
      for (; frame < frames * (i + 1) / (MOMENTS + 1); ++frame) vm.update();
      // Takes the upper 112 of the canvas's 160 rows.
      strips.paste(moment(), i * W, y, 0, 0, W, H);
    }
    y += H;
  }
  if (file) std::ofstream(*file, std::ios::binary) << strips.encodePng();
}

}  // namespace gen3
