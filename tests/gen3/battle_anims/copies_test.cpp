// Copies of battlers, in a battle's whole picture.
#include <gtest/gtest.h>

#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"
#include "gen3/battle_view/scene_bench.hpp"

namespace gen3 {

// A copy that lies exactly over its battler cannot be seen, nor whether it is drawn row by row.
static void standStill(TaskFlow& f) {
  for (int position : {0, 1})
    f.copy(position, [](AnimSprite& s, SpriteFlow& f) {
      // The depth differs from the battler's, yet the picture must not.
      s.z += 10;
      for (;;) f.frame();
    });
  // The routine must not return, or it would end and take its copies along. frame() gives control
  // back until the next call, and the test ends it with a reset.
  for (;;) f.frame();
}
static void inRows(TaskFlow& f) {
  // The real battler is hidden, so what can be seen of him comes from the painter. Each line is
  // drawn from its own line with no shift, which must give the same picture.
  f.vm->present[0].visible = false;
  f.show(195, [](AnimPainter& painter) { painter.rows(0, {.of = [](int line) { return Spot{0, line}; }}); });
  for (;;) f.frame();
}
static void rippled(TaskFlow& f) {
  ShiftedRows rows(f, 0);
  f.frame();
  // All 160 lines of the screen move by the same 3, set on the second call; the picture has to
  // differ from the plain one.
  for (int line = 0; line < 160; ++line) rows.set(line, 3);
  for (;;) f.frame();
}

TEST(AnimCopies, LieWhereBattlersDo) {
  auto window = std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  for (const std::string edition : {"brakken", "torvane"}) {
    SceneBench s(edition, *window->graphics());
    s.enter(0, 4, 12);
    s.enter(1, 7, 5);
    const PicCoords coords(s.game->cache);
    // No animation is launched here, so the places of both figures are given by hand: the back of
    // the one, the front of the other.
    s.vm.places.figures[0] = coords.of(4, true);
    s.vm.places.figures[1] = coords.of(7, false);
    s.vm.active = true;
    const host::ImageData plain = s.picture();
    // True if the routine leaves the picture as it was without it.
    auto shownBy = [&](TaskFunc routine) {
      AnimTask& t = s.vm.add("test", AnimTask::Kind::Visual, routine);
      // Sprites move before the routine, so a copy made in the first round gets its first callback
      // in the second. Three rounds are enough for all three routines to show.
      for (int i = 0; i < 3; ++i) {
        for (size_t n = 0; n < s.vm.sprites.size(); ++n)
          if (AnimSprite& one = s.vm.sprites[n]; one.active) one.callback(one, s.vm);
        routine(t, s.vm);
      }
      const host::ImageData picture = s.picture();
      s.vm.reset();
      s.vm.active = true;
      // inRows has hidden battler 0; the next routine must start from the scene that plain shows.
      s.vm.present[0].visible = true;
      return std::ranges::equal(picture.pixels(), plain.pixels());
    };
    EXPECT_TRUE(shownBy(task<standStill>)) << edition;
    EXPECT_TRUE(shownBy(task<inRows>)) << edition;
    // The counterpart of the two above: it proves that the comparison does notice a shift of 3.
    EXPECT_FALSE(shownBy(task<rippled>)) << edition;
    EXPECT_FALSE(s.vm.present[0].hShift) << "they lie straight again";
  }
}

// The attacker passes the place of the target, in its own colours.
static void passBy(TaskFlow& f) {
  f.copy(
      1, [](AnimSprite&, SpriteFlow&) {}, 0);
  for (;;) f.frame();
}
TEST(AnimCopies, OfOthersWearTheirOwnSheen) {
  auto window = std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  SceneBench s("brakken", *window->graphics());
  s.enter(0, 4, 12);
  s.enter(1, 7, 5);
  s.vm.active = true;
  AnimTask& t = s.vm.add("test", AnimTask::Kind::Visual, task<passBy>);
  // One call is enough to make the copy, which then stands still.
  t.func(t, s.vm);
  // With both battlers hidden, a change of colours can reach the picture only through the copy.
  s.vm.present[0].visible = s.vm.present[1].visible = false;
  const host::ImageData plain = s.picture();
  auto looksOther = [&](int position) {
    s.at(position).dez->isShiny = true;
    const host::ImageData picture = s.picture();
    // Emptied, not set to false, so that the second question starts from the same creatures as
    // plain.
    s.at(position).dez->isShiny.reset();
    return !std::ranges::equal(picture.pixels(), plain.pixels());
  };
  // The copy stands in for battler 0, so his sheen changes it and that of battler 1 does not.
  EXPECT_TRUE(looksOther(0));
  EXPECT_FALSE(looksOther(1));
}

}  // namespace gen3
