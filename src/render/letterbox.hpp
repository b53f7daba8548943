// `Letterbox`: what surrounds a picture that is smaller than its window.
#pragma once

#include "core/option_values.hpp"
#include "host/graphics.hpp"

namespace render {

enum class Surround { Black, Paper, World };  // as the topmost screen that asks for one wants it

class Letterbox {
 public:
  static constexpr std::array<std::string_view, 3> MODES = {"auto", "black", "white"};

  void applyOptions(const Value& options) { mode_ = core::chosen(MODES, options["uiLetterbox"], MODES[0]); }
  host::Color color(Surround surround, host::Color paper) const {
    bool white = mode_ == "auto" ? surround == Surround::Paper : mode_ == "white";
    return white ? paper : host::Color{0, 0, 0, 1};
  }

 private:
  std::string_view mode_ = MODES[0];
};

}  // namespace render
