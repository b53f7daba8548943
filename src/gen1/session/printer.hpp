// `Printer`: what the handheld printed on paper becomes a PNG beside the saves, four times as large.
#pragma once

#include "base/function_ref.hpp"
#include "gen1/session/game.hpp"

namespace gen1 {

struct Printer {
  static constexpr int SCALE = 4;
  // `draw` draws from 0, 0 in handheld pixels on white paper. The path of the picture, below the folder of the saves.
  static Result<std::string> save(Game& game, std::string_view name, int width, int height, FunctionRef<void()> draw);
  static std::string savedWhereText(const Game& game, std::string_view path);  // for a text box
};

}  // namespace gen1
