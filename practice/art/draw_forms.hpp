// How figures are drawn: forms laid one over the other, each with an ink outline and lit from the top left, then fine details (eyes,
// mouths, claws) as rows of letters. A pixel's centre lies on whole numbers.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "practice/art/art.hpp"

namespace practice {

struct Dot {
  double x, y, r = 0;  // half the width of a limb here; in a shape anything but 0 makes a corner
};
using Dots = std::vector<Dot>;

// A region of the plane. Forms add up (+), cut each other (-) and overlap (&), from left to right.
class Form {
 public:
  double depth(double x, double y) const;  // how far inside a point lies; below 0: outside
  Form mirrored(double axis) const;
  Form moved(double x, double y) const;
  Form turned(double degrees, double x, double y) const;  // clockwise around a point
  Form scaled(double by) const;
  struct Bounds {
    int left, top, right, bottom;
  };
  Bounds bounds() const;

  Form operator+(const Form& other) const { return with(other, '+'); }
  Form operator-(const Form& other) const { return with(other, '-'); }
  Form operator&(const Form& other) const { return with(other, '&'); }

 private:
  friend Form ball(double x, double y, double rx, double ry, double tilt);
  friend Form limb(const Dots& dots);
  friend Form shape(const Dots& dots);
  struct Part {
    enum Kind { Ball, Limb, Area, Group } kind;
    Dots dots;  // a ball's: its middle; its two radii
    double tilt = 0;
    char how = '+';
    std::vector<Part> parts{};
  };
  static double depth(const Part& part, double x, double y);
  static double depth(const std::vector<Part>& parts, double x, double y);
  Form with(const Form& other, char how) const;
  template <class Move>
  static void each(std::vector<Part>& parts, Move move);
  static void scale(std::vector<Part>& parts, double by);
  std::vector<Part> parts_;
};

Form ball(double x, double y, double rx, double ry = 0, double tilt = 0);  // tilt in degrees, clockwise
Form limb(const Dots& dots);                                               // a thick curve through the dots
Form shape(const Dots& dots);                                              // a closed curve through the dots
Form leaf(double x, double y, double angle, double length, double width);  // from its stem to its tip; 0: to the right, 90: down
Form box(double left, double top, double right, double bottom);            // both ends inside

struct Coat {
  uint8_t glint, base, dusk;  // towards the light, in between, away from it
  double glintWidth = 1.5, duskWidth = 2.5;
  uint8_t edge = 3, seam = 3;   // outline; outline where it lies on what is already there
  std::optional<Dye> dye = {};  // none: follows from the shade

  Dye dyed() const { return dye.value_or(base == 0 ? Dye::Pale : base == 1 ? Dye::Coat : Dye::Dark); }
  Coat in(Dye other) const {
    Coat made = *this;
    made.dye = other;
    return made;
  }
};

inline constexpr Coat WHITE{0, 0, 1}, GREY{0, 1, 2}, DARK{1, 2, 2, 1, 1}, BLACK{2, 3, 3, 1, 1};

class Sketch {
 public:
  static constexpr uint8_t NOTHING = 4;

  Sketch(int width, int height) : picture(width, height, NOTHING) {}

  void paint(const Form& form, const Coat& coat);
  void mark(const Form& form, uint8_t shade);                                   // without an outline, only on what is painted
  void pattern(const Form& form, std::string_view rows, int x = 0, int y = 0);  // rows over and over, on what is painted
  void line(const Dots& dots, uint8_t shade);                                   // one pixel wide, through the dots
  void put(int x, int y, std::string_view rows, std::optional<Dye> dye = {});   // a blank leaves what is there
  // White that still touches the outside turns light grey, since it would become transparent.
  Picture done() const;

  Picture picture;
};

}  // namespace practice
