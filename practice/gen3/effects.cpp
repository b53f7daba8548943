// The sheets of field effects (grass over feet, splashes, sparkles, crumbs), and how each is animated.
#include <cmath>

#include "practice/brush.hpp"
#include "practice/gen3/new_creatures.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

using Colours = std::vector<uint16_t>;

// Clear, and the shades of one or more dyes, lightest first.
Colours dyeColours(std::string_view dyes) {
  // Place 0 is the clear one, so the n-th dye, counted from 0, fills places 1 + 4n to 4 + 4n. For
  // "wr" that puts w at 1 to 4 and r at 5 to 8, which is what put and its `which` count on.
  Colours made = {0};
  for (const char name : dyes)
    for (const uint16_t colour : dye(name)) made.push_back(colour);
  return made;
}

// A drawing in letters, of the n-th dye; blanks are clear.
void put(Picture& picture, int x, int y, std::string_view rows, int which = 0) {
  // The drawing goes to a scratch picture filled with NOTHING first, so that its blanks can be
  // told from its lightest shade, 0. Each shade then moves past the clear place and the dyes
  // before it: shade 3 of dye 1 becomes 1 + 4 + 3 = 8. Blanks leave the picture below as it was.
  Picture drawing(picture.width, picture.height, NOTHING);
  stamp(drawing, x, y, rows);
  for (int j = 0; j < picture.height; ++j)
    for (int i = 0; i < picture.width; ++i)
      if (const uint8_t shade = drawing.at(i, j); shade != NOTHING) picture.set(i, j, uint8_t(1 + which * 4 + shade));
}

void ring(Picture& picture, double x, double y, double wide, double high, uint8_t shade, double from = 0, double to = 1) {
  // There are enough steps that neighbouring points lie less than a pixel apart, so the line has
  // no gaps; the extra 8 serves tiny rings. `from` and `to` count in whole turns.
  const int steps = int(8 * (wide + high)) + 8;
  for (int i = 0; i < steps; ++i) {
    const double angle = (from + (to - from) * i / steps) * 2 * M_PI;
    picture.set(int(std::floor(x + wide * std::cos(angle))), int(std::floor(y + high * std::sin(angle))), shade);
  }
}

void puff(Picture& picture, double x, double y, double radius) {
  for (int j = 0; j < picture.height; ++j)
    for (int i = 0; i < picture.width; ++i) {
      // Distances are taken from the middle of each pixel, hence the .5. Light falls from the
      // upper left: with radius 3, shade 1 is where dx + dy is below -1, shade 2 up to 1.5, and
      // shade 3 beyond.
      const double dx = i + .5 - x, dy = j + .5 - y;
      if (std::hypot(dx, dy) < radius) picture.set(i, j, dy + dx < -radius / 3 ? 1 : dy + dx < radius / 2 ? 2 : 3);
    }
}

void oval(Picture& picture, double x, double y, double wide, double high) {  // lit from above, with an outline
  for (int j = 0; j < picture.height; ++j)
    for (int i = 0; i < picture.width; ++i) {
      // Here `far` is 1 on the edge whatever the two radii are. The outline takes 1.2 pixels of
      // the shorter radius: for 17 by 7 it begins at about .83, and so is thicker towards the long
      // ends.
      const double dx = (i + .5 - x) / wide, dy = (j + .5 - y) / high, far = std::hypot(dx, dy);
      if (far < 1) picture.set(i, j, far > 1 - 1.2 / std::min(wide, high) ? 4 : dy < -.2 ? 1 : dy < .4 ? 2 : 3);
    }
}

void star(Picture& picture, int x, int y, int size) {
  for (int i = -size; i <= size; ++i) {
    // `size` counts from the middle, so size 4 spans nine pixels; the tips are one shade darker
    // than the arms.
    picture.set(x + i, y, std::abs(i) == size ? 2 : 1);
    picture.set(x, y + i, std::abs(i) == size ? 2 : 1);
  }
}

// Collects one row for each effect. add draws the frames, stores the sheet in the cartridge at
// once and appends the row to objects_; write then puts out the list, so it has to follow the last
// add. Rows keep the order of the add calls.
class Effects {
 public:
  explicit Effects(Cartridge& cartridge) : cartridge_(cartridge) {}

  // `draw` fills a frame. `anims`: "1:10 2:10h" are frames with their steps, mirrored where an h or v says so; "@0" goes back to a command;
  // a stroke begins the next list.
  template <class Draw>
  void add(std::string_view name, int w, int h, int frames, const Colours& colours, std::string_view anims, Draw draw, int index = -1) {
    Picture sheet(w, h * frames);
    for (int frame = 0; frame < frames; ++frame) {
      // Each frame starts on a blank picture of its own, so a draw function need not clear
      // anything, and its coordinates begin at 0. Frames lie below one another in the sheet, frame
      // n at y = n * h.
      Picture one(w, h);
      draw(one, frame);
      sheet.paste(one, 0, frame * h);
    }
    const std::string file = std::string(name) + ".rgba";
    cartridge_.sheet(ROOT + "field_effects/" + file, sheet, colours);
    auto row = table({{"name", name}, {"rgba", file}, {"fw", w}, {"fh", h}, {"frames", frames}, {"anims", animations(anims)}});
    // A row without an index of its own has no such field at all; -1 is never written.
    if (index >= 0) row->set("index", index);
    objects_->append(row);
  }
  void write(bool dunmere) {
    auto manifest = table({{"objects", objects_}});
    if (dunmere) manifest->set("family", "dunmere");
    cartridge_.data(ROOT + "field_effects/objects.tdat", manifest);
  }

 private:
  static Ref<Table> animations(std::string_view text) {
    auto all = list();
    for (const std::string& one : split(text, '|')) {
      auto commands = list();
      for (const std::string& word : split(one, ' ')) {
        // Doubled spaces give empty words, which would make stoi throw.
        if (word.empty()) continue;
        if (word[0] == '@') {
          commands->append(list({"jump", std::stoi(word.substr(1))}));
          continue;
        }
        // stoi stops at the first character that is no digit, so "2:10h" gives frame 2, then 10
        // steps, and the h is found by searching the whole word. A frame word needs its colon, as
        // the steps are read from behind it.
        const size_t colon = word.find(':');
        const bool hflip = word.find('h') != std::string::npos, vflip = word.find('v') != std::string::npos;
        commands->append(list({"frame", std::stoi(word), std::stoi(word.substr(colon + 1)), hflip, vflip}));
      }
      // Each list gets its end, even one that closes with a jump: "1:8 0:8 1:8 0:8 @0" becomes
      // four frames, a jump to 0 and an end.
      commands->append(list({"end"}));
      all->append(commands);
    }
    return all;
  }

  Cartridge& cartridge_;
  Ref<Table> objects_ = list();
};

// --- grass

constexpr std::string_view SWAYING_BLADES = R"(
  .    .    .
 .+   .+   .+ .
 .+#  .+#  .+#.+
.-+#+.-+#+.-+#-+
.-+##.-+##.-+#-+
-+##+-+##+-+##++
 ##+ #+#+ ##+##+)";

void grass(Picture& picture, int sway, int height, std::string_view rows = SWAYING_BLADES) {
  Picture straight(16, 16);
  // `height` sets how far above the bottom edge the drawing starts: 7 puts its top at y 9, 12 at y
  // 4.
  put(straight, 0, 16 - height, rows);
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const int bent = y < 12 ? sway : 0;  // tips bend, roots do not
      // Adding 16 keeps the remainder from going negative, and blades pushed over one side come
      // back on the other: with sway 2, x 1 reads column 15. Clear pixels are skipped, so a second
      // call can lay its grass over the first.
      if (const uint8_t shade = straight.at((x - bent + 16) % 16, y)) picture.set(x, y, shade);
    }
}
// One sway for each of the five frames of tall and long grass; a sheet with more frames needs more
// entries here.
constexpr int SWAYS[] = {0, 1, 2, -1, 0};

void common(Effects& effects, bool dunmere) {
  // Colours have five bits each for red, green and blue, red lowest: 0x4BBF is 31, 29, 18. The
  // first entry is the clear place in every list, so shades begin at 1.
  const Colours sand = {0, 0x4BBF, 0x36DB, 0x2214, 0x152F}, warm = {0, 0x7FFF, 0x7F98, 0x7AF2};
  const Colours green = dyeColours("g"), water = {0, 0x7FFF, 0x7F78, 0x7ECF, 0x720A}, dust = dyeColours("s"), paper = dyeColours("wr");
  effects.add("tall_grass", 16, 16, 5, green, "1:10 2:10 3:10 4:10 0:10", [](Picture& p, int frame) { grass(p, SWAYS[frame], 7); });
  effects.add("long_grass", 16, 16, 5, green, "1:6 2:6 3:6 4:6 0:6", [](Picture& p, int frame) {
    grass(p, SWAYS[frame], 12);
    // The short layer is drawn last, in front of the tall one, and leans the other way.
    grass(p, -SWAYS[frame], 7);
  });
  effects.add("cut_grass", 8, 8, 1, green, "0:1", [](Picture& p, int) {
    put(p, 1, 2, R"(
 .-
.-+#
 +#)");
  });
  effects.add("splash", 16, 8, 2, water, "0:4 1:4", [](Picture& p, int frame) {
    const int out = 2 + frame * 2;
    for (const int side : {-1, 1}) {
      // The middle of a picture 16 wide lies between columns 7 and 8, so the right side needs one
      // less to mirror the left: 3 and 12 in frame 0, 1 and 14 in frame 1. There x + side already
      // reaches the edge columns 0 and 15.
      const int x = 8 + side * (3 + out) - (side > 0);
      p.set(x, 4 - frame, 1);
      p.set(x, 5 - frame, 2);
      p.set(x + side, 3 - frame, 1);
      p.set(x - side * 2, 6, 2);
      p.set(x - side, 6, 1);
    }
    ring(p, 8, 5.5, 4 + frame * 2, 1.6, 2);
  });
  effects.add("ripple", 16, 16, 5, water, "0:12 1:9 2:9 3:9 0:9 1:9 2:11 4:11", [](Picture& p, int frame) {
    const double wide = 3 + frame * 1.2;
    // x goes through the middles of pixels and stays inside `wide`, so the root below gets no
    // negative number. In frame 0 `wide` is 3, which gives columns 5 to 10.
    for (double x = -std::floor(wide) + .5; x < wide; ++x) {  // without its two ends: round, however small
      const int high = int(wide * .45 * std::sqrt(1 - x * x / (wide * wide)) + .2);
      // One column in four is left out. Adding 20 makes the number positive first, so that int
      // rounds the same way left and right of the middle.
      if (frame == 4 && int(x + 20) % 4 == 0) continue;  // it dissolves
      p.set(int(std::floor(8 + x)), 8 - high, frame < 3 ? 1 : 2);
      p.set(int(std::floor(8 + x)), 8 + high, 2);
    }
  });
  effects.add("hot_springs_water", 16, 16, 1, warm, "0:1", [](Picture& p, int) {
    // Only rows 8 to 15 are filled. The comparison y == 8 counts as 1, so the top row runs from 1
    // to 14 and its corners stay clear.
    for (int y = 8; y < 16; ++y)
      for (int x = y == 8; x < 16 - (y == 8); ++x) p.set(x, y, y == 8 || (x + y * 5) % 9 < 2 ? 1 : (x / 2 + y) % 3 ? 3 : 2);
  });
  effects.add("ground_impact_dust", 16, 8, 3, dust, "0:8 1:8 2:8", [](Picture& p, int frame) {
    // The two puffs part, rise and shrink: centres 5 and 11 with radius 2.6 at first, 1 and 15
    // with radius 1.6 in the last frame.
    for (const int side : {-1, 1}) puff(p, 8 + side * (3 + frame * 2), 5 - frame, 2.6 - frame * .5);
  });
  // Footprints by direction: down, up, left, right.
  auto prints = [](int deep) {
    // Frame 0 has upright prints and frame 1 lying ones. `deep` is the shade of the print and a
    // switch as well: above 2 it adds a light rim below each foot.
    return [deep](Picture& p, int frame) {
      for (const int foot : {0, 1}) {
        const int x = frame ? 3 + foot * 6 : 4 + foot * 5, y = frame ? 6 + foot * 5 : 4 + foot * 5;
        fill(p, x, y, frame ? 4 : 3, frame ? 2 : 4, uint8_t(deep));
        if (deep > 2) fill(p, x, y + (frame ? 2 : 4), frame ? 4 : 3, 1, 1);
      }
    };
  };
  // Two drawings serve four directions: up is frame 0 upside down, and right is frame 1 mirrored.
  // The first two lists are alike.
  constexpr std::string_view WAYS = "0:1|0:1|0:1v|1:1|1:1h";
  effects.add("sand_footprints", 16, 16, 2, sand, WAYS, prints(2));
  effects.add("deep_sand_footprints", 16, 16, 2, sand, WAYS, prints(3));
  effects.add("surf_blob", 32, 32, 6, dyeColours("b"), "0:1", [](Picture& p, int frame) {
    // Frames come in pairs, so frame 5 is the left view with its back sunk.
    const int way = frame / 2, low = frame % 2;  // down, up, left; its back sinks a little
    for (int y = 0; y < 32; ++y)
      for (int x = 0; x < 32; ++x) {
        const double dx = (x - 15.5) / (way == 2 ? 14 : 11), dy = (y - 19.5 - low) / (way == 2 ? 7.5 : 9.5), far = std::hypot(dx, dy);
        if (far < 1) p.set(x, y, far > .86 ? 4 : dx + dy < -.6 ? 1 : dx + dy < .5 ? 2 : 3);
      }
    const int y = 21 + low;
    if (way == 0) {
      fill(p, 10, y, 2, 3, 4);
      fill(p, 20, y, 2, 3, 4);
      fill(p, 14, y + 4, 4, 1, 4);
    }
    if (way == 1) put(p, 13, 25 + low, "#    #\n-#  #-\n.-##-.");
    if (way == 2) {
      fill(p, 6, y - 3, 2, 3, 4);
      put(p, 27, y - 7, "  #\n #-#\n#--#\n ##");
    }
    // Each fourth column stays without foam, and the gaps shift by two between the frames of a
    // pair: x 4, 8, 12 with the back up, 6, 10, 14 with it sunk.
    for (int x = 3; x < 29; ++x)
      if ((x + low * 2) % 4) p.set(x, 28 + (x / 4) % 2, x % 2 ? 1 : 2);  // foam
  });
  auto shadow = [](double wide, double high) {
    // The radii are captured by value, because the parameters are gone by the time add calls the
    // drawing. Only shade 1 is used, so a list of two colours is enough.
    return [wide, high](Picture& p, int) {
      for (int y = 0; y < p.height; ++y)
        for (int x = 0; x < p.width; ++x)
          if (std::hypot((x + .5 - p.width / 2.) / wide, (y + .5 - p.height / 2.) / high) < 1) p.set(x, y, 1);
    };
  };
  const Colours dark = {0, 0x1CE7};
  effects.add("shadow_medium", 16, 8, 1, dark, "0:1", shadow(6, 2.5));
  effects.add("puzzle_rock_fragments", 8, 8, 4, dyeColours("a"), "0:1", [](Picture& p, int frame) {
    puff(p, 3.5 + frame % 2, 3.5 + frame / 2, 3.2 - frame * .2);
    for (int i = 0; i < 3; ++i) p.set(2 + i + frame % 2, 5 - i, 4);
  });
  // Shades 1 to 4 come from the first dye, and 5 is the lightest of the second, so frame 1 gets
  // the bright rim and gleam. The first list rests on frame 0; the second flashes without end.
  effects.add("kivball_glow", 8, 8, 2, dyeColours("sw"), "0:1|1:8 0:8 1:8 0:8 @0", [](Picture& p, int frame) {
    puff(p, 4, 4, 3);
    ring(p, 4, 4, 2.9, 2.9, frame ? 5 : 4);
    if (frame) fill(p, 3, 2, 2, 3, 5);
  });
  effects.add("warp_arrow", 16, 16, 3, paper, "0:1", [](Picture& p, int frame) {  // pointing down, up, left
    // Line i of the triangle is 2i + 1 pixels long. Pointing down, its tip (i = 0) is at y 10 and
    // its base at y 3; the left one is the same shape with x and y exchanged. Shades 6 to 8 belong
    // to the second dye.
    for (int i = 0; i < 8; ++i)
      for (int side = -i; side <= i; ++side) {
        const uint8_t shade = std::abs(side) == i || i == 7 ? 8 : i < 3 ? 6 : 7;
        if (frame < 2)
          p.set(7 + side, frame ? 3 + i : 10 - i, shade);
        else
          p.set(3 + i, 7 + side, shade);
      }
  });
  effects.add("escalator", 16, 16, 4, dyeColours("a"), "0:1", [](Picture& p, int frame) {
    // Stripes repeat every four rows and move up one row with each frame, so frame 3 leads back
    // into frame 0 without a jump.
    for (int y = 0; y < 16; ++y)
      for (int x = 1; x < 15; ++x) p.set(x, y, uint8_t(1 + (y + frame) % 4));
  });
  effects.add("itemfinder_arrow_star", 16, 16, 5, paper, "0:1", [](Picture& p, int frame) {
    if (frame == 4) {
      star(p, 8, 8, 6);
      star(p, 8, 8, 3);
      return ring(p, 8.5, 8.5, 2, 2, 7);
    }
    put(p, 3, 2, "    ##\n   #..#\n  #....#\n #......#\n####..####\n   #..#\n   #..#\n   ####", 1);
  });

  // Five signs, each in three steps, until its bubble is whole. The first family's hang lower: there they keep off the hats.
  static constexpr std::string_view SIGNS[] = {"##\n##\n##\n\n##", "#  #\n ##\n ##\n#  #", "## ##\n## ##\n## ##\n\n## ##",
                                               " #  #\n\n#    #\n ####", "###\n  ##\n ##\n\n ##"};
  static constexpr std::string_view HEART = " ## ##\n#######\n #####\n  ###\n   #";
  auto bubble = [](Picture& p, int size, int bottom) {
    // Size 0 is 4 by 3 pixels, size 2 is 14 by 11. The box hangs from `bottom`, with its tail at
    // row bottom - 1: a full bubble starts at y 0 for bottom 12, and at y 3 for bottom 15.
    const int w = 4 + size * 5, h = 3 + size * 4, x = (16 - w) / 2, y = bottom - h - 1;
    // Two crossing boxes of the dark shade leave the four corners clear; the lighter box inside
    // them then leaves an outline one pixel thick. The next fill opens that outline where the tail
    // joins.
    fill(p, x + 1, y, w - 2, h, 4);
    fill(p, x, y + 1, w, h - 2, 4);
    fill(p, x + 1, y + 1, w - 2, h - 2, 1);
    fill(p, 7, y + h - 1, 2, 1, 1);
    p.set(6, y + h, 4);
    p.set(7, y + h, size ? 1 : 4);
    p.set(8, y + h, 4);
  };
  if (!dunmere)
    effects.add("emoticons", 16, 16, 15, paper, "0:1", [&](Picture& p, int frame) {
      // Fifteen frames are five signs of three steps: frame 8 is sign 2 at its last step. The sign
      // is drawn only then, as the smaller bubbles have no room for it.
      const int sign = frame / 3;
      bubble(p, frame % 3, 12);
      if (frame % 3 == 2)
        put(p, sign == 3 ? 5 : sign == 2 ? 6 : sign == 0 ? 7 : 6, sign == 1 || sign == 3 ? 4 : 3, SIGNS[sign], sign == 4 ? 0 : 1);
    });
  else
    effects.add("emoticons", 16, 16, 3, paper, "0:1", [&](Picture& p, int frame) {
      // Here each frame is a whole bubble with a sign of its own, so there are no growing steps.
      bubble(p, 2, 15);
      if (frame == 2)
        put(p, 5, 6, HEART, 1);
      else
        put(p, frame ? 6 : 7, 6, SIGNS[frame ? 4 : 0], frame ? 0 : 1);
    });
  // The bird that carries the player when he flies. With the player on its back its wings are down.
  const Picture bird = Pictures().front("battle/front/dez_008");
  const std::vector<uint16_t> feathers = colours(coatOf(8, "NORMAL"));
  effects.add("fly_bird", 64, 64, 5, feathers, "0:1", [&](Picture& p, int frame) {
    if (frame == 0) {
      // This takes the place of the whole blank picture, and returning early keeps the shift of
      // shades at the end away from it.
      p = bird;
      return;
    }
    oval(p, 33, 42, 17, 7);
    oval(p, 15, 37, 7, 6);
    oval(p, 37, 46, 13, 5);
    for (int i = 0; i < 8; ++i) {
      fill(p, 3 + i, 38 - i / 4, 1, 2 + i / 4, 4);
      fill(p, 48 + i, 38 - i / 2, 2, 5, uint8_t(i % 3 ? 2 : 4));
    }
    fill(p, 13, 35, 2, 2, 4);
    // The ovals draw with shades 1 to 4. In the list of feathers 3 becomes 4 and 4 becomes 5,
    // while 1, 2 and clear stay as they are.
    for (uint8_t& tone : p.shades) tone = uint8_t(tone > 2 ? tone + 1 : tone);  // its colours begin later in the sheet
  });
  // Up to here both families have the same names in the same order, since emoticons is one row in
  // either form. An effect added below leaves the first family's list unchanged.
  if (!dunmere) return;

  // --- only in the second family
  effects.add("short_grass", 16, 16, 2, green, "1:8 0:8",
              [](Picture& p, int frame) { put(p, 0, 12 - frame, "  .   .   .\n .+# .+# .+# .\n.-+#.-+#.-+#-+"); });
  effects.add("sand_pile", 16, 8, 3, sand, "0:4 1:4 2:8", [](Picture& p, int frame) {
    // The pile is a pixel higher between x 4 and 11, and another in frame 1: there its top is at y
    // 3, against 4 before and after.
    for (int x = 1; x < 15; ++x)
      for (int y = 5 - frame % 2 - (x > 3 && x < 12); y < 8; ++y) p.set(x, y, y > 6 ? 3 : (x + y + frame) % 4 ? 2 : 1);
  });
  // The first three lists show the upright track and the next two the level one. The last four
  // make all the corners from two bends, mirrored where needed.
  effects.add("bike_tire_tracks", 16, 16, 4, sand, "0:1|0:1|0:1|1:1|1:1|2:1|2:1h|3:1h|3:1", [](Picture& p, int frame) {
    for (int i = 0; i < 16; ++i) {
      const uint8_t shade = i % 3 ? 3 : 2;
      if (frame == 0) fill(p, 7, i, 2, 1, shade);
      if (frame == 1) fill(p, i, 10, 1, 2, shade);
      if (frame >= 2 && i < 12) {
        // Step 11 gives exactly a quarter turn. Frame 2 thus begins at column 7 of the bottom row,
        // where the upright track runs, and ends at the right edge.
        const double turn = i * M_PI / 22;
        fill(p, int(15 - 8 * std::cos(turn)), int(frame == 2 ? 15 - 6 * std::sin(turn) : 3 + 8 * std::sin(turn)), 2, 2, shade);
      }
    }
  });
  effects.add("bubbles", 16, 16, 4, water, "0:6 1:6 2:6 3:6 2:6 3:6", [](Picture& p, int frame) {
    ring(p, 6, 11 - frame, 1.6 + frame * .3, 1.6 + frame * .3, 1);
    ring(p, 11, 13 - frame * 2, 1.2, 1.2, 2);
    if (frame > 1) ring(p, 9, 6, 1, 1, 1);
  });
  auto leaves = [](int high) {
    return [high](Picture& p, int frame) {
      for (int i = 0; i < 6; ++i) {
        // Six leaves fly at 15, 45 and so on to 165 degrees, a fan over the upper half. `high`
        // stretches their rise: 6 by 1.2, 8 by 1.6.
        const double angle = (i + .5) * M_PI / 6, far = 3 + frame * 1.6;
        put(p, int(7 - std::cos(angle) * far), int(11 - std::sin(angle) * far * high / 5), i % 2 ? ".+\n#" : "-#\n +");
      }
    };
  };
  effects.add("jump_tall_grass", 16, 16, 4, green, "0:4 1:4 2:4 3:8", leaves(6));
  effects.add("jump_long_grass", 16, 16, 4, green, "0:4 1:4 2:4 3:8", leaves(8));
  auto spray = [](int drops) {
    return [drops](Picture& p, int frame) {
      const double middle = p.width / 2., floor = p.height - 4;
      ring(p, middle, floor, 2 + frame * middle / 5, 1 + frame * .5, 2);
      // From frame 3 on only the ring is left, which concerns the big splash, the one with four
      // frames. Its 8 drops are two pixels wide, since 8 / 7 is 1; the 5 of the small one stay one
      // wide.
      for (int i = 0; i < drops && frame < 3; ++i) {
        const double angle = (i + .5) * M_PI / drops, far = (2 + frame * 2) * middle / 8;
        fill(p, int(middle - std::cos(angle) * far), int(floor - std::sin(angle) * far * 1.2), 1 + drops / 7, 2, 1);
      }
    };
  };
  effects.add("jump_small_splash", 16, 8, 3, water, "0:4 1:4 2:4", spray(5));
  effects.add("jump_big_splash", 16, 16, 4, water, "0:8 1:8 2:8 3:8", spray(8));
  effects.add("water_surfacing", 16, 16, 4, water, "0:8 1:8 2:8 3:8 @0", [](Picture& p, int frame) {
    ring(p, 8, 9, 3 + frame, 1.5 + frame * .5, 1);
    ring(p, 8, 9, 1.5 + frame * .8, 1, 2);
  });
  const Colours light = {0, 0x7FFF, 0x3BFF, 0x231F};
  // The star grows and shrinks again: on a picture 16 wide the sizes are 1, 3, 4, 3, with the
  // division by 10 rounding down.
  auto twinkle = [](Picture& p, int frame) { star(p, p.width / 2, p.height / 2, std::min(frame + 1, 5 - frame) * p.width / 10); };
  effects.add("small_sparkle", 16, 16, 4, light, "0:3 1:3 2:3 3:3 0:3 1:3 2:3 3:3", twinkle);
  effects.add("sparkle", 16, 16, 4, light, "0:5 1:5 2:5 3:5 2:5 1:5 0:5", [=](Picture& p, int frame) {
    twinkle(p, frame);
    star(p, 3 + frame * 3, 3 + frame % 2 * 9, 1);
  });
  auto ashes = [](double most) {
    return [most](Picture& p, int frame) {
      // The five puffs spread, rise and shrink. In frame 4 the outer ones have centres 10 pixels
      // from the middle, beyond the edge; puff goes through the picture's own pixels only, so they
      // are simply cut off.
      for (int i = 0; i < 5; ++i)
        puff(p, p.width / 2. + (i - 2) * (1 + frame), p.height * .7 - frame * (1 + i % 2 * 1.5), most - frame * .5);
    };
  };
  effects.add("ash", 16, 16, 5, dyeColours("a"), "0:6 1:6 2:6 3:6 4:6", ashes(3));
  effects.add("ash_puff", 16, 16, 5, dyeColours("a"), "0:6 1:6 2:6 3:6 4:6", ashes(4), 32);
  effects.add("ash_launch", 16, 16, 5, dyeColours("a"), "0:4 1:4 2:4 3:4 4:4", ashes(5), 33);
  effects.add("sand_pillar", 16, 32, 4, sand, "0:8 1:8 2:8 3:8", [](Picture& p, int frame) {
    // The top sinks by six rows a frame, from y 4 to y 22, while the foot stays on the bottom
    // edge.
    for (int y = 4 + frame * 6; y < 32; ++y)
      for (int x = 3; x < 13; ++x) p.set(x, y, x == 3 || x == 12 ? 4 : x < 6 ? 1 : (y + x) % 5 ? 2 : 3);
  });
  auto opening = [](Picture& p, int frame) {
    // A dark hole opens inside the growing puff. Its radius is negative in frame 0, so there is
    // none yet; frame 1 has four pixels of it, and in frame 4 it is 5.5 within 8.4.
    puff(p, 8, 8, 2 + frame * 1.6);
    for (int y = 0; y < 16; ++y)
      for (int x = 0; x < 16; ++x)
        if (std::hypot(x - 7.5, y - 7.5) < frame * 1.5 - .5) p.set(x, y, 4);
  };
  constexpr std::string_view OPENS = "0:8 1:8 2:8 3:8 4:8";
  effects.add("secret_power_cave", 16, 16, 5, dyeColours("a"), OPENS, opening);
  // Three lists: the opening, a rest on frame 0, and the opening mirrored.
  effects.add("secret_power_tree", 16, 16, 5, green, "0:8 1:8 2:8 3:8 4:8|0:1|0:8h 1:8h 2:8h 3:8h 4:8h", opening);
  effects.add("secret_power_shrub", 16, 16, 5, green, OPENS, opening);
  effects.add("bird", 64, 64, 1, feathers, "0:1", [&](Picture& p, int) { p = bird; });
  effects.add("shadow_small", 8, 8, 1, dark, "0:1", shadow(3.5, 2));
  effects.add("shadow_large", 32, 8, 1, dark, "0:1", shadow(12, 3.5));
  effects.add("shadow_extra_large", 64, 32, 1, dark, "0:1", shadow(24, 9));
  auto disguise = [&](std::string_view name, char coat, int bumps) {  // a trainer's disguise, which falls apart when he is found
    // A single char has no end mark, so the view is given its length, 1. Capturing by reference is
    // fine here, as add calls the drawing before it returns.
    effects.add(name, 16, 32, 5, dyeColours({&coat, 1}), "0:1 1:4 2:4 3:4 4:4", [&](Picture& p, int frame) {
      // Bumps are stacked upwards, the first in the middle and the rest in turn two pixels right
      // and left. For the tree they start at y 26, 22.5, 19 and 15.5; each frame lowers and
      // shrinks them.
      for (int i = 0; i < bumps; ++i)
        puff(p, 8 + (i % 2 * 2 - 1) * (i ? 2 : 0), 26 - i * 14. / bumps + frame * 2, 7 - frame * 1.2 - i * .5);
    });
  };
  disguise("tree_disguise", 'g', 4);
  disguise("mountain_disguise", 'a', 3);
  disguise("sand_disguise", 's', 2);
}

// Stripes that rush by behind a creature on its way; they repeat.
void streaks(Cartridge& cartridge, std::string_view where, const Colours& colours) {
  // The ground is shade 1, not clear, so the sheet covers its whole area.
  Picture sheet(256, 80, 1);
  for (int y = 0; y < 80; ++y)
    for (int i = 0; i < 3; ++i) {
      // Multiplying scatters the stripes in the same way on each run. The test on y + i lets
      // exactly one i through for each row: row 1 takes i = 2, beginning at 275 % 256 = 19 with
      // length 31. Stripes that pass column 255 go on at 0, so the sheet can repeat sideways.
      const int begin = (y * 97 + i * 89 + y / 3 * 41) % 256, length = 20 + (y * 13 + i * 29) % 60;
      if ((y + i) % 3 == 0)
        for (int x = 0; x < length; ++x) sheet.set((begin + x) % 256, y, uint8_t(x > length * 2 / 3 ? 4 : x > length / 3 ? 3 : 2));
    }
  cartridge.sheet(ROOT + "field_effects/field_move_streaks_" + std::string(where) + ".rgba", sheet, colours);
}

// --- palettes, mirror images, shadows

uint8_t wide(int five) { return uint8_t((five * 255 + 15) / 31); }

// All people share one palette of all dyes, and another one in the colours of water for their reflections.
void looks(Cartridge& cartridge) {
  // Both lists begin with an entry for the clear place and grow in step, so a shade has the same
  // number in each: 1 + 14 * 5 = 71 entries.
  auto own = list({list({0, 0, 0})}), mirrored = list({list({0, 0, 0})});
  for (const char name : std::string_view("hgbrswycvmnaij")) {
    const auto [light, base, dark, outline] = dye(name);
    // The middle between two packed colours, without taking them apart: each is halved, and the
    // mask drops the bits that slide into the neighbouring colour. The lost halves can make it one
    // darker, as 31 and 31 give 30.
    const uint16_t between = uint16_t((base >> 1 & 0x3DEF) + (dark >> 1 & 0x3DEF));
    for (const uint16_t colour : {light, base, between, dark, outline}) {
      const int r = colour & 31, g = colour >> 5 & 31, b = colour >> 10 & 31;
      own->append(list({wide(r), wide(g), wide(b)}));
      // Five parts of the colour and three of a fixed blue. Black becomes 5, 7, 10 and white 24,
      // 27, 30, so the results stay within five bits.
      mirrored->append(list({wide((r * 5 + 14 * 3) / 8), wide((g * 5 + 21 * 3) / 8), wide((b * 5 + 29 * 3) / 8)}));
    }
  }
  auto people = table();
  // Every number gets the same row. Its two tags are the keys of `palettes` below, and `mirrors`
  // ties them together in the same way; these have to change together.
  for (int number = 0; number < 256; ++number)
    people->set(number, table({{"slot", 0}, {"paletteTag", 1}, {"reflectionTag", 2}, {"shadow", 1}}));
  auto palettes = table();
  palettes->set(1, own);
  palettes->set(2, mirrored);
  auto mirrors = table();
  mirrors->set(1, 2);
  auto radii = table();
  // The key is the size so far, so the radii are numbered from 0, largest first.
  for (const int radius : {200, 72, 64, 56, 48, 40, 32, 24}) radii->set(int(radii->size()), radius);
  cartridge.data(
      ROOT + "field_fc/manifest.tdat",
      table({{"gfx", people}, {"palTagNone", 0x11FF}, {"playerReflections", mirrors}, {"palettes", palettes}, {"flashRadii", radii}}));
}

// Earth, a sprout, a bush, blossoms, fruit: two pictures of the last.
void berryTrees(Cartridge& cartridge) {
  auto trees = table();
  for (const auto& [id, fruit] : {std::pair(1, 'r'), {2, 'b'}, {3, 'y'}}) {
    Picture sheet(16, 64);
    for (int frame = 0; frame < 2; ++frame) {
      Picture one(16, 32);
      fill(one, 7, 24, 2, 7, 8);
      // Leaves are drawn after the trunk and cover its top, and the fruit comes after the leaves.
      // In the second picture the leaves move by .6 and the fruit by a whole pixel, which makes
      // the tree sway.
      for (const auto& [x, y] : {std::pair(5, 20), {11, 20}, {8, 16}}) puff(one, x + frame * .6, y, 4.5);
      for (const auto& [x, y] : {std::pair(4, 21), {10, 22}, {8, 15}, {12, 18}}) {
        fill(one, x + frame, y, 2, 2, 6);
        one.set(x + frame, y, 5);
      }
      sheet.paste(one, 0, frame * 32);
    }
    const std::string file = "tree_" + std::to_string(id) + ".rgba";
    // The braces make a string of two letters; round brackets would read 'g' as a count. Leaves
    // thus have shades 1 to 4 and the fruit 5 to 8, from which the trunk borrows the darkest.
    cartridge.sheet(ROOT + "berry_trees/" + file, sheet, dyeColours(std::string{'g', fruit}));
    trees->set(id, table({{"file", file},
                          {"width", 16},
                          {"height", 64},
                          {"frames", list({table({{"y", 0}, {"w", 16}, {"h", 32}}), table({{"y", 32}, {"w", 16}, {"h", 32}})})}}));
  }
  cartridge.data(ROOT + "berry_trees/manifest.tdat", table({{"trees", trees}}));
}

}  // namespace

void writeEffects(Cartridge& cartridge, bool dunmere) {
  Effects effects(cartridge);
  common(effects, dunmere);
  // The list is filled by common, so this call has to come after it.
  effects.write(dunmere);
  streaks(cartridge, "outdoors", dyeColours("b"));
  streaks(cartridge, "indoors", dyeColours("v"));
  if (!dunmere) return;
  looks(cartridge);
  berryTrees(cartridge);
}

}  // namespace practice::gen3
