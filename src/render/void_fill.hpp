// `VoidFill`: what the overworld shows beyond a map's edge.
#pragma once

#include "core/option_values.hpp"

namespace render {

class VoidFill {
 public:
  static constexpr std::array<std::string_view, 4> MODES = {"map", "black", "trees", "water"};
  static std::string_view normalize(const Value& mode) { return core::chosen(MODES, mode, "trees"); }

  std::string_view mode() const { return mode_; }
  void setMode(const Value& mode) { mode_ = normalize(mode); }
  void applyOptions(const Value& options) { setMode(options["voidFill"]); }

 private:
  std::string_view mode_ = "trees";
};

}  // namespace render
