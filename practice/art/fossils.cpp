// The fossils in the museum.
#include "practice/art/draw_lists.hpp"

namespace practice {
namespace {

constexpr Coat BONE{0, 0, 1, 1, 1};
constexpr std::string_view GRAIN = R"(
    +                  
            +          
                       
                     + 
       +               
                +      
 +                     
                       
            +          
    +              +   
                       )";

// Returns the sketch, not a finished picture, so that bones can still be painted on it; each
// caller ends with done().
Sketch slab() {
  Sketch sketch(56, 56);
  const Form stone = shape({{5, 8, 1}, {22, 3}, {46, 5, 1}, {53, 19}, {50, 47, 1}, {33, 53}, {8, 50, 1}, {2, 30}});
  sketch.paint(stone, {0, 1, 2, 2, 4});
  sketch.pattern(stone, GRAIN);
  return sketch;
}

// A flying creature that came down head first.
Picture flying() {
  Sketch sketch = slab();
  const Form wing = limb({{25, 27, 2.2}, {17, 23, 2}, {11, 11, 1.8}}) + limb({{17, 23, 1.8}, {8, 23, 1.5}}) +
                    limb({{17, 23, 1.8}, {9, 32, 1.5}}) + limb({{18, 24, 1.8}, {17, 37, 1.5}});
  // The picture is 56 wide, so 27.5 is its middle and a joint at x 25 comes back at 30. Both wings
  // are added up first to be painted as one form.
  sketch.paint(wing + wing.mirrored(27.5), BONE);
  sketch.paint(limb({{25, 9, 1.3}, {29, 15, 1.7}, {27.5, 22, 2}, {27.5, 36, 2}}), BONE);
  for (int y : {20, 24, 28, 32}) sketch.mark(limb({{22, y + 1., 0.8}, {27.5, double(y), 0.8}, {33, y + 1., 0.8}}), 0);
  sketch.paint(ball(27.5, 39, 6, 5) + shape({{23, 41, 1}, {32, 41, 1}, {29, 51, 1}}), BONE);
  sketch.put(24, 38, "##  ##\n##  ##");
  return sketch.done();
}

// A crawling creature at the end of its last steps.
Picture crawling() {
  Sketch sketch = slab();
  // Each leg stands 6 to the right of the one before and 2 lower, to follow the tilted shell: the
  // first starts at (13, 25), the last at (31, 31).
  for (int i = 0; i < 4; ++i) sketch.paint(limb({{13. + i * 6, 25. + i * 2, 2.2}, {10. + i * 6, 35. + i * 2, 1.7}}), BONE);
  sketch.paint(ball(21, 21, 13, 10.5, 25), {0, 0, 1});
  // Cutting out a ball one pixel smaller leaves a thin ring: with less = 3 the radii are 10 and
  // 7.5 outside, 9 and 6.5 inside.
  for (double less : {3., 6., 9.}) sketch.mark(ball(21, 21, 13 - less, 10.5 - less, 25) - ball(21, 21, 12 - less, 9.5 - less, 25), 2);
  sketch.paint(ball(10.5, 14.5, 5, 4.5), BONE);
  sketch.put(8, 13, "#  #");
  for (auto [x, y] : {std::pair{37, 34}, {41, 40}, {42, 33}, {46, 39}, {45, 46}}) sketch.put(x, y, "##\n##");
  return sketch.done();
}

constexpr Drawing FOSSIL_DRAWINGS[] = {{"battle/front/fossilresin_dez", flying}, {"battle/front/fossildome_dez", crawling}};

}  // namespace

std::span<const Drawing> fossilDrawings() { return FOSSIL_DRAWINGS; }

}  // namespace practice
