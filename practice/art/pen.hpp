// Creatures that are drawn once for both sides.
#pragma once

#include <span>

#include "practice/art/draw_forms.hpp"

namespace practice {

// The picture from behind has the same forms, smaller and without the face.
struct Pen {
  const int size;
  const bool behind;
  // Its size is worked out from the two members above, so they have to stay declared before it.
  Sketch sketch{behind ? 32 : size, behind ? 32 : size};

  // Brings a picture down to about 32 pixels: 56 * 0.58 is 32.5 and 40 * 0.78 is 31.2.
  double zoom() const { return size == 56 ? 0.58 : 0.78; }
  Form seen(const Form& form) const {
    const double middle = (size - 1) / 2.;
    // Mirrors, scales, then moves the middle to x 13.5. With size 56, x 10 becomes 45, then 26.1,
    // then 23.65. line() gets the same value in one formula, so the two must change together.
    return behind ? form.mirrored(middle).scaled(zoom()).moved(13.5 - middle * zoom(), 0) : form;
  }
  void paint(const Form& form, const Coat& coat) { sketch.paint(seen(form), coat); }
  void mark(const Form& form, uint8_t shade) { sketch.mark(seen(form), shade); }
  // Only the form shrinks; the rows and their offset stay as they are.
  void pattern(const Form& form, std::string_view rows, int x = 0, int y = 0) { sketch.pattern(seen(form), rows, x, y); }
  void line(Dots dots, uint8_t shade) {
    const double middle = (size - 1) / 2.;
    for (Dot& dot : dots)
      if (behind) dot = {13.5 + (middle - dot.x) * zoom(), dot.y * zoom()};
    sketch.line(dots, shade);
  }
  void face(int x, int y, std::string_view rows) {
    if (!behind) sketch.put(x, y, rows);
  }
};

// INKY has a seam of 1 on a base of 3, so that dark forms stay apart where they overlap.
constexpr Coat STONE{0, 1, 2, 2, 3.5}, INKY{1, 3, 3, 1, 1, 3, 1};
constexpr std::string_view GRIT = R"(
    +            
            -    
                 
  -      +       
                 
               + 
      -          
           -     
   +             )",
                           EYE = R"(
 ###
#..##
#.###
#####
 ###)",
                           SMALL_EYE = R"(
 ##
#.##
####
 ##)",
                           SHUT = R"(
#    #
 ####)",
                           SMILE = R"(
#     #
 #####)";

struct Newcomer {
  std::string_view front, back;
  int size;
  void (*draw)(Pen& pen);
};
#define NEWCOMER(id, size, draw) \
  { "battle/front/" id, "battle/back/" id, size, draw }

// Both pictures of each.
std::vector<Artwork> bothSides(std::span<const Newcomer> rows);
std::span<const Newcomer> towerNewcomers();

}  // namespace practice
